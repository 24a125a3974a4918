// A report script: a text in which what stands between braces is carried out. Everything else is
// printed as it stands.
//
//   {SET NOW = PRINTCOLUMNS(1)}
//   Net worth at the end of {NOW + FIRSTYEAR - 1}: {SUMMARY(365, NOW) F "$#,##0"}{EOL}
//   {IF SUMMARY(364, NOW) = 0}No debts{EOL}{ENDIF}
//
// The end of a line in the script prints nothing: EOL ends a printed line. A script is taken apart
// once; script_run.h runs it.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "reports/scripts/script_expression.h"
#include "reports/scripts/script_mistake.h"

namespace zintra {

enum class ScriptVerb {
    Print,  // Text, as it stands
    Show,   // the value of an expression
    Set,
    Include,
    For,
    Next,
    If,
    Else,
    EndIf,
    Routine,
    EndRoutine,
    Return,
    Call,
    Table,
    TablePrint,
    EndTable,
    PrintSubtotal,
    PrintTotal,
    ColumnTitles,
    Section,
    EndLine,
    EndPage,
    Export,
    OutFile,
    AlsoMake,
    Interface,
    Cancel,
    Comment
};

struct ScriptStatement {
    ScriptVerb Verb = ScriptVerb::Comment;
    TextPlace Place;
    std::string
        Text;  // what is printed; or the name or the word that follows the verb, in capitals
    std::vector<ScriptExpression> Expressions;
    // Where the script goes on when the part that the statement opens or ends isn't run (again).
    std::size_t Jump = 0;  // 0: it ends nothing
    bool IsWrong = false;  // its argument can't be read
};

class ReportScript {
  public:
    // `name` is the file that messages speak of.
    ReportScript(std::string name, std::string_view text);

    const std::string& Name() const { return name_; }
    const std::vector<ScriptStatement>& Statements() const { return statements_; }
    // In the order of the text. Everything else can be run all the same.
    const std::vector<ScriptMistake>& Mistakes() const { return mistakes_; }

  private:
    friend class ScriptParser;
    std::string name_;
    std::vector<ScriptStatement> statements_;
    std::vector<ScriptMistake> mistakes_;
};

}  // namespace zintra
