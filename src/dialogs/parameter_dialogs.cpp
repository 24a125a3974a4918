#include "dialogs/parameter_dialogs.h"

#include "core/station.h"

namespace zintra {
namespace {

void SayThatItComes(Workplace& work) {
    work.Office.Planner().Show("This window isn't built yet.", "Quorvel Zintra", Icon::Information);
}

}  // namespace

void EditIdentification(Workplace& work) {
    SayThatItComes(work);
}
void EditTaxParameters(Workplace& work) {
    SayThatItComes(work);
}
void EditPlanningHorizon(Workplace& work) {
    SayThatItComes(work);
}
void EditPlanningFirm(Workplace& work) {
    SayThatItComes(work);
}

}  // namespace zintra
