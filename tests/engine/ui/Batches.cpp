#include "Desk.h"

#include "engine/render/FrameCost.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Label.h"
#include "engine/ui/Masks.h"

#include <random>

using namespace Engine;

namespace
{
/// Screens of all sorts of things over and inside each other.
class Batches : public Desk
{
protected:
    Batches() { mSurface->Resize(WIDTH, HEIGHT); }

    void Fill(Transform &aParent, int aDepth)
    {
        const int count = Pick(3, 7);
        for (int i = 0; i < count; ++i)
        {
            SceneObject &object = AddThing(aParent);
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
        const Color color{float(Pick(0, 4)) / 4, float(Pick(0, 4)) / 4, float(Pick(0, 4)) / 4, Chance(0.3f) ? 0.5f : 1};
        Image *image = AddImage({Pick(-20, WIDTH - 10), Pick(-20, HEIGHT - 10)}, size, color, &aParent);
        RectTransform &rect = image->Rect();
        if (aParent.Parent()) rect.SetAnchoredPosition({Pick(-20, 40), Pick(-20, 30)});
        if (Chance(0.5f)) image->SetSprite(mSprites[size_t(Pick(0, 2))]);
        image->IsMaskable = Chance(0.9f);
        if (Chance(0.15f)) rect.SetLocalAngles({0, 0, float(Pick(0, 359))});
        if (Chance(0.1f)) rect.SetLocalAngles({float(Pick(-60, 60)), float(Pick(-60, 60)), 0});
        if (Chance(0.1f)) rect.SetLocalScale({0.5f, 1.5f, 1});
        if (!Chance(0.3f)) return image->Owner();
        SceneObject *text = SceneObject::Make("Text", &rect);
        text->Add<Label>()->SetText("Ship " + std::to_string(Pick(0, 99)));
        text->Get<Label>()->SetSize(Pick(8, 20));
        return image->Owner();
    }

    int Pick(int aFrom, int aTo) { return std::uniform_int_distribution(aFrom, aTo)(mRandom); }
    bool Chance(float aPart) { return std::uniform_real_distribution<float>()(mRandom) < aPart; }

    static constexpr int WIDTH = 160, HEIGHT = 120;
    std::mt19937 mRandom{1};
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
        mCanvas->Mode = scene % 3 ? Canvas::EMode::SCREEN : Canvas::EMode::CAMERA;
        mCanvas->Camera = camera;
        camera->FieldOfView = 60;
        SceneObject *page = SceneObject::Make("Page", &mCanvas->Transform());
        page->MakeRect().SetSizeDelta({WIDTH, HEIGHT});
        Fill(page->Transform(), 0);
        const Picture together = Draw();
        const int32_t calls = FrameCost::Last.DrawCalls;

        // What has a material of its own can't be drawn with anything else.
        std::vector<Material *> materials;
        for (Graphic *graphic : page->GetAllBelow<Graphic>())
            graphic->SetMaterial(materials.emplace_back(New<Material>()));
        const Picture alone = Draw();
        EXPECT_GE(FrameCost::Last.DrawCalls, calls);
        int different = 0;
        for (int32_t y = 0; y < HEIGHT; ++y)
            for (int32_t x = 0; x < WIDTH; ++x)
                for (int i = 0; i < 4; ++i)
                    if (std::abs(int(together.At(x, y)[i]) - int(alone.At(x, y)[i])) > 3)
                    {
                        ++different;
                        break;
                    }
        EXPECT_EQ(different, 0) << "scene " << scene;
        DestroyNow(page);
        for (Material *material : materials) DestroyNow(material);
    }
}
