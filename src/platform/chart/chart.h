// A chart as a plain record: its data and how it is to look. It computes nothing and draws
// nothing; chart_drawing.h turns it into shapes, platform/ui/chart_painter.h puts these on a screen
// or on paper. Sizes are in points, angles in degrees, texts in Windows-1252.
//
// A new record is a chart that can be drawn. Whoever makes one fills in the data, calls
// `FitSeriesToData` once, and then changes what should look otherwise.
#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace zintra {

using ChartColor = std::uint32_t;  // 0xRRGGBB

// Stands for a value that is missing: the chart leaves a gap there.
inline constexpr double ChartGap = std::numeric_limits<double>::quiet_NaN();

// The numbers are those of data/graphs/drawings.tsv and of the charts' settings.
enum class ChartType {
    Bar3D,
    Bar2D,
    Line3D,
    Line2D,
    Area3D,
    Area2D,
    Step3D,
    Step2D,
    Combination3D,
    Combination2D,
    HorizontalBar3D,
    HorizontalBar2D,
    ClusteredBar3D,
    Pie3D,
    Pie2D,
    Doughnut,
    XY,
    Polar,
    Radar,
    Bubble,
    HighLow,
    Gantt2D,
    Gantt3D,
    Surface,
    Contour
};

// How a single series is drawn in a chart of several kinds.
enum class SeriesType {
    AsChart = -1,
    Bar3D = 0,
    Bar2D = 1,
    Line3D = 5,
    Line2D = 6,
    Area3D = 7,
    Area2D = 8,
    Step3D = 9,
    Step2D = 10,
    RadarLine = 13,
    RadarArea = 14,
    HighLow = 16,
    HighLowClose = 17,
    HighLowCloseRight = 18,
    OpenHighLowClose = 19,
    OpenHighLowCloseBars = 20
};

// Where a title, a legend or a footnote stands.
enum class ChartPlace { TopLeft, Top, TopRight, Left, Right, BottomLeft, Bottom, BottomRight };

// How a picture fills its area.
enum class PictureDisplay {
    OriginalSize,
    InProportion,
    Stretched,
    Tiled,
    CentredInProportion,
    Row,
    Column
};

enum class GradientKind { Downwards, ToTheRight, Rectangles, Ovals };

struct ChartFont {
    std::string Name = "Arial";
    double Size = 10;
    bool Bold = false;
    bool Italic = false;
    bool Underline = false;
    bool Strikeout = false;
    ChartColor Color = 0x2B3138;
    bool operator==(const ChartFont&) const = default;
};

struct ChartPen {
    int Style = 1;  // a line of looks.tsv; 0 is none
    double Width = 0.75;
    ChartColor Color = 0x8A939C;
    bool Round = false;  // joins and ends
    bool operator==(const ChartPen&) const = default;
};
inline constexpr ChartPen NoChartPen{.Style = 0};

struct ChartFill {
    enum class Kind : std::uint8_t { None, Solid, Pattern, Hatch, Gradient, Picture };
    Kind Is = Kind::None;
    int Number = 0;                // of the pattern or hatch in looks.tsv
    ChartColor First = 0xFFFFFF;   // the only colour, the dots of a pattern, a gradient's start
    ChartColor Second = 0xFFFFFF;  // what is between the dots, a gradient's end
    GradientKind Gradient = GradientKind::Downwards;
    std::string Picture{};  // a file, relative to the program folder or absolute
    PictureDisplay Display = PictureDisplay::Stretched;

    static ChartFill Solid(ChartColor color) { return {.Is = Kind::Solid, .First = color}; }
    bool operator==(const ChartFill&) const = default;
};

// The ground of the whole graph, the plot, the title or the legend.
struct ChartArea {
    ChartFill Fill{};
    int Frame = 0;  // a frame of looks.tsv; 0 is none
    ChartColor FrameColor = 0x8A939C;
    double Shadow = 0;  // size of the black shadow
};

struct ChartText {
    std::string Text{};
    bool Visible = true;
    bool Blank = false;  // the box is there, its text isn't
    ChartFont Font{};
    ChartPlace Place = ChartPlace::Top;
    ChartArea Area{};
    bool AsStrip = false;  // a band along the top of the plot, as wide as the plot
};

struct ChartLegend {
    bool Visible = true;
    ChartFont Font;
    ChartPlace Place = ChartPlace::Bottom;
    ChartArea Area;
};

// A second label below the names of some rows: the year of four quarters.
struct ChartGroup {
    std::string Name;
    std::size_t Rows = 1;
};

// Rows are what stands along the first axis (years, slices of time), columns the series. Some
// types take several columns for each series, see `ColumnsOfSeries`.
struct ChartData {
    std::vector<std::string> Columns;
    std::vector<std::string> Rows;
    std::vector<std::vector<double>> Values;  // a list of columns for each row; ChartGap for none
    std::vector<ChartGroup> Groups;           // together they hold all rows, or there are none

    double At(std::size_t row, std::size_t column) const {
        return row < Values.size() && column < Values[row].size() ? Values[row][column] : ChartGap;
    }
};

struct ChartRange {
    double Lowest = 0;
    double Highest = 1;
    int Divisions = 0;  // 0 leaves them to the chart
};

struct ChartAxis {
    enum class Scale : std::uint8_t { Linear, Logarithmic, Percent };

    std::string Title;
    bool Visible = true;  // its labels and its title
    ChartFont Font;
    bool Standing = false;  // labels run upwards
    ChartPen Line;
    std::optional<ChartPen> Grid;  // without one the chart has the lines that it needs
    ChartPen FineGrid = NoChartPen;
    Scale Kind = Scale::Linear;
    std::optional<ChartRange> Range;
    std::string DateFormat;  // "m/d", "mmm"; dates count from 31 December 1899
    bool Weekends = true;    // a date axis leaves them out otherwise
};

enum class LabelPlace { None, Above, Below, Centre, Base, Outside };

// What one point has of its own.
struct ChartPoint {
    std::optional<ChartColor> Color;
    std::string Caption;
    LabelPlace CaptionPlace = LabelPlace::Above;
};

struct ChartSeries {
    ChartColor Color = 0x1F4E8C;
    std::optional<ChartFill> Fill;  // in place of the colour
    std::optional<ChartPen> Edge;   // outline of filled shapes; without one it is thin and darker
    int LineStyle = 1;
    double LineWidth = 2;
    bool RoundLine = false;
    bool ShowLine = true;

    SeriesType Type = SeriesType::AsChart;
    bool OnSecondAxis = false;
    int SmoothPoints = 0;  // between two values
    int SmoothKind = 0;    // 0 straight, 1 through all values, 2 more even

    bool ShowMarks = false;
    int Mark = PaletteMark;  // a mark of looks.tsv
    int OwnMark = 9;         // the one that the palette gives this series
    std::optional<ChartPen> MarkPen;
    static constexpr int PaletteMark = 15;

    LabelPlace Labels = LabelPlace::None;
    ChartFont LabelFont;
    std::optional<ChartColor> LabelBox;
    std::string LabelDateFormat;         // for the dates of a Gantt chart
    std::vector<std::string> Texts;      // by row: what a label says in place of the value
    std::optional<ChartFont> NameAtEnd;  // the name of the series beside its last value

    std::optional<ChartPen> Guides;      // lines from the values down to the axis
    std::optional<ChartPen> Statistics;  // lowest, highest, mean, deviation and trend

    int BarSides = 4;            // of a 3D bar; below 3 it is a box
    double BarTop = 1;           // size of its top against the base
    double Pull = 0;             // how far a slice is moved out, as a share of the radius
    ChartColor Gain = 0x4E9E8F;  // bars between opening and close
    ChartColor Loss = 0x9E2C45;
    std::map<int, ChartPoint> Points;  // by row, from 0
};

// How a 3D chart is seen. Width and depth are multiples of the height, 0 leaves them to the chart.
struct SolidView {
    double Width = 0;
    double Depth = 0;
    double Rotation = 75;  // 90 is from the front
    double Elevation = 15;
    bool Oblique = false;  // the front isn't distorted, the depth runs sideways and up
    std::array<double, 3> Eye{0.5, 0.5,
                              2};  // the nearer it is (third), the more the far end shrinks
    bool Shades = true;            // sides that are turned away from the light are darker
    std::optional<std::array<double, 3>> Light;  // one light from this direction shades the solids
    double Ambient = 0.5;                        // share of the light that falls on every side
    bool Edges = true;
    double Wall = 0;  // thickness
    bool WallEdges = true;
    bool Floor = true;
    ChartColor FloorColor = 0xE3E8EC;
};

// Pies and rings. Shares are of the radius.
struct ChartPie {
    double Height = 0.2;
    double Top = 1;  // radius of the top
    int Sides = 60;  // of a ring
    double Hole = 0.5;
    bool Weighted = false;  // the area of each pie follows its total
    bool Sorted = false;    // largest slice first
};

struct ChartSurface {
    enum class Look : std::uint8_t { Bands, Solid, Wires };
    enum class Base : std::uint8_t { Pedestal, Plain, None };
    int SmoothColumns = 0;
    int SmoothRows = 0;
    Look Drawn = Look::Bands;
    ChartColor Color = 0x4E9E8F;
    Base StandsOn = Base::None;
    bool ContourLines = false;
    std::optional<std::array<ChartColor, 2>> BandColors;  // of the lowest and the highest band
};

struct Chart {
    enum AxisName { X, Y, Y2, Z };  // names, values, values at the right, depth

    ChartType Type = ChartType::Bar2D;
    ChartData Data;
    std::vector<ChartSeries> Series;  // one for each column at least

    ChartText Title{.Font = {.Size = 16, .Bold = true, .Color = 0x1B2A41}};
    ChartText Footnote{.Font = {.Size = 8, .Color = 0x4D5660}, .Place = ChartPlace::BottomLeft};
    ChartLegend Legend;
    ChartArea Graph{.Fill = ChartFill::Solid(0xFFFFFF)};
    ChartArea Plot;

    std::array<ChartAxis, 4> Axes;
    std::optional<ChartFont> GroupFont;  // of the labels below the names
    bool BlackAndWhite = false;          // formats leave its series without colours
    ChartFont LabelFont;                 // of texts at the values that have none of their own
    bool SharedScale = true;             // an XY or bubble chart measures both axes alike

    SolidView View;
    ChartPie Pie;
    ChartSurface Surface;
    double StartAngle = 270;  // 0 at three o'clock, clockwise
    bool TurnLeft = false;    // a polar scale runs counter-clockwise
    double BubbleSize = 0.2;  // the largest one, as a share of the shorter axis
    double GapAlong = 0.6;    // room between bars as a multiple of their width
    double GapAcross = 0.6;   // the same between rows of 3D bars
    int StackFrom = 0;  // series from this one on, counted from 1, stand on each other; 0 none

    Chart();
};

// Colours and marks of the first series; those behind begin again.
struct ChartPaletteEntry {
    ChartColor Color = 0;
    int Pattern = 7;
    int Mark = 9;
};
using ChartPalette = std::vector<ChartPaletteEntry>;

// Gives every column of the data a series in its colour of the palette.
void FitSeriesToData(Chart& chart, const ChartPalette& palette);
// For printers without colours: black patterns on white, black lines with marks.
void DrawInBlackAndWhite(Chart& chart, const ChartPalette& palette);

bool IsSolid(ChartType type);  // drawn in three dimensions
bool IsPie(ChartType type);    // slices: pies and rings

// Where a series stands among the columns of the data.
struct SeriesColumns {
    std::size_t First;
    std::size_t Count;
};
std::vector<SeriesColumns> ColumnsOfSeries(const Chart& chart);
SeriesType DrawingOf(const Chart& chart, std::size_t series);
// What the legend calls it. Prices of a day are named together: "High, Low".
std::string NameOfSeries(const Chart& chart, const SeriesColumns& columns);

}  // namespace zintra
