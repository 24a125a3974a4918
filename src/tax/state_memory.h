// What the state taxes keep while one projection lasts, beside the lines of its years.
#pragma once

#include <any>
#include <map>
#include <string>
#include <typeindex>

#include "core/plan.h"
#include "tax/state_tables.h"

namespace zintra {

class StateMemory {
  public:
    // The tables of a state, read when they are first needed. Raises an error that names the file
    // and the year being computed when they can't be.
    const StateTables& Tables(const Plan& plan, const std::string& file, int year);

    // What a state carries from year to year: one object of a type of its own, new in every run.
    template <typename Carried>
    Carried& Of() {
        std::any& own = carried_[typeid(Carried)];
        if (!own.has_value()) own = Carried{};
        return std::any_cast<Carried&>(own);
    }

  private:
    std::map<std::string, StateTables> tables_;
    std::map<std::type_index, std::any> carried_;
};

}  // namespace zintra
