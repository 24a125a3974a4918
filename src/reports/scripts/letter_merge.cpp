#include "reports/scripts/letter_merge.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <utility>

#include "platform/number.h"
#include "platform/text.h"
#include "reports/scripts/letter_texts.h"
#include "reports/scripts/script_value.h"

namespace zintra {

namespace {

constexpr char kOpening = '{';
constexpr char kClosing = '}';
constexpr char kFormFeed = '\f';
constexpr char kEndOfText = '\x1A';

// Letters of former versions mark commands with other signs. The first of them also stands behind
// titles, as a registered trademark: only in pairs they are a command.
std::string WithBraces(std::string_view text) {
    constexpr char kOldOpening = '\xAE';
    constexpr char kOldClosing = '\xAF';
    std::string line(text);
    std::vector<std::size_t> open;
    for (std::size_t i = 0; i < line.size(); ++i) {
        if (line[i] == kOldOpening) open.push_back(i);
        if (line[i] != kOldClosing || open.empty()) continue;
        line[open.back()] = kOpening;
        line[i] = kClosing;
        open.pop_back();
    }
    return line;
}
bool IsOperator(char c) {
    return c == '<' || c == '>' || c == '=';
}

// The parts of a text between the separators that stand outside of quotes.
std::vector<std::string_view> SplitOutsideQuotes(std::string_view text,
                                                 std::string_view separator) {
    std::vector<std::string_view> parts;
    bool quoted = false;
    std::size_t begin = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        quoted = quoted != (text[i] == QuoteChar);
        if (quoted || text.compare(i, separator.size(), separator) != 0) continue;
        parts.push_back(text.substr(begin, i - begin));
        begin = i + separator.size();
        i = begin - 1;
    }
    parts.push_back(text.substr(begin));
    return parts;
}

bool IsQuoted(std::string_view text) {
    return text.size() > 1 && text.front() == QuoteChar && text.back() == QuoteChar;
}

LetterValue Literal(std::string name, std::string_view text) {
    const bool quoted = IsQuoted(text);
    if (quoted) text = text.substr(1, text.size() - 2);
    return {std::move(name), std::string(text), !quoted};
}

// Documents of an old text editor have a header, and the length of their text in it.
std::string_view PlainText(std::string_view text) {
    constexpr std::size_t kHeader = 128;
    constexpr std::size_t kEndOffset = 14;
    if (text.starts_with("\x31\xBE") && text.size() > kHeader) {
        std::size_t end = 0;
        for (std::size_t i = 4; i > 0; --i) {
            end = end * 256 + static_cast<unsigned char>(text[kEndOffset + i - 1]);
        }
        text = text.substr(0, end);
        text.remove_prefix(std::min(kHeader, text.size()));
    }
    return text.substr(0, text.find(kEndOfText));
}

struct Stopped {};  // the letter can't be finished

class LetterMerger {
  public:
    LetterMerger(const std::vector<LetterValue>& values, const LetterParts& others)
        : others_(others) {
        Take(values);
    }

    MergedLetter Merge(const ScriptFile& text) {
        try {
            MergeFile(text, 0);
            for (const Part& part : parts_) {
                letter_.Mistakes.push_back({part.File, part.Begin, "IF without ENDIF"});
            }
        } catch (const Stopped&) {
        }
        if (!paragraph_.empty()) EndParagraph();
        return std::move(letter_);
    }

  private:
    struct Part {         // between IF and ENDIF
        bool Surrounded;  // by a part that is printed
        bool Printed;
        TextPlace Begin;
        std::string File;
        bool InElse = false;
    };

    void Take(const std::vector<LetterValue>& values) {
        for (const LetterValue& value : values) values_.insert_or_assign(value.Name, value);
    }
    bool IsPrinted() const { return parts_.empty() || parts_.back().Printed; }

    // --- Text --------------------------------------------------------------------------------

    void MergeFile(const ScriptFile& file, int depth) {
        Spend(file.Text.size());
        const auto outer = std::tuple(file_, line_, column_);
        file_ = file.Name;
        line_ = 0;
        std::string_view text = PlainText(file.Text);
        while (!text.empty()) {
            ++line_;
            const std::size_t end = std::min(text.find('\n'), text.size());
            std::string_view line = text.substr(0, end);
            const bool ends = end < text.size();
            text.remove_prefix(std::min(end + 1, text.size()));
            if (line.ends_with('\r')) line.remove_suffix(1);
            MergeLine(line, ends);
            const std::vector<LetterPart> included = std::exchange(included_, {});
            for (const LetterPart& part : included) {
                std::visit([&](const auto& content) { Include(content, depth); }, part);
            }
        }
        std::tie(file_, line_, column_) = outer;
    }

    void Include(const ScriptFile& part, int depth) {
        constexpr int kDeepest = 8;
        if (depth == kDeepest) {
            Stop("texts include each other more than " + std::to_string(kDeepest) + " deep");
        }
        MergeFile(part, depth + 1);
    }

    // A report has pages of its own. No line is left over between two of them.
    void Include(const Letter& report, int) {
        LetterParagraphs& paragraphs = letter_.Paragraphs;
        while (!paragraphs.empty() && paragraphs.back().empty()) paragraphs.pop_back();
        if (!paragraphs.empty() && paragraphs.back() == PageEnd) paragraphs.pop_back();
        paragraphs.insert(paragraphs.end(), report.Paragraphs.begin(), report.Paragraphs.end());
        paragraphs.push_back(PageEnd);
        for (const LetterTable& table : report.Tables) {
            constexpr std::size_t kLineLength = 80;
            CheckSize(table.Rows.size() * kLineLength);
            letter_.Tables.push_back(table);
        }
    }

    void MergeLine(std::string_view written, bool ends) {
        const std::string braced = WithBraces(written);
        const std::string_view line = braced;
        std::size_t at = 0;
        while (at < line.size()) {
            const std::size_t command = std::min(line.find(kOpening, at), line.size());
            Print(line.substr(at, command - at));
            at = command;
            if (at == line.size()) break;
            column_ = static_cast<int>(at) + 1;
            Carry(ReadCommand(line, at));
        }
        column_ = static_cast<int>(line.size()) + 1;
        if (ends && IsPrinted()) EndParagraph();
    }

    // What stands between the marks. A command within it is replaced by its value. Without a
    // closing mark the command ends with its line.
    std::string ReadCommand(std::string_view line, std::size_t& at, int depth = 0) {
        constexpr int kDeepest = 8;
        if (depth == kDeepest) Stop("too many braces in each other");
        std::string command;
        for (++at; at < line.size() && line[at] != kClosing;) {
            if (line[at] == kOpening) {
                command += ValueOf(UpperCase(Trim(ReadCommand(line, at, depth + 1)))).Text;
            } else {
                command += line[at++];
            }
        }
        if (at < line.size()) ++at;
        return command;
    }

    void Print(std::string_view text) {
        if (!IsPrinted()) return;
        for (const char c : text) {
            if (c == kFormFeed) {
                EndParagraph();
                letter_.Paragraphs.push_back(PageEnd);
            } else if (static_cast<unsigned char>(c) >= ' ' || c == TabChar) {
                paragraph_ += c;
            }
        }
        CheckSize(text.size());
    }

    void CheckSize(std::size_t more) {
        constexpr std::size_t kLongest = 1 << 20;
        size_ += more;
        if (size_ > kLongest) Stop("the letter is too long");
    }

    // Texts that include each other can go on for ever.
    void Spend(std::size_t characters) {
        constexpr std::size_t kLongWork = 32 << 20;
        work_ += characters;
        if (work_ > kLongWork) Stop("the letter takes too long");
    }

    void EndParagraph() {
        letter_.Paragraphs.emplace_back(Trim(std::exchange(paragraph_, {})));
        CheckSize(1);
    }

    // --- Commands ----------------------------------------------------------------------------

    void Carry(const std::string& written) {
        Spend(kWorkOfCommand);
        const std::string text(TrimLeft(written));
        const std::string command = UpperCase(text);
        const std::string word(TrimRight(command));
        if (command.starts_with("IF ")) return BeginPart(command.substr(3));
        if (word == "ELSE") return TurnPart();
        if (word == "ENDIF") return EndPart();
        if (command.starts_with("INCLUDE ")) {
            if (IsPrinted()) FindText(std::string(Trim(std::string_view(text).substr(8))));
            return;
        }
        if (command.starts_with("DATA ")) {
            if (IsPrinted()) LoadData(command.substr(5));
            return;
        }
        Print(ValueOf(word).Text);
    }

    void BeginPart(std::string_view condition) {
        constexpr std::size_t kDeepest = 20;
        if (parts_.size() == kDeepest) {
            Stop("IFs stand in each other more than " + std::to_string(kDeepest) + " deep");
        }
        const bool surrounded = IsPrinted();
        parts_.push_back({surrounded, surrounded && Holds(condition), {line_, column_}, file_});
    }

    void TurnPart() {
        if (parts_.empty()) return Complain("ELSE without IF");
        Part& part = parts_.back();
        if (std::exchange(part.InElse, true)) return Complain("Duplicate ELSE");
        part.Printed = part.Surrounded && !part.Printed;
    }

    void EndPart() {
        if (parts_.empty()) return Complain("ENDIF without IF");
        parts_.pop_back();
    }

    void FindText(const std::string& name) {
        if (name.empty()) return Complain("Can't include a text without a name");
        if (auto part = others_(name)) {
            included_.push_back(std::move(*part));
        } else {
            Complain("Can't include " + name + "--File not Found");
        }
    }

    // The first two lines of a file, or the first line of each of two.
    void LoadData(std::string_view names) {
        const std::vector<std::string> files = Split(names, ',');
        const bool areTwo = files.size() > 1 && !Trim(files[1]).empty();
        std::string data;
        for (std::size_t i = 0; i < (areTwo ? 2U : 1U); ++i) {
            const auto part = others_(files[i]);
            const auto* file = part ? std::get_if<ScriptFile>(&*part) : nullptr;
            if (!file) {
                return Complain("File \"" + std::string(Trim(files[i])) + "\" does not exist");
            }
            data += areTwo ? file->Text.substr(0, file->Text.find('\n')) + "\n" : file->Text;
        }
        std::string problem;
        Take(ReadLetterData(data, problem));
        if (!problem.empty()) Complain(problem);
    }

    // --- Values ------------------------------------------------------------------------------

    LetterValue ValueOf(const std::string& operand) {
        if (IsQuoted(operand)) return Literal("", operand);
        const std::size_t digits = operand.starts_with('-') ? 1 : 0;
        const bool isNumber = operand.find_first_not_of("0123456789.", digits) == operand.npos;
        if (isNumber) return {"", operand, true};
        const auto value = values_.find(operand);
        if (value != values_.end()) return value->second;
        Complain("Unknown Variable " + operand);
        return {};
    }

    bool Holds(std::string_view condition) {
        const auto parts = SplitOutsideQuotes(condition, " OR ");
        return std::ranges::any_of(parts,
                                   [&](std::string_view part) { return PartHolds(Trim(part)); });
    }

    bool PartHolds(std::string_view part) {
        bool quoted = false;
        const auto* sign = std::find_if(part.begin(), part.end(), [&](char c) {
            quoted = quoted != (c == QuoteChar);
            return !quoted && (IsOperator(c) || c == '~');
        });
        if (sign == part.end()) {
            const bool turned = part.starts_with("NOT ");
            const std::string operand(Trim(turned ? part.substr(4) : part));
            return Trim(ValueOf(operand).Text).empty() == turned;
        }
        const auto* end = std::find_if_not(sign, part.end(), IsOperator);
        const LetterValue left = ValueOf(std::string(TrimRight({part.begin(), sign})));
        const LetterValue right = ValueOf(std::string(TrimLeft({end, part.end()})));
        return Compares(Order(left, right), {sign, end}, part);
    }

    static int Order(const LetterValue& left, const LetterValue& right) {
        if (left.IsNumber && right.IsNumber) {
            const double difference = NumberOfText(left.Text) - NumberOfText(right.Text);
            return difference < 0 ? -1 : difference > 0 ? 1 : 0;
        }
        const int order = UpperCase(left.Text).compare(UpperCase(right.Text));
        return order < 0 ? -1 : order > 0 ? 1 : 0;
    }

    bool Compares(int order, std::string_view sign, std::string_view part) {
        if (sign == "=") return order == 0;
        if (sign == "<>" || sign == "><") return order != 0;
        if (sign == "<") return order < 0;
        if (sign == ">") return order > 0;
        if (sign == "<=" || sign == "=<") return order <= 0;
        if (sign == ">=" || sign == "=>") return order >= 0;
        constexpr std::size_t kShown = 60;
        Complain("Invalid Operator '" + std::string(sign) + "' in expression '" +
                 std::string(part.substr(0, kShown)) + "'");
        return false;
    }

    void Complain(const std::string& text) {
        AddMistake(text);
        if (!IsPrinted()) return;
        const std::string mark = "***[" + text + "]***";
        CheckSize(mark.size());
        paragraph_ += mark;
    }

    void AddMistake(const std::string& text) {
        constexpr std::size_t kMost = 50;
        const ScriptMistake mistake{file_, {line_, column_}, text};
        auto& known = letter_.Mistakes;
        const bool isNew = std::ranges::find(known, mistake) == known.end();
        if (isNew && known.size() < kMost) known.push_back(mistake);
    }

    [[noreturn]] void Stop(const std::string& reason) {
        AddMistake(reason);
        throw Stopped();
    }

    static constexpr std::size_t kWorkOfCommand = 100;

    const LetterParts& others_;
    std::map<std::string, LetterValue, std::less<>> values_;
    MergedLetter letter_;
    std::string paragraph_;
    std::vector<Part> parts_;
    std::vector<LetterPart> included_;  // in the line that is being merged
    std::string file_;                  // and place of the command at work
    int line_ = 0;
    int column_ = 0;
    std::size_t size_ = 0;
    std::size_t work_ = 0;
};

}  // namespace

LetterParts TextsOnDisk(const Files& disk) {
    return [&disk](const std::string& name) { return ReadScriptFile(disk, name, LetterExtension); };
}

MergedLetter MergeLetter(const ScriptFile& text, const std::vector<LetterValue>& values,
                         const LetterParts& others) {
    return LetterMerger(values, others).Merge(text);
}

std::vector<LetterValue> ReadLetterData(std::string_view data, std::string& problem) {
    const auto takeItems = [&] {
        const std::size_t end = std::min(data.find('\n'), data.size());
        const std::string_view line = TrimRight(Trim(data.substr(0, end)));
        data.remove_prefix(std::min(end + 1, data.size()));
        return SplitOutsideQuotes(line.ends_with('\r') ? line.substr(0, line.size() - 1) : line,
                                  ",");
    };
    const std::vector<std::string_view> names = takeItems();
    const std::vector<std::string_view> items = takeItems();
    problem = items.size() > names.size()   ? "Too many data items"
              : items.size() < names.size() ? "Too few data items"
                                            : "";
    std::vector<LetterValue> values;
    for (std::size_t i = 0; i < std::min(names.size(), items.size()); ++i) {
        values.push_back(Literal(std::string(Trim(names[i])), Trim(items[i])));
    }
    return values;
}

}  // namespace zintra
