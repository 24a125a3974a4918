#include "shell/sudden_end.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <QDebug>
#include <cstdio>
#include <cstdlib>

namespace zintra {
namespace {

// The display is gone: Qt ends the program with exit() on X, and at once on Wayland.
TEST(SuddenEndTest, KeepsTheWorkWhenTheDisplayIsGone) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto keep = [] { fputs("kept", stderr); };
    EXPECT_EXIT(
        {
            const SuddenEnd end(keep);
            std::exit(1);
        },
        testing::ExitedWithCode(1), "kept");
    EXPECT_EXIT(
        {
            const SuddenEnd end(keep);
            qWarning("The Wayland connection broke. Did the Wayland compositor die?");
            _exit(1);
        },
        testing::ExitedWithCode(1), "kept");
    EXPECT_EXIT(
        {
            { const SuddenEnd end(keep); }
            std::exit(0);
        },
        testing::ExitedWithCode(0), testing::Not(testing::HasSubstr("kept")));
}

}  // namespace
}  // namespace zintra
