/*
 * Compares the frame time of particle effects that a page draws with that of the same effects
 * drawn in the world. Each call of ComparePlaces builds a Page of its own, hands its two ways of
 * drawing to Compare and lets the Page's destructor end the application before the next one is
 * built. The surface and the renderer are made once in main and outlast both pages. The exit code
 * is 0 only if both comparisons return true.
 */
#include "client/ui/effects/UIParticleRender.h"

#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "support/Compare.h"

using namespace Engine;
using Quillmark::Framework::UI::UIParticleRender;

namespace
{
/// A page in front of a camera, with effects that are drawn either among its pictures or as things in the world.
class Page
{
public:
    // Needs at least one effect, because Draw takes the front of mEffects.
    Page(Surface &aSurface, int aPictures, int aEffects) : mSurface(aSurface)
    {
        auto *camera = SceneObject::Make("Camera")->Add<Camera>();
        auto *canvas = SceneObject::Make("Canvas")->Add<Canvas>();
        canvas->Mode = Canvas::EMode::CAMERA;
        canvas->Camera = camera;
        for (int i = 0; i < aPictures; ++i)
        {
            // The effects go in ahead of the middle picture and so have pictures on both sides:
            // with 500 pictures they stand between numbers 249 and 250.
            if (i == aPictures / 2) AddEffects(*canvas, aEffects);
            Place(*canvas, i, aPictures).Add<Image>()->SetColor({0.2f, 0.4f, 0.6f, 1});
        }
        // Without pictures the loop above never runs, so the effects are added here.
        if (aPictures == 0) AddEffects(*canvas, aEffects);
    }
    ~Page() { Application::End(); }
    Page(const Page &) = delete;

    void Draw(bool aIsOnPage)
    {
        // One of the two is switched off each time, or every effect would be drawn twice.
        for (UIParticleRender *effect : mEffects)
        {
            effect->SetEnabled(aIsOnPage);
            effect->mParticleSystem->Visible = !aIsOnPage;
        }
        for (int i = 0; i < FRAMES; ++i)
        {
            // The first effect gets another place in each frame, so a page that holds it never
            // stands still. The steps of -30 and 30 take turns and cancel out over the 60 frames.
            mEffects.front()->Transform().Move({i % 2 ? 30 : -30, 0, 0});
            Frame::Run(1.0 / 60);
            mSurface.Present();
        }
    }

    static constexpr int FRAMES = 60;

private:
    static SceneObject &Place(Canvas &aCanvas, int aNumber, int aCount)
    {
        SceneObject *object = SceneObject::Make("Thing", &aCanvas.Transform());
        // The rows are rounded up: 200 things take 8 rows, and a single one takes 1.
        const int columns = 25, rows = (aCount + columns - 1) / columns;
        object->MakeRect().SetSizeDelta({20, 20});
        // Whole-number division puts the grid around the middle: number 0 of 200 lands at (-12 *
        // 48, -4 * 30), which is (-576, -120).
        object->MakeRect().SetAnchoredPosition(
            {(aNumber % columns - columns / 2) * 48, (aNumber / columns - rows / 2) * 30});
        return *object;
    }
    void AddEffects(Canvas &aCanvas, int aCount)
    {
        for (int i = 0; i < aCount; ++i)
        {
            SceneObject &object = Place(aCanvas, i, aCount);
            auto *system = object.Add<ParticleSystem>();
            // At 15 a second and 2 seconds of life, about 30 particles of each effect are alive at
            // a time.
            system->Rate = 15;
            system->Lifetime = 2;
            system->Prewarmed = true;
            system->StartSize = {4, 8};
            system->StartSpeed = {10, 20};
            mEffects.push_back(object.Add<UIParticleRender>());
        }
    }

    Surface &mSurface;
    std::vector<UIParticleRender *> mEffects;
};

bool ComparePlaces(Surface &aSurface, const std::string &aWork, int aPictures, int aEffects, double aAim)
{
    Page page(aSurface, aPictures, aEffects);
    // One call of Draw runs FRAMES frames, which is why that number goes along.
    return Compare({aWork, [&] { page.Draw(true); }, "in the world", [&] { page.Draw(false); }, aAim, Page::FRAMES});
}
}

int main()
{
    const auto surface = Surface::Open({.VerticalSync = false});
    const Renderer renderer(*surface);
    const bool isFast = ComparePlaces(*surface, "a frame with 200 effects on a page", 0, 200, 1.5);
    // The call stands before isFast, so the second comparison runs even if the first has failed.
    return ComparePlaces(*surface, "one with 500 pictures and an effect that flies", 500, 1, 1.2) && isFast ? 0 : 1;
}
