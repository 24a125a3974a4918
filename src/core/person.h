// The two persons a plan is about.
#pragma once

#include <array>

namespace zintra {

enum class Person { Client, Spouse, Nobody };
inline constexpr int PersonCount = 2;
inline constexpr std::array<Person, PersonCount> EachPerson{Person::Client, Person::Spouse};

constexpr Person OtherOf(Person person) {
    return person == Person::Client ? Person::Spouse : Person::Client;
}

}  // namespace zintra
