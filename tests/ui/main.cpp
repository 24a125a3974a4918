#include <gmock/gmock.h>

#include <QApplication>
#include <cstdlib>

int main(int count, char** arguments) {
    setenv("QT_QPA_PLATFORM", "offscreen:configfile=" SCREEN_FILE, 0);
    testing::InitGoogleMock(&count, arguments);
    QApplication application(count, arguments);
    QApplication::setStyle("Fusion");
    return RUN_ALL_TESTS();
}
