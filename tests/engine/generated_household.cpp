#include "tests/engine/generated_household.h"

#include <array>

#include "platform/text.h"

namespace zintra {

namespace {

// A line that begins with "?" is there in every second household. In braces stand Y for the first
// plan year, Y+5 for a later one, 10..90 for any number between, and a/b/c for one of them.
constexpr const char* kTaxes =
    "13|Tax Filing Status\n"
    "|13|Filing Status for {Y}|{S/J/J/J/H/M/Q/N}\n"
    "?|13|Filing Status for {Y+6}|{S/J/H/N}\n"
    "|14|Exemptions for {Y}|{1..6}\n"
    "?|16|Inflation Rate for {Y}|{0..6}\n"
    "?|17|Federal Tax Paid in {Y}|{0/80/90/110/-1/-5000}\n"
    "?|18|State Tax Paid in {Y}|{0/80/90/110/-1/-2000}\n"
    "|19|State Tax Code for {Y}|{000/011/012/013/021/031/041/051/061/071/081/091/101/111/121/131/"
    "141/151/161/171/181/191/201/211/221/231/241/251/261/271/281/291/301/311/321/331/341/351/361/"
    "371/381/391/401/411/421/431/441}\n"
    "?|22|State Tax Due/Refund(-) {Y}|{-3000..3000}\n"
    "|24|Client's Date of Birth|{1..12}/{1..28}/{Y-75..Y-20}\n"
    "|24|Spouse's Date of Birth|{1..12}/{1..28}/{Y-75..Y-20}\n"
    "?|24|Client Retirement Age|{55..70}\n"
    "?|24|Spouse Retirement Age|{55..70}\n";

constexpr const char* kCashManagement =
    "180|Cash on Hand\n|180|Cash to Keep in {Y}|{0/5000/20000/100000}\n"
    "181|Excess Cash Fund\n|181|Kind of Investment (Code)|{26/28/31/33/36/36/166}\n"
    "|181|Growth Rate|{0..9}\n|181|Kind of Income (Code)|{90/91/93/95/98}\n|181|Income "
    "Rate|{0..5}\n"
    "?|181|Amount at Start of Plan|{0..90000}\n|287|% of Excess Cash in {Y}|{30/60/100}\n"
    "182|Specific Fund\n|182|Kind of Investment (Code)|{26/30/36}\n|182|Growth Rate|{0..9}\n"
    "|182|Kind of Income (Code)|{90/95}\n|182|Income Rate|{0..5}\n|286|Most to Invest in "
    "{Y}|{0..9000}\n"
    "183|Shortfall Loan\n|183|Kind of Loan (Code)|66\n|183|Kind of Interest (Code)|134\n"
    "|183|Interest Rate|{3..12}\n";

constexpr const char* kSets[] = {
    "25|Cash\n|25|Cash at Start of Plan|{0..20000}\n",
    "26|Savings\n|26|Balance at Start of Plan|{0..200000}\n|26|Rate of Return for {Y}|{0..8}\n"
    "?|157|Deposits in {Y}|{0..9000}\n?|157|Deposits in {Y+7}|0\n?|288|Withdrawal in "
    "{Y+3}|{0..30000}\n"
    "?|300|Owner (Code)|{1/2/8}\n?|300|Earnings Kept (Code)|{0/1}\n",
    "31|Corporate Bonds\n|31|Value at Start of Plan|{1000..90000}\n|31|Rate of Return for "
    "{Y}|{1..9}\n"
    "?|300|Owner (Code)|{1/2/8}\n",
    "32|Municipal Bonds\n|32|Value at Start of Plan|{1000..90000}\n|32|Rate of Return for "
    "{Y}|{1..5}\n",
    "36|Fund\n|36|Shares Held at Start of Plan|{10..5000}\n|36|Price at Start of Plan|{5..200}\n"
    "|36|Cost of One Share Held|{5..100}\n|280|Growth of Price in {Y}|{-2..9}\n"
    "|292|How the Amounts Are Given|5\n|292|Amount in {Y}|{0..4}\n?|300|Owner (Code)|{1/2/8}\n",
    "33|Shares\n|33|Shares Held at Start of Plan|{10..900}\n|33|Price at Start of Plan|{5..200}\n"
    "|33|Price at End of {Y}|%{0..9}\n",
    "40|Rental Home\n|40|Value at Start of Plan|{90000..400000}\n|40|Value at End of {Y}|%{0..4}\n"
    "|67|Amount of the Loan|{0..200000}\n|67|Term: Whole Years|{10..30}\n|67|Interest Rate|{2..9}\n"
    "|67|Month of First Payment|{1..12}\n|67|Year of First Payment|{Y-8..Y+2}\n"
    "|289|Received in {Y}|{0..30000}\n|273|Income or Loss(-) in {Y}|{-30000..30000}\n"
    "?|268|Cost of the Asset|{90000..300000}\n?|268|Depreciation Method (Code)|18\n"
    "?|268|Year of Sale|{Y+1..Y+20}\n?|268|Net Sale Price|{90000..900000}\n",
    "102|Partnership\n|102|Income in {Y}|{-20000..20000}\n?|102|Income in {Y+4}|{-20000..20000}\n",
    "45|Home\n|45|Value at Start of Plan|{90000..900000}\n|45|Value at End of {Y}|%{0..4}\n"
    "|64|Amount of the Loan|{0..1500000}\n|64|Term: Whole Years|{10..30}\n|64|Interest "
    "Rate|{2..9}\n"
    "|64|Month of First Payment|{1..12}\n|64|Year of First Payment|{Y-15..Y+3}\n"
    "|130|Tax in {Y}|{0..20000}\n",
    "47|Car\n|47|Value at Start of Plan|{1000..60000}\n|47|Value at End of {Y}|%-{5..20}\n",
    "66|Credit Line\n|66|Balance at Start of Plan|{0..30000}\n|66|Interest Rate for {Y}|{3..14}\n"
    "?|254|Repaid in {Y}|{0..5000}\n",
    "53|IRA\n|53|Balance at Start of Plan|{0..400000}\n|53|Growth Rate|{0..9}\n"
    "?|53|Contribution % of Earnings|{5..100}\n?|53|First Contribution Year|{Y}\n"
    "?|53|Last Contribution Year|{Y+2..Y+20}\n?|53|First Withdrawal Year|{Y+1..Y+25}\n"
    "?|53|Withdrawal Code|{1/2/3/4/5/7/8/9/10/11}\n?|53|Amount for the Code|{5..20}\n"
    "|300|Owner (Code)|{1/8}\n|300|Kind of Account (Code)|{0/1/2/6/12/16}\n",
    "55|Company Plan\n|55|Balance at Start of Plan|{0..900000}\n|55|Growth Rate|{0..8}\n"
    "|55|Company Contribution %|{0..6}\n|55|Employee Contribution %|{0..12}\n"
    "|55|First Contribution Year|{Y}\n|55|Last Contribution Year|{Y+2..Y+20}\n"
    "|55|First Withdrawal Year|{Y+21..Y+25}\n|55|Withdrawal Code|{1/2/7}\n"
    "|55|Amount for the Code|{5..20}\n|300|Owner (Code)|{1/8}\n",
    "71|Life Insurance\n|71|Death Benefit in {Y}|{50000..900000}\n|167|Premium in {Y}|{100..4000}\n"
    "|351|Insured Person (Code)|{0/1}\n",
    "72|Disability Policy\n|72|Yearly Benefit in {Y}|{10000..90000}\n?|169|Premium in "
    "{Y}|{100..3000}\n"
    "|300|Owner (Code)|{1/8}\n",
    "76|Client's Salary\n|76|Wages in {Y}|{20000..400000}\n?|76|Wages in {Y+1}|%{0..5}\n",
    "77|Client's Business\n|77|Income in {Y}|{-20000..200000}\n",
    "83|Spouse's Salary\n|83|Wages in {Y}|{20000..300000}\n?|83|Wages in {Y+2}|%{0..5}\n",
    "80|Pension\n|80|Pension in {Y}|{1000..90000}\n",
    "109|Gains\n|109|Gain or Loss(-) in {Y}|{-30000..30000}\n?|109|Loss Carried Into "
    "Plan|{0..9000}\n",
    "110|Gains\n|110|Gain or Loss(-) in {Y}|{-60000..90000}\n?|110|Loss Carried Into "
    "Plan|{0..90000}\n",
    "116|Small Business Stock\n|116|Gain in {Y}|{0..90000}\n?|116|Gain in {Y+1}|0\n",
    "82|Lump Sum\n|82|Year of the Distribution|{Y..Y+9}\n|82|Taxable Amount|{1000..90000}\n",
    "135|Margin Interest\n|135|Interest in {Y}|{0..20000}\n",
    "136|Charity\n|136|Gifts in {Y}|?76*0.{01..50}\n",
    "106|Benefits\n|106|Benefits in {Y}|{1000..30000}\n",
    "186|Social Security\n|186|Client: Age Work Began|{18..30}\n|186|Client: Past Earnings "
    "Level|{20..120}\n"
    "|186|Client: Age Benefits Begin|{62..70}\n|186|Spouse: Age Work Began|{18..30}\n"
    "|186|Spouse: Age Benefits Begin|{62..70}\n",
    "187|Child\n|187|Year of Birth|{Y-20..Y+5}\n|300|Dependent Until Age|{18..24}\n",
    "163|Food\n|163|Expenses in {Y}|{1000..60000}\n?|163|Expenses in {Y+1}|%{0..5}\n",
    "166|Vacations\n|166|Expenses in {Y}|{0..90000}\n",
    "162|College\n|162|Expenses in {Y+3}|{5000..50000}\n|162|Expenses in {Y+7}|0\n",
    "200|Gift\n|200|Gift in {Y}|{0..90000}\n?|300|Owner (Code)|{1/2/8}\n"
    "?|200|Kind of Gift (Code)|{0/1/2/3/4}\n",
};

}  // namespace

std::string HouseholdGenerator::Value(const std::string& placeholder) {
    const auto number = [&](std::string text) {
        if (text.front() != 'Y') return std::stoi(text);
        return household_.FirstYear + (text.size() > 1 ? std::stoi(text.substr(1)) : 0);
    };
    if (const auto choices = Split(placeholder, '/'); choices.size() > 1) {
        return choices[static_cast<std::size_t>(Between(0, static_cast<int>(choices.size()) - 1))];
    }
    const std::size_t range = placeholder.find("..");
    if (range == std::string::npos) return std::to_string(number(placeholder));
    return std::to_string(
        Between(number(placeholder.substr(0, range)), number(placeholder.substr(range + 2))));
}

std::string GeneratedHousehold::Text() const {
    return Replace("plan|" + std::to_string(FirstYear) + "|" + std::to_string(Years) + "\n" + Sets,
                   "|", "\t");
}

std::string HouseholdGenerator::Fill(std::string_view pattern) {
    std::string text;
    for (std::string line : Split(pattern, '\n')) {
        if (line.empty()) continue;
        if (line.front() == '?') {
            if (Between(0, 1) == 0) continue;
            line.erase(0, 1);
        }
        for (std::size_t open = line.find('{'); open != std::string::npos; open = line.find('{')) {
            const std::size_t close = line.find('}', open);
            line.replace(open, close - open + 1, Value(line.substr(open + 1, close - open - 1)));
        }
        text += line + '\n';
    }
    return text;
}

GeneratedHousehold HouseholdGenerator::Make() {
    household_.FirstYear = Between(0, 4) == 0 ? Between(1984, 2016) : Between(2017, 2030);
    household_.Years = Between(10, 60);
    household_.Sets = Fill(kTaxes);
    if (Between(0, 3) != 0) household_.Sets += Fill(kCashManagement);
    for (int count = Between(1, 40); count > 0; --count) {
        household_.Sets += Fill(kSets[Between(0, static_cast<int>(std::size(kSets)) - 1)]);
    }
    return household_;
}

}  // namespace zintra
