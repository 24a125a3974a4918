// One pass of the state taxes for a household.
#pragma once

#include <initializer_list>
#include <utility>

#include "tax/state_tax.h"
#include "tests/tax/return_fixture.h"

namespace zintra {

struct StateFixture : ReturnFixture {
    void Compute(YearValues& year, int pass = 0) {
        SetFederalAmounts(Run, year.Year, year.Status, 0, year[Line::TotalDependents]);
        const StateYear state = PrepareStateYear(year, Run);
        ComputeStateTax(year, state, Federal, Run, pass);
    }
    // The projection lists the benefits of each person, entered ones too.
    static void ListBenefits(YearValues& year) {
        year[Line::SocialSecurityBenefitClient] = year[Line::SocialSecurityIncome];
        year[Line::SocialSecurityBenefitSpouse] = year[Line::SocialSecurityOther];
    }
    void FinishYear() { Run.State = Run.NextState; }
    // Wages are all the income there is, unless lines say otherwise.
    YearValues Return(int year, FilingStatus status, double stateCode, double wages,
                      std::initializer_list<std::pair<int, double>> lines = {}) {
        YearValues values = Year(year, status,
                                 {{Line::StateTaxCode, stateCode},
                                  {Line::ClientWages, wages},
                                  {Line::AdjustedGrossIncome, wages},
                                  {Line::TotalDependents, status == FilingStatus::Joint ? 2 : 1}});
        for (const auto& [line, value] : lines) values[line] = value;
        return values;
    }

    FederalYear Federal;
};

}  // namespace zintra
