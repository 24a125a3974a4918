/*
 * Gathers what was entered for a set into names, captions, texts and explained values, ready for
 * printing. EntryListing opens the set and hands each item of its layout to an ItemLister. That
 * one joins rows that repeat the same text over consecutive years and adds what a code or number
 * means, if the text doesn't tell it. Items without entries are dropped.
 */
#include "reports/entry_listing.h"

#include <algorithm>
#include <cctype>

#include "core/loaded_set.h"
#include "core/names.h"
#include "core/station/station.h"
#include "entry/choice_lists.h"
#include "entry/evaluation.h"
#include "entry/field_kinds.h"
#include "entry/form_layout.h"
#include "platform/text.h"

namespace zintra {

namespace {

constexpr std::size_t kYearLength = 4;

// Position of a year within a caption, npos when there is none.
std::size_t FindYear(std::string_view caption) {
    // Counts digits in a row and stops at the fourth, so the first four digits of a longer number
    // would be taken as well.
    std::size_t digits = 0;
    for (std::size_t i = 0; i < caption.size(); ++i) {
        digits = std::isdigit(static_cast<unsigned char>(caption[i])) != 0 ? digits + 1 : 0;
        if (digits == kYearLength) return i + 1 - kYearLength;
    }
    return std::string_view::npos;
}

// Whether two rows are the same but for their year.
bool DifferInYear(std::string_view first, std::string_view second) {
    const std::size_t year = FindYear(first);
    return year != std::string_view::npos && year == FindYear(second) &&
           first.substr(0, year) == second.substr(0, year) &&
           first.substr(year + kYearLength) == second.substr(year + kYearLength);
}

// "Wages 2025" and "Wages 2028" become "Wages 2025-2028". Captions that differ must both contain a
// year at the same position, which Continues ensures.
std::string CaptionOfYears(const std::string& first, const std::string& last) {
    if (first == last) return first;
    const std::size_t year = FindYear(first);
    return std::string(first).insert(year + kYearLength, "-" + last.substr(year, kYearLength));
}

bool IsPlainNumber(std::string_view text) {
    return text.find_first_not_of("0123456789.-") == std::string_view::npos;
}

bool HasLetters(std::string_view text) {
    // A character counts as a letter if its upper and lower case differ.
    return std::ranges::any_of(text, [](char c) { return UpperCase(c) != LowerCase(c); });
}

class ItemLister {
  public:
    // `option` counts the set's items as the input form lists them.
    ItemLister(LoadedSet& set, int item, int option, const ChoiceLists& choices)
        : set_(set),
          item_(item),
          option_(option),
          line_(set.ItemLayout[item].Line),
          labels_(LabelsOfItem(set.Owner(), set.SetType(), line_)),
          choices_(choices) {
        set.ReadItemTexts(item, texts_);
        RestoreEnteredValues(set, item);
    }

    ListedItem List() const {
        ListedItem listed;
        if (item_ > 0 && line_ > Line::FootNotes) {
            listed.Name = NameOfItem(set_.Owner(), set_.SetType(), item_, line_, {});
        }
        const int last = set_.Owner().LastYearIndex();
        for (int row = 0; row <= last; ++row) {
            // A plan that was shortened keeps entries for years that it no longer has.
            if (texts_[row].empty() || IsPlaceholder(labels_.Rows[row])) continue;
            // The loop below moves row to the last one that repeats this text, so that the run
            // becomes one entry and the outer loop goes on behind it.
            const int first = row;
            while (row < last && Continues(first, row + 1)) ++row;
            listed.Entries.push_back(
                {CaptionOfYears(Caption(first), Caption(row)), texts_[first], Value(first, row)});
        }
        // A single entry with the same caption as its item would otherwise print that name twice.
        if (listed.Entries.size() == 1 && listed.Entries[0].Caption == listed.Name) {
            listed.Name.clear();
        }
        return listed;
    }

  private:
    const std::string& Caption(int row) const { return labels_.Rows[row].Label; }

    bool Continues(int first, int row) const {
        return texts_[row] == texts_[first] && DifferInYear(Caption(first), Caption(row));
    }

    // Looks for the text among the choices of the form first, and only then formats the value as
    // the form would.
    std::string Value(int first, int last) const {
        for (const std::string& choice : choices_.At(option_, first)) {
            if (CodeOfChoice(choice) != texts_[first]) continue;
            // Skips the code and the two characters behind it. The limit keeps the start within
            // the string, as substr throws beyond its end.
            return choice.substr(std::min(texts_[first].size() + 2, choice.size()));
        }
        const std::string shown = Shown(first);
        // A plain number that is shown without any letters would only repeat the entry.
        if (IsPlainNumber(texts_[first]) && !HasLetters(shown)) return {};
        const std::string end = Shown(last);
        // The same text can give different values over the years, and then the first and last are
        // shown.
        return shown == end ? shown : shown + " to " + end;
    }

    // As the input form shows the row; nothing for a text, which speaks for itself.
    std::string Shown(int row) const {
        const int kind = labels_.Rows[row].FieldKind;
        if (FormOfEntry(kind, texts_[row]) == EntryForm::Text) return {};
        const int type = line_ == Line::StateTaxCode ? line_ : set_.SetType();
        return std::string(Trim(FormatFieldValue(kind, set_.ItemValues(item_, row),
                                                 set_.ItemValues(item_, 0), texts_[row], type)));
    }

    const LoadedSet& set_;
    const int item_;
    const int option_;
    // Has to be declared before labels_, whose initialiser uses it.
    const int line_;
    const WindowLabels labels_;
    const ChoiceLists& choices_;
    EntryTexts texts_;
};

}  // namespace

EntryListing::EntryListing(Plan& plan)
    : plan_(plan), choices_(plan.Station().Disk.ReadProgramFile(ChoiceFile)) {}

// The name typed as the set's first entry is preferred; the caption serves when it is empty.
std::string EntryListing::NameOf(int mainSetLine) const {
    const std::string name = GetEntryText(plan_.SetLineTexts(mainSetLine), EntryTexts::First);
    return name.empty() ? GetSetCaption(plan_, mainSetLine) : name;
}

ListedSet EntryListing::List(int mainSetLine) const {
    const SetLineRecord& record = plan_.SetLine(mainSetLine);
    LoadedSet set(plan_);
    set.Open(record.SetType, record.Dsi);

    ListedSet listed{NameOf(mainSetLine), set.Notes, {}};
    const ChoiceLists choices(choices_, record.SetType);
    int option = 0;
    for (int item = 0; item < ItemCount; ++item) {
        if (set.ItemLayout[item].Line == 0) continue;
        // The option goes up for every item with a line, even one without entries, to stay in step
        // with the form's choice lists.
        ListedItem entries = ItemLister(set, item, option++, choices).List();
        if (!entries.Entries.empty()) listed.Items.push_back(std::move(entries));
    }
    return listed;
}

}  // namespace zintra
