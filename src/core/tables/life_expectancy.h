// Remaining life expectancy by age, from the shipped file KTLIFEXP.QVN.
#pragma once

#include <array>
#include <string_view>

#include "core/person.h"

namespace zintra {

class LifeExpectancyTable {
  public:
    LifeExpectancyTable() = default;
    explicit LifeExpectancyTable(std::string_view content);  // raises BadFileContent

    // The age, in whole years, that a person of this age can expect to reach. Nobody is asked for
    // a sex: the client is taken as a man, the spouse as a woman.
    int ExpectedAge(Person person, int age) const;

  private:
    static constexpr int Ages = 100;
    std::array<std::array<int, Ages>, 2> hundredths_{};  // of a year, by person and age
};

}  // namespace zintra
