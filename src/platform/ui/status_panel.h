// Segments of a status bar. Each holds a text, or fills up as a progress meter.
#pragma once

#include <QFrame>
#include <string>
#include <string_view>
#include <vector>

namespace zintra {

class StatusPanel : public QFrame {
  public:
    struct Segment {
        std::string Text;
        int Width = 1965;  // twips; they share the window's width in this proportion
        bool Visible = true;
        std::string ToolTip;
        int Back = 13165282;
        int TextColor = 8388608;
        int Percent = -1;  // below 0: no meter
    };
    explicit StatusPanel(std::vector<Segment> segments, QWidget* parent = nullptr);

    const Segment& At(int segment) const { return segments_.at(static_cast<std::size_t>(segment)); }
    // Draws the segment at once, so that it is seen while a computation runs.
    void Set(int segment, const Segment& content);
    void SetText(int segment, std::string_view text);
    void SetColors(int segment, int back, int text);
    void SetPercent(int segment, int percent);

  protected:
    void paintEvent(QPaintEvent* event) override;
    bool event(QEvent* event) override;

  private:
    QRect Place(int segment) const;
    std::vector<Segment> segments_;
};

}  // namespace zintra
