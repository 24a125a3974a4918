#include "reports/report_years.h"

#include <algorithm>

#include "core/household.h"
#include "core/report_options.h"
#include "engine/plan_parameters.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

int YearOfEntry(const Plan& plan, std::string_view text) {
    constexpr int kCentury = 100;
    const std::string_view entered = Trim(text);
    if (entered.find_first_not_of("0123456789") != std::string_view::npos) return 0;
    const int first = plan.FirstPlanYear();
    int year = LeadingWhole(entered);
    if (entered.size() == 2) year += first - first % kCentury;
    if (entered.size() == 2 && year < first) year += kCentury;
    return year >= first && year <= plan.CalendarYear(plan.PlanYears()) ? year : 0;
}

ReportYears::ReportYears(Plan& plan)
    : plan_(plan),
      first_(plan.FirstPlanYear()),
      last_(first_ + plan.PlanYears() - 1),
      years_(static_cast<std::size_t>(plan.PlanYears())) {
    for (std::size_t i = 0; i < years_.size(); ++i) {
        const std::string year(Trim(plan.ReportOptions.at(ReportOption::FirstYear + i)));
        if (year != "0") years_[i] = year;
    }
}

std::string ReportYears::Enter(int place, const std::string& text) {
    const std::string entered(Trim(text));
    const int year = YearOfEntry(plan_, entered);
    if (entered.empty() || year != 0) {
        years_.at(static_cast<std::size_t>(place)) = entered.empty() ? "" : std::to_string(year);
        return "";
    }
    return "Year " + entered + " as entered was deleted.  You must enter a year between  " +
           std::to_string(first_) + " and  " + std::to_string(last_) + ".";
}

bool ReportYears::Insert(int place) {
    if (!years_.back().empty() || place >= Count() - 1) return false;
    years_.pop_back();
    years_.insert(years_.begin() + place, "");
    return true;
}

void ReportYears::Remove(int place) {
    years_.erase(years_.begin() + place);
    years_.emplace_back();
}

void ReportYears::PickAll() {
    std::vector<int> years;
    for (int year = first_; year <= last_; ++year) years.push_back(year);
    Place(years);
}

void ReportYears::PickMilestones() {
    const auto yearOfAge = [&](int field, Person person) {
        const double born = DateOf(plan_, PersonalDate::BirthYear, person);
        return born <= 0 ? 0 : RoundToInt(born + DateOf(plan_, field, person));
    };
    const auto lastYear = [&](Person person) {
        if (plan_.ActiveProfile == DeathProfile(person)) {
            return RoundToInt(DateOf(plan_, PersonalDate::DeathYear, person));
        }
        return yearOfAge(PersonalDate::LifeExpectancy, person) - 1;
    };
    // Whoever still can in this profile.
    const bool withoutClient = plan_.ActiveProfile == Profile::ClientDeath ||
                               plan_.ActiveProfile == Profile::ClientDisability;
    const Person retiring = withoutClient ? Person::Spouse : Person::Client;
    const int retirement =
        std::min(std::max(yearOfAge(PersonalDate::RetirementAge, retiring), first_ + 2), last_ - 2);
    int end = lastYear(Person::Client);
    if (HasKnownSpouse(plan_)) end = std::max(end, lastYear(Person::Spouse));
    Place({first_, first_ + 1, retirement, retirement + 1, std::min(end, last_)});
}

// Each year once, and none that the plan doesn't have.
void ReportYears::Place(const std::vector<int>& years) {
    std::ranges::fill(years_, "");
    std::vector<int> placed;
    for (const int year : years) {
        if (!Has(year) || std::ranges::find(placed, year) != placed.end()) continue;
        years_[placed.size()] = std::to_string(year);
        placed.push_back(year);
    }
}

bool ReportYears::Changed() const {
    return years_ != ReportYears(plan_).years_;
}

void ReportYears::Store() const {
    if (!Changed()) return;
    std::ranges::copy(years_, plan_.ReportOptions.begin() + ReportOption::FirstYear);
    plan_.CountEdit();
}

}  // namespace zintra
