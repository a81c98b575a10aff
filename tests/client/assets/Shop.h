#pragma once

#include "tests/support/Folder.h"

#include <chrono>
#include <gtest/gtest.h>
#include <map>
#include <string>
#include <thread>

/// A packed game in a folder of the test's own, with the asset facade on it.
class Shop : public testing::Test
{
protected:
    using Content = std::map<std::string, std::string>; // by file, without "Assets/GameResources/"
    Shop();
    ~Shop() override;

    /// Makes it the game's package.
    void Pack(const Content &aContent, const std::string &aVersion = "1.0.0");
    /// Makes it the installed update: its list, and those of its files that the package doesn't have.
    void Update(const Content &aContent, const std::string &aVersion);
    /// As the app does it when it starts.
    void Begin();

    static void Run(int aFrames = 1);
    /// Frames until it comes true, or for longer than any server or disk may take.
    template <class F>
    static bool RunUntil(F &&aCame)
    {
        using Clock = std::chrono::steady_clock;
        for (const auto end = Clock::now() + std::chrono::minutes(1); !aCame() && Clock::now() < end;)
        {
            Run();
            std::this_thread::sleep_for(std::chrono::milliseconds(1)); // others have work to do
        }
        return aCame();
    }
    /// Bundles with an asset that somebody holds.
    static int Held();

    static void MakePackage(const std::filesystem::path &aContent, const std::filesystem::path &aPackage,
                            const Content &aFiles, const std::string &aVersion);

    const Folder mFolder;
};
