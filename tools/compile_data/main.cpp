// Turns the readable tables of data/ into the files of the program folder.
#include <cstdio>
#include <exception>

#include "tools/compile_data/source_table.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("usage: compile-data <data folder> <program folder>\n", stderr);
        return 1;
    }
    const zintra::data::Folders folders{arguments[1], arguments[2]};
    try {
        std::filesystem::create_directories(folders.Program);
        zintra::data::CompileCatalogue(folders);
        zintra::data::CompileWindows(folders);
        zintra::data::CompileScript(folders);
        zintra::data::CompileStationDefaults(folders);
        zintra::data::CompileReports(folders);
        zintra::data::CompileEstateReport(folders);
        zintra::data::CompileOwnership(folders);
        zintra::data::CompileRates(folders);
        zintra::data::CompilePayrollTaxes(folders);
        zintra::data::CompileSocialSecurity(folders);
        zintra::data::CompileLifeExpectancy(folders);
        zintra::data::CompileLifeTables(folders);
        zintra::data::CompileDepreciation(folders);
        zintra::data::CompileLaw(folders);
        zintra::data::CompileTableIssue(folders);
        zintra::data::CompileMenuTexts(folders);
        zintra::data::CompileLetters(folders);
        zintra::data::CompileHelp(folders);
        zintra::data::CompileGraphs(folders);
        zintra::data::CompileCapitalNeeds(folders);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
