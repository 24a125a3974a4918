#include "core/entry_texts.h"

#include <algorithm>

namespace zintra {

namespace {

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

std::string WithoutSeparators(std::string_view text) {
    std::string clean(text);
    std::erase(clean, RunSeparator);
    return clean;
}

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
    if (index > EntryTexts::Last) return Pack(texts);

    EntryTexts clean = texts;
    for (; index <= EntryTexts::Last; ++index) clean[index] = WithoutSeparators(clean[index]);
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
        if (run.Last >= 0 && run.Text.find(find) != std::string_view::npos) return true;
    }
    return false;
}

bool HoldReferences(std::string_view packed) {
    return EntryTextsContain(packed, "?") || EntryTextsContain(packed, "#") ||
           EntryTextsContain(packed, "\\");
}

}  // namespace zintra
