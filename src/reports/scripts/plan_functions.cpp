#include "reports/scripts/plan_functions.h"

#include <algorithm>
#include <cmath>

#include "core/characteristics.h"
#include "core/names.h"
#include "core/own_categories.h"
#include "core/station/station.h"
#include "platform/number.h"
#include "platform/text.h"
#include "reports/coverage.h"

namespace zintra {

namespace {

// --- Selections ---------------------------------------------------------------------------------

struct Selected {
    int Number;
    int Sign;
};
using Selection = std::vector<Selected>;

struct Bounds {
    int Lowest;
    int Highest;
};

int WholeNumber(double value) {
    constexpr double kFar = 1e9;
    return RoundToInt(std::clamp(value, -kFar, kFar));
}

Selection Select(ScriptScope& scope, const ScriptValue& chosen, std::string_view usual,
                 Bounds bounds) {
    const ScriptValue& list = chosen.Is(ValueKind::Null) ? scope.Setting(usual) : chosen;
    const int firstYear = scope.Household().FirstPlanYear();
    const bool areColumns = bounds.Lowest == 0;
    Selection selection;
    for (const double element : list.Elements()) {
        const int code = WholeNumber(element);
        int number = std::abs(code);
        if (areColumns && number >= firstYear) number -= firstYear - 1;
        if (number < bounds.Lowest || number > bounds.Highest) continue;
        selection.push_back({number, code < 0 && !areColumns ? -1 : 1});
    }
    return selection;
}

Selection SelectLines(ScriptScope& scope, const ScriptValue& lines, int last) {
    return Select(scope, lines, "CURSETS", {1, last});
}
Selection SelectSets(ScriptScope& scope, const ScriptValue& sets) {
    return Select(scope, sets, "CURINPUTS", {1, scope.Household().NextDsi - 1});
}
Selection SelectYears(ScriptScope& scope, const ScriptValue& years) {
    return Select(scope, years, "CURCOLUMNS", {0, scope.Household().LastYearIndex()});
}

// From 0; a case that there isn't stands for the current one.
int CaseOf(ScriptScope& scope, ScriptValue value) {
    ConvertValueKind(value, ValueKind::Number);
    const bool isCase = value.Number >= 1 && value.Number <= scope.Household().CaseCount;
    return WholeNumber(isCase ? value.Number : scope.Setting("CURALTERN").Number) - 1;
}

int SetLineOf(ScriptScope& scope, int line, int dsi, int planCase) {
    Plan& plan = scope.Household();
    const int mask = CaseCodes[static_cast<std::size_t>(planCase)];
    return plan.FindSetLineInCase(line, dsi, mask);
}

constexpr int kLastInputLine = InputLineCount - 1;

// --- Results of the analyses --------------------------------------------------------------------

double ResultOf(ScriptScope& scope, ResultTable table, int planCase, int column, int row) {
    const ComputationResults& results = scope.Run().Results;
    const Grid<double>& values = results.Table(table, planCase);
    if (values.Rows() > 0) {
        return column < values.Rows() && row < values.Columns() ? values(column, row) : 0;
    }
    try {
        return results.GetAuxValue(static_cast<int>(table), planCase, column, row);
    } catch (const RuntimeError& missing) {  // says which analysis hasn't run
        throw ScriptEnd(missing.what());
    }
}

template <typename ValueAt>
ScriptValue SumByColumn(ScriptScope& scope, const Selection& rows, const Selection& columns,
                        ValueAt valueAt) {
    scope.Spend(rows.size() * columns.size());
    std::vector<double> sums;
    for (const Selected& column : columns) {
        double sum = 0;
        for (const Selected& row : rows) sum += row.Sign * valueAt(row.Number, column.Number);
        sums.push_back(sum);
    }
    return ScriptValue::OfNumbers(std::move(sums));
}

}  // namespace

ScriptValue Summary(ScriptScope& scope, ScriptOperands& operands) {
    return SumByColumn(
        scope, SelectLines(scope, operands[0], LineCount - 1), SelectYears(scope, operands[1]),
        [&](int line, int year) { return ShownLineValue(scope.Household(), line, year); });
}

ScriptValue CapitalNeeds(ScriptScope& scope, ScriptOperands& operands) {
    constexpr int kLastRow = 304;
    constexpr int kLastColumn = 109;
    constexpr int kYearlyRows = 200;  // from here on the table of the years has the rows
    const int planCase = CaseOf(scope, operands[2]);
    return SumByColumn(
        scope, Select(scope, operands[0], "CURCNITEM", {0, kLastRow}),
        Select(scope, operands[1], "CURCOLUMNS", {0, kLastColumn}), [&](int row, int column) {
            return row <= kYearlyRows
                       ? ResultOf(scope, ResultTable::CapitalNeeds, planCase, column, row)
                       : ResultOf(scope, ResultTable::CapitalNeedsYears, planCase, column,
                                  row - kYearlyRows);
        });
}

ScriptValue EstateResults(ScriptScope& scope, ScriptOperands& operands) {
    constexpr int kLastRow = 50;
    constexpr int kLastColumn = 4;
    const int planCase = CaseOf(scope, operands[2]);
    return SumByColumn(scope, Select(scope, operands[0], "CURESTITEM", {0, kLastRow}),
                       Select(scope, operands[1], "CURESTCOLUMNS", {0, kLastColumn}),
                       [&](int row, int column) {
                           return ResultOf(scope, ResultTable::Estate, planCase, column, row);
                       });
}

// --- Data sets ----------------------------------------------------------------------------------

namespace {

// Calls `add` with the place of each selected data set and the signed values of its years.
template <typename Add>
void ForEachSetValue(ScriptScope& scope, const ScriptOperands& operands, Add add) {
    const Selection lines = SelectLines(scope, operands[0], kLastInputLine);
    const Selection sets = SelectSets(scope, operands[1]);
    const Selection years = SelectYears(scope, operands[2]);
    const int planCase = CaseOf(scope, operands[3]);
    for (const Selected& line : lines) {
        scope.Spend(sets.size() * (years.size() + 1));
        for (std::size_t i = 0; i < sets.size(); ++i) {
            const int setLine = SetLineOf(scope, line.Number, sets[i].Number, planCase);
            if (setLine == 0) continue;
            for (std::size_t j = 0; j < years.size(); ++j) {
                add(i, j,
                    line.Sign * sets[i].Sign *
                        ShownSetValue(scope.Household(), line.Number, setLine, years[j].Number));
            }
        }
    }
}

}  // namespace

ScriptValue Detail(ScriptScope& scope, ScriptOperands& operands) {
    std::vector<double> sums(SelectYears(scope, operands[2]).size());
    ForEachSetValue(scope, operands,
                    [&](std::size_t, std::size_t year, double value) { sums[year] += value; });
    return ScriptValue::OfNumbers(std::move(sums));
}

ScriptValue DetailByInput(ScriptScope& scope, ScriptOperands& operands) {
    std::vector<double> sums(SelectSets(scope, operands[1]).size());
    ForEachSetValue(scope, operands,
                    [&](std::size_t set, std::size_t, double value) { sums[set] += value; });
    return ScriptValue::OfNumbers(std::move(sums));
}

// The identification and the plan's own data (lines 1 to 24) have one set, which needs no naming.
ScriptValue Entered(ScriptScope& scope, ScriptOperands& operands) {
    Plan& plan = scope.Household();
    const Selection lines = SelectLines(scope, operands[0], kLastInputLine);
    if (lines.empty()) return std::string();
    const int line = lines.front().Number;
    int setLine = 0;
    if (line <= Line::PersonalDates) {
        setLine = plan.SetDirectory(line).First;
    } else if (const Selection sets = SelectSets(scope, operands[1]); !sets.empty()) {
        setLine = SetLineOf(scope, line, sets.front().Number, CaseOf(scope, operands[3]));
    }
    const auto textOf = [&](int entry) {
        return setLine == 0 ? std::string() : plan.GetSetLineText(setLine, line, entry);
    };
    if (line <= Line::FootNotes) return textOf(0);
    std::vector<std::string> texts;
    for (const Selected& year : SelectYears(scope, operands[2]))
        texts.push_back(textOf(year.Number));
    scope.Spend(texts.size());
    return texts.empty() ? std::string() : ScriptValue::OfTexts(std::move(texts));
}

ScriptValue Inputs(ScriptScope& scope, ScriptOperands& operands) {
    const Plan& plan = scope.Household();
    const int type = WholeNumber(operands[0].Number);
    std::vector<double> sets;
    if (type >= 1 && type <= kLastInputLine) {
        for (int setLine = plan.SetDirectory(type).First; setLine != 0;
             setLine = plan.SetLine(setLine).Next) {
            sets.push_back(plan.SetLine(setLine).Dsi);
        }
    }
    scope.Spend(sets.size());
    return ScriptValue::OfNumbers(std::move(sets));
}

// --- Names --------------------------------------------------------------------------------------

ScriptValue LineName(ScriptScope& scope, ScriptOperands& operands) {
    const int line = WholeNumber(operands[0].Number);
    return ShownLineName(scope.Household(), line);
}

ScriptValue SetName(ScriptScope& scope, ScriptOperands& operands) {
    const Plan& plan = scope.Household();
    const int type = WholeNumber(operands[0].Number);
    const int dsi = WholeNumber(operands[1].Number);
    const bool mayExist = type >= 1 && type <= kLastInputLine && dsi >= 1 && dsi < plan.NextDsi;
    const int setLine = mayExist ? plan.FindSetLine(type, dsi) : 0;
    return setLine != 0 ? GetSetCaption(plan, setLine) : LineName(scope, operands);
}

// --- What an asset counts as --------------------------------------------------------------------

namespace {

// 0 for what is no asset. Its characteristics don't tell: there are none before any is entered.
int AssetTypeOf(const Plan& plan, int dsi) {
    for (int type = Line::BeginningCash; type <= Line::Annuities; ++type) {
        // Life insurance has its cash value on such a line too.
        const int setLine = plan.FindSetLine(type, dsi);
        if (setLine != 0 && plan.SetLine(setLine).SetType == type) return type;
        // Investments of excess cash count as what they are invested in.
        const int balance = plan.FindSetLine(type + BalanceOffset, dsi);
        const int fund = balance == 0 ? 0 : std::abs(plan.SetLine(balance).SetType);
        if (fund == Line::ExcessCashFund || fund == Line::SpecificInvestments) return type;
    }
    return 0;
}

// A code of each selected asset. Sets that aren't assets have none.
template <typename Code>
ScriptValue OfAssets(ScriptScope& scope, const ScriptOperands& operands, Code codeOf) {
    Plan& plan = scope.Household();
    std::vector<double> codes;
    for (const Selected& set : SelectSets(scope, operands[0])) {
        const int type = AssetTypeOf(plan, set.Number);
        codes.push_back(type != 0 ? codeOf(type, set.Number) : 0);
    }
    scope.Spend(codes.size());
    return ScriptValue::OfNumbers(std::move(codes));
}

// A characteristic, or the usual one of its kind.
template <typename Usual>
ScriptValue OfAssets(ScriptScope& scope, const ScriptOperands& operands, int field, Usual usual) {
    return OfAssets(scope, operands, [&](int type, int dsi) -> double {
        const double entered = std::trunc(Characteristic(scope.Household(), dsi, field));
        return entered != 0 ? entered : usual(type, dsi);
    });
}

}  // namespace

ScriptValue AssetCategory(ScriptScope& scope, ScriptOperands& operands) {
    return OfAssets(scope, operands, [&](int type, int dsi) {
        return AssetCategoryOf(scope.Household(), type, dsi);
    });
}

ScriptValue AssetRisk(ScriptScope& scope, ScriptOperands& operands) {
    return OfAssets(scope, operands, CharacteristicsField::Risk, [&](int type, int dsi) {
        return UsualClassOf(scope.Household(), type, dsi).Risk;
    });
}

ScriptValue AssetOwner(ScriptScope& scope, ScriptOperands& operands) {
    constexpr int kLastOwner = 10;
    const int ofPlan = WholeNumber(std::trunc(
        scope.Household().GetLineValue(Line::MiscPlanningInfo, PlanningField::DefaultOwner)));
    const int usual = ofPlan >= 1 && ofPlan <= kLastOwner ? ofPlan : OwnerCode::Client;
    return OfAssets(scope, operands, CharacteristicsField::Owner, [&](int, int) { return usual; });
}

}  // namespace zintra
