#include "reports/entry_texts_row.h"

#include <gtest/gtest.h>

#include <string>

namespace zintra {
namespace {

TEST(EntryTextsRow, ShowsAValueAndItsGrowthAsTheyWereTyped) {
    struct Case {
        std::string Value;
        std::string Next;
        std::string Row;
    };
    for (const auto& [value, next, row] :
         {Case{"12000", "5", "\t12,000\t%5\t"},
          {" 12000 ", "5%", "\t12,000\t5%\t"},
          {"12000", "%-3", "\t12,000\t%-3\t"},
          {"12000", "50", "\t12,000\t%50\t"},
          {"12000", "50.5", "\t12,000\t50.5\t"},  // an amount
          {"12000", "12000", "\t12,000\t%0\t"},   // it stays
          {"12000", "", "\t12,000\t%\t"},
          {"1234567890.25", "%2", "\t1234567890.25\t%2\t"},
          {"12000", ">500", "\t12,000\t>500\t"},  // a projection makes amounts, no rate
          {"?76*0.02", "?76*0.02", "\t?76*0.02\t?76*0.02\t"}}) {
        for (const int first : {0, 1}) {
            EntryTexts texts;
            texts[first] = value;
            texts[first + 1] = next;
            texts[first + 2] = "7";
            ReportOutput output;
            WriteEntryTexts(output, texts, first);
            EXPECT_EQ(output.RptCloseOutput().Rows.at(0), row) << value << ", " << next;
        }
    }
}

TEST(EntryTextsRow, ShowsWhatSharesAreWorth) {
    EntryTexts growth;
    EntryTexts dividends;
    growth[1] = "4.5";
    dividends[2] = "1.9";
    ReportOutput output;
    WriteShareTexts(output, 200 * 12.5, growth, dividends);
    EXPECT_EQ(output.RptCloseOutput().Rows.at(0), "\t2,500\t%4.5\t%1.9");

    dividends[1] = "1.60";  // a share
    dividends[2] = "%4";
    ReportOutput amounts;
    WriteShareTexts(amounts, 200 * 12.5, growth, dividends);
    EXPECT_EQ(amounts.RptCloseOutput().Rows.at(0), "\t2,500\t%4.5\t1.60");
}

}  // namespace
}  // namespace zintra
