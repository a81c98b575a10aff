#include "client/update/ObbHandle.h"

#include "client/assets/AssetMgr.h"
#include "client/update/AndroidAppBundleHandle.h"
#include "client/update/AndroidAppBundleHandleSub.h"
#include "client/update/ObbLayer.h"
#include "client/update/ObbLayer800M.h"
#include "engine/core/FolderLock.h"
#include "engine/core/Folders.h"

#include <optional>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
/// For `UpdateRecord::RemoveOld` of other clients.
static std::optional<FolderLock> playing;

bool ObbHandle::CheckObb()
{
    playing.reset();
    return ObbLayer::ShowObbLayer() || ObbLayer800M::ShowObbLayer800M() || CheckPacks();
}

bool ObbHandle::CheckPacks()
{
    playing.emplace(Folders::Persistent, FolderLock::EKind::SHARED);
    if (AssetMgr::UseABB)
        if (auto *screen = AndroidAppBundleHandle::Instance(); screen && screen->Check()) return true;
    AndroidAppBundleHandleSub::CheckObbPath();
    return false;
}
}
