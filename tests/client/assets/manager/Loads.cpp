/*
 * Checks how loads are shared, answered, counted and undone by the asset manager. The fixture
 * makes four bundles, some of which need others, and starts the manager on them. Its Load counts
 * the callers who wait and appends the answers to one string, so a test sees what came and in
 * which order. Successful references go to mHeld, and while they stay there their assets and
 * bundles must stay counted. A dropped reference gives its count back in a later frame, so the
 * tests run one before they compare.
 */
#include "AssetTest.h"

#include "engine/core/Memory.h"
#include "engine/core/Time.h"

#include <random>

using namespace Engine;

namespace
{
class AssetLoads : public AssetTest
{
protected:
    // ships needs flags, and harbour needs both, so flags is reached by two ways. The gone bundle
    // is listed but has no file, and lost.txt is listed but isn't in its bundle, which gives two
    // different failures. Init comes last, when the lists are complete.
    AssetLoads()
    {
        AddBundle("ships.0.ab", {{"Assets/hull.txt", "oak"}, {"Assets/icons.atlas", "Sail\nsail\nAnchor"}},
                  {"flags.0.ab"});
        AddBundle("flags.0.ab", {{"Assets/flag.txt", "red"}});
        AddBundle("harbour.0.ab", {{"Assets/harbour.scene", "{}"}}, {"flags.0.ab", "ships.0.ab"});
        AddBundle("gone.0.ab", {{"Assets/gone.txt", ""}});
        std::filesystem::remove(mFolder / "gone.0.ab");
        mBundles["flags.0.ab"]->AssetSubPathArr.push_back("Assets/lost.txt"); // but it isn't in there
        Init();
    }

    /// Takes part in the count of those who wait, and keeps the answer.
    void Load(const std::string &aKey)
    {
        ++mWaiting;
        AssetMgr::Instance->LoadAssetAsync(
            aKey,
            [this, aKey](const AssetReferencePtr &aReference)
            {
                EXPECT_EQ(aReference->LoadAssetKey(), aKey);
                --mWaiting;
                mAnswers += TextOf(aReference) + " ";
                if (aReference->Errno() == LoadErrno::Ok) mHeld.push_back(aReference);
            },
            0);
    }
    void Finish()
    {
        RunUntil([this] { return mWaiting == 0; });
    }

    int mWaiting = 0;
    std::string mAnswers;
    std::vector<AssetReferencePtr> mHeld;
};
}

TEST_F(AssetLoads, ShareOneRequestAndAreAnsweredInTheOrderOfTheCalls)
{
    // An exact name wins over one that differs in case: [sail] gives sail although Sail comes
    // first in the atlas, while [ANCHOR] finds Anchor for want of an exact match.
    for (const char *name : {"[sail]", "", "[Sail]", "[ANCHOR]", "[mast]"})
        Load(std::string("Assets/icons.atlas") + name);
    EXPECT_EQ(mAnswers, "") << "never within the call";
    Finish();
    EXPECT_EQ(mAnswers, "sail Sail\nsail\nAnchor Sail Anchor SubAssetNotFound ");
    // Four references count, as the one for [mast] failed. The bundles count the asset once, not
    // its references, and flags is there as a dependency of ships.
    EXPECT_EQ(AssetCounts(), (Counts{{"Assets/icons.atlas", 4}}));
    EXPECT_EQ(BundleCounts(), (Counts{{"flags.0.ab", 1}, {"ships.0.ab", 1}}));

    mAnswers.clear();
    Load("Assets/icons.atlas[sail]");
    EXPECT_EQ(mAnswers, "");
    Frame::Run(0);
    EXPECT_EQ(mAnswers, "sail ") << "what is there comes with the next frame";
    mHeld.clear();
}

TEST_F(AssetLoads, GiveScenesAndAllSubAssets)
{
    AssetMgr &manager = *AssetMgr::Instance;
    const AssetReferencePtr scene = manager.LoadSceneAssetSync("Assets/harbour.scene", 0);
    EXPECT_EQ(scene->Errno(), LoadErrno::Ok);
    EXPECT_EQ(scene->Asset(), nullptr);
    EXPECT_EQ(BundleCounts(), (Counts{{"flags.0.ab", 1}, {"harbour.0.ab", 1}, {"ships.0.ab", 1}}));
    EXPECT_EQ(manager.LoadAssetSync("Assets/harbour.scene[x]", 0)->Errno(), LoadErrno::SubAssetNotLoaded);

    std::string answers;
    const auto answer = [&](const AssetReferencePtr &aReference, const std::shared_ptr<AssetMgr::SubAssets> &aSubAssets)
    {
        answers += NameOf(aReference->Errno());
        if (aSubAssets)
            for (const auto &asset : *aSubAssets) answers += " " + asset->Name();
        answers += "; ";
    };
    const ExpectedLine unknown("asset:Assets/none.atlas not found"), none("subAsset not loaded Assets/harbour.scene");
    // The name in brackets makes no difference here: the answer lists the whole atlas.
    manager.LoadAllSubAssetsAsync("Assets/icons.atlas[sail]", answer, 0);
    RunUntil([&] { return !answers.empty(); });
    manager.LoadAllSubAssetsAsync("Assets/none.atlas", answer, 0);
    manager.LoadAllSubAssetsAsync("Assets/harbour.scene", answer, 0);
    Frame::Run(0);
    EXPECT_EQ(answers, "Ok Sail sail Anchor; AssetNotFound; SubAssetNotLoaded; ");
}

TEST_F(AssetLoads, SplitTheirKeys)
{
    const ExpectedLine error("ParseAssetKey Error LoadAssetKey:");
    // A key is split at its last opening bracket, and only if it ends with a closing one. So
    // a[b][c] gives a[b] and c, whereas a] stays whole.
    for (const auto &[key, asset, subAsset] : std::initializer_list<std::array<std::string, 3>>{
             {"ui/icons.png", "ui/icons.png", ""},
             {"ui/icons.png[sword]", "ui/icons.png", "sword"},
             {"a[b][c]", "a[b]", "c"},
             {"[a]", "", "a"},
             {"a]", "a]", ""},
             {"", "", ""},
         })
    {
        std::string assetKey, subAssetName;
        AssetMgr::ParseAssetKey(key, assetKey, subAssetName);
        EXPECT_EQ(assetKey, asset) << key;
        EXPECT_EQ(subAssetName, subAsset) << key;
    }
}

TEST_F(AssetLoads, CountRightInAnyOrder)
{
    // The text that a reference to the key must give. An empty one marks a key that can't be
    // loaded.
    const std::map<std::string, std::string> keys{
        {"Assets/hull.txt", "oak"},
        {"Assets/icons.atlas[sail]", "sail"},
        {"Assets/icons.atlas[x]", ""},
        {"Assets/flag.txt", "red"},
        {"Assets/icons.atlas[Anchor]", "Anchor"},
        {"Assets/lost.txt", ""},
        {"Assets/gone.txt", ""},
        {"Assets/none.txt", ""},
    };
    const ExpectedLine lost("load empty asset:Assets/lost.txt"), none("asset:Assets/none.txt not found"),
        gone("create bundleloader failed. key:gone.0.ab err:BundleNoProvider");
    const auto allocated = std::exchange(Memory::Allocated, [] { return int64_t(1) << 40; }); // unloads what it can
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round)
    {
        for (int i = 0; i < 20; ++i)
        {
            const auto &key = std::next(keys.begin(), random() % keys.size())->first;
            switch (random() % 6)
            {
            case 0: Load(key); break;
            case 1:
                if (const auto reference = AssetMgr::Instance->LoadAssetSync(key, 0);
                    reference->Errno() == LoadErrno::Ok)
                    mHeld.push_back(reference);
                break;
            case 2: Frame::Run(random() % 2); break;
            default:
                if (mHeld.empty()) break;
                std::swap(mHeld[random() % mHeld.size()], mHeld.back());
                // Half of them go back to the pool by hand and are then dropped as well, which
                // must give the count back once.
                if (random() % 2) AssetReference::Pool->Restore(mHeld.back());
                mHeld.pop_back();
            }
        }
        // Only rounds 0, 3, 6 and so on are compared, so that loads can stay under way from one
        // round into the next.
        if (round % 3) continue;
        Finish();
        Frame::Run(0);
        Counts assets, bundles;
        for (const auto &reference : mHeld)
        {
            EXPECT_EQ(TextOf(reference), keys.at(reference->LoadAssetKey()));
            // Bundles are counted by asset. Three references to hull.txt make 3 for the asset but
            // 1 each for ships and flags, and flag.txt held besides makes flags 2.
            if (++assets[reference->AssetKey()] > 1) continue;
            ++bundles["flags.0.ab"];
            if (reference->AssetKey() != "Assets/flag.txt") ++bundles["ships.0.ab"];
        }
        ASSERT_EQ(AssetCounts(), assets);
        Counts counted = BundleCounts();
        // A bundle that nobody uses may still be loaded while it waits to be unloaded, so zeros
        // are left out.
        std::erase_if(counted, [](const auto &aBundle) { return aBundle.second == 0; });
        ASSERT_EQ(counted, bundles);
    }
    Finish();
    mHeld.clear();
    Memory::Allocated = allocated;
}

TEST_F(AssetLoads, UnloadBundlesThatNobodyNeedsWhileMemoryIsShort)
{
    const int64_t limit = AssetMgr::Instance->Setting.AssetBundleUnloadMemorySize;
    int64_t used = limit + 1;
    // The replacement refers to a local variable, so the old function must be put back before the
    // test ends.
    const auto allocated = std::exchange(Memory::Allocated, [&] { return used; });
    const auto load = [] { return AssetMgr::Instance->LoadAssetSync("Assets/hull.txt", 0); };
    const Ref<Object> hull = load()->Asset();
    Frame::Run(10); // its count goes, and the time begins
    EXPECT_EQ(AssetCounts(), Counts());
    const auto bundles = [] { return BundleCounts().size(); };

    Frame::Run(2.9);
    EXPECT_EQ(bundles(), 2);
    EXPECT_TRUE(hull);
    // Memory counts as short above the limit and not at it. Further down, a limit of 0 turns the
    // unloading off.
    used = limit;
    Frame::Run(10);
    EXPECT_EQ(bundles(), 2);
    AssetMgr::Instance->Setting.AssetBundleUnloadMemorySize = 0;
    used = limit + 1;
    Frame::Run(10);
    EXPECT_EQ(bundles(), 2);
    AssetMgr::Instance->Setting.AssetBundleUnloadMemorySize = int32_t(limit);

    // ships has been unused for long, so it goes in the next frame together with the hull, which
    // the Ref doesn't keep alive. flags is in use again and stays.
    AssetReferencePtr flag = AssetMgr::Instance->LoadAssetSync("Assets/flag.txt", 0);
    Frame::Run(0);
    EXPECT_EQ(BundleCounts(), (Counts{{"flags.0.ab", 1}}));
    EXPECT_FALSE(hull);
    flag.reset();
    Frame::Run(0);
    for (int i = 0; i < 29; ++i) Frame::Run(0.1);
    EXPECT_EQ(bundles(), 1);
    Frame::Run(0.1);
    EXPECT_EQ(bundles(), 0) << "after three seconds";

    // Only so many go as it takes, and those first that have been unused for longest.
    load();
    Frame::Run(0);
    Frame::Run(2);
    AssetMgr::Instance->LoadAssetSync("Assets/flag.txt", 0);
    Frame::Run(0);
    // With two bundles this gives limit + 1, which is too much, and with one it gives the limit,
    // which is not. So a single bundle goes, and that is ships, unused for two seconds longer than
    // flags.
    Memory::Allocated = [&] { return limit + int64_t(bundles()) - 1; };
    for (int i = 0; i < 20; ++i) Frame::Run(1);
    EXPECT_EQ(BundleCounts(), (Counts{{"flags.0.ab", 0}}));
    Memory::Allocated = [&] { return used; };
    Frame::Run(1);
    EXPECT_EQ(bundles(), 0);
    EXPECT_EQ(BundleFileStream::OpenFileNum(), 0);
    Memory::Allocated = allocated;
}
