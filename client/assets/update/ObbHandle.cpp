/*
 * Asks the possible update screens one after another, and the first that takes over ends the
 * search. If none does, the sub package's check still runs, but it can't change the answer, which
 * is then false.
 */
#include "client/assets/update/ObbHandle.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/update/AndroidAppBundleHandle.h"
#include "client/assets/update/AndroidAppBundleHandleSub.h"
#include "client/assets/update/ObbLayer.h"
#include "client/assets/update/ObbLayer800M.h"

using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
bool ObbHandle::CheckObb() { return ObbLayer::ShowObbLayer() || ObbLayer800M::ShowObbLayer800M() || CheckPacks(); }

bool ObbHandle::CheckPacks()
{
    if (AssetMgr::UseABB)
        if (auto *screen = AndroidAppBundleHandle::Instance(); screen && screen->Check()) return true;
    AndroidAppBundleHandleSub::CheckObbPath();
    return false;
}
}
