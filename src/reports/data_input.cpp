/*
 * Prints either a one-row-per-set statement or a full list of entries, walking through the set
 * types in the order of their numbers. Both ways share the page heading, the caption of a set type
 * and the row with a set's name and first entries. The list then adds the note and the entries
 * that EntryListing gathers for the set. While these are printed, the set's name is kept in a
 * member, so that the heading of a new page can say whose entries go on. That name has to be
 * cleared before the next set or caption makes room for itself.
 */
#include "reports/data_input.h"

#include <algorithm>
#include <array>
#include <span>
#include <utility>
#include <vector>

#include "core/names.h"
#include "platform/text.h"
#include "reports/entry_listing.h"
#include "reports/entry_texts_row.h"
#include "reports/page_heading.h"

namespace zintra {

namespace {

// Numbers of the reports.
constexpr int kAmounts = 1;  // as the statement, with amounts in place of entries
// Any other report number prints the statement.
constexpr int kListOfEntries = 3;

constexpr std::size_t kFurtherIndent = 3;  // of a long entry's further lines
constexpr int kColumns = 3;                // "Current Value", "Growth", "Dividends"

struct Range {  // of set types
    int First;
    int Last;
};
// Both ends of a range belong to it.
bool IsWithin(std::span<const Range> ranges, int setType) {
    return std::ranges::any_of(
        ranges, [&](const Range& r) { return setType >= r.First && setType <= r.Last; });
}

// What the household has, earns and spends.
constexpr std::array kStatement{Range{Line::BankAccounts, Line::Annuities},
                                Range{Line::ClientWages, Line::SpouseLumpSum},
                                Range{Line::OtherIncomeCash, Line::OtherIncomeCash},
                                Range{Line::SocialSecurityIncome, Line::SpouseExemptWages},
                                Range{Line::ClientBusinessExpense, Line::ClientBusinessExpense},
                                Range{Line::SpouseBusinessExpense, Line::SpouseBusinessExpense},
                                Range{Line::AlimonyPaid, Line::MovingExpense},
                                Range{Line::MedicalPremium, Line::RealEstateTax},
                                Range{Line::OtherTaxes, Line::OtherTaxes},
                                Range{Line::Charity50Cash, Line::OtherDeductionsNoncash},
                                Range{Line::PurchaseOfAssets, Line::Personal},
                                Range{Line::TaxFreeIncome, Line::TaxFreeIncome}};

// Of these the first entries are no value and its growth, but a date, a term, a number of shares or
// nothing that counts now.
constexpr std::array kOtherBeginnings{Range{Line::Stocks, Line::SpecificBonds},
                                      Range{Line::PartnershipUnits, Line::PartnershipUnits},
                                      Range{Line::PrivateCompanyStock, Line::Annuities},
                                      Range{Line::ClientLumpSum, Line::ClientLumpSum},
                                      Range{Line::SpouseLumpSum, Line::SpouseLumpSum}};

// Decides whether the columns beside a set's name are filled; where it is false, the row shows the
// name alone.
bool BeginsWithValue(int setType) {
    return IsWithin(kStatement, setType) && !IsWithin(kOtherBeginnings, setType);
}

// Tabs and line ends would tear a row apart.
std::string OneLine(std::string_view text) {
    std::string line;
    for (const char c : text) {
        // Without the cast, characters above 127 would be negative where char is signed, and would
        // count as blanks.
        const bool blank = static_cast<unsigned char>(c) <= ' ';
        // A run of blanks shrinks to one space, so a tab followed by a line end leaves a single
        // gap.
        if (!blank || !line.ends_with(' ')) line += blank ? ' ' : c;
    }
    return std::string(Trim(line));
}

class DataInputPrinter {
  public:
    explicit DataInputPrinter(ReportRun& run)
        : run_(run), plan_(run.Household), output_(run.Output), entries_(run.Household) {}

    // A row for each set that has an amount.
    void PrintStatement() {
        Begin("I N P U T  D A T A  S T A T E M E N T");
        for (int setType = 1; setType < InputLineCount; ++setType) {
            if (!IsWithin(kStatement, setType)) continue;
            bool first = true;
            for (const int setLine : SetsOf(setType)) {
                if (!HasAmount(setLine)) continue;
                // The caption waits for the first set with an amount, so a type whose sets are all
                // empty leaves no trace.
                if (std::exchange(first, false)) PrintSetTypeCaption(setType, false);
                MakeRoom(run_, 1);
                PrintFirstEntries(setType, setLine);
            }
        }
        output_.RptEndPage(run_.Page.Footnotes);
    }

    // All that the planner has typed.
    void PrintEntries() {
        Begin("L I S T  O F  E N T R I E S");
        for (int setType = 1; setType < InputLineCount; ++setType) PrintSets(setType);
        output_.RptEndPage(run_.Page.Footnotes);
    }

  private:
    void Begin(const char* title) {
        run_.Title = title;
        // A scenario's own entries aren't listed.
        run_.TitleSuffix = plan_.ActiveProfile == Profile::CommonData ? "" : " (Common Data)";
        // The callback holds a pointer to this printer, which must therefore outlive the printing
        // of the pages.
        BeginPages(run_, [this] { PrintHeading(); });
    }

    void PrintHeading() {
        const CaseTitle title = PlaceCaseTitle(run_);
        RptPageHeading(run_, "", title.Clients);
        output_.RptAddFormatTag(2, RowTag::Years);
        output_.WriteRow(title.BesideColumns + "\tCurrent Value\tGrowth\tDividends");
        output_.RptNewLine();
        // Taken before the "(cont.)" row, so this marks the first row below the column captions.
        // PrintSetTypeCaption compares with it to leave out the blank line at the top of a page.
        run_.FirstRowOfPage = output_.OutputRow();
        // Entries that go on from the page before tell whose they are.
        if (!continued_.empty()) output_.WriteRow(continued_ + " (cont.)");
    }

    std::vector<int> SetsOf(int setType) const {
        std::vector<int> sets;
        for (const int setLine : plan_.SetLinesOf(setType)) {
            // Others are items of another set.
            if (plan_.SetLine(setLine).SetType == setType) sets.push_back(setLine);
        }
        return sets;
    }

    void PrintSets(int setType) {
        const std::vector<int> sets = SetsOf(setType);
        if (!sets.empty()) PrintSetTypeCaption(setType, true);
        for (const int setLine : sets) PrintSet(setType, setLine);
    }

    void PrintSetTypeCaption(int setType, bool isApart) {
        constexpr int kLinesOfFirstSet = 4;
        // Asks for room for the caption and the start of its first set together, so that a caption
        // doesn't stand alone at the foot of a page.
        MakeRoom(run_, kLinesOfFirstSet);
        if (isApart && output_.OutputRow() > run_.FirstRowOfPage) output_.RptNewLine();
        output_.RptAddFormatTag(1, RowTag::Heading);
        output_.WriteRow(TitleCased(run_, GetSetTypeShortName(plan_, setType)) + " (" +
                         std::to_string(setType) + ")");
    }

    void PrintSet(int setType, int setLine) {
        const ListedSet set = entries_.List(setLine);
        MakeRoom(run_, 2);
        PrintFirstEntries(setType, setLine);

        // Set only after the row with the name is out: a page that begins with that row must not
        // announce it as continued.
        continued_ = TitleCased(run_, OneLine(set.Name));
        if (!set.Note.empty()) WriteEntry("   Note: " + OneLine(set.Note));
        for (const ListedItem& item : set.Items) {
            // Two lines, for the name and at least the first entry below it.
            if (!item.Name.empty()) WriteEntry("   " + item.Name, 2);
            const std::string indent = item.Name.empty() ? "   " : "      ";
            for (const ListedEntry& entry : item.Entries) {
                const std::string value = entry.Value.empty() ? "" : " (" + entry.Value + ")";
                WriteEntry(indent + entry.Caption + ": " + OneLine(entry.Text) + value);
            }
        }
        // Otherwise the next page heading would name this set although its entries are finished.
        continued_.clear();
    }

    void PrintFirstEntries(int setType, int setLine) {
        output_.RptWriteText(TitleCased(run_, OneLine(entries_.NameOf(setLine))));
        if (BeginsWithValue(setType) && HasAmount(setLine)) WriteFirstEntries(setType, setLine);
        output_.RptNewLine();
    }

    // Now or in the next years.
    bool HasAmount(int setLine) const {
        return plan_.GetSetLineValue(setLine, 0) != 0 || plan_.GetSetLineValue(setLine, 1) != 0 ||
               plan_.GetSetLineValue(setLine, 2) != 0;
    }

    void WriteFirstEntries(int setType, int setLine) {
        const auto value = [&](int year) { return plan_.GetSetLineValue(setLine, year); };
        // Income and expenses begin with the first plan year.
        const int first = setType >= Line::ClientWages && value(0) == 0 ? 1 : 0;

        if (run_.Request.Number == kAmounts) {
            for (int i = first; i < first + kColumns; ++i) output_.WriteColumnValue(value(i));
            return;
        }
        const int dsi = plan_.SetLine(setLine).Dsi;
        // Here the current value is the product of the set's first two yearly values, while growth
        // and dividends are entries of two other lines with the same dsi.
        if (setType == Line::StocksMutualFunds) {
            WriteShareTexts(output_, value(0) * value(1), TextsOf(Line::PriceGrowth, dsi),
                            TextsOf(Line::Dividends, dsi));
            return;
        }
        const EntryTexts texts = TextsOf(setType, dsi);
        // What begins in a later year has no current value, and its first amount is no growth.
        if (!texts[first].empty()) WriteEntryTexts(output_, texts, first);
    }

    EntryTexts TextsOf(int line, int dsi) const {
        EntryTexts texts;
        UnpackEntryTexts(plan_.SetLineTexts(plan_.FindSetLine(line, dsi)), texts);
        return texts;
    }

    // Wraps a text with a hanging indent. The text needs a character other than a space, since its
    // indent is measured up to there.
    void WriteEntry(const std::string& text, int lines = 1) {
        MakeRoom(run_, lines);  // a heading stays with what follows it
        const std::size_t indent = text.find_first_not_of(' ');
        // The further indent is taken off the first line too, so that all lines share one width.
        // With a page of 80 and an indent of 6, the text wraps at 71, and further lines reach from
        // 9 to 80 at most.
        const auto width = static_cast<std::size_t>(run_.Page.LineWidth) - kFurtherIndent - indent;
        std::string before(indent, ' ');
        for (const std::string& line : WrapText(text, width)) {
            output_.WriteRow(before + line);
            before.assign(indent + kFurtherIndent, ' ');
        }
    }

    ReportRun& run_;
    Plan& plan_;
    ReportOutput& output_;
    const EntryListing entries_;
    std::string continued_;  // the set whose entries are being printed
};

}  // namespace

void PrintDataInput(ReportRun& run) {
    // Created outside the callback, so that it still exists whenever a heading is printed through
    // it.
    DataInputPrinter printer(run);
    PrintPages(run, [&] {
        run.Request.Number == kListOfEntries ? printer.PrintEntries() : printer.PrintStatement();
    });
}

}  // namespace zintra
