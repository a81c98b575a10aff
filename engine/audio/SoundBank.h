#pragma once

#include "engine/audio/SoundFile.h"
#include "engine/core/Maths.h"
#include "engine/core/Task.h"

#include <functional>
#include <map>

namespace Engine
{
/// How a sound follows a parameter, which the game sets: points from the parameter's value to a factor, and straight
/// between them.
struct SoundParameter
{
    std::string Name;
    std::vector<Vector2> Volume, Pitch;
};

/// Something that can be heard: one of some files, by chance; or another sound, by what the game has chosen.
struct Sound
{
    std::vector<std::string> Files;

    /// The group whose state chooses, or whose switch does: states are the whole game's, switches each emitter's own.
    std::string State, Switch;
    /// Names of sounds in the same bank, by state or switch. "" is for all others; where nothing fits, there is
    /// silence.
    std::map<std::string, std::string> Choices;

    float Volume = 1, Pitch = 1;
    /// Goes on until it is stopped. A choice that loops follows what is chosen.
    bool Loops = false;
    /// Is silent while music is muted.
    bool IsMusic = false;
    /// So many may be heard at once, and the oldest makes room; 0: `MOST`.
    int32_t Limit = 0;
    static constexpr int32_t MOST = 100; // nobody tells more apart
    /// Seconds.
    float FadeIn = 0, FadeOut = 0;
    /// With a Far above 0, it comes from where its emitter is: as loud as ever up to the one distance from the
    /// `AudioListener`, and not to be heard from the other one on.
    float Near = 0, Far = 0;
    std::vector<SoundParameter> Parameters;
    /// Seconds that its volume takes to follow them.
    float Glide = 0;

    /// Beats a minute, and beats of a bar: for who wants to hear of them.
    float Tempo = 0;
    int32_t Bar = 4;
    /// Moments with a name, in seconds.
    std::map<std::string, float> Markers;
};

/// What happens when the game tells an event: sounds of the bank begin and end.
struct SoundEvent
{
    std::vector<std::string> Play, Stop;
};

/// Sounds that are loaded together, with the events that they answer. They are written as JSON:
///
///   {
///     "Events": { "Click": { "Play": ["click"] } },
///     "Sounds": { "click": { "Files": ["click-1.ogg", "click-2.ogg"], "Volume": 0.6 } }
///   }
struct SoundBank
{
    std::map<std::string, SoundEvent> Events;
    std::map<std::string, Sound> Sounds;

    /// Gives a file that stands beside the bank, on any thread.
    using Reader = std::function<Bytes(const std::string &aName)>;
    /// Throws `JsonError` that names the place.
    static std::shared_ptr<const SoundBank> Read(std::string_view aText, const Reader &aReadFile);

    // Its steps: the text names the files, and each of them is read by itself, beside the frames.
    static std::shared_ptr<SoundBank> ReadText(std::string_view aText);
    Reader ReadFile{};
    void BeginAll() const;
    /// One after the other: begins the next one if those before it are read. True once all are.
    bool ReadOn() const;
    /// Waits for all, and throws for the first one that can't be read.
    void CheckFiles() const;
    /// Waits for that one. None if it can't be read.
    std::shared_ptr<const SoundFile> File(const std::string &aName) const;

    using Reading = Task<std::shared_ptr<const SoundFile>>;
    /// The files that its sounds name; none where it hasn't been begun.
    mutable std::map<std::string, std::shared_ptr<Reading>> Files{};

private:
    Reading &Begin(const std::string &aFile) const;
};
}
