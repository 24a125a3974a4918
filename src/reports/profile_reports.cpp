#include "reports/profile_reports.h"

#include <array>

#include "core/station/station.h"
#include "core/tables/shipped_file.h"
#include "reports/format_report.h"

namespace zintra {

namespace {

constexpr int kFirstDataSetReport = 11;

// The planner's letters and settings know a report by its number, 7 stands for all of the profile.
struct FormatName {
    int Number;
    const char* Name;
};
constexpr FormatName kFormatNames[] = {{1, "KT111"},
                                       {2, "KT113"},
                                       {3, "KT115"},
                                       {4, "KT108"},
                                       {5, "KT117"},
                                       {6, "KT118"},
                                       {kFirstDataSetReport, "KT110"},
                                       {12, "KT112"},
                                       {13, "KT114"}};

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

void PrintFormatReport(ReportRun& run, int number) {
    constexpr std::array kLetters{"A", "B", "C"};
    const std::string name = NameOfFormat(number);
    const std::string file = std::string("FMT/") +
                             kLetters[static_cast<std::size_t>(run.Request.Detail)] + name + ".FMT";
    const std::string content = run.Household.Station().Disk.ReadProgramFile(file);
    run.Output.SetStyle("1", name);
    if (number == kFirstDataSetReport) run.Page.LineWidth = 80;
    FormatReport(run,
                 ReadShippedFile("report format " + file, [&] { return ReportFormat(content); }),
                 number)
        .Print();
}

}  // namespace

bool IsProfileReport(int number) {
    return number == AllProfileReports ||
           (number < kFirstDataSetReport && NameOfFormat(number) != nullptr);
}

void PrintProfileReport(ReportRun& run) {
    if (run.Request.Number != AllProfileReports) return PrintFormatReport(run, run.Request.Number);
    for (const FormatName& format : kFormatNames) {
        if (IsProfileReport(format.Number)) PrintFormatReport(run, format.Number);
    }
}

void PrintDataSetReport(ReportRun& run) {
    PrintFormatReport(run, run.Request.Number + kFirstDataSetReport - 1);
}

std::string DataSetReportRefusal(const Plan& plan, int number) {
    struct Holdings {
        int Report;
        int First;
        int Last;
        const char* Kinds;
    };
    constexpr std::array<Holdings, 4> kHoldings{
        {{1, Line::SoleProprietorship, Line::PartnershipUnits,
          "rental home, business or partnership"},
         {2, Line::PrivateCompanyStock, Line::OtherBusinessInterest,
          "stock of a private company, practice or other company interest"},
         {3, Line::BankAccounts, Line::Stocks, "bank account, bond, stock or fund"},
         {3, Line::SpecificBonds, Line::StocksMutualFunds, "bank account, bond, stock or fund"}}};
    std::string missing;
    for (const auto& [report, first, last, kinds] : kHoldings) {
        if (report != number) continue;
        if (AnyLineHasSets(plan, first, last)) return "";
        missing = kinds;
    }
    return "No information available for this report: the plan has no " + missing + " yet.";
}

}  // namespace zintra
