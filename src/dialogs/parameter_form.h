// The form of described fields on the plan's identification, tax data and dates.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/plan_parameters.h"
#include "platform/ui/field_form.h"

namespace zintra {

// Tells what followed from answers that were stored, if that needs a word.
void ShowNotice(Workplace& work, const std::string& notice);

// A field's number and index are the line and the place of an entry of the plan.
class ParameterPanel : public FieldPanel {
  public:
    ParameterPanel(Workplace& work, std::vector<FieldSpec> fields);

    // What the fields hold, for checks before it is stored; what isn't asked here, from the plan.
    Answers Entered() const;
    // Also what the plan has had from here before. False, after a message, when it refuses one.
    bool StoreAll();

    // Ages as they were assumed for a date of birth, by their place among the dates.
    std::map<int, std::string> Assumed;

  private:
    Workplace& work_;
};

// The same fields in a window of their own.
class ParameterForm : public FieldForm {
  public:
    ParameterForm(Workplace& work, std::string_view caption, std::vector<FieldSpec> fields);
    ParameterForm(Workplace& work, std::string_view caption, ParameterPanel* panel,
                  std::string_view confirm = "&OK");

  protected:
    // A scenario gets nothing of its own unasked.
    bool IsAboutHousehold() const;

    ParameterPanel* panel_;
    QVBoxLayout* layout_;  // for what stands below the fields
};

}  // namespace zintra
