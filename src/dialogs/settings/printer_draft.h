// The station's printer configurations while the planner edits them: nothing of it holds before
// Save.
#pragma once

#include <string>
#include <vector>

#include "core/station/station.h"

namespace zintra {

class PrinterDraft {
  public:
    // Begins with the configuration that is in force.
    explicit PrinterDraft(Station& station);

    const std::vector<PrinterDefinition>& Configs() const { return configs_; }
    int Selected() const { return selected_; }
    void Select(int place);  // from 0
    // The selected configuration, to be edited.
    PrinterDefinition& Current() { return configs_[static_cast<std::size_t>(selected_)]; }
    const PrinterDefinition& Current() const {
        return configs_[static_cast<std::size_t>(selected_)];
    }
    bool Changed() const;         // what would be lost without Save
    bool CurrentChanged() const;  // since it was selected
    void TakeBack();              // these changes

    bool HasName(const std::string& name) const;
    // A copy with all changes, for the computer's present printer if it has one. The copy is
    // selected then; what it was made from stays as it was before the changes.
    void SaveAs(const std::string& name, const std::string& printer);

    // Writes all configurations and puts the selected one in force. Raises RuntimeError when that
    // isn't possible; everything is as before then. A configuration without a printer gets this
    // one.
    void Save(const std::string& printer);

  private:
    Station& station_;
    std::vector<PrinterDefinition> stored_;
    std::vector<PrinterDefinition> configs_;
    PrinterDefinition unchanged_;  // the selected one
    int selected_ = 0;
};

}  // namespace zintra
