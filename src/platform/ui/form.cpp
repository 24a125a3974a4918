#include "platform/ui/form.h"

#include <QApplication>
#include <QCloseEvent>
#include <QScreen>
#include <QShortcutEvent>
#include <QStyle>
#include <QVBoxLayout>
#include <algorithm>

#include "platform/ui/events.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

// As large as what it holds; QScrollArea itself asks for 36 x 24 characters at most.
class BodyArea : public QScrollArea {
  public:
    QSize sizeHint() const override {
        if (widget() == nullptr) return QScrollArea::sizeHint();
        QSize size = widget()->sizeHint().expandedTo(widget()->minimumSize());
        const QLayout* layout = widget()->layout();
        if (layout != nullptr && layout->hasHeightForWidth()) {  // texts that wrap
            size.setHeight(std::max(size.height(), layout->totalHeightForWidth(size.width())));
        }
        return size + QSize(2 * frameWidth() + 4, 2 * frameWidth() + 4);
    }

  protected:
    // The form scrolls to the focus, however it moved; here it would be to the middle of a control.
    bool focusNextPrevChild(bool next) override { return QWidget::focusNextPrevChild(next); }
};

}  // namespace

QWidget* WindowInFront() {
    QWidget* active = QApplication::activeWindow();
    if (dynamic_cast<SideWindow*>(active) == nullptr) return active;
    if (QWidget* modal = QApplication::activeModalWidget()) return modal;
    const QWidgetList windows = QApplication::topLevelWidgets();
    const auto main = std::ranges::find_if(windows, [](QWidget* window) {
        return window->isVisible() && window->parentWidget() == nullptr &&
               window->windowType() == Qt::Window && dynamic_cast<SideWindow*>(window) == nullptr;
    });
    return main == windows.end() ? nullptr : *main;
}

Form::Form(std::string_view caption, QWidget* owner)
    : QDialog(owner), scroll_(new BodyArea), body_(new QWidget), buttons_(new QHBoxLayout) {
    SetCaption(caption);
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);
    setSizeGripEnabled(true);
    scroll_->setWidgetResizable(true);
    scroll_->setFrameShape(QFrame::NoFrame);
    scroll_->setWidget(body_);
    scroll_->setFocusPolicy(Qt::NoFocus);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(scroll_, 1);
    layout->addLayout(buttons_);
    // The body keeps its distance from the sides by its own layout, and the buttons stand in line.
    const QMargins margins = layout->contentsMargins();
    layout->setContentsMargins(0, margins.top(), 0, margins.bottom());
    buttons_->setContentsMargins(
        style()->pixelMetric(QStyle::PM_LayoutLeftMargin, nullptr, body_), 0,
        style()->pixelMetric(QStyle::PM_LayoutRightMargin, nullptr, body_), 0);
    buttons_->addStretch(1);
    // Not on a click: the control would move away under the pointer.
    WhenFocusMoves(&open_, [this](QWidget*, QWidget* control) {
        if (control != nullptr && body_->isAncestorOf(control) &&
            QApplication::mouseButtons() == Qt::NoButton) {
            ScrollTo(*control);
        }
    });
}

// Of a control that is larger than the view, its beginning.
void Form::ScrollTo(const QWidget& control) {
    const QSize half = control.size().boundedTo(scroll_->viewport()->size()) / 2;
    const QPoint middle = control.mapTo(body_, QPoint(half.width(), half.height()));
    scroll_->ensureVisible(middle.x(), middle.y(), half.width(), half.height());
}

void Form::SetCaption(std::string_view caption) {
    setWindowTitle(Shown(caption));
}

Button* Form::AddButton(std::string_view caption, std::string_view toolTip) {
    auto* button = new Button(caption, toolTip);
    buttons_->addWidget(button);
    return button;
}

Button* Form::AddAcceptButton(std::string_view caption, std::string_view toolTip) {
    Button* button = AddButton(caption, toolTip);
    button->setDefault(true);
    connect(button, &QPushButton::clicked, this, &QDialog::accept);
    return button;
}

Button* Form::AddSideButton(std::string_view caption, std::string_view toolTip) {
    auto* button = new Button(caption, toolTip);
    buttons_->insertWidget(sideButtons_++, button);
    return button;
}

void Form::ShowModal() {
    setModal(true);
    exec();
}

void Form::FitToScreen() {
    const QScreen* at = screen();
    if (at == nullptr) return;
    const QRect room = at->availableGeometry();
    // Room for the frame that the window manager draws around it.
    const QSize most(room.width() - 20, room.height() - 50);
    scroll_->updateGeometry();  // it doesn't notice what was added to the body
    layout()->invalidate();
    QSize wanted = size().expandedTo(sizeHint());
    const int titleButtons = 6 * style()->pixelMetric(QStyle::PM_TitleBarHeight);
    QFont titleFont = font();
    titleFont.setBold(true);
    const int title = QFontMetrics(titleFont).horizontalAdvance(windowTitle()) + titleButtons;
    wanted.setWidth(std::max(wanted.width(), title));
    if (wanted.height() > most.height()) {
        wanted.rwidth() += scroll_->verticalScrollBar()->sizeHint().width();
    }
    resize(wanted.boundedTo(most));
    const QPoint middle = (parentWidget() != nullptr && parentWidget()->isVisible())
                              ? parentWidget()->window()->frameGeometry().center()
                              : room.center();
    QRect place(QPoint(0, 0), size());
    place.moveCenter(middle);
    place.moveLeft(std::max(room.left(), std::min(place.left(), room.right() - width() - 10)));
    place.moveTop(std::max(room.top(), std::min(place.top(), room.bottom() - height() - 40)));
    move(place.topLeft());
}

void Form::showEvent(QShowEvent* event) {
    if (!fitted_) FitToScreen();
    fitted_ = true;
    qApp->installEventFilter(this);
    setAttribute(Qt::WA_KeyboardFocusChange);  // options show the focus before the first Tab too
    QDialog::showEvent(event);
}

void Form::hideEvent(QHideEvent* event) {
    qApp->removeEventFilter(this);
    QDialog::hideEvent(event);
    // Right after a question the desktop may still give the keys to this window.
    if (parentWidget() != nullptr && parentWidget()->isVisible()) {
        parentWidget()->window()->activateWindow();
    }
}

// An access key presses at once. A button that is seen going down first acts a moment later, and
// what was typed in between would go to where the planner no longer is.
bool Form::PressAtOnce(QObject& target, const QEvent& event) {
    auto* button = qobject_cast<QAbstractButton*>(&target);
    if (event.type() != QEvent::Shortcut || button == nullptr || button->window() != this ||
        static_cast<const QShortcutEvent&>(event).isAmbiguous()) {
        return false;
    }
    if ((button->focusPolicy() & Qt::ClickFocus) != 0) button->setFocus(Qt::ShortcutFocusReason);
    button->click();
    return true;
}

bool Form::eventFilter(QObject* target, QEvent* event) {
    if (PressAtOnce(*target, *event)) return true;
    if (event->type() == QEvent::KeyPress && target->isWidgetType() &&
        static_cast<QWidget*>(target)->window() == this) {
        auto& key = static_cast<QKeyEvent&>(*event);
        // The same event visits the focus widget and then its parents: only the first visit counts.
        const bool first = target == focusWidget() || (focusWidget() == nullptr && target == this);
        if (first && PreviewKey(key)) return true;
        // The access key of a button that is disabled, or of none: no letter to type.
        if (key.modifiers() == Qt::AltModifier && !key.text().isEmpty() &&
            key.text().front().isPrint()) {
            return true;
        }
    }
    return QDialog::eventFilter(target, event);
}

void Form::closeEvent(QCloseEvent* event) {
    if (!isVisible() || MayClose()) {
        QDialog::done(Rejected);
        event->accept();
    } else {
        event->ignore();
    }
}

void Form::reject() {
    if (MayClose()) QDialog::reject();
}

}  // namespace zintra
