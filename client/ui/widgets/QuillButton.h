#pragma once

#include "client/audio/AudioEventTrigger.h"
#include "engine/scene/Event.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Selectable.h"

/// The game's button: sounds when it is pressed and let go, and can shrink and swell meanwhile.
class QuillButton : public Engine::Selectable, public Engine::IPointerClick, public Engine::ISubmit
{
public:
    using ButtonClickedEvent = Engine::Event<>;
    ButtonClickedEvent onClick;
    /// Otherwise it takes no press at all.
    bool playSound = true;
    /// Plays the `TweenScale` on its object while it is pressed.
    bool isPlayTweenScale = false;
    /// Nobody plays it.
    std::string strAudioId;

    void Press();
    void PlayAudio(bool aIsOnPointerDown);
    /// Those that were added while the game runs.
    void RemoveAllListner() { onClick.Clear(); }

    void OnPointerClick(Engine::PointerEvent &aEvent) override;
    void OnSubmit() override;
    void OnPointerDown(Engine::PointerEvent &aEvent) override;
    void OnPointerUp(Engine::PointerEvent &aEvent) override;

private:
    bool CanPress() const { return IsActive() && CanInteract() && playSound; }
    Engine::Routine ShowPress();
};
