#include <gmock/gmock.h>

#include <QCheckBox>
#include <QPrintDialog>
#include <QPrintPreviewDialog>
#include <QPrintPreviewWidget>
#include <QPrinter>
#include <QRadioButton>
#include <QRegularExpression>
#include <QTabWidget>
#include <QTest>
#include <algorithm>

#include "core/report_options.h"
#include "dialogs/settings/printer_draft.h"
#include "dialogs/settings/printer_options_form.h"
#include "platform/ui/fields.h"
#include "platform/ui/sheet_print.h"
#include "reports/report_book.h"
#include "reports/ui/letter_report_view.h"
#include "reports/ui/report_printer.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"
#include "tests/ui/pdf_text.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

constexpr const char* kConfigurations = "Custom Printer Configuration";

class PrinterOptionsTest : public testing::Test, protected Desk {
  protected:
    void SetUp() override {
        ASSERT_TRUE(Document.LoadPlanFile(Disk.ProgramDirectory / "Plans" / "Sample.zin"));
        Results.Recalculate();
    }

    static void ShowPage(QWidget& window, int page) {
        window.findChild<QTabWidget*>()->setCurrentIndex(page);
    }
    static void Choose(QWidget& window, const char* caption, const char* choice) {
        auto* list = FieldOf<ChoiceList>(window, caption);
        list->setCurrentIndex(list->findText(choice));
        EXPECT_EQ(list->currentText(), choice);
    }
    static void Click(QWidget& window, const char* option) {
        for (auto* button : window.findChildren<QRadioButton*>()) {
            if (button->text() == option) return button->click();
        }
        ADD_FAILURE() << "no option " << option;
    }
    static void SaveAs(QWidget& window, const char* name) {
        InNextWindow([name](QWidget& question) {
            TypeInto(question, "Name", name);
            ButtonOf(question, "OK")->click();
        });
        ButtonOf(window, "Save As...")->click();
    }

    // The first page of a report as it leaves the printer, with the place of each word in points.
    std::string Printed() {
        const auto report = LoadReportBook(Household, Results.Results(), {});
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFormat(QPrinter::PdfFormat);
        ChoosePrinter(Work, printer);
        const QString file = QString::fromStdString((Folder.Name() / "report.pdf").string());
        printer.setOutputFileName(file);
        SetUpPrinter(report->Active(), printer);
        EXPECT_TRUE(PrintSheet(report->Active(), printer));
        return WordsOf(file);
    }
    std::string PrintedLetter() {
        LetterReportView view(Work);
        view.Show({{}, {"Dear client"}}, "Letter");
        std::string printed;
        InNextWindow([&](QWidget& preview) { printed = Printed(preview); });
        view.Perform(ReportAction::Print);
        return printed;
    }
    // From a preview, which is closed then.
    std::string Printed(QWidget& window) {
        const QString file = QString::fromStdString((Folder.Name() / "preview.pdf").string());
        auto& preview = dynamic_cast<QPrintPreviewDialog&>(window);
        preview.printer()->setOutputFormat(QPrinter::PdfFormat);
        preview.printer()->setOutputFileName(file);
        preview.findChild<QPrintPreviewWidget*>()->print();
        preview.close();
        return WordsOf(file);
    }
    static std::string WordsOf(const QString& file) { return PdfText(file, {"-bbox", "-l", "1"}); }
    // Of the first word that says so.
    static QRectF PlaceOf(const std::string& word, const std::string& printed) {
        const QRegularExpression place(QString::fromStdString(
            "xMin=\"(.*)\" yMin=\"(.*)\" xMax=\"(.*)\" yMax=\"(.*)\">" + word + "<"));
        const auto found = place.match(QString::fromStdString(printed));
        EXPECT_TRUE(found.hasMatch()) << word;
        const auto number = [&](int group) { return found.captured(group).toDouble(); };
        return {QPointF(number(1), number(2)), QPointF(number(3), number(4))};
    }

    std::string Stored() { return Disk.Read(Copies.PathOf(PrinterFile)); }
};

TEST_F(PrinterOptionsTest, PrintsMoreYearsOnAPageAndFiguresOnAll) {
    std::size_t before = 100;
    for (const char* width : {"80", "132", "200", "400"}) {
        Household.ReportOptions[ReportOption::LineWidth] = width;
        const auto report = LoadReportBook(Household, Results.Results(), {});
        const Sheet& sheet = report->Active();
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFormat(QPrinter::PdfFormat);
        ChoosePrinter(Work, printer);
        SetUpPrinter(sheet, printer);
        const QSizeF room = printer.pageLayout().paintRect(QPageLayout::Point).size();
        const SheetPages print(sheet, SheetSizes(sheet), room);
        for (const SheetPage& page : print.Pages) {
            EXPECT_TRUE(std::ranges::any_of(page.Rows, [&](int row) {
                return std::ranges::any_of(page.Columns, [&](int column) {
                    return sheet.KindOf(row, column) == CellKind::Number;
                });
            })) << width;
        }
        if (width == std::string("400")) break;  // too many to be read
        EXPECT_LT(print.Pages.size(), before) << width;
        before = print.Pages.size();
    }
}

TEST_F(PrinterOptionsTest, PrintsAPageOnOneSheetOfPaperInAnySize) {
    for (const int size : {8, 10, 12, 16}) {
        for (PrinterFont& font : CurrentPrinter.Fonts) font.Size = size;
        const Workbook book = *LoadReportBook(Household, Results.Results(), {});
        const Sheet& sheet = book.Active();
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFormat(QPrinter::PdfFormat);
        ChoosePrinter(Work, printer);
        SetUpPrinter(sheet, printer);
        const QSizeF room = printer.pageLayout().paintRect(QPageLayout::Point).size();
        for (const SheetPage& page : SheetPages(sheet, SheetSizes(sheet), room).Pages) {
            EXPECT_EQ(std::ssize(page.Columns), sheet.LastColumn()) << size;
        }
    }
}

TEST_F(PrinterOptionsTest, KeepsEachFieldAcrossARestart) {
    const std::string untouched = CurrentPrinter.Name;
    InNextWindow([](QWidget& window) {
        Screenshot(window, "printer-fonts");
        SaveAs(window, "Letterhead");
        Click(window, "Report Title");
        Choose(window, "Font Size:", "20");
        FieldOf<QCheckBox>(window, "Italic")->click();
        Click(window, "Footnote");
        FieldOf<QCheckBox>(window, "Bold")->click();
        FieldOf<QCheckBox>(window, "Underline")->click();
        ShowPage(window, 1);
        Screenshot(window, "printer-page");
        TypeInto(window, "Number of Lines per Page- Portrait", "50");
        TypeInto(window, "Number of Lines per Page-Landscape", "41");
        TypeInto(window, "Number of Chars per Line", "94");
        TypeInto(window, "TOP Margin (inch)", "1.5");
        TypeInto(window, "BOTTOM Margin (inch)", "0");
        TypeInto(window, "LEFT Margin  (inch)", "1.25");
        TypeInto(window, "RIGHT Margin (inch)", "0.4");
        ShowPage(window, 2);
        Screenshot(window, "printer-orientation");
        Click(window, "Landscape");
        ButtonOf(window, "OK")->click();
    });
    EXPECT_TRUE(EditPrinterOptions(Work, true));
    const Station restarted(Disk, TestDate);
    const PrinterDefinition& now = restarted.CurrentPrinter;
    EXPECT_EQ(now, CurrentPrinter);
    EXPECT_EQ(now.Name, "Letterhead");
    EXPECT_EQ(now.Fonts[1], (PrinterFont{"Arial", 20, 1, 1, 0}));
    EXPECT_EQ(now.Fonts[2], (PrinterFont{"Arial", 11, 1, 0, 0})) << "copied, not seen";
    EXPECT_EQ(now.Fonts[4], (PrinterFont{"Arial", 8, 1, 0, 1}));
    EXPECT_EQ(now.LinesPerPage, 50);
    EXPECT_EQ(now.LinesLandscape, 41);
    EXPECT_EQ(now.CharsPerLine, 94);
    EXPECT_EQ(now.TopMargin, 1.5);
    EXPECT_EQ(now.BottomMargin, 0);
    EXPECT_EQ(now.LeftMargin, 1.25);
    EXPECT_EQ(now.RightMargin, 0.4);
    EXPECT_EQ(now.Orientation, 0);
    EXPECT_EQ(LoadPrinterDefinitions(Copies).front().Name, untouched);
    EXPECT_EQ(LoadPrinterDefinitions(Copies).front().LinesPerPage, 66);
}

TEST_F(PrinterOptionsTest, PrintsFromThePreviewByKeys) {
    LetterReportView view(Work);
    view.Show({{}, {"Dear client"}}, "Letter");
    bool asked = false;
    InNextWindow([&](QWidget& preview) {
        InNextWindow([&](QWidget& window) {
            asked = qobject_cast<QPrintDialog*>(&window) != nullptr;
            window.close();
        });
        QTest::keyClick(&preview, Qt::Key_P, Qt::ControlModifier);
        preview.close();
    });
    view.Perform(ReportAction::Print);
    EXPECT_TRUE(asked);
}

TEST_F(PrinterOptionsTest, TakesEffectOnPaper) {
    const auto change = [this](std::function<void(QWidget&)> act) {
        InNextWindow([&](QWidget& window) {
            act(window);
            ButtonOf(window, "OK")->click();
        });
        EXPECT_TRUE(EditPrinterOptions(Work, true));
        return Printed();
    };
    const std::string before = Printed();
    const QRectF title = PlaceOf("Income", before);
    const QRectF greeting = PlaceOf("Dear", PrintedLetter());

    const std::string moved = change([](QWidget& window) {
        ShowPage(window, 1);
        TypeInto(window, "TOP Margin (inch)", "1.6");
        TypeInto(window, "LEFT Margin  (inch)", "1.25");
    });
    EXPECT_NEAR(PlaceOf("Income", moved).left() - title.left(), 36, 1);
    EXPECT_NEAR(PlaceOf("Income", moved).top() - title.top(), 72, 3);

    EXPECT_NEAR(PlaceOf("Dear", PrintedLetter()).left() - greeting.left(), 18, 1);
    EXPECT_NEAR(greeting.left(), 72, 1) << "never less";

    const std::string larger = change([](QWidget& window) {
        Click(window, "Report Title");
        Choose(window, "Font Size:", "24");
    });
    EXPECT_GT(PlaceOf("Income", larger).height(), title.height() * 1.3);

    const std::string wider = change([](QWidget& window) {
        ShowPage(window, 1);
        TypeInto(window, "Number of Chars per Line", "110");
    });
    EXPECT_FALSE(before.find(">2023<") < before.size());
    EXPECT_TRUE(wider.find(">2023<") < wider.size()) << "more years on a page";

    const std::string turned =
        change([](QWidget& window) { Choose(window, kConfigurations, "Landscape"); });
    EXPECT_TRUE(before.find("page width=\"612") < before.size());
    EXPECT_TRUE(turned.find("page width=\"792") < turned.size());
}

TEST_F(PrinterOptionsTest, CancelLeavesNoTrace) {
    const std::string stored = Stored();
    const PrinterDefinition inForce = CurrentPrinter;
    Planner.Answers = {Answer::No, Answer::Yes};
    InNextWindow([&](QWidget& window) {
        SaveAs(window, "Letterhead");
        Click(window, "Heading");
        Choose(window, "Font Size:", "36");
        TypeInto(window, "Number of Chars per Line", "95");
        InNextWindow([&](QWidget& preview) {
            EXPECT_EQ(CurrentPrinter.Name, "Letterhead");
            EXPECT_EQ(CurrentPrinter.Fonts[3].Size, 36);
            Screenshot(preview, "printer-test");
            const std::string printed = Printed(preview);
            EXPECT_TRUE(printed.find("89012345<") < printed.size()) << "a ruler up to 95";
            EXPECT_TRUE(printed.find("Footnote") < printed.size());
        });
        ButtonOf(window, "Test")->click();
        EXPECT_EQ(CurrentPrinter, inForce);
        ButtonOf(window, "Cancel")->click();
        EXPECT_TRUE(window.isVisible()) << "he went back";
        ButtonOf(window, "Cancel")->click();
    });
    EXPECT_FALSE(EditPrinterOptions(Work, true));
    EXPECT_EQ(CurrentPrinter, inForce);
    EXPECT_EQ(Stored(), stored);
    EXPECT_EQ(Station(Disk, TestDate).CurrentPrinter, inForce);

    Planner.Shown.clear();
    InNextWindow([&](QWidget& window) {
        EXPECT_FALSE(ButtonOf(window, "Test")->isEnabled()) << "without a plan";
        ButtonOf(window, "Cancel")->click();
    });
    EXPECT_FALSE(EditPrinterOptions(Work, false));
    EXPECT_TRUE(Planner.Shown.empty()) << "nothing was changed";
}

TEST_F(PrinterOptionsTest, RefusesWhatCantBePrintedWithOrStored) {
    const std::string stored = Stored();
    const PrinterDefinition inForce = CurrentPrinter;
    InNextWindow([&](QWidget& window) {
        ShowPage(window, 1);
        struct Case {
            const char* Field;
            const char* Wrong;
            const char* Told;
            const char* Right;
        };
        for (const auto& [field, wrong, told, right] :
             {Case{"Number of Lines per Page- Portrait", "12", "a number from 30 to 99", "60"},
              {"Number of Chars per Line", "", "Number of Chars per Line: please enter", "80"},
              {"TOP Margin (inch)", "9", "top and bottom margins leave no room", "1"},
              {"LEFT Margin  (inch)", "6", "left and right margins leave no room", "1"}}) {
            TypeInto(window, field, wrong);
            ShowPage(window, 0);
            ButtonOf(window, "OK")->click();
            EXPECT_TRUE(Planner.Said(told)) << field;
            EXPECT_EQ(window.focusWidget()->accessibleName().toStdString(), field);
            TypeInto(window, field, right);
        }
        for (const char* file : {"PDS.QVN", ""}) {  // the second one is the setup
            Planner.Shown.clear();
            Disk.BeforeStep = [&](FileStep step, const Path& path) {
                const bool isPrinters = path == Copies.PathOf(PrinterFile);
                if (step != FileStep::Write || isPrinters != (*file != 0)) return;
                throw RuntimeError(ErrorNumber::DiskFull, "The disk is full");
            };
            Choose(window, kConfigurations, "Landscape");
            ButtonOf(window, "OK")->click();
            EXPECT_TRUE(Planner.Said("are not saved")) << file;
            Disk.BeforeStep = {};
            EXPECT_EQ(Stored(), stored);
        }
        Planner.Answers = {Answer::Yes};
        ButtonOf(window, "Cancel")->click();
    });
    EXPECT_FALSE(EditPrinterOptions(Work, true));
    EXPECT_EQ(CurrentPrinter, inForce);
    EXPECT_EQ(Station(Disk, TestDate).CurrentPrinter, inForce);
}

TEST_F(PrinterOptionsTest, KeepsConfigurationsApart) {
    Planner.Answers = {Answer::No, Answer::Yes};
    InNextWindow([&](QWidget& window) {
        Click(window, "Footnote");
        Choose(window, "Font Size:", "14");
        Choose(window, kConfigurations, "Landscape");  // without the change
        EXPECT_TRUE(Planner.Said("Save changes to the current configuration: Portrait."));
        EXPECT_EQ(FieldOf<ChoiceList>(window, "Font Size:")->currentText(), "8");
        Choose(window, "Font Size:", "12");
        Choose(window, kConfigurations, "Portrait");  // with it
        InNextWindow([&](QWidget& question) {
            TypeInto(question, "Name", "Landscape");
            InNextWindow([&](QWidget& again) {
                EXPECT_THAT(again.findChild<QLabel*>()->text().toStdString(),
                            testing::HasSubstr("already in use"));
                TypeInto(again, "Name", "Draft \"A\"");
                ButtonOf(again, "OK")->click();
            });
            ButtonOf(question, "OK")->click();
        });
        ButtonOf(window, "Save As...")->click();
        ButtonOf(window, "OK")->click();
    });
    EXPECT_TRUE(EditPrinterOptions(Work, true));
    const auto printers = LoadPrinterDefinitions(Copies);
    ASSERT_EQ(printers.size(), 3U);
    EXPECT_EQ(printers[0].Fonts[4].Size, 8);
    EXPECT_EQ(printers[1].Fonts[4].Size, 12);
    EXPECT_EQ(CurrentPrinter.Name, "Draft \"A\"");
    EXPECT_EQ(CurrentPrinter.Fonts, printers[0].Fonts);
}

TEST_F(PrinterOptionsTest, GivesEachConfigurationThePrinterOfItsTime) {
    PrinterDraft draft(*this);
    draft.Save("Laser");
    const int lines = draft.Current().LinesPerPage;
    draft.Current().LinesPerPage = lines + 1;
    draft.SaveAs("Labels", "Label Printer");
    draft.SaveAs("Drafts", "");
    draft.Save("Laser");
    const auto printers = LoadPrinterDefinitions(Copies);
    EXPECT_EQ(printers[0].LinesPerPage, lines) << "the change is the new one's";
    EXPECT_EQ(printers[2].LinesPerPage, lines + 1);
    EXPECT_EQ(printers[1].DeviceName, "") << "never in force";
    EXPECT_EQ(printers[2].DeviceName, "Label Printer");
    EXPECT_EQ(CurrentPrinter.DeviceName, "Label Printer") << "of the copied one";
}

}  // namespace
}  // namespace zintra
