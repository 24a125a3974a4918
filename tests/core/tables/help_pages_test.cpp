// The pages of the help book as they ship: links lead somewhere, and each page can be found.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

#include "tests/support/folders.h"

namespace zintra {
namespace {

constexpr const char* kContents = "contents.md";

// "Planning / Tax Parameters" is linked as "planning--tax-parameters".
std::string AnchorOf(const std::string& heading) {
    std::string anchor;
    for (const char c : heading) {
        // isalnum and tolower are defined only for EOF and the values of an unsigned char, and a
        // byte of a UTF-8 letter can be negative as a plain char.
        const auto sign = static_cast<unsigned char>(c);
        if (std::isalnum(sign) != 0 || c == '-') anchor += static_cast<char>(std::tolower(sign));
        if (c == ' ') anchor += '-';
    }
    return anchor;
}

// Headings may repeat on a page. The multiset keeps their count, so a link to a heading that
// stands there twice fails the test.
struct Page {
    std::multiset<std::string> Headings;
    std::vector<std::pair<std::string, std::string>> Links;  // page and heading
};

std::map<std::string, Page> ReadBook() {
    // The first group is the page and the second the heading, and either may be empty:
    // ](taxes.md#rates) gives taxes.md and rates. A link that leads out of the book is taken for a
    // page name as well and fails the test.
    const std::regex link(R"(\]\(([^)#]*)#?([^)]*)\))");
    std::map<std::string, Page> book;
    for (const auto& entry : std::filesystem::directory_iterator(
             std::filesystem::path(ZINQV_PROGRAM_FOLDER) / "Help")) {
        if (entry.path().extension() != ".md") continue;
        const std::string name = entry.path().filename().string();
        Page& page = book[name];
        std::ifstream in(entry.path());
        for (std::string line; std::getline(in, line);) {
            if (line.starts_with("#")) {
                // Without a space, find returns npos and npos + 1 is 0, so the whole line is
                // taken; AnchorOf drops the # signs.
                page.Headings.insert(AnchorOf(line.substr(line.find(' ') + 1)));
            }
            for (std::sregex_iterator found(line.begin(), line.end(), link), end; found != end;
                 ++found) {
                page.Links.emplace_back((*found)[1].length() == 0 ? name : (*found)[1].str(),
                                        (*found)[2].str());
            }
        }
    }
    return book;
}

TEST(HelpPagesTest, LinksLeadToTheirHeadings) {
    const std::map<std::string, Page> book = ReadBook();
    ASSERT_TRUE(book.contains(kContents));
    for (const auto& [name, page] : book) {
        for (const auto& [target, heading] : page.Links) {
            const auto found = book.find(target);
            // This must end the test at once, since found is dereferenced below.
            ASSERT_NE(found, book.end()) << name << " links to " << target;
            if (heading.empty()) continue;
            EXPECT_EQ(found->second.Headings.count(heading), 1U)
                << name << " links to " << target << "#" << heading;
        }
    }
}

TEST(HelpPagesTest, ContentsListEachPage) {
    const std::map<std::string, Page> book = ReadBook();
    // The contents page need not link to itself.
    std::set<std::string> listed{kContents};
    for (const auto& link : book.at(kContents).Links) listed.insert(link.first);
    for (const auto& page : book) EXPECT_TRUE(listed.contains(page.first)) << page.first;
}

}  // namespace
}  // namespace zintra
