#include <gmock/gmock.h>

#include <QApplication>
#include <cstdlib>

// What the font library keeps until the program ends.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libglib\nleak:libQt6\n";
}

int main(int count, char** arguments) {
    setenv("QT_QPA_PLATFORM", "offscreen:configfile=" SCREEN_FILE, 0);
    testing::InitGoogleMock(&count, arguments);
    QApplication application(count, arguments);
    QApplication::setStyle("Fusion");
    return RUN_ALL_TESTS();
}
