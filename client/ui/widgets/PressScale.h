#pragma once

#include "client/ui/tween/ValueTweens.h"

/// Plays the `TweenScale` of a control's object, from its beginning, if there is one.
inline void BeginPressScale(const Engine::SceneObject &aObject)
{
    auto *tween = aObject.Get<Quillmark::UI::TweenScale>();
    if (!tween) return;
    tween->ResetToBeginning();
    tween->Play(true, "", true);
}

inline void EndPressScale(const Engine::SceneObject &aObject)
{
    auto *tween = aObject.Get<Quillmark::UI::TweenScale>();
    if (!tween) return;
    tween->Stop();
    tween->ResetToBeginning();
}
