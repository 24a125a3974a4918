#include "reports/scripts/letter.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <numeric>

#include "platform/text.h"

namespace zintra {

std::vector<std::size_t> LetterTable::Widths() const {
    std::vector<std::size_t> widths;
    for (const Row& row : Rows) {
        if (row.Cells.size() == 1) continue;
        widths.resize(std::max(widths.size(), row.Cells.size()));
        for (std::size_t i = 0; i < row.Cells.size(); ++i) {
            widths[i] = std::max(widths[i], row.Cells[i].size());
        }
    }
    return widths;
}

namespace {

constexpr std::size_t kGap = 2;  // between columns, in characters
// A character is about half as wide as it is high.
constexpr int kTwipsForHalfPoint = 5;

}  // namespace

int LetterTable::HalfPoints() const {
    constexpr int kPaper = 9360;  // twips
    constexpr int kLargest = 16;
    const std::vector<std::size_t> widths = Widths();
    const std::size_t length = std::accumulate(widths.begin(), widths.end(),
                                               std::max<std::size_t>(widths.size(), 1) * kGap);
    return std::clamp(kPaper / kTwipsForHalfPoint / static_cast<int>(length), 2, kLargest);
}

std::vector<int> LetterTable::ColumnEnds() const {
    std::vector<int> ends;
    int end = 0;
    for (const std::size_t width : Widths()) {
        end += static_cast<int>(width + kGap) * kTwipsForHalfPoint * HalfPoints();
        ends.push_back(end);
    }
    if (!ends.empty()) ends.erase(ends.begin());
    return ends;
}

// --- Plain text ---------------------------------------------------------------------------------

namespace {

std::string PlainTable(const LetterTable& table) {
    const std::vector<std::size_t> widths = table.Widths();
    std::string text;
    for (const LetterTable::Row& row : table.Rows) {
        std::string line = row.Cells.front();
        for (std::size_t i = 1; i < row.Cells.size(); ++i) {
            const std::string& cell = row.Cells[i];
            line.resize(i == 1 ? widths[0] : line.size(), ' ');
            line.append(kGap + widths[i] - cell.size(), ' ') += cell;
        }
        (text += TrimRight(line)) += CrLf;
    }
    return text;
}

}  // namespace

std::string PlainLetter(const Letter& letter, std::size_t width, std::size_t margin) {
    std::string text;
    auto table = letter.Tables.begin();
    const auto add = [&](const std::string& paragraph) {
        if (paragraph == PageEnd) {
            text += PageEnd;
            return;
        }
        if (paragraph == TableHere) {
            text += PlainTable(*table++);
            return;
        }
        const std::vector<std::string> lines = WrapText(paragraph, width);
        for (const std::string& line : lines) text += std::string(margin, ' ') + line + CrLf;
        if (lines.empty()) text += CrLf;
    };
    for (const std::string& line : letter.Letterhead) add(line);
    if (!letter.Letterhead.empty()) text += CrLf;
    for (const std::string& paragraph : letter.Paragraphs) add(paragraph);
    return text;
}

// --- Documents ----------------------------------------------------------------------------------

namespace {

std::string Escaped(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        const auto code = static_cast<unsigned char>(c);
        if (c == '\\' || c == '{' || c == '}') {
            (escaped += '\\') += c;
        } else if (c == TabChar) {
            escaped += "\\tab ";
        } else if (code >= 0x80) {
            std::array<char, 8> hexadecimal{};
            std::snprintf(hexadecimal.data(), hexadecimal.size(), "\\'%02x", code);
            escaped += hexadecimal.data();
        } else if (code >= ' ') {
            escaped += c;
        }
    }
    return escaped;
}

std::string DocumentTable(const LetterTable& table) {
    std::string form = "\\pard\\fs" + std::to_string(table.HalfPoints());
    for (const int end : table.ColumnEnds()) form += "\\tqr\\tx" + std::to_string(end);
    std::string document;
    for (const LetterTable::Row& row : table.Rows) {
        document += "{" + form + (row.Bold ? "\\b " : " ") + Escaped(row.Cells.front());
        for (std::size_t i = 1; i < row.Cells.size(); ++i) {
            document += "\\tab " + Escaped(row.Cells[i]);
        }
        document += "\\par}" + CrLf;
    }
    return document + "\\pard" + CrLf;
}

}  // namespace

std::string LetterDocument(const Letter& letter) {
    std::string document =
        "{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl{\\f0\\froman Times New Roman;}}" + CrLf +
        "\\paperw12240\\paperh15840\\margl1440\\margr1440\\margt1440\\margb1440\\f0\\fs24" + CrLf;
    auto table = letter.Tables.begin();
    const auto add = [&](const LetterParagraphs& paragraphs) {
        for (const std::string& paragraph : paragraphs) {
            if (paragraph == TableHere) {
                document += DocumentTable(*table++);
            } else {
                document += (paragraph == PageEnd ? "\\page" : Escaped(paragraph) + "\\par") + CrLf;
            }
        }
    };
    add(letter.Letterhead);
    if (!letter.Letterhead.empty()) document += "\\par" + CrLf;
    add(letter.Paragraphs);
    return document + "}" + CrLf;
}

}  // namespace zintra
