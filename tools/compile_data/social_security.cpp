// KT42.QVN and KT42B.QVN: the national figures of Social Security, one line a year.
#include "core/tables/social_security_table.h"
#include "platform/text_items.h"
#include "tools/compile_data/years.h"

namespace zintra::data {

namespace {

using Table = SocialSecurityTable;

std::string CompileWages(const SourceTable& source) {
    constexpr int kNotYetPublished = 2;  // years whose average wage can be missing
    ItemWriter items;
    int year = Table::FirstYear;
    // The last two rows may carry an average wage of 0: with ten rows, the first eight need at
    // least 1. The field can't be left empty, since Number is given no default here.
    const int lastWage = year + static_cast<int>(source.Rows().size()) - 1 - kNotYetPublished;
    for (const auto& row : source.Rows()) {
        const double leastWage = year <= lastWage ? 1 : 0;
        // The least wage is settled before this line because the year moves on here.
        CheckYear(row, year++);
        const bool limited = row.Text("medicare_base") != "none";
        items.Number(row.Number("average_wage_index", leastWage, 1e7))
            .Number(row.Number("contribution_base", 1, 1e7))
            .Number(limited ? row.Number("medicare_base", 1, 1e7) : Table::NoLimit)
            .EndLine();
    }
    return items.Content();
}

// The year is checked but not written, so a reader has to count the lines from
// FirstYearOfIncreases.
std::string CompileBenefits(const SourceTable& source) {
    ItemWriter items;
    int year = Table::FirstYearOfIncreases;
    for (const auto& row : source.Rows()) {
        CheckYear(row, year++);
        items.Number(row.Number("increase", 0, 50))
            .Number(row.Number("exempt_earnings", 1, 1e7))
            .Number(row.Number("later_exempt_earnings", 1, 1e7))
            .EndLine();
    }
    return items.Content();
}

}  // namespace

// Each table is compiled before WriteFile opens its target, so a refused row leaves that file as
// it was.
void CompileSocialSecurity(const Folders& folders) {
    WriteFile(folders.Program / "KT42.QVN",
              CompileWages(SourceTable(folders.Sources / "social-security-wages.tsv")));
    WriteFile(folders.Program / "KT42B.QVN",
              CompileBenefits(SourceTable(folders.Sources / "social-security-benefits.tsv")));
}

}  // namespace zintra::data
