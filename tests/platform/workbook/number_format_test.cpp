#include "platform/workbook/number_format.h"

#include <gtest/gtest.h>

namespace zintra {
namespace {

TEST(NumberFormatTest, ShowsNumbersByTheirPicture) {
    struct Case {
        double Value;
        const char* Picture;
        const char* Shown;
    };
    const Case cases[] = {
        // Amounts.
        {1234567.5, "#,##0", "1,234,568"},
        {0, "#,##0", "0"},
        {-1234, "#,##0", "-1,234"},
        {999, "* #,##0;* -#,##0", "999"},
        {-98765, "* #,##0;* -#,##0", "-98,765"},
        {1250, "* +#,##0;* -#,##0", "+1,250"},
        {-3, "$#,##0", "-$3"},
        {-1500, "$#,##0_);[Red](-$#,##0)", "(-$1,500)"},
        {1500, "$#,##0_);[Red](-$#,##0)", "$1,500 "},
        {12, "##,##0", "12"},
        {2017, "##0", "2017"},
        {7, "0,000", "0,007"},
        {1234567, "#,##0,", "1,235"},
        {5551234, "000-0000", "555-1234"},
        // Shares.
        {0.28, "#.0%", "28.0%"},
        {0.005, "#.0%", ".5%"},
        {0.2525, "#0.00%", "25.25%"},
        {0.0735, "* #0.00%;* -#0.00%", "7.35%"},
        {1.5, ".00", "1.50"},
        // Rounding: halves up as written in decimals, and nothing is shown as -0.
        {2.5, "0", "3"},
        {1.005, "0.00", "1.01"},
        {99.995, "0.00", "100.00"},
        {-0.3, "#,##0", "0"},
        {-0.3, "* #,##0;* -#,##0", "0"},
        {0.1234, "0.0000", "0.1234"},
        {0.000004, "##0.000000", "0.000004"},
        {1.5, "0.0##", "1.5"},
        {1e300, "0%", "1" /* and 302 zeros, cut below */},
        // Sections and texts.
        {0, "0;-0;\"none\"", "none"},
        {4, "0\" years\"", "4 years"},
        {4, "[$$-409]#,##0.00", "$4.00"},
        // The general form, also where a picture asks for what isn't known here.
        {0.1 + 0.2, "General", "0.3"},
        {-2.0 / 3, "General", "-0.6666666667"},
        {1e20, "", "1E+20"},
        {0.5, "# ?/?", "0.5"},
        {-0.5, "# ?/?;-# ?/?", "-0.5"},
        {-5.3, "General;-General", "-5.3"},
        {-5.3, "General;(General)", "(5.3)"},
        {-5.3, "$General", "-$5.3"},
        {-0.256, "@", "-0.256"},
        {1500, "0.00E+00", "1500"},
        // Dates.
        {36526, "mm/dd/yy", "01/01/00"},
        {42808.5, "m/d/yyyy h:mm AM/PM", "3/14/2017 12:00 PM"},
        {42808, "dddd, mmmm d", "Tuesday, March 14"},
        {0.999999, "hh:mm:ss", "00:00:00"},
        {59, "mm/dd/yy", "02/28/00"},
        {-1, "mm/dd/yy", "-1"},
        {1e10, "mm/dd/yy", "10000000000"},
    };
    for (const Case& c : cases) {
        const std::string shown = FormatNumber(c.Value, c.Picture).Text;
        EXPECT_EQ(c.Value > 1e200 ? shown.substr(0, 1) : shown, c.Shown)
            << c.Value << " as " << c.Picture;
    }
}

TEST(NumberFormatTest, TellsFillingAndColor) {
    EXPECT_EQ(FormatNumber(5, "#,##0").FillAt, -1);
    const FormattedText amount = FormatNumber(-5, "$* #,##0");
    EXPECT_EQ(amount.Text, "-$5");
    EXPECT_EQ(amount.FillAt, 2);
    EXPECT_EQ(FormatNumber(-5, "* #,##0;* -#,##0").FillAt, 0);
    EXPECT_EQ(FormatNumber(-5, "0;[Red]-0").Color, 0x0000FF);
    EXPECT_EQ(FormatNumber(5, "0;[Red]-0").Color, AutomaticColor);
}

TEST(NumberFormatTest, LeavesTextsAsTheyAre) {
    EXPECT_EQ(FormatText("n/a", "#,##0").Text, "n/a");
    EXPECT_EQ(FormatText("Total", "0;-0;0;@\":\"").Text, "Total:");
}

// Pictures come from files, too.
TEST(NumberFormatTest, ReadsAnyPicture) {
    const std::string signs = "0#?.,%@\"\\_*[;]$-Eymdhs/APM G";
    unsigned random = 1;
    for (int i = 0; i < 20000; ++i) {
        std::string picture;
        for (int length = i % 12; length >= 0; --length) {
            random = random * 1664525u + 1013904223u;
            picture += signs[(random >> 16) % signs.size()];
        }
        for (const double value : {0.0, -1234.5, 36526.75, 1e307}) FormatNumber(value, picture);
        FormatText("text", picture);
    }
}

}  // namespace
}  // namespace zintra
