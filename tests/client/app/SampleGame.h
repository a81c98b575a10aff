#pragma once

#include "client/app/Game.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <cstdlib>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>

/// Has a copy of the sample's first scene begin with the older host, with the event system below it.
inline void TakeOlderHost(const std::filesystem::path &aContent)
{
    const std::filesystem::path file = aContent / "Resources/start.scene";
    std::string scene = Engine::Files::ReadText(file);
    const auto replace = [&](const std::string &aText, const std::string &aOther)
    {
        ASSERT_NE(scene.find(aText), scene.npos) << aText;
        scene.replace(scene.find(aText), aText.size(), aOther);
    };
    replace("Quillmark.Vesper.VesperApp\"", "Quillmark.Public.App\"");
    replace("\"children\": [",
            "\"children\": [{ \"name\": \"EventSystem\", \"components\": [{ \"type\": \"Engine.EventSystem\" }] },");
    replace(",\n            { \"type\": \"Engine.EventSystem\" }", "");
    replace("\"system\": \"@UIBaseRoot/Canvas\"", "\"system\": \"@EventSystem\"");
    Engine::Files::Write(file, scene);
}

/// The game that comes with the client, packed. Nobody hears what is said at the machine that runs it.
class SampleGame : public testing::Test
{
protected:
    SampleGame() : SampleGame("sample", Source("content")) {}
    /// Tests run side by side, each in a program of its own. The first one packs the content, and all take copies of
    /// the package of that name.
    SampleGame(const std::string &aName, const std::string &aContent)
    {
        Engine::Console::Shown = Engine::ELine::WARNING;
        const std::string package =
            std::filesystem::read_symlink("/proc/self/exe").replace_filename(aName + "-package");
        const int lock = open((package + ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
        flock(lock, LOCK_EX);
        EXPECT_EQ(RunProgram("pack", {aContent, package}).Errors, "");
        std::filesystem::copy(package, mFolder / "package", std::filesystem::copy_options::recursive);
        close(lock);
        SetVoice({{"microphone", "none"}});
        setenv("VESPER_VOICE", (mFolder / "voice.json").c_str(), 1);
    }
    ~SampleGame() override { unsetenv("VESPER_SDK"); }

    /// Settings as in voice/settings.json. Messages stay in the test's folder.
    void SetVoice(std::initializer_list<std::pair<std::string, std::string>> aSettings) const
    {
        std::string text = "{ \"server\": \"" + mVoices.string() + "\"";
        for (const auto &[name, value] : aSettings) text += ", \"" + name + "\": \"" + value + "\"";
        Engine::Files::Write(mFolder / "voice.json", text + " }");
    }
    /// The platform of sdk/settings.json, with something else in one place.
    void SetPlatform(const std::string &aUsual, const std::string &aOther) const
    {
        std::string settings = Engine::Files::ReadText(Source("sdk/settings.json"));
        settings.replace(settings.find(aUsual), aUsual.size(), aOther);
        Engine::Files::Write(mFolder / "sdk.json", settings);
        setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);
    }

    void Play(int32_t aFrames, int32_t aWidth = 128, int32_t aHeight = 72) const
    {
        std::filesystem::create_directories(mFolder / "data");
        Game({.Package = mFolder / "package",
              .Data = mFolder / "data",
              .Headless = true,
              .Width = aWidth,
              .Height = aHeight,
              .Frames = aFrames})
            .Run();
    }

    const Folder mFolder;
    const std::filesystem::path mVoices = mFolder / "voices";
};
