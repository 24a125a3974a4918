/*
 * Reads the format of a chart, a row of steps parted by semicolons, and changes the chart as it
 * goes. ApplySteps cuts the row, makes a Step of each part, finds its function in AllSteps by the
 * first one or two words and lets it take the other words from the front. A function has to take
 * its words in the order of the format and use them up even when it changes nothing, since
 * CheckDone refuses what is left. Later steps see what earlier ones have set, and a refused step
 * doesn't undo those before it.
 */
#include "graphs/chart_steps.h"

#include <algorithm>
#include <vector>

#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

// Being noreturn, it can end a function that has to give a value, as in OneOf, without a return
// after it.
[[noreturn]] void Refuse(const std::string& step, const std::string& reason) {
    throw RuntimeError(ErrorNumber::BadFileContent,
                       "The format of a chart can't be read: \"" + step + "\" " + reason + ".");
}

// Parted by the separator outside of quotes, without the blanks around each part.
std::vector<std::string> PartsOf(std::string_view text, char separator) {
    // Starts with one empty part so that back() exists for the first character.
    std::vector<std::string> parts{""};
    bool quoted = false;
    for (const char c : text) {
        // The quotes stay in the part: the row is cut at semicolons first, and Step needs them
        // again when it cuts at blanks. A quote that isn't closed reaches to the end of the text.
        if (c == QuoteChar) quoted = !quoted;
        if (c == separator && !quoted) {
            parts.emplace_back();
        } else {
            parts.back() += c;
        }
    }
    for (std::string& part : parts) part = std::string(Trim(part));
    // Doubled blanks or a semicolon at the end leave empty parts, which would pass for words or
    // steps. An empty text in quotes still has its two quotes here and stays.
    std::erase(parts, "");
    return parts;
}

// One step as a queue of words. The reading methods take words from the front and refuse one that
// doesn't fit, quoting the whole step. It refers to the chart, the words and the setting function
// without owning them, so they have to outlive it.
class Step {
  public:
    Step(Chart& chart, const ChartStepWords& words, const ChartSettingOf& setting, std::string text)
        : Target(chart), Words(words), Setting(setting), text_(std::move(text)) {
        // Cuts text_ and not text, which has been moved from by now.
        for (std::string word : PartsOf(text_, ' ')) {
            // A setting is put in before the quotes are looked at, so a quoted value loses its
            // quotes too. The value isn't cut at blanks: whatever it holds stays one word. A key
            // in braces within quotes starts with the quote and is left as text.
            if (word.size() > 2 && word.front() == '{' && word.back() == '}') {
                word = setting(std::string_view(word).substr(1, word.size() - 2));
            }
            // Two quotes with nothing between them become an empty word, which is how a step can
            // be given an empty text.
            if (word.size() > 1 && word.front() == QuoteChar && word.back() == QuoteChar) {
                word = word.substr(1, word.size() - 2);
            }
            words_.push_back(std::move(word));
        }
    }

    Chart& Target;
    const ChartStepWords& Words;
    const ChartSettingOf& Setting;

    // Takes nothing, so ApplySteps can try several lengths. Asked for more words than there are,
    // it gives those it has. At least one word must be there; PartsOf sees to that by dropping
    // empty steps.
    std::string Name(std::size_t words) const {
        std::string name = words_.front();
        for (std::size_t i = 1; i < words && i < words_.size(); ++i) name += ' ' + words_[i];
        return name;
    }
    // The count must not exceed the words that are left, or the erasing would run past their end.
    void DropName(std::size_t words) {
        words_.erase(words_.begin(), words_.begin() + static_cast<std::ptrdiff_t>(words));
    }

    // The next words, in their order.
    bool More() const { return !words_.empty(); }
    std::string Word() {
        if (words_.empty()) Refuse(text_, "lacks a word");
        std::string word = words_.front();
        words_.erase(words_.begin());
        return word;
    }
    // Puts a name of several words together again with single blanks, as the maps in
    // ChartStepWords have it: the words 2D and line give "2D line".
    std::string Rest() {
        std::string rest;
        while (More()) rest += (rest.empty() ? "" : " ") + Word();
        return rest;
    }
    bool Next(std::string_view word) {  // takes it when it is there
        if (words_.empty() || words_.front() != word) return false;
        words_.erase(words_.begin());
        return true;
    }
    // A word such as "off" or an empty one is refused by its first character, while "-5" and ".5"
    // go on to LeadingNumber.
    double Number() {
        const std::string word = Word();
        const char first = word.empty() ? ' ' : word.front();
        if ((first < '0' || first > '9') && first != '-' && first != '.') {
            Refuse(text_, "has \"" + word + "\" in place of a number");
        }
        return LeadingNumber(word);
    }
    int Whole() { return RoundToInt(Number()); }
    // Takes exactly six hexadecimal digits in capitals: "FF8000" gives 0xFF8000, while "ff8000"
    // and "F80" are refused. After this check stoul can't fail, and the value fits into 24 bits.
    ChartColor Color() {
        const std::string word = Word();
        if (word.size() != 6 || word.find_first_not_of("0123456789ABCDEF") != std::string::npos) {
            Refuse(text_, "has \"" + word + "\" in place of a color");
        }
        return static_cast<ChartColor>(std::stoul(word, nullptr, 16));
    }
    // Compares whole words, with capitals and small letters being different. The result can be a
    // pointer or a plain value, so Axis, Area and Place share this one loop and its error.
    template <typename Value>
    Value OneOf(const std::vector<std::pair<std::string, Value>>& choices) {
        const std::string word = Word();
        for (const auto& [name, value] : choices) {
            if (name == word) return value;
        }
        Refuse(text_, "doesn't know \"" + word + "\"");
    }

    // Gives the chart's own axis by reference; a copy of it would lose what the steps change.
    ChartAxis& Axis() {
        return Target.Axes[static_cast<std::size_t>(
            OneOf<int>({{"x", Chart::X}, {"y", Chart::Y}, {"y2", Chart::Y2}, {"z", Chart::Z}}))];
    }
    ChartArea& Area() {
        // The choices are pointers so that the area picked is the one in the chart.
        return *OneOf<ChartArea*>({{"graph", &Target.Graph},
                                   {"plot", &Target.Plot},
                                   {"title", &Target.Title.Area},
                                   {"legend", &Target.Legend.Area}});
    }
    LabelPlace Place() {
        return OneOf<LabelPlace>({{"above", LabelPlace::Above},
                                  {"below", LabelPlace::Below},
                                  {"centre", LabelPlace::Centre},
                                  {"base", LabelPlace::Base},
                                  {"outside", LabelPlace::Outside}});
    }

    // "all", "2", "3.." or, for the third point of the first series, "1.3".
    struct Chosen {
        // They point into Target.Series and hold until its size changes, as in TwoYears, so they
        // must not be kept beyond the step.
        std::vector<ChartSeries*> Series;
        // Counted from 0; -1 means that no single point was named.
        int Point = -1;
    };
    Chosen Series() {
        const std::string word = Word();
        Chosen chosen;
        std::size_t first = 0;
        std::size_t end = Target.Series.size();
        if (word != "all") {
            // The number of parts tells the forms apart: "2" has one, "1.3" two and "3.." three.
            // With five series, "3.." runs from index 2 to the end, "2" covers index 1 alone, and
            // "1.3" covers index 0 with Point 2. For "7", first is 6 and end stays 5, so the loop
            // below picks nothing and no error is raised.
            const std::vector<std::string> parts = Split(word, '.');
            const int number = RoundToInt(LeadingNumber(parts[0]));
            if (number < 1 || parts.size() > 3) Refuse(text_, "names no series");
            first = static_cast<std::size_t>(number) - 1;
            if (parts.size() < 3) end = std::min(end, first + 1);
            if (parts.size() == 2) chosen.Point = RoundToInt(LeadingNumber(parts[1])) - 1;
        }
        for (std::size_t i = first; i < end; ++i) chosen.Series.push_back(&Target.Series[i]);
        return chosen;
    }

    // The font passed in supplies what the words leave out. With no word, or the word "font", it
    // comes back as it was; "9" changes the size alone, and "9 333333" the colour too.
    ChartFont Font(ChartFont font) {  // with the size and the colour that follow, if any
        if (More() && !Next("font")) {
            font.Size = Number();
            if (More()) font.Color = Color();
        }
        return font;
    }
    ChartPen Pen() {
        ChartPen pen{.Width = Number()};
        pen.Color = Color();
        return pen;
    }
    // A picture of the program by its name, or the file that a planner chose.
    std::string Picture() {
        const std::string name = Word();
        // A plain name such as sun becomes Graphs/Images/sun.svg; a point or a slash marks it as a
        // path, which is kept. An empty name stays empty, and PictureStep relies on that.
        return name.find_first_of("./\\") == std::string::npos && !name.empty()
                   ? "Graphs/Images/" + name + ".svg"
                   : name;
    }
    // Limited before the cast, so a number outside 0 to 6 becomes the nearest end: 9 gives 6.
    PictureDisplay Display() { return static_cast<PictureDisplay>(std::clamp(Whole(), 0, 6)); }

    // Runs after the step's function, so the chart has already been changed when this raises.
    void CheckDone() const {
        if (!words_.empty()) Refuse(text_, "has \"" + words_.front() + "\" too much");
    }

  private:
    const std::string text_;
    std::vector<std::string> words_;
};

// For changes that need no further words. The series are taken from the step before the first
// change, and words after them are left for the caller.
template <typename Change>
void ForSeries(Step& step, Change change) {
    const Step::Chosen chosen = step.Series();
    for (ChartSeries* series : chosen.Series) change(*series);
}

// View and solid parts

void Shape(Step& step) {
    step.Target.View.Width = step.Number();
    step.Target.View.Depth = step.Number();
}
void View(Step& step) {
    step.Target.View.Rotation = step.Number();
    step.Target.View.Elevation = step.Number();
}
void Projection(Step& step) {
    SolidView& view = step.Target.View;
    view.Oblique = step.OneOf<bool>({{"oblique", true}, {"perspective", false}});
    // Values in braces are read from left to right, so the three numbers land in the order of the
    // format; as arguments of a plain function call their order would be open. Without them the
    // eye stays where it was.
    if (step.More()) view.Eye = {step.Number(), step.Number(), step.Number()};
}
void Light(Step& step) {
    step.Target.View.Light = {step.Number(), step.Number(), step.Number()};
}
void Wall(Step& step) {
    // The two forms are independent: "bare" leaves the number in Wall, and a number leaves the
    // edges as they are.
    if (step.Next("bare")) {
        step.Target.View.WallEdges = false;
    } else {
        step.Target.View.Wall = step.Number();
    }
}
void Floor(Step& step) {
    step.Target.View.Floor = !step.Next("off");
    if (step.Target.View.Floor) step.Target.View.FloorColor = step.Color();
}
void Bars(Step& step) {
    // The words are read once, before the loop. Reading inside it would ask for new words with
    // each series and fail at the second.
    const Step::Chosen chosen = step.Series();
    const int sides = step.Whole();
    const double top = step.Number();
    for (ChartSeries* series : chosen.Series) {
        series->BarSides = std::clamp(sides, 0, 32);
        series->BarTop = top;
    }
}

// Texts and grounds

void Title(Step& step) {
    // Each form changes one thing, so they add up over several steps: "title strip; title 12" sets
    // both the strip and the size.
    ChartText& title = step.Target.Title;
    if (step.Next("off")) {
        title.Visible = false;
    } else if (step.Next("blank")) {
        title.Blank = true;
    } else if (step.Next("strip")) {
        title.AsStrip = true;
    } else {
        title.Font = step.Font(title.Font);
    }
}
void Footnote(Step& step) {
    step.Target.Footnote.Font.Size = step.Number();
    step.Target.Footnote.Text = step.Word();
}
void Legend(Step& step) {
    static const std::map<std::string, ChartPlace> kPlaces{{"top", ChartPlace::Top},
                                                           {"left", ChartPlace::Left},
                                                           {"right", ChartPlace::Right},
                                                           {"bottom", ChartPlace::Bottom}};
    ChartLegend& legend = step.Target.Legend;
    if (step.Next("off")) {
        legend.Visible = false;
        return;
    }
    // Next takes a word just when it matches, so trying the places in turn loses nothing. A word
    // that is no place is still there for Font below.
    for (const auto& [name, place] : kPlaces) {
        if (!step.Next(name)) continue;
        legend.Place = place;
        return;
    }
    legend.Font = step.Font(legend.Font);
}
void Fill(Step& step) {
    ChartArea& area = step.Area();
    area.Fill = step.Next("none") ? ChartFill{} : ChartFill::Solid(step.Color());
}
void Gradient(Step& step) {
    ChartArea& area = step.Area();
    // Starts from a fresh fill, so nothing of an earlier one, such as the name of a picture, is
    // left in it.
    area.Fill = {.Is = ChartFill::Kind::Gradient};
    area.Fill.Gradient = static_cast<GradientKind>(std::clamp(step.Whole(), 0, 3));
    area.Fill.First = step.Color();
    area.Fill.Second = step.Color();
}
void Backdrop(Step& step) {
    ChartArea& area = step.Area();
    area.Fill = {.Is = ChartFill::Kind::Picture};
    area.Fill.Picture = step.Picture();
    area.Fill.Display = step.Display();
}
void Frame(Step& step) {
    ChartArea& area = step.Area();
    area.Frame = step.Whole();
    // Without a colour the frame keeps the one it had.
    if (step.More()) area.FrameColor = step.Color();
}
void Shadow(Step& step) {
    ChartArea& area = step.Area();
    area.Shadow = step.Next("off") ? 0 : step.Number();
}

// Axes

void AxisStep(Step& step) {
    ChartAxis& axis = step.Axis();
    // Naming the axis without "off" also shows one that was hidden before.
    axis.Visible = !step.Next("off");
    if (!axis.Visible) return;
    // Here "font" stands for the chart's LabelFont. Step::Font would take the same word as leaving
    // the axis font unchanged, so it has to be caught first.
    axis.Font = step.Next("font") ? step.Target.LabelFont : step.Font(axis.Font);
}
void AxisLine(Step& step) {
    ChartAxis& axis = step.Axis();
    axis.Line = step.Pen();
}
void Range(Step& step) {
    ChartAxis& axis = step.Axis();
    const double lowest = step.Number();
    const double highest = step.Number();
    // The third number may be left out and is 0 then: "range y 0 100 5" gives 0, 100 and 5, and
    // "range y 0 100" gives 0, 100 and 0.
    axis.Range = ChartRange{lowest, highest, step.More() ? step.Whole() : 0};
}
void Grid(Step& step) {
    ChartAxis& axis = step.Axis();
    axis.Grid = step.Next("off") ? NoChartPen : step.Pen();
}
void FineGrid(Step& step) {
    ChartAxis& axis = step.Axis();
    axis.FineGrid = step.Next("off") ? NoChartPen : step.Pen();
}
void SecondAxis(Step& step) {
    // The axis is shown from within the loop, so a chart that lacks the series doesn't get a
    // second axis with nothing on it.
    ForSeries(step, [&](ChartSeries& series) {
        series.OnSecondAxis = true;
        step.Target.Axes[Chart::Y2].Visible = true;
    });
}
void Dates(Step& step) {
    const double first = step.Number();
    // Takes no word for the axis, as it is about Y alone. The new range replaces the old one, with
    // its third value back at 0.
    step.Target.Axes[Chart::Y].Range = ChartRange{first, step.Number(), 0};
}
void YearLabels(Step& step) {
    // Starts from LabelFont and not from the present GroupFont, so a second such step doesn't
    // build on the first.
    step.Target.GroupFont = step.Font(step.Target.LabelFont);
}

// Series

void Type(Step& step) {
    const Step::Chosen chosen = step.Series();
    // Takes all the words that are left, since the names of drawings can have blanks; nothing can
    // follow them in this step.
    const std::string name = step.Rest();
    const auto drawing = step.Words.Drawings.find(name);
    if (drawing == step.Words.Drawings.end()) Refuse(name, "is no way to draw a series");
    for (ChartSeries* series : chosen.Series) series->Type = drawing->second;
}
void StackFrom(Step& step) {
    step.Target.StackFrom = step.Whole();
}
void Color(Step& step) {
    const Step::Chosen chosen = step.Series();
    const ChartColor color = step.Color();
    // Leaves after the color has been read, or CheckDone would refuse the word that is left.
    if (step.Target.BlackAndWhite) return;
    for (ChartSeries* series : chosen.Series) {
        // "colour 1.3 FF0000" colours Points[2] of the first series and leaves the color of the
        // series itself alone.
        if (chosen.Point >= 0) {
            series->Points[chosen.Point].Color = color;
        } else {
            series->Color = color;
        }
    }
}
void Brush(Step& step) {
    const Step::Chosen chosen = step.Series();
    // The order of the words is kind, number, first and second color. The finished fill is then
    // copied to the chosen series and replaces theirs as a whole.
    ChartFill fill{.Is = step.OneOf<ChartFill::Kind>(
                       {{"pattern", ChartFill::Kind::Pattern}, {"hatch", ChartFill::Kind::Hatch}})};
    fill.Number = step.Whole();
    fill.First = step.Color();
    fill.Second = step.Color();
    for (ChartSeries* series : chosen.Series) series->Fill = fill;
}
void Edge(Step& step) {
    const Step::Chosen chosen = step.Series();
    const ChartPen pen = step.Pen();
    for (ChartSeries* series : chosen.Series) series->Edge = pen;
}
void Line(Step& step) {
    const Step::Chosen chosen = step.Series();
    const int style = step.Whole();
    const double width = step.Number();
    // Leaving the word out sets RoundLine back to false, even if an earlier step had set it.
    const bool round = step.Next("round");
    for (ChartSeries* series : chosen.Series) {
        series->LineStyle = style;
        series->LineWidth = width;
        series->RoundLine = round;
    }
}
void OwnLines(Step& step) {
    constexpr int kStyles = 8;
    int style = step.Whole();
    const double width = step.Number();
    for (ChartSeries& series : step.Target.Series) {
        series.LineStyle = style;
        series.LineWidth = width;
        // Counts from 1 to 8 and begins again: with 7 as the first style, four series get 7, 8, 1
        // and 2.
        style = style % kStyles + 1;
    }
}
void Width(Step& step) {
    const Step::Chosen chosen = step.Series();
    const double width = step.Number();
    for (ChartSeries* series : chosen.Series) series->LineWidth = width;
}
void Smooth(Step& step) {
    const Step::Chosen chosen = step.Series();
    const int points = step.Whole();
    const int kind = step.Whole();
    for (ChartSeries* series : chosen.Series) {
        series->SmoothPoints = std::clamp(points, 0, 100);
        series->SmoothKind = kind;
    }
}
void Marks(Step& step) {
    const Step::Chosen chosen = step.Series();
    // Both are optional, but a pen needs the mark before it, as the first number is read as the
    // mark. "marks all" just shows the marks; "marks all 3 0.5 000000" sets mark 3 and a pen of
    // width 0.5. What is left out stays as the series had it.
    const std::optional<int> mark = step.More() ? std::optional(step.Whole()) : std::nullopt;
    const std::optional<ChartPen> pen = step.More() ? std::optional(step.Pen()) : std::nullopt;
    for (ChartSeries* series : chosen.Series) {
        series->ShowMarks = true;
        if (mark) series->Mark = *mark;
        if (pen) series->MarkPen = pen;
    }
}
void Lines(Step& step) {
    ForSeries(step, [](ChartSeries& series) { series.ShowLine = false; });
    if (!step.Next("off")) Refuse("lines", "can only be off");
}
void Labels(Step& step) {
    const Step::Chosen chosen = step.Series();
    const LabelPlace place = step.Place();
    // What the words leave out comes from the chart's LabelFont as it is now, not from the font
    // that the series had.
    const ChartFont font = step.Font(step.Target.LabelFont);
    for (ChartSeries* series : chosen.Series) {
        series->Labels = place;
        series->LabelFont = font;
    }
}
void Caption(Step& step) {
    const Step::Chosen chosen = step.Series();
    const LabelPlace place = step.Place();
    // The text is one word, so a caption with blanks needs quotes or has to come from a setting in
    // braces.
    const std::string text = step.Word();
    for (ChartSeries* series : chosen.Series) {
        series->Points[chosen.Point].Caption = text;
        series->Points[chosen.Point].CaptionPlace = place;
    }
}
void LabelBox(Step& step) {
    const Step::Chosen chosen = step.Series();
    const ChartColor color = step.Color();
    for (ChartSeries* series : chosen.Series) series->LabelBox = color;
}
void Names(Step& step) {
    const Step::Chosen chosen = step.Series();
    const ChartFont font = step.Font(step.Target.LabelFont);
    for (ChartSeries* series : chosen.Series) series->NameAtEnd = font;
}
void Guides(Step& step) {
    const Step::Chosen chosen = step.Series();
    const std::optional<ChartPen> pen = step.More() ? std::optional(step.Pen()) : std::nullopt;
    for (ChartSeries* series : chosen.Series) {
        // Without a pen the line takes the color that the series has now, so a colour step for the
        // series has to come before this one to count.
        series->Guides = pen.value_or(ChartPen{.Color = series->Color});
    }
}
void Statistics(Step& step) {
    const Step::Chosen chosen = step.Series();
    const ChartPen pen = step.Pen();
    for (ChartSeries* series : chosen.Series) series->Statistics = pen;
}
void PictureStep(Step& step) {
    const Step::Chosen chosen = step.Series();
    ChartFill fill{.Is = ChartFill::Kind::Picture};
    fill.Picture = step.Picture();
    fill.Display = step.Display();
    if (fill.Picture.empty()) return;  // a planner chose none: the bars keep their colour
    for (ChartSeries* series : chosen.Series) {
        // Set within the loop because it differs from series to series. It is the color at this
        // moment; a later colour step leaves it as it is.
        fill.First = series->Color;  // should the file be gone
        series->Fill = fill;
    }
}
void Pull(Step& step) {
    const Step::Chosen chosen = step.Series();
    const double share = step.Number();
    for (ChartSeries* series : chosen.Series) series->Pull = share;
}
void Gains(Step& step) {
    const Step::Chosen chosen = step.Series();
    const ChartColor gain = step.Color();
    const ChartColor loss = step.Color();
    // As in Color, both words are taken before leaving, so that CheckDone finds none.
    if (step.Target.BlackAndWhite) return;
    for (ChartSeries* series : chosen.Series) {
        series->Gain = gain;
        series->Loss = loss;
    }
}
void PointDates(Step& step) {
    const Step::Chosen chosen = step.Series();
    const std::string format = step.Word();
    for (ChartSeries* series : chosen.Series) series->LabelDateFormat = format;
}

// Pies, rings and surfaces

void Pie(Step& step) {
    step.Target.Pie.Height = step.Number();
    step.Target.Pie.Top = step.Number();
}
void Ring(Step& step) {
    step.Target.Pie.Sides = step.Whole();
    step.Target.Pie.Hole = step.Number();
}
void SurfaceSmooth(Step& step) {
    step.Target.Surface.SmoothColumns = step.Whole();
    step.Target.Surface.SmoothRows = step.Whole();
}
void Contours(Step& step) {
    // Lines and band colors are set by separate steps, and neither undoes the other.
    if (step.Next("lines")) {
        step.Target.Surface.ContourLines = true;
    } else {
        const ChartColor lowest = step.Color();
        step.Target.Surface.BandColors = {lowest, step.Color()};
    }
}
void Surface(Step& step) {
    using Look = ChartSurface::Look;
    step.Target.Surface.Drawn =
        step.OneOf<Look>({{"bands", Look::Bands}, {"solid", Look::Solid}, {"wires", Look::Wires}});
    // Without a color the surface keeps the one it had, while the way of drawing has to be given.
    if (step.More()) step.Target.Surface.Color = step.Color();
}
void Base(Step& step) {
    using Stands = ChartSurface::Base;
    step.Target.Surface.StandsOn = step.OneOf<Stands>(
        {{"pedestal", Stands::Pedestal}, {"plain", Stands::Plain}, {"none", Stands::None}});
}

// Data

void Missing(Step& step) {
    // The format counts from 1: "missing 2 3" empties Values[1][2]. Both numbers are read before
    // the checks, and a cell that the chart lacks is passed over. The column is held against the
    // length of its own row, so rows may differ in length.
    const int row = step.Whole() - 1;
    const int column = step.Whole() - 1;
    std::vector<std::vector<double>>& values = step.Target.Data.Values;
    if (row < 0 || column < 0 || static_cast<std::size_t>(row) >= values.size()) return;
    std::vector<double>& cells = values[static_cast<std::size_t>(row)];
    if (static_cast<std::size_t>(column) < cells.size()) {
        cells[static_cast<std::size_t>(column)] = ChartGap;
    }
}

// Rows and columns change places: each row becomes a series over two years, part by part.
void TwoYears(Step& step) {
    // A full copy, because the rows, columns and values are overwritten below while the old ones
    // are still being read.
    const ChartData old = step.Target.Data;
    ChartData& data = step.Target.Data;
    const std::size_t parts = old.Rows.size();
    // The two words name the years, and each group spans as many rows as the old data had.
    data.Groups = {{step.Word(), parts}, {step.Word(), parts}};
    data.Columns.assign(
        old.Columns.begin(),
        old.Columns.begin() + static_cast<std::ptrdiff_t>(std::min(parts, old.Columns.size())));
    data.Rows.clear();
    data.Values.clear();
    // With 2 old rows and 4 old columns this makes 4 rows of 2 values, and the names of the old
    // rows come round twice. The value from old row 2, column 3 goes to row 3, column 2. Without
    // the test of parts, old data with no rows would divide by zero in the remainder.
    for (std::size_t place = 0; place < old.Columns.size() && parts > 0; ++place) {
        data.Rows.push_back(old.Rows[place % parts]);
        std::vector<double>& values = data.Values.emplace_back();
        for (std::size_t series = 0; series < data.Columns.size(); ++series) {
            values.push_back(old.At(series, place));
        }
    }
    // Keeps one series for each column. Series that stay keep what earlier steps gave them; added
    // ones start with their defaults, so steps for them belong after this one.
    step.Target.Series.resize(data.Columns.size());
}

// Both halves of the rows are named by their first and last one.
void Halves(Step& step) {
    ChartData& data = step.Target.Data;
    // Rounds up, so the first half gets the odd row: 5 rows make groups of 3 and 2. With fewer
    // than 3 rows half is below 2, and the groups stay as they were; this also keeps the indexes
    // below within the rows.
    const std::size_t half = (data.Rows.size() + 1) / 2;
    if (half < 2) return;
    const auto group = [&](std::size_t first, std::size_t last) {
        return ChartGroup{data.Rows[first] + " - " + data.Rows[last], last - first + 1};
    };
    data.Groups = {group(0, half - 1), group(half, data.Rows.size() - 1)};
}

void Use(Step& step) {
    const std::string name = step.Rest();
    const auto steps = step.Words.Shared.find(name);
    if (steps == step.Words.Shared.end()) Refuse(name, "is no shared row");
    // Runs the shared steps right here, on the same chart and with the same settings. What follows
    // in the outer row can thus change what they have set, and a shared row can use another.
    ApplySteps(step.Target, steps->second, step.Words, step.Setting);
}

// Built at the first call and kept. A name has one word or two with a single blank between them,
// as ApplySteps looks for no others. The lambdas capture nothing, which lets them stand as plain
// function pointers.
const std::map<std::string, void (*)(Step&)>& AllSteps() {
    static const std::map<std::string, void (*)(Step&)> kSteps{
        {"use", Use},
        {"shape", Shape},
        {"view", View},
        {"projection", Projection},
        {"light", Light},
        {"ambient", [](Step& step) { step.Target.View.Ambient = step.Number(); }},
        {"edges", [](Step& step) { step.Target.View.Edges = !step.Next("off"); }},
        {"title", Title},
        {"footnote", Footnote},
        {"legend", Legend},
        {"fill", Fill},
        {"gradient", Gradient},
        {"backdrop", Backdrop},
        {"frame", Frame},
        {"shadow", Shadow},
        {"axis", AxisStep},
        {"axis line", AxisLine},
        {"standing", [](Step& step) { step.Axis().Standing = true; }},
        {"range", Range},
        {"log", [](Step& step) { step.Axis().Kind = ChartAxis::Scale::Logarithmic; }},
        {"percent", [](Step& step) { step.Axis().Kind = ChartAxis::Scale::Percent; }},
        {"grid", Grid},
        {"fine grid", FineGrid},
        {"free axes", [](Step& step) { step.Target.SharedScale = false; }},
        {"second axis", SecondAxis},
        {"dates", Dates},
        {"weekends", [](Step& step) { step.Target.Axes[Chart::Y].Weekends = !step.Next("off"); }},
        {"date labels",
         [](Step& step) {
             ChartAxis& axis = step.Axis();
             axis.DateFormat = step.Word();
         }},
        {"point dates", PointDates},
        {"type", Type},
        {"stack", [](Step& step) { step.Target.StackFrom = 1; }},
        {"stack from", StackFrom},
        {"colour", Color},
        {"brush", Brush},
        {"edge", Edge},
        {"line", Line},
        {"own lines", OwnLines},
        {"width", Width},
        {"smooth", Smooth},
        {"marks", Marks},
        {"lines", Lines},
        {"labels", Labels},
        {"texts", Labels},
        {"caption", Caption},
        {"label box", LabelBox},
        {"names", Names},
        {"guides", Guides},
        {"statistics", Statistics},
        {"picture", PictureStep},
        {"bars", Bars},
        {"gap",
         [](Step& step) {
             step.Target.GapAlong = step.Number();
             step.Target.GapAcross = step.Number();
         }},
        {"wall", Wall},
        {"floor", Floor},
        {"pull", Pull},
        {"pie", Pie},
        {"ring", Ring},
        {"weigh", [](Step& step) { step.Target.Pie.Weighted = true; }},
        {"sort", [](Step& step) { step.Target.Pie.Sorted = true; }},
        {"start", [](Step& step) { step.Target.StartAngle = step.Number(); }},
        {"turn",
         [](Step& step) {
             step.Target.TurnLeft = step.OneOf<bool>({{"left", true}, {"right", false}});
         }},
        {"bubbles", [](Step& step) { step.Target.BubbleSize = step.Number(); }},
        {"gains", Gains},
        {"missing", Missing},
        {"two years", TwoYears},
        {"halves", Halves},
        {"year labels", YearLabels},
        {"surface smooth", SurfaceSmooth},
        {"contours", Contours},
        {"surface", Surface},
        {"base", Base},
    };
    return kSteps;
}

}  // namespace

void ApplySteps(Chart& chart, std::string_view steps, const ChartStepWords& words,
                const ChartSettingOf& setting) {
    for (const std::string& text : PartsOf(steps, ';')) {
        Step step(chart, words, setting, text);
        std::size_t length = 2;  // names have one word or two
        auto found = AllSteps().find(step.Name(length));
        // Two words go first because some names begin like a shorter one: "axis line x" would
        // otherwise be read as the step axis with "line" for its axis. "axis x 9" isn't found as
        // "axis x" and is tried again as "axis".
        if (found == AllSteps().end()) found = AllSteps().find(step.Name(--length));
        if (found == AllSteps().end()) Refuse(text, "is no step");
        // Goes by the name that was found and not by length: a step of one word, such as "halves",
        // is found at the first try with length still 2, and dropping two words would run past the
        // end.
        step.DropName(found->first.find(' ') == std::string::npos ? 1 : 2);
        found->second(step);
        step.CheckDone();
    }
}

}  // namespace zintra
