#include "dialogs/settings/report_year_grid.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QVBoxLayout>
#include <algorithm>

#include "core/plan_document.h"
#include "core/station/station.h"
#include "entry/field_kinds.h"
#include "platform/ui/button.h"
#include "platform/ui/events.h"
#include "platform/ui/fields.h"
#include "platform/ui/lists.h"

namespace zintra {

namespace {

constexpr int kYearsInRow = 5;

std::string LabelOf(int place) {
    const int number = place + 1;
    return " " + std::to_string(number) + OrdinalEnding(number) + " Col:";
}

}  // namespace

// A label and a year side by side; the arrow keys lead from year to year.
class YearCells : public CellGrid {
  public:
    explicit YearCells(int count)
        : CellGrid((count + kYearsInRow - 1) / kYearsInRow, 2 * kYearsInRow), count_(count) {
        constexpr int kGrey = 0xC0C0C0;
        constexpr int kBlack = 0;
        for (int place = 0; place < count; ++place) {
            const int row = place / kYearsInRow;
            const int column = 2 * (place % kYearsInRow);
            SetCellText(row, column, LabelOf(place));
            SetCellColors(row, column, kBlack, kGrey);
            SetCellEditable(row, column + 1, true);
        }
        for (int column = 2 * (count % kYearsInRow); column > 0 && column < columnCount();
             ++column) {
            SetCellEditable(rowCount() - 1, column, false);  // behind the last year
        }
        for (int column = 0; column < columnCount(); ++column) {
            SetColumnWidth(column, column % 2 == 0 ? 10 : 7);  // all five in sight
        }
    }

    int Place() const { return PlaceOf(currentRow(), currentColumn()); }
    int PlaceOf(int row, int column) const {
        return std::clamp(row * kYearsInRow + column / 2, 0, count_ - 1);
    }
    void GoTo(int place) { Activate(place / kYearsInRow, 2 * (place % kYearsInRow) + 1); }
    void SetYear(int place, const std::string& year) {
        SetCellText(place / kYearsInRow, 2 * (place % kYearsInRow) + 1, year);
    }

    std::function<void(int key)> OnKey;

  protected:
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override {
        const int place = Place();
        const int row = place / kYearsInRow * kYearsInRow;
        const int last = std::min(row + kYearsInRow, count_) - 1;
        switch (action) {
            case MoveLeft:
                return IndexOf(place == row ? last : place - 1);
            case MoveRight:
                return IndexOf(place == last ? row : place + 1);
            case MoveUp:
                return IndexOf(place < kYearsInRow ? count_ - 1 : place - kYearsInRow);
            case MoveDown:
                return IndexOf(place + kYearsInRow < count_ ? place + kYearsInRow : place - row);
            default:
                return CellGrid::moveCursor(action, modifiers);
        }
    }
    void keyPressEvent(QKeyEvent* event) override {
        switch (event->key()) {
            case Qt::Key_Insert:
            case Qt::Key_Delete:
            case Qt::Key_F2:
            case Qt::Key_F3:
                return OnKey(event->key());
            case Qt::Key_Return:
            case Qt::Key_Enter:
                return GoTo(std::min(Place() + 1, count_ - 1));
            default:
                CellGrid::keyPressEvent(event);
        }
    }

  private:
    QModelIndex IndexOf(int place) const {
        return model()->index(place / kYearsInRow, 2 * (place % kYearsInRow) + 1);
    }

    int count_;
};

ReportYearGrid::ReportYearGrid(Workplace& work)
    : work_(work), years_(work.Document.Open()), cells_(new YearCells(years_.Count())) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(MakeLabel(
        "Enter year for each col. F2=Autopick  F3=All years   Ins/Del to change position"));
    layout->addWidget(cells_, 1);
    auto* buttons = new QHBoxLayout;
    const auto add = [&](const char* caption, const char* tip, int key) {
        auto* button = new Button(caption, tip);
        button->setFocusPolicy(Qt::NoFocus);  // the marked year stays marked
        connect(button, &QPushButton::clicked, this, [this, key] { HandleKey(key); });
        buttons->addWidget(button);
    };
    add("F2", "The first years, retirement and the last year", Qt::Key_F2);
    add("F3", "All years of the plan", Qt::Key_F3);
    add("Ins", "Make room for a year", Qt::Key_Insert);
    add("Del", "Take the year out", Qt::Key_Delete);
    buttons->addStretch(1);
    layout->addLayout(buttons);
    setFocusProxy(cells_);
    cells_->OnKey = [this](int key) { HandleKey(key); };
    cells_->OnChange = [this](int row, int column) {
        Enter(cells_->PlaceOf(row, column), cells_->CellText(row, column));
    };
    Show();
    cells_->GoTo(0);
}

void ReportYearGrid::Enter(int place, const std::string& text) {
    const std::string problem = years_.Enter(place, text);
    Show();
    if (problem.empty()) return;
    refused_ = true;  // for whatever made him leave it
    AfterEvent(this, [this, place, problem] {
        refused_ = false;
        work_.Station.Planner().Show(problem, "Report Options", Icon::Information);
        cells_->GoTo(place);
        cells_->setFocus();
    });
}

void ReportYearGrid::HandleKey(int key) {
    const int place = cells_->Place();
    if (key == Qt::Key_F2) years_.PickMilestones();
    if (key == Qt::Key_F3) years_.PickAll();
    if (key == Qt::Key_Delete) years_.Remove(place);
    if (key == Qt::Key_Insert && !years_.Insert(place)) QApplication::beep();
    Show();
}

void ReportYearGrid::Show() {
    for (int place = 0; place < years_.Count(); ++place) cells_->SetYear(place, years_.At(place));
}

}  // namespace zintra
