// Questions that only the planner can answer: what a survivor lives on, when a plan is rolled over.
// They stand in the list before the reports, behind the slips, and are corrected like these.
//
// A question is asked only when its usual answer changes what the client reads. To find that out
// the answer is typed into a copy of the plan, and the copy runs (trials.h). rules.h tells how to
// add a question.
#pragma once

#include <vector>

#include "engine/slips/slips.h"
#include "platform/time_limit.h"

namespace zintra {

// The most urgent ones, without those that the slips of the plan ask already, and those that the
// planner has left as they are: they return once their answer decides in another scenario whether
// the money lasts. Who has answered them is asked the next ones. In the largest plans
// the limit can leave some out.
std::vector<Slip> FindQuestions(const Plan& plan, const std::vector<Slip>& slips,
                                const TimeLimit& limit);

}  // namespace zintra
