#include "consolidation/annuity_events.h"

#include <algorithm>

namespace zintra {

void AnnuityEventTable::AddAnnuityEvent(const AnnuityEvent& event) {
    if (event.AfterTax == 0 && event.PreTax == 0) return;
    const auto later = std::ranges::upper_bound(rows_, event.Day, {}, &AnnuityEvent::Day);
    rows_.insert(later, event);
}

void AnnuityEventTable::CollectAnnuityEvents(const Plan& plan, int dsi) {
    for (const int s : plan.SetLinesOf(Line::PlanTransfers)) {
        for (const int receiver : TransferField::Receivers) {
            if (plan.GetSetLineValue(s, receiver) != dsi) continue;
            AddAnnuityEvent({static_cast<float>(plan.GetSetLineValue(s, TransferField::Day)),
                             plan.GetSetLineValue(s, receiver + TransferField::AfterTax),
                             plan.GetSetLineValue(s, receiver + TransferField::PreTax), s});
        }
    }
}

}  // namespace zintra
