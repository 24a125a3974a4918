/*
 * Turns the text of an entry into a list of steps and computes its value for one place in the
 * plan. EntryParser descends through sums, products and operands and writes each operand before
 * its operator, so that Compute can run the steps in order on a small stack. References are kept
 * in a list of their own and looked up only while computing, in the values being worked on first
 * and then in the plan. A text that can't be read leaves a problem in place of steps, which
 * Compute returns. ComputeField then applies the rules of the field to the result.
 */
#include "entry/entry_formula.h"

#include <array>
#include <charconv>
#include <cmath>

#include "core/retirement_terms.h"
#include "entry/field_kinds.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

// Thrown from any depth of the parser and caught in the constructor of EntryFormula, which keeps
// the message.
struct Unreadable {
    std::string Problem;
};

// Parentheses count as operators here, so they end an operand. A percent sign doesn't.
bool IsOperator(char c) {
    return std::string_view("+-*/()").find(c) != std::string_view::npos;
}

// An empty part passes, which is what lets an aid stand without a number or without digits on one
// side of its point.
void ExpectDigits(std::string_view part) {
    for (const char c : part) {
        if (!IsDigit(c)) throw Unreadable{"Expected decimal digits only: " + std::string(part)};
    }
}

double ReadNumber(std::string_view text) {
    double number = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), number);
    if (result.ec == std::errc::result_out_of_range) throw Unreadable{RefusedValue};
    return number;  // 0 for an aid without a number
}

// An empty text gives 0, which Reference takes as "this set" for a DSI and refuses for a line. The
// largest number lies outside the range of lines, so a line that is too long is refused as well.
int ReadWhole(std::string_view digits) {  // the largest number for one that is too long
    ExpectDigits(digits);
    int number = 0;
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    return result.ec == std::errc::result_out_of_range ? INT32_MAX : number;
}

// The digits that a number shows: 0.1 + 0.2 is 0.3.
double WithoutNoise(double x) {
    // Whole numbers below 1e15 are exact already. Others go through a text of 15 significant
    // digits, so 0.30000000000000004 is written as 0.3 and read back as that. Compute has refused
    // infinite and undefined numbers before this.
    if (std::nearbyint(x) == x && std::abs(x) < 1e15) return x;
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, x, std::chars_format::general, 15).ptr;
    std::from_chars(text, end, x);
    return x;
}

}  // namespace

// --- Reading a text ---------------------------------------------------------------------------

class EntryParser {
  public:
    // The parser writes straight into the formula and only holds a view of the text, which has to
    // outlive it.
    EntryParser(std::string_view text, EntryFormula& formula) : text_(text), formula_(formula) {}

    void Parse() {
        Expression(1);
        // An empty text or a lone sign ends up here as well. No operand was read then, so no steps
        // remain and the entry counts as empty.
        if (unfinished_) {
            KeepLastOperand();
        } else if (!AtEnd()) {
            // Only a closing parenthesis without an opening one can be left at this point: Factor
            // refuses anything but an operator after an operand, and the loops use up the other
            // operators.
            throw Unreadable{"Unbalanced parenthesis-C" + CrLf +
                             "Unresolved expression:  " + std::string(text_)};
        }
    }

  private:
    using Operation = EntryFormula::Operation;

    bool AtEnd() const { return at_ == text_.size(); }
    char Next() const { return AtEnd() ? '\0' : text_[at_]; }
    void Add(Operation operation, double number = 0, char aid = 0) {
        formula_.steps_.push_back({operation, number, aid});
    }

    // The operator is added after both of its operands, and each turn takes in the result so far.
    // So 8-3-2 becomes 8 3 - 2 -, which is 3.
    void Expression(int level) {
        Term(level);
        while (!unfinished_ && (Next() == '+' || Next() == '-')) {
            const char sign = text_[at_++];
            Term(level);
            Add(sign == '+' ? Operation::Add : Operation::Subtract);
        }
    }

    // Products are complete before Expression adds its sign, so 2+3*4 becomes 2 3 4 * +.
    void Term(int level) {
        Factor(level);
        while (!unfinished_ && (Next() == '*' || Next() == '/')) {
            const char sign = text_[at_++];
            Factor(level);
            Add(sign == '*' ? Operation::Multiply : Operation::Divide);
        }
    }

    void Factor(int level) {
        bool negative = false;
        // Signs in front of an operand can pile up, and two minus signs cancel each other.
        for (; Next() == '+' || Next() == '-'; ++at_) negative ^= Next() == '-';
        if (AtEnd()) {
            // The text may break off after an operator only outside parentheses; there Parse falls
            // back on the last operand.
            if (level > 1) throw Unreadable{"Unmatched parenthesis-A"};
            unfinished_ = true;
            return;
        }
        const std::size_t first = formula_.steps_.size();
        const std::size_t begin = at_;
        Operand(level);
        if (negative) Add(Operation::Negate);
        // Recorded at the outermost level alone, so a group counts as one operand. In "2*(3+4)+"
        // the last operand is the group, and the value is 7.
        if (level == 1) {
            operandBegin_ = first;
            operandEnd_ = formula_.steps_.size();
        }
        if (AtEnd() && level > 1) throw Unreadable{"Unmatched parenthesis-B"};
        // An operand may be followed by the end or by an operator, but not by an opening
        // parenthesis: "5(3)" is refused, not multiplied.
        if (AtEnd() || (IsOperator(Next()) && Next() != '(')) return;
        const std::string operand(text_.substr(begin, at_ - begin));
        if (Next() != '%' || !IsDigit(operand.back())) throw Unreadable{"Unknown meaning"};
        // Next to a multiplication a percentage is a share, otherwise a yearly rise. For "200*5%"
        // the message proposes 0.05, for "5%" it proposes %5.
        const bool isPart =
            text_.substr(0, begin).ends_with('*') || text_.substr(at_ + 1, 1) == "*";
        const std::string percent = (negative ? "-" : "") + operand;
        throw Unreadable{"Unknown meaning. For " + percent +
                         (isPart ? "% enter " + DecimalText(ReadNumber(percent) / 100)
                                 : "% a year enter %" + percent)};
    }

    // An entry that ends in an operator has the value of its last operand.
    void KeepLastOperand() {
        // In "3+5*" the steps are 3, 5 and two operators that lack an operand; cutting both ends
        // leaves 5. The list of references stays whole, because the steps that remain refer to it
        // by index.
        auto& steps = formula_.steps_;
        steps.resize(operandEnd_);
        steps.erase(steps.begin(), steps.begin() + static_cast<std::ptrdiff_t>(operandBegin_));
    }

    void Operand(int level) {
        if (Next() == '(') return Group(level);
        if (IsDigit(Next()) || Next() == '.') return Number();
        // Only at the very start of a text. Further on, a backslash is refused as an invalid
        // character.
        if (Next() == '\\' && at_ == 0) return DatedReference();
        // Tested before OperandText, which would stop at the parenthesis and leave the percent
        // sign as an aid without a number.
        if (text_.substr(at_).starts_with("%(")) {
            ++at_;
            Group(level);
            return AddAid(Operation::AsPercent, '%', 0);
        }
        const std::string_view operand = OperandText();
        const char kind = operand.front();
        if (kind == '?' || kind == '#') return Reference(kind, operand.substr(1));
        if (operand.starts_with("%?")) {
            Reference('?', operand.substr(2));
            return AddAid(Operation::AsPercent, '%', 0);
        }
        if (std::string_view("%><@").find(kind) == std::string_view::npos) {
            throw Unreadable{std::string("Invalid character: ") + kind};
        }
        Aid(kind, operand.substr(1));
    }

    void Group(int level) {
        // This limit also bounds the operands that can wait in Compute, whose array is sized by
        // DeepestLevel.
        if (level == EntryFormula::DeepestLevel) throw Unreadable{"Too many parentheses"};
        ++at_;
        Expression(level + 1);
        ++at_;  // an expression inside parentheses ends at nothing else than ")"
    }

    void Number() {
        // Accepts 5, 5. and .5, but not a point alone. A second point isn't taken in, and Factor
        // then refuses it.
        const std::size_t first = at_;
        while (IsDigit(Next())) ++at_;
        if (Next() == '.') ++at_;
        while (IsDigit(Next())) ++at_;
        const std::string_view number = text_.substr(first, at_ - first);
        if (number == ".") throw Unreadable{"Invalid expression-'0' inserted"};
        Add(Operation::Number, ReadNumber(number));
    }

    // Up to the next operator; a minus after an aid belongs to the aid's number.
    std::string_view OperandText() {
        const std::size_t first = at_;
        while (!AtEnd() && !IsOperator(Next())) {
            // So ">-500" is one operand, while "?26-5" ends before the minus and becomes a
            // subtraction.
            const bool aid = std::string_view("%><@").find(text_[at_++]) != std::string_view::npos;
            if (aid && Next() == '-') ++at_;
        }
        if (at_ == first) throw Unreadable{"Invalid expression-'0' inserted"};
        return text_.substr(first, at_ - first);
    }

    void Aid(char aid, std::string_view number) {
        // One minus, digits, a point and more digits are allowed, each of them optional. Without a
        // point, the part after it is empty and passes.
        const std::string_view digits = number.substr(number.starts_with('-') ? 1 : 0);
        const std::size_t point = std::min(digits.find('.'), digits.size());
        ExpectDigits(digits.substr(0, point));
        ExpectDigits(digits.substr(std::min(point + 1, digits.size())));
        AddAid(Operation::Aid, aid, ReadNumber(number));
    }

    // Aids build on the value of the row before, and "@" on a base amount too. The flags record
    // that the formula needs them.
    void AddAid(Operation operation, char aid, double number) {
        Add(operation, number, aid);
        formula_.readsRowBefore_ = true;
        if (aid == '@') formula_.readsBase_ = true;
    }

    // "\", a character, the year, a character, then as any other
    void DatedReference() {
        constexpr std::size_t kYear = 2;
        constexpr std::size_t kLine = 7;
        if (text_.size() <= kLine) throw Unreadable{"Invalid expression-'0' inserted"};
        at_ = kLine;
        Reference('\\', OperandText(), ReadWhole(text_.substr(kYear, 4)));
    }

    void Reference(char kind, std::string_view target, int year = 0) {
        const std::size_t colon = target.find(':');
        // "26" means the sum over the sets on that line, "26:5" the set with DSI 5, and "26:" the
        // set that the entry stands in, stored as DSI 0.
        const bool oneSet = colon != std::string_view::npos;
        const int line = ReadWhole(target.substr(0, colon));
        const int dsi = oneSet ? ReadWhole(target.substr(colon + 1)) : 0;
        if (oneSet && line >= InputLineCount) throw Unreadable{"Detail set type out of range"};
        if (line < 1 || line >= LineCount) throw Unreadable{"Set Type out of Range (1-640)"};
        // The number of this step is an index into references_, so it has to be added before the
        // reference itself.
        Add(Operation::Reference, static_cast<double>(formula_.references_.size()));
        formula_.references_.push_back({kind, line, dsi, oneSet, year});
    }

    const std::string_view text_;
    EntryFormula& formula_;
    std::size_t at_ = 0;
    bool unfinished_ = false;  // the text ends where another operand is expected
    // The range of steps that make up the last operand outside parentheses.
    std::size_t operandBegin_ = 0;
    std::size_t operandEnd_ = 0;
};

EntryFormula::EntryFormula(std::string_view text) {
    try {
        EntryParser(text, *this).Parse();
    } catch (Unreadable& unreadable) {
        // Steps read before the problem are dropped, so no half-read formula remains.
        problem_ = std::move(unreadable.Problem);
        steps_.clear();
        references_.clear();
    }
}

// --- References -------------------------------------------------------------------------------

namespace {

// The line whose set lines make up the sum of a line; 0 when it has none.
int SummedLine(int line) {
    const SetTypePair pair = GetPartnerSetType(line);
    // Lines that hold only texts have no amounts to add up. A reference to one isn't refused; its
    // sum is 0.
    const bool onlyTexts = pair.First < Line::TotalDependents ||
                           pair.First == Line::StateTaxFormula ||
                           pair.First == Line::LocalTaxFormula ||
                           pair.First == Line::LetterTextFiles || pair.First == Line::PersonalDates;
    return onlyTexts || pair.Second >= InputLineCount ? 0 : pair.Second;
}

// The item of the set that is being worked on, -1 when there is none on the line.
int FindWorkItem(const EntryPlace& place, int line) {
    if (place.Set == nullptr) return -1;
    for (int item = 0; item < ItemCount; ++item) {
        if (place.Set->ItemLayout[item].Line == line) return item;
    }
    return -1;
}

// Looks for the latest value first: the values handed over for the entry's own line, then the
// buffers of the set being worked on, then the plan. Rows past the last year count as 0, such as
// the one after the year end that FindRow can yield.
double ValueOf(const EntryPlace& place, const EntryCell& cell) {
    const Plan& plan = place.Household;
    if (cell.Row > plan.LastYearIndex()) return 0;
    const bool own = cell.Dsi == place.Dsi && cell.Line == place.Line && !place.Values.empty();
    if (own) return place.Values[static_cast<std::size_t>(cell.Row)];
    if (place.Set != nullptr && cell.Dsi == place.Set->Dsi) {
        const int item = FindWorkItem(place, cell.Line);
        if (item >= 0) return place.Set->ItemValues(item, cell.Row);
    }
    return plan.GetSetLineValue(plan.FindSetLine(cell.Line, cell.Dsi), cell.Row);
}

// The set that is being worked on counts before the plan has it, too.
template <typename Visit>
void ForEachSetOn(const EntryPlace& place, int line, Visit visit) {
    const Plan& plan = place.Household;
    // Tells whether the plan already has the set being worked on, so that it is visited once and
    // not left out or counted twice.
    bool stored = false;
    for (const int s : plan.SetLinesOf(line)) {
        const int dsi = plan.SetLine(s).Dsi;
        stored |= place.Set != nullptr && dsi == place.Set->Dsi;
        visit(dsi);
    }
    if (!stored && FindWorkItem(place, line) >= 0) visit(place.Set->Dsi);
}

// Calls visit for each cell that the reference covers in a row; Cells and Value both rest on it,
// so they agree on what is read.
template <typename Visit>
void ForEachCell(const EntryReference& reference, const EntryPlace& place, int row, Visit visit) {
    const int line = SummedLine(reference.Line);
    if (reference.OneSet) {
        visit(EntryCell{reference.Line, reference.Dsi == 0 ? place.Dsi : reference.Dsi, row});
    } else if (reference.Line == Line::ClientLumpSum || reference.Line == Line::SpouseLumpSum) {
        ForEachSetOn(place, reference.Line, [&](int dsi) {
            const double year = ValueOf(place, {reference.Line, dsi, LumpSumField::Year});
            // The rows of a lump sum are fields, not years, so the year field decides whether it
            // falls in the row. With a first plan year of 2030, a lump sum in 2032 belongs to row
            // 3.
            if (year - place.Household.FirstPlanYear() + 1 != row) return;
            visit(EntryCell{reference.Line, dsi, LumpSumField::Taxable});
        });
    } else if (line != 0) {
        ForEachSetOn(place, line, [&](int dsi) { visit(EntryCell{line, dsi, row}); });
    }
}

}  // namespace

// Sets the row and returns an empty text, or returns the problem that keeps the reference from
// being read.
std::string EntryReference::FindRow(const EntryPlace& place, int& row) const {
    const Plan& plan = place.Household;
    if (Kind == '\\') {
        // The value that these sets have at the end of a year stands one row later.
        const bool yearEnd = OneSet && (Line == Line::Stocks || Line == Line::PartnershipUnits);
        const int lastYear = plan.CalendarYear(plan.PlanYears());
        // The year end of the last year would stand in a row past the plan. Its year is within the
        // range tested below, so it needs a test of its own.
        if (yearEnd && Year == lastYear) {
            return "Cannot use last year of plan with set:" + std::to_string(Line);
        }
        if (Year < plan.FirstPlanYear() || Year > lastYear) return RefusedValue;
        // Row 1 is the first plan year: with a plan from 2030, the year 2032 is row 3, or row 4
        // for a value at the year end.
        row = Year - plan.FirstPlanYear() + 1 + (yearEnd ? 1 : 0);
        return {};
    }
    // "?173:" is the item's own amount for living costs alone; elsewhere it would be nothing.
    if (OneSet && Dsi == 0 && place.Set != nullptr && FindWorkItem(place, Line) < 0 &&
        plan.FindSetLine(Line, place.Dsi) == 0) {
        return std::string(RefusedValue) + ". The number here is " + std::to_string(place.Line);
    }
    // "#" reads the row before, which the first row doesn't have.
    row = Kind == '#' ? place.Row - 1 : place.Row;
    return row < 0 ? "Can't use # on first column" : "";
}

std::vector<EntryCell> EntryReference::Cells(const EntryPlace& place, int row) const {
    std::vector<EntryCell> cells;
    ForEachCell(*this, place, row, [&](const EntryCell& cell) {
        // A cell that Value reads from the base plan is left out, so an entry that refers to its
        // own line there isn't listed as depending on itself.
        if (!IsOfBase(place, cell)) cells.push_back(cell);
    });
    return cells;
}

double EntryReference::Value(const EntryPlace& place, int row) const {
    const Plan& plan = place.Household;
    const auto planned = [&](const EntryCell& cell) {
        const int base = plan.FindSetLine(Profile::CommonData, cell.Line, cell.Dsi);
        return plan.GetSetLineValue(base, cell.Row);
    };
    double sum = 0;
    ForEachCell(*this, place, row, [&](const EntryCell& cell) {
        // Each cell is decided by itself, so a sum can take the entry's own cell from the base
        // plan and the others from the profile being worked on.
        sum += IsOfBase(place, cell) ? planned(cell) : ValueOf(place, cell);
    });
    return sum;
}

// The year before is its own: "#26:*1.02" grows from there.
bool EntryReference::IsOfBase(const EntryPlace& place, const EntryCell& cell) const {
    // In a what-if profile, a reference to the entry's own cell means the amount in the base plan;
    // otherwise the entry would refer to itself. This needs a set that the base plan has too, and
    // a set that exists in the profile alone reads its own value.
    const Plan& plan = place.Household;
    return Kind != '#' && cell.Line == place.Line && cell.Dsi == place.Dsi &&
           plan.CurrentProfile != Profile::CommonData &&
           plan.FindSetLine(Profile::CommonData, place.SetType, place.Dsi) != 0;
}

// --- Computing --------------------------------------------------------------------------------

namespace {

// With 200 in the row before, %5 gives 210, >50 gives 250 and <50 gives 150. For a field that
// can't be negative, <300 gives 0 instead of -100. With a base of 1000, @10 gives 300. In a rate
// field, % gives the number itself.
double AidedValue(char aid, double number, const EntryPlace& place) {
    switch (aid) {
        case '%':
            return place.Kind == FieldKind::Rate ? number : (number / 100 + 1) * place.Before;
        case '>':
            return place.Before + number;
        case '<':
            return place.Kind == FieldKind::NotNegative ? NotNegative(place.Before - number)
                                                        : place.Before - number;
        default:
            return number * place.Base / 100 + place.Before;
    }
}

}  // namespace

EntryValue EntryFormula::Compute(const EntryPlace& place) const {
    if (!problem_.empty()) return {0, false, problem_};
    // An empty entry is reported as empty, which is not the same as an entry of 0.
    if (steps_.empty()) return {0, true, {}};

    std::array<double, 3 * DeepestLevel> operands;  // each level keeps a sum and a product
    double* top = operands.data() - 1;
    for (const Step& step : steps_) {
        switch (step.Kind) {
            case Operation::Number:
                *++top = step.Number;
                continue;
            case Operation::Aid:
                *++top = AidedValue(step.Aid, step.Number, place);
                continue;
            // The value on the stack takes the place of a written number, so "%(2+3)" works as %5
            // does.
            case Operation::AsPercent:
                *top = AidedValue('%', *top, place);
                continue;
            case Operation::Negate:
                *top = -*top;
                continue;
            case Operation::Reference: {
                const auto& reference = references_[static_cast<std::size_t>(step.Number)];
                int row = 0;
                std::string problem = reference.FindRow(place, row);
                // One reference that can't be read ends the whole computation with its message.
                if (!problem.empty()) return {0, false, std::move(problem)};
                *++top = reference.Value(place, row);
                continue;
            }
            default:
                break;
        }
        // The second operand lies on top and is taken off; the first stays in place and receives
        // the result. For 8-3, 3 is taken off and 8 becomes 5.
        const double second = *top--;
        if (step.Kind == Operation::Add) *top += second;
        if (step.Kind == Operation::Subtract) *top -= second;
        if (step.Kind == Operation::Multiply) *top *= second;
        if (step.Kind == Operation::Divide) {
            if (second == 0) return {0, false, "Division by 0"};
            *top /= second;
        }
    }
    // Written as a negation so that an undefined number, for which every comparison is false, is
    // refused along with those that are too large.
    if (!(std::abs(*top) <= LargestEntry)) return {0, false, RefusedValue};
    return {WithoutNoise(*top), false, {}};
}

EntryValue ComputeField(const EntryFormula& formula, const EntryPlace& place) {
    EntryValue value = formula.Compute(place);
    // Empty entries and problems pass through without being checked against the field.
    if (value.Empty || !value.Problem.empty()) return value;
    const Field field{place.Household, place.SetType, place.Line, place.Kind};
    const auto accepted = AcceptFieldValue(field, value.Number);
    if (accepted) {
        // The number that the field hands back is the one that counts, not the one computed.
        value.Number = *accepted;
        return value;
    }
    // Tries the amount without its sign to choose the message: if -500 is refused but 500 would be
    // taken, the sign is named as the reason.
    const bool isOnlyNegative = value.Number < 0 && AcceptFieldValue(field, -value.Number);
    return {0, false,
            isOnlyNegative ? "Invalid entry. Negative amounts aren't taken here" : RefusedValue};
}

// Puts the problem on one line and the entry below it, under its label or under "Entry" when it
// has none.
std::string DescribeProblem(const std::string& problem, const std::string& label,
                            const std::string& entry) {
    return problem + CrLf + (label.empty() ? "Entry" : label) + ": " + entry;
}

}  // namespace zintra
