/*
 * Tests the asset facade, AssetMgr, from C++ and from Lua scripts. A test first packs files with
 * Pack, may lay an update over them with Update, and then calls Begin, which makes AssetMgr read
 * what is on disk. After that it asks for assets by path and compares their text, the console
 * lines and the number of bundles still held. References decide what stays held, and a change in
 * them is counted only after Run has let a frame pass. AssetMgr's instance outlives a single test,
 * so what a test sets on it or on the preferences can reach the next one.
 */
#include "Shop.h"

#include "client/assets/AssetMgr.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/render/Picture.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/Console.h"

using namespace Engine;
using namespace Quillmark::Framework::AssetManager;
namespace fs = std::filesystem;

namespace
{
class Facade : public Shop
{
protected:
    // Gives the asset's text, or the name of the load error if there is no text asset, so that one
    // comparison covers both outcomes. The reference ends with the call, so a test that uses this
    // keeps nothing held through it.
    static std::string Text(const std::string &aPath)
    {
        const AssetReferencePtr reference = AssetMgr::Instance->LoadAssetSync(aPath, AssetLoadPriority::Normal);
        const auto *text = dynamic_cast<TextAsset *>(reference->Asset());
        return text ? text->text() : NameOf(reference->Errno());
    }
};

/// A page that keeps what is loaded for it.
class Page : public Component, public IAssetHolder
{
public:
    // Clearing Kept is how a test lets the owner give its references back.
    void baseAddAssetRef(const AssetReferencePtr &aReference) override { Kept.push_back(aReference); }
    std::vector<AssetReferencePtr> Kept;
};
const auto description = Describe<Page, Component>("Test.Page");
}

TEST_F(Facade, FindsAssetsHoweverTheirPathsAreWritten)
{
    Pack({{"UI/Main.txt", "main"}, {"Lua/Game/Bag.lua", "return 1"}, {"Lua/Init.lua", ""}});
    Begin();
    // The folder prefix may be left out and case doesn't matter, not even in the extension: these
    // four spellings all reach the same file.
    for (const char *path :
         {"Assets/GameResources/UI/Main.txt", "UI/Main.txt", "ui/main.txt", "assets/gameresources/ui/main.TXT"})
    {
        EXPECT_TRUE(AssetMgr::Instance->AssetExist(path)) << path;
        EXPECT_EQ(Text(path), "main") << path;
    }
    EXPECT_TRUE(AssetMgr::Instance->AssetExist("UI/Main.txt[Main]")) << "a part of the file";
    EXPECT_FALSE(AssetMgr::Instance->AssetExist("UI/Maine.txt"));
    EXPECT_TRUE(AssetMgr::Instance->LuaExist("Game/Bag.lua"));
    EXPECT_FALSE(AssetMgr::Instance->LuaExist("Game/Bags.lua"));

    // Scripts are asked for as .lua but looked up with .txt added, which is why the lines below
    // speak of bags.lua.txt.
    EXPECT_EQ(AssetMgr::Instance->LoadLua("Game/Bag.lua"), Bytes({'r', 'e', 't', 'u', 'r', 'n', ' ', '1'}));
    // An empty script still counts as loaded. Only a missing one gives a result that tests as
    // false.
    EXPECT_TRUE(AssetMgr::Instance->LoadLua("Init.lua"));
    Run();
    EXPECT_FALSE(AssetMgr::Instance->IsAssetLoaded("Lua/Game/Bag.lua.txt")) << "only the last source is held";
    // Expected lines are declared before the call that logs them and must still be in scope when
    // it does.
    const ExpectedLine notFound("asset:lua/game/bags.lua.txt not found"),
        failed("load Lua/Game/Bags.lua.txt failed. err:AssetNotFound");
    EXPECT_FALSE(AssetMgr::Instance->LoadLua("Game/Bags.lua"));
}

TEST_F(Facade, GivesTypedAssetsWhoseReferencesTheOwnerKeeps)
{
    Pack({{"UI/Main.txt", "main"}, {"Ship/ship.objtpl", "{}"}});
    Begin();
    auto *page = SceneObject::Make("Page")->Add<Page>();
    // With an owner, the reference goes to the owner's baseAddAssetRef. With nullptr, AssetMgr
    // itself keeps it until releaseAssetReference is called.
    EXPECT_EQ(AssetMgr::GetAssetTextAsset("UI/Main.txt", page)->text(), "main");
    EXPECT_EQ(page->Kept.size(), 1u);
    EXPECT_TRUE(AssetMgr::GetAssetTextAsset("UI/Main.txt", nullptr));
    page->Kept.clear();
    Run();
    // Both loads are of the same file, so the count is 1 as long as either reference is left. It
    // gets to 0 only once both are given back.
    EXPECT_EQ(Held(), 1) << "the one without an owner stays";
    AssetMgr::releaseAssetReference();
    Run();
    EXPECT_EQ(Held(), 0);

    // Here the file loads but is no text asset. The getter then gives nullptr and the page gets no
    // reference, so the bundle isn't held for a result that nobody received.
    const ExpectedLine other("类型转换失败 Assets/GameResources/Ship/ship.objtpl failed.");
    EXPECT_EQ(AssetMgr::GetAssetTextAsset("Ship/ship.objtpl", page), nullptr);
    const ExpectedLine missing("加载失败 Assets/GameResources/Ship/none.txt failed. err:AssetNotFound"),
        line("not found");
    EXPECT_EQ(AssetMgr::GetAssetTextAsset("Ship/none.txt", page), nullptr);
    Run();
    EXPECT_EQ(Held(), 0);
    EXPECT_EQ(page->Kept.size(), 0u);
}

TEST_F(Facade, ChoosesTheListThatFitsThePackage)
{
    // What is left of data/res after Init: list and files, the files without their list, or not
    // even the folder.
    enum EEnd
    {
        KEPT,
        LIST_GONE,
        ALL_GONE,
    };
    // Mark is a file put at the top of the package, Package and Hotfix are the versions of the
    // package and the update, and Stored is the preference Version_After_Hotfix. InForce is the
    // version that must win.
    struct Case
    {
        const char *Mark, *Package, *Hotfix, *Stored, *InForce;
        EEnd End = KEPT;
    };
    // The stored version ties an update to the package it was installed for. In the first row it
    // is 1.0.5, like the package, so the update 1.0.9 wins; in the second it is 1.0.4, so the
    // package's 1.0.5 does. Without a mark, a package newer than the update also removes the
    // update's folder. With OBB800MCheck a matching stored version is enough: the update 1.0.9
    // wins even over the package 1.1.0.
    const Case cases[] = {
        {"", "1.0.5", "1.0.9", "1.0.5", "1.0.9"},
        {"", "1.0.5", "1.0.9", "1.0.4", "1.0.5"},
        {"", "1.0.5", "1.0.5", "", "1.0.5"},
        {"", "1.1.0", "1.0.9", "1.1.0", "1.1.0", ALL_GONE},
        {"", "1.0.10", "1.0.9", "1.0.10", "1.0.10", ALL_GONE}, // by numbers, not by letters
        {"AndroidAppBundle", "1.1.0", "1.0.9", "", "1.0.9"},
        {"AndroidAppBundle", "1.1.0", "1.0.9", "1.0.4", "1.1.0"}, // its asset packs have gone
        {"OBBSUBCheck", "1.0.5", "1.0.9", "1.0.5", "1.0.9"},
        {"OBBSUBCheck", "1.0.5", "1.0.9", "1.0.4", "1.0.5", LIST_GONE},
        {"OBB800MCheck", "1.1.0", "1.0.9", "1.1.0", "1.0.9"},
        {"OBB800MCheck", "1.1.0", "1.0.9", "1.0.4", "1.1.0"},
    };
    for (const auto &[mark, package, hotfix, stored, inForce, end] : cases)
    {
        // Leftovers of the case before would change the result, since Update leaves out files that
        // the package folder already has.
        fs::remove_all(mFolder / "package");
        fs::remove_all(mFolder / "data/res");
        Content content{{"a.txt", "old"}};
        if (*mark) content[mark] = "";
        Pack(content, package);
        content["a.txt"] = "new";
        Update(content, hotfix);
        Preferences::SetText("Version_After_Hotfix", stored);
        // The choice is made in here, so package, update and preference must be in place before.
        Begin();
        const std::string what = std::string(mark) + " " + package + " " + hotfix + " " + stored;
        EXPECT_EQ(AssetMgr::Instance->HotfixVersion, inForce) << what;
        EXPECT_EQ(AssetMgr::Instance->PackageVersion, package) << what;
        // Two checks tell the three ends apart: the list exists only for KEPT, and the folder is
        // missing only for ALL_GONE.
        EXPECT_EQ(fs::exists(mFolder / "data/res/AssetList.txt"), end == KEPT) << what;
        EXPECT_EQ(fs::exists(mFolder / "data/res"), end != ALL_GONE) << what;
    }
}

TEST_F(Facade, PrefersAnInstalledUpdateAndOutlivesABrokenOne)
{
    const Content old{{"a/a.txt", "old"},
                      {"b/b.txt", "same"},
                      {"movie/intro.ogv", "short"},
                      {"movie/end.ogv", "end"},
                      {"meta/a.txt", "old"}};
    Pack(old);
    Content content = old;
    content["a/a.txt"] = "new";
    content["c/c.txt"] = "more";
    content["movie/intro.ogv"] = "long";
    content["meta/a.txt"] = content["meta/b.txt"] = "new";
    Update(content, "1.0.1");
    Preferences::SetText("Version_After_Hotfix", "1.0.0");
    Begin();
    EXPECT_EQ(Text("a/a.txt"), "new");
    EXPECT_EQ(Text("b/b.txt"), "same") << "from the package";
    EXPECT_EQ(Text("c/c.txt"), "more");
    const AssetMgr &assets = *AssetMgr::Instance;
    EXPECT_EQ(Files::ReadText(assets.GetVideoPath("intro.ogv")), "long");
    EXPECT_EQ(Files::ReadText(assets.GetVideoPath("end.ogv")), "end");
    EXPECT_TRUE(assets.GetVideoPath("end.ogv").starts_with(AssetMgr::ResShippedRoot));
    const ExpectedLine unknown("Not Found File movie:none.ogv"), lost("Not Found File meta:b.txt");
    assets.GetVideoPath("none.ogv");

    EXPECT_EQ(Files::ReadText(assets.GetMetaPath("a.txt")), "new") << "a script has fetched it";
    // The installed meta files vanish, but the rest of the update stays. After the list is read
    // again, a.txt falls back to the package's copy, while b.txt, which only the update had, gives
    // its bare name and a console line. Bundles are untouched by this, so a/a.txt is still the new
    // one.
    fs::remove_all(mFolder / "data/res/meta");
    AssetMgr::Instance->ReloadAssetList();
    EXPECT_EQ(Files::ReadText(assets.GetMetaPath("a.txt")), "old");
    EXPECT_EQ(assets.GetMetaPath("b.txt"), "b.txt");
    EXPECT_EQ(Text("a/a.txt"), "new");

    // Lists that are empty, cut off or malformed in different ways. With any of them the game must
    // start from the package, whose version is Pack's default 1.0.0.
    for (const char *list : {"", "no list", "1.0.1\n", "1.0.1\n;Bundle\n+a", "1.0.1\n;Bundle\n+a.b.ab 1",
                             "1.0.1\r\n;Bundle\r\n", "1.0.1\n;Bundle\n;misc\na.b.txt 1\n\n"})
    {
        const ExpectedLine complaints("");
        Files::Write(mFolder / "data/res/AssetList.txt", list);
        Begin();
        EXPECT_EQ(AssetMgr::Instance->HotfixVersion, "1.0.0") << list;
        EXPECT_EQ(Text("a/a.txt"), "old") << list;
    }
}

TEST_F(Facade, LooksAgainForAnUpdateOnceABundleTurnsOutToBeDamaged)
{
    Preferences::SetText("Version_After_Hotfix", "1.0.0");
    Pack({{"Sea/sea.txt", "calm"}});
    // The number is the share of the bundle file at which the damage starts: in a file of 2000
    // bytes, 0.9 means byte 1800.
    const std::pair<const char *, double> places[] = {{"its mark", 0}, {"an asset", 0.5}, {"its list", 0.9}};
    for (const auto &[name, place] : places)
    {
        // The fifth letter of the name fills the text, 'm', 's' and 'l' in turn, so the update has
        // different content in each round.
        const std::string waves(1000, name[4]);
        Update({{"Sea/sea.txt", waves}}, "1.0.1");
        Begin();
        EXPECT_TRUE(AssetMgr::Instance->CurAssetList()->IsUpToDate);
        for (const auto &file : fs::directory_iterator(mFolder / "data/res/bundles"))
        {
            std::string bytes = Files::ReadText(file);
            // Flips bits in four bytes in a row. The last index stays inside the file for sizes of
            // 40 bytes and more, even at 0.9.
            for (size_t i = 0; i < 4; ++i) bytes[size_t(double(bytes.size()) * place) + i] ^= 0x55;
            Files::Write(file, bytes);
        }
        // Starting doesn't check the bundles' content. The damage shows only when Text reads the
        // asset below, and the start after that reports the update as not up to date.
        Begin();
        EXPECT_TRUE(AssetMgr::Instance->CurAssetList()->IsUpToDate) << "nothing has been read yet";
        {
            const ExpectedLine line("sea");
            EXPECT_NE(Text("Sea/sea.txt"), waves) << name;
        }
        Begin();
        EXPECT_FALSE(AssetMgr::Instance->CurAssetList()->IsUpToDate) << name;
        fs::remove_all(mFolder / "data/res");
    }
}

TEST_F(Facade, ServesScripts)
{
    Pack({{"UI/Main.txt", "main"}, {"sqlite/heroes.db", "db"}, {"Lua/Game/Bag.lua", "return 1"}});
    Begin();
    LuaEnvironment lua;
    // The script leaves AssetMgr as a global because the second script below uses it again.
    // Setting UsingAssetBundle has no effect, whereas UseOBBSub does change and is set back at the
    // end, as it belongs to AssetMgr and not to this environment.
    lua.Run(R"lua(
        AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
        local assets = AssetMgr.Instance
        local reference = assets:LoadAssetSync("UI/Main.txt", Quillmark.Framework.AssetManager.AssetLoadPriority.High)
        assert(reference.Asset.text == "main" and reference.Errno == Quillmark.AssetManager.LoadErrno.Ok)
        assert(reference.LoadAssetKey == "assets/gameresources/ui/main.txt")
        reference:Dispose()
        assert(reference.Asset == nil)
        assets:LoadAssetAsync("UI/Main.txt", function(answer) held = answer end, 2)
        assert(held == nil)
        local path, isHotfix = assets:GetDBPath("heroes.db")
        assert(path == assets:GetResPath("heroes.db", AssetMgr.ResTypeSqlite))
        assert(path:match("^sqlite/heroes%.%x+%.db$") and not isHotfix)
        for name, info in pairs(assets.CurAssetList.BundleFileMap) do
            assert(name:match("%.ab$") and info.size > 0 and #info.DepBundles == 0)
        end
        assert(AssetMgr.GetAssetTextAsset("UI/Main.txt").text == "main")
        AssetMgr.releaseAssetReference()
        assets.UsingAssetBundle = false
        assert(assets.UsingAssetBundle)
        AssetMgr.UseOBBSub = true
        assert(AssetMgr.UseOBBSub)
        AssetMgr.UseOBBSub = false)lua",
            "test");
    // The callback never runs inside LoadAssetAsync, as the script has asserted, so frames must
    // pass until it has set the global.
    EXPECT_TRUE(RunUntil([&] { return !lua.Globals().Get<Value>("held").IsNone(); }));
    // Only the asynchronous answer is left: the script has disposed of its first reference and
    // released the one that its getter call left with AssetMgr.
    EXPECT_EQ(Held(), 1);
    lua.Run("held = nil collectgarbage()", "test");
    Run();
    EXPECT_EQ(Held(), 0) << "a reference that a script drops gives itself back";

    const ExpectedLine warning("the bag is full"), notFound("bags.lua.txt not found"),
        failed("load Lua/Game/Bags.lua.txt failed");
    lua.Run(R"lua(
        assert(AssetMgr.Instance:LoadLua("Game/Bag.lua") == "return 1")
        assert(AssetMgr.Instance:LoadLua("Game/Bags.lua") == nil)
        AssetMgr.WarnLog("Fill", "Game/Bag.lua", 1, "the bag is full"))lua",
            "test");
}

TEST_F(Facade, OutlivesWhatScriptsDoToIt)
{
    const Bytes png = Picture(2, 2).ToPng();
    Pack({{"UI/flag.png", {png.begin(), png.end()}}});
    Begin();
    LuaEnvironment lua;
    // The asset is shared by its users, so a script's Destroy is refused with this line and the
    // sprite stays usable.
    const ExpectedLine shared("flag (Engine.Sprite) can't be destroyed");
    // The store is fetched before Init runs a second time, and afterwards it must count no holder
    // for its bundles, although the script's reference is still in scope. The renderer keeps
    // showing the sprite, which the check after the next frame proves.
    lua.Run(R"lua(
        local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
        local assets = AssetMgr.Instance
        local reference = assets:LoadAssetSync("UI/flag.png[flag]", 2)
        reference.Asset:Destroy() -- which would be everybody's
        ship = Engine.SceneObject("Ship"):Add(Engine.SpriteRenderer)
        ship.Sprite = reference.Asset

        local store = assets.RuntimeResStore
        assets:Init()
        assets:GC()
        local loaded, bundles = store:ReportAssetUsage()
        for name, count in pairs(bundles) do assert(count == 0, name) end

        assert(assets.Setting.AssetBundleUnloadDelay == 3)
        for _, bundle in pairs(assets.CurAssetList.BundleFileMap) do
            assert(bundle.AssetPathRoot == nil and bundle.AssetSubPathArr[1] == "Assets/GameResources/UI/flag.png")
        end)lua",
            "test");
    Run();
    lua.Run("assert(ship.Sprite.Texture.Width == 2)", "test");

    // A script's author learns what is wrong, and where.
    const ExpectedLine missing("sail.png not found (Game.lua:2)");
    // Three mistakes with a sprite's path: the whole picture is asked for, which is a texture; a
    // part that doesn't exist; and a file that doesn't exist. For the first two the message names
    // the path that would work.
    for (const auto &[path, reason] :
         {std::pair("flag.png", "It is an Engine.Texture. Load Assets/GameResources/UI/flag.png[flag] (Game.lua:2)"),
          {"flag.png[sail]", "no such part. Load Assets/GameResources/UI/flag.png[flag] (Game.lua:2)"},
          {"sail.png", "the game has no such file (Game.lua:2)"}})
    {
        const ExpectedLine line(reason);
        lua.Run("\nQuillmark.Framework.AssetManager.AssetMgr.GetAssetSprite('UI/" + std::string(path) + "')",
                "Game.lua");
    }
}
