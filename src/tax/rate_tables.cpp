#include "tax/rate_tables.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "core/names.h"
#include "core/station/station.h"
#include "platform/number.h"
#include "platform/text.h"
#include "tax/indexing.h"
#include "tax/rate_file.h"
#include "tax/tax_law.h"

namespace zintra {

namespace {

using BracketList = std::vector<BracketRecord>;

// --- Columns ----------------------------------------------------------------------------------

// The column of a schedule that serves a filing status, 0 for none.
int RateColumn(int taxType, FilingStatus status) {
    const bool separate = status == FilingStatus::MarriedSeparate;
    const bool joint = FilesJointly(status);
    if (taxType == TaxType::TenYearAveraging) return 1;  // by the single one, whatever the status
    if (status == FilingStatus::None) return 0;
    if (taxType == TaxType::MinimumTaxRates) return separate ? 2 : 1;
    if (taxType == TaxType::MinimumTaxExemption) return separate ? 3 : joint ? 2 : 1;
    return joint ? 2 : static_cast<int>(status) + 1;
}

// Separate filers have half of the minimum tax amounts of the column before theirs.
bool TakesHalf(int taxType, int column) {
    return (taxType == TaxType::MinimumTaxRates && column == 2) ||
           (taxType == TaxType::MinimumTaxExemption && column == 3);
}

// --- Indexing ---------------------------------------------------------------------------------

struct PriceYears {
    IndexSeries Series;
    int From;
    int To;
};

// The prices that raise a bracket of a schedule. Those of the income tax follow the prices of
// the year before, and each act since 1993 has set the base year of its own brackets.
PriceYears PricesFor(int taxType, const RateSchedule& schedule, int bracket, bool top, int year) {
    const int base = top ? schedule.SecondBaseYear : schedule.BaseYear;
    const int target = year - schedule.Lag;
    switch (taxType) {
        case TaxType::IncomeTax:
            if (year >= 2013) return {IndexSeries::From2012, base - 1, target - 1};
            if (top) return {IndexSeries::From1993, base - 1, target - 1};
            if (year < 2004) return {IndexSeries::From1992, base, target};
            return {bracket < 2 ? IndexSeries::From2002 : IndexSeries::From1992, base - 1,
                    target - 1};
        case TaxType::MinimumTaxRates:
        case TaxType::MinimumTaxExemption:
            return {IndexSeries::From2011, base, target};
        default:
            return {IndexSeries::From1983, base, target};
    }
}

double GrowthOf(const Plan& plan, int taxType, const RateSchedule& schedule, int bracket,
                int lastBracket, int year) {
    // The act of 2003 put one more bracket under the top ones.
    const bool oneMore = taxType == TaxType::IncomeTax && year >= 2004 && year <= 2012;
    const bool top = schedule.TopBrackets > 0 &&
                     bracket > lastBracket - schedule.TopBrackets - (oneMore ? 1 : 0);
    if ((top ? schedule.SecondBaseYear : schedule.BaseYear) + schedule.Lag >= year) return 1;

    const PriceYears prices = PricesFor(taxType, schedule, bracket, top, year);
    const int from = MaxInt(prices.From, plan.Index.BaseYear(prices.Series));
    if (!plan.Index.Holds(prices.Series, prices.To) || prices.To < from) return 1;
    return plan.Index.Factor(prices.Series, plan.CurrentCase, prices.To) /
           plan.Index.Factor(prices.Series, plan.CurrentCase, from);
}

double RoundLimit(double limit, double step, int rounding) {
    if (rounding == RateFile::RoundUp) return step * std::ceil(limit / step);
    if (rounding == RateFile::RoundDown) return step * std::floor(limit / step);
    return RoundToMultiple(limit, step);
}

// From 2013 on the first bracket of single and separate filers is half the joint one, the second
// joint bracket twice the single one; other amounts of separate filers go by half the step.
double StepShare(int taxType, int bracket, int column, int year) {
    if (taxType != TaxType::IncomeTax || year < 2013 || bracket < 1 || column > 4) return 1;
    static constexpr double Shares[3][4] = {{0.5, 1, 1, 0.5}, {1, 2, 1, 1}, {1, 1, 1, 0.5}};
    return Shares[MinInt(bracket, 3) - 1][column - 1];
}

void JoinBrackets(BracketList& brackets) {
    for (std::size_t bracket = 1; bracket < brackets.size(); ++bracket) {
        brackets[bracket].LowerLimit = brackets[bracket - 1].UpperLimit;
    }
    ComputeBracketBases(brackets);
}

// Published limits stay as they are, base taxes included.
BracketList IndexedBrackets(const Plan& plan, const RateTable& table, int column, int year) {
    const RateSchedule& schedule = table.ForYear(year);
    BracketList brackets = schedule.Column(column);
    const int last = static_cast<int>(brackets.size()) - 1;
    bool changed = false;
    for (int bracket = 0; bracket < last; ++bracket) {
        const double growth = GrowthOf(plan, table.TaxType, schedule, bracket, last, year);
        if (growth <= 1) continue;
        double& limit = brackets[static_cast<std::size_t>(bracket)].UpperLimit;
        const double step = schedule.Step * StepShare(table.TaxType, bracket, column, year);
        limit = RoundLimit(growth * limit, step, schedule.Rounding);
        changed = true;
    }
    if (changed) JoinBrackets(brackets);
    return brackets;
}

BracketList MinimumTaxExemption(const Plan& plan, const RateTable& table, int column, int year) {
    const bool half = TakesHalf(table.TaxType, column);
    const RateSchedule& schedule = table.ForYear(year);
    const BracketList& stored = schedule.Column(half ? column - 1 : column);
    if (stored.size() < 2) return stored;
    const double growth =
        GrowthOf(plan, table.TaxType, schedule, 1, static_cast<int>(stored.size()) - 1, year);
    const auto amount = [&](double published) {
        const double indexed =
            growth > 1 ? RoundLimit(growth * published, schedule.Step, schedule.Rounding)
                       : published;
        return half ? indexed / 2 : indexed;
    };
    return MinimumTaxExemptionBrackets(amount(stored[1].BaseTax), amount(stored[1].UpperLimit));
}

BracketList MinimumTaxRates(const Plan& plan, const RateTable& table, int column, int year) {
    if (!TakesHalf(table.TaxType, column)) return IndexedBrackets(plan, table, column, year);
    BracketList brackets = IndexedBrackets(plan, table, column - 1, year);
    for (std::size_t bracket = 0; bracket + 1 < brackets.size(); ++bracket) {
        brackets[bracket].UpperLimit /= 2;
    }
    JoinBrackets(brackets);
    return brackets;
}

// Planners' own files may hold the joint amounts from before the act of 2003, which made the 15 %
// bracket of joint returns twice the single one, and gave separate filers the single one.
void ApplyMarriageRelief(const Plan& plan, const RateTable& table, int column, int year,
                         BracketList& brackets) {
    if (year < 2003 || year > 2012 || (column != 2 && column != 4)) return;
    const BracketList single = IndexedBrackets(plan, table, 1, year);
    if (single.size() < 4 || brackets.size() < 4 || brackets[2].Rate != 15) return;
    brackets[2].UpperLimit = single[2].UpperLimit * (column == 2 ? 2 : 1);
    JoinBrackets(brackets);
}

// The act of 2001 cut each rate that was in force in 2000, with a new bracket at the lower and at
// the upper end, and lengthened the 15 % bracket of couples. Both can be taken back from 2013 on;
// the other limits are the same with and without the act. `before` is the schedule of 2000.
void RevertActOf2001(const Plan& plan, const RateTable& table, const BracketList& before,
                     int column, int year, BracketList& brackets) {
    if (Reverts(plan, TaxLawSwitch::TaxRates)) {
        for (std::size_t bracket = 1; bracket < brackets.size(); ++bracket) {
            const std::size_t old = std::clamp<std::size_t>(bracket - 1, 1, before.size() - 1);
            brackets[bracket].Rate = before[old].Rate;
        }
    }
    const bool ofCouple = column == 2 || column == 4;
    if (ofCouple && Reverts(plan, TaxLawSwitch::Bracket15)) {
        const double share = before[1].UpperLimit / before[2].UpperLimit;
        // Published schedules have no step; the last one, which grows with prices, has.
        const double step = table.Schedules.back().Step * StepShare(table.TaxType, 3, column, year);
        brackets[2].UpperLimit =
            RoundLimit(share * brackets[3].UpperLimit, step, RateFile::RoundDown);
    }
    JoinBrackets(brackets);
}

// --- Files ------------------------------------------------------------------------------------

const char* ShippedFile(const Plan& plan, int year) {
    if (year <= 2000) return "KT711.QVN";
    return year <= 2012 && LeavesOutActOf2003(plan) ? "KT702.QVN" : "KT700.QVN";
}

// The entry of the plan's rate files that names one for this tax type, 0 for none.
int OwnFileEntry(int taxType) {
    return taxType == TaxType::IncomeTax ? 1 : taxType == TaxType::MinimumTaxRates ? 4 : 0;
}

std::string OwnFileName(const Plan& plan, int taxType) {
    return std::string(Trim(GetSetTypeText(plan, Line::TaxRateFiles, OwnFileEntry(taxType))));
}

std::optional<Path> FindOwnFile(const Files& disk, std::string name) {
    if (name.find('.') == std::string::npos) name += ".TTB";
    return disk.FindDataFile(Utf8FromText(name));
}

RateTable LoadOwnTable(const Files& disk, const std::string& name, int taxType) {
    const std::optional<Path> path = FindOwnFile(disk, name);
    const std::optional<std::string> content = path ? disk.TryRead(*path) : std::nullopt;
    if (!content) throw RuntimeError(ErrorNumber::FileNotFound, "File not found");

    RateTable table = ReadOwnRateTable(*content, taxType);
    const std::size_t columns = taxType == TaxType::IncomeTax ? 4 : 1;
    if (table.Schedules.front().Columns.size() < columns) {
        throw RuntimeError(ErrorNumber::BadFileContent, "Invalid or damaged rate file");
    }
    return table;
}

}  // namespace

std::string StateOfOwnRateFiles(const Plan& plan) {
    std::string state;
    for (const int taxType : {TaxType::IncomeTax, TaxType::MinimumTaxRates}) {
        const std::string name = OwnFileName(plan, taxType);
        const auto file = name.empty() ? std::nullopt : FindOwnFile(plan.Station().Disk, name);
        if (!file) continue;
        std::error_code ignored;
        const auto written = std::filesystem::last_write_time(*file, ignored);
        state += file->native() + ' ' + std::to_string(written.time_since_epoch().count()) + '\n';
    }
    return state;
}

// --- Tables of a run ----------------------------------------------------------------------------

struct RateTables::Cache {
    explicit Cache(Plan& plan) : Household(plan) {}

    Plan& Household;
    std::map<std::pair<std::string_view, int>, RateTable> Shipped;  // by file and tax type
    std::map<int, std::optional<RateTable>> Own;  // by tax type; nothing where none can be used
    std::unordered_map<int, BracketList> Prepared;

    const RateTable& ShippedTable(int taxType, int year) {
        const std::string_view file = ShippedFile(Household, year);
        const auto known = Shipped.find({file, taxType});
        if (known != Shipped.end()) return known->second;
        const std::string content = Household.Station().Disk.ReadProgramFile(file);
        try {
            return Shipped.emplace(std::pair(file, taxType), ReadShippedRateTable(content, taxType))
                .first->second;
        } catch (const RuntimeError& error) {
            throw RuntimeError(error.Number(), std::string(file) + ": " + error.what());
        }
    }

    // The planner's own table, if he named one that is fit for use. Says so once when it isn't.
    const RateTable* OwnTable(int taxType) {
        if (OwnFileEntry(taxType) == 0) return nullptr;
        const auto [place, isNew] = Own.try_emplace(taxType);
        std::optional<RateTable>& table = place->second;
        if (isNew) {
            const std::string name = OwnFileName(Household, taxType);
            if (!name.empty()) table = TryOwnTable(name, taxType);
        }
        return table ? &*table : nullptr;
    }

    std::optional<RateTable> TryOwnTable(const std::string& name, int taxType) {
        Station& station = Household.Station();
        try {
            return LoadOwnTable(station.Disk, name, taxType);
        } catch (const RuntimeError& error) {
            station.Planner().ShowErrorMessage(
                std::string("Cannot use ") + CrLf + error.what() +
                ". Standard rate table will be used in computations");
            return std::nullopt;
        }
    }

    bool RevertsRates() const {
        return Reverts(Household, TaxLawSwitch::TaxRates) ||
               Reverts(Household, TaxLawSwitch::Bracket15);
    }

    BracketList Build(int taxType, int column, int year) {
        if (column < 1) return {BracketRecord{}};
        const RateTable* own = OwnTable(taxType);
        const RateTable& table = own != nullptr ? *own : ShippedTable(taxType, year);
        if (taxType == TaxType::MinimumTaxExemption) {
            return MinimumTaxExemption(Household, table, column, year);
        }
        if (taxType == TaxType::MinimumTaxRates) {
            return MinimumTaxRates(Household, table, column, year);
        }
        BracketList brackets = IndexedBrackets(Household, table, column, year);
        if (own != nullptr) {
            ApplyMarriageRelief(Household, table, column, year, brackets);
        } else if (taxType == TaxType::IncomeTax && year >= 2013 && RevertsRates()) {
            constexpr int kBeforeTheAct = 2000;
            const RateSchedule& before =
                ShippedTable(taxType, kBeforeTheAct).ForYear(kBeforeTheAct);
            RevertActOf2001(Household, table, before.Column(column), column, year, brackets);
        }
        return brackets;
    }
};

RateTables::RateTables(Plan& plan) : cache_(std::make_unique<Cache>(plan)) {}

RateTables::~RateTables() = default;

std::span<const BracketRecord> RateTables::Brackets(int taxType, FilingStatus status, int year) {
    return Brackets(taxType, RateColumn(taxType, status), year);
}

std::span<const BracketRecord> RateTables::Brackets(int taxType, int column, int year) {
    // Years take four digits, columns one; the two cases of a plan have their own inflation.
    const int key = ((taxType * 10 + column) * 2 + cache_->Household.CurrentCase) * 10000 + year;
    const auto known = cache_->Prepared.find(key);
    if (known != cache_->Prepared.end()) return known->second;
    return cache_->Prepared.emplace(key, cache_->Build(taxType, column, year)).first->second;
}

}  // namespace zintra
