#include "reports/data_set_block.h"

namespace zintra {

void PrintDataSetBlock(ReportRun& run, ReportFormat& format) {
    while (format.NextCode() != FormatCode::DataSetBlockEnd && !format.AtEnd()) {
        format.CodesUpTo(FormatCode::DataSetBlockEnd);
    }
    run.Output.RptWriteText("The analysis of data sets isn't available yet.");
    run.Output.RptNewLine();
}

}  // namespace zintra
