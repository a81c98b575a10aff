/*
 * Turns the heights of sun and moon into strengths of light, with a fixed direction for either
 * where there is no instance of it.
 */
#include "client/sky/SkyBody.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <numbers>

using namespace Engine;

static const auto sun = Describe<uNimbSun, Component>("uNimbSun")
                            .Members<&uNimbSun::instance, &uNimbSun::mIsOut>()
                            .Derived<&uNimbSun::Light>();
static const auto moon = Describe<uNimbMoon, Component>("uNimbMoon")
                             .Members<&uNimbMoon::instance, &uNimbMoon::mIsOut>()
                             .Derived<&uNimbMoon::Light>();

Vector3 uNimbSun::DirectionNow() { return instance ? instance->Direction() : Vector3(0.321f, 0.766f, -0.557f); }

float uNimbSun::DayTimeBrightness() { return std::clamp((DirectionNow().y + 0.2f) / 1.2f, 0.0f, 1.0f); }

Vector3 uNimbMoon::DirectionNow() { return instance ? instance->Direction() : Vector3(0.0326f, -0.9446f, -0.3267f); }

float uNimbMoon::MoonFade()
{
    const float height = DirectionNow().y, day = uNimbSun::DayTimeBrightness();
    if (height <= 0) return 0;
    const float rise = std::clamp((height - 0.1f) * std::numbers::pi_v<float>, 0.0f, 1.0f);
    // Day counts twice, so the moon goes long before full day: with rise 1, a day of 0.25 leaves
    // 0.5, and 0.5 leaves nothing.
    return std::max(rise * (1 - day) - day, 0.0f);
}
