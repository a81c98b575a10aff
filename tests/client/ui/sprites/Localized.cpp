/*
 * Checks that sprites and the objects showing them follow the current locale. The fixture packs
 * one picture per locale, one pixel wide for JP and two for EN, under several atlas paths, so the
 * width of a loaded sprite tells which locale it came from: 0.01 or 0.02 units. AtlasSprites is
 * tested directly, and LocalizationAltas through a small scene in which a Page collects the asset
 * references handed to it. The locale and the list of localized components are static, so the
 * fixture puts them back at its end.
 */
#include "tests/client/assets/Shop.h"

#include "client/assets/IAssetHolder.h"
#include "client/ui/sprites/AtlasSprites.h"
#include "client/ui/sprites/LocalizationAltas.h"
#include "engine/core/Describe.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/Console.h"

using namespace Engine;
using namespace Quillmark::Framework::AssetManager;
using Quillmark::UI::AtlasSprites;

namespace
{
// Stands for a page that owns assets: it keeps the references it is given, so a test can count
// them.
class Page : public Component, public IAssetHolder
{
public:
    void baseAddAssetRef(const Quillmark::AssetManager::AssetReferencePtr &aReference) override
    {
        Kept.push_back(aReference);
    }
    std::vector<Quillmark::AssetManager::AssetReferencePtr> Kept;
};
const auto description = Describe<Page, Component>("Test.Page");

class Localized : public Shop
{
protected:
    Localized()
    {
        Content content;
        for (const std::string locale : {"JP", "EN"})
        {
            const Bytes png = Picture(locale == "JP" ? 1 : 2, 1).ToPng();
            content["UI/" + locale + "/flag.png"] = {png.begin(), png.end()};
            // These put the locale code only at the end of the path, or both in the folder and at
            // the end. Each atlas holds just the flag of its own locale.
            for (const std::string &atlas :
                 std::vector<std::string>{"UI/ui", "Menu/MENU", "i18n/ui", locale + "/ui", locale + "/MENU"})
                content[atlas + "_i18n" + locale + ".spriteatlas"] =
                    R"({ "type": "Engine.SpriteAtlas", "Sprites": ["Assets/GameResources/UI/)" + locale +
                    R"(/flag.png"] })";
        }
        Pack(content);
        Begin();
    }
    ~Localized() override
    {
        // The tests rely on JP as the locale they start with and do not set it themselves.
        AtlasSprites::currentLocal = "JP";
        LocalizationAltas::DestroyAll();
    }
};
}

TEST_F(Localized, PicturesFollowTheLocale)
{
    SceneObject *screen = SceneObject::Make("Screen"), *flag = SceneObject::Make("Flag", &screen->Transform());
    auto *page = screen->Add<Page>();
    auto *picture = flag->Add<SpriteRenderer>();
    auto *localized = flag->Add<LocalizationAltas>();
    localized->altasName = "UI/ui_i18nJP";
    localized->picName = "flag";
    Run();
    EXPECT_EQ(picture->Sprite->Size().x, 0.01f);
    EXPECT_EQ(flag->Name(), "Flag<JP>");
    EXPECT_EQ(page->Kept.size(), 1u);

    page->Kept.clear();
    // The original loses its sprite before it is copied, so a copy that shows one must have loaded
    // it itself.
    picture->Sprite = nullptr;
    std::vector<SceneObject *> copies;
    const Delegate<void()> make = [&] // as scripts do it amid a frame
    {
        for (int i = 0; i < 2; ++i) copies.push_back(SceneObject::Copy(*flag));
        // Only the first copy gets a parent, and that after it was made. The page must therefore
        // end with one reference, not two.
        copies[0]->Transform().SetParent(&screen->Transform());
    };
    Frame::On(EPhase::ANIMATION, make);
    Run();
    // The delegate refers to locals of this test and would make two more copies in each later
    // frame, so it has to be taken off.
    Frame::Off(EPhase::ANIMATION, make);
    for (SceneObject *copy : copies)
    {
        EXPECT_TRUE(copy->Get<SpriteRenderer>()->Sprite) << "it would be white in its first frame";
        DestroyNow(copy);
    }
    EXPECT_EQ(page->Kept.size(), 1u) << "what is brought to a page belongs to it";

    AtlasSprites::currentLocal = "EN";
    // The atlas name still ends in JP; the code in it is exchanged for the current one. The mark
    // in the object's name is replaced, too, not added to.
    LocalizationAltas::LocalChange();
    EXPECT_EQ(picture->Sprite->Size().x, 0.02f);
    EXPECT_EQ(flag->Name(), "Flag<EN>");

    {
        const ExpectedLine unmarked("Screen.Flag<EN> : UI/ui 不含 i18n.");
        localized->altasName = "UI/ui";
        LocalizationAltas::LocalChange();
        // An empty name leads to the other line, in which nothing stands between the colon and the
        // @.
        localized->altasName.clear();
    }
    const ExpectedLine missing("Screen.Flag<EN> :  @ flag");
    LocalizationAltas::LocalChange();
    EXPECT_EQ(flag->Name(), "Flag<EN>") << "nothing has changed";
    LocalizationAltas::DestroyAll();
    LocalizationAltas::LocalChange();
    DestroyNow(flag);
}

TEST_F(Localized, PathsMayHaveTheCodeElsewhere)
{
    for (const char *atlas : {"UI/ui_i18nEN", "Menu/MENU_i18nEN", "i18n/ui_i18nEN", "EN/ui_i18nEN", "EN/MENU_i18nEN"})
    {
        const Sprite *sprite = AtlasSprites::LoadAtlasSprite(atlas, "flag", nullptr);
        ASSERT_TRUE(sprite) << atlas;
        // The paths ask for EN while the locale is JP, and the narrow picture shows that JP was
        // loaded, even where the folder has to change as well.
        EXPECT_EQ(sprite->Size().x, 0.01f) << atlas;
    }
}

TEST_F(Localized, SpritesThatAreMissingAreNamed)
{
    // The first line belongs to the first call, the next three to the second and the last to the
    // third. The first also shows the path as it was looked up: "_i18n_JP" has become "_i18nJP".
    const ExpectedLine sprite("没有这个图片atlas=UI/ui_i18nJP name=sword"),
        atlas("LoadAtlasSprite 图集UI/none == null"), asset("not found"),
        load("加载失败 Assets/GameResources/UI/none.spriteatlas failed. err:AssetNotFound"),
        empty("LoadAtlasSprite atlas= sprite=flag IsNullOrEmpty");
    EXPECT_FALSE(AtlasSprites::LoadAtlasSprite("UI/ui_i18n_JP", "sword", nullptr));
    EXPECT_FALSE(AtlasSprites::LoadAtlasSprite("UI/none", "flag", nullptr));
    EXPECT_FALSE(AtlasSprites::LoadAtlasSprite("", "flag", nullptr));
}
