#include <cmath>
#include <cstdint>

#include "core/entry_texts.h"
#include "core/filing_status.h"
#include "core/names.h"
#include "core/plan_file.h"
#include "core/plan_format.h"
#include "core/plan_seal.h"
#include "core/report_options.h"
#include "core/station/station.h"
#include "platform/bytes.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

constexpr float kLastVersionWithoutPlanStrings = 5.02F;
constexpr float kFirstValueVersionWithDoubles = 4.0F;

int InRange(const char* what, int value, int lower, int upper) {
    if (value < lower || value > upper) {
        throw RuntimeError(ErrorNumber::BadFileContent,
                           std::string(what) + " " + std::to_string(value) + " isn't in " +
                               std::to_string(lower) + " to " + std::to_string(upper));
    }
    return value;
}

struct Header {
    bool HasPlanStrings = false;
    bool HasDoubles = false;
    int FirstPlanYear = 0;
    int PlanYears = 0;
    int CaseCount = 0;
    int HeaderWordA = 0;
    int HeaderWordB = 0;
    int ActiveProfile = 0;
    int ComputeYears = 0;
    std::array<int, 7> EventYears{};
    int ComputedYears = 0;

    std::size_t YearCount() const { return static_cast<std::size_t>(MaxInt(PlanYears, 10)) + 1; }
    std::size_t YearBytes() const {
        return YearCount() * (HasDoubles ? sizeof(double) : sizeof(float));
    }
    std::size_t ReportOptionCount() const {
        return static_cast<std::size_t>(ReportOption::FirstYear + PlanYears);
    }
};

Header ReadHeader(ByteReader& bytes) {
    Header header;
    bytes.Int16();  // the magic number
    header.HasPlanStrings = bytes.Single() > kLastVersionWithoutPlanStrings;
    bytes.Int32();  // station that wrote the plan
    header.HasDoubles = bytes.Single() >= kFirstValueVersionWithDoubles;
    header.FirstPlanYear = bytes.Int16();
    header.PlanYears = InRange("The number of plan years", bytes.Int16(), 1, 100);
    header.CaseCount = InRange("The number of cases", bytes.Int16(), 1, 2);
    bytes.Int16();  // state of the computation, taken up afresh
    header.HeaderWordA = bytes.Int16();
    header.HeaderWordB = bytes.Int16();
    bytes.Int16();
    for (int word = 0; word < 3; ++word) bytes.Int16();  // always the same
    header.ActiveProfile = InRange("The profile", bytes.Int16(), 0, Profile::Count - 1);
    bytes.Int16();
    header.ComputeYears = InRange("The number of years to compute", bytes.Int16(), 0, 100);
    for (int run = 0; run < 2; ++run) {
        for (int& year : header.EventYears) year = InRange("An event year", bytes.Int16(), 0, 101);
    }
    bytes.Bytes(PlanFormat::ReservedBytes);
    header.ComputedYears = InRange("The number of computed years", bytes.Int16(), -1, 100);
    return header;
}

// One set line as it stands in the file.
struct SetLineInFile {
    int Line = 0;
    bool NegativeOwner = false;
    int ProfileMark = 0;
    std::string Title;
    std::string_view Values;
    std::string Texts;
};

// False at the end of the set.
bool ReadSetLine(ByteReader& bytes, const Header& header, SetLineInFile& setLine) {
    const int lineWord = bytes.Int16();
    if (lineWord == 0) return false;
    setLine.Line = InRange("The line of a data set", std::abs(lineWord), 1, InputLineCount - 1);
    setLine.NegativeOwner = lineWord < 0;
    setLine.ProfileMark = InRange("A profile mark", bytes.Int16(), 0, PlanFormat::LargestNumber);
    setLine.Title = bytes.CountedString();
    setLine.Values = bytes.Bytes(header.YearBytes());
    setLine.Texts = bytes.CountedString();
    if (setLine.Texts.size() == 1) setLine.Texts.clear();  // the length of an empty run
    return true;
}

int ReadSetType(ByteReader& bytes) {
    return InRange("A set type", bytes.Int16(), 0, InputLineCount - 1);
}

// The name of the set stands for a case title that was never entered.
std::string IdentificationText(int line, const std::string& texts) {
    const std::string entered = GetEntryText(texts, 0);
    return entered.empty() && line == Line::CaseTitleHeading ? GetShortText(texts) : entered;
}

int ReadDsi(ByteReader& bytes) {
    return InRange("The number of a data set", bytes.Int16(), 1, PlanFormat::LargestNumber);
}

// The data sets of a plan file lie in the order of their types.
struct SetGroup {
    int FirstSetType;
    const char* Name;
};
constexpr SetGroup kSetGroups[] = {
    {Line::CaseTitleHeading, "names, addresses"},
    {Line::TaxFilingStatus, "filing status, dates of birth"},
    {Line::BeginningCash, "cash, investments, property, retirement accounts"},
    {Line::HomeMortgage, "loans"},
    {Line::LifeInsurance, "insurance"},
    {Line::ClientWages, "income"},
    {Line::ClientBusinessExpense, "deductions"},
    {Line::SaleOfAssets, "other receipts, expenses"},
    {Line::CashOnHand, "cash management, Social Security, children"},
    {Line::EstateCosts, "estates, gifts"},
    {Line::EnteredExcessDistributionTax, "further taxes, credits"},
    {Line::MiscPlanningInfo, "planning assumptions"},
    {Line::StateAdjustment1, "entries for the state tax"},
};

class PlanReader {
  public:
    PlanReader(Station& station, std::string_view content)
        : bytes_(content), header_(ReadHeader(bytes_)), plan_(station) {}

    Plan Read() {
        TakeHeader();
        ReadStrings();
        ReadSets();
        ReadResults();
        Finish();
        return std::move(plan_);
    }

    // Goes as far as the file can be read.
    RestOfPlan ReadRest() {
        std::string missing;
        TakeHeader();
        try {
            ReadStrings();
            ReadSets();
        } catch (const RuntimeError&) {
            if (lastSet_ == 0) {
                throw RuntimeError(ErrorNumber::BadFileContent,
                                   "nothing that was entered can be read");
            }
            plan_.FlagForReconsolidation(lastSet_);
            missing = TellMissingSets();
        }
        try {
            if (missing.empty()) ReadResults();
        } catch (const RuntimeError&) {
            missing =
                "All that was entered can be read. The results are missing: they are computed "
                "anew.";
        }
        if (!missing.empty()) plan_.ProfileState = {};
        Finish();
        return {std::move(plan_), missing};
    }

  private:
    void ReadSets() {
        // The values alone limit how many set lines the rest of the file can hold.
        plan_.ReserveSetLines(bytes_.Remaining() / header_.YearBytes() + 1);
        while (const int setType = ReadSetType(bytes_)) ReadSet(setType);
    }

    void ReadResults() {
        ReadStream(0);
        for (int profile = 0; profile < Profile::Count; ++profile) ReadLineValues(profile);
        for (std::size_t i = 1; i < plan_.Kept.WorkFiles.size(); ++i) ReadStream(i);
    }

    void Finish() {
        FlagReferences();
        CorrectReportYears();
        Derive();
    }

    // The set that the reading ended in may have lost items.
    std::string TellMissingSets() const {
        const int setType = plan_.SetLine(lastSet_).SetType;
        const std::string caption = GetSetCaption(plan_, lastSet_);
        const std::string kind = GetSetTypeShortName(plan_, setType);
        std::string partly, wholly;
        for (const SetGroup& group : kSetGroups) {
            if (group.FirstSetType <= setType) {
                partly = group.Name;
            } else {
                wholly += (wholly.empty() ? "" : ", ") + std::string(group.Name);
            }
        }
        return "It can be read up to \"" + caption + "\"" +
               (caption == kind ? "" : " (" + kind + ")") + ", which may be incomplete." + CrLf +
               "Missing in part: " + partly + "." +
               (wholly.empty() ? "" : CrLf + "Missing altogether: " + wholly + ".");
    }

    void TakeHeader() {
        plan_.ResetPlan(header_.PlanYears);
        // A year that no tax table reaches back to was never entered.
        if (header_.FirstPlanYear >= 1984 && header_.FirstPlanYear <= 2999) {
            plan_.SetFirstPlanYear(header_.FirstPlanYear);
        }
        plan_.CaseCount = header_.CaseCount;
        plan_.Kept.HeaderWordA = header_.HeaderWordA;
        plan_.Kept.HeaderWordB = header_.HeaderWordB;
        plan_.ActiveProfile = header_.ActiveProfile;
        plan_.CurrentProfile = header_.ActiveProfile;
        plan_.ComputeYears = header_.ComputeYears;
        plan_.EventYears = header_.EventYears;
        plan_.ProfileState[static_cast<std::size_t>(header_.ActiveProfile)][1] =
            header_.ComputedYears;
    }

    void ReadStrings() {
        plan_.ReportOptions.assign(header_.ReportOptionCount(), "");
        for (std::string& option : plan_.ReportOptions) option = bytes_.CountedString();
        for (const std::string& left :
             Split(plan_.ReportOptions[ReportOption::LeftEntries], '\n')) {
            if (!left.empty()) plan_.Told.insert(left);
        }
        if (header_.HasPlanStrings) {
            for (std::string& text : plan_.PlanStrings) text = bytes_.CountedString();
        }
        for (const std::size_t i : {47, 48}) {
            if (plan_.PlanStrings[i].empty()) plan_.PlanStrings[i] = "0";
        }
    }

    void ReadSet(int setType) {
        const int dsi = ReadDsi(bytes_);
        plan_.NextDsi = MaxInt(plan_.NextDsi, dsi + 1);
        while (ReadSetLine(bytes_, header_, setLine_)) StoreSetLine(setType, dsi);
    }

    void StoreSetLine(int setType, int dsi) {
        const int profile = ProfileOfMark(setLine_.ProfileMark);
        const ProfileScope scope(plan_, profile);
        // Plans of earlier versions may lead two profiles' entries to one place: the first stays.
        if (plan_.FindSetLine(setLine_.Line, dsi) != 0) return;

        // What the base plan doesn't have is no copy of it, whatever the mark says.
        const bool isOwn = plan_.FindSetLine(Profile::CommonData, setLine_.Line, dsi) == 0;
        const int mark = profile != Profile::CommonData && isOwn
                             ? ProfileMarks[static_cast<std::size_t>(profile)]
                             : setLine_.ProfileMark;
        const bool isMain = setLine_.Line == setType;
        int owner = isMain ? 0 : MainSetLine(setType, dsi);
        const int setLine = plan_.CreateSetLine(setLine_.Line, dsi, setType, owner, mark,
                                                isMain ? setLine_.Title : "");
        lastSet_ = owner;
        if (setLine_.NegativeOwner) plan_.SetLine(setLine).Owner = -owner;

        DecodeYears(setLine_.Values);
        plan_.SetSetLineValues(setLine, years_);
        const std::string entry = GetEntryText(setLine_.Texts, -1);
        if (!entry.empty() && entry.find('.') == std::string::npos) hasUnresolvedEntries_ = true;
        if (profile == Profile::CommonData && setLine_.Line == Line::MiscPlanningInfo &&
            years_[1] > 0) {
            plan_.Set239Adjusted = true;
        }
        plan_.SetSetLineTexts(setLine, std::move(setLine_.Texts));
    }

    // A what-if profile may own a single item of a set that otherwise is the base plan's.
    int MainSetLine(int setType, int dsi) {
        const int own = plan_.FindSetLine(setType, dsi);
        return own != 0 ? own : plan_.FindSetLine(Profile::CommonData, setType, dsi);
    }

    void ReadLineValues(int profile) {
        const ProfileScope scope(plan_, profile);
        while (const int line = InRange("A line", bytes_.Int16(), 0, LineCount - 1)) {
            DecodeYears(bytes_.Bytes(header_.YearBytes()));
            // The sum of this year is never taken from a file.
            if (line == Line::Basis) years_[6] = SumOfSets(line, 6);
            for (std::size_t i = 0; i < years_.size(); ++i) {
                plan_.SetLineValue(line, static_cast<int>(i), years_[i]);
            }
        }
    }

    double SumOfSets(int line, int yearIndex) const {
        double sum = 0;
        for (const int s : plan_.SetLinesOf(line)) {
            sum += plan_.GetSetLineValue(s, yearIndex);
        }
        return sum;
    }

    // What isn't a number becomes 0: it would spread to every sum above it.
    void DecodeYears(std::string_view values) {
        ByteReader reader(values);
        years_.resize(header_.YearCount());
        for (double& year : years_) {
            year = header_.HasDoubles ? reader.Double() : reader.Single();
            if (!std::isfinite(year)) year = 0;
        }
    }

    void ReadStream(std::size_t index) {
        const int length = InRange("The length of a work file", bytes_.Int32(), 0, INT32_MAX);
        plan_.Kept.WorkFiles[index] = bytes_.Bytes(static_cast<std::size_t>(length));
    }

    // Where a what-if profile has no entry of its own, those of the base plan count.
    void FlagReferences() {
        for (int setLine = 1; setLine < plan_.SetLineCount(); ++setLine) {
            const SetLineRecord& record = plan_.SetLine(setLine);
            const int common = plan_.FindSetLine(Profile::CommonData, record.Line, record.Dsi);
            if (HoldReferences(plan_.SetLineTexts(setLine)) ||
                HoldReferences(plan_.SetLineTexts(common))) {
                plan_.SetSetLineFlags(setLine,
                                      plan_.SetLineFlags(setLine) | SetLineFlag::References);
            }
        }
    }

    // Each must be a year of the plan, or 0 for a place that isn't used, save the first.
    void CorrectReportYears() {
        for (std::size_t i = ReportOption::FirstYear; i < plan_.ReportOptions.size(); ++i) {
            std::string& option = plan_.ReportOptions[i];
            const double year = LeadingNumber(option);
            const int first = plan_.FirstPlanYear();
            const bool unused = year == 0 && i != ReportOption::FirstYear;
            if (unused || (year >= first && year < first + plan_.PlanYears())) continue;
            option = std::to_string(first + static_cast<int>(i) - ReportOption::FirstYear);
        }
    }

    void Derive() {
        const auto& derive = plan_.Station().Steps.DerivePlanInputs;
        if (derive) derive(plan_);
        {
            const ProfileScope base(plan_, Profile::CommonData);
            plan_.Station().States.BuildStateSets(plan_, -1);
        }
        plan_.InvalidateLineSum(Line::TaxFilingStatus);
        plan_.FilingStatusText =
            FilingStatusOfCode(plan_.GetLineValue(Line::TaxFilingStatus, 1)).Caption;
        plan_.RecalcState = hasUnresolvedEntries_ ? 1 : 3;
    }

    ByteReader bytes_;
    const Header header_;
    Plan plan_;
    SetLineInFile setLine_;
    std::vector<double> years_;
    bool hasUnresolvedEntries_ = false;
    int lastSet_ = 0;  // the main set line of the set that was read last
};

// Runs a reading of the whole file or its head. What it stumbles on is told in one sentence.
template <typename Reading>
auto ReadChecked(std::string_view content, Reading&& reading) {
    ByteReader head(content);
    if (content.size() < sizeof(std::int16_t) || head.Int16() != PlanFormat::Magic) {
        throw RuntimeError(ErrorNumber::BadFileContent, "This file is not a Quorvel plan");
    }
    try {
        return reading();
    } catch (const RuntimeError& error) {
        throw RuntimeError(ErrorNumber::BadFileContent,
                           std::string("This plan file is damaged: ") + error.what());
    }
}

}  // namespace

Plan ReadPlan(Station& station, std::string_view bytes) {
    return ReadChecked(bytes, [&] {
        if (!IsPlanFileWhole(bytes)) {
            throw RuntimeError(ErrorNumber::BadFileContent, "it is not as it was saved");
        }
        return PlanReader(station, bytes).Read();
    });
}

RestOfPlan ReadRestOfPlan(Station& station, std::string_view bytes) {
    return ReadChecked(bytes, [&] { return PlanReader(station, bytes).ReadRest(); });
}

PlanSummary ReadPlanSummary(std::string_view content) {
    return ReadChecked(content, [&] {
        ByteReader bytes(content);
        const Header header = ReadHeader(bytes);
        PlanSummary summary{header.FirstPlanYear, header.PlanYears, {}};
        const std::size_t strings =
            header.ReportOptionCount() +
            (header.HasPlanStrings ? std::tuple_size_v<decltype(Plan::PlanStrings)> : 0);
        for (std::size_t i = 0; i < strings; ++i) bytes.CountedString();

        // Sets lie in the order of their types: the identification comes first.
        for (int setType = ReadSetType(bytes); setType != 0 && setType <= Line::FootNotes;
             setType = ReadSetType(bytes)) {
            ReadDsi(bytes);
            SetLineInFile setLine;
            while (ReadSetLine(bytes, header, setLine)) {
                // What-if profiles can have a title of their own.
                const bool ofPlan = ProfileOfMark(setLine.ProfileMark) == Profile::CommonData;
                if (setLine.Line > Line::FootNotes || !ofPlan) continue;
                std::string& text = summary.Identification[static_cast<std::size_t>(setLine.Line)];
                if (text.empty()) text = IdentificationText(setLine.Line, setLine.Texts);
            }
        }
        return summary;
    });
}

}  // namespace zintra
