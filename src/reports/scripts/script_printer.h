// Takes what a report script prints. A report has pages and rows whose pieces are cells; data for a
// letter or a chart go out as written.
#pragma once

#include <string>
#include <string_view>

#include "reports/scripts/script_run.h"
#include "reports/scripts/script_scope.h"

namespace zintra {

class ScriptPrinter {
  public:
    ScriptPrinter(ScriptScope& scope, ScriptResult& result) : scope_(scope), result_(result) {}

    void Write(std::string_view text);
    void PrintValue(const ScriptValue& value);
    void EndLine();
    void EndPage();  // once something follows, or at the end
    void Open();     // begins the first page
    void Finish();

    // Printed above what follows next.
    void SetSection(std::string title) { section_ = std::move(title); }
    std::string TakeSection() { return std::exchange(section_, {}); }

    bool HasBegun() const { return begun_; }
    void PrintData(ScriptResult::Output kind) { result_.Kind = kind; }

  private:
    bool PrintsReport() const { return result_.Kind == ScriptResult::Output::Report; }
    int Number(std::string_view setting) const;
    void WriteSection();
    void WriteCell(std::string_view text);
    void WriteRow(std::string_view text);
    void ClosePage();
    void CheckSize(std::size_t more);

    ScriptScope& scope_;
    ScriptResult& result_;
    std::string row_;  // that is being written, its cells parted by tabs
    std::string section_;
    std::size_t size_ = 0;
    bool begun_ = false;
    bool pageOpen_ = false;
    int headingLength_ = 0;  // of the open page, which has a row below it at least
    bool pageEnds_ = false;
};

}  // namespace zintra
