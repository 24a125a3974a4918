#include "reports/scripts/letter.h"

#include <array>
#include <cstdio>

#include "platform/text.h"

namespace zintra {

std::string PlainLetter(const Letter& letter, std::size_t width) {
    std::string text;
    const auto add = [&](const std::string& paragraph) {
        if (paragraph == PageEnd) {
            text += PageEnd;
            return;
        }
        const std::vector<std::string> lines = WrapText(paragraph, width);
        for (const std::string& line : lines) text += line + CrLf;
        if (lines.empty()) text += CrLf;
    };
    for (const std::string& line : letter.Letterhead) add(line);
    if (!letter.Letterhead.empty()) text += CrLf;
    for (const std::string& paragraph : letter.Paragraphs) add(paragraph);
    return text;
}

namespace {

std::string Escaped(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        const auto code = static_cast<unsigned char>(c);
        if (c == '\\' || c == '{' || c == '}') {
            (escaped += '\\') += c;
        } else if (c == TabChar) {
            escaped += "\\tab ";
        } else if (code >= 0x80) {
            std::array<char, 8> hexadecimal{};
            std::snprintf(hexadecimal.data(), hexadecimal.size(), "\\'%02x", code);
            escaped += hexadecimal.data();
        } else if (code >= ' ') {
            escaped += c;
        }
    }
    return escaped;
}

}  // namespace

std::string LetterDocument(const Letter& letter) {
    std::string document =
        "{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl{\\f0\\froman Times New Roman;}}" + CrLf +
        "\\paperw12240\\paperh15840\\margl1440\\margr1440\\margt1440\\margb1440\\f0\\fs24" + CrLf;
    const auto add = [&](const LetterParagraphs& paragraphs) {
        for (const std::string& paragraph : paragraphs) {
            document += (paragraph == PageEnd ? "\\page" : Escaped(paragraph) + "\\par") + CrLf;
        }
    };
    add(letter.Letterhead);
    if (!letter.Letterhead.empty()) document += "\\par" + CrLf;
    add(letter.Paragraphs);
    return document + "}" + CrLf;
}

}  // namespace zintra
