#include "reports/data_input.h"

#include "reports/page_heading.h"

namespace zintra {

void PrintDataInput(ReportRun& run) {
    RptPageHeading(run);
    run.Output.RptWriteText("The data input report isn't available yet.");
    run.Output.RptNewLine();
}

}  // namespace zintra
