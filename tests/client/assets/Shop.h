#pragma once

#include "tests/support/Folder.h"
#include "tests/support/WaitUntil.h"

#include <gtest/gtest.h>
#include <map>
#include <string>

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
    static bool RunUntil(const std::function<bool()> &aCame)
    {
        return WaitUntil(aCame, [] { Run(); });
    }
    /// Bundles with an asset that somebody holds.
    static int Held();

    static void MakePackage(const std::filesystem::path &aContent, const std::filesystem::path &aPackage,
                            const Content &aFiles, const std::string &aVersion);

    const Folder mFolder;
};
