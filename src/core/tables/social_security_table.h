// National figures of Social Security by calendar year, from the shipped files KT42.QVN (wages) and
// KT42B.QVN (benefits).
#pragma once

#include <string_view>
#include <vector>

namespace zintra {

// Dollars a year; 0 where a figure hasn't been published.
struct NationalWages {
    double AverageWage = 0;   // the national average wage index
    double WageBase = 0;      // most earnings that count for benefits and are taxed
    double MedicareBase = 0;  // most earnings taxed for Medicare
};

struct NationalBenefits {
    double Increase = 0;             // percent, for the benefits of the next year on
    double ExemptEarnings = 0;       // lower no benefits before full retirement age
    double LaterExemptEarnings = 0;  // the same from that age on
};

class SocialSecurityTable {
  public:
    static constexpr double UsualWageGrowth = 1.04;  // of years after the table
    static constexpr int FirstYear = 1951;
    static constexpr int FirstYearOfIncreases = 1975;
    static constexpr double NoLimit = 3.211e33;  // of the Medicare base since 1994

    // Raises BadFileContent. The average wage may be missing in the last two years: it is
    // published later than the wage base that follows from it.
    SocialSecurityTable(std::string_view wages, std::string_view benefits);

    int LastYearOfWages() const { return FirstYear + static_cast<int>(wages_.size()) - 1; }
    int LastYearOfBenefits() const {
        return FirstYearOfIncreases + static_cast<int>(benefits_.size()) - 1;
    }
    // A year outside the table has zeros.
    NationalWages WagesOf(int year) const;
    NationalBenefits BenefitsOf(int year) const;

  private:
    std::vector<NationalWages> wages_;
    std::vector<NationalBenefits> benefits_;
};

}  // namespace zintra
