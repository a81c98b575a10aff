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
    /// Says where a bank, "SFX_bank.bank", or a file lies that one names. Without it, the name says it.
    static std::function<std::string(const std::string &aName)> FindFile;
    /// Gives what lies there, on any thread. Throws if there is nothing.
    static SoundBank::Reader ReadFile;

    /// Until then, and where there are none, the frame loop takes what would be heard.
    static void OpenSpeakers();
    static void CloseSpeakers();
    /// Hears each frame's samples, while the frame loop takes them.
    static Delegate<void(std::span<const Sample>)> OnMixed;

    /// One that is open stays as it is, until as many have unloaded it. False if it can't be read, which is logged. Its
    /// files are read while the frames go on. Whoever plays one sooner waits for that one; one that can't be read is
    /// silent, and logged.
    static bool OpenBank(const std::string &aName);
    /// The same, faster. In a later frame, the listener hears whether all its files could be read: else it isn't open.
    static void LoadBankAsync(const std::string &aName, const Delegate<void(bool aIsLoaded)> &aOnLoaded);
    /// What is not loaded yet won't be, and nobody hears of it.
    static void StopLoading();
    /// With all that plays from it, unless others have loaded it too. False if it isn't loaded.
    static bool UnloadBank(const std::string &aName);
    /// A bank is about to go.
    static Delegate<void()> OnUnload;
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
    static void StopAll();
    static void StopAll(SceneObject *aEmitter);
    /// On that emitter.
    static bool Seek(const std::string &aEvent, SceneObject *aEmitter, double aSeconds);
    /// What was posted under that number, to a fraction of its length.
    static void Seek(uint32_t aPlaying, double aFraction);

    /// What sounds choose by: a state for all, a switch for one emitter.
    static void SetState(const std::string &aGroup, const std::string &aState);
    static void SetSwitch(const std::string &aGroup, const std::string &aSwitch, SceneObject *aEmitter);
    /// Whether a loaded sound goes by that state of the group, or by a switch that has the state's name.
    static bool HasChoice(const std::string &aGroup, const std::string &aState);
    static void SetParameter(const std::string &aName, float aValue);
    /// Groups, states and switches have numbers too. The name is none if no loaded bank has such a one.
    static uint32_t NumberOf(std::string_view aName);
    static std::string NameOf(uint32_t aNumber);

    static void MuteMusic(bool aMuted);
    /// All that was set by these.
    static void ForgetChoices();
    /// All stands still until the call to wake. Of what is posted meanwhile, only loops are heard then.
    static void Suspend();
    static void Wake();
    static bool IsSuspended();

    /// For sounds that come from elsewhere, such as a movie's.
    static Mixer &Output();
    /// Seconds from where a sound is mixed to where it is heard.
    static double Delay();
};
}
