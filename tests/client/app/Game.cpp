#include "engine/assets/Archive.h"
#include "engine/core/Files.h"
#include "engine/render/Picture.h"
#include "support/Folder.h"
#include "support/Program.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
Bytes ToBytes(std::string_view aText) { return {aText.begin(), aText.end()}; }

/// Runs the client on a game of one scene and that script.
Outcome Play(const Folder &aFolder, std::string_view aScript, std::vector<std::string> aArguments)
{
    constexpr std::string_view SCENE = R"({ "name": "Sea", "components": [
        { "type": "Vesper.Scripts" }, { "type": "Engine.Camera", "Background": "#204060" } ] })";
    Archive::Write(aFolder / "package" / Archive::CONTENT,
                   {{"scenes/start.objtpl", ToBytes(SCENE)}, {"Lua/Game/LuaApp.lua", ToBytes(aScript)}});
    aArguments.insert(aArguments.begin(), {"--package", aFolder / "package", "--data", aFolder / "data", "--headless"});
    return RunProgram("vesper", aArguments);
}
}

TEST(Game, RunsItsScriptsUntilOneQuitsAndLeavesAPicture)
{
    const Folder folder;
    const std::string picture = folder / "last.png";
    const Outcome outcome = Play(folder, R"(
        local frames, late = 0, 0
        return {
            onInit = function() print("init") end,
            start = function() print("start", Engine.SceneObject.Find("Sea").Name) end,
            update = function(seconds)
                frames = frames + 1
                if frames == 5 then
                    print(("%d frames, %d late, %.3f"):format(frames, late, seconds))
                    Engine.Preferences.SetInt("seen", frames)
                    Engine.Application.Quit(3)
                end
            end,
            lateUpdate = function() late = late + 1 end,
        })",
                                 {"--size", "40x30", "--picture", picture});
    EXPECT_EQ(outcome.Status, 3) << outcome.Errors;
    EXPECT_EQ(outcome.Errors, "");
    EXPECT_EQ(outcome.Output, "init\nstart\tSea\n5 frames, 4 late, 0.017\nThe last frame is in " + picture + "\n");
    const Picture drawn = Picture::Read(Files::Read(picture), picture);
    EXPECT_EQ(drawn.Width(), 40);
    EXPECT_EQ(drawn.At(20, 15), Pixel(0x20, 0x40, 0x60, 0xff));
    EXPECT_NE(Files::ReadText(folder / "data/preferences").find("seen"), std::string::npos);
}

TEST(Game, GoesOnWhenAScriptFails)
{
    const Folder folder;
    const Outcome outcome = Play(folder, R"(local frames = 0
        return { update = function()
            frames = frames + 1
            if frames == 2 then error("a leak") end
            if frames == 3 then print("afloat") end
        end })",
                                 {"--frames", "3"});
    EXPECT_EQ(outcome.Status, 0);
    EXPECT_EQ(outcome.Output, "afloat\n");
    EXPECT_NE(outcome.Errors.find("Lua/Game/LuaApp.lua:4: a leak"), std::string::npos) << outcome.Errors;

    const Outcome bare = Play(folder, "print('hello')", {"--frames", "1"});
    EXPECT_EQ(bare.Output + bare.Errors, "hello\n");
    const Outcome broken = Play(folder, "return {", {"--frames", "1"});
    EXPECT_NE(broken.Errors.find("Lua/Game/LuaApp.lua:1:"), std::string::npos) << broken.Errors;
}
