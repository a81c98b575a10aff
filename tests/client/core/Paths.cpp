/*
 * Checks how paths are joined, converted and cut down to the part below their root, first in C++
 * and then from a script. EnvPathString does the joining, and EnvPath builds asset paths from
 * fixed roots.
 */
#include "client/core/EnvPath.h"

#include "engine/core/Folders.h"
#include "engine/lua/LuaEnvironment.h"

#include <gtest/gtest.h>

using namespace Quillmark::Framework::Enviornment;

TEST(EnvPathStrings, AreJoinedWithOneSlash)
{
    // One slash is taken from each side of the joint and one put in: "a//" and "//b" leave "a/"
    // and "/b", which gives "a///b". A second part of blanks, wide ones included, adds nothing,
    // and one that starts with a dot gets no slash.
    const std::string cases[][3] = {
        {"res/", "/bundles", "res/bundles"},
        {"res", "bundles", "res/bundles"},
        {"a", ".txt", "a.txt"},
        {"a", "/b", "a/b"},
        {"a//", "//b", "a///b"},
        {"a", "   ", "a"},
        {"a", "\u3000 \u3000", "a"},
        {"", "/b", "/b"},
    };
    for (const auto &[first, second, joined] : cases)
    {
        EXPECT_EQ(EnvPathString(first).Suffixed(second).ToString(), joined);
        EXPECT_EQ(EnvPathString(second).Prefix(first).ToString(), joined);
    }
    EnvPathString path = "a\\b\\海";
    EXPECT_EQ(path.ToFixedSep().ToString(), "a/b/海");
    // Counts characters, not bytes: 海 alone has three bytes in UTF-8.
    EXPECT_EQ(path.Length(), 5);
    // Replace changes the path itself, while ToFixedSep above left its backslashes alone.
    EXPECT_EQ(path.Replace("b", "c"), "a\\c\\海");
    EXPECT_EQ(path.ToString(), "a\\c\\海");
}

TEST(EnvPaths, FollowTheirEntries)
{
    Engine::Folders::Persistent = "/data";
    EXPECT_EQ(EnvPathString("Log").FromPersist().ToString(), "/data/Log");
    Engine::Folders::Persistent.clear();

    EXPECT_EQ(EnvPath::AvatarPath(""), "Assets/Artwork/character");
    EXPECT_EQ(EnvPath::AvatarPath("Ann"), "Assets/Artwork/character/Ann/Ann.prefab");
    EXPECT_EQ(EnvPath::TimelinePath("Dusk"), "Assets/Artwork/Timeline/Prefab/Dusk.prefab");
    EXPECT_EQ(EnvPath::GetArtWorkOrBundledRelativePath("Assets\\Artwork\\ship\\hull"), "ship/hull");
    EXPECT_EQ(EnvPath::GetArtWorkOrBundledRelativePath("Assets/GameResources/ship"), "ship");
    EXPECT_EQ(EnvPath::ArtWorkToBundled("Assets\\Artwork\\ship"), "Assets/GameResources/ship");
    EXPECT_THROW(EnvPath::GetBundledRelativePath("Assets"), std::out_of_range);
}

TEST(EnvPaths, ServeScripts)
{
    Engine::LuaEnvironment lua;
    // BloomShaderPath is set back to an empty path at the end, as the script writes to a shared
    // static entry.
    lua.Run(R"lua(
        local Paths, Path = Quillmark.Framework.Enviornment.EnvPath, Quillmark.Framework.Enviornment.EnvPathString
        assert(Paths.ArtWork == Path("Artwork") and Paths.ArtWork ~= Paths.Bundled)
        Paths.BloomShaderPath = Path.From("Shader/Bloom")
        assert(tostring(Paths.BloomShaderPath.FromAssets) == "Assets/Shader/Bloom")
        Paths.BloomShaderPath = Path()
        assert(Paths.TroopsAvatarPath() == Paths.AvatarPath() and Paths.PathSepFixed == "/")
    )lua",
            "test");
}
