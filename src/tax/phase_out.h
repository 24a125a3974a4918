// A limit or deduction that shrinks in proportion to the income within a range.
#pragma once

namespace zintra {

struct PhaseOut {
    double From = 0;
    double Width = 0;

    // What is left at an income: 1 up to the start of the range, 0 from its end on.
    double Share(double income) const {
        if (income <= From) return 1;
        if (income >= From + Width) return 0;
        return (From + Width - income) / Width;
    }
};

}  // namespace zintra
