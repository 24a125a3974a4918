/*
 * Works out the deaths and the names once for an estate report and hands them to its pages as
 * headings, dates and texts. The constructor runs the analysis and puts its notes into the
 * footnotes of the run, so it has to come before a page is ended with them. The dates and the name
 * of the will are read from the analysed death, which may differ from the one chosen in the
 * options.
 */
#include "reports/estate_page.h"

#include "analysis/estate/left_out.h"
#include "core/names.h"
#include "core/station/station.h"
#include "platform/text.h"
#include "reports/default_owner.h"
#include "reports/page_heading.h"

namespace zintra {

EstatePage::EstatePage(ReportRun& run)
    : Run(run),
      Output(run.Output),
      Estates(AnalyzeEstates(run.Household, run.Results, AssumedDeath(run.Household))),
      texts_(run.Household.Station().Disk) {
    const ClientNames names = GetNamesOrRoles(run.Household, run.Page.TitleCase);
    names_ = {names.Client, names.Spouse};
    std::vector<std::string> notes = EstateNotes(run.Household, Estates);
    const int chosen = AssumedDeath(run.Household).Year;
    if (chosen != Estates.Death.Year) {
        notes.push_back("The report options name " + std::to_string(chosen) +
                        ", but by then somebody has died.");
    }
    // They go in front of the notes already there. A second page object for the same run would add
    // them again.
    run.Page.Footnotes.insert(run.Page.Footnotes.begin(), notes.begin(), notes.end());
    TellDefaultOwner(run, IndexOfBalances(run.Household, Estates.Death));
}

void EstatePage::PrintHeading(const std::string& title, const std::string& subtitle) {
    const auto entered = [&](int line) {
        return TitleCased(Run, GetSetTypeText(Run.Household, line, 0));
    };
    std::vector<std::string> clients{RptClientNames(Run)};
    if (Estates.HasSpouse) {
        const std::string couple = NameOf(Person::Client) + " & " + NameOf(Person::Spouse) + " ";
        // The couple ends in a space for the last name; Trim drops it when none was entered.
        clients.front() = Trim(couple + entered(Line::CommonLastName));
    }
    const std::string caseTitle = entered(Line::CaseTitleHeading);
    if (!caseTitle.empty()) clients.push_back(caseTitle);
    Run.Title = title;
    RptPageHeading(Run, subtitle, clients);
}

std::string EstatePage::WillText() const {
    // The value of the will type is the index, so the records must follow the order of its values.
    constexpr int kRecords[] = {275, 270, 272, 274};  // by WillType
    const std::string text = Text(kRecords[static_cast<int>(Estates.Death.Will)]);
    // Without " -" the search gives npos, and the text stays whole.
    return text.substr(0, text.find(" -"));  // an explanation follows
}

std::string EstatePage::DateText() const {
    return (Estates.Death.AtYearEnd ? "Dec 31, " : "Jan 1, ") + std::to_string(Estates.Death.Year);
}

std::string EstatePage::DateOfColumns() const {
    Plan& plan = Run.Household;
    if (Estates.Death.AtYearEnd || Estates.Death.Year != plan.FirstPlanYear()) return DateText();
    // An entered date may be an empty text; it still counts as entered and is returned as it is.
    if (const auto entered = PlanningDateOf(plan)) return TitleCased(Run, *entered);
    constexpr std::string_view kMonths = "JanFebMarAprMayJunJulAugSepOctNovDec";
    const std::tm today = plan.Station().Now();
    // March has tm_mon 2 and begins at 6. Month and day are today's, the year is that of the
    // death.
    return std::string(kMonths.substr(3 * static_cast<std::size_t>(today.tm_mon), 3)) + " " +
           std::to_string(today.tm_mday) + ", " + std::to_string(Estates.Death.Year);
}

}  // namespace zintra
