#pragma once

#include "client/ui/tween/ValueTweens.h"

/// The `TweenScale` of a control's object, if there is one: plays while the control is pressed.
class PressScale
{
public:
    void Begin(const Engine::SceneObject &aObject)
    {
        mTween = aObject.Get<Quillmark::UI::TweenScale>();
        if (!mTween) return;
        mTween->ResetToBeginning();
        mTween->Play(true, "", true);
    }
    /// Also if the control is hidden meanwhile: nobody lets go of it then.
    void End()
    {
        const Engine::Ref tween = std::exchange(mTween, nullptr);
        if (!tween) return;
        tween->Stop();
        tween->ResetToBeginning();
    }

private:
    Engine::Ref<Quillmark::UI::TweenScale> mTween;
};
