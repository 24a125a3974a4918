#include <gmock/gmock.h>

#include <cstdlib>

#include "shell/application.h"

int main(int count, char** arguments) {
    setenv("QT_QPA_PLATFORM", "offscreen:configfile=" SCREEN_FILE, 0);
    testing::InitGoogleMock(&count, arguments);
    zintra::Application application(count, arguments);
    QApplication::setStyle("Fusion");
    return RUN_ALL_TESTS();
}
