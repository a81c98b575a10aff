#pragma once

#include "client/assets/AssetMgr.h"

namespace Quillmark::Game
{
/// Lets the client read the files that came in the asset pack "respack" beside the package. Only packages with the file
/// "OBBSUBCheck" have one.
class AndroidAppBundleHandleSub
{
public:
    static constexpr const char *platformName = "Android";

    static void CheckObbPath();

    static constexpr std::string &AssetPackPath = Framework::AssetManager::AssetMgr::AssetPackPath;
};
}
