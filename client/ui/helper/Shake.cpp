/*
 * Shakes a rect by a repeating timer that moves it to a chance place at each tick and to (0, 0) at
 * the last. The timer's function holds the rect by a Ref and its own timer's id, so it can stop
 * itself once the rect is gone.
 */
#include "client/ui/helper/Shake.h"

#include "client/core/Timer.h"
#include "engine/scene/RectTransform.h"

#include <cmath>
#include <random>

using namespace Engine;
using Quillmark::Framework::Timer;

namespace Quillmark::UI
{
namespace
{
/// Of a sphere with a radius of 1, seen from the front: those near its edge are likelier.
Vector2 PointOnSphere()
{
    static std::minstd_rand random(std::random_device{}());
    const float depth = std::uniform_real_distribution<float>(-1, 1)(random);
    const float angle = std::uniform_real_distribution<float>(0, 2 * glm::pi<float>())(random);
    // The depth is even, the radius isn't: a depth of 0.6 gives a radius of 0.8, and half of all
    // depths give more than 0.86.
    return std::sqrt(1 - depth * depth) * Vector2(std::cos(angle), std::sin(angle));
}
}

void Shake::PlayShake(Transform *aTransform, float aStrengthX, float aStrengthY, float aSeconds, float aInterval)
{
    constexpr float FRAME = 1000.0f / 60, MOST = 1e9f;
    const Ref<RectTransform> rect = aTransform ? aTransform->AsRect() : nullptr;
    const float interval = aInterval > 0 ? aInterval : FRAME;
    // One tick more than fits, for the return to (0, 0): 0.55 seconds at 100 ms give 5 + 1 = 6.
    const float count = std::floor(aSeconds / interval * 1000) + 1;
    // A negative duration ends here; one of 0 leaves a single tick, which sets (0, 0).
    if (!rect || !(count >= 1)) return;

    // Shared, because the function is copied before Execute has given the id.
    const auto timer = std::make_shared<int32_t>();
    auto shake = [=, strength = Vector2(aStrengthX, aStrengthY), left = int32_t(std::min(count, MOST))]() mutable
    {
        if (!rect) Timer::Cancel(*timer);
        else rect->SetAnchoredPosition(--left > 0 ? PointOnSphere() * strength : Vector2(0));
    };
    *timer = Timer::Execute(shake, interval / 1000, int32_t(std::min(count, MOST)));
}
}
