/*
 * Turns the text of an expression into a flat list of steps and computes values from it. Tokens
 * cuts the text up, ExpressionParser descends through it by operator rank and appends each
 * operation after its operands, so grouping needs no trace in the steps. Compute runs the steps on
 * a stack: operands are pushed, an operation takes its own off the end and pushes its result.
 * Names are looked up only then, so one parsed expression serves many computations. Columns travel
 * from token to step, so that errors of both stages name a place.
 */
#include "reports/scripts/script_expression.h"

#include <utility>

#include "platform/text.h"
#include "reports/scripts/script_mistake.h"
#include "reports/scripts/script_scope.h"

namespace zintra {

// --- Tokens -------------------------------------------------------------------------------------

namespace {

enum class TokenKind { End, Number, Text, Name, Sign };

struct Token {
    TokenKind Kind = TokenKind::End;
    std::string Text;  // of names in capitals
    int Column = 0;
    // Asks for the kind too, so that a quoted "(" or "," isn't taken for punctuation.
    bool Is(std::string_view sign) const { return Kind == TokenKind::Sign && Text == sign; }
};

bool IsLetter(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}
bool IsComparison(char c) {
    return c == '<' || c == '>' || c == '=';
}

// Holds one token read ahead: the constructor fills it and Take refills it. Behind the end both
// Next and Take go on giving End.
class Tokens {
  public:
    Tokens(std::string_view text, int column) : text_(text), column_(column) { Advance(); }

    const Token& Next() const { return next_; }
    Token Take() {
        Token taken = std::move(next_);
        Advance();
        return taken;
    }

  private:
    char At(std::size_t place) const { return place < text_.size() ? text_[place] : '\0'; }
    template <typename Belongs>
    std::size_t EndOf(std::size_t place, Belongs belongs) const {
        while (place < text_.size() && belongs(text_[place])) ++place;
        return place;
    }

    void Advance() {
        at_ = EndOf(at_, [](char c) { return c == ' ' || c == TabChar; });
        // Blanks are skipped first, so the column is that of the token itself: with column 5, the
        // tokens of A + 3 stand at 5, 7 and 9.
        next_ = {TokenKind::End, "", column_ + static_cast<int>(at_)};
        if (at_ >= text_.size()) return;
        const char first = text_[at_];
        std::size_t end = at_ + 1;
        if (IsDigit(first) || first == '.') {
            next_.Kind = TokenKind::Number;
            end = EndOf(end, IsDigit);
            if (At(end) == '.' && first != '.') end = EndOf(end + 1, IsDigit);
        } else if (IsLetter(first)) {
            next_.Kind = TokenKind::Name;
            end = EndOf(end, [](char c) { return IsLetter(c) || IsDigit(c); });
        } else if (first == QuoteChar) {
            return TakeText();
        } else {
            next_.Kind = TokenKind::Sign;
            // Two comparison signs in a row make one token, whichever they are. A pair without a
            // row in the operator table, such as ==, is refused by NextOperator.
            if (IsComparison(first) && IsComparison(At(end))) ++end;
        }
        next_.Text = UpperCase(text_.substr(at_, end - at_));
        at_ = end;
    }

    // Without a closing quote it is the rest of the expression.
    void TakeText() {
        const std::size_t end = std::min(text_.find(QuoteChar, at_ + 1), text_.size());
        next_.Kind = TokenKind::Text;
        next_.Text = text_.substr(at_ + 1, end - at_ - 1);
        at_ = std::min(end + 1, text_.size());
    }

    std::string_view text_;
    int column_;
    std::size_t at_ = 0;
    Token next_;
};

// Lower than the rank of each operator in the table, so a part read with it goes on to a comma, a
// closing parenthesis or the end.
constexpr int kRankOfComma = 10;

}  // namespace

// --- Parser -------------------------------------------------------------------------------------

class ExpressionParser {
  public:
    ExpressionParser(std::string_view text, int column) : tokens_(text, column) {}

    ScriptExpression One() {
        ScriptExpression expression = Begin();
        ReadExpression(kRankOfComma);
        ExpectEnd();
        return std::exchange(expression_, {});
    }

    std::vector<ScriptExpression> List() {
        std::vector<ScriptExpression> list;
        while (true) {
            Begin();
            // A comma at once means that a part was left out: A,,B gives three expressions. The
            // last part must hold a value, so a list that ends in a comma raises a problem.
            if (tokens_.Next().Is(",")) {
                AddValue({}, tokens_.Next().Column);
            } else {
                ReadExpression(kRankOfComma);
            }
            list.push_back(std::exchange(expression_, {}));
            if (!tokens_.Next().Is(",")) break;
            tokens_.Take();
        }
        ExpectEnd();
        return list;
    }

  private:
    // An operand that waits for what binds it; as many as an expression may have at once.
    class Waiting {
      public:
        Waiting(ExpressionParser& parser, int column) : parser_(parser) { parser_.Wait(column); }
        ~Waiting() { --parser_.waiting_; }
        Waiting(const Waiting&) = delete;

      private:
        ExpressionParser& parser_;
    };

    // Limits the nesting as well as the stack of values: each way in which ReadExpression comes to
    // call itself passes through here, so endless parentheses end in a message and not in an
    // exhausted call stack.
    void Wait(int column) {
        constexpr int kMostWaiting = 100;
        if (waiting_ == kMostWaiting) throw ScriptProblem(column, "equation too complex");
        ++waiting_;
    }

    ScriptExpression& Begin() {
        expression_ = {};
        expression_.column_ = tokens_.Next().Column;
        return expression_;
    }

    void ExpectEnd() const {
        const Token& next = tokens_.Next();
        if (next.Kind == TokenKind::End) return;
        throw ScriptProblem(next.Column,
                            next.Is(")") ? "extra right paren" : "operator expected here");
    }

    // Everything that binds tighter than the operator before it. An element is taken of all that
    // stands before its parenthesis, so that comes first.
    void ReadExpression(int rankBefore) {
        ReadOperand();
        while (true) {
            if (tokens_.Next().Is("(")) {
                // On the right side of an operator the parenthesis is left to the level outside,
                // where that operation has been added already: A + X(2) becomes A, X, +, 2,
                // element.
                if (rankBefore > kRankOfComma) return;
                ReadArguments(ElementSelection, tokens_.Next().Column, 1);
                continue;
            }
            const ScriptOperation* found = NextOperator();
            if (found == nullptr) return;
            // Equal rank ends the right side too, which groups operators from the left: 8 - 3 - 2
            // becomes 8, 3, -, 2, - and gives 3, not 7.
            if (found->Rank <= rankBefore) return;
            const int column = tokens_.Take().Column;
            const Waiting left(*this, column);
            ReadExpression(found->Rank);
            AddOperation(*found, 2, column);
        }
    }

    const ScriptOperation* NextOperator() const {
        const Token& next = tokens_.Next();
        if (next.Kind == TokenKind::End || next.Is(")") || next.Is(",")) return nullptr;
        // Tested before the table is searched, since a quoted "+" has the same text as the sign.
        if (next.Kind == TokenKind::Number || next.Kind == TokenKind::Text) {
            throw ScriptProblem(next.Column, "number not expected here");
        }
        const ScriptOperation* found = FindOperator(next.Text);
        if (found == nullptr) throw ScriptProblem(next.Column, "operator expected here");
        return found;
    }

    void ReadOperand() {
        const Token token = tokens_.Take();
        switch (token.Kind) {
            case TokenKind::End:
                throw ScriptProblem(token.Column, "a value is missing here");
            case TokenKind::Number:
                AddValue(NumberOfText(token.Text), token.Column);
                break;
            case TokenKind::Text:
                AddValue(token.Text, token.Column);
                break;
            case TokenKind::Name:
            case TokenKind::Sign:
                ReadNamed(token);
                break;
        }
    }

    void ReadNamed(const Token& token) {
        if (token.Text == "(") return ReadGroup(token.Column);
        if (const ScriptOperation* prefix = FindPrefix(token.Text)) {
            const Waiting operand(*this, token.Column);
            ReadExpression(prefix->Rank);
            return AddOperation(*prefix, 1, token.Column);
        }
        if (const ScriptOperation* function = FindFunction(token.Text)) {
            if (!tokens_.Next().Is("(")) {
                throw ScriptProblem(tokens_.Next().Column, "left paren expected");
            }
            return ReadArguments(*function, token.Column, 0);
        }
        if (token.Kind == TokenKind::Sign || IsReservedWord(token.Text)) {
            throw ScriptProblem(token.Column, "operator not expected here");
        }
        expression_.steps_.push_back({nullptr, 0, {}, token.Text, token.Column});
    }

    void ReadGroup(int column) {
        const Waiting group(*this, column);
        ReadExpression(kRankOfComma);
        if (tokens_.Next().Is(",")) {
            throw ScriptProblem(tokens_.Next().Column, "wrong number of parameters");
        }
        CloseParenthesis();
    }

    // `before` operands have been read already.
    void ReadArguments(const ScriptOperation& operation, int column, std::size_t before) {
        // Each argument counts as waiting until the call is complete, since their values lie on
        // the stack together. An exception leaves the count raised, but Parse and ParseList make a
        // new parser each time.
        const int waitingBefore = waiting_;
        std::size_t given = before;
        do {
            // Takes the opening parenthesis the first time and a comma after that. At least one
            // argument is read, so SUM() is refused.
            Wait(tokens_.Take().Column);
            if (tokens_.Next().Is(",")) {
                AddValue({}, tokens_.Next().Column);
            } else {
                ReadExpression(kRankOfComma);
            }
            ++given;
        } while (tokens_.Next().Is(","));
        CloseParenthesis();
        waiting_ = waitingBefore;

        // Operations whose kinds include Null may lack arguments at the end. These are filled with
        // empty values, so that the function finds all its places: SUMMARY(365, NOW) gets a third
        // one. With 0 declared operands the number isn't checked.
        const auto declared = static_cast<std::size_t>(operation.Operands);
        const bool mayLack = (operation.Kinds & ValueKind::Null) != 0;
        if (declared > 0 && given != declared && !(mayLack && given < declared)) {
            throw ScriptProblem(column, "wrong number of parameters");
        }
        for (; given < declared; ++given) AddValue({}, column);
        AddOperation(operation, given, column);
    }

    void CloseParenthesis() {
        if (!tokens_.Next().Is(")")) {
            throw ScriptProblem(tokens_.Next().Column, "Missing right parenthesis");
        }
        tokens_.Take();
    }

    void AddValue(ScriptValue value, int column) {
        expression_.steps_.push_back({nullptr, 0, std::move(value), "", column});
    }
    // The step keeps a pointer, so the operation must outlive the expression. The tables and
    // ElementSelection last as long as the program.
    void AddOperation(const ScriptOperation& operation, std::size_t operands, int column) {
        expression_.steps_.push_back({&operation, operands, {}, "", column});
    }

    Tokens tokens_;
    ScriptExpression expression_;
    int waiting_ = 0;
};

ScriptExpression ScriptExpression::Parse(std::string_view text, int column) {
    return ExpressionParser(text, column).One();
}

std::vector<ScriptExpression> ScriptExpression::ParseList(std::string_view text, int column) {
    return ExpressionParser(text, column).List();
}

// --- Computation --------------------------------------------------------------------------------

ScriptValue ScriptExpression::Compute(ScriptScope& scope) const {
    // The last step.Operands values are those of the operation, as the parser puts operands first.
    // A + X(2) with A = 1 and X = 10, 20 goes from 1 and the list to 11, 21, then to that list and
    // 2, then to 21.
    std::vector<ScriptValue> values;
    std::vector<ScriptValue> operands;
    for (const Step& step : steps_) {
        if (step.Operation == nullptr) {
            values.push_back(step.Name.empty() ? step.Value : scope.Read(step.Name, step.Column));
            continue;
        }
        const auto first = values.end() - static_cast<std::ptrdiff_t>(step.Operands);
        operands.assign(std::make_move_iterator(first), std::make_move_iterator(values.end()));
        values.erase(first, values.end());
        for (ScriptValue& operand : operands) {
            // Done before Apply, so that functions can rely on the kinds in their table row.
            const std::string problem = ConvertValueKind(operand, step.Operation->Kinds);
            if (!problem.empty()) throw ScriptProblem(step.Column, problem);
        }
        try {
            values.push_back(step.Operation->Apply(scope, operands));
        } catch (const ScriptEnd&) {
            // Handlers are tried in order, so this one must stay first: a ScriptEnd has to pass
            // unchanged instead of becoming a mistake at this column.
            throw;
        } catch (const RuntimeError& error) {
            // Operations raise errors without knowing where they stand; the column is added here.
            throw ScriptProblem(step.Column, error.what());
        }
    }
    return values.empty() ? ScriptValue() : std::move(values.back());
}

}  // namespace zintra
