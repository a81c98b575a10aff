/*
 * Shows pictures through pages, scene objects and scripts, and checks that their bundles stay
 * loaded while something uses them and go afterwards. The fixture puts each picture into a bundle
 * of its own, so the number of loaded bundles tells how many pictures are held. Tests load from
 * Lua, let a frame pass, close pages or call GC, and then read the pictures' widths or count
 * again. A width of 2 means that the texture is still there.
 */
#include "client/assets/AssetMgr.h"
#include "client/ui/pages/UILuaPage.h"
#include "engine/core/Memory.h"
#include "engine/render/Picture.h"
#include "tests/client/ui/pages/Screens.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::UI::UILuaPage;

namespace
{
constexpr const char *PAGE = R"({ "components": [{ "type": "Quillmark.UI.UILuaPage",
    "keyList": ["picture"], "valueList": ["@Picture:Engine.Image"] }],
    "children": [{ "name": "Picture", "rect": {}, "components": [{ "type": "Engine.Image" }] }] })";

/// Pages 1 to 3, and pictures that lie in a bundle each.
class Pictures : public Screens
{
protected:
    // Hides the base's Begin and ends by calling it. aScripts comes behind the common Lua, so it
    // can use flag and open and add steps to the classes. The keys are alphabetical: City 1, Popup
    // 2, World 3.
    void Begin(const std::string &aScripts)
    {
        Content content{{"City", PAGE}, {"World", PAGE}, {"Popup", PAGE}};
        const Bytes png = Picture(2, 2).ToPng();
        for (const char name : std::string("abcdefgh"))
            content[std::string("flags/") + name + "/flag.png"] = {png.begin(), png.end()};
        // The material lies in f and its texture in g, so showing it keeps two bundles.
        content["flags/f/sea.mat"] =
            R"({ "type": "Engine.Material", "Textures": { "Waves": "Assets/GameResources/flags/g/flag.png" } })";
        // One atlas for each language, named by its ending: title_i18nen holds the flag of a,
        // title_i18nzh that of b.
        for (const auto &[locale, flag] : {std::pair("en", "a"), std::pair("zh", "b")})
            content[std::string("flags/title_i18n") + locale + ".spriteatlas"] =
                std::string(R"({ "type": "Engine.SpriteAtlas", "Sprites": ["Assets/GameResources/flags/)") + flag +
                R"(/flag.png"] })";
        Screens::Begin(content, R"lua(
            AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
            open = {}
            for _, name in ipairs({ "City", "World", "Popup" }) do
                classes[name] = { Init = function(self, page, widgets)
                    self.page, self.picture = page, widgets.picture
                    open[name] = self
                end }
            end
            function flag(name) return "flags/" .. name .. "/flag.png[flag]" end)lua" +
                                    aScripts);
    }
    static int Bundles()
    {
        Quillmark::AssetManager::RuntimeResourceStore::Usage assets, bundles;
        AssetMgr::Instance->RuntimeResStore()->ReportAssetUsage(assets, bundles);
        return int(bundles.size());
    }
};
}

TEST_F(Pictures, StayAsLongAsTheyAreShownWhoeverLoadedThem)
{
    Begin(R"lua(
        function show()
            city, hud = pages:OpenPage(1), pages:OpenPage(3, nil, 3)
            pages:OpenPage(2, nil, 5)
            local function renderer(name) return Engine.SceneObject(name):Add(Engine.SpriteRenderer) end
            open.World.picture.Sprite = open.World.page:GetAssetSprite(flag("a")) -- a page's own
            open.Popup.picture.Sprite = open.City.page:GetAssetSprite(flag("b"))  -- one that another page has loaded
            renderer("Island").Sprite = AssetMgr.GetAssetSprite(flag("c"))        -- nobody's
            local reference = AssetMgr.Instance:LoadAssetSync(flag("d"), 2)       -- one that was given back already
            renderer("Ship").Sprite = reference.Asset
            reference:Dispose()
            renderer("Sea").Material = AssetMgr.GetAssetMaterial("flags/f/sea.mat")
            hidden = Engine.SceneObject("Hidden")                                 -- to be seen later
            hidden:Add(Engine.Image).Sprite = AssetMgr.GetAssetSprite(flag("h"))
            hidden.Active = false
            AssetMgr.GetAssetSprite(flag("e"))                                    -- that nobody shows
        end
        function check()
            local find = Engine.SceneObject.Find
            for _, sprite in ipairs({ open.World.picture.Sprite, open.Popup.picture.Sprite,
                    find("Island"):Get(Engine.SpriteRenderer).Sprite, find("Ship"):Get(Engine.SpriteRenderer).Sprite,
                    hidden:Get(Engine.Image).Sprite }) do
                hear(sprite.Texture.Width)
            end
            hear(find("Sea"):Get(Engine.SpriteRenderer).Material.Textures.Waves.Width)
        end)lua");
    // Bundles loaded before the test's own pictures, such as the root's, are left out by comparing
    // with this number.
    const int atFirst = Bundles();
    Run("show()");
    Run();
    // All of a to h, with f and g both coming from the material. Only e is shown by nobody, so it
    // alone goes after City has closed, which leaves 7. The picture b was loaded by City but
    // stays, because Popup shows it.
    EXPECT_EQ(Bundles(), atFirst + 8);
    Run("pages:ClosePage(city)");
    Run();
    AssetMgr::Instance->GC(); // as the app does it when the system asks for memory
    Run("check()");
    EXPECT_EQ(Heard(), "2 2 2 2 2 2 ");
    EXPECT_EQ(Bundles(), atFirst + 7);

    // Reports 2 to the power of 40 bytes as in use. The function is shared by the whole program,
    // so the real one is kept and put back below.
    const auto real = std::exchange(Memory::Allocated, [] { return int64_t(1) << 40; }); // so what is unused goes soon
    Run(100);
    Run("check()");
    EXPECT_EQ(Heard(), "2 2 2 2 2 2 ");

    Run("for _, name in ipairs({ 'Island', 'Ship', 'Sea' }) do Engine.SceneObject.Find(name):Destroy() end");
    // Popup stays open, so its picture is taken off by hand; hud is World's page, whose picture
    // goes with it.
    Run("open.Popup.picture.Sprite = nil hidden:Destroy() pages:ClosePage(hud)");
    Run(100);
    Memory::Allocated = real;
    EXPECT_EQ(Bundles(), atFirst) << "what nobody shows any more has gone";
}

TEST_F(Pictures, LoadedWhileTheLowestPageClosesAreForTheNext)
{
    Begin(R"lua(
        function classes.City:DoClose()
            pages:OpenPage(3)
            later = AssetMgr.GetAssetSprite(flag("a"))
        end
        function change()
            AssetMgr.GetAssetSprite(flag("b"))
            pages:OpenPage(2)
            atOnce = AssetMgr.GetAssetSprite(flag("c"))
            pages:ClosePage(city)
            after = AssetMgr.GetAssetSprite(flag("d"))
        end)lua");
    // City is the lowest page when change() closes it. Its DoClose opens a page and loads a
    // picture in the middle of that, and c and d are loaded just before and after. Nothing shows
    // these three, so they outlive the GC only if they count for the pages that remain.
    Run("city = pages:OpenPage(1)");
    Run();
    Run("change()");
    Run();
    AssetMgr::Instance->GC();
    Run("for _, sprite in ipairs({ later, atOnce, after }) do hear(sprite.Texture.Width) end");
    EXPECT_EQ(Heard(), "2 2 2 ");
    Run("pages:ForceCloseByLay(1)");
    Run();
    EXPECT_EQ(UILuaPage::assetCount, 0);
}

TEST_F(Pictures, FollowTheLanguageWhicheverPageHasClosed)
{
    Begin(R"lua(
        UIHelper = Quillmark.UI.UIHelper
        function show()
            city = pages:OpenPage(1)
            pages:OpenPage(2, nil, 3)
            title = open.Popup.picture.Owner:Add(Quillmark.Framework.AssetManager.LocalizationAltas)
            title.altasName, title.picName = "flags/title_i18nen", "flag"
            UIHelper.currentLocal = "en"
            AssetMgr.GetAssetSprite(flag("c")) -- is given back with the lowest page
        end)lua");
    Run("show()");
    Run();
    // The first name is noted before City closes, the second after the change of language, which
    // then has to load from an atlas with City gone.
    Run("hear(title.Owner.Name) pages:ClosePage(city)");
    Run();
    Run("UIHelper.currentLocal = 'zh' UIHelper.LocalChange() hear(title.Owner.Name)");
    EXPECT_EQ(Heard(), "Picture<en> Picture<zh> ");
}

TEST_F(Pictures, DontPileUpHoweverOftenPagesChange)
{
    Begin(R"lua(
        function change(round)
            local old = pages.m_mainLayPageId[1]
            pages:OpenPage(1 + round % 2 * 2)
            for i = round, round + 20 do
                local name = flag(("abcdefgh"):sub(i % 8 + 1, i % 8 + 1))
                open.Popup.picture.Sprite = open.Popup.page:GetAssetSprite(name)
                open[round % 2 == 0 and "City" or "World"].picture.Sprite = AssetMgr.GetAssetSprite(name)
            end
            if old then pages:ClosePage(old) end
        end)lua");
    Run("pages:OpenPage(2, nil, 5)");
    const auto change = [&](int aRounds)
    {
        // The comma makes both calls the loop's body, so a frame passes after each round.
        for (int round = 0; round < aRounds; ++round) Run("change(" + std::to_string(round) + ")"), Run();
        Quillmark::AssetManager::RuntimeResourceStore::Usage assets, bundles;
        AssetMgr::Instance->RuntimeResStore()->ReportAssetUsage(assets, bundles);
        // Adds up the counts instead of the assets, so holding one picture again and again shows
        // as well.
        int32_t held = 0;
        for (const auto &[asset, count] : assets) held += count;
        return std::pair(held, Objects::Count());
    };
    const auto soon = change(20);
    // The last rounds are 19 and 499, both odd and both 3 modulo 8, so each run ends on World with
    // picture h. That makes the two results comparable; any difference would come from the number
    // of rounds.
    EXPECT_EQ(change(500), soon);
    Run("pages:Shutdown()");
    Run();
    AssetMgr::Instance->GC();
    EXPECT_EQ(Bundles(), 1) << "the root alone";
}
