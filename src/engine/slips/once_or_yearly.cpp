#include "core/entry_amount.h"
#include "engine/slips/property_lines.h"
#include "engine/slips/rules.h"

namespace zintra {

namespace {

constexpr int kPrices[] = {Line::PurchaseOfAssets, Line::TaxFreeIncome, Line::SaleOfAssets,
                           Line::CashReceived,     Line::CashReceipts,  Line::LongTermGain,
                           Line::ShortTermGain,    Line::ResidenceGain, Line::GainOnHomeSale};

// What is bought or sold in the year. The rows of property are about that one alone.
double TradedIn(const Plan& plan, const EnteredSet& amounts, int line, int year) {
    const bool isPaid = line == Line::PurchaseOfAssets;
    const bool isOfAll = amounts.Type() == line;
    double value = 0;
    for (const PropertyLines& kind : kProperties) {
        for (const EnteredSet& property : SetsOf(plan, kind.Type)) {
            if (!isOfAll && property.Dsi() != amounts.Dsi()) continue;
            if (isPaid && IsBoughtIn(property, kind.Value, year)) {
                value += property(kind.Value, year);
            } else if (!isPaid && IsGoneFrom(property, kind.Value, year)) {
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
    for (const int line : kPrices) {
        for (const EnteredSet& set : SetsWith(plan, line)) {
            int last = plan.PlanYears();
            while (last > 0 && !set.IsEnteredAnew(line, last)) --last;
            const std::string entry = set.Entry(line, last);
            const double amount = set(line, last);
            if (last == 0 || last == plan.PlanYears() || amount <= 0 || !IsOwnAmount(entry) ||
                entry.starts_with('$')) {
                continue;
            }
            // Typed again with its dollar sign it still counts in the years after that one.
            const bool isCorrected = last > 1 && set.Entry(line, last - 1).starts_with('$') &&
                                     set(line, last - 1) > amount / 2;
            if (isCorrected) --last;
            const double traded = TradedIn(plan, set, line, last);
            const bool isLarge = set.Type() == line && amount > LargerOf(pay, kUsual);
            if (!isLarge && (traded <= 0 || amount < kPart * traded)) continue;
            slips.Add(set, line, last + 1,
                      "# counts in every year until #. If it comes once, enter #.", amount,
                      plan.CalendarYear(plan.PlanYears()), set.Advise(line, last + 1, "0"));
        }
    }
}

}  // namespace zintra
