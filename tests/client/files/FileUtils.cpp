/*
 * Tries the file helpers on real files in a folder of the test's own: reading, writing, moving,
 * searching, checking, packing and copying, and at last the same calls from Lua. Failures are
 * reported in different ways, and the tests pin down which: some calls log a line, which an
 * ExpectedLine announces beforehand, some return a text and some throw, which ErrorOf turns into a
 * text. Folders::Persistent and Folders::Package are static settings that decide where several of
 * the helpers look.
 */
#include "client/files/FileUtils.h"

#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Preferences.h"
#include "engine/lua/LuaEnvironment.h"

#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

using namespace Engine;
using Quillmark::Framework::FileUtils;
namespace fs = std::filesystem;

namespace
{
// Counts folders and links as well as files, but nothing below them.
size_t CountFiles(const fs::path &aFolder) { return size_t(std::distance(fs::directory_iterator(aFolder), {})); }

Bytes ToBytes(std::string_view aText) { return {aText.begin(), aText.end()}; }

// Gives "none" if nothing was thrown, so a search for a path in the result fails in that case too.
std::string ErrorOf(const std::function<void()> &aWork)
{
    try
    {
        aWork();
        return "none";
    }
    catch (const std::exception &error)
    {
        return error.what();
    }
}
}

class FileTools : public testing::Test
{
protected:
    std::string At(const std::string &aName) const { return Place / aName; }

    const Folder Place;
};

TEST_F(FileTools, ReadTextsAndBytes)
{
    using namespace std::string_literals;
    Folders::Persistent = At("");
    // The same text in UTF-8 without and with a byte order mark, then in UTF-16 with the low and
    // with the high byte first: 船 is U+8239, so its bytes are 39 82 or 82 39. The suffix s keeps
    // the zero bytes, at which a plain literal would be cut off.
    const std::string encoded[] = {"Zoë 船", "\xEF\xBB\xBFZoë 船", "\xFF\xFEZ\0o\0\xEB\0 \0\x39\x82"s,
                                   "\xFE\xFF\0Z\0o\0\xEB\0 \x82\x39"s};
    for (const std::string &text : encoded)
    {
        Files::Write(At("text"), text);
        EXPECT_EQ(FileUtils::LoadFile(At("text")), "Zoë 船");
        EXPECT_EQ(FileUtils::LoadFileByPath(At("text")), "Zoë 船");
        EXPECT_EQ(FileUtils::LoadFile("file://" + At("text")), "Zoë 船"); // as from the package
        // Bytes come as they are in the file, with the mark and without any decoding.
        EXPECT_EQ(FileUtils::LoadBytes(At("text")), ToBytes(text));
    }
    EXPECT_TRUE(FileUtils::IsFileExist(At("text"), false));
    EXPECT_FALSE(FileUtils::IsFileExist("file://" + At("text"), false));
    EXPECT_TRUE(FileUtils::IsFileExist("file://" + At("text"), true));
    EXPECT_FALSE(FileUtils::IsFileExist(At("none"), true));

    const ExpectedLine text("LoadFile " + At("none") + " Error "), bytes("LoadBytes " + At("none") + " Error "),
        plain("[Warning]LoadFileByPath:");
    EXPECT_FALSE(FileUtils::LoadFile(At("none")));
    EXPECT_FALSE(FileUtils::LoadBytes(At("none")));
    EXPECT_FALSE(FileUtils::LoadFileByPath(At("none")));
}

TEST_F(FileTools, WriteAndMakeFolders)
{
    EXPECT_TRUE(FileUtils::WriteBytes(At("file"), ToBytes("old")));
    EXPECT_TRUE(FileUtils::WriteBytes(At("file"), ToBytes("new")));
    EXPECT_EQ(Files::ReadText(At("file")), "new");
    EXPECT_FALSE(FileUtils::WriteBytes(At("a/b/file"), {}));
    // Takes the path of a file and makes the folders above it, whereas CreateDirectory makes the
    // path itself a folder.
    FileUtils::EnsureDir(At("a/b/file"));
    EXPECT_TRUE(FileUtils::WriteBytes(At("a/b/file"), {}));
    FileUtils::CreateDirectory(At("c/d"));
    EXPECT_TRUE(fs::is_directory(At("c/d")));

    // "file" is a plain file, so no folder can be made below it; both calls log that and don't
    // throw.
    const ExpectedLine create("failed to CreateDirectory dir at path " + At("file/below") + ":"),
        ensure("failed to ensure dir at path " + At("file/below") + ":");
    FileUtils::CreateDirectory(At("file/below"));
    FileUtils::EnsureDir(At("file/below/file"));

    FileUtils::DeleteFile(At("file"));
    // Deleting what is gone already is no error, but a folder is one, and the message names it.
    FileUtils::DeleteFile(At("file"));
    EXPECT_FALSE(fs::exists(At("file")));
    EXPECT_NE(ErrorOf([&] { FileUtils::DeleteFile(At("c/d")); }).find(At("c/d")), std::string::npos);
}

TEST_F(FileTools, MoveOverOtherFilesAndLoseNone)
{
    // A rename can't cross file systems, so this source has to be copied and then removed. The
    // process id keeps test runs side by side apart.
    const fs::path elsewhere = "/dev/shm/vesper-test-" + std::to_string(getpid()); // another file system, as a rule
    for (const std::string &source : {At("source"), elsewhere.string()})
    {
        Files::Write(source, "new");
        Files::Write(At("target"), "old");
        EXPECT_EQ(FileUtils::MoveOverwrite(source, At("target")), "");
        EXPECT_EQ(Files::ReadText(At("target")), "new");
        EXPECT_FALSE(fs::exists(source));
    }
    EXPECT_TRUE(FileUtils::MoveOverwrite(At("none"), At("target")).starts_with("MoveOverwrite:"));
    // Clearing the target away first would destroy the only copy here.
    EXPECT_EQ(FileUtils::MoveOverwrite(At("target"), At("target")), "");
    EXPECT_EQ(Files::ReadText(At("target")), "new");
    // No half-written helper file may stay beside the target.
    EXPECT_EQ(CountFiles(At(".")), 1u);
}

TEST_F(FileTools, ClearOnlyTheAppsOwnFolder)
{
    Files::Write(At("outside/file"), "kept");
    Files::Write(At("own/file"), "");
    Files::Write(At("own/a/b/file"), "");
    Files::Write(At("own/.lock"), "");
    fs::create_directory_symlink(At("outside"), At("own/link"));
    FileUtils::ClearDisk(); // nobody has said where that is
    // These are file, a, .lock and link.
    EXPECT_EQ(CountFiles(At("own")), 4u);

    Folders::Persistent = At("own");
    FileUtils::ClearDisk();
    // The link itself is removed but not followed, as the file outside shows at the end.
    EXPECT_EQ(CountFiles(At("own")), 1u);
    EXPECT_TRUE(fs::exists(At("own/.lock"))) << "another client would take the folder for free";

    // One whole line and one that breaks off, so reading fails after some settings have been
    // found.
    Files::Write(At("own/preferences"), "[\"a\",1]\n[\"b\",");
    fs::create_directory(At("own/preferences.damaged")); // so that it can't be set aside, as on a full disk
    {
        const ExpectedLine line("preferences can't be read");
        Preferences::Open(At("own/preferences"));
    }
    FileUtils::ClearDisk();
    EXPECT_TRUE(fs::exists(At("own/preferences"))) << "players would lose all that is still whole in it";
    Preferences::Open({});
    Folders::Persistent.clear();
    EXPECT_EQ(Files::ReadText(At("outside/file")), "kept");
}

TEST_F(FileTools, FindFiles)
{
    for (const char *name : {"a.png", "b.jpg", "c.PNG", "船.png", "plain", "below/d.png"}) Files::Write(At(name), "");
    const auto found = [&](const std::string &aPattern, bool aTop)
    {
        std::string names;
        const auto files = FileUtils::SearchFor(At("."), aPattern, aTop);
        for (const std::string &file : *files) names += fs::path(file).filename().string() + " ";
        return names;
    };
    // Upper and lower case differ, so c.PNG is left out. The names are compared as one string,
    // which also fixes their order; a directory listing by itself promises none.
    EXPECT_EQ(found("*.png", true), "a.png 船.png ");
    EXPECT_EQ(found("*.png", false), "a.png d.png 船.png ");
    // The question mark stands for one character and not one byte: 船 takes three bytes in UTF-8.
    EXPECT_EQ(found("?.*n*", true), "a.png 船.png ");
    // As on Windows, this also finds names without a dot, such as plain.
    EXPECT_EQ(found("*.*", true), "a.png b.jpg c.PNG plain 船.png ");
    EXPECT_EQ(found("b*.j?g*", true), "b.jpg ");
    EXPECT_EQ(found("", true), "");
    EXPECT_FALSE(FileUtils::SearchFor(At("none"), "*"));

    const std::vector<std::string> files{"x.y/a.png", "b.jpg", "c.PNG", "x.png/plain"};
    using List = std::vector<std::string>;
    // Only the end of the last part counts: the folder x.png doesn't make plain a picture.
    EXPECT_EQ(FileUtils::GetFileInfosWithExtensions(files, ".png,.jpg"), (List{"x.y/a.png", "b.jpg"}));
    // The list is split at commas and not trimmed, so " .jpg" with its blank fits nothing.
    EXPECT_EQ(FileUtils::GetFileInfosWithExtensions(files, ".png, .jpg"), List{"x.y/a.png"});

    Folders::Persistent = At(".");
    Folders::Package = "/package";
    // A file in the persistent folder goes before the package; what is not there is given a path
    // in the package.
    EXPECT_EQ(FileUtils::ConvertFilePath("below/d.png"), At("./below/d.png"));
    EXPECT_EQ(FileUtils::ConvertFilePath("below/none"), "/package/below/none");
    Folders::Persistent.clear();
    Folders::Package.clear();
}

TEST_F(FileTools, JoinPaths)
{
    EXPECT_EQ(Utility::PathCombine({"a", "b", "", "c"}), "a/b/c");
    // A part that begins with a slash discards what came before it, while empty parts are skipped.
    EXPECT_EQ(Utility::PathCombine({"a/", "/b", "c"}), "/b/c");
    EXPECT_EQ(Utility::PathCombine({}), std::nullopt);
}

TEST_F(FileTools, CheckDownloads)
{
    const std::string file = At("file"), md5 = "900150983cd24fb0d6963f7d28e17f72"; // RFC 1321's of "abc"
    Files::Write(file, "abc");
    EXPECT_EQ(FileUtils::CheckFileIntegrity(file, 3, md5), "");
    // A size of 0 means that it is unknown, so only the hash is compared.
    EXPECT_EQ(FileUtils::CheckFileIntegrity(file, 0, md5), "");
    EXPECT_EQ(FileUtils::CheckFileIntegrity(file, 4, md5), file + " size mismatch 4 3");
    // The beginning of the right hash is not enough. Both messages give the expected value first
    // and the found one after it.
    EXPECT_EQ(FileUtils::CheckFileIntegrity(file, 3, "90015098"), file + " hash mismatch 90015098 " + md5);
    EXPECT_TRUE(FileUtils::CheckFileIntegrity(At("none"), 0, md5).starts_with("CheckFileIntegrity:"));
}

TEST_F(FileTools, PackAndUnpack)
{
    std::string content;
    // Makes nearly two million characters, which fill a buffer of ordinary size many times over;
    // the empty text is the other extreme.
    for (int i = 0; i < 300'000; ++i) content += std::to_string(i * 7);
    FileUtils::IsDevMode = [] { return true; };
    for (const std::string &text : {content, std::string()})
    {
        Files::Write(At("file"), text);
        // The ending .gz is added to the target's name, but not a second time if it is there
        // already, as the call with "packed.gz" further down shows.
        FileUtils::GzipCompress(At("file"), At("packed"));
        FileUtils::GzipDecompress(At("packed.gz"), At("new/file"));
        EXPECT_TRUE(Files::ReadText(At("new/file")) == text);
    }
    // What is packed already is not packed again.
    FileUtils::GzipCompress(At("packed.gz"), At("again"));
    EXPECT_FALSE(fs::exists(At("again.gz")));

    // What is no whole gzip file leaves the target as it was.
    Files::Write(At("file"), content);
    FileUtils::GzipCompress(At("file"), At("packed.gz"));
    const std::string packed = Files::ReadText(At("packed.gz"));
    std::string damaged = packed;
    // One flipped bit in the middle; even if it still unpacks, the checksum at the end of a gzip
    // file no longer fits.
    damaged[packed.size() / 2] ^= 1;
    Files::Write(At("new/file"), "old");
    for (const std::string &wrong : {packed.substr(0, packed.size() / 2), damaged, std::string("plain"), std::string()})
    {
        Files::Write(At("wrong.gz"), wrong);
        EXPECT_NE(ErrorOf([&] { FileUtils::GzipDecompress(At("wrong.gz"), At("new/file")); }).find("wrong.gz"),
                  std::string::npos);
    }
    EXPECT_EQ(Files::ReadText(At("new/file")), "old");
    // The broken attempts have left no partial output beside the target.
    EXPECT_EQ(CountFiles(At("new")), 1u);

    const ExpectedLine noSource("GzipCompress ERROR!!! File not Exists " + At("none")),
        noGzip("GzipDecompress ERROR!!！" + At("file")),
        noPacked("GzipDecompress ERROR!!！File not Exists " + At("none.gz"));
    FileUtils::GzipCompress(At("none"), At("target"));
    FileUtils::GzipDecompress(At("file"), At("target"));
    FileUtils::GzipDecompress(At("none.gz"), At("target"));
}

TEST_F(FileTools, CopyFolders)
{
    using Quillmark::Utils::FileUtils;
    Files::Write(At("source/file"), "new");
    Files::Write(At("source/below/deep/file"), "deep");
    Files::Write(At("target/file"), "old");
    Files::Write(At("target/other"), "kept");
    FileUtils::DirectoryCopy(At("source"), At("target"), false);
    EXPECT_EQ(Files::ReadText(At("target/file")) + Files::ReadText(At("target/other")), "newkept");
    // Without the last argument set, the folder below is left out; files of the same name are
    // replaced and others stay.
    EXPECT_EQ(CountFiles(At("target")), 2u);
    // The target lies within the source, so a copy that listed folders while it made them would
    // find its own output and go on without end.
    FileUtils::DirectoryCopy(At("source"), At("source/copy"), true); // into itself, but once
    EXPECT_EQ(Files::ReadText(At("source/copy/below/deep/file")), "deep");
    EXPECT_FALSE(fs::exists(At("source/copy/copy")));
    EXPECT_EQ(ErrorOf([&] { FileUtils::DirectoryCopy(At("none"), At("target"), true); }),
              "Source directory does not exist or could not be found: " + At("none"));
}

TEST_F(FileTools, ServeScripts)
{
    LuaEnvironment lua;
    Folders::Persistent = At("");
    lua.Globals().Set("place", At(""));
    // Strings with a zero byte have to pass whole in both directions. The folder is copied only
    // after the search through all levels, which would otherwise find a.txt twice.
    lua.Run(R"(
        local files = Quillmark.Framework.FileUtils
        assert(files.WriteBytes(place .. "a.txt", "a\0b"))
        assert(files.LoadFile(place .. "a.txt") == "a\0b" and files.LoadBytes(place .. "a.txt") == "a\0b")
        assert(files.GetFileLoadRequest(place .. "a.txt").Text == "a\0b")
        assert(files.GetFileLoadRequest(place .. "none").Error ~= "")
        assert(#files.SearchFor(place, "*.txt") == 1 and #files.SearchFor(place, "*", false) == 1)
        assert(files.SearchFor(place .. "none", "*") == nil)
        assert(files.FormatPath("a\\b", "c") == "a/b/c" and files.FormatPath("a", "/b", "c", "d", "e") == "/b/c/d/e")
        Quillmark.Utils.FileUtils.DirectoryCopy(place, place .. "copy", true)
        assert(files.IsFileExist(place .. "copy/a.txt", false)))",
            "test");
    const ExpectedLine line("LoadFile");
    lua.Run("assert(Quillmark.Framework.FileUtils.LoadFile(place .. 'none') == nil)", "test");
}
