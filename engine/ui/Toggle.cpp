/*
 * Holds a state and shows it by switching `Mark`. Clicks and submits both end in `SetOn`, which
 * tells of a change; `ShowOn` does the same in silence.
 */
#include "engine/ui/Toggle.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto toggle = Describe<Toggle, Selectable>("Engine.Toggle")
                               .Members<&Toggle::Mark, &Toggle::OnChanged, &Toggle::ShowOn>()
                               .Property<&Toggle::IsOn, &Toggle::SetOn>();

void Toggle::SetOn(bool aOn)
{
    // Has to be compared before `ShowOn` overwrites it.
    const bool isNew = mIsOn != aOn;
    ShowOn(aOn); // even if it is so already: `Mark` may be new
    if (isNew) Announce(OnChanged, aOn);
}

void Toggle::ShowOn(bool aOn)
{
    mIsOn = aOn;
    if (Mark) Mark->SetActive(aOn);
}

void Toggle::OnPointerClick(PointerEvent &aEvent)
{
    if (aEvent.IsMain()) OnSubmit();
}

void Toggle::OnSubmit()
{
    if (IsActive() && CanInteract()) SetOn(!mIsOn);
}

void Toggle::OnEnable()
{
    Selectable::OnEnable();
    // Brings `Mark` in line with the stored state.
    ShowOn(mIsOn);
}
}
