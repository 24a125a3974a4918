// Whatever a computation reads can be entered: every kind of data has a door in both styles of the
// navigator.
#include <gmock/gmock.h>

#include <QLabel>
#include <QTreeWidget>
#include <fstream>
#include <map>
#include <set>

#include "dialogs/kind_list.h"
#include "dialogs/parameter_fields.h"
#include "engine/plan_parameters.h"
#include "entry/household_text.h"
#include "entry/input_form.h"
#include "platform/text.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"

namespace zintra {
namespace {

class ReachableDataTest : public testing::Test, protected Desk {
  protected:
    ReachableDataTest() { Document.Open().ResetPlan(30); }

    // The lines that the input form shows for sets of the type, with what is wrong with the form.
    std::set<int> LinesOf(int setType) {
        const InputForm form(Household, setType);
        std::set<int> lines;
        for (const OptionEntry& option : form.Options()) lines.insert(option.Line);
        if (GetLineName(Household, setType).empty() || lines.empty() || form.Rows().empty()) {
            ADD_FAILURE() << "the form of set type " << setType
                          << " has no name or nothing to fill";
        }
        return lines;
    }
};

// Other kinds tell of gifts too: the one that is called so is chosen.
TEST_F(ReachableDataTest, TheNameOfAKindComesBeforeItsExplanation) {
    InNextWindow([](QWidget& window) {
        QTest::keyClicks(window.findChild<QLineEdit*>(), "gift");
        ButtonOf(window, "Open")->click();
    });
    EXPECT_EQ(ChooseKind(Work, Opens::OtherKinds, NavigatorStyle::Tabs), Line::Gifts);

    InNextWindow([](QWidget& window) {
        auto* filter = window.findChild<QLineEdit*>();
        QTest::keyClicks(filter, "gifts");
        QTest::keyClick(filter, Qt::Key_Up);  // past the kinds that are hidden
        ButtonOf(window, "Open")->click();
    });
    EXPECT_EQ(ChooseKind(Work, Opens::OtherKinds, NavigatorStyle::Tabs), Line::GiftsPaidInCash);

    InNextWindow([](QWidget& window) {  // its name is "Short Trm Gn/Loss"
        QTest::keyClicks(window.findChild<QLineEdit*>(), "short-term capital");
        ButtonOf(window, "Open")->click();
    });
    EXPECT_EQ(ChooseKind(Work, Opens::OtherKinds, NavigatorStyle::Tabs), Line::ShortTermGain);
}

TEST_F(ReachableDataTest, ASearchThatFindsNothingSaysSoAndOpensNothing) {
    InNextWindow([](QWidget& window) {
        auto* filter = window.findChild<QLineEdit*>();
        const auto* explanation = window.findChild<QLabel*>("Explanation");
        const auto isTold = [&](const char* wanted, const char* answer) {
            filter->clear();
            QTest::keyClicks(filter, wanted);
            EXPECT_THAT(explanation->text().toStdString(), testing::HasSubstr(answer)) << wanted;
        };
        isTold("401k", "under Assets: 401K Retirement Plan.");
        isTold("403(b)", "under Assets: 401K Retirement Plan.");
        isTold("529", "under Assets: Sec. 529 Plans.");
        isTold("salary", "under Income: Client Wages, Spouse Wages.");
        isTold("qwerty", "buttons of their own");
        QTest::keyClick(filter, Qt::Key_Return);
        EXPECT_TRUE(window.isVisible());
        filter->clear();
        QTest::keyClicks(filter, "vacation");
        QTest::keyClick(filter, Qt::Key_Return);
    });
    EXPECT_EQ(ChooseKind(Work, Opens::OtherKinds, NavigatorStyle::Tabs), Line::VacationHome);
}

// Neither short names nor "Enter the value" tell a share in a firm from one in a building.
TEST_F(ReachableDataTest, EveryKindHasAnExplanationOfItsOwn) {
    StoreParameters(Household, Results, {{Line::StateTaxCode, 1, "21"}});
    std::map<QString, QString> kinds;  // by explanation
    for (const Opens group : {Opens::OtherKinds, Opens::StateInputs}) {
        InNextWindow([&](QWidget& window) {
            const auto* explanation = window.findChild<QLabel*>("Explanation");
            auto* list = window.findChild<QTreeWidget*>();
            for (int row = 0; row < list->topLevelItemCount(); ++row) {
                list->setCurrentItem(list->topLevelItem(row));
                const QString name = list->topLevelItem(row)->text(0);
                const auto [other, isNew] = kinds.emplace(explanation->text(), name);
                EXPECT_TRUE(isNew)
                    << name.toStdString() << " is explained like " << other->second.toStdString();
            }
            ButtonOf(window, "Cancel")->click();
        });
        ChooseKind(Work, group, NavigatorStyle::Tabs);
    }
    EXPECT_GT(kinds.size(), 100U);
}

TEST_F(ReachableDataTest, EveryKindHasANameOfItsOwnAndCountsItsOwnSets) {
    EnterHousehold(Household,
                   "plan\t2017\t10\n"
                   "40\tFlat\n\t40\tValue at Start of Plan\t90000\n"
                   "\t67\tAmount of the Loan\t50000\n"
                   "67\tStore\n\t67\tAmount of the Loan\t70000\n");
    int found = 0;
    for (const NavigatorStyle style : {NavigatorStyle::Tabs, NavigatorStyle::Buttons}) {
        std::map<QString, QString> counts;
        InNextWindow([&](QWidget& window) {
            auto* list = window.findChild<QTreeWidget*>();
            for (int row = 0; row < list->topLevelItemCount(); ++row) {
                const QTreeWidgetItem& kind = *list->topLevelItem(row);
                EXPECT_TRUE(counts.emplace(kind.text(0), kind.text(1)).second)
                    << kind.text(0).toStdString();
            }
            ButtonOf(window, "Cancel")->click();
        });
        ChooseKind(Work, Opens::OtherKinds, style);
        const auto loans = counts.find("Business/Rental Loans");
        if (loans == counts.end()) continue;
        EXPECT_EQ(loans->second, "1") << "that on the flat is entered there";
        ++found;
    }
    EXPECT_GT(found, 0);
}

TEST_F(ReachableDataTest, EveryInputLineHasADoorInBothStyles) {
    for (const NavigatorStyle style : {NavigatorStyle::Tabs, NavigatorStyle::Buttons}) {
        std::set<int> setTypes{Line::CaseTitleHeading, Line::TaxFilingStatus};
        for (const NavigatorPage& page : NavigatorPages()) {
            for (const NavigatorButton& button : page.Buttons) {
                if (button.Window == Opens::Sets && button.StandsIn(style)) {
                    setTypes.insert(button.SetType);
                }
            }
        }
        for (const int kind : KindsWithoutButton(Household, Opens::OtherKinds, style)) {
            EXPECT_TRUE(setTypes.insert(kind).second) << kind << " has two doors";
        }
        std::set<int> reached;
        for (const int setType : setTypes) reached.merge(LinesOf(setType));

        std::ifstream lines(std::string(ZINQV_DATA_FOLDER) + "/lines.tsv");
        int inputs = 0;
        for (std::string text; std::getline(lines, text);) {
            const std::vector<std::string> fields = Split(text, '\t');
            if (fields.size() < 4 || fields[3] != "input") continue;
            ++inputs;
            const int line = std::stoi(fields[0]);
            const bool ofState = line >= 243 && line <= 253;  // tested below
            const bool withoutEffect = line == Line::NetLeaseInterest || line == Line::CashFund;
            EXPECT_EQ(ofState || reached.contains(line), !withoutEffect) << text;
        }
        EXPECT_GT(inputs, 200);
    }
}

TEST_F(ReachableDataTest, EveryStateHasItsInputsTopicAndNotes) {
    const std::vector<std::string> states = TaxFields(Work)[2].Choices;
    const std::string notes = Disk.ReadProgramFile("StateDoc.xml");
    for (const std::string& state : states) {
        const std::string code(CodeOfChoice(state));
        if (std::stoi(code) == 0) continue;
        const StoredParameters stored =
            StoreParameters(Household, Results, {{Line::StateTaxCode, 1, code}});
        EXPECT_EQ(stored.Problem, "") << state;
        EXPECT_NE(notes.find("code=\"" + code + "\""), std::string::npos) << state;
        for (const int kind :
             KindsWithoutButton(Household, Opens::StateInputs, NavigatorStyle::Tabs)) {
            LinesOf(kind);
            EXPECT_THAT(GetLineName(Household, kind), testing::Not(testing::HasSubstr("State Adj")))
                << state;
        }
        EXPECT_NE(InputForm(Household, 243).HelpTopic(), 0) << state;
    }
}

}  // namespace
}  // namespace zintra
