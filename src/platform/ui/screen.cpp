#include "platform/ui/screen.h"

#include <algorithm>
#include <cmath>

#include "platform/text.h"

namespace zintra {
namespace {

// How bright the eye finds a colour, from 0 to 1.
double Brightness(const QColor& color) {
    const auto light = [](double share) {
        return share <= 0.04045 ? share / 12.92 : std::pow((share + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * light(color.redF()) + 0.7152 * light(color.greenF()) +
           0.0722 * light(color.blueF());
}

double Contrast(const QColor& one, const QColor& other) {
    const auto [darker, brighter] = std::minmax({Brightness(one), Brightness(other)});
    return (brighter + 0.05) / (darker + 0.05);
}

}  // namespace

QString Shown(std::string_view text) {
    return QString::fromStdString(Utf8FromText(text));
}

std::optional<std::string> Typed(const QString& text) {
    return TextFromUtf8(text.toStdString());
}

QColor ColorOf(int number) {
    return QColor(number & 0xFF, (number >> 8) & 0xFF, (number >> 16) & 0xFF);
}

int NumberOf(const QColor& color) {
    return color.red() | (color.green() << 8) | (color.blue() << 16);
}

QColor ReadableOn(const QColor& ground, const QColor& text) {
    constexpr double kReadable = 3;
    if (Contrast(ground, text) >= kReadable) return text;
    return Contrast(ground, Qt::black) >= Contrast(ground, Qt::white) ? Qt::black : Qt::white;
}

QPalette OnGround(QPalette colors, const QColor& ground) {
    const QColor present = colors.color(QPalette::Active, QPalette::WindowText);
    colors.setColor(QPalette::Window, ground);
    const QColor text = ReadableOn(ground, present);
    if (text == present) return colors;
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        colors.setColor(role, text);
        colors.setColor(QPalette::Disabled, role, Qt::gray);
    }
    colors.setColor(QPalette::PlaceholderText, Qt::gray);
    colors.setColor(QPalette::Base, text == Qt::black ? Qt::white : Qt::black);
    colors.setColor(QPalette::AlternateBase, ground);
    colors.setColor(QPalette::Button, ground);
    return colors;
}

QPixmap EmptyPicture(int size) {
    constexpr int kDetail = 3;
    QPixmap picture(size * kDetail, size * kDetail);
    picture.setDevicePixelRatio(kDetail);
    picture.fill(Qt::transparent);
    return picture;
}

}  // namespace zintra
