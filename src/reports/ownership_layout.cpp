#include "reports/ownership_layout.h"

#include <cstdlib>

#include "core/shipped_file.h"
#include "platform/text.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

constexpr int kFirstComputedLine = 351;

class LayoutReader {
  public:
    LayoutReader(std::string_view codes, const std::vector<std::string>& captions)
        : items_(codes), captions_(captions) {}

    std::vector<OwnershipRow> Rows() {
        for (int code = items_.WholeNumber(); code != OwnershipCode::End;) {
            Take(code);
            code = items_.WholeNumber();
        }
        return std::move(rows_);
    }

  private:
    using Kind = OwnershipRow::Kind;

    void Take(int code) {
        switch (code) {
            case OwnershipCode::KeepTotals:
                return;
            case OwnershipCode::LineTotals:
            case OwnershipCode::DataSets:
                listsDataSets_ = code == OwnershipCode::DataSets;
                return;
            case OwnershipCode::Reset:
                caption_.clear();
                yearBefore_ = false;
                return;
            case OwnershipCode::YearBefore:
                yearBefore_ = true;
                return;
            case OwnershipCode::Caption:
                caption_ = NextCaption();
                return;
            case OwnershipCode::Heading:
            case OwnershipCode::Sum:
                AddLines(code == OwnershipCode::Sum ? Kind::Sum : Kind::Heading, code + 1);
                rows_.back().Caption = NextCaption();
                return;
            case OwnershipCode::List:
                AddLines(Kind::Sum, code + 1);
                rows_.back().Caption = NextCaption();
                items_.WholeNumber();
                return;
            case OwnershipCode::Share:
                AddLines(Kind::Share, code + 1);
                rows_.back().Share = items_.WholeNumber();
                return CheckContent(
                    rows_.back().Share >= 1 && rows_.back().Share <= OwnershipShares,
                    "there is no share " + std::to_string(rows_.back().Share));
            case OwnershipCode::Totals:
                return Add(Kind::Totals);
            case OwnershipCode::Percentages:
                return Add(Kind::Percentages);
            case OwnershipCode::Listing:
                return Add(Kind::Listing);
            default:
                const bool ofSets = listsDataSets_ && std::abs(code) < kFirstComputedLine;
                Add(ofSets ? Kind::DataSets : Kind::Line);
                rows_.back().Lines = {CheckedLine(code)};
        }
    }

    void Add(Kind kind) {
        rows_.push_back({.Is = kind, .Caption = caption_, .YearBefore = yearBefore_});
    }

    void AddLines(Kind kind, int end) {
        Add(kind);
        for (int line = items_.WholeNumber(); line != end; line = items_.WholeNumber()) {
            if (line != 0) rows_.back().Lines.push_back(CheckedLine(line));
        }
    }

    static int CheckedLine(int code) {
        CheckContent(std::abs(code) < LineCount && code != 0,
                     "there is no row " + std::to_string(code));
        return code;
    }

    std::string NextCaption() {
        const int number = items_.WholeNumber();
        CheckContent(number >= 1 && number <= static_cast<int>(captions_.size()),
                     "there is no caption " + std::to_string(number));
        return captions_[static_cast<std::size_t>(number - 1)];
    }

    ItemReader items_;
    const std::vector<std::string>& captions_;
    std::vector<OwnershipRow> rows_;
    std::string caption_;
    bool listsDataSets_ = true;
    bool yearBefore_ = false;
};

}  // namespace

std::vector<std::string> ReadOwnershipCaptions(std::string_view content) {
    std::vector<std::string> captions;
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
    for (std::string& title : titles.Upper) title = items.Item();
    for (std::string& title : titles.Lower) title = items.Item();
    titles.Page = items.Item();
    return titles;
}

}  // namespace zintra
