#include "client/update/AndroidAppBundleHandleSub.h"

#include "client/assets/AssetMgr.h"
#include "client/update/AssetPack.h"
#include "engine/core/Console.h"
#include "engine/core/Folders.h"

using Engine::Console;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
std::string AndroidAppBundleHandleSub::AssetPackPath;

void AndroidAppBundleHandleSub::CheckObbPath()
{
    Console::Info("AndroidAppBundleHandleSub Check start");
    if (!AssetMgr::UseOBBSub) return Console::Info("AndroidAppBundleHandleSub Check not abb return");
    Console::Info("AndroidAppBundleHandleSub UseAAB");
    const AssetPack pack(AssetMgr::ASSETPACK_RES);
    const std::string archive = pack.Mount();
    if (!archive.empty())
    {
        Engine::Folders::Pack = archive;
        AssetPackPath = "jar:file://" + archive + "!/assets/assetpack";
    }
    else if (pack.IsThere() && pack.Path().empty()) AssetPackPath = Engine::Folders::Package;
    else return;
    Console::Info("AssetPackPath = " + AssetPackPath);
}
}
