// Running a report script: it reads the plan and prints. Nothing is written to the disk here.
#pragma once

#include <string>
#include <vector>

#include "reports/report_run.h"
#include "reports/scripts/report_script.h"

namespace zintra {

// A script that is to follow. Its numbers, such as ",3,4", tell a word processor how to place the
// chart that it makes.
struct FollowingScript {
    std::string Name;
    std::string Numbers;
    bool operator==(const FollowingScript&) const = default;
};

struct ScriptResult {
    // What was printed lacks what they stand in: data are of no use then.
    std::vector<ScriptMistake> Mistakes;
    std::string Cancelled;  // why the script made nothing; "" when it ran to its end

    // A report, unless INTERFACE made it data for a letter or a chart.
    enum class Output { Report, Letter, Chart };
    Output Kind = Output::Report;
    ReportText Report;
    std::string Data;    // lines ended by CR LF
    std::string Letter;  // the file that the data are for; "" for the usual one

    std::string FileName;  // that the script wants its output in, a plain name; "" for none
    bool Appends = false;
    std::vector<FollowingScript> AlsoMake;
};

// Where the script lies that the planner has picked: what it names is looked for there first. Empty
// for those that ship, since the office's own texts replace the shipped ones.
Path FolderOfScript(const ReportRun& run);

// `run` is a fresh run of the report; the script prints into its output.
//
//   ReportRun run(plan, results, {ReportKind::Graphic, 7});
//   const ScriptResult chart = RunScript(run, ReportScript("QVWING007.rsp", text));
ScriptResult RunScript(ReportRun& run, const ReportScript& script);

}  // namespace zintra
