/*
 * Decides at the start whether a screen takes over. The checks run from left to right and the
 * first true ends them, so the asset packs are looked at only if neither update screen was shown.
 */
#include "client/update/ObbHandle.h"

#include "client/assets/AssetMgr.h"
#include "client/update/AndroidAppBundleHandle.h"
#include "client/update/AndroidAppBundleHandleSub.h"
#include "client/update/ObbLayer.h"
#include "client/update/ObbLayer800M.h"
#include "client/update/UpdateRecord.h"
#include "engine/core/Console.h"

using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
bool ObbHandle::CheckObb() { return ObbLayer::ShowObbLayer() || ObbLayer800M::ShowObbLayer800M() || CheckPacks(); }

bool ObbHandle::CheckPacks()
{
    Engine::Guard("former versions' files",
                  [] { UpdateRecord::RemoveOld({AssetMgr::Instance->CurAssetList()}); }); // no update will come now
    if (AssetMgr::UseABB)
        if (auto *screen = AndroidAppBundleHandle::Instance(); screen && screen->Check()) return true;
    // Also reached if the pack screen couldn't be made or declined; the call has a flag of its
    // own.
    AndroidAppBundleHandleSub::CheckObbPath();
    return false;
}
}
