#include "engine/projection_run.h"

#include <algorithm>

#include "core/station/station.h"
#include "engine/profile_switch.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

int YearOrNever(const Plan& plan, int yearIndex) {
    return yearIndex <= plan.PlanYears() ? yearIndex : ProfileEvents::Never;
}

}  // namespace

ProfileEvents::ProfileEvents(Plan& plan) {
    Deaths[0] = YearOrNever(plan, DeathOf(plan, Person::Client));
    if (HasSpouse(plan)) Deaths[1] = YearOrNever(plan, DeathOf(plan, Person::Spouse));
    First = std::min(Deaths[0], Deaths[1]);
    for (const Person person : EachPerson) {
        if (plan.CurrentProfile != DisabilityProfile(person)) continue;
        Disabled = person;
        Disability = YearOrNever(plan, EventsOf(plan, person).EarningsEnd);
    }
}

ProjectionRun::ProjectionRun(Plan& plan, ComputationResults& results)
    : Household(plan), Results(results), Taxes(plan), Events(plan) {}

void ProjectionRun::Note(const std::string& text) {
    notes_ += text + CrLf;
}

void ProjectionRun::SumLine(int line) {
    const SetTypePair pair = GetPartnerSetType(line);
    double sum = 0;
    for (const int s : Household.SetLinesOf(pair.Second)) {
        sum += Household.GetSetLineValue(s, Index());
    }
    for (const int summed : {pair.First, pair.Second}) {
        Year[summed] = sum;
        Household.SetLineValue(summed, Index(), sum);
    }
}

double ProjectionRun::SumRoundedLines(int first, int last) const {
    double sum = 0;
    for (int line = first; line <= last; ++line) sum += RoundHalfUp(Year[line]);
    return sum;
}

}  // namespace zintra
