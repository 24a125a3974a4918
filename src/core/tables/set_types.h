// What the program knows of each set type, and how a set's items and results are laid out.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "platform/table.h"

namespace zintra {

inline constexpr int LineCount = 646;       // lines 0 to 645
inline constexpr int InputLineCount = 361;  // lines 0 to 360 are sums of set lines
inline constexpr int ItemCount = 21;        // items 0 to 20 of a set
inline constexpr int SlotCount = 26;        // results 0 to 25 of a set's consolidation

// How the items of a set become results, by the numbers of data/set-types.tsv. A set of another
// class has nothing computed.
enum class ConsolidationClass {
    None = 0,
    RunningDebt = 1,
    Account = 2,
    TaxData = 3,
    Loan = 5,  // also one that the household gave
    RentalProperty = 6,
    Shares = 7,
    PartnershipUnits = 8,
    PropertyWithLoan = 9,
    Annuity = 10,
    PersonalPlan = 12,
    CompanyPlan = 13,
    OtherPlan = 14,
    LumpSum = 15,
    CashManagement = 16,
    FundedDeferredPay = 18,
    Bonds = 23,
    Insurance = 24,
    DeferredPay = 25,
    EarnedByClient = 27,
    EarnedBySpouse = 28,
    OtherIncome = 30,
    RoyaltiesAndPartnerships = 31,
    SmallBusinessGain = 32
};

struct SetType {
    int Storage = 0;     // 3600 marks the state inputs
    int WindowCode = 0;  // input window and first item, see SplitItemCode
    int EntryCode = 0;   // 100 x first yearly index + consolidation class
    int FormatCode = 0;  // 100 x slot format + item format
    int StateMark = 0;   // chain of the state inputs in use, 1 at its end
    int CashCode = 0;    // 2 x cash category (1 received, 3 paid) + 8 when also deductible

    int FirstYearlyIndex() const { return EntryCode / 100; }
    zintra::ConsolidationClass ConsolidationClass() const {
        return static_cast<zintra::ConsolidationClass>(EntryCode % 100);
    }
    int SlotFormat() const { return FormatCode / 100; }
    int ItemFormat() const { return FormatCode % 100; }
    bool IsCashReceived() const { return CashCode / 2 % 4 == 1; }
    bool IsCashPaid() const { return CashCode / 2 % 4 == 3; }
};

struct SetTypeTables {
    SetTypeTables() = default;
    // The shipped files X1.dat, X11A, X11B and X11C.QVN. Raises BadFileContent.
    SetTypeTables(std::string_view lineNames, std::string_view setTypes,
                  std::string_view slotFormats, std::string_view itemFormats);

    std::array<std::string, LineCount> LineNames;
    std::array<SetType, InputLineCount> SetTypes;
    Grid<int> FieldFormatsB;  // 51 rows of line codes by slot
    Grid<int> FieldFormatsC;  // 41 rows of line codes by item
};

}  // namespace zintra
