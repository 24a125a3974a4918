#include "entry/choice_lists.h"

#include <algorithm>

#include "core/household.h"
#include "core/names.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

// The fields of the file: each ends at a comma or at the end of its line, and one in quotation
// marks may hold commas.
class FieldReader {
  public:
    explicit FieldReader(std::string_view content) : rest_(content) {}

    bool AtEnd() const { return rest_.empty(); }

    std::string_view Next() {
        if (rest_.starts_with(QuoteChar)) {
            rest_.remove_prefix(1);
            const std::string_view field = Take(rest_.find(QuoteChar));
            Take(rest_.find_first_of(",\n"));
            return field;
        }
        std::string_view field = Take(rest_.find_first_of(",\n"));
        if (field.ends_with('\r')) field.remove_suffix(1);
        return Trim(field);
    }

  private:
    std::string_view Take(std::size_t end) {
        const std::string_view field = rest_.substr(0, end);
        rest_.remove_prefix(std::min(rest_.size(), field.size() + 1));
        return field;
    }

    std::string_view rest_;
};

int NumberAfterLetter(std::string_view field) {
    return LeadingWhole(field.substr(std::min<std::size_t>(1, field.size())));
}

constexpr std::string_view kEndOfList = "999";
constexpr std::string_view kCodeEnd = "--";

}  // namespace

ChoiceLists::ChoiceLists(std::string_view content, int setType) : setType_(setType) {
    FieldReader file(content);
    while (!file.AtEnd()) {
        const int type = NumberAfterLetter(file.Next());
        const int itemRow = NumberAfterLetter(file.Next());
        const int entryIndex = NumberAfterLetter(file.Next());
        List list{itemRow, entryIndex, {}};
        std::string_view choice;
        while (!file.AtEnd() && (choice = file.Next()) != kEndOfList) {
            if (type == setType) list.Choices.emplace_back(choice);
        }
        if (choice != kEndOfList) return;  // cut off in the middle
        if (type == setType) lists_.push_back(std::move(list));
    }
}

const std::vector<std::string>& ChoiceLists::At(int itemRow, int entryIndex) const {
    static const std::vector<std::string> kNone;
    const auto list = std::ranges::find_if(lists_, [&](const List& candidate) {
        const bool everyYear = setType_ == Line::TaxFilingStatus;
        return candidate.ItemRow == itemRow && (everyYear || candidate.EntryIndex == entryIndex);
    });
    return list == lists_.end() ? kNone : list->Choices;
}

void ChoiceLists::Offer(int itemRow, int entryIndex, std::vector<std::string> choices) {
    std::erase_if(lists_, [&](const List& list) {
        return list.ItemRow == itemRow && list.EntryIndex == entryIndex;
    });
    lists_.push_back({itemRow, entryIndex, std::move(choices)});
}

std::vector<std::string> ReceivingPlans(const Plan& plan, int payingDsi) {
    std::vector<std::string> choices{"0--A new IRA"};
    const bool couple = HasSpouse(plan);
    for (const int setType : {Line::Ira, Line::KeoghPlans, Line::CompanyRetirementPlan,
                              Line::OtherRetirementPlan, Line::Annuities}) {
        for (const int setLine : plan.SetLinesOf(setType)) {
            const int dsi = plan.SetLine(setLine).Dsi;
            if (plan.SetLine(setLine).SetType != setType || dsi == payingDsi) continue;
            std::string choice =
                std::to_string(dsi).append(kCodeEnd).append(GetSetCaption(plan, setLine));
            const bool spouse = OwnerOf(plan, dsi) == Person::Spouse;
            if (couple) choice += spouse ? ", Spouse" : ", Client";
            choices.push_back(std::move(choice));
        }
    }
    return choices;
}

std::string NameOfChoice(const std::vector<std::string>& choices, const std::string& value) {
    const std::string code = std::string(Trim(value)) + "--";
    for (const std::string& choice : choices) {
        if (choice.starts_with(code)) return std::string(Trim(choice.substr(code.size())));
    }
    return value;
}

void ChoiceLists::Describe(int entryIndex, std::string_view code, std::string_view description) {
    for (List& list : lists_) {
        if (list.EntryIndex != entryIndex) continue;
        for (std::string& choice : list.Choices) {
            if (CodeOfChoice(choice) != code) continue;
            choice = std::string(code).append(kCodeEnd).append(description);
        }
    }
}

void ChoiceLists::Drop(int entryIndex, std::string_view code) {
    for (List& list : lists_) {
        if (list.EntryIndex != entryIndex) continue;
        std::erase_if(list.Choices,
                      [&](const std::string& choice) { return CodeOfChoice(choice) == code; });
    }
}

std::string CodeOfChoice(std::string_view choice) {
    return std::string(choice.substr(0, choice.find(kCodeEnd)));
}

}  // namespace zintra
