/*
 * Decides whether a package with UseABB800M needs its update screen, and keeps that package's
 * asset list. The screen is left out only if an install is there and the version in the
 * preferences equals the package's. The list is copied from the shipped folder to the hotfix
 * folder under another name.
 */
#include "client/assets/update/ObbLayer800M.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/update/ObbLayer.h"
#include "client/util/FileUtils.h"
#include "engine/core/Console.h"
#include "engine/core/Preferences.h"

using namespace Engine;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
bool ObbLayer800M::ShowObbLayer800M()
{
    const std::string name = "ObbLayer800M ShowObbLayer800M ";
    if (!AssetMgr::UseABB800M)
    {
        Console::Info(name + "return false 0 不是ABB800M的包");
        return false;
    }
    // Without an install the versions aren't compared and the screen comes anyway. With one, a
    // last version 1.2 against a current 1.3 brings it too.
    if (ObbLayer::IsInstalled())
    {
        const std::string last = Preferences::GetText(std::string(AssetMgr::VERSION_AFTER_HOTFIX_KEY));
        const std::string &current = AssetMgr::Instance->PackageVersion;
        Console::Info(name + "last pakageversion = " + last);
        Console::Info(name + "cur pakageversion = " + current);
        if (last == current)
        {
            Console::Info(name + "return false 1 不需要热更");
            return false;
        }
    }
    return ObbLayer::Show("ObbLayer800M", &KeepPackageList);
}

/// By it the client sees, once the package has changed, what came with this one.
std::string ObbLayer800M::KeepPackageList()
{
    // An empty text means success; the copy is tried only if the list could be loaded.
    const auto list = FileUtils::LoadFile(AssetMgr::ResShippedRoot + std::string(AssetMgr::ASSET_LIST_FILE));
    const std::string copy = AssetMgr::ResHotfixRoot + std::string(AssetMgr::LAST_ASSET_LIST_FILE);
    const bool isKept = list && FileUtils::WriteBytes(copy, Bytes(list->begin(), list->end()));
    return isKept ? "" : "can't write " + copy;
}
}
