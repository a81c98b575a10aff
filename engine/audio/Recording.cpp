/*
 * Writes each block that the sound engine has mixed to a 16-bit stereo file at the mixer's rate.
 * Failed writes don't throw: the destructor tells of them.
 */
#include "engine/audio/Recording.h"

#include "engine/audio/Mixer.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Console.h"

#include <sndfile.h>

namespace Engine
{
Recording::Recording(const std::filesystem::path &aFile)
{
    SF_INFO info{};
    info.samplerate = Mixer::RATE;
    info.channels = 2;
    info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    mFile = sf_open(aFile.c_str(), SFM_WRITE, &info);
    if (!mFile) throw std::runtime_error(aFile.string() + " can't be written: " + sf_strerror(nullptr));
    SoundEngine::OnMixed += Bind(this, &Recording::Write);
}

Recording::~Recording()
{
    // Has to come first, or Write could still be called with a closed file.
    SoundEngine::OnMixed -= Bind(this, &Recording::Write);
    if (sf_error(mFile)) Console::Error(std::string("the recording is not complete: ") + sf_strerror(mFile));
    sf_close(mFile);
}

void Recording::Write(std::span<const Sample> aSamples)
{
    // Left and Right lie side by side as libsndfile wants them; it counts pairs here, not floats.
    if (!aSamples.empty()) sf_writef_float(mFile, &aSamples.front().Left, sf_count_t(aSamples.size()));
}
}
