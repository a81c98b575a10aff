/*
 * Breaks the loading of assets on purpose and checks what a caller is told and what is left
 * behind. The fixture builds small bundles in a folder, harms or removes one, and loads through
 * the asset manager, at once or over several frames. An answer is compared as text: what the asset
 * holds, or the name of the error. Counts of assets and of open files then show whether a failure
 * has left something behind.
 */
#include "AssetTest.h"

#include "client/assets/manager/BundleLoaderWithEncrypt.h"
#include "engine/assets/BundledAsset.h"

#include <fstream>
#include <sys/resource.h>

using namespace Engine;

namespace
{
class AssetFailures : public AssetTest
{
protected:
    /// The answer to an asynchronous load.
    static std::string Load(const std::string &aKey)
    {
        // An empty string means that no answer has come yet, so TextOf must give some text for a
        // failure too.
        std::string answer;
        AssetMgr::Instance->LoadAssetAsync(
            aKey, [&](const AssetReferencePtr &aReference) { answer = TextOf(aReference); }, 0);
        RunUntil([&] { return !answer.empty(); });
        return answer;
    }
    static std::string LoadNow(const std::string &aKey) { return TextOf(AssetMgr::Instance->LoadAssetSync(aKey, 0)); }
    void Damage(const std::string &aBundle)
    {
        // Opening for reading and writing keeps the old content, where writing alone would cut the
        // file to nothing. The last ten bytes are replaced by ten others, so the length stays the
        // same and only the content is wrong.
        std::ofstream file(mFolder / aBundle, std::ios::in | std::ios::out);
        file.seekp(-10, std::ios::end);
        file << "damage!!!!";
    }
};
}

TEST_F(AssetFailures, LeaveNothingOpenAndCanBeMended)
{
    AddBundle("ships.0.ab", {{"Assets/hull.txt", "oak"}});
    const Bytes sound = Files::Read(mFolder / "ships.0.ab");
    Damage("ships.0.ab");
    Init();
    {
        const ExpectedLine bundle("can't read the bundle"), sync("load bundle:ships.0.ab failed"),
            async("bundle:ships.0.ab not load");
        EXPECT_EQ(LoadNow("Assets/hull.txt"), "Unknown");
        EXPECT_EQ(Load("Assets/hull.txt"), "Unknown");
    }
    EXPECT_EQ(AssetCounts(), Counts());
    EXPECT_EQ(BundleFileStream::OpenFileNum(), 0);
    // The same bytes come back without another Init, so the manager must not have remembered the
    // failure.
    Files::Write(mFolder / "ships.0.ab", sound);
    EXPECT_EQ(Load("Assets/hull.txt"), "oak");
}

TEST_F(AssetFailures, OfDependenciesAreToldApart)
{
    AddBundle("flags.0.ab", {{"Assets/flag.txt", "red"}});
    AddBundle("crews.0.ab", {{"Assets/crew.txt", "ten"}});
    AddBundle("ships.0.ab", {{"Assets/hull.txt", "oak"}}, {"flags.0.ab", "crews.0.ab"});
    Init();
    std::filesystem::remove(mFolder / "crews.0.ab");
    {
        const ExpectedLine line("create bundleloader failed. key:crews.0.ab err:BundleNoProvider");
        std::string answers;
        const auto answer = [&](const AssetReferencePtr &aReference) { answers += TextOf(aReference) + " "; };
        AssetMgr::Instance->LoadAssetAsync("Assets/hull.txt", answer, 0);
        AssetMgr::Instance->LoadAssetAsync("Assets/flag.txt", answer, 0); // waits for the bundle that the other began
        RunUntil([&] { return answers.ends_with("red "); });
        EXPECT_EQ(answers, "BundleNoProvider red ");
        EXPECT_EQ(LoadNow("Assets/hull.txt"), "BundleNoProvider");
    }
    AddBundle("crews.0.ab", {});
    // Now the dependency is there but unreadable. A missing one made the load fail with
    // BundleNoProvider, whereas this one is reported and the hull still loads.
    Damage("crews.0.ab");
    const ExpectedLine damage("can't read the bundle");
    EXPECT_EQ(Load("Assets/hull.txt"), "oak") << "it does without";
}

TEST_F(AssetFailures, OfTheProviderAreAnswered)
{
    class Broken : public ResourceProviderImpl
    {
    public:
        Broken() : ResourceProviderImpl(nullptr) {}
        EAssetSource GetAssetSource(const std::string &aAssetKey) const override
        {
            // The provider fails in two ways: by throwing, or for other keys by a source that the
            // manager refuses as invalid.
            if (aAssetKey == "throws") throw std::runtime_error("out of order");
            return EAssetSource::AssetDataBase;
        }
    };
    const ExpectedLine early("the asset manager isn't initialised"), sync("LoadAssetSync Error LoadAssetKey:throws"),
        async("LoadAssetAsync Error LoadAssetKey:throws"), source("invalid EAssetSource Type other"),
        other("CreateLoadRequest Fail! aAssetKey:other");
    EXPECT_EQ(LoadNow("early"), "Unknown");
    AssetMgr::Instance->Init(std::make_shared<Broken>());
    for (const char *key : {"throws", "other"})
    {
        EXPECT_EQ(LoadNow(key), "Unknown");
        EXPECT_EQ(Load(key), "Unknown");
    }
}

TEST_F(AssetFailures, DontComeFromALoaderThatEndsBeforeItsBundle)
{
    AddBundle("a.0.ab", {{"a.txt", "a"}, {"b.txt", std::string(1'000'000, 'b')}});
    auto loader = BundleLoaderWithEncrypt::CreateSyncLoader(mFolder / "a.0.ab", 0, true, false, false);
    Engine::AssetBundle *bundle = loader->SyncLoad();
    // A million bytes make it likely that the read is still going on when the loader is reset.
    const auto request = bundle->LoadAssetAsync("b.txt", 0); // read while the loader ends
    loader.reset();
    EXPECT_TRUE(request->Asset());
    EXPECT_TRUE(bundle->LoadAsset("a.txt"));
    // The bundle has outlived its loader, so the test itself has to unload it to close the file.
    bundle->Unload();
    EXPECT_EQ(BundleFileStream::OpenFileNum(), 0);
}

TEST_F(AssetFailures, ForTooManyOpenFilesAreCured)
{
    constexpr int MANY = 60;
    for (int i = 0; i < MANY; ++i)
        AddBundle(std::to_string(i) + ".0.ab", {{std::to_string(i) + ".txt", std::to_string(i)}});
    Init();
    {
        // A sanitizer needs a file itself when it meets a type for the first time, such as that of a failure.
        const ExpectedLine line("num:0 lastErr:2");
        EXPECT_FALSE(BundleFileStream().OpenFile(mFolder / "none", true, false, false));
    }
    EXPECT_EQ(Load("0.txt"), "0");

    rlimit before{};
    getrlimit(RLIMIT_NOFILE, &before);
    // Only the soft limit is lowered. An ordinary process can't raise its hard limit again, so the
    // old value couldn't be put back at the end.
    const rlimit tight{40, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &tight);
    std::vector<AssetReferencePtr> held;
    for (int i = 0; i < MANY; ++i)
    {
        held.push_back(AssetMgr::Instance->LoadAssetSync(std::to_string(i) + ".txt", 0));
        EXPECT_EQ(TextOf(held.back()), std::to_string(i));
    }
    // Sixty streams count as open under a limit of 40 descriptors, so a counted stream need not
    // have one at the moment.
    EXPECT_EQ(BundleFileStream::OpenFileNum(), MANY);
    setrlimit(RLIMIT_NOFILE, &before);
}
