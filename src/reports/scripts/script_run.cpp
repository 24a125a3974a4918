/*
 * Runs a parsed report script statement by statement and gathers its output, mistakes and requests
 * in a ScriptResult. The position is the current text and the index of the next statement: jumps
 * change the index, while CALL and INCLUDE change the text too. Open loops, calls, included texts
 * and a table lie on one stack of blocks, which holds the places to return to. A statement that
 * fails is recorded and left out and the script goes on, whereas ScriptEnd stops the run and is
 * caught in RunScript.
 */
#include "reports/scripts/script_run.h"

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <tuple>
#include <utility>

#include "core/station/station.h"
#include "platform/text.h"
#include "reports/scripts/script_files.h"
#include "reports/scripts/script_printer.h"
#include "reports/scripts/script_scope.h"
#include "reports/scripts/script_table.h"

namespace zintra {

namespace {

class ScriptRunner {
  public:
    ScriptRunner(ReportRun& run, ScriptResult& result)
        : scope_(run), result_(result), printer_(scope_, result), table_(scope_, printer_) {}

    void Run(const ReportScript& script) {
        result_.Mistakes = script.Mistakes();
        script_ = started_ = &script;
        while (const ScriptStatement* statement = NextStatement()) {
            // Each statement costs 1 even if it does nothing, so a loop that prints nothing is
            // counted too.
            scope_.Spend(1);
            Try(*statement);
        }
        printer_.Finish();
    }

  private:
    // A place where the script goes on later.
    struct Place {
        const ReportScript* Script;
        std::size_t Next;
    };
    enum class BlockKind { For, Call, Include, Table };
    struct Block {
        BlockKind Kind;
        Place Return;
        ScriptValue Rest = {};  // of the list that a FOR walks through
        std::size_t NextElement = 0;
    };

    const ScriptStatement* NextStatement() {
        // A loop, because the place behind an INCLUDE or a CALL can itself be the end of its text.
        while (next_ == script_->Statements().size()) {
            if (!LeaveText()) return nullptr;
        }
        // The index moves on before the statement runs, so a block opened by it returns to the one
        // behind, and a jump simply overwrites the index.
        return &script_->Statements()[next_++];
    }

    // At the end of a text the script goes on behind the INCLUDE. Blocks without an end end here.
    bool LeaveText() {
        while (!blocks_.empty()) {
            const Block block = std::move(blocks_.back());
            blocks_.pop_back();
            if (block.Kind == BlockKind::Table) table_.Close();
            if (block.Kind != BlockKind::Include && block.Kind != BlockKind::Call) continue;
            GoTo(block.Return);
            return true;
        }
        return false;
    }

    void GoTo(const Place& place) {
        script_ = place.Script;
        next_ = place.Next;
    }

    void Open(BlockKind kind, ScriptValue rest = {}) {
        // Also bounds a routine that calls itself or a text that includes itself: the 101st block
        // is refused, and the script goes on behind the statement that wanted it.
        constexpr std::size_t kMostBlocks = 100;
        if (blocks_.size() == kMostBlocks) {
            throw RuntimeError(ErrorNumber::InvalidCall, "equation too complex");
        }
        blocks_.push_back({kind, {script_, next_}, std::move(rest)});
    }

    // The script goes on behind a mistake, so that all of them are found.
    void Try(const ScriptStatement& statement) {
        if (statement.IsWrong) return LeaveOut(statement);
        try {
            return Carry(statement);
        } catch (const ScriptEnd&) {
            throw;
        } catch (const ScriptProblem& problem) {
            Complain({statement.Place.Line, problem.Column}, problem.what());
        } catch (const RuntimeError& error) {
            Complain(statement.Place, error.what());
        }
        LeaveOut(statement);
    }

    // A mistake is named once, however often its statement runs.
    void Complain(const TextPlace& place, const std::string& text) {
        constexpr std::size_t kWorkOfMistake = 100;
        constexpr std::size_t kMostMistakes = 50;
        // Charged for known mistakes as well, so a loop around a failing statement uses up far
        // more than 1 a turn.
        scope_.Spend(kWorkOfMistake);
        const ScriptMistake mistake{script_->Name(), place, text};
        auto& known = result_.Mistakes;
        const bool isNew = std::ranges::find(known, mistake) == known.end();
        if (isNew && known.size() < kMostMistakes) known.push_back(mistake);
    }

    void LeaveOut(const ScriptStatement& statement) {
        switch (statement.Verb) {
            case ScriptVerb::For:
            case ScriptVerb::If:
            case ScriptVerb::Table:
                // The body is passed over. A failed IF thus goes the same way as one whose
                // condition is 0.
                next_ = statement.Jump;
                break;
            case ScriptVerb::Set:
                // The variable gets 0, so that later statements which use it still find it
                // defined. A predefined one is left as it is.
                if (!statement.Text.empty() && !scope_.IsPredefined(statement.Text)) {
                    scope_.Assign(statement.Text, 0);
                }
                break;
            case ScriptVerb::Interface:  // whatever follows isn't written for a report
                if (!printer_.HasBegun()) printer_.PrintData(ScriptResult::Output::Letter);
                break;
            default:
                break;
        }
    }

    // --- Values ------------------------------------------------------------------------------

    [[noreturn]] static void Refuse(const std::string& text) {
        throw RuntimeError(ErrorNumber::InvalidCall, text);
    }

    ScriptValue ValueOf(const ScriptStatement& statement, std::size_t place = 0) {
        if (place >= statement.Expressions.size()) return {};
        return statement.Expressions[place].Compute(scope_);
    }
    double NumberOf(const ScriptStatement& statement, const char* problem) {
        const ScriptValue value = ValueOf(statement);
        if (!value.Is(ValueKind::Number)) Refuse(problem);
        return value.Number;
    }
    std::string TextOf(const ScriptStatement& statement) {
        const ScriptValue value = ValueOf(statement);
        if (!value.Is(ValueKind::Text)) Refuse("Invalid Expression Type");
        return value.Text;
    }
    void Assign(const std::string& name, const ScriptValue& value) {
        const std::string problem = scope_.Assign(name, value);
        if (!problem.empty()) Refuse(problem);
    }

    // --- Statements --------------------------------------------------------------------------

    static bool EndsNothing(const ScriptStatement& statement) {
        // With a Jump of 0 no opening statement belongs to these, and they are passed over. For
        // NEXT, 0 can't be a real target, as the statement behind a FOR has at least the index 1;
        // Repeat would look before the first statement.
        constexpr std::array kEnds{ScriptVerb::Next, ScriptVerb::Else, ScriptVerb::EndRoutine,
                                   ScriptVerb::EndTable};
        return statement.Jump == 0 && std::ranges::find(kEnds, statement.Verb) != kEnds.end();
    }

    void Carry(const ScriptStatement& statement) {
        if (EndsNothing(statement)) return;
        switch (statement.Verb) {
            case ScriptVerb::Print:
                return printer_.Write(statement.Text);
            case ScriptVerb::Show:
                return printer_.PrintValue(ValueOf(statement));
            case ScriptVerb::Set:
                return Assign(statement.Text, ValueOf(statement));
            case ScriptVerb::If:
                if (NumberOf(statement, "Invalid Expression Type") == 0) next_ = statement.Jump;
                return;
            case ScriptVerb::Else:
                next_ = statement.Jump;
                return;
            case ScriptVerb::EndIf:
            case ScriptVerb::Comment:
                return;
            case ScriptVerb::For:
                return BeginLoop(statement);
            case ScriptVerb::Next:
                return Repeat(statement);
            case ScriptVerb::Include:
                return Include(TextOf(statement));
            case ScriptVerb::Routine:
                // A routine exists once the script has passed its definition, which notes the
                // first statement of the body and jumps over it. A later one of the same name
                // takes its place.
                routines_[statement.Text] = {script_, next_};
                next_ = statement.Jump;
                return;
            case ScriptVerb::Call:
                return Call(statement);
            case ScriptVerb::Return:
            case ScriptVerb::EndRoutine:
                return Return();
            case ScriptVerb::Section:
                return SetSection(ValueOf(statement));
            case ScriptVerb::EndLine:
                return printer_.EndLine();
            case ScriptVerb::EndPage:
                return printer_.EndPage();
            case ScriptVerb::Export:
                for (const ScriptExpression& value : statement.Expressions) {
                    printer_.PrintValue(value.Compute(scope_));
                }
                return printer_.EndLine();
            case ScriptVerb::OutFile:
                return SetFile(statement);
            case ScriptVerb::AlsoMake:
                return AlsoMake(statement);
            case ScriptVerb::Interface:
                return SetInterface(statement);
            case ScriptVerb::Cancel:
                throw ScriptEnd(CancelReason(statement));
            default:
                return CarryTable(statement);
        }
    }

    // --- Loops and routines ------------------------------------------------------------------

    void BeginLoop(const ScriptStatement& statement) {
        ScriptValue list = ValueOf(statement);
        if (list.Is(ValueKind::Text)) {
            list.Texts = {list.Text};
        } else if (!list.Is(ValueKind::Numbers | ValueKind::Texts)) {
            list.Numbers = {list.Number};
        }
        Open(BlockKind::For, std::move(list));
        // With an empty list TakeElement has already removed the block, and the body is jumped
        // over.
        if (!TakeElement(statement.Text)) next_ = statement.Jump;
    }

    // Gives the variable the next element; ends the loop when there is none.
    bool TakeElement(const std::string& variable) {
        // The loop has to be the innermost block here. For the list 5, 7, BeginLoop takes 5 at
        // place 0, the first NEXT takes 7 at place 1 and jumps back, and the second finds nothing
        // at place 2, so the block goes and the script runs on behind NEXT.
        Block& loop = blocks_.back();
        const std::size_t place = loop.NextElement++;
        const ScriptValue& list = loop.Rest;
        ScriptValue element;
        if (place < list.Numbers.size()) {
            element = list.Numbers[place];
        } else if (place < list.Texts.size()) {
            element = list.Texts[place];
        } else {
            blocks_.pop_back();
            return false;
        }
        const std::string problem = scope_.Assign(variable, element);
        if (problem.empty()) return true;
        // The loop is over when its variable refuses the element: LeaveOut goes on behind the
        // loop, whether FOR or NEXT was running, so the block mustn't stay.
        blocks_.pop_back();
        Refuse(problem);
    }

    void Repeat(const ScriptStatement& statement) {
        // The Jump of NEXT is the index of the statement behind FOR: with FOR at 4 it is 5, and 5
        // - 1 finds the variable's name.
        const ScriptStatement& begin = script_->Statements()[statement.Jump - 1];
        if (TakeElement(begin.Text)) next_ = statement.Jump;
    }

    void Call(const ScriptStatement& statement) {
        const auto routine = routines_.find(statement.Text);
        if (routine == routines_.end()) Refuse(statement.Text + " not yet defined");
        // Opened before GoTo, while next_ still points behind the CALL. A refusal also leaves the
        // position in the calling text, whose name Complain then gives.
        Open(BlockKind::Call);
        GoTo(routine->second);
    }

    void Return() {
        // Finds the innermost call and drops it with all that was opened since. With FOR, CALL,
        // FOR, TABLE on the stack, the table is closed, the last three go, and the outer FOR lives
        // on.
        const auto call = std::find_if(blocks_.rbegin(), blocks_.rend(), [](const Block& block) {
            return block.Kind == BlockKind::Call;
        });
        if (call == blocks_.rend()) Refuse("RETURN without ROUTINE");
        const Place place = call->Return;
        const auto begin = std::prev(call.base());
        const bool endsTable = std::any_of(begin, blocks_.end(), [](const Block& block) {
            return block.Kind == BlockKind::Table;
        });
        if (endsTable) table_.Close();
        blocks_.erase(begin, blocks_.end());
        GoTo(place);
    }

    void Include(const std::string& name) {
        const auto known = included_.find(name);
        // A text is read, charged for and asked for its mistakes once under each name; a second
        // INCLUDE runs it again from its first statement.
        if (known == included_.end()) {
            const auto file = ReadScriptFile(Disk(), name, ScriptExtension, Folder());
            if (!file) Refuse("File Not Found");
            const auto script = std::make_shared<ReportScript>(file->Name, file->Text);
            included_[name] = script;
            scope_.Spend(file->Text.size());
            std::ranges::copy(script->Mistakes(), std::back_inserter(result_.Mistakes));
        }
        Open(BlockKind::Include);
        GoTo({included_[name].get(), 0});
    }

    // --- Tables ------------------------------------------------------------------------------

    void CarryTable(const ScriptStatement& statement) {
        if (statement.Verb == ScriptVerb::Table) return BeginTable(statement);
        // Titles may come before TABLE, so they are handled ahead of the check for an open table.
        // One that isn't text is ignored.
        if (statement.Verb == ScriptVerb::ColumnTitles) {
            const ScriptValue title = ValueOf(statement, 1);
            if (title.Is(ValueKind::Text)) table_.SetTitles(ValueOf(statement), title.Text);
            return;
        }
        if (!table_.IsOpen()) Refuse("TABLEPRINT without TABLE");
        if (statement.Verb == ScriptVerb::TablePrint) {
            std::vector<ScriptValue> values;
            for (const auto& value : statement.Expressions) values.push_back(value.Compute(scope_));
            table_.PrintRow(values);
        } else if (statement.Verb == ScriptVerb::EndTable) {
            // While NextSection gives true, the body between TABLE and its end runs again; after
            // that the block is removed.
            if (table_.NextSection()) {
                next_ = statement.Jump;
            } else {
                blocks_.pop_back();
            }
        } else {
            table_.PrintTotals(statement.Verb == ScriptVerb::PrintTotal);
        }
    }

    void BeginTable(const ScriptStatement& statement) {
        printer_.Open();
        if (table_.IsOpen()) Refuse("Cannot have TABLE within TABLE");
        const double columns = NumberOf(statement, "Number Required");
        // The block comes first: if too many are open, the table isn't begun. When Begin gives
        // false, the block goes again and the body is jumped over.
        Open(BlockKind::Table);
        if (table_.Begin(columns)) return;
        blocks_.pop_back();
        next_ = statement.Jump;
    }

    // --- Output ------------------------------------------------------------------------------

    Files& Disk() { return scope_.Household().Station().Disk; }
    Path Folder() { return FolderOfScript(scope_.Run()); }

    void SetSection(ScriptValue title) {
        const std::string problem = ConvertValueKind(title, ValueKind::Text);
        if (!problem.empty()) Refuse(problem);
        printer_.SetSection(title.Text);
    }

    // PREFIX + "S001.TMP" keeps its name; any other one becomes that of the graph whose number ends
    // the script's own name. Files of other names aren't the script's to write.
    void SetFile(const ScriptStatement& statement) {
        const bool isFile = statement.Text == "NEW" || statement.Text == "APPEND";
        if (!isFile && statement.Text != "SCREEN" && statement.Text != "PRINTER") {
            Refuse("Expected Screen Printer New or Append");
        }
        // Cleared before the name is checked, so after a refused name no file is left from an
        // earlier statement.
        result_.FileName.clear();
        result_.Appends = statement.Text == "APPEND";
        if (!isFile) return;
        const std::string name = TextOf(statement);
        const std::string& prefix = scope_.Household().Station().StationPrefix;
        // Slashes, backslashes and colons are left out, so the name can't point to another folder.
        const bool isPlain = std::ranges::all_of(name, [](char c) {
            return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
                   c == '.' || c == '_' || c == '-';
        });
        constexpr std::size_t kExtension = 4;
        // The length covers the prefix, one letter and the extension, so both characters read
        // below exist and lie behind the prefix.
        if (!isPlain || !name.starts_with(prefix) || name.size() < prefix.size() + 1 + kExtension) {
            Refuse("the name of the file has to be PREFIX + \"S001.TMP\", with any number");
        }
        const bool isData = UpperCase(name[prefix.size()]) == 'S';
        result_.FileName = isData ? name : GraphFile(prefix, name[name.size() - kExtension - 1]);
    }

    std::string GraphFile(const std::string& prefix, char report) const {
        constexpr std::size_t kDigits = 3;
        const std::string& script = started_->Name();
        // rfind gives npos for a name without a dot, and min then takes its whole length. For the
        // script NET042.RPT, the prefix AB and the report '1', the digits are 042 and the result
        // is ABG0421.tmp. A name shorter than three characters is used whole.
        const std::size_t end = std::min(script.rfind('.'), script.size());
        const std::size_t begin = end - std::min(end, kDigits);
        return prefix + "G" + script.substr(begin, end - begin) + report + ".tmp";
    }

    // The first number stands for the second one too. Without both there are none.
    void AlsoMake(const ScriptStatement& statement) {
        const ScriptValue file = ValueOf(statement);
        if (!file.Is(ValueKind::Text) || file.Text.empty()) Refuse("Expected file specification");
        ScriptValue first = ValueOf(statement, 1);
        ScriptValue second = statement.Expressions.size() > 2 ? ValueOf(statement, 2) : first;
        for (ScriptValue* number : {&first, &second}) {
            const std::string problem = ConvertValueKind(*number, ValueKind::Number);
            if (!problem.empty()) Refuse(problem);
        }
        if (!FindScriptFile(Disk(), file.Text, ScriptExtension, Folder())) {
            Refuse("Cannot find file " + file.Text);
        }
        // Upper case makes names that differ only in case equal, so the queue takes such a script
        // once.
        FollowingScript script{UpperCase(file.Text), ""};
        // A lone 3 gives ",3,3", while 3 and 0 give nothing.
        if (first.Number != 0 && second.Number != 0) {
            script.Numbers =
                "," + PlainNumberText(first.Number) + "," + PlainNumberText(second.Number);
        }
        auto& queue = result_.AlsoMake;
        if (std::ranges::find(queue, script) == queue.end()) queue.push_back(std::move(script));
    }

    void SetInterface(const ScriptStatement& statement) {
        // The kind of output decides where each later Write goes, so it can't change once printing
        // has begun.
        if (printer_.HasBegun()) Refuse("This command must be at beginning of file");
        if (statement.Text == "CHART") return printer_.PrintData(ScriptResult::Output::Chart);
        if (statement.Text != "WORD") Refuse("Expected Word or Chart");
        const ScriptValue letter = ValueOf(statement);
        if (letter.Is(ValueKind::Text)) result_.Letter = letter.Text;
        if (!result_.Letter.empty() &&
            !FindScriptFile(Disk(), result_.Letter, LetterExtension, Folder())) {
            // Ends the whole run instead of noting a mistake and going on without the letter's
            // file.
            throw ScriptEnd("Cannot find file needed for this report (" + result_.Letter + ")");
        }
        printer_.PrintData(ScriptResult::Output::Letter);
    }

    std::string CancelReason(const ScriptStatement& statement) {
        const ScriptValue reason = ValueOf(statement);
        return reason.Is(ValueKind::Text) && !reason.Text.empty()
                   ? reason.Text
                   : "Cannot print this report with current data";
    }

    // The order of these members matters: printer_ is built from scope_, and table_ from both.
    ScriptScope scope_;
    ScriptResult& result_;
    ScriptPrinter printer_;
    ScriptTable table_;
    const ReportScript* started_ = nullptr;  // includes the others
    const ReportScript* script_ = nullptr;
    std::size_t next_ = 0;  // the statement that follows
    std::vector<Block> blocks_;
    std::map<std::string, Place> routines_;
    // Keeps included texts alive to the end of the run, as places and routines hold bare pointers
    // to their scripts.
    std::map<std::string, std::shared_ptr<const ReportScript>> included_;
};

}  // namespace

Path FolderOfScript(const ReportRun& run) {
    const Path& script = run.Request.Script;
    const bool isOwn = run.Request.Kind == ReportKind::Script &&
                       !run.Household.Station().Disk.ShipsWithProgram(script);
    return isOwn ? script.parent_path() : Path();
}

ScriptResult RunScript(ReportRun& run, const ReportScript& script) {
    ScriptResult result;
    try {
        ScriptRunner(run, result).Run(script);
    } catch (const ScriptEnd& end) {
        // A row still pending is then not printed; the mistakes found so far stay in the result.
        result.Cancelled = end.what();
    }
    // In the order of the texts, the script's own first.
    std::ranges::stable_sort(result.Mistakes, {}, [&](const ScriptMistake& mistake) {
        return std::tuple(mistake.File != script.Name(), std::string_view(mistake.File),
                          mistake.Place);
    });
    // Closed after a cancelled run too, so the result has a report either way.
    result.Report = run.Output.RptCloseOutput();
    return result;
}

}  // namespace zintra
