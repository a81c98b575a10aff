/*
 * Packs small content folders, splits the packages into the archives that an Android installation
 * brings along, and checks which file lands where. The mark in a package decides the split, so the
 * same content is tried with each of two marks. `NamesIn` and `Fault` turn an archive and an
 * exception into texts that can be compared. The second test goes through the refusals and sees
 * that a stranger's file is left alone.
 */
#include "tools/pack/AssetPacks.h"

#include "engine/core/Files.h"
#include "engine/core/ZipFile.h"
#include "tests/support/Folder.h"
#include "tools/pack/Pack.h"

#include <gtest/gtest.h>
#include <regex>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
// Lists an archive in its own order, with a blank after each name. An archive that doesn't exist
// gives "none", which differs from an empty one. Entries must be stored without compression.
std::string NamesIn(const fs::path &aArchive)
{
    std::string names;
    if (!fs::exists(aArchive)) return "none";
    const ZipFile archive(aArchive);
    for (const ZipReader::Entry &entry : archive.Entries())
    {
        EXPECT_FALSE(entry.IsDeflated) << entry.Name;
        // Drops the folder that the names begin with and the digest of 32 characters, so a name of
        // the form "lua.DIGEST.ab" becomes "lua..ab" and the expected lists don't depend on
        // contents.
        names += std::regex_replace(entry.Name, std::regex("^assets/assetpack/|\\w{32}"), "") + " ";
    }
    return names;
}

/// What `MakeAssetPacks` complains of.
std::string Fault(const fs::path &aPackage, const fs::path &aFolder)
{
    try
    {
        MakeAssetPacks(aPackage, aFolder);
        return {};
    }
    catch (const std::exception &error)
    {
        return error.what();
    }
}
}

TEST(AssetPacks, TakeWhatTheClientReadsThere)
{
    struct Case
    {
        const char *Mark, *Respack, *Bundlepack, *Stays;
    };
    // With the first mark a single archive takes nearly everything. With the second the bundles
    // and databases go into an archive of their own, each of the two has a list, and movies stay
    // in the package.
    for (const auto &[mark, respack, bundlepack, stays] :
         {Case{"OBBSUBCheck",
               "AssetList.txt audio/en/ahoy.ogg bundles/lua..ab movie/a..mp4 sqlite/Manifest_DB..json sqlite/a..db ",
               "none", "meta misc"},
          Case{"AndroidAppBundle", "AssetList.txt audio/en/ahoy.ogg meta/a..txt ",
               "AssetList.txt bundles/lua..ab sqlite/a..db ", "misc movie sqlite"}})
    {
        const Folder folder;
        for (const char *file : {mark, "Lua/Init.lua", "Resources/a.txt", "audio/en/ahoy.ogg", "movie/a.mp4",
                                 "sqlite/a.db", "sqlite/Manifest_DB.json", "meta/a.txt", "misc/a.txt"})
            Files::Write(folder / "content" / file, "");
        Pack(folder / "content", folder / "package");
        // The second time the folder is full of the first run's results, which must be no
        // obstacle.
        for (int again = 0; again < 2; ++again) EXPECT_EQ(Fault(folder / "package", folder / "packs"), "");
        EXPECT_EQ(NamesIn(folder / "packs/respack.zip"), respack);
        EXPECT_EQ(NamesIn(folder / "packs/bundlepack.zip"), bundlepack);
        // A set, since a folder gives its entries in no certain order.
        std::set<std::string> folders;
        for (const auto &entry : fs::directory_iterator(folder / "packs/package"))
            if (entry.is_directory()) folders.insert(entry.path().filename());
        std::string left;
        for (const std::string &name : folders) left += (left.empty() ? "" : " ") + name;
        EXPECT_EQ(left, stays);
        for (const char *file : {mark, "AssetList.txt", "resources"})
            EXPECT_TRUE(fs::exists(folder / "packs/package" / file)) << file;
    }
}

TEST(AssetPacks, AreRefusedWhereTheyDontFit)
{
    const Folder folder;
    EXPECT_NE(Fault(folder / "package", folder / "packs").find("is no package"), std::string::npos);
    Files::Write(folder / "package/AssetList.txt", "1.0.0");
    // Each step mends what the last one complained of: first there is no package, then one without
    // a mark, then one with a mark but with a stranger's file where the result should go.
    EXPECT_NE(Fault(folder / "package", folder / "packs").find("uses no packs"), std::string::npos);
    Files::Write(folder / "package/OBBSUBCheck", "");
    Files::Write(folder / "packs/package/diary.txt", "dear");
    EXPECT_NE(Fault(folder / "package", folder / "packs").find("has files already"), std::string::npos);
    EXPECT_TRUE(fs::exists(folder / "packs/package/diary.txt"));
}
