/*
 * Adds sounds, animator triggers and a scale tween to a pressable button. Pressing down begins
 * them only if the button can be pressed; Press asks again before it raises onClick.
 */
#include "client/ui/widgets/QuillButton.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<QuillButton, Selectable>("QuillButton")
        .Members<&QuillButton::onClick, &QuillButton::playSound, &QuillButton::isPlayTweenScale,
                 &QuillButton::strAudioId, &QuillButton::Press, &QuillButton::RemoveAllListner>();

void QuillButton::Press()
{
    if (CanPress()) onClick.Raise();
}

void QuillButton::PlayAudio(bool aIsOnPointerDown)
{
    if (auto *trigger = Owner().Get<AudioEventTrigger>()) trigger->PlayAudio(0, aIsOnPointerDown);
}

void QuillButton::OnPointerDown(PointerEvent &aEvent)
{
    Selectable::OnPointerDown(aEvent);
    if (!aEvent.IsMain() || !CanPress()) return;
    Owner().Send("OfferTrigger", "OnPointerDown"); // an animator on it may go by that
    PlayAudio(true);
    if (isPlayTweenScale) mPressScale.Begin(Owner());
}

// Does not ask CanPress, so that a button which was blocked while held still ends its tween. End
// does nothing if none was begun.
void QuillButton::OnPointerUp(PointerEvent &aEvent)
{
    Selectable::OnPointerUp(aEvent);
    if (!aEvent.IsMain()) return;
    PlayAudio(false);
    Owner().Send("OfferTrigger", "OnPointerUp");
    mPressScale.End();
}

void QuillButton::OnDisable()
{
    Selectable::OnDisable();
    mPressScale.End();
}
