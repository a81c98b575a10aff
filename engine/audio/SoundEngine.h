#pragma once

#include "engine/audio/SoundBank.h"
#include "engine/core/Delegate.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
/// What can be told of a playing event, a bit each.
enum class ESoundNews : uint32_t
{
    ENDED = 1 << 0, // all that it began has
    /// A sound has begun that will last so long.
    DURATION = 1 << 1,
    MARKER = 1 << 2,
    // of music
    STARTED = 1 << 3,
    BEAT = 1 << 4,
    BAR = 1 << 5,
    ENTRY = 1 << 6, // a piece begins
    EXIT = 1 << 7,  // it is over, or another one follows
};

struct SoundNews
{
    ESoundNews Kind = ESoundNews::ENDED;
    uint32_t Playing = 0;
    std::string Event, Marker;
    /// In seconds.
    float Duration = 0;
};

class Mixer;

/// Plays what authors have put into banks: the game tells events by name, and sets what their sounds depend on. Main
/// thread only.
class SoundEngine
{
public:
    /// Gives a bank, "SFX_bank.bank", or a file that one names. Throws where there is none.
    static std::function<Bytes(const std::string &aName)> ReadFile;

    /// Until then, and where there are none, the frame loop takes what would be heard.
    static void OpenSpeakers();
    static void CloseSpeakers();
    /// Hears each frame's samples, while the frame loop takes them.
    static Delegate<void(std::span<const Sample>)> OnMixed;

    /// One that is loaded stays as it is. False if it can't be read, which is logged.
    static bool LoadBank(const std::string &aName);
    /// With all that plays from it. False if it isn't loaded.
    static bool UnloadBank(const std::string &aName);
    static void UnloadAll();
    static bool HasBanks();
    /// Whether a loaded bank has it.
    static bool HasEvent(const std::string &aEvent);

    using Listener = Delegate<void(const SoundNews &aNews)>;
    /// Gives a number for what plays now, or 0 if no loaded bank has the event, which is logged. Loops end with their
    /// emitter. The listener hears the wanted kinds, in the engine's part of a frame.
    static uint32_t Post(const std::string &aEvent, SceneObject *aEmitter, uint32_t aWanted = 0,
                         const Listener &aListener = {});

    // All that this event has begun and that still plays. False if no loaded bank has the event.
    static bool Pause(const std::string &aEvent);
    static bool Resume(const std::string &aEvent);
    static bool Stop(const std::string &aEvent);
    /// Of all events, what would go on for good. The rest rings out.
    static void EndLoops();
    /// On that emitter.
    static bool Seek(const std::string &aEvent, SceneObject *aEmitter, double aSeconds);

    /// What sounds choose by: a state for all, a switch for one emitter.
    static void SetState(const std::string &aGroup, const std::string &aState);
    static void SetSwitch(const std::string &aGroup, const std::string &aSwitch, SceneObject *aEmitter);
    static void SetParameter(const std::string &aName, float aValue);

    static void MuteMusic(bool aMuted);
    /// All stands still until the call to wake. Of what is posted meanwhile, only loops are heard then.
    static void Suspend();
    static void Wake();

    /// For sounds that come from elsewhere, such as a movie's.
    static Mixer &Output();
    /// Seconds from where a sound is mixed to where it is heard.
    static double Delay();
};
}
