#include "core/station/report_catalog.h"

#include "core/station/report_kind.h"

namespace zintra {

namespace {

using namespace ReportKind;

struct CatalogRow {
    const char* Name;
    int Kind;
    int Number;
    int Level;
};

// Letters know the first twelve reports by their place (reports/scripts/report_documents.h): a new
// one stands behind them. data/reports/README.md tells what else it needs.
constexpr std::array<CatalogRow, ReportCatalog::EntryCount> kRows{{
    {"Financial Profile Reports", Heading, 0, 1},
    {"Income Statement", FinancialProfile, 1, 2},
    {"Balance Sheet", FinancialProfile, 2, 2},
    {"Cash Flow Statement", FinancialProfile, 3, 2},
    {"Supporting Schedule", FinancialProfile, 4, 2},
    {"Financial Summary", FinancialProfile, 5, 2},
    {"Current Balance Sheet", FinancialProfile, 6, 2},
    {"Capital Needs Reports", Heading, 0, 1},
    {"Needs and Recommendations Reports", Heading, 0, 2},
    {"Financial Independence", CapitalNeeds, 11, 3},
    {"Capital/Critical Period Needs", CapitalNeeds, 12, 3},
    {"Amounts to Meet Shortfall", CapitalNeeds, 13, 3},
    {"Recommendation Analysis", CapitalNeeds, 14, 3},
    {"Estate Analysis Reports", Heading, 0, 1},
    {"Estate Tax Statement", Estate, 1, 2},
    {"Asset Distribution Summary", Estate, 2, 2},
    {"Estate Liquidity Analysis", Estate, 3, 2},
    {"Combined Estate Analysis", Estate, 4, 2},
    {"Flowchart (C predeceasing S)", Estate, 5, 2},
    {"Flowchart (S predeceasing C)", Estate, 6, 2},
    {"Ownership Analysis", Ownership, 1, 2},
    {"Text Reports", Heading, 0, 1},
    {"Text...", Text, 1, 2},
    {"Graphic Reports", Heading, 0, 1},
    {"Net Worth", Graphic, 1, 2},
    {"Income vs Inflation", Graphic, 2, 2},
    {"Income vs Taxes", Graphic, 3, 2},
    {"Income Taxes", Graphic, 4, 2},
    {"Cash Inflow", Graphic, 5, 2},
    {"Cash Outflow", Graphic, 6, 2},
    {"Investment Allocation", Graphic, 7, 2},
    {"Asset Allocation", Graphic, 8, 2},
    {"Ownership Allocation", Graphic, 9, 2},
    {"Cash Flow", Graphic, 10, 2},
    {"Net Cash Flow", Graphic, 11, 2},
    {"", Graphic, 12, 2},
    {"", Graphic, 13, 2},
    {"", Graphic, 14, 2},
    {"Cash Inflows - Current", Graphic, 15, 2},
    {"Cash Outflows - Current", Graphic, 16, 2},
    {"Asset Allocation", Graphic, 17, 2},
    {"Current Income Taxes Paid", Graphic, 18, 2},
    {"Ownership Report-Total Taxable Estate", Graphic, 19, 2},
    {"Income vs. Expenses", Graphic, 20, 2},
    {"AMT Analysis", Graphic, 21, 2},
    {"Data Input Reports", Heading, 0, 1},
    {"Data Input", DataInput, 2, 2},
    {"List of Entries", DataInput, 3, 2},
    {"Report Script...", Script, 0, 1},
    {"Asset Allocation Reports", Heading, 0, 1},
    {"Current and Recommended Allocation", Ownership, 0, 2},
    {"Allocation by Asset Group", Ownership, 2, 2},
    {"Allocation by Risk", Ownership, 3, 2},
    {"Assets and Debts in Percent", Ownership, 4, 2},
    {"Income and Taxes in Percent", Ownership, 5, 2},
    {"Holdings and Targets", Ownership, 6, 2},
    {"All Ownership and Allocation Pages", Ownership, 7, 2},
    {"Investment Analysis Reports", Heading, 0, 1},
    {"Property and Business Analysis", DataSetAnalysis, 1, 2},
    {"Company Interest Analysis", DataSetAnalysis, 2, 2},
    {"Savings and Securities Analysis", DataSetAnalysis, 3, 2},
}};

constexpr std::size_t kFirstAssignedGraph = 11;  // among the graphs, from 0

static_assert(kRows.back().Name != nullptr, "EntryCount is larger than the tree");
static_assert(kRows[ReportCatalog::FirstAssignedGraphEntry].Kind == Graphic &&
              kRows[ReportCatalog::FirstAssignedGraphEntry].Number == kFirstAssignedGraph + 1);

}  // namespace

ReportCatalog::ReportCatalog(const std::vector<GraphAssignment>& graphs) {
    for (std::size_t i = 0; i < EntryCount; ++i) {
        const CatalogRow& row = kRows[i];
        entries_[i] = {row.Name, row.Kind, row.Number, row.Level, row.Kind != Heading};
    }
    NameAssignedGraphs(graphs);
}

void ReportCatalog::NameAssignedGraphs(const std::vector<GraphAssignment>& graphs) {
    for (std::size_t i = kFirstAssignedGraph; i < TreeGraphCount && i < graphs.size(); ++i) {
        entries_[FirstAssignedGraphEntry + i - kFirstAssignedGraph].Name = graphs[i].ChartName;
    }
}

}  // namespace zintra
