// What a window test works at: a station of its own with an open plan and its results, and a
// planner whose choices of files are known.
#pragma once

#include "core/plan_document.h"
#include "engine/recalc.h"
#include "platform/ui/workplace.h"
#include "tests/support/test_station.h"
#include "tests/ui/chosen_files.h"

namespace zintra {

struct Desk : TestStation {
    PlanDocument Document{*this};
    Plan& Household = Document.Open();
    Computation Results{Household};
    ChosenFiles Dialogs;
    Workplace Work{*this, Document, Results, Dialogs};
};

}  // namespace zintra
