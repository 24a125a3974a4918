// What the plan rests on: who the household is, its tax data and how long it is planned for. The
// dialogs and the wizard read and store it here, so that one rule holds wherever it is entered.
#pragma once

#include <string>
#include <vector>

#include "platform/ui/workplace.h"

namespace zintra {

class Plan;

// A retirement plan.
struct PlanStart {
    int SetType;
    int Dsi;
};

// An entry of the identification (lines 1 to 12) or of the tax data (lines 13 to 24).
struct ParameterEntry {
    int Line = 0;
    int EntryIndex = 0;
    std::string Text;
};

std::string ReadParameter(const Plan& plan, int line, int entryIndex);

struct StoredParameters {
    bool Changed = false;
    int RefusedLine = 0;  // nothing was stored, because of this entry
    int RefusedIndex = 0;
    std::string Problem;
};
// Stores what differs from the plan, all or nothing, and brings up to date what follows from it:
// the state's inputs, the length of the plan, the years in which retirement plans begin to pay.
StoredParameters StoreParameters(Workplace& work, const std::vector<ParameterEntry>& entries);

// What follows from the persons' dates, the filing status and the state. Made before they are
// changed, wherever that is.
class HouseholdChange {
  public:
    explicit HouseholdChange(Workplace& work);
    void BringUpToDate();

  private:
    struct State {
        std::string FilingStatus;
        std::string StateCode;
        std::string Dates;  // as entered
        int ExpectedYears = 0;
    };
    State Take() const;

    Workplace& work_;
    const State before_;
    const std::vector<PlanStart> following_;
};

// Opens the input form on the tax data, at the item of this line (-1 the first).
void EnterTaxData(Workplace& work, int line);

// Years from the first one to that of the last expected death, the spouse's in a joint plan only.
// Can lie outside what a plan can have.
int ExpectedPlanYears(Plan& plan);

// A plan without them gets the fund that takes up excess cash, growing at this rate in percent, and
// the amount that is kept on hand.
void AddCashManagement(Workplace& work, const std::string& growthRate);
// Money goes into the excess cash fund only in years that want an amount on hand, so a plan's first
// fund brings the usual one with it.
void AddCashOnHand(Workplace& work);

}  // namespace zintra
