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
    const std::string archive = AssetPack(AssetMgr::ASSETPACK_RES).Mount();
    if (archive.empty()) return;
    Engine::Folders::Pack = archive;
    AssetPackPath = "jar:file://" + archive + "!/assets/assetpack";
    Console::Info("AssetPackPath = " + AssetPackPath);
}
}
