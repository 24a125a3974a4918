// Runs texts as report scripts, on the sample household unless another one is named.
#pragma once

#include <string>

#include "engine/recalc.h"
#include "reports/scripts/script_run.h"
#include "reports/scripts/script_scope.h"
#include "tests/reports/printed_report.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {

class ScriptStage {
  public:
    ScriptStage() {
        MakeSampleHousehold(Household);
        Results.Recalculate();
    }
    explicit ScriptStage(const std::string& household) {
        EnterHousehold(Household, ReadTestFile("households/" + household + ".tsv"));
        Results.Recalculate();
    }

    ScriptResult Run(const std::string& text, const std::string& name = "Test.rsp") {
        ReportRun run(Household, Results.Results(), {ReportKind::Script, 1});
        return RunScript(run, ReportScript(name, text));
    }
    // What a script prints as data, or else its mistakes.
    std::string Data(const std::string& text) {
        const ScriptResult result = Run("{INTERFACE CHART}" + text);
        return result.Mistakes.empty() ? result.Data : DescribeMistakes(result.Mistakes);
    }
    std::string Value(const std::string& expression) { return Data("{" + expression + "}"); }

    TestStation Desk;
    Plan Household{Desk};
    Computation Results{Household};
};

}  // namespace zintra
