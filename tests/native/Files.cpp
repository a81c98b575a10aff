/*
 * Opens, reads, seeks and closes files through the native library's entries, wherever they lie: at
 * a complete path, in the package folder or in a zipped asset pack, clear or enciphered. A file is
 * known by a positive number, and a negative result means failure, whose reason
 * GetFileSystemLastError tells. The number outlives the system's handle: the library may give up
 * handles and take them again later, so the tests count opened files and handles in use
 * separately. The key, the package path and the asset pack are set for the whole library, not for
 * a file, and must be in place before Open.
 */
#include "NativeTest.h"

#include "engine/core/Files.h"
#include "tests/support/Zip.h"

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <random>
#include <sys/resource.h>
#include <thread>

using namespace Engine;

namespace
{
class LocalFiles : public NativeTest
{
protected:
    LocalFiles()
    {
        Encrypt_SetKey(7);
        SetPackagePath((mFolder / "package").c_str());
    }
    // Closes what a test left open, such as after a failed comparison, while the entries and the
    // folder still exist.
    ~LocalFiles() override { CloseAllLocalFile(); }

    void Write(const std::string &aName, const Bytes &aContent) { Files::Write(mFolder / aName, aContent); }
    int32_t Open(const std::filesystem::path &aPath, bool aEncrypt = false, bool aInApk = false, bool aInObb = false)
    {
        return OpenLocalFile(aPath.c_str(), 0, aEncrypt, aInApk, aInObb);
    }
    Bytes Enciphered(const Bytes &aClear)
    {
        // Enciphering adds 16 bytes. FileSizeLocalFile doesn't count them: it must give 200,000
        // for a file that takes 200,016.
        Bytes result(aClear.size() + 16);
        Encrypt_File(aClear.data(), int64_t(aClear.size()), result.data());
        return result;
    }
    Bytes ReadAll(int32_t aFile)
    {
        // One byte more than the size is asked for, so that a file which yields too much doesn't
        // pass: for 300 bytes the buffer has 301 and the read must return 300. If the file
        // couldn't be opened, both negative results become 0 and the content is empty.
        Bytes content(size_t(std::max(FileSizeLocalFile(aFile), 0)) + 1);
        content.resize(size_t(std::max(ReadLocalFile(aFile, content.data(), 0, int32_t(content.size())), 0)));
        return content;
    }

    /// Bytes that repeat can be packed smaller, random ones can't.
    static Bytes Make(size_t aSize, bool aRepeat)
    {
        std::mt19937 random(1);
        Bytes bytes(aSize);
        // Repeating bytes come in runs of 100 and start again at 0 after 25,600, as 256 doesn't
        // fit into a byte. The generator has a fixed seed, so equal arguments give equal bytes and
        // a test can make the content anew to compare.
        for (size_t i = 0; i < aSize; ++i) bytes[i] = uint8_t(aRepeat ? i / 100 : random());
        return bytes;
    }

    Folder mFolder;
    NATIVE(Encrypt_SetKey);
    NATIVE(Encrypt_File);
    NATIVE(SetPackagePath);
    NATIVE(SetObbPath);
    NATIVE(OpenLocalFile);
    NATIVE(ReadLocalFile);
    NATIVE(SeekLocalFile);
    NATIVE(FileSizeLocalFile);
    NATIVE(CloseLocalFile);
    NATIVE(CloseAllLocalFile);
    NATIVE(FreeAllLocalFileHandler);
    NATIVE(GetFileSystemLastError);
    NATIVE(GetOpenedFileNum);
    NATIVE(GetOpeningFileNum);
    NATIVE(PrintFileSystemState);
};
}

TEST_F(LocalFiles, AreReadWhereverTheyLie)
{
    std::map<std::string, Bytes> entries;
    for (const bool repeats : {false, true})
        for (const bool isEnciphered : {false, true})
        {
            const Bytes clear = Make(200'000, repeats);
            const std::string name = "files/" + std::to_string(repeats) + std::to_string(isEnciphered);
            // The entry has the prefix given to SetObbPath below, so the same short name finds the
            // file in the asset pack and in the package.
            entries["assets/pack/" + name] = isEnciphered ? Enciphered(clear) : clear;
            Write("package/" + name, isEnciphered ? Enciphered(clear) : clear);
        }
    WriteZip(mFolder / "pack.zip", entries);
    ASSERT_EQ(SetObbPath((mFolder / "pack.zip").c_str(), "assets/pack/"), 0);

    std::mt19937 random(2);
    for (const bool repeats : {false, true})
        for (const bool isEnciphered : {false, true})
            for (const auto &[inApk, inObb] : {std::pair(false, false), {true, false}, {true, true}})
            {
                const std::string name = "files/" + std::to_string(repeats) + std::to_string(isEnciphered);
                SCOPED_TRACE(name + (inObb ? " in the asset pack" : inApk ? " in the package" : ""));
                const Bytes clear = Make(200'000, repeats);
                const std::string path = inApk ? name : (mFolder / "package" / name).string();
                const int32_t file = Open(path, isEnciphered, inApk, inObb);
                ASSERT_GT(file, 0);
                EXPECT_EQ(FileSizeLocalFile(file), 200'000);
                EXPECT_EQ(ReadAll(file), clear);
                // Nothing is asked for, so even a null buffer is fine, and the result is 0, not an
                // error.
                EXPECT_EQ(ReadLocalFile(file, nullptr, 0, 0), 0);

                for (int i = 0; i < 100; ++i)
                {
                    const auto place = int32_t(random() % 200'000), count = int32_t(random() % 70'000);
                    // A read that runs into the end is cut short: from 150,000 a count of 60,000
                    // gives 50,000.
                    const int32_t expected = std::min(count, 200'000 - place);
                    // The three spare bytes are for the offset 3 at which the read starts to fill
                    // the buffer.
                    Bytes buffer(size_t(count) + 3);
                    ASSERT_EQ(SeekLocalFile(file, place, 0), place);
                    ASSERT_EQ(ReadLocalFile(file, buffer.data(), 3, count), expected);
                    ASSERT_TRUE(std::equal(buffer.begin() + 3, buffer.begin() + 3 + expected, clear.begin() + place));
                    // Origin 1 counts from the current position. Going back by what was read ends
                    // at the old place only if the read moved on by exactly that much.
                    ASSERT_EQ(SeekLocalFile(file, -expected, 1), place);
                }
                // Origin 2 counts from the end: 200,000 - 5 = 199,995.
                EXPECT_EQ(SeekLocalFile(file, -5, 2), 199'995);
                EXPECT_EQ(CloseLocalFile(file), 0);
            }
    EXPECT_EQ(GetOpenedFileNum(), 0);
}

TEST_F(LocalFiles, SayWhyTheyFail)
{
    Write("secret", {1});
    Write("package/clear", Make(100, true));
    // Ends in a separator, so that names can be appended to it as text.
    const std::string folder = mFolder / "";

    struct Case
    {
        std::string Path;
        bool Encrypt, InApk, InObb;
        int32_t Error;
        const char *Warning;
    };
    // The file secret lies beside the package folder and does exist, so EACCES and not ENOENT
    // shows that the way out was refused: one step up, down and two up, or by the complete path.
    for (const auto &[path, encrypt, inApk, inObb, error, warning] : std::initializer_list<Case>{
             {folder + "nothing", false, false, false, ENOENT, nullptr},
             {folder, false, false, false, EISDIR, nullptr},
             {"nothing", false, true, false, ENOENT, nullptr},
             {"../secret", false, true, false, EACCES, "leads out of"},
             {"a/../../secret", false, true, false, EACCES, "leads out of"},
             {folder + "secret", false, true, false, EACCES, "leads out of"},
             {"clear", true, true, false, EBADMSG, "should be enciphered and isn't"},
         })
    {
        SCOPED_TRACE(path);
        std::optional<ExpectedLine> line;
        // Must listen before Open is called, as the warning comes during that call.
        if (warning) line.emplace(warning);
        EXPECT_LT(Open(path, encrypt, inApk, inObb), 0);
        EXPECT_EQ(GetFileSystemLastError(), error);
    }

    const int32_t file = Open("clear", false, true);
    uint8_t byte = 0;
    EXPECT_LT(SeekLocalFile(file, -1, 0), 0);
    EXPECT_LT(SeekLocalFile(file, 0, 3), 0);
    EXPECT_LT(ReadLocalFile(file, &byte, 0, -1), 0);
    EXPECT_EQ(GetFileSystemLastError(), EINVAL);
    CloseLocalFile(file);
    // The number is no longer valid after closing, so both the read and a second close must fail.
    EXPECT_LT(ReadLocalFile(file, &byte, 0, 1), 0);
    EXPECT_LT(CloseLocalFile(file), 0);
    EXPECT_EQ(GetFileSystemLastError(), EBADF);
}

TEST_F(LocalFiles, AreInThePackageWithoutAnAssetPack)
{
    const Bytes content = Make(100, true);
    Write("package/bundle", content);
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // in a program of its own: other tests have set asset packs
    // The comparison becomes the exit code: equal contents give false, which is 0. The new program
    // runs the test from its start, so it writes its own bundle first. Open asks for the asset
    // pack, but none is set, and the package must serve instead.
    EXPECT_EXIT(std::exit(ReadAll(Open("bundle", false, true, true)) != content), testing::ExitedWithCode(0), "");
}

TEST_F(LocalFiles, DamagedArchivesHarmNothing)
{
    const Bytes content = Make(300, true);
    // One entry that packs well and one that doesn't, so that damage meets both kinds.
    WriteZip(mFolder / "pack.zip", {{"a", content}, {"b", Make(20, false)}});
    const Bytes sound = Files::Read(mFolder / "pack.zip");
    ASSERT_EQ(SetObbPath((mFolder / "pack.zip").c_str(), ""), 0);
    const auto tryArchive = [&](const Bytes &aArchive)
    {
        // The stream is a temporary and closes at the end of the statement, so the file is
        // complete before the library opens it.
        std::ofstream(mFolder / "damaged.zip")
            .write(reinterpret_cast<const char *>(aArchive.data()), long(aArchive.size()));
        if (SetObbPath((mFolder / "damaged.zip").c_str(), "") != 0) return;
        // What is read doesn't matter, as the damage may lie in the content; the calls just have
        // to come back. ReadAll copes with a failed Open.
        for (const char *name : {"a", "b"}) ReadAll(Open(name, false, false, true));
        CloseAllLocalFile();
    };
    NATIVE(InitCLog);
    InitCLog(nullptr, 0); // a thousand warnings
    // Two archives for each byte: one with all bits of byte i flipped, one with just the first i
    // bytes, from an empty file to one that lacks its last byte.
    for (size_t i = 0; i < sound.size(); ++i)
    {
        Bytes damaged = sound;
        damaged[i] ^= 0xFF;
        tryArchive(damaged);
        tryArchive({sound.begin(), sound.begin() + long(i)});
    }

    ASSERT_EQ(SetObbPath((mFolder / "pack.zip").c_str(), ""), 0);
    // The file still holds the last attempt, the archive without its final byte. It must be
    // refused without losing the asset pack set just before.
    EXPECT_NE(SetObbPath((mFolder / "damaged.zip").c_str(), ""), 0);
    EXPECT_EQ(ReadAll(Open("a", false, false, true)), content) << "the one before stays";
}

TEST_F(LocalFiles, LeaveHandlesToOthers)
{
    constexpr int MANY = 120, ROUNDS = 5;
    for (int i = 0; i < MANY; ++i) Write(std::to_string(i), Bytes(ROUNDS));
    std::vector<int32_t> files;
    for (int i = 0; i < MANY; ++i) files.push_back(Open(mFolder / std::to_string(i)));
    EXPECT_EQ(GetOpenedFileNum(), MANY);
    std::vector<std::thread> threads;
    for (int reader = 0; reader < 4; ++reader)
        threads.emplace_back(
            [&, reader]
            {
                uint8_t byte = 0;
                // Reader 1 takes 1, 5, 9 and so on. As 120 is divisible by 4, a file stays with
                // one reader, which reads it 5 times, one byte at a time, and so just to its end.
                for (int i = reader; i < MANY * ROUNDS; i += 4)
                    EXPECT_EQ(ReadLocalFile(files[size_t(i % MANY)], &byte, 0, 1), 1);
            });
    for (std::thread &thread : threads) thread.join();
    // All 120 files still count as opened, but fewer than 80 may hold a handle of the system.
    EXPECT_LT(GetOpeningFileNum(), 80);
    for (const int32_t file : files) EXPECT_EQ(CloseLocalFile(file), 0);
    EXPECT_EQ(GetOpeningFileNum(), 0);
}

TEST_F(LocalFiles, TooManyOpenOnesAreCured)
{
    constexpr int MANY = 40;
    for (int i = 0; i < MANY; ++i) Write(std::to_string(i), {uint8_t(i), uint8_t(i + 1)});
    // Once with handles to spare: a sanitizer needs one itself when it meets a type for the first time.
    FreeAllLocalFileHandler();
    CloseLocalFile(Open(mFolder / "0"));
    Open(mFolder / "none");

    rlimit before{};
    getrlimit(RLIMIT_NOFILE, &before);
    // Lowers just the soft limit. The hard one stays, or the old limit couldn't be set again at
    // the end without privileges.
    const rlimit tight{30, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &tight);

    std::vector<int32_t> files;
    int cures = 0;
    for (int i = 0; i < MANY; ++i)
    {
        int32_t file = Open(mFolder / std::to_string(i));
        if (file <= 0 && GetFileSystemLastError() == 24)
        {
            ++cures;
            // Gives the handles back without closing the files: none is in use afterwards, yet the
            // files opened so far can still be read, and the second try has room.
            FreeAllLocalFileHandler();
            EXPECT_EQ(GetOpeningFileNum(), 0);
            file = Open(mFolder / std::to_string(i));
        }
        uint8_t byte = 0;
        EXPECT_EQ(ReadLocalFile(file, &byte, 0, 1), 1);
        files.push_back(file);
    }
    // Without a cure the limit was never reached and the test would show nothing.
    EXPECT_GT(cures, 0);
    EXPECT_EQ(GetOpenedFileNum(), MANY);

    for (int i = 0; i < MANY; ++i) // all go on where they were, though the system has not enough for all
    {
        uint8_t byte = 0;
        // The first byte was read above, so the position must still be 1 although the handle may
        // have gone since: file 5 holds 5 and 6 and must now give 6.
        EXPECT_EQ(ReadLocalFile(files[size_t(i)], &byte, 0, 1), 1);
        EXPECT_EQ(byte, i + 1);
    }
    setrlimit(RLIMIT_NOFILE, &before);

    FreeAllLocalFileHandler();
    // The new file has the same name and the same size of two bytes, so neither of these can tell
    // it from the old one.
    Write("0", {8, 9});
    uint8_t byte = 0;
    SeekLocalFile(files[0], 0, 0);
    EXPECT_LT(ReadLocalFile(files[0], &byte, 0, 1), 0) << "this is another file of the same name";
    EXPECT_EQ(GetFileSystemLastError(), ESTALE);
}

TEST_F(LocalFiles, ThreadsReadTheirOwn)
{
    const Bytes clear = Make(300'000, false), coded = Enciphered(clear);
    Write("package/bundle", coded);
    WriteZip(mFolder / "pack.zip", {{"bundle", coded}});
    ASSERT_EQ(SetObbPath((mFolder / "pack.zip").c_str(), ""), 0);

    std::atomic<int> wrong = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back(
            [&, i]
            {
                for (int round = 0; round < 20; ++round)
                {
                    // Odd threads read from the asset pack, even ones from the package.
                    const int32_t file = Open("bundle", true, true, i % 2);
                    // Takes the handles away while other threads are between opening and closing,
                    // so they must get them back unnoticed.
                    if (i == 0) FreeAllLocalFileHandler();
                    if (ReadAll(file) != clear || CloseLocalFile(file) != 0) ++wrong;
                }
            });
    for (std::thread &thread : threads) thread.join();
    EXPECT_EQ(wrong, 0);
}
