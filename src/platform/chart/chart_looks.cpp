/*
 * Parses a text table of drawings into the lists of ChartLooks. The first field of a row picks the
 * list, the second the place in it, and the fourth is turned into dots, strokes or lengths. Rows
 * with fewer than four fields and rows of another kind are passed over. A drawing that fails a
 * check of its form ends the reading with a RuntimeError, so no half-read looks are returned.
 */
#include "platform/chart/chart_looks.h"

#include <cmath>
#include <numbers>

#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"

namespace zintra {
namespace {

[[noreturn]] void Refuse(const std::string& drawing) {
    throw RuntimeError(ErrorNumber::BadFileContent,
                       "The looks of charts can't be read: \"" + drawing + "\".");
}

// Empty words are skipped, so blanks in a row or after a comma don't count as numbers.
std::vector<double> Numbers(const std::string& text) {
    std::vector<double> numbers;
    for (const std::string& word : Split(text, ' ')) {
        if (!word.empty()) numbers.push_back(LeadingNumber(word));
    }
    return numbers;
}

// Wants eight words of eight characters. Each dot doubles the row's byte and adds 1 for '#', so
// the first one ends in the highest bit: "#......#" gives 128 + 1 = 129.
ChartLooks::Dots DotsOf(const std::string& drawing) {
    const std::vector<std::string> rows = Split(drawing, ' ');
    ChartLooks::Dots dots{};
    if (rows.size() != dots.size()) Refuse(drawing);
    for (std::size_t row = 0; row < dots.size(); ++row) {
        if (rows[row].size() != 8) Refuse(drawing);
        for (const char dot : rows[row]) {
            dots[row] = static_cast<std::uint8_t>(dots[row] * 2 + (dot == '#' ? 1 : 0));
        }
    }
    return dots;
}

std::vector<ChartSpot> Corners(const std::string& text) {
    std::vector<ChartSpot> corners;
    for (const std::string& pair : Split(text, ',')) {
        const std::vector<double> place = Numbers(pair);
        if (place.size() != 2) Refuse(text);
        corners.push_back({place[0], place[1]});
    }
    return corners;
}

// 24 corners, 15 degrees apart, at distance 1 from the middle. The first isn't repeated at the
// end.
std::vector<ChartSpot> Circle() {
    std::vector<ChartSpot> corners;
    for (int i = 0; i < 24; ++i) {
        const double angle = i * std::numbers::pi / 12;
        corners.push_back({std::cos(angle), std::sin(angle)});
    }
    return corners;
}

// "open -1 -1, 1 -1, 1 1", "full circle", "lines -1 0, 1 0; 0 -1, 0 1", "picture dollar"
ChartLooks::Mark MarkOf(const std::string& drawing) {
    using Mark = ChartLooks::Mark;
    // Without a blank, find gives npos. The smaller size then makes the whole drawing the kind and
    // leaves the rest empty.
    const std::size_t blank = std::min(drawing.find(' '), drawing.size());
    const std::string kind = drawing.substr(0, blank);
    const std::string rest(Trim(std::string_view(drawing).substr(blank)));
    if (kind == "palette") return {};
    if (kind == "picture") return {.Is = Mark::Kind::Picture, .Strokes = {}, .Picture = rest};
    Mark mark;
    mark.Is = kind == "open"   ? Mark::Kind::Open
              : kind == "full" ? Mark::Kind::Full
                               : Mark::Kind::Lines;
    if (rest == "circle") {
        mark.Strokes.push_back(Circle());
        return mark;
    }
    for (const std::string& stroke : Split(rest, ';')) mark.Strokes.push_back(Corners(stroke));
    return mark;
}

// The list grows to the number, with empty drawings in the places between. A later row with the
// same number replaces the earlier one.
template <typename Drawing>
void Put(std::vector<Drawing>& drawings, double number, Drawing drawing) {
    if (number < 0 || number > 99) Refuse(DecimalText(number));
    const auto place = static_cast<std::size_t>(number);
    if (drawings.size() <= place) drawings.resize(place + 1);
    drawings[place] = std::move(drawing);
}

}  // namespace

ChartLooks ReadChartLooks(std::string_view table) {
    ChartLooks looks;
    for (const std::vector<std::string>& fields : TableRows(table)) {
        if (fields.size() < 4) continue;
        const double number = LeadingNumber(fields[1]);
        const std::string& drawing = fields[3];
        if (fields[0] == "pattern") Put(looks.Patterns, number, DotsOf(drawing));
        if (fields[0] == "hatch") Put(looks.Hatches, number, DotsOf(drawing));
        if (fields[0] == "mark") Put(looks.Marks, number, MarkOf(drawing));
        if (fields[0] == "line") Put(looks.Lines, number, Numbers(drawing));
        if (fields[0] == "frame") Put(looks.Frames, number, Numbers(drawing));
    }
    return looks;
}

}  // namespace zintra
