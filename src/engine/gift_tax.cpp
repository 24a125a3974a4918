#include "engine/gift_tax.h"

#include <algorithm>

#include "core/shipped_file.h"
#include "core/station.h"
#include "platform/number.h"
#include "platform/text_items.h"
#include "tax/indexing.h"

namespace zintra {

namespace {

constexpr int kFirstYear = 2001;         // of this computation
constexpr int kFirstYearOfGifts = 2002;  // gifts before it belong to the prior gifts

// How a gift is taxed, by the code at its year index 0.
enum GiftCode { ChargesExemption = 0, TaxedAtOnce = 1, ToCharity = 2, SplitFrom = 3 };

struct PersonLines {
    int Gifts;      // that count against the exemption
    int NotExempt;  // taxed without it
    int ExemptionLeft;
    int Taxed;
    int Tax;
    int Rate;
};
constexpr PersonLines kLines[PersonCount] = {
    {Line::TaxableGiftsClient, Line::GiftsNotExemptClient, Line::GiftExemptionLeftClient,
     Line::GiftsTaxedClient, Line::GiftTaxClient, Line::ClientGiftTaxRate},
    {Line::TaxableGiftsSpouse, Line::GiftsNotExemptSpouse, Line::GiftExemptionLeftSpouse,
     Line::GiftsTaxedSpouse, Line::GiftTaxSpouse, Line::SpouseGiftTaxRate}};
constexpr const PersonLines& LinesOf(Person person) {
    return kLines[static_cast<int>(person)];
}

double LifetimeExemption(const Plan& plan, int year) {
    if (year < 2002) return 675000;
    if (year < 2011) return 1000000;
    return InflateAmount(plan, IndexSeries::From2010, 5000000, 2010, std::max(year - 1, 2010),
                         10000);
}

double YearlyExclusion(const Plan& plan, int year) {
    if (year < kFirstYearOfGifts) return 10000;
    return InflateAmount(plan, IndexSeries::From1997, 10000, 1997, year - 1, 1000, Rounding::Down);
}

// Gifts from before the plan, as the planner entered them for the estates.
double PriorGifts(const Plan& plan, Person person) {
    constexpr int kFirstField = 5;
    double gifts = 0;
    for (const int setLine : plan.SetLinesOf(Line::EstateOverrides)) {
        gifts += plan.GetSetLineValue(setLine, kFirstField + static_cast<int>(person));
    }
    return gifts;
}

// The client's and the spouse's share of a gift; a trust's gifts are nobody's.
struct Shares {
    double Client = 0;
    double Spouse = 0;
};
Shares SharesOf(const Ownership& owner) {
    if (owner.IsTrust()) return {};
    return {owner.ShareOf(Person::Client), owner.ShareOf(Person::Spouse)};
}

struct ScheduleFrom {
    int Year;
    const char* File;
};
constexpr ScheduleFrom kSchedules[] = {
    {2001, "KT5201.QVN"}, {2002, "KT5302.QVN"}, {2003, "KT5303.QVN"},
    {2004, "KT5304.QVN"}, {2005, "KT5305.QVN"}, {2006, "KT5306.QVN"},
    {2007, "KT5307.QVN"}, {2010, "KT5310.QVN"}, {2013, "KT5313.QVN"}};

const char* ScheduleFile(int year) {
    const char* file = kSchedules[0].File;
    for (const ScheduleFrom& schedule : kSchedules) {
        if (schedule.Year <= year) file = schedule.File;
    }
    return file;
}

// One record for each band: its upper limit and its rate as a fraction. The first one is free.
std::vector<BracketRecord> ReadSchedule(std::string_view content) {
    std::vector<BracketRecord> schedule;
    ItemReader items(content);
    while (!items.AtEnd()) {
        const double lower = schedule.empty() ? 0 : schedule.back().UpperLimit;
        const double upper = items.Number();
        const double rate = items.Number();
        CheckContent(upper > lower || schedule.empty(), "its limits don't rise");
        schedule.push_back({upper, 0, schedule.empty() ? 0 : 100 * rate, lower});
    }
    CheckContent(!schedule.empty(), "it is empty");
    ComputeBracketBases(schedule);
    return schedule;
}

// Who has died gives nothing any more, nor does a spouse whom the client doesn't have.
bool CanGive(const ProjectionRun& run, Person person) {
    if (person == Person::Spouse && !IsMarried(run.Household, run.Index())) return false;
    const int death = DeathOf(run.Household, person);
    return death < 1 || run.Index() < death;  // before the plan: who lives longer than expected
}

}  // namespace

GiftTax::GiftTax(ProjectionRun& run) : run_(run) {
    for (const Person person : EachPerson) {
        Lifetime(person).assign(static_cast<std::size_t>(run.Household.PlanYears() + 2),
                                PriorGifts(run.Household, person));
    }
}

std::vector<double>& GiftTax::Lifetime(Person person) {
    return run_.Results.LifetimeGifts(run_.Household.CurrentCase)[static_cast<std::size_t>(person)];
}

void GiftTax::ComputeGiftTaxForYear() {
    YearValues& year = run_.Year;
    if (year.Year < kFirstYear) return;
    for (int line = Line::TaxableGiftsClient; line <= Line::TotalGiftTax; ++line) year[line] = 0;
    year[Line::GiftExclusion] = YearlyExclusion(run_.Household, year.Year);
    if (year.Year >= kFirstYearOfGifts) BookGifts();

    const double exemption = LifetimeExemption(run_.Household, year.Year);
    for (const Person person : EachPerson) {
        UseExemption(person, exemption);
        TaxGifts(person);
        year[Line::TotalGiftTax] += year[LinesOf(person).Tax];
    }
}

void GiftTax::BookGifts() {
    for (const int setLine : run_.Household.SetLinesOf(Line::Gifts)) {
        BookGift(setLine, run_.Year[Line::GiftExclusion]);
    }
}

void GiftTax::BookGift(int setLine, double exclusion) {
    Plan& plan = run_.Household;
    const SetLineRecord& gift = plan.SetLine(setLine);
    const int code = RoundToInt(plan.GetSetLineValue(setLine, 0));
    if (code == ToCharity || code > SplitFrom + TaxedAtOnce) return;

    double amount = plan.GetSetLineValue(setLine, run_.Index());
    double excluded = exclusion;
    if (gift.SetType == Line::Gifts) {
        const double count = Characteristic(plan, gift.Dsi, CharacteristicsField::GiftExclusions);
        excluded *= count == 0 ? 1 : NotNegative(count);
    } else if (gift.SetType != Line::OtherRetirementPlan) {
        // Shares that are given away: their set has computed what they are worth.
        amount =
            plan.GetSetLineValue(plan.FindSetLine(Line::ActivationCode, gift.Dsi), run_.Index());
        excluded = 0;
    }

    Shares shares = code >= SplitFrom ? Shares{0.5, 0.5} : SharesOf(OwnershipOf(plan, gift.Dsi));
    const double all = shares.Client + shares.Spouse;
    if (!CanGive(run_, Person::Spouse)) shares = {all, 0};
    if (!CanGive(run_, Person::Client)) shares = {0, all};
    const bool taxedAtOnce = code % SplitFrom == TaxedAtOnce;
    const auto book = [&](Person person, double share) {
        const PersonLines& lines = LinesOf(person);
        run_.Year[taxedAtOnce ? lines.NotExempt : lines.Gifts] +=
            NotNegative(amount * share - excluded);
    };
    if (shares.Client > 0) book(Person::Client, shares.Client);
    if (shares.Spouse > 0) book(Person::Spouse, shares.Spouse);
}

void GiftTax::UseExemption(Person person, double exemption) {
    YearValues& year = run_.Year;
    const PersonLines& lines = LinesOf(person);
    std::vector<double>& lifetime = Lifetime(person);
    const auto index = static_cast<std::size_t>(year.YearIndex);
    const double before = NotNegative(exemption - lifetime[index - 1]);
    // Later years have the total so far: the estates of the next year are analysed before it.
    std::fill(lifetime.begin() + year.YearIndex, lifetime.end(),
              lifetime[index - 1] + year[lines.Gifts]);
    if (CanGive(run_, person)) {
        if (index == 1) run_.Household.SetLineValue(lines.ExemptionLeft, 0, before);
        year[lines.ExemptionLeft] = NotNegative(exemption - lifetime[index]);
    }
    year[lines.Taxed] = NotNegative(year[lines.Gifts] - before) + year[lines.NotExempt];
}

void GiftTax::TaxGifts(Person person) {
    constexpr int kFirstYearAtHighestRate = 2010;  // the exemption covers all lower ones
    YearValues& year = run_.Year;
    const PersonLines& lines = LinesOf(person);
    const double taxed = year[lines.Taxed];
    if (taxed <= 0) return;
    if (year.Year >= kFirstYearAtHighestRate) {
        year[lines.Rate] = Schedule().back().Rate;
        year[lines.Tax] = taxed * year[lines.Rate] / 100;
        return;
    }
    // The gifts before these have used up the lower rates, taxed or not.
    const double before = Lifetime(person)[static_cast<std::size_t>(year.YearIndex)] -
                          (taxed - year[lines.NotExempt]);
    const BracketTax tax = TaxFromBrackets(before + taxed, Schedule());
    year[lines.Tax] = RoundHalfUp(tax.Tax - TaxFromBrackets(before, Schedule()).Tax);
    if (tax.Tax > 0) year[lines.Rate] = schedule_[static_cast<std::size_t>(tax.Bracket)].Rate;
}

const std::vector<BracketRecord>& GiftTax::Schedule() {
    const char* file = ScheduleFile(run_.Year.Year);
    if (scheduleFile_ != file) {
        schedule_ = ReadShippedFile(std::string("gift tax table ") + file, [&] {
            return ReadSchedule(run_.Household.Station().Disk.ReadProgramFile(file));
        });
        scheduleFile_ = file;
    }
    return schedule_;
}

}  // namespace zintra
