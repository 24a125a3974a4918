// A credit, deduction or limit that falls to 0 over a range of income.
#pragma once

namespace zintra {

struct IncomePhaseOut {
    double From = 0;
    double Range = 0;

    // What is left at an income: 1 up to the start of the range, 0 from its end on.
    double ShareLeft(double income) const {
        if (income <= From) return 1;
        if (income >= From + Range) return 0;
        return (From + Range - income) / Range;
    }
};

}  // namespace zintra
