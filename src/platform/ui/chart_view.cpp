/*
 * Keeps the chart as a finished pixmap that a paint event just copies to the window. New charts
 * and new sizes drop the pixmap, and the next paint event draws it again: as a draft while the
 * rest timer runs, in full otherwise. When the timer ends, the draft is dropped as well.
 */
#include "platform/ui/chart_view.h"

namespace zintra {
namespace {

constexpr int kRest = 150;  // milliseconds without a change

}  // namespace

ChartView::ChartView(ChartPainter& painter, QWidget* parent) : QWidget(parent), painter_(painter) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMinimumSize(200, 140);
    rest_.setSingleShot(true);
    rest_.setInterval(kRest);
    connect(&rest_, &QTimer::timeout, this, [this] {
        drawn_ = QPixmap();
        update();
    });
}

void ChartView::Show(Chart chart) {
    chart_ = std::move(chart);
    drawn_ = QPixmap();
    update();
}

void ChartView::resizeEvent(QResizeEvent*) {
    drawn_ = QPixmap();
    if (isVisible()) rest_.start();
}

void ChartView::Draw(ChartPainter::Quality quality) {
    // At a pixel ratio of 2, a view of 800 by 500 gets 1600 by 1000 dots.
    drawn_ = QPixmap(size() * devicePixelRatioF());
    drawn_.setDevicePixelRatio(devicePixelRatioF());
    drawn_.fill(Qt::white);
    QPainter painter(&drawn_);
    painter_.Paint(painter, chart_, rect(), 1, quality);
}

void ChartView::paintEvent(QPaintEvent*) {
    if (drawn_.isNull()) {
        Draw(rest_.isActive() ? ChartPainter::Quality::Draft : ChartPainter::Quality::Final);
    }
    QPainter(this).drawPixmap(0, 0, drawn_);
}

}  // namespace zintra
