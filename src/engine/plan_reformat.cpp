#include "engine/plan_reformat.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <span>

#include "consolidation/annuity.h"
#include "consolidation/bond_lot.h"
#include "consolidation/cash_fund.h"
#include "consolidation/consolidation.h"
#include "consolidation/plan_payout.h"
#include "consolidation/plan_withdrawals.h"
#include "consolidation/share_lots.h"
#include "core/names.h"
#include "core/report_options.h"
#include "core/retirement_terms.h"
#include "core/station/station.h"
#include "core/tables/shipped_file.h"
#include "core/tables/state_losses.h"
#include "engine/plan_parameters.h"
#include "engine/profile_switch.h"
#include "entry/derivation.h"
#include "entry/entry_formula.h"
#include "entry/evaluation.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"
#include "tax/passive_activity.h"

namespace zintra {
namespace {

namespace Treatment {
inline constexpr int MoveFromOpening = 0;  // the value before the plan moves too
inline constexpr int Move = 1;
inline constexpr int Inflation = 16;        // of the years left out, as one rate before the plan
inline constexpr int OpeningBalance = 21;   // becomes the computed one
inline constexpr int BalanceAndYears = 22;  // the same, and yearly entries move
inline constexpr int AddUp = 25;            // amounts of the years left out join the first entry
inline constexpr int Shares = 33;      // the number and cost of shares are brought to the new start
inline constexpr int Bonds = 35;       // the same of a lot of bonds
inline constexpr int FundShares = 36;  // and their price
inline constexpr int YearCount = 44;   // from the start of the plan
inline constexpr int LoanTerms = 51;   // the index is the year of the first payment
inline constexpr int CashFund = 181;
inline constexpr int CalendarYear = 239;
inline constexpr int YearsFromFirst = 274;
inline constexpr int LossCarryover = 277;
inline constexpr int SpecialPurchases = 279;  // those of the years left out are held already
}  // namespace Treatment

constexpr int LastItem = 999;  // ends the file

bool HasEntryIndex(int treatment) {
    constexpr std::array with{11, 44, 50, 51, 52, 53, 181, 239};
    return std::find(with.begin(), with.end(), treatment) != with.end();
}

// Whether the line has an entry for each year.
bool IsYearly(int treatment) {
    switch (treatment) {
        case Treatment::MoveFromOpening:
        case Treatment::Move:
        case Treatment::Inflation:
        case Treatment::BalanceAndYears:
        case Treatment::AddUp:
        case Treatment::Shares:
        case Treatment::YearsFromFirst:
            return true;
        default:
            return false;
    }
}

// Numbers of shares and their prices: many of them make up an amount.
double ExactEntry(double value) {
    return std::round(value * 1e6) / 1e6;
}
// As a planner would type it: amounts to the cent, rates and prices as exact as they matter.
double RoundedEntry(double value) {
    return std::abs(value) >= 100 ? std::round(value * 100) / 100 : ExactEntry(value);
}

bool IsOfOneYear(std::string_view entry) {
    return !entry.empty() && entry.front() == '$';
}

// Starts from the row above it, which belongs to another year now.
bool StartsFromRowAbove(std::string_view entry) {
    return !entry.empty() && std::string_view("><%@").find(entry.front()) != std::string_view::npos;
}

struct MovedEntries {
    int SetLine = 0;
    EntryTexts Texts;
    std::vector<double> Values;

    double& Value(int index) { return Values[static_cast<std::size_t>(index)]; }
    void Enter(int index, double value) { EnterExactly(index, RoundedEntry(value)); }
    void EnterExactly(int index, double value) {
        Value(index) = value;
        Texts.Enter(index, DecimalText(value));
    }
    // The entry becomes the amount that it was. One for a single year stays so.
    void Hold(int index) {
        if (!IsOfOneYear(Texts[index])) return Enter(index, Value(index));
        Value(index) = RoundedEntry(Value(index));
        Texts.EnterForOneYear(index, "$" + DecimalText(Value(index)));
    }
};

// An amount that a set gets as if the planner had entered it.
struct NewEntry {
    int Profile = 0;
    int SetType = 0;
    int Dsi = 0;
    int Line = 0;
    int EntryIndex = 0;
    double Amount = 0;
};

// What the household brings along from the years left out: where the planner would enter it, and
// the result that it becomes.
struct BroughtAlong {
    int Line;
    int EntryIndex;
    int Result;
    int LessResult = 0;
};
constexpr BroughtAlong kBroughtAlong[] = {
    {Line::BeginningCash, 0, Line::CashBalance},
    {Line::ShortTermGain, 0, Line::ShortTermLossCarryover},
    {Line::LongTermGain, 0, Line::LongTermLossCarryover},
    {Line::Rate28Gain, 0, Line::Rate28LossCarryover},
    {Line::FiveYearGain, 0, Line::FiveYearLossCarryover},
    {Line::ShortTermGainAmtAdjustment, 0, Line::ShortTermLossCarryoverAmt,
     Line::ShortTermLossCarryover},
    {Line::LongTermGainAmtAdjustment, 0, Line::LongTermLossCarryoverAmt,
     Line::LongTermLossCarryover},
    {Line::Rate28GainAmtAdjustment, 0, Line::Rate28LossCarryoverAmt, Line::Rate28LossCarryover},
    {Line::FiveYearGainAmtAdjustment, 0, Line::FiveYearLossCarryoverAmt,
     Line::FiveYearLossCarryover},
    {Line::InvestmentInterestCarryoverE, 0, Line::InvestmentInterestDisallowedE},
    {Line::InvestmentInterestCarryoverA, 0, Line::InvestmentInterestDisallowedA},
    {Line::TaxesDueOrRefunds, 1, Line::FederalTaxDueNextYear, Line::FederalRefundDue},
    {Line::TaxesDueOrRefunds, 2, Line::StateTaxDue, Line::StateTaxOverpaid},
    {Line::TaxesDueOrRefunds, 3, Line::LocalTaxDue, Line::LocalTaxOverpaid},
    {Line::TaxesDueOrRefunds, 4, Line::FederalTaxDueIn2Years},
    {Line::TaxesDueOrRefunds, 5, Line::FederalTaxDueIn3Years},
    {Line::TaxCarryoversIn, 0, Line::HousingCreditCarryoverFrom1990},
    {Line::TaxCarryoversIn, 1, Line::HousingCreditCarryoverBefore1990},
    {Line::TaxCarryoversIn, 2, Line::RentalCreditCarryover},
    {Line::TaxCarryoversIn, 3, Line::PassiveCreditCarryover},
};
// Gifts to charity that can still be deducted stand beside those of the first year: as property,
// since no cash is paid for them any more.
struct GiftLines {
    int Property;
    int Cash;  // 0 without any
    int Deducted;
    int Carryover;
};
constexpr GiftLines kGifts[] = {
    {Line::Charity50Property, Line::Charity50Cash, Line::Charity50Deducted,
     Line::Charity50Carryover},
    {Line::Charity30Property, Line::Charity30Cash, Line::Charity30Deducted,
     Line::Charity30Carryover},
    {Line::Charity20Property, 0, Line::Charity20Deducted, Line::Charity20Carryover},
};

// Lots as one, with what they have cost together.
ShareLot Together(const ShareLot& first, const ShareLot& second) {
    // Only a lot that is small business stock as a whole can be taxed as such.
    const bool small = first.SmallBusinessBasis > 0 && second.SmallBusinessBasis > 0;
    return {MaxInt(first.Year, second.Year), first.Shares + second.Shares,
            first.Basis + second.Basis,
            small ? first.SmallBusinessBasis + second.SmallBusinessBasis : 0};
}

// As few lots as a plan can begin with: the shares held at its start, which leave first, and so
// many special purchases. The first lot is the larger part of all.
std::vector<ShareLot> MergeLots(std::vector<ShareLot> lots, std::size_t specialPurchases) {
    double shares = 0;
    for (const ShareLot& lot : lots) shares += lot.Shares;
    const auto mergeWithNext = [&](std::size_t place) {
        lots[place] = Together(lots[place], lots[place + 1]);
        lots.erase(lots.begin() + static_cast<std::ptrdiff_t>(place) + 1);
    };
    while (lots.size() > 1 && (specialPurchases == 0 || lots.front().Shares < shares / 2)) {
        mergeWithNext(0);
    }
    while (lots.size() > specialPurchases + 1) mergeWithNext(1);
    return lots;
}

// A data set as the projection has left it: what cash management took out is among its results.
class ProjectedSet {
  public:
    ProjectedSet(Plan& plan, const SetLineRecord& record) : run_(plan), set_(plan) {
        constexpr int kWithdrawals = 19;
        set_.Open(record.SetType, record.Dsi);
        Work.emplace(PrepareWork(run_, set_));
        std::ranges::copy(plan.SetLineValues(set_.LineLayout[kWithdrawals].SetLine),
                          set_.ConsolidatedValues.Row(kWithdrawals).begin());
    }

    std::optional<SetWork> Work;

  private:
    ConsolidationRun run_;
    LoadedSet set_;
};

class Reformatting {
  public:
    // The household begins with what it has in the computed profile `start`.
    Reformatting(Plan& plan, const ComputationResults& results, int start, int firstYear, int years)
        : plan_(plan),
          results_(results),
          start_(start),
          firstYear_(firstYear),
          years_(years),
          shift_(firstYear - plan.FirstPlanYear()),
          oldYears_(plan.PlanYears()),
          lastIndex_(std::max(years, 10)),
          // The last old year under its new index; the plan can end before it.
          lastMoved_(std::min(years, oldYears_ - shift_)) {}

    // Works out what every entry of the profile becomes. The plan isn't touched yet.
    void Prepare(const std::vector<Alteration>& alterations, int profile) {
        const ProfileScope scope(plan_, profile);
        for (auto first = alterations.begin(); first != alterations.end();) {
            const auto next = std::find_if(first, alterations.end(), [&](const Alteration& other) {
                return other.Line != first->Line;
            });
            if (first->Treatment == Treatment::LossCarryover) {
                if (shift_ > 0 && profile == Profile::CommonData) CarryLossesIntoPlan(first->Line);
                first = next;
                continue;
            }
            for (const int setLine : plan_.SetLinesOf(first->Line)) {
                if (!FollowsBasePlan(setLine, 0, EntryTexts::Last)) Treat(setLine, {first, next});
            }
            first = next;
        }
        if (profile != Profile::CommonData) return;
        reportYears_ = MovedReportYears();
        if (shift_ > 0) GatherWhatIsBroughtAlong();
    }

    void Apply() {
        std::vector<std::string> options = plan_.ReportOptions;
        options.resize(ReportOption::FirstYear);
        options.insert(options.end(), reportYears_.begin(), reportYears_.end());
        if (years_ != oldYears_) plan_.ResizePlanYears(years_);
        if (shift_ != 0) plan_.SetFirstPlanYear(firstYear_);
        plan_.ReportOptions = std::move(options);

        for (const MovedEntries& moved : moved_) {
            plan_.SetSetLineValues(moved.SetLine, moved.Values);
            plan_.SetSetLineTexts(moved.SetLine, PackEntryTexts(moved.Texts));
        }
        for (const NewEntry& entry : newEntries_) Enter(entry, DecimalText(entry.Amount));
        for (const auto& [setLine, loss] : lossesOfIncome_) {
            if (setLine != 0) plan_.SetSetLineValue(setLine, 0, loss);
        }
        if (lastMoved_ < years_) GoOnWithLastEntries();
        EnterLastStockPrices();
        for (int setType = 13; setType <= 253; ++setType) {
            if (setType == 13 || setType >= 25) plan_.FlagSetsForReconsolidation(setType);
        }
        for (const NewEntry& amount : broughtAlong_) BringAlong(amount);
        for (const NewEntry& entry : ofFirstYear_) {
            AddSet(entry.Line, entry.EntryIndex, "$" + DecimalText(entry.Amount));
        }
        for (int profile = 0; profile < Profile::Count; ++profile) {
            const ProfileScope scope(plan_, profile);
            for (int line = 1; line < InputLineCount; ++line) plan_.InvalidateLineSum(line);
        }
        DerivePlanInputs(plan_);  // prices and ages of the new years
        plan_.EventYears.fill(years_ + 1);
    }

  private:
    double Old(int setLine, int yearIndex) const {
        return plan_.GetSetLineValue(setLine, yearIndex);
    }
    double OldSum(int setLine, int firstIndex) const {
        double sum = 0;
        for (int year = firstIndex; year <= shift_; ++year) sum += Old(setLine, year);
        return sum;
    }

    // A what-if profile takes from the base plan what it has no entry for.
    bool FollowsBasePlan(int setLine, int firstIndex, int lastIndex) const {
        const SetLineRecord& record = plan_.SetLine(setLine);
        if (record.Profile == Profile::CommonData ||
            plan_.FindSetLine(Profile::CommonData, record.Line, record.Dsi) == 0) {
            return false;
        }
        if (IsCommonData(record.ProfileMark)) return true;
        const FilledEntries own(plan_.SetLineTexts(setLine));
        while (firstIndex <= lastIndex && !own[firstIndex]) ++firstIndex;
        return firstIndex > lastIndex;
    }

    // The set line whose results an entry is brought to the new start with. What a profile has
    // entered for itself stays its own, and that of the base plan too.
    int ResultsFor(int setLine) const {
        const SetLineRecord& record = plan_.SetLine(setLine);
        if (record.Profile != Profile::CommonData) return setLine;
        const int computed = plan_.FindSetLine(start_, record.Line, record.Dsi);
        return computed != 0 && FollowsBasePlan(computed, 0, shift_) ? computed : setLine;
    }

    // As if the planner had entered it in the same set and profile.
    void EnterBeside(int setLine, int line, int entryIndex, double amount) {
        const SetLineRecord& record = plan_.SetLine(setLine);
        newEntries_.push_back(
            {record.Profile, record.SetType, record.Dsi, line, entryIndex, amount});
    }

    // What was borrowed on a policy is owed on: no balance tells of it. Other loans have one.
    bool IsCashOfItsYear(int setLine) const {
        const SetLineRecord& record = plan_.SetLine(setLine);
        return record.Line == Line::NewBorrowing && record.SetType != Line::LifeInsurance;
    }

    // Several entries of a line can have treatments of their own.
    void Treat(int setLine, std::span<const Alteration> alterations) {
        MovedEntries moved;
        moved.SetLine = setLine;
        UnpackEntryTexts(plan_.SetLineTexts(setLine), moved.Texts);
        moved.Values.assign(static_cast<std::size_t>(lastIndex_ + 1), 0);
        const int kept = std::min(lastIndex_, plan_.LastYearIndex());
        for (int year = 0; year <= kept; ++year) {
            moved.Values[static_cast<std::size_t>(year)] = Old(setLine, year);
        }
        if (shift_ != 0) {
            for (const Alteration& alteration : alterations) TreatMovedStart(moved, alteration);
        }
        HoldLostReferences(moved);
        moved_.push_back(std::move(moved));
        if (IsYearly(alterations.front().Treatment)) yearly_.push_back(moved_.size() - 1);
    }

    void TreatMovedStart(MovedEntries& moved, const Alteration& alteration) {
        const int setLine = moved.SetLine;
        const bool later = shift_ > 0;
        const int index = alteration.EntryIndex;
        // What the years left out have led to.
        const bool brings = later && !FollowsBasePlan(setLine, 0, shift_);
        const ProfileScope results(plan_, plan_.SetLine(ResultsFor(setLine)).Profile);
        switch (alteration.Treatment) {
            case Treatment::MoveFromOpening:
                MoveYears(moved, later ? 0 : 1);
                if (!later) HoldOpeningValue(moved);
                break;
            case Treatment::Move:
            case Treatment::YearsFromFirst:
                MoveYears(moved, 1);
                if (later) HoldTaxOfLastYear(moved, alteration.Line);
                if (later) DropCarriedInterest(moved, alteration.Line);
                if (later) LeaveOutGrownChildren(moved, alteration.Line);
                if (!later && SetTypeOf(alteration.Line) == Line::TaxFilingStatus) {
                    HoldFirstEntry(moved);
                }
                break;
            case Treatment::Shares:
                MoveYears(moved, 1);
                if (brings) BringStockToStart(moved);
                if (!later) HoldFirstEntry(moved);
                break;
            case Treatment::Bonds:
                if (brings) BringBondsToStart(moved);
                break;
            case Treatment::Inflation:
                if (brings) moved.Enter(0, InflationBefore(setLine));
                MoveYears(moved, 1);
                if (!later) SpreadInflationBefore(moved);
                break;
            case Treatment::OpeningBalance:
                if (brings) EnterComputedBalance(moved, 0);
                if (brings && alteration.Line == Line::Ira) EndContributionsWithPayout(moved);
                break;
            case Treatment::BalanceAndYears:
                if (brings) EnterComputedBalance(moved, 0);
                MoveYears(moved, 1);
                break;
            case Treatment::AddUp:
                if (brings && alteration.Line == Line::Annuities) {
                    BringAnnuityToStart(moved);
                } else if (brings && !IsCashOfItsYear(setLine)) {
                    moved.Enter(0, OldSum(setLine, 0));
                }
                MoveYears(moved, 1);
                break;
            case Treatment::FundShares:
                if (brings) BringFundToStart(moved);
                break;
            case Treatment::LoanTerms:
                if (later) BringLoanToStart(moved, index);
                break;
            case Treatment::CashFund:
                if (brings) EnterComputedBalance(moved, index);
                if (brings) EnterUntaxedGain(moved);
                break;
            case Treatment::CalendarYear:
                if (FollowsBasePlan(setLine, index, index)) break;
                if (const double year = Old(setLine, index); year >= plan_.FirstPlanYear()) {
                    moved.Enter(index, year + shift_);
                }
                break;
            case Treatment::YearCount:
                if (FollowsBasePlan(setLine, index, index)) break;
                if (const double count = Old(setLine, index); count > 0) {
                    moved.Enter(index, LargerOf(count - shift_, 1));
                }
                break;
            case Treatment::SpecialPurchases:
                if (later) DropPastPurchases(moved);
                break;
            default:
                break;  // codes, dates and calendar years stand as they are
        }
    }

    // Each year takes what its calendar year held; years that the plan didn't have are empty.
    void MoveYears(MovedEntries& moved, int first) {
        const EntryTexts before = moved.Texts;
        for (int year = first; year <= EntryTexts::Last; ++year) {
            const int source = year + shift_;
            const bool known = source >= first && source <= EntryTexts::Last;
            known ? moved.Texts.Take(year, before, source) : moved.Texts.Enter(year, "");
            if (year > lastIndex_) continue;
            moved.Values[static_cast<std::size_t>(year)] = known ? Old(moved.SetLine, source) : 0;
        }
        HoldFirstAmount(moved, std::max(first, first - shift_));
    }

    // What goes on from a year left out becomes the amount that it was, also below an entry that
    // the first year has for itself. Where an old plan doesn't tell what lies there, the next year
    // holds all that is left of it.
    void HoldFirstAmount(MovedEntries& moved, int first) const {
        for (int year = first; year <= lastIndex_; ++year) {
            const bool forOneYear = moved.Texts.HoldsForOneYear(year);
            const std::string* lasting = moved.Texts.Lasting(year);
            const std::string_view text = moved.Texts[year];
            if (StartsFromRowAbove(text.substr(IsOfOneYear(text) ? 1 : 0))) moved.Hold(year);
            if (forOneYear && lasting == nullptr) continue;
            if (forOneYear && StartsFromRowAbove(*lasting)) {
                const double base = LastingValue(plan_, moved.SetLine, year + shift_);
                moved.Texts.EnterLasting(year, DecimalText(RoundedEntry(base)));
            }
            return;
        }
    }

    // "What last year's tax was" is an amount in the first year: the tax before it isn't known.
    void HoldTaxOfLastYear(MovedEntries& moved, int line) {
        constexpr double kTaxOfLastYear = -1;
        constexpr double kLeast = 0.01;  // 0 means something else
        const bool federal = line == Line::FederalTaxPaidInYearPercent;
        if (!federal && line != Line::StateTaxPaidInYearPercent) return;
        if (moved.Values[1] != kTaxOfLastYear) return;
        if (FollowsBasePlan(moved.SetLine, shift_ + 1, shift_ + 1)) return;
        const int tax = federal ? Line::FederalIncomeTax : Line::StateAndLocalIncomeTax;
        moved.Enter(1, -LargerOf(plan_.GetLineValue(tax, shift_), kLeast));
    }

    // Interest carried into a year left out has counted there, and stands in later years only
    // because entries go on.
    void DropCarriedInterest(MovedEntries& moved, int line) const {
        if (line != Line::InvestmentInterestCarryoverE &&
            line != Line::InvestmentInterestCarryoverA) {
            return;
        }
        const auto isOfItsYear = [](const std::string& text) { return text.starts_with('$'); };
        const auto before = [&](int year) {
            return plan_.GetSetLineText(moved.SetLine, line, year);
        };
        int last = shift_;
        while (last > 1 && isOfItsYear(before(last))) --last;
        const std::string counted = before(last);
        for (int year = 1; year <= EntryTexts::Last; ++year) {
            if (isOfItsYear(moved.Texts[year])) continue;
            if (moved.Texts[year] != counted) return;
            moved.Texts[year].clear();
            if (year <= lastIndex_) moved.Values[static_cast<std::size_t>(year)] = 0;
        }
    }

    // Who has left the household in the years left out, as scenarios have it, was among the entered
    // exemptions.
    void LeaveOutGrownChildren(MovedEntries& moved, int line) const {
        if (line != Line::TotalDependents || start_ == Profile::CommonData) return;
        const double persons = plan_.GetLineValue(line, shift_ + 1);
        if (persons <= 0 || persons >= moved.Values[1]) return;
        const std::string entered = moved.Texts[1];
        for (int year = 1; year <= EntryTexts::Last && moved.Texts[year] == entered; ++year) {
            moved.Texts.Enter(year, DecimalText(persons));
            if (year <= lastIndex_) moved.Value(year) = persons;
        }
    }

    // An entry that reads a year which the plan no longer has becomes the amount that it was.
    void HoldLostReferences(MovedEntries& moved) {
        for (int row = 0; row <= lastIndex_; ++row) {
            const std::string* lasting = moved.Texts.Lasting(row);
            if (moved.Texts.HoldsForOneYear(row) && lasting != nullptr && IsLost(*lasting, row)) {
                const double base = LastingValue(plan_, moved.SetLine, row + shift_);
                moved.Texts.EnterLasting(row, DecimalText(RoundedEntry(base)));
            }
            if (IsLost(moved.Texts[row], row)) moved.Hold(row);
        }
    }

    bool IsLost(std::string_view entry, int row) const {
        if (entry.find_first_of("#\\") == std::string_view::npos) return false;
        const EntryFormula formula(entry.substr(IsOfOneYear(entry) ? 1 : 0));
        return std::ranges::any_of(formula.References(), [&](const EntryReference& reference) {
            const int year = reference.Kind == '\\' ? reference.Year : firstYear_ + row - 2;
            return (shift_ > 0 && year < firstYear_) || year >= firstYear_ + years_;
        });
    }

    // What was worth something when the plan began is taken to have been worth it before.
    void HoldOpeningValue(MovedEntries& moved) {
        for (int year = 1; year <= std::min(-shift_, lastIndex_); ++year) {
            moved.Values[static_cast<std::size_t>(year)] = moved.Values[0];
            moved.Texts[year] = moved.Texts[0];
        }
    }

    // Years in front of a plan take over its prices and its tax data.
    void HoldFirstEntry(MovedEntries& moved) {
        const int first = std::min(1 - shift_, lastIndex_);  // where the first year is now
        for (int year = 1; year < first; ++year) {
            moved.Values[static_cast<std::size_t>(year)] =
                moved.Values[static_cast<std::size_t>(first)];
            moved.Texts[year] = moved.Texts[first];
        }
    }

    // What prices rose before the plan is the inflation of the years that it now begins with, as
    // far as no index knows them: each has its even share.
    void SpreadInflationBefore(MovedEntries& moved) {
        HoldFirstEntry(moved);
        const double before = 1 + Old(moved.SetLine, 0) / 100;
        if (before <= 0 || before == 1) return;
        const int known = plan_.Station().BuiltInIndex.LastYear(IndexSeries::From1983);
        const int unknown = MaxInt(plan_.FirstPlanYear() - known - 1, 1);
        const auto growth = [&](int years) {
            return 100 * (std::pow(before, static_cast<double>(years) / unknown) - 1);
        };
        for (int year = 1; year <= std::min(-shift_, lastIndex_); ++year) {
            moved.Enter(year, growth(1));
        }
        moved.Enter(0, growth(MaxInt(unknown + shift_, 0)));
    }

    // Of the years that no index knows.
    double InflationBefore(int setLine) const {
        const int known = plan_.Station().BuiltInIndex.LastYear(IndexSeries::From1983);
        double factor = 1;
        for (int year = MaxInt(known + 1 - plan_.CalendarYear(0), 0); year <= shift_; ++year) {
            factor *= Old(setLine, year) / 100 + 1;
        }
        return (factor - 1) * 100;
    }

    void EnterComputedBalance(MovedEntries& moved, int index) {
        const SetLineRecord& record = plan_.SetLine(moved.SetLine);
        LoadedSet set(plan_);
        set.Open(record.SetType, record.Dsi);
        const int balances = set.LineLayout[0].SetLine;
        if (balances == 0) return;
        constexpr double kLeast = 0.01;  // without an account, the employer would owe the payouts
        const double balance = Old(balances, shift_);
        moved.Enter(index, balance == 0 && HasHeldDeferredPay(moved.SetLine) ? kLeast : balance);
        if (!IsRetirementPlan(record.SetType)) return;
        EnterBeside(moved.SetLine, Line::BasisBeforePlan, 0,
                    RoundedEntry(OfSameSet(moved.SetLine, Line::Basis, shift_)));
    }

    bool HasHeldDeferredPay(int setLine) const {
        const int setType = plan_.SetLine(setLine).SetType;
        if (setType != Line::FundedDeferredCompensation && setType != Line::DeferredCompensation) {
            return false;
        }
        for (int year = 0; year <= shift_; ++year) {
            for (const int line : {setType + BalanceOffset, Line::EmployerContributions,
                                   Line::EmployeeContributions}) {
                if (OfSameSet(setLine, line, year) > 0) return true;
            }
        }
        return false;
    }

    // Nothing is paid into an account any more that has paid out or passed on all its money.
    void EndContributionsWithPayout(MovedEntries& moved) const {
        const int dsi = plan_.SetLine(moved.SetLine).Dsi;
        const int kind = RoundToInt(Characteristic(plan_, dsi, CharacteristicsField::Kind));
        const int payout = ClosingYear(plan_.SetLineValues(plan_.FindSetLine(Line::Rollover, dsi)));
        if (AccountKind(kind).IsRoth() || payout < plan_.FirstPlanYear() || payout >= firstYear_) {
            return;
        }
        moved.Enter(PersonalTerm::LastContribution, payout - 1);
    }

    // A loan without a year has begun with the plan.
    void BringLoanToStart(MovedEntries& moved, int firstPayment) {
        constexpr int kTerm[] = {1, 2};  // years and further months
        const auto entered = [&](int field) { return Old(moved.SetLine, field); };
        if (entered(0) == 0) return;
        if (entered(kTerm[0]) == 0 && entered(kTerm[1]) == 0) return BringOpenLoanToStart(moved);
        if (entered(firstPayment) != 0) return;
        if (FollowsBasePlan(moved.SetLine, firstPayment, firstPayment)) return;
        moved.Enter(firstPayment, plan_.FirstPlanYear());
    }

    // One without a term is owed in full until the last year before the plan. Each month pays the
    // interest on that amount, and the more principal the less is owed.
    void BringOpenLoanToStart(MovedEntries& moved) {
        constexpr int kAmount = 0;
        constexpr int kRate = 3;
        constexpr int kFirstMonth = 4;
        const SetLineRecord& record = plan_.SetLine(moved.SetLine);
        const double extra =
            Characteristic(plan_, record.Dsi, CharacteristicsField::ExtraPrincipal);
        const double owed = OfSameSet(moved.SetLine, record.Line + BalanceOffset, shift_ - 1);
        if (extra == 0 || owed == 0 || FollowsBasePlan(moved.SetLine, kAmount, kAmount)) return;
        const double repaid = Old(moved.SetLine, kAmount) - owed;
        moved.Enter(kAmount, owed);
        moved.Enter(kFirstMonth, 1);
        EnterBeside(moved.SetLine, Line::Characteristics, CharacteristicsField::ExtraPrincipal,
                    RoundedEntry(extra + repaid * std::abs(Old(moved.SetLine, kRate)) / 1200));
    }

    // Of a fund for surplus cash. Loans and accounts have none.
    void EnterUntaxedGain(MovedEntries& moved) const {
        if (plan_.FindSetLine(Line::Basis, plan_.SetLine(moved.SetLine).Dsi) == 0) return;
        const double basis = OfSameSet(moved.SetLine, Line::Basis, shift_);
        moved.Enter(CashFundFields::OpeningGain,
                    moved.Values[std::size_t(CashFundFields::Opening)] - basis);
    }

    double OfSameSet(int setLine, int line, int yearIndex) const {
        return Old(plan_.FindSetLine(line, plan_.SetLine(setLine).Dsi), yearIndex);
    }

    // Premiums, and what an annuity is worth beyond them. One that has begun to pay is entered with
    // the fund that its payments began with.
    void BringAnnuityToStart(MovedEntries& moved) {
        const SetLineRecord& record = plan_.SetLine(moved.SetLine);
        double premiums = OldSum(moved.SetLine, 0);
        double value = OfSameSet(moved.SetLine, Line::AnnuityValue, shift_);
        ConsolidationRun run(plan_);
        LoadedSet set(plan_);
        set.Open(record.SetType, record.Dsi);
        SetWork work = PrepareWork(run, set);
        const AnnuityFund fund = ComputeAnnuitySchedule(work);
        const bool hasBegun = fund.PaysOut && fund.LastYear <= shift_;
        if (hasBegun && ComputeAnnuityPayout(work, fund)) {  // its terms can give no payments
            premiums = fund.Investment;
            value = fund.Value;
        }
        moved.Enter(0, premiums);
        EnterBeside(moved.SetLine, Line::AnnuityRateOfReturn, 0, RoundedEntry(value - premiums));
    }

    // Number of shares, price and cost of one share at the new start.
    void BringFundToStart(MovedEntries& moved) {
        double price = Old(moved.SetLine, 1);
        for (int year = 1; year <= shift_; ++year) {
            const double change = OfSameSet(moved.SetLine, Line::PriceGrowth, year);
            price = change < 0 ? -change : price * (1 + change / 100);
        }
        constexpr int kCostOfShare = 3;
        moved.EnterExactly(1, ExactEntry(price));
        moved.EnterExactly(kCostOfShare, BringSharesToStart(moved));
    }

    // The yearly prices have moved already; the cost of a share stands with the sales.
    void BringStockToStart(MovedEntries& moved) {
        const double price = Old(moved.SetLine, 1 + shift_);
        if (moved.Value(1) != price) moved.EnterExactly(1, ExactEntry(price));
        EnterBeside(moved.SetLine, Line::StockSales, 0, BringSharesToStart(moved));
    }

    // Enters the shares held, the newer ones as special purchases. Returns what one of the others
    // has cost.
    double BringSharesToStart(MovedEntries& moved) {
        constexpr int kFields = 5;
        const SetLineRecord& record = plan_.SetLine(moved.SetLine);
        const int special = plan_.FindSetLine(Line::SpecialPurchases, record.Dsi);
        std::vector<int> free;  // the first field of each purchase that isn't planned
        for (const int first : {0, kFields}) {
            if (Old(special, first) < firstYear_) free.push_back(first);
        }
        ProjectedSet set(plan_, record);
        const std::vector<ShareLot> lots = MergeLots(SharesHeldAt(*set.Work, shift_), free.size());
        moved.EnterExactly(0, lots.empty() ? 0 : ExactEntry(lots.front().Shares));
        for (std::size_t i = 1; i < lots.size(); ++i) {
            const ShareLot& lot = lots[i];
            const double amounts[kFields] = {static_cast<double>(plan_.CalendarYear(lot.Year)),
                                             ExactEntry(lot.Shares),
                                             ExactEntry(lot.Basis / lot.Shares), 0,
                                             ExactEntry(lot.SmallBusinessBasis / lot.Shares)};
            for (int field = 0; field < kFields; ++field) {
                if (amounts[field] == 0) continue;
                EnterBeside(moved.SetLine, Line::SpecialPurchases, free[i - 1] + field,
                            amounts[field]);
            }
        }
        if (lots.empty()) return 0;
        constexpr double kLeast = 1e-6;  // 0 means the price at the start
        return LargerOf(ExactEntry(lots.front().Basis / lots.front().Shares), kLeast);
    }

    void BringBondsToStart(MovedEntries& moved) {
        ProjectedSet set(plan_, plan_.SetLine(moved.SetLine));
        for (const BondEntry& entry : BondEntriesBehind(*set.Work, shift_)) {
            moved.EnterExactly(entry.Index, ExactEntry(entry.Value));
        }
    }

    // Each purchase has its year first. What was bought before the new start is held there already.
    void DropPastPurchases(MovedEntries& moved) {
        constexpr int kFields = 5;
        for (int first = 0; first < 2 * kFields; first += kFields) {
            if (moved.Values[static_cast<std::size_t>(first)] >= firstYear_) continue;
            for (int field = first; field < first + kFields; ++field) {
                moved.Values[static_cast<std::size_t>(field)] = 0;
                moved.Texts[field].clear();
            }
        }
    }

    // A passive loss held back until the new start is brought into the plan by the set's income.
    void CarryLossesIntoPlan(int line) {
        const ProfileScope results(plan_, start_);
        for (const int setLine : plan_.SetLinesOf(line)) CarryLossIntoPlan(setLine);
    }
    void CarryLossIntoPlan(int setLine) {
        const SetLineRecord& record = plan_.SetLine(setLine);
        const bool minimumTax = record.Line == Line::PassiveLossCarryoverAmt;
        LoadedSet set(plan_);
        set.Open(record.SetType, record.Dsi);
        if (IsIncomeAlone(set)) {
            const int main = plan_.FindSetLine(Profile::CommonData, record.SetType, record.Dsi);
            if (!minimumTax) lossesOfIncome_.push_back({main, Old(setLine, shift_)});
            return;
        }
        // A set without a kind of activity is passive because it has brought a loss along.
        if (!minimumTax && Old(setLine, 0) != 0 &&
            Characteristic(plan_, record.Dsi, CharacteristicsField::ActivityKind) == 0) {
            newEntries_.push_back({Profile::CommonData, record.SetType, record.Dsi,
                                   Line::Characteristics, CharacteristicsField::ActivityKind,
                                   static_cast<double>(ActivityKindOf(plan_, setLine))});
        }
        for (int item = 0; item < ItemCount; ++item) {
            const int line = set.ItemLayout[item].Line;
            const bool regular = line == Line::BusinessIncomeLoss ||
                                 line == Line::PartnershipIncomeLoss ||
                                 line == Line::PropertyIncome;
            const bool amt = line == Line::PartnershipGainAmt || line == Line::PropertyGainAmt;
            if (!(minimumTax ? amt : regular)) continue;
            // What is entered for the minimum tax is the difference from the regular one.
            const double loss =
                Old(setLine, shift_) -
                (minimumTax ? OfSameSet(setLine, Line::PassiveLossCarryover, shift_) : 0);
            if (loss == 0 && set.ItemValues(item, 0) == 0) return;
            newEntries_.push_back(
                {Profile::CommonData, record.SetType, record.Dsi, line, 0, RoundedEntry(loss)});
            return;
        }
    }

    // It has no row for a loss that is brought into the plan.
    static bool IsIncomeAlone(const LoadedSet& set) {
        return set.ConsolidationClass() == 30 || set.ConsolidationClass() == 31;
    }

    // Added years go on with what lasts beyond the last year.
    void GoOnWithLastEntries() {
        for (const std::size_t place : yearly_) {
            const MovedEntries& moved = moved_[place];
            const std::string* last = moved.Texts.Lasting(std::max(lastMoved_, 0));
            if (lastMoved_ < 1 || last == nullptr || last->empty()) continue;
            const SetLineRecord& record = plan_.SetLine(moved.SetLine);
            Enter({record.Profile, record.SetType, record.Dsi, record.Line, lastMoved_ + 1, 0},
                  *last);
        }
    }

    // Only a plan of less than ten years has a row for a stock's last closing price.
    void EnterLastStockPrices() {
        const int row = years_ + 1;
        if (row > lastIndex_ || row + shift_ <= std::max(oldYears_, 10)) return;
        for (const std::size_t place : yearly_) {
            const MovedEntries& moved = moved_[place];
            const SetLineRecord& record = plan_.SetLine(moved.SetLine);
            const std::string* last = moved.Texts.Lasting(years_);
            if (record.Line != Line::Stocks || last == nullptr || last->empty()) continue;
            Enter({record.Profile, record.SetType, record.Dsi, record.Line, row, 0}, *last);
        }
    }

    void Enter(const NewEntry& entry, const std::string& text) {
        const ProfileScope scope(plan_, entry.Profile);
        LoadedSet set(plan_);
        set.Open(entry.SetType, entry.Dsi);
        for (int item = 0; item < ItemCount; ++item) {
            if (set.ItemLayout[item].Line != entry.Line) continue;
            if (EnterItemText(set, item, entry.EntryIndex, text).Changed) set.StoreItems(true);
            return;
        }
    }

    void GatherWhatIsBroughtAlong() {
        const ProfileScope results(plan_, start_);
        const auto add = [&](int line, int entryIndex, double amount) {
            broughtAlong_.push_back({Profile::CommonData, 0, 0, line, entryIndex, amount});
        };
        for (const BroughtAlong& kind : kBroughtAlong) {
            const double less =
                kind.LessResult > 0 ? plan_.GetLineValue(kind.LessResult, shift_) : 0;
            add(kind.Line, kind.EntryIndex, plan_.GetLineValue(kind.Result, shift_) - less);
        }
        for (const GiftLines& gifts : kGifts) {
            AddToFirstYear(gifts.Property, GiftsStillDeducted(gifts));
        }
        AddToFirstYear(Line::InvestmentInterestAmtAdjustment,
                       plan_.GetLineValue(Line::InvestmentInterestCarryoverAmt, shift_));
        HoldTaxableRefund();
        const FederalCarryover& federal =
            results_.FederalCarryovers.at(static_cast<std::size_t>(shift_));
        constexpr int kBusinessCredit = 4;
        constexpr int kUnusedLimit = 5;  // of the last year, then of the two before
        constexpr int kMinimumTaxCredit = 8;
        add(Line::TaxCarryoversIn, kBusinessCredit, federal.BusinessCredits.General);
        for (int year = 0; year < 3; ++year) {
            add(Line::TaxCarryoversIn, kUnusedLimit + year,
                federal.BusinessCredits.UnusedLimit[static_cast<std::size_t>(year)]);
        }
        add(Line::TaxCarryoversIn, kMinimumTaxCredit,
            NotNegative(plan_.GetLineValue(Line::MinimumTaxCreditCarryover, shift_) +
                        federal.MinimumTaxCredit));
        const int state = RoundToInt(plan_.GetLineValue(Line::StateTaxCode, shift_));
        if (const auto losses = LossInputsOf(state)) {
            const double shortTerm = plan_.GetLineValue(Line::StateLossCarryover1, shift_);
            const double longTerm = plan_.GetLineValue(Line::StateLossCarryover2, shift_);
            if (losses->LongTerm != 0) {
                add(losses->ShortTerm, 0, shortTerm);
                add(losses->LongTerm, 0, longTerm);
            } else {  // the row of the year, where an earlier entry would go on
                add(losses->ShortTerm, 0, 0);
                add(losses->ShortTerm, 1,
                    shortTerm + LossCarriedInto(plan_, losses->ShortTerm, shift_ + 1));
            }
        }
        constexpr int ClientGifts = 5;
        add(Line::EstateOverrides, ClientGifts, results_.LifetimeGifts(0, Person::Client, shift_));
        add(Line::EstateOverrides, ClientGifts + 1,
            results_.LifetimeGifts(0, Person::Spouse, shift_));
        AddAssumedDates(add);
        AddPastEarnings(add);
        HoldFirstWithdrawals();
    }

    void AddToFirstYear(int line, double amount) {
        const double entry = RoundedEntry(amount);
        if (entry > 0) ofFirstYear_.push_back({Profile::CommonData, 0, 0, line, 1, entry});
    }

    // They would have more time as gifts of the new first year, but can't bring more than they
    // would have in their own.
    double GiftsStillDeducted(const GiftLines& gifts) const {
        constexpr int kYears = 5;
        const double left = plan_.GetLineValue(gifts.Carryover, shift_);
        if (left <= 0 || shift_ + kYears > plan_.ComputedYears()) return left;
        double deducted = 0;
        for (int year = shift_ + 1; year <= shift_ + kYears; ++year) {
            const auto ofYear = [&](int line) {
                return line == 0 ? 0 : plan_.GetLineValue(line, year);
            };
            deducted +=
                NotNegative(ofYear(gifts.Deducted) - ofYear(gifts.Property) - ofYear(gifts.Cash));
        }
        return SmallerOf(left, deducted);
    }

    // What the state pays back is a refund from before the plan, which isn't taxed; the part that
    // counts as income has a line of its own.
    void HoldTaxableRefund() {
        double taxable = plan_.GetLineValue(Line::TaxableStateTaxRefund, shift_ + 1);
        AddToFirstYear(Line::EnteredStateTaxRefund, taxable);
        for (NewEntry& entry : broughtAlong_) {
            if (entry.Line != Line::TaxesDueOrRefunds || entry.Amount >= 0) continue;
            if (entry.EntryIndex != 2 && entry.EntryIndex != 3) continue;  // state and local
            const double part = SmallerOf(taxable, -entry.Amount);
            entry.Amount += part;
            taxable -= part;
        }
    }

    // The planner tells of the earnings before the plan by their level.
    template <typename Add>
    void AddPastEarnings(Add add) const {
        if (plan_.SetDirectory(Line::SocialSecurityData).First == 0) return;
        const SocialSecurityResults benefits = ComputeBenefits(plan_, IsForTwo(plan_));
        for (const Person person : EachPerson) {
            const int ofPerson = static_cast<int>(person) * SocialSecurityField::OfPerson;
            const auto past = PastEarningsUntil(plan_, benefits, person, firstYear_ - 1);
            if (!past) continue;
            add(Line::SocialSecurityData, SocialSecurityField::AgeWorkBegan + ofPerson,
                past->AgeWorkBegan);
            add(Line::SocialSecurityData, SocialSecurityField::PastEarningsLevel + ofPerson,
                past->Level);
            if (!past->BenefitAge) continue;
            add(Line::SocialSecurityData, SocialSecurityField::BenefitAge + ofPerson,
                *past->BenefitAge);
        }
    }

    // In a what-if profile, withdrawals that nobody gave a year begin with the retirement. One that
    // the plan no longer reaches would count from the new first year.
    void HoldFirstWithdrawals() {
        for (const int setLine : plan_.SetLinesOf(Profile::CommonData, Line::Ira)) {
            const SetLineRecord& record = plan_.SetLine(setLine);
            const int code = RoundToInt(Old(setLine, PersonalTerm::WithdrawalCode));
            if (record.SetType != Line::Ira || !CountsFromFirstWithdrawal(code)) continue;
            const Person owner = OwnerOf(plan_, record.Dsi);
            const double retirement = DateOf(plan_, PersonalDate::BirthYear, owner) +
                                      DateOf(plan_, PersonalDate::RetirementAge, owner);
            if (retirement >= firstYear_) continue;
            for (int profile = Profile::Retirement; profile < Profile::Count; ++profile) {
                FilledEntries entries(plan_.SetLineTexts(setLine));
                entries |= FilledEntries(
                    plan_.SetLineTexts(plan_.FindSetLine(profile, Line::Ira, record.Dsi)));
                if (entries[PersonalTerm::FirstWithdrawal]) continue;
                newEntries_.push_back({profile, Line::Ira, record.Dsi, Line::Ira,
                                       PersonalTerm::FirstWithdrawal, retirement});
            }
        }
    }

    // What nobody has entered follows from the first year of the plan: with the move, people would
    // become younger, or live longer.
    template <typename Add>
    void AddAssumedDates(Add add) const {
        const int entered = plan_.SetDirectory(Profile::CommonData, Line::PersonalDates).First;
        const bool forTwo = HasSpouse(plan_);
        for (const Person person : EachPerson) {
            const int second = static_cast<int>(person);
            const bool isKnown = Old(entered, PersonalDate::BirthYear + second) != 0;
            if (person == Person::Spouse && !forTwo && !isKnown) continue;
            for (const int field : {PersonalDate::BirthYear, PersonalDate::LifeExpectancy}) {
                if (Old(entered, field + second) != 0) continue;
                add(Line::PersonalDates, field + second, DateOf(plan_, field, person));
            }
        }
    }

    static int SetTypeOf(int line) {  // the tax data are one set
        return line < Line::BeginningCash ? Line::TaxFilingStatus : line;
    }

    // The household has one amount of a kind, in all profiles: the first set takes it over. Without
    // a set there is a new one.
    void BringAlong(const NewEntry& kind) {
        for (int profile = Profile::Retirement; profile < Profile::Count; ++profile) {
            for (const int s : plan_.SetLinesOf(profile, kind.Line)) {
                if (FollowsBasePlan(s, kind.EntryIndex, kind.EntryIndex)) continue;
                const SetLineRecord& record = plan_.SetLine(s);
                Enter({profile, record.SetType, record.Dsi, kind.Line, kind.EntryIndex, 0}, "");
            }
        }
        const ProfileScope scope(plan_, Profile::CommonData);
        const double amount = RoundedEntry(kind.Amount);
        // Without an entry for its cash, a plan would start with the usual amount.
        const bool open = amount == 0 && kind.Line != Line::BeginningCash;
        const std::string text = open ? "" : DecimalText(amount);
        bool taken = false;
        for (const int s : plan_.SetLinesOf(kind.Line)) {
            const SetLineRecord& record = plan_.SetLine(s);
            // Gains of a fund, say, stand on the line too, but can't hold an entry.
            const bool takes = !taken && SetTypeOf(kind.Line) == record.SetType;
            Enter({Profile::CommonData, record.SetType, record.Dsi, kind.Line, kind.EntryIndex, 0},
                  takes ? text : "");
            taken |= takes;
        }
        if (taken || text.empty()) return;
        if (kind.Line < Line::BeginningCash) {  // part of the tax data
            const int dsi = plan_.SetDirectory(Line::TaxFilingStatus).FirstDsi;
            return Enter(
                {Profile::CommonData, Line::TaxFilingStatus, dsi, kind.Line, kind.EntryIndex, 0},
                text);
        }
        AddSet(kind.Line, kind.EntryIndex, text);
    }

    // The set that an earlier move has added, and this one has left empty; 0 without any.
    int EmptySetOf(int setType) const {
        for (const int s : plan_.SetLinesOf(Profile::CommonData, setType)) {
            const std::string& texts = plan_.SetLineTexts(s);
            const FilledEntries entries(texts);
            int year = 0;
            while (year <= EntryTexts::Last && !entries[year]) ++year;
            const bool hasUsualTitle = GetShortText(texts) == GetLineName(plan_, setType);
            if (year > EntryTexts::Last && hasUsualTitle) return plan_.SetLine(s).Dsi;
        }
        return 0;
    }

    void AddSet(int setType, int entryIndex, const std::string& text) {
        LoadedSet set(plan_);
        set.Open(setType, EmptySetOf(setType));
        EnterItemText(set, 0, entryIndex, text);
        ConsolidateEditedSet(set, GetLineName(plan_, setType));
    }

    // Years that the planner chose stay as far as the plan has them, and the later ones move up.
    std::vector<std::string> MovedReportYears() const {
        std::vector<int> chosen;
        bool usual = true;
        for (int i = 0; i < oldYears_; ++i) {
            const std::size_t place = static_cast<std::size_t>(ReportOption::FirstYear + i);
            if (place >= plan_.ReportOptions.size()) break;
            const int year = RoundToInt(LeadingNumber(plan_.ReportOptions[place]));
            usual &= year == plan_.FirstPlanYear() + i;
            if (year >= firstYear_ && year < firstYear_ + years_) chosen.push_back(year);
        }
        std::vector<std::string> years(static_cast<std::size_t>(years_));
        for (std::size_t i = 0; i < years.size(); ++i) {
            if (usual || chosen.empty()) {
                years[i] = std::to_string(firstYear_ + static_cast<int>(i));
            } else if (i < chosen.size()) {
                years[i] = std::to_string(chosen[i]);
            }
        }
        return years;
    }

    Plan& plan_;
    const ComputationResults& results_;
    const int start_;
    const int firstYear_;
    const int years_;
    const int shift_;
    const int oldYears_;
    const int lastIndex_;
    const int lastMoved_;

    std::vector<MovedEntries> moved_;
    std::vector<std::size_t> yearly_;  // places in moved_
    std::vector<NewEntry> newEntries_;
    std::vector<std::pair<int, double>> lossesOfIncome_;  // by main set line
    std::vector<std::string> reportYears_;
    std::vector<NewEntry> broughtAlong_;  // of no set yet
    std::vector<NewEntry> ofFirstYear_;   // each becomes a set
};

// A what-if profile has entries of its own only where it differs from the base plan.
bool HasEntries(const Plan& plan, int profile) {
    if (profile == Profile::CommonData) return true;
    for (int line = 1; line < InputLineCount; ++line) {
        for (const int s : plan.SetLinesOf(profile, line)) {
            if (!IsCommonData(plan.SetLine(s).ProfileMark)) return true;
        }
    }
    return false;
}

// "Sierra Housing LP, Property Income"; the set alone stands for its main item.
std::string NameOfEntries(const Plan& plan, int setLine) {
    const SetLineRecord& record = plan.SetLine(setLine);
    const std::string set = GetSetCaption(plan, setLine);
    return record.Line == record.SetType ? set : set + ", " + GetLineName(plan, record.Line);
}

// Balances of the new start are results. No death or disability has happened by then, whatever the
// profile assumes.
void ComputeUntil(Plan& plan, Computation& results, int profile, int firstYear) {
    results.SelectAlternative(profile);
    if (profile > Profile::Retirement) {
        SetEventYearsOfRetirement(plan);
        results.Forget();
        results.Recalculate();
    }
    if (results.Results().Complete) return;
    throw RuntimeError(
        ErrorNumber::InvalidCall,
        "The balances at the start of " + std::to_string(firstYear) + " can't be computed");
}

}  // namespace

std::vector<Alteration> ReadAlterations(std::string_view content) {
    ItemReader items(content);
    std::vector<Alteration> alterations;
    while (true) {
        Alteration alteration;
        alteration.Line = items.WholeNumber();
        if (alteration.Line == LastItem) return alterations;
        CheckContent(alteration.Line > 0 && alteration.Line < InputLineCount,
                     "a line isn't an input line");
        alteration.Treatment = items.WholeNumber();
        if (HasEntryIndex(alteration.Treatment)) {
            alteration.EntryIndex = items.WholeNumber();
            CheckContent(alteration.EntryIndex >= 0 && alteration.EntryIndex <= EntryTexts::Last,
                         "an entry index lies outside 0 to 100");
        }
        alterations.push_back(alteration);
    }
}

std::vector<std::string> EntriesLeftOut(const Plan& plan, int firstYear, int years) {
    const auto index = [&](int year) { return year - plan.FirstPlanYear() + 1; };
    const int firstKept = MaxInt(index(firstYear), 1);
    const int lastKept = MinInt(index(firstYear + years - 1), plan.PlanYears());
    std::vector<std::string> found;
    const auto check = [&](int setLine, int line) {
        // What a what-if profile takes from the base plan is checked there.
        const FilledEntries own(plan.SetLineTexts(setLine));
        for (int year = 1; year <= plan.PlanYears(); ++year) {
            if (!own[year] || (year >= firstKept && year <= lastKept)) continue;
            const std::string text = plan.GetSetLineText(setLine, line, year);
            const std::string next =
                plan.GetSetLineText(setLine, line, year < firstKept ? firstKept : lastKept);
            // One that begins with "$" holds for its own year alone.
            const bool goesOn = text == next || StartsFromRowAbove(next);
            if (goesOn && !IsOfOneYear(text)) continue;
            const std::string name =
                NameOfEntries(plan, setLine) + " " + std::to_string(plan.CalendarYear(year));
            if (std::ranges::find(found, name) == found.end()) found.push_back(name);
        }
    };
    for (const Alteration& alteration :
         ReadAlterations(plan.Station().Disk.ReadProgramFile("ALTER.QVN"))) {
        if (!IsYearly(alteration.Treatment)) continue;
        for (int profile = 0; profile < Profile::Count; ++profile) {
            for (const int setLine : plan.SetLinesOf(profile, alteration.Line)) {
                check(setLine, alteration.Line);
            }
        }
    }
    return found;
}

void ReformatPlan(Plan& plan, Computation& results, int firstYear, int years) {
    if (years < 1 || years > Plan::LongestPlan) {
        throw RuntimeError(ErrorNumber::InvalidCall,
                           "A plan can't have " + std::to_string(years) + " years");
    }
    if (firstYear == plan.FirstPlanYear() && years == plan.PlanYears()) return;
    const std::vector<Alteration> alterations =
        ReadAlterations(plan.Station().Disk.ReadProgramFile("ALTER.QVN"));
    const int active = plan.ActiveProfile;
    const bool later = firstYear > plan.FirstPlanYear();
    // Nobody lives in the years behind the last expected death: only the base plan has them.
    const bool isExpected = ExpectedPlanYears(plan) > firstYear - plan.FirstPlanYear();
    const int start =
        active != Profile::CommonData && isExpected ? Profile::Retirement : Profile::CommonData;
    Reformatting reformatting(plan, results.Results(), start, firstYear, years);
    const auto compute = [&](int profile) {
        if (later) ComputeUntil(plan, results, profile, firstYear);
    };
    try {
        for (int profile = Profile::Count - 1; profile > Profile::Retirement; --profile) {
            // Without a spouse, the spouse's profiles can't be computed.
            if (!HasEntries(plan, profile)) continue;
            if (!IsAboutSpouse(profile) || HasSpouse(plan)) compute(profile);
            reformatting.Prepare(alterations, profile);
        }
        // The profile that the household begins with comes last: its results count.
        const int other = start == Profile::CommonData ? Profile::Retirement : Profile::CommonData;
        if (HasEntries(plan, other)) compute(other);
        if (start == Profile::CommonData) reformatting.Prepare(alterations, Profile::Retirement);
        compute(start);
        if (start != Profile::CommonData) reformatting.Prepare(alterations, Profile::Retirement);
        reformatting.Prepare(alterations, Profile::CommonData);
    } catch (const RuntimeError&) {
        if (plan.ActiveProfile != active) results.SelectAlternative(active);
        throw;
    }
    if (plan.ActiveProfile != Profile::CommonData) results.SelectAlternative(Profile::CommonData);
    reformatting.Apply();
    if (active == Profile::CommonData) return;
    results.Recalculate();  // entries that refer to others have to follow them
    results.SelectAlternative(active);
}

}  // namespace zintra
