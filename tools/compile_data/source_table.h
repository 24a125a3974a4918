// A readable table of data/: tab-separated, one header line, "#" begins a comment line.
// Every complaint names the file and the line.
#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace zintra::data {

class SourceError : public std::runtime_error {
  public:
    using std::runtime_error::runtime_error;
};

class SourceTable {
  public:
    explicit SourceTable(const std::filesystem::path& file);
    SourceTable(const SourceTable&) = delete;  // its rows refer to it

    class Row {
      public:
        // Texts come as Windows-1252. Numbers must lie within the range, or SourceError is raised;
        // an empty field gives the default where there is one.
        std::string Text(std::string_view column) const;
        int Whole(std::string_view column, int lowest, int highest) const;
        int Whole(std::string_view column, int lowest, int highest, int whenEmpty) const;
        double Number(std::string_view column, double lowest, double highest) const;
        double Number(std::string_view column, double lowest, double highest,
                      double whenEmpty) const;
        bool Empty(std::string_view column) const;
        [[noreturn]] void Refuse(const std::string& reason) const;

      private:
        friend class SourceTable;
        const std::string& Field(std::string_view column) const;
        const SourceTable* table_ = nullptr;
        int line_ = 0;
        std::vector<std::string> fields_;
    };

    const std::vector<Row>& Rows() const { return rows_; }
    bool HasColumn(std::string_view column) const;
    const std::vector<std::string>& Columns() const { return columns_; }
    const std::filesystem::path& File() const { return file_; }

  private:
    std::filesystem::path file_;
    std::vector<std::string> columns_;
    std::vector<Row> rows_;
};

// What each group of tables needs: where the sources lie and where the program files go.
struct Folders {
    std::filesystem::path Sources;
    std::filesystem::path Program;
};
std::string ReadFile(const std::filesystem::path& file);
void WriteFile(const std::filesystem::path& file, std::string_view content);

// One function for each group of program files; main() calls them all.
void CompileCatalogue(const Folders& folders);  // X1.dat, X11A/B/C.QVN, INDEX.QVN
void CompileWindows(const Folders& folders);    // WIND.QVN, WINDs.QVN, combo2.QVN, ALTER.QVN
void CompileScript(const Folders& folders);     // SCRIPT.QVN
// QUORPDS.QVN, GraphKT7.FMT, AssetKT9.FMT, Default.rpt, RptList.txt
void CompileStationDefaults(const Folders& folders);
void CompileReports(const Folders& folders);         // FMT/*.FMT, Footnote.txt
void CompileEstateReport(const Folders& folders);    // KT84.QVN
void CompileOwnership(const Folders& folders);       // FMT/KT1*.FMT
void CompileRates(const Folders& folders);           // KT700.QVN, KT702.QVN, KT711.QVN
void CompilePayrollTaxes(const Folders& folders);    // KTTXTB91.QVN
void CompileSocialSecurity(const Folders& folders);  // KT42.QVN, KT42B.QVN
void CompileLifeExpectancy(const Folders& folders);  // KTLIFEXP.QVN
void CompileLifeTables(const Folders& folders);      // EST.LIV, SEC72.LIV
void CompileDepreciation(const Folders& folders);    // KT701.QVN
void CompileLaw(const Folders& folders);             // LAW.QVN
void CompileTableIssue(const Folders& folders);      // TABLES.QVN
void CompileMenuTexts(const Folders& folders);       // XPRTMNU.QVN
void CompileLetters(const Folders& folders);         // KTHDR01.X01, *.ASC, *.RSP, Letters/
void CompileHelp(const Folders& folders);            // Help/, StateDoc.xml
void CompileGraphs(const Folders& folders);          // qvg50.ini, QVG50D.INI, Graphs/
void CompileCapitalNeeds(const Folders& folders);    // KT41.QVN, KT43.QVN, FMT/KT41*.FMT

}  // namespace zintra::data
