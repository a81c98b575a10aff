/*
 * Times a hundred figures that share one skeleton built in code, first with a single animation and
 * then with a second one mixed in. Measure takes the time of advancing the figures apart from that
 * of the frame which follows, and prints the median of both. The surface and the renderer come
 * before the scene, and the assets are destroyed only after Application::End.
 */
#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"
#include "engine/skeleton/SkeletonRenderer.h"

#include <algorithm>
#include <cstdio>

using namespace Engine;

namespace
{
constexpr int FIGURES = 100, BONES = 20;

/// A chain of bones, each with a picture, that all turn, move and grow.
SkeletonData *MakeData(Sprite *aSprite)
{
    auto *data = New<SkeletonData>();
    data->Skins.resize(1);
    for (const char *name : {"Walk", "Run"}) data->Animations.emplace_back().Name = name;
    std::string above;
    for (int i = 0; i < BONES; ++i)
    {
        const std::string name = std::to_string(i);
        data->Bones.push_back({.Name = name, .Parent = above, .Length = 0.2f});
        data->Slots.emplace_back().Name = name;
        SkeletonData::Picture &picture = data->Skins[0].Pictures.emplace_back();
        picture.Slot = name;
        picture.Sprite = aSprite;
        above = name;
        for (SkeletonData::Animation &animation : data->Animations)
            for (int key = 0; key <= 10; ++key)
            {
                // Eleven keys span 0 to 1. For bone 4, key 3 gives 3 * 7 % 10 = 1, so part is 0.1:
                // an angle of 3, a shift of 0.01 and a scale of 1.01. Keys 0 and 10 both give 0,
                // so a repeated animation does not jump.
                const float time = float(key) * 0.1f, part = float(key * (i + 3) % 10) * 0.1f;
                animation.Angles[name].push_back({time, part * 30});
                animation.Positions[name].push_back({time, {0, part * 0.1f}});
                SkeletonData::ScaleKey &scale = animation.Scales[name].emplace_back();
                scale.Time = time;
                scale.Value = {1, 1 + part * 0.1f};
            }
    }
    // Called by hand as the data are built here, and only once bones, slots, pictures and keys are
    // complete.
    data->OnRead();
    return data;
}

/// The median of many frames: poses and triangles, while one animation plays and while one takes another's place, and
/// how long cameras take to hand them over.
void Measure(const char *aWork, const std::vector<SkeletonRenderer *> &aFigures)
{
    // Odd, so that index 100 is the true middle, with 100 values on either side.
    constexpr int FRAMES = 201;
    FrameCost::IsTimed = true;
    std::vector<double> times, submissions;
    for (int i = 0; i < FRAMES; ++i)
    {
        const double start = Time::Real();
        for (SkeletonRenderer *figure : aFigures) figure->Advance(0.01f);
        times.push_back(Time::Real() - start);
        Frame::Run(0.001);
        submissions.push_back(FrameCost::Last.Submission);
    }
    std::ranges::sort(times);
    std::ranges::sort(submissions);
    std::printf("%s client %.3f ms\n%s_submission client %.3f ms\n", aWork, times[FRAMES / 2] * 1000, aWork,
                submissions[FRAMES / 2] * 1000);
}
}

int main()
{
    const auto surface = Surface::Open({.Width = 1280, .Height = 720, .VerticalSync = false});
    const Renderer renderer(*surface);
    SceneObject::Make("Camera")->Add<Camera>()->Height = 20;
    auto *texture = New<Texture>("part", Picture(32, 32, Pixel(255)));
    Sprite *sprite = Sprite::Of(texture, 100);
    SkeletonData *data = MakeData(sprite);
    std::vector<SkeletonRenderer *> figures;
    for (int i = 0; i < FIGURES; ++i)
    {
        SceneObject *object = SceneObject::Make("Figure");
        // Whole-number division makes rows of ten: figure 37 is in column 7 of row 3, at 6, -4.
        object->Transform().SetPosition({i % 10 * 3 - 15, i / 10 * 2 - 10, 5});
        figures.push_back(object->Add<SkeletonRenderer>());
        figures.back()->FirstAnimation = "Walk";
        figures.back()->SetData(data);
    }
    Measure("skeletons", figures);
    // The 201 advances of 0.01 come to about 2, so a mix this long never ends while it is
    // measured.
    for (SkeletonRenderer *figure : figures) figure->Tracks()->Set(0, "Run", true)->Mix = 1e6f;
    Measure("skeletons_mixed", figures);
    Application::End();
    // Users go before what they use: the data hold the sprite, and the sprite the texture.
    for (Object *asset : std::initializer_list<Object *>{data, sprite, texture}) DestroyNow(asset);
}
