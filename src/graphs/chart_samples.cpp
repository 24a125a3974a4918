#include "graphs/chart_samples.h"

#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"

namespace zintra {
namespace {

double ValueOf(const std::string& text) {
    return Trim(text).empty() ? ChartGap : LeadingNumber(text);
}

[[noreturn]] void Refuse(const std::string& reason) {
    throw RuntimeError(ErrorNumber::BadFileContent,
                       "The sample of a chart can't be read: " + reason);
}

// Rows or columns with the one of their labels. A sample is small, whatever a damaged file says.
std::size_t CountFrom(ItemReader& items, int most) {
    const std::string counted = LowerCase(items.Item());
    const int count = items.WholeNumber();
    if (count < 2 || count > most)
        Refuse("it says that it has " + std::to_string(count) + " " + counted + ".");
    return static_cast<std::size_t>(count);
}

}  // namespace

std::vector<ChartSample> ReadChartSamples(std::string_view table) {
    std::vector<ChartSample> samples;
    int line = 0;  // within the sample
    for (std::string& text : Split(table, '\n')) {
        if (!text.empty() && text.back() == '\r') text.pop_back();
        if (text.starts_with('#')) continue;
        if (text.empty()) {
            line = 0;
            continue;
        }
        std::vector<std::string> fields = Split(text, TabChar);
        const std::string first = fields.front();
        fields.erase(fields.begin());
        if (line == 0) {
            samples.push_back({first, fields.empty() ? "" : fields.front(), {}});
        } else if (line == 1) {
            samples.back().Data.Columns = std::move(fields);
        } else {
            ChartData& data = samples.back().Data;
            data.Rows.push_back(first);
            std::vector<double>& values = data.Values.emplace_back();
            for (std::size_t i = 0; i < data.Columns.size(); ++i) {
                values.push_back(i < fields.size() ? ValueOf(fields[i]) : ChartGap);
            }
        }
        ++line;
    }
    return samples;
}

ChartSample ReadSampleFile(std::string_view content) {
    ItemReader items(content);
    ChartSample sample;
    sample.Name = items.Item();
    items.Item();
    sample.Title = items.Item();
    const std::size_t rows = CountFrom(items, 200);
    const std::size_t columns = CountFrom(items, 35);
    sample.Data.Rows.resize(rows - 1);
    sample.Data.Columns.resize(columns - 1);
    sample.Data.Values.assign(rows - 1, std::vector<double>(columns - 1, ChartGap));
    for (std::size_t cell = 0; cell < rows * columns; ++cell) {
        if (items.AtEnd()) Refuse("its end is missing.");
        const int row = items.WholeNumber() - 1;
        const int column = items.WholeNumber() - 1;
        const std::string text = items.Item();
        const auto down = static_cast<std::size_t>(row);
        const auto across = static_cast<std::size_t>(column);
        if (row < 0 || column < 0 || down >= rows || across >= columns) {
            Refuse("it has a cell outside of its lines.");
        }
        if (row == 0 && column > 0) sample.Data.Columns[across - 1] = text;
        if (column == 0 && row > 0) sample.Data.Rows[down - 1] = text;
        if (row > 0 && column > 0) sample.Data.Values[down - 1][across - 1] = ValueOf(text);
    }
    return sample;
}

std::string WriteSampleFile(const ChartSample& sample) {
    ItemWriter items;
    const std::size_t rows = sample.Data.Rows.size() + 1;
    const std::size_t columns = sample.Data.Columns.size() + 1;
    items.Text(sample.Name).EndLine();
    items.Text("Title").Text(sample.Title).EndLine();
    items.Text("Rows").Number(static_cast<double>(rows)).EndLine();
    items.Text("Columns").Number(static_cast<double>(columns)).EndLine();
    const auto cell = [&](std::size_t row, std::size_t column, const std::string& text) {
        items.Number(static_cast<double>(row + 1)).Number(static_cast<double>(column + 1));
        items.Text(text).EndLine();
    };
    for (std::size_t row = 0; row < rows; ++row) {
        for (std::size_t column = 0; column < columns; ++column) {
            if (row == 0) {
                cell(row, column, column == 0 ? "" : sample.Data.Columns[column - 1]);
            } else if (column == 0) {
                cell(row, column, sample.Data.Rows[row - 1]);
            } else {
                const double value = sample.Data.At(row - 1, column - 1);
                cell(row, column, value == value ? DecimalText(value) : "");
            }
        }
    }
    return items.Content();
}

}  // namespace zintra
