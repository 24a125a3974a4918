#include "shell/start_forms.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QTest>

#include "core/plan_document.h"
#include "core/station/markers.h"
#include "core/station/setup_entries.h"
#include "engine/plan_parameters.h"
#include "engine/recalc.h"
#include "tests/support/test_station.h"
#include "tests/ui/chosen_files.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

class StartUpFormTest : public testing::Test {
  protected:
    void SetUp() override {
        Work.Disk.PlanDirectory = Work.Folder.Name();
        for (const char* name : {"Berg", "Adams"}) Work.Disk.Copy(Sample, FileOf(name));
        Work.Disk.Replace(FileOf("Letter"), "Dear client");
    }
    Path FileOf(const std::string& name) const { return Work.Folder.Name() / (name + ".zin"); }

    TestStation Work;
    const Path Sample = Work.Disk.ProgramDirectory / "Plans" / "Sample.zin";
    CommonDialogs Dialogs;
};

TEST_F(StartUpFormTest, ListsPlansAndOpensTheSelectedOne) {
    StartUpForm form(Work, Dialogs);
    form.show();
    Screenshot(form, "start-up");
    auto* list = form.findChild<OptionList*>();
    ASSERT_EQ(list->RowCount(), 3);
    EXPECT_EQ(list->Text(0, 0), "Adams.zin");
    EXPECT_NE(list->Text(0, 3), "");
    EXPECT_EQ(list->Text(2, 1), "(not a Quorvel plan)");

    EXPECT_EQ(list->SelectedRow(), 0);
    form.SelectPlan(FileOf("Berg"));
    QTest::keyClick(list, Qt::Key_Return);
    EXPECT_FALSE(form.isVisible());
    EXPECT_EQ(form.Choice, StartChoice::ChosenPlan);
    EXPECT_EQ(form.PlanPath, FileOf("Berg"));
}

TEST_F(StartUpFormTest, SortsDatesByTheCalendarAndNamesInAnyLetterCase) {
    constexpr int kPlanningDate = 8;
    for (const auto& [name, date] : {std::pair{"zimmer", "1/5/2018"},
                                     {"Adams", "October 2, 2016"},
                                     {"Zorn", "12/1/2015"},
                                     {"Berg", "Mar 14, 2017"}}) {
        PlanDocument document(Work);
        Computation results(document.Open());
        StoreParameters(document.Open(), results, {{Line::PlanningDate, 0, date}});
        ASSERT_TRUE(document.SavePlanFile(FileOf(name)));
    }
    Work.Disk.Delete(FileOf("Letter"));
    StartUpForm form(Work, Dialogs);
    auto* list = form.findChild<OptionList*>();
    const auto names = [&] {
        std::string all;
        for (int row = 0; row < list->RowCount(); ++row) all += list->Text(row, 0) + " ";
        return all;
    };
    EXPECT_EQ(names(), "Adams.zin Berg.zin zimmer.zin Zorn.zin ");
    list->sortByColumn(kPlanningDate, Qt::AscendingOrder);
    EXPECT_EQ(names(), "Zorn.zin Adams.zin Berg.zin zimmer.zin ");
}

TEST_F(StartUpFormTest, LeadsToANewPlanAndToTheSample) {
    StartUpForm form(Work, Dialogs);
    form.show();
    QWidget* rows = form.findChild<OptionList*>()->viewport();
    QTest::mouseDClick(rows, Qt::LeftButton, {}, QPoint(50, rows->height() - 5));
    EXPECT_FALSE(form.isVisible());
    EXPECT_EQ(form.Choice, StartChoice::NewPlan);

    form.show();
    ButtonOf(form, "Sample")->click();
    EXPECT_EQ(form.Choice, StartChoice::ChosenPlan);
    EXPECT_EQ(form.PlanPath, FileOf("Sample"));
    EXPECT_EQ(Work.Disk.Read(FileOf("Sample")), Work.Disk.Read(Sample));
}

TEST_F(StartUpFormTest, KeysChooseWhatNewPlansAndTheNextStartBeginWith) {
    StartUpForm form(Work, Dialogs);
    form.show();
    QApplication::setActiveWindow(&form);
    for (const bool wizard : {true, false}) {
        QTest::keyClick(&form, Qt::Key_F9);
        EXPECT_EQ(HasMarker(Work.Disk, Marker::NewPlanWizard), wizard);
    }
    for (const bool hidden : {true, false}) {
        QTest::keyClick(&form, Qt::Key_W, Qt::ControlModifier);
        EXPECT_EQ(HasMarker(Work.Disk, Marker::NoWelcomeScreen), hidden);
    }
}

TEST_F(StartUpFormTest, AsksForAPlanWhereThereIsNone) {
    Work.Disk.DeleteMatching(Work.Folder.Name(), "*.zin");
    StartUpForm form(Work, Dialogs);
    form.show();
    QTest::keyClick(&form, Qt::Key_Return);
    EXPECT_TRUE(Work.Planner.Said("You must select a plan"));
    EXPECT_TRUE(form.isVisible());
}

TEST(ProductInformationTest, LinksToTheWebSiteOfTheSettings) {
    TestStation work;
    const auto links = [&](const std::string& site) {
        work.Settings.WriteSetting("HKCU", "Software\\Dernholt Systems\\Quorvel Zintra\\Startup",
                                   "WebSite", 'S', site);
        QString shown;
        InNextWindow([&](QWidget& window) {
            for (const QLabel* label : window.findChildren<QLabel*>()) {
                if (label->openExternalLinks()) shown = label->text();
            }
            Screenshot(window, "product-information");
            static_cast<QDialog&>(window).accept();
        });
        ShowProductInformation(work);
        return shown.toStdString();
    };
    EXPECT_EQ(links(""), "");
    EXPECT_EQ(links("file:///etc"), "");
    EXPECT_THAT(links("https://plans.example"),
                testing::AllOf(testing::HasSubstr("\"https://plans.example/\""),
                               testing::HasSubstr("\"https://plans.example/faq.html\""),
                               testing::HasSubstr("\"https://plans.example/news.html\"")));
}

TEST_F(StartUpFormTest, DeletesOnlyWhatIsConfirmedAndNotOpen) {
    PlanDocument open(Work);
    ASSERT_TRUE(open.LoadPlanFile(FileOf("Adams")));
    StartUpForm form(Work, Dialogs);
    form.show();

    Work.Planner.Answers = {Answer::No, Answer::Yes, Answer::Yes};
    form.SelectPlan(FileOf("Berg"));
    QTest::keyClick(form.focusWidget(), Qt::Key_F4);
    EXPECT_TRUE(Work.Disk.FileExists(FileOf("Berg")));
    EXPECT_FALSE(Work.Planner.Said("stays"));
    const Path backup = Work.Folder.Name() / "Berg.BAK";
    Work.Disk.Copy(FileOf("Berg"), backup);
    QTest::keyClick(form.focusWidget(), Qt::Key_F4);
    EXPECT_FALSE(Work.Disk.FileExists(FileOf("Berg")));
    EXPECT_TRUE(Work.Disk.FileExists(backup));
    EXPECT_TRUE(Work.Planner.Said("Its copy Berg.BAK stays in the folder"));
    form.SelectPlan(FileOf("Adams"));
    QTest::keyClick(form.focusWidget(), Qt::Key_F4);
    EXPECT_TRUE(Work.Disk.FileExists(FileOf("Adams")));
    EXPECT_TRUE(Work.Planner.Said("Deletion of the plan not completed."));
}

TEST_F(StartUpFormTest, CopiesOverAnotherPlanOnlyWhenAsked) {
    StartUpForm form(Work, Dialogs);
    form.show();
    for (const Answer answer : {Answer::No, Answer::Yes}) {
        Work.Planner.Answers = {answer};
        form.SelectPlan(FileOf("Adams"));
        InNextWindow([&](QWidget& question) {
            question.findChild<QLineEdit*>()->setText("Letter.zin");
            static_cast<QDialog&>(question).accept();
        });
        QTest::keyClick(form.focusWidget(), Qt::Key_F3);
        EXPECT_EQ(Work.Disk.Read(FileOf("Letter")) == "Dear client", answer == Answer::No);
    }
}

TEST_F(StartUpFormTest, ListsTheFolderThatItNames) {
    const Path clients = Work.Folder.Name() / "Clients";
    std::filesystem::create_directory(clients);
    Work.Disk.Copy(Sample, clients / "Smith.zin");
    ChosenFiles chosen;
    StartUpForm form(Work, chosen);
    form.show();
    const auto names = [&](const Path& folder) {
        const QString text = "Plans in " + QString::fromStdString(folder.string());
        return std::ranges::any_of(form.findChildren<QLabel*>(),
                                   [&](const QLabel* label) { return label->text() == text; });
    };
    EXPECT_TRUE(names(Work.Folder.Name()));
    chosen.Next = {clients};
    ButtonOf(form, "Browse")->click();
    EXPECT_TRUE(names(clients));
    ASSERT_EQ(form.findChild<OptionList*>()->RowCount(), 1);
    EXPECT_EQ(form.findChild<OptionList*>()->Text(0, 0), "Smith.zin");
}

TEST_F(StartUpFormTest, CopiesOverNoOpenPlanAndKeepsABackupOfAnother) {
    Work.Options.SetupNumbers[SetupNumber::BackupOnSave] = -1;
    PlanDocument open(Work);
    ASSERT_TRUE(open.LoadPlanFile(FileOf("Adams")));
    StartUpForm form(Work, Dialogs);
    form.show();
    form.SelectPlan(FileOf("Letter"));
    Work.Disk.Replace(FileOf("Kept"), "Dear client, dear colleague");
    std::filesystem::create_directories(BackupOf(FileOf("Kept")) / "in the way");
    for (const char* name : {"Adams", "Kept", "Copy", "Berg"}) {
        Work.Planner.Answers = {Answer::Yes};
        InNextWindow([&](QWidget& question) {
            question.findChild<QLineEdit*>()->setText(name);
            static_cast<QDialog&>(question).accept();
        });
        QTest::keyClick(form.focusWidget(), Qt::Key_F3);
    }
    EXPECT_EQ(Work.Disk.Read(FileOf("Adams")), Work.Disk.Read(Sample));
    EXPECT_TRUE(Work.Planner.Said("Copy of the plan not completed."));
    EXPECT_EQ(Work.Disk.Read(FileOf("Kept")), "Dear client, dear colleague") << "has no backup";
    EXPECT_EQ(Work.Disk.Read(FileOf("Copy")), "Dear client");
    EXPECT_EQ(Work.Disk.Read(FileOf("Berg")), "Dear client");
    EXPECT_EQ(Work.Disk.Read(BackupOf(FileOf("Berg"))), Work.Disk.Read(Sample));
}

TEST_F(StartUpFormTest, ShowsLongNamesWhole) {
    Work.Disk.Copy(Sample, FileOf("Berg, Anna and Carl, retirement at 62"));
    StartUpForm form(Work, Dialogs);
    form.show();
    QApplication::processEvents();
    const auto* list = form.findChild<OptionList*>();
    for (int row = 0; row < list->RowCount(); ++row) {
        const QModelIndex name = list->model()->index(row, 0);
        EXPECT_GE(list->columnWidth(0),
                  list->fontMetrics().horizontalAdvance(name.data().toString()));
    }
}

TEST(WelcomeFormTest, ClosesWhereThePlannerClicksPastTheChoices) {
    TestStation work;
    WelcomeForm form(work.Disk);
    form.show();
    QTest::mouseClick(form.findChild<QCheckBox*>(), Qt::LeftButton);
    EXPECT_TRUE(form.isVisible());
    QTest::mouseClick(form.findChild<QLabel*>(), Qt::LeftButton);
    EXPECT_FALSE(form.isVisible());
    EXPECT_EQ(form.Choice, StartChoice::None);
}

TEST(WelcomeFormTest, RemembersTheWizard) {
    TestStation work;
    {
        WelcomeForm form(work.Disk);
        form.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
        Screenshot(form, "welcome");
        QTest::keyClick(form.focusWidget(), Qt::Key_W, Qt::AltModifier);
        QTest::keyClick(form.focusWidget(), Qt::Key_S, Qt::AltModifier);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !form.isVisible(); }));
        EXPECT_EQ(form.Choice, StartChoice::NewPlan);
    }
    WelcomeForm again(work.Disk);
    EXPECT_TRUE(again.findChild<QCheckBox*>()->isChecked());
}

}  // namespace
}  // namespace zintra
