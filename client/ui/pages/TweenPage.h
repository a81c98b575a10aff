#pragma once

#include "client/ui/tween/CompositeTweens.h"

namespace Quillmark::UI
{
class UIPageBase;

/// How a page comes and goes: the movements of its objects, some for the one, some for the other. Meanwhile no screen
/// reacts.
class TweenPage : public CompositeTween
{
public:
    /// Whose movements they are.
    std::vector<Engine::Ref<Engine::SceneObject>> tweenObjs;
    /// Filled when the page opens for the first time.
    Tweens openTween, closeTween;

    /// Until it has come or gone, no screen reacts.
    void Move(bool aIsOpening);

    void OnStart() override {}
    void OnUpdate() override;
    void OnDisable() override;

protected:
    void OnPlayStart() override;
    void OnPlayClose() override;
    void OnFactor(float aFactor, bool aIsFinished) override;
    void OnEnded() override;

private:
    void GatherTweens();

    Tweens mTempTweens; // that play now
    bool mIsMoving = false;
};
}
