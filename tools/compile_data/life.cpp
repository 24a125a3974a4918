// KTLIFEXP.QVN: the remaining life expectancy at each age from 0 to 99 in hundredths of a year,
// first the client's ages, then the spouse's.
// EST.LIV and SEC72.LIV: a Double for each age from 0 to 120, how many persons are alive then.
#include <cmath>

#include "platform/bytes.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {

void CompileLifeExpectancy(const Folders& folders) {
    constexpr int kAges = 100;
    const SourceTable source(folders.Sources / "life-expectancy.tsv");
    if (std::ssize(source.Rows()) != kAges) {
        throw SourceError(source.File().string() + ": needs a line for each age from 0 to 99");
    }
    ByteWriter file;
    for (const char* person : {"male", "female"}) {
        for (int age = 0; age < kAges; ++age) {
            const SourceTable::Row& row = source.Rows()[static_cast<std::size_t>(age)];
            row.Whole("age", age, age);
            file.Int16(std::lround(100 * row.Number(person, 0, 120)));
        }
    }
    WriteFile(folders.Program / "KTLIFEXP.QVN", file.Content());
}

namespace {

void CompileLifeTable(const std::filesystem::path& from, const std::filesystem::path& to) {
    constexpr int kAges = 121;
    const SourceTable source(from);
    if (std::ssize(source.Rows()) != kAges) {
        throw SourceError(from.string() + ": needs a line for each age from 0 to 120");
    }
    ByteWriter file;
    double before = 1e9;
    for (int age = 0; age < kAges; ++age) {
        const SourceTable::Row& row = source.Rows()[static_cast<std::size_t>(age)];
        row.Whole("age", age, age);
        before = row.Number("survivors", 0, before);
        file.Double(before);
    }
    WriteFile(to, file.Content());
}

}  // namespace

void CompileLifeTables(const Folders& folders) {
    CompileLifeTable(folders.Sources / "mortality-estate.tsv", folders.Program / "EST.LIV");
    CompileLifeTable(folders.Sources / "mortality-annuity.tsv", folders.Program / "SEC72.LIV");
}

}  // namespace zintra::data
