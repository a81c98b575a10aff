#include "client/ui/input/StickReport.h"

#include "client/lua/LuaGlobalState.h"
#include "engine/coding/ParseNumber.h"
#include "engine/input/Input.h"

#include <cmath>
#include <limits>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::UI
{
/// With seven digits, and whole numbers without a fraction.
static Value Written(float aNumber)
{
    const double number = AsWritten(aNumber, 7);
    return number == std::trunc(number) ? Value(int32_t(number)) : Value(number);
}

void StickReport::Tell(const Joystick &aStick, bool aIsHeld)
{
    LuaEnvironment *game = LuaGlobalState::Instance().LuaEnv();
    if (!game) return;
    if (mFace.IsGone())
        game->Run("return function(x, y) if TGame ~= nil then TGame:joyStickFace(x, y) end end", "chunk")
            .front()
            .To(TypeOf<decltype(mFace)>(), &mFace);

    const auto read = [](const char *aAxis, float aPush)
    {
        const float pressed = Input::Axis(aAxis);
        return pressed == 0 ? aPush : pressed;
    };
    constexpr float NOTHING = 8 * std::numeric_limits<float>::epsilon();
    const Vector2 push =
        aIsHeld ? Vector2(read("Horizontal", aStick.Horizontal()), read("Vertical", aStick.Vertical())) : Vector2(0);
    const bool isAcross = std::abs(push.x) >= NOTHING, isUp = std::abs(push.y) >= NOTHING;
    if (!isAcross && !isUp) return mFace({}, {});
    const Vector2 way = push / glm::length(push); // exactly 1 along an axis
    mFace(isAcross ? Written(way.x) : 0, isUp ? Written(way.y) : 0);
}
}
