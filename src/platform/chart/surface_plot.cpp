// A surface over a grid of rows and series, seen in space or, as a contour chart, from above.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/chart/plots.h"
#include "platform/chart/row_names.h"
#include "platform/chart/solid_box.h"

namespace zintra {
namespace {

// The most bands a surface is split into. SurfaceBands hands it to ValueScale as the most
// divisions, so round steps may well give fewer.
constexpr int kBands = 8;

// Heights at the corners of a fine grid; rows and columns are places in the data, maybe broken.
struct Relief {
    // Rows are all equally long, as ReliefOf fills each from the same list of columns. Columns()
    // counts on that when it looks at the first row only.
    std::vector<std::vector<double>> Heights;  // by row, then by column
    // How far one grid row lies from the next, measured in data rows. With a step of 0.25, grid
    // row 6 is data row 1.5.
    double RowStep = 1;
    double ColumnStep = 1;
    std::size_t Rows() const { return Heights.size(); }
    std::size_t Columns() const { return Heights.empty() ? 0 : Heights.front().size(); }
};

// Reads the values first, then smooths along each row and after that down each column. Steps
// shrink along with it, so places stay in units of the data however fine the grid is.
Relief ReliefOf(const Chart& chart) {
    Relief relief;
    bool whole = true;
    for (std::size_t row = 0; row < chart.Data.Values.size(); ++row) {
        std::vector<double>& heights = relief.Heights.emplace_back();
        for (std::size_t column = 0; column < chart.Data.Columns.size(); ++column) {
            heights.push_back(chart.Data.At(row, column));
            // A single value that isn't finite turns smoothing off for the whole surface, not just
            // near the hole.
            whole &= std::isfinite(heights.back());
        }
    }
    if (!whole) return relief;  // a surface with holes keeps its corners
    const int columns = std::clamp(chart.Surface.SmoothColumns, 0, 10);
    const int rows = std::clamp(chart.Surface.SmoothRows, 0, 10);
    // Widens the rows first. The loop below therefore runs over the fine columns, and
    // relief.Columns() already counts them.
    for (std::vector<double>& heights : relief.Heights) heights = Smoothed(heights, columns, 1);
    std::vector<std::vector<double>> smooth;
    for (std::size_t column = 0; column < relief.Columns(); ++column) {
        std::vector<double> heights;
        for (const auto& row : relief.Heights) heights.push_back(row[column]);
        heights = Smoothed(heights, rows, 1);
        // The first column creates the rows of the result; later columns find them there and fill
        // in their own place.
        smooth.resize(heights.size(), std::vector<double>(relief.Columns()));
        for (std::size_t row = 0; row < heights.size(); ++row) smooth[row][column] = heights[row];
    }
    // Without columns the loop never ran and there is nothing to take over, so the rows stay as
    // they were read.
    if (!smooth.empty()) relief.Heights = std::move(smooth);
    // Counts on Smoothed putting that many points between two neighbours. With one point between,
    // three data rows become grid rows 0 to 4 at the places 0, 0.5, 1, 1.5 and 2.
    relief.RowStep = 1.0 / (rows + 1);
    relief.ColumnStep = 1.0 / (columns + 1);
    return relief;
}

// Row and Column are places in the data and may be fractions, unlike the whole indices of the
// grid. Height is in the units of the values.
struct Corner {
    double Row;
    double Column;
    double Height;
};
using Patch = std::vector<Corner>;

// Goes along the straight line from a to b. The two heights must differ, which holds in Cut
// because it asks only for corners on different sides. Heights 2 and 6 cut at 3 give a share of
// 0.25. The result carries the given height itself, not a computed one, so DrawContourPlot can
// compare it exactly.
Corner Between(const Corner& a, const Corner& b, double height) {
    const double share = (height - a.Height) / (b.Height - a.Height);
    return {a.Row + (b.Row - a.Row) * share, a.Column + (b.Column - a.Column) * share, height};
}

// The part of a patch that lies above the height, or below it.
Patch Cut(const Patch& patch, double height, bool above) {
    Patch part;
    const auto inside = [&](const Corner& corner) {
        return above ? corner.Height >= height : corner.Height <= height;
    };
    // Walks around the outline, keeping the corners inside and adding one where a side crosses the
    // height. A triangle with heights 0, 4, 4 cut above 2 becomes 2, 4, 4, 2. A corner right on
    // the height is inside for both directions and may turn up more than once.
    for (std::size_t i = 0; i < patch.size(); ++i) {
        const Corner& corner = patch[i];
        const Corner& next = patch[(i + 1) % patch.size()];
        if (inside(corner)) part.push_back(corner);
        if (inside(corner) != inside(next)) part.push_back(Between(corner, next, height));
    }
    return part;
}

// A cell of the grid as two triangles, which are flat, or one patch when it is flat anyway.
std::vector<Patch> PatchesOf(const Relief& relief, std::size_t row, std::size_t column) {
    const auto corner = [&](std::size_t down, std::size_t across) {
        return Corner{static_cast<double>(row + down) * relief.RowStep,
                      static_cast<double>(column + across) * relief.ColumnStep,
                      relief.Heights[row + down][column + across]};
    };
    // The four corners go around the cell, so a and c lie across from each other, as do b and d. A
    // patch has to keep this order to be an outline.
    const Corner a = corner(0, 0);
    const Corner b = corner(0, 1);
    const Corner c = corner(1, 1);
    const Corner d = corner(1, 0);
    // The sum is not finite as soon as one corner isn't, so one missing value leaves out every
    // cell that touches it.
    if (!std::isfinite(a.Height + b.Height + c.Height + d.Height)) return {};
    // Four corners over such a cell lie in one plane when both diagonals have the same sum: 1, 2,
    // 4, 3 gives 1 + 4 - 2 - 3 = 0. Otherwise the cell is folded along the line from a to c.
    if (std::abs(a.Height + c.Height - b.Height - d.Height) < 1e-9) return {{a, b, c, d}};
    return {{a, b, c}, {a, c, d}};
}

// Cuts the patch by height and hands each piece to draw with its band. The first band is open
// downwards and the last one upwards, so heights beyond the bands get the colour at that end. The
// patch must have a corner; without bands nothing is drawn.
template <typename Draw>
void ForEachBand(const Patch& patch, const std::vector<SurfaceBand>& bands, Draw draw) {
    double lowest = patch[0].Height;
    double highest = lowest;
    for (const Corner& corner : patch) {
        lowest = std::min(lowest, corner.Height);
        highest = std::max(highest, corner.Height);
    }
    for (const SurfaceBand& band : bands) {
        const bool first = &band == &bands.front();
        const bool last = &band == &bands.back();
        // Heights equal to a limit count as touching, so a patch lying flat on the limit between
        // two bands is handed out for both, the higher one last.
        if ((highest < band.Lowest && !first) || (lowest > band.Highest && !last)) continue;
        Patch part = patch;
        // Each cut is made only where the patch really reaches past that limit. Heights from 10 to
        // 50 in a band from 20 to 40 need both cuts, heights from 25 to 50 only the second.
        if (lowest < band.Lowest && !first) part = Cut(part, band.Lowest, true);
        if (highest > band.Highest && !last) part = Cut(part, band.Highest, false);
        if (part.size() > 2) draw(part, band);
    }
}

// Paints from back to front, as nearer shapes have to cover farther ones. The order of calls in
// Draw and of cells in TowardsEye decides what is hidden.
class SurfacePlot {
  public:
    SurfacePlot(ChartCanvas& canvas, const ChartRect& room)
        : canvas_(canvas),
          chart_(canvas.Source),
          all_(PlottedSeriesOf(chart_)),
          box_(canvas, room, all_),
          relief_(ReliefOf(chart_)),
          bands_(SurfaceBands(chart_)) {}

    void Draw() {
        if (chart_.Surface.StandsOn != ChartSurface::Base::None || chart_.View.Floor)
            box_.DrawWalls();
        const InsideBox eye = box_.Eye();
        const std::vector<std::size_t> rows = TowardsEye(relief_.Rows(), eye.Along);
        // Rows run along the box and columns into its depth, which is why they are ordered by
        // different parts of the eye's place. A whole strip of one column is finished before the
        // next nearer one begins.
        for (const std::size_t column : TowardsEye(relief_.Columns(), eye.Deep)) {
            for (const std::size_t row : rows) DrawCell(row, column);
        }
        // The skirts stand on the outer sides that face the eye, in front of the cells, so they
        // come after them.
        if (chart_.Surface.StandsOn == ChartSurface::Base::Pedestal) DrawSkirts(eye);
        box_.DrawAxisLabels();
    }

  private:
    // Cells between so many corners, the farthest from the eye first.
    static std::vector<std::size_t> TowardsEye(std::size_t corners, double eye) {
        // One corner fewer than corners makes the cells. None at all is caught here because the
        // unsigned subtraction would wrap around; with a single corner the list is empty and the
        // division by zero below is never reached.
        std::vector<std::size_t> cells(corners > 0 ? corners - 1 : 0);
        std::iota(cells.begin(), cells.end(), 0);
        // Distance from the middle of the cell to the eye, as a share of the axis. With 5 corners
        // the middles are 0.125, 0.375, 0.625 and 0.875; an eye at 0.3 gives the order 3, 2, 0, 1,
        // so both sides close in on the eye.
        const auto away = [&](std::size_t cell) {
            return std::abs((static_cast<double>(cell) + 0.5) / static_cast<double>(corners - 1) -
                            eye);
        };
        std::stable_sort(cells.begin(), cells.end(),
                         [&](std::size_t a, std::size_t b) { return away(a) > away(b); });
        return cells;
    }

    SpaceSpot At(const Corner& corner) const {
        // The last column stands at share 1, so the divisor is one less than the lanes, but at
        // least 1 for a single lane.
        const double columns = std::max(box_.Lanes() - 1, 1);
        return box_.At(
            {box_.RowShare(corner.Row), box_.ValueShare(corner.Height), corner.Column / columns});
    }

    void DrawCell(std::size_t row, std::size_t column) {
        const std::vector<Patch> patches = PatchesOf(relief_, row, column);
        if (patches.empty()) return;
        const ChartSurface& look = chart_.Surface;
        if (look.Drawn == ChartSurface::Look::Wires) {
            // The filling hides the wires of cells farther away. The wires of this cell follow
            // after it, or it would cover them too.
            for (const Patch& patch : patches) {
                DrawPatch(patch, Blended(look.Color, 0xFFFFFF, 0.92));
            }
            DrawWires(row, column);
            return;
        }
        // Worked out once for the cell, so that its triangles and the pieces cut from them are
        // equally bright.
        const double light = LightOn(row, column);
        for (const Patch& patch : patches) {
            if (look.Drawn == ChartSurface::Look::Solid) {
                DrawPatch(patch, Shaded(look.Color, light));
                continue;
            }
            ForEachBand(patch, bands_, [&](const Patch& part, const SurfaceBand& band) {
                DrawPatch(part, Shaded(band.Color, light));
            });
        }
    }

    void DrawPatch(const Patch& patch, ChartColor color) {
        std::vector<ChartSpot> outline;
        for (const Corner& corner : patch) outline.push_back(box_.Camera().Project(At(corner)));
        ChartShape& shape = canvas_.Shape(ChartPart::Value, std::move(outline));
        shape.Fill = ChartFill::Solid(color);
        shape.Joined = true;
    }

    // Turns grid indices into places in the data the way PatchesOf does, so wires and skirts meet
    // the patches at the same corners.
    Corner CornerAt(std::size_t row, std::size_t column) const {
        return {static_cast<double>(row) * relief_.RowStep,
                static_cast<double>(column) * relief_.ColumnStep, relief_.Heights[row][column]};
    }

    // The same for the whole cell, by its diagonals, or its two halves would show.
    double LightOn(std::size_t row, std::size_t column) const {
        const auto diagonal = [&](const Corner& from, const Corner& to) {
            const SpaceSpot a = At(from);
            const SpaceSpot b = At(to);
            return SpaceSpot{b.X - a.X, b.Y - a.Y, b.Z - a.Z};
        };
        // The cross product of both diagonals stands upright on the cell even if it is folded.
        // They are taken in the box, after At, so the light follows the slope as drawn and not the
        // units of the data.
        const SpaceSpot u = diagonal(CornerAt(row, column), CornerAt(row + 1, column + 1));
        const SpaceSpot v = diagonal(CornerAt(row + 1, column), CornerAt(row, column + 1));
        SpaceSpot normal{u.Y * v.Z - u.Z * v.Y, u.Z * v.X - u.X * v.Z, u.X * v.Y - u.Y * v.X};
        // The product may point either way; turned upwards, all cells are lit from the same side.
        if (normal.Y < 0) normal = {-normal.X, -normal.Y, -normal.Z};
        return box_.Camera().LightOn(normal);
    }

    void DrawWires(std::size_t row, std::size_t column) {
        const auto spot = [&](std::size_t down, std::size_t across) {
            return box_.Camera().Project(At(CornerAt(row + down, column + across)));
        };
        // One outline around the four corners, so the fold between two triangles gets no wire.
        canvas_.Shape(ChartPart::Value, {spot(0, 0), spot(0, 1), spot(1, 1), spot(1, 0)}).Edge = {
            .Width = 0.6, .Color = chart_.Surface.Color};
    }

    // The sides of the block under the surface that face the viewer.
    void DrawSkirts(const InsideBox& eye) {
        const std::size_t rows = relief_.Rows();
        const std::size_t columns = relief_.Columns();
        if (rows < 2 || columns < 2) return;
        const bool frontIsFirst = eye.Deep < 0.5;
        const bool sideIsFirst = eye.Along < 0.5;
        const std::size_t column = frontIsFirst ? 0 : columns - 1;
        const std::size_t row = sideIsFirst ? 0 : rows - 1;
        // A side shows only if the eye is beyond it. At Along 1.4 the last row is seen; at 0.3 the
        // eye is between both sides and sees neither. The same goes for the front and back below.
        if (sideIsFirst ? eye.Along < 0 : eye.Along > 1) {
            for (std::size_t i = 0; i + 1 < columns; ++i) DrawSkirt({row, i}, {row, i + 1}, 0.62);
        }
        if (frontIsFirst ? eye.Deep < 0 : eye.Deep > 1) {
            for (std::size_t i = 0; i + 1 < rows; ++i) DrawSkirt({i, column}, {i + 1, column}, 0.8);
        }
    }

    // Indices into the fine grid, not places in the data as in Corner.
    struct GridPlace {
        std::size_t Row;
        std::size_t Column;
    };
    void DrawSkirt(GridPlace from, GridPlace to, double light) {
        const Corner a = CornerAt(from.Row, from.Column);
        const Corner b = CornerAt(to.Row, to.Column);
        // A missing height at either end leaves a gap in the skirt.
        if (!std::isfinite(a.Height + b.Height)) return;
        const double ground = box_.Scale().Lowest();
        const auto skirt = [&](const Patch& patch, ChartColor color) {
            DrawPatch(patch, Shaded(color, light));
        };
        // Along the ground and back along the surface. With a and b exchanged the outline would
        // cross itself.
        const Patch whole{{a.Row, a.Column, ground}, {b.Row, b.Column, ground}, b, a};
        // Cutting the upright wall at the same heights lets the bands of the surface run on down
        // its side. Wires and solid surfaces both take the plain colour.
        if (chart_.Surface.Drawn == ChartSurface::Look::Bands) {
            ForEachBand(whole, bands_, [&](const Patch& part, const SurfaceBand& band) {
                skirt(part, band.Color);
            });
        } else {
            skirt(whole, chart_.Surface.Color);
        }
    }

    ChartCanvas& canvas_;
    const Chart& chart_;
    // Members are built in the order they stand here: this list needs chart_, and box_ needs this
    // list.
    const std::vector<PlottedSeries> all_;
    SolidBox box_;
    const Relief relief_;
    const std::vector<SurfaceBand> bands_;
};

}  // namespace

// Each pair of neighbouring ticks becomes a band. Values from 12 to 87 on a free, evenly divided
// axis give a step of 10 and ticks from 10 to 90, hence 8 bands.
std::vector<SurfaceBand> SurfaceBands(const Chart& chart) {
    ValueLimits limits;
    for (const auto& row : chart.Data.Values) {
        for (const double value : row) limits.Include(value);
    }
    const ValueScale scale(chart.Axes[Chart::Y], {.Lowest = limits.Lowest,
                                                  .Highest = limits.Highest,
                                                  .FromZero = false,
                                                  .MostDivisions = kBands});
    const std::vector<double>& ticks = scale.Ticks();
    const std::array<ChartColor, 2> colors =
        chart.Surface.BandColors.value_or(std::array<ChartColor, 2>{0xCFE8F3, 0x173A69});
    std::vector<SurfaceBand> bands;
    for (std::size_t i = 0; i + 1 < ticks.size(); ++i) {
        // Runs from 0 for the first band to 1 for the last. Two ticks make a single band, which
        // takes the first colour instead of dividing by zero.
        const double share =
            ticks.size() > 2 ? static_cast<double>(i) / static_cast<double>(ticks.size() - 2) : 0;
        bands.push_back({ticks[i], ticks[i + 1], Blended(colors[0], colors[1], share)});
    }
    return bands;
}

void DrawSurfacePlot(ChartCanvas& canvas, const ChartRect& room) {
    SurfacePlot(canvas, DrawGroundOfAll(canvas, room)).Draw();
}

void DrawContourPlot(ChartCanvas& canvas, const ChartRect& room) {
    const Chart& chart = canvas.Source;
    const ChartAxis& x = chart.Axes[Chart::X];
    const ChartAxis& z = chart.Axes[Chart::Z];
    const double line = ChartCanvas::LineHeight(x.Font);
    const double left = z.Visible ? canvas.WidestOf(z.Font, chart.Data.Columns) + 5 : 0;
    ChartRect plot{room.X + left, room.Y, room.Width - left,
                   room.Height - (x.Visible ? line + 5 : 0)};
    const Relief relief = ReliefOf(chart);
    const std::vector<SurfaceBand> bands = SurfaceBands(chart);
    // Counts the steps between data rows, not grid rows, because corners carry places in the data.
    // At least 1, so a single row doesn't divide by zero.
    const double rows = std::max<double>(static_cast<double>(chart.Data.Values.size()) - 1, 1);
    const double columns = std::max<double>(static_cast<double>(chart.Data.Columns.size()) - 1, 1);
    const auto place = [&](const Corner& corner) {
        // Rows run to the right and columns upwards from the bottom. With 5 rows and a width of
        // 400, row 1.5 lies 150 from the left.
        return ChartSpot{plot.X + corner.Row / rows * plot.Width,
                         plot.Bottom() - corner.Column / columns * plot.Height};
    };
    DrawPlotGround(canvas, plot);
    for (std::size_t row = 0; row + 1 < relief.Rows(); ++row) {
        for (std::size_t column = 0; column + 1 < relief.Columns(); ++column) {
            for (const Patch& patch : PatchesOf(relief, row, column)) {
                ForEachBand(patch, bands, [&](const Patch& part, const SurfaceBand& band) {
                    std::vector<ChartSpot> outline;
                    for (const Corner& corner : part) outline.push_back(place(corner));
                    if (!chart.Surface.ContourLines) {
                        ChartShape& shape = canvas.Shape(ChartPart::Value, std::move(outline));
                        shape.Fill = ChartFill::Solid(band.Color);
                        shape.Joined = true;
                        return;
                    }
                    // Contour lines are the edges that Cut left at the lower limit of the band.
                    // Taking only the lower limit keeps the band below from drawing the same line
                    // again.
                    const bool isFlat = std::ranges::all_of(
                        part, [&](const Corner& corner) { return corner.Height == band.Lowest; });
                    if (isFlat) return;  // the line runs around it
                    for (std::size_t i = 0; i < part.size(); ++i) {
                        const std::size_t next = (i + 1) % part.size();
                        // A triangle with heights 10, 30, 30 in a band from 20 becomes 20, 30, 30,
                        // 20, and only the side from its last corner to its first is drawn. The
                        // exact comparison works because Between passes the limit on unchanged.
                        if (part[i].Height != band.Lowest || part[next].Height != band.Lowest)
                            continue;
                        canvas.Line(ChartPart::Value, {outline[i], outline[next]},
                                    {.Width = 1.5, .Color = band.Color, .Round = true});
                    }
                });
            }
        }
    }
    // The frame comes after the surface, whose patches reach up to the edge and would cover its
    // inner half.
    canvas
        .Shape(ChartPart::Axis, {{plot.X, plot.Y},
                                 {plot.Right(), plot.Y},
                                 {plot.Right(), plot.Bottom()},
                                 {plot.X, plot.Bottom()}})
        .Edge = x.Line;
    if (x.Visible) {
        // Leaves out names when the widest one, with a gap of 8, needs more than the distance
        // between two rows.
        const int step = NameStep(canvas.WidestOf(x.Font, chart.Data.Rows) + 8, plot.Width / rows);
        for (std::size_t row = 0; row < chart.Data.Rows.size();
             row += static_cast<std::size_t>(step)) {
            canvas.Text(ChartPart::Axis, chart.Data.Rows[row], x.Font,
                        {place({static_cast<double>(row), 0, 0}).X, plot.Bottom() + 5 + line / 2});
        }
    }
    const int step = NameStep(line, plot.Height / columns);
    for (std::size_t i = 0; i < chart.Data.Columns.size() && z.Visible;
         i += static_cast<std::size_t>(step)) {
        canvas.Text(ChartPart::Axis, chart.Data.Columns[i], z.Font,
                    {plot.X - 5, place({0, static_cast<double>(i), 0}).Y},
                    ChartLabel::Side::ToSpot);
    }
}

}  // namespace zintra
