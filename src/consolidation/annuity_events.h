// Money that enters a retirement plan on a certain day: contributions, additions, and what other
// plans roll over into it.
#pragma once

#include <vector>

#include "core/plan.h"

namespace zintra {

struct AnnuityEvent {
    float Day = 0;        // day number
    double AfterTax = 0;  // taxed before: it joins the basis
    double PreTax = 0;    // taxed when it is withdrawn
    int Source = 0;       // set line of the transfer (line 203), 0 for the plan's own money
};

// The events of one plan in the order of their days; those of one day stay as they were added.
class AnnuityEventTable {
  public:
    // An event without money is left out.
    void AddAnnuityEvent(const AnnuityEvent& event);
    // What the plans of the current profile roll over into the set.
    void CollectAnnuityEvents(const Plan& plan, int dsi);

    const std::vector<AnnuityEvent>& Rows() const { return rows_; }
    std::vector<AnnuityEvent>& Rows() { return rows_; }

  private:
    std::vector<AnnuityEvent> rows_;
};

// Year indexes of a transfer record: the day, then two receiving plans with their amounts.
namespace TransferField {
inline constexpr int Day = 0;
inline constexpr int Receivers[] = {2, 5};  // DSI, 0 when there is none
inline constexpr int AfterTax = 1;          // from the receiver on
inline constexpr int PreTax = 2;
}  // namespace TransferField

}  // namespace zintra
