#include "entry/household_text.h"

#include <string>
#include <vector>

#include "core/loaded_set.h"
#include "core/tables/window_layouts.h"
#include "entry/derivation.h"
#include "entry/evaluation.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

[[noreturn]] void Refuse(const std::string& problem) {
    throw RuntimeError(ErrorNumber::BadFileContent, problem);
}

class HouseholdReader {
  public:
    explicit HouseholdReader(Plan& plan) : plan_(plan), set_(plan) {}

    void TakeLine(const std::vector<std::string>& fields) {
        if (fields.size() == 3 && fields[0] == "plan") {
            plan_.ResetPlan(Number(fields[2]));
            plan_.SetFirstPlanYear(Number(fields[1]));
        } else if (fields.size() == 2) {
            StoreSet();
            set_.Open(SetType(fields[0]), 0);
            title_ = fields[1];
        } else if (fields.size() == 4 && fields[0].empty() && !title_.empty()) {
            Enter(Number(fields[1]), fields[2], fields[3]);
        } else {
            Refuse("neither a set nor an entry");
        }
    }

    void StoreSet() {
        if (title_.empty()) return;
        EntryTexts texts;
        texts[EntryTexts::First] = title_;
        EnterItemTexts(set_, 0, texts);
        set_.StoreItems(true);
        plan_.FlagForReconsolidation(set_.MainSetLine());
        title_.clear();
        // What the inputs of a state take depends on the state.
        if (set_.SetType() == Line::TaxFilingStatus)
            plan_.Station().States.BuildStateSets(plan_, -1);
    }

  private:
    static int Number(const std::string& text) { return RoundToInt(LeadingNumber(text)); }
    static int SetType(const std::string& text) {
        const int setType = Number(text);
        if (setType < 1 || setType >= InputLineCount) Refuse("there are no sets of type " + text);
        return setType;
    }

    void Enter(int line, const std::string& caption, const std::string& entry) {
        const int item = FindItem(line);
        const EntryResult result = EnterItemText(set_, item, FindRow(line, caption), entry);
        if (!result.Accepted) Refuse(result.Problem);
    }

    int FindItem(int line) const {
        for (int item = 0; item < ItemCount; ++item) {
            if (line != 0 && set_.ItemLayout[item].Line == line) return item;
        }
        Refuse("the set has no item on line " + std::to_string(line));
    }

    int FindRow(int line, const std::string& caption) const {
        const WindowLabels labels = GetWindowLabels(plan_, line, set_.SetType());
        for (int row = labels.FirstIndex; row < labels.FirstIndex + labels.Count; ++row) {
            if (labels.Rows[row].Label == caption) return row;
        }
        Refuse("line " + std::to_string(line) + " has no row \"" + caption + "\"");
    }

    Plan& plan_;
    LoadedSet set_;
    std::string title_;  // of the set that is being entered, empty when there is none
};

}  // namespace

void EnterHousehold(Plan& plan, std::string_view text) {
    int number = 0;
    try {
        HouseholdReader reader(plan);
        for (const std::string& line : Split(text, '\n')) {
            ++number;
            if (line.empty() || line.front() == '#') continue;
            reader.TakeLine(Split(line, '\t'));
        }
        reader.StoreSet();
    } catch (const RuntimeError& error) {
        throw RuntimeError(error.Number(),
                           "Household, line " + std::to_string(number) + ": " + error.what());
    }
    DerivePlanInputs(plan);
    ReevaluateAllEntries(plan);
}

}  // namespace zintra
