// What every window works with. One for each running program; a test makes its own.
#pragma once

#include <functional>

namespace zintra {

class Station;
class PlanDocument;
class Computation;
class CommonDialogs;

struct Workplace {
    Station& Office;         // settings, shipped tables, log, messages
    PlanDocument& Document;  // the open plan and its file
    Computation& Results;    // of the open plan; every change sets Results.RecalcNeeded
    CommonDialogs& Dialogs;

    // Opens the help book at the topic of a context number; 0 opens its contents.
    std::function<void(int context)> ShowHelp = [](int) {};
};

}  // namespace zintra
