/*
 * Mounts the resource pack of packages that have UseOBBSub set and logs where its files are read
 * from.
 */
#include "client/update/AndroidAppBundleHandleSub.h"

#include "client/assets/AssetMgr.h"
#include "client/update/AssetPack.h"
#include "engine/core/Console.h"

using Engine::Console;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
void AndroidAppBundleHandleSub::CheckObbPath()
{
    Console::Info("AndroidAppBundleHandleSub Check start");
    if (!AssetMgr::UseOBBSub) return Console::Info("AndroidAppBundleHandleSub Check not abb return");
    Console::Info("AndroidAppBundleHandleSub UseAAB");
    // Mount sets AssetPackPath, so it has to run before the path is logged. It can block for its
    // default of 4 seconds.
    if (AssetPack(AssetMgr::ASSETPACK_RES).Mount().empty()) return; // the app has the files, or it failed
    Console::Info("AssetPackPath = " + AssetPackPath);
}
}
