// What the state taxes keep while one projection lasts, beside the lines of its years.
#pragma once

#include <any>
#include <map>
#include <typeindex>

namespace zintra {

class StateMemory {
  public:
    // What a state carries from year to year: one object of a type of its own, new in every run.
    template <typename Carried>
    Carried& Of() {
        std::any& own = carried_[typeid(Carried)];
        if (!own.has_value()) own = Carried{};
        return std::any_cast<Carried&>(own);
    }

  private:
    std::map<std::type_index, std::any> carried_;
};

}  // namespace zintra
