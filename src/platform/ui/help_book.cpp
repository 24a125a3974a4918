#include "platform/ui/help_book.h"

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QRegularExpression>
#include <QScreen>
#include <QScrollBar>
#include <QShortcut>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextTable>
#include <QToolButton>
#include <QVBoxLayout>
#include <algorithm>

#include "platform/text.h"
#include "platform/text_items.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"
#include "platform/ui/workplace.h"

namespace zintra {
namespace {

// "Planning / Tax Parameters" is linked as "planning--tax-parameters".
QString AnchorOf(const QString& heading) {
    QString anchor;
    for (const QChar c : heading.toLower()) {
        if (c.isLetterOrNumber() || c == '-' || c == '_') anchor += c;
        if (c == ' ') anchor += '-';
    }
    return anchor;
}

QRegularExpression AnyCase(const QString& pattern) {
    return QRegularExpression(
        pattern, QRegularExpression::MultilineOption | QRegularExpression::CaseInsensitiveOption);
}

// "IRS" isn't found in "first". What doesn't begin with a letter may stand anywhere.
QString BeginningOfWord(const QString& text) {
    return (text.front().isLetterOrNumber() ? "\\b" : "") + QRegularExpression::escape(text);
}

QRegularExpression AsTyped(const QString& text) {
    return AnyCase(BeginningOfWord(text));
}

// Once it is typed: "SEP" and "SEPs", but not "separate".
QRegularExpression AsWholeWord(const QString& text) {
    return AnyCase(BeginningOfWord(text) + (text.back().isLetterOrNumber() ? "s?\\b" : ""));
}

// A paragraph, a cell of a table or an entry of a long list that holds all these words, or longer
// ones that begin so. What is marked is the first of them.
QRegularExpression AllWordsOf(const QString& text) {
    QStringList words;
    QString pattern = "(?:^|[|;])";
    for (const QString& word : text.split(' ', Qt::SkipEmptyParts)) {
        words.push_back(BeginningOfWord(word));
        pattern += "(?=[^|;\n]*" + words.back() + ")";
    }
    return AnyCase(pattern + "[^|;\n]*?\\K(?:" + words.join('|') + ")\\w*");
}

// One page at a time, with links, contents and search in the page.
class HelpWindow : public SideWindow {
  public:
    HelpWindow(QWidget* owner, QString folder)
        : SideWindow(owner, Qt::Window), folder_(std::move(folder)), page_(new QTextBrowser) {
        setAttribute(Qt::WA_DeleteOnClose);
        setAttribute(Qt::WA_QuitOnClose, false);  // the program ends with its main window
        setWindowTitle("Help");
        // With room for the frame that the window manager draws around it.
        resize(QSize(820, 640).boundedTo(screen()->availableSize() - QSize(20, 50)));
        page_->setOpenLinks(false);
        auto* bar = new QHBoxLayout;
        bar->addWidget(MakeTool("Contents", [this] { Open("contents.md", ""); }));
        back_ = MakeTool("Back", [this] { GoBack(); });
        bar->addWidget(back_);
        bar->addStretch(1);
        search_ = new TextField;
        search_->setPlaceholderText("Search in the help");
        search_->setClearButtonEnabled(true);
        search_->setMinimumWidth(fontMetrics().averageCharWidth() * 30);
        bar->addWidget(search_);
        auto* layout = new QVBoxLayout(this);
        layout->addLayout(bar);
        layout->addWidget(page_);

        connect(page_, &QTextBrowser::anchorClicked, this, [this](const QUrl& link) {
            Open(link.path().isEmpty() ? name_ : link.path(), link.fragment());
        });
        connect(search_, &QLineEdit::returnPressed, this, [this] { FindNext(); });
        connect(search_, &QLineEdit::textEdited, this, [this] { FindTyped(); });
        connect(new QShortcut(QKeySequence::Find, this), &QShortcut::activated, search_,
                [this] { BeginSearch(); });
        connect(new QShortcut(QKeySequence::Back, this), &QShortcut::activated, this,
                [this] { GoBack(); });
        connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this,
                [this] { close(); });
        page_->setFocus();
    }

    bool Open(const QString& name, const QString& anchor) {
        const Place left{name_, page_->verticalScrollBar()->value()};
        if (!Load(name)) return false;
        if (!left.Page.isEmpty()) visited_.push_back(left);
        GoTo(anchor);
        back_->setEnabled(!visited_.empty());
        return true;
    }

    void BeginSearch() { search_->setFocus(Qt::ShortcutFocusReason); }

  private:
    struct Place {
        QString Page;
        int Scrolled = 0;
    };

    template <typename Action>
    QToolButton* MakeTool(const char* caption, Action action) {
        auto* tool = new QToolButton;
        tool->setText(caption);
        tool->setToolButtonStyle(Qt::ToolButtonTextOnly);
        connect(tool, &QToolButton::clicked, this, action);
        return tool;
    }

    bool Load(const QString& name) {
        if (name == name_) return true;
        QFile file(folder_ + "/" + QFileInfo(name).fileName());
        if (!file.open(QIODevice::ReadOnly)) return false;
        // The page that is shown would be laid out anew with each paragraph that is added.
        auto* text = new QTextDocument(page_);
        text->setDefaultFont(page_->font());
        text->setDocumentMargin(16);
        text->setMarkdown(QString::fromUtf8(file.readAll()), QTextDocument::MarkdownDialectGitHub);
        DrawTables(*text);
        const QPointer<QTextDocument> left = page_->document();
        page_->setDocument(text);
        delete left.data();  // unless the browser has done it
        page_->verticalScrollBar()->setValue(0);
        name_ = name;
        return true;
    }

    void DrawTables(const QTextDocument& text) const {
        for (QTextFrame* frame : text.rootFrame()->childFrames()) {
            auto* table = qobject_cast<QTextTable*>(frame);
            if (table == nullptr) continue;
            QTextTableFormat format = table->format();
            format.setBorder(1);
            format.setBorderStyle(QTextFrameFormat::BorderStyle_Solid);
            format.setBorderBrush(palette().mid());
            format.setBorderCollapse(true);
            format.setCellPadding(5);
            format.setCellSpacing(0);
            table->setFormat(format);
        }
    }

    void GoTo(const QString& anchor) {
        page_->verticalScrollBar()->setValue(0);
        if (anchor.isEmpty()) return;
        for (QTextBlock block = page_->document()->begin(); block.isValid(); block = block.next()) {
            if (block.blockFormat().headingLevel() == 0 || AnchorOf(block.text()) != anchor)
                continue;
            // Scrolling to a place needs the page laid out.
            const QRectF place = page_->document()->documentLayout()->blockBoundingRect(block);
            LeaveRoomBelow(place.top());
            page_->setTextCursor(QTextCursor(block));
            page_->verticalScrollBar()->setValue(static_cast<int>(place.top()));
            return;
        }
    }

    // So much that a heading near the end of the page stands at the top too.
    void LeaveRoomBelow(double place) {
        const double missing =
            page_->viewport()->height() - (page_->document()->size().height() - place);
        if (missing <= 0) return;
        QTextFrame* text = page_->document()->rootFrame();
        QTextFrameFormat format = text->frameFormat();
        format.setBottomMargin(format.bottomMargin() + missing);
        text->setFrameFormat(format);
    }

    void GoBack() {
        if (visited_.empty()) return;
        const Place place = visited_.back();
        visited_.pop_back();
        Load(place.Page);
        page_->verticalScrollBar()->setValue(place.Scrolled);
        back_->setEnabled(!visited_.empty());
    }

    // While the planner types: in this page, from the paragraph of the last place on. Enter leads
    // to the other pages.
    void FindTyped() {
        QTextCursor cursor = page_->textCursor();
        cursor.setPosition(cursor.selectionStart());
        cursor.movePosition(QTextCursor::StartOfBlock);
        page_->setTextCursor(cursor);
        const QString text = search_->text().trimmed();
        if (text.isEmpty()) return ShowFound(true);
        wanted_ = AsTyped(text);
        if (!IsInBook(wanted_)) wanted_ = AllWordsOf(text);
        ShowFound(FindBelow() || FindFromTop() || IsInBook(wanted_));
    }

    bool IsInBook(const QRegularExpression& wanted) const {
        const QStringList pages = Pages();
        return std::any_of(pages.begin(), pages.end(),
                           [&](const QString& page) { return TextOf(page).contains(wanted); });
    }
    // In the order of the contents: what one enters comes before the notes on taxes.
    QStringList Pages() const {
        const QStringList all = QDir(folder_).entryList({"*.md"}, QDir::Files, QDir::Name);
        const QString contents = TextOf("contents.md");
        const auto place = [&](const QString& page) { return contents.indexOf("(" + page + ")"); };
        QStringList pages = all;
        std::stable_sort(
            pages.begin(), pages.end(),
            [&](const QString& page, const QString& other) { return place(page) < place(other); });
        return pages;
    }
    // Each page is read once: the book is searched with each letter that is typed.
    const QString& TextOf(const QString& page) const {
        const auto [text, isNew] = texts_.try_emplace(page);
        QFile file(folder_ + "/" + page);
        if (isNew && file.open(QIODevice::ReadOnly))
            text->second = QString::fromUtf8(file.readAll());
        return text->second;
    }

    // The next place in this page, then in the pages that follow. What this page doesn't have is
    // looked for in the headings of the book, and then from its first page on.
    void FindNext() {
        const QString text = search_->text().trimmed();
        if (text.isEmpty()) return;
        if (const auto word = AsWholeWord(text); IsInBook(word)) wanted_ = word;
        if (FindBelow()) return;
        const Place left{name_, page_->verticalScrollBar()->value()};
        const QStringList pages = Pages();
        const bool isNew = page_->document()->find(wanted_).isNull();
        const qsizetype here = isNew ? -1 : pages.indexOf(name_);
        bool found = isNew && (FindWord() || FindHeading(pages));
        for (qsizetype i = 1; i <= pages.size() && !found; ++i) {
            const QString& page = pages[(here + i) % pages.size()];
            found = TextOf(page).contains(wanted_) && Load(page) && FindFromTop();
        }
        if (!found) {
            Load(left.Page);
            page_->verticalScrollBar()->setValue(left.Scrolled);
        } else if (name_ != left.Page) {
            visited_.push_back(left);
            back_->setEnabled(true);
        }
        ShowFound(found);
    }

    // An everyday word that is typed as it stands in the list of these.
    bool FindWord() {
        const QString page = "words.md";
        const QString typed = search_->text().trimmed();
        for (const QString& line : TextOf(page).split('\n')) {
            const QString words = line.section('|', 1, 1).trimmed();
            if (!words.split(", ").contains(typed, Qt::CaseInsensitive)) continue;
            return Load(page) &&
                   FindBlock([&](const QTextBlock& block) { return block.text() == words; });
        }
        return false;
    }

    bool HasHeading(const QString& page) const {
        const QStringList lines = TextOf(page).split('\n');
        return std::any_of(lines.begin(), lines.end(), [&](const QString& line) {
            return line.startsWith('#') && line.contains(wanted_);
        });
    }

    bool FindHeading(const QStringList& pages) {
        const auto page = std::find_if(pages.begin(), pages.end(),
                                       [&](const QString& name) { return HasHeading(name); });
        return page != pages.end() && Load(*page) && FindBlock([&](const QTextBlock& block) {
                   return block.blockFormat().headingLevel() > 0 && block.text().contains(wanted_);
               });
    }

    template <typename Test>
    bool FindBlock(Test test) {
        QTextBlock block = page_->document()->begin();
        while (block.isValid() && !test(block)) block = block.next();
        if (!block.isValid()) return false;
        page_->setTextCursor(QTextCursor(block));
        page_->verticalScrollBar()->setValue(0);
        return FindBelow();
    }

    bool FindBelow() {
        const int scrolled = page_->verticalScrollBar()->value();
        const bool found = page_->find(wanted_);
        if (found) ShowPlace(scrolled);
        return found;
    }

    // What is in sight already stays where it is. Any other place comes to the upper third of the
    // window, so that one can read on.
    void ShowPlace(int scrolled) {
        const double length = page_->document()->size().height();  // the page has to be laid out
        QScrollBar* bar = page_->verticalScrollBar();
        bar->setValue(std::min(scrolled, static_cast<int>(length)));
        const QRect place = page_->cursorRect();
        const int height = page_->viewport()->height();
        if (place.top() >= 0 && place.bottom() < height) return;
        bar->setValue(bar->value() + place.top() - height / 5);
    }

    // The page stays where it is when the text isn't there.
    bool FindFromTop() {
        const QTextCursor cursor = page_->textCursor();
        const int scrolled = page_->verticalScrollBar()->value();
        page_->moveCursor(QTextCursor::Start);
        if (page_->find(wanted_)) {
            ShowPlace(scrolled);
            return true;
        }
        page_->setTextCursor(cursor);
        page_->verticalScrollBar()->setValue(scrolled);
        return false;
    }
    void ShowFound(bool found) {
        search_->setStyleSheet(found ? "" : "background: #ffd0d0; color: black");
    }

    const QString folder_;
    QTextBrowser* page_;
    QToolButton* back_;
    TextField* search_;
    QRegularExpression wanted_;  // by the text that is typed
    QString name_;
    std::vector<Place> visited_;
    mutable std::map<QString, QString> texts_;  // by page
};

}  // namespace

HelpBook::HelpBook(Files& files) : files_(files) {
    const auto list = files.TryRead(files.ProgramDirectory / "Help" / "topics.tsv");
    for (const std::vector<std::string>& fields : TableRows(list.value_or(""))) {
        if (fields.size() < 3) continue;
        topics_[std::atoi(fields[0].c_str())] = {fields[1], fields[2]};
    }
}

HelpBook::~HelpBook() {
    delete window_;
}

// The key that asked for another topic may still be on its way through the window.
void HelpBook::Close() {
    window_->close();
    window_ = nullptr;
}

bool HelpBook::Show(int context) {
    const auto found = topics_.find(context);
    const Topic topic = found == topics_.end() ? Topic() : found->second;
    // A modal form lets only its own windows be used, so the help belongs to the one in front.
    QWidget* owner = QApplication::activeModalWidget();
    if (window_ != nullptr && window_->parentWidget() != owner) Close();
    if (window_ == nullptr) {
        window_ = new HelpWindow(
            owner, QString::fromStdString((files_.ProgramDirectory / "Help").string()));
    }
    window_->show();
    auto* window = static_cast<HelpWindow*>(window_.data());
    if (!window->Open(Shown(topic.Page), AnchorOf(Shown(topic.Heading)))) {
        Close();
        files_.Planner().Show("Unable to open the help in " +
                                  ShownFromUtf8((files_.ProgramDirectory / "Help").native()) + ".",
                              "Help", Icon::Warning);
        return false;
    }
    window_->raise();
    window_->activateWindow();
    if (context == HelpTopic::Search) window->BeginSearch();
    return true;
}

}  // namespace zintra
