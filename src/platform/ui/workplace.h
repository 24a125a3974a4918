// What every window works with. One for each running program; a test makes its own.
#pragma once

#include <functional>

namespace zintra {

class Station;
class PlanDocument;
class Computation;
class CommonDialogs;

// Topics of the help book that no window has a number for.
namespace HelpTopic {
inline constexpr int Contents = 0;
inline constexpr int Search = -1;  // the contents, ready to search
inline constexpr int GettingStarted = -2;
inline constexpr int Reports = -3;
inline constexpr int MissingAnswers = -4;
inline constexpr int ReportOptions = -5;
inline constexpr int SystemSetup = -6;
inline constexpr int GraphicOptions = -7;
inline constexpr int PlanList = -8;
inline constexpr int SampleCharts = -9;
inline constexpr int ChartSettings = -10;
inline constexpr int PrintedReports = -11;
inline constexpr int LifeWithoutParents = -12;
inline constexpr int RestoreScenarios = -21;
inline constexpr int NavigatorColors = -22;
inline constexpr int UpdateSetup = -23;
inline constexpr int PrinterOptions = -24;
inline constexpr int FirstNavigatorPage = -35;  // the others follow in their order
}  // namespace HelpTopic

struct Workplace {
    zintra::Station& Station;  // settings, shipped tables, log, messages
    PlanDocument& Document;    // the open plan and its file
    Computation& Results;      // of the open plan
    CommonDialogs& Dialogs;

    // Opens the help book at the topic of a context number or a HelpTopic.
    std::function<void(int context)> ShowHelp = [](int) {};

    // The scenario whose reports the planner has just left for the common data. What he has read
    // there is about that scenario alone.
    int LeftScenario = 0;
};

}  // namespace zintra
