#pragma once

#include <string_view>

/// What lies in a package beside its bundles and folders, by the names that scripts know, too.
struct PackageFiles
{
    static constexpr std::string_view ASSET_LIST_FILE = "AssetList.txt", LAST_ASSET_LIST_FILE = "LastAssetList.txt";

    // Marks: empty files that say how players get the rest of the game. `docs/packs.md` and `docs/updates.md` explain
    // them.
    static constexpr std::string_view OBB_CHECK_FILE = "OBBCheck", OBB_800M_CHECK_FILE = "OBB800MCheck",
                                      OBB_SUB_CHECK_FILE = "OBBSUBCheck", AAB_CHECK_FILE = "AndroidAppBundle";
};
