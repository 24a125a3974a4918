/*
 * Writes the heading of a report page, splits the years into pages of columns and decides where a
 * page ends. A report stores its heading with BeginPages; from then on MakeRoom closes a full page
 * and calls that heading again. For year columns, TakeNextColumns fills run.PageYears, from which
 * PrintYearHeading writes its rows, so the columns must be taken first. PrintPages wraps a whole
 * print and may run it several times with different page depths.
 */
#include "reports/page_heading.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>

#include "core/names.h"
#include "core/personal_dates.h"
#include "core/station/station.h"
#include "entry/derivation.h"
#include "platform/text.h"
#include "reports/column_values.h"
#include "reports/sheet/report_paper.h"

namespace zintra {

namespace {

constexpr int kCaptionWidth = 18;  // characters left of the value columns

std::string PlanText(const ReportRun& run, int line) {
    return TitleCased(run, GetSetTypeText(run.Household, line, 0));
}

// Of the sheet layouts, these have the titles one column further left.
int TitleColumn(const ReportRun& run) {
    constexpr std::string_view kStyles = "01235";
    const std::string& style = run.Output.StyleCode();
    // The length is tested as well, since find would also accept an empty code or a piece such as
    // "12".
    return style.size() == 1 && kStyles.find(style) != std::string_view::npos ? 2 : 3;
}

int YearsOnPage(const ReportRun& run) {
    // With a LineWidth of 98 and a ColumnWidth of 10, (98 - 18) / 10 gives 8 columns. At least 1
    // is returned, so that TakeNextColumns moves on even on a narrow page.
    const int fitting = (run.Page.LineWidth - kCaptionWidth) / ColumnWidth;
    return std::clamp(fitting, 1, std::max(static_cast<int>(run.Page.YearIndexes.size()), 1));
}

void WriteWhatIfCase(ReportRun& run) {
    const AlternativeCaption what = RptAlternativeCaption(run, run.Alternative);
    if (what.PersonText.empty()) return;
    const std::string whole = what.PersonText + " " + what.Caption;
    if (static_cast<int>(whole.size()) <= run.Page.LineWidth) {
        run.Output.WriteRow(whole);
    } else {
        run.Output.WriteRow(what.PersonText);
        run.Output.WriteRow(what.Caption);
    }
}

const char* FilingStatusCaption(double code) {
    constexpr std::array kCaptions{"SINGLE", "JOINT", "HD HS", "SEPRTE", "QL WID", "NO TAX"};
    // Clamped as a double, because converting a negative one to an unsigned type is undefined.
    // Codes without a caption fall back to the first: 1 gives JOINT, 7 gives SINGLE.
    const auto place = static_cast<std::size_t>(std::clamp(code, 0.0, 99.0));
    return kCaptions[place < kCaptions.size() ? place : 0];
}

// "41/39"; a person who has died has no age any more.
std::string AgesText(ReportRun& run, int yearIndex) {
    Plan& plan = run.Household;
    std::string ages;
    // Whoever files apart may name a spouse without any dates: the program then only assumes some.
    const bool knowsSpouse =
        !GetClientNames(plan, 0).Spouse.empty() &&
        (HasSpouse(plan) || EnteredDate(plan, PersonalDate::BirthYear, Person::Spouse) != 0);
    for (const Person person : EachPerson) {
        const double birth = DateOf(plan, PersonalDate::BirthYear, person);
        const bool known = birth > 0 && (person == Person::Client || knowsSpouse);
        if (!known || IsDead(plan, person, yearIndex)) continue;
        if (!ages.empty()) ages += '/';
        ages += std::to_string(plan.CalendarYear(yearIndex) - static_cast<int>(birth));
    }
    return ages;
}

}  // namespace

std::string TitleCased(const ReportRun& run, std::string_view text) {
    std::string cased(text);
    for (char& c : cased) {
        // The cast matters where char is signed: bytes above 127 would be negative there and turn
        // into blanks.
        if (static_cast<unsigned char>(c) < ' ') c = ' ';  // a tab would begin a cell
    }
    cased = Trim(cased);
    ApplyNameCase(cased, run.Page.TitleCase);
    return cased;
}

std::string FitCaption(const std::string& text, std::size_t longest) {
    if (text.size() <= longest) return text;
    // The search includes the position longest itself, so a word that ends right before it is
    // kept. With longest 8, "Smith & Jones" is cut at the blank in place 7 and then loses the "&"
    // too, which leaves "Smith".
    const std::size_t end = text.find_last_of(' ', longest);
    if (end == std::string::npos) return text.substr(0, longest);
    return text.substr(0, text.find_last_not_of(" -,:;&/(", end) + 1);  // nothing left dangling
}

CaseTitle PlaceCaseTitle(const ReportRun& run) {
    const std::string whole = PlanText(run, Line::CaseTitleHeading);
    // Both early returns leave Clients empty, which makes RptPageHeading write the names from
    // RptClientNames.
    if (FitCaption(whole) == whole) return {whole, {}};
    std::string shorter = whole;
    // Each replacement saves two characters: a title of 27 with one " and " comes to 25 and fits
    // into the 26 of FitCaption.
    for (const char* word : {" and ", " And ", " AND "}) shorter = Replace(shorter, word, " & ");
    if (FitCaption(shorter) == shorter) return {shorter, {}};
    return {"", {RptClientNames(run), whole}};
}

std::string DataSetCaption(const ReportRun& run, int setLine) {
    const Plan& plan = run.Household;
    const auto caption = [&](int ofSetLine) {
        return GetSetCaption(plan, ofSetLine, std::string::npos);
    };
    // The owner's caption is taken when it begins with this one and so only continues it. An empty
    // caption counts as such a beginning.
    const std::string own = caption(setLine);
    const std::string ofSet = caption(std::abs(plan.SetLine(setLine).Owner));
    // Two accounts may differ in the last word only. A sheet gives them a second line.
    constexpr std::size_t kLongest = 60;
    return FitCaption(TitleCased(run, ofSet.starts_with(own) ? ofSet : own), kLongest);
}

void RptPageHeading(ReportRun& run, std::string_view subtitle,
                    const std::vector<std::string>& clients) {
    ReportOutput& output = run.Output;
    output.StartPage();

    output.RptAddFormatTag(1, RowTag::Client);
    output.WriteRow(TitleCased(run, FirmText(run.Household, Line::PlanningFirm)));
    output.WriteRow(TitleCased(run, FirmText(run.Household, Line::FirmAddress)));

    // The number of tabs must agree with the tagged column: for column 3 two tabs lead to the
    // title, and three to the subtitle, which stands one column further right.
    const int column = TitleColumn(run);
    const auto tabs = [](int count) {
        return std::string(static_cast<std::size_t>(count), TabChar);
    };
    output.RptAddFormatTag(column, RowTag::Title);
    output.WriteRow(RptPlanningDate(run) + tabs(column - 1) + run.Title + run.TitleSuffix);
    WriteWhatIfCase(run);
    output.RptNewLine();
    if (!subtitle.empty()) {
        output.RptAddFormatTag(column + 1, RowTag::Title);
        output.WriteRow(tabs(column) + std::string(subtitle));
    }

    output.RptAddFormatTag(1, RowTag::Client);
    if (clients.empty()) output.WriteRow(RptClientNames(run));
    for (const std::string& row : clients) output.WriteRow(row);
    for (const int line : {Line::StreetAddress, Line::CityStateZip}) {
        const std::string text = PlanText(run, line);
        if (!text.empty()) output.WriteRow(text);
    }
    output.EndPageHeading();
}

std::string RptPlanningDate(const ReportRun& run) {
    if (const auto entered = PlanningDateOf(run.Household)) return TitleCased(run, *entered);
    const std::tm today = run.Household.Station().Now();
    // std::tm counts months from 0 and years from 1900: tm_mon 2, tm_mday 5 and tm_year 99 give
    // 3/5/1999.
    return std::to_string(today.tm_mon + 1) + "/" + std::to_string(today.tm_mday) + "/" +
           std::to_string(today.tm_year + 1900);
}

std::string RptClientNames(const ReportRun& run, bool withSpouse) {
    const ClientNames names = GetClientNames(run.Household, run.Page.TitleCase);
    const std::string& client = names.Client;
    const std::string spouse = withSpouse ? names.Spouse : "";
    const std::string first = client + (client.empty() || spouse.empty() ? "" : " & ") + spouse;
    return std::string(Trim(first + " " + PlanText(run, Line::CommonLastName)));
}

AlternativeCaption RptAlternativeCaption(ReportRun& run, int alternative) {
    if (alternative <= Profile::CommonData || alternative >= Profile::Count) return {};
    const Person person = IsAboutSpouse(alternative) ? Person::Spouse : Person::Client;
    const auto dateOf = [&](int field) {
        return static_cast<int>(DateOf(run.Household, field, person));
    };
    const auto date = [&](int field) { return std::to_string(dateOf(field)); };
    const ClientNames names = GetNamesOrRoles(run.Household, run.Page.TitleCase);
    const std::string& name = person == Person::Spouse ? names.Spouse : names.Client;
    if (alternative == Profile::Retirement) {
        // Born in 1940 with a retirement age of 62, a person retires in 2002. A plan that begins
        // in 2002 or later says "Is Retired", an earlier one names the age.
        const bool isRetired =
            dateOf(PersonalDate::BirthYear) + dateOf(PersonalDate::RetirementAge) <=
            run.Household.FirstPlanYear();
        if (isRetired) return {name + " Is", "Retired"};
        const int age = static_cast<int>(AgeAtRetirement(run.Household, person));
        return {name + " Retires", "at age " + std::to_string(age)};
    }
    if (IsAboutDeath(alternative)) {
        return {"Assuming " + name + "'s Death", "in " + date(PersonalDate::DeathYear)};
    }
    return {"Assuming " + name + "'s Disability", "in " + date(PersonalDate::DisabilityYear)};
}

// NextColumn is the bookmark between calls, and nothing here sets it back. With 20 years and 8 to
// a page the calls take 8, 8 and 4 years; the next one returns false and leaves PageYears as they
// were.
bool TakeNextColumns(ReportRun& run) {
    const std::vector<int>& years = run.Page.YearIndexes;
    if (run.NextColumn >= years.size()) return false;
    const std::size_t end =
        std::min(run.NextColumn + static_cast<std::size_t>(YearsOnPage(run)), years.size());
    run.PageYears.assign(years.begin() + static_cast<std::ptrdiff_t>(run.NextColumn),
                         years.begin() + static_cast<std::ptrdiff_t>(end));
    run.NextColumn = end;
    return true;
}

void PrintYearHeading(ReportRun& run) {
    ReportOutput& output = run.Output;
    Plan& plan = run.Household;
    const std::string blank(static_cast<std::size_t>(run.BlankColumns), TabChar);
    const auto writeColumns = [&](std::string_view tag, const std::string& caption,
                                  auto textOfYear) {
        output.RptAddFormatTag(2, tag);
        output.RptWriteText(caption + blank);
        for (const int year : run.PageYears) output.RptWriteText(TabChar + textOfYear(year));
        output.RptNewLine();
    };

    const CaseTitle title = PlaceCaseTitle(run);
    RptPageHeading(run, "", title.Clients);
    if (run.FilingStatusRow) {
        // The return type matters: with a plain const char*, adding it to TabChar in writeColumns
        // would shift the pointer instead of joining texts.
        writeColumns(RowTag::FilingStatus, "", [&](int year) -> std::string {
            return FilingStatusCaption(plan.GetLineValue(Line::TaxFilingStatus, year));
        });
    }
    writeColumns(RowTag::Years, title.BesideColumns,
                 [&](int year) { return std::to_string(plan.CalendarYear(year)); });
    if (run.Page.AgesInHeadings) {
        writeColumns(RowTag::Ages, "Age:", [&](int year) { return AgesText(run, year); });
    } else {
        output.RptNewLine();
    }
    // MakeRoom compares with this row to tell that nothing stands below the heading yet, so it is
    // taken last.
    run.FirstRowOfPage = output.OutputRow();
}

void BeginPages(ReportRun& run, std::function<void()> heading) {
    run.Heading = std::move(heading);
    run.Heading();
}

void PrintPages(ReportRun& run, const std::function<void()>& print) {
    constexpr int kShortPage = 20;  // its heading included; hardly worth a sheet of paper
    constexpr int kStep = 3;
    constexpr int kLinesBelowSum = 4;  // that stay free on a page before the last one
    const int usual = run.Page.PageDepth;
    const int most =
        std::clamp(LinesOnPaper(run.Household.Station().CurrentPrinter, YearsOnPage(run)),
                   usual - kLinesBelowSum, usual * 9 / 8);
    // Each attempt starts from this copy, or the attempts would pile up in the output. Whatever
    // else print changes in the run, such as NextColumn, it must set back itself.
    const ReportOutput before = run.Output;
    const auto printWith = [&](int depth, bool breaks = true) {
        run.Output = before;
        run.Page.PageDepth = depth;
        run.Page.PageBreaks = breaks;
        print();
        return run.Output.PageCount();
    };
    if (!run.Page.PageBreaks) return print();
    // Without breaks this attempt measures the whole length. If that is within most lines, it
    // stays as the result.
    printWith(usual, false);
    if (run.Output.LastPageLength() > most) {
        const std::size_t pages = printWith(usual);
        int depth = usual;
        if (run.Output.LastPageLength() < kShortPage) {
            // Deeper pages, from 64 to 67, 70 and so on, until the last page is saved or the limit
            // is reached.
            while (depth < most && printWith(depth += kStep) == pages) {
            }
        }
        // Where that didn't save the short page it gets more to hold.
        while (run.Output.PageCount() == pages && depth > most / 2 &&
               run.Output.LastPageLength() < kShortPage) {
            // Fewer lines on the full pages push more onto the last one. This ends once that holds
            // 20 lines, the page count changes or the depth is down to half of most. The last
            // attempt stays in run.Output.
            printWith(depth -= kStep);
        }
    }
    run.Page.PageDepth = usual;
    run.Page.PageBreaks = true;
}

bool HasRoom(const ReportRun& run, int lines) {
    const int reserved = lines + static_cast<int>(run.Page.Footnotes.size());
    // With a PageDepth of 60, two footnotes and 8 lines wanted, there is room while fewer than 50
    // lines are used.
    return !run.Page.PageBreaks || run.Output.PageLineCount() < run.Page.PageDepth - reserved;
}

void MakeRoom(ReportRun& run, int lines) {
    const bool isEmpty = run.Output.OutputRow() == run.FirstRowOfPage;  // the next has no more room
    if (isEmpty || HasRoom(run, lines)) return;
    run.Output.RptEndPage();
    // Set before the heading is called, which writes the suffix behind the title. It stays set
    // until someone clears it.
    run.TitleSuffix = " (cont.)";
    run.Heading();
}

}  // namespace zintra
