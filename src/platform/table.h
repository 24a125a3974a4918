// Tables that check their bounds: Table has one dimension with any lower bound,
// Grid has rows that lie one after another in memory. ShortList holds up to a
// known number of items where it is declared, without taking memory for them.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <span>
#include <utility>
#include <vector>

#include "platform/error.h"

namespace zintra {

// Items lie in one vector, and an index is turned into a place by subtracting the lower bound:
// with bounds 1 to 3, index 3 is place 2. T can't be bool, because std::vector<bool> has no real
// references to return.
template <typename T>
class Table {
  public:
    Table() = default;
    // An upper bound below the lower one gives an empty table instead of a huge size.
    Table(int lower, int upper, const T& value = T())
        : lower_(lower), items_(static_cast<std::size_t>(std::max(upper - lower + 1, 0)), value) {}

    int Lower() const { return lower_; }
    // Derived from the number of items, so an empty table has an upper bound one below its lower.
    // The cast keeps the sum signed.
    int Upper() const { return lower_ + static_cast<int>(items_.size()) - 1; }
    bool Holds(int index) const { return index >= lower_ && index <= Upper(); }

    T& operator[](int index) { return items_[Offset(index)]; }
    const T& operator[](int index) const { return items_[Offset(index)]; }

    void Fill(const T& value) { std::fill(items_.begin(), items_.end(), value); }

    auto begin() { return items_.begin(); }
    auto end() { return items_.end(); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }
    // The lower bound counts as well: equal items at 0 to 2 and at 1 to 3 make different tables.
    bool operator==(const Table&) const = default;

  private:
    std::size_t Offset(int index) const {
        if (!Holds(index)) ThrowOutOfRange("table index", index, lower_, Upper());
        return static_cast<std::size_t>(index - lower_);
    }

    int lower_ = 0;
    std::vector<T> items_;
};

template <typename T>
class Grid {
  public:
    Grid() = default;
    // Neither count may be negative, as they are multiplied as unsigned sizes.
    Grid(int rows, int columns, const T& value = T())
        : rows_(rows),
          columns_(columns),
          items_(static_cast<std::size_t>(rows) * static_cast<std::size_t>(columns), value) {}

    int Rows() const { return rows_; }
    int Columns() const { return columns_; }

    T& operator()(int row, int column) { return items_[Offset(row, column)]; }
    const T& operator()(int row, int column) const { return items_[Offset(row, column)]; }

    // The span points into the grid and mustn't outlive its items; an index into the span is no
    // longer checked. Offset checks the row.
    std::span<T> Row(int row) {
        return {items_.data() + Offset(row, 0), static_cast<std::size_t>(columns_)};
    }
    std::span<const T> Row(int row) const {
        return {items_.data() + Offset(row, 0), static_cast<std::size_t>(columns_)};
    }
    void Fill(const T& value) { std::fill(items_.begin(), items_.end(), value); }
    bool operator==(const Grid&) const = default;

  private:
    // With four columns, row 1 and column 2 give place 6. Row and column are checked separately,
    // since column 4 of row 0 would otherwise quietly be the first item of row 1.
    std::size_t Offset(int row, int column) const {
        if (row < 0 || row >= rows_) ThrowOutOfRange("row", row, 0, rows_ - 1);
        if (column < 0 || column >= columns_) ThrowOutOfRange("column", column, 0, columns_ - 1);
        return static_cast<std::size_t>(row) * static_cast<std::size_t>(columns_) +
               static_cast<std::size_t>(column);
    }

    int rows_ = 0;
    int columns_ = 0;
    std::vector<T> items_;
};

// All Capacity items exist from the start, so T needs a default constructor; only the first size_
// of them count.
template <typename T, std::size_t Capacity>
class ShortList {
  public:
    void push_back(const T& item) { insert(end(), item); }
    // place must lie between begin() and end(), and item mustn't be one of the list's own items
    // behind place, since those move before it is copied.
    void insert(T* place, const T& item) {
        if (size_ == Capacity) {
            ThrowOutOfRange("list size", static_cast<long>(size_ + 1), 0, Capacity);
        }
        // Copied from the back, as the ranges overlap: to put 2 into 1, 3, the 3 moves to the
        // third place first. The check above keeps end() + 1 within the array.
        std::copy_backward(place, end(), end() + 1);
        *place = item;
        ++size_;
    }

    std::size_t size() const { return size_; }
    // The caller keeps the index below size().
    T& operator[](std::size_t index) { return items_[index]; }
    const T& operator[](std::size_t index) const { return items_[index]; }
    T* begin() { return items_.data(); }
    T* end() { return items_.data() + size_; }
    const T* begin() const { return items_.data(); }
    const T* end() const { return items_.data() + size_; }

  private:
    std::array<T, Capacity> items_;
    std::size_t size_ = 0;
};

}  // namespace zintra
