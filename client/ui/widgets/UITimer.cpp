/*
 * Counts time while its object is enabled and calls one hook when the delay has passed and another
 * when the duration after it is over. Enabling and disabling both go through Begin, so no run
 * inherits flags or time from the last.
 */
#include "client/ui/widgets/UITimer.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description = Describe<UITimer, Component>("Quillmark.UI.UITimer")
                                    .Members<&UITimer::delayTime, &UITimer::duration, &UITimer::ignoreTimeScale,
                                             &UITimer::disableObjWhenDurationDone>();

void UITimer::Begin()
{
    timer = 0;
    actived = show = durationDone = false;
}

void UITimer::OnEnable()
{
    Begin();
    OnEnable0();
    // Without a delay it appears in this very call, not an update later. OnEnable0 may have shown
    // it or switched it off already.
    if (IsActive() && !actived && delayTime <= 0) Showable();
}

void UITimer::OnDisable()
{
    Begin();
    OnDisable0();
}

void UITimer::OnUpdate()
{
    timer += ignoreTimeScale ? Time::UnscaledDelta() : Time::Delta();
    const auto now = float(timer);
    // With a delay of 1 and a duration of 2 it appears at the first update from 1 s on and ends at
    // the first one past 3 s.
    if (!actived && now >= delayTime) Showable();
    // The hook may have switched it off.
    if (IsActive() && !durationDone && duration > 0 && now > delayTime + duration) DisShowable();
}

void UITimer::Showable()
{
    actived = show = true;
    OnShowable();
}

void UITimer::DisShowable()
{
    show = false;
    durationDone = true;
    OnDisShowable();
    // Unless the hook has done so, which may have begun it anew.
    if (disableObjWhenDurationDone && durationDone) Owner().SetActive(false);
}
}
