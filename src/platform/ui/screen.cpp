/*
 * Turns the program's texts and colour numbers into Qt's and back, and picks colours that can be
 * read on a given ground. OnGround rests on ReadableOn, which rests on ContrastOf.
 */
#include "platform/ui/screen.h"

#include "platform/chart/readable.h"
#include "platform/text.h"

namespace zintra {
namespace {

double ContrastOf(const QColor& one, const QColor& other) {
    constexpr QRgb kWithoutAlpha = 0xFFFFFF;
    return Contrast(one.rgb() & kWithoutAlpha, other.rgb() & kWithoutAlpha);
}

}  // namespace

QString Shown(std::string_view text) {
    return QString::fromStdString(Utf8FromText(text));
}

std::optional<std::string> Typed(const QString& text) {
    return TextFromUtf8(text.toStdString());
}

// The number 255 gives pure red, and bits above the lowest 24 are dropped.
QColor ColorOf(int number) {
    return QColor(number & 0xFF, (number >> 8) & 0xFF, (number >> 16) & 0xFF);
}

int NumberOf(const QColor& color) {
    return color.red() | (color.green() << 8) | (color.blue() << 16);
}

QColor ReadableOn(const QColor& ground, const QColor& text) {
    constexpr double kReadable = 3;
    if (ContrastOf(ground, text) >= kReadable) return text;
    return ContrastOf(ground, Qt::black) >= ContrastOf(ground, Qt::white) ? Qt::black : Qt::white;
}

QPalette OnGround(QPalette colors, const QColor& ground) {
    const QColor present = colors.color(QPalette::Active, QPalette::WindowText);
    colors.setColor(QPalette::Window, ground);
    const QColor text = ReadableOn(ground, present);
    // While the present text can be read, just the window's ground changes.
    if (text == present) return colors;
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        // This sets the role for all groups, so the gray for disabled controls has to come after
        // it.
        colors.setColor(role, text);
        colors.setColor(QPalette::Disabled, role, Qt::gray);
    }
    colors.setColor(QPalette::PlaceholderText, Qt::gray);
    colors.setColor(QPalette::Base, text == Qt::black ? Qt::white : Qt::black);
    colors.setColor(QPalette::AlternateBase, ground);
    colors.setColor(QPalette::Button, ground);
    return colors;
}

// A size of 16 gives 48 by 48 pixels, still drawn on in 16 units. The fill is needed, as a new
// pixmap holds undefined content.
QPixmap EmptyPicture(int size) {
    constexpr int kDetail = 3;
    QPixmap picture(size * kDetail, size * kDetail);
    picture.setDevicePixelRatio(kDetail);
    picture.fill(Qt::transparent);
    return picture;
}

}  // namespace zintra
