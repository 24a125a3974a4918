/*
 * Describes the chart forms as data: keys in the settings file, captions, ranges and choices.
 * Small makers fill a ChartField for one kind of setting, and Under and SeenIn return a copy with
 * a heading or a preview format added. Fields that several forms share are constants, which
 * ChartForms copies into one table on its first call; that call must come after the static
 * initialisation here. TabsOf puts a form's own fields before four tabs that are built with the
 * same makers. The order of tabs and fields counts, because the window numbers them by place.
 */
#include "graphs/ui/chart_forms.h"

namespace zintra {
namespace {

using Kind = ChartField::Kind;

// The place in a list decides what is stored: the first text stands for the field's Lowest, the
// next for one more. The number within a text is only for the reader, so entries have to stay in
// order and without gaps.
const std::vector<std::string> kFrames{"0 - No Frame", "1 - Single Line", "2 - Double Line",
                                       "3 - Thick Inner/Thin Outer", "4 - Thin Inner/Thick Outer"};
const std::vector<std::string> kShadows{"0 - No Shadow", "1 - Shadow"};
const std::vector<std::string> kDisplays{"0 - Original Size",      "1 - Scale Proportionately",
                                         "2 - Scale to Fill",      "3 - Duplicate to Fill",
                                         "4 - Center/Scale Prop.", "5 - Tile Horizontally",
                                         "6 - Tile Vertically"};
const std::vector<std::string> kPlaces{"0 - Top Left", "1 - Top",         "2 - Top Right",
                                       "3 - Left",     "4 - Right",       "5 - Bottom Left",
                                       "6 - Bottom",   "7 - Bottom Right"};
const std::vector<std::string> kDirections{"0 - Clockwise", "1 - Counter Clockwise"};
// These count from 1, so their field is made with a lowest of 1: a stored 3 is the entry at place
// 2, Dotted.
const std::vector<std::string> kLineStyles{"1 - Solid",   "2 - Dashed",     "3 - Dotted",
                                           "4 - DashDot", "5 - DashDotDot", "6 - Ditted",
                                           "7 - DashDit", "8 - DashDitDit"};

ChartField Switch(const char* key, const char* caption) {
    return {Kind::Switch, {key}, caption};
}
ChartField Whole(const char* key, const char* caption, double lowest, double highest) {
    return {Kind::Number, {key}, caption, lowest, highest};
}
ChartField Share(const char* key, const char* caption, double lowest = 0) {
    return {Kind::Number, {key}, caption, lowest, 1, 2};
}
// Here the lowest value isn't a limit but the number of the first choice; highest and decimals
// stay 0.
ChartField List(const std::string& key, const char* caption,
                const std::vector<std::string>& choices, double lowest = 0) {
    return {Kind::List, {key}, caption, lowest, 0, 0, choices};
}
ChartField Font(const std::string& key, const std::string& prefix, const std::string& caption) {
    // The order of the keys is the order of the values in the editor's text, so it can't change
    // alone. Key and prefix are given apart because they don't always match: the footnote has Font
    // beside FNFontSize.
    return {Kind::Font,
            {key, prefix + "FontSize", prefix + "FontColor", prefix + "FontBold",
             prefix + "FontItalic", prefix + "FontUnderline", prefix + "FontStrikethru"},
            caption};
}
// The field comes by value, so a shared constant isn't changed: kStart gets a heading in the polar
// form and has none in the pie form.
ChartField Under(const std::string& heading, ChartField field) {
    field.Heading = heading;
    return field;
}

// Kind and number are looked up among the preview formats while the field is at hand; other fields
// pass an empty kind and 0.
ChartField SeenIn(const char* kind, int number, ChartField field) {
    field.SeenIn = kind;
    field.SeenInNumber = number;
    return field;
}

const ChartField kLegend = Switch("Legend", "Show Legend");
const ChartField kInColor = Switch("DisplayColor", "Display in Color");
// kShading and kWidth both carry this heading. No form holds both, so it appears once, above
// whichever of them is there.
const ChartField kShading = Under("3D Effects", Switch("3DShading", "Show 3D Shading"));
const ChartField kLabelFont = Font("LFont", "L", "Label Color and Font");
const ChartField kElevation = Whole("Elevation", "Elevation", 0, 90);
// The polar form uses the same key for a direction. The two don't meet, because each form has its
// own section.
const ChartField kRotation = Whole("Rotation", "Rotation", 0, 360);
const ChartField kWidth = Under("3D Effects", Whole("WHRatio", "Width to Height Ratio", 0, 100));
const ChartField kDepth = Whole("DHRatio", "Depth to Height Ratio", 0, 100);
const ChartField kSmooth = Whole("Smooth", "Smoothing Factor", 0, 100);
const ChartField kSliceLabels = Switch("Labels", "Show Slice Labels");
const ChartField kStart = Whole("StartAngle", "Starting Angle", -360, 360);
const ChartField kTopRadius = Share("TopRadius", "Top Radius");
const ChartField kThickness = Share("Thickness", "Thickness Ratio");
const ChartField kPictureDisplay = List("PictureDisplay", "Picture Display", kDisplays);

// The areas of a chart have the same settings under different letters.
std::vector<ChartField> AreaFields(const std::string& prefix, const std::string& name,
                                   const std::string& ground) {
    // The window finds an area's fill by cutting a key before Frame or Picture and adding
    // ColorStyle: GrFrameStyle and GrPictureDisplay both lead to GrColorStyle. A new frame or
    // picture key must keep that pattern to follow the fill.
    return {
        Under(name + " Frame Color and Style",
              {Kind::Color, {prefix + "FrameColor"}, "Frame Color:"}),
        List(prefix + "FrameStyle", "Frame Style:", kFrames),
        List(prefix + "FrameShadow", "Frame Shadow:", kShadows),
        {Kind::Number, {prefix + "FrameOffset"}, "Shadow Offset:", 0, 10, 1},
        Under(name + ground,
              {Kind::Fill, {prefix + "ColorStyle", prefix + "ColorChanges"}, "Color Style:"}),
        {Kind::Picture, {prefix + "Picture"}, "Picture:"},
        List(prefix + "PictureDisplay", "Picture Display:", kDisplays),
        {Kind::Color, {prefix + "BackColorFrom"}, "Color From:"},
        {Kind::Color, {prefix + "BackColorTo"}, "Color To:"},
    };
}

void Append(std::vector<ChartField>& fields, std::vector<ChartField> more) {
    for (ChartField& field : more) fields.push_back(std::move(field));
}

}  // namespace

const std::vector<ChartForm>& ChartForms() {
    // Built once and kept until the program ends, so a window can hold a reference to its form.
    // Each Number equals the form's place in the list, 0 to 11. Section is the key into the
    // settings file and differs from the name in two forms: Combo Charts is shown as Combination
    // Charts, Multi Charts as Multi-Dimensional Charts.
    static const std::vector<ChartForm> forms{
        {0,
         "Pie Charts",
         "Pie Charts",
         "kind-pie",
         "Pie Chart Configuration",
         {kInColor, kLegend, kSliceLabels, kLabelFont, kShading, kStart, kElevation, kTopRadius,
          kThickness}},
        {1,
         "Bar Charts",
         "Bar Charts",
         "kind-bars",
         "Bar Chart Configuration",
         {kInColor, kLegend, kLabelFont,
          Under("3D Bar Shapes", Whole("Sides", "Bar Sides:", 0, 100)),
          Share("TopRatio", "Top Ratio:"), kShading, kElevation, kRotation,
          Under("Bars with Pictures", SeenIn("HBar", 3,
                                             {Kind::Picture,
                                              {"Picture0", "Picture1", "Picture2", "Picture3"},
                                              "Picture #"})),
          SeenIn("HBar", 3, kPictureDisplay)}},
        {2,
         "Line Charts",
         "Line Charts",
         "kind-lines",
         "Line Chart Configuration",
         {kInColor, kLegend, SeenIn("Line", 0, Switch("Markers", "Show Markers")), kLabelFont,
          kShading, kElevation, kRotation}},
        {3,
         "Area Charts",
         "Area Charts",
         "kind-areas",
         "Area Chart Configuration",
         {kLegend, kLabelFont, kSmooth, kWidth, kDepth, kElevation, kRotation}},
        {4,
         "Bubble Charts",
         "Bubble Charts",
         "kind-bubbles",
         "Bubble Chart Configuration",
         {kLegend, kLabelFont,
          Under("Max Bubble to Axis Ratio", Share("Ratio", "Bubble Ratio Chart", 0.01))}},
        {5,
         "Combo Charts",
         "Combination Charts",
         "kind-mixed",
         "Combination Chart Configuration",
         {kLegend, kLabelFont, kSmooth, kWidth, kDepth}},
        {6,
         "Gantt Charts",
         "Gantt Charts",
         "kind-plan",
         "Gantt Chart Configuration",
         {kLegend, kLabelFont, kWidth, kDepth, kElevation, kRotation,
          Under("Bars with Pictures", SeenIn("Gantt", 3, {Kind::Picture, {"Picture"}, "Picture"})),
          SeenIn("Gantt", 3, kPictureDisplay)}},
        {7,
         "Multi Charts",
         "Multi-Dimensional Charts",
         "kind-groups",
         "Multi-Dimensional Chart Configuration",
         {kLegend, kLabelFont, kWidth, kDepth},
         "Multi-Dimensional Charts"},
        {8,
         "Doughnut Charts",
         "Doughnut Charts",
         "kind-ring",
         "Doughnut Chart Configuration",
         {kInColor, kLegend, kSliceLabels, kLabelFont, Whole("Sides", "Number of Sides", 1, 360),
          Share("InteriorRatio", "Interior Ratio", 0.1), kShading, kStart, kElevation, kTopRadius,
          kThickness}},
        {9,
         "Step Charts",
         "Step Charts",
         "kind-steps",
         "Step Chart Configuration",
         {kLegend, kLabelFont, kWidth, kDepth}},
        {10,
         "Surface Charts",
         "Surface Charts",
         "kind-surface",
         "Surface Chart Configuration",
         {kLegend, Whole("SmoothCol", "Smoothing Column", 0, 100),
          Whole("SmoothRow", "Smoothing Row", 0, 100), kWidth, kDepth, kElevation, kRotation}},
        {11,
         "Polar Charts",
         "Polar Charts",
         "kind-polar",
         "Polar Chart Configuration",
         {kLegend, Under("Polar Style", kStart), List("Rotation", "Rotation", kDirections),
          List("LineStyle", "Line Style", kLineStyles, 1),
          Whole("LineThickness", "Line Thickness", 0, 100)}},
    };
    return forms;
}

// All five tabs read and write in the form's own section; the caption of a tab like Title is no
// section. Their order also fixes the numbers of fields and help pages: Legend is tab 2, so its
// fields begin at 200 and its help is page 3.
std::vector<ChartTab> TabsOf(const ChartForm& form) {
    std::vector<ChartTab> tabs{
        {form.Section, form.Fields},
        {"Title", {Font("TFont", "T", "Title Color and Font")}},
        {"Legend",
         {Font("LgFont", "Lg", "Legend Color and Font"),
          List("LgPosition", "Legend Position:", kPlaces)}},
        {"Graph Background", AreaFields("Gr", "Graph", " Color Style, Picture and Fill Color")},
        {"Chart Background", AreaFields("Ch", "Chart", " Color Style, Picture and Fill Color")},
    };
    // The places 1 and 2 are those of Title and Legend in the list above and have to follow if a
    // tab is put before them. The title ends up with 13 fields: its font, nine for the area and
    // three for the footnote.
    Append(tabs[1].Fields, AreaFields("T", "Title", " Color Style, Picture and Background Color"));
    Append(tabs[1].Fields, {Under("Footnote", List("FootnotePosition", "Position:", kPlaces)),
                            Font("Font", "FN", "Color and Font"),
                            {Kind::Text, {"FNText"}, "Text:"}});
    Append(tabs[2].Fields, AreaFields("Lg", "Legend", " Color Style, Picture and Fill Color"));
    return tabs;
}

}  // namespace zintra
