/*
 * Compares random screens drawn as usual with the same screens drawn in ways that leave less to
 * merge, to show that merging draw calls doesn't change the picture. The scene number seeds the
 * generator, from which Fill and AddThing draw every choice, so a failing scene can be built again
 * by its number. Each scene is drawn as it is, then with some images replaced by LiveImage, then
 * with a material of its own for each graphic. All steps work on the same objects, so each has to
 * undo what the one before did.
 */
#include "Desk.h"

#include "engine/core/Describe.h"
#include "engine/render/FrameCost.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Label.h"
#include "engine/ui/LiveGraphic.h"
#include "engine/ui/Masks.h"

#include <random>

using namespace Engine;

namespace
{
/// Draws what an image shows by itself, as effects do.
class LiveImage : public LiveGraphic
{
public:
    // Read by Draw without a check, so it has to be set before the first frame after the component
    // is added.
    const Image *Like = nullptr;

    // The return type is qualified because the method hides the type of the same name inside the
    // class. The flat rectangle is described by its centre and half its size, then taken into the
    // world.
    Engine::Bounds Bounds() const override
    {
        const Engine::Rect &area = Rect().Rect();
        return Engine::Bounds{{area.Center(), 0}, {area.Size * 0.5f, 0}}.Through(Transform().ToWorld());
    }
    // Adds one quad with corners already in world space, in order around the rectangle. The
    // texture coordinates span the whole texture, which matches the sprites used here, as each is
    // made from a picture of its own. Without a sprite the picture stays null. The corners are
    // plain; the test passes the image's colour on with SetColor.
    void Draw(Painter &aPainter) override
    {
        const Vector2 min = Rect().Rect().Position, max = Rect().Rect().Max();
        const auto corner = [&](float aX, float aY, Vector2 aUv) {
            return Vertex{Transform().PointToWorld({aX, aY, 0}), Pixel(255), aUv};
        };
        Texture *picture = Like->Sprite() ? Like->Sprite()->Texture.Get() : nullptr;
        aPainter.Add({corner(min.x, min.y, {0, 0}), corner(min.x, max.y, {0, 1}), corner(max.x, max.y, {1, 1}),
                      corner(max.x, min.y, {1, 0})},
                     {.Picture = picture});
    }
};
const auto description = Describe<LiveImage, LiveGraphic>("Test.LiveImage");

/// Screens of all sorts of things over and inside each other.
class Batches : public Desk
{
protected:
    // The pages and the loop that compares pixels use the same two numbers.
    Batches() { mSurface->Resize(WIDTH, HEIGHT); }

    // Adds 3 to 7 things below aParent and goes on inside some of them. Called with 0, it reaches
    // depth 3, so things are nested up to four levels deep. Adding, removing or reordering a Pick
    // or Chance here or in AddThing changes every scene.
    void Fill(Transform &aParent, int aDepth)
    {
        const int count = Pick(3, 7);
        for (int i = 0; i < count; ++i)
        {
            SceneObject &object = AddThing(aParent);
            // A thing gets one kind of mask at most, so the second chance applies only to the 85 %
            // without a RectMask.
            if (Chance(0.15f)) object.Add<RectMask>();
            else if (Chance(0.1f)) object.Add<Mask>()->SetShowsGraphic(Chance(0.5f));
            if (Chance(0.1f)) object.Add<CanvasGroup>()->Alpha = 0.6f;
            if (Chance(0.1f)) object.Add<Canvas>()->SetSortedAlone(Chance(0.3f));
            if (aDepth < 3 && Chance(0.4f)) Fill(object.Transform(), aDepth + 1);
        }
    }

    SceneObject &AddThing(Transform &aParent)
    {
        const Vector2 size(Pick(5, 60), Pick(5, 40));
        // Channels come in quarters from 0 to 1, and about three in ten things are half
        // transparent, where a wrong order shows even if nothing is hidden.
        const Color color{float(Pick(0, 4)) / 4, float(Pick(0, 4)) / 4, float(Pick(0, 4)) / 4, Chance(0.3f) ? 0.5f : 1};
        Image *image = AddImage({Pick(-20, WIDTH - 10), Pick(-20, HEIGHT - 10)}, size, color, &aParent);
        RectTransform &rect = image->Rect();
        if (aParent.Parent()) rect.SetAnchoredPosition({Pick(-20, 40), Pick(-20, 30)});
        if (Chance(0.5f)) image->SetSprite(mSprites[size_t(Pick(0, 2))]);
        image->IsMaskable = Chance(0.9f);
        // Turned, tilted and unevenly scaled things pass their transform on to all below them, so
        // overlaps and masks are not just between upright rectangles. The tilt replaces a turn
        // made just before it.
        if (Chance(0.15f)) rect.SetLocalAngles({0, 0, float(Pick(0, 359))});
        if (Chance(0.1f)) rect.SetLocalAngles({float(Pick(-60, 60)), float(Pick(-60, 60)), 0});
        if (Chance(0.1f)) rect.SetLocalScale({0.5f, 1.5f, 1});
        if (!Chance(0.3f)) return image->Owner();
        // The text is the first child, so whatever Fill adds to this thing later is drawn over it.
        SceneObject *text = SceneObject::Make("Text", &rect);
        text->Add<Label>()->SetText("Ship " + std::to_string(Pick(0, 99)));
        text->Get<Label>()->SetSize(Pick(8, 20));
        return image->Owner();
    }

    // Both ends are included: Pick(0, 2) reaches all three sprites.
    int Pick(int aFrom, int aTo) { return std::uniform_int_distribution(aFrom, aTo)(mRandom); }
    // The number drawn is at least 0 and below 1, so a part of 0 never happens and 0.15 does in
    // about 15 of 100 cases.
    bool Chance(float aPart) { return std::uniform_real_distribution<float>()(mRandom) < aPart; }

    static constexpr int WIDTH = 160, HEIGHT = 120;
    std::mt19937 mRandom{1};
    // Three textures, the last of them translucent, so neighbours often differ in what they draw
    // with.
    std::vector<Sprite *> mSprites{ToSprite(Picture(2, 2, WHITE)), ToSprite(Picture(2, 2, Pixel(128, 255, 128, 255))),
                                   ToSprite(Picture(2, 2, Pixel(100, 0, 0, 100)))};
};
}

TEST_F(Batches, LookLikeOneThingDrawnAfterTheOther)
{
    Camera *camera = AddCamera({0, 0, -10});
    for (int scene = 0; scene < 150; ++scene)
    {
        mRandom.seed(uint32_t(scene));
        // Every third scene, from 0 on, stands before the camera, the others lie directly on the
        // screen.
        mCanvas->Mode = scene % 3 ? Canvas::EMode::SCREEN : Canvas::EMode::CAMERA;
        mCanvas->Camera = camera;
        camera->FieldOfView = 60;
        SceneObject *page = SceneObject::Make("Page", &mCanvas->Transform());
        page->MakeRect().SetSizeDelta({WIDTH, HEIGHT});
        Fill(page->Transform(), 0);
        const Picture together = Draw();
        // Read at once, since the next Draw replaces the numbers of the last frame.
        const int32_t calls = FrameCost::Last.DrawCalls;
        const auto expectTheSame = [&](const Picture &aDrawn, const char *aHow)
        {
            const auto isOther = [&](int32_t aX, int32_t aY)
            {
                // Widened to int before subtracting, so that a darker channel gives a negative
                // number. Up to 3 steps per channel pass as rounding: 200 against 197 is the same,
                // against 196 it is not.
                const glm::ivec4 difference = glm::ivec4(together.At(aX, aY)) - glm::ivec4(aDrawn.At(aX, aY));
                return glm::any(glm::greaterThan(glm::abs(difference), glm::ivec4(3)));
            };
            int different = 0;
            for (int32_t y = 0; y < HEIGHT; ++y)
                for (int32_t x = 0; x < WIDTH; ++x) different += isOther(x, y);
            EXPECT_EQ(different, 0) << "scene " << scene << ", " << aHow;
        };

        for (Image *image : page->GetAllBelow<Image>())
        {
            // An image with a Mask stays, as it gives the mask its shape. Of the rest about half
            // are exchanged.
            if (image->Owner().Get<Mask>() || Chance(0.5f)) continue;
            auto *live = image->Owner().Add<LiveImage>();
            live->Like = image;
            live->SetColor(image->Color());
            live->IsMaskable = image->IsMaskable;
            // Only switched off, because the live one still takes its sprite from it and it is
            // needed again below.
            image->SetEnabled(false);
        }
        // They come from elsewhere.
        std::vector<std::pair<RectTransform *, Vector2>> places;
        for (LiveImage *live : page->GetAllBelow<LiveImage>())
        {
            places.emplace_back(&live->Rect(), live->Rect().AnchoredPosition());
            // Drawn once away from their places and then put back, so anything remembered from the
            // earlier frame, such as what they overlapped, would show as a difference.
            live->Rect().SetAnchoredPosition(places.back().second + Vector2(Pick(-40, 40), Pick(-40, 40)));
        }
        Draw();
        for (const auto &[rect, place] : places) rect->SetAnchoredPosition(place);
        expectTheSame(Draw(), "some live");

        // What has a material of its own can't be drawn with anything else.
        for (LiveImage *live : page->GetAllBelow<LiveImage>())
        {
            live->SetEnabled(false);
            live->Owner().Get<Image>()->SetEnabled(true);
        }
        std::vector<Material *> materials;
        for (Graphic *graphic : page->GetAllBelow<Graphic>())
            graphic->SetMaterial(materials.emplace_back(New<Material>()));
        expectTheSame(Draw(), "all alone");
        // Equal is allowed, since a scene may have had nothing to merge in the first place.
        EXPECT_GE(FrameCost::Last.DrawCalls, calls);
        // The page goes before the materials its graphics use, and leaves the canvas empty for the
        // next scene.
        DestroyNow(page);
        for (Material *material : materials) DestroyNow(material);
    }
}
