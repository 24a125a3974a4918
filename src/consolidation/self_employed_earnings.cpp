#include "consolidation/self_employed_earnings.h"

#include "core/station/station.h"
#include "platform/number.h"

namespace zintra {

SelfEmployedEarnings::SelfEmployedEarnings(const Plan& household)
    : household_(household), taxes_(household.Station().Disk.ReadProgramFile(PayrollTaxFile)) {}

double SelfEmployedEarnings::Of(Person person, int yearIndex) const {
    const bool spouse = person == Person::Spouse;
    const int cash = spouse ? Line::SpouseBusinessIncome : Line::ClientBusinessIncome;
    const int noncash =
        spouse ? Line::SpouseNoncashBusinessIncome : Line::ClientNoncashBusinessIncome;
    const double income =
        household_.GetLineValue(cash, yearIndex) + household_.GetLineValue(noncash, yearIndex);
    if (income <= 0) return 0;
    return NotNegative(income - PayrollTaxesOf(household_, person, yearIndex, taxes_).Deduction);
}

double SelfEmployedEarnings::Taxed(Person person, int yearIndex) const {
    return PayrollTaxesOf(household_, person, yearIndex, taxes_).NetSelfEmployment;
}

}  // namespace zintra
