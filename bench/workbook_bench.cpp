// A report sheet of 2,000 rows and 100 columns: far more than any report has.
#include <benchmark/benchmark.h>

#include "platform/workbook/xls_file.h"

namespace zintra {
namespace {

constexpr int kRows = 2000;
constexpr int kColumns = 100;

std::string ReportText() {
    std::string text;
    for (int row = 1; row <= kRows; ++row) {
        text += "Caption of row " + std::to_string(row);
        for (int column = 2; column <= kColumns; ++column) {
            text += "\t" + std::to_string(row * column);
        }
        text += "\r\n";
    }
    return text;
}

void Style(Sheet& sheet) {
    sheet.SetRangeNumberFormat({1, 2, kRows, kColumns}, "#,##0");
    sheet.AlignRangeRight({1, 2, kRows, kColumns});
    for (int row = 1; row <= kRows; row += 10) {
        sheet.SetRangePattern({row, 1, row, kColumns}, {Pattern::Solid, 0xE0CCB9, 0});
        sheet.SetRangeFont({row, 2, row, kColumns}, {"", 0, true});
    }
}

Workbook Report() {
    Workbook book;
    book.Sheets.front().LoadTabbedText(ReportText());
    Style(book.Sheets.front());
    return book;
}

void LoadAndStyleSheet(benchmark::State& state) {
    const std::string text = ReportText();
    for (auto _ : state) {
        Sheet sheet;
        sheet.LoadTabbedText(text);
        Style(sheet);
        benchmark::DoNotOptimize(sheet.LastRow());
    }
}
BENCHMARK(LoadAndStyleSheet)->Unit(benchmark::kMillisecond);

void ShowCells(benchmark::State& state) {
    const Workbook book = Report();
    for (auto _ : state) {
        benchmark::DoNotOptimize(book.Active().TabbedText({1, 1, kRows, kColumns}));
    }
}
BENCHMARK(ShowCells)->Unit(benchmark::kMillisecond);

void WriteWorkbook(benchmark::State& state) {
    const Workbook book = Report();
    for (auto _ : state) benchmark::DoNotOptimize(WriteXls(book));
}
BENCHMARK(WriteWorkbook)->Unit(benchmark::kMillisecond);

void ReadWorkbook(benchmark::State& state) {
    const std::string file = WriteXls(Report());
    for (auto _ : state) benchmark::DoNotOptimize(ReadXls(file));
}
BENCHMARK(ReadWorkbook)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zintra
