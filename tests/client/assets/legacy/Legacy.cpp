#include "client/assets/AssetMgr.h"
#include "client/assets/legacy/AssetLoader.h"
#include "client/assets/legacy/QMAsset.h"
#include "client/assets/legacy/ResourceApproach.h"
#include "client/assets/legacy/Utils.h"
#include "client/assets/manager/BundleFileStream.h"
#include "client/ciphers/BlockCipher.h"
#include "client/core/QMJob.h"
#include "engine/assets/Resources.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/render/Picture.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/scene/Scene.h"
#include "tests/client/assets/Shop.h"
#include "tests/support/Console.h"

using namespace Engine;
using namespace Quillmark::Asset;
using Quillmark::AssetManager::BundleFileStream;
using Quillmark::Framework::AssetManager::AssetMgr;
using ResourceManagementUnit::AssetLoader;
namespace fs = std::filesystem;

namespace
{
class OlderAssets : public Shop
{
protected:
    OlderAssets()
    {
        const Bytes png = Picture(2, 2).ToPng();
        const std::string picture(png.begin(), png.end());
        const auto atlasOf = [](const std::string &aPath)
        { return R"({ "type": "Engine.SpriteAtlas", "Sprites": ["Assets/GameResources/)" + aPath + "\"] }"; };
        Pack({{"package.json", R"({ "version": "1.0.0", "manifest": true })"},
              {"Texts/Welcome.txt", "ahoy"},
              {"Texts/bye.txt", "farewell"},
              // These two folders need each other.
              {"Port/port.spriteatlas", atlasOf("Ships/hull.png")},
              {"Port/quay.png", picture},
              {"Ships/ships.spriteatlas", atlasOf("Port/quay.png")},
              {"Ships/hull.png", picture},
              {"Resources/logo.txt", "Vesper"}});
    }
    ~OlderAssets() override
    {
        AssetCache::entries.clear();
        BundleCache::Shrink();
    }

    static int Loaded() { return int(BundleCache::entries.size()); }
    /// The package's file of the folder's bundle.
    fs::path FileOf(const std::string &aFolder) const
    {
        for (const auto &file : fs::directory_iterator(mFolder / "package/bundles"))
            if (file.path().filename().string().starts_with("assets_gameresources_" + aFolder)) return file.path();
        return {};
    }
};
}

TEST_F(OlderAssets, FindsWhatTheManifestLists)
{
    {
        const ExpectedLine line("Not Inited Yet! Texts/Welcome.txt");
        EXPECT_FALSE(QMAsset::Request("Texts/Welcome.txt"));
    }
    QMAsset::Init();
    EXPECT_EQ(QMAsset::GetText("texts/WELCOME.txt"), "ahoy");
    EXPECT_EQ(QMAsset::Request("Assets/GameResources/Ships/hull.png")->Type().Name, "Engine.Texture");
    EXPECT_EQ(QMAsset::Request<Sprite>("Ships/hull.png")->Name(), "hull");
    EXPECT_EQ(QMAsset::Request<Sprite>("Texts/Welcome.txt"), nullptr) << "it is a text";
    for (const char *path : {"Port/port", "Port/port.spriteatlas"})
        EXPECT_TRUE(QMAsset::RequestAtlas(path)->GetSprite("hull")) << path;
    EXPECT_EQ(AssetCache::Print(), "AssetCache Print Start\nKey, RetainCount\n"
                                   "assets/gameresources/port/port.spriteatlas, 2\n"
                                   "assets/gameresources/ships/hull.png, 2\n"
                                   "assets/gameresources/texts/welcome.txt, 0\nAssetCache Print End\n");
    EXPECT_TRUE(QMAsset::IsAssetExist("Texts/bye.txt"));
    EXPECT_FALSE(QMAsset::IsAssetExist("Texts/none.txt"));
    const ExpectedLine missing("RequestSync resPath=assets/gameresources/texts/none.txt");
    EXPECT_EQ(QMAsset::GetText("Texts/none.txt"), std::nullopt);
}

TEST_F(OlderAssets, AnswersRequestsInTheirOrder)
{
    QMAsset::Init();
    std::string heard;
    const auto note = [&](bool aValid, const Result<TextAsset> &aResult)
    { heard += aResult.State.ToText() + "=" + (aValid && aResult.Asset ? aResult.Asset->text() : "none") + " "; };
    QMAsset::Request<TextAsset>("Texts/Welcome.txt", note, "first");
    QMAsset::Request<TextAsset>("Texts/bye.txt", note, "second");
    QMAsset::Request<TextAsset>(
        "Texts/WELCOME.txt",
        [&](bool aValid, const Result<TextAsset> &aResult)
        {
            note(aValid, aResult);
            QMAsset::Request<TextAsset>("Texts/Welcome.txt", note, "within");
            throw std::runtime_error("a slip");
        },
        "third");
    QMAsset::Request<TextAsset>("Texts/Welcome.txt", note, "fourth");
    EXPECT_EQ(heard, "");
    const ExpectedLine slip("a slip");
    ASSERT_TRUE(RunUntil([&] { return heard.ends_with("farewell "); }));
    EXPECT_EQ(heard, "first=ahoy third=ahoy within=ahoy fourth=ahoy second=farewell ");
    heard.clear();
    QMAsset::Request<TextAsset>("Texts/bye.txt", note, "at once");
    QMAsset::Request<TextAsset>("Ships/hull.png", note, "picture");
    const ExpectedLine missing("Asset with key assets/gameresources/texts/none.txt does not exist");
    QMAsset::Request<TextAsset>("Texts/none.txt", note, "missing");
    ASSERT_TRUE(RunUntil([&] { return heard.ends_with("picture=none "); }));
    EXPECT_EQ(heard, "at once=farewell missing=none picture=none ");

    // A front end that ends amid its own answers.
    QMAsset::Request("Port/quay.png", [](bool, const Result<> &) { QMAsset::Cleanup(); });
    ASSERT_TRUE(RunUntil([] { return !QMAsset::Inited(); }));
}

TEST_F(OlderAssets, KeepsBundlesAsLongAsSomebodyNeedsThem)
{
    QMAsset::Init();
    const auto *atlas = QMAsset::RequestAtlas("Port/port");
    QMAsset::Request("Port/quay.png");
    QMAsset::GetText("Texts/bye.txt");
    EXPECT_EQ(Loaded(), 3);
    Run(10);
    EXPECT_EQ(Loaded(), 2) << "nobody holds the text";
    QMAsset::Return("port/QUAY.png", 5);
    QMAsset::Return("Port/port.spriteatlas", 0);
    Run(10);
    EXPECT_EQ(Loaded(), 2);
    EXPECT_TRUE(atlas->GetSprite("hull"));

    // Taken and given back again and again, it neither goes too soon nor stays for good.
    const Ref<Object> known = QMAsset::Request("Port/port.spriteatlas");
    QMAsset::Return("Port/port.spriteatlas", 1);
    Run(10);
    EXPECT_TRUE(known);
    QMAsset::Return("Port/port.spriteatlas", 1);
    Run(10);
    EXPECT_FALSE(known);
    EXPECT_EQ(Loaded(), 0) << "though each of the two needs the other";
    EXPECT_TRUE(QMAsset::RequestAtlas("Port/port")->GetSprite("hull")) << "once more";

    QMAsset::Return("Port/port.spriteatlas", 1);
    QMAsset::UnloadUnused();
    Run();
    EXPECT_EQ(Loaded(), 0) << "at once";
}

TEST_F(OlderAssets, StandsBesideTheNewerSystem)
{
    Begin();
    QMAsset::Init();
    std::vector<Quillmark::AssetManager::AssetReferencePtr> held;
    const auto newer = [&](const std::string &aPath)
    {
        held.push_back(AssetMgr::Instance->LoadAssetSync(aPath, 2));
        return held.back()->Asset();
    };
    const auto endNewer = [&]
    {
        for (const auto &reference : held) reference->Dispose();
        held.clear();
        Run();
        AssetMgr::Instance->GC();
    };
    const auto older = [](const std::string &aPath) { return QMAsset::Request(aPath); };
    const auto endOlder = []
    {
        QMAsset::Return("Port/quay.png", 1);
        QMAsset::Return("Port/port.spriteatlas", 1);
        QMAsset::UnloadUnused();
        Run();
    };
    const auto tryBoth = [](const auto &aOne, const auto &aEnd, const auto &aOther, const auto &aOtherEnd)
    {
        const Ref<Object> picture = aOne("Port/quay.png"), other = aOther("Port/quay.png");
        EXPECT_NE(picture, other);
        const Ref<Object> atlas = aOne("Port/port.spriteatlas"); // when the latest pictures are the other's
        aOtherEnd();
        EXPECT_FALSE(other);
        ASSERT_TRUE(picture && atlas);
        EXPECT_TRUE(static_cast<SpriteAtlas &>(*atlas).GetSprite("hull"));
        aEnd();
        EXPECT_FALSE(picture);
    };
    tryBoth(older, endOlder, newer, endNewer);
    tryBoth(newer, endNewer, older, endOlder);
}

TEST_F(OlderAssets, GoesOnWithoutWhatCannotBeLoaded)
{
    const fs::path bundle = FileOf("ships"), own = mFolder / "data/bundles" / bundle.filename();
    fs::create_directory(own.parent_path());
    fs::rename(bundle, mFolder / "ships");
    QMAsset::Init();
    std::string heard;
    {
        const ExpectedLine fatal("bundle 加载错误 bundleName="), open("open file:");
        QMAsset::Request("Port/quay.png", [&](bool aValid, const Result<> &) { heard += aValid ? "quay " : "none "; });
        QMAsset::Request("Texts/bye.txt", [&](bool aValid, const Result<> &) { heard += aValid ? "bye " : "none "; });
        ASSERT_TRUE(RunUntil([&] { return heard.ends_with("bye "); }));
        EXPECT_EQ(heard, "none bye ");
        EXPECT_FALSE(QMAsset::Request("Port/quay.png"));
        EXPECT_EQ(Loaded(), 1) << "not that of the port either";
    }
    // It comes, though not with the package.
    fs::rename(mFolder / "ships", own);
    EXPECT_TRUE(QMAsset::Request("Port/quay.png"));
    EXPECT_FALSE(Utils::HasAssetInHisBundle("assets/gameresources/ships/hull.png"));
    EXPECT_THROW(Utils::HasAssetBundle("none"), std::runtime_error);

    // A damaged manifest leaves the old one in force.
    Files::Write(mFolder / "package/bundles/manifest.bytes", "\x0a\x7f damaged");
    const ExpectedLine damaged("load manifest");
    AssetLoader::instance();
    EXPECT_TRUE(QMAsset::Request("Texts/bye.txt"));
}

TEST_F(OlderAssets, TakesWhatCameWithThePackageWhereAnUpdateIsDamaged)
{
    Pack({{"package.json", R"({ "version": "1.0.1", "manifest": true })"}, {"News/today.txt", "fair wind"}});
    for (const fs::path &file : {fs::path("manifest.bytes"), FileOf("news").filename()})
    {
        const std::string whole = Files::ReadText(mFolder / "package/bundles" / file);
        Files::Write(mFolder / "data/bundles" / file, whole.substr(0, whole.size() / 2));
    }
    const ExpectedLine manifest("load manifest"), bundle("can't read the bundle");
    QMAsset::Init();
    EXPECT_EQ(QMAsset::GetText("News/today.txt"), "fair wind");
}

TEST_F(OlderAssets, ServesItsOtherFrontEnds)
{
    AssetLoader *loader = AssetLoader::instance();
    EXPECT_EQ(loader, AssetLoader::instance());
    std::string heard;
    const auto note = [&](const TextAsset *aText) { heard += aText ? aText->text() + " " : "none "; };
    loader->LoadAssetSync<TextAsset>("Texts/bye.txt", note);
    loader->LoadAssetAsync<TextAsset>("Texts/Welcome.txt",
                                      [&](bool, const Result<TextAsset> &aResult)
                                      {
                                          note(aResult.Asset.Get());
                                          aResult.Dispose();
                                      });
    ASSERT_TRUE(RunUntil([&] { return heard == "farewell ahoy "; }));
    {
        const ExpectedLine request("RequestSync resPath="), load("Load Asset == null resPath = Texts/none.txt"),
            function("func == null ERROR!!!");
        loader->LoadAssetSync<TextAsset>("Texts/none.txt", note);
        loader->LoadAssetSync("Texts/bye.txt", {});
    }
    EXPECT_EQ(heard, "farewell ahoy none ");
    loader->Return("Texts/bye.txt", 1);
    Run(5);
    EXPECT_EQ(Loaded(), 0) << "all was given back";
    loader->Cleanup();
    EXPECT_NE(loader, AssetLoader::instance());

    const auto stream = std::make_shared<BundleFileStream>();
    ASSERT_TRUE(stream->OpenFile(Folders::Package / "resources", true, false, false));
    Resources::Open(stream);
    ResourceApproach resources;
    EXPECT_EQ(resources.RequestSyncT<TextAsset>("logo")->text(), "Vesper");
    EXPECT_FALSE(resources.IsAssetExist("none"));
    resources.RequestAsyncT<TextAsset>("logo",
                                       [&](bool, const Result<TextAsset> &aResult) { note(aResult.Asset.Get()); }, {});
    Run(3);
    EXPECT_TRUE(heard.ends_with("Vesper ")) << heard;
    Resources::Close();
}

TEST_F(OlderAssets, HasHelpersForFilesAndTexts)
{
    const std::string file = mFolder / "data/file";
    Files::Write(file, "abc");
    EXPECT_EQ(Utils::GetHashFromFile(file), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Utils::GetHashFromFile(file, Utils::HashType::SHA1), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(Utils::GetHashFromFile(mFolder / "none"), "");
    for (const char *text : {"海", "a。", "<b>"}) EXPECT_TRUE(Utils::HasChinese(text)) << text;
    for (const char *text : {"", "sea.", "é", "\xe6\xb5"}) EXPECT_FALSE(Utils::HasChinese(text)) << text;

    Bytes secret = Utils::EncryptStringToBytes("海 sea");
    EXPECT_EQ(secret.size(), 16u);
    EXPECT_EQ(Utils::DecryptStringFromBytes(secret), "海 sea");
    secret.pop_back();
    EXPECT_THROW(Utils::DecryptStringFromBytes(secret), Quillmark::CipherError);
    EXPECT_THROW(Utils::EncryptStringToBytes(""), std::invalid_argument);

    Files::Write(mFolder / "data/kept", "mine");
    int ended = 0;
    const ExpectedLine failed("download bundle lost.ab failed"), escaped("download bundle ../kept failed");
    for (const auto &[source, name] : {std::pair("file", "ship.ab"), {"none", "lost.ab"}, {"file", "../kept"}})
        Quillmark::Job::QMJob::StartJob(
            Utils::EDownload(WebRequest::Get(mFolder / "data" / source), name, [&] { ++ended; }));
    ASSERT_TRUE(RunUntil([&] { return ended == 3; }));
    EXPECT_EQ(Files::ReadText(mFolder / "data/bundles/ship.ab"), "abc");
    EXPECT_FALSE(fs::exists(mFolder / "data/bundles/lost.ab"));
    EXPECT_EQ(Files::ReadText(mFolder / "data/kept"), "mine");
}
