// What an answer would change: it is typed into a copy of the plan, and the copy runs. The plan
// itself stays as it is, and the planner hears nothing of it.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <span>

#include "analysis/needs/capital_needs.h"
#include "analysis/questions/rules.h"
#include "engine/recalc.h"

namespace zintra {

// What an answer has to change. Each counts those before it, too.
enum class Matter {
    Verdict,  // whether the money lasts
    Needs,    // the sum that the client needs, or the first year without money
    Left      // clearly what is left where money lasts
};

class Trials {
  public:
    // Once the limit is reached nothing is found any more.
    Trials(const Plan& plan, const TimeLimit& limit) : plan_(plan), limit_(limit) {}

    // The plan as it is, computed in the scenario; nothing when it can't be.
    const Plan* In(int scenario);
    bool IsShortIn(int scenario);
    // Whether the usual answers together change what the client reads in the scenario. All belong
    // to the base plan, or all to a scenario.
    bool ChangeResult(std::span<const Slip> questions, int scenario, Matter matter);

  private:
    struct Run {
        Run(const Plan& plan, TimeLimit& limit) : Copy(plan), Results(Copy, &limit) {}

        Plan Copy;
        Computation Results;
        int FirstShortYear = 0;
        int UsedUpYear = 0;
        double Left = 0;               // in the end
        std::optional<double> Needed;  // takes several runs: only where the years don't decide
    };
    Run* RunOf(int scenario);
    double SumOf(Run& run);
    bool Differ(Run& before, Run& after, Matter matter);
    static bool Compute(Run& run, int scenario, std::span<const Slip> answered = {});

    const Plan& plan_;
    TimeLimit limit_;
    std::array<std::unique_ptr<Run>, Profile::Count> runs_;
    std::unique_ptr<Run> trial_;  // whose memory serves the next one too
};

}  // namespace zintra
