// The window in which the planner sets how the update utility looks for new tax tables.
#pragma once

#include <functional>
#include <string>

#include "platform/file_names.h"
#include "platform/ui/workplace.h"

namespace zintra {

// The update utility is a program of its own; a test takes its place.
struct UpdateUtility {
    Path File;
    std::function<bool(const Path& file, const std::string& argument)> Start;

    static UpdateUtility BesideThisProgram();
};

// The utility learns the caption of the main window, in which plans are open.
void EditUpdateSetup(Workplace& work, const std::string& mainWindow,
                     const UpdateUtility& utility = UpdateUtility::BesideThisProgram());

}  // namespace zintra
