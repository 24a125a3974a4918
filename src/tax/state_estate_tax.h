// Which estates a state taxes beside the federal tax, by the law of the year of death.
#pragma once

#include <optional>

namespace zintra {

class Plan;

struct StateEstateTax {
    double Free;           // an estate up to this amount pays nothing
    double LostAt;         // from here on the free amount is taxed as well
    double RateFromHeirs;  // percent of what children inherit; 0 where the estate is taxed
};

// That of the state in which the household lives; none where it taxes neither estates nor children.
std::optional<StateEstateTax> StateEstateTaxOf(const Plan& plan, int year);

}  // namespace zintra
