// Makes a letter of a text with names in braces and of the values that they stand for.
//
//   Dear {CLIENT},
//   {IF DEBTS_F}You owe {DEBTS_F}.{ELSE}You have no debts.{ENDIF}
//   {INCLUDE Closing}
//
// What stands behind a command on its line, the end of the line included, belongs to the part that
// the command opens or ends. Only INCLUDE waits until its line is printed.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "platform/files.h"
#include "reports/scripts/letter.h"
#include "reports/scripts/letter_value.h"
#include "reports/scripts/script_files.h"
#include "reports/scripts/script_mistake.h"

namespace zintra {

struct MergedLetter {
    LetterParagraphs Paragraphs;
    std::vector<LetterTable> Tables;
    std::vector<ScriptMistake> Mistakes;  // each is also marked in the text: "***[...]***"
};

// What a letter includes: a text to be merged (see script_files.h), or a report as it is.
using LetterPart = std::variant<ScriptFile, Letter>;
using LetterParts = std::function<std::optional<LetterPart>(const std::string& name)>;
LetterParts TextsOnDisk(const Files& disk);

MergedLetter MergeLetter(const ScriptFile& text, const std::vector<LetterValue>& values,
                         const LetterParts& others);

// The two lines of a data file: names, and below them the values, parted by commas. A quoted value
// is a text. Where their numbers differ, `problem` says so.
std::vector<LetterValue> ReadLetterData(std::string_view data, std::string& problem);

}  // namespace zintra
