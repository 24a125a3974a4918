/*
 * Turns the number codes of a page layout into a list of rows, and the files that go with it into
 * captions and titles. Rows takes one code after another until 9999 and hands each to Take, which
 * either adds a row or changes what later rows start from. That standing state is copied into each
 * new row, so the order of the codes matters. Captions have to be read before the rows, since
 * codes name them by number and their texts are copied into the rows.
 */
#include "reports/ownership_layout.h"

#include <cstdlib>

#include "core/own_categories.h"
#include "core/tables/shipped_file.h"
#include "platform/text.h"
#include "platform/text_items.h"
#include "reports/ownership_registers.h"

namespace zintra {

namespace {

constexpr int kFirstComputedLine = 351;
constexpr int kEmptyRegisters = 99;  // in place of the number of a share

class LayoutReader {
  public:
    LayoutReader(std::string_view codes, const std::vector<std::string>& captions)
        : items_(codes), captions_(captions) {}

    std::vector<OwnershipRow> Rows() {
        for (int code = items_.WholeNumber(); code != OwnershipCode::End;) {
            Take(code);
            code = items_.WholeNumber();
        }
        // Moving empties the reader, so Rows works once for each reader.
        return std::move(rows_);
    }

  private:
    using Kind = OwnershipRow::Kind;

    void Take(int code) {
        const int number = std::abs(code);
        // The sign is kept in the row, as it tells OwnershipRegisters::Switch whether to show the
        // register.
        if (number >= OwnershipRegisters::First && number <= OwnershipRegisters::Last) {
            Add(Kind::Register);
            rows_.back().Register = code;
            return;
        }
        switch (code) {
            case OwnershipCode::KeepAmounts:
            // The end mark of a condition is read by AddLines; one standing alone means nothing.
            case OwnershipCode::OnlyIf + 1:
                return;
            case OwnershipCode::RegistersOff:
                return Add(Kind::RegistersOff);
            case OwnershipCode::OnlyIf:
                return AddLines(Kind::OnlyIf, code + 1);
            case OwnershipCode::EndOnlyIf:
                return Add(Kind::EndOnlyIf);
            case OwnershipCode::NoPageBreaks:
                state_.BreaksPage = false;
                return;
            case OwnershipCode::Unused:
                items_.WholeNumber();
                return;
            case OwnershipCode::FirstYear:
            case OwnershipCode::LastYear:
            case OwnershipCode::BothYears:
                if (code != OwnershipCode::LastYear) state_.FirstYear = items_.WholeNumber();
                if (code != OwnershipCode::FirstYear) state_.LastYear = items_.WholeNumber();
                return;
            case OwnershipCode::LineTotals:
            case OwnershipCode::DataSets:
                listsDataSets_ = code == OwnershipCode::DataSets;
                return;
            case OwnershipCode::Reset:
                // Years, caption and YearBefore go back to their defaults, while switched-off page
                // breaks stay off.
                state_ = {.BreaksPage = state_.BreaksPage};
                return;
            case OwnershipCode::YearBefore:
                state_.YearBefore = true;
                return;
            case OwnershipCode::Caption:
                state_.Caption = NextCaption();
                // A year before has to be set after the caption it goes with, since a new caption
                // ends it.
                state_.YearBefore = false;
                return;
            case OwnershipCode::Heading:
                AddLines(Kind::Heading, code + 1);
                rows_.back().Caption = NextCaption();
                return;
            case OwnershipCode::SumBelowRule:
            case OwnershipCode::MainSum:
            case OwnershipCode::Sum:
                return AddSum(code);
            case OwnershipCode::List:
                AddLines(Kind::Sum, code + 1);
                rows_.back().Caption = NextCaption();
                items_.WholeNumber();
                return;
            case OwnershipCode::Share:
                AddLines(Kind::Share, code + 1);
                rows_.back().Share = items_.WholeNumber();
                // The number 99 turns the row into one that empties the registers; its lines then
                // play no part.
                if (rows_.back().Share == kEmptyRegisters) {
                    rows_.back().Is = Kind::EmptyRegisters;
                    return;
                }
                return CheckContent(
                    rows_.back().Share >= 1 && rows_.back().Share <= OwnershipShares,
                    "there is no share " + std::to_string(rows_.back().Share));
            case OwnershipCode::Totals:
                return Add(Kind::Totals);
            case OwnershipCode::Percentages:
                return Add(Kind::Percentages);
            case OwnershipCode::Listing:
                // Called for its check alone: a missing caption is found here and not when the
                // listing is printed.
                CaptionAt(ListingCaption + AssetCategoryNumber::FirstOwn - 2);  // the last category
                return Add(Kind::Listing);
            default:
                // With data sets listed, code 350 or -350 becomes a DataSets row and 351 a Line
                // row. A number that is no known code ends up here too, and CheckedLine refuses it
                // unless it is the number of a line.
                const bool ofSets = listsDataSets_ && std::abs(code) < kFirstComputedLine;
                Add(ofSets ? Kind::DataSets : Kind::Line);
                rows_.back().Lines = {CheckedLine(code)};
        }
    }

    void Add(Kind kind) {
        rows_.push_back(state_);
        rows_.back().Is = kind;
    }

    // Numbers 1 to 999 name a caption, and such a sum gets no rule. After 1100 the number 0 gives
    // a single rule alone and 1000 a rule with amounts below it; after 1300 both give a row that
    // prints nothing.
    void AddSum(int code) {
        constexpr int kMostCaptions = 999;
        AddLines(Kind::Sum, code + 1);
        const int number = items_.WholeNumber();
        OwnershipRow& row = rows_.back();
        if (number >= 1 && number <= kMostCaptions) {
            row.Caption = CaptionAt(number);
            return;
        }
        // Drops a standing caption that Add has copied from state_.
        row.Caption.clear();
        row.ShowsAmounts = number != 0 && code != OwnershipCode::Sum;
        if (code == OwnershipCode::SumBelowRule) row.Above = OwnershipRow::Rule::Single;
        if (code == OwnershipCode::MainSum) row.Above = OwnershipRow::Rule::Double;
    }

    // A 0 among the lines of a heading or a condition asks for no amount.
    void AddLines(Kind kind, int end) {
        const bool keepsZero = kind == Kind::Heading || kind == Kind::OnlyIf;
        Add(kind);
        for (int line = items_.WholeNumber(); line != end; line = items_.WholeNumber()) {
            if (line != 0 || keepsZero) {
                rows_.back().Lines.push_back(line == 0 ? 0 : CheckedLine(line));
            }
        }
    }

    static int CheckedLine(int code) {
        CheckContent(std::abs(code) < LineCount && code != 0,
                     "there is no row " + std::to_string(code));
        return code;
    }

    std::string NextCaption() { return CaptionAt(items_.WholeNumber()); }
    std::string CaptionAt(int number) const {
        CheckContent(number >= 1 && number <= static_cast<int>(captions_.size()),
                     "there is no caption " + std::to_string(number));
        return captions_[static_cast<std::size_t>(number - 1)];
    }

    ItemReader items_;
    const std::vector<std::string>& captions_;
    std::vector<OwnershipRow> rows_;
    OwnershipRow state_;  // what holds for all rows until it is changed
    // Not part of state_, so a Reset leaves it as it is.
    bool listsDataSets_ = true;
};

}  // namespace

std::vector<std::string> ReadOwnershipCaptions(std::string_view content) {
    std::vector<std::string> captions;
    // A line that is blank after trimming is kept, so the captions after it keep their numbers.
    for (ItemReader items(content); !items.AtEnd();) captions.emplace_back(Trim(items.Line()));
    CheckContent(captions.size() <= OwnershipCaptions, "there are too many captions");
    return captions;
}

std::vector<OwnershipRow> ReadOwnershipRows(std::string_view codes,
                                            const std::vector<std::string>& captions) {
    return LayoutReader(codes, captions).Rows();
}

OwnershipTitles ReadOwnershipTitles(std::string_view content) {
    ItemReader items(content);
    OwnershipTitles titles;
    // The order is fixed: all upper titles, then all lower ones, then the title of the page.
    for (std::string& title : titles.Upper) title = items.Item();
    for (std::string& title : titles.Lower) title = items.Item();
    titles.Page = items.Item();
    return titles;
}

}  // namespace zintra
