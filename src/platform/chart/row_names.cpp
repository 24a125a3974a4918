/*
 * Decides how the names along an axis are shown and puts them on the canvas. FitRowNames tries one
 * line, then wrapped lines, then a single line with names left out, and at last standing names. It
 * returns the lines of every name, from which Draw takes one row at a time without choosing again.
 * NameStep picks which names stay when they are too many. Spread works apart from these, on bare
 * positions.
 */
#include "platform/chart/row_names.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace zintra {
namespace {

constexpr double kBetween = 5;  // points between two names
constexpr std::size_t kMostLines = 3;

}  // namespace

// Looks at the last character alone, so "2024" and "Q1" both pass. Empty names are ignored, and a
// list without names counts as well.
bool CountsUp(const std::vector<std::string>& names) {
    return std::all_of(names.begin(), names.end(), [](const std::string& name) {
        return name.empty() || (name.back() >= '0' && name.back() <= '9');
    });
}

// The first of 1, 2, 5, 10, 20 ... whose slots together are wide enough: 30 points in slots of 12
// give 5, since 2 * 12 is too little. A slot of zero ends at kMost, so the result can serve as a
// divisor or loop step.
int NameStep(double needed, double slot) {
    constexpr int kMost = 100000;
    for (int power = 1; power < kMost; power *= 10) {
        for (const int factor : {1, 2, 5}) {
            if (factor * power * slot >= needed) return factor * power;
        }
    }
    return kMost;
}

void RowNames::Draw(ChartCanvas& canvas, const ChartFont& font, std::size_t row, double middle,
                    double top) const {
    if (row >= Lines.size()) return;
    double y = top;
    for (const std::string& line : Lines[row]) {
        if (Upwards) {
            ChartLabel& label =
                canvas.Text(ChartPart::Axis, line, font, {middle, y}, ChartLabel::Side::ToSpot);
            label.Upwards = true;
            label.Row = static_cast<int>(row);
            return;
        }
        y += ChartCanvas::LineHeight(font);
        ChartLabel& label = canvas.Text(ChartPart::Axis, line, font,
                                        {middle, y - ChartCanvas::LineHeight(font) / 2});
        label.Row = static_cast<int>(row);
        const ChartRect place = canvas.Bounds(label);
        const double right = canvas.Drawing().Width - NameMargin;
        // A name that sticks out at the left moves right by the excess, and one that sticks out at
        // the right moves left.
        label.At.X += std::max(NameMargin - place.X, 0.0) - std::max(place.Right() - right, 0.0);
    }
}

RowNames FitRowNames(const ChartCanvas& canvas, const ChartFont& font,
                     const std::vector<std::string>& names, double slot, double most,
                     bool standing) {
    RowNames found;
    const double line = ChartCanvas::LineHeight(font);
    const double widest = canvas.WidestOf(font, names);
    const auto take = [&](int step, auto linesOf) {
        for (std::size_t i = 0; i < names.size(); ++i) {
            // Left-out names get an empty entry, so that Lines keeps the same index as the rows.
            found.Lines.emplace_back();
            if (i % static_cast<std::size_t>(step) == 0) found.Lines.back() = linesOf(names[i]);
        }
    };
    const auto whole = [](const std::string& name) { return std::vector{name}; };
    if (!standing && widest + kBetween <= slot) {
        take(1, whole);
        found.Height = line;
        return found;
    }
    if (!standing) {
        std::size_t lines = 1;
        double width = 0;
        for (const std::string& name : names) {
            const auto wrapped = canvas.Wrapped(font, name, slot - kBetween);
            lines = std::max(lines, wrapped.size());
            width = std::max(width, canvas.WidestOf(font, wrapped));
        }
        if (lines <= kMostLines && width + kBetween <= slot) {
            take(1, [&](const std::string& name) {
                return canvas.Wrapped(font, name, slot - kBetween);
            });
            found.Height = line * static_cast<double>(lines);
            return found;
        }
        // With slots narrower than a line is high, standing names would not all fit either, so
        // some are left out lying flat.
        if (CountsUp(names) || slot < line) {
            take(NameStep(widest + 2 * kBetween, slot), whole);
            found.Height = line;
            return found;
        }
    }
    found.Upwards = true;
    found.Height = std::min(widest, most);
    take(NameStep(line, slot),
         [&](const std::string& name) { return std::vector{canvas.Shortened(font, name, most)}; });
    return found;
}

void Spread(std::vector<double>& places, double distance, double lowest, double highest) {
    std::vector<std::size_t> order(places.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(),
                     [&](std::size_t a, std::size_t b) { return places[a] < places[b]; });
    double least = lowest;
    // The first pass pushes places up, the second pushes them back below the highest. Places 4 and
    // 5 with distance 2 and highest 5 become 4 and 6, then 3 and 5. With too little room in all,
    // the lowest end gives way.
    for (const std::size_t i : order) {
        places[i] = std::max(places[i], least);
        least = places[i] + distance;
    }
    double most = highest;
    for (auto i = order.rbegin(); i != order.rend(); ++i) {
        places[*i] = std::min(places[*i], most);
        most = places[*i] - distance;
    }
}

}  // namespace zintra
