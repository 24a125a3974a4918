/*
 * Lets the planner give each graph of the report tree a chart, a type and a format, with one row
 * of controls for each graph. The rows are filled from the stored assignments; after that, edits
 * live only in the controls, and the text of charts fetched from other folders waits in picked_.
 * OK checks typed names first, then looks for empty fields, then for charts that don't exist, and
 * only then stores the charts and the assignments. A row whose box for the author's look is ticked
 * shows that look in its lists, while the planner's own choice is kept aside and is what gets
 * saved.
 */
#include "graphs/ui/graphic_options.h"

#include <QApplication>
#include <QCheckBox>
#include <QGridLayout>
#include <algorithm>
#include <array>
#include <map>

#include "core/station/station.h"
#include "core/tables/window_help.h"
#include "graphs/chart_formats.h"
#include "graphs/chart_scripts.h"
#include "graphs/graph_types.h"
#include "graphs/ui/chart_configuration.h"
#include "graphs/ui/sample_gallery.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/events.h"
#include "platform/ui/field_form.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"
#include "reports/scripts/report_script.h"

namespace zintra {
namespace {

constexpr const char* ErrorTitle = "Quorvel Graphics/Chart error";

// The order matters: a row takes the assignment at the same place in the file, and Store writes it
// back to that place. Exchanging two names here would put the wrong caption on both charts.
constexpr std::array<const char*, TreeGraphCount> kGraphs = {
    "Net Worth",
    "Income vs Inflation",
    "Income vs. Taxes",
    "Income Taxes",
    "Cash Inflow",
    "Cash Outflow",
    "Investment Allocation",
    "Asset Allocation",
    "Ownership Allocation",
    "Cash Flow",
    "Net Cash Flow",
    "Other 1",
    "Other 2",
    "Other 3",
};

// These are places in lists: the first in GraphTypes() and the second in the formats listed for
// that type. ListFormats uses them to preselect a format.
constexpr int kVerticalBars = 0;
constexpr int kLabeledBars = 1;

class GraphicOptionsForm : public Form {
  public:
    explicit GraphicOptionsForm(Workplace& work)
        : Form("Graphic Options", WindowInFront()),
          work_(work),
          disk_(work.Station.Disk),
          formats_(disk_) {
        HelpContext = HelpTopic::GraphicOptions;
        auto* layout = new QVBoxLayout(Body());
        // The header comes first because filling the rows changes their type lists, and that calls
        // ShowInHeader, which needs the three labels.
        layout->addLayout(MakeHeader());
        layout->addLayout(MakeRows());
        connect(AddSideButton("F9 = Help", "Explains this window"), &QPushButton::clicked, this,
                [this] { ShowLongHelp(); });
        connect(AddSideButton("!", "Chart Samples"), &QPushButton::clicked, this,
                [this] { ShowSampleGallery(work_); });
        connect(AddSideButton("Con&figure", "Changes how each type of chart looks"),
                &QPushButton::clicked, this, [this] {
                    ConfigureCharts(work_);
                    configured_ = true;
                });
        Button* ok = AddButton("&OK", "Click to confirm the parameters described above");
        ok->setDefault(true);
        connect(ok, &QPushButton::clicked, this, [this] { Confirm(); });
        cancel_ = AddButton("&Cancel", "Click to exit this screen");
        connect(cancel_, &QPushButton::clicked, this, &QDialog::reject);
        WhenFocusMoves(&open_,
                       [this](QWidget* left, QWidget* entered) { FollowFocus(left, entered); });
        // Filling the rows may have left another row in the header, so it is set to the first one
        // again, where the focus starts.
        ShowInHeader(rows_.front());
        rows_.front().Chart->setFocus();
        // Taken last, when all rows are filled, so that what the window itself put into the
        // controls doesn't count as a change.
        opened_ = Entries();
    }

    // Charts may look otherwise, whatever becomes of this window.
    bool HasConfigured() const { return configured_; }

  protected:
    bool PreviewKey(QKeyEvent& key) override {
        if (key.key() != Qt::Key_F9) return false;
        ShowLongHelp();
        return true;
    }
    // The entries are compared by value, so a change that has been taken back needs no question.
    bool MayClose() override { return Entries() == opened_ || GivesUpChanges(work_, *this); }

  private:
    // Places in the lists of types and formats.
    struct Look {
        int Type = 0;
        int Format = 0;
    };
    // The text in Chart can differ from Checked until CheckChart has run. Own counts only while
    // UseDefault is ticked; OwnLook picks the right source.
    struct Row {
        std::string Graph;
        TextField* Chart = nullptr;
        Button* Pick = nullptr;
        QCheckBox* UseDefault = nullptr;
        ChoiceList* Type = nullptr;
        ChoiceList* Format = nullptr;
        std::string Checked{};  // the last chart that was found
        Look Own{};             // the planner's, while the lists show the author's

        bool Holds(const QWidget* control) const {
            return control != nullptr &&
                   (control == Chart || control == Pick || control == UseDefault ||
                    control == Type || control == Format);
        }
    };

    // --- What the window shows ------------------------------------------------------------------

    QLayout* MakeHeader() {
        auto* header = new QGridLayout;
        // Puts a caption and its bold value side by side, so the pairs fill columns 0 and 1, then
        // 2 and 3. The value columns 1 and 3 take the spare width.
        const auto add = [&](const char* caption, int row, int column) {
            auto* shown = new QLabel;
            QFont bold = shown->font();
            bold.setBold(true);
            shown->setFont(bold);
            header->addWidget(new QLabel(caption), row, column);
            header->addWidget(shown, row, column + 1);
            return shown;
        };
        graph_ = add("Graph on Tree:", 0, 0);
        type_ = add("Type:", 0, 2);
        chart_ = add("Selected Chart:", 1, 0);
        header->setColumnStretch(1, 1);
        header->setColumnStretch(3, 1);
        return header;
    }

    QLayout* MakeRows() {
        auto* grid = new QGridLayout;
        grid->setVerticalSpacing(2);
        constexpr std::array kHeadings = {"Graph on Tree", "Chart",      "",
                                          "Use Default",   "Chart Type", "Chart Format"};
        for (int column = 0; column < static_cast<int>(kHeadings.size()); ++column) {
            grid->addWidget(MakeHeading(kHeadings[static_cast<std::size_t>(column)], 1), 0, column);
        }
        const std::vector<GraphAssignment> graphs =
            work_.Station.Copies.Read(GraphAssignmentFile, ReadGraphAssignments);
        // If the file holds fewer assignments than there are rows, the rows left over keep the
        // empty chart name that AddRow gave them.
        for (std::size_t i = 0; i < rows_.size(); ++i) {
            AddRow(grid, rows_[i], static_cast<int>(i));
            if (i < graphs.size()) Show(rows_[i], graphs[i]);
        }
        grid->setColumnStretch(1, 1);
        return grid;
    }

    // The connections made here hold a reference to the row. That works because rows_ is an array
    // inside the form, so its rows never move.
    void AddRow(QGridLayout* grid, Row& row, int number) {
        std::vector<std::string> types;
        for (const GraphType& type : GraphTypes()) types.emplace_back(type.Name);
        row.Graph = kGraphs[static_cast<std::size_t>(number)];
        row.Chart = new TextField(60);
        row.Chart->setMinimumWidth(Twips(2655));
        row.Pick = new Button("G", "Choose another chart");
        row.UseDefault = new QCheckBox;
        row.UseDefault->setToolTip("Draw the graph as the chart's author chose");
        row.Type = new ChoiceList(types);
        row.Format = new ChoiceList;
        row.Format->setMinimumWidth(Twips(2900));
        // Each call fills the next column, so the order of the calls below must match the
        // headings. Grid row 0 holds the headings, which puts graph 0 into grid row 1.
        auto place = [&, column = 0](QWidget* control, const char* name = "") mutable {
            if (*name != 0) control->setAccessibleName(Shown(row.Graph + ": " + name));
            grid->addWidget(control, number + 1, column++);
        };
        place(new QLabel(Shown(row.Graph)));
        place(row.Chart, "Chart");
        place(row.Pick, "Choose a chart");
        place(row.UseDefault, "Use Default");
        place(row.Type, "Chart Type");
        place(row.Format, "Chart Format");
        grid->setAlignment(row.UseDefault, Qt::AlignCenter);
        connect(row.Chart, &QLineEdit::textChanged, row.Chart, &QWidget::setToolTip);
        connect(row.Pick, &QPushButton::clicked, this, [this, &row] { PickChart(row); });
        // A new type refills the formats of the row, so whoever sets both must set the type first.
        connect(row.Type, &QComboBox::currentIndexChanged, this, [this, &row](int type) {
            ListFormats(row, type);
            ShowInHeader(row);
        });
        // On ticking, the planner's choice must be saved before Show overwrites the lists with the
        // author's. On unticking, the saved choice goes back into the lists.
        connect(row.UseDefault, &QCheckBox::toggled, this, [this, &row](bool byAuthor) {
            if (byAuthor) KeepOwnLook(row);
            row.Type->setEnabled(!byAuthor);
            row.Format->setEnabled(!byAuthor);
            Show(row, byAuthor ? LookOfAuthor(row) : row.Own);
        });
        // The type list got its first choice before the connection above existed, so the formats
        // that go with it are listed here by hand.
        ListFormats(row, row.Type->currentIndex());
    }

    // The order counts. The chart comes first because the author's look is read from it, and the
    // lists come before the box because ticking it copies them into Own. Ticking earlier would
    // save the wrong look as the planner's.
    void Show(Row& row, const GraphAssignment& graph) {
        SetChart(row, graph.ChartName);
        Show(row, Look{graph.ChartType, graph.FormatIndex});
        row.UseDefault->setChecked(graph.UseDefault);
    }

    // The type goes first, since changing it refills the formats and would lose a format already
    // chosen. Going from another type to type 0 with format 3, the refill first selects format 1,
    // then the second call selects 3. A place outside the list, such as 7 among 5 formats, clears
    // the choice.
    static void Show(Row& row, const Look& look) {
        const auto choose = [](ChoiceList& list, int place) {
            list.setCurrentIndex(place >= 0 && place < list.count() ? place : -1);
        };
        choose(*row.Type, look.Type);
        choose(*row.Format, look.Format);
    }

    static Look LookIn(const Row& row) {
        return {row.Type->currentIndex(), row.Format->currentIndex()};
    }

    // Without a format there is nothing to keep: then the usual one waits for the planner.
    static void KeepOwnLook(Row& row) {
        // The two zeros also let a row with a ticked box pass IsComplete, which refuses a format
        // below 0.
        row.Own = row.Format->currentIndex() < 0 ? Look{} : LookIn(row);
    }

    // While the box is ticked the lists show the author's look, which must not be taken for the
    // planner's.
    static Look OwnLook(const Row& row) {
        return row.UseDefault->isChecked() ? row.Own : LookIn(row);
    }

    // Nothing when the chart tells its style only as it is made.
    Look LookOfAuthor(const Row& row) const {
        // Reads the script of Checked, not of the text in the field, so a name still being typed
        // has no effect. Without a style both places are -1, which leaves both lists without a
        // choice.
        const std::optional<int> style = StyleOfScript(ScriptOf(row.Checked));
        return style ? Look{GraphTypeOfStyle(*style), FormatOfStyle(*style)} : Look{-1, -1};
    }

    // Lists only the formats of the given type, so a format's place counts within that type and
    // not within all formats. If a type's formats stand at places 4, 5 and 6 of the whole, its
    // format 1 is the one at 5. Without a type the list is empty.
    void ListFormats(Row& row, int type) {
        std::vector<std::string> names;
        for (const ChartFormat& format : formats_.All()) {
            // The test for a negative type must come first, as it keeps -1 from being used as an
            // index.
            if (type < 0 || format.Kind != GraphTypes()[static_cast<std::size_t>(type)].Formats) {
                continue;
            }
            names.push_back(format.Name);
        }
        row.Format->SetChoices(names);
        if (type == kVerticalBars) row.Format->setCurrentIndex(kLabeledBars);
    }

    void ShowInHeader(const Row& row) {
        graph_->setText(Shown(row.Graph));
        chart_->setText(row.Chart->text());
        type_->setText(row.Type->currentText());
    }

    // All that the planner can change here.
    std::vector<std::string> Entries() const {
        std::vector<std::string> entries;
        for (const Row& row : rows_) {
            entries.push_back(row.Chart->Text());
            const Look own = OwnLook(row);
            for (const int choice : {int(row.UseDefault->isChecked()), own.Type, own.Format}) {
                entries.push_back(std::to_string(choice));
            }
        }
        return entries;
    }

    void ShowLongHelp() {
        const WindowHelp::Page page = WindowHelp(disk_, "Graphic Options").Find(0);
        page.Text.empty() ? QApplication::beep() : ShowHelpText(page.Title, page.Text);
    }

    // --- Which chart ----------------------------------------------------------------------------

    // A typed name is checked when the planner goes on, but not when he leaves the window or is
    // about to pick a chart anyway.
    void FollowFocus(const QWidget* left, const QWidget* entered) {
        if (entered == nullptr || entered->window() != this) return;
        for (Row& row : rows_) {
            if (row.Holds(entered)) ShowInHeader(row);
            if (left != row.Chart || entered == cancel_ || entered == row.Pick) continue;
            // CheckChart may open a message and then a file dialog, so it is handed to AfterEvent
            // instead of being run in the middle of the focus change.
            AfterEvent(this, [this, &row] { CheckChart(row); });
        }
    }

    // Charts in picked_ come first because they are not in the charts folder until Store has run.
    // A chart that can't be found or read gives an empty script.
    std::string ScriptOf(const std::string& chart) const {
        const auto picked = picked_.find(chart);
        if (picked != picked_.end()) return picked->second;
        const std::vector<Path> present = FindCharts(disk_, chart);
        return present.empty() ? "" : disk_.TryRead(present.front()).value_or("");
    }

    // Checked must be set before the author's look is asked for, since LookOfAuthor reads the
    // script of that name.
    void SetChart(Row& row, const std::string& name) {
        row.Chart->SetText(name);
        row.Checked = name;
        if (row.UseDefault->isChecked()) Show(row, LookOfAuthor(row));
    }

    // A picked chart counts as present although its file is not written before OK.
    bool IsThere(const std::string& chart) const {
        return picked_.contains(chart) || !FindCharts(disk_, chart).empty();
    }

    // Shows the problem and asks whether to go on to choosing a file; true stands for the OK
    // button.
    bool Offers(const std::string& problem) {
        return work_.Station.Planner().Show(problem, ErrorTitle, Icon::Critical,
                                            Buttons::OkCancel) == Answer::Ok;
    }

    // False when the name was refused.
    bool CheckChart(Row& row) {
        // A name equal to Checked passes without a search, even if its file has gone; HasAllCharts
        // finds that out on OK. An empty name passes too, so that the planner can move on, and is
        // refused by IsComplete.
        const std::string name(Trim(row.Chart->Text()));
        if (name == row.Checked) return true;
        if (name.empty() || IsThere(name)) {
            SetChart(row, name);
            return true;
        }
        // Recognizes a name typed with an extension of three letters. In "Worth.chx" the dot is at
        // 5 and the length is 9, so 5 + 4 fits, and "Worth" is then looked up.
        const std::size_t extension = name.rfind('.');
        const bool hasExtension = extension != std::string::npos && extension + 4 == name.size() &&
                                  IsThere(name.substr(0, extension));
        // The field is put right before the message appears, so another check of this row passes
        // at once instead of asking again. Without a usable name it returns to the last chart that
        // was found.
        SetChart(row, hasExtension ? name.substr(0, extension) : row.Checked);
        const bool picks =
            hasExtension
                ? Offers(
                      "An entry in this field must not have a file extension. This may not be a "
                      "Quorvel Graphic/Chart file.")
                : Offers(
                      "This file cannot be found in the Quorvel\\Graphs folder.  A Quorvel "
                      "Graph/Chart file must be located in the Quorvel\\Graphs folder and must "
                      "have a file extension of .chx.");
        if (picks) PickChart(row);
        // False even if a chart was picked just now, so Confirm stops and the planner sees the row
        // before pressing OK again.
        return false;
    }

    void PickChart(Row& row) {
        // The dialog starts in the folder of the row's present chart, or in the Graphs folder if
        // there is none. It opens again after each refused file until the planner takes a good one
        // or cancels either the dialog or the message. A refused file leaves the row as it was.
        const std::vector<Path> present = FindCharts(disk_, row.Chart->Text());
        const Path folder =
            present.empty() ? disk_.ProgramDirectory / "Graphs" : present.front().parent_path();
        while (const std::optional<Path> file = work_.Dialogs.AskOpenFile(
                   "Change Chart File...", folder, "Quorvel Zintra Chart Files (*.chx)|*.chx|")) {
            const std::string problem = Take(row, *file);
            if (problem.empty() || !Offers(problem)) break;
        }
        ShowInHeader(row);
    }

    // What is wrong with the file; empty when it is the row's chart now.
    std::string Take(Row& row, const Path& file) {
        if (!SameText(file.extension().string(), ChartExtension)) {
            return "This is not a Quorvel Graphic/Chart file.  The file must have an extension of "
                   ".chx";
        }
        const std::string name = TextFromUtf8(file.stem().string()).value_or("");
        if (!IsChartName(name)) {
            return "The name of a chart can't hold a comma, a quote or a full stop.  Please give "
                   "the file another name.";
        }
        const std::string script = disk_.TryRead(file).value_or("");
        const std::vector<ScriptMistake> mistakes = ReportScript(name, script).Mistakes();
        if (!MakesGraph(script) || !mistakes.empty()) {
            return "This is not a Quorvel Graphic/Chart file." + CrLf + DescribeMistakes(mistakes);
        }
        // A file whose name is already known is accepted only if its text equals the known
        // chart's. Otherwise the row would name one chart and draw another.
        const std::vector<Path> known = FindCharts(disk_, name);
        const bool isOther = known.empty() ? IsPickedOtherwise(row, name, script)
                                           : disk_.TryRead(known.front()) != script;
        if (isOther) {
            return "There is another chart named " + name + ".  Please give the file another name.";
        }
        // Only a chart that is not yet among the known ones needs to be kept for copying. Nothing
        // is written here, so cancelling the window leaves the disk as it was.
        if (known.empty()) picked_[name] = script;
        SetChart(row, name);
        return "";
    }

    // Another row has a chart of this name from another folder: both would get the same file.
    bool IsPickedOtherwise(const Row& row, const std::string& name, const std::string& script) {
        // The row itself is passed over because its earlier pick is about to be replaced. Two rows
        // may share a name if the text is the same.
        return std::ranges::any_of(rows_, [&](const Row& other) {
            const auto picked = picked_.find(std::string(Trim(other.Chart->Text())));
            return &other != &row && picked != picked_.end() && SameText(picked->first, name) &&
                   picked->second != script;
        });
    }

    // --- OK -------------------------------------------------------------------------------------

    void Confirm() {
        // The names are checked again here because one may have been typed without the focus
        // moving on to another field. CheckChart has already told the planner what is wrong, so a
        // refusal just stops.
        for (Row& row : rows_) {
            if (!CheckChart(row)) return;
        }
        // Empty fields are dealt with first; otherwise an empty name would be reported a second
        // time as a missing chart.
        if (!IsComplete() || !HasAllCharts()) return;
        try {
            Store();
            // Reached only if Store didn't throw. After a runtime error the window stays open with
            // its entries, and the planner can try again.
            accept();
        } catch (const RuntimeError& error) {
            const std::string problem = "Saving information has ended due to a Runtime Error." +
                                        CrLf + "Runtime error #  " +
                                        std::to_string(static_cast<int>(error.Number())) + CrLf +
                                        "The runtime error description is: " + error.what();
            work_.Station.Log.WriteLog("Error in Graphic Save: " + problem);
            Refuse(problem);
        }
    }

    void Refuse(const std::string& problem) {
        work_.Station.Planner().Show(problem, ErrorTitle, Icon::Critical);
    }

    // Reports each empty field in a message of its own, counting rows from 1, so index 2 is shown
    // as # 3. The focus then goes to the first one found.
    bool IsComplete() {
        QWidget* missing = nullptr;
        const auto refuse = [&](const char* field, std::size_t row, QWidget* control) {
            Refuse("Chart " + std::string(field) + " field # " + std::to_string(row + 1) +
                   " is empty.  Graphics Option form cannot be saved with an empty Chart " + field +
                   " field.");
            if (missing == nullptr) missing = control;
        };
        for (std::size_t i = 0; i < rows_.size(); ++i) {
            const Row& row = rows_[i];
            if (Trim(row.Chart->Text()).empty()) refuse("name", i, row.Chart);
            // Tests the planner's own look, so a row drawn as the author chose isn't refused when
            // the author's style can't be told.
            if (OwnLook(row).Format < 0) refuse("type", i, row.Type);
        }
        if (missing != nullptr) missing->setFocus();
        return missing == nullptr;
    }

    // Catches the names that CheckChart let pass because they hadn't changed since the window
    // opened, though their charts are no longer there.
    bool HasAllCharts() {
        const Row* missing = nullptr;
        for (std::size_t i = 0; i < rows_.size(); ++i) {
            const std::string name(Trim(rows_[i].Chart->Text()));
            if (IsThere(name)) continue;
            Refuse("An Error has occurred in saving file #" + std::to_string(i + 1) + ":" + name +
                   ".  This file does not exist in the Graphs folder.  Correct the error and try "
                   "saving again.");
            if (missing == nullptr) missing = &rows_[i];
        }
        if (missing != nullptr) missing->Chart->setFocus();
        return missing == nullptr;
    }

    // The style, type and format are the planner's own even when the box is ticked, so his choice
    // is still there when he unticks it another time.
    GraphAssignment AssignmentOf(const Row& row, const std::string& id) const {
        const Look own = OwnLook(row);
        return {id,
                std::string(Trim(row.Chart->Text())),
                StyleOfFormat(own.Type, own.Format),
                row.UseDefault->isChecked(),
                own.Type,
                own.Format};
    }

    // The graphs behind those of the tree are the same at every station.
    void Store() {
        // Starts from the shipped list and replaces only the graphs of the tree, each keeping its
        // shipped Id. The entries behind them are written back as shipped.
        std::vector<GraphAssignment> graphs =
            ReadGraphAssignments(disk_.ReadProgramFile(GraphAssignmentFile.Shipped));
        for (std::size_t i = 0; i < rows_.size(); ++i) {
            graphs[i] = AssignmentOf(rows_[i], graphs[i].Id);
            // Looks up the charts that the rows name now, so a pick that was replaced later is not
            // copied.
            const auto picked = picked_.find(graphs[i].ChartName);
            if (picked == picked_.end()) continue;
            const Path chart = OwnChart(disk_, picked->first);
            disk_.CreateDirectoryPath(chart.parent_path());
            disk_.ReplaceQuietly(chart, picked->second);
        }
        // Written after the charts, so that the list on disk doesn't name a picked chart before
        // its file is there.
        disk_.ReplaceQuietly(work_.Station.Copies.PathOf(GraphAssignmentFile),
                             WriteGraphAssignments(graphs));
        work_.Station.Reports.NameAssignedGraphs(graphs);
    }

    Workplace& work_;
    Files& disk_;
    // Built from disk_, so it has to stay declared after it.
    const ChartFormats formats_;
    QLabel* graph_;  // of the row that the planner is in
    QLabel* type_;
    QLabel* chart_;
    std::array<Row, TreeGraphCount> rows_;
    std::vector<std::string> opened_;  // what the window showed first
    Button* cancel_;
    bool configured_ = false;
    // Holds the scripts themselves. An entry stays when its row gets another chart, so the planner
    // can still type the name again.
    std::map<std::string, std::string> picked_;  // charts from other folders, by name
    // As the last member it is destroyed first, before the rows and the pointers that FollowFocus
    // uses.
    QObject open_;  // the focus also moves while a window is taken down
};

}  // namespace

bool EditGraphicOptions(Workplace& work) {
    GraphicOptionsForm form(work);
    return form.exec() == QDialog::Accepted || form.HasConfigured();
}

}  // namespace zintra
