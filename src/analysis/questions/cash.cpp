#include "analysis/questions/rules.h"

namespace zintra {

// Plans that the wizard didn't begin can lack both. What reports recommend earns something only
// with them: an insurance that pays into idle cash runs out.
std::vector<Question> AskAboutIdleCash(const Plan& plan) {
    constexpr int kGrowth = 1;  // row of the fund
    if (SetsOf(plan, Line::CashOnHand).empty()) {
        return {
            {"idle cash",
             Slip{Line::CashOnHand, Slip::NewSet, Line::CashOnHand, 1, "Cash on Hand", {}},
             {{Line::CashOnHand, 1, "1000"}},
             "Money that is left over isn't invested in this plan, also when insurance pays it. "
             "Enter here what stays in cash, such as 1000, and then a growth rate under Excess "
             "Cash Fund."}};
    }
    if (!SetsOf(plan, Line::ExcessCashFund).empty()) return {};
    return {{"idle cash fund",
             Slip{Line::ExcessCashFund,
                  Slip::NewSet,
                  Line::ExcessCashFund,
                  kGrowth,
                  "Excess Cash Fund",
                  {}},
             {{Line::ExcessCashFund, kGrowth, "3"}},
             "Money that is left over earns nothing in this plan, also when insurance pays it. "
             "Enter here how fast its investments grow, such as 3."}};
}

}  // namespace zintra
