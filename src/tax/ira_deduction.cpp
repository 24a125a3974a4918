#include "tax/ira_deduction.h"

#include <limits>

#include "platform/number.h"
#include "tax/indexing.h"
#include "tax/tax_law.h"

namespace zintra {

namespace {

constexpr double NoLimit = std::numeric_limits<double>::max();
constexpr IncomePhaseOut NoPhaseOut{NoLimit, 0};
constexpr int FirstYearOfPhaseOut = 1987;
constexpr int FirstYearOfRoth = 1998;  // education IRAs and the relief for spouses came with it
constexpr int LastYearOfSmallSpousalIra = 1996;

// What an account's code says of it.
class AccountKind {
  public:
    explicit AccountKind(int code)
        : base_(code % 10), catchUp_(code >= 10 && code != RothConvertedIn2010) {}

    bool IsRoth() const { return base_ == 6; }
    bool IsEducation() const { return base_ == 9; }
    bool IsTraditional() const { return !IsRoth() && !IsEducation(); }
    // The owner has no other plan: everything is deductible.
    bool HasNoPlan() const { return base_ == 0 || base_ == 3; }
    // Only the owner's spouse has a plan.
    bool SpouseCovered() const { return base_ == 7 || base_ == 8; }
    bool IsSpousal() const { return base_ >= 3 && base_ <= 5; }
    // Pays in what can't be deducted too.
    bool TakesNondeductible() const { return base_ == 2 || base_ == 5 || base_ == 8; }
    bool TakesCatchUp() const { return catchUp_; }

  private:
    static constexpr int RothConvertedIn2010 = 26;

    int base_;
    bool catchUp_;
};

// Thresholds of 2005 grow with prices, rounded to the nearest 1,000.
double Indexed(const Plan& plan, double threshold, int year) {
    return InflateAmount(plan, IndexSeries::From2005, threshold, 2005, year - 1, 1000,
                         Rounding::Nearest);
}

struct YearThreshold {
    int Year;
    double Joint;
    double Other;
};
constexpr std::array<YearThreshold, 11> CoveredThresholds{{{1997, 40000, 25000},
                                                           {1998, 50000, 30000},
                                                           {1999, 51000, 31000},
                                                           {2000, 52000, 32000},
                                                           {2001, 53000, 33000},
                                                           {2002, 54000, 34000},
                                                           {2003, 60000, 40000},
                                                           {2004, 65000, 45000},
                                                           {2005, 70000, 50000},
                                                           {2006, 75000, 50000},
                                                           {2007, 80000, 50000}}};

const YearThreshold& CoveredThreshold(int year) {
    for (const YearThreshold& row : CoveredThresholds) {
        if (year <= row.Year) return row;
    }
    return CoveredThresholds.back();
}

double DeductibleLimit(const AccountKind& kind, double personLimit, const IraLimits& limits) {
    const double limit =
        kind.IsSpousal() ? SmallerOf(personLimit, limits.SpousalLimit) : personLimit;
    if (kind.HasNoPlan()) return limit;
    if (kind.IsSpousal() && !limits.JointReturn) return 0;
    const IncomePhaseOut& range = kind.SpouseCovered() ? limits.SpouseCovered : limits.Covered;
    return PhasedOutIraLimit(limit, limits.Income, range);
}

// What the contributions of one person have left of his limits.
struct PersonRoom {
    double Limit = 0;
    double Left = 0;                // for all accounts
    double LeftWithoutCatchUp = 0;  // for those that don't take the further amount
    double Deducted = 0;            // so far

    double For(const AccountKind& kind) const {
        return kind.TakesCatchUp() ? Left : SmallerOf(Left, LeftWithoutCatchUp);
    }
};

// What is left of the limits while the accounts take their share.
class ContributionRoom {
  public:
    explicit ContributionRoom(const IraLimits& limits)
        : limits_(limits), earnings_(limits.Earnings) {
        for (std::size_t person = 0; person < PersonCount; ++person) {
            const double limit = limits.Limit[person];
            persons_[person] = {limit, limit, limits.LimitWithoutCatchUp};
        }
    }

    void PayIntoTraditional(IraContribution& account) {
        const AccountKind kind(account.Kind);
        PersonRoom& room = RoomOf(account);
        const double deductible = DeductibleLimit(kind, room.Limit, limits_) - room.Deducted;
        account.Deductible = Take(account, SmallerOf(deductible, account.Amount));
        room.Deducted += account.Deductible;
        if (kind.TakesNondeductible()) {
            account.Other = Take(account, account.Amount - account.Deductible);
        }
    }
    void PayIntoRoth(IraContribution& account) { account.Other = Take(account, account.Amount); }

    void LimitRoth() {
        for (PersonRoom& room : persons_) {
            room.Left = SmallerOf(room.Left,
                                  PhasedOutIraLimit(room.Limit, limits_.RothIncome, limits_.Roth));
        }
    }

  private:
    PersonRoom& RoomOf(const IraContribution& account) {
        return persons_[account.Owner == Person::Spouse ? 1 : 0];
    }
    double Take(const IraContribution& account, double wanted) {
        const AccountKind kind(account.Kind);
        PersonRoom& room = RoomOf(account);
        const double taken = NotNegative(SmallerOf(wanted, SmallerOf(room.For(kind), earnings_)));
        room.Left -= taken;
        if (!kind.TakesCatchUp()) room.LeftWithoutCatchUp -= taken;
        earnings_ -= taken;
        return taken;
    }

    const IraLimits& limits_;
    std::array<PersonRoom, PersonCount> persons_;
    double earnings_;
};

}  // namespace

// From 2009 on the limit of 2008 grows with prices; the further amount stays.
IraContributionLimit IraContributionLimitOf(const Plan& plan, int year) {
    struct YearLimit {
        int Year;
        IraContributionLimit Limit;
    };
    constexpr std::array<YearLimit, 5> Limits{{{2001, {2000, 0}},
                                               {2004, {3000, 500}},
                                               {2005, {4000, 500}},
                                               {2007, {4000, 1000}},
                                               {2008, {5000, 1000}}}};
    constexpr int FirstYearOfExpiry = 2013;
    if (year >= FirstYearOfExpiry && Reverts(plan, TaxLawSwitch::IraRules)) {
        return Limits.front().Limit;
    }
    for (const YearLimit& row : Limits) {
        if (year <= row.Year) return row.Limit;
    }
    IraContributionLimit limit = Limits.back().Limit;
    limit.Limit = InflateAmount(plan, IndexSeries::From2007, limit.Limit, 2007, year - 1, 500,
                                Rounding::Down);
    return limit;
}

double EarningsForIra(const Plan& plan, Person person, int yearIndex) {
    return NotNegative(AllEarnings(plan, person, yearIndex));
}

IncomePhaseOut IraDeductionPhaseOut(const Plan& plan, int year, FilingStatus status) {
    if (year < FirstYearOfPhaseOut) return NoPhaseOut;
    if (status == FilingStatus::MarriedSeparate) return {0, 10000};
    const YearThreshold& threshold = CoveredThreshold(year);
    if (!FilesJointly(status)) return {Indexed(plan, threshold.Other, year), 10000};
    return {Indexed(plan, threshold.Joint, year), year < 2007 ? 10000.0 : 20000.0};
}

IncomePhaseOut SpousalIraPhaseOut(const Plan& plan, int year, FilingStatus status) {
    if (year < FirstYearOfRoth || status != FilingStatus::Joint) {
        return IraDeductionPhaseOut(plan, year, status);
    }
    return {Indexed(plan, 150000, year), 10000};
}

IncomePhaseOut RothIraPhaseOut(const Plan& plan, int year, FilingStatus status) {
    if (year < FirstYearOfRoth) return NoPhaseOut;
    if (status == FilingStatus::MarriedSeparate) return {0, 10000};
    if (FilesJointly(status)) return {Indexed(plan, 150000, year), 10000};
    return {Indexed(plan, 95000, year), 15000};
}

EducationIraLimit EducationIraLimitOf(const Plan& plan, int year, FilingStatus status) {
    if (year < FirstYearOfRoth) return {};
    const bool joint = status == FilingStatus::Joint;
    const bool oldLaw = year < 2002 || (year >= 2013 && Reverts(plan, TaxLawSwitch::EducationIra));
    if (oldLaw) return {500, joint ? IncomePhaseOut{150000, 10000} : IncomePhaseOut{95000, 15000}};
    return {2000, joint ? IncomePhaseOut{190000, 30000} : IncomePhaseOut{95000, 15000}};
}

double PhasedOutIraLimit(double limit, double income, const IncomePhaseOut& range) {
    constexpr double LeastLimit = 200;
    constexpr double Step = 10;
    const double reduced = limit * range.ShareLeft(income);
    if (reduced <= 0) return 0;
    // A cent too much doesn't start a step.
    return SmallerOf(limit, LargerOf(LeastLimit, std::ceil((reduced - 0.01) / Step) * Step));
}

void LimitIraContributions(std::span<IraContribution> contributions, const IraLimits& limits) {
    ContributionRoom room(limits);
    for (IraContribution& account : contributions) {
        account.Deductible = 0;
        account.Other = 0;
        if (AccountKind(account.Kind).IsTraditional()) room.PayIntoTraditional(account);
    }

    room.LimitRoth();
    const double education =
        limits.Education.Limit * limits.Education.Range.ShareLeft(limits.Income);
    for (IraContribution& account : contributions) {
        const AccountKind kind(account.Kind);
        if (kind.IsRoth()) room.PayIntoRoth(account);
        if (kind.IsEducation()) account.Other = SmallerOf(account.Amount, education);
    }
}

IraLimits IraLimitsOf(const Plan& plan, int year, FilingStatus status,
                      const IraContributionLimit& contribution, double income, double rothIncome) {
    constexpr int CatchUpAge = 50;
    constexpr double SmallSpousalIra = 250;

    IraLimits limits;
    for (std::size_t person = 0; person < PersonCount; ++person) {
        const bool older = AgeIn(year, plan, static_cast<Person>(person)) >= CatchUpAge;
        limits.Limit[person] = contribution.Limit + (older ? contribution.CatchUp : 0);
        limits.Earnings +=
            EarningsForIra(plan, static_cast<Person>(person), year - plan.CalendarYear(0));
    }
    limits.JointReturn = status == FilingStatus::Joint;
    limits.LimitWithoutCatchUp = contribution.Limit;
    limits.SpousalLimit = year <= LastYearOfSmallSpousalIra ? SmallSpousalIra : NoLimit;
    limits.Income = income;
    limits.RothIncome = rothIncome;
    limits.Covered = IraDeductionPhaseOut(plan, year, status);
    limits.SpouseCovered = SpousalIraPhaseOut(plan, year, status);
    limits.Roth = RothIraPhaseOut(plan, year, status);
    limits.Education = EducationIraLimitOf(plan, year, status);
    return limits;
}

double RothConversionIncome(const Plan& plan, int yearIndex) {
    double income = 0;
    for (const int setLine : plan.SetLinesOf(Line::OtherIncomeNoncash)) {
        const int setType = plan.SetLine(setLine).SetType;
        if (setType >= Line::Ira && setType <= Line::OtherRetirementPlan) {
            income += plan.GetSetLineValue(setLine, yearIndex);
        }
    }
    return income;
}

void DeductIraContributions(YearValues& year, Plan& plan, double taxableSocialSecurity,
                            double limit, double catchUp,
                            std::span<IraContribution> contributions) {
    const double income = year[Line::AdjustedGrossIncome] + taxableSocialSecurity;
    const double rothIncome = income - RothConversionIncome(plan, year.YearIndex);
    LimitIraContributions(contributions, IraLimitsOf(plan, year.Year, year.Status, {limit, catchUp},
                                                     income, rothIncome));

    year[Line::ModifiedAgi] = rothIncome;
    double deducted = 0;
    for (const IraContribution& account : contributions) deducted += account.Deductible;
    year[Line::EarnedIncome] -= deducted;
    year[Line::AdjustedGrossIncome] -= deducted;
}

}  // namespace zintra
