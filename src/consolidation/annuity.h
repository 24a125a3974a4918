// Annuity contracts: premiums and earnings build up a fund, which the payments use up.
//
// A contract pays for a term, for as long as one or two annuitants live, or until its fund is
// empty. The estate analysis values it by the same steps as its consolidation:
//
//     const AnnuityFund fund = ComputeAnnuitySchedule(work);
//     if (fund.PaysOut) payout = ComputeAnnuityPayout(work, fund);
//     ComputeAnnuityYearValues(*payout, AnnuityScenario::OnlySecond, 2030, 2030, investment);
#pragma once

#include <array>
#include <limits>
#include <optional>
#include <vector>

#include "consolidation/consolidation.h"

namespace zintra {

// The contract when its payments start, or at the end of the plan.
struct AnnuityFund {
    double Value = 0;
    double Investment = 0;  // part of it that was taxed before
    bool PaysOut = false;   // payments begin within the plan or before it
    int LastYear = 0;       // year index of the payout, of the year before a death, or the plan's
};
// Projects premiums, earnings and rollovers up to the payout, among the set's results. The death
// of the owner before it pays the fund out. Without `mayPayOut` the fund grows on.
AnnuityFund ComputeAnnuitySchedule(SetWork& work, bool mayPayOut = true);

// Until when a contract takes money from other plans: up to its payout, while its owners live.
struct AnnuityIntake {
    float LastDay = std::numeric_limits<float>::max();  // day number
    bool EndsByDeath = false;

    bool operator==(const AnnuityIntake&) const = default;
};
AnnuityIntake IntakeOfAnnuity(const Plan& plan, int dsi);  // as the plan holds it

struct AnnuityPayment {
    double Date = 0;    // date number
    double Amount = 0;  // while both annuitants live
    double Refund = 0;  // when neither does
    // Chances that both live or only one of them, counted from the start of the annuity.
    double Both = 1;
    double OnlyFirst = 0;
    double OnlySecond = 0;
    double Expected = 0;
    double Discount = 1;  // to the start of the annuity

    double First() const { return Both + OnlyFirst; }
    double Second() const { return Both + OnlySecond; }
    double Nobody() const { return 1 - Both - OnlyFirst - OnlySecond; }
};

struct AnnuityPayout {
    std::vector<AnnuityPayment> Payments;
    int MonthsBetween = 12;
    double Rate = 0;  // percent a year
    double FirstAmount = 0;
    // What is left of a payment after one or both deaths.
    double ShareOfFirst = 1;  // while only the first annuitant lives
    double ShareOfSecond = 1;
    double ShareAfterBoth = 1;
    double ExcludedShare = 0;  // of a payment: gives back the investment and isn't taxed
    bool ForLife = false;
    std::array<bool, 2> Lives{};  // whose lives it depends on
};
// The payments of a fund. What the planner left out, the first amount or the rate of return, is
// solved for. Nothing, and a notice, when the entries give no payout.
std::optional<AnnuityPayout> ComputeAnnuityPayout(const SetWork& work, const AnnuityFund& fund);

// Who is taken to live.
enum class AnnuityScenario { Expected, OnlyFirst, OnlySecond, Nobody };

struct AnnuityYear {
    double Payments = 0;
    double Taxable = 0;
    double Value = 0;  // at the end of the year, of the payments still to come
};
// What calendar years get of the payments. `investment` is the part of the investment that no
// payment has given back yet.
std::vector<AnnuityYear> ComputeAnnuityYearValues(const AnnuityPayout& payout,
                                                  AnnuityScenario scenario, int firstYear,
                                                  int lastYear, double& investment);

// What an annuity is still worth at the end of a year if somebody died on that day. Before the
// payout it is the same for all.
struct AnnuityAfterDeaths {
    double ClientDead = 0;
    double SpouseDead = 0;
    double BothDead = 0;
    bool PaysOut = false;
};
AnnuityAfterDeaths ValueAnnuity(Plan& plan, int dsi, int yearIndex);

// Items of an annuity, with their year indexes.
namespace AnnuityItem {
inline constexpr int Premiums = 0;    // 0 the premiums before the plan
inline constexpr int Earnings = 1;    // 0 the earnings before the plan, then the yearly rate
inline constexpr int BirthDates = 9;  // of the annuitants, set by the projection
inline constexpr int Payments = 10;   // AnnuityPaymentField
inline constexpr int Terms = 11;      // AnnuityTermField
}  // namespace AnnuityItem
namespace AnnuityPaymentField {
inline constexpr int Amount = 0;
inline constexpr int FirstDate = 1;
inline constexpr int MonthsBetween = 3;
inline constexpr int Rate = 4;
inline constexpr int Count = 5;  // the term, or the payments that are guaranteed for life
inline constexpr int Increase = 6;
inline constexpr int FirstIncreased = 7;
inline constexpr int BetweenIncreases = 8;
inline constexpr int FundValue = 10;
}  // namespace AnnuityPaymentField
namespace AnnuityTermField {
inline constexpr int MostPayments = 0;
inline constexpr int ReductionAtDeathOfFirst = 1;  // percent
inline constexpr int ReductionAtDeathOfSecond = 2;
inline constexpr int ReductionAfterBoth = 3;
inline constexpr int StartingDate = 5;
inline constexpr int TaxPayments = 6;  // the term when there is no other
inline constexpr int Annuitants = 7;   // and 8
}  // namespace AnnuityTermField

}  // namespace zintra
