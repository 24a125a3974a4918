#include "tax/medical_deduction.h"

#include <array>
#include <cmath>

#include "core/tables/year_tables.h"
#include "platform/number.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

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
        const int age = AgeIn(year.Year, plan, static_cast<Person>(person));
        const double limit =
            premiums > 0 ? LongTermCarePremiumLimit(plan, year.Year, age) : premiums;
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
    return LawOf(plan, "long-term-care", year).AmountFor(age, "limit");
}

double MedicalFloor(const Plan& plan, int year, bool anyoneIs65) {
    return LawOf(plan, "medical", year).Amount(anyoneIs65 ? "floor_at_65" : "floor") / 100;
}

double MedicalFloorAmt(const Plan& plan, int year) {
    return LawOf(plan, "medical", year).Amount("floor_minimum_tax") / 100;
}

double MedicalExpenses(const YearValues& year) {
    const double bills = year[Line::Medicine] + year[Line::OtherMedical];
    const double covered = year[Line::LongTermCare];
    return year[Line::MedicalPremium] + NotNegative(bills - covered);
}

double DeductibleMedicalExpenses(const YearValues& year) {
    return MedicalExpenses(year) - year[Line::LongTermCarePremiumsClient] -
           year[Line::LongTermCarePremiumsSpouse] + year[Line::LongTermCarePremiumsAllowedClient] +
           year[Line::LongTermCarePremiumsAllowedSpouse];
}

void DeductMedicalExpenses(YearValues& year, Plan& plan, bool anyoneIs65) {
    DeductLongTermCare(year, plan);
    const double floor =
        MedicalFloor(plan, year.Year, anyoneIs65) * NotNegative(year[Line::AdjustedGrossIncome]);
    year[Line::Medical] = NotNegative(DeductibleMedicalExpenses(year) - floor);
    year[Line::MedicalDisallowed] = MedicalExpenses(year) - year[Line::Medical];
}

}  // namespace zintra
