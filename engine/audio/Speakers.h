#pragma once

#include "engine/audio/Mixer.h"

namespace Engine
{
/// The machine's loudspeakers: they take what the mixer gives, at their own pace.
class Speakers
{
public:
    /// They pause at first. Throws `std::runtime_error` if there are none.
    explicit Speakers(Mixer &aMixer);
    ~Speakers();
    Speakers(const Speakers &) = delete;

    void Pause(bool aPaused);

private:
    uint32_t mDevice = 0;
};
}
