// A chart in a window. It is drawn anew when its size changes, as a draft until the size rests;
// uncovering it costs nothing.
#pragma once

#include <QPixmap>
#include <QTimer>
#include <QWidget>

#include "platform/ui/chart_painter.h"

namespace zintra {

class ChartView : public QWidget {
  public:
    // The painter has to outlive the view.
    explicit ChartView(ChartPainter& painter, QWidget* parent = nullptr);

    void Show(Chart chart);
    const Chart& Shown() const { return chart_; }

    QSize sizeHint() const override { return {800, 500}; }

  protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    void Draw(ChartPainter::Quality quality);

    ChartPainter& painter_;
    Chart chart_;
    QPixmap drawn_;  // null when it has to be drawn again
    QTimer rest_;    // runs while the size is being changed
};

}  // namespace zintra
