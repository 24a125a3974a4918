// Texts of the program are Windows-1252, one byte a character, as plan files
// hold them. These rules don't depend on the locale.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zintra {

inline const std::string CrLf = "\r\n";
inline constexpr char TabChar = '\t';
inline constexpr char QuoteChar = '"';

inline constexpr bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

// Blanks only: tabs and line ends stay.
std::string_view TrimLeft(std::string_view text);
std::string_view TrimRight(std::string_view text);
std::string_view Trim(std::string_view text);

// Case of Latin letters, accented ones included.
char UpperCase(char c);
char LowerCase(char c);
std::string UpperCase(std::string_view text);
std::string LowerCase(std::string_view text);
bool SameText(std::string_view a, std::string_view b);  // without regard to case

// Always one part more than there are separators: an empty text is one empty part.
std::vector<std::string> Split(std::string_view text, char separator);
// Lines of whole words, none longer than the width; a longer word is cut.
std::vector<std::string> WrapText(std::string_view text, std::size_t width);
std::string Replace(std::string_view text, std::string_view find, std::string_view with);
// For the end of a message: each on a line of its own, of many only the first.
std::string ListLines(const std::vector<std::string>& lines, std::size_t most = 12);

// Position of the last occurrence of `find` that begins at `start` or later and ends
// within `limit` characters; all counted from 1, 0 when there is none.
int FindLastOccurrence(int start, int limit, std::string_view text, std::string_view find);
std::string StripLeadingDots(std::string_view text);

// Files, settings of the desktop and windows speak UTF-8. A character without a
// place in Windows-1252 gives no text; the other direction always works.
std::optional<std::string> TextFromUtf8(std::string_view utf8);
std::string Utf8FromText(std::string_view text);
// For messages, which name files: a character without a place comes through to the window, which
// shows it as it is. No text that is stored may be made so.
std::string ShownFromUtf8(std::string_view utf8);
// The same for single characters.
char32_t UnicodeOf(char c);
std::optional<char> ByteOf(char32_t character);

}  // namespace zintra
