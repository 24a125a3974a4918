#include <algorithm>

#include "consolidation/depreciation.h"
#include "core/names.h"
#include "engine/slips/rules.h"

namespace zintra {

namespace {

// What the owner earns by own work bears payroll tax and ends with it. The income of an investment
// does neither. `rows` are those that hold it now.
void AskForOwnWork(const Plan& plan, const EnteredSet& business, double profit,
                   const std::string& rows, Slips& slips) {
    constexpr double kUsualReturn = 0.1;  // of an investment; own work brings far more of the value
    const Person owner = OwnerOf(plan, business.Dsi());
    const int line = BusinessLine(owner);
    if (profit <= kUsualReturn * business(business.Type(), 1) || EarnsInPlan(plan, owner) ||
        RetirementIndex(plan, owner) <= 1 || !SetsOf(plan, line).empty()) {
        return;
    }
    const std::string income =
        std::string(owner == Person::Client ? "Client" : "Spouse") + " Business Income";
    slips.AddNewSet(business, line, 1,
                    "Does # earn the # by own work? Then enter them as #, and 0 under #. When it "
                    "is an investment, enter 0 as #.",
                    FirstNameOf(plan, owner), profit, income, rows, income);
}

}  // namespace

void CheckDepreciation(const Plan&, const EnteredSet& property, Slips& slips) {
    const double cost = property(Line::DepreciableAsset, AssetField::Cost);
    if (cost <= 0 || property.IsEntered(Line::DepreciableAsset, AssetField::Method)) return;
    slips.Add(property, Line::DepreciableAsset, AssetField::Method,
              "Without a Depreciation Method the cost of # is never deducted. Choose #, or 0 for "
              "land.",
              cost,
              std::string(property.Type() == Line::Business ? "14 for tools and machines"
                                                            : "20 for offices and shops"));
}

void CheckBusiness(const Plan& plan, const EnteredSet& business, Slips& slips) {
    const std::string rows = "Property Income, Cash Receipts and Property Expenses";
    const Person owner = OwnerOf(plan, business.Dsi());
    const double income = business(Line::PropertyIncome, 1);
    const double profit = income - business(Line::PropertyExpenses, 1);
    const double earned = plan.GetLineValue(BusinessLine(owner), 1);
    if (income > 0 && (income == earned || profit == earned)) {
        return slips.Add(business, Line::PropertyIncome, 1,
                         "The # also stand under Business Income of #, and are taxed twice. Enter "
                         "0 under #.",
                         earned, FirstNameOf(plan, owner), rows);
    }
    AskForOwnWork(plan, business, profit, rows, slips);
}

void CheckSoleProprietorship(const Plan& plan, const EnteredSet& business, Slips& slips) {
    const bool clients = OwnerOf(plan, business.Dsi()) == Person::Client;
    const int taxed =
        clients ? Line::ClientNoncashBusinessIncome : Line::SpouseNoncashBusinessIncome;
    AskForOwnWork(plan, business, LargerOf(business(taxed, 1), business(Line::CashReceived, 1)),
                  std::string("Cash Received and ") + (clients ? "Client" : "Spouse") +
                      "'s Income, Not in Cash",
                  slips);
}

// Typed: the profit that is paid out. A price comes once.
void CheckShareOfFirm(const Plan& plan, const EnteredSet& share, Slips& slips) {
    const int taxed = share.Type() == Line::Partnership ? Line::LimitedPartnershipIncomeNoncash
                                                        : Line::OtherIncomeNoncash;
    const int first = share.FirstYearOf(Line::CashReceived);
    const bool entered =
        std::ranges::any_of(std::array{taxed, Line::GuaranteedPayments, Line::PartnershipIncomeLoss,
                                       Line::BusinessIncomeLoss},
                            [&](int line) { return share.HasEntries(line, 1); });
    if (first == 0 || first == plan.PlanYears() || entered ||
        share.IsEntered(Line::LongTermGain, first) || share(Line::CashReceived, first + 1) <= 0) {
        return;
    }
    slips.Add(share, taxed, first,
              "The # that are received in # aren't taxed. Enter the profit here too, whether it is "
              "paid out or not, or 0.",
              share(Line::CashReceived, first), plan.CalendarYear(first));
}

}  // namespace zintra
