#include "core/entry_amount.h"
#include "engine/slips/property_lines.h"
#include "engine/slips/rules.h"

namespace zintra {

namespace {

struct Row {
    int Line;
    bool IsPaid = false;  // when something is bought; the others are received at a sale
};
constexpr Row kRows[] = {
    {Line::TaxFreeIncome}, {Line::PurchaseOfAssets, true}, {Line::SaleOfAssets},
    {Line::CashReceived},  {Line::CashReceipts},           {Line::LongTermGain},
    {Line::ShortTermGain}, {Line::ResidenceGain},          {Line::GainOnHomeSale}};

// What is bought or sold in the year. The rows of property are about that one alone.
double TradedIn(const Plan& plan, const EnteredSet& amounts, const Row& row, int year) {
    const bool isOfAll = amounts.Type() == row.Line;
    double value = 0;
    for (const PropertyLines& kind : kProperties) {
        for (const EnteredSet& property : SetsOf(plan, kind.Type)) {
            if (!isOfAll && property.Dsi() != amounts.Dsi()) continue;
            if (row.IsPaid && IsBoughtIn(property, kind.Value, year)) {
                value += property(kind.Value, year);
            } else if (!row.IsPaid && IsGoneFrom(property, kind.Value, year)) {
                value += property(kind.Value, year - 1);
            }
        }
    }
    return value;
}

}  // namespace

// Typed: a price, a gain or an inheritance without its dollar sign.
void CheckOnceOrYearly(const Plan& plan, Slips& slips) {
    constexpr double kPart = 0.1;     // of what is bought or sold; what comes yearly is less
    constexpr double kUsual = 50000;  // most that somebody gets each year without a tax
    const double pay = PayOf(plan, Person::Client, 1) + PayOf(plan, Person::Spouse, 1);
    for (const Row& row : kRows) {
        for (const EnteredSet& set : SetsWith(plan, row.Line)) {
            int last = plan.PlanYears();
            while (last > 0 && !set.IsEnteredAnew(row.Line, last)) --last;
            const std::string entry = set.Entry(row.Line, last);
            const double amount = set(row.Line, last);
            if (last == 0 || last == plan.PlanYears() || amount <= 0 || !IsOwnAmount(entry) ||
                entry.starts_with('$')) {
                continue;
            }
            // Typed again with its dollar sign it still counts in the years after that one.
            const bool isCorrected = last > 1 && set.Entry(row.Line, last - 1).starts_with('$') &&
                                     set(row.Line, last - 1) > amount / 2;
            if (isCorrected) --last;
            const double traded = TradedIn(plan, set, row, last);
            const bool isLarge = set.Type() == row.Line && amount > LargerOf(pay, kUsual);
            if (!isLarge && (traded <= 0 || amount < kPart * traded)) continue;
            slips.Add(set, row.Line, last + 1,
                      "# counts in every year until #. If it comes once, enter #.", amount,
                      plan.CalendarYear(plan.PlanYears()), set.Advise(row.Line, last + 1, "0"));
        }
    }
}

}  // namespace zintra
