#include "reports/report_run.h"

#include "core/station/station.h"
#include "reports/report_colours.h"

namespace zintra {

ReportRun::ReportRun(Plan& plan, ComputationResults& results, const ReportRequest& request)
    : Household(plan),
      Results(results),
      Request(request),
      Page(RptReadOptions(plan)),
      DoubleRules(ReadReportColours(plan.Station(), "").On),
      Alternative(plan.CurrentProfile) {}

}  // namespace zintra
