/*
 * Packs small zip archives in memory, loads them as bundles and checks what they give, what they
 * report and what is left after unloading. The fixture turns pairs of path and text into a bundle
 * over a memory stream; the number of open streams and of objects then shows whether all was given
 * back. Static callbacks in the test's own kinds of asset and component let a test step in while
 * the engine reads, ends or leaves something. Console lines that a test provokes are announced
 * beforehand.
 */
#include "MemoryStream.h"

#include "engine/assets/AssetBundle.h"
#include "engine/assets/BundledAsset.h"
#include "engine/assets/Resources.h"
#include "engine/assets/TextAsset.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"
#include "tests/support/WaitUntil.h"

#include <gtest/gtest.h>
#include <random>

using namespace Engine;

namespace
{
/// A kind of asset that refers to others.
class Fleet : public Asset
{
public:
    Ref<TextAsset> Orders;
    std::vector<Ref<Fleet>> Others;
    int32_t Ships = 0;
};
const auto description = Describe<Fleet, Asset>("Test.Fleet").Members<&Fleet::Orders, &Fleet::Others, &Fleet::Ships>();

/// One whose setter and last words do what a test wants.
class Restless : public Asset
{
public:
    // The value doesn't matter: reading "Mood" from JSON calls this, which gives a test its moment
    // in the middle of loading.
    void SetMood(int32_t) { Act(OnRead); }
    int32_t Mood() const { return 0; }

    static inline std::function<void()> OnRead, OnLast;

protected:
    void OnEnd() override { Act(OnLast); }

private:
    static void Act(std::function<void()> &aWhat)
    {
        // Empties the callback before calling it, so it runs once, even if it leads back here.
        if (aWhat) std::exchange(aWhat, {})();
    }
};
const auto restless = Describe<Restless, Asset>("Test.Restless").Property<&Restless::Mood, &Restless::SetMood>();

/// Does so when its scene is left.
class Leaving : public Component
{
public:
    // OnLeave has to be set before such a component is destroyed, since calling an empty function
    // throws.
    void OnDestroy() override { OnLeave(); }
    static inline std::function<void()> OnLeave;
};
const auto leaving = Describe<Leaving, Component>("Test.Leaving");

/// Charts, whose ink dries when a test lets it; torn ones never do.
std::atomic<bool> isDry = false;
// Making this object makes the ending known to the loader. Its draft has one function that makes
// the asset and one that tells whether it is finished.
const AssetKind charts({".chart"},
                       [](AssetFile aFile) -> AssetDraft
                       {
                           const auto make = [](const AssetFinder &) -> std::vector<Object *>
                           { return {New<TextAsset>("chart", Bytes())}; };
                           // Asked without waiting, it answers with isDry; asked by someone who
                           // waits, it has to finish and says yes. A torn chart throws either way.
                           const auto dry = [isTorn = aFile.Name() == "torn.chart"](bool aWaiting)
                           {
                               if (isTorn) throw std::runtime_error("it is torn");
                               return aWaiting || isDry;
                           };
                           return {{}, make, {}, dry};
                       });

class Bundles : public testing::Test
{
protected:
    using Entries = std::vector<std::pair<std::string, std::string>>;
    static Bytes Pack(const Entries &aEntries)
    {
        ZipWriter archive;
        for (const auto &[name, text] : aEntries) archive.Add(name, Bytes(text.begin(), text.end()));
        return archive.Finish();
    }
    // Gives null if the archive can't be opened as a bundle, which the last test counts on.
    static AssetBundle *Load(const Entries &aEntries)
    {
        return AssetBundle::Load(std::make_shared<MemoryStream>(Pack(aEntries)), "fleet.ab");
    }
    ~Bundles() override
    {
        // Ends the scenes, so that their objects don't reach into the next test.
        Scene::EndAll();
        Objects::Sweep();
    }
};
}

TEST_F(Bundles, GiveEachAssetOnceAndTakeAllBackWhenUnloaded)
{
    const size_t before = Objects::Count();
    AssetBundle *bundle = Load(
        {{"Assets/Orders/north.txt", "Go north."}, {"Assets/Fleets/first.asset", R"({ "type": "Test.Fleet", "Ships": 3,
                                    "Orders": "Assets/Orders/north.txt" })"}});
    ASSERT_TRUE(bundle);
    const auto request = bundle->LoadAssetAsync("first.asset", 2);
    // A request finishes over time, so its asset is asked for after Done.
    WaitUntil([&] { return request->Done(); });
    auto *fleet = dynamic_cast<Fleet *>(request->Asset());
    ASSERT_TRUE(fleet);
    EXPECT_EQ(fleet->Name(), "first");
    EXPECT_EQ(fleet->Ships, 3);
    EXPECT_EQ(fleet->Orders->text(), "Go north.");
    // The fleet brought its orders along; asking for them by name gives the same object, not a
    // second one.
    EXPECT_EQ(bundle->LoadAsset("north.txt"), fleet->Orders.Get());
    EXPECT_EQ(bundle->LoadAsset("first.asset"), fleet);
    // A name the bundle lacks gives no request at all, rather than one that fails.
    EXPECT_EQ(bundle->LoadAssetAsync("second.asset", 0), nullptr);

    // A Ref notices that its object is gone, whereas the plain pointer fleet must not be used
    // after Unload.
    const Ref<Fleet> held = fleet;
    bundle->Unload();
    EXPECT_FALSE(held);
    EXPECT_EQ(request->Asset(), nullptr) << "though the request is still there";
    EXPECT_EQ(Objects::Count(), before);
    EXPECT_EQ(MemoryStream::Open, 0);
}

TEST_F(Bundles, FindWhatTheyReferToInThoseLoadedAtThatMoment)
{
    AssetBundle *orders = Load({{"Assets/north.txt", "Go north."}});
    AssetBundle *fleets = Load({{"Assets/first.asset", R"({ "type": "Test.Fleet", "Orders": "Assets/north.txt" })"},
                                {"Assets/second.asset", R"({ "type": "Test.Fleet", "Orders": "Assets/north.txt" })"}});
    auto *first = static_cast<Fleet *>(fleets->LoadAsset("first.asset"));
    // References reach into other loaded bundles. They don't keep those alive: once the orders are
    // unloaded, this one is empty.
    EXPECT_EQ(first->Orders.Get(), orders->LoadAsset("north.txt"));
    orders->Unload();
    EXPECT_FALSE(first->Orders);

    // The second fleet is read after the orders have gone, so its reference stays empty and is
    // reported, but the fleet itself still loads.
    const ExpectedLine line("Assets/second.asset refers to the Engine.TextAsset \"Assets/north.txt\"");
    auto *second = static_cast<Fleet *>(fleets->LoadAsset("second.asset"));
    EXPECT_FALSE(second->Orders);

    // Two that refer to each other harm nobody.
    AssetBundle *ring = Load({{"Assets/a.asset", R"({ "type": "Test.Fleet", "Others": ["Assets/b.asset"] })"},
                              {"Assets/b.asset", R"({ "type": "Test.Fleet", "Others": ["Assets/a.asset"] })"}});
    // Loading a needs b first, and b asks for a, which isn't ready yet. So b's reference is
    // reported, while a gets its b.
    const ExpectedLine half("Assets/b.asset refers to the Test.Fleet \"Assets/a.asset\"");
    auto *a = static_cast<Fleet *>(ring->LoadAsset("a.asset"));
    EXPECT_EQ(a->Others[0].Get(), ring->LoadAsset("b.asset"));
    ring->Unload();
    fleets->Unload();
}

TEST_F(Bundles, GiveWhoeverWaitsWhatIsNotQuiteDone)
{
    AssetBundle *bundle = Load({{"Assets/bay.chart", ""}, {"Assets/reef.chart", ""}, {"Assets/torn.chart", ""}});
    const auto reef = bundle->LoadAssetAsync("reef.chart", 0), torn = bundle->LoadAssetAsync("torn.chart", 0);
    reef->Begin();
    EXPECT_FALSE(reef->Done());
    // Loading at once counts as waiting, so the bay is finished although isDry is still false; the
    // reef, merely asked, is not.
    EXPECT_TRUE(bundle->LoadAsset("bay.chart"));
    isDry = true;
    EXPECT_TRUE(reef->Done());
    EXPECT_TRUE(reef->Asset());

    const ExpectedLine line("can't load Assets/torn.chart: it is torn");
    torn->Begin();
    // A failed request is done too, with no asset, so whoever waits for it doesn't wait forever.
    EXPECT_TRUE(torn->Done());
    EXPECT_FALSE(torn->Asset());
    bundle->Unload();
}

TEST_F(Bundles, EndChainsThatAreTooLong)
{
    Entries entries;
    const auto name = [](int aNumber) { return "Assets/" + std::to_string(aNumber) + ".asset"; };
    // Each asset names the next, and 24999 names 25000, which isn't there. Loading the first one
    // would thus pull in the whole chain.
    for (int i = 0; i < 25'000; ++i)
        entries.emplace_back(name(i), R"({ "type": "Test.Fleet", "Others": [")" + name(i + 1) + "\"] }");
    const ExpectedLine chain("each of which refers to the next"), lost(", which no loaded bundle has");
    AssetBundle *bundle = Load(entries);
    auto *fleet = static_cast<Fleet *>(bundle->LoadAsset("0.asset"));
    // The links near the start must be whole, wherever the chain is cut; at() throws if a list is
    // empty.
    for (int i = 0; i < 100; ++i) fleet = fleet->Others.at(0).Get();
    ASSERT_TRUE(fleet);
    EXPECT_EQ(fleet->Name(), "100");
    bundle->Unload();
}

TEST_F(Bundles, MayBeUnloadedWhileTheyAreBusy)
{
    const size_t before = Objects::Count();
    const Entries entries = {{"Assets/a.asset", R"({ "type": "Test.Restless", "Mood": 1 })"},
                             {"Assets/b.asset", R"({ "type": "Test.Fleet", "Others": ["Assets/a.asset"] })"}};
    // Comes from b, whose reference to a can't be filled: a is no Fleet.
    const ExpectedLine line("Assets/b.asset refers to the Test.Fleet \"Assets/a.asset\"");
    for (const char *name : {"a.asset", "b.asset"})
    {
        AssetBundle *bundle = Load(entries);
        // Unloads the bundle while a.asset is being read, once asked for directly and once on
        // behalf of b.asset. The caller gets null, and the bundle must not be touched afterwards.
        Restless::OnRead = [bundle] { bundle->Unload(); };
        EXPECT_EQ(bundle->LoadAsset(name), nullptr);
        EXPECT_EQ(Objects::Count(), before) << name;
    }
    AssetBundle *bundle = Load(entries);
    // Loads quietly, because OnRead emptied itself when it ran.
    bundle->LoadAsset("a.asset");
    // Asks the bundle for assets while it is ending its own. Nothing may come of it, or the count
    // below would be too high.
    Restless::OnLast = [bundle]
    {
        for (const char *name : {"a.asset", "b.asset"}) bundle->LoadAssetAsync(name, 0);
    };
    bundle->Unload();
    EXPECT_EQ(Objects::Count(), before);
    EXPECT_EQ(MemoryStream::Open, 0);
}

TEST_F(Bundles, AloneEndWhatEverybodyShares)
{
    AssetBundle *bundle = Load({{"Assets/north.txt", "Go north."}});
    const Ref<Object> asset = bundle->LoadAsset("north.txt");
    {
        const ExpectedLine line("north (Engine.TextAsset) can't be destroyed, since others may use it too");
        // Both ways of destroying are refused and reported, as the asset belongs to its bundle;
        // unloading that does end it.
        DestroyNow(asset);
        Destroy(asset);
        Objects::Sweep();
    }
    EXPECT_TRUE(asset);
    bundle->Unload();
    EXPECT_FALSE(asset);
}

TEST_F(Bundles, MakeScenesAndTheAppsOwnResourcesReady)
{
    AssetBundle *bundle = Load({{"Assets/Night/Scene/harbour.scene", R"({ "name": "Night" })"},
                                {"Assets/Scene/harbour.scene", R"({ "name": "Harbour", "children": [{}] })"}});
    AssetBundle::LoadScene("Assets/Scene/harbour.scene");
    // The child without a name is called Object.
    EXPECT_TRUE(SceneObject::Find("Harbour/Object"));
    const Ref<SceneObject> before = SceneObject::Find("Harbour");
    // The start of a path and its case may differ, and the scene is made anew even if it is the
    // current one. A part must be whole, though: "bour.scene" finds nothing.
    AssetBundle::LoadScene("scene/HARBOUR.scene");
    EXPECT_TRUE(!before && SceneObject::Find("Harbour"));
    EXPECT_THROW(AssetBundle::LoadScene("bour.scene"), std::runtime_error);
    EXPECT_THROW(AssetBundle::LoadScene("Assets/Scene/sea.scene"), std::runtime_error);
    bundle->Unload();
    EXPECT_TRUE(SceneObject::Find("Harbour")) << "the scene is a copy";

    // Whoever leaves the old scene may unload the new one's bundle.
    bundle = Load({{"Assets/Scene/sea.scene", R"({ "name": "Sea", "components": [{ "type": "Test.Leaving" }] })"}});
    AssetBundle::LoadScene("Assets/Scene/sea.scene");
    // Set after the first loading, so it runs when the second one leaves the old Sea. By then the
    // new scene's bundle is gone: loading throws, and neither Sea is left.
    Leaving::OnLeave = [bundle] { bundle->Unload(); };
    EXPECT_THROW(AssetBundle::LoadScene("Assets/Scene/sea.scene"), std::runtime_error);
    EXPECT_FALSE(SceneObject::Find("Sea"));

    Resources::Open(std::make_shared<MemoryStream>(
        Pack({{"Resources/image/de/logo.txt", "Abendstern"}, {"Resources/image/en/logo.txt", "Vesper"}})));
    // Names here go without "Resources/" and without the ending, but must otherwise be complete.
    // An asset of another type counts as not found.
    EXPECT_EQ(Resources::Load<TextAsset>("image/en/logo")->text(), "Vesper");
    EXPECT_EQ(Resources::Load<Fleet>("image/en/logo"), nullptr);
    EXPECT_EQ(Resources::Load<TextAsset>("image/en/lo"), nullptr);
    // Lets go of the archive's stream; the next test expects none to be open.
    Resources::Close();
}

TEST_F(Bundles, SurviveWhateverIsInThem)
{
    const Bytes whole = Pack({{"Assets/long.txt", std::string(3000, 'a')},
                              {"Assets/first.asset", R"({ "type": "Test.Fleet", "Orders": "Assets/long.txt" })"},
                              {"Assets/ship.objtpl", R"({ "name": "Ship" })"}});
    const std::string sound(3000, 'a');
    // A fixed seed gives the same damage in each run, so a failure can be repeated.
    std::mt19937 random(1);
    int refused = 0, damaged = 0;
    Console::Enabled = false; // it would have ten thousand complaints
    for (int i = 0; i < 10'000; ++i)
    {
        Bytes bytes = whole;
        // Flips one to three bits, each at a random place.
        for (uint32_t changes = 1 + random() % 3; changes; --changes)
            bytes[random() % bytes.size()] ^= 1 << random() % 8;
        // Every fourth archive is cut as well, to between nothing and one byte less than its size.
        if (i % 4 == 0) bytes.resize(random() % bytes.size());
        AssetBundle *bundle = AssetBundle::Load(std::make_shared<MemoryStream>(std::move(bytes)), "damaged.ab");
        if (!bundle)
        {
            ++refused;
            continue;
        }
        for (const char *name : {"first.asset", "ship.objtpl"}) bundle->LoadAsset(name);
        // Damage may cost the text altogether, but a text that is given has to be the true one,
        // all 3000 letters.
        if (const auto *text = dynamic_cast<TextAsset *>(bundle->LoadAsset("long.txt"))) EXPECT_EQ(text->text(), sound);
        else ++damaged;
        bundle->Unload();
        Objects::Sweep();
    }
    // Has to be on again for later tests that expect lines.
    Console::Enabled = true;
    // Makes sure the damage reaches both stages: archives that don't open, and those that open but
    // can't give the text.
    EXPECT_GT(refused, 1000);
    EXPECT_GT(damaged, 1000);
    EXPECT_EQ(MemoryStream::Open, 0);
}
