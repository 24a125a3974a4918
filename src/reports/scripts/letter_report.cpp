#include "reports/scripts/letter_report.h"

#include <algorithm>
#include <deque>

#include "core/station.h"
#include "platform/text.h"
#include "reports/page_heading.h"
#include "reports/scripts/letter_fields.h"
#include "reports/scripts/letter_merge.h"
#include "reports/scripts/letter_texts.h"
#include "reports/scripts/script_files.h"
#include "reports/scripts/word_processors.h"

namespace zintra {

namespace {

[[noreturn]] void Refuse(const std::string& reason) {
    throw RuntimeError(ErrorNumber::InvalidCall, reason);
}

LetterParagraphs::iterator FirstFilled(LetterParagraphs& paragraphs) {
    return std::ranges::find_if(paragraphs,
                                [](const std::string& paragraph) { return !paragraph.empty(); });
}

// Firm, date and client, as the pages of reports begin.
LetterParagraphs LetterheadOf(ReportRun& run) {
    run.Title.clear();
    run.Alternative = Profile::CommonData;
    RptPageHeading(run);
    LetterParagraphs lines = run.Output.RptCloseOutput().Rows;
    for (std::string& line : lines) {
        std::erase(line, TabChar);
        line = Trim(line);
    }
    lines.erase(lines.begin(), FirstFilled(lines));
    while (!lines.empty() && lines.back().empty()) lines.pop_back();
    return lines;
}

// The letter with its mistakes marked: the planner sees what they spoil, and hears where they are.
Letter WriteLetter(ReportRun& run, const std::string& textName,
                   const std::vector<LetterValue>& values) {
    Station& station = run.Household.Station();
    if (!MergesItself(station.Options.SetupNumbers[SetupNumber::WordProcessor])) {
        Refuse(WriteMergeFiles(station, values, textName));
    }
    const auto text = ReadScriptFile(station.Disk, textName, LetterExtension);
    if (!text) Refuse("Cannot find file needed for this report (" + textName + ")");
    MergedLetter merged = MergeLetter(*text, values, TextsOnDisk(station.Disk));
    if (!merged.Mistakes.empty()) {
        station.Planner().ShowErrorMessage("The letter has mistakes:" + CrLf +
                                           DescribeMistakes(merged.Mistakes));
    }
    // The letterhead leaves a gap of its own.
    LetterParagraphs& paragraphs = merged.Paragraphs;
    paragraphs.erase(paragraphs.begin(), FirstFilled(paragraphs));
    return {LetterheadOf(run), std::move(paragraphs)};
}

// --- Scripts ------------------------------------------------------------------------------------

ScriptResult RunChecked(ReportRun& run, const ScriptFile& file) {
    ScriptResult result = RunScript(run, ReportScript(file.Name, file.Text));
    if (!result.Mistakes.empty()) {
        Refuse("The report script has mistakes:" + CrLf + DescribeMistakes(result.Mistakes));
    }
    if (!result.Cancelled.empty()) Refuse(result.Cancelled);
    return result;
}

Letter LetterOfScript(ReportRun& run, const ScriptResult& result) {
    std::string problem;
    const std::vector<LetterValue> values = ReadLetterData(result.Data, problem);
    if (!problem.empty()) Refuse("The script's data don't fit its letter: " + problem);
    return WriteLetter(run, result.Letter.empty() ? FindMainText(run.Household) : result.Letter,
                       values);
}

// Every printed piece begins a cell; in a sheet the first one is the caption of its row.
void MoveCaptionsLeft(ReportText& report) {
    const auto isHeading = [&](int row) {
        return std::ranges::any_of(report.Pages, [&](const ReportPage& page) {
            return row >= page.FirstRow && row < page.FirstRow + page.HeadingLineCount;
        });
    };
    int number = 0;
    for (std::string& row : report.Rows) {
        if (!isHeading(++number) && row.starts_with(TabChar)) row.erase(0, 1);
    }
}

void Append(ReportText& report, ReportText more) {
    const int above = static_cast<int>(report.Rows.size());
    for (RowFormatTag& tag : more.ReportRowFormats) {
        tag.Row += above;
        report.ReportRowFormats.push_back(std::move(tag));
    }
    for (ReportPage page : more.Pages) {
        page.FirstRow += above;
        if (page.FootnoteRow > 0) page.FootnoteRow += above;
        report.Pages.push_back(page);
    }
    std::ranges::move(more.Rows, std::back_inserter(report.Rows));
}

// The script and those that it wants made too, each once.
std::vector<ScriptResult> RunAll(ReportRun& run, const ScriptFile& first) {
    std::vector<ScriptResult> results;
    std::deque<ScriptFile> waiting{first};
    std::vector<std::string> done;
    for (; !waiting.empty(); waiting.pop_front()) {
        const std::string name = UpperCase(waiting.front().Name);
        if (std::ranges::find(done, name) != done.end()) continue;
        done.push_back(name);
        results.push_back(RunChecked(run, waiting.front()));
        for (const std::string& next : results.back().AlsoMake) {
            if (auto file = ReadScriptFile(run.Household.Station().Disk, next, ScriptExtension)) {
                waiting.push_back(std::move(*file));
            }
        }
    }
    return results;
}

void WriteOutput(Files& disk, const ScriptResult& result) {
    if (result.FileName.empty()) return;
    const Path file = disk.WorkDirectory / result.FileName;
    const bool isReport = result.Kind == ScriptResult::Output::Report;
    const std::string content = isReport ? result.Report.Content() : result.Data;
    const std::string before = result.Appends ? disk.TryRead(file).value_or("") : "";
    disk.Replace(file, before + content);
}

// In the profiles of a death or a disability.
const char* ScriptOfProfile(int profile) {
    switch (profile) {
        case Profile::ClientDeath:
        case Profile::SpouseDeath:
            return "GUIDE02B.RSP";
        case Profile::ClientDisability:
        case Profile::SpouseDisability:
            return "GUIDE02C.RSP";
        default:
            return nullptr;
    }
}

}  // namespace

ReportContent MakeLetterReport(ReportRun& run) {
    Station& station = run.Household.Station();
    if (const char* script = ScriptOfProfile(run.Household.ActiveProfile)) {
        if (const auto file = ReadScriptFile(station.Disk, script, "")) {
            return LetterOfScript(run, RunChecked(run, *file));
        }
    }
    const std::vector<LetterField> fields =
        ReadLetterFields(station.Disk.ReadProgramFile("Letters/fields.tsv"));
    return WriteLetter(run, FindMainText(run.Household), FillLetterFields(run, fields));
}

ReportContent MakeScriptReport(ReportRun& run) {
    constexpr long kLargest = 4 << 20;
    Files& disk = run.Household.Station().Disk;
    const Path& file = run.Request.Script;
    if (file.empty()) {
        Refuse("No report script is chosen. Double-click \"Report Script...\" to choose one.");
    }
    const std::optional<std::string> text = disk.TryRead(file, kLargest);
    const std::string name = ShownFromUtf8(file.filename().string());
    if (!text) Refuse("The report script " + name + " can't be read.");

    const std::vector<ScriptResult> results = RunAll(run, {name, *text});
    ReportText report;
    std::optional<Letter> letter;
    std::string dataFiles;
    for (const ScriptResult& result : results) {
        if (result.Kind == ScriptResult::Output::Letter) letter = LetterOfScript(run, result);
        if (result.Kind == ScriptResult::Output::Report) Append(report, result.Report);
        if (!result.FileName.empty()) dataFiles += CrLf + result.FileName;
    }
    for (const ScriptResult& result : results) WriteOutput(disk, result);
    if (letter) return std::move(*letter);
    MoveCaptionsLeft(report);
    if (!report.Rows.empty() || dataFiles.empty()) return report;
    Refuse("The script has written its data into the folder " +
           ShownFromUtf8(disk.WorkDirectory.string()) + ":" + dataFiles);
}

}  // namespace zintra
