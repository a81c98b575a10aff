/*
 * Measures frames with particle systems: one of 20,000 particles, and 500 small ones that are in
 * view, out of view and ended in turn. The command line picks the measures. Each builds its own
 * scene with a camera, passes it to MeasureFrames and clears it with Application::End, so that the
 * next one starts from nothing. No aim is checked here.
 */
#include "engine/particles/ParticleSystem.h"

#include "engine/particles/TrailRenderer.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "support/Frames.h"

#include <cmath>

using namespace Engine;

namespace
{
constexpr int32_t WIDTH = 1280, HEIGHT = 720;

// White, with an alpha that falls evenly from the centre, which lies between pixels 7 and 8. At
// (7, 7) the distance is 0.71 and alpha about 232; at (0, 0) it is 10.6, beyond the radius of 8,
// and max keeps alpha at 0.
Picture Dot()
{
    Picture picture(16, 16);
    for (int32_t y = 0; y < 16; ++y)
        for (int32_t x = 0; x < 16; ++x)
            picture.At(x, y) = Pixel(255, 255, 255, 255 * std::max(0.0, 1 - std::hypot(x - 7.5, y - 7.5) / 8));
    return picture;
}

void AddCamera()
{
    auto *camera = SceneObject::Make("Camera")->Add<Camera>();
    // The window's height in pixels, so one unit of the scene covers one pixel.
    camera->Height = HEIGHT;
    camera->Transform().SetPosition({0, 0, -1000});
}

/// Particles of 16 pixels that fall, turn, shrink and fade, all alive at once.
void MeasureMany(Surface &aSurface, int aCount)
{
    AddCamera();
    auto *picture = New<Texture>("dot", Dot());
    Sprite *sprite = Sprite::Of(picture, 1);
    auto *system = SceneObject::Make("Many")->Add<ParticleSystem>();
    system->Sprites = {sprite};
    system->MaxCount = aCount;
    // The count divided by the lifetime: 10,000 a second that live for 2 seconds make 20,000.
    // Change the two together.
    system->Rate = float(aCount) / 2;
    system->Lifetime = 2;
    system->Shape = {.Kind = ParticleShape::EKind::BOX, .Size = {1200, 600, 0}};
    system->StartSpeed = 0;
    system->Velocity = {{-70, 70}, {-70, 70}, 0};
    system->Gravity = 50;
    system->Spin = {-172, 172};
    system->StartSize = 16;
    system->SizeOverLife = AnimationCurve::Linear(0, 1, 1, 0.25f);
    system->ColorOverLife = Gradient({{0, {1, 0.9f, 0.5f, 1}}, {1, {1, 0.2f, 0.1f, 0}}});
    // Otherwise the first frames would be measured while the system is still filling up.
    system->Prewarmed = true;
    MeasureFrames("particles", aSurface, [](int) {});
    std::printf("%d particles\n", system->Count());
    DestroyNow(sprite);
    DestroyNow(picture);
    Application::End();
}

/// What 500 systems take, in ms a frame, beyond a frame without any.
void MeasureSmall(Surface &aSurface)
{
    AddCamera();
    // The base from which the three measures below are to be reckoned.
    MeasureFrames("no_systems", aSurface, [](int) {});
    std::vector<ParticleSystem *> systems;
    for (int i = 0; i < 500; ++i)
    {
        auto *system = SceneObject::Make("Small")->Add<ParticleSystem>();
        system->Transform().SetLocalScale(Vector3(50));
        // 25 columns and 20 rows, from (-600, -350) to (600, 315), which all lie in the picture.
        system->Transform().SetPosition({i % 25 * 50 - 600, i / 25 * 35 - 350, 0});
        systems.push_back(system);
    }
    MeasureFrames("small_systems", aSurface, [](int) {});
    for (ParticleSystem *system : systems) system->Transform().Move({10000, 0, 0}, true);
    MeasureFrames("unseen_systems", aSurface, [](int) {});
    for (ParticleSystem *system : systems)
    {
        system->Stop(false);
        system->Clear(false);
        // Back into view, so that these frames aren't cheap merely because the systems are out of
        // sight.
        system->Transform().Move({-10000, 0, 0}, true);
    }
    MeasureFrames("ended_systems", aSurface,
                  [](int aFrame)
                  {
                      if (aFrame == 0) Frame::Run(5);
                  });
    Application::End();
}
}

int main(int aCount, char **aNames)
{
    const Wanted isWanted(aCount, aNames);
    // With vertical sync, a frame would last as long as the display takes and not as long as the
    // work.
    const auto surface = Surface::Open({.Width = WIDTH, .Height = HEIGHT, .VerticalSync = false});
    const Renderer renderer(*surface);
    if (isWanted("particles")) MeasureMany(*surface, 20000);
    if (isWanted("small_systems")) MeasureSmall(*surface);
}
