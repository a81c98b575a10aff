/*
 * Logs that the check has started and, if UseOBBSub is off, logs once more and leaves; the caller
 * gets no result either way.
 */
#include "client/assets/update/AndroidAppBundleHandleSub.h"

#include "client/assets/AssetMgr.h"
#include "engine/core/Console.h"

using Engine::Console;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
std::string AndroidAppBundleHandleSub::AssetPackPath;

void AndroidAppBundleHandleSub::CheckObbPath()
{
    Console::Info("AndroidAppBundleHandleSub Check start");
    if (!AssetMgr::UseOBBSub) return Console::Info("AndroidAppBundleHandleSub Check not abb return");
}
}
