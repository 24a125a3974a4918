/*
 * Checks what single script expressions come to by printing them and comparing the text. An
 * expression goes to the shared stage, whose Value wraps it in braces and runs it as chart data on
 * the sample household. Value gives back the printed data or, if there were mistakes, their
 * description, so a failing expression shows up as a differing text and the test of mistakes can
 * use the same call. Tests that read the plan compare the script's answer with what the plan
 * itself returns.
 */
#include <gtest/gtest.h>

#include <array>

#include "tests/reports/scripts/running_script.h"

namespace zintra {
namespace {

class ScriptExpressions : public testing::Test {
  protected:
    // Each test runs in a fixture object of its own, so the stage is static to outlive them, and
    // the household is entered and calculated once.
    static void SetUpTestSuite() { stage = std::make_unique<ScriptStage>(); }
    static void TearDownTestSuite() { stage.reset(); }
    inline static std::unique_ptr<ScriptStage> stage;
};

struct Case {
    const char* Expression;
    const char* Printed;
};

TEST_F(ScriptExpressions, ComputeInTheUsualOrder) {
    // Powers group from the left, so 2^3^2 is 8^2 = 64 and not 2^9, and they bind before a leading
    // minus, so -2^2 is -4. F binds more loosely than +, so the whole sum 1234 is formatted. Truth
    // prints as -1, falsehood as 0, and a division by zero gives 0 instead of a mistake. Text that
    // reads as a number counts as one, thousands commas included.
    for (const auto& [expression, printed] :
         std::initializer_list<Case>{{"2+3*4", "14"},
                                     {"(2+3)*4", "20"},
                                     {"2^3^2", "64"},
                                     {"-2^2", "-4"},
                                     {"2*-3+1", "-5"},
                                     {"NOT 1=1", "0"},
                                     {"10\\3", "3"},
                                     {"10 MOD 3", "1"},
                                     {"7/0", "0"},
                                     {"1.5+.25", "1.75"},
                                     {"3<=3 AND 2<>3", "-1"},
                                     {"\"abc\"<\"abd\"", "-1"},
                                     {"\"a\"=\"A\"", "0"},
                                     {"\"12\"+3", "15"},
                                     {"\"1,250\"*2", "2500"},
                                     {"1234567 + 0.5", "1234568"},
                                     {"25000000 + 457", "25000457"},
                                     {"1000 + 234 F \"$#,##0\"", "$1,234"}}) {
        // The cases share this line, so the expression is added to the message to tell which one
        // failed.
        EXPECT_EQ(stage->Value(expression), printed) << expression;
    }
}

TEST_F(ScriptExpressions, WorkOnLists) {
    // An index counts from 1 and applies to all that stands before it at that level: 1 TO
    // ARRAY(4,2) counts to 4, its second item is 2, and 2 + 5 gives 7. A negative index negates
    // the item, and one past the end takes the last. Where lists differ in length the missing
    // items add nothing. ACCUMULATE adds each amount at the position given beside it, so 5 lands
    // at 3 and the 7 at -1 is subtracted at 1, which leaves [-7 0 5].
    for (const auto& [expression, printed] : std::initializer_list<Case>{
             {"1 TO 5", "[ 1 2 3 4 5]"},
             {"5 TO 5", "5"},
             {"COUNT(5 TO 1)", "0"},
             {"1 TO 10 STEP 3", "[ 1 4 7 10]"},
             {"ARRAY(3,1,2)(2)", "1"},
             {"ARRAY(3,1,2)(-2)", "-1"},
             {"ARRAY(3,1,2)(9)", "2"},
             {"100 + ARRAY(3,1,2)(1)", "103"},
             {"ARRAY(1,2,3) + ARRAY(4,5,6)(2)", "7"},
             {"2 * -ARRAY(1,2,3)(2) + 1", "-3"},
             {"SUM(1 TO ARRAY(4,2)(2), 5)", "7"},
             {"ARRAY(1,2,3) + 10", "[ 11 12 13]"},
             {"ARRAY(1,2) + ARRAY(5,5,5)", "[ 6 7 5]"},
             {"SUM(ARRAY(1,2),3)", "6"},
             {"UNIQUE(ARRAY(2,1,2))", "[ 2 1]"},
             {"ORDER(ARRAY(30,10,20))", "[ 2 3 1]"},
             {"ARRAY(1,2,3,4) NOTIN ARRAY(2,4)", "[ 1 3]"},
             {"ARRAY(5,6,7) MATCHING ARRAY(0,1)", "6"},
             {"ACCUMULATE(ARRAY(5,7), ARRAY(3,-1))", "[-7 0 5]"},
             {"MAX(0,ARRAY(-1,2))", "[ 0 2]"},
             {"MIN(,3)", "0"},
             {"LARGEST(4,ARRAY(9,2))", "9"},
             {"COUNT((1 TO 3) & 7)", "4"},
             {"(ARRAY(1,2) F \"0.0\") = (ARRAY(1,3) F \"0.0\")", "[-1 0]"}}) {
        EXPECT_EQ(stage->Value(expression), printed) << expression;
    }
}

TEST_F(ScriptExpressions, FormatDatesByTheirParts) {
    // A date is its year plus month/16 plus day/512. Day 31 adds 31/512, just less than the 32/512
    // of another month, so days never run into the next month.
    const std::string march = "(2017 + 3/16 + 15/512)";
    EXPECT_EQ(stage->Value(march + " FD \"\""), "3/15/17");
    EXPECT_EQ(stage->Value(march + " FD \"mmmm yyyy\""), "March 2017");
    EXPECT_EQ(stage->Value("(2017 + 12/16 + 31/512) FD \"mmm d, yyyy\""), "Dec 31, 2017");
    EXPECT_EQ(stage->Value("2017 FD \"m/d/yy;m/yy;yyyy\""), "2017");
    // Month 13 stands for the total of a year, and the word total takes the place of the month's
    // name.
    EXPECT_EQ(stage->Value("(2017 + 13/16) FD \"m/d/yy;mmmm yyyy;;;mmmm yyyy\""), "total 2017");
    EXPECT_EQ(stage->Value("(2017 + 13/16) FD \"mmmm yyyy;d\""), "");  // no day is left
    EXPECT_EQ(stage->Value("2017 FD \"mmmm d\""), "");
}

TEST_F(ScriptExpressions, MakePossessives) {
    // Case serves here as a pair of words. A pronoun keeps its capitals when it changes, while HER
    // is treated like a name and gets an ending in capitals to match.
    for (const auto& [word, possessive] : std::initializer_list<Case>{{"they", "their"},
                                                                      {"She", "Her"},
                                                                      {"YOU", "YOUR"},
                                                                      {"Anna", "Anna's"},
                                                                      {"HER", "HER'S"}}) {
        EXPECT_EQ(PossessiveForm(word), possessive);
    }
}

TEST_F(ScriptExpressions, ReadThePlan) {
    Plan& plan = stage->Household;
    // Formats the plan's own amount just as the script does, so both sides round alike.
    const auto amount = [](double value) { return FormatValue(value, "0.00"); };
    EXPECT_EQ(stage->Value("SUMMARY(365,2) F \"0.00\""), amount(plan.GetLineValue(365, 2)));
    // A calendar year works as a column too: FIRSTYEAR is column 1, so FIRSTYEAR+1 has to print
    // the same amount as column 2.
    EXPECT_EQ(stage->Value("SUMMARY(365,FIRSTYEAR+1) F \"0.00\""),
              amount(plan.GetLineValue(365, 2)));
    // A negative line number subtracts that line. The list of columns gives one result for each,
    // and the index 2 picks column 2.
    EXPECT_EQ(stage->Value("SUMMARY(ARRAY(363,-364),ARRAY(1,2))(2) F \"0.00\""),
              amount(plan.GetLineValue(363, 2) - plan.GetLineValue(364, 2)));
    EXPECT_EQ(stage->Value("ENTERED(3)"), "Daniel");
    EXPECT_EQ(stage->Value("ENTERED(72,1,1)"), "");  // not that of the call before
    EXPECT_EQ(stage->Value("NAME(26,INPUTS(26)(1))"), "Joint Checking");
    // The amounts of the single inputs have to add up to the line they belong to.
    EXPECT_EQ(stage->Value("SUM(DETAILBYINPUT(302,INPUTS(302),1)) F \"0.00\""),
              amount(plan.GetLineValue(302, 1)));
    EXPECT_EQ(stage->Value("ASSETTYPE(INPUTS(26)(1))"), "1");
    EXPECT_EQ(stage->Value("RISKLEVEL(INPUTS(45)(1))"), "2");
    // A fund of excess cash counts as the shares it buys, a loan as nothing.
    EXPECT_EQ(stage->Value("ASSETTYPE(INPUTS(181)&INPUTS(183))(1)"), "4");
    EXPECT_EQ(stage->Value("ASSETTYPE(INPUTS(181)&INPUTS(183))(2)"), "0");
    // What has no class is missing wherever a script adds up by class.
    for (int type = Line::BeginningCash; type <= Line::Annuities; ++type) {
        const AssetClass usual = stage->Desk.AssetClasses.Of(type);
        EXPECT_TRUE(usual.Category >= 1 && usual.Risk >= 1) << type;
    }
}

TEST_F(ScriptExpressions, KnowTheYearsOfThePlan) {
    const std::string computed = stage->Value("COUNT(COMPUTEDCOLS)");
    EXPECT_EQ(computed, std::to_string(stage->Household.ProfileState[0][1]));
    // The year of retirement is in both lists, so one is taken off to count it once.
    EXPECT_EQ(stage->Value("COUNT(CLIENTWORKINGCOLS)+COUNT(CLIENTRETIREMENTCOLS)-1"), computed);
    // Column 1 is FIRSTYEAR, so a column becomes a calendar year by adding FIRSTYEAR-1.
    EXPECT_EQ(stage->Value("CLIENTRETIREMENTCOLS(1)+FIRSTYEAR-1"),
              stage->Value("SUMMARY(24,0)+SUMMARY(24,2)"));
    EXPECT_EQ(stage->Value("BALANCEFOCUSCOL"), "0");
    EXPECT_EQ(stage->Value("INCOMEFOCUSCOL"), "1");
}

// Each mistake with its place, and what was expected there.
TEST_F(ScriptExpressions, SayWhereTheyAreWrong) {
    // Data puts the 17 characters of {INTERFACE CHART} in front and Value an opening brace, so the
    // first character of an expression is in column 19. The stray 2 in "1 2" is at 3 and is
    // reported in column 21.
    constexpr int kBegin = 18;  // of the first expression in its line
    const auto mistake = [](int at, const char* text) {
        return "Test.rsp, line 1, column " + std::to_string(kBegin + at) + ": " + text;
    };
    struct Wrong {
        const char* Expression;
        int At;
        const char* Text;
    };
    // A place counts from 1 within the expression. A missing parenthesis is reported one past the
    // last character, a wrong number of parameters at the function's name or at the comma.
    for (const auto& [expression, at, text] : std::initializer_list<Wrong>{
             {"1 2", 3, "number not expected here"},
             {"1.5.2", 4, "number not expected here"},
             {"ABS 3", 5, "left paren expected"},
             {"ABS()", 5, "operator not expected here"},
             {"MIN(3,)", 7, "operator not expected here"},
             {"1 == 2", 3, "operator expected here"},
             {"1 TIMES 2", 3, "operator expected here"},
             {"(1+2", 5, "Missing right parenthesis"},
             {"1+2)", 4, "extra right paren"},
             {"(1,2)", 3, "wrong number of parameters"},
             {"ABS(1,2)", 1, "wrong number of parameters"},
             {"5 + FEES", 5, "operator not expected here: nothing is called FEES"},
             {"ACCUMULATE(ARRAY(1,2),3)", 1, "arrays must be of equal size"},
             {"1 TO 9999", 3, "array too large to store"}}) {
        EXPECT_EQ(stage->Value(expression), mistake(at, text)) << expression;
    }
    // The nesting is given up at the 101st parenthesis, before the missing right ones are noticed.
    EXPECT_EQ(stage->Value(std::string(101, '(') + "1"), mistake(101, "equation too complex"));
}

}  // namespace
}  // namespace zintra
