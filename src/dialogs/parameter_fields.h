// The fields of the plan's parameters and their checks, as the dialogs and the wizard show them.
#pragma once

#include <string>
#include <vector>

#include "dialogs/parameter_form.h"

namespace zintra {

std::vector<FieldSpec> IdentificationFields();
std::vector<FieldSpec> FirmFields();
std::vector<FieldSpec> TaxFields(const Workplace& work);
std::vector<FieldSpec> ClientDataFields();  // both of identification and firm
std::vector<FieldSpec> SurplusCashFields(const Workplace& work);
std::vector<FieldSpec> HorizonFields();
std::vector<FieldSpec> TaxTechnicalFields(const Workplace& work);  // of taxes and horizon

// The same in the words of the wizard: twelve about the client, ten about taxes and dates.
std::vector<FieldSpec> ClientQuestions();
std::vector<FieldSpec> TaxQuestions(const Workplace& work);

// False, after a message, when the names are missing that every plan needs.
bool HasNames(Workplace& work, ParameterPanel& panel);
bool IsJoint(const ParameterPanel& panel);
// Dates and ages of a spouse can be entered where there is one.
void EnableSpouse(ParameterPanel& panel, bool couple);
// Enters the usual retirement ages and the expected lengths of life where there are none.
void FillHorizonDefaults(Workplace& work, ParameterPanel& panel, bool couple);
// False, after a message, when a date or age can't be taken.
bool HasPossibleDates(Workplace& work, ParameterPanel& panel, bool couple);

// The notes on a state tax code that ship with the program.
void ShowStateNotes(Workplace& work, const std::string& stateCode);

}  // namespace zintra
