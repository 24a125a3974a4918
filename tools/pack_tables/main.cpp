// For whoever publishes tax tables:
//
//     pack-tables keys <secret key file>
//         makes a pair of keys; prints the public one, which offices enter in Update Setup
//     pack-tables pack <program folder> <secret key file> <server folder> [<text file>]
//         signs the tables of a built program folder; any web server can then offer the server
//         folder. The text tells planners what is new.
//
// data/tables.tsv says which year and issue they are.
#include <sys/stat.h>

#include <cstdio>
#include <exception>
#include <string>

#include "core/station/version.h"
#include "tools/compile_data/source_table.h"
#include "tools/pack_tables/pack.h"
#include "updater/signature.h"

namespace {

void MakeKeys(const zintra::Path& file) {
    if (exists(file)) throw std::runtime_error(file.string() + " exists: its key may be in use.");
    const zintra::SigningKeys keys = zintra::MakeSigningKeys();
    umask(077);
    zintra::data::WriteFile(file, keys.Secret + "\n");
    std::printf("%s\n", keys.Public.c_str());
}

}  // namespace

int main(int count, char** arguments) {
    const std::string step = count > 1 ? arguments[1] : "";
    try {
        if (step == "keys" && count == 3) {
            MakeKeys(arguments[2]);
        } else if (step == "pack" && (count == 5 || count == 6)) {
            const std::string key = zintra::data::ReadFile(arguments[3]);
            zintra::PackTables(arguments[2], key.substr(0, key.find('\n')), arguments[4],
                               zintra::ProgramVersion,
                               count == 6 ? zintra::data::ReadFile(arguments[5]) : "");
        } else {
            std::fputs(
                "usage: pack-tables keys <secret key file>\n"
                "       pack-tables pack <program folder> <secret key file> <server folder> "
                "[<text file>]\n",
                stderr);
            return 1;
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
