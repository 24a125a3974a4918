// What the expressions of a running report script read by name: the script's own variables, facts
// about the plan (COUPLE, COMPUTEDCOLS), and the settings that steer its output (PAGEWIDTH).
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "reports/report_run.h"
#include "reports/scripts/script_value.h"

namespace zintra {

// Ends a script at once: it cancels itself, lacks what it needs, or has taken too long.
class ScriptEnd : public RuntimeError {
  public:
    explicit ScriptEnd(const std::string& reason)
        : RuntimeError(ErrorNumber::InvalidCall, reason) {}
};

class ScriptScope {
  public:
    explicit ScriptScope(ReportRun& run);

    ReportRun& Run() { return run_; }
    Plan& Household() { return run_.Household; }

    // Raises ScriptProblem for a name that nothing has.
    const ScriptValue& Read(const std::string& name, int column) const;
    const ScriptValue& Setting(std::string_view name) const;  // one that there always is
    // Returns why the name can't have that value, "" when it has it now.
    std::string Assign(const std::string& name, const ScriptValue& value);
    bool IsPredefined(std::string_view name) const { return FindPredefined(name) != nullptr; }

    int Step = 1;  // between the numbers of a range; stays as the last STEP set it

    // Every operation says how much work it was, in about as many machine steps as a script's
    // shortest statement takes. Now and then the planner is asked whether to go on: no script can
    // hold up the program.
    void Spend(std::size_t work) {
        spent_ += work;
        if (spent_ > budget_) AskToGoOn();
    }

  private:
    struct Named {
        ScriptValue Value;
        int Kinds = 0;  // that a script may set it to
        bool GivesWay = false;
    };
    void Define(std::string name, ScriptValue value, int kinds = 0);
    // Scripts of an office may have a variable of this name: theirs comes first.
    void DefineAnswer(std::string name, ScriptValue value);
    // Null for the name of a variable, and for one that may become it.
    const Named* FindPredefined(std::string_view name) const;
    void DefineConstants();
    void DefineColumns();
    void DefineSettings();
    std::string CheckedSetting(const std::string& name, const ScriptValue& value);
    std::string Declare(const std::string& names);
    ScriptValue WithPageSize(std::string_view name, const ScriptValue& value) const;
    void AskToGoOn();

    static constexpr std::uint64_t kLongWork = 4'000'000;

    ReportRun& run_;
    std::map<std::string, Named, std::less<>> settings_;
    std::map<std::string, ScriptValue, std::less<>> variables_;
    std::uint64_t spent_ = 0;
    std::uint64_t budget_ = kLongWork;
};

}  // namespace zintra
