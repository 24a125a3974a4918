// An expression of the script language, taken apart once and computed as often as a script needs
// it.
//
//   SUM(SUMMARY(163 TO 175, NOW)) F "$#,##0"
//
// Operators bind as usual, those of equal rank from left to right. `X(2)` takes an element
// of all that stands before the parenthesis: `A + X(2)` is the second element of the sum.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "reports/scripts/script_value.h"

namespace zintra {

class ScriptScope;

// An operator or a function. A function without any other name stands for the element of a list.
struct ScriptOperation {
    std::string_view Name;
    int Rank = 0;      // of an operator: the higher binds first
    int Operands = 0;  // 0: any number
    int Kinds = 0;     // that each operand is brought to
    ScriptValue (*Apply)(ScriptScope& scope, std::vector<ScriptValue>& operands) = nullptr;
};

// By their name in capitals; nullptr for none. The same sign can stand before its one operand and
// between two.
const ScriptOperation* FindOperator(std::string_view name);
const ScriptOperation* FindPrefix(std::string_view name);
const ScriptOperation* FindFunction(std::string_view name);
extern const ScriptOperation ElementSelection;
// Can't be the name of a variable.
bool IsReservedWord(std::string_view name);

class ScriptExpression {
  public:
    ScriptExpression() = default;

    // `column` is the place of the text in its line. Raises ScriptProblem where it can't be read.
    static ScriptExpression Parse(std::string_view text, int column);
    // Parted by commas; one that is left out computes as nothing.
    static std::vector<ScriptExpression> ParseList(std::string_view text, int column);

    // Raises ScriptProblem.
    ScriptValue Compute(ScriptScope& scope) const;

    int Column() const { return column_; }

  private:
    friend class ExpressionParser;
    struct Step {
        const ScriptOperation* Operation = nullptr;  // none: the value or the name is an operand
        std::size_t Operands = 0;
        ScriptValue Value;
        std::string Name;
        int Column = 0;
    };
    std::vector<Step> steps_;  // operands come before their operation
    int column_ = 1;
};

}  // namespace zintra
