#include "engine/entered_benefits.h"

#include "engine/social_security_household.h"
#include "platform/number.h"

namespace zintra {

namespace {

// The entries of a set line, with those of the base plan that it follows.
FilledEntries EntriesBehind(const Plan& plan, int setLine) {
    const SetLineRecord& record = plan.SetLine(setLine);
    FilledEntries entries(plan.SetLineTexts(setLine));
    const int common = plan.FindSetLine(Profile::CommonData, record.Line, record.Dsi);
    if (common != 0) entries |= FilledEntries(plan.SetLineTexts(common));
    return entries;
}

// For each year the one in which the profile's own entry began that pays in it: growth goes on from
// the amount before.
std::vector<int> BeginOfOwnEntries(const Plan& plan, int setLine) {
    std::vector<int> begin(static_cast<std::size_t>(plan.LastYearIndex() + 1));
    if (IsCommonData(plan.SetLine(setLine).ProfileMark)) return begin;
    EntryTexts texts;
    UnpackEntryTexts(plan.SetLineTexts(setLine), texts);
    int began = 0;
    for (int year = 1; year <= plan.LastYearIndex(); ++year) {
        const std::string& text = texts[year];
        const bool goesOn = began > 0 && (text == texts[year - 1] || text.starts_with('%'));
        if (!goesOn) began = year;
        if (text.empty()) began = 0;
        begin[static_cast<std::size_t>(year)] = began;
    }
    return begin;
}

void AddBenefits(const Plan& plan, Person person, int setLine,
                 std::vector<EnteredBenefit>& benefits) {
    const std::span<const double> values = plan.SetLineValues(setLine);
    const FilledEntries entries = EntriesBehind(plan, setLine);
    const std::vector<int> own = BeginOfOwnEntries(plan, setLine);
    for (int year = 1; year <= plan.LastYearIndex(); ++year) {
        const double amount = values[static_cast<std::size_t>(year)];
        if (amount <= 0 && (!entries[year] || IsDead(plan, person, year))) continue;
        EnteredBenefit& benefit = benefits[static_cast<std::size_t>(year)];
        benefit.IsEntered = true;
        benefit.OwnSince = MaxInt(benefit.OwnSince, own[static_cast<std::size_t>(year)]);
        benefit.Amount += amount;
    }
}

template <typename Action>
void ForEachSetOf(const Plan& plan, Person person, Action action) {
    for (const int line : {Line::SocialSecurityIncome, Line::SocialSecurityOther}) {
        for (const int setLine : plan.SetLinesOf(line)) {
            if (OwnerOf(plan, plan.SetLine(setLine).Dsi) == person) action(setLine);
        }
    }
}

}  // namespace

std::vector<EnteredBenefit> EnteredBenefitsOf(const Plan& plan, Person person) {
    std::vector<EnteredBenefit> benefits(static_cast<std::size_t>(plan.LastYearIndex() + 1));
    ForEachSetOf(plan, person, [&](int set) { AddBenefits(plan, person, set, benefits); });
    return benefits;
}

void LeaveOutEnteredBenefits(Plan& plan, Person person, int yearIndex) {
    ForEachSetOf(plan, person, [&](int set) { plan.SetSetLineValue(set, yearIndex, 0); });
}

namespace {

// The year in which full retirement age is reached counts as a whole. Who draws benefits before 62
// is disabled.
double AdjustmentFrom(int year, int birthYear) {
    const int age = year - birthYear;
    const bool isFull = age < static_cast<int>(EarliestRetirementAge) ||
                        age == static_cast<int>(NormalRetirementAge(birthYear));
    return isFull ? 0 : AdjustForStartAge(birthYear, age);
}

double AdjustmentOfSurvivor(int year, int birthYear) {
    const int age = year - birthYear;
    const bool isEarly = age < static_cast<int>(SurvivorRetirementAge(birthYear));
    return isEarly ? SurvivorAdjustment(birthYear, age) : 0;
}

}  // namespace

int FirstYearOfSurvivor(const Plan& plan, Person person, bool drawsOwn) {
    constexpr int kAgeOfDisabled = 50;  // who draws own benefits before 60
    const int birthYear = YearOfBirth(plan, person);
    return drawsOwn ? birthYear + kAgeOfDisabled
                    : MinInt(UsualYearOfBenefits(plan, person),
                             YearOfAge(birthYear, SurvivorRetirementAge(birthYear)));
}

int BringForward(const Plan& plan, Person dead, std::vector<EnteredBenefit>& planned) {
    const int death = MaxInt(DeathOf(plan, dead), 1);
    const auto in = [&](int year) -> double& {
        return planned[static_cast<std::size_t>(year)].Amount;
    };
    int begins = death;
    while (begins < plan.PlanYears() && in(begins) <= 0) ++begins;
    for (int year = begins; year > death; --year) {
        in(year - 1) = in(year) / (1 + plan.GetLineValue(Line::TaxInflationRate, year) / 100);
    }
    while (begins <= death && begins > 1 && in(begins - 1) > 0) --begins;
    return begins;
}

double PartOfSurvivor(const Plan& plan, Person dead, int begins, int year) {
    const int birthYear = YearOfBirth(plan, dead);
    const int death = plan.CalendarYear(MaxInt(DeathOf(plan, dead), 1));
    const int first = plan.CalendarYear(begins);
    const int start = begins > 1 ? first : MinInt(first, UsualYearOfBenefits(plan, dead));
    const double entered = AdjustmentFrom(start, birthYear);
    const double drawn = start < death ? entered : NotNegative(AdjustmentFrom(death, birthYear));
    const double adjustment = AdjustmentOfSurvivor(year, YearOfBirth(plan, OtherOf(dead)));
    return ShareOfSurvivor(adjustment, drawn) * (1 + NotNegative(drawn) / 100) /
           (1 + entered / 100);
}

}  // namespace zintra
