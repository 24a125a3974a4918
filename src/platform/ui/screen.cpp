#include "platform/ui/screen.h"

#include "platform/text.h"

namespace zintra {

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

QPixmap EmptyPicture(int size) {
    constexpr int kDetail = 3;
    QPixmap picture(size * kDetail, size * kDetail);
    picture.setDevicePixelRatio(kDetail);
    picture.fill(Qt::transparent);
    return picture;
}

}  // namespace zintra
