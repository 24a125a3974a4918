/*
 * Draws a row of framed segments that share the width of the panel, and shows their tool tips. The
 * setters copy a segment, change the copy and hand it to Set, which stores it and repaints the
 * panel. Place works out a segment's rectangle from the current widths whenever it is needed, for
 * painting as for tool tips, so nothing has to be updated on a resize or when a segment is hidden.
 */
#include "platform/ui/status_panel.h"

#include <QHelpEvent>
#include <QPainter>
#include <QToolTip>
#include <algorithm>

#include "platform/ui/screen.h"

namespace zintra {
namespace {
constexpr int MeterColor = 10053120;  // dark enough for white text
constexpr int MeterText = 16777215;
}  // namespace

StatusPanel::StatusPanel(std::vector<Segment> segments, QWidget* parent)
    : QFrame(parent), segments_(std::move(segments)) {
    setMinimumHeight(std::max(Twips(420), fontMetrics().height() + 8));
}

// Both edges come from running sums, so rounding leaves no gap or overlap: three equal shares of
// 100 pixels have edges at 0, 33, 66 and 100. The rectangle is then drawn in by 1 pixel at the
// sides and 2 at top and bottom. It is empty for a hidden segment or when there is no width to
// share.
QRect StatusPanel::Place(int segment) const {
    int all = 0;
    int before = 0;
    for (int i = 0; i < static_cast<int>(segments_.size()); ++i) {
        const int share = At(i).Visible ? At(i).Width : 0;
        all += share;
        if (i < segment) before += share;
    }
    if (all == 0 || !At(segment).Visible) return {};
    const int left = width() * before / all;
    const int right = width() * (before + At(segment).Width) / all;
    return QRect(left, 0, right - left, height()).adjusted(1, 2, -1, -2);
}

void StatusPanel::Set(int segment, const Segment& content) {
    // A number outside the segments throws std::out_of_range.
    segments_.at(static_cast<std::size_t>(segment)) = content;
    // update() would wait for the event loop, which doesn't run during a long computation.
    repaint();
}

void StatusPanel::SetText(int segment, std::string_view text) {
    Segment content = At(segment);
    // An unchanged text costs no repaint, so callers may set it often.
    if (content.Text == text) return;
    content.Text = text;
    Set(segment, content);
}

void StatusPanel::SetColors(int segment, int back, int text) {
    Segment content = At(segment);
    content.Back = back;
    content.TextColor = text;
    Set(segment, content);
}

void StatusPanel::SetPercent(int segment, int percent) {
    Segment content = At(segment);
    if (content.Percent == percent) return;
    content.Percent = percent;
    Set(segment, content);
}

void StatusPanel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    for (int i = 0; i < static_cast<int>(segments_.size()); ++i) {
        const QRect place = Place(i);
        if (place.isEmpty()) continue;
        const Segment& segment = At(i);
        painter.fillRect(place, ColorOf(segment.Back));
        const QRect textPlace = place.adjusted(6, 0, -6, 0);
        const QString full =
            segment.Percent < 0 ? Shown(segment.Text) : QString::number(segment.Percent) + "%";
        const QString text = fontMetrics().elidedText(full, Qt::ElideRight, textPlace.width());
        const int alignment =
            Qt::AlignVCenter | (segment.Percent < 0 ? Qt::AlignLeft : Qt::AlignHCenter);
        painter.setPen(ColorOf(segment.TextColor));
        painter.drawText(textPlace, alignment, text);
        if (segment.Percent >= 0) {
            QRect done = place;
            // The bar ends at 100 while the text shows the real number: 120 fills the segment and
            // reads 120%. At 40, 80 of 200 pixels are filled.
            done.setWidth(place.width() * std::min(segment.Percent, 100) / 100);
            painter.fillRect(done, ColorOf(MeterColor));
            // The text is drawn a second time, in the meter's text color and cut to the filled
            // part, so it changes color just where the bar ends.
            painter.setClipRect(done);
            painter.setPen(ColorOf(MeterText));
            painter.drawText(textPlace, alignment, text);
            // Otherwise the frame and the segments after it would be cut off too.
            painter.setClipping(false);
        }
        painter.setPen(palette().color(QPalette::Mid));
        painter.drawRect(place.adjusted(0, 0, -1, -1));
    }
}

bool StatusPanel::event(QEvent* event) {
    if (event->type() == QEvent::ToolTip) {
        const auto& help = static_cast<const QHelpEvent&>(*event);
        for (int i = 0; i < static_cast<int>(segments_.size()); ++i) {
            // A hidden segment has an empty place and contains no point.
            if (Place(i).contains(help.pos())) {
                QToolTip::showText(help.globalPos(), Shown(At(i).ToolTip), this);
                return true;
            }
        }
    }
    return QFrame::event(event);
}

}  // namespace zintra
