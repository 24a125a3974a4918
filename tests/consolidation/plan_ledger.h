// Follows the money of a retirement plan through the lines that its consolidation stored: what
// entered, grew, left, and what the plan says it holds at the end of each year.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "consolidation/annuity_events.h"
#include "consolidation/plan_payout.h"
#include "core/dates.h"

namespace zintra {

struct PlanLedgerYear {
    double Opening = 0;
    double PaidIn = 0;
    double RolledIn = 0;
    double Growth = 0;
    double Received = 0;  // withdrawals and lump sums
    double RolledOut = 0;
    double Closing = 0;

    // Money that left without being received by anybody; below 0 it came from nowhere.
    double Missing() const {
        return Opening + PaidIn + RolledIn + Growth - Received - RolledOut - Closing;
    }
};

// What a set type keeps where.
struct PlanLines {
    int SetType;
    std::vector<int> PaidIn;
    bool HasAddition;  // one amount on a day of its own
    bool YearlyGrowth;
};

inline const PlanLines& LinesOfPlan(int setType) {
    static const PlanLines kLines[] = {
        {Line::Ira, {118, 121, 159}, true, false},
        {Line::KeoghPlans, {118, 121, 159}, true, false},
        {Line::CompanyRetirementPlan, {78, 85, 276, 118, 121, 159}, false, false},
        {Line::OtherRetirementPlan, {276, 282, 192, 159}, false, true},
        {Line::FundedDeferredCompensation,
         {276, 159},
         false,
         true},  // line 281 only asks for money
        {Line::DeferredCompensation, {276}, false, true},
    };
    return *std::ranges::find(kLines, setType, &PlanLines::SetType);
}

// What other plans roll over into a set.
inline double RolledInto(const Plan& plan, int dsi) {
    double sum = 0;
    for (const int s : plan.SetLinesOf(Line::PlanTransfers)) {
        for (const int row : TransferField::Receivers) {
            if (plan.GetSetLineValue(s, row) != dsi) continue;
            sum += plan.GetSetLineValue(s, row + TransferField::AfterTax) +
                   plan.GetSetLineValue(s, row + TransferField::PreTax);
        }
    }
    return sum;
}

class PlanLedger {
  public:
    PlanLedger(const Plan& plan, int setType, int dsi)
        : plan_(plan), lines_(LinesOfPlan(setType)), dsi_(dsi) {}

    PlanLedgerYear Year(int year) const {
        PlanLedgerYear ledger;
        ledger.Opening = Value(BalanceLine(), year - 1);
        ledger.Closing = Value(BalanceLine(), year);
        for (const int line : lines_.PaidIn) ledger.PaidIn += Value(line, year);
        for (const int line : {79, 80, 86, 87, 154, 281, 293}) {
            const bool entered = line == 281 && lines_.SetType == Line::FundedDeferredCompensation;
            if (!entered) ledger.Received += Value(line, year);
        }

        const float begin = FirstDay(year);
        const float end = FirstDay(year + 1);
        std::vector<Movement> movements{{begin, ledger.PaidIn}};
        for (const Movement& transfer : Transfers()) {
            if (transfer.Day < begin || transfer.Day >= end) continue;
            movements.push_back(transfer);
            ledger.RolledIn += transfer.Amount;
        }
        const Movement addition = Addition();
        if (addition.Day >= begin && addition.Day < end) {
            movements.push_back(addition);
            ledger.PaidIn += addition.Amount;
        }

        const double rate = Value(lines_.SetType, lines_.YearlyGrowth ? year : 1) / 100;
        const auto grown = [&](double amount, float from, float to) {
            return amount * std::pow(1 + rate, (to - from) / (end - begin));
        };
        const auto balanceOn = [&](float day) {
            double balance = grown(ledger.Opening, begin, day);
            for (const Movement& m : movements) {
                if (m.Day <= day) balance += grown(m.Amount, m.Day, day);
            }
            return balance;
        };
        double atEnd = balanceOn(end);
        const float payout = DayNumberFromDateNumber(Value(Line::Rollover, PayoutField::Date));
        if (payout >= begin && payout < end) {
            const double onDay = balanceOn(payout);
            const double share = Value(Line::Rollover, PayoutField::LumpSum);
            const double lumpSum =
                std::min(share < 0 ? -share : onDay * std::min(share, 100.0) / 100, onDay);
            for (const int row : TransferField::Receivers) {
                ledger.RolledOut += Value(Line::PlanTransfers, row + TransferField::AfterTax) +
                                    Value(Line::PlanTransfers, row + TransferField::PreTax);
            }
            atEnd -= grown(lumpSum + ledger.RolledOut, payout, end);
            ledger.Growth = lumpSum + ledger.RolledOut;  // they left with their growth till then
        }
        ledger.Growth += atEnd - ledger.Opening - ledger.PaidIn - ledger.RolledIn;
        return ledger;
    }

  private:
    struct Movement {
        float Day = 0;
        double Amount = 0;
    };

    int BalanceLine() const { return lines_.SetType + 276; }
    double Value(int line, int year) const {
        return plan_.GetSetLineValue(plan_.FindSetLine(line, dsi_), year);
    }
    float FirstDay(int year) const { return DayNumberFromDate(plan_.CalendarYear(year), 1, 1); }

    Movement Addition() const {
        if (!lines_.HasAddition) return {};
        return {DayNumberFromDateNumber(Value(lines_.SetType, 9)), Value(lines_.SetType, 10)};
    }
    std::vector<Movement> Transfers() const {
        std::vector<Movement> transfers;
        for (const int s : plan_.SetLinesOf(Line::PlanTransfers)) {
            for (const int row : TransferField::Receivers) {
                if (plan_.GetSetLineValue(s, row) != dsi_) continue;
                transfers.push_back({static_cast<float>(plan_.GetSetLineValue(s, 0)),
                                     plan_.GetSetLineValue(s, row + TransferField::AfterTax) +
                                         plan_.GetSetLineValue(s, row + TransferField::PreTax)});
            }
        }
        return transfers;
    }

    const Plan& plan_;
    const PlanLines& lines_;
    const int dsi_;
};

}  // namespace zintra
