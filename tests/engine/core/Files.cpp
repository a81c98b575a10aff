/*
 * Checks that a file is read back byte for byte and that a write replaces it whole or leaves it as
 * it was, even on a full disk or with several writers at once. Writes go through drafts beside the
 * target, and the tests look for drafts left behind. Each test works in a Folder of its own.
 */
#include "engine/core/Files.h"

#include "tests/support/Folder.h"

#include <climits>
#include <csignal>
#include <fstream>
#include <gtest/gtest.h>
#include <set>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>

using namespace Engine;
using std::filesystem::filesystem_error;

namespace
{
size_t CountFiles(const std::filesystem::path &aFolder)
{
    return size_t(std::distance(std::filesystem::directory_iterator(aFolder), {}));
}

/// Files can't grow beyond so many bytes, as on a full disk.
class FullDisk
{
public:
    explicit FullDisk(rlim_t aRoom)
    {
        getrlimit(RLIMIT_FSIZE, &mBefore);
        // Only the soft limit is lowered; with the hard one untouched, the destructor may raise it
        // again.
        const rlimit limit{aRoom, mBefore.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &mBefore);
        std::signal(SIGXFSZ, mHandler);
    }

private:
    rlimit mBefore{};
    // SIGXFSZ would end the process by default; ignored, it lets the write fail with an error. As
    // a member initializer this runs before the constructor's body lowers the limit.
    void (*mHandler)(int) = std::signal(SIGXFSZ, SIG_IGN);
};
}

TEST(Files, AreReadAsTheyWereWritten)
{
    const Folder folder;
    // The length is given because the text holds a zero byte, at which a plain literal would end.
    const std::string content("a\0\r\n\xFF", 5), large(3'000'000, 'x');
    Files::Write(folder / "new/deep/file", content);
    EXPECT_EQ(Files::ReadText(folder / "new/deep/file"), content);
    EXPECT_EQ(Files::Read(folder / "new/deep/file"), Bytes(content.begin(), content.end()));
    Files::Write(folder / "new/deep/file", large);
    EXPECT_EQ(Files::ReadText(folder / "new/deep/file"), large);
    Files::Write(folder / "empty", "");
    EXPECT_EQ(Files::ReadText(folder / "empty"), "");
    EXPECT_NE(Files::ReadText("/proc/self/status"), ""); // it says that it has no size
}

TEST(Files, StayWholeWhenWritingFails)
{
    const Folder folder;
    Files::Write(folder / "file", "old");
    std::filesystem::create_directories(folder / "folder/inside");
    {
        // 10,000 bytes don't fit into 4096, so the write breaks off midway. The block ends the
        // limit before the next checks.
        const FullDisk disk(4096);
        EXPECT_THROW(Files::Write(folder / "file", std::string(10'000, 'x')), filesystem_error);
    }
    EXPECT_THROW(Files::Write(folder / "folder", "new"), filesystem_error);
    EXPECT_THROW(Files::Write(folder / "file/below", "new"), filesystem_error);
    EXPECT_EQ(Files::ReadText(folder / "file"), "old");
    // Counts "file" and "folder"; a forgotten draft would make it three.
    EXPECT_EQ(CountFiles(folder / "."), 2u); // no draft is left
}

TEST(Files, StayWholeWhenSeveralWriteThem)
{
    const Folder folder;
    std::vector<std::thread> threads;
    for (const char letter : {'a', 'b', 'c'})
        threads.emplace_back(
            [&, letter]
            {
                for (int i = 0; i < 10; ++i) Files::Write(folder / "file", std::string(100'000, letter));
            });
    for (std::thread &thread : threads) thread.join();
    const std::string text = Files::ReadText(folder / "file");
    // Whichever writer came last, its letter must fill the whole file; a mixture or a short file
    // differs.
    EXPECT_EQ(text, std::string(100'000, text[0]));
}

TEST(Files, LeaveNothingBehindForGood)
{
    const Folder folder;
    // Drafts carry the process id and a number. INT_MAX stands for a process that has ended, the
    // parent for one that still runs, and our own id with a number not yet reached for an earlier
    // process with the same id.
    const std::string ended = std::to_string(INT_MAX) + "-1.new", running = std::to_string(getppid()) + "-1.new",
                      before = std::to_string(getpid()) + "-1000000.new"; // in a container
    // The first three must go, even the one for another file. The parent's draft stays because its
    // writer lives, and the .txt because it isn't named like a draft.
    for (const std::string &name :
         {"song." + ended, "gone." + ended, "song." + before, "song." + running, ended + ".txt"})
        std::ofstream(folder / name) << "half a so";
    Files::Write(folder / "song", "a song"); // the next run's first
    std::set<std::string> names;
    for (const auto &file : std::filesystem::directory_iterator(folder / ".")) names.insert(file.path().filename());
    EXPECT_EQ(names, std::set<std::string>({"song", "song." + running, ended + ".txt"}));
}

TEST(Files, NameWhatCantBeRead)
{
    const Folder folder;
    // A missing file and a folder must both fail with the path as it was given and a real error
    // code.
    for (const std::filesystem::path &path : {folder / "none", folder / "."}) try
        {
            Files::Read(path);
            ADD_FAILURE() << path;
        }
        catch (const filesystem_error &error)
        {
            EXPECT_EQ(error.path1(), path);
            EXPECT_TRUE(error.code());
        }
}
