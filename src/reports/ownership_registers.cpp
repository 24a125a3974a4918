/*
 * Keeps running column totals under the numbers 7002 to 7011 and decides which of them rows show.
 * Switch sets how a number gathers, Add puts amounts into those switched on, and Shown hands back
 * one total if a number was switched on with a minus sign.
 */
#include "reports/ownership_registers.h"

#include <cstdlib>

namespace zintra {

namespace {

constexpr std::size_t PlaceOf(int number) {
    return static_cast<std::size_t>(number - OwnershipRegisters::First);
}

}  // namespace

void OwnershipRegisters::Switch(int number) {
    modes_.at(PlaceOf(std::abs(number))) = number < 0 ? -1 : 1;
}

// Cash belongs to the totals of accounts and of all assets in any case.
void OwnershipRegisters::Add(const ColumnAmounts& amounts, bool isCash) {
    constexpr int kAccounts = 7003;
    constexpr int kAllAssets = 7005;
    for (int number = First; number < Last; ++number) {
        const bool always = isCash && (number == kAccounts || number == kAllAssets);
        if (modes_[PlaceOf(number)] == 0 && !always) continue;
        for (std::size_t i = 0; i < amounts.size(); ++i) {
            totals_[PlaceOf(number)][i] += amounts[i];
        }
    }
}

ColumnAmounts OwnershipRegisters::TotalsOf(int number) const {
    constexpr int kAll = 7005;
    constexpr int kTakenOff = 7010;
    if (number != Last) return totals_[PlaceOf(number)];
    // With 500 in a column of 7005 and 120 in the same column of 7010, the result is 380.
    ColumnAmounts difference = totals_[PlaceOf(kAll)];
    for (std::size_t i = 0; i < difference.size(); ++i) {
        difference[i] -= totals_[PlaceOf(kTakenOff)][i];
    }
    return difference;
}

std::optional<ColumnAmounts> OwnershipRegisters::Shown() const {
    // Counting down lets the highest number win: after -7003 and -7005, 7005 is shown.
    for (int number = Last; number >= First; --number) {
        if (modes_[PlaceOf(number)] < 0) return TotalsOf(number);
    }
    return std::nullopt;
}

}  // namespace zintra
