#include "engine/move_notes.h"

#include <algorithm>

#include "consolidation/scenario_events.h"
#include "core/names.h"
#include "core/station/station.h"
#include "engine/plan_reformat.h"
#include "platform/number.h"

namespace zintra {
namespace {

bool HasOwnEntries(const Plan& plan, int setLine, int first = 0) {
    if (setLine == 0 || IsCommonData(plan.SetLine(setLine).ProfileMark)) return false;
    const FilledEntries own(plan.SetLineTexts(setLine));
    for (int index = first; index <= EntryTexts::Last; ++index) {
        if (own[index]) return true;
    }
    return false;
}

class MoveNotes {
  public:
    MoveNotes(const Plan& plan, int firstYear)
        : plan_(plan),
          firstYear_(firstYear),
          shift_(firstYear - plan.FirstPlanYear()),
          start_(StartingProfile(plan, firstYear)) {}

    std::vector<std::string> Collect() {
        for (const Alteration& alteration :
             ReadAlterations(plan_.Station().Disk.ReadProgramFile("ALTER.QVN"))) {
            // Property has a value for each year, from the start of the plan on.
            if (alteration.Treatment != 0 || alteration.Line == Line::LifeInsurance) continue;
            for (const int setLine : plan_.SetLinesOf(Profile::CommonData, alteration.Line)) {
                AddSales(setLine);
            }
        }
        if (start_ != Profile::CommonData) AddAssetsOfStart();
        return std::move(notes_);
    }

  private:
    void Add(int profile, const std::string& text) {
        notes_.push_back(std::string(ProfileName(profile)) + ": " + text);
    }
    std::string Year(int yearIndex) const { return std::to_string(plan_.CalendarYear(yearIndex)); }

    double ValueIn(int profile, int common, int yearIndex) const {
        const SetLineRecord& record = plan_.SetLine(common);
        const int own = plan_.FindSetLine(profile, record.Line, record.Dsi);
        return plan_.GetSetLineValue(HasOwnEntries(plan_, own) ? own : common, yearIndex);
    }

    void AddSales(int common) {
        const double atStart = ValueIn(start_, common, shift_);
        const std::string name = GetSetCaption(plan_, common);
        for (int profile = 0; profile < Profile::Count; ++profile) {
            const bool differs = (ValueIn(profile, common, shift_) == 0) != (atStart == 0);
            if (profile == start_ || !differs) continue;
            if (atStart != 0) {
                Add(profile, name + " isn't sold any more");
                continue;
            }
            int year = shift_ + 1;
            while (year <= plan_.PlanYears() && ValueIn(profile, common, year) != 0) ++year;
            if (year > plan_.PlanYears()) continue;
            Add(profile, name + " is sold before " + std::to_string(firstYear_) +
                             "; take back the price that was entered for " + Year(year));
        }
    }

    // Cash has paid for them in all scenarios.
    void AddAssetsOfStart() {
        constexpr int kFirstAsset = Line::BankAccounts;
        constexpr int kLastAsset = 63;
        for (int setType = kFirstAsset; setType <= kLastAsset; ++setType) {
            for (const int setLine : plan_.SetLinesOf(start_, setType)) {
                const SetLineRecord& record = plan_.SetLine(setLine);
                const int common = plan_.FindSetLine(Profile::CommonData, setType, record.Dsi);
                if (record.SetType != setType || common != 0) continue;
                Add(start_, GetSetCaption(plan_, setLine) +
                                " exists there alone; enter it in the other scenarios too");
            }
        }
    }

    const Plan plan_;
    const int firstYear_;
    const int shift_;
    const int start_;
    std::vector<std::string> notes_;
};

}  // namespace

std::vector<std::string> NotesOnMove(const Plan& plan, int firstYear) {
    if (firstYear <= plan.FirstPlanYear()) return {};
    return MoveNotes(WithEventsFrom(plan, firstYear), firstYear).Collect();
}

}  // namespace zintra
