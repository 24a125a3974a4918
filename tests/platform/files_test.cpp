/*
 * Runs the file layer on a real temporary folder and makes chosen steps of its work fail, crash or
 * meet denied rights. A hook called before the disk steps records them and can throw at a given
 * one, while forked processes play crashes, other users and rivals for a lock. Afterwards the
 * tests read the folder back: a plan must hold its old or its new content in full, and leftovers
 * are accepted only after a crash. Other tests cover letter case, search order, patterns and
 * footnotes.
 */
#include "platform/files.h"

#include <gmock/gmock.h>
#include <grp.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "platform/error.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class FilesTest : public testing::Test {
  protected:
    // Lets the initializer of Disk create the program folder first, because the constructor of
    // Files throws when that folder is missing.
    static Path Made(const Path& folder) {
        std::filesystem::create_directory(folder);
        return folder;
    }
    // All files of the folder, hidden ones too: nothing may be left over.
    std::vector<std::string> Names(const Path& folder) {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            names.push_back(entry.path().filename());
        }
        // The iterator gives the names in no fixed order, but ElementsAre compares them in order.
        std::sort(names.begin(), names.end());
        return names;
    }
    // From now on the step with this number, counted from 0, fails.
    void FailStep(int number) {
        // The count starts again here, but the hook stays in place until BeforeStep is set to
        // something else.
        Steps.clear();
        Disk.BeforeStep = [this, number](FileStep step, const Path&) {
            Steps.push_back(step);
            // The failing step is recorded too. Equality makes exactly one step fail: the count
            // goes on rising afterwards, so a second attempt gets through.
            if (std::ssize(Steps) == number + 1) {
                throw RuntimeError(ErrorNumber::DiskFull, "Disk full");
            }
        };
    }

    // The order of these members matters: Disk is built from Folder and Planner, and Plan from
    // Disk.
    TestFolder Folder;
    RecordedMessages Planner;
    Files Disk{Made(Folder.Name() / "program"), Folder.Name() / "work", Planner};
    const Path Plan = Disk.WorkDirectory / "Plan.zin";
    std::vector<FileStep> Steps;
};

// Runs the work in a forked child and returns its result as the exit status, so only 0 to 255 can
// come back; -1 means that a signal ended the child. The child leaves through _exit, which skips
// the destructors and exit handlers it inherited, so it doesn't clean up what the parent still
// uses.
int InAnotherProcess(const std::function<int()>& work) {
    const pid_t child = fork();
    if (child == 0) _exit(work());
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

TEST_F(FilesTest, AFailedStepLeavesTheOldFileAndNothingElse) {
    const std::string old = "old", changed(200000, 'x');
    Disk.Replace(Plan, old);
    int failed = 0;
    // Each round lets the save fail one step later than the round before, until a round has fewer
    // steps than the number to fail and the save succeeds.
    for (bool done = false; !done; ++failed) {
        Disk.ReplaceQuietly(Plan, old);
        FailStep(failed);
        bool raised = false;
        try {
            Disk.ReplaceQuietly(Plan, changed);
        } catch (const RuntimeError& error) {
            raised = true;
            EXPECT_EQ(error.Number(), ErrorNumber::DiskFull);
            EXPECT_EQ(error.what(), "Disk full: " + Plan.string());
        }
        Disk.BeforeStep = nullptr;
        // With eight steps in all, number 7 still fails, as Steps then holds 8. Number 8 isn't
        // reached, 8 <= 8 ends the loop, and the last increment makes failed 9.
        done = std::ssize(Steps) <= failed;
        EXPECT_EQ(raised, !done);
        // Only the folder's flush comes after the rename.
        const bool renamed = Steps.size() > 1 && Steps[Steps.size() - 2] == FileStep::Rename;
        // A rename that fails is the last step recorded, so the old content is expected. If the
        // flush after it fails, the new content is already in place although an error was raised.
        EXPECT_TRUE(Disk.Read(Plan) == (renamed ? changed : old)) << failed;
        EXPECT_THAT(Names(Disk.WorkDirectory), ElementsAre("Plan.zin"));
    }
    EXPECT_EQ(failed, 9);  // open, four blocks, flush, rename, flush; then none
    EXPECT_TRUE(Planner.Shown.empty());
}

TEST_F(FilesTest, ACrashAtAnyStepLeavesTheOldFileOrTheNewOne) {
    const std::string old = "old", changed(200000, 'x');
    // The child returns 1 when it was stopped before the given step and 0 when the save ran to its
    // end, which ends the loop.
    for (int step = 0, crashed = 1; crashed == 1; ++step) {
        Disk.Replace(Plan, old);
        crashed = InAnotherProcess([&] {
            int steps = 0;
            // The hook is set in the child's copy of Disk only, so the parent's next Replace runs
            // undisturbed, though it may meet what the crash left behind.
            Disk.BeforeStep = [&](FileStep, const Path&) {
                if (steps++ == step) _exit(1);
            };
            Disk.Replace(Plan, changed);
            return 0;
        });
        const std::string content = Disk.Read(Plan);
        EXPECT_TRUE(content == old || content == changed) << step;
        // A crash may leave a helper file in the folder, but Matching must not list it even for
        // "*". Names, which shows everything, is used only after the save that completed.
        EXPECT_EQ(Disk.Matching(Disk.WorkDirectory, "*"), std::vector{Plan});
    }
    EXPECT_EQ(Disk.Read(Plan), changed);
    EXPECT_THAT(Names(Disk.WorkDirectory), ElementsAre("Plan.zin")) << "leftovers are taken over";
}

TEST_F(FilesTest, WhatCanBeMadeAgainDoesNotWaitForTheDisk) {
    // No save here has that many steps, so the hook only records.
    FailStep(99);
    Disk.ReplaceUnflushed(Plan, "x");
    EXPECT_THAT(Steps, ElementsAre(FileStep::Open, FileStep::Write, FileStep::Rename));
}

TEST_F(FilesTest, AsksWhetherToTryAgain) {
    Disk.Replace(Plan, "old");
    const auto box = [&](const std::string& operation) {
        return "I/O Error61\r\n(Disk full)\r\n" + operation + " file named " + Plan.string() + ".";
    };
    // A short Replace opens, writes, flushes and renames as steps 0 to 3. So the fourth case fails
    // at the rename, which is still reported as "writing to".
    const struct {
        int Step;
        std::function<void()> Work;
        std::string Operation;
    } cases[] = {
        {0, [&] { Disk.Read(Plan); }, "opening"},
        {1, [&] { Disk.Read(Plan); }, "reading from"},
        {0, [&] { Disk.Replace(Plan, "new"); }, "opening"},
        {3, [&] { Disk.Replace(Plan, "new"); }, "writing to"},
        {1, [&] { Disk.Append(Plan, "er"); }, "writing to"},
    };
    for (const auto& c : cases) {
        Planner.Shown.clear();
        Planner.Answers = {Answer::Retry};
        FailStep(c.Step);
        // The first attempt fails and the planner answers with Retry. The hook has spent its one
        // failure by then, so the second attempt succeeds after a single question.
        c.Work();
        ASSERT_EQ(Planner.Shown.size(), 1U);
        EXPECT_EQ(Planner.Shown[0].Text, box(c.Operation));
        EXPECT_EQ(Planner.Shown[0].Title, "I/O Error");
        EXPECT_EQ(Planner.Shown[0].Choice, Buttons::RetryCancel);

        FailStep(c.Step);
        EXPECT_THROW(c.Work(), RuntimeError) << "Cancel gives up";
    }
    Disk.BeforeStep = nullptr;
    // Replace left "new" and the retried Append added "er" once. The attempts that were given up
    // added nothing, or it would read "newerer".
    EXPECT_EQ(Disk.Read(Plan), "newer");
}

TEST_F(FilesTest, NamesWhatIsWrong) {
    Disk.Replace(Plan, "");
    const Path large = Disk.WorkDirectory / "large.zin";  // more than any memory holds
    std::ofstream(large) << "x";
    // Only the length grows to 2^40 bytes; the file stays sparse where the file system allows it.
    std::filesystem::resize_file(large, std::uintmax_t{1} << 40);
    // A missing last name is FileNotFound, but a missing folder, or a file used as one, is
    // PathNotFound. The name of 300 characters exceeds the 255 bytes that Linux file systems
    // usually allow, and /dev/zero has no end to read to.
    const struct {
        Path File;
        int Number;
    } cases[] = {
        {Disk.WorkDirectory / "missing.zin", ErrorNumber::FileNotFound},
        {Disk.WorkDirectory / "missing" / "a.zin", ErrorNumber::PathNotFound},
        {Plan / "a.zin", ErrorNumber::PathNotFound},
        {Disk.WorkDirectory, ErrorNumber::FileAccess},
        {Disk.WorkDirectory / std::string(300, 'a'), ErrorNumber::BadFileName},
        {"/dev/zero", ErrorNumber::FileAccess},
        {large, ErrorNumber::FileAccess},
    };
    for (const auto& c : cases) {
        try {
            Disk.Read(c.File);
            ADD_FAILURE() << c.File;
        } catch (const RuntimeError& error) {
            EXPECT_EQ(error.Number(), c.Number) << error.what();
        }
        // TryRead reports the same cases by an empty result instead of an exception.
        EXPECT_FALSE(Disk.TryRead(c.File));
    }
    // The length tells three cases apart: -1 for a missing file, 0 for an empty one and -2 for one
    // that can't be examined.
    EXPECT_EQ(Disk.GetFileLength(cases[0].File), -1);
    EXPECT_EQ(Disk.GetFileLength(Plan), 0);
    FailStep(0);
    EXPECT_EQ(Disk.GetFileLength(Plan), -2);
}

TEST_F(FilesTest, AnAppendThatFailedHalfWayLeavesNothingBehind) {
    Disk.Append(Plan, "one\r\n");
    // Opening is step 0 and the first write step 1, so part of the long text can already be in the
    // file when step 2 fails. The next append must still follow directly on "one".
    FailStep(2);
    EXPECT_THROW(Disk.Append(Plan, std::string(100000, 'x')), RuntimeError);
    Disk.BeforeStep = nullptr;
    Disk.Append(Plan, "two\r\n");
    EXPECT_EQ(Disk.Read(Plan), "one\r\ntwo\r\n");
}

TEST_F(FilesTest, FindsNamesInAnyLetterCase) {
    const Path folder = Disk.WorkDirectory / "Müller & Söhne, v1.2" / "Plans";
    EXPECT_EQ(Disk.CreateDirectoryPath(folder / ""), Disk.CreateDirectoryPath(folder));
    const Path plan = folder / (std::string(196, 'n') + ".Zin");
    // The same path with the letter case swapped, umlauts included, and with both kinds of
    // separators.
    const std::string other = Disk.WorkDirectory.string() + "\\MÜLLER & SÖHNE, V1.2/plans\\" +
                              std::string(196, 'N') + ".zin";
    Disk.Replace(plan, "1");
    EXPECT_EQ(Disk.Locate(other), plan);
    EXPECT_EQ(Disk.Read(other), "1");
    Disk.Replace(other, "2");
    EXPECT_EQ(Disk.Read(plan), "2");
    EXPECT_EQ(Names(folder).size(), 1U) << "no second file beside the first";
    Disk.Delete(other);
    EXPECT_FALSE(Disk.FileExists(plan));
    EXPECT_TRUE(Disk.DirectoryExists(Disk.WorkDirectory / "müller & söhne, v1.2" / ""));
    // For a file that doesn't exist yet, the folders get their real spelling and the last name
    // stays as given.
    EXPECT_EQ(Disk.Locate(Disk.WorkDirectory / "müller & söhne, v1.2" / "New.zin"),
              Disk.WorkDirectory / "Müller & Söhne, v1.2" / "New.zin");
}

TEST_F(FilesTest, LooksIntoEveryFolderThatANameMeans) {
    for (const char* folder : {"Plans", "PLANS", "plans"}) {
        Disk.CreateDirectoryPath(Disk.WorkDirectory / folder);
        // CreateDirectoryPath may settle for a folder in another letter case. This call makes the
        // exact spelling, so that three folders stand side by side.
        std::filesystem::create_directory(Disk.WorkDirectory / folder);
    }
    Disk.Replace(Disk.WorkDirectory / "plans" / "a.zin", "a");
    // "Plans" exists exactly as asked but has no such file, so a search that stops at the first
    // fitting folder would fail.
    EXPECT_EQ(Disk.Read(Disk.WorkDirectory / "Plans" / "A.zin"), "a");
}

TEST_F(FilesTest, KeepsLinksAndPermissions) {
    const Path link = Disk.WorkDirectory / "Link.zin";
    Disk.Replace(Plan, "old");
    std::filesystem::create_symlink("Plan.zin", link);
    chmod(Plan.c_str(), 0640);
    // A rename onto the link itself would turn it into a plain file, so the save has to go to the
    // link's target. The new file also has to take over the mode of the one it replaces.
    Disk.Replace(link, "new");
    EXPECT_TRUE(std::filesystem::is_symlink(link));
    EXPECT_EQ(Disk.Read(Plan), "new");
    struct stat information;
    ASSERT_EQ(stat(Plan.c_str(), &information), 0);
    EXPECT_EQ(information.st_mode & 0777, 0640U);
}

// In a shared folder a group is what lets colleagues in, and a mode what keeps others out.
TEST_F(FilesTest, KeepsTheGroupAndGivesCopiesTheSameRights) {
    if (getuid() != 0) GTEST_SKIP() << "only root may give a file to any group";
    constexpr gid_t kOffice = 100;
    const Path copy = Disk.WorkDirectory / "Plan.BAK";
    const auto rightsOf = [](const Path& file) {
        struct stat information {};
        stat(file.c_str(), &information);
        return std::pair(information.st_gid, information.st_mode & 0777);
    };
    Disk.Replace(copy, "an older one that everybody could read");
    Disk.Replace(Plan, "old");
    // An owner of -1 leaves the owner as it is and changes only the group.
    ASSERT_EQ(chown(Plan.c_str(), static_cast<uid_t>(-1), kOffice), 0);
    chmod(Plan.c_str(), 0660);
    Disk.Replace(Plan, "new");
    EXPECT_EQ(rightsOf(Plan), std::pair(kOffice, 0660U));
    Disk.ReplaceCopy(copy, "old", Plan);
    EXPECT_EQ(rightsOf(copy), std::pair(kOffice, 0660U));
    chmod(Plan.c_str(), 0440);
    Disk.ReplaceCopy(copy, "old", Plan);
    // The copy takes the group and mode of Plan, but its owner always gets the right to write:
    // 0440 becomes 0640.
    EXPECT_EQ(rightsOf(copy), std::pair(kOffice, 0640U)) << "or no later copy could replace it";
    Disk.Copy(Plan, Disk.WorkDirectory / "Second.zin");
    EXPECT_EQ(rightsOf(Disk.WorkDirectory / "Second.zin"), std::pair(kOffice, 0640U));

    // Who isn't in the group can't give the file to it. His own group gets what others have.
    chmod(Folder.Name().c_str(), 0777);
    // The other user has to create and rename files in here, which needs write permission on the
    // folder, not on the file.
    chmod(Disk.WorkDirectory.c_str(), 0777);
    chmod(Plan.c_str(), 0664);
    ASSERT_EQ(chown(Plan.c_str(), 65534, kOffice), 0);
    EXPECT_EQ(InAnotherProcess([&] {
                  // The user comes last, because without root's rights the process could no longer
                  // change its groups.
                  if (setgroups(0, nullptr) != 0 || setgid(65534) != 0 || setuid(65534) != 0) {
                      return 1;
                  }
                  Disk.ReplaceQuietly(Plan, "newer");
                  return 0;
              }),
              0);
    EXPECT_EQ(Disk.Read(Plan), "newer");
    // The new file belongs to the writer's own group. The office's 6 isn't passed on to it; it
    // gets the 4 that others had, so 0664 becomes 0644.
    EXPECT_EQ(rightsOf(Plan), std::pair(gid_t{65534}, 0644U));
}

TEST_F(FilesTest, LeavesProtectedFilesAlone) {
    Disk.Replace(Plan, "old");
    // The folder is open to everybody, so a rename over the file would succeed in spite of its
    // mode. Replacing it must therefore check the file's own permission.
    chmod(Plan.c_str(), 0444);
    chmod(Folder.Name().c_str(), 0777);
    chmod(Disk.WorkDirectory.c_str(), 0777);
    // 1 means that root's rights couldn't be given up and 2 that the file was replaced; otherwise
    // the error number comes back as the exit status.
    const int result = InAnotherProcess([&] {
        if (getuid() == 0 && setuid(65534) != 0) return 1;  // root may write anything
        try {
            Disk.ReplaceQuietly(Plan, "new");
            return 2;
        } catch (const RuntimeError& error) {
            return error.Number();
        }
    });
    EXPECT_EQ(result, ErrorNumber::PermissionDenied);
    EXPECT_EQ(Disk.Read(Plan), "old");
    EXPECT_THAT(Names(Disk.WorkDirectory), ElementsAre("Plan.zin"));
}

TEST_F(FilesTest, SaysWhichFolderIsUnusable) {
    Disk.Replace(Plan, "");
    const struct {
        Path Program, Work;
        int Number;
    } cases[] = {
        {Folder.Name() / "nowhere", Folder.Name(), ErrorNumber::PathNotFound},
        {Folder.Name(), Plan, ErrorNumber::PermissionDenied},
        {Folder.Name(), Plan / "below", ErrorNumber::PermissionDenied},
        {Folder.Name(), "", ErrorNumber::PermissionDenied},
    };
    for (const auto& c : cases) {
        try {
            Files files(c.Program, c.Work, Planner);
            ADD_FAILURE() << c.Program << c.Work;
        } catch (const RuntimeError& error) {
            EXPECT_EQ(error.Number(), c.Number) << error.what();
            // Only the first case has a bad program folder, so the number also tells which of the
            // two paths the message must name.
            const bool program = c.Number == ErrorNumber::PathNotFound;
            EXPECT_THAT(error.what(), HasSubstr((program ? c.Program : c.Work).string()));
        }
    }
}

TEST_F(FilesTest, SearchesTheFoldersInTurn) {
    const Path link = Folder.Name() / "link";
    std::filesystem::create_directory(link);
    std::ofstream(Disk.ProgramDirectory / "RATES.QVN") << "shipped";
    EXPECT_EQ(Disk.FindDataFile("rates.qvn"), Disk.ProgramDirectory / "RATES.QVN");
    // The station's own file comes first and the general name is the fallback. Once 99998.qvn
    // exists in the work folder, the same call finds that one.
    EXPECT_EQ(Disk.FindStationFile("99998.QVN", "Rates.qvn"), Disk.ProgramDirectory / "RATES.QVN");
    Disk.Replace(Disk.WorkDirectory / "99998.qvn", "");
    EXPECT_EQ(Disk.FindStationFile("99998.QVN", "Rates.qvn"), Disk.WorkDirectory / "99998.qvn");
    Disk.LinkDirectory = link;
    Disk.Replace(link / "Rates.qvn", "own");
    // The linked folder goes before the program folder, so the office's own file hides the shipped
    // one.
    EXPECT_EQ(Disk.FindDataFile("rates.qvn"), link / "Rates.qvn");
    EXPECT_EQ(Disk.FindDataFile("sub\\rates.qvn"), std::nullopt);
    EXPECT_EQ(Disk.FindDataFile(""), std::nullopt);
}

TEST_F(FilesTest, ListsAndDeletesByPattern) {
    for (const char* name : {"b.TMP", "a.tmp", "a1.tmp", "Ü.tmp", "README"}) {
        Disk.Replace(Disk.WorkDirectory / name, "");
    }
    std::filesystem::create_directory(Disk.WorkDirectory / "folder.tmp");
    const auto count = [&](const char* pattern) {
        return Disk.Matching(Disk.WorkDirectory, pattern).size();
    };
    // The folder named folder.tmp isn't counted, here or below.
    EXPECT_EQ(count("*.tmp"), 4U);
    // The question mark stands for one character, not one byte, so Ü fits although UTF-8 needs two
    // bytes for it.
    EXPECT_EQ(count("?.tmp"), 3U);
    EXPECT_EQ(count("*1*mp"), 1U);
    EXPECT_EQ(count("ü*"), 1U);
    // As in DOS, this pattern means every file, so README counts without a dot.
    EXPECT_EQ(count("*.*"), 5U);
    EXPECT_EQ(count("a"), 0U);
    Disk.DeleteMatching(Disk.WorkDirectory, "*.tmp");
    EXPECT_THAT(Names(Disk.WorkDirectory), ElementsAre("README", "folder.tmp"));
    EXPECT_NO_THROW(Disk.Delete(Plan)) << "it is missing already";
}

TEST_F(FilesTest, ReadsFootnotes) {
    std::ofstream(Disk.ProgramDirectory / "Footnote.txt") << "one\r\ntwo";
    // Spaces around the name and its letter case don't matter, and the last line counts without a
    // line end.
    EXPECT_THAT(Disk.ReadFootnotes(" footnote.TXT "), ElementsAre("one", "two"));
    // A blank name means no footnotes and is passed over silently, while a name that isn't found
    // brings up a message.
    EXPECT_THAT(Disk.ReadFootnotes("  "), ElementsAre());
    EXPECT_TRUE(Planner.Shown.empty());
    EXPECT_THAT(Disk.ReadFootnotes("other.txt"), ElementsAre());
    ASSERT_EQ(Planner.Shown.size(), 1U);
    EXPECT_EQ(Planner.Shown[0].Title, "Quorvel Reports");

    // A plan from outside names nothing but the office's own notes.
    const Path secret = Disk.WorkDirectory / "Plans" / "secret.txt";
    Disk.CreateDirectoryPath(secret.parent_path());
    Disk.Replace(secret, "secret");
    for (const std::string& name :
         {secret.string(), std::string("Plans/secret.txt"), std::string("Plans\\secret.txt")}) {
        EXPECT_THAT(Disk.ReadFootnotes(name), ElementsAre()) << name;
    }
    // One message came from the missing file and three from the refused names.
    EXPECT_EQ(Planner.Shown.size(), 4U);
    EXPECT_NE(Planner.Shown.back().Text.find("Save as system defaults"), std::string::npos);

    Disk.OwnFootnotes = secret;  // it is no secret then
    EXPECT_THAT(Disk.ReadFootnotes(secret), ElementsAre("secret"));
    EXPECT_EQ(Planner.Shown.size(), 4U);
}

TEST(FileNames, StripsAndChecks) {
    // A dot in a folder's name begins no extension, whichever separator follows it, and only the
    // last extension is taken off.
    EXPECT_EQ(StripExtension("/a.b/plan"), "/a.b/plan");
    EXPECT_EQ(StripExtension("C:\\a.b\\plan"), "C:\\a.b\\plan");
    EXPECT_EQ(StripExtension("a.b/plan.old.zin"), "a.b/plan.old");
    EXPECT_EQ(StripDirectory("C:\\a/b\\plan.zin"), "plan.zin");
    EXPECT_EQ(StripDirectory("plan"), "plan");
    EXPECT_TRUE(IsPlainFileName("Müller v1.2.zin"));
    // Backslash and colon are refused too, although Linux would allow them in a file name.
    for (const char* name : {"", ".", "..", "a/b", "..\\b", "C:b", "a\nb", " "}) {
        EXPECT_FALSE(IsPlainFileName(name)) << name;
    }
}

TEST_F(FilesTest, ALockKeepsEverybodyElseOut) {
    // The temporary lock is released at the end of the expression, so asking doesn't keep the file
    // locked. In another process the answer comes back as 1 or 0.
    const auto free = [&] { return FileLock().Take(Plan); };
    Disk.Replace(Plan, "");
    FileLock lock;
    EXPECT_TRUE(lock.Take(Disk.WorkDirectory / "PLAN.zin"));
    EXPECT_TRUE(lock.Take(Plan));
    // A second FileLock is refused even within the same process, while the holder may take its own
    // lock again under another spelling.
    EXPECT_FALSE(free());
    EXPECT_EQ(InAnotherProcess(free), 0);
    // A save puts a new file in the place of Plan, so a lock on that file itself would be lost; it
    // is held on a separate one beside it.
    Disk.Replace(Plan, "saved");
    EXPECT_FALSE(free()) << "a save doesn't end the lock";

    FileLock other;
    const Path second = Disk.WorkDirectory / "Second.zin";
    EXPECT_TRUE(other.Take(second));
    EXPECT_FALSE(lock.Take(second));
    EXPECT_FALSE(free()) << "a refused lock keeps the one before";
    other.Release();
    // Taking another file gives up the one held before, so Plan is free again.
    EXPECT_TRUE(lock.Take(second));
    EXPECT_TRUE(free());
    lock.Release();
    EXPECT_THAT(Names(Disk.WorkDirectory), ElementsAre("Plan.zin"));
}

TEST_F(FilesTest, ACrashEndsALock) {
    InAnotherProcess([&]() -> int {
        FileLock lock;
        // Leaving through _exit skips the destructor, so the lock's file stays behind. It must not
        // count as held once its process is gone.
        lock.Take(Plan);
        _exit(0);
    });
    EXPECT_THAT(Names(Disk.WorkDirectory), ElementsAre("Plan.zin.lock"));
    EXPECT_TRUE(FileLock().Take(Plan));
}

// Each process reads, adds one and writes; a lock held by two at once would lose some.
TEST_F(FilesTest, WaitingUsersComeOneAfterAnother) {
    constexpr int processes = 4, rounds = 25;
    Disk.Replace(Plan, "");
    std::vector<pid_t> children;
    for (int i = 0; i < processes; ++i) {
        const pid_t child = fork();
        if (child != 0) {
            children.push_back(child);
            // Only the parent goes on forking; a child does its rounds below and exits without
            // returning to this loop.
            continue;
        }
        for (int round = 0; round < rounds; ++round) {
            // The lock lives for one round and so covers both the read and the write. Taken
            // between them, it would let two processes add to the same old text.
            FileLock lock;
            lock.Wait(Plan);
            Disk.Replace(Plan, Disk.Read(Plan) + "x");
        }
        _exit(0);
    }
    for (const pid_t child : children) waitpid(child, nullptr, 0);
    // Each round adds one x, so 4 processes with 25 rounds give 100; a smaller size means that a
    // write was lost.
    EXPECT_EQ(Disk.Read(Plan).size(), processes * rounds);
    EXPECT_THAT(Names(Disk.WorkDirectory), ElementsAre("Plan.zin"));
}

}  // namespace
}  // namespace zintra
