// Social Security and Medicare taxes by year: one line a year, the amounts in the order of the
// source.
#include "platform/text_items.h"
#include "tools/compile_data/years.h"

namespace zintra::data {

namespace {

constexpr int FirstYear = 1984;
constexpr double NoLimit = 3.211e33;  // how the program's tables write a base without a limit

}  // namespace

void CompilePayrollTaxes(const Folders& folders) {
    const SourceTable source(folders.Sources / "payroll-tax.tsv");
    ItemWriter items;
    int year = FirstYear;
    for (const auto& row : source.Rows()) {
        CheckYear(row, year);
        const bool limited = row.Text("medicare_base") != "none";
        items.Number(row.Number("social_security_base", 1, 1e7))
            .Number(row.Number("employee_rate", 0.01, 50))
            .Number(limited ? row.Number("medicare_base", 1, 1e7) : NoLimit)
            .Number(row.Number("medicare_rate", 0.01, 50))
            .Number(row.Number("self_employed_rate", 0.01, 50))
            .EndLine();
        ++year;
    }
    WriteFile(folders.Program / "KTTXTB91.QVN", items.Content());
}

}  // namespace zintra::data
