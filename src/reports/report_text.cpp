#include "reports/report_text.h"

#include "platform/text.h"

namespace zintra {

std::string ReportText::Content() const {
    std::string content;
    for (const std::string& row : Rows) content.append(row).append(CrLf);
    return content;
}

}  // namespace zintra
