#include "client/console/Figures.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"
#include "client/assets/instances/PoolManager.h"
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
Hook<void(Figures &aNow)> Figures::AskApp("Figures::AskApp");

/// To count that goes through all of them.
static int64_t CountHeldByLua(LuaEnvironment &aLua)
{
    static int64_t count = 0;
    static double counted = -1;
    if (const double now = Time::Real(); counted < 0 || now - counted >= 1)
    {
        count = int64_t(aLua.HostObjects());
        counted = now;
    }
    return count;
}

Figures Figures::Now()
{
    Figures now;
    now.Frame = FrameCost::Last;
    now.Pooled = PoolManager::instance()->getPoolCount();
    now.Copies = std::ssize(Instances::instance()->instanceAssetRef);
    now.PoolsEmptyThemselves = Instances::instance()->autoClearPool;
    now.Pages = std::ssize(UIBase::uiBaseList);
    now.PageAssets = UIBase::assetCount;
    if (ParallelTransPlace::isInited()) now.Placed = ParallelTransPlace::placingCount();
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
    now.Resident = Memory::Resident();
    now.MostResident = Memory::MostResident();
    LuaGlobalState &scripts = LuaGlobalState::Instance();
    if (LuaEnvironment *lua = scripts.LuaEnv())
    {
        now.HeldByLua = CountHeldByLua(*lua);
        now.Lua = int64_t(lua->Memory());
    }
    now.Collections = scripts.fullGCTime;
    AskApp(now);
    return now;
}
}
