/*
 * Checks figures with a single picture: their outline and gray, how they are made from textures
 * and sprites, and how they stand on pages. Most tests draw and compare single pixels, since a
 * colour tells which look is in force. Looks must stay apart between a figure and its copy, and
 * between a figure and the group that covers it. The last test puts figures on a page, where
 * templates load over several frames and may be destroyed halfway.
 */
#include "client/world/sprites/SpriteStatic.h"

#include "client/assets/instances/AssetManager.h"
#include "client/world/sprites/SpriteOf.h"
#include "client/world/sprites/UISpriteStatic.h"
#include "engine/ui/Veil.h"
#include "tests/client/world/sprites/Figures.h"
#include "tests/support/Console.h"

using namespace Engine;
using namespace Quillmark::Framework::SpriteAsset;

TEST_F(Figures, HaveOutlinesAndTurnGray)
{
    Picture picture(120, 120);
    // A disc of radius 40 leaves an empty rim in the picture for the outline. From the middle at
    // 200, the pixel at 241 is just outside the disc and 248 lies beyond the outline, though still
    // within the picture.
    for (int32_t y = 0; y < 120; ++y)
        for (int32_t x = 0; x < 120; ++x)
            if (std::hypot(x - 59.5, y - 59.5) < 40) picture.At(x, y) = RED;
    auto *figure = AddSprite({}, picture)->Owner().Add<SpriteStatic>();
    Lua().Globals().Set("figure", figure);
    // At its middle, at its edge, and further out.
    const auto look = [&]
    {
        const Picture drawn = Draw();
        return std::vector{drawn.At(200, 200), drawn.At(241, 200), drawn.At(200, 248)};
    };
    constexpr Pixel GRAY(76, 76, 76, 255);
    const std::pair<const char *, std::vector<Pixel>> cases[] = {
        {"figure:ToggleOutline(false)", {RED, BLACK, BLACK}},
        {"figure:ToggleOutline(true)", {RED, WHITE, BLACK}},
        {"figure:ToggleGray(true)", {GRAY, WHITE, BLACK}},
        {"figure:ToggleGray(false); figure:ToggleOutline(false)", {RED, BLACK, BLACK}},
    };
    // Each script works on the look the last one left: turning gray on must keep the outline that
    // is already there.
    for (const auto &[script, pixels] : cases)
    {
        Run(script);
        EXPECT_EQ(look(), pixels) << script;
    }
}

TEST_F(Figures, ChangeTheirColoursAloneThoughTheyWereCopied)
{
    for (const bool isOnPage : {false, true})
    {
        SceneObject &object = isOnPage ? AddImage({150, 150}, {100, 100}, {1, 0, 0})->Owner()
                                       : AddSprite({}, Picture(100, 100, RED))->Owner();
        auto *figure = object.Add<SpriteStatic>();
        if (isOnPage) figure->SetRenderType(SpriteAssetBase::ERenderType::IMAGE_RENDER);
        figure->ToggleGray(true);
        SceneObject *copy = SceneObject::Copy(object, object.Transform().Parent());
        copy->Transform().Move({120, 0, 0});
        // Green tells the looks apart: 76 in gray, 0 in red. The figure is read at 200 and its
        // copy, moved by 120, at 320.
        const auto look = [&] { return std::pair<int, int>(Draw().At(200, 200).g, Draw().At(320, 200).g); };
        EXPECT_EQ(look(), std::pair(76, 76)) << isOnPage;
        figure->ToggleGray(false);
        EXPECT_EQ(look(), std::pair(0, 76)) << isOnPage;
        // The copy must stay gray without the figure it came from. The first value is 0 now
        // because the place is empty.
        DestroyNow(&object);
        EXPECT_EQ(look(), std::pair(0, 76)) << isOnPage;
        copy->Get<SpriteStatic>()->ToggleGray(false);
        EXPECT_EQ(look(), std::pair(0, 0)) << isOnPage;

        // Set up before it is seen.
        copy->Get<SpriteStatic>()->ToggleGray(true);
        // The other is copied from an inactive figure and changed before either is active, so its
        // look has to part from the copy's without having been drawn.
        copy->SetActive(false);
        SceneObject *other = SceneObject::Copy(*copy, copy->Transform().Parent());
        other->Transform().Move({-120, 0, 0});
        other->Get<SpriteStatic>()->ToggleGray(false);
        for (SceneObject *one : {copy, other}) one->SetActive(true);
        EXPECT_EQ(look(), std::pair(0, 76)) << isOnPage;
        for (SceneObject *one : {copy, other}) DestroyNow(one);
    }
}

TEST_F(Figures, StayGrayWithTheirGroupWhateverTheirOwnLookIs)
{
    auto *first = AddImage({150, 150}, {100, 100}, {1, 0, 0})->Owner().Add<SpriteStatic>();
    first->SetRenderType(SpriteAssetBase::ERenderType::IMAGE_RENDER);
    first->ToggleGray(true);
    SceneObject *copy = SceneObject::Copy(first->Owner(), first->Transform().Parent());
    DestroyNow(&first->Owner());
    auto *image = copy->Get<Image>();
    // A copy kept on its own, so that it outlives the object whose material it was made from and
    // can serve the second figure too.
    const Kept<Material> gray = Engine::Keep(Material::Copy(*image->Material())); // as a group shows all with
    auto *group = copy->Add<Veil>();
    group->Show(gray.Get());
    // The figure's own look changes under the veil: gray still shows, and the red comes out once
    // the veil is taken off.
    copy->Get<SpriteStatic>()->ToggleGray(false);
    EXPECT_EQ(Draw().At(200, 200).g, 76);
    group->Show(nullptr);
    EXPECT_EQ(Draw().At(200, 200), RED);
    DestroyNow(copy);

    image = AddImage({150, 150}, {100, 100}, {1, 0, 0});
    auto *plain = image->Owner().Add<SpriteStatic>();
    plain->SetRenderType(SpriteAssetBase::ERenderType::IMAGE_RENDER);
    group = image->Owner().Add<Veil>();
    group->Show(gray.Get());
    // This first touches the figure's own look while the veil is on. It must neither push the
    // veil's material aside nor take it for its own, or gray would remain afterwards.
    plain->ToggleOutline(false);
    EXPECT_EQ(Draw().At(200, 200).g, 76) << "it had no look of its own yet";
    group->Show(nullptr);
    EXPECT_EQ(Draw().At(200, 200), RED);
}

TEST_F(Figures, AreMadeOfAnyPicture)
{
    Lua().Globals().Set("texture", ToSprite(Picture(64, 32, RED))->Texture);
    // The same texture and pivot give the same sprite again, and a sprite that is passed in keeps
    // its own pivot. An object that has a renderer gets no image as well.
    Run(R"(local Utils, V = Quillmark.Framework.SpriteAsset.SpriteUtils, Engine.Vector2
        local object = Engine.SceneObject("Box")
        local renderer = Utils.GenerateSpriteRenderer(object, texture, V(0.5, 0))
        assert(renderer.Sprite.Pivot == V(0.5, 0) and renderer.Sprite.Size == V(0.64, 0.32))
        assert(Utils.GenerateSpriteRenderer(object, texture, V(0.5, 0)).Sprite == renderer.Sprite)
        assert(Utils.GenerateSpriteRenderer(object, renderer.Sprite, V(0, 0)).Sprite == renderer.Sprite)
        assert(not Utils.GenerateSpriteImage(object) and not object:Get(Engine.Image))
        assert(not Utils.GenerateSpriteRenderer(nil) and not Utils.GenerateSpriteStaticRender(object))

        figure = Engine.SceneObject("Figure")
        figure:Add(Quillmark.Public.SpriteStatic).mSprites = { renderer.Sprite }
        figure.Transform.LocalScale = Engine.Vector3(100, 100, 1)
        assert(Utils.GenerateSpriteStaticRender(figure).SpriteRender.Sprite == renderer.Sprite))");
    auto *figure = Lua().Globals().Get<SceneObject *>("figure");
    EXPECT_EQ(SpriteOf(figure, {}), figure->Get<SpriteRenderer>()->Sprite.Get());
    EXPECT_EQ(SpriteOf(nullptr, {}), nullptr);
    {
        const ExpectedLine other("GetSprite Error, Figure incompatible SpriteType Engine.Transform");
        EXPECT_EQ(SpriteOf(&figure->Transform(), {}), nullptr);
    }
    const Picture drawn = Draw();
    // The sprite of 0.64 by 0.32 units is scaled by 100 to 64 by 32 pixels. Its pivot is the
    // middle of the lower edge, so it covers 168 to 232 across and 200 to 232 up.
    EXPECT_EQ(drawn.At(169, 231), RED) << "it stands on its pivot";
    EXPECT_EQ(drawn.At(169, 199), BLACK);

    const ExpectedLine none("GenerateSpriteRenderer Err! Object or Asset is null!"),
        wrong("Object Box SetSprite Err! Invalid Asset.");
    // Without an object nothing is made. With a wrong asset there is still a renderer, but its
    // sprite is nil.
    Run(R"(local make = Quillmark.Framework.SpriteAsset.SpriteUtils.GenerateSpriteRenderer
        assert(not make(nil, texture, Engine.Vector2(0, 0)))
        assert(make(Engine.SceneObject("Box"), figure, Engine.Vector2(0, 0)).Sprite == nil))");
}

TEST_F(Figures, StandOnPages)
{
    const std::string page = R"({ "name": "Page",
        "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] }, "children": [
          { "name": "Guide", "scale": [0.02, 0.02, 1],
            "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "AnchoredPosition": [100, 300] },
            "components": [{ "type": "Quillmark.Public.UISpriteAnim", "SectionIndex": 12,
                             "AnimAssetPath": "Sailor/sailor.objtpl", "DefaultAnimName": "walk" }] },
          { "name": "Hero", "scale": [0.02, 0.02, 1],
            "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "AnchoredPosition": [300, 100] },
            "components": [{ "type": "Quillmark.Public.UISpriteStatic",
                             "StaticAssetPath": "Sailor/portrait.objtpl" }] }] })";
    const Vector2 guide(100, 300), hero(300, 100);
    SceneObject *opened = Add(page);
    ASSERT_TRUE(Until([&] { return LookAt(guide) != Seen() && LookAt(hero) != Seen(); }));
    EXPECT_EQ(LookAt(guide), (Seen{2, 0})) << "images are never mirrored";
    EXPECT_EQ(LookAt(hero), (Seen{9, 2}));
    EXPECT_EQ(LookAt({200, 200}), Seen()) << "in the world";
    const Picture drawn = mSurface->Read();
    // The picture is centred on its place: 15 pixels to either side are covered, 18 no longer.
    for (const int32_t sign : {-1, 1})
    {
        EXPECT_NE(drawn.At(100 + sign * 15, 300 + sign * 15), BLACK);
        EXPECT_EQ(drawn.At(100 + sign * 18, 300 + sign * 15), BLACK);
    }
    SceneObject *copied = SceneObject::Copy(*opened, opened->Transform().Parent());
    DestroyNow(opened);
    Frame::Run(0);
    ASSERT_TRUE(Until([&] { return LookAt(guide) == Seen{2, 0} && LookAt(hero) == Seen{9, 2}; }));
    EXPECT_EQ(copied->GetAllBelow<SpriteAssetBase>(true).size(), 2u) << "each is there once";
    const auto *widget = copied->GetBelow<UISpriteStatic>();
    // Once moved out of the first widget, the object must survive both the copying of that widget
    // and the end of the copy.
    const Ref<SceneObject> moved = widget->StaticObject();
    moved->Transform().SetParent(&copied->Transform());
    DestroyNow(SceneObject::Copy(widget->Owner(), &copied->Transform()));
    EXPECT_TRUE(moved) << "it still belongs to the first widget";
    DestroyNow(copied);
    // The page is destroyed after 0 to 4 frames, so its templates are at different stages of
    // loading. In the last round the asset manager goes before the page does.
    for (int i = 0; i < 5; ++i) // frames after it has opened
    {
        opened = Add(page);
        for (int j = 0; j < i; ++j) Frame::Run(0);
        if (i == 4) ResourceManager::AssetManager::DestroyInstance(); // as at the end of the game
        DestroyNow(opened);
    }
    // Gives loads that were still under way time to finish. None of them may put a figure on a
    // page that is gone.
    for (int i = 0; i < 10; ++i) Frame::Run(0);
    EXPECT_EQ(LookAt(guide), Seen());

    ResourceManager::AssetManager::instance()->SyncLoadObj("Sailor/portrait.objtpl", nullptr, nullptr);
    Frame::Run(0);
    EXPECT_EQ(LookAt(), (Seen{9, 2})) << "the same template in the world";
}
