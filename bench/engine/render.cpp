#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cstdio>

using namespace Engine;

namespace
{
constexpr int32_t WIDTH = 1280, HEIGHT = 720;

/// A sprite on its way, in pixels a frame.
struct Mover
{
    Transform *Place;
    Vector2 Speed;

    void Move()
    {
        const Vector3 position = Place->LocalPosition() + Vector3(Speed, 0);
        Place->SetLocalPosition(position);
        if (std::abs(position.x) > WIDTH / 2) Speed.x = -Speed.x;
        if (std::abs(position.y) > HEIGHT / 2) Speed.y = -Speed.y;
    }
};

/// Draws 10,000 moving sprites of 32 x 32 pixels at that size, and prints the medians of whole frames and of the part
/// before they are presented, as the anchors do.
void MeasureQuads(const char *aWork, Surface &aSurface, float aSize)
{
    constexpr int COUNT = 10'000, WARM_UP = 60, MEASURED = 300;
    auto random = [](float aFrom, float aTo) { return aFrom + (aTo - aFrom) * float(std::rand()) / float(RAND_MAX); };

    SceneObject::Make("Camera")->Add<Camera>()->Height = HEIGHT;
    Picture picture(32, 32);
    for (int32_t y = 0; y < 32; ++y)
        for (int32_t x = 0; x < 32; ++x) picture.At(x, y) = Pixel(y * 8, x * 8, 100, x % 8 < 4 ? 255 : 128);
    auto *texture = New<Texture>("quad", picture);
    Sprite *image = Sprite::Of(texture, 32 / aSize);
    std::vector<Mover> movers;
    for (int i = 0; i < COUNT; ++i)
    {
        auto *sprite = SceneObject::Make("Quad")->Add<SpriteRenderer>();
        sprite->Sprite = image;
        movers.push_back({&sprite->Transform(), {random(-2, 2), random(-2, 2)}});
        movers.back().Place->SetLocalPosition({random(-WIDTH / 2, WIDTH / 2), random(-HEIGHT / 2, HEIGHT / 2), 0});
    }

    std::vector<double> frames, parts;
    for (int i = 0; i < WARM_UP + MEASURED; ++i)
    {
        const double start = Time::Real();
        for (Mover &mover : movers) mover.Move();
        Frame::Run(1.0 / 60);
        const double drawn = Time::Real();
        aSurface.Present();
        if (i < WARM_UP) continue;
        frames.push_back(Time::Real() - start);
        parts.push_back(drawn - start);
    }
    for (auto [part, times] : {std::pair("frame", &frames), std::pair("submit", &parts)})
    {
        std::nth_element(times->begin(), times->begin() + MEASURED / 2, times->end());
        std::printf("%s_%s client %.3f ms\n", aWork, part, (*times)[MEASURED / 2] * 1000);
    }
    DestroyNow(image);
    DestroyNow(texture);
    Application::End();
}
}

int main()
{
    const auto surface = Surface::Open({.Width = WIDTH, .Height = HEIGHT, .VerticalSync = false});
    const Renderer renderer(*surface);
    MeasureQuads("quads", *surface, 32);
    MeasureQuads("small_quads", *surface, 1);
}
