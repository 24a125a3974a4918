#include "tax/rate_file.h"

#include <cmath>

#include "platform/bytes.h"

namespace zintra {

namespace {

[[noreturn]] void Refuse(const char* reason) {
    throw RuntimeError(ErrorNumber::BadFileContent, reason);
}

[[noreturn]] void RefuseDamaged() {
    Refuse("Invalid or damaged rate file");
}

struct Header {
    int TaxType;
    int Schedules;
    int Columns;
    int Brackets;
};

Header ReadHeader(ByteReader& file, int taxType) {
    if (file.Int16() != RateFile::Magic) RefuseDamaged();
    file.Bytes(2 * RateFile::TitleLength);
    Header header;
    header.TaxType = file.Int16();
    file.Int16();
    header.Schedules = file.Int16();
    header.Columns = file.Int16();
    header.Brackets = file.Int16();
    file.Bytes(8);
    if (header.TaxType != taxType) Refuse("Table is for wrong type of tax");
    if (header.Schedules < 1 || header.Columns < 1 || header.Brackets < 1) RefuseDamaged();
    return header;
}

std::vector<int> ReadLastYears(ByteReader& file, int schedules) {
    std::vector<int> years;
    for (int schedule = 0; schedule < schedules; ++schedule) {
        years.push_back(file.Int16());
        file.Bytes(6);
        if (schedule > 0 && years[years.size() - 2] >= years.back()) RefuseDamaged();
    }
    return years;
}

std::vector<BracketRecord> ReadColumn(ByteReader& file, int& bracketsLeft) {
    const int brackets = file.Int16() + 1;
    file.Bytes(4);
    if (brackets < 1 || brackets > bracketsLeft) RefuseDamaged();
    bracketsLeft -= brackets;

    std::vector<BracketRecord> column;
    for (int bracket = 0; bracket < brackets; ++bracket) {
        BracketRecord record;
        record.UpperLimit = file.Double();
        record.BaseTax = file.Double();
        record.Rate = file.Double();
        record.LowerLimit = file.Double();
        file.Int16();
        const bool finite = std::isfinite(record.UpperLimit) && std::isfinite(record.BaseTax) &&
                            std::isfinite(record.Rate) && std::isfinite(record.LowerLimit);
        if (!finite || (bracket > 0 && record.UpperLimit < column.back().UpperLimit)) {
            RefuseDamaged();
        }
        column.push_back(record);
    }
    return column;
}

RateSchedule ReadSchedule(ByteReader& file, int lastYear, int columns, int& bracketsLeft) {
    RateSchedule schedule;
    schedule.LastYear = lastYear;
    schedule.BaseYear = file.Int16();
    schedule.Lag = file.Int16();
    schedule.Step = file.Single();
    schedule.Rounding = file.Int16();
    schedule.SecondBaseYear = file.Int16();
    schedule.TopBrackets = static_cast<unsigned char>(file.Bytes(1).front());
    file.Bytes(5);
    if (!std::isfinite(schedule.Step) || schedule.Step < 0) RefuseDamaged();
    if (schedule.Step == 0) schedule.Step = 1;
    for (int column = 0; column < columns; ++column) {
        schedule.Columns.push_back(ReadColumn(file, bracketsLeft));
    }
    return schedule;
}

RateTable ReadTable(ByteReader& file, int taxType) {
    const Header header = ReadHeader(file, taxType);
    const std::vector<int> lastYears = ReadLastYears(file, header.Schedules);
    for (int column = 0; column < header.Columns; ++column) file.CountedString();

    RateTable table;
    table.TaxType = taxType;
    int bracketsLeft = header.Brackets;
    for (const int lastYear : lastYears) {
        table.Schedules.push_back(ReadSchedule(file, lastYear, header.Columns, bracketsLeft));
    }
    if (bracketsLeft != 0) RefuseDamaged();
    return table;
}

// A file that ends too early is damaged like any other.
template <typename Read>
RateTable Checked(Read read) {
    try {
        return read();
    } catch (const RuntimeError& error) {
        if (error.Number() == ErrorNumber::BadFileContent) throw;
        RefuseDamaged();
    }
}

}  // namespace

const std::vector<BracketRecord>& RateSchedule::Column(int column) const {
    const int count = static_cast<int>(Columns.size());
    if (column < 1 || column > count) ThrowOutOfRange("column of a tax schedule", column, 1, count);
    return Columns[static_cast<std::size_t>(column - 1)];
}

const RateSchedule& RateTable::ForYear(int year) const {
    for (const RateSchedule& schedule : Schedules) {
        if (schedule.LastYear >= year) return schedule;
    }
    return Schedules.back();
}

std::vector<BracketRecord> MinimumTaxExemptionBrackets(double exemption, double phaseOutFrom) {
    const double goneFrom = phaseOutFrom + exemption / 0.25;
    return {{0, 0, 0, 0},
            {phaseOutFrom, exemption, 0, 0},
            {goneFrom, exemption, -25, phaseOutFrom},
            {RateFile::Unlimited, 0, 0, goneFrom}};
}

RateTable ReadShippedRateTable(std::string_view file, int taxType) {
    return Checked([&] {
        ByteReader reader(file);
        reader.Seek(static_cast<std::size_t>(taxType - 1) * 4);
        const int position = reader.Int32();  // counted from 1
        if (position < 1) Refuse("Table is missing");
        reader.Seek(static_cast<std::size_t>(position - 1));
        return ReadTable(reader, taxType);
    });
}

RateTable ReadOwnRateTable(std::string_view file, int taxType) {
    return Checked([&] {
        ByteReader reader(file);
        return ReadTable(reader, taxType);
    });
}

}  // namespace zintra
