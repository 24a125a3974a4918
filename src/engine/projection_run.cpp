#include "engine/projection_run.h"

#include <algorithm>

#include "core/station.h"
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
    const int profile = plan.CurrentProfile;
    if (profile == Profile::CommonData) return;
    Deaths[0] = YearOrNever(plan, plan.EventYears[1]);
    if (HasSpouse(plan)) Deaths[1] = YearOrNever(plan, plan.EventYears[3]);
    First = std::min(Deaths[0], Deaths[1]);
    if (profile == Profile::ClientDisability || profile == Profile::SpouseDisability) {
        const bool spouse = profile == Profile::SpouseDisability;
        Disabled = spouse ? Person::Spouse : Person::Client;
        Disability = YearOrNever(plan, plan.EventYears[spouse ? 2 : 0]);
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
    for (int s = Household.SetDirectory(pair.Second).First; s != 0; s = Household.SetLine(s).Next) {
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
