/*
 * Prints the pages of the ownership and allocation report, one or all of them, from layouts read
 * out of program files. OwnershipPage reads captions, rows and titles when it is built; Print then
 * walks the rows from top to bottom and PrintRow picks the method for each kind. The first pages
 * spread each holding over columns, the later ones print one amount with its shares, and the
 * listing goes by categories. Registers, totals, wholes and the current group pass from row to
 * row, so rows have to run in the order of the layout.
 */
#include "reports/ownership_reports.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "analysis/ownership/asset_listing.h"
#include "core/asset_format.h"
#include "core/household.h"
#include "core/names.h"
#include "core/station/station.h"
#include "core/tables/shipped_file.h"
#include "platform/number.h"
#include "platform/text.h"
#include "reports/default_owner.h"
#include "reports/ownership_layout.h"
#include "reports/ownership_registers.h"
#include "reports/page_heading.h"
#include "reports/report_format.h"
#include "reports/set_captions.h"

namespace zintra {

namespace {

constexpr int kLinesBelowHeading = 13;
constexpr int kFirstShareColumn = 3;
constexpr std::size_t kFirstTargetTitle = 2;  // on the page of all holdings

struct PageFiles {
    const char* Rows;
    const char* Titles;
};
// The place in the table is the number of the page. Captions come from the Rows file and codes
// from the same name with a letter behind it, so two pages can share their rows and differ in
// their titles.
constexpr std::array<PageFiles, OwnershipReport::AllPages> kPages{{
    {"KT122", "KT1223"},
    {"KT121", "KT1213"},
    {"KT123", "KT1233"},
    {"KT121", "KT1243"},
    {"KT113", "KT1133"},
    {"KT111", "KT1113"},
    {"KT115", "KT1156"},
}};

// These page numbers are also cast to AssetSpread in PrintColumns, so the two have to keep the
// same order.
bool IsOverColumns(int page) {
    return page < OwnershipReport::Balance;
}

double PlanNumber(const Plan& plan, int place) {
    return LeadingNumber(plan.PlanStrings.at(static_cast<std::size_t>(place)));
}

// A calendar year, or the number of a year of the plan.
int ReportYearOf(const Plan& plan) {
    // The clamp comes before the cast, as a number too large for an int couldn't be converted. In
    // a long enough plan from 2020 on, 2023 becomes 4 and 3 stays 3; what lies outside the plan, 0
    // included, becomes 1.
    int year = static_cast<int>(std::clamp(PlanNumber(plan, PlanString::ReportYear), 0.0, 9999.0));
    if (year >= plan.FirstPlanYear()) year -= plan.FirstPlanYear() - 1;
    return year >= 1 && year <= plan.PlanYears() ? year : 1;
}

// One page, built and printed once: its totals and registers start empty and aren't cleared by
// Print.
class OwnershipPage {
  public:
    // Report year 0 stands for the beginning of the first year, up to the Balance page: year_ is
    // then 1 and the values come from index 0. On later pages 0 means the first year itself.
    OwnershipPage(ReportRun& run, int number)
        : run_(run),
          output_(run.Output),
          plan_(run.Household),
          number_(number),
          year_(ReportYearOf(plan_)),
          atStart_(number <= OwnershipReport::Balance &&
                   PlanNumber(plan_, PlanString::ReportYear) == 0) {
        PageFiles files = kPages.at(static_cast<std::size_t>(number));
        const bool grouped = PlanNumber(plan_, PlanString::SecondLayout) == 1;
        // The Groups page keeps its own titles and takes only the rows of the Owners page.
        if (number == OwnershipReport::Groups && grouped) {
            files.Rows = kPages[OwnershipReport::Owners].Rows;
        }
        constexpr std::array kLetters{"A", "B", "C"};
        const std::string rows = files.Rows;
        const std::string codes =
            FileOf(rows + kLetters.at(static_cast<std::size_t>(run.Request.Detail)));
        captions_ = ReadShippedFile("report page " + rows,
                                    [&] { return ReadOwnershipCaptions(FileOf(rows)); });
        rows_ = ReadShippedFile("report page " + rows,
                                [&] { return ReadOwnershipRows(codes, captions_); });
        titles_ = ReadShippedFile("report page " + std::string(files.Titles),
                                  [&] { return ReadOwnershipTitles(FileOf(files.Titles)); });
        if (number_ == OwnershipReport::Holdings && !HasTargets()) LeaveOutTargetTitles();
        if (output_.OutputRow() == 1) output_.SetStyle("5", files.Titles);
    }

    void Print() {
        // Kept so that footnotes added for this page don't reach the next one.
        const std::vector<std::string> ofAllPages = run_.Page.Footnotes;
        if (number_ == OwnershipReport::Owners) TellDefaultOwner(run_, year_ - (atStart_ ? 1 : 0));
        run_.Title = TitleCased(run_, titles_.Page);
        run_.TitleSuffix = run_.Alternative == Profile::CommonData ? "" : " (Alt Profile)";
        BeginPages(run_, [this] { PrintHeading(); });
        for (std::size_t i = 0; i < rows_.size(); ++i) {
            PrintRow(rows_[i]);
            // When the condition fails, the inner loop stops at the next EndOnlyIf and the outer
            // one steps over it. Register switches and shares in between aren't carried out
            // either, and conditions can't be nested. Without an EndOnlyIf the rest of the page is
            // left out.
            if (rows_[i].Is != Kind::OnlyIf || HasAmount(rows_[i])) continue;
            while (i < rows_.size() && rows_[i].Is != Kind::EndOnlyIf) ++i;
        }
        output_.RptEndPage(run_.Page.Footnotes);
        run_.Page.Footnotes = ofAllPages;
    }

  private:
    using Kind = OwnershipRow::Kind;

    std::string FileOf(const std::string& name) const {
        return plan_.Station().Disk.ReadProgramFile("FMT/" + name + ".FMT");
    }

    // In year 4 this gives 4, or 3 for a row of the year before; at the beginning of year 1 it
    // gives 0.
    int ValuesIndex(const OwnershipRow& row) const {
        return year_ - (atStart_ ? 1 : 0) - (row.YearBefore ? 1 : 0);
    }

    void PrintHeading() {
        const std::string year = std::to_string(plan_.CalendarYear(year_));
        const CaseTitle title = PlaceCaseTitle(run_);
        RptPageHeading(run_, "[ " + std::string(atStart_ ? "Beginning of " : "") + year + " ]",
                       title.Clients);
        const auto print = [&](const std::string& caption, const auto& titles) {
            output_.RptAddFormatTag(2, RowTag::ColumnHeading);
            output_.RptWriteText(caption);
            for (const std::string& title : titles) output_.RptWriteText(TabChar + title);
            output_.RptNewLine();
        };
        print("", titles_.Upper);
        print(title.BesideColumns, titles_.Lower);
        // Taken after the column titles, so that rules and blank lines can tell whether anything
        // stands above them on the page.
        run_.FirstRowOfPage = output_.OutputRow();
    }

    // Rows can be meant for some years alone. After the last death nobody owns anything, though the
    // data sets go on.
    bool IsOfYear(const OwnershipRow& row) const {
        // The report's own year counts, even for a row that shows the year before.
        const int year = plan_.CalendarYear(year_);
        return year >= row.FirstYear && year <= row.LastYear && year_ <= plan_.ComputedYears();
    }
    // Drops the sign of the line; Sum puts it back.
    double ValueOf(int line, const OwnershipRow& row) const {
        return IsOfYear(row) ? plan_.GetLineValue(std::abs(line), ValuesIndex(row)) : 0;
    }
    bool HasAmount(const OwnershipRow& row) const {
        return std::ranges::any_of(
            row.Lines, [&](int line) { return line == 0 || RoundHalfUp(ValueOf(line, row)) != 0; });
    }

    void PrintRow(const OwnershipRow& row) {
        breaksPage_ = row.BreaksPage;
        switch (row.Is) {
            case Kind::OnlyIf:
            case Kind::EndOnlyIf:
                return;
            case Kind::Register:
                return registers_.Switch(row.Register);
            case Kind::RegistersOff:
                return registers_.SwitchOff();
            case Kind::EmptyRegisters:
                return registers_.Empty();
            case Kind::Heading:
                return PrintGroup(row);
            case Kind::Share:
                return SetShare(row);
            case Kind::Totals:
                return PrintTotals();
            case Kind::Percentages:
                PrintPercentages();
                if (number_ == OwnershipReport::Allocation) PrintAllocation();
                return;
            case Kind::Listing:
                return PrintListing();
            default:
                return IsOverColumns(number_) ? PrintColumns(row) : PrintAmounts(row);
        }
    }

    // --- Groups ------------------------------------------------------------------------------

    void PrintGroup(const OwnershipRow& row) {
        // Kept even when the heading isn't printed, as PrintDataSets uses it for its captions.
        group_ = row.Lines;
        if (HasAmount(row)) PrintGroupName(row.Caption);
    }

    void PrintGroupName(const std::string& name) {
        // Asks for room first: that can begin a new page, where no blank line is wanted above the
        // name.
        MakeRoom(run_, kLinesBelowHeading);
        if (output_.OutputRow() > run_.FirstRowOfPage) output_.RptNewLine();
        output_.RptAddFormatTag(1, RowTag::Heading);
        output_.WriteRow(UpperCase(name));
    }

    std::string CaptionOf(const OwnershipRow& row) const {
        // A sum with a rule and no caption keeps an empty one instead of taking the name of its
        // first line.
        const bool isUnnamedSum = row.Above != OwnershipRow::Rule::None;
        if (isUnnamedSum || !row.Caption.empty()) return TitleCased(run_, row.Caption);
        return TitleCased(run_, StripLeadingDots(GetLineName(plan_, std::abs(row.Lines.front()))));
    }
    // Cash is named as on the other pages, unless the planner has given it a title of its own.
    std::string CaptionOf(const Holding& holding) const {
        const bool isCash = holding.SetLine == 0 || GetSetCaption(plan_, holding.SetLine) ==
                                                        GetLineName(plan_, Line::BeginningCash);
        return isCash ? TitleCased(run_, "Cash On Hand") : DataSetCaption(run_, holding.SetLine);
    }

    // --- Assets over columns -----------------------------------------------------------------

    // Computed lines have none: they show what the registers hold.
    std::vector<Holding> HoldingsOf(int line, const OwnershipRow& row) const {
        const bool hasDataSets = line < InputLineCount || line == Line::EndingCashBalance;
        // An empty list doesn't end the row in PrintColumns: it adds nothing, but can still show a
        // register.
        if (!hasDataSets || !IsOfYear(row)) return {};
        return HoldingsOn(plan_, line, ValuesIndex(row));
    }

    void PrintColumns(const OwnershipRow& row) {
        ColumnAmounts sums{};
        for (const int code : row.Lines) {
            for (const Holding& holding : HoldingsOf(std::abs(code), row)) {
                const int column = ColumnOf(plan_, holding, static_cast<AssetSpread>(number_));
                if (column < 0 || holding.Value == 0) continue;
                ColumnAmounts amounts{};
                amounts.at(static_cast<std::size_t>(column)) =
                    code < 0 ? -holding.Value : holding.Value;
                if (row.Is == Kind::DataSets) {
                    MakeRoomForRow();
                    WriteAmounts(CaptionOf(holding), amounts);
                }
                for (std::size_t i = 0; i < sums.size(); ++i) sums[i] += amounts[i];
            }
        }
        const bool isSum = row.Is == Kind::Sum;
        const bool isShort = run_.Request.Detail == ReportDetailLevel::Summary;
        // In longer reports a sum repeats what rows above it have shown.
        if (!isSum || isShort) registers_.Add(sums, row.Lines.front() == Line::EndingCashBalance);
        // In a summary captioned sums count towards the totals as well, but sums without a caption
        // only reach the registers.
        if (!isSum || (isShort && !row.Caption.empty())) {
            for (std::size_t i = 0; i < sums.size(); ++i) totals_[i] += sums[i];
        }
        if (row.Is == Kind::DataSets) return;
        // Comes after the adding above, so a register shown here includes what this row has added.
        const ColumnAmounts shown = registers_.Shown().value_or(sums);
        if (std::ranges::none_of(shown, [](double amount) { return amount != 0; })) return;
        PrepareRow(row, row.Above == OwnershipRow::Rule::Double);
        if (row.ShowsAmounts) WriteAmounts(CaptionOf(row), shown);
        // The next group gathers from zero, with the same registers still switched on.
        if (isSum && row.ShowsAmounts) registers_.Empty();
    }

    // A sum stays on the page of what it adds up.
    void PrepareRow(const OwnershipRow& row, bool isMainTotal) {
        const bool hasRule = row.Above != OwnershipRow::Rule::None;
        // Room is made before the rule is drawn: a page break in between would leave the rule
        // without its sum.
        if (row.ShowsAmounts) MakeRoomForRow(hasRule || isMainTotal);
        if (hasRule) DrawRule();
        if (row.ShowsAmounts && isMainTotal) output_.RptAddFormatTag(1, RowTag::MainTotal);
    }

    void DrawRule() {
        // The rule hangs below the row above, and at the top of a page there is none.
        if (output_.OutputRow() == run_.FirstRowOfPage) return;
        output_.RptAddFormatTag(output_.OutputRow() - 1, 2, RowTag::RuleBelow);
    }

    // Each row leaves room for what would have to follow it on its page: the totals, and on the
    // first page what is recommended.
    void MakeRoomForRow(bool isSum = false) {
        constexpr int kLinesBelowSum = 4;
        constexpr int kLinesBelowRow = 8;
        constexpr int kLinesOfSummary = 16;
        const int below = number_ == OwnershipReport::Allocation ? kLinesOfSummary : kLinesBelowRow;
        // A sum asks for less than a row, so with 6 lines left a row goes to the next page while a
        // sum stays.
        if (breaksPage_) MakeRoom(run_, isSum ? kLinesBelowSum : below);
    }

    void WriteAmounts(const std::string& caption, const ColumnAmounts& amounts) {
        output_.RptWriteText(caption);
        for (const double amount : amounts) WriteDollars(amount);
        output_.RptNewLine();
    }

    // Whole, however large: a part in thousands couldn't be compared with the others.
    void WriteDollars(double amount) { output_.RptWriteText(TabChar + GroupedText(amount)); }

    void PrintTotals() {
        // Columns of 100 and 50 give a caption with ($150), in front of the columns themselves.
        const double total = std::accumulate(totals_.begin(), totals_.end(), 0.0);
        MakeRoomForRow(true);
        DrawRule();
        output_.RptAddFormatTag(2, RowTag::Total);
        WriteAmounts(TitleCased(run_, "TOTAL ($" + GroupedText(total) + ")"), totals_);
    }

    void PrintPercentages() {
        percentages_ = PercentagesOf(totals_);
        WritePercentages("PERCENT OF TOTAL", percentages_);
    }

    template <typename Percentages>
    void WritePercentages(const char* caption, const Percentages& percentages) {
        output_.RptAddFormatTag(2, RowTag::WholePercentages);
        output_.RptWriteText(TitleCased(run_, caption));
        for (const int percentage : percentages) output_.WriteColumnValue(percentage / 100.0, 2);
        output_.RptNewLine();
    }

    // --- What is recommended -----------------------------------------------------------------

    using Parts = std::array<double, 3>;  // cash, income, equity

    void WriteParts(const char* caption, std::string_view tag, const Parts& parts) {
        output_.RptAddFormatTag(2, tag);
        output_.RptWriteText(TitleCased(run_, caption));
        for (const double part : parts) WriteDollars(part);
        output_.RptNewLine();
    }

    void PrintAllocation() {
        // Column 0 is cash, 1 and 2 are income, 3 and 4 equity. Percentages of 10, 20, 15, 30 and
        // 25 thus become 10, 35 and 55; adding the whole numbers keeps them in step with the row
        // printed above.
        const auto partsOf = [](const auto& columns) {
            return std::array{columns[0], columns[1] + columns[2], columns[3] + columns[4]};
        };
        const Parts current = partsOf(totals_);
        output_.RptNewLine();
        output_.RptAddFormatTag(2, RowTag::ColumnHeading);
        for (const char* part : {"Cash", "Income", "Equity"}) {
            output_.RptWriteText(TabChar + TitleCased(run_, part));
        }
        output_.RptNewLine();
        output_.RptAddFormatTag(1, RowTag::MainTotal);
        WriteParts("Cash/Income/Equity", RowTag::Dollars, current);
        WritePercentages("Current Allocation", partsOf(percentages_));

        const auto share = [&](int field) {
            // On this line the second number picks a field and not a year.
            return RoundToInt(plan_.GetLineValue(Line::MiscPlanningInfo, field));
        };
        const int income = share(PlanningField::IncomeAssetShare);
        const int equity = share(PlanningField::IncomeAssetShare + 1);
        // Cash takes what the other two leave, so they can't exceed 100 together; a sum of 0 means
        // that nothing is recommended.
        const bool recommended = income + equity > 0 && income + equity <= 100;
        if (!recommended || HasNoRecommendations()) return;
        const std::array<int, 3> shares{100 - income - equity, income, equity};
        WritePercentages("Recommended Allocation", shares);
        const double total = std::accumulate(totals_.begin(), totals_.end(), 0.0);
        Parts targets{};
        Parts changes{};
        // Of a total of 200,000 an equity share of 50 makes a target of 100,000; with 80,000 there
        // now, the change is 20,000. A minus sign means that the part is too large.
        for (std::size_t i = 0; i < shares.size(); ++i) {
            targets[i] = RoundHalfUp(shares[i] * total / 100);
            changes[i] = targets[i] - current[i];
        }
        WriteParts("Target Amounts", RowTag::Dollars, targets);
        output_.RptNewLine();
        WriteParts("Adjustments Needed", RowTag::Change, changes);
    }

    bool HasNoRecommendations() const { return !plan_.Station().Options.HasRecommendations(); }

    // --- Amounts with their shares -----------------------------------------------------------

    double Sum(const OwnershipRow& row) const {
        double sum = 0;
        for (const int code : row.Lines) {
            const double value = ValueOf(code, row);
            sum += code < 0 ? -value : value;
        }
        return sum;
    }

    // Which of the planner's categories count depends on their groups.
    void SetShare(const OwnershipRow& row) {
        const bool ofListing = number_ == OwnershipReport::Holdings;
        // The whole holds for the rows after this one, until the same share is set again. On the
        // Holdings page the row's lines aren't used. Share 1 stands at place 0.
        wholes_.at(static_cast<std::size_t>(row.Share - 1)) =
            ofListing ? ListAssets(plan_, ValuesIndex(row), true).TotalAssets : Sum(row);
    }

    void PrintAmounts(const OwnershipRow& row) {
        // The deducted taxes stand on lines of their own.
        if (number_ == OwnershipReport::Income && row.Is == Kind::Line) {
            // The local tax is left out here because its deducted part is printed with the state
            // tax below.
            if (row.Lines.front() == Line::LocalTaxPaid) return;
            if (row.Lines.front() == Line::StateTaxPaid) {
                for (const int line :
                     {Line::SalesTaxDeducted, Line::StateTaxDeducted, Line::LocalTaxDeducted}) {
                    // As a sum the row doesn't come into this branch again, and without a caption
                    // it takes the name of its line.
                    PrintAmounts({.Is = Kind::Sum, .Lines = {line}});
                }
                return;
            }
        }
        if (row.Is == Kind::DataSets) return PrintDataSets(row);
        const std::optional<ColumnAmounts> shown = registers_.Shown();
        // On these pages a register replaces the amount of sums alone. Its first column holds
        // everything, as PrintDataSets adds a single amount. Unlike in PrintColumns, printing a
        // sum doesn't empty the registers.
        const double value = row.Is == Kind::Sum && shown ? shown->front() : Sum(row);
        if (RoundHalfUp(value) == 0) return;
        // Sums pass 0 and not the number of their first line, which says nothing about the whole
        // sum.
        const int line = row.Is == Kind::Line ? std::abs(row.Lines.front()) : 0;
        PrepareRow(row, row.Above == OwnershipRow::Rule::Double || IsMainTotal(line));
        if (row.ShowsAmounts) WriteAmount(CaptionOf(row), value, IsRateLine(line));
    }

    void PrintDataSets(const OwnershipRow& row) {
        // Needed here because the values below are read without ValueOf, which checks the year
        // otherwise.
        if (!IsOfYear(row)) return;
        const int code = row.Lines.front();
        for (const int setLine : plan_.SetLinesOf(std::abs(code))) {
            const double value = plan_.GetSetLineValue(setLine, ValuesIndex(row));
            const double amount = code < 0 ? -value : value;
            // Added before the rounding check: three sets of 0.4 print no row, yet the register
            // holds 1.2.
            registers_.Add({amount});
            if (RoundHalfUp(amount) == 0) continue;
            MakeRoomForRow();
            WriteAmount(CaptionInGroup(run_, setLine, group_, std::array{ValuesIndex(row)}),
                        amount);
        }
    }

    void WriteAmount(const std::string& caption, double value, bool isRate = false) {
        output_.RptWriteText(caption);
        if (isRate) {
            output_.RptAddFormatTag(2, RowTag::Percentage);
            output_.WriteColumnValue(value / 100, 4);
        } else {
            WriteDollars(value);
        }
        // Each share gets its cell, even an empty one, so the columns stay in line.
        for (std::size_t i = 0; i < wholes_.size(); ++i) {
            WriteShare(kFirstShareColumn + static_cast<int>(i), value, wholes_.at(i));
        }
        output_.RptNewLine();
    }

    // An empty cell where there is no whole.
    void WriteShare(int column, double part, double whole) {
        if (whole == 0) return output_.RptWriteText(std::string(1, TabChar));
        output_.RptAddFormatTag(column, RowTag::FinePercentage);
        output_.WriteColumnValue(part / whole, 4);
    }

    // --- Every holding -----------------------------------------------------------------------

    bool HasTargets() const { return TargetsOf(ListAssets(plan_, year_, false)) > 0; }
    static double TargetsOf(const AssetListing& listing) {
        double targets = 0;
        for (const ListedCategory& category : listing.Categories) targets += category.Target;
        return targets;
    }

    // The columns stay empty then.
    void LeaveOutTargetTitles() {
        // Titles start in output column 2, so place 2 is column 4, where PrintCategory writes the
        // target share.
        for (std::size_t column = kFirstTargetTitle; column < AssetColumns; ++column) {
            titles_.Upper.at(column).clear();
            titles_.Lower.at(column).clear();
        }
    }

    void PrintListing() {
        const bool folded = run_.Request.Detail == ReportDetailLevel::Summary;
        const AssetListing listing = ListAssets(plan_, ValuesIndex({}), folded);
        if (listing.TotalAssets == 0) {
            plan_.Station().Planner().Show(
                "Total Assets equal zero.  The Asset Allocation Report cannot be produced.",
                "Quorvel Warning System");
            return;
        }
        const double targets = TargetsOf(listing);
        for (const ListedCategory& category : listing.Categories) {
            PrintCategory(category, listing.TotalAssets, targets > 0);
        }
        output_.RptNewLine();
        output_.RptAddFormatTag(1, RowTag::MainTotal);
        output_.RptWriteText(TitleCased(run_, "TOTAL ASSETS"));
        WriteDollars(listing.TotalAssets);
        WriteShare(kFirstShareColumn, 1, 1);
        // Targets are percentages already, hence 100 as the whole: a sum of 95 shows 95 percent.
        if (targets > 0) WriteShare(kFirstShareColumn + 1, targets, 100);
        output_.RptNewLine();
    }

    // Without any recommendation nothing has to be adjusted.
    void PrintCategory(const ListedCategory& category, double totalAssets, bool hasTargets) {
        // A category without a name of its own takes a caption from the layout: number 1 gives
        // place 10, which is caption 11. LayoutReader has checked that the last of them is there.
        PrintGroupName(category.Name.empty()
                           ? captions_.at(static_cast<std::size_t>(ListingCaption - 2) +
                                          static_cast<std::size_t>(category.Number))
                           : category.Name);
        if (run_.Request.Detail == ReportDetailLevel::Detailed) {
            for (const Holding& holding : category.Holdings) {
                MakeRoom(run_);
                output_.RptWriteText(CaptionOf(holding));
                WriteDollars(holding.Value);
                output_.RptNewLine();
            }
            if (!category.Holdings.empty()) {
                output_.RptAddFormatTag(output_.OutputRow() - 1, 2, RowTag::RuleBelow);
            }
        }
        if (category.Holdings.empty()) output_.RptWriteText(TitleCased(run_, "No Assets"));
        WriteDollars(category.Total);
        WriteShare(kFirstShareColumn, category.Total, totalAssets);
        if (!hasTargets) return output_.RptNewLine();
        WriteShare(kFirstShareColumn + 1, category.Target, 100);
        // A target of 30 percent of 200,000 is 60,000; with 45,000 held, the last column shows
        // 15,000 still to be added. A minus sign means that too much is held.
        const double target = RoundHalfUp(category.Target * totalAssets / 100);
        for (const int column : {kFirstShareColumn + 2, kFirstShareColumn + 3}) {
            output_.RptAddFormatTag(column, RowTag::Dollar);
        }
        WriteDollars(target);
        WriteDollars(target - category.Total);
        output_.RptNewLine();
    }

    // The order counts: year_ and atStart_ are worked out from plan_, which has to be set before
    // them.
    ReportRun& run_;
    ReportOutput& output_;
    Plan& plan_;
    const int number_;
    const int year_;      // index of the report's year
    const bool atStart_;  // the values of its beginning
    std::vector<std::string> captions_;
    std::vector<OwnershipRow> rows_;
    std::vector<int> group_;  // lines under the last heading
    OwnershipTitles titles_;
    OwnershipRegisters registers_;
    bool breaksPage_ = true;
    ColumnAmounts totals_{};
    std::array<int, AssetColumns> percentages_{};
    // 0 until a Share row sets it, which leaves the cells of that share empty.
    std::array<double, OwnershipShares> wholes_{};
};

}  // namespace

// Each page gets an object of its own, so no totals or registers carry over. Without risk classes
// a request for the Risks page prints the Balance page instead; in a full run Risks is left out
// and Balance comes once, in its own turn.
void PrintOwnershipReport(ReportRun& run) {
    // Some plans are made without risk classes.
    const bool hasRisks = run.Household.Station().Options.HasRecommendations();
    const int number = run.Request.Number;
    if (number != OwnershipReport::AllPages) {
        const bool next = number == OwnershipReport::Risks && !hasRisks;
        return OwnershipPage(run, next ? OwnershipReport::Balance : number).Print();
    }
    for (int page = 0; page < OwnershipReport::AllPages; ++page) {
        if (page != OwnershipReport::Risks || hasRisks) OwnershipPage(run, page).Print();
    }
}

}  // namespace zintra
