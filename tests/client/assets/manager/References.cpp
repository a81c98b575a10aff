/*
 * Follows the count that an asset reference holds from the load until it is given back: by hand,
 * by dropping it in another thread, or by a script. The tests run a frame after giving back and
 * before they look at AssetCounts, since that is when the count goes.
 */
#include "AssetTest.h"

#include "engine/lua/LuaEnvironment.h"

#include <atomic>

using namespace Engine;

namespace
{
class AssetReferences : public AssetTest
{
protected:
    AssetReferences()
    {
        AddBundle("ships.0.ab", {{"Assets/hull.txt", "oak"}, {"Assets/icons.atlas", "Sail\nAnchor"}});
        Init();
    }
    static AssetReferencePtr Load() { return AssetMgr::Instance->LoadAssetSync("Assets/hull.txt", 0); }
};
}

TEST_F(AssetReferences, GiveTheirCountBackOnce)
{
    const AssetReferencePtr first = Load(), second = Load();
    EXPECT_EQ(first->ToString(), "[AssetReference Key:Assets/hull.txt]");
    first->Dispose();
    first->Dispose();
    // Two calls of Dispose and one of Restore take away one count, so second keeps its own.
    AssetReference::Pool->Restore(first);
    Frame::Run(0);
    EXPECT_EQ(AssetCounts(), (Counts{{"Assets/hull.txt", 1}}));
    EXPECT_EQ(first->ToString(), "[AssetReference Key:]");
    EXPECT_EQ(first->Errno(), LoadErrno::Unknown);
    EXPECT_EQ(first->Asset(), nullptr);

    const ExpectedLine twice("Recycle twice or not init"), none("AddRef for asset:none failed. return empty ref");
    AssetReference::Pool->Restore(first);
    // The asset isn't loaded, so there is nothing to count, and the Ok passed in gives way to an
    // error.
    EXPECT_EQ(AssetMgr::Instance->CreateAssetReference("none", "none", nullptr, LoadErrno::Ok)->Errno(),
              LoadErrno::AddAssetRefFailed);
}

TEST_F(AssetReferences, AreDroppedByAnyThread)
{
    constexpr int THREADS = 4, COUNT = 2000;
    // A box hands a vector over. Whoever gets the pointer out of exchange owns it and deletes it:
    // the thread or, if that was too slow, the main thread when it next fills the box. So no
    // vector is deleted twice.
    std::array<std::atomic<std::vector<AssetReferencePtr> *>, THREADS> boxes{};
    std::atomic<bool> isOver = false;
    std::vector<std::thread> threads;
    for (auto &box : boxes)
        threads.emplace_back(
            [&]
            {
                while (!isOver || box.load()) delete box.exchange(nullptr);
            });
    for (int i = 0; i < COUNT; ++i)
    {
        auto *references = new std::vector{Load(), Load(), Load()};
        delete boxes[size_t(i % THREADS)].exchange(references);
        if (i % 10 == 0) Frame::Run(0);
    }
    // Set only after the last vector is in its box. A thread leaves when this is set and its box
    // is empty, so nothing is left behind.
    isOver = true;
    for (std::thread &thread : threads) thread.join();
    Frame::Run(0);
    EXPECT_EQ(AssetCounts(), Counts());
}

TEST_F(AssetReferences, AreHeldByScripts)
{
    LuaEnvironment lua;
    lua.Run(R"(
        Assets = Quillmark.AssetManager
        manager = Assets.AssetMgr.Instance
        hull = manager:LoadAssetSync("Assets/hull.txt", 2)
        assert(hull.Errno == Assets.LoadErrno.Ok and hull.Asset.text == "oak" and hull.AssetKey == "Assets/hull.txt")
        manager:LoadAssetAsync("Assets/icons.atlas[Sail]", function(reference) sail = reference end, 2)
        manager:LoadAllSubAssetsAsync("Assets/icons.atlas", function(reference, all)
            icons, names = reference, ""
            for i = 1, #all do names = names .. all[i].Name .. " " end
        end, 2)
        manager.Setting.AssetBundleUnloadMemorySize = 1 << 20
        local assetKey, name = Assets.AssetMgr.ParseAssetKey("a[b]")
        assert(assetKey == "a" and name == "b"))",
            "loads");
    RunUntil([&] { return !lua.Globals().Get<Value>("icons").IsNone(); });
    EXPECT_EQ(AssetMgr::Instance->Setting.AssetBundleUnloadMemorySize, 1 << 20);
    lua.Run(R"(
        assert(sail.Asset.Name == "Sail" and names == "Sail Anchor ")
        local assets, bundles = manager.RuntimeResStore:ReportAssetUsage()
        assert(assets["Assets/icons.atlas"] == 2 and bundles["ships.0.ab"] == 2)
        local pool = Assets.ObjectPool()
        Assets.AssetReference.Pool = pool
        Assets.AssetReference.Pool = nil -- the client needs one
        assert(Assets.AssetReference.Pool == pool)
        pool:Restore(hull)
        icons:Dispose()
        sail = nil)",
            "returns");
    // sail was merely set to nil, so its count is held until Lua collects the object, unlike those
    // of hull and icons, which were given back by hand.
    lua.CollectGarbage();
    Frame::Run(0);
    EXPECT_EQ(AssetCounts(), Counts());
}
