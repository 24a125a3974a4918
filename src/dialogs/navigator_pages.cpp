#include "dialogs/navigator_pages.h"

#include <algorithm>
#include <array>

#include "core/window_layouts.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr ShownKinds Ordinary{false, false};
constexpr ShownKinds Roth{true, false};
constexpr ShownKinds StudentLoans{false, true};

constexpr std::array General{
    NavigatorButton{"Name for this Plan", 1, "Personal Identification", Opens::Identification},
    NavigatorButton{"Planning / Tax Parameters", 13, "Planning/Tax Parameters",
                    Opens::TaxParameters},
    NavigatorButton{"Planning Horizon", 24, "Birth Dates and Ages", Opens::Horizon},
    NavigatorButton{"Dependent Children", 187, "Children's Age"},
    NavigatorButton{"Miscellaneous Info", 8, "Miscellaneous Information", Opens::Firm},
    NavigatorButton{"Cash Management", 181, "Excess Cash Growth Rate"},
    NavigatorButton{"Social Security Benefits", 186, "Social Security"},
    NavigatorButton{
        "Tax Payments and Formulas", 13, "Tax Payments and Formulas", Opens::Sets, {}, false, 17},
    NavigatorButton{
        "Years of Scenario Events", 13, "Years of Scenario Events", Opens::Sets, {}, false, 24},
    NavigatorButton{"Capital Needs Settings", 240, "Capital Needs Settings"},
    NavigatorButton{"State Inputs", 243, "State Inputs", Opens::StateInputs},
    NavigatorButton{"Other Kinds of Data", 0, "Other Kinds of Data", Opens::OtherKinds},
};

constexpr std::array Assets{
    NavigatorButton{"Cash on Hand", 180, "Cash on Hand"},
    NavigatorButton{"Bank Accounts", 26, "Bank Accounts"},
    NavigatorButton{"Government Bonds", 30, "U.S. Government Bonds"},
    NavigatorButton{"Corporate Bonds", 31, "Corporate Bonds"},
    NavigatorButton{"Municipal Bonds", 32, "Municipal Bonds"},
    NavigatorButton{"Stocks / Mutual Funds", 36, "Stocks & Mutual Funds"},
    NavigatorButton{"IRAs", 53, "IRA's", Opens::Sets, Ordinary, true},
    NavigatorButton{"Roth IRAs", 53, "Roth IRA's", Opens::Sets, Roth, true},
    NavigatorButton{"401K Retirement Plan", 55, "401K Plan"},
    NavigatorButton{"Sec. 529 Plans", 27, "Sec. 529 plans"},
    NavigatorButton{"Other Retirement Plans", 56, "Other Retirement Plans"},
    NavigatorButton{"Property / Real Estate", 45, "Property / Real Estate"},
    NavigatorButton{"Business / Investments", 41, "Business / Investments"},
    NavigatorButton{"Other Personal Assets", 52, "Other Personal"},
    NavigatorButton{"Stock", 33, "Stocks"},
    NavigatorButton{"Rental Home", 40, "Rental Home"},
    NavigatorButton{"Excess Cash", 181, "Excess Cash"},
};

constexpr std::array Liabilities{
    NavigatorButton{"Home Mortgage", 64, "Home Mortgages"},
    NavigatorButton{"Amortized Loans", 65, "Amortized Loans", Opens::Sets, Ordinary, true},
    NavigatorButton{"Personal Loans", 66, "Personal Loans"},
    NavigatorButton{"Student Loans", 65, "Student Loans", Opens::Sets, StudentLoans, true},
};

constexpr std::array Insurance{
    NavigatorButton{"Life Insurance", 71, "Life Insurance"},
    NavigatorButton{"Long-Term Care", 73, "Long-Term Care"},
    NavigatorButton{"Disability", 72, "Disability"},
    NavigatorButton{"Homeowners", 75, "Homeowners"},
    NavigatorButton{"Automobile", 169, "Automobile"},
    NavigatorButton{"Auto / Property / Liability", 74, "Property/Liability"},
};

constexpr std::array Income{
    NavigatorButton{"Client Wages", 76, "Client Wages"},
    NavigatorButton{"Client Business Income", 77, "Client Business Income"},
    NavigatorButton{"Client Pension Income", 80, "Client Pension Income"},
    NavigatorButton{"Client Wages - SS Exempt", 107, "Client Wages - Soc Sec Exempt"},
    NavigatorButton{"Rent / Royalties", 101, "Rent / Royalties"},
    NavigatorButton{"Other Cash Income", 104, "Other Cash Income"},
    NavigatorButton{"State Tax Free Income", 100, "State Tax Free Income"},
    NavigatorButton{"Spouse Wages", 83, "Spouse Wages"},
    NavigatorButton{"Spouse Business Income", 84, "Spouse Business Income"},
    NavigatorButton{"Spouse Pension Income", 87, "Spouse Pension Income"},
    NavigatorButton{"Sp Wages - SS Exempt", 108, "Spouse Wages - Soc Sec Exempt"},
    NavigatorButton{"Social Security Income", 106, "Social Security Income"},
    NavigatorButton{"Noncash Investment Inc", 102, "Noncash Investment Inc"},
    NavigatorButton{"Tax Free Income", 178, "Tax Free Income"},
};

constexpr std::array Expenses{
    NavigatorButton{"Household", 173, "Household"},
    NavigatorButton{"Rent", 170, "Rent"},
    NavigatorButton{"Education", 162, "Education"},
    NavigatorButton{"Medical", 127, "Medical"},
    NavigatorButton{"State / Local Tax", 129, "State & Local Taxes"},
    NavigatorButton{"Property / Real Estate Tax", 130, "Property / Real Estate Tax"},
    NavigatorButton{"Charitable Contribution", 136, "Charitable Contribs"},
    NavigatorButton{"Transportation", 168, "Transportation"},
    NavigatorButton{"Food", 163, "Food"},
    NavigatorButton{"Clothing", 164, "Clothing"},
    NavigatorButton{"Entertainment", 165, "Entertainment"},
    NavigatorButton{"Vacations", 166, "Vacations"},
    NavigatorButton{"Repair / Maintenance", 171, "Repair/Maintenance"},
    NavigatorButton{"Alimony Paid", 122, "Alimony"},
    NavigatorButton{"Other Deductions", 144, "Other Deductions"},
    NavigatorButton{"Tax and Finance Fees", 142, "Tax and Finance Fees"},
};

constexpr std::array Pages{
    NavigatorPage{"General", General},         NavigatorPage{"Assets", Assets},
    NavigatorPage{"Liabilities", Liabilities}, NavigatorPage{"Insurance", Insurance},
    NavigatorPage{"Income", Income},           NavigatorPage{"Expenses", Expenses},
};

// --- The button style ---------------------------------------------------------------------------

constexpr std::array GeneralButtons{
    NavigatorButton{"Personal Identification", 1, "Personal Identification", Opens::Identification},
    NavigatorButton{"Tax Parameters", 13, "Tax and Technical Information", Opens::TaxParameters},
    NavigatorButton{"Planning Horizon", 24, "Birth Dates and Ages", Opens::Horizon},
    NavigatorButton{"Children's Age", 187, "Children's Age"},
    NavigatorButton{"Planning Firm", 8, "Miscellaneous Information", Opens::Firm},
    NavigatorButton{"State Inputs", 243, "State Inputs", Opens::StateInputs},
    NavigatorButton{"Other Kinds of Data", 0, "Other Kinds of Data", Opens::OtherKinds},
};

constexpr std::array AssetButtons{
    NavigatorButton{"Cash on Hand", 180, "Cash on Hand"},
    NavigatorButton{"Bank Accounts", 26, "Bank Accounts"},
    NavigatorButton{"Government Bonds", 30, "U.S. Government Bonds"},
    NavigatorButton{"Corporate Bonds", 31, "Corporate Bonds"},
    NavigatorButton{"Municipal Bonds", 32, "Municipal Bonds"},
    NavigatorButton{"Stocks / Mutual Funds", 36, "Stocks & Mutual Funds"},
    NavigatorButton{"IRAs", 53, "IRA's", Opens::Sets, Ordinary, true},
    NavigatorButton{"Roth IRAs", 53, "Roth IRA's", Opens::Sets, Roth, true},
    NavigatorButton{"401K Plan", 55, "Company Plans"},
    NavigatorButton{"Keoghs / SEPs", 54, "Keogh and SEP's"},
    NavigatorButton{"Other Retirement Plans", 56, "Other Retirement Plans"},
    NavigatorButton{"Residence", 45, "Residence"},
    NavigatorButton{"Business", 41, "Business"},
    NavigatorButton{"Other Personal", 52, "Other Personal"},
    NavigatorButton{"Stock", 33, "Stocks"},
};

constexpr std::array LiabilityButtons{
    NavigatorButton{"Home Mortgage", 64, "Home Mortgages"},
    NavigatorButton{"Amortized Loans", 65, "Amortized Loans"},
    NavigatorButton{"Personal Loans", 66, "Personal Loans"},
};

constexpr std::array InsuranceButtons{
    NavigatorButton{"Life Insurance", 71, "Life Insurance"},
    NavigatorButton{"Long-Term Care", 73, "Long-Term Care"},
    NavigatorButton{"Disability", 72, "Disability"},
    NavigatorButton{"Homeowners", 75, "Homeowners"},
    NavigatorButton{"Auto / Property / Liability", 74, "Property/Liability"},
};

constexpr std::array IncomeButtons{
    NavigatorButton{"Client Wages", 76, "Client Wages"},
    NavigatorButton{"Client Business Income", 77, "Client Business Income"},
    NavigatorButton{"Client Pension Income", 79, "Client Pension Income"},
    NavigatorButton{"Client OASDI Wages", 107, "Client OASDI Income"},
    NavigatorButton{"Royalties", 101, "Rent / Royalties"},
    NavigatorButton{"Social Security Income", 106, "Social Security Income"},
    NavigatorButton{"Spouse Wages", 83, "Spouse Wages"},
    NavigatorButton{"Spouse Business Income", 84, "Spouse Business Income"},
    NavigatorButton{"Spouse Pension Income", 86, "Spouse Pension Income"},
    NavigatorButton{"Spouse OASDI Wages", 108, "Spouse OASDI Income"},
    NavigatorButton{"Other Taxable Income", 104, "Other Taxable Income"},
    NavigatorButton{"Tax Free Income", 178, "Tax Free Income"},
};

constexpr std::array ExpenseButtons{
    NavigatorButton{"Household", 173, "Household"},
    NavigatorButton{"Rent", 170, "Rent"},
    NavigatorButton{"Education", 162, "Education"},
    NavigatorButton{"Medical", 127, "Medical"},
    NavigatorButton{"State / Local Tax", 129, "State/Local Tax"},
    NavigatorButton{"Real Estate Tax", 130, "Real Estate"},
    NavigatorButton{"Charity", 136, "Charity"},
    NavigatorButton{"Transportation", 168, "Transportation"},
    NavigatorButton{"Food", 163, "Food"},
    NavigatorButton{"Clothing", 164, "Clothing"},
    NavigatorButton{"Entertainment", 165, "Entertainment"},
    NavigatorButton{"Vacations", 166, "Vacations"},
    NavigatorButton{"Repair / Maintenance", 171, "Repair/Maintenance"},
    NavigatorButton{"Alimony Paid", 122, "Alimony"},
};

constexpr std::array ButtonPages{
    NavigatorPage{"General", GeneralButtons},       NavigatorPage{"Assets", AssetButtons},
    NavigatorPage{"Liabilities", LiabilityButtons}, NavigatorPage{"Insurance", InsuranceButtons},
    NavigatorPage{"Income", IncomeButtons},         NavigatorPage{"Expenses", ExpenseButtons},
};

// --- Sets and sums ------------------------------------------------------------------------------

constexpr int KindEntry = 7;  // of a set's characteristics
constexpr const char* RothKind = "16";
constexpr const char* StudentLoanKind = "9";

template <typename Visit>
void ForEachSet(const Plan& plan, const NavigatorButton& button, Visit visit) {
    for (int set = plan.SetDirectory(button.SetType).First; set > 0; set = plan.SetLine(set).Next) {
        const int dsi = plan.SetLine(set).Dsi;
        if (button.OneOfTwo) {
            const std::string kind = plan.GetSetLineText(plan.FindCharacteristicsSetLine(dsi),
                                                         Line::Characteristics, KindEntry);
            const bool special = button.SetType == 53 ? kind == RothKind : kind == StudentLoanKind;
            if (special != (button.Kind.Roth || button.Kind.StudentLoans)) continue;
        }
        visit(dsi);
    }
}

// A window's first labels can be blank: the value of the first labelled one is the current amount.
double CurrentAmount(const Plan& plan, int setType, int dsi, int firstRow) {
    const int line = GetPartnerSetType(setType).Second;
    return plan.GetSetLineValue(plan.FindSetLine(line, dsi), firstRow);
}

std::string Thousands(double amount) {
    const std::string digits =
        std::to_string(static_cast<long long>(std::llround(std::abs(amount))));
    std::string text;
    for (std::size_t i = 0; i < digits.size(); ++i) {
        if (i > 0 && (digits.size() - i) % 3 == 0) text += ',';
        text += digits[i];
    }
    return amount < 0 ? "-" + text : text;
}

std::string ExcessCashRate(const Plan& plan) {
    const int set = plan.SetDirectory(181).First;
    if (set == 0) return "";
    const std::string entry = plan.GetSetLineText(set, 181, 1);
    char text[32];
    std::snprintf(text, sizeof text, "%.5f%%", LeadingNumber(entry));
    return text;
}

std::string GeneralSummary(Plan& plan, const NavigatorButton& button) {
    switch (button.Window) {
        case Opens::Identification:
            return GetSetTypeText(plan, Line::CaseTitleHeading, 0);
        case Opens::TaxParameters:
            return plan.FilingStatusText;
        case Opens::Horizon:
            return plan.PlanYearsCaption;
        case Opens::Firm:
            return plan.FirmCaption;
        default:
            break;
    }
    if (button.SetType == 181) return ExcessCashRate(plan);
    const int children = CountSets(plan, button);
    if (button.SetType != 187 || children == 0) return "";
    return std::to_string(children) + (children == 1 ? " DEPENDENT" : " DEPENDENTS");
}

struct Character {
    int First;
    int Last;
    const char* Text;
};
constexpr Character Characters[] = {
    {1, 12, "Report Titles"},
    {13, 23, "Computational"},
    {26, 36, "Liquid"},
    {37, 52, "Not  Liquid"},
    {53, 63, "Liquid"},
    {64, 64, "Deductible"},
    {65, 65, "Use of Cash"},
    {67, 67, "Use of Cash"},
    {69, 69, "Use of Cash"},
    {71, 75, "Liquid"},
    {76, 77, "Cash"},
    {78, 78, "Non Cash"},
    {79, 80, "Cash"},
    {81, 81, "Non Cash"},
    {82, 84, "Cash"},
    {85, 85, "Non Cash"},
    {86, 87, "Cash"},
    {88, 88, "Non Cash"},
    {89, 94, "Cash"},
    {95, 99, "Non Cash"},
    {100, 101, "Cash"},
    {102, 103, "Non Cash"},
    {104, 104, "Cash"},
    {105, 105, "Non Cash"},
    {106, 108, "Cash"},
    {109, 116, "Non Cash"},
    {117, 118, "Use of Cash"},
    {119, 119, "Non Cash"},
    {120, 121, "Use of Cash"},
    {122, 122, "Cash"},
    {123, 123, "Use of Cash"},
    {124, 125, "Non Cash"},
    {126, 136, "Use of Cash"},
    {137, 138, "Non Cash"},
    {139, 139, "Use of Cash"},
    {140, 141, "Non Cash"},
    {142, 142, "Use of Cash"},
    {143, 143, "Non Cash"},
    {144, 144, "Use of Cash"},
    {145, 147, "Non Cash"},
    {148, 155, "Not Taxable"},
    {156, 175, "Nondeductible"},
    {178, 178, "Not Taxable"},
    {186, 187, "Computational"},
    {188, 188, "Non Cash"},
    {191, 191, "Nondeductible"},
    {192, 192, "Report Titles"},
    {193, 193, "Computational"},
    {194, 194, "Nondeductible"},
    {195, 195, "System Override"},
    {202, 202, "Deductible"},
    {216, 216, "Non Cash"},
    {221, 221, "Computational"},
    {228, 229, "Non Cash"},
    {231, 231, "System Override"},
    {233, 237, "System Override"},
    {238, 240, "Computational"},
    {254, 254, "Use of Cash"},
    {256, 256, "Computational"},
    {257, 257, "Non Cash"},
    {259, 260, "Deductible"},
    {261, 261, "Taxable"},
    {262, 262, "Deductible"},
    {264, 264, "Deductible"},
    {265, 266, "Taxable"},
    {267, 267, "Computational"},
    {268, 269, "Deductible"},
    {270, 270, "Cash"},
    {272, 272, "Deductible"},
    {273, 273, "Taxable"},
    {274, 274, "Use of Cash"},
    {275, 275, "Deductible"},
    {281, 281, "Taxable"},
    {282, 282, "Non Cash"},
    {283, 283, "Computational"},
    {288, 289, "Not Taxable"},
    {290, 290, "Use of Cash"},
    {292, 293, "Taxable"},
    {294, 294, "Deductible"},
    {295, 295, "Use of Cash"},
    {297, 297, "Computational"},
    {298, 298, "Non Cash"},
    {300, 301, "Computational"},
    {305, 305, "Use of Cash"},
    {307, 307, "Taxable"},
    {312, 312, "Deductible"},
    {313, 313, "Use of Cash"},
    {315, 315, "Taxable"},
};

}  // namespace

std::span<const NavigatorPage> NavigatorPages() {
    return Pages;
}
std::span<const NavigatorPage> ButtonStylePages() {
    return ButtonPages;
}

int CountSets(const Plan& plan, const NavigatorButton& button) {
    int count = 0;
    ForEachSet(plan, button, [&](int) { ++count; });
    return count;
}

std::string ButtonSummary(Plan& plan, const NavigatorButton& button) {
    const bool general = button.SetType < 25 || button.SetType >= 186 || button.SetType == 181;
    if (general) return GeneralSummary(plan, button);
    const int firstRow = GetWindowLabels(plan, button.SetType).FirstIndex;
    double total = 0;
    ForEachSet(plan, button,
               [&](int dsi) { total += CurrentAmount(plan, button.SetType, dsi, firstRow); });
    return total == 0 ? "" : Thousands(total);
}

std::string SetTypeCharacter(int setType) {
    const auto found =
        std::find_if(std::begin(Characters), std::end(Characters),
                     [&](const Character& c) { return setType >= c.First && setType <= c.Last; });
    return found == std::end(Characters) ? "" : found->Text;
}

}  // namespace zintra
