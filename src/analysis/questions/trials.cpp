#include "analysis/questions/trials.h"

#include <algorithm>
#include <cmath>

#include "analysis/needs/outlook.h"
#include "core/names.h"
#include "core/station/silence.h"
#include "engine/slips/advised_entries.h"

namespace zintra {

namespace {

int WhereToAnswer(std::span<const Slip> questions) {
    return questions.front().Scenario;
}

}  // namespace

bool Trials::Compute(Run& run, int scenario, std::span<const Slip> answered) {
    for (const Slip& question : answered) TypeIn(run.Copy, question);
    if (!answered.empty() && WhereToAnswer(answered) == scenario) {
        run.Results.Forget();  // the copy is in the scenario already
        run.Results.Recalculate();
    } else if (!run.Results.SelectAlternative(scenario)) {
        return false;
    }
    const MoneyOutlook outlook = OutlookOf(run.Results.Results(), run.Copy.CurrentCase);
    run.FirstShortYear = outlook.FirstShortYear;
    run.UsedUpYear = outlook.UsedUpIn;
    run.Left = run.Copy.GetLineValue(Line::LiquidAssets, run.Copy.ComputedYears());
    run.Needed.reset();
    return run.Results.Results().Complete;
}

Trials::Run* Trials::RunOf(int scenario) {
    if (limit_.IsOver()) return nullptr;
    std::unique_ptr<Run>& run = runs_[static_cast<std::size_t>(scenario)];
    if (run == nullptr) {
        const Silence silence(plan_.Station());
        run = std::make_unique<Run>(plan_, limit_);
        if (!Compute(*run, scenario)) run->Copy.ActiveProfile = Profile::Count;
    }
    return run->Copy.ActiveProfile == scenario ? run.get() : nullptr;
}

const Plan* Trials::In(int scenario) {
    const Run* run = RunOf(scenario);
    return run == nullptr ? nullptr : &run->Copy;
}

bool Trials::IsShortIn(int scenario) {
    const Run* run = RunOf(scenario);
    return run != nullptr && run->FirstShortYear != 0;
}

double Trials::SumOf(Run& run) {
    if (!run.Needed) run.Needed = SumNeededToday(run.Copy, run.Results.Results(), &limit_);
    return *run.Needed;
}

namespace {

double ShareOfChange(double before, double after) {
    const double larger = std::max(before, after);
    return larger > 0 ? std::abs(before - after) / larger : 0;
}

}  // namespace

// Mostly the estimated sums are enough to tell: they are there already.
bool Trials::Differ(Run& before, Run& after, Matter matter) {
    constexpr double kNotable = 0.02;  // share of the sum
    constexpr double kSure = 0.05;     // of the estimate: the sum differs, too
    constexpr double kClear = 0.2;     // of what is left
    constexpr int kYears = 3;
    const bool isOtherVerdict = (before.FirstShortYear == 0) != (after.FirstShortYear == 0) ||
                                (before.UsedUpYear == 0) != (after.UsedUpYear == 0);
    if (isOtherVerdict || matter == Matter::Verdict) return isOtherVerdict;
    if (std::abs(before.FirstShortYear - after.FirstShortYear) >= kYears) return true;
    if (before.FirstShortYear == 0) {
        return matter == Matter::Left && ShareOfChange(before.Left, after.Left) > kClear;
    }
    const double estimate = EstimatedSumToday(before.Copy, before.Results.Results());
    const double changed = EstimatedSumToday(after.Copy, after.Results.Results());
    if (estimate > 0 && changed > 0) {
        const double share = ShareOfChange(estimate, changed);
        if (share > kSure || share < kNotable / 2) return share > kSure;
    }
    const double sum = SumOf(before);
    return !IsSumNeededToday(after.Copy, after.Results.Results(), sum * (1 - kNotable),
                             sum / (1 - kNotable), &limit_);
}

bool Trials::ChangeResult(std::span<const Slip> questions, int scenario, Matter matter) {
    Run* before = RunOf(scenario);
    const Run* entered = RunOf(WhereToAnswer(questions));
    if (before == nullptr || entered == nullptr) return false;
    const Silence silence(plan_.Station());
    if (trial_ == nullptr) {
        trial_ = std::make_unique<Run>(entered->Copy, limit_);
    } else {
        trial_->Copy = entered->Copy;
    }
    try {
        return Compute(*trial_, scenario, questions) && Differ(*before, *trial_, matter);
    } catch (const RuntimeError&) {  // the answer doesn't fit this plan
        return false;
    }
}

}  // namespace zintra
