#include "engine/core/Files.h"
#include "support/Folder.h"
#include "support/Program.h"

#include <gtest/gtest.h>

using Engine::Files;

class Pack : public testing::Test
{
protected:
    Outcome Run() { return RunProgram("pack", {mFolder / "content", mFolder / "package"}); }
    std::string Package() { return Files::ReadText(mFolder / "package" / "resources"); }

    Folder mFolder;
};

TEST_F(Pack, RenewsThePackageOnlyForOtherContent)
{
    const auto age = [&] { return std::filesystem::last_write_time(mFolder / "package" / "resources"); };
    const std::filesystem::file_time_type longAgo{};
    const auto isRenewed = [&]
    {
        std::filesystem::last_write_time(mFolder / "package" / "resources", longAgo);
        EXPECT_EQ(Run().Status, 0);
        return age() != longAgo;
    };

    Files::Write(mFolder / "content/a.txt", "one");
    Files::Write(mFolder / "content/b.txt", "two");
    Run();
    const std::string first = Package();
    EXPECT_FALSE(isRenewed());
    Files::Write(mFolder / "content/b.txt", "six");
    EXPECT_TRUE(isRenewed());
    std::filesystem::remove(mFolder / "content/a.txt");
    EXPECT_TRUE(isRenewed());

    Files::Write(mFolder / "content/b.txt", "two");
    Files::Write(mFolder / "content/a.txt", "one");
    EXPECT_TRUE(isRenewed());
    EXPECT_EQ(Package(), first);

    Files::Write(mFolder / "package" / "resources", first.substr(10));
    EXPECT_TRUE(isRenewed());
    EXPECT_EQ(Package(), first);
}

TEST_F(Pack, NamesEveryMistakeAndKeepsTheOldPackage)
{
    Files::Write(mFolder / "content/good.lua", "return 1");
    Run();
    const std::string old = Package();

    Files::Write(mFolder / "content/bad.lua", "local a = 1\nif then");
    Files::Write(mFolder / "content/bad.objtpl", "{\n \"name\": \"Ship\"\n \"layer\": 1\n}");
    const Outcome outcome = Run();
    EXPECT_EQ(outcome.Status, 1);
    EXPECT_NE(outcome.Errors.find("content/bad.lua:2: unexpected symbol near 'then'\n"), std::string::npos);
    EXPECT_NE(outcome.Errors.find("content/bad.objtpl: line 3, column 8: syntax error"), std::string::npos);
    EXPECT_EQ(Package(), old);

    std::filesystem::remove_all(mFolder / "content");
    EXPECT_NE(Run().Errors.find((mFolder / "content").string()), std::string::npos);
}
