#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/lua/LuaTable.h"
#include "engine/scene/Component.h"

namespace Quillmark::UI
{
/// The settings of a curved list, whose cells a script lays out itself.
class QuillSnakeScrollView : public Engine::Component
{
public:
    using Curve = std::shared_ptr<Engine::AnimationCurve>;

    int32_t cellNum = 1, scrollLength = 500;
    Curve yCurve = std::make_shared<Engine::AnimationCurve>(), xCurve = std::make_shared<Engine::AnimationCurve>(),
          scaleCurve = std::make_shared<Engine::AnimationCurve>(),
          alphaCurve = std::make_shared<Engine::AnimationCurve>();
    Engine::LuaTable lua_adapter;
};
}
