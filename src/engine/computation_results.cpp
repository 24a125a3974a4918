#include "engine/computation_results.h"

#include <string>

namespace zintra {

double ComputationResults::LifetimeGifts(int planCase, Person person, int yearIndex) const {
    const auto& gifts = gifts_[CaseAt(planCase)][static_cast<std::size_t>(person)];
    const auto year = static_cast<std::size_t>(yearIndex);
    return yearIndex >= 0 && year < gifts.size() ? gifts[year] : 0;
}

double ComputationResults::GetAuxValue(int table, int planCase, int column, int row) const {
    const auto& tables = tables_[CaseAt(planCase)];
    if (table < 0 || table >= static_cast<int>(tables.size())) {
        ThrowOutOfRange("result table", table, 0, static_cast<int>(tables.size()) - 1);
    }
    const Grid<double>& values = tables[static_cast<std::size_t>(table)];
    if (values.Rows() == 0) {
        const bool socialSecurity = table >= static_cast<int>(ResultTable::SocialSecurityRecord);
        throw RuntimeError(ErrorNumber::InvalidCall,
                           std::string(socialSecurity ? "The plan"
                                       : table == 3   ? "The estate analysis"
                                                      : "The capital needs analysis") +
                               " hasn't been computed yet");
    }
    return values(column, row);
}

}  // namespace zintra
