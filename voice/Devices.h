#pragma once

#include "SoundFile.h"

/// What hears the player.
class Microphone
{
public:
    /// With a file, that is heard instead, from its beginning and then silence. Throws `Refusal`.
    static std::unique_ptr<Microphone> Open(const std::string &aFile);
    virtual ~Microphone() = default;

    /// All since the last call.
    virtual std::vector<float> Hear() = 0;
    virtual void Pause(bool aPaused) = 0;
};

/// What the player hears.
class Loudspeakers
{
public:
    /// With a file, all is written there instead. Where there are none, time goes by all the same. Throws `Refusal`.
    static std::unique_ptr<Loudspeakers> Open(const std::string &aFile);
    virtual ~Loudspeakers() = default;

    /// How many samples they can take now.
    virtual size_t Room() = 0;
    virtual void Play(std::span<const float> aSamples) = 0;
    /// All that they took has been heard.
    virtual bool IsSilent() = 0;
    virtual void Pause(bool aPaused) = 0;
};
