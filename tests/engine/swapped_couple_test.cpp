// It makes no difference which of two spouses is called the client.
#include <gtest/gtest.h>

#include <cmath>

#include "core/names.h"
#include "platform/text.h"
#include "tests/engine/computed_plan.h"
#include "tests/engine/generated_household.h"

namespace zintra {
namespace {

// In braces stands what belongs to Alex, then what it is when Alex is entered as the spouse.
constexpr const char* kCouple =
    "13|Tax Filing Status\n|13|Filing Status for 2017|J\n|14|Exemptions for 2017|2\n"
    "|19|State Tax Code for 2017|011\n"
    "|24|{Client/Spouse}'s Date of Birth|6/14/1955\n|24|{Client/Spouse} Retirement Age|66\n"
    "|24|{Client/Spouse} Life Expectancy|80\n|24|Year of {Client/Spouse}'s Death|2022\n|24|Year of "
    "{Client/Spouse}'s Disability|2019\n"
    "|24|{Spouse/Client}'s Date of Birth|3/2/1968\n|24|{Spouse/Client} Retirement Age|64\n"
    "|24|{Spouse/Client} Life Expectancy|85\n|24|Year of {Spouse/Client}'s Death|2025\n|24|Year of "
    "{Spouse/Client}'s Disability|2020\n"
    "186|Social Security\n"
    "|186|{Client/Spouse}: Age Work Began|20\n|186|{Client/Spouse}: Past Earnings Level|90\n"
    "|186|{Client/Spouse}: Age Benefits Begin|66\n"
    "|186|{Spouse/Client}: Age Work Began|25\n|186|{Spouse/Client}: Past Earnings Level|40\n"
    "|186|{Spouse/Client}: Age Benefits Begin|63\n"
    "{76/83}|Alex's Salary\n|{76/83}|Wages in 2017|140000\n"
    "{83/76}|Robin's Salary\n|{83/76}|Wages in 2017|45000\n"
    "{84/77}|Robin's Business\n|{84/77}|Income in 2017|30000\n"
    "{80/87}|Alex's Pension\n|{80/87}|Pension in 2021|12000\n"
    "{82/89}|Alex's Lump Sum\n|{82/89}|Year of the Distribution|2018\n"
    "|{82/89}|Taxable Amount|50000\n"
    "{117/120}|Alex's Expenses\n|{117/120}|Expenses in 2017|6000\n"
    "53|Alex's IRA\n|53|Balance at Start of Plan|200000\n|53|Growth Rate|5\n"
    "|53|Contribution % of Earnings|100\n|53|First Contribution Year|2017\n"
    "|53|Last Contribution Year|2020\n|53|First Withdrawal Year|2023\n|53|Withdrawal Code|7\n"
    "|300|Owner (Code)|{8/1}\n|300|Kind of Account (Code)|12\n"
    "53|Robin's Roth IRA\n|53|Balance at Start of Plan|20000\n|53|Growth Rate|5\n"
    "|53|Contribution % of Earnings|100\n|53|First Contribution Year|2017\n"
    "|53|Last Contribution Year|2030\n|53|First Withdrawal Year|2035\n|53|Withdrawal Code|7\n"
    "|300|Owner (Code)|{1/8}\n|300|Kind of Account (Code)|16\n"
    "55|Robin's 401(k)\n|55|Balance at Start of Plan|90000\n|55|Growth Rate|5\n"
    "|55|Company Contribution %|3\n|55|Employee Contribution %|6\n"
    "|55|First Contribution Year|2017\n|55|Last Contribution Year|2030\n"
    "|55|First Withdrawal Year|2033\n|55|Withdrawal Code|7\n|300|Owner (Code)|{1/8}\n"
    "26|Robin's Savings\n|26|Balance at Start of Plan|30000\n|26|Rate of Return for 2017|2\n"
    "|300|Owner (Code)|{1/8}\n"
    "71|Insurance of Alex\n|71|Death Benefit in 2017|300000\n|167|Premium in 2017|900\n"
    "|351|Owner of the Policy (Code)|{0/1}\n|351|Insured Person (Code)|{0/1}\n"
    "|351|Beneficiary (Code)|{1/0}\n|351|Beneficiary 2 (Code)|{0/1}\n"
    "71|Insurance of Robin\n|71|Death Benefit in 2017|70000\n|167|Premium in 2017|300\n"
    "|50|Value at Start of Plan|9000\n|50|Value at End of 2017|9000\n"
    "|351|Owner of the Policy (Code)|{0/1}\n|351|Insured Person (Code)|{1/0}\n"
    "|351|Beneficiary (Code)|{0/1}\n|351|Beneficiary 2 (Code)|{1/0}\n"
    "63|Alex's Annuity\n|63|Premiums Before the Plan|300000\n"
    "|355|Date of First Withdrawal|1/1/2018\n|355|Months Between Payments|1\n"
    "|355|Rate of Return|4\n|356|Reduction at First Death|40\n"
    "|356|Reduction After Both Deaths|100\n|356|First Annuitant|{1/2}\n"
    "|356|Second Annuitant|{2/1}\n|300|Owner (Code)|{8/1}\n|300|% Left to Spouse at Death|70\n"
    "196|Costs\n|196|Costs: {Client/Spouse} First|4\n|196|Charity: {Spouse/Client} Second|9000\n"
    "72|Disability Policy of Alex\n|72|Yearly Benefit in 2017|40000\n|300|Owner (Code)|{8/1}\n"
    "200|Gift of Robin\n|300|Owner (Code)|{1/8}\n|200|Gift in 2017|50000\n"
    "163|Food\n|163|Expenses in 2017|60000\n"
    "180|Cash on Hand\n|180|Cash to Keep in 2017|20000\n"
    "181|Excess Cash Fund\n|181|Kind of Investment (Code)|26\n|181|Growth Rate|0\n"
    "|181|Kind of Income (Code)|90\n|181|Income Rate|2\n|287|% of Excess Cash in 2017|100\n"
    "|300|Owner (Code)|2\n25|Cash\n|25|Cash at Start of Plan|1000\n|300|Owner (Code)|2\n";

std::string Entered(std::string sets, bool swapped) {
    for (auto open = sets.find('{'); open != std::string::npos; open = sets.find('{', open)) {
        const auto close = sets.find('}', open);
        const auto choices = Split(sets.substr(open + 1, close - open - 1), '/');
        sets.replace(open, close - open + 1, choices[swapped ? 1 : 0]);
    }
    return sets;
}

// Lines of the one whose counterpart is the other one's.
int Counterpart(int line) {
    constexpr int kFirstPairs[] = {Line::SocialSecurityBenefitClient,
                                   Line::LongTermCarePremiumsClient,
                                   Line::LongTermCarePremiumsAllowedClient,
                                   Line::CareExpensesClient,
                                   Line::CareBenefitsClient,
                                   Line::TotalCareBenefitClient,
                                   Line::TaxableGiftsClient,
                                   Line::GiftsNotExemptClient,
                                   Line::GiftExemptionLeftClient,
                                   Line::GiftsTaxedClient,
                                   Line::GiftTaxClient,
                                   Line::ClientGiftTaxRate};
    for (const int client : kFirstPairs) {
        if (line == client) return client + 1;
        if (line == client + 1) return client;
    }
    return line;
}

// The household of the one in all scenarios, and of the other where the two have changed places.
void ExpectSameResults(ComputedPlan& couple, ComputedPlan& swapped, double roundings) {
    constexpr int kOtherProfile[] = {Profile::CommonData,       Profile::Retirement,
                                     Profile::SpouseDeath,      Profile::ClientDeath,
                                     Profile::SpouseDisability, Profile::ClientDisability};
    constexpr int kOtherEstate[] = {0, 3, 4, 1, 2};
    const auto estates = [](ComputedPlan& plan) -> const Grid<double>& {
        return plan.Results.Results().Table(ResultTable::Estate, 0);
    };
    for (int profile = 0; profile < Profile::Count; ++profile) {
        couple.Results.SelectAlternative(profile);
        swapped.Results.SelectAlternative(kOtherProfile[profile]);
        std::string differences;
        const auto compare = [&](double one, double other, const std::string& what) {
            if (std::abs(one - other) < 0.01 + roundings) return;
            differences +=
                what + ": " + std::to_string(one) + " and " + std::to_string(other) + "\n";
        };
        for (int year = 0; year <= couple.Household.PlanYears(); ++year) {
            for (int line = InputLineCount; line < LineCount; ++line) {
                compare(couple.At(line, year), swapped.At(Counterpart(line), year),
                        "line " + std::to_string(line) + " of " +
                            std::to_string(couple.Household.CalendarYear(year)));
            }
        }
        for (int estate = 1; estate <= 4 && estates(couple).Rows() > 0; ++estate) {
            for (int row = 0; row < estates(couple).Columns(); ++row) {
                compare(estates(couple)(estate, row), estates(swapped)(kOtherEstate[estate], row),
                        "estate " + std::to_string(estate) + ", row " + std::to_string(row));
            }
        }
        ASSERT_EQ(differences, "") << ProfileName(profile);
    }
}

TEST(SwappedCouple, HasTheSameResults) {
    constexpr int kYears = 25;
    ComputedPlan couple(Entered(kCouple, false), 2017, kYears);
    ComputedPlan swapped(Entered(kCouple, true), 2017, kYears);
    ExpectSameResults(couple, swapped, 0);
}

// An entry of the other one's, as the planner would type it.
std::string SwappedEntry(const std::string& line) {
    static constexpr std::pair<const char*, const char*> kPairs[] = {
        {"76", "83"}, {"77", "84"}, {"80", "87"}, {"82", "89"}, {"Client", "Spouse"}};
    std::vector<std::string> fields = Split(line, '|');
    const auto swap = [](std::string& text, std::size_t length) {
        for (const auto& [one, other] : kPairs) {
            const std::string start = text.substr(0, std::min(length, text.size()));
            if (!start.starts_with(one) && !start.starts_with(other)) continue;
            const bool first = start.starts_with(one);
            text.replace(0, std::string(one).size(), first ? other : one);
            return;
        }
    };
    swap(fields[0], 2);
    if (fields.size() == 4) {
        swap(fields[1], 2);
        swap(fields[2], 6);
        if (fields[2] == "Owner (Code)") {  // joint with the other one's income
            fields[3] = fields[3] == "8" ? "1" : fields[3] == "1" ? "8" : "9";
        }
        if (fields[2] == "Insured Person (Code)") {
            fields[3] = (fields[3] == "0" ? "1" : "0") +
                        std::string(
                            "\n|351|Owner of the Policy (Code)|1\n|351|Beneficiary (Code)|1\n"
                            "|351|Beneficiary 2 (Code)|1");
        }
        fields[3] = Replace(fields[3], "?76", "?83");
    }
    std::string entry = fields[0];
    for (std::size_t i = 1; i < fields.size(); ++i) entry += "|" + fields[i];
    return entry;
}

TEST(SwappedCouple, HasTheSameResultsWhateverItOwns) {
    constexpr double kRoundings = 2;  // of cash that moves in whole amounts
    int couples = 0;
    for (std::uint64_t seed = 1; seed <= 60; ++seed) {
        const GeneratedHousehold household = HouseholdGenerator(seed).Make();
        const std::string status =
            "|13|Filing Status for " + std::to_string(household.FirstYear) + "|J";
        if (household.Sets.find(status) == std::string::npos) continue;
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::string sets;
        std::string swapped = "239|Planning\n|239|Owner When None Is Entered|1\n";
        for (const std::string& line : Split(household.Sets, '\n')) {
            // A later single return is the client's.
            if (line.empty() || (line.starts_with("|13|") && line != status)) continue;
            sets += line + "\n";
            swapped += SwappedEntry(line) + "\n";
            if (line.find("Spouse's Date of Birth") == std::string::npos) continue;
            // By the tables, women live longer.
            sets += "|24|Client Life Expectancy|84\n|24|Spouse Life Expectancy|87\n";
            swapped += "|24|Client Life Expectancy|87\n|24|Spouse Life Expectancy|84\n";
        }
        ComputedPlan couple(sets, household.FirstYear, household.Years);
        ComputedPlan other(swapped, household.FirstYear, household.Years);
        ExpectSameResults(couple, other, kRoundings);
        if (HasFatalFailure()) return;
        ++couples;
    }
    EXPECT_GT(couples, 10);
}

}  // namespace
}  // namespace zintra
