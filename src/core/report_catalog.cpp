#include "core/report_catalog.h"


namespace zintra {

namespace {

struct CatalogRow {
    const char* Name;
    int Kind;
    int Number;
    int Level;
};

constexpr std::array<CatalogRow, ReportCatalog::EntryCount> kRows{{
    {"Financial Profile Reports", 0, 0, 1},
    {"Income Statement", 1, 1, 2},
    {"Balance Sheet", 1, 2, 2},
    {"Cash Flow Statement", 1, 3, 2},
    {"Supporting Schedule", 1, 4, 2},
    {"Financial Summary", 1, 5, 2},
    {"Current Balance Sheet", 1, 6, 2},
    {"Capital Needs Reports", 0, 0, 1},
    {"Needs and Recommendations Reports", 0, 0, 2},
    {"Financial Independence", 3, 11, 3},
    {"Capital/Critical Period Needs", 3, 12, 3},
    {"Amounts to Meet Shortfall", 3, 13, 3},
    {"Recommendation Analysis", 3, 14, 3},
    {"Estate Analysis Reports", 0, 0, 1},
    {"Estate Tax Statement", 4, 1, 2},
    {"Asset Distribution Summary", 4, 2, 2},
    {"Estate Liquidity Analysis", 4, 3, 2},
    {"Combined Estate Analysis", 4, 4, 2},
    {"Flowchart (C predeceasing S)", 4, 5, 2},
    {"Flowchart (S predeceasing C)", 4, 6, 2},
    {"Ownership Analysis", 8, 1, 2},
    {"Text Reports", 0, 0, 1},
    {"Text...", 5, 1, 2},
    {"Graphic Reports", 0, 0, 1},
    {"Net Worth", 6, 1, 2},
    {"Income vs Inflation", 6, 2, 2},
    {"Income vs Taxes", 6, 3, 2},
    {"Income Taxes", 6, 4, 2},
    {"Cash Inflow", 6, 5, 2},
    {"Cash Outflow", 6, 6, 2},
    {"Investment Allocation", 6, 7, 2},
    {"Asset Allocation", 6, 8, 2},
    {"Ownership Allocation", 6, 9, 2},
    {"Cash Flow", 6, 10, 2},
    {"Net Cash Flow", 6, 11, 2},
    {"", 6, 12, 2},
    {"", 6, 13, 2},
    {"", 6, 14, 2},
    {"Cash Inflows - Current", 6, 15, 2},
    {"Cash Outflows - Current", 6, 16, 2},
    {"Asset Allocation", 6, 17, 2},
    {"Current Income Taxes Paid", 6, 18, 2},
    {"Ownership Report-Total Taxable Estate", 6, 19, 2},
    {"Income vs. Expenses", 6, 20, 2},
    {"AMT Analysis", 6, 21, 2},
    {"Data Input Reports", 0, 0, 1},
    {"Data Input", 7, 2, 2},
    {"Report Script...", 9, 0, 1},
    {"Asset Allocation Reports", 0, 0, 1},
    {"Current and Recommended Allocation", 8, 0, 2},
    {"Allocation by Asset Group", 8, 2, 2},
    {"Allocation by Risk", 8, 3, 2},
    {"Assets and Debts in Percent", 8, 4, 2},
    {"Income and Taxes in Percent", 8, 5, 2},
    {"Holdings and Targets", 8, 6, 2},
    {"All Ownership and Allocation Pages", 8, 7, 2},
}};

constexpr std::size_t kFirstAssignedGraph = 11;  // among the graphs, from 0

}  // namespace

ReportCatalog::ReportCatalog(const std::vector<GraphAssignment>& graphs) {
    for (std::size_t i = 0; i < EntryCount; ++i) {
        const CatalogRow& row = kRows[i];
        entries_[i] = {row.Name, row.Kind, row.Number, row.Level, row.Kind != 0};
    }
    NameAssignedGraphs(graphs);
}

void ReportCatalog::NameAssignedGraphs(const std::vector<GraphAssignment>& graphs) {
    for (std::size_t i = kFirstAssignedGraph; i < TreeGraphCount && i < graphs.size(); ++i) {
        entries_[FirstAssignedGraphEntry + i - kFirstAssignedGraph].Name = graphs[i].ChartName;
    }
}

}  // namespace zintra
