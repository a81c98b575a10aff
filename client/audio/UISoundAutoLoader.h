#pragma once

#include "client/audio/AudioEventTrigger.h"

/// Goes along with an `AudioEventTrigger` of an effect on the same object, whose sounds begin by themselves: this can
/// begin them anew, and end them.
class UISoundAutoLoader : public Engine::Component
{
public:
    struct AudioInfo
    {
        std::string audioId;
        float delayTime = 0;
        bool isLoop = false;
    };
    /// For tools; nobody plays them.
    std::vector<AudioInfo> audioInfo;
    /// Whether the sounds end when the object is switched off. Otherwise they ring out.
    bool stopAudio = false;

    void PlayAudio();
    void StopAudio();

    void OnDisable() override;

private:
    AudioEventTrigger *Trigger();

    Engine::Ref<AudioEventTrigger> m_audioEventTrigger;
};
