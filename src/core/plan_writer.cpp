#include <algorithm>
#include <cstdint>
#include <vector>

#include "core/names.h"
#include "core/plan_file.h"
#include "core/plan_format.h"
#include "core/plan_seal.h"
#include "core/report_options.h"
#include "core/station/station.h"
#include "platform/bytes.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr float kValueVersion = 5.0F;
constexpr int kWordAt36 = 99;
constexpr int kScenarioWord = 257;

// A copy that a what-if profile shares with the base plan is made anew whenever the profile is
// chosen: the file holds what the profile owns.
bool IsSharedCopy(const SetLineRecord& record) {
    return record.Profile != Profile::CommonData && IsCommonData(record.ProfileMark);
}

struct PlacedSetLine {
    std::uint64_t Place;
    int SetLine;
};
constexpr int kBitsWithinSet = 11;

// The order of the file: by set type, profile and DSI, the main set line of each set first, since
// the others find their owner by it when the plan is read.
std::uint64_t PlaceInFile(const SetLineRecord& record) {
    std::uint64_t place = static_cast<std::uint64_t>(record.SetType);
    place = place << 3 | static_cast<std::uint64_t>(record.Profile);
    place = place << 16 | static_cast<std::uint64_t>(record.Dsi);
    place = place << 1 | static_cast<std::uint64_t>(record.Line != record.SetType);
    return place << (kBitsWithinSet - 1) | static_cast<std::uint64_t>(record.Line);
}

// Taken from the records and not from the items of the set types, so that no set line is left out,
// whatever it hangs on.
std::vector<PlacedSetLine> SetLinesInFileOrder(const Plan& plan) {
    std::vector<PlacedSetLine> placed;
    placed.reserve(static_cast<std::size_t>(plan.SetLineCount()));
    for (int setLine = 1; setLine < plan.SetLineCount(); ++setLine) {
        const SetLineRecord& record = plan.SetLine(setLine);
        const bool isFree = record.Dsi == 0;
        if (!isFree && !IsSharedCopy(record)) placed.push_back({PlaceInFile(record), setLine});
    }
    std::ranges::sort(placed, {}, &PlacedSetLine::Place);
    return placed;
}

class PlanWriter {
  public:
    explicit PlanWriter(const Plan& plan) : plan_(plan) {}

    std::string Write() {
        WriteHeader();
        WriteStrings();
        WriteSets();
        WriteStream(0);
        for (int profile = 0; profile < Profile::Count; ++profile) WriteLineValues(profile);
        for (std::size_t i = 1; i < plan_.Kept.WorkFiles.size(); ++i) WriteStream(i);
        SealPlanFile(bytes_.Content());
        return std::move(bytes_.Content());
    }

  private:
    void WriteHeader() {
        bytes_.Int16(PlanFormat::Magic);
        bytes_.Single(PlanFormat::FirstSealedVersion);
        bytes_.Int32(RoundToInt(LeadingNumber(plan_.Station().StationPrefix)));
        bytes_.Single(kValueVersion);
        bytes_.Int16(plan_.FirstPlanYear());
        bytes_.Int16(plan_.PlanYears());
        bytes_.Int16(plan_.CaseCount);
        bytes_.Int16(plan_.RecalcState);
        bytes_.Int16(plan_.Kept.HeaderWordA);
        bytes_.Int16(plan_.Kept.HeaderWordB);
        bytes_.Int16(0);
        bytes_.Int16(kScenarioWord);
        bytes_.Int16(0);
        bytes_.Int16(0);  // mask of the common data
        bytes_.Int16(Profile::CommonData);
        bytes_.Int16(kWordAt36);
        bytes_.Int16(plan_.ComputeYears);
        for (int run = 0; run < 2; ++run) WriteEventYears();
        bytes_.Bytes(std::string(PlanFormat::ReservedBytes, '\0'));
        bytes_.Int16(plan_.ProfileState[Profile::CommonData][1]);
    }

    // The plan opens in its base profile, whose events lie beyond the plan.
    void WriteEventYears() {
        const bool inBasePlan = plan_.ActiveProfile == Profile::CommonData;
        for (std::size_t i = 0; i < plan_.EventYears.size(); ++i) {
            bytes_.Int16(inBasePlan || i > 3 ? plan_.EventYears[i] : plan_.PlanYears() + 1);
        }
    }

    void WriteStrings() {
        const std::size_t count = static_cast<std::size_t>(ReportOption::FirstYear) +
                                  static_cast<std::size_t>(plan_.PlanYears());
        std::vector<std::string> options = plan_.ReportOptions;
        options.resize(count);
        for (const std::string& option : options) bytes_.CountedString(option);
        for (const std::string& text : plan_.PlanStrings) bytes_.CountedString(text);
    }

    void WriteSets() {
        const std::vector<PlacedSetLine> placed = SetLinesInFileOrder(plan_);
        const std::size_t yearBytes =
            static_cast<std::size_t>(plan_.LastYearIndex() + 1) * sizeof(double);
        bytes_.Content().reserve(bytes_.Content().size() + placed.size() * (yearBytes + 64) +
                                 Profile::Count * InputLineCount * yearBytes / 2);
        const PlacedSetLine* before = nullptr;
        for (const PlacedSetLine& current : placed) {
            const SetLineRecord& record = plan_.SetLine(current.SetLine);
            if (before == nullptr || !SameSet(*before, current)) {
                if (before != nullptr) bytes_.Int16(0);
                bytes_.Int16(record.SetType);
                bytes_.Int16(record.Dsi);
            }
            WriteSetLine(current.SetLine);
            before = &current;
        }
        if (before != nullptr) bytes_.Int16(0);
        bytes_.Int16(0);
    }

    bool SameSet(const PlacedSetLine& a, const PlacedSetLine& b) const {
        return a.Place >> kBitsWithinSet == b.Place >> kBitsWithinSet;
    }

    void WriteSetLine(int setLine) {
        const SetLineRecord& record = plan_.SetLine(setLine);
        // A zero would end the set or all sets, and what follows would be lost.
        if (record.Line < 1 || record.SetType < 1) {
            throw RuntimeError(ErrorNumber::InvalidCall,
                               "Data set " + std::to_string(record.Dsi) + " has no place (type " +
                                   std::to_string(record.SetType) + ", line " +
                                   std::to_string(record.Line) + ")");
        }
        bytes_.Int16(record.Owner < 0 ? -record.Line : record.Line);
        // The mark leads the set line back into its profile.
        bytes_.Int16(ProfileOfMark(record.ProfileMark) == record.Profile
                         ? record.ProfileMark
                         : ProfileMarks[static_cast<std::size_t>(record.Profile)]);
        const std::string& texts = plan_.SetLineTexts(setLine);
        if (texts.size() > PlanFormat::LargestNumber) {
            throw RuntimeError(ErrorNumber::Overflow, "The entries of \"" +
                                                          GetSetCaption(plan_, setLine) +
                                                          "\" are too long for a plan file");
        }
        bytes_.CountedString(record.Line == record.SetType ? record.Notes : "");
        const std::span<const double> values = plan_.SetLineValues(setLine);
        bytes_.Bytes({reinterpret_cast<const char*>(values.data()), values.size_bytes()});
        bytes_.CountedString(texts);
    }

    // Lines that are zero in every year are left out, and results that were never computed.
    void WriteLineValues(int profile) {
        const ProfileScope scope(plan_, profile);
        const bool computed = plan_.ProfileState[static_cast<std::size_t>(profile)][1] != 0;
        const std::size_t lines = computed ? LineCount : InputLineCount;

        std::vector<std::span<const double>> years;
        std::array<bool, LineCount> holdsValue{};
        for (int yearIndex = 0; yearIndex <= plan_.LastYearIndex(); ++yearIndex) {
            years.push_back(plan_.YearRow(yearIndex));
            for (std::size_t line = 1; line < lines; ++line) {
                holdsValue[line] |= years.back()[line] != 0;
            }
        }
        for (std::size_t line = 1; line < lines; ++line) {
            if (!holdsValue[line]) continue;
            bytes_.Int16(static_cast<long>(line));
            for (const std::span<const double>& year : years) bytes_.Double(year[line]);
        }
        bytes_.Int16(0);
    }

    void WriteStream(std::size_t index) {
        const std::string& content = plan_.Kept.WorkFiles[index];
        bytes_.Int32(static_cast<long>(content.size()));
        bytes_.Bytes(content);
    }

    const Plan& plan_;
    ByteWriter bytes_;
};

}  // namespace

std::string WritePlan(const Plan& plan) {
    if (!plan.HasParkedSets()) return PlanWriter(plan).Write();
    Plan complete = plan;  // an input form is open
    complete.RestoreParkedSets();
    return PlanWriter(complete).Write();
}

}  // namespace zintra
