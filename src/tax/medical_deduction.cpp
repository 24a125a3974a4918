#include "tax/medical_deduction.h"

#include <array>
#include <cmath>

#include "platform/number.h"
#include "tax/indexing.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

constexpr std::size_t AgeGroups = 5;
using PremiumLimits = std::array<double, AgeGroups>;
constexpr std::array<int, AgeGroups - 1> LastAges{40, 50, 60, 70};

// Published each year from 1997 on (section 213(d)(10) of the Internal Revenue Code).
constexpr int FirstPremiumYear = 1997;
constexpr std::array<PremiumLimits, 21> PublishedPremiumLimits{
    {{200, 375, 750, 2000, 2500},  {210, 380, 770, 2050, 2570},  {210, 400, 800, 2120, 2660},
     {220, 410, 820, 2200, 2750},  {230, 430, 860, 2290, 2860},  {240, 450, 900, 2390, 2990},
     {250, 470, 940, 2510, 3130},  {260, 490, 980, 2600, 3250},  {270, 510, 1020, 2720, 3400},
     {280, 530, 1060, 2830, 3530}, {290, 550, 1110, 2950, 3680}, {310, 580, 1150, 3080, 3850},
     {320, 600, 1190, 3180, 3980}, {330, 620, 1230, 3290, 4110}, {340, 640, 1270, 3390, 4240},
     {350, 660, 1310, 3500, 4370}, {360, 680, 1360, 3640, 4550}, {370, 700, 1400, 3720, 4660},
     {380, 710, 1430, 3800, 4750}, {390, 730, 1460, 3900, 4870}, {410, 770, 1530, 4090, 5110}}};
constexpr int LastPremiumYear =
    FirstPremiumYear + static_cast<int>(PublishedPremiumLimits.size()) - 1;

// What one person paid for long-term care insurance, and what care cost and brought in.
struct CareCosts {
    double Premiums = 0;
    double Expenses = 0;
    double Benefits = 0;
};

std::array<CareCosts, PersonCount> GatherCareCosts(Plan& plan, int yearIndex) {
    std::array<CareCosts, PersonCount> costs;
    for (const int setLine : plan.SetLinesOf(Line::LongTermCare)) {
        const int dsi = plan.SetLine(setLine).Dsi;
        const Person owner = OwnerOf(plan, dsi);
        if (owner == Person::Nobody) continue;
        CareCosts& person = costs[static_cast<std::size_t>(owner)];
        const auto add = [&](double& sum, int line) {
            sum += plan.GetSetLineValue(plan.FindSetLine(line, dsi), yearIndex);
        };
        add(person.Premiums, Line::MedicalPremium);
        add(person.Expenses, Line::OtherMedical);
        add(person.Benefits, Line::CashReceived);
    }
    return costs;
}

// Lines 590 to 599, which the states read too. The spouse's line follows the client's.
void DeductLongTermCare(YearValues& year, Plan& plan) {
    const auto costs = GatherCareCosts(plan, year.YearIndex);
    for (int person = 0; person < PersonCount; ++person) {
        const CareCosts& cost = costs[static_cast<std::size_t>(person)];
        const double premiums = std::nearbyint(cost.Premiums);
        const double benefits = std::nearbyint(cost.Benefits);
        const double limit = LongTermCarePremiumLimit(
            plan, year.Year, AgeIn(year.Year, plan, static_cast<Person>(person)));
        year[Line::LongTermCarePremiumsClient + person] = premiums;
        year[Line::LongTermCarePremiumsAllowedClient + person] = SmallerOf(premiums, limit);
        year[Line::CareExpensesClient + person] = std::nearbyint(cost.Expenses);
        year[Line::CareBenefitsClient + person] = benefits;
        const int total = Line::TotalCareBenefitClient + person;
        year[total] = year.Prior(total) + benefits - premiums;
    }
}

}  // namespace

double LongTermCarePremiumLimit(const Plan& plan, int year, int age) {
    std::size_t group = 0;
    while (group < LastAges.size() && age > LastAges[group]) ++group;
    const int published = MinInt(MaxInt(year, FirstPremiumYear), LastPremiumYear);
    const double limit =
        PublishedPremiumLimits[static_cast<std::size_t>(published - FirstPremiumYear)][group];
    if (year <= LastPremiumYear) return limit;
    return InflateAmount(plan, IndexSeries::From1996, limit, LastPremiumYear - 1, year - 1, 10);
}

double MedicalFloor(int year, bool anyoneIs65) {
    if (year < 1987) return 0.05;
    if (year < 2013 || year == 2017) return 0.075;
    return year < 2017 && anyoneIs65 ? 0.075 : 0.1;
}

double MedicalFloorAmt(int year) {
    return year == 2017 ? 0.075 : 0.1;
}

void DeductMedicalExpenses(YearValues& year, Plan& plan, bool anyoneIs65) {
    DeductLongTermCare(year, plan);
    const double premiums = year[Line::MedicalPremium] - year[Line::LongTermCarePremiumsClient] -
                            year[Line::LongTermCarePremiumsSpouse] +
                            year[Line::LongTermCarePremiumsAllowedClient] +
                            year[Line::LongTermCarePremiumsAllowedSpouse];
    const double bills = year[Line::Medicine] + year[Line::OtherMedical];
    const double floor =
        MedicalFloor(year.Year, anyoneIs65) * NotNegative(year[Line::AdjustedGrossIncome]);
    const double covered = year[Line::LongTermCare];
    year[Line::Medical] = NotNegative(premiums + NotNegative(bills - covered) - floor);
    year[Line::MedicalDisallowed] = year[Line::MedicalPremium] + bills - year[Line::Medical];
}

}  // namespace zintra
