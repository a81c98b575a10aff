#include "tools/pack/Publish.h"
#include "engine/core/Files.h"
#include "support/Folder.h"
#include "support/Program.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Publish, TellsWhatMayHaveBeenForgotten)
{
    const Folder folder;
    const auto publish = [&](const std::string &aFile, const std::string &aText)
    {
        Files::Write(folder / "content" / aFile, aText);
        const Outcome outcome = RunProgram("pack", {folder / "content", folder / "package"});
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
        std::string doubts;
        for (const std::string &doubt : Publish(folder / "package", folder / "updates").Doubts) doubts += doubt + "\n";
        return doubts;
    };
    EXPECT_NE(publish("Resources/start.scene", "{}").find("no file OBBCheck"), std::string::npos);
    EXPECT_EQ(publish("OBBCheck", ""), "");
    EXPECT_EQ(publish("OBBCheck", ""), "") << "the same once more";
    EXPECT_NE(publish("misc/tide.txt", "high").find("version 1.0.0 was there before"), std::string::npos);
    EXPECT_EQ(publish("package.json", R"({ "version": "1.0.1" })"), "");

    for (const char *place : {"package", "package/updates"})
        EXPECT_THROW(Publish(folder / "package", folder / place), std::runtime_error) << place;
    EXPECT_THROW(Publish(folder / "content", folder / "updates"), std::runtime_error);
}
