// The values that a letter can name, from CLIENT to EST_SHRINKPCT: a table
// (data/letters/fields.tsv) says which lines of the plan each is made of, and how.
#pragma once

#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "reports/report_run.h"
#include "reports/scripts/letter_value.h"

namespace zintra {

class LetterYears;

enum class LetterForm { Text, Amount, AmountOrZero, Words, Number, Percent, End };

struct LetterField {
    struct SignedLine {
        int Number;
        int Sign;
    };
    using Lines = std::vector<SignedLine>;
    // A number is written in the form of the field, a text stands as it is.
    using Result = std::variant<double, std::string>;
    using Rule = Result (*)(const LetterYears& years, const LetterField& field);

    std::string Name;
    LetterForm Form = LetterForm::Text;
    Rule Find = nullptr;
    bool OfLastYear = false;  // where the rule is about one year; else of the first
    Lines Of;
    Lines ComparedWith;
};

// Raises BadFileContent, with the row, for a rule or a form that there isn't.
std::vector<LetterField> ReadLetterFields(std::string_view table);

// All of them, in the order of the table. The plan's own letter texts are looked for: the planner
// hears of those that are missing, and RuntimeError is raised without the main one.
std::vector<LetterValue> FillLetterFields(ReportRun& run, const std::vector<LetterField>& fields);

}  // namespace zintra
