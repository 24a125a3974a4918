// An entry text taken apart once, to be computed for every row that it fills.
//
//   12.5          a number; + - * / and parentheses as usual
//   %5 >100 <100  the row before and 5 percent more, 100 more, 100 less
//   @5            the row before plus 5 percent of the row before the entry (simple interest)
//   ?26:3         the value that set 3 has on line 26 in the same year; ?26 the sum of all sets
//   #26:3         the same, one year earlier
//   \ 2020 26:3   the same, in 2020; only at the beginning of an entry
//   ?26:          the same of its own set. What a scenario has of its own reads the base plan there
//   %?26:3        a value of the plan as the percentage; %( ) a computed one
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/entry_texts.h"
#include "core/loaded_set.h"
#include "core/plan.h"

namespace zintra {

struct EntryValue {
    double Number = 0;
    bool Empty = false;   // nothing was entered
    std::string Problem;  // what can't be read; the value then isn't to be used
};

// The row for which an entry is computed, with the values that it can read.
struct EntryPlace {
    Plan& Household;
    const LoadedSet* Set = nullptr;  // its work values stand for those of the plan
    int SetType = 0;
    int Dsi = 0;
    int Line = 0;                         // of the item
    std::span<const double> Values = {};  // of the item, by row
    int Row = 0;
    int Kind = 0;       // field kind of the row
    double Before = 0;  // the amount from which the row goes on
    double Base = 0;    // the one from which its entry started
};

// One value that an entry reads: a row of a line of one data set.
struct EntryCell {
    int Line;
    int Dsi;
    int Row;
};

struct EntryReference {
    char Kind;  // "?", "#" or "\"
    int Line;
    int Dsi;      // 0 means the set of the entry
    bool OneSet;  // else the sum of all sets
    int Year;     // of a dated reference

    // Where it reads, or what is wrong with that.
    std::string FindRow(const EntryPlace& place, int& row) const;
    std::vector<EntryCell> Cells(const EntryPlace& place, int row) const;  // of its own profile
    double Value(const EntryPlace& place, int row) const;

  private:
    // In a scenario an entry that refers to its own item means the base plan's: "?26:*0.8" is 80 %
    // of it.
    bool IsOfBase(const EntryPlace& place, const EntryCell& cell) const;
};

class EntryFormula {
  public:
    explicit EntryFormula(std::string_view text);

    EntryValue Compute(const EntryPlace& place) const;

    const std::string& Problem() const { return problem_; }
    const std::vector<EntryReference>& References() const { return references_; }
    bool ReadsRowBefore() const { return readsRowBefore_; }
    bool ReadsBase() const { return readsBase_; }

    static constexpr int DeepestLevel = 20;  // of parentheses

  private:
    friend class EntryParser;
    enum class Operation {
        Number,
        Aid,
        Reference,
        Negate,
        AsPercent,
        Add,
        Subtract,
        Multiply,
        Divide
    };
    struct Step {
        Operation Kind;
        double Number = 0;  // or place of the reference
        char Aid = 0;
    };

    std::vector<Step> steps_;  // operands come before their operator
    std::vector<EntryReference> references_;
    std::string problem_;
    bool readsRowBefore_ = false;
    bool readsBase_ = false;
};

// The value, if the row's field takes it.
EntryValue ComputeField(const EntryFormula& formula, const EntryPlace& place);

inline constexpr const char* RefusedValue = "Invalid entry";
// Larger ones are slips of the hand, and years of growth could take their results out of range.
inline constexpr double LargestEntry = 1e15;
inline constexpr const char* CircularEntry = "The entry refers back to itself";
// The problem with the row and the entry that it is about.
std::string DescribeProblem(const std::string& problem, const std::string& label,
                            const std::string& entry);

}  // namespace zintra
