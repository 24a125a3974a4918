#include "reports/scripts/report_script.h"

#include <algorithm>
#include <utility>

#include "platform/text.h"

namespace zintra {

namespace {

// What follows a verb.
enum class Argument {
    Nothing,
    Value,
    OptionalValue,
    Values,        // any number, parted by commas
    Assignment,    // NAME = value
    Name,          // of a routine
    WordAndValue,  // NEW PREFIX + "S001.TMP"
};

struct Verb {
    std::string_view Name;
    ScriptVerb Kind;
    Argument Takes;
};

constexpr Verb kVerbs[] = {
    {"SET", ScriptVerb::Set, Argument::Assignment},
    {"INCLUDE", ScriptVerb::Include, Argument::Value},
    {"FOR", ScriptVerb::For, Argument::Assignment},
    {"NEXT", ScriptVerb::Next, Argument::Nothing},
    {"IF", ScriptVerb::If, Argument::Value},
    {"ELSE", ScriptVerb::Else, Argument::Nothing},
    {"ENDIF", ScriptVerb::EndIf, Argument::Nothing},
    {"ROUTINE", ScriptVerb::Routine, Argument::Name},
    {"ENDROUTINE", ScriptVerb::EndRoutine, Argument::Nothing},
    {"RETURN", ScriptVerb::Return, Argument::Nothing},
    {"CALL", ScriptVerb::Call, Argument::Name},
    {"TABLEPRINT", ScriptVerb::TablePrint, Argument::Values},
    {"TABLE", ScriptVerb::Table, Argument::Value},
    {"ENDTABLE", ScriptVerb::EndTable, Argument::Nothing},
    {"SECTION", ScriptVerb::Section, Argument::Value},
    {"COMMENT", ScriptVerb::Comment, Argument::Nothing},
    {"REM", ScriptVerb::Comment, Argument::Nothing},
    {"PRINTSUBTOTAL", ScriptVerb::PrintSubtotal, Argument::Nothing},
    {"PRINTTOTAL", ScriptVerb::PrintTotal, Argument::Nothing},
    {"COLUMNTITLES", ScriptVerb::ColumnTitles, Argument::Values},
    {"ENDLINE", ScriptVerb::EndLine, Argument::Nothing},
    {"EOL", ScriptVerb::EndLine, Argument::Nothing},
    {"ENDPAGE", ScriptVerb::EndPage, Argument::Nothing},
    {"EXPORT", ScriptVerb::Export, Argument::Values},
    {"REQUIRES", ScriptVerb::Comment, Argument::Nothing},
    {"OUTFILE", ScriptVerb::OutFile, Argument::WordAndValue},
    {"CANCEL", ScriptVerb::Cancel, Argument::OptionalValue},
    {"ALSOMAKE", ScriptVerb::AlsoMake, Argument::Values},
    {"INTERFACE", ScriptVerb::Interface, Argument::WordAndValue},
};

constexpr std::string_view kBlanks = " \t";

// The words up to the first blank, and what is left behind it.
std::pair<std::string_view, std::string_view> SplitWord(std::string_view text) {
    const std::size_t end = std::min(text.find_first_of(kBlanks), text.size());
    const std::size_t next = std::min(text.find_first_not_of(kBlanks, end), text.size());
    return {text.substr(0, end), text.substr(next)};
}

bool IsName(std::string_view text) {
    constexpr std::string_view kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    return !text.empty() && kLetters.find(text.front()) != text.npos &&
           std::ranges::all_of(text, [&](char c) {
               return kLetters.find(c) != kLetters.npos || (c >= '0' && c <= '9');
           });
}

}  // namespace

// --- Parser -------------------------------------------------------------------------------------

class ScriptParser {
  public:
    explicit ScriptParser(ReportScript& script) : script_(script) {}

    void Parse(std::string_view text) {
        while (!text.empty()) {
            ++line_;
            const std::size_t end = std::min(text.find('\n'), text.size());
            std::string_view line = text.substr(0, end);
            if (line.ends_with('\r')) line.remove_suffix(1);
            ParseLine(line);
            text.remove_prefix(std::min(end + 1, text.size()));
        }
        for (const Block& block : open_) {
            Complain(block.Place, block.Name + " without its end");
            script_.statements_[block.Statement].Jump = script_.statements_.size();
        }
        std::ranges::stable_sort(script_.mistakes_, {}, &ScriptMistake::Place);
    }

  private:
    struct Block {
        ScriptVerb Verb;
        std::string Name;
        std::size_t Statement;
        TextPlace Place;
    };

    void Complain(const TextPlace& place, const std::string& text) {
        script_.mistakes_.push_back({script_.name_, place, text});
    }

    // Blanks before the first character of a line are there for the reader. Without a closing brace
    // a statement ends with its line.
    void ParseLine(std::string_view line) {
        std::size_t at = std::min(line.find_first_not_of(kBlanks), line.size());
        while (at < line.size()) {
            const std::size_t brace = std::min(line.find('{', at), line.size());
            AddText(line.substr(at, brace - at), at);
            if (brace == line.size()) return;
            const std::size_t end = std::min(line.find('}', brace), line.size());
            const TextPlace place = PlaceOf(brace);
            const std::size_t begin = std::min(line.find_first_not_of(kBlanks, brace + 1), end);
            try {
                AddStatement(line.substr(begin, end - begin), begin, place);
            } catch (const ScriptProblem& problem) {
                Complain({line_, problem.Column}, problem.what());
            }
            at = end + 1;
        }
    }

    TextPlace PlaceOf(std::size_t offset) const { return {line_, static_cast<int>(offset) + 1}; }

    ScriptStatement& Add(ScriptVerb verb, const TextPlace& place) {
        ScriptStatement& statement = script_.statements_.emplace_back();
        statement.Verb = verb;
        statement.Place = place;
        return statement;
    }

    void AddText(std::string_view text, std::size_t offset) {
        if (text.find_first_not_of(kBlanks) == text.npos) return;
        Add(ScriptVerb::Print, PlaceOf(offset)).Text = text;
    }

    void AddStatement(std::string_view text, std::size_t offset, const TextPlace& place) {
        const auto [word, argument] = SplitWord(text);
        const Verb* verb = std::ranges::find(kVerbs, UpperCase(word), &Verb::Name);
        if (verb == std::end(kVerbs)) {
            ScriptExpression shown = ScriptExpression::Parse(text, PlaceOf(offset).Column);
            Add(ScriptVerb::Show, place).Expressions.push_back(std::move(shown));
            return;
        }
        if (verb->Kind == ScriptVerb::Comment) return;
        // The statement stands even when its argument is wrong: blocks have to match.
        const std::size_t statement = script_.statements_.size();
        Add(verb->Kind, place);
        LinkBlock(*verb, statement);
        script_.statements_[statement].IsWrong = true;
        TakeArgument(verb->Takes, argument,
                     PlaceOf(static_cast<std::size_t>(argument.data() - text.data()) + offset),
                     script_.statements_[statement]);
        script_.statements_[statement].IsWrong = false;
    }

    // --- Arguments ---------------------------------------------------------------------------

    void TakeArgument(Argument kind, std::string_view text, const TextPlace& place,
                      ScriptStatement& statement) {
        const auto take = [&](std::string_view expression) {
            const auto skipped = static_cast<int>(expression.data() - text.data());
            return ScriptExpression::Parse(expression, place.Column + skipped);
        };
        switch (kind) {
            case Argument::Nothing:
                break;
            case Argument::OptionalValue:
                if (Trim(text).empty()) break;
                [[fallthrough]];
            case Argument::Value:
                statement.Expressions.push_back(take(text));
                break;
            case Argument::Values:
                statement.Expressions = ScriptExpression::ParseList(text, place.Column);
                break;
            case Argument::Name:
                statement.Text = UpperCase(Trim(text));
                break;
            case Argument::Assignment: {
                const std::size_t sign = text.find('=');
                if (sign == text.npos) throw ScriptProblem(place.Column, "Equal Sign Required");
                statement.Text = VariableName(text.substr(0, sign), place.Column);
                statement.Expressions.push_back(take(text.substr(sign + 1)));
                break;
            }
            case Argument::WordAndValue: {
                const auto [word, value] = SplitWord(text);
                statement.Text = UpperCase(word);
                if (!Trim(value).empty()) statement.Expressions.push_back(take(value));
                break;
            }
        }
    }

    static std::string VariableName(std::string_view text, int column) {
        std::string name = UpperCase(Trim(text));
        if (!IsName(name)) {
            throw ScriptProblem(column, "the name of a variable has letters and digits only");
        }
        if (IsReservedWord(name)) throw ScriptProblem(column, "Reserved Word");
        return name;
    }

    // --- Blocks ------------------------------------------------------------------------------

    void LinkBlock(const Verb& verb, std::size_t statement) {
        switch (verb.Kind) {
            case ScriptVerb::For:
            case ScriptVerb::If:
            case ScriptVerb::Routine:
            case ScriptVerb::Table:
                open_.push_back({verb.Kind, std::string(verb.Name), statement,
                                 script_.statements_[statement].Place});
                break;
            case ScriptVerb::Next:
                Close({ScriptVerb::For}, "Next without For", statement);
                break;
            case ScriptVerb::Else:
                if (!Close({ScriptVerb::If}, "ELSE without IF", statement)) return;
                open_.push_back(
                    {verb.Kind, "ELSE", statement, script_.statements_[statement].Place});
                break;
            case ScriptVerb::EndIf:
                Close({ScriptVerb::If, ScriptVerb::Else}, "ENDIF without IF", statement);
                break;
            case ScriptVerb::EndRoutine:
                Close({ScriptVerb::Routine}, "ENDROUTINE without ROUTINE", statement);
                break;
            case ScriptVerb::EndTable:
                Close({ScriptVerb::Table}, "ENDTABLE without TABLE", statement);
                break;
            default:
                break;
        }
    }

    // The beginning jumps behind the end, the end back behind the beginning.
    bool Close(std::initializer_list<ScriptVerb> begins, const char* problem, std::size_t end) {
        if (open_.empty() || std::ranges::find(begins, open_.back().Verb) == begins.end()) {
            std::string text = problem;
            if (!open_.empty()) text += " Nests:";
            for (auto block = open_.rbegin(); block != open_.rend(); ++block) {
                text += block->Name + " ";
            }
            Complain(script_.statements_[end].Place, std::string(TrimRight(text)));
            return false;
        }
        const std::size_t begin = open_.back().Statement;
        script_.statements_[begin].Jump = end + 1;
        script_.statements_[end].Jump = begin + 1;
        open_.pop_back();
        return true;
    }

    ReportScript& script_;
    int line_ = 0;
    std::vector<Block> open_;
};

ReportScript::ReportScript(std::string name, std::string_view text) : name_(std::move(name)) {
    ScriptParser(*this).Parse(text);
}

}  // namespace zintra
