/*
 * Writes the error to the log first and then shows the planner its text, with the assurance that
 * the plan is still open.
 */
#include "shell/failure.h"

#include "platform/text.h"

namespace zintra {

void ReportFailure(Station& station, const std::exception& error) {
    station.Log.WriteLog(std::string("Error: ") + error.what(), 2);
    station.Planner().Show("This could not be completed:" + CrLf + error.what() + CrLf + CrLf +
                               "Your plan is still open.",
                           "Quorvel Zintra Error", Icon::Critical);
}

}  // namespace zintra
