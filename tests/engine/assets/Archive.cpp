/*
 * Writes zip archives to a folder and reads them back, first whole and then damaged byte by byte.
 * ErrorOf turns what is thrown into text, so that the tests can compare the messages, which have
 * to name the file and the entry.
 */
#include "engine/assets/Archive.h"

#include "engine/core/Files.h"
#include "support/Folder.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
// Long and even content, bytes that a text mode would change, a name beyond ASCII and an entry
// without content.
const std::map<std::string, Bytes> entries{
    {"Lua/Game/LuaApp.lua", Bytes(5000, 'a')}, {"pictures/海.png", {0, 255, 10, 13, 0}}, {"empty", {}}};

std::string ErrorOf(const std::function<void()> &aWork)
{
    // Another kind of exception passes through and fails the test.
    try
    {
        aWork();
    }
    catch (const std::runtime_error &error)
    {
        return error.what();
    }
    return "no error";
}
}

TEST(Archive, GivesBackWhatWasWritten)
{
    const Folder folder;
    Archive::Write(folder / "new/a.zip", {{"old", {1}}});
    // Writing again replaces the whole archive, so "old" is gone below.
    Archive::Write(folder / "new/a.zip", entries);
    const Archive archive(folder / "new/a.zip");
    EXPECT_EQ(archive.Names(), (std::vector<std::string>{"Lua/Game/LuaApp.lua", "empty", "pictures/海.png"}));
    for (const auto &[name, content] : entries) EXPECT_EQ(archive.Read(name), content) << name;
    EXPECT_TRUE(archive.Has("empty"));
    EXPECT_FALSE(archive.Has("lua/game/luaapp.lua"));
    EXPECT_EQ(ErrorOf([&] { archive.Read("old"); }),
              "can't read \"old\" in " + (folder / "new/a.zip").string() + ": No such file");
}

TEST(Archive, NamesWhatIsDamaged)
{
    const Folder folder;
    const std::filesystem::path file = folder / "a.zip";
    Archive::Write(file, {{"ship", Bytes(5000, 'a')}});
    const std::string whole = Files::ReadText(file);
    const size_t directory = whole.find("PK\1\2"); // holds the checksum at 16, the size at 24

    // Works on a copy, so each case has one damage.
    const auto with = [&](size_t aPlace, char aByte)
    {
        std::string damaged = whole;
        damaged[aPlace] = aByte;
        return damaged;
    };
    const std::string unopened = "can't open " + file.string(), unread = "can't read \"ship\" in " + file.string();
    // Numbers lie lowest byte first. The size 5000 is 0x1388: with 1 at place 24 it says 0x1301,
    // or 4865, and with 0x70 at place 27 nearly 1.9 billion.
    const std::pair<std::string, std::string> cases[] = {
        {"", unopened},
        {"this is a letter", unopened},
        {whole.substr(0, whole.size() - 1), unopened},
        {whole.substr(0, whole.size() / 2), unopened},
        {with(directory + 16, whole[directory + 16] ^ 1), unread + ": CRC error"},
        {with(directory + 24, 1), unread + ": it is not as long as it says"},
        {with(directory + 27, 0x70), unread + ": its size can't be true"},
    };
    for (const auto &[content, error] : cases)
    {
        Files::Write(file, content);
        // Compares the beginning alone, as a reason may follow.
        EXPECT_EQ(ErrorOf([&] { Archive(file).Read("ship"); }).substr(0, error.size()), error);
    }
    std::filesystem::remove(file);
    // Braces are needed here: with parentheses this would declare a variable called file.
    EXPECT_EQ(ErrorOf([&] { Archive{file}; }), unopened + ": No such file");
}
