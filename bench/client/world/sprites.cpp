/*
 * Measures animated sprites in three parts: the time to advance 1000 animations against bare
 * clocks, the frames of 100 billboards under a still and a moving camera, and frames in which 1000
 * figures are drawn in the world or on a canvas. Only the last part needs a surface, so main opens
 * it after the others. Each part ends the application when done, so none of its objects burden the
 * next. Only the first comparison decides the exit code.
 */
#include "client/world/sprites/SpriteBillboard.h"
#include "client/world/sprites/SpriteUtils.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Canvas.h"
#include "support/Compare.h"
#include "support/Frames.h"

#include <cmath>

using namespace Engine;
using namespace Quillmark::Framework::SpriteAsset;

namespace
{
constexpr int32_t COUNT = 1000, PICTURES = 8;

/// So many figures that run on the spot, each out of step with the others.
class Crowd
{
public:
    // With a parent the figures become images on its canvas, at 100 pixels a unit; without one
    // they become renderers in the world, at 1 pixel a unit.
    explicit Crowd(float aInterval, Transform *aParent = nullptr)
    {
        auto *texture = New<Texture>("runner", Picture(PICTURES * 16, 16, Pixel(255, 128, 0, 255)));
        mAssets.push_back(texture);
        std::vector<Ref<Sprite>> sprites;
        for (int32_t i = 0; i < PICTURES; ++i)
        {
            Sprite *sprite = Sprite::Of(texture, aParent ? 100 : 1);
            // The pictures lie side by side in one strip: the third begins at 32.
            sprite->Rect = {{i * 16, 0}, {16, 16}};
            sprites.push_back(sprite);
            mAssets.push_back(sprite);
        }
        for (int32_t i = 0; i < COUNT; ++i)
        {
            // Time moves on by 3.7 ms before each figure starts, which puts them out of step; the
            // last starts about 3.7 s after the first.
            Frame::Run(0.0037);
            SceneObject *object = SceneObject::Make("Runner", aParent);
            // 40 columns from -600 to 570 and 25 rows from -340 to 332, so that all are within
            // 1280 x 720.
            object->Transform().SetLocalPosition({i % 40 * 30 - 600, i / 40 * 28 - 340, 0});
            auto *figure = object->Add<SpriteAnim>();
            auto clip = std::make_shared<SpriteAnimClip>("run", aInterval, true);
            clip->mDirType = ESpriteDirType::NONE;
            clip->mAllFrames.emplace_back();
            // The frame added above must exist before front() is called. Its pictures are set by
            // hand and marked as loaded, as no asset is read here.
            clip->AllRuntimeFrames().front()->SpriteArr = sprites;
            clip->AllRuntimeFrames().front()->IsLoaded = true;
            figure->mAnimations = {clip};
            if (aParent) SpriteUtils::GenerateSpriteImage(object);
            else SpriteUtils::GenerateSpriteRenderer(object);
            figure->Play("run", nullptr);
        }
    }
    // The application ends first, while the sprites and the texture that the figures show still
    // exist.
    ~Crowd()
    {
        Application::End();
        for (const Ref<Asset> &asset : mAssets) DestroyNow(asset);
    }

private:
    std::vector<Ref<Asset>> mAssets;
};

bool CompareAdvance()
{
    const Crowd crowd(0.1f);
    // The least that an animation needs: when to change next, how long a picture lasts, and which
    // one is shown.
    struct Clock
    {
        double Next, Step;
        int32_t Frame;
    };
    std::vector<Clock> clocks;
    // Each side has its own time, which starts now and grows by a sixtieth of a second a round. No
    // frames are run.
    double ours = Time::Now(), bound = ours;
    // Set 3.7 ms apart like the figures, so that the changes are spread over the rounds in the
    // same way.
    for (int i = 0; i < COUNT; ++i) clocks.push_back({bound + i * 0.0037, 0.1, 0});
    return Compare({"a sprite animation in a frame", [&] { SpriteAnim::AdvanceAll(ours += 1.0 / 60); }, "its clock",
                    [&]
                    {
                        bound += 1.0 / 60;
                        // Loops in case more than one change is due. Adding the step to Next, not
                        // to the present time, keeps the clock from drifting.
                        for (Clock &clock : clocks)
                            while (clock.Next <= bound)
                            {
                                clock.Next += clock.Step;
                                if (++clock.Frame == PICTURES) clock.Frame = 0;
                            }
                        Keep(clocks.front());
                    },
                    2, COUNT});
}

/// In ms a frame: none of them changes, a sixth, or all.
void MeasureDrawn(Surface &aSurface, const std::string &aPlace, bool aOnCanvas)
{
    // At 60 frames a second, 0.1 s lasts six frames, hence a sixth of the figures a frame.
    const std::pair<const char *, float> works[] = {{"still", 0}, {"usual", 0.1f}, {"all_change", 1.0f / 60}};
    for (const auto &[name, interval] : works)
    {
        // Canvas and camera are made anew each time, since the crowd ends the application when it
        // goes at the end of the round.
        Transform *canvas = aOnCanvas ? &SceneObject::Make("Canvas")->Add<Canvas>()->Transform() : nullptr;
        const Crowd crowd(interval, canvas);
        auto *camera = SceneObject::Make("Camera")->Add<Camera>();
        // As high as the surface, so a unit is a pixel.
        camera->Height = 720;
        camera->Transform().SetPosition({0, 0, -10});
        MeasureFrames(aPlace + "_" + name, aSurface, [](int) {});
    }
}

/// What 100 of them add to the frame of a camera that goes round them.
void MeasureBillboards()
{
    auto *camera = SceneObject::Make("Camera")->Add<Camera>();
    for (int i = 0; i < 100; ++i)
    {
        SceneObject *object = SceneObject::Make("Sailor");
        object->Transform().SetPosition({i % 10, 0, i / 10});
        object->Add<SpriteStatic>();
        object->Add<SpriteBillboard>()->SetLookAtCamera(camera);
    }
    std::vector<double> moving, still;
    for (int i = 0; i < 2000; ++i)
    {
        // The camera moves in odd frames only. Both kinds thus alternate in one scene and get 1000
        // samples each, and a slow spell of the machine hits both alike. The move itself is not
        // timed.
        if (i % 2) camera->Transform().SetPosition({std::cos(i * 0.01) * 20, 5, std::sin(i * 0.01) * 20});
        const double start = Time::Real();
        Frame::Run(1.0 / 60);
        (i % 2 ? moving : still).push_back((Time::Real() - start) * 1000);
    }
    std::printf("billboards_turning client %.4f ms\nbillboards_still client %.4f ms\n", Median(moving), Median(still));
    Application::End();
}
}

int main()
{
    const bool reached = CompareAdvance();
    MeasureBillboards();
    const auto surface = Surface::Open({.Width = 1280, .Height = 720, .VerticalSync = false});
    const Renderer renderer(*surface);
    MeasureDrawn(*surface, "figures_in_world", false);
    MeasureDrawn(*surface, "figures_on_page", true);
    return reached ? 0 : 1;
}
