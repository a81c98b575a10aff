/*
 * Builds a game in a temporary folder from a copy of the sample content, and runs it without a
 * window for a given number of frames.
 */
#pragma once

#include "client/app/Game.h"
#include "engine/core/Files.h"
#include "tools/pack/Pack.h"

#include <map>
#include <unistd.h>

/// The sample game with some files of its own, off screen. Its package goes with it.
class SampleGame
{
public:
    SampleGame(const std::map<std::string, std::string> &aFiles, int32_t aFrames)
    {
        const auto content = mFolder / "content";
        std::filesystem::create_directories(mFolder / "data");
        std::filesystem::copy(SAMPLE_CONTENT, content, std::filesystem::copy_options::recursive);
        // Written after the copy, so they replace sample files of the same name, and before Pack,
        // which has to find them.
        for (const auto &[name, text] : aFiles) Engine::Files::Write(content / name, text);
        Pack(content, mFolder / "package");
        mGame.emplace(
            Options{.Package = mFolder / "package", .Data = mFolder / "data", .Headless = true, .Frames = aFrames});
    }
    ~SampleGame()
    {
        // The game ends before its folder is removed. As a member it would otherwise outlive this
        // body.
        mGame.reset();
        std::filesystem::remove_all(mFolder);
    }

    void Run() { mGame->Run(); }

private:
    // The process id keeps programs that run at once apart, but two objects in one process would
    // share the folder.
    const std::filesystem::path mFolder =
        std::filesystem::temp_directory_path() / ("bench-sample-" + std::to_string(getpid()));
    std::optional<Game> mGame;
};
