#pragma once

#include "client/audio/AudioEventTrigger.h"
#include "client/ui/widgets/PressScale.h"
#include "engine/ui/Button.h"

/// The game's button: sounds when it is pressed and let go, and can shrink and swell meanwhile.
class QuillButton : public Engine::Pressable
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

    void Press() override;
    void PlayAudio(bool aIsOnPointerDown);
    /// Those that were added while the game runs.
    void RemoveAllListner() { onClick.Clear(); }

    void OnSubmit() override { Submit(true); }
    void OnPointerDown(Engine::PointerEvent &aEvent) override;
    void OnPointerUp(Engine::PointerEvent &aEvent) override;
    void OnDisable() override;

protected:
    bool CanPress() const override { return Pressable::CanPress() && playSound; }

private:
    PressScale mPressScale;
};
