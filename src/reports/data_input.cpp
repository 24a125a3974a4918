#include "reports/data_input.h"

#include <algorithm>
#include <array>

#include "core/names.h"
#include "platform/text.h"
#include "reports/entry_listing.h"
#include "reports/entry_texts_row.h"
#include "reports/page_heading.h"

namespace zintra {

namespace {

constexpr int kAmountsReport = 1;          // the report's number for amounts in place of entries
constexpr std::size_t kFurtherIndent = 3;  // of a long entry's further lines
constexpr int kColumns = 3;                // "Current Value", "Growth", "Dividends"

// Whether the first entries of such sets are a value and its growth. Others begin with a date, a
// term, a number of shares or nothing that counts now.
bool BeginsWithValue(int setType) {
    struct Range {
        int First;
        int Last;
    };
    constexpr std::array kRanges{Range{Line::BankAccounts, Line::MunicipalBonds},
                                 Range{Line::StocksMutualFunds, Line::PassiveRealEstate},
                                 Range{Line::Residence, Line::DeferredCompensation},
                                 Range{Line::ClientWages, Line::ClientNoncashBusinessIncome},
                                 Range{Line::SpouseWages, Line::SpouseNoncashBusinessIncome},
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
    return std::ranges::any_of(
        kRanges, [&](const Range& r) { return setType >= r.First && setType <= r.Last; });
}

// Tabs and line ends would tear a row apart.
std::string OneLine(std::string_view text) {
    std::string line;
    for (const char c : text) {
        const bool blank = static_cast<unsigned char>(c) <= ' ';
        if (!blank || !line.ends_with(' ')) line += blank ? ' ' : c;
    }
    return std::string(Trim(line));
}

class DataInputPrinter {
  public:
    explicit DataInputPrinter(ReportRun& run)
        : run_(run), plan_(run.Household), output_(run.Output), entries_(run.Household) {}

    void Print() {
        run_.Title = "I N P U T  D A T A  S T A T E M E N T";
        run_.TitleSuffix.clear();
        BeginPages(run_, [this] { PrintHeading(); });
        for (int setType = 1; setType < InputLineCount; ++setType) PrintSets(setType);
        output_.RptEndPage(run_.Page.Footnotes);
    }

  private:
    void PrintHeading() {
        RptPageHeading(run_);
        output_.RptAddFormatTag(2, RowTag::Years);
        const std::string name = GetSetTypeText(plan_, Line::CaseTitleHeading, 0);
        output_.WriteRow(FitCaption(TitleCased(run_, name)) + "\tCurrent Value\tGrowth\tDividends");
        output_.RptNewLine();
        run_.FirstRowOfPage = output_.OutputRow();
        // Entries that go on from the page before tell whose they are.
        if (!continued_.empty()) output_.WriteRow(continued_ + " (cont.)");
    }

    void PrintSets(int setType) {
        bool first = true;
        for (const int setLine : plan_.SetLinesOf(setType)) {
            if (plan_.SetLine(setLine).SetType != setType) continue;  // an item of another set
            if (first) PrintSetTypeCaption(setType);
            first = false;
            PrintSet(setType, setLine);
        }
    }

    void PrintSetTypeCaption(int setType) {
        constexpr int kLinesOfFirstSet = 4;
        MakeRoom(run_, kLinesOfFirstSet);
        if (output_.OutputRow() > run_.FirstRowOfPage) output_.RptNewLine();
        output_.RptAddFormatTag(1, RowTag::Heading);
        output_.WriteRow(TitleCased(run_, GetSetTypeShortName(plan_, setType)) + " (" +
                         std::to_string(setType) + ")");
    }

    void PrintSet(int setType, int setLine) {
        const ListedSet set = entries_.List(setLine);
        MakeRoom(run_, 2);
        const std::string name = TitleCased(run_, OneLine(set.Name));
        output_.RptWriteText(name);
        if (BeginsWithValue(setType)) WriteFirstEntries(setType, setLine);
        output_.RptNewLine();
        if (run_.Request.Number == kAmountsReport) return;

        continued_ = name;
        if (!set.Note.empty()) WriteEntry("   Note: " + OneLine(set.Note));
        for (const ListedItem& item : set.Items) {
            if (!item.Name.empty()) WriteEntry("   " + item.Name, 2);
            const std::string indent = item.Name.empty() ? "   " : "      ";
            for (const ListedEntry& entry : item.Entries) {
                const std::string value = entry.Value.empty() ? "" : " (" + entry.Value + ")";
                WriteEntry(indent + entry.Caption + ": " + OneLine(entry.Text) + value);
            }
        }
        continued_.clear();
    }

    // A set without a value now or in the next years has nothing to show here.
    void WriteFirstEntries(int setType, int setLine) {
        const auto value = [&](int year) { return plan_.GetSetLineValue(setLine, year); };
        if (value(0) == 0 && value(1) == 0 && value(2) == 0) return;
        // Income and expenses begin with the first plan year.
        const int first = setType >= Line::ClientWages && value(0) == 0 ? 1 : 0;

        if (run_.Request.Number == kAmountsReport) {
            for (int i = first; i < first + kColumns; ++i) output_.WriteColumnValue(value(i));
            return;
        }
        const int dsi = plan_.SetLine(setLine).Dsi;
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

    void WriteEntry(const std::string& text, int lines = 1) {
        MakeRoom(run_, lines);  // a heading stays with what follows it
        const std::size_t indent = text.find_first_not_of(' ');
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
    DataInputPrinter printer(run);
    PrintPages(run, [&] { printer.Print(); });
}

}  // namespace zintra
