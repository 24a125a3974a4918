/*
 * Drives the windows for chart settings and the palette through their real controls, then compares
 * what they show with what the settings file holds. A modal window blocks its caller, so each test
 * first hands InNextWindow the steps to take and only then calls ConfigureChartType,
 * ConfigurePalette or another function that opens the window. Answers to questions wait in
 * Planner.Answers, and picks of files, fonts and colours in Dialogs; both have to be filled before
 * the click that needs them. Settings go in through Disk.ReplaceUnflushed and come back through
 * ReadChartSettings, so the before and after of a run can be compared key by key.
 */
#include "graphs/ui/chart_configuration.h"

#include <gmock/gmock.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QFontInfo>
#include <QLineEdit>
#include <QSpinBox>
#include <QTabWidget>
#include <QTest>
#include <QToolButton>
#include <map>
#include <set>

#include "core/tables/window_help.h"
#include "graphs/chart_settings_file.h"
#include "graphs/ui/chart_type_window.h"
#include "graphs/ui/graphic_options.h"
#include "graphs/ui/palette_window.h"
#include "platform/ui/chart_view.h"
#include "tests/ui/controls.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

using testing::IsEmpty;

// Turns a control's state into text, so that states from two openings of a window can be compared.
// Doubles get the six decimals of std::to_string, 45 becoming "45.000000". A control without a
// value, such as a push button, gives an empty text.
std::string ValueOf(const QWidget& edit) {
    if (auto* box = qobject_cast<const QCheckBox*>(&edit)) return box->isChecked() ? "on" : "off";
    if (auto* list = qobject_cast<const QComboBox*>(&edit)) {
        return list->currentText().toStdString();
    }
    if (auto* whole = qobject_cast<const QSpinBox*>(&edit)) return std::to_string(whole->value());
    if (auto* number = qobject_cast<const QDoubleSpinBox*>(&edit)) {
        return std::to_string(number->value());
    }
    if (auto* text = qobject_cast<const QLineEdit*>(&edit)) return text->text().toStdString();
    return "";
}

// Desk is a base, so Folder and Disk exist before File and Apple are worked out from them.
struct ChartConfigurationTest : Desk, testing::Test {
    const Path File = Folder.Name() / "QVG50.INI";
    const Path Apple = Disk.ProgramDirectory / "Graphs" / "Images" / "pigbank.svg";

    // Another value than the one that the control shows.
    void Change(QWidget& edit) {
        // All the dialogs are primed before the kind of control is known, because the click at the
        // end may open any of them, and an unprimed one counts as cancelled.
        Dialogs.Color = 0x2040D0;
        // Each style is flipped and the size moves between 9 and 11, so a second call differs from
        // the first although the family stays Courier New.
        Dialogs.ChangeFont = [](FontChoice& font) {
            font.Font.setFamily("Courier New");
            font.Font.setBold(!font.Font.bold());
            font.Font.setItalic(!font.Font.italic());
            font.Font.setUnderline(!font.Font.underline());
            font.Font.setStrikeOut(!font.Font.strikeOut());
            font.Font.setPointSize(font.Font.pointSize() == 9 ? 11 : 9);
        };
        // Assigning rather than appending drops a file that an earlier change left unused, so the
        // next file window surely gets this one.
        Dialogs.Next = {Apple};
        if (auto* list = qobject_cast<QComboBox*>(&edit)) {
            // Wraps from the last entry to the first: with three entries, index 2 goes to 0. The
            // list must have entries, as their count is the divisor, and needs two of them to
            // change at all.
            list->setCurrentIndex((list->currentIndex() + 1) % list->count());
        } else if (auto* whole = qobject_cast<QSpinBox*>(&edit)) {
            // far away: one step more may not be seen
            const int lowest = whole->minimum();
            // In a range of 1 to 100, a value of 30 goes to 1, and 1 goes to 50.
            whole->setValue(whole->value() > lowest ? lowest : (lowest + whole->maximum()) / 2);
        } else if (auto* number = qobject_cast<QDoubleSpinBox*>(&edit)) {
            // Where negative values are allowed, 45 stands in for the lowest. In a range of 0 to
            // 360, a value of 30 goes to 0, and 0 goes to 180.
            const double lowest = number->minimum() < 0 ? 45 : number->minimum();
            number->setValue(number->value() > lowest ? lowest : number->maximum() / 2);
        } else if (auto* text = qobject_cast<QLineEdit*>(&edit)) {
            text->setText("In today's dollars; 50% = half");
        } else {
            // Whatever is left has to be a button of some kind, since this cast checks nothing. A
            // check box toggles, while a push button may run a whole dialog before click returns.
            static_cast<QAbstractButton&>(edit).click();
        }
        // Lets queued signals and repaints run, so that the caller sees the finished effect of the
        // change.
        QApplication::processEvents();
    }

    // Draws the first ChartView among the window's children and throws if there is none, so a test
    // can't pass by comparing two empty pictures.
    static QImage PreviewIn(QWidget& window) {
        QApplication::processEvents();
        for (QWidget* view : window.findChildren<QWidget*>()) {
            if (dynamic_cast<ChartView*>(view) == nullptr) continue;
            // The fixed size also makes two pictures comparable: images of different sizes are
            // never equal, so a mere change of layout would look like a change of the chart.
            view->setFixedSize(360, 300);  // quick to draw
            return view->grab().toImage();
        }
        throw std::runtime_error("no preview");
    }

    // Whether the preview follows; afterwards the lists and boxes are as they were.
    bool ShowsChange(QWidget& window, const std::vector<Control>& controls, std::size_t place) {
        // One entry per control, with 0 as a filler for those that are no list, keeps the indexes
        // of chosen and controls in step.
        std::vector<int> chosen;
        for (const Control& control : controls) {
            auto* list = qobject_cast<QComboBox*>(control.Edit);
            chosen.push_back(list == nullptr ? 0 : list->currentIndex());
        }
        auto* number = qobject_cast<QSpinBox*>(controls[place].Edit);  // of a font
        const int value = number == nullptr ? 0 : number->value();
        // The focus moves before the first picture is taken, so anything that the focus alone
        // alters is in both pictures and doesn't count as a change.
        controls[place].Edit->setFocus();
        const QImage before = PreviewIn(window);
        Change(*controls[place].Edit);
        const bool shows = PreviewIn(window) != before;
        // Every list goes back, not just the changed one, in case one choice has moved another.
        // Otherwise the next control would be tried under different conditions.
        for (std::size_t i = 0; i < controls.size(); ++i) {
            auto* list = qobject_cast<QComboBox*>(controls[i].Edit);
            if (list != nullptr) list->setCurrentIndex(chosen[i]);
        }
        if (number != nullptr) number->setValue(value);
        // A second click undoes the first one on a check box.
        if (qobject_cast<QCheckBox*>(controls[place].Edit)) Change(*controls[place].Edit);
        // Once the picture is gone, later controls might have nothing to show. The control listed
        // just before this one is clicked to choose a picture again, with Apple as the file, so
        // the order of the controls matters here.
        if (controls[place].Name.ends_with("No Picture")) Change(*controls[place - 1].Edit);
        return shows;
    }
};

// Grounds and frames that can be seen, so that their settings can be too.
std::string Framed(const std::string& section, bool pictures) {
    // Writes the same keys for four areas, each with its own prefix. With pictures, the first area
    // gets TColorStyle=1 and TColorChanges=2; without them it gets 2 and 1. The Picture key is
    // written in both cases, so only the fill decides whether it is used.
    std::string content = "[" + section + "]\r\n";
    for (const std::string area : {"T", "Lg", "Gr", "Ch"}) {
        content += area + "FrameStyle=1\r\n" + area + "FrameShadow=1\r\n" + area +
                   "ColorStyle=" + (pictures ? "1" : "2") + "\r\n" + area +
                   "ColorChanges=" + (pictures ? "2" : "1") + "\r\n" + area +
                   "Picture=Graphs\\Images\\apple.svg\r\n";
    }
    return content + "Legend=True\r\nLabels=True\r\nSides=5\r\n";
}

// The parameter is a place in ChartForms, counted from 0. It is already set when the fixture is
// built, so Form can be bound here, and at() throws for a place beyond the end.
struct EachChartForm : ChartConfigurationTest, testing::WithParamInterface<int> {
    const ChartForm& Form = ChartForms().at(std::size_t(GetParam()));
};

// Tries every control on every tab in two rounds, first with colour fills and then with pictures.
// A control passes if it moved the preview in either round, since some have an effect under only
// one of the fills.
TEST_P(EachChartForm, ShowsEveryChangeInThePreview) {
    std::map<std::string, bool> shown;
    for (const bool pictures : {false, true}) {
        // Each round starts from a fresh file, so nothing from the first round reaches the second.
        Disk.ReplaceUnflushed(File, Framed(Form.Section, pictures));
        InNextWindow([&](QWidget& window) {
            auto* tabs = window.findChild<QTabWidget*>();
            for (int tab = 0; tab < tabs->count(); ++tab) {
                tabs->setCurrentIndex(tab);
                const std::vector<Control> controls = ControlsOn(*tabs->currentWidget());
                for (std::size_t i = 0; i < controls.size(); ++i) {
                    // Asking the map for the name enters it as false. A control that never moves
                    // the preview therefore stays in the map and is reported at the end.
                    bool& shows = shown[tabs->tabText(tab).toStdString() + ", " + controls[i].Name];
                    // What has already been seen to work isn't tried again, which spares two
                    // drawings of the preview.
                    if (!shows) shows = ShowsChange(window, controls, i);
                }
            }
            // 0 is QDialog::Rejected, so the window ends without accepting the changes.
            static_cast<QDialog&>(window).done(0);
        });
        ConfigureChartType(Work, Form);
    }
    shown.erase("Bar Charts, Picture #");  // it only chooses which of them can be changed
    // Without this, a search that found no controls would leave the loop below nothing to check,
    // and the test would pass.
    EXPECT_GT(shown.size(), 40U);
    for (const auto& [name, shows] : shown) EXPECT_TRUE(shows) << name << " changes nothing";
}

// Each value carries the name of its control, so a failed comparison says which one differs. Tabs
// are visited in order, and the last one stays in front afterwards.
std::vector<std::string> ValuesIn(QTabWidget& tabs) {
    std::vector<std::string> values;
    for (int tab = 0; tab < tabs.count(); ++tab) {
        tabs.setCurrentIndex(tab);
        for (const Control& control : ControlsOn(*tabs.currentWidget())) {
            if (control.Name == "Picture #") continue;  // says which is in sight
            values.push_back(control.Name + ": " + ValueOf(*control.Edit));
        }
    }
    return values;
}

// Changes every control and saves, opens the window again to compare what it shows, and finally
// compares the file with its earlier state. This finds values that get lost as well as values that
// slip into another key or section.
TEST_P(EachChartForm, KeepsEveryValueAndNothingElse) {
    // Settings that no field has, and the pictures besides the one that is in sight.
    const std::set<std::string> withoutField{"3D",       "Chart",    "Label",        "Picture0",
                                             "Picture2", "Picture3", "PictureNumber"};
    Disk.ReplaceUnflushed(File, Framed(Form.Section, true));
    // Read before the window opens, as the state that the file is measured against at the end.
    const ChartSettings before = ReadChartSettings(Disk);
    std::vector<std::string> saved;
    InNextWindow([&](QWidget& window) {
        auto* tabs = window.findChild<QTabWidget*>();
        for (int tab = 0; tab < tabs->count(); ++tab) {
            tabs->setCurrentIndex(tab);
            std::vector<Control> controls = ControlsOn(*tabs->currentWidget());
            // Controls of the colour style move behind all others, which keep their order. The
            // picture is thus chosen while the fill still accepts one; the other way round, its
            // change would be lost.
            std::ranges::stable_partition(controls, [](const Control& control) {
                return !control.Name.starts_with("Color Style");  // another fill takes no picture
            });
            for (const Control& control : controls) {
                // Skipped because it would take away the picture that has just been chosen.
                if (!control.Name.ends_with("No Picture")) Change(*control.Edit);
            }
        }
        // The values are collected before Save, while the controls are still there to be read.
        saved = ValuesIn(*tabs);
        ButtonOf(window, "Save")->click();
    });
    ConfigureChartType(Work, Form);
    InNextWindow([&](QWidget& window) {
        // The window is built anew from the file here, so equal values mean that each one was both
        // written and read back.
        EXPECT_EQ(ValuesIn(*window.findChild<QTabWidget*>()), saved);
        static_cast<QDialog&>(window).done(0);
    });
    ConfigureChartType(Work, Form);

    const ChartSettings after = ReadChartSettings(Disk);
    for (const ChartForm& each : ChartForms()) {
        for (const std::string& key : after.Keys(each.Section)) {
            const bool stays = before.Text(each.Section, key) == after.Text(each.Section, key);
            // Both directions are checked. For Bar Charts, Legend has to differ and Label has to
            // stay, while Legend under Line Charts has to stay as well. A new setting without a
            // field must be added to withoutField.
            const bool changes = each.Number == Form.Number && !withoutField.contains(key);
            EXPECT_EQ(stays, !changes) << each.Section << ", " << key;
        }
    }
    // Neither opening nor saving may have brought up a message.
    EXPECT_THAT(Planner.Shown, IsEmpty());
}

// The end is left out, so the places run from 0 to 11. A form added to ChartForms is tested only
// if this end grows with it.
INSTANTIATE_TEST_SUITE_P(All, EachChartForm, testing::Range(0, 12));

// --- Saving and leaving -------------------------------------------------------------------------

QCheckBox* LegendIn(QWidget& window) {
    return FieldOf<QCheckBox>(window, "Show Legend");
}

TEST_F(ChartConfigurationTest, LeavesNoTraceUnlessItSaves) {
    InNextWindow([&](QWidget& window) {
        LegendIn(window)->click();
        // Taken in order, one for each question: Cancel gets No, the first Default No, the second
        // Default Yes, and closing the window Yes.
        Planner.Answers = {Answer::No, Answer::No, Answer::Yes, Answer::Yes};
        ButtonOf(window, "Cancel")->click();
        EXPECT_TRUE(Planner.Said("Discard any changes you have just made"));
        EXPECT_TRUE(window.isVisible());
        ButtonOf(window, "Default")->click();
        EXPECT_FALSE(LegendIn(window)->isChecked()) << "he said No";
        ButtonOf(window, "Default")->click();
        EXPECT_TRUE(LegendIn(window)->isChecked());
        // Default has just turned the legend on again, so this click makes a fresh change for the
        // closing window to ask about.
        LegendIn(window)->click();
        window.close();
    });
    ConfigureChartType(Work, ChartForms()[1]);
    // The test never writes the file itself, so its mere existence would mean that a discarded
    // change was stored.
    EXPECT_FALSE(Disk.FileExists(File));
}

TEST_F(ChartConfigurationTest, SaysWhenItCannotSave) {
    InNextWindow([&](QWidget& window) {
        LegendIn(window)->click();
        // Plays a full disk: each attempt to write throws until the hook is taken away, while the
        // other file steps go on as usual.
        Disk.BeforeStep = [](FileStep step, const Path&) {
            if (step == FileStep::Write) throw RuntimeError(ErrorNumber::DiskFull, "Disk full");
        };
        ButtonOf(window, "Save")->click();
        EXPECT_TRUE(Planner.Said("could not be saved"));
        EXPECT_TRUE(window.isVisible());
        Disk.BeforeStep = nullptr;
        // No answers the question that comes with Apply and keeps the window open. Yes answers the
        // one from Save, which finds nothing new after Apply.
        Planner.Answers = {Answer::No, Answer::Yes};
        ButtonOf(window, "Apply")->click();
        EXPECT_TRUE(Planner.Said("Configuration Saved."));
        EXPECT_TRUE(window.isVisible());
        ButtonOf(window, "Save")->click();
        EXPECT_TRUE(Planner.Said("No changes were made for save."));
    });
    ConfigureChartType(Work, ChartForms()[1]);
    // The legend was clicked only once, before the failed save. Finding it off in the file shows
    // that the failure didn't lose the change and that Apply wrote it.
    EXPECT_FALSE(ReadChartSettings(Disk).IsOn("Bar Charts", "Legend"));
}

// Only the key of the colour style may differ after saving. The colours, the kind of change and
// the picture have to stay in the file, so that the fill can be switched on again as it was.
TEST_F(ChartConfigurationTest, RemembersTheFillThatIsSwitchedOff) {
    const ChartForm& form = ChartForms()[1];
    Disk.ReplaceUnflushed(File, Framed(form.Section, false));
    const ChartSettings before = ReadChartSettings(Disk);
    InNextWindow([](QWidget& window) {
        FieldOf<QComboBox>(window, "Color Style:")->setCurrentIndex(0);
        ButtonOf(window, "Save")->click();
    });
    ConfigureChartType(Work, form);
    const ChartSettings after = ReadChartSettings(Disk);
    std::vector<std::string> changed;
    for (const std::string& key : after.Keys(form.Section)) {
        if (before.Text(form.Section, key) != after.Text(form.Section, key)) changed.push_back(key);
    }
    // ElementsAre with one matcher demands exactly one changed key. Just its ending is compared,
    // because the prefix depends on the area whose field was found.
    EXPECT_THAT(changed, testing::ElementsAre(testing::EndsWith("ColorStyle")));
}

TEST_F(ChartConfigurationTest, OffersOnlyWhatTheFillShows) {
    InNextWindow([&](QWidget& window) {
        auto* tabs = window.findChild<QTabWidget*>();
        tabs->setCurrentIndex(3);
        // Looks the control up anew at each call, so no pointer is kept across a choice that may
        // rearrange the page. A missing name throws and appears in the failure.
        const auto control = [&](const char* name) {
            for (const Control& each : ControlsOn(*tabs->currentWidget())) {
                if (each.Name == name) return each.Edit;
            }
            throw std::runtime_error(name);
        };
        const auto choose = [&](const char* name, int choice) {
            qobject_cast<QComboBox*>(control(name))->setCurrentIndex(choice);
        };
        choose("Color Style:", 0);
        EXPECT_FALSE(control("Frame Style:")->isEnabled());
        EXPECT_FALSE(control("Picture: Change")->isEnabled());
        // This choice alone brings back the frame. The picture also needs Color Changes at its
        // third entry, index 2, which is chosen next.
        choose("Color Style:", 1);
        EXPECT_TRUE(control("Frame Style:")->isEnabled());
        EXPECT_FALSE(control("Picture: Change")->isEnabled());
        choose("Color Style: Color Changes", 2);
        EXPECT_TRUE(control("Picture: Change")->isEnabled());
        static_cast<QDialog&>(window).done(0);
    });
    ConfigureChartType(Work, ChartForms()[3]);
}

TEST_F(ChartConfigurationTest, TurnsOnBehindAFullCircle) {
    InNextWindow([&](QWidget& window) {
        auto* rotation = FieldOf<QDoubleSpinBox>(window, "Rotation");
        rotation->setValue(360);
        // One step up from 360 has to arrive at 0 instead of stopping at the end of the range.
        rotation->stepUp();
        EXPECT_EQ(rotation->value(), 0);
        ButtonOf(window, "Save")->click();
    });
    ConfigureChartType(Work, ChartForms()[3]);
    EXPECT_EQ(ReadChartSettings(Disk).Number("Area Charts", "Rotation"), 0);
}

TEST_F(ChartConfigurationTest, RefusesWhatIsNoPicture) {
    Disk.ReplaceUnflushed(File, Framed("Bar Charts", true));
    InNextWindow([&](QWidget& window) {
        Dialogs.Next = {Disk.ProgramDirectory / "Graphs" / "formats.tsv"};
        ButtonOf(window, "Change")->click();
        EXPECT_TRUE(Planner.Said("formats.tsv is no picture"));
        Planner.Answers = {Answer::Yes};
        ButtonOf(window, "Save")->click();
        // That Save finds nothing to store proves that the refused file left the picture setting
        // as it was.
        EXPECT_TRUE(Planner.Said("No changes were made for save."));
    });
    ConfigureChartType(Work, ChartForms()[1]);
}

TEST_F(ChartConfigurationTest, ShowsWhatCanBeReadOfADamagedFile) {
    // One value is no valid setting, while the next line is sound. The message has to name the
    // section and key of the first, and the second still has to take effect.
    Disk.ReplaceUnflushed(File, "[Bar Charts]\r\n3DShading=some\r\nLegend=False\r\n");
    InNextWindow([&](QWidget& window) {
        EXPECT_TRUE(Planner.Said("Bar Charts, 3DShading"));
        // Registered from inside the outer window's steps, because the form opens only with the
        // click below.
        InNextWindow([&](QWidget& form) {
            EXPECT_FALSE(LegendIn(form)->isChecked());
            static_cast<QDialog&>(form).done(0);
        });
        ButtonOf(window, "Bar Charts")->click();
        window.close();
    });
    ConfigureCharts(Work);
}

// Three windows lie on top of each other, and each registers the steps for the next before its own
// click opens it. The options window ends with Cancel, yet the call returns true because a form
// below it was saved.
TEST_F(ChartConfigurationTest, IsReachedFromGraphicOptions) {
    InNextWindow([&](QWidget& options) {
        InNextWindow([&](QWidget& hub) {
            InNextWindow([&](QWidget& form) {
                LegendIn(form)->click();
                ButtonOf(form, "Save")->click();
            });
            ButtonOf(hub, "Line Charts")->click();
            ButtonOf(hub, "Close")->click();
        });
        ButtonOf(options, "Configure")->click();
        ButtonOf(options, "Cancel")->click();
    });
    EXPECT_TRUE(EditGraphicOptions(Work));  // the charts in sight are to be drawn anew
    EXPECT_FALSE(ReadChartSettings(Disk).IsOn("Line Charts", "Legend"));
}

// The font window can't show a font that the computer lacks, and begins with another one.
TEST_F(ChartConfigurationTest, ChangesOfAFontOnlyWhatIsChosen) {
    // The expectations at the end show how these values are read: -1 counts as on, and &H102030 is
    // the hexadecimal 0x102030.
    Disk.ReplaceUnflushed(File,
                          "[Line Charts]\r\nTFont=No Such Font\r\nTFontSize=16\r\n"
                          "TFontBold=-1\r\nTFontColor=&H102030\r\n");
    Dialogs.ChangeFont = [](FontChoice& font) {
        // QFontInfo names the font that is really used. Equal names mean that the dialog starts
        // with a family the computer has, in place of the missing one.
        EXPECT_EQ(font.Font.family(), QFontInfo(font.Font).family());
        EXPECT_TRUE(font.Font.bold());
        EXPECT_EQ(font.Font.pointSize(), 16);
        font.Font.setPointSize(20);
    };
    InNextWindow([&](QWidget& window) {
        auto* tabs = window.findChild<QTabWidget*>();
        tabs->setCurrentIndex(1);
        ButtonOf(*tabs->currentWidget(), "Change Font")->click();
        ButtonOf(window, "Save")->click();
    });
    ConfigureChartType(Work, ChartForms()[2]);
    const ChartSettings settings = ReadChartSettings(Disk);
    // The dialog changed only the size, from 16 to 20. The name from the file has to survive,
    // although the dialog was working with a substitute.
    EXPECT_EQ(settings.Text("Line Charts", "TFont"), "No Such Font");
    EXPECT_EQ(settings.Text("Line Charts", "TFontSize"), "20");
    EXPECT_TRUE(settings.IsOn("Line Charts", "TFontBold"));
    EXPECT_EQ(settings.Color("Line Charts", "TFontColor"), 0x102030U);
}

// --- The palette --------------------------------------------------------------------------------

TEST_F(ChartConfigurationTest, TakesTheLimitForANumberBeyondIt) {
    InNextWindow([&](QWidget& window) {
        QWidget& page = *window.findChild<QTabWidget*>()->currentWidget();
        for (const auto& [name, typed, taken] :
             {std::tuple("Data Point", "17", 16), {"Red", "300", 255}, {"Green", "90", 90}}) {
            auto* field = FieldOf<QDoubleSpinBox>(page, name);
            field->selectAll();
            // Typed key by key, because setValue would bring the number into range by itself and
            // never test how the field treats typing.
            QTest::keyClicks(field, typed);
            EXPECT_EQ(field->value(), taken) << name;
        }
        ButtonOf(window, "Save")->click();
    });
    ConfigurePalette(Work);
    // Data Point 16 is entry 15, counted from 0. Shifting out the blue byte leaves red and green:
    // 255 is 0xFF and 90 is 0x5A, together 0xFF5A.
    EXPECT_EQ(ReadChartSettings(Disk).Palette()[15].Color >> 8, 0xFF5AU);
}

TEST_F(ChartConfigurationTest, ShowsEveryMarkerToChooseFrom) {
    InNextWindow([&](QWidget& window) {
        window.findChild<QTabWidget*>()->setCurrentIndex(2);
        InNextWindow([](QWidget& markers) {
            Screenshot(markers, "select-marker");
            std::set<std::string> pictures;
            const QList<QToolButton*> choices = markers.findChildren<QToolButton*>();
            for (const QToolButton* choice : choices) {
                const QImage picture = choice->icon().pixmap(choice->iconSize()).toImage();
                // The raw pixels serve as the key, so choices that look the same fall together in
                // the set.
                pictures.emplace(reinterpret_cast<const char*>(picture.constBits()),
                                 picture.sizeInBytes());
            }
            // At most two choices may be lost to equal pictures: 20 buttons need at least 18
            // different ones.
            EXPECT_GE(pictures.size() + 2, static_cast<std::size_t>(choices.size()));
            static_cast<QDialog&>(markers).done(0);
        });
        ButtonOf(window, "Select Marker...")->click();
        static_cast<QDialog&>(window).done(0);
    });
    ConfigurePalette(Work);
}

// Changes the blue of point 5 on the first tab and the pattern of point 16 on the second, then
// checks all entries of the palette, so a change that lands on a neighbour is noticed.
TEST_F(ChartConfigurationTest, ChangesOneSeriesOfThePalette) {
    const ChartPalette before = ReadChartSettings(Disk).Palette();
    InNextWindow([&](QWidget& window) {
        // Searches only the tab in front, since the tabs have fields of the same name. After a
        // change of tab, the same call gives another field.
        const auto field = [&](const char* name) {
            return FieldOf<QDoubleSpinBox>(*window.findChild<QTabWidget*>()->currentWidget(), name);
        };
        EXPECT_EQ(field("Red")->value(), before[0].Color >> 16);
        field("Data Point")->setValue(5);
        field("Blue")->setValue(1);
        field("Data Point")->setValue(16);
        // One step beyond the last point comes round to the first.
        field("Data Point")->stepUp();
        EXPECT_EQ(field("Data Point")->value(), 1);

        window.findChild<QTabWidget*>()->setCurrentIndex(1);
        // Lets the new tab be laid out first, as the click below is reckoned from the width and
        // height of the view.
        QApplication::processEvents();
        for (QWidget* view : window.findChildren<QWidget*>()) {  // a click on the last bar
            if (dynamic_cast<ChartView*>(view) == nullptr) continue;
            QTest::mouseClick(view, Qt::LeftButton, {}, {view->width() - 24, view->height() / 2});
        }
        EXPECT_EQ(field("Data Point")->value(), 16);
        InNextWindow([&](QWidget& patterns) {
            Screenshot(patterns, "select-pattern");
            // Buttons are counted from 0, and so are the patterns: the button at 17 has to give
            // pattern 17.
            patterns.findChildren<QToolButton*>().at(17)->click();
        });
        ButtonOf(window, "Select Pattern...")->click();
        EXPECT_EQ(field("Pattern")->value(), 17);
        ButtonOf(window, "Save")->click();
    });
    ConfigurePalette(Work);
    const ChartPalette after = ReadChartSettings(Disk).Palette();
    for (std::size_t i = 0; i < before.size(); ++i) {
        // The mask keeps red and green and clears blue, then 1 is put in: 0x2040D0 would become
        // 0x204001.
        EXPECT_EQ(after[i].Color, i == 4 ? (before[i].Color & 0xFFFF00) | 1 : before[i].Color);
        EXPECT_EQ(after[i].Pattern, i == 15 ? 17 : before[i].Pattern);
        EXPECT_EQ(after[i].Mark, before[i].Mark);
    }
}

// --- Help ---------------------------------------------------------------------------------------

TEST_F(ChartConfigurationTest, ExplainsEveryTab) {
    // Pages of the help are counted from 1, unlike the tab indexes elsewhere in these tests.
    const auto check = [&](const std::string& name, int tabs) {
        const WindowHelp help(Disk, name);
        for (int tab = 1; tab <= tabs; ++tab) {
            const WindowHelp::Page page = help.Find(tab);
            EXPECT_THAT(page.Title, testing::StartsWith("Help on")) << name << tab;
            EXPECT_THAT(page.Text,
                        testing::HasSubstr("FIELD DESCRIPTIONS FOR THIS TAB :\r\n\r\n "));
            EXPECT_THAT(page.Text, testing::EndsWith("for the tab that is currently displayed."));
            EXPECT_THAT(page.Text, testing::Not(testing::HasSubstr("{")));
        }
    };
    for (const ChartForm& form : ChartForms()) check(form.Name, 5);
    check("Colors, Patterns, Markers", 3);
}

// --- Looks --------------------------------------------------------------------------------------

TEST_F(ChartConfigurationTest, ShowsAllCaptions) {
    const auto lookAt = [](const std::string& name) {
        // The name is captured by value because these steps run only when the window opens, after
        // lookAt has returned and its parameter may be gone.
        InNextWindow([name](QWidget& window) {
            auto* tabs = window.findChild<QTabWidget*>();
            // A window without tabs counts as a single page and gives one picture.
            for (int tab = 0; tab < (tabs == nullptr ? 1 : tabs->count()); ++tab) {
                if (tabs != nullptr) tabs->setCurrentIndex(tab);
                QApplication::processEvents();
                Screenshot(window, (name + "-" + std::to_string(tab + 1)).c_str());
            }
            static_cast<QDialog&>(window).done(0);
        });
    };
    for (const ChartForm& form : ChartForms()) {
        // Keeps the section up to its first space, so "Bar Charts" gives pictures named
        // chart-Bar-1, chart-Bar-2 and so on.
        lookAt("chart-" + form.Section.substr(0, form.Section.find(' ')));
        ConfigureChartType(Work, form);
    }
    lookAt("chart-palette");
    ConfigurePalette(Work);
    lookAt("chart-configuration");
    ConfigureCharts(Work);
}

}  // namespace
}  // namespace zintra
