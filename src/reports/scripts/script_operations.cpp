// The operators and functions of the script language, a row for each.
#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>

#include "core/station/station.h"
#include "platform/number.h"
#include "platform/text.h"
#include "reports/scripts/plan_functions.h"
#include "reports/scripts/script_expression.h"

namespace zintra {

namespace {

using Operands = ScriptOperands;
using Numbers = std::vector<double>;

// Gives no column; ScriptExpression::Compute catches the error and adds that of the operation.
[[noreturn]] void Refuse(const std::string& text) {
    throw RuntimeError(ErrorNumber::InvalidCall, text);
}

// Keeps infinities and NaN out of the values: (-8) ^ 0.5 has no real result and is refused here
// like an overflow.
double CheckedNumber(double result) {
    if (!std::isfinite(result)) Refuse("the result is too large");
    return result;
}

void CheckLength(std::size_t count) {
    if (count > LongestArray) Refuse("array too large to store");
}

constexpr std::size_t kLongestText = 1 << 16;
void CheckTextLength(std::size_t length) {
    if (length > kLongestText) Refuse("the text is too long");
}

double Whole(double value) {
    return RoundToInt(value);
}

// --- Numbers, one by one ------------------------------------------------------------------------

using OnePair = double (*)(double, double);

// The shorter list goes on with zeros; a single number meets every element.
ScriptValue ByElement(ScriptScope& scope, const ScriptValue& a, const ScriptValue& b,
                      OnePair operation) {
    if (!a.Is(ValueKind::Numbers) && !b.Is(ValueKind::Numbers)) {
        return CheckedNumber(operation(a.Single(), b.Single()));
    }
    const auto elementOf = [](const ScriptValue& value, std::size_t place) {
        if (!value.Is(ValueKind::Numbers)) return value.Single();
        return place < value.Numbers.size() ? value.Numbers[place] : 0;
    };
    // The length comes from the lists alone, as long as a single number keeps Numbers empty. 1, 2,
    // 3 times the single 10 gives 10, 20, 30; times the list 10, 20 it gives 10, 40, 0.
    Numbers results(std::max(a.Numbers.size(), b.Numbers.size()));
    scope.Spend(results.size());
    for (std::size_t i = 0; i < results.size(); ++i) {
        results[i] = CheckedNumber(operation(elementOf(a, i), elementOf(b, i)));
    }
    return ScriptValue::OfNumbers(std::move(results));
}

template <double (*operation)(double, double)>
ScriptValue Pairwise(ScriptScope& scope, Operands& operands) {
    return ByElement(scope, operands[0], operands[1], operation);
}

double Power(double a, double b) {
    return std::pow(a, b);
}
double Product(double a, double b) {
    return a * b;
}
double Sum(double a, double b) {
    return a + b;
}
double Difference(double a, double b) {
    return a - b;
}
// A share of nothing is nothing.
double Quotient(double a, double b) {
    // Without the test CheckedNumber would refuse the result, and one zero in a list would stop
    // the whole expression.
    return b == 0 ? 0 : a / b;
}
double WholeQuotient(double a, double b) {
    return Whole(b) == 0 ? 0 : std::trunc(Whole(a) / Whole(b));
}
double Remainder(double a, double b) {
    return Whole(b) == 0 ? 0 : std::fmod(Whole(a), Whole(b));
}
double And(double a, double b) {
    // Works bit by bit: 6 AND 3 is 2, but 1 AND 2 is 0 though neither of them is.
    return RoundToInt(a) & RoundToInt(b);
}
double Or(double a, double b) {
    return RoundToInt(a) | RoundToInt(b);
}
double Smaller(double a, double b) {
    return a < b ? a : b;
}
double Larger(double a, double b) {
    return a > b ? a : b;
}

// Changes the list in place and moves it out, which is allowed because Compute fills the operands
// anew for each step. CheckedNumber isn't needed: none of the three operations used here makes a
// finite number infinite.
template <double (*operation)(double)>
ScriptValue Each(ScriptScope& scope, Operands& operands) {
    ScriptValue& value = operands[0];
    if (!value.Is(ValueKind::Numbers)) return operation(value.Single());
    scope.Spend(value.Numbers.size());
    std::ranges::transform(value.Numbers, value.Numbers.begin(), operation);
    return std::move(value);
}
double Negative(double a) {
    return -a;
}
double Complement(double a) {
    return ~RoundToInt(a);
}
double Magnitude(double a) {
    return std::abs(a);
}

// --- Comparisons --------------------------------------------------------------------------------

// Figures that differ in their rounding alone are equal.
template <typename Compare>
double CompareNumbers(double a, double b) {
    // float keeps 24 bits, about 7 digits: 0.1 + 0.2 equals 0.3 here, and 16777216 equals
    // 16777217.
    return TruthValue(Compare()(static_cast<float>(a), static_cast<float>(b)));
}

std::vector<std::string> TextsOf(const ScriptValue& value) {
    return value.Is(ValueKind::Texts) ? value.Texts : std::vector<std::string>{value.Text};
}

// A text that meets a number counts by the number at its beginning.
void MatchKinds(ScriptValue& a, ScriptValue& b) {
    // Only a text that meets something else needs work. The side that isn't a text is converted;
    // the text is left as it is.
    if (a.Is(ValueKind::Text) == b.Is(ValueKind::Text)) return;
    const std::string problem =
        ConvertValueKind(a.Is(ValueKind::Text) ? b : a, ValueKind::Number | ValueKind::Text);
    if (!problem.empty()) Refuse(problem);
}

// Leaves numbers to ByElement and compares texts itself, with a truth value for each place. Lists
// of texts meet only their like, which is tested first because MatchKinds looks at single texts
// alone.
template <typename Compare>
ScriptValue Comparison(ScriptScope& scope, Operands& operands) {
    ScriptValue& a = operands[0];
    ScriptValue& b = operands[1];
    if (a.Is(ValueKind::Texts) != b.Is(ValueKind::Texts)) Refuse("type mismatch");
    MatchKinds(a, b);
    if (!a.Is(ValueKind::Text | ValueKind::Texts) || !b.Is(ValueKind::Text | ValueKind::Texts)) {
        return ByElement(scope, a, b, CompareNumbers<Compare>);
    }
    std::vector<std::string> left = TextsOf(a);
    std::vector<std::string> right = TextsOf(b);
    const std::size_t count = std::max(left.size(), right.size());
    // The shorter side goes on with empty texts: for the lists A, B and A, B, C the last pair is
    // an empty text and C.
    left.resize(count);
    right.resize(count);
    scope.Spend(count);
    Numbers results;
    for (std::size_t i = 0; i < count; ++i)
        results.push_back(TruthValue(Compare()(left[i], right[i])));
    return ScriptValue::OfNumbers(std::move(results));
}

// --- Texts --------------------------------------------------------------------------------------

// PREFIX + "S001.TMP" names a file of this station. Its letter tells the report that it belongs to.
std::string JoinFileName(const std::string& prefix, const std::string& name) {
    // S001.TMP becomes S001a.TMP behind the prefix: the first four characters, the letter, the
    // last four. min keeps the subtraction from wrapping round for shorter names.
    constexpr std::size_t kPart = 4;
    const std::size_t extension = name.size() - std::min(name.size(), kPart);
    return prefix + name.substr(0, kPart) + "a" + name.substr(extension);
}

ScriptValue Plus(ScriptScope& scope, Operands& operands) {
    ScriptValue& a = operands[0];
    ScriptValue& b = operands[1];
    MatchKinds(a, b);
    if (!a.Is(ValueKind::Text) || !b.Is(ValueKind::Text)) return ByElement(scope, a, b, Sum);
    CheckTextLength(a.Text.size() + b.Text.size());
    scope.Spend((a.Text.size() + b.Text.size()) / 64);
    // Goes by the text alone: however the left side was computed, if it equals the station's
    // prefix, a file name is built.
    if (a.Text == scope.Household().Station().StationPrefix) return JoinFileName(a.Text, b.Text);
    return a.Text + b.Text;
}

template <std::string (*format)(double, std::string_view)>
ScriptValue Formatted(ScriptScope& scope, Operands& operands) {
    const ScriptValue& value = operands[0];
    const ScriptValue& formats = operands[1];
    if (!formats.Is(ValueKind::Text | ValueKind::Texts)) Refuse("invalid type");
    if (value.Is(ValueKind::Text | ValueKind::Texts)) return value;
    std::vector<std::string> texts;
    std::size_t length = 0;
    for (const double number : value.Elements()) {
        texts.push_back(format(number, TextsOf(formats).front()));
        length += texts.back().size();
        // The length is summed over all elements and tested inside the loop, so a long list stops
        // as soon as the limit is passed.
        CheckTextLength(length);
        scope.Spend(1 + TextsOf(formats).front().size() / 8);
    }
    return ScriptValue::OfTexts(std::move(texts));
}

ScriptValue Possessive(ScriptScope& scope, Operands& operands) {
    if (!operands[0].Is(ValueKind::Text | ValueKind::Texts)) Refuse("not an alpha or alpha list");
    std::vector<std::string> texts = TextsOf(operands[0]);
    scope.Spend(texts.size());
    for (std::string& text : texts) text = PossessiveForm(text);
    return ScriptValue::OfTexts(std::move(texts));
}

// --- Arrays -------------------------------------------------------------------------------------

// What all arguments hold; those of the last one come first.
Numbers AllElements(ScriptScope& scope, const Operands& operands) {
    // back() needs at least one operand, which ReadArguments sees to. The order shows in Unique:
    // UNIQUE(ARRAY(1, 2), ARRAY(3, 4)) gives 3, 4, 1, 2.
    Numbers all = operands.back().Elements();
    for (std::size_t i = 0; i + 1 < operands.size(); ++i) {
        const Numbers more = operands[i].Elements();
        all.insert(all.end(), more.begin(), more.end());
    }
    scope.Spend(all.size());
    return all;
}

ScriptValue Total(ScriptScope& scope, Operands& operands) {
    const Numbers all = AllElements(scope, operands);
    return CheckedNumber(std::accumulate(all.begin(), all.end(), 0.0));
}
ScriptValue Any(ScriptScope& scope, Operands& operands) {
    const Numbers all = AllElements(scope, operands);
    return std::accumulate(all.begin(), all.end(), 0.0, Or);
}
ScriptValue Every(ScriptScope& scope, Operands& operands) {
    const Numbers all = AllElements(scope, operands);
    // Starts from -1, where all bits are set, so the first And keeps its number: EVERY(6, 3) is 2.
    // An empty list gives -1, while Any gives 0 for it.
    return std::accumulate(all.begin(), all.end(), -1.0, And);
}
ScriptValue Largest(ScriptScope& scope, Operands& operands) {
    const Numbers all = AllElements(scope, operands);
    return all.empty() ? 0 : *std::ranges::max_element(all);
}
ScriptValue Smallest(ScriptScope& scope, Operands& operands) {
    const Numbers all = AllElements(scope, operands);
    return all.empty() ? 0 : *std::ranges::min_element(all);
}

ScriptValue Unique(ScriptScope& scope, Operands& operands) {
    Numbers distinct;
    for (const double element : AllElements(scope, operands)) {
        scope.Spend(distinct.size() / 8);
        if (std::ranges::find(distinct, element) == distinct.end()) distinct.push_back(element);
    }
    CheckLength(distinct.size());
    return ScriptValue::OfNumbers(std::move(distinct));
}

template <double (*operation)(double, double)>
ScriptValue Fold(ScriptScope& scope, Operands& operands) {
    // Goes place by place, unlike Largest: MAX of the lists 1, 5 and 4, 2 is 4, 5, where LARGEST
    // gives 5. A shorter list counts as zeros in ByElement, so -1, -2, -4 and -3, -5 give -1, -2,
    // 0.
    ScriptValue result = std::move(operands.back());
    for (std::size_t i = 0; i + 1 < operands.size(); ++i) {
        result = ByElement(scope, operands[i], result, operation);
    }
    return result;
}

// An array among the arguments counts as 0: & joins arrays.
ScriptValue ArrayOf(ScriptScope&, Operands& operands) {
    Numbers numbers;
    for (const ScriptValue& operand : operands) numbers.push_back(operand.Number);
    return ScriptValue::OfNumbers(std::move(numbers));
}

ScriptValue Count(ScriptScope&, Operands& operands) {
    double count = 0;
    for (const ScriptValue& operand : operands) {
        count += operand.Is(ValueKind::Numbers) ? static_cast<double>(operand.Numbers.size()) : 1;
    }
    return count;
}

ScriptValue Join(ScriptScope& scope, Operands& operands) {
    // Numbers is read without asking for the kind, since the table row has Compute bring both
    // sides to lists.
    Numbers joined = std::move(operands[0].Numbers);
    joined.insert(joined.end(), operands[1].Numbers.begin(), operands[1].Numbers.end());
    CheckLength(joined.size());
    scope.Spend(joined.size());
    return ScriptValue::Array(std::move(joined));
}

ScriptValue Range(ScriptScope& scope, Operands& operands) {
    const double first = operands[0].Number;
    const double last = operands[1].Number;
    const double count = scope.Step == 0 ? LongestArray : (last - first) / scope.Step;
    // The test is >= because the loop makes one element more than count. A step of 0 would never
    // reach the end, so it is given the limit and refused here as well.
    if (count >= static_cast<double>(LongestArray)) Refuse("array too large to store");
    Numbers range;
    // 163 TO 175 by 1 has a count of 12 and gives 13 numbers; 0 TO 12 by 5 has 2.4 and gives 0, 5,
    // 10. If the step leads away from the end, count is negative and the list stays empty.
    for (int i = 0; i <= count; ++i) range.push_back(first + i * scope.Step);
    scope.Spend(range.size());
    return ScriptValue::OfNumbers(std::move(range));
}

ScriptValue SetStep(ScriptScope& scope, Operands& operands) {
    // STEP ranks just above TO, so in 1 TO 10 STEP 3 it runs first: it leaves 3 in the scope and
    // hands on the 10, and Range then gives 1, 4, 7, 10. Range only reads the step and leaves it
    // in the scope.
    scope.Step = RoundToInt16(operands[1].Number);
    return std::move(operands[0]);
}

template <bool kept>
ScriptValue Filter(ScriptScope& scope, Operands& operands) {
    const Numbers& others = operands[1].Numbers;
    scope.Spend(operands[0].Numbers.size() * (1 + others.size() / 8));
    std::erase_if(operands[0].Numbers, [&](double element) {
        // IN erases what isn't found and NOTIN what is. Order and repetitions of the left list
        // stay: of 1, 2, 3, 2, IN with 3, 2 leaves 2, 3, 2.
        return (std::ranges::find(others, element) != others.end()) != kept;
    });
    return ScriptValue::OfNumbers(std::move(operands[0].Numbers));
}

ScriptValue Matching(ScriptScope& scope, Operands& operands) {
    const Numbers& elements = operands[0].Numbers;
    const Numbers& mask = operands[1].Numbers;
    Numbers chosen;
    // With X = 2, 5, 4, X MATCHING X > 3 gives 5, 4, as the comparison ranks higher and is made
    // first. What lies beyond the shorter list is dropped.
    for (std::size_t i = 0; i < std::min(elements.size(), mask.size()); ++i) {
        if (mask[i] != 0) chosen.push_back(elements[i]);
    }
    scope.Spend(mask.size());
    return ScriptValue::OfNumbers(std::move(chosen));
}

// X(2) is the second element, X(-2) the same with its sign turned. Behind the end stands the last.
ScriptValue Select(ScriptScope& scope, Operands& operands) {
    const Numbers elements = operands.front().Elements();
    Numbers chosen;
    for (const double place : operands.back().Elements()) {
        const auto count = static_cast<double>(elements.size());
        // Rounded first, then limited to the length: of 10, 20, 30, place 5 gives 30. Place 0
        // gives 0, and so does each place of an empty list, where both limits are 0; index - 1
        // would wrap round there.
        const double at = std::clamp(std::nearbyint(place), -count, count);
        const auto index = static_cast<std::size_t>(std::abs(at));
        chosen.push_back(index == 0 ? 0 : at < 0 ? -elements[index - 1] : elements[index - 1]);
    }
    scope.Spend(chosen.size());
    return ScriptValue::OfNumbers(std::move(chosen));
}

// The places of the elements, the smallest first.
template <typename Element>
ScriptValue SortingPlaces(ScriptScope& scope, const std::vector<Element>& elements) {
    // Sorts places instead of elements: 30, 10, 20 gives 2, 3, 1. They count from 1 as in Select,
    // so X(ORDER(X)) is X sorted. Equal elements keep their order, as the sort is stable.
    std::vector<std::size_t> order(elements.size());
    std::iota(order.begin(), order.end(), std::size_t{0});
    std::ranges::stable_sort(order, {}, [&](std::size_t place) { return elements[place]; });
    scope.Spend(16 * order.size());
    Numbers places;
    for (const std::size_t place : order) places.push_back(static_cast<double>(place + 1));
    return ScriptValue::OfNumbers(std::move(places));
}

ScriptValue Order(ScriptScope& scope, Operands& operands) {
    const ScriptValue& list = operands[0];
    if (list.Is(ValueKind::Numbers)) return SortingPlaces(scope, list.Numbers);
    if (!list.Is(ValueKind::Text | ValueKind::Texts)) Refuse("not an array or alpha list");
    return SortingPlaces(scope, TextsOf(list));
}

// Adds values into numbered sums: ACCUMULATE(ARRAY(5,7), ARRAY(3,-1)) gives -7, 0, 5.
ScriptValue Accumulate(ScriptScope& scope, Operands& operands) {
    const Numbers values = operands[0].Elements();
    const Numbers places = operands[1].Elements();
    if (values.size() != places.size()) Refuse("arrays must be of equal size");
    constexpr double kLastSum = 2000;
    Numbers sums;
    for (std::size_t i = 0; i < values.size(); ++i) {
        const double place = std::abs(places[i]);
        // Place 0 means that the value goes into no sum. The limit is tested before the resize, so
        // a large place can't ask for a huge list. Values with the same place add up.
        if (place == 0) continue;
        if (place > kLastSum || place != std::trunc(place)) {
            Refuse("values in index array must be integers");
        }
        const auto index = static_cast<std::size_t>(place);
        if (sums.size() < index) sums.resize(index);
        sums[index - 1] += places[i] < 0 ? -values[i] : values[i];
    }
    scope.Spend(values.size() + sums.size());
    return ScriptValue::OfNumbers(std::move(sums));
}

// --- Tables -------------------------------------------------------------------------------------

constexpr int kNull = ValueKind::Null;
constexpr int kNumber = ValueKind::Number;
constexpr int kNumbers = ValueKind::Number | ValueKind::Numbers;
// Null among the kinds lets ReadArguments accept fewer arguments than declared.
constexpr int kSelection = kNull | kNumbers;
constexpr int kArray = ValueKind::Numbers;
constexpr int kText = ValueKind::Text;
constexpr int kList = ValueKind::Texts;

// Ranks decide the grouping: 1 TO 3 * 2 is 2, 4, 6 with a step of 1, and F comes last, so it
// formats the whole sum in A + B F "0". Each rank must be above kRankOfComma, or the parser would
// never take the operator. Names are in capitals because those of tokens are.
constexpr ScriptOperation kOperators[] = {
    {"^", 950, 2, kNumbers, Pairwise<Power>},
    {"STEP", 881, 2, kNumber, SetStep},
    {"TO", 880, 2, kNumber, Range},
    {"&", 870, 2, kArray, Join},
    {"*", 850, 2, kNumbers, Pairwise<Product>},
    {"/", 850, 2, kNumbers, Pairwise<Quotient>},
    {"\\", 800, 2, kNumbers, Pairwise<WholeQuotient>},
    {"MOD", 750, 2, kNumbers, Pairwise<Remainder>},
    {"+", 700, 2, kNumbers | kText, Plus},
    {"-", 700, 2, kNumbers, Pairwise<Difference>},
    {"=", 600, 2, kNumbers | kText | kList, Comparison<std::equal_to<>>},
    {">", 600, 2, kNumbers | kText | kList, Comparison<std::greater<>>},
    {"<", 600, 2, kNumbers | kText | kList, Comparison<std::less<>>},
    {">=", 600, 2, kNumbers | kText | kList, Comparison<std::greater_equal<>>},
    {"=>", 600, 2, kNumbers | kText | kList, Comparison<std::greater_equal<>>},
    {"<=", 600, 2, kNumbers | kText | kList, Comparison<std::less_equal<>>},
    {"=<", 600, 2, kNumbers | kText | kList, Comparison<std::less_equal<>>},
    {"<>", 600, 2, kNumbers | kText | kList, Comparison<std::not_equal_to<>>},
    {"><", 600, 2, kNumbers | kText | kList, Comparison<std::not_equal_to<>>},
    {"AND", 500, 2, kNumbers, Pairwise<And>},
    {"OR", 450, 2, kNumbers, Pairwise<Or>},
    {"IN", 430, 2, kArray, Filter<true>},
    {"NOTIN", 430, 2, kArray, Filter<false>},
    {"MATCHING", 420, 2, kArray, Matching},
    {"F", 20, 2, kNumbers | kText | kList, Formatted<FormatValue>},
    {"FD", 20, 2, kNumbers | kText | kList, Formatted<FormatDateValue>},
};

// -2 ^ 2 is -4, since ^ binds tighter, while -1 TO 3 starts at -1. NOT ranks below the comparisons
// and above AND, so NOT A = B turns the result of the comparison.
constexpr ScriptOperation kPrefixes[] = {
    {"-", 900, 1, kNumbers, Each<Negative>},
    {"NOT", 550, 1, kNumbers, Each<Complement>},
};

// The parser doesn't look at the rank of a function, and 0 operands means one or more. A new row
// also takes its name away from variables, so scripts that use it as one can no longer be read.
constexpr ScriptOperation kFunctions[] = {
    {"ABS", 0, 1, kNumbers, Each<Magnitude>},
    {"ACCUMULATE", 0, 2, kNumbers, Accumulate},
    {"ANY", 0, 0, kNumbers, Any},
    {"ARRAY", 0, 0, kNumbers, ArrayOf},
    {"ASSETTYPE", 0, 2, kSelection, AssetCategory},
    {"CAPNEEDS", 0, 3, kSelection, CapitalNeeds},
    {"COUNT", 0, 0, kSelection | kText, Count},
    {"DEFAULTNAME", 0, 1, kNumber, LineName},
    {"DETAIL", 0, 4, kSelection, Detail},
    {"DETAILBYINPUT", 0, 4, kSelection, DetailByInput},
    {"ENTERED", 0, 4, kSelection, Entered},
    {"ESTATE", 0, 3, kSelection, EstateResults},
    {"EVERY", 0, 0, kNumbers, Every},
    {"INPUTS", 0, 1, kNumber, Inputs},
    {"LARGEST", 0, 0, kNumbers | kList, Largest},
    {"MAX", 0, 0, kNumbers, Fold<Larger>},
    {"MIN", 0, 0, kNumbers, Fold<Smaller>},
    {"NAME", 0, 2, kNumber, SetName},
    {"ORDER", 0, 1, kArray | kList, Order},
    {"OWNERGROUP", 0, 2, kSelection, AssetOwner},
    {"POSSESSIVE", 0, 1, kList, Possessive},
    {"RISKLEVEL", 0, 2, kSelection, AssetRisk},
    {"SMALLEST", 0, 0, kNumbers | kList, Smallest},
    {"SUM", 0, 0, kNumbers, Total},
    {"SUMMARY", 0, 3, kSelection, Summary},
    {"UNIQUE", 0, 0, kNumbers, Unique},
};

template <std::size_t count>
const ScriptOperation* Find(const ScriptOperation (&operations)[count], std::string_view name) {
    const auto* found = std::ranges::find(operations, name, &ScriptOperation::Name);
    return found == std::end(operations) ? nullptr : found;
}

}  // namespace

// Kept out of the function table, so no script can call it by name. With 0 declared operands
// ReadArguments skips the count check; what was read before the parenthesis is the first operand.
const ScriptOperation ElementSelection{"", 0, 0, kSelection, Select};

const ScriptOperation* FindOperator(std::string_view name) {
    return Find(kOperators, name);
}
// The minus sign has a row in both tables: the parser asks here where an operand begins, and
// FindOperator where one has ended.
const ScriptOperation* FindPrefix(std::string_view name) {
    return Find(kPrefixes, name);
}
const ScriptOperation* FindFunction(std::string_view name) {
    return Find(kFunctions, name);
}

bool IsReservedWord(std::string_view name) {
    return FindOperator(name) != nullptr || FindPrefix(name) != nullptr ||
           FindFunction(name) != nullptr;
}

}  // namespace zintra
