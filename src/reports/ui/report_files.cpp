/*
 * Writes reports to disk, as a workbook or as text, either in place of a file or at the end of
 * one. SaveReport and AppendReport first ask for a name, then put their questions about an
 * existing or missing file, and write inside Try, which turns a RuntimeError into a message and a
 * false result. A new or replaced file gets its format from its ending, whereas appending goes by
 * what the file holds. The plan's options decide whether workbooks are offered and whether text
 * carries page breaks.
 */
#include "reports/ui/report_files.h"

#include <algorithm>
#include <array>

#include "core/names.h"
#include "core/plan_document.h"
#include "core/report_options.h"
#include "platform/file_type.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/usual_folders.h"
#include "platform/workbook/xls_file.h"
#include "reports/sheet/report_paper.h"

namespace zintra {
namespace {

// What a report can be saved as.
struct ReportKinds {
    const char* Ending;  // of the name that is offered
    const char* Filter;
    // Shown by AskNameOfFile when it refuses an ending.
    const char* Told;
};
constexpr ReportKinds kAnyKind{
    ".xls", "Excel Files (*.xls)|*.xls|Report Files (*.rpt)|*.rpt|All Files (*.*)|*.*",
    "A report can be saved as a workbook (.xls) or as text (.rpt)."};
constexpr ReportKinds kTextAlone{
    ".rpt", "Report Files (*.rpt)|*.rpt|All Files (*.*)|*.*",
    "The reports of this plan are saved as text (.rpt), for a word processor. For workbooks (.xls) "
    "choose No under Report Options, Store Report with Control Codes."};

std::optional<Path> AskReportFile(Workplace& work, const char* title, const Workbook& report) {
    const ReportKinds& kinds = WritesForWordProcessor(work.Document.Open()) ? kTextAlone : kAnyKind;
    return AskNameOfFile(work, title, OfferedFile(work, report.Active().Name, kinds.Ending),
                         kinds.Filter, kinds.Told);
}

// `state` follows the file name directly, so it brings its own leading space, as in " already
// exists." An answer other than Ok counts as no.
bool Confirm(Workplace& work, const Path& file, const std::string& state, const char* question,
             const char* title, Buttons buttons = Buttons::CancelOk) {
    const std::string text = "The file: " + ShownFromUtf8(file.string()) + state + CrLf + question;
    return work.Station.Planner().Show(text, title, Icon::Question, buttons) == Answer::Ok;
}

std::string TextOf(Workplace& work, const Workbook& report) {
    const Sheet& sheet = report.Active();
    const auto rows = [&](int first, int last) {
        return sheet.TabbedText({first, 1, last, sheet.LastColumn()});
    };
    // Without printer codes the rows go out in one piece, and page breaks are ignored.
    if (!WritesForPrinter(work.Document.Open())) return rows(1, sheet.LastRow());
    std::string text;
    int first = 1;
    for (const int page : sheet.RowPageBreaks()) {
        // A break names the first row of a new page. With 100 rows and breaks at 41 and 81 the
        // pieces are 1 to 40, 41 to 80 and 81 to 100, with a form feed between them. Breaks at row
        // 1, repeated ones and those past the last row are skipped, as they would make empty
        // pages.
        if (page <= first || page > sheet.LastRow()) continue;
        text += rows(first, page - 1) + '\f';
        first = page;
    }
    return text + rows(first, sheet.LastRow());
}

void Save(Workplace& work, const Path& file, const Workbook& report) {
    // Any other ending gives text. Lower case lets ".XLS" count as a workbook too.
    const bool asWorkbook = LowerCase(file.extension().string()) == ".xls";
    work.Station.Disk.ReplaceQuietly(file, asWorkbook ? WriteXls(report) : TextOf(work, report));
    work.Station.Planner().SetStatusText(0, "Report Saved");
}

// False: the planner would rather keep what the program can't write back.
bool MayRewrite(Workplace& work, const Path& file, const Workbook& book) {
    if (book.LeftOut.empty()) return true;
    std::string lost;
    // Builds the rest of the sentence that Confirm starts: " holds " before the first part, ", "
    // before the others.
    for (const std::string& part : book.LeftOut) lost += (lost.empty() ? " holds " : ", ") + part;
    return Confirm(work, file, lost + ".", "They would be lost. Do you want to go on?",
                   "Append Report...");
}

// The planner may have the one report in mind that he saved last, and not the sheets beside it.
bool MayReplaceSheets(Workplace& work, const Path& file) {
    const std::optional<std::string> content = work.Station.Disk.TryRead(file, LargestWorkbook);
    // What can't be read here raises no question; a failure to write shows up later in Save.
    if (!content) return true;
    std::string names;
    try {
        const Workbook book = ReadXls(*content);
        // With a single sheet, the question in MayReplaceFile has already covered the loss.
        if (book.Sheets.size() < 2) return true;
        for (const Sheet& sheet : book.Sheets) names += (names.empty() ? "" : ", ") + sheet.Name;
    } catch (const RuntimeError&) {
        return true;  // no workbook, or nothing that could be kept
    }
    return Confirm(work, file, " holds several sheets: " + names + ".",
                   "All of them would be replaced. Do you want to go on?", "Save Report...");
}

// Spreadsheet programs leave such a file beside the one that they have open.
bool IsOpenElsewhere(Workplace& work, const Path& file) {
    const std::string name = file.filename().string();
    // For a.xls these are ".~lock.a.xls#" and "~$a.xls", in the same folder as the file.
    return std::ranges::any_of(std::array{".~lock." + name + "#", "~$" + name},
                               [&](const std::string& mark) {
                                   return work.Station.Disk.FileExists(file.parent_path() / mark);
                               });
}

// Asks just when a mark is found, and the planner may still go on.
bool MayWrite(Workplace& work, const Path& file, const char* title) {
    return !IsOpenElsewhere(work, file) ||
           Confirm(work, file, " is open in another program, which may write over the report.",
                   "Do you want to go on?", title);
}

// False means that the planner declined and the file is unchanged. Failures are thrown, for Try to
// report.
bool Append(Workplace& work, const Path& file, const Workbook& report) {
    Files& disk = work.Station.Disk;
    const std::optional<std::string> content = disk.TryRead(file, LargestWorkbook);
    if (!content) throw RuntimeError(ErrorNumber::PermissionDenied, "The file can't be read.");
    // A zero byte tells a workbook from text, whatever the ending says. A text file named .xls is
    // thus continued as text.
    const bool isBinary = content->find('\0') != std::string::npos;
    if (isBinary) {
        Workbook book = ReadXls(*content);  // refuses what is neither, such as an .xlsx file
        if (!MayRewrite(work, file, book)) return false;
        // The report joins the workbook's active sheet, and the whole book is then written back.
        AppendReportSheet(book.Active(), report.Active());
        SaveWorkbook(disk, file, book);
    } else {
        // If the last line isn't finished, a line break goes first, so that the report starts on a
        // line of its own. An empty file needs none.
        const bool inLine = !content->empty() && content->back() != '\n';
        disk.ReplaceQuietly(file, *content + (inLine ? CrLf : "") + TextOf(work, report));
    }
    work.Station.Planner().SetStatusText(0, "Report Appended");
    return true;
}

// A step returns false when the planner declined, which needs no message. The folder is remembered
// after a success alone, and exceptions other than RuntimeError pass through.
template <typename Step>
bool Try(Workplace& work, const Path& file, Step step) {
    try {
        if (!step()) return false;
        RememberFolder(work.Station, FilesOf::Reports, file);
        return true;
    } catch (const RuntimeError& error) {
        work.Station.Planner().ShowErrorMessage("The report is not saved." + CrLf + error.what());
        return false;
    }
}

// A report under such a name would open nowhere, or take the place of a plan.
bool IsWrittenByOthers(std::string_view ending) {
    // Lower case, as the caller passes them. ".xls" is listed although reports can have it:
    // AskNameOfFile accepts the offered ending before it looks here, so this one is refused only
    // where text is offered.
    constexpr std::array<std::string_view, 9> endings{".zin",  ".pdf", ".xlsx", ".ods", ".doc",
                                                      ".docx", ".odt", ".rtf",  ".xls"};
    return std::ranges::find(endings, ending) != endings.end();
}

}  // namespace

// A plan saved as Ours.zin that shows "Balance" gives "Ours - Balance". A plan without a file
// takes the last name entered in it, and if that is empty too, the report's name stands alone.
std::string NameForFile(Workplace& work, const std::string& shows) {
    const Path& plan = work.Document.PlanPath();
    const std::string whose = plan.empty()
                                  ? GetSetTypeText(work.Document.Open(), Line::CommonLastName, 0)
                                  : ShownFromUtf8(plan.stem().string());
    return whose.empty() ? shows : whose + " - " + shows;
}

Path OfferedFile(Workplace& work, const std::string& shows, const char* ending) {
    return FileNamed(UsualFolder(work.Station, FilesOf::Reports), NameForFile(work, shows), ending);
}

std::optional<Path> AskNameOfFile(Workplace& work, const char* title, const Path& offered,
                                  const char* filter, const char* kinds) {
    const std::string usual = offered.extension().string();
    // Asks again after a refused ending, until a name is accepted or the planner cancels, which
    // gives an empty result.
    for (;;) {
        std::optional<Path> file = work.Dialogs.AskSaveFile(title, offered, filter);
        if (!file) return file;
        // A name typed without a type gets the offered ending, before the check below looks at it.
        if (FileType(*file).empty()) *file += usual;
        const std::string ending = LowerCase(file->extension().string());
        if (ending == usual || !IsWrittenByOthers(ending)) return file;
        work.Station.Planner().Show(
            kinds + CrLf + "For a PDF file, choose Print Report and print into a file.", title,
            Icon::Information);
    }
}

// True at once for a new file. Otherwise the planner must agree to the replacement and then, if
// another program has the file open, to that as well.
bool MayReplaceFile(Workplace& work, const Path& file, const char* title) {
    return !work.Station.Disk.FileExists(file) ||
           (Confirm(work, file, " already exists.", "Do you want to replace it?", title) &&
            MayWrite(work, file, title));
}

bool SaveReport(Workplace& work, const Workbook& report) {
    const std::optional<Path> file = AskReportFile(work, "Save Report to File...", report);
    if (!file) return false;
    // All questions come before the first write, so declining any of them leaves the file as it
    // was.
    if (!MayReplaceFile(work, *file, "Save Report...") || !MayReplaceSheets(work, *file)) {
        return false;
    }
    return Try(work, *file, [&] {
        Save(work, *file, report);
        return true;
    });
}

bool AppendReport(Workplace& work, const Workbook& report) {
    const std::optional<Path> file = AskReportFile(work, "Appending Report to File...", report);
    if (!file) return false;
    // Looked up once, so that the question asked and the way of writing below rest on the same
    // answer.
    const bool exists = work.Station.Disk.FileExists(*file);
    if (!exists && !Confirm(work, *file, " does not exist.", "Do you want to create it?",
                            "Append Report...", Buttons::OkCancel)) {
        return false;
    }
    if (exists && !MayWrite(work, *file, "Append Report...")) return false;
    return Try(work, *file, [&] {
        // An existing file is continued in the format found in it; a new one is written by Save,
        // according to its ending.
        if (exists) return Append(work, *file, report);
        Save(work, *file, report);
        return true;
    });
}

}  // namespace zintra
