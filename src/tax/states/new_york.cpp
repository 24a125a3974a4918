// New York State income tax with its tax on lump sums and its minimum tax, and the taxes of New
// York City: Forms IT-201 for residents and IT-203 for nonresidents, with IT-220, IT-230, IT-272
// and NYC-203.
//
// Leaves out New York's own depreciation of property from before 1987 and the household credit: the
// planner enters the differences of income and further credits.
#include <array>
#include <string_view>

#include "platform/number.h"
#include "tax/states/jurisdictions.h"
#include "tax/states/new_york_city.h"
#include "tax/states/new_york_income.h"
#include "tax/states/new_york_recapture.h"

namespace zintra {

namespace {

constexpr int kFirstYear = 1987;
constexpr const char* kTables = "NEWYORK.QVN";

using ScheduleNames = std::array<std::string_view, 3>;
constexpr ScheduleNames kState{"state joint", "state single", "state head of household"};
constexpr ScheduleNames kCity{"city joint", "city single", "city head of household"};
constexpr ScheduleNames kCitySurcharge{"city surcharge joint", "city surcharge single",
                                       "city surcharge head of household"};

// --- Amounts of the law ----------------------------------------------------------------------

struct Deductions {
    double Standard = 0;
    double Exemption = 0;  // for each dependent
};
Deductions DeductionsOf(const StateTables& tables, FilingStatus status, int year) {
    const std::span<const double> amounts = tables.Amounts("deductions", year, 5);
    const std::size_t column = FilesJointly(status)                      ? 0
                               : status == FilingStatus::Single          ? 1
                               : status == FilingStatus::HeadOfHousehold ? 2
                                                                         : 3;
    return {amounts[column], amounts[4]};
}

// The share of the federal child care credit that New York gives.
double ChildCareShare(const StateTables& tables, double income, int year) {
    const std::span<const double> steps = tables.Amounts("child care", year, 2);  // limit, share
    std::size_t at = 0;
    while (at + 3 < steps.size() && steps[at] < income) at += 2;
    return steps[at + 1];
}

// What high incomes leave of the itemized deductions.
double ItemizedShareLeft(double income, FilingStatus status, int year) {
    constexpr double kPhase = 50000;
    constexpr double kSecondPhaseFrom = 475000;
    if (year < 1988) return 1;
    const double from = FilesJointly(status)                      ? 200000
                        : status == FilingStatus::HeadOfHousehold ? 150000
                                                                  : 100000;
    const double lost =
        CappedRatio(income - from, kPhase) + CappedRatio(income - kSecondPhaseFrom, kPhase);
    return 1 - (year == 1988 ? 0.1 : 0.25) * lost;
}

// Above a million of income only gifts to charity can be itemized, from 2009 on.
bool ItemizesOnlyCharity(double income, int year) {
    return year >= 2009 && income > 1e6;
}
double CharityShareLeft(double income, int year) {
    return year >= 2010 && income > 1e7 ? 0.25 : 0.5;
}

// Tuition counts in parts while its deduction was phased in.
double TuitionShare(int year) {
    if (year < 2001) return 0;
    return SmallerOf(0.25 * (year - 2000), 1);
}
double TuitionCredit(double tuition, int year) {
    return TuitionShare(year) * (tuition < 5000 ? SmallerOf(tuition, 200) : 0.04 * tuition);
}

double CareInsuranceCreditRate(int year) {
    return year < 2002 ? 0 : year < 2004 ? 0.1 : 0.2;
}

// --- The return ------------------------------------------------------------------------------

class NewYorkReturn {
  public:
    explicit NewYorkReturn(StateReturn& state)
        : state_(state),
          year_(state.Year),
          household_(state.Household()),
          tables_(state.Tables(kTables)),
          home_(year_[Line::StateTaxCode]),
          schedule_(ScheduleOf(kState, year_.Status)),
          citySchedule_(ScheduleOf(kCity, year_.Status)),
          citySurcharge_(ScheduleOf(kCitySurcharge, year_.Status)),
          law_(DeductionsOf(tables_, year_.Status, year_.Year)) {}

    void Compute() {
        const double lumpSumGain = TaxLumpSums();
        ComputeNewYorkIncome(state_);
        if (!home_.InState) ComputeNewYorkSourceIncome(state_, home_, lumpSumGain);
        if (home_.PaysCityEarningsTax) TaxCityEarnings();
        const double tuition = QualifiedTuition();

        // The federal return takes a part of the itemized deductions back, and with it a part of
        // the very taxes that are computed here.
        ComputeTax(0, tuition);
        const double incomeTaxes = year_[Line::StateIncomeTax] + year_[Line::LocalIncomeTax];
        ComputeTax(incomeTaxes, tuition);
    }

  private:
    using Schedule = std::span<const BracketRecord>;

    Schedule ScheduleOf(const ScheduleNames& tax, FilingStatus status) const {
        const std::size_t column = FilesJointly(status)                      ? 0
                                   : status == FilingStatus::HeadOfHousehold ? 2
                                                                             : 1;
        return tables_.Schedule(tax[column], year_.Year);
    }

    // Until 1987 nonresidents were taxed on their New York income alone; since then they pay the
    // New York part of a resident's tax.
    bool TaxedOnSourceIncome() const { return !home_.InState && year_.Year == 1987; }
    double IncomeTaxed() const {
        return year_[TaxedOnSourceIncome() ? NewYork::SourceIncome : NewYork::AdjustedGrossIncome];
    }
    double DeductionShare() const {
        return TaxedOnSourceIncome()
                   ? CappedRatio(year_[NewYork::SourceIncome], year_[NewYork::AdjustedGrossIncome])
                   : 1;
    }
    double SourceShare() const {
        if (home_.InState || TaxedOnSourceIncome()) return 1;
        return CappedRatio(year_[NewYork::SourceIncome], year_[Line::AdjustedGrossIncome]);
    }

    // --- Separate taxes

    // Returns the capital gain of the distributions that is taxed with the other gains.
    double TaxLumpSums() {
        const auto tax = [&](const char* lumpSums, const ScheduleNames& incomeTax,
                             double electedGainRate) {
            LumpSumRules rules;
            rules.Schedule = ScheduleOf(incomeTax, FilingStatus::Single);
            rules.TenYearSchedule = tables_.Schedule(lumpSums, year_.Year);
            rules.ElectedGainRate = electedGainRate;
            rules.Share = home_.Counted;
            return LumpSumTaxesOfBoth(state_, rules);
        };
        const LumpSumTaxes state = tax("state lump sums", kState, 0.054);
        year_[NewYork::LumpSumTax] = state.AveragingTax + state.ElectionTax;
        if (home_.InCity) {
            const LumpSumTaxes city = tax("city lump sums", kCity, 0.0172);
            year_[NewYork::CityLumpSumTax] = city.AveragingTax + city.ElectionTax;
        }
        return state.CapitalGain;
    }

    // All that a person earns, with what the planner adds or takes off.
    CityEarnings CityEarningsOf(Person person) const {
        const auto entered = [&](int line) {
            const PersonAmounts amounts = SplitByOwner(year_, household_, line, home_.Counted);
            return person == Person::Client ? amounts.Client : amounts.Spouse;
        };
        const PersonLines& lines = LinesOf(person);
        return {year_[lines.Wages] + year_[lines.NoncashPay] + year_[lines.DeferredPay] +
                    year_[lines.ExemptWages] + entered(NewYork::EnteredCityWages),
                year_[lines.BusinessIncome] + year_[lines.NoncashBusinessIncome] +
                    entered(NewYork::EnteredCityBusinessIncome)};
    }

    void TaxCityEarnings() {
        CityEarnings client = CityEarningsOf(Person::Client);
        CityEarnings spouse = CityEarningsOf(Person::Spouse);
        if (year_.Status != FilingStatus::Joint) {
            client = {client.Wages + spouse.Wages, client.SelfEmployment + spouse.SelfEmployment};
            spouse = {};
        }
        const std::span<const double> rates = tables_.Amounts("city earnings", year_.Year, 4);
        const CityEarningsTax ofClient = EarningsTaxOfNonresident(client, rates);
        const CityEarningsTax ofSpouse = EarningsTaxOfNonresident(spouse, rates);
        cityEarningsTax_ = {ofClient.Tax + ofSpouse.Tax, ofClient.Itemized + ofSpouse.Itemized};
    }

    // --- Deductions

    double ItemizedDeduction(double incomeTaxes) const {
        const double income = year_[NewYork::AdjustedGrossIncome];
        if (ItemizesOnlyCharity(income, year_.Year)) {
            return CharityShareLeft(income, year_.Year) * year_[Line::CharityDeducted];
        }
        // Long-term care insurance has a subtraction or credit of its own.
        const double premiums = year_[Line::LongTermCarePremiumsAllowedClient] +
                                year_[Line::LongTermCarePremiumsAllowedSpouse];
        const double bills =
            year_[Line::MedicalPremium] + year_[Line::Medicine] + year_[Line::OtherMedical];
        const double itemized = ItemizedWithoutIncomeTaxes(state_, incomeTaxes) +
                                cityEarningsTax_.Itemized -
                                CappedRatio(premiums, bills) * year_[Line::Medical];
        return itemized * ItemizedShareLeft(income, year_.Status, year_.Year);
    }

    // Up to 10,000 for each student of the household.
    double QualifiedTuition() const {
        constexpr int kNewYork = 11;
        constexpr double kMostForStudent = 10000;
        double tuition = 0;
        if (TuitionShare(year_.Year) == 0) return 0;
        ForEachSetLine(household_, Line::ChildEducation, [&](int setLine) {
            const int dsi = household_.SetLine(setLine).Dsi;
            if (Characteristic(household_, dsi, CharacteristicsField::Kind) != kNewYork) return;
            const double paid = household_.GetSetLineValue(setLine, year_.YearIndex);
            tuition += SmallerOf(kMostForStudent, NotNegative(paid));
        });
        return tuition;
    }

    double TuitionDeduction(double tuition) const {
        const double income = year_[NewYork::AdjustedGrossIncome];
        if (ItemizesOnlyCharity(income, year_.Year)) return 0;
        return tuition * TuitionShare(year_.Year) *
               ItemizedShareLeft(income, year_.Status, year_.Year);
    }

    double Exemptions() const {
        const int taxpayers = year_.Year < 1988 ? 0 : year_.Status == FilingStatus::Joint ? 2 : 1;
        return NotNegative(year_[Line::TotalDependents] - taxpayers) * law_.Exemption;
    }

    double TaxableIncomeAfter(double deduction) const {
        return NotNegative(IncomeTaxed() - DeductionShare() * (deduction + Exemptions()));
    }

    // Deductions and credits stand on their lines as negative amounts; 0 - x has no negative zero.
    //
    // The household may deduct tuition or, as a resident, take a credit for it, whichever saves
    // more.
    void Deduct(double incomeTaxes, double tuition) {
        const double itemized = ItemizedDeduction(incomeTaxes);
        double deduction = LargerOf(law_.Standard, RoundHalfUp(itemized));
        tuitionCredit_ = home_.InState ? TuitionCredit(tuition, year_.Year) : 0;
        const double withTuition = RoundHalfUp(itemized + TuitionDeduction(tuition));
        if (withTuition > deduction && TaxOn(TaxableIncomeAfter(withTuition)) <
                                           TaxOn(TaxableIncomeAfter(deduction)) - tuitionCredit_) {
            deduction = withTuition;
            tuitionCredit_ = 0;
        }
        year_[NewYork::Deduction] = 0 - DeductionShare() * deduction;
        year_[NewYork::Exemptions] = 0 - DeductionShare() * Exemptions();
        year_[NewYork::TaxableIncome] = TaxableIncomeAfter(deduction);
    }

    // --- Tax

    double SupplementalTax(double taxableIncome) const {
        const double income = year_[NewYork::AdjustedGrossIncome];
        if (year_.Year > 1988) {
            return TaxBenefitRecapture(schedule_, taxableIncome, income, year_.Status, year_.Year);
        }
        // On income that isn't earned, in 1987 and 1988.
        const double adjustment = year_[NewYork::EnteredSupplementalAdjustment];
        const double from = year_.Status == FilingStatus::Single ? 50000 : 100000;
        const double rate =
            (year_.Year == 1987 ? 0.03 : 0.02) * CappedRatio(income - adjustment - from, 100000);
        return rate * NotNegative(year_[NewYork::OtherIncome] - adjustment);
    }

    double CityTax(double taxableIncome) const {
        return TaxFromBrackets(taxableIncome, citySchedule_).Tax +
               TaxFromBrackets(taxableIncome, citySurcharge_).Tax;
    }

    double TaxOn(double taxableIncome) const {
        return SourceShare() * (TaxFromBrackets(taxableIncome, schedule_).Tax +
                                SupplementalTax(taxableIncome)) +
               (home_.InCity ? CityTax(taxableIncome) : 0);
    }

    void TaxIncome() {
        const double taxable = year_[NewYork::TaxableIncome];
        year_[NewYork::ScheduleTax] = TaxFromBrackets(taxable, schedule_).Tax;
        year_[NewYork::SupplementalTax] = SupplementalTax(taxable);
        const double tax = year_[NewYork::ScheduleTax] + year_[NewYork::SupplementalTax];
        year_[NewYork::NonrefundableCredits] =
            0 - SmallerOf(year_[NewYork::EnteredNonrefundableCredits], tax);
        year_[NewYork::TaxBeforeProration] = tax + year_[NewYork::NonrefundableCredits];
        year_[NewYork::TaxAfterProration] = SourceShare() * year_[NewYork::TaxBeforeProration];
    }

    void TakeCreditsUpToTheTax() {
        const double careInsurance =
            CareInsuranceCreditRate(year_.Year) *
            (year_[Line::LongTermCarePremiumsClient] + year_[Line::LongTermCarePremiumsSpouse]);
        year_[NewYork::Credits] = 0 - SmallerOf(careInsurance + year_[NewYork::EnteredCredits],
                                                year_[NewYork::TaxAfterProration]);
    }

    // Form IT-220, on what the preferences exceed the income tax after credits. The city's tax
    // ended with 1999.
    void TaxPreferences() {
        const auto preferences = [&](CountedShare counted) {
            return CountedPart(household_, Line::InvestmentTaxPreference, year_.YearIndex,
                               counted) +
                   CountedPart(household_, Line::OtherTaxPreferences, year_.YearIndex, counted,
                               Line::SCorporationStock) +
                   CountedPart(household_, NewYork::EnteredPreferences, year_.YearIndex, counted);
        };
        const double ofNewYork = preferences(home_.Counted);
        const double deduction = (year_.Status == FilingStatus::MarriedSeparate ? 2500 : 5000) *
                                 CappedRatio(ofNewYork, preferences(CountedShare::Whole));
        const double taxed = NotNegative(ofNewYork - deduction - year_[NewYork::TaxAfterProration] -
                                         year_[NewYork::Credits]);
        year_[NewYork::TaxPreferences] = ofNewYork;
        year_[NewYork::MinimumTax] = RoundHalfUp(0.06 * taxed);
        if (!home_.InCity || year_.Year >= 2000) return;
        year_[NewYork::CityMinimumTax] = RoundHalfUp((HasCitySurcharge() ? 0.0285 : 0.025) * taxed);
    }

    // From 1991 to 1994 the city added 14 % to its tax; later schedules include it.
    bool HasCitySurcharge() const { return year_.Year >= 1991 && year_.Year <= 1994; }

    void TaxCityIncome() {
        year_[NewYork::CityTax] = cityEarningsTax_.Tax;
        if (!home_.InCity) return;
        year_[NewYork::CityTax] = CityTax(year_[NewYork::TaxableIncome]);
        if (HasCitySurcharge()) {
            year_[NewYork::CitySurcharge] = RoundHalfUp(0.14 * year_[NewYork::CityTax]);
        }
        const bool anyoneIs65 = AgeIn(year_.Year, household_, Person::Client) >= 65 ||
                                AgeIn(year_.Year, household_, Person::Spouse) >= 65;
        year_[NewYork::Credits] -=
            SchoolTaxCredit(year_.Year, year_.Status, anyoneIs65, year_[Line::AdjustedGrossIncome]);
    }

    void TakeRefundableCredits() {
        const double childCare = NotNegative(year_[Line::ChildCare]);
        if (childCare > 0 && year_.Year >= 1999) {
            year_[NewYork::Credits] -=
                childCare *
                ChildCareShare(tables_, year_[NewYork::AdjustedGrossIncome], year_.Year);
        }
        year_[NewYork::Credits] -= tuitionCredit_;
    }

    void ComputeTax(double incomeTaxes, double tuition) {
        Deduct(incomeTaxes, tuition);
        TaxIncome();
        TakeCreditsUpToTheTax();
        TaxPreferences();
        TaxCityIncome();
        TakeRefundableCredits();
        year_[Line::StateIncomeTax] = year_[NewYork::TaxAfterProration] + year_[NewYork::Credits] +
                                      year_[NewYork::LumpSumTax] + year_[NewYork::MinimumTax];
        year_[Line::LocalIncomeTax] = year_[NewYork::CityTax] + year_[NewYork::CityMinimumTax] +
                                      year_[NewYork::CityLumpSumTax] +
                                      year_[NewYork::CitySurcharge];
    }

    StateReturn& state_;
    YearValues& year_;
    Plan& household_;
    const StateTables& tables_;
    const Residence home_;
    const Schedule schedule_;
    const Schedule citySchedule_;
    const Schedule citySurcharge_;
    const Deductions law_;
    CityEarningsTax cityEarningsTax_{};
    double tuitionCredit_ = 0;
};

}  // namespace

void ComputeNewYorkTax(StateReturn& state) {
    if (state.Year.Year < kFirstYear || state.Year.Status == FilingStatus::None) return;
    NewYorkReturn(state).Compute();
}

}  // namespace zintra
