// The way of a family's assets: a column of boxes for the first death, below it to the left one for
// the survivor, to the right what trust and heirs receive.
#include <initializer_list>
#include <utility>

#include "core/names.h"
#include "platform/number.h"
#include "platform/text.h"
#include "reports/estate_page.h"
#include "reports/page_heading.h"
#include "reports/sheet/flowchart_sheet.h"

namespace zintra {

namespace {

// Columns where boxes begin: captions stand there, amounts in the next one.
constexpr int kSurvivor = 2;
constexpr int kFirstDeath = 4;
constexpr int kHeirs = 6;

// Writes the chart from the top down, a row at a time. A tag goes to the row about to be written,
// and a box is announced before its first row with the number of rows that follow, so a row added
// to a box or taken out needs a new count in the Box call. The page is held by reference and must
// outlive the chart.
class Flowchart {
  public:
    Flowchart(EstatePage& page, const DeathsInOrder& deaths)
        : page_(page),
          output_(page.Output),
          way_(DistributionOf(deaths)),
          first_(page.NameOf(deaths.DiesFirst)),
          survivor_(page.NameOf(OtherOf(deaths.DiesFirst))) {}

    void Print() {
        output_.SetStyle(FlowchartStyle, "");
        const std::string who = first_ + " Predeceasing " + survivor_ + " on ";
        page_.PrintHeading("E S T A T E   D I S T R I B U T I O N   F L O W C H A R T",
                           "(" + (page_.Estates.HasSpouse ? who : "") + page_.DateText() + ")");
        PrintFirstDeath();
        // A household of one ends with the remaining assets. The rows that use survivor_ come
        // after this test, apart from the subtitle, which has a test of its own.
        if (page_.Estates.HasSpouse) {
            PrintSplit();
            PrintSecondDeath();
        }
        output_.RptEndPage(page_.Run.Page.Footnotes);
    }

  private:
    using Cells = std::initializer_list<std::pair<int, std::string>>;

    // The places count from 1 and must ascend, as the tabs are the distance from the place before:
    // cells at 2, 4 and 5 get one, two and one tab. A lower place after a higher one would become
    // a huge count in the cast. An empty list makes a blank row.
    void Row(const Cells& cells) {
        int column = 1;
        for (const auto& [place, text] : cells) {
            output_.RptWriteText(std::string(static_cast<std::size_t>(place - column), '\t') +
                                 text);
            column = place;
        }
        output_.RptNewLine();
    }
    // A box around this row and as many more.
    void Box(int column, int moreRows) {
        // Column and rows share one number: Box(4, 1) sends 41, for two rows at column 4. More
        // than 9 further rows would spill into the digit of the column.
        output_.RptAddFormatTag(10 * column + moreRows, RowTag::Box);
    }
    // Tags the row in progress, so it has to be called after the row above has ended and before
    // its own does. The result is a fraction, rounded to a tenth of a percent: 37.46 becomes 375 /
    // 1000, or 0.375.
    std::string Share(int column, double percent) {
        output_.RptAddFormatTag(column, RowTag::Share);
        return DecimalText(std::round(percent * 10) / 1000);
    }
    static std::string Initial(const std::string& name) { return name.substr(0, 1); }

    std::string Family() const {
        // "Miller" becomes "The Millers", while "Jones" stays "The Jones". Without a last name or
        // a spouse the text is empty, but the caller still writes the row, so the rows below keep
        // their places.
        const std::string name(Trim(GetSetTypeText(page_.Run.Household, Line::CommonLastName, 0)));
        if (name.empty() || !page_.Estates.HasSpouse) return "";
        const char last = name.back();
        return TitleCased(page_.Run, "The " + name + (last == 's' || last == 'S' ? "" : "s"));
    }

    // What kind of will it is, and whose.
    std::string Will() const {
        enum Record { Simple = 331, Present = 332, CreditShelter = 334, Optimum = 335 };
        switch (page_.Estates.Death.Will) {
            case WillType::Simple:
                return page_.Text(Simple) + " " + first_;
            case WillType::Entered:
                return page_.Text(Present) + " " + first_;
            case WillType::CreditShelter:
                return page_.Text(CreditShelter);
            case WillType::Optimum:
                // Leaves the switch for the last return, which gives the function a result on
                // every path.
                break;
        }
        return page_.Text(Optimum);
    }

    struct Charges {
        double Debt;
        double Expenses;
        double Charity;
        double EstateTax;
        double Shrinkage;
        double Percent;
    };
    // The last row tells what all of it comes to.
    void PrintCharges(int column, const Charges& charges, const Cells& besideSum = {}) {
        // Debt, Expenses, Estate Tax and Shrinkage are this row and three more; Charity, left out
        // when zero, adds a fourth. The sum comes from the caller and is not added up here.
        Box(column, charges.Charity != 0 ? 4 : 3);
        const auto charge = [&](const char* caption, double amount) {
            Row({{column, caption}, {column + 1, GroupedText(amount)}});
        };
        charge("Debt", charges.Debt);
        charge("Expenses", charges.Expenses);
        if (charges.Charity != 0) charge("Charity", charges.Charity);
        // The rule belongs under the last charge, right above the sum, whether or not Charity was
        // printed.
        output_.RptAddFormatTag(column + 1, RowTag::Underlined);
        charge("Estate Tax", charges.EstateTax);
        const std::string share = Share(column + 2, charges.Percent);
        output_.RptWriteText(std::string(static_cast<std::size_t>(column - 1), '\t') +
                             "Shrinkage\t" + GroupedText(charges.Shrinkage) + "\t" + share);
        int last = column + 2;
        for (const auto& [place, text] : besideSum) {
            output_.RptWriteText(std::string(static_cast<std::size_t>(place - last), '\t') + text);
            last = place;
        }
        output_.RptNewLine();
    }

    void PrintFirstDeath() {
        Row({});
        Row({{1, Family()}});
        Row({{1, TitleCased(page_.Run, Will())}});
        Row({{kFirstDeath, TitleCased(page_.Run, "-At " + first_ + "'s Death-")}});
        Row({});
        Box(kFirstDeath, 1);
        Row({{kFirstDeath, "Gross Assets -" + Initial(first_)}});
        // Asked for between the two rows of the box, so that the tag falls on the row of the
        // amount and not on that of the caption.
        const std::string whole = Share(kHeirs, 100);
        Row({{kFirstDeath + 1, GroupedText(way_.FirstGross)}, {kHeirs, whole}});
        Row({});
        PrintCharges(kFirstDeath,
                     {way_.FirstDebt, way_.FirstExpenses, way_.FirstCharity, way_.FirstEstateTax,
                      way_.FirstShrinkage, way_.FirstShrinkagePercent});
        Row({});
        Box(kFirstDeath, 1);
        Row({{kFirstDeath, "Remaining Assets"}});
        // Shrinkage beyond 100 percent must not show as a negative share.
        const std::string left = Share(kHeirs, NotNegative(100 - way_.FirstShrinkagePercent));
        Row({{kFirstDeath + 1, GroupedText(way_.FirstRemaining)}, {kHeirs, left}});
    }

    void PrintSplit() {
        Row({});
        // Two boxes begin in the same row: the survivor's has two rows, the heirs' has three, the
        // last of them for the amount alone.
        Box(kSurvivor, 1);
        Box(kHeirs, 2);
        // Each arrow is made of two rows: a slash above a backslash points left to the survivor, a
        // backslash above a slash points right to the heirs. The tags are set for the upper row.
        output_.RptAddFormatTag(kFirstDeath, RowTag::Arrow);
        output_.RptAddFormatTag(kFirstDeath + 1, RowTag::Arrow);
        Row({{kSurvivor, "Left to " + survivor_}, {4, "/"}, {5, "\\"}, {kHeirs, "Left to"}});
        Row({{kSurvivor + 1, GroupedText(way_.SurvivorShare)},
             {4, "\\"},
             {5, "/"},
             {kHeirs, "Trust and Heirs"}});
        Row({{kHeirs + 1, GroupedText(way_.TrustShare)}});
    }

    void PrintSecondDeath() {
        Row({{kSurvivor, TitleCased(page_.Run, "-When " + survivor_ + " Dies-")}});
        Row({});
        Box(kSurvivor, 1);
        Row({{kSurvivor, "Own Assets - " + Initial(survivor_)}});
        Row({{kSurvivor + 1, GroupedText(way_.SurvivorOwnAssets)}});
        Row({});
        Box(kSurvivor, 1);
        Row({{kSurvivor, "Gross Assets"}});
        Row({{kSurvivor + 1, GroupedText(way_.SurvivorGross)}});
        Row({});
        // The arrow stands beside Shrinkage, a row that PrintCharges has yet to write, so its
        // number is worked out ahead: three below that of Debt, or four with Charity. This test
        // must stay the same as the one in PrintCharges.
        output_.RptAddFormatTag(output_.OutputRow() + (way_.SecondCharity != 0 ? 4 : 3), kHeirs,
                                RowTag::Arrow);
        PrintCharges(kSurvivor,
                     {way_.SecondDebt, way_.SecondExpenses, way_.SecondCharity,
                      way_.SecondEstateTax, way_.SecondShrinkage, way_.SecondShrinkagePercent},
                     {{kHeirs, "\\"}, {kHeirs + 1, "/"}});
        PrintEnd();
    }

    void PrintEnd() {
        // Seven rows, down to the percentage of the total shrinkage. The survivor's last box
        // begins beside the fourth, so both boxes are filled by the same rows from there on.
        Box(kHeirs, 6);
        Row({{kHeirs, "Available To"}});
        Row({{kHeirs, "Trust & Heirs"}});
        Row({{kHeirs + 1, GroupedText(way_.AvailableToHeirs)}});
        Box(kSurvivor, 1);
        output_.RptAddFormatTag(kFirstDeath + 1, RowTag::Arrow);
        // Both shares go into the next row: what the second death's shrinkage leaves, and what the
        // shrinkage of both deaths leaves.
        const std::string left = Share(kFirstDeath, NotNegative(100 - way_.SecondShrinkagePercent));
        const std::string allLeft = Share(kHeirs, NotNegative(100 - way_.TotalShrinkagePercent));
        Row({{kSurvivor, "Remaining Assets"}, {4, left}, {5, "\\"}, {kHeirs, allLeft}});
        Row({{kSurvivor + 1, GroupedText(way_.SecondRemaining)}, {5, "/"}});
        Row({{kHeirs, "Total Shrinkage"}});
        // A percentage as plain text with one decimal, 37.46 as "37.5%", unlike the fraction that
        // Share returns for a tagged cell.
        Row({{kHeirs, DecimalText(RoundHalfUp(way_.TotalShrinkagePercent * 10) / 10) + "% From " +
                          Initial(first_) + " + " + Initial(survivor_)}});
    }

    EstatePage& page_;
    ReportOutput& output_;
    const Distribution way_;
    const std::string first_;
    const std::string survivor_;
};

}  // namespace

void PrintEstateFlowchart(EstatePage& page, const DeathsInOrder& deaths) {
    Flowchart(page, deaths).Print();
}

}  // namespace zintra
