/*
 * Prints the estate analysis of a finished plan as one of four tables or as a flowchart, picked by
 * the number of the request. A table has a column for each estate or for each order of deaths and
 * is written from the top down: heading, rows, then the footnotes as the page ends. Headings and
 * rows run through the same two loops over orders and estates, which keeps a figure under its
 * name. The figures come from the analysis made when the page object is built; only the comparison
 * with the optimum will runs a second one.
 */
#include "reports/estate_reports.h"

#include <cstdlib>
#include <functional>

#include "core/station/station.h"
#include "platform/number.h"
#include "reports/estate_page.h"
#include "reports/estate_rows.h"
#include "reports/page_heading.h"

namespace zintra {

namespace {

constexpr const char* kAnalysisTitle = "E S T A T E    A N A L Y S I S";
constexpr int kUncovered = 293;  // caption

using FigureOf = std::function<double(const Estate&)>;
using TotalOf = std::function<double(const DeathsInOrder&)>;

// A page with a column for each estate, or for each order of deaths.
class EstateTablePage {
  public:
    explicit EstateTablePage(ReportRun& run) : page_(run), output_(run.Output) {
        // A couple has two orders, the client's death first and then the spouse's; a household of
        // one has a single order with a single estate.
        orders_ = page_.Estates.HasSpouse ? PersonCount : 1;
    }

    void PrintTaxStatement();
    void PrintDistribution();
    void PrintLiquidity();
    void PrintCombined();

  private:
    void PrintHeading(const char* title, int subtitle, bool byEstate);
    void Frame(int row, int end, int columns, int columnsOfOrder);
    void PrintColumnNames();
    void PrintFigures(const std::string& caption, const FigureOf& figure);
    void PrintTotals(const std::string& caption, const TotalOf& total);
    void PrintPercentages(const TotalOf& part);
    void PrintTexts(const std::string& caption,
                    const std::function<std::string(const DeathsInOrder&)>& text);
    void PrintComparison();
    bool IsCovered() const;
    void Tag(int column, std::string_view tag) { output_.RptAddFormatTag(column, tag); }
    void End() { output_.RptEndPage(page_.Run.Page.Footnotes); }

    template <typename Action>
    void ForEstates(Action action) const {
        // For a couple the estates come as client, spouse, spouse, client: in each order the one
        // who dies first, then the survivor. With the captions in column 1 they fill columns 2 to
        // 5.
        for (int order = 0; order < orders_; ++order) {
            const DeathsInOrder& deaths = page_.Estates.Orders[static_cast<std::size_t>(order)];
            action(deaths.First, deaths.DiesFirst);
            if (page_.Estates.HasSpouse) action(deaths.Second, OtherOf(deaths.DiesFirst));
        }
    }
    template <typename Action>
    void ForOrders(Action action) const {
        for (int order = 0; order < orders_; ++order) {
            action(page_.Estates.Orders[static_cast<std::size_t>(order)]);
        }
    }

    EstatePage page_;
    ReportOutput& output_;
    int orders_;
};

// --- Heading -------------------------------------------------------------------------------------

void EstateTablePage::PrintHeading(const char* title, int subtitle, bool byEstate) {
    output_.SetStyle("3", "");
    page_.PrintHeading(title, page_.Text(subtitle));
    // Kept for the frames, whose height is known only after the rows are written.
    const int firstRow = output_.OutputRow();
    // Above the columns of both estates.
    const auto printAcross = [&](const std::string& caption, const auto& text) {
        Tag(1, RowTag::ColumnNames);
        if (byEstate) Tag(2, RowTag::Across);
        output_.RptWriteText(caption);
        ForOrders([&](const DeathsInOrder& deaths) {
            output_.RptWriteText("\t" + text(deaths.DiesFirst));
            // The heading of the first order spans two columns, so one more tab takes the second
            // order to column 4. Nothing follows the second, so it needs none.
            if (byEstate && deaths.DiesFirst == Person::Client) output_.RptWriteText("\t");
        });
        output_.RptNewLine();
    };
    if (page_.Estates.HasSpouse) {
        printAcross("Assumed: " + page_.DateOfColumns(),
                    [&](Person first) { return page_.NameOf(first) + " Predeceasing"; });
        printAcross(page_.WillText(), [&](Person first) { return page_.NameOf(OtherOf(first)); });
    } else {
        Tag(1, RowTag::ColumnNames);
        output_.WriteRow("Assumed: " + page_.DateOfColumns());
    }
    const int namesRow = output_.OutputRow();
    // A couple's table by orders has its names in the rows above. Then no row is added here, and
    // the second call of Frame has nothing to do.
    if (byEstate || !page_.Estates.HasSpouse) PrintColumnNames();
    const int ofOrder = byEstate && page_.Estates.HasSpouse ? 2 : 1;  // columns
    // The upper rows get one frame over both estates of an order, the rows of names one for each
    // column.
    Frame(firstRow, namesRow, ofOrder, ofOrder);
    Frame(namesRow, output_.OutputRow(), 1, ofOrder);
    output_.RptNewLine();
}

// Around the headings up to a row: over so many columns each, but for the captions.
void EstateTablePage::Frame(int row, int end, int columns, int columnsOfOrder) {
    if (end == row) return;
    const auto frame = [&](int column, int width) {
        // Column, width and height share one number: two columns from column 4 on, two rows high,
        // give 422. Width and height must stay below 10. The tag goes to the first of the rows,
        // which is already written.
        output_.RptAddFormatTag(row, 100 * column + 10 * width + end - row, RowTag::Frame);
    };
    frame(1, 1);
    // Two orders of two columns end at column 5, so frames of width 2 begin at 2 and 4.
    const int last = 1 + orders_ * columnsOfOrder;
    for (int column = 2; column <= last; column += columns) frame(column, columns);
}

void EstateTablePage::PrintColumnNames() {
    const bool capitals = page_.Run.Page.TitleCase == 1;
    // Each name brings its own tab in front, which leaves the column of the captions empty.
    std::string names;
    std::string estates;
    ForEstates([&](const Estate&, Person person) {
        names += "\t" + page_.NameOf(person) + (capitals ? "'S" : "'s");
        estates += "\tEstate";
    });
    for (const std::string& row : {names, estates}) {
        Tag(1, RowTag::ColumnNames);
        output_.WriteRow(row);
    }
}

// --- Rows ----------------------------------------------------------------------------------------

void EstateTablePage::PrintFigures(const std::string& caption, const FigureOf& figure) {
    output_.RptWriteText(caption);
    ForEstates([&](const Estate& estate, Person) {
        output_.RptWriteText("\t" + GroupedText(figure(estate)));
    });
    output_.RptNewLine();
}

void EstateTablePage::PrintTexts(const std::string& caption,
                                 const std::function<std::string(const DeathsInOrder&)>& text) {
    output_.RptWriteText(caption);
    ForOrders([&](const DeathsInOrder& deaths) { output_.RptWriteText("\t" + text(deaths)); });
    output_.RptNewLine();
}

void EstateTablePage::PrintTotals(const std::string& caption, const TotalOf& total) {
    // Set before PrintTexts, which ends the row; after it the tag would fall on the next one.
    Tag(2, RowTag::Dollar);
    PrintTexts(caption, [&](const DeathsInOrder& deaths) { return GroupedText(total(deaths)); });
}

void EstateTablePage::PrintPercentages(const TotalOf& part) {
    Tag(2, RowTag::Percentage);
    PrintTexts("", [&](const DeathsInOrder& deaths) {
        // A fraction, rounded to a tenth of a percent: 300,000 of 2,400,000 is 12.5 percent, so
        // 125 / 1000 is written as 0.125.
        return DecimalText(std::round(PercentOf(part(deaths), deaths.TotalEstate()) * 10) / 1000);
    });
}

// --- Pages ---------------------------------------------------------------------------------------

void EstateTablePage::PrintTaxStatement() {
    constexpr int kCaptions = 200;  // record before that of row 1
    constexpr int kNoTax = 284;
    PrintHeading("COMPREHENSIVE  ESTATE  TAX  REPORT", 0, true);
    // The layout is data: each code stands for a row of figures, a rule or an empty line, in the
    // order of printing.
    const std::vector<int> rows =
        ReadEstateRows(page_.Run.Household.Station().Disk.ReadProgramFile("KT84.QVN"));
    int printed = output_.OutputRow();  // rows above which a rule would make no sense
    for (const int code : rows) {
        if (code == EstateRowCode::Underline) {
            // A rule is a tag on the row just written. If nothing was written since the heading or
            // the last rule, because the rows between were left out, the rule is dropped as well.
            if (output_.OutputRow() > printed) {
                output_.RptAddFormatTag(output_.OutputRow() - 1, 2, RowTag::Underlined);
            }
            printed = output_.OutputRow();
            continue;
        }
        if (code == EstateRowCode::EmptyLine) {
            output_.RptNewLine();
            continue;
        }
        // The sign matters only for a row that is zero in all estates: a positive code drops it, a
        // negative one prints the text of record 284 instead. Codes 12 and -12 would both mean row
        // 12, with its caption in record 212. One estate with a figure is enough to keep the row
        // for all columns.
        const int row = std::abs(code);
        bool isEmpty = true;
        ForEstates([&](const Estate& estate, Person) {
            isEmpty = isEmpty && EstateFigure(estate, row) == 0;
        });
        if (isEmpty && code > 0) continue;
        if (isEmpty) {
            output_.WriteRow(page_.Text(kNoTax));
            continue;
        }
        PrintFigures(page_.Text(kCaptions + row),
                     [&](const Estate& estate) { return EstateFigure(estate, row); });
    }
    if (page_.Estates.HasSpouse) {
        output_.RptNewLine();
        Tag(1, RowTag::MainTotal);
        output_.RptWriteText("Combined Tax");
        ForOrders([&](const DeathsInOrder& deaths) {
            // Two tabs for each order put its sum below the second of its estates, in columns 3
            // and 5.
            output_.RptWriteText("\t\t" + GroupedText(deaths.TotalTax()));
        });
        output_.RptNewLine();
    }
    End();
}

// Charges beyond all that an estate holds: without them the pages wouldn't add up.
bool EstateTablePage::IsCovered() const {
    // One estate with an uncovered charge, in either order, is enough for the pages to add their
    // extra row.
    bool isCovered = true;
    ForEstates([&](const Estate& e, Person) { isCovered = isCovered && e.Uncovered == 0; });
    return isCovered;
}

void EstateTablePage::PrintDistribution() {
    PrintHeading(kAnalysisTitle, 285, true);
    PrintFigures(page_.Text(288), [](const Estate& e) { return e.LiquidAssets; });
    // Set for the second addend, so that the rule stands right above the sum.
    output_.RptAddFormatTag(2, RowTag::Underlined);
    PrintFigures(page_.Text(290), [](const Estate& e) { return e.Assets - e.LiquidAssets; });
    PrintFigures(page_.Text(291), [](const Estate& e) { return e.Assets; });
    output_.RptNewLine();
    if (page_.Estates.HasSpouse) {
        PrintFigures(page_.Text(292), [](const Estate& e) { return e.LeftToSpouse; });
        output_.RptNewLine();
    }
    PrintFigures(page_.Text(298), [](const Estate& e) { return e.LeftToHeirs; });
    output_.RptNewLine();
    PrintFigures(page_.Text(299), [](const Estate& e) { return e.Shrinkage(); });
    if (!IsCovered()) {
        PrintFigures(page_.Text(kUncovered), [](const Estate& e) { return e.Uncovered; });
    }
    End();
}

void EstateTablePage::PrintLiquidity() {
    PrintHeading(kAnalysisTitle, 300, true);
    PrintFigures(page_.Text(301), [](const Estate& e) { return e.DebtsPaid; });
    PrintFigures(page_.Text(302), [](const Estate& e) { return e.Expenses; });
    PrintFigures(page_.Text(303), [](const Estate& e) { return e.TotalTax; });
    // Charity is the last row above the sum; a charge added after it would have to take over this
    // tag.
    output_.RptAddFormatTag(2, RowTag::Underlined);
    PrintFigures(page_.Text(304), [](const Estate& e) { return e.Charity; });
    PrintFigures(page_.Text(305), [](const Estate& e) { return e.Shrinkage(); });
    output_.RptNewLine();
    PrintFigures(page_.Text(306), [](const Estate& e) { return e.LiquidAssets; });
    output_.RptNewLine();
    // What the liquid assets lack to pay the shrinkage: 300,000 at hand for 500,000 gives 200,000,
    // and with enough at hand the row shows 0.
    PrintFigures(page_.Text(307),
                 [](const Estate& e) { return NotNegative(e.Shrinkage() - e.LiquidAssets); });
    End();
}

// How much of the first estate is deducted, and how much more that is, and costs, than under the
// will that taxes both estates alike.
void EstateTablePage::PrintComparison() {
    enum Record {
        Partial = 309,
        FullWithoutTax = 310,
        FullWithTax = 311,
        None = 314,
        Deduction = 316
    };
    PrintTexts(page_.Text(Deduction), [&](const DeathsInOrder& deaths) {
        // The order of the tests matters: first no deduction at all, then one that leaves
        // something taxable. What remains is a full deduction, told apart by whether the second
        // death is taxed.
        if (deaths.First.MaritalDeduction == 0) return page_.Text(None);
        if (deaths.First.TaxableEstate > 0) return page_.Text(Partial);
        return page_.Text(deaths.Second.TotalTax > 0 ? FullWithTax : FullWithoutTax);
    });
    // A copy of the analysed death, so that its date stays the same and only the will differs in
    // the second analysis.
    ProjectedDeath optimum = page_.Estates.Death;
    optimum.Will = WillType::Optimum;
    const EstateAnalysis other = AnalyzeEstates(page_.Run.Household, page_.Run.Results, optimum);
    const auto best = [&](const DeathsInOrder& deaths) -> const DeathsInOrder& {
        // Whoever dies first is also the index of the order, client 0 and spouse 1. The reference
        // points into `other`, which lives until the function ends.
        return other.Orders[static_cast<std::size_t>(deaths.DiesFirst)];
    };
    bool differs = false;
    ForOrders([&](const DeathsInOrder& deaths) {
        // A difference in one order prints the three rows for both; with the same deductions in
        // both they are left out.
        differs = differs || deaths.First.MaritalDeduction != best(deaths).First.MaritalDeduction;
    });
    if (differs) {
        PrintTotals(page_.Text(320), [&](const DeathsInOrder& deaths) {
            return best(deaths).First.MaritalDeduction;
        });
        PrintTotals(page_.Text(322), [&](const DeathsInOrder& deaths) {
            // Only an excess counts: a deduction of 900,000 against 600,000 gives 300,000, a
            // smaller one gives 0. The same holds for the extra cost in the next row.
            return NotNegative(deaths.First.MaritalDeduction - best(deaths).First.MaritalDeduction);
        });
        PrintTotals(page_.Text(323), [&](const DeathsInOrder& deaths) {
            return NotNegative(deaths.Shrinkage() - best(deaths).Shrinkage());
        });
    }
    output_.RptNewLine();
}

void EstateTablePage::PrintCombined() {
    const TotalOf shrinkage = [](const DeathsInOrder& deaths) { return deaths.Shrinkage(); };
    const TotalOf tax = [](const DeathsInOrder& deaths) { return deaths.TotalTax(); };
    // What the heirs get at either death. The part left to the survivor is not added, as it goes
    // on into the second estate.
    const TotalOf heirs = [](const DeathsInOrder& deaths) {
        return deaths.First.LeftToHeirs + deaths.Second.LeftToHeirs;
    };
    // The figures are sums over both deaths, so there is one column for each order and none for
    // single estates.
    PrintHeading(kAnalysisTitle, page_.Estates.HasSpouse ? 308 : 313, false);
    if (page_.Estates.HasSpouse) PrintComparison();
    PrintTotals(page_.Text(324), [](const DeathsInOrder& deaths) { return deaths.TotalEstate(); });
    output_.RptNewLine();
    PrintTotals(page_.Text(325), tax);
    PrintPercentages(tax);
    output_.RptNewLine();
    PrintTotals(page_.Text(326), shrinkage);
    // The share is taken from Paid(), while the amount in the row above is Shrinkage().
    PrintPercentages([](const DeathsInOrder& deaths) { return deaths.Paid(); });
    output_.RptNewLine();
    PrintTotals(page_.Text(327), heirs);
    PrintPercentages(heirs);
    if (!IsCovered()) {
        output_.RptNewLine();
        PrintTotals(page_.Text(kUncovered), [](const DeathsInOrder& deaths) {
            return deaths.First.Uncovered + deaths.Second.Uncovered;
        });
    }
    End();
}

}  // namespace

void PrintEstateReport(ReportRun& run) {
    // Tested before a page object is built, so that a failing report has added neither notes nor
    // rows.
    if (!run.Results.Complete) {
        throw RuntimeError(ErrorNumber::InvalidCall,
                           "The computation of the plan ended with an error, so there are no "
                           "figures for the estate. Correct the error in the plan, and open the "
                           "report again.");
    }
    switch (run.Request.Number) {
        case EstateReport::TaxStatement:
            return EstateTablePage(run).PrintTaxStatement();
        case EstateReport::Distribution:
            return EstateTablePage(run).PrintDistribution();
        case EstateReport::Liquidity:
            return EstateTablePage(run).PrintLiquidity();
        case EstateReport::Combined:
            return EstateTablePage(run).PrintCombined();
        // Both flowcharts come here and differ only in the order they are given. A number other
        // than SpouseFirst gets the client's death first.
        default: {
            EstatePage page(run);
            const bool spouseFirst = run.Request.Number == EstateReport::SpouseFirst;
            PrintEstateFlowchart(page, page.Estates.Orders[spouseFirst ? 1 : 0]);
        }
    }
}

}  // namespace zintra
