#include "reports/report_run.h"

#include <array>
#include <string_view>

#include "core/shipped_file.h"
#include "core/station.h"
#include "platform/error.h"
#include "reports/data_input.h"
#include "reports/format_report.h"
#include "reports/report_colours.h"

namespace zintra {

namespace {

constexpr int kAllProfileReports = 7;
constexpr int kFirstDataSetReport = 11;

struct FormatName {
    int Number;
    const char* Name;
};
constexpr std::array<FormatName, 9> kFormatNames{{{1, "KT111"},
                                                  {2, "KT113"},
                                                  {3, "KT115"},
                                                  {4, "KT108"},
                                                  {5, "KT117"},
                                                  {6, "KT118"},
                                                  {kFirstDataSetReport, "KT110"},
                                                  {12, "KT112"},
                                                  {13, "KT114"}}};

const char* NameOfFormat(int number) {
    for (const FormatName& format : kFormatNames) {
        if (format.Number == number) return format.Name;
    }
    return nullptr;
}

bool AnyLineHasSets(const Plan& plan, int first, int last) {
    for (int line = first; line <= last; ++line) {
        if (plan.SetDirectory(line).Count > 0) return true;
    }
    return false;
}

// A report for the word processor is left out when the plan has nothing for it.
bool HasDataSets(const Plan& plan, int number) {
    struct Range {
        int Report;
        int First;
        int Last;
    };
    constexpr std::array<Range, 4> kLines{
        {{kFirstDataSetReport, Line::RentalHome, Line::PartnershipUnits},
         {12, Line::PrivateCompanyStock, Line::OtherBusinessInterest},
         {13, Line::BankAccounts, Line::Stocks},
         {13, Line::SpecificBonds, Line::StocksMutualFunds}}};
    for (const auto& [report, first, last] : kLines) {
        if (report == number && AnyLineHasSets(plan, first, last)) return true;
    }
    return number < kFirstDataSetReport;
}

void PrintFormatReport(ReportRun& run, int number) {
    constexpr std::array kLetters{"A", "B", "C"};
    if (run.Page.ForWordProcessor && !HasDataSets(run.Household, number)) return;
    const std::string name = NameOfFormat(number);
    const std::string file = std::string("FMT/") +
                             kLetters[static_cast<std::size_t>(run.Request.Detail)] + name + ".FMT";
    const std::string content = run.Household.Home().Disk.ReadProgramFile(file);
    run.Output.SetStyle("1", name);
    if (number == kFirstDataSetReport) run.Page.LineWidth = 80;
    FormatReport(run,
                 ReadShippedFile("report format " + file, [&] { return ReportFormat(content); }),
                 number)
        .Print();
}

// --- Reports that can't be made -------------------------------------------------------------

// Kinds that have no text of their own yet.
const char* LaterReports(int kind) {
    switch (kind) {
        case ReportKind::CapitalNeeds:
            return "The capital needs reports aren't available yet.";
        case ReportKind::Estate:
            return "The estate analysis reports aren't available yet.";
        case ReportKind::Text:
            return "The text reports aren't available yet.";
        case ReportKind::Graphic:
            return "The graphic reports aren't available yet.";
        case ReportKind::Ownership:
            return "The ownership analysis isn't available yet.";
        case ReportKind::Snapshot:
            return "The snapshot reports aren't available yet.";
        default:
            return "This report is not yet implemented";
    }
}

// Numbers that stand for no report at all.
bool IsPlaceholder(const ReportRequest& request) {
    return request.Number == -2 ||
           (request.Kind == ReportKind::DataSetAnalysis && request.Number == 4);
}

bool IsFormatReport(const ReportRequest& request) {
    if (request.Kind == ReportKind::FinancialProfile) {
        return request.Number >= 1 && request.Number <= kAllProfileReports;
    }
    return request.Kind == ReportKind::DataSetAnalysis && request.Number >= 1 &&
           request.Number <= 3;
}

}  // namespace

std::string ReportRefusal(const Plan& plan, const ReportRequest& request) {
    const bool death =
        plan.ActiveProfile == Profile::ClientDeath || plan.ActiveProfile == Profile::SpouseDeath;
    if (IsPlaceholder(request) || request.Kind == ReportKind::DataInput ||
        IsFormatReport(request)) {
        return "";
    }
    if (request.Kind == ReportKind::Estate && death) {
        return "Estate Analysis reports can not be run while in a death scenario.";
    }
    return LaterReports(request.Kind);
}

ReportRun::ReportRun(Plan& plan, ComputationResults& results, const ReportRequest& request)
    : Household(plan),
      Results(results),
      Request(request),
      Page(RptReadOptions(plan)),
      DoubleRules(ReadReportColours(plan.Home(), "").On),
      Alternative(plan.CurrentProfile) {}

std::optional<ReportText> ProduceReport(Plan& plan, ComputationResults& results,
                                        const ReportRequest& request) {
    if (IsPlaceholder(request)) return std::nullopt;
    if (request.Kind == ReportKind::DataInput) {
        const ProfileScope base(plan, Profile::CommonData);
        ReportRun run(plan, results, request);
        PrintDataInput(run);
        return run.Output.RptCloseOutput();
    }
    const std::string refusal = ReportRefusal(plan, request);
    if (!refusal.empty()) {
        plan.Home().Planner().Show(refusal, "Report Error", Icon::Information);
        return std::nullopt;
    }
    ReportRun run(plan, results, request);
    if (request.Kind == ReportKind::DataSetAnalysis) {
        PrintFormatReport(run, request.Number + kFirstDataSetReport - 1);
    } else if (request.Number == kAllProfileReports) {
        for (int number = 1; number < kAllProfileReports; ++number) PrintFormatReport(run, number);
    } else {
        PrintFormatReport(run, request.Number);
    }
    return run.Output.RptCloseOutput();
}

}  // namespace zintra
