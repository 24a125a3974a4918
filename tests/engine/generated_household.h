// Households made up from a seed: any mix of data sets, states, ages and events that the program
// knows, as a planner could have entered them.
#pragma once

#include <cstdint>
#include <random>
#include <string>

namespace zintra {

struct GeneratedHousehold {
    int FirstYear = 2017;
    int Years = 30;
    std::string Sets;  // in the form that EnterHousehold reads, "|" for the tabs

    std::string Text() const;  // as EnterHousehold reads it
};

class HouseholdGenerator {
  public:
    explicit HouseholdGenerator(std::uint64_t seed) : random_(seed) {}

    GeneratedHousehold Make();

  private:
    int Between(int lowest, int highest) {
        return lowest +
               static_cast<int>(random_() % static_cast<std::uint64_t>(highest - lowest + 1));
    }
    std::string Fill(std::string_view pattern);
    std::string Value(const std::string& placeholder);

    std::mt19937_64 random_;
    GeneratedHousehold household_;
};

}  // namespace zintra
