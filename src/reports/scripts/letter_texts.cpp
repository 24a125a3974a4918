#include "reports/scripts/letter_texts.h"

#include "core/station.h"
#include "platform/text.h"
#include "reports/scripts/script_files.h"

namespace zintra {

namespace {

constexpr int kMainText = 10;

std::string EnteredName(const Plan& plan, int number) {
    const int setLine = plan.SetDirectory(Line::LetterTextFiles).First;
    if (setLine == 0) return "";
    return std::string(Trim(plan.GetSetLineText(setLine, Line::LetterTextFiles, number)));
}

std::string NameOfFile(const Path& file) {
    return TextFromUtf8(file.filename().string()).value_or("");
}

std::string WithExtension(const std::string& name) {
    return name.find('.') == name.npos ? name + std::string(LetterExtension) : name;
}

// The station's letter; a what-if profile can have one of its own, such as "Basic2" for the
// client's death.
std::string UsualMainText(const Plan& plan) {
    const Station& station = plan.Station();
    const std::string& usual = station.Options.SetupStrings[SetupString::LetterName];
    if (usual.empty()) return "KTTXT01";
    const std::string own = usual + std::to_string(plan.CurrentProfile);
    const bool hasOwn = plan.CurrentProfile > Profile::Retirement &&
                        FindScriptFile(station.Disk, own, LetterExtension);
    return hasOwn ? own : usual;
}

}  // namespace

std::string FindOwnText(const Plan& plan, int number) {
    const std::string name = EnteredName(plan, number);
    if (name.empty()) return "";
    Station& station = plan.Station();
    if (const auto file = FindScriptFile(station.Disk, name, LetterExtension)) {
        return NameOfFile(*file);
    }
    station.Planner().ShowErrorMessage("Cannot locate " + WithExtension(name) + CrLf +
                                       "Quorvel will proceed with word processing but this" + CrLf +
                                       "text file will not be included");
    return "";
}

std::string FindMainText(const Plan& plan) {
    std::string name = EnteredName(plan, kMainText);
    if (name.empty()) name = UsualMainText(plan);
    if (const auto file = FindScriptFile(plan.Station().Disk, name, LetterExtension)) {
        return NameOfFile(*file);
    }
    throw RuntimeError(ErrorNumber::FileNotFound,
                       "Cannot locate " + WithExtension(name) + CrLf +
                           "Quorvel cannot proceed with word processing without" + CrLf +
                           "this file.  Select a different primary text file in" + CrLf +
                           "set 23 and then reselect text processing");
}

}  // namespace zintra
