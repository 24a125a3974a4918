/*
 * Converts texts between one byte a character and UTF-8, and trims, splits, wraps, searches and
 * compares the one-byte kind. Case goes through two tables built at compile time from Upper.
 * TakeCharacter eats UTF-8 from the front of a view, while ByteOf and UnicodeOf map between a
 * character and its byte. ShownFromUtf8 and Utf8FromText belong together: the first puts kForeign
 * before a character without a byte, the second finds the mark and passes the UTF-8 behind it on.
 */
#include "platform/text.h"

#include <array>
#include <cstdint>

namespace zintra {

namespace {

using Byte = unsigned char;

// Unicode characters of the bytes 0x80 to 0x9F; the five bytes without a character stand for
// themselves, so that any text survives the way to UTF-8 and back.
constexpr std::array<char32_t, 32> kHighCharacters = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

constexpr Byte Upper(Byte c) {
    // Small accented letters lie 0x20 above their capitals, so 0xE9 becomes 0xC9. 0xF7 is the
    // division sign and would turn into the multiplication sign at 0xD7.
    if ((c >= 'a' && c <= 'z') || (c >= 0xE0 && c <= 0xFE && c != 0xF7)) return c - 0x20;
    if (c == 0x9A || c == 0x9C || c == 0x9E) return c - 0x10;
    return c == 0xFF ? 0x9F : c;
}

constexpr auto kUpper = [] {
    std::array<char, 256> table{};
    for (int c = 0; c < 256; ++c) table[c] = static_cast<char>(Upper(static_cast<Byte>(c)));
    return table;
}();
constexpr auto kLower = [] {
    std::array<char, 256> table{};
    for (int c = 0; c < 256; ++c) table[c] = static_cast<char>(c);
    // Turns Upper around: the entry of a capital gets the small letter that leads to it. No two
    // small letters share a capital, so none is overwritten.
    for (int c = 0; c < 256; ++c) {
        const Byte upper = Upper(static_cast<Byte>(c));
        if (upper != c) table[upper] = static_cast<char>(c);
    }
    return table;
}();

void AppendUtf8(std::string& text, char32_t c) {  // no character of ours is above 0xFFFF
    if (c < 0x80) {
        text += static_cast<char>(c);
    } else if (c < 0x800) {
        text += static_cast<char>(0xC0 | (c >> 6));
        text += static_cast<char>(0x80 | (c & 0x3F));
    } else {
        text += static_cast<char>(0xE0 | (c >> 12));
        text += static_cast<char>(0x80 | ((c >> 6) & 0x3F));
        text += static_cast<char>(0x80 | (c & 0x3F));
    }
}

// Above anything four bytes can spell, so it can't be mistaken for a character; ByteOf finds no
// byte for it.
constexpr char32_t kBadSequence = 0xFFFFFFFF;
// In a text that is only shown: no character itself, one in UTF-8 follows.
constexpr char kForeign = '\x81';

// Takes one character off the front; a byte that begins none is taken alone, as kBadSequence.
char32_t TakeCharacter(std::string_view& utf8) {
    const Byte first = static_cast<Byte>(utf8.front());
    // 0x80 to 0xBF only continue a sequence, and 0xC0 and 0xC1 could begin only one that is longer
    // than needed, so these get length 0. From 0xF5 on the number would lie above 0x10FFFF.
    const std::size_t length = first < 0x80   ? 1
                               : first < 0xC2 ? 0
                               : first < 0xE0 ? 2
                               : first < 0xF0 ? 3
                               : first < 0xF5 ? 4
                                              : 0;
    char32_t character = length <= 1 ? first : first & (0xFFU >> (length + 1));
    bool good = length > 0 && length <= utf8.size();
    for (std::size_t i = 1; good && i < length; ++i) {
        const Byte next = static_cast<Byte>(utf8[i]);
        good = (next & 0xC0) == 0x80;
        character = (character << 6) | (next & 0x3FU);
    }
    // A longer sequence than needed could smuggle a "/" or a quote past a check.
    good = good && (length < 3 || character >= (length == 3 ? 0x800U : 0x10000U));
    // After a bad sequence just one byte goes, so that what follows gets its own chance: E2 82 41
    // gives kBadSequence twice and then "A".
    utf8.remove_prefix(good ? length : 1);
    return good ? character : kBadSequence;
}

template <typename Table>
std::string Mapped(std::string_view text, const Table& table) {
    std::string result(text);
    // char may be signed, and without the cast a byte from 0x80 on would be a negative index.
    for (char& c : result) c = table[static_cast<Byte>(c)];
    return result;
}

}  // namespace

std::string_view TrimLeft(std::string_view text) {
    const std::size_t first = text.find_first_not_of(' ');
    return first == text.npos ? std::string_view() : text.substr(first);
}
std::string_view TrimRight(std::string_view text) {
    // For blanks alone the search gives npos, and npos + 1 wraps to 0, which leaves an empty text.
    return text.substr(0, text.find_last_not_of(' ') + 1);
}
std::string_view Trim(std::string_view text) {
    return TrimLeft(TrimRight(text));
}

char UpperCase(char c) {
    return kUpper[static_cast<Byte>(c)];
}
char LowerCase(char c) {
    return kLower[static_cast<Byte>(c)];
}
std::string UpperCase(std::string_view text) {
    return Mapped(text, kUpper);
}
std::string LowerCase(std::string_view text) {
    return Mapped(text, kLower);
}
bool SameText(std::string_view a, std::string_view b) {
    if (a.size() != b.size()) return false;
    for (std::size_t i = 0; i < a.size(); ++i) {
        if (UpperCase(a[i]) != UpperCase(b[i])) return false;
    }
    return true;
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (;;) {
        const std::size_t end = text.find(separator);
        parts.emplace_back(text.substr(0, end));
        if (end == text.npos) return parts;
        text.remove_prefix(end + 1);
    }
}

std::vector<std::string> WrapText(std::string_view text, std::size_t width) {
    std::vector<std::string> lines;
    for (text = Trim(text); !text.empty(); text = TrimLeft(text)) {
        // A blank right at the width still counts, since the line before it is then exactly full:
        // "hello world" at width 5 breaks at index 5. The text doesn't begin with a blank here, so
        // with a width of 1 or more each round takes something off.
        std::size_t end = text.size() <= width ? text.size() : text.rfind(' ', width);
        if (end == std::string_view::npos) end = width;
        lines.emplace_back(TrimRight(text.substr(0, end)));
        text.remove_prefix(end);
    }
    return lines;
}

std::string Replace(std::string_view text, std::string_view find, std::string_view with) {
    std::string result;
    // An empty search text would be found without end, so it changes nothing. What was put in
    // isn't searched again: "aaa" with "aa" replaced by "a" gives "aa".
    while (!find.empty()) {
        const std::size_t found = text.find(find);
        if (found == text.npos) break;
        result.append(text.substr(0, found)).append(with);
        text.remove_prefix(found + find.size());
    }
    return result.append(text);
}

std::string ListLines(const std::vector<std::string>& lines, std::size_t most) {
    std::string list;
    for (std::size_t i = 0; i < lines.size() && i < most; ++i) list += CrLf + lines[i];
    if (lines.size() > most) list += CrLf + "and " + std::to_string(lines.size() - most) + " more";
    return list;
}

int FindLastOccurrence(int start, int limit, std::string_view text, std::string_view find) {
    // The last start, counted from 1, at which a match still ends within the limit: limit 10 and
    // three characters give 8.
    const int last = limit - static_cast<int>(find.size()) + 1;
    if (start < 1 || last < start || find.empty()) return 0;
    const std::size_t found = text.rfind(find, static_cast<std::size_t>(last - 1));
    if (found == text.npos || static_cast<int>(found) + 1 < start) return 0;
    return static_cast<int>(found) + 1;
}

std::string StripLeadingDots(std::string_view text) {
    const std::size_t first = text.find_first_not_of('.');
    return first == text.npos ? std::string() : std::string(text.substr(first));
}

char32_t UnicodeOf(char c) {
    const Byte byte = static_cast<Byte>(c);
    return byte >= 0x80 && byte < 0xA0 ? kHighCharacters[byte - 0x80U] : byte;
}

std::optional<char> ByteOf(char32_t character) {
    if (character < 0x80 || (character >= 0xA0 && character < 0x100)) {
        return static_cast<char>(character);
    }
    // Characters 0x80 to 0x9F are looked up too: the five that stand for themselves are found, the
    // other 27 have no byte.
    for (std::size_t i = 0; i < kHighCharacters.size(); ++i) {
        if (kHighCharacters[i] == character) return static_cast<char>(0x80 + i);
    }
    return {};
}

std::optional<std::string> TextFromUtf8(std::string_view utf8) {
    std::string text;
    while (!utf8.empty()) {
        const std::optional<char> c = ByteOf(TakeCharacter(utf8));
        if (!c) return {};
        text += *c;
    }
    return text;
}

std::string ShownFromUtf8(std::string_view utf8) {
    std::string text;
    while (!utf8.empty()) {
        const std::string_view rest = utf8;
        const char32_t character = TakeCharacter(utf8);
        if (const auto c = ByteOf(character)) {
            text += *c;
        } else if (character == kBadSequence) {
            text += '?';
        } else {
            text += kForeign;
            text += rest.substr(0, rest.size() - utf8.size());
        }
    }
    return text;
}

std::string Utf8FromText(std::string_view text) {
    std::string utf8;
    while (!text.empty()) {
        std::string_view rest = text.substr(1);
        // The mark counts only if a whole UTF-8 character without a byte of its own follows. The
        // sizes are compared last because TakeCharacter shortens rest: a difference above 2 means
        // that two or more bytes were taken, which rules out a broken sequence. Otherwise 0x81 is
        // an ordinary byte and goes out as C2 81.
        if (text.front() == kForeign && !rest.empty() && !ByteOf(TakeCharacter(rest)) &&
            text.size() > rest.size() + 2) {
            utf8 += text.substr(1, text.size() - 1 - rest.size());
            text = rest;
        } else {
            AppendUtf8(utf8, UnicodeOf(text.front()));
            text.remove_prefix(1);
        }
    }
    return utf8;
}

}  // namespace zintra
