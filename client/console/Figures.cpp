/*
 * Gathers the program's current figures on assets, pools, pages, memory and Lua into one value.
 * Figures::Now starts from a copy of what Slow keeps and fills in the rest at each call, so the
 * slow figures may be up to about a second older than the others.
 */
#include "client/console/Figures.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"
#include "client/assets/instances/PoolManager.h"
#include "client/core/IApp.h"
#include "client/lua/LuaGlobalState.h"
#include "client/objects/ParallelTransPlace.h"
#include "client/ui/pages/UIBase.h"
#include "engine/core/Memory.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Pool::UIBase;
using ResourceManager::PoolManager;
using Instances = ResourceManager::AssetManager;

namespace Quillmark::Tools
{
/// The figures that take a while to find out, which is done once a second.
static const Figures &Slow(const LuaEnvironment *aLua)
{
    static Figures last;
    static double counted = -1;
    // counted is negative until the first call, which therefore measures at once. After a
    // measurement at 10.0, a call at 10.9 gets the kept figures and one at 11.0 new ones.
    if (const double now = Time::Real(); counted < 0 || now - counted >= 1)
    {
        last.HeldByLua = aLua ? int64_t(aLua->HostObjects()) : 0;
        last.Resident = Memory::Resident();
        last.MostResident = Memory::MostResident();
        counted = now;
    }
    return last;
}

Figures Figures::Now()
{
    LuaGlobalState &scripts = LuaGlobalState::Instance();
    const LuaEnvironment *lua = scripts.LuaEnv();
    // A copy, so what is set below doesn't get into the figures that Slow keeps.
    Figures now = Slow(lua);
    now.Frame = FrameCost::Last;
    now.Pooled = PoolManager::instance()->getPoolCount();
    now.Copies = std::ssize(Instances::instance()->instanceAssetRef);
    now.PoolsEmptyThemselves = Instances::instance()->autoClearPool;
    now.Pages = std::ssize(UIBase::uiBaseList);
    now.PageAssets = UIBase::assetCount;
    if (ParallelTransPlace::isInited()) now.Placed = ParallelTransPlace::placedCount();
    // Without an asset manager or its store, these figures keep the values that a new Figures has.
    if (const AssetMgr *assets = AssetMgr::Instance.Get())
    {
        now.SyncLoads = assets->syncLoadOnFrameList;
        if (const auto *store = assets->RuntimeResStore())
        {
            now.Assets = int64_t(store->AssetCount());
            now.Bundles = int64_t(store->BundleCount());
        }
    }

    now.Allocated = Memory::Allocated();
    now.Reserved = Memory::Reserved();
    if (lua) now.Lua = int64_t(lua->Memory());
    now.Collections = scripts.fullGCTime;
    now.LuaTime = IApp::Current().LuaUpdateTime();
    now.Releases = IApp::Current().MemoryReleases();
    return now;
}
}
