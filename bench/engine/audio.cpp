/*
 * Times the audio engine against plain work that bounds it: mixing long music beside libsndfile
 * decoding it, mixing short sounds beside a bare sum, loading a bank beside reading its files, and
 * posting events beside playing voices. Each measure gives Compare two callables and an aim, and
 * main joins the answers with &=, so a missed aim doesn't keep the later measures from running.
 * ReadFile has to be set before them, as the bank is asked for by name and not by path.
 */
#include "engine/audio/SoundEngine.h"

#include "engine/audio/Mixer.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/scene/Frame.h"
#include "support/Compare.h"

#include <sndfile.h>

using namespace Engine;

namespace
{
const std::filesystem::path FOLDER = std::filesystem::path(SAMPLE_CONTENT) / "audio";
constexpr int BLOCK = 1024; // samples, as the loudspeakers ask for them

/// A file from beginning to end and again, as libsndfile gives it.
class Bare
{
public:
    explicit Bare(const std::string &aName) : mFile(sf_open((FOLDER / aName).c_str(), SFM_READ, &mInfo)) {}
    ~Bare() { sf_close(mFile); }

    // A short read means that the end is reached: the rest of the buffer stays zero and the next
    // call begins the file again. The count has to be at least 1, since the first value is handed
    // on.
    void Read(sf_count_t aCount)
    {
        std::vector<float> values(size_t(aCount * mInfo.channels));
        if (sf_readf_float(mFile, values.data(), aCount) < aCount) sf_seek(mFile, 0, SEEK_SET);
        Keep(values.front());
    }
    void ReadAll() { Read(mInfo.frames); }
    int Rate() const { return mInfo.samplerate; }

private:
    // Declared above mFile, so it is zeroed before sf_open fills it; the other way round its
    // initialiser would wipe the rate and the channels.
    SF_INFO mInfo{};
    SNDFILE *mFile;
};

/// Music that is read while it plays.
bool MixLong(int aCount)
{
    const auto sound = SoundFile::Read(Files::Read(FOLDER / "sea.ogg"));
    Mixer mixer;
    // Held by pointer, as a Bare copied while the vector grows would close its file twice.
    std::vector<std::unique_ptr<Bare>> files;
    for (int i = 0; i < aCount; ++i)
    {
        mixer.Play(sound, true, 0.01f, 1);
        files.push_back(std::make_unique<Bare>("sea.ogg"));
    }
    std::vector<Sample> samples(BLOCK);
    const auto read = [&]
    {
        // As many frames as the file needs for one block of the mixer: at half the mixer's rate,
        // 1024 / 2 = 512.
        for (const auto &file : files) file->Read(BLOCK * file->Rate() / Mixer::RATE);
    };
    return Compare({.Work = std::to_string(aCount) + " pieces of music: a sample of each",
                    .Ours = [&] { mixer.Mix(samples); },
                    .BoundName = "libsndfile reading them",
                    .Bound = read,
                    .Aim = 1.3,
                    .Count = double(aCount) * BLOCK});
}

/// Short sounds, which lie decoded in the memory.
bool MixShort(const std::string &aWork, float aPitch, double aAim)
{
    constexpr int COUNT = 100;
    const auto sound = SoundFile::Read(Files::Read(FOLDER / "cannon.ogg"));
    Mixer mixer;
    for (int i = 0; i < COUNT; ++i) mixer.Play(sound, true, 0.01f, aPitch);
    std::vector<Sample> samples(BLOCK), source(BLOCK, 0.5f);
    const auto add = [&]
    {
        for (int i = 0; i < COUNT; ++i)
        {
            for (size_t j = 0; j < samples.size(); ++j) samples[j] = samples[j] + source[j] * 0.01f;
            Keep(samples.front());
        }
    };
    return Compare({.Work = aWork,
                    .Ours = [&] { mixer.Mix(samples); },
                    .BoundName = "adding them up",
                    .Bound = add,
                    .Aim = aAim,
                    .Count = double(COUNT) * BLOCK});
}

bool LoadBank()
{
    const auto load = []
    {
        bool isDone = false;
        // The callback writes to a local, so load may not return before it has come.
        SoundEngine::LoadBankAsync("SFX_bank", [&](bool) { isDone = true; });
        while (!isDone) Frame::Run(0);
        SoundEngine::UnloadBank("SFX_bank");
    };
    const auto read = []
    {
        for (const char *name : {"bell", "cannon", "chest", "close", "coin", "coins", "hit", "meow", "open", "rank",
                                 "sinking", "tap-1", "tap-2"})
            Bare(std::string(name) + ".ogg").ReadAll();
    };
    return Compare({.Work = "a bank of 13 sounds",
                    .Ours = load,
                    .BoundName = "libsndfile reading them",
                    .Bound = read,
                    .Aim = 1.3});
}

bool PostEvents()
{
    constexpr int COUNT = 100;
    SoundEngine::OpenBank("SFX_bank");
    const auto sound = SoundFile::Read(Files::Read(FOLDER / "tap-1.ogg"));
    const auto post = []
    {
        for (int i = 0; i < COUNT; ++i) SoundEngine::Post("UI_Tap", nullptr);
        SoundEngine::StopAll();
        Frame::Run(0.02);
    };
    const auto miss = []
    {
        for (int i = 0; i < COUNT; ++i) SoundEngine::Post("Nothing", nullptr);
    };
    Mixer mixer;
    // A fiftieth of a second, as long as the frame of 0.02 in post.
    std::vector<Sample> samples(Mixer::RATE / 50);
    const auto play = [&]
    {
        int32_t voice = 0;
        for (int i = 0; i < COUNT; ++i) voice = mixer.Play(sound, false, 1, 1);
        // Walks back from the last voice, which takes for granted that Play numbers them in a row:
        // after 100 come 99, 98 and so on.
        for (int i = 0; i < COUNT; ++i) mixer.Stop(voice - i);
        mixer.Mix(samples);
    };
    // Nothing here turns it on again, so a measure added after PostEvents would run with the
    // console off.
    Console::Enabled = false;
    bool isFast = Compare({.Work = "an event, stopped at once",
                           .Ours = post,
                           .BoundName = "its voice alone",
                           .Bound = play,
                           .Aim = 2,
                           .Count = COUNT});
    isFast &= Compare({.Work = "an event that no bank has",
                       .Ours = miss,
                       .BoundName = "one with a sound",
                       .Bound = post,
                       .Aim = 1,
                       .Count = COUNT});
    SoundEngine::UnloadBank("SFX_bank");
    return isFast;
}
}

int main()
{
    SoundEngine::ReadFile = [](const std::string &aName) { return Files::Read(FOLDER / aName); };
    bool reached = MixLong(100);
    // The bound keeps 1,000 files open at once, which the system's limit on open files has to
    // allow.
    reached &= MixLong(1000);
    reached &= MixShort("100 short sounds: a sample of each", 1, 5);
    reached &= MixShort("100 of another pitch", 1.1f, 20);
    reached &= LoadBank();
    reached &= PostEvents();
    return reached ? 0 : 1;
}
