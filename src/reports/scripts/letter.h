// A letter as the client gets it: under a letterhead, in paragraphs as long as the paper is wide.
#pragma once

#include <string>
#include <vector>

namespace zintra {

// One for each line of the letter's text, however long. PageEnd stands for the end of a page.
using LetterParagraphs = std::vector<std::string>;
inline const std::string PageEnd = "\f";

struct Letter {
    LetterParagraphs Letterhead;
    LetterParagraphs Paragraphs;
};

// For editors of plain text: lines of so many characters at most, ended by CR LF.
std::string PlainLetter(const Letter& letter, std::size_t width = 72);
// For word processors: a document in Rich Text Format.
std::string LetterDocument(const Letter& letter);

}  // namespace zintra
