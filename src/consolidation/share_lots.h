// The shares of a holding, purchase by purchase. They leave in the order in which they came;
// special purchases are kept till last.
#pragma once

#include <algorithm>
#include <vector>

#include "core/plan.h"
#include "platform/table.h"

namespace zintra {

struct SetWork;

struct ShareLot {
    int Year = 0;  // plan year of the purchase; 0 and below before the plan
    double Shares = 0;
    double Basis = 0;               // what they have cost for tax
    double SmallBusinessBasis = 0;  // of it, what counts as small business stock
};

// What the shares of a set are at the end of a year, in the order in which they leave.
std::vector<ShareLot> SharesHeldAt(SetWork& work, int yearIndex);

class ShareLots {
  public:
    double Shares() const { return shares_; }
    double Basis() const { return basis_; }

    void Add(const ShareLot& lot) {
        if (lot.Shares > 0) Insert(lots_.end() - special_, lot);
    }
    void AddSpecial(const ShareLot& lot) {
        if (lot.Shares <= 0) return;
        Insert(lots_.end(), lot);
        ++special_;
    }

    // Spreads an amount that raises the basis over all shares.
    void RaiseBasis(double amount) {
        if (amount == 0 || shares_ <= 0) return;
        for (ShareLot& lot : lots_) lot.Basis += amount * lot.Shares / shares_;
        basis_ += amount;
    }

    // Lets a part of all shares have cost a price.
    void CountAsBoughtAt(double price, double part) {
        basis_ = 0;
        for (ShareLot& lot : lots_) {
            lot.Basis += part * (lot.Shares * price - lot.Basis);
            basis_ += lot.Basis;
        }
    }

    // Takes shares out and shows each part that goes, as a lot of its own.
    template <typename Visit>
    void Take(double shares, Visit visit) {
        constexpr double kNone = 1e-9;  // less is left by rounding
        const bool all = shares_ - shares < kNone;
        for (; first_ < lots_.size() && (all || shares > 0); ++first_) {
            ShareLot& lot = lots_[first_];
            if (lot.Shares <= 0) continue;
            const double share = all || shares >= lot.Shares ? 1 : shares / lot.Shares;
            const ShareLot part{lot.Year, lot.Shares * share, lot.Basis * share,
                                lot.SmallBusinessBasis * share};
            visit(part);
            shares_ -= part.Shares;
            basis_ -= part.Basis;
            shares -= part.Shares;
            lot.Shares -= part.Shares;
            lot.Basis -= part.Basis;
            lot.SmallBusinessBasis -= part.SmallBusinessBasis;
            if (share < 1) return;
        }
        if (all) shares_ = basis_ = 0;
    }

  private:
    void Insert(ShareLot* place, const ShareLot& lot) {
        lots_.insert(place, lot);
        // It may go before a special purchase that is used up.
        first_ = std::min(first_, static_cast<std::size_t>(place - lots_.begin()));
        shares_ += lot.Shares;
        basis_ += lot.Basis;
    }

    // The shares held before the plan, special purchases, and what each year buys and reinvests.
    ShortList<ShareLot, 2 * Plan::LongestPlan + 3> lots_;
    std::size_t first_ = 0;    // the lots before it are used up
    std::size_t special_ = 0;  // lots at the end
    double shares_ = 0;
    double basis_ = 0;
};

}  // namespace zintra
