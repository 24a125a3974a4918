// Life tables: how many persons of a group are alive at each age. The program ships one for valuing
// annuities and life estates, EST.LIV, and one for the tax on annuity payments, SEC72.LIV.
#pragma once

#include <array>
#include <string>
#include <string_view>

namespace zintra {

class LifeTable {
  public:
    static constexpr int LastAge = 120;
    static constexpr int LastCountedAge = 115;  // nobody is taken to live longer

    LifeTable() = default;  // of nobody
    // Content of a shipped file: a Double for each age from 0 on. Ages that are left out have no
    // survivors. Raises BadFileContent.
    LifeTable(const std::string& file, std::string_view content);

    double Survivors(int age) const {
        return age < 0 || age > LastAge ? 0 : survivors_[static_cast<std::size_t>(age)];
    }
    // The chance that a person of one age reaches another.
    double SurvivalRatio(int fromAge, int toAge) const;

  private:
    std::array<double, LastAge + 1> survivors_{};
};

// One life with the table that it follows.
struct Life {
    const LifeTable& Table;
    int Age;
};

// Expected return multiples: the years of life that are left, in tenths.
double SingleLifeExpectancy(const Life& life);
double JointLifeExpectancy(const Life& first, const Life& second);      // while both live
double JointSurvivorExpectancy(const Life& first, const Life& second);  // while one of them lives

}  // namespace zintra
