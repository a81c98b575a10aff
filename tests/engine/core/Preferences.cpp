/*
 * Checks settings that are kept in memory and stored as a file with one JSON list of name and
 * value per line. Open reads the file, the setters change memory, and EndFrame lets changes reach
 * the disk without a call to Save, though not too often. Save writes at once. To see what was
 * really stored, the tests open the same file again or read its text. The last ones start from
 * damaged lines and from places that can't be read or written.
 */
#include "engine/core/Preferences.h"

#include "engine/core/Files.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/WaitUntil.h"

#include <chrono>
#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <set>

using namespace Engine;

class StoredPreferences : public testing::Test
{
protected:
    // Preferences are shared by the whole program, so the next test would otherwise go on with the
    // file of this one.
    void TearDown() override { Preferences::Open({}); }

    // Must stay before File, which is built from it: members are initialised in the order of their
    // declaration.
    const Folder Place;
    const std::filesystem::path File = Place / "player/preferences";
};

TEST_F(StoredPreferences, KeepNumbersAndTextsOfAnyKind)
{
    const int32_t wholes[] = {0, -1, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()};
    // Infinity and NAN have no form as a JSON number, and the smallest and largest floats show
    // whether digits or range get lost on the way.
    const float numbers[] = {0.1f,
                             -0.0f,
                             3,
                             7.038531e-26f,
                             std::numeric_limits<float>::max(),
                             std::numeric_limits<float>::denorm_min(),
                             -std::numeric_limits<float>::infinity()};
    // Some aren't valid UTF-8 and so can't be stored as plain JSON texts. The last two look like a
    // number and like the form used for such bytes, but must come back as texts. The length 3 is
    // needed because the text would otherwise end at its zero byte.
    const std::string texts[] = {"",
                                 "Zoë 船",
                                 "\"quoted\" \\ \t",
                                 "two\nlines\r\n",
                                 std::string("a\0b", 3),
                                 "Fran\xE7ois",
                                 "\xFF\x80\xC3",
                                 "12",
                                 "{\"bytes\": 1}"};
    Preferences::Open(File);
    for (const int32_t whole : wholes) Preferences::SetInt("whole " + Value(whole).ToText(), whole);
    for (const float number : numbers) Preferences::SetFloat("number " + Value(number).ToText(), number);
    for (const std::string &text : texts) Preferences::SetText("text " + text, text);
    Preferences::SetFloat("none", NAN);
    Preferences::SetInt("gone", 1);
    Preferences::Delete("gone");
    Preferences::Save();

    // Reads the file anew, so what follows comes from the disk and not from memory.
    Preferences::Open(File);
    for (const int32_t whole : wholes) EXPECT_EQ(Preferences::GetInt("whole " + Value(whole).ToText(), 5), whole);
    for (const float number : numbers) EXPECT_EQ(Preferences::GetFloat("number " + Value(number).ToText(), 5), number);
    for (const std::string &text : texts) EXPECT_EQ(Preferences::GetText("text " + text, "none"), text);
    EXPECT_TRUE(std::isnan(Preferences::GetFloat("none")));
    EXPECT_FALSE(Preferences::Has("gone"));
    // A name that is missing and one that holds another kind of value both give the default.
    EXPECT_EQ(Preferences::GetText("gone", "a default"), "a default");
    EXPECT_EQ(Preferences::GetText("whole 0", "another kind"), "another kind");
    EXPECT_EQ(Preferences::GetInt("text 12", 5), 5);

    Preferences::SetInt("volume", 50); // a number is one, whoever reads it
    EXPECT_EQ(Preferences::GetFloat("volume", 100), 50);
    // Read as a whole number this is rounded, not cut off: 49.6 gives 50. What no int32_t can hold
    // gives the default instead.
    Preferences::SetFloat("volume", 49.6f);
    EXPECT_EQ(Preferences::GetInt("volume", 100), 50);
    for (const float number : {1e20f, INFINITY, NAN})
    {
        Preferences::SetFloat("volume", number);
        EXPECT_EQ(Preferences::GetInt("volume", 100), 100) << number;
    }
}

TEST_F(StoredPreferences, WriteAFileThatPeopleCanRead)
{
    Preferences::Open(File);
    Preferences::SetText("player", "Zoë");
    Preferences::SetFloat("volume", 0.1f);
    Preferences::SetInt("level", 3);
    Preferences::SetText("town", "Besan\xE7on");
    Preferences::Save();
    // Lines are sorted by name, not by the order of setting. In "bytes" each byte that isn't valid
    // UTF-8 stands as the character with its number, so \xE7 appears as ç.
    EXPECT_EQ(Files::ReadText(File),
              "[\"level\",3]\n[\"player\",\"Zoë\"]\n[\"town\",{\"bytes\":\"Besançon\"}]\n[\"volume\",0.1]\n");

    std::filesystem::remove(File); // as whoever clears the disk does
    // Nothing has changed since the last Save, but the file must be written all the same.
    Preferences::Save();
    EXPECT_TRUE(std::filesystem::exists(File));
}

TEST_F(StoredPreferences, AreAlsoWrittenByThemselves)
{
    Preferences::Open(File);
    const auto stored = [&] { return std::filesystem::exists(File) ? Files::ReadText(File) : ""; };
    std::string last;
    // Raises gold frame by frame until the file changes without a Save. The file may by then lag
    // behind gold, so Save brings it up to date before the comparison. Doing this twice shows that
    // writing goes on after the first time.
    for (int32_t gold = 1, writes = 0; writes < 2; ++gold)
    {
        Preferences::SetInt("gold", gold);
        Preferences::EndFrame();
        if (stored() == last) continue;
        ++writes;
        Preferences::Save();
        last = stored();
        EXPECT_EQ(last, "[\"gold\"," + std::to_string(gold) + "]\n");
    }
}

TEST_F(StoredPreferences, AreWrittenAtOnceUnlessThatWouldNeverEnd)
{
    using Clock = std::chrono::steady_clock;
    Preferences::Open(File);
    double fastest = 1; // other programs may be busy with the disk
    for (int32_t gold = 1; gold < 6; ++gold)
    {
        const std::string expected = "[\"gold\"," + std::to_string(gold) + "]\n";
        const Clock::time_point begin = Clock::now();
        Preferences::SetInt("gold", gold);
        Preferences::EndFrame();
        WaitUntil([&] { return std::filesystem::exists(File) && Files::ReadText(File) == expected; });
        // The best of five rounds counts. It starts at 1, so five slow rounds fail the limit of
        // 0.25 seconds.
        fastest = std::min(fastest, std::chrono::duration<double>(Clock::now() - begin).count());
    }
    EXPECT_LT(fastest, 0.25);

    std::set<std::string> written;
    // Changes gold in each frame for a second and collects the different texts seen in the file.
    // Their number can't exceed that of the writes by more than the one text there at the start.
    for (const Clock::time_point end = Clock::now() + std::chrono::seconds(1); Clock::now() < end;)
    {
        Preferences::SetInt("gold", Preferences::GetInt("gold") + 1);
        Preferences::EndFrame();
        written.insert(Files::ReadText(File));
    }
    EXPECT_LT(written.size(), 25u) << "flash memory wears out";
}

TEST_F(StoredPreferences, LoseNothingOfADamagedFile)
{
    const std::string damaged = "[\"a\",1]\n[\"b\",99999999999]\nrubbish\n[\"c\",null]\n[\"d\",{\"bytes\":\"船\"}]\n"
                                "[\"e\",2.5]\n[\"f\",\"cut o";
    Files::Write(File, damaged);
    {
        const ExpectedLine line("preferences: 5 of its lines are damaged, line 2 first");
        Preferences::Open(File);
    }
    EXPECT_EQ(Preferences::GetInt("a"), 1);
    EXPECT_EQ(Preferences::GetFloat("e"), 2.5f);
    // The next Save writes only what could be read, so the rest survives in this copy alone.
    EXPECT_EQ(Files::ReadText(File.string() + ".damaged"), damaged);
    Preferences::Save();
    Preferences::Open(File); // without a warning
    EXPECT_EQ(Preferences::GetInt("a"), 1);
}

TEST_F(StoredPreferences, GoOnWithoutAPlaceToReadOrWrite)
{
    // A folder now stands where the file should be, so it is there but can't be read. Values must
    // still work in memory, and the folder must remain.
    std::filesystem::create_directories(File);
    {
        const ExpectedLine line("preferences can't be read, so none will be saved");
        Preferences::Open(File);
    }
    Preferences::SetInt("a", 1);
    Preferences::Save();
    EXPECT_TRUE(std::filesystem::is_directory(File));
    EXPECT_EQ(Preferences::GetInt("a"), 1);

    // A plain file takes the place of the parent folder. Opening finds nothing to read and gives
    // no warning; only writing fails, until the file is removed.
    Files::Write(Place / "file", "");
    Preferences::Open(Place / "file/preferences");
    Preferences::SetInt("a", 2);
    {
        const ExpectedLine line("preferences are not saved");
        Preferences::Save();
    }
    std::filesystem::remove(Place / "file");
    WaitUntil([&] { return std::filesystem::exists(Place / "file/preferences"); }); // it tries again by itself
    // Reads from the disk again, which shows that the second attempt stored the value and not just
    // an empty file.
    Preferences::Open(Place / "file/preferences");
    EXPECT_EQ(Preferences::GetInt("a"), 2);
}
