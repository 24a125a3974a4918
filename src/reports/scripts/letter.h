// A letter as the client gets it: under a letterhead, in paragraphs as long as the paper is wide.
#pragma once

#include <string>
#include <vector>

namespace zintra {

// One for each line of the letter's text, however long. PageEnd stands for the end of a page, and
// TableHere for the next of the letter's tables.
using LetterParagraphs = std::vector<std::string>;
inline const std::string PageEnd = "\f";
inline const std::string TableHere = "\x1D";

// Captions to the left, and figures below each other. A row of one cell is text of any length.
struct LetterTable {
    struct Row {
        std::vector<std::string> Cells;
        bool Bold = false;
    };
    std::vector<Row> Rows;

    std::vector<std::size_t> Widths() const;  // of the columns, in characters
    // On paper: as large as reports are printed, or smaller so that it fits between the margins.
    int HalfPoints() const;
    std::vector<int> ColumnEnds() const;  // in twips; from the second column on
};

struct Letter {
    LetterParagraphs Letterhead;
    LetterParagraphs Paragraphs;
    std::vector<LetterTable> Tables = {};
};

// For editors of plain text: lines of so many characters at most, ended by CR LF. The margin is
// made of blanks; tables use all of the paper.
std::string PlainLetter(const Letter& letter, std::size_t width, std::size_t margin = 0);
// For word processors: a document in Rich Text Format.
std::string LetterDocument(const Letter& letter);

}  // namespace zintra
