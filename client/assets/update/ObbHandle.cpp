#include "client/assets/update/ObbHandle.h"

#include "client/assets/update/AndroidAppBundleHandle.h"
#include "client/assets/update/AndroidAppBundleHandleSub.h"
#include "client/assets/update/ObbLayer800M.h"

using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
bool ObbHandle::CheckObb()
{
    if (ObbLayer::ShowObbLayer() || ObbLayer800M::ShowObbLayer800M()) return true;
    if (AssetMgr::UseABB)
        if (auto *packs = AndroidAppBundleHandle::Instance(); packs && packs->Check()) return true;
    AndroidAppBundleHandleSub::CheckObbPath();
    return false;
}
}
