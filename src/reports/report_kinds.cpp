#include "reports/report_kinds.h"

#include <algorithm>

#include "core/household.h"
#include "reports/capital_needs_reports.h"
#include "reports/data_input.h"
#include "reports/estate_reports.h"
#include "reports/graphic_report.h"
#include "reports/ownership_reports.h"
#include "reports/profile_reports.h"
#include "reports/scripts/letter_report.h"

namespace zintra {

namespace {

constexpr const char* kNoSuchReport = "This report is not yet implemented";

// For kinds whose every number is a report.
std::string Always(const Plan&, int) {
    return "";
}

template <int last>
std::string UpToNumber(const Plan&, int number) {
    return number >= 1 && number <= last ? "" : kNoSuchReport;
}

std::string WhereEstatesAreKnown(const Plan& plan, int number) {
    if (IsAboutDeath(plan.ActiveProfile)) {
        return "Estate Analysis reports cannot be run while in a death scenario. Choose Common "
               "Data "
               "or Retirement in the Event menu.";
    }
    if (number == EstateReport::SpouseFirst && !HasSpouse(plan)) {
        return "This flowchart is for couples: it shows what happens when the spouse dies first.";
    }
    return UpToNumber<EstateReport::SpouseFirst>(plan, number);
}

// Prints a report that comes out as a sheet.
template <void (*Print)(ReportRun&)>
ReportContent AsSheet(ReportRun& run) {
    Print(run);
    return run.Output.RptCloseOutput();
}

std::string WhereSetsAreHeld(const Plan& plan, int number) {
    const std::string refusal = UpToNumber<3>(plan, number);
    return refusal.empty() ? DataSetReportRefusal(plan, number) : refusal;
}

constexpr ReportKindRow kKinds[] = {
    {ReportKind::FinancialProfile,
     [](const Plan&, int number) -> std::string {
         return IsProfileReport(number) ? "" : kNoSuchReport;
     },
     AsSheet<PrintProfileReport>},
    {ReportKind::DataSetAnalysis, WhereSetsAreHeld, AsSheet<PrintDataSetReport>},
    {ReportKind::CapitalNeeds,
     [](const Plan&, int number) -> std::string {
         return number >= FirstCapitalNeedsReport && number <= LastCapitalNeedsReport
                    ? ""
                    : kNoSuchReport;
     },
     AsSheet<PrintCapitalNeedsReport>},
    {ReportKind::Estate, WhereEstatesAreKnown, AsSheet<PrintEstateReport>},
    {ReportKind::Text, Always, MakeLetterReport},
    {ReportKind::Graphic, UpToNumber<GraphicReportCount>, MakeGraphicReport},
    {ReportKind::DataInput, Always, AsSheet<PrintDataInput>, true},
    {ReportKind::Ownership,
     [](const Plan&, int number) -> std::string {
         return number >= OwnershipReport::Allocation && number <= OwnershipReport::AllPages
                    ? ""
                    : kNoSuchReport;
     },
     AsSheet<PrintOwnershipReport>},
    {ReportKind::Script, Always, MakeScriptReport},
};

constexpr ReportKindRow kUnknownKind{
    0, [](const Plan&, int) -> std::string { return kNoSuchReport; }, nullptr};

}  // namespace

const ReportKindRow& RowOfReportKind(int kind) {
    const auto* row = std::ranges::find(kKinds, kind, &ReportKindRow::Kind);
    return row == std::end(kKinds) ? kUnknownKind : *row;
}

}  // namespace zintra
