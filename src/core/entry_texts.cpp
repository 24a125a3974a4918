#include "core/entry_texts.h"

#include <algorithm>
#include <charconv>

#include "core/entry_amount.h"

namespace zintra {

namespace {

constexpr int CoveredIndex = -2;
constexpr char CoveredMark = '\x1E';  // before each: index, colon, text

struct Run {
    int First;  // entry indexes First to Last hold the text
    int Last;
    std::string_view Text;
};

// Takes packed texts apart, run by run.
class RunReader {
  public:
    explicit RunReader(std::string_view packed) : rest_(packed) {}

    bool Next(Run& run) {
        if (rest_.empty()) return false;
        const int length = static_cast<unsigned char>(rest_.front());
        const std::size_t end = std::min(rest_.find(RunSeparator, 1), rest_.size());
        run = {next_, next_ + length - 1, rest_.substr(1, end - 1)};
        next_ += length;
        rest_.remove_prefix(std::min(end + 1, rest_.size()));
        return true;
    }

  private:
    std::string_view rest_;
    int next_ = EntryTexts::First;
};

std::string Pack(const EntryTexts& texts) {
    std::string packed;
    int last = EntryTexts::Last;
    while (last >= EntryTexts::First && texts[last].empty()) --last;
    for (int first = EntryTexts::First; first <= last;) {
        int next = first + 1;
        while (next <= EntryTexts::Last && texts[next] == texts[first]) ++next;
        if (!packed.empty()) packed += RunSeparator;
        packed += static_cast<char>(next - first);
        packed += texts[first];
        first = next;
    }
    return packed;
}

}  // namespace

// --- Entries for one year -----------------------------------------------------------------------

void EntryTexts::FillFrom(const EntryTexts& common) {
    // Where an entry for one year was deleted, nothing of these is left.
    std::erase_if(covered_, [&](const auto& covered) {
        return covered.second.empty() && (*this)[covered.first].empty();
    });
    bool lasts = false;  // an entry of these goes on underneath, though an old plan may not tell
    for (int index = First; index <= Last; ++index) {
        std::string& text = (*this)[index];
        const std::string* below = common.Lasting(index);
        if (text.empty()) {
            if (common.HoldsForOneYear(index) && below != nullptr) covered_.emplace(index, *below);
            text = common[index];
        } else if (!HoldsForOneYear(index)) {
            lasts |= index >= 0;
        } else if (below != nullptr && !below->empty()) {
            const auto covered = covered_.find(index);
            const bool nothing = covered == covered_.end() ? !lasts : covered->second.empty();
            if (nothing) covered_[index] = *below;
        }
    }
}

void EntryTexts::Enter(int index, std::string text) {
    covered_.erase(index);
    (*this)[index] = std::move(text);
}

void EntryTexts::EnterForOneYear(int index, std::string text) {
    std::string& entry = (*this)[index];
    if (!HoldsForOneYear(index)) covered_[index] = std::move(entry);
    entry = std::move(text);
}

void EntryTexts::EnterLasting(int index, std::string text) {
    (HoldsForOneYear(index) ? covered_[index] : (*this)[index]) = std::move(text);
}

void EntryTexts::Take(int index, const EntryTexts& texts, int source) {
    const auto covered = texts.covered_.find(source);
    const bool covers = covered != texts.covered_.end();
    Enter(index, covers ? covered->second : texts[source]);
    if (covers) EnterForOneYear(index, texts[source]);
}

bool EntryTexts::HoldsForOneYear(int index) const {
    return covered_.contains(index) || (*this)[index].starts_with('$');
}

const std::string* EntryTexts::Lasting(int index) const {
    if (!HoldsForOneYear(index)) return &(*this)[index];
    const auto covered = covered_.find(index);
    return covered == covered_.end() ? nullptr : &covered->second;
}

// An entry fills the years behind it, so that the same one on both sides goes on underneath. What
// stands alone covers nothing, and before an amount that lasts it covers the same.
EntryTexts::Covered EntryTexts::CoveredByNeighbours() const {
    Covered covered;
    std::string before;
    int gap = 0;  // the first index behind the last entry that lasts
    const auto cover = [&](int end, const std::string& text) {
        for (int index = gap; index < end; ++index) {
            if (!(*this)[index].empty()) covered[index] = text;
        }
    };
    for (int index = 0; index <= Last; ++index) {
        const std::string& text = (*this)[index];
        if (text.empty() || text.starts_with('$')) continue;
        if (text == before || (before.empty() && !StartsFromRowAbove(text))) cover(index, text);
        before = text;
        gap = index + 1;
    }
    cover(Last + 1, before);
    return covered;
}

std::string EntryTexts::PackCovered() const {
    std::string packed;
    if (covered_.empty()) return packed;
    const Covered known = CoveredByNeighbours();
    int lastFilled = Last;
    while (lastFilled >= 0 && (*this)[lastFilled].empty()) --lastFilled;
    for (const auto& [index, text] : covered_) {
        const std::string& entry = (*this)[index];
        const bool forOneYear = entry.empty() ? index < lastFilled : entry.starts_with('$');
        const auto same = known.find(index);
        if (!forOneYear || (same != known.end() && same->second == text)) continue;
        packed += CoveredMark + std::to_string(index) + ":" + text;
    }
    return packed;
}

void EntryTexts::UnpackCovered() {
    covered_ = CoveredByNeighbours();
    std::string& packed = (*this)[CoveredIndex];
    if (!packed.starts_with(CoveredMark)) return;
    std::string_view rest = packed;
    while (!rest.empty()) {
        rest.remove_prefix(1);
        const std::string_view entry = rest.substr(0, rest.find(CoveredMark));
        rest.remove_prefix(entry.size());
        int index = 0;
        const auto read = std::from_chars(entry.data(), entry.data() + entry.size(), index);
        const auto colon = static_cast<std::size_t>(read.ptr - entry.data());
        if (index < 0 || index > Last || !entry.substr(colon).starts_with(':')) continue;
        covered_[index] = entry.substr(colon + 1);
    }
    packed.clear();
}

FilledEntries::FilledEntries(std::string_view packed) {
    RunReader runs(packed);
    for (Run run; runs.Next(run);) {
        if (run.Text.empty()) continue;
        const int last = std::min(run.Last, EntryTexts::Last);
        for (int i = run.First; i <= last; ++i) {
            filled_.set(static_cast<std::size_t>(i - EntryTexts::First));
        }
    }
}

std::string PackEntryTexts(const EntryTexts& texts) {
    const auto unreadable = [&](int index) {
        return texts[index].find(RunSeparator) != std::string::npos;
    };
    int index = EntryTexts::First;
    while (index <= EntryTexts::Last && !unreadable(index)) ++index;
    const std::string covered = texts.PackCovered();
    if (index > EntryTexts::Last && covered.empty()) return Pack(texts);

    EntryTexts clean = texts;
    if (!covered.empty()) clean[CoveredIndex] = covered;
    for (std::string& text : clean.texts_) std::erase(text, RunSeparator);
    return Pack(clean);
}

void UnpackEntryTexts(std::string_view packed, EntryTexts& texts) {
    texts.Clear();
    RunReader reader(packed);
    for (Run run; reader.Next(run);) {
        for (int index = run.First; index <= std::min(run.Last, EntryTexts::Last); ++index) {
            texts[index] = run.Text;
        }
    }
    texts.UnpackCovered();
}

std::string GetEntryText(std::string_view packed, int index) {
    RunReader reader(packed);
    for (Run run; reader.Next(run);) {
        if (index >= run.First && index <= run.Last) return std::string(run.Text);
    }
    return {};
}

std::string GetShortText(std::string_view packed) {
    return GetEntryText(packed, EntryTexts::First).substr(0, ShortTextLength);
}

void SetFirstEntryText(std::string_view text, std::string& packed) {
    Run first{EntryTexts::First, EntryTexts::First, {}};
    RunReader(packed).Next(first);
    if (first.Text == text) return;
    EntryTexts texts;
    UnpackEntryTexts(packed, texts);
    texts[EntryTexts::First] = text;
    packed = PackEntryTexts(texts);
}

bool EntryTextsContain(std::string_view packed, std::string_view find) {
    RunReader reader(packed);
    for (Run run; reader.Next(run);) {
        const bool entry = run.Last >= 0 || run.Text.starts_with(CoveredMark);
        if (entry && run.Text.find(find) != std::string_view::npos) return true;
    }
    return false;
}

bool HoldReferences(std::string_view packed) {
    return EntryTextsContain(packed, "?") || EntryTextsContain(packed, "#") ||
           EntryTextsContain(packed, "\\");
}

}  // namespace zintra
