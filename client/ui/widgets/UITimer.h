#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::UI
{
/// The base of things that appear some time after their object is switched on, and go again after a while. Each time it
/// is switched on, that begins anew.
class UITimer : public Engine::Component
{
public:
    /// In seconds, from when it is switched on.
    float delayTime = 0;
    /// In seconds, from when it appears; 0 for good.
    float duration = 0;
    /// Counts in real time.
    bool ignoreTimeScale = false;
    /// Switches its object off at the end.
    bool disableObjWhenDurationDone = true;

    void Showable();
    void DisShowable();

    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;

protected:
    virtual void OnEnable0() {}
    virtual void OnDisable0() {}
    virtual void OnDisShowable() {}
    virtual void OnShowable() {}

    /// Since it was last switched on: it has appeared; it is there now; its end has come.
    bool actived = false, show = false, durationDone = false;
    double timer = 0; // exact enough for days

private:
    void Begin();
};
}
