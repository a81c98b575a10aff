#pragma once

#include "client/app/Game.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "support/Folder.h"
#include "support/Program.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

/// The game that comes with the client, packed. Nobody hears what is said at the machine that runs it.
class SampleGame : public testing::Test
{
protected:
    SampleGame() : SampleGame(Source("content")) {}
    explicit SampleGame(const std::string &aContent)
    {
        Engine::Console::Shown = Engine::ELine::WARNING;
        EXPECT_EQ(RunProgram("pack", {aContent, mFolder / "package"}).Errors, "");
        SetVoice({{"microphone", "none"}});
        setenv("VESPER_VOICE", (mFolder / "voice.json").c_str(), 1);
    }

    /// As in voice/settings.json. Without anything else, messages stay in the test's folder.
    void SetVoice(nlohmann::json aSettings) const
    {
        aSettings["server"] = mVoices.string();
        Engine::Files::Write(mFolder / "voice.json", aSettings.dump());
    }

    void Play(int32_t aFrames) const
    {
        std::filesystem::create_directories(mFolder / "data");
        Game({.Package = mFolder / "package",
              .Data = mFolder / "data",
              .Headless = true,
              .Width = 128,
              .Height = 72,
              .Frames = aFrames})
            .Run();
    }

    const Folder mFolder;
    const std::filesystem::path mVoices = mFolder / "voices";
};
