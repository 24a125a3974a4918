#include "analysis/questions/rules.h"

namespace zintra {

// Plans that the wizard didn't begin can lack both. What reports recommend earns something only
// with them: an insurance that pays into idle cash runs out.
std::vector<Slip> AskAboutIdleCash(const Plan& plan) {
    const auto ask = [](int setType, const std::string& title, std::string_view text) {
        return std::vector{
            Question("idle " + title, Slip{setType, Slip::NewSet, setType, 1, title, {}}, text)};
    };
    if (SetsOf(plan, Line::CashOnHand).empty()) {
        return ask(Line::CashOnHand, "Cash on Hand",
                   "Money that is left over isn't invested in this plan, also when insurance pays "
                   "it. Enter here what stays in cash, such as 1000, and then a growth rate under "
                   "Excess Cash Fund.");
    }
    if (!SetsOf(plan, Line::ExcessCashFund).empty()) return {};
    return ask(Line::ExcessCashFund, "Excess Cash Fund",
               "Money that is left over earns nothing in this plan, also when insurance pays it. "
               "Enter here how fast its investments grow, such as 3.");
}

}  // namespace zintra
