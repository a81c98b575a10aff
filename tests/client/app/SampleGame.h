#pragma once

#include "client/app/Game.h"
#include "engine/core/Console.h"
#include "support/Folder.h"
#include "support/Program.h"

#include <gtest/gtest.h>

/// The game that comes with the client, packed.
class SampleGame : public testing::Test
{
protected:
    SampleGame()
    {
        Engine::Console::Shown = Engine::ELine::WARNING;
        const Outcome outcome = RunProgram("pack", {Source("content"), mFolder / "package"});
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors; // a slow machine tells how far it is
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
};
