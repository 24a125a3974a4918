#include "reports/scripts/letter_answers.h"

#include <algorithm>
#include <array>
#include <span>

#include "analysis/estate/left_out.h"
#include "analysis/needs/outlook.h"
#include "core/filing_status.h"
#include "core/household.h"
#include "core/names.h"
#include "core/personal_dates.h"
#include "platform/number.h"
#include "platform/text.h"
#include "reports/capital_needs_reports.h"
#include "reports/page_heading.h"

namespace zintra {

namespace {

// "a, b and c"
std::string Listed(const std::vector<std::string>& parts) {
    std::string list;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (i > 0) list += i + 1 == parts.size() ? " and " : ", ";
        list += parts[i];
    }
    return list;
}

struct Part {
    const char* Name;
    double Amount;
};

// Whole amounts that add up to the whole total: the largest takes what rounding leaves.
template <std::size_t Count>
std::array<Part, Count> AddingUp(std::array<Part, Count> parts, double total) {
    double left = RoundHalfUp(total);
    for (Part& part : parts) left -= part.Amount = RoundHalfUp(part.Amount);
    if (std::abs(left) < Count) {
        std::ranges::max_element(parts, {}, [](const Part& part) {
            return std::abs(part.Amount);
        })->Amount += left;
    }
    return parts;
}

// "$900 in debts" of each that isn't zero; with the sign -1 those below zero.
std::vector<std::string> PartsInLetter(std::span<const Part> parts, int sign = 1) {
    std::vector<std::string> named;
    for (const Part& part : parts) {
        const std::string amount = AmountInLetter(NotNegative(sign * part.Amount));
        if (!amount.empty()) named.push_back(amount + " in " + part.Name);
    }
    return named;
}

int RetirementIndex(const Plan& plan, Person person) {
    return WholeYears(RetirementYear(plan, person)) - plan.CalendarYear(0);
}

bool Earns(const ReportRun& run, Person person, int first, int last) {
    for (int year = first; year <= last; ++year) {
        if (PayIn(run.Results, run.Household.CurrentCase, person, year) >= 1) return true;
    }
    return false;
}

class Answers {
  public:
    Answers(ReportRun& run, const LetterPeriod& period)
        : run_(run),
          plan_(run.Household),
          period_(period),
          outlook_(OutlookOf(AdviceOf(plan_, run.Results))) {}

    std::vector<LetterValue> All() {
        AddPersons();
        AddPrices();
        AddBalance();
        AddTaxes();
        AddPay();
        AddOutlook();
        if (!IsAboutDeath(plan_.ActiveProfile)) AddEstates();
        return std::move(values_);
    }

  private:
    void AddText(std::string name, std::string text) {
        values_.push_back({.Name = std::move(name), .Text = std::move(text)});
    }
    void AddFact(std::string name, bool holds) { AddText(std::move(name), holds ? "yes" : ""); }
    void AddAmount(std::string name, double amount) {
        values_.push_back({.Name = std::move(name),
                           .Text = AmountInLetter(amount),
                           .IsNumber = false,
                           .IsAmount = true});
    }
    void AddNumber(std::string name, int number) {
        values_.push_back({.Name = std::move(name),
                           .Text = number == 0 ? "" : std::to_string(number),
                           .IsNumber = true});
    }

    void AddPersons();
    void AddPrices();
    void AddBalance();
    void AddTaxes();
    void AddPay();
    void AddOutlook();
    void AddEstates();
    std::string EstatesInWords(const EstateAnalysis& estates) const;

    std::string NameOf(Person person) const {
        const ClientNames names = GetClientNames(plan_, run_.Page.TitleCase);
        if (person == Person::Spouse) return names.Spouse.empty() ? "the spouse" : names.Spouse;
        return names.Client.empty() ? "the client" : names.Client;
    }
    // A letter to one person speaks to that person.
    std::string Called(Person person) const {
        const bool isReader = person == Person::Client && !IsMarried(plan_, period_.First);
        return isReader ? "you" : NameOf(person);
    }
    double InFirstYear(int line) const { return plan_.GetLineValue(line, period_.First); }
    double Figure(int need, int year) const {
        return NeedIn(run_.Results, plan_.CurrentCase, need, year);
    }
    bool AnybodyEarns(int first, int last) const {
        return std::ranges::any_of(EachPerson,
                                   [&](Person person) { return Earns(run_, person, first, last); });
    }
    int LastIndex() const { return outlook_.LastYear - plan_.CalendarYear(0); }

    ReportRun& run_;
    Plan& plan_;
    const LetterPeriod period_;
    const MoneyOutlook outlook_;
    std::vector<LetterValue> values_;
};

void Answers::AddPersons() {
    const AlternativeCaption scenario = RptAlternativeCaption(run_, plan_.ActiveProfile);
    AddText("SCENARIO", std::string(Trim(scenario.PersonText + " " + scenario.Caption)));
    AddFact("MARRIED", IsMarried(plan_, period_.First));
    AddText("CLIENTNAME", NameOf(Person::Client));
    AddText("SPOUSENAME", NameOf(Person::Spouse));
    const bool isAboutSpouse = IsAboutSpouse(plan_.ActiveProfile);
    AddText("PERSON", Called(isAboutSpouse ? Person::Spouse : Person::Client));
}

// As Financial Independence tells it.
void Answers::AddPrices() {
    double prices = 1;
    for (int year = 1; year <= period_.Last; ++year) {
        prices *= 1 + plan_.GetLineValue(Line::TaxInflationRate, year) / 100;
    }
    const double cents = RoundHalfUp(100 / prices);
    AddNumber("CENTS", cents < 100 ? WholeYears(cents) : 0);
}

void Answers::AddBalance() {
    const double overdrawn = OverdrawnCash(plan_, period_.First);
    AddAmount("OWNED", InFirstYear(Line::TotalAssets) + overdrawn);
    AddAmount("OWED", InFirstYear(Line::TotalLiabilities) + overdrawn);
    AddAmount("REMAINS_F", Figure(Need::TotalIncome, period_.First) -
                               Figure(Need::TotalExpenses, period_.First));
    const double received = InFirstYear(Line::CashInflowBeforeManagement);
    const double paidOut = InFirstYear(Line::CashOutflowBeforeManagement);
    AddAmount("RECEIVED", NotNegative(received));
    AddAmount("LOSS", NotNegative(-received));
    AddAmount("PAIDOUT", NotNegative(paidOut));
    const bool isShort = outlook_.FirstShortYear == plan_.CalendarYear(period_.First);
    AddAmount("FROMSAVINGS", isShort ? 0 : NotNegative(paidOut - NotNegative(received)));
    AddAmount("LEFTOVER_F", received - paidOut);
}

void Answers::AddTaxes() {
    const double selfEmployment = InFirstYear(Line::SelfEmploymentTax);
    const double total = InFirstYear(Line::TotalIncomeTax);
    const std::array taxes{
        Part{"federal income tax", InFirstYear(Line::FederalIncomeTax) - selfEmployment},
        Part{"state and local tax", InFirstYear(Line::StateAndLocalIncomeTax)},
        Part{"Social Security and Medicare tax", InFirstYear(Line::PayrollTax) + selfEmployment}};
    const auto parts = AddingUp(taxes, total);
    const std::vector<std::string> owed = PartsInLetter(parts);
    const std::vector<std::string> refunded = PartsInLetter(parts, -1);
    AddFact("TAXED", StatusOfCode(InFirstYear(Line::TaxFilingStatus)) != FilingStatus::None);
    AddAmount("TAXOWED", NotNegative(total));
    AddAmount("TAXBACK", NotNegative(-total));
    AddText("TAXPARTS", Listed(owed));
    AddText("TAXBACKPARTS", Listed(refunded));
    AddFact("ONETAX", owed.size() + refunded.size() == 1);
    AddFact("ITEMIZES", std::abs(InFirstYear(Line::AllowedDeductions) -
                                 InFirstYear(Line::StandardDeduction)) >= 1);
}

// Who still earns something this year but nothing later lives on other money.
void Answers::AddPay() {
    const int first = period_.First;
    const bool works = AnybodyEarns(std::min(first + 1, LastIndex()), LastIndex());
    AddFact("WORKS", works);
    for (const Person person : EachPerson) {
        const int index = RetirementIndex(plan_, person);
        const int lastAtWork = std::min(index - 1, LastIndex());
        const bool retires = index > 1 && Earns(run_, person, lastAtWork, lastAtWork);
        const bool inPlan = index <= LastIndex();
        const double year =
            DateOf(plan_, PersonalDate::BirthYear, person) + AgeAtRetirement(plan_, person);
        AddNumber(person == Person::Spouse ? "SPOUSERETIRES" : "CLIENTRETIRES",
                  retires && inPlan ? WholeYears(year) : 0);
    }
}

void Answers::AddOutlook() {
    const bool tells = AnybodyEarns(1, LastIndex()) || InFirstYear(Line::TotalAssets) != 0 ||
                       InFirstYear(Line::CashInflowBeforeManagement) != 0 ||
                       InFirstYear(Line::CashOutflowBeforeManagement) != 0;
    AddNumber("PLANEND", tells ? outlook_.LastYear : 0);
    AddNumber("SHORTYEAR", outlook_.FirstShortYear);
    AddNumber("USEDUP", outlook_.UsedUpIn);
    AddText("VERDICT", MoneyVerdict(run_));
    AddText("BEQUESTS", NoteOnBequests(plan_, run_.Results));
    AddText("ADVICE", MoneyAdvice(run_));
}

std::string DateInLetter(const ProjectedDeath& death) {
    return (death.AtYearEnd ? "at the end of " : "at the beginning of ") +
           std::to_string(death.Year);
}

// What both deaths cost.
std::string CostsInLetter(const DeathsInOrder& deaths) {
    const auto both = [&](double Estate::*amount) {
        return deaths.First.*amount + deaths.Second.*amount;
    };
    const std::vector<std::string> costs = PartsInLetter(AddingUp(
        std::array{Part{"debts", both(&Estate::DebtsPaid)}, Part{"costs", both(&Estate::Expenses)},
                   Part{"gifts to charity", both(&Estate::Charity)},
                   Part{"estate tax", deaths.TotalTax()}},
        deaths.Shrinkage()));
    return (costs.size() > 1 ? AmountInLetter(deaths.Shrinkage()) + " in all: " : "") +
           Listed(costs);
}

std::string AmountOrNothing(double amount) {
    const std::string text = AmountInLetter(amount);
    return text.empty() ? "nothing" : text;
}

void Answers::AddEstates() {
    const EstateAnalysis estates = AnalyzeEstates(plan_, run_.Results, AssumedDeath(plan_));
    std::string told = EstatesInWords(estates);
    for (const std::string& note : EstateNotes(plan_, estates)) told += note + " ";
    AddText("ESTATES", std::string(Trim(told)));
}

std::string Answers::EstatesInWords(const EstateAnalysis& estates) const {
    const std::string date = DateInLetter(estates.Death);
    std::string told;
    std::string received;  // after both deaths, and what is paid before: mostly it comes to the
    std::string paid;      // same, whoever dies first
    for (const DeathsInOrder& deaths : estates.Orders) {
        const std::string costs = CostsInLetter(deaths);
        if (deaths.TotalEstate() == 0 && costs.empty()) continue;
        const std::string heirs = estates.HasSpouse
                                      ? "After both deaths, the heirs would have " +
                                            AmountOrNothing(deaths.LeftToHeirs()) + ". "
                                      : "";
        const std::string before =
            costs.empty() ? "" : "Before that, the estate would have to pay " + costs + ". ";
        if (heirs != received || before != paid) told += received;
        if (before != paid) told += paid;
        received = heirs;
        paid = before;
        const double toHeirs = deaths.First.LeftToHeirs;
        told += "If " + Called(deaths.DiesFirst) + " died ";
        told += estates.HasSpouse
                    ? "first " + date + ", " + NameOf(OtherOf(deaths.DiesFirst)) +
                          " would receive " + AmountOrNothing(deaths.First.LeftToSpouse) +
                          (toHeirs > 0 ? " and others " + AmountInLetter(toHeirs) : "")
                    : date + ", the heirs would receive " + AmountOrNothing(toHeirs);
        told += ". ";
    }
    return told + received + paid;
}

}  // namespace

std::vector<LetterValue> LetterAnswers(ReportRun& run, const LetterPeriod& period) {
    return Answers(run, period).All();
}

double OverdrawnCash(const Plan& plan, int yearIndex) {
    return NotNegative(-plan.GetLineValue(Line::EndingCashBalance, yearIndex));
}

bool CountsOnPayInRetirement(const ReportRun& run) {
    const Plan& plan = run.Household;
    if (plan.ActiveProfile != Profile::CommonData) return false;
    const int last = OutlookOf(run.Results, plan.CurrentCase).LastYear - plan.CalendarYear(0);
    return std::ranges::any_of(EachPerson, [&](Person person) {
        return Earns(run, person, std::max(RetirementIndex(plan, person), 1), last);
    });
}

}  // namespace zintra
