#include "dialogs/tab_navigator.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QScrollArea>
#include <QTabBar>
#include <QVBoxLayout>

#include "core/station/station.h"
#include "dialogs/navigator_colors.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr int RowsInAColumn = 9;
constexpr int LongestSummary = 36;  // characters

}  // namespace

TabNavigator::TabNavigator(Workplace& work) : DataNavigator(work), tabs_(new QTabWidget) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(tabs_);
    setFocusProxy(tabs_);  // the arrow keys then turn the pages
    for (const NavigatorPage& page : NavigatorPages()) tabs_->addTab(MakePage(page), page.Name);
    ApplyColors();
    connect(tabs_, &QTabWidget::currentChanged, this, [this] {
        ShowStatus();
        Refresh();
    });
    Refresh();
}

QWidget* TabNavigator::MakePage(const NavigatorPage& page) {
    auto* scroll = new QScrollArea;
    auto* body = new QWidget;
    auto* grid = new QGridLayout(body);
    grid->setHorizontalSpacing(12);
    grid->setVerticalSpacing(8);
    std::vector<Row> rows;
    for (const NavigatorButton& data : page.Buttons) {
        if (!data.StandsIn(NavigatorStyle::Tabs)) continue;
        const int index = static_cast<int>(rows.size());
        const int column = index / RowsInAColumn * 3;
        Row row{
            &data,
            new Button(data.Caption, "Click on the button to input or modify this group of items"),
            new QLabel};
        row.Push->setMinimumWidth(row.Push->fontMetrics().averageCharWidth() * 38);
        row.Push->setMinimumHeight(row.Push->fontMetrics().height() * 2);
        row.Summary->setTextFormat(Qt::PlainText);
        row.Summary->setMinimumWidth(row.Summary->fontMetrics().averageCharWidth() * 22);
        row.Summary->setAlignment(Qt::AlignVCenter | Qt::AlignRight);
        row.Summary->setContentsMargins(6, 0, 6, 0);
        row.Summary->setAutoFillBackground(true);
        grid->addWidget(row.Push, index % RowsInAColumn, column);
        grid->addWidget(row.Summary, index % RowsInAColumn, column + 1);
        connect(row.Push, &QPushButton::clicked, this, [this, row] { Press(row); });
        rows.push_back(row);
    }
    grid->setColumnMinimumWidth(2, 24);
    grid->setColumnStretch(6, 1);
    grid->setRowStretch(RowsInAColumn, 1);
    rows_.push_back(rows);
    scroll->setWidgetResizable(true);
    scroll->setFocusPolicy(Qt::NoFocus);
    scroll->setFrameShape(QFrame::NoFrame);
    scroll->setWidget(body);
    return scroll;
}

void TabNavigator::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    const bool goesDown = key == Qt::Key_Down || key == Qt::Key_Return || key == Qt::Key_Enter;
    if (!goesDown || !tabs_->tabBar()->hasFocus()) return DataNavigator::keyPressEvent(event);
    rows_[static_cast<std::size_t>(CurrentPage())].front().Push->setFocus(Qt::TabFocusReason);
}

void TabNavigator::ShowStatus() {
    UpdatePlanStatus(NavigatorPages()[static_cast<std::size_t>(CurrentPage())].Name, nullptr);
}

void TabNavigator::Press(const Row& row) {
    UpdatePlanStatus(NavigatorPages()[static_cast<std::size_t>(CurrentPage())].Name, row.Data);
    Open(*row.Data);
}

void TabNavigator::Refresh() {
    Plan& plan = OpenPlan();
    for (const Row& row : rows_[static_cast<std::size_t>(CurrentPage())]) {
        row.Push->SetCaption(CaptionWithCount(plan, *row.Data));
        const std::string summary = ButtonSummary(plan, *row.Data);
        const QFontMetrics font = row.Summary->fontMetrics();
        const int room = font.averageCharWidth() * LongestSummary;
        row.Summary->setText(font.elidedText(Shown(summary), Qt::ElideRight, room));
        row.Summary->setToolTip(Shown(summary));
        row.Summary->setVisible(!summary.empty() || CurrentPage() > 0);
    }
}

void TabNavigator::ApplyColors() {
    for (std::size_t page = 0; page < rows_.size(); ++page) {
        const PageColors colors = ReadPageColors(work_.Station.Settings, static_cast<int>(page));
        QWidget* body = static_cast<QScrollArea*>(tabs_->widget(static_cast<int>(page)))->widget();
        body->setPalette(OnGround(body->palette(), ColorOf(colors.Tab)));
        body->setAutoFillBackground(true);
        for (const Row& row : rows_[page]) {
            ButtonLook button;
            button.CaptionLeft = true;
            button.Back = colors.Button;
            button.UnderPointer = colors.ButtonUnderPointer;
            row.Push->SetLook(button);
            row.Summary->setPalette(OnGround(row.Summary->palette(), ColorOf(colors.CountBox)));
        }
    }
}

}  // namespace zintra
