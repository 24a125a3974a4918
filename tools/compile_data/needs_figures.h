// The figures of the capital needs analysis, as data/capital-needs/figures.tsv names them.
#pragma once

#include <map>

#include "tools/compile_data/source_table.h"

namespace zintra::data {

struct NeedsFigure {
    static constexpr int FirstAnswer = 1000;  // rows that depend on what was recommended

    bool InYearlyTable = false;  // "ye"
    int Row = 0;
    std::string Cell;  // a number, "46..49", "last year", or empty for each year
    std::string Unit;
    std::string Summary;
};

class NeedsFigures {
  public:
    explicit NeedsFigures(const Folders& folders);

    // Refuses the row that names a figure which isn't there.
    const NeedsFigure& Find(const std::string& name, const SourceTable::Row& askedBy) const;
    bool Knows(const std::string& name) const { return figures_.contains(name); }
    const std::map<std::string, NeedsFigure>& All() const { return figures_; }

  private:
    std::map<std::string, NeedsFigure> figures_;
};

// A page file (src/reports/page_file.h) made from one of the sources in data/capital-needs/pages.
// The currency stands before the amounts in its sentences.
std::string CompileNeedsPage(const Folders& folders, const NeedsFigures& figures,
                             const std::string& source, const std::string& currency);

}  // namespace zintra::data
