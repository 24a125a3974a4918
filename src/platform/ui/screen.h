// What stands between the program's texts, sizes and colours and those of the screen.
#pragma once

#include <QColor>
#include <QPalette>
#include <QPixmap>
#include <QString>
#include <optional>
#include <string>
#include <string_view>

namespace zintra {

// Texts of the program are Windows-1252; windows show Unicode.
QString Shown(std::string_view text);
// Nothing when a character has no place in the program's texts.
std::optional<std::string> Typed(const QString& text);

// Sizes are designed in twips, 15 to a pixel at 96 dots an inch; Qt scales pixels with the screen.
constexpr int Twips(int twips) {
    return (twips + 7) / 15;
}

// Colours are numbers with red in the lowest byte, green and blue above it.
QColor ColorOf(int number);
int NumberOf(const QColor& color);

// The text's own colour where it can be read on the ground, else black or white.
QColor ReadableOn(const QColor& ground, const QColor& text);
// The colours of controls on a ground that the program or the planner chose. The desktop may be
// dark where the ground is light, or the other way round: texts and fields then follow the ground.
QPalette OnGround(QPalette colors, const QColor& ground);

// To draw a small icon on: clear, so many units high and wide, with detail for fine screens.
QPixmap EmptyPicture(int size);

}  // namespace zintra
