#include "consolidation/plan_payout.h"

#include <algorithm>
#include <cmath>

#include "consolidation/annuity.h"
#include "consolidation/plan_withdrawals.h"
#include "consolidation/set_values.h"
#include "core/dates.h"
#include "core/names.h"
#include "core/retirement_terms.h"
#include "entry/evaluation.h"
#include "platform/number.h"
#include "tax/year_values.h"

namespace zintra {

namespace {

struct Portion {
    double Amount = 0;
    double Basis = 0;
    double Taxable() const { return Amount - Basis; }
};

double AmountOfShare(double share, double balance) {
    return share < 0 ? -share : balance * SmallerOf(share, 100) / 100;
}

// Cents would stay in the plan for ever, unless the year's end still pays them out.
Portion TakeOut(RetirementPlan& plan, double amount, double heldBack = 0) {
    if (heldBack == 0 && plan.Balance - amount < 1) amount = plan.Balance;
    Portion portion;
    portion.Amount = RoundHalfUp(SmallerOf(amount, plan.Balance));
    portion.Basis = RoundHalfUp(portion.Amount * CappedRatio(plan.Basis, plan.Balance));
    plan.Balance = amount == plan.Balance ? 0 : NotNegative(plan.Balance - portion.Amount);
    plan.Basis = NotNegative(plan.Basis - portion.Basis);
    return portion;
}

// --- Lump sum ---------------------------------------------------------------------------------

// Participation before 1974 counts as capital gain, month by month.
double CapitalGainPart(const LumpSum& lumpSum) {
    constexpr int kFirstOrdinaryYear = 1974;
    const double joined = lumpSum[LumpSumField::JoinedIn];
    const double year = lumpSum[LumpSumField::Year];
    const double month = lumpSum[LumpSumField::Month];
    const double taxable = lumpSum[LumpSumField::Taxable];
    if (joined <= 0 || joined >= kFirstOrdinaryYear || year < kFirstOrdinaryYear || month <= 0) {
        return SmallerOf(NotNegative(lumpSum[LumpSumField::CapitalGain]), taxable);
    }
    const double months = (year - joined) * 12 + month;
    return SmallerOf(RoundHalfUp(taxable * (kFirstOrdinaryYear - joined) * 12 / months), taxable);
}

void ReceiveLumpSum(RetirementPlan& plan, const Portion& portion) {
    SetWork& work = plan.Work;
    const PlanPayout& payout = plan.Payout;
    work.Result(PlanResult::UntaxedWithdrawals, payout.YearIndex) += portion.Basis;
    if (work.Set.SetType() == Line::Ira) {
        plan.OwnerResult(PlanResult::TaxableWithdrawals, payout.YearIndex) += portion.Taxable();
        return;
    }
    const auto field = [&](int index) { return work.Item(payout.Item, index); };
    const CalendarDate date = SplitDayNumber(payout.Day);
    LumpSum lumpSum{};
    lumpSum[LumpSumField::Year] = date.Year;
    lumpSum[LumpSumField::Month] = date.Month;
    lumpSum[LumpSumField::Taxable] = portion.Taxable();
    lumpSum[LumpSumField::JoinedIn] = field(PayoutField::JoinedIn);
    lumpSum[LumpSumField::CapitalGain] = field(PayoutField::CapitalGain);
    lumpSum[LumpSumField::StateAmounts] = field(PayoutField::StateAmounts);
    lumpSum[LumpSumField::StateAmounts + 1] = field(PayoutField::StateAmounts + 1);
    lumpSum[LumpSumField::TaxMethod] = field(PayoutField::TaxMethod);
    BookLumpSum(work, payout.YearIndex, lumpSum);
    for (int i = 0; i < LumpSumField::Count; ++i) {
        plan.OwnerResult(PlanResult::LumpSum, i) = lumpSum[static_cast<std::size_t>(i)];
    }
}

// What the law wants to be paid out in the year can't be rolled over: it stays up to the year's
// end.
double FreeToLeave(const RetirementPlan& plan, double heldBack) {
    return heldBack == 0 ? plan.Balance : NotNegative(std::ceil(plan.Balance - heldBack));
}

// --- Receiving plans --------------------------------------------------------------------------

int KindOfPlan(const Plan& plan, int dsi) {
    return RoundToInt(Characteristic(plan, dsi, CharacteristicsField::Kind));
}

// An individual account that takes the place of a plan which isn't there yet. It grows as the
// plan did, and is taxed as the plan was; money of a traditional account moves to be converted.
int OpenRolloverAccount(const RetirementPlan& plan) {
    const SetWork& work = plan.Work;
    LoadedSet account(work.Household);
    account.Open(Line::Ira, work.Run.TakeDsi());
    EntryTexts terms;
    terms[EntryTexts::First] = "Rollover";
    terms[PersonalTerm::Growth] = DecimalText(plan.Growth * 100);
    const bool isAccount = work.Set.SetType() == Line::Ira;
    const bool converts = isAccount && AccountKind(plan.Kind).IsTraditional();
    const int kind = isAccount && !converts  ? plan.Kind
                     : converts || plan.Roth ? AccountKind::Roth
                                             : AccountKind::Traditional;
    if (const int code = AccountKind(kind).UsualWithdrawal(); code != 0) {
        terms[PersonalTerm::FirstWithdrawal] =
            std::to_string(YearOfFirstDistribution(work.Household, plan.Owner));
        terms[PersonalTerm::WithdrawalCode] = std::to_string(code);
    }
    EnterItemTexts(account, PlanItem::Terms, terms);

    const double owner = work.Characteristic(CharacteristicsField::Owner);
    EntryTexts characteristics;
    characteristics[CharacteristicsField::Kind] = std::to_string(kind);
    if (owner > 0) characteristics[CharacteristicsField::Owner] = DecimalText(owner);
    EnterItemTexts(account, account.CharacteristicsItem(), characteristics);
    account.StoreItems(true);
    return account.Dsi;
}

// Income from a conversion was spread over some years when the law wanted to invite it.
void BookConversionIncome(const RetirementPlan& plan, int receivingKind, double income) {
    const int year = plan.Payout.YearIndex;
    const auto book = [&](int after, double share) {
        if (year + after > plan.Work.PlanYears()) return;
        plan.Work.Result(PlanResult::ConversionIncome, year + after) += income * share;
    };
    const bool taxedAtOnce = AccountKind(receivingKind).IsConversionTaxedAtOnce();
    if (plan.YearOf(year) == 1998) {
        for (int after = 0; after < 4; ++after) book(after, 0.25);
    } else if (plan.YearOf(year) == 2010 && !taxedAtOnce) {
        book(1, 0.5);
        book(2, 0.5);
    } else {
        book(0, 1);
    }
}

// Money of an education plan has been taxed; between two of them nothing is ever taxed again.
void SettleEducationBasis(const RetirementPlan& plan, int receivingType, int receivingKind,
                          Portion& portion) {
    if (plan.Use != WithdrawalUse::TaxFree && plan.Use != WithdrawalUse::PaidOutside) return;
    const bool educationPlan =
        receivingType == Line::OtherRetirementPlan && (receivingKind == 1 || receivingKind == 2);
    portion.Basis = educationPlan ? 0 : portion.Amount;
}

// Whether an annuity doesn't take the money any more, which the planner is told.
bool IsClosed(const RetirementPlan& plan, int annuity) {
    const Plan& household = plan.Work.Household;
    const AnnuityIntake intake = IntakeOfAnnuity(household, household.SetLine(annuity).Dsi);
    if (plan.Payout.Day <= intake.LastDay) return false;
    const int last = SplitDayNumber(intake.LastDay).Year;
    NoticeOf(plan.Work, "\"" + GetSetCaption(household, annuity) + "\" takes no money in " +
                            std::to_string(SplitDayNumber(plan.Payout.Day).Year) + ": " +
                            (intake.EndsByDeath
                                 ? "the annuity ends with a death in " + std::to_string(last + 1)
                                 : "it pays out from " + std::to_string(last) + " on") +
                            ". The rollover isn't made, and the money stays here.");
    return true;
}

void RollOver(RetirementPlan& plan, int receiver, double balanceOnDay, double heldBack) {
    SetWork& work = plan.Work;
    const int row = PayoutField::Receivers[receiver];
    const double share = work.Item(plan.Payout.Item, row + 1);
    if (share == 0) return;
    int dsi = RoundToInt(work.Item(plan.Payout.Item, row));
    if (dsi == 0) {
        dsi = OpenRolloverAccount(plan);
        EnterItemText(work.Set, plan.Payout.Item, row, std::to_string(dsi));
    }
    const int setLine = dsi == work.Set.Dsi ? 0 : FindRetirementPlan(work.Household, dsi);
    if (setLine == 0) {
        return NoticeOf(work, "Rollover sets could not be found--rollover info ignored");
    }

    const int receivingType = work.Household.SetLine(setLine).SetType;
    if (receivingType == Line::Annuities && IsClosed(plan, setLine)) return;
    const int receivingKind = KindOfPlan(work.Household, dsi);
    const double free = FreeToLeave(plan, heldBack);
    Portion portion = TakeOut(plan, SmallerOf(AmountOfShare(share, balanceOnDay), free), heldBack);
    if (!plan.Roth && IsRothPlan(receivingType, receivingKind)) {
        BookConversionIncome(plan, receivingKind, portion.Taxable());
    }
    SettleEducationBasis(plan, receivingType, receivingKind, portion);

    const int transfer = TransferField::Receivers[receiver];
    work.Result(PlanResult::Transfers, TransferField::Day) = plan.Payout.Day;
    work.Result(PlanResult::Transfers, transfer) = dsi;
    work.Result(PlanResult::Transfers, transfer + TransferField::AfterTax) = portion.Basis;
    work.Result(PlanResult::Transfers, transfer + TransferField::PreTax) = portion.Taxable();
}

// What plans pass on within a day depends on where the money of that day goes.
void FlagPayoutsOf(Plan& household, double day) {
    for (const int s : household.SetLinesOf(Line::Rollover)) {
        const double date = household.GetSetLineValue(s, PayoutField::Date);
        if (date != 0 && DayNumberFromDateNumber(date) == day) {
            MarkLinkedRetirementSet(household, household.SetLine(s).Dsi);
        }
    }
}

}  // namespace

void BookLumpSum(SetWork& work, int yearIndex, LumpSum& lumpSum) {
    const double gain = CapitalGainPart(lumpSum);
    lumpSum[LumpSumField::CapitalGain] = gain;
    work.Result(PlanResult::CapitalGain, yearIndex) = gain;
    work.Result(PlanResult::OrdinaryIncome, yearIndex) =
        NotNegative(lumpSum[LumpSumField::Taxable] - gain);
    work.Result(PlanResult::OrdinaryIncome, 0) = lumpSum[LumpSumField::TaxMethod];
    work.Result(PlanResult::ActuarialValue, yearIndex) = lumpSum[LumpSumField::ActuarialValue];
    for (int i = 0; i < 2; ++i) {
        work.Result(PlanResult::StateAmounts + i, yearIndex) =
            lumpSum[static_cast<std::size_t>(LumpSumField::StateAmounts + i)];
    }
}

int PayoutYear(std::span<const double> payout) {
    const bool any =
        payout[PayoutField::LumpSum] != 0 ||
        std::ranges::any_of(PayoutField::Receivers, [&](int row) { return payout[row + 1] != 0; });
    return any ? SplitDateNumber(payout[PayoutField::Date]).Year : 0;
}

int ClosingYear(std::span<const double> payout) {
    double percent = NotNegative(payout[PayoutField::LumpSum]);  // amounts stand below 0
    for (const int row : PayoutField::Receivers) percent += NotNegative(payout[row + 1]);
    constexpr double kAll = 99.9999;  // three shares can miss 100 by a rounding
    return percent < kAll ? 0 : PayoutYear(payout);
}

PlanPayout ReadPayout(const SetWork& work, int item) {
    const int year = PayoutYear(work.Set.ItemValues.Row(item));
    const int yearIndex = year - work.Household.FirstPlanYear() + 1;
    if (yearIndex < 1 || yearIndex > work.PlanYears()) return {};
    return {yearIndex, DayNumberFromDateNumber(work.Item(item, PayoutField::Date)), item};
}

void PayOut(RetirementPlan& plan, double growthToYearEnd) {
    const double balanceOnDay = plan.Balance;
    const double share = plan.Work.Item(plan.Payout.Item, PayoutField::LumpSum);
    plan.Payout.Received = 0;
    if (share != 0) {
        const Portion lumpSum = TakeOut(plan, AmountOfShare(share, balanceOnDay));
        plan.Payout.Received = lumpSum.Amount;
        ReceiveLumpSum(plan, lumpSum);
    }
    const double required = RequiredDistributionIn(plan, plan.Payout.YearIndex);
    const double heldBack = required == 0 ? 0 : required / growthToYearEnd;
    for (int receiver = 0; receiver < 2; ++receiver) {
        RollOver(plan, receiver, balanceOnDay, heldBack);
    }
}

void FlagTransferPartners(Plan& plan, int dsi) {
    if (dsi == 0) return;
    for (const int s : plan.SetLinesOf(Line::Rollover)) {
        for (const int row : PayoutField::Receivers) {
            if (plan.GetSetLineValue(s, row) != dsi) continue;
            MarkLinkedRetirementSet(plan, plan.SetLine(s).Dsi);
        }
    }
    const int transfers = plan.FindSetLine(Line::PlanTransfers, dsi);
    for (const int row : TransferField::Receivers) {
        MarkLinkedRetirementSet(plan, RoundToInt(plan.GetSetLineValue(transfers, row)));
    }
}

void FlagReceivingPlans(const RetirementPlan& plan) {
    const SetWork& work = plan.Work;
    Plan& household = work.Household;
    const auto now = work.Set.ConsolidatedValues.Row(PlanResult::Transfers);
    const auto before = household.SetLineValues(work.Set.LineLayout[PlanResult::Transfers].SetLine);
    if (std::ranges::equal(now, before)) return;

    bool newRoute = now[TransferField::Day] != before[TransferField::Day];
    for (const int receiver : TransferField::Receivers) {
        const auto index = static_cast<std::size_t>(receiver);
        MarkLinkedRetirementSet(household, RoundToInt(now[index]));
        MarkLinkedRetirementSet(household, RoundToInt(before[index]));
        newRoute |= now[index] != before[index];
    }
    if (!newRoute) return;
    FlagPayoutsOf(household, now[TransferField::Day]);
    FlagPayoutsOf(household, before[TransferField::Day]);
}

}  // namespace zintra
