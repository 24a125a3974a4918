// The fields of the system setup: what they show of the station's setup, and what becomes of the
// planner's entries.
#pragma once

#include <array>
#include <vector>

#include "core/station/setup.h"
#include "core/tables/window_help.h"
#include "platform/ui/field_form.h"

namespace zintra {

// FieldSpec::Index tells which of the setup's entries FieldSpec::Number counts.
namespace SetupEntry {
inline constexpr int Number = 0;
inline constexpr int String = 1;
}  // namespace SetupEntry

std::vector<FieldSpec> DefaultsFields(const Setup& setup);
std::vector<FieldSpec> WordProcessingFields(const Setup& setup);
std::vector<FieldSpec> TaxLawFields();

int StartYearChosen(const Setup& setup, const std::string& choice);
// The text of the field when this one is chosen.
std::string ChoiceOfWordProcessor(const Setup& setup, int type);

// Switches of tax law that follow another one when the planner changes that.
struct TaxLawGroup {
    int Switch;
    int First;
    int Last;
};
inline constexpr std::array<TaxLawGroup, 5> kTaxLawGroups{
    {{41, 42, 58}, {42, 43, 46}, {47, 48, 50}, {52, 53, 55}, {56, 57, 58}}};

class SetupSource : public FieldSource {
  public:
    explicit SetupSource(Workplace& work);

    std::string Read(const FieldSpec& field) const override;
    // Writes the setup file. When it can't be written the setup stays as it was.
    std::optional<Refusal> Store(const std::vector<FieldEntry>& changes) override;
    FieldHelp Explain(const FieldSpec& field, const std::string& text) const override;

    // What the planner has to correct before anything is stored.
    using Entries = std::function<std::string(int number, int index)>;
    std::optional<Refusal> FindProblem(const Entries& entered) const;

  private:
    std::string ReadString(const FieldSpec& field) const;

    Workplace& work_;
    const WindowHelp help_;
};

}  // namespace zintra
