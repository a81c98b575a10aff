#pragma once

#include "client/ui/tween/UITweener.h"

namespace Quillmark::UI
{
/// Makes, moves and finds the things that screens consist of.
class ScreenObjects
{
public:
    /// A copy at the parent's origin, unscaled. With the last argument, pointers go through it.
    static Engine::SceneObject *CreateObj(const Engine::SceneObject &aTemplate, Engine::Transform *aParent,
                                          bool aSetOtherCanvas);
    /// To the parent's origin, unscaled, but turned as it was.
    static void SetParent(Engine::Transform &aChild, Engine::Transform *aParent);

    /// The object's movement of that name; without a name, that of a kind: 1 moves, 2 fades, 3 scales, 4 turns, 6
    /// resizes.
    static UITweener *GetTweener(const Engine::SceneObject &aObject, int32_t aTweenType, const std::string &aName);
};
}
