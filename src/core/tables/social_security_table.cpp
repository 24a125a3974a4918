/*
 * Reads two text files of yearly figures into lists without gaps, in which a year's place is its
 * distance from the first year. The files hold no year numbers, so the order of the rows alone
 * dates them. One template reads both kinds of row and another looks them up, with zeros for years
 * outside the list.
 */
#include "core/tables/social_security_table.h"

#include <string>

#include "core/tables/shipped_file.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

// The benefit formula counts from the wages of 1977; a table that ends earlier is no table.
constexpr int FewestYears = 40;

template <typename Figures>
Figures YearOf(const std::vector<Figures>& years, int index) {
    // Tests the index while it is still signed, so that years before the first are caught. The
    // empty braces give figures of 0.
    if (index < 0 || index >= static_cast<int>(years.size())) return {};
    return years[static_cast<std::size_t>(index)];
}

// The numbers of a year, none of them negative or beyond any sense.
template <typename Figures>
std::vector<Figures> ReadYears(std::string_view content, int firstYear,
                               std::initializer_list<double Figures::*> fields) {
    std::vector<Figures> years;
    ItemReader items(content);
    while (!items.AtEnd()) {
        Figures figures;
        // The order of the member pointers is the order of the numbers in a row; the callers'
        // lists must match the files.
        for (double Figures::*const field : fields) {
            figures.*field = items.Number();
            // The years read so far date the row in the message: with 3 rows read from 1951 on, it
            // names 1954.
            CheckContent(figures.*field >= 0 && figures.*field <= SocialSecurityTable::NoLimit,
                         "a figure of " + std::to_string(firstYear + std::ssize(years)) +
                             " is out of range");
        }
        years.push_back(figures);
    }
    // Holds for both files: wages must reach at least 1990, benefits 2014.
    CheckContent(std::ssize(years) >= FewestYears, "it ends too early");
    return years;
}

}  // namespace

SocialSecurityTable::SocialSecurityTable(std::string_view wages, std::string_view benefits) {
    ReadShippedFile("Social Security wage file (KT42.QVN)", [&] {
        using Wages = NationalWages;
        wages_ = ReadYears<Wages>(wages, FirstYear,
                                  {&Wages::AverageWage, &Wages::WageBase, &Wages::MedicareBase});
        // Leaves out the last two rows: a list from 1951 to 2020 is checked up to 2018. Adding 2
        // to the index avoids subtracting from an unsigned size. The Medicare base may be 0 in any
        // year.
        for (std::size_t year = 0; year + 2 < wages_.size(); ++year) {
            CheckContent(wages_[year].AverageWage > 0 && wages_[year].WageBase > 0,
                         "a wage of " + std::to_string(FirstYear + year) + " is missing");
        }
    });
    ReadShippedFile("Social Security benefit file (KT42B.QVN)", [&] {
        using Benefits = NationalBenefits;
        benefits_ = ReadYears<Benefits>(
            benefits, FirstYearOfIncreases,
            {&Benefits::Increase, &Benefits::ExemptEarnings, &Benefits::LaterExemptEarnings});
    });
}

NationalWages SocialSecurityTable::WagesOf(int year) const {
    return YearOf(wages_, year - FirstYear);
}

NationalBenefits SocialSecurityTable::BenefitsOf(int year) const {
    return YearOf(benefits_, year - FirstYearOfIncreases);
}

}  // namespace zintra
