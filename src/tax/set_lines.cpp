/*
 * Readings of a plan's data sets and lines that tax rules share: the part of a set that counts,
 * ages, earnings and certain dividends. Each result is computed anew from the plan, and nothing is
 * kept between calls.
 */
#include "tax/set_lines.h"

#include <array>

namespace zintra {

// Percentage and Remainder of one set add up to the whole: with 30 entered they give 0.3 and 0.7.
// Whole doesn't read the characteristics.
double ShareOf(const Plan& plan, int dsi, CountedShare counted) {
    if (counted == CountedShare::Whole) return 1;
    const double share = Characteristic(plan, dsi, CharacteristicsField::Percentage) / 100;
    return counted == CountedShare::Percentage ? share : 1 - share;
}

int BirthYear(const Plan& plan, Person person) {
    const double birth = plan.GetLineValue(Line::PersonalDates, static_cast<int>(person));
    // Without a birth date the person is born the year before the plan starts, so that AgeIn gives
    // 1 in its first year and 11 ten years later.
    return birth > 0 ? static_cast<int>(birth) : plan.FirstPlanYear() - 1;
}

int AgeIn(int year, const Plan& plan, Person person) {
    return year - BirthYear(plan, person);
}

double AllEarnings(const Plan& plan, Person person, int yearIndex) {
    constexpr std::array kClient{
        Line::ClientWages,       Line::ClientBusinessIncome,        Line::ClientNoncashPay,
        Line::ClientDeferredPay, Line::ClientNoncashBusinessIncome, Line::ClientExemptWages};
    constexpr std::array kSpouse{
        Line::SpouseWages,       Line::SpouseBusinessIncome,        Line::SpouseNoncashPay,
        Line::SpouseDeferredPay, Line::SpouseNoncashBusinessIncome, Line::SpouseExemptWages};
    double earnings = 0;
    for (const int line : person == Person::Spouse ? kSpouse : kClient) {
        earnings += plan.GetLineValue(line, yearIndex);
    }
    return earnings;
}

double DividendsOfOwnCompanies(const Plan& plan, int yearIndex) {
    double dividends = 0;
    for (const int setLine : plan.SetLinesOf(Line::QualifiedDividendsNoncash)) {
        const int setType = plan.SetLine(setLine).SetType;
        // The test takes the set types of own companies to be one unbroken range of numbers, both
        // ends included.
        if (setType < Line::PrivateCompanyStock || setType > Line::OtherBusinessInterest) continue;
        dividends += plan.GetSetLineValue(setLine, yearIndex);
    }
    return dividends;
}

}  // namespace zintra
