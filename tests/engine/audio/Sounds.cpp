/*
 * Checks sounds all the way from the bank or clip they are read from to the samples that come out.
 * Many tests go through the fixture: a map of files stands in for the disk, frames of game time
 * are run, and the height of the last mixed sample tells which sounds are playing, since the files
 * have constant levels that add up. Others drive a Mixer of their own and look at whole rows of
 * samples, or open one of SDL's drivers, so that the loudspeakers and not the frames ask for
 * samples. The sound engine is shared by the tests, so the fixture unloads its banks after each.
 */
#include "engine/assets/AssetKind.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Mixer.h"
#include "engine/audio/Recording.h"
#include "engine/audio/SoundEngine.h"
#include "engine/audio/SoundMemory.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/WaitUntil.h"
#include "tests/support/Wave.h"

#include <atomic>
#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <thread>

using namespace Engine;

namespace
{
// The result takes a time in seconds and gives a sine of so many hertz, with aHeight as its peak.
// It holds copies of both numbers, so it may outlive the call.
std::function<double(double)> Tone(double aFrequency, double aHeight)
{
    return [=](double aTime) { return aHeight * std::sin(aTime * 2 * M_PI * aFrequency); };
}

class Sounds : public testing::Test
{
protected:
    Sounds()
    {
        // A file's name is its level in hundredths, which is also the unit of Hear. So a result of
        // 30 can be read as 10 and 20 together, or as the file 30 alone. Each lasts half a second.
        for (const int percent : {10, 20, 30}) mFiles[std::to_string(percent)] = Level(percent / 100., 0.5);
        mFiles["long"] = Level(0.25, 7); // too long to be decoded beforehand
        // A missing file is an exception here, and its text is what the engine's log line about
        // the bank ends with; AreLoadedWhileTheFramesGoOn waits for those very words.
        SoundEngine::ReadFile = [this](const std::string &aName)
        {
            const auto file = mFiles.find(aName);
            if (file == mFiles.end()) throw std::runtime_error("there is no " + aName);
            return file->second;
        };
        // Just the last sample of a mix is kept, so tests see the level at the end of a frame and
        // not what happened within it. An empty mix counts as silence.
        SoundEngine::OnMixed = [this](std::span<const Sample> aSamples)
        { mLast = aSamples.empty() ? Sample{} : aSamples.back(); };
    }
    ~Sounds() override
    {
        // Loading stops first, so that no bank can still arrive behind the loop below. A bank
        // opened twice has to be unloaded twice, hence the inner loop, which goes on until
        // UnloadBank returns false. The map also holds plain sound files; their names are tried as
        // well and simply end the inner loop.
        SoundEngine::StopLoading();
        for (const auto &[name, content] : mFiles)
            while (SoundEngine::UnloadBank(name.substr(0, name.find('.')))) continue;
        Hear(1);
        Scene::EndAll();
    }

    // The text is stored under the name with ".bank" added, because that is the file the engine
    // asks for when it opens a bank. False means that the bank was refused.
    bool Load(const std::string &aName, const std::string &aText)
    {
        mFiles[aName + ".bank"] = Bytes(aText.begin(), aText.end());
        return SoundEngine::OpenBank(aName);
    }
    /// What is heard after so much time, in hundredths.
    int Hear(double aSeconds)
    {
        // Time passes in frames of 0.05 s. The small limit absorbs what repeated subtraction
        // leaves over; compared with 0, a rest of 1e-17 would cost one more frame and shift the
        // timings the tests count on.
        for (double left = aSeconds; left > 1e-9; left -= 0.05) Frame::Run(0.05);
        // This holds for sounds without a direction. Where the two sides are to differ, as in
        // ComeFromTheirPlace, a test has to run the frames itself and look at mLast.
        EXPECT_EQ(mLast.Left, mLast.Right);
        return int(std::lround(mLast.Left * 100));
    }

    // Returns once the loudspeakers have taken over the mixing. Until then each frame mixes by
    // itself and calls OnMixed; the first frame that passes without such a call ends the loop. SDL
    // reads the driver's name from the environment, so it has to be set before the opening.
    static void OpenSpeakers(const char *aDriver)
    {
        setenv("SDL_AUDIODRIVER", aDriver, 1);
        SoundEngine::OpenSpeakers();
        bool isMixing = true; // until they have opened
        // It is kept under a name so that the same delegate can be taken off again. That must
        // happen before the return, since it refers to a local variable. It is added with += so
        // that the fixture's own listener stays.
        const Delegate<void(std::span<const Sample>)> listener = [&](std::span<const Sample>) { isMixing = true; };
        SoundEngine::OnMixed += listener;
        while (std::exchange(isMixing, false)) Frame::Run(0.01);
        SoundEngine::OnMixed -= listener;
    }

    std::map<std::string, Bytes> mFiles;
    Sample mLast;
};

// The bank most of the numbers below come from. "two" plays the file 20 at half volume, so it
// counts 10, and Near scales that from nothing at 0 to all of it at 10; until Near is set it has
// no effect. An empty name among the choices, as in "city", is taken when no other fits. "music"
// loops whatever it has chosen, while "horn" chooses the same "sea" but plays it once.
constexpr const char *BANK = R"({
    "Events": {
        "One": { "Play": ["one"] }, "Both": { "Play": ["one", "two"] },
        "Wind": { "Play": ["wind"] }, "Winds": { "Play": ["wind", "wind"] }, "Calm": { "Stop": ["wind"] }, "Hum": { "Play": ["hum"] },
        "Music": { "Play": ["music"] }, "City": { "Play": ["city"] }, "Step": { "Play": ["step"] },
        "Horn": { "Play": ["horn"] }
    },
    "Sounds": {
        "one": { "Files": ["10"] },
        "two": { "Files": ["20"], "Volume": 0.5, "Parameters": [{ "Name": "Near", "Volume": [[0, 0], [10, 1]] }] },
        "wind": { "Files": ["10"], "Loops": true, "Limit": 1 },
        "hum": { "Files": ["10"], "Loops": true, "Glide": 1, "Parameters": [{ "Name": "Hush", "Volume": [[0, 1], [1, 0]] }] },
        "music": { "State": "Place", "Choices": { "Sea": "sea", "City": "city" }, "Loops": true, "IsMusic": true },
        "sea": { "Files": ["long"], "IsMusic": true },
        "city": { "Switch": "City", "Choices": { "Night": "wind", "": "night" } },
        "night": { "Files": ["30"], "Loops": true, "FadeIn": 1 },
        "horn": { "State": "Place", "Choices": { "Sea": "sea" }, "Parameters": [{ "Name": "Near", "Volume": [[0, 0], [10, 1]] }] },
        "step": { "Files": ["30"], "Markers": { "heel": 0.1 }, "Tempo": 240 }
    }
})";
}

TEST_F(Sounds, AreHeardUntilTheyEnd)
{
    ASSERT_TRUE(Load("Sfx", BANK));
    EXPECT_NE(SoundEngine::Post("One", nullptr), 0u);
    EXPECT_EQ(Hear(0.1), 10);
    SoundEngine::Post("Both", nullptr);
    EXPECT_EQ(Hear(0.1), 30) << "10 twice, and half of 20";
    SoundEngine::SetParameter("Near", 2.5f);
    // One frame is left for a changed volume to settle before the next one is measured. The same
    // pause comes after the other changes in these tests.
    Hear(0.05);
    // 10 and 10 from "one" and 2.5 from "two" make 22.5, which is rounded to 23.
    EXPECT_EQ(Hear(0.05), 23) << "a quarter of that half";
    // By now 0.6 s have passed. The first "one" ended at 0.5, while the event Both, posted at 0.1,
    // is just at its last samples: 10 + 2.5, rounded to 13.
    EXPECT_EQ(Hear(0.3), 13) << "the first has ended";
    EXPECT_EQ(Hear(0.2), 0);

    SoundEngine::Post("Hum", nullptr);
    EXPECT_EQ(Hear(0.1), 10);
    SoundEngine::SetParameter("Hush", 1);
    // "hum" has a Glide of 1, so half a second after Hush is set to 1 its volume is about halfway
    // from 1 to 0.
    EXPECT_NEAR(Hear(0.5), 5, 1) << "it takes a second to follow";
    EXPECT_EQ(Hear(0.6), 0);
    // The hum loops, so it would go on unheard after its volume has reached 0.
    SoundEngine::Stop("Hum");
    SoundEngine::SetParameter("Hush", 0);

    SoundEngine::Post("One", nullptr);
    EXPECT_TRUE(SoundEngine::Pause("One"));
    // The wait is twice as long as the sound. That 0.3 s of it can still be heard after Resume
    // shows that a paused sound keeps its place.
    EXPECT_EQ(Hear(1), 0);
    EXPECT_TRUE(SoundEngine::Resume("One"));
    EXPECT_EQ(Hear(0.3), 10);
    SoundEngine::Suspend();
    // 0.3 s have been heard before this. Had the 5 s counted, nothing would be left; as they
    // don't, the next 0.1 s still lies within the half second.
    Hear(5);
    SoundEngine::Wake();
    EXPECT_EQ(Hear(0.1), 10) << "time stood still";
    EXPECT_TRUE(SoundEngine::Stop("One"));
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 0);
    EXPECT_FALSE(SoundEngine::Stop("Two"));

    // The expected line is announced before the call that causes it. Post reports the failure to
    // its caller as the id 0.
    const ExpectedLine line("no loaded sound bank has the event Two");
    EXPECT_EQ(SoundEngine::Post("Two", nullptr), 0u);
}

// Music is posted once and then follows each change of state or switch without being posted again.
TEST_F(Sounds, FollowWhatIsChosen)
{
    ASSERT_TRUE(Load("Music", BANK));
    SceneObject *player = SceneObject::Make("Player");
    SoundEngine::Post("Music", player);
    EXPECT_EQ(Hear(0.2), 0) << "no place is chosen yet";
    SoundEngine::SetState("Place", "Sea");
    Hear(0.05);
    EXPECT_EQ(Hear(0.1), 25);
    // "sea" lasts 7 s and doesn't loop by itself; "music" around it does. After more than 10 s it
    // is in its second round.
    EXPECT_EQ(Hear(10), 25) << "it begins again";
    SoundEngine::MuteMusic(true);
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 0);
    SoundEngine::MuteMusic(false);

    SoundEngine::SetState("Place", "City");
    Hear(0.05);
    // No switch has been set for the player, so "city" falls back on "night", the file 30 with a
    // fade-in of one second. Halfway through that it stands near 15.
    EXPECT_NEAR(Hear(0.5), 15, 1) << "it comes in slowly";
    EXPECT_EQ(Hear(2), 30);
    // A switch belongs to one emitter, here the player, whereas a state such as Place holds for
    // all. "Night" leads to "wind", which is the file 10.
    SoundEngine::SetSwitch("City", "Night", player);
    Hear(0.1);
    EXPECT_EQ(Hear(0.05), 10);
    // "None" is not among the choices of "music", so nothing is played, but the event stays alive
    // and picks up "Sea" again below.
    SoundEngine::SetState("Place", "None");
    Hear(0.1);
    EXPECT_EQ(Hear(0.05), 0);
    SoundEngine::SetState("Place", "Sea");
    Hear(0.1);
    DestroyNow(player);
    Hear(0.1);
    EXPECT_EQ(Hear(0.05), 0) << "nobody is there to play it";
}

// A sound that doesn't loop keeps the choice made when it was posted, here "sea" at 25, though
// "City" leads nowhere for it. Its volumes still follow: Near on the outer "horn" at 4 of 10 gives
// 25 × 0.4 = 10, and muting the music reaches it because the inner "sea" is marked as music.
TEST_F(Sounds, FollowVolumesToTheirEndWhateverIsChosenMeanwhile)
{
    ASSERT_TRUE(Load("Sfx", BANK));
    SoundEngine::SetParameter("Near", 10);
    SoundEngine::SetState("Place", "Sea");
    SoundEngine::Post("Horn", nullptr);
    EXPECT_EQ(Hear(0.1), 25);
    SoundEngine::SetState("Place", "City");
    EXPECT_EQ(Hear(0.1), 25);
    SoundEngine::SetParameter("Near", 4);
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 10);
    SoundEngine::MuteMusic(true);
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 0);
    // Both the parameter and the muting are dropped: with Near still at 4 it would be 10, and
    // still muted it would be 0.
    SoundEngine::ForgetChoices();
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 25);
    EXPECT_EQ(Hear(7), 0) << "it has ended";
}

TEST_F(Sounds, MakeRoomForTheirLikes)
{
    ASSERT_TRUE(Load("Sfx", BANK));
    // "wind" has a Limit of 1, so three posts sound like one: 10, not 30. Below, the event Winds
    // names it twice in one post, with the same result.
    for (int i = 0; i < 3; ++i) SoundEngine::Post("Wind", nullptr);
    Hear(0.05);
    EXPECT_EQ(Hear(3), 10);
    SoundEngine::Post("Winds", nullptr);
    Hear(0.05);
    EXPECT_EQ(Hear(3), 10);
    SoundEngine::Post("Calm", nullptr);
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 0);
    SoundEngine::Post("Wind", nullptr);
    // Unloading ends what the bank is playing; the wind loops and would not stop by itself. The
    // second call finds no bank left and returns false.
    EXPECT_TRUE(SoundEngine::UnloadBank("Sfx"));
    EXPECT_FALSE(SoundEngine::UnloadBank("Sfx"));
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 0);
}

TEST_F(Sounds, AreNoMoreThanAnybodyHears)
{
    std::string many = "\"wave\"";
    for (int i = 1; i < 10'000; ++i) many += ", \"wave\"";
    // One wave counts 0.1 × 0.01 = 0.001. Ten thousand of them would come to 10 in full, far above
    // the loudest a sample can be, while a result of 0.1 means that a hundred are mixed. A
    // thousand more posts don't change that.
    ASSERT_TRUE(Load("Sea", R"({ "Events": { "Sea": { "Play": [)" + many + R"(] }, "Wave": { "Play": ["wave"] } },
        "Sounds": { "wave": { "Files": ["10"], "Loops": true, "Volume": 0.01 } } })"));
    SoundEngine::Post("Sea", nullptr);
    EXPECT_EQ(Hear(0.1), 10) << "a hundred";
    for (int i = 0; i < 1000; ++i) SoundEngine::Post("Wave", nullptr);
    Hear(0.05);
    EXPECT_EQ(Hear(0.1), 10);
}

TEST_F(Sounds, TellWhatHappens)
{
    ASSERT_TRUE(Load("Sfx", BANK));
    std::string heard;
    const auto listen = [&](const SoundNews &aNews)
    {
        using enum ESoundNews;
        switch (aNews.Kind)
        {
        case DURATION: heard += "for " + std::to_string(int(aNews.Duration * 1000)); break;
        case MARKER: heard += " " + aNews.Marker; break;
        case BEAT: heard += " beat"; break;
        case BAR: heard += " bar"; break;
        case ENDED: heard += " end"; break;
        default: heard += " ?"; break;
        }
        // Posting from within a listener has to work while the engine is still handing out news.
        // The new sound has no listener, so it adds nothing to the text.
        if (aNews.Kind == ENDED && heard.size() < 100) SoundEngine::Post("One", nullptr); // in the middle of it
    };
    SoundEngine::Post("Step", nullptr, ~0u, listen);
    Hear(1);
    // At a tempo of 240 there is a beat every 0.25 s. In a sound of half a second they fall at 0,
    // together with the bar, and at 0.25; the heel lies between them at 0.1. The duration comes
    // first, in milliseconds.
    EXPECT_EQ(heard, "for 500 beat bar heel beat end");
    heard.clear();
    // With this mask only the end is told. From 0.4 on there is 0.1 s left, which passes within
    // the 0.15 s below.
    SoundEngine::Post("Step", nullptr, uint32_t(ESoundNews::ENDED), listen);
    SoundEngine::Seek("Step", nullptr, 0.4);
    Hear(0.15);
    EXPECT_EQ(heard, " end");
}

TEST_F(Sounds, KeepTheirPitchAtAnyRate)
{
    Mixer mixer;
    // The file's rate differs in general from the mixer's, so each mixed sample is compared with
    // the tone computed for its own time. A wrong step through the file would drift away from it
    // within a few waves.
    mixer.Play(SoundFile::Read(Wave(1, 44100, Tone(441, 0.5))), false, 1, 1);
    std::vector<Sample> samples(Mixer::RATE * 2);
    mixer.Mix(samples);
    double worst = 0;
    for (int i = 0; i < Mixer::RATE - 2; ++i)
        worst = std::max(worst, std::abs(samples[size_t(i)].Left - Tone(441, 0.5)(double(i) / Mixer::RATE)));
    EXPECT_LT(worst, 1e-3);
    EXPECT_EQ(samples.back(), Sample{});
    EXPECT_EQ(mixer.Played(1), std::nullopt);
}

// Keeps the greatest difference between neighbouring samples through pausing, seeking, changing
// the volume and stopping. `last` outlives each call of `hear`, so a jump between two mixes counts
// as well.
TEST_F(Sounds, NeverCrack)
{
    Mixer mixer;
    Sample last;
    float steepest = 0;
    const auto hear = [&](double aSeconds)
    {
        std::vector<Sample> samples(size_t(aSeconds * Mixer::RATE));
        mixer.Mix(samples);
        for (const Sample &sample : samples)
        {
            steepest = std::max(steepest, std::abs(sample.Left - last.Left));
            last = sample;
        }
        return last.Left;
    };
    // One wave per second: its peak of 0.5 is at 0.25 s and its lowest point at 0.75 s, so the
    // steps below happen where a sudden change would be largest.
    const auto swell = SoundFile::Read(Wave(4, Mixer::RATE, Tone(1, 0.5)));
    const int32_t voice = mixer.Play(swell, false, 1, 1);
    EXPECT_NEAR(hear(0.25), 0.5, 0.01);
    mixer.Pause(voice, true);
    EXPECT_EQ(hear(0.05), 0);
    const double paused = mixer.Played(voice).value();
    hear(1);
    EXPECT_EQ(mixer.Played(voice), paused);
    mixer.Pause(voice, false);
    EXPECT_GT(hear(0.05), 0.4);
    mixer.Seek(voice, 0.7); // to its lowest
    // The new place is told at once, before anything has been mixed from it.
    EXPECT_EQ(mixer.Played(voice), 0.7);
    EXPECT_LT(hear(0.05), -0.4);
    mixer.SetVolume(voice, 0.5f);
    hear(0.05);
    mixer.Stop(voice);
    EXPECT_EQ(hear(0.05), 0);
    EXPECT_EQ(mixer.Played(voice), std::nullopt);
    // The seek leads from above 0.4 to below -0.4. Spread in steps under 0.005 that takes more
    // than 160 samples; done at once it would be a single step of more than 0.8.
    EXPECT_LT(steepest, 0.005);

    const int32_t late = mixer.Play(SoundFile::Read(Level(0.5, 1)), false, 1, 1);
    mixer.Pause(late, true);
    EXPECT_EQ(hear(0.001), 0) << "nothing of it before it goes on";
    // Neither a place that is not a number nor one far beyond the end may upset the mixer. After
    // the second the voice has nothing left to play and is gone as soon as it goes on.
    mixer.Seek(late, NAN);
    mixer.Seek(late, 1e30);
    mixer.Pause(late, false);
    hear(0.1);
    EXPECT_EQ(mixer.Played(late), std::nullopt);
}

TEST_F(Sounds, AreTurnedDownTogetherWhereTheyWouldBeTooLoud)
{
    Mixer mixer;
    const auto tone = SoundFile::Read(Wave(1, Mixer::RATE, Tone(100, 0.8)));
    for (int i = 0; i < 2; ++i) mixer.Play(tone, false, 1, 1);
    std::vector<Sample> samples(Mixer::RATE / 2);
    mixer.Mix(samples);
    double worst = 0;
    // Only the second half is compared, which leaves the mixer time to turn the volume down. Two
    // tones of 0.8 add up to 1.6 and should come out as a tone of height 1. Merely cutting off the
    // peaks would fail: where the sum first reaches 1, the expected tone stands at 0.625.
    for (size_t i = samples.size() / 2; i < samples.size(); ++i)
        worst = std::max(worst, std::abs(samples[i].Left - Tone(100, 1)(double(i) / Mixer::RATE)));
    EXPECT_LT(worst, 0.05) << "it is still a tone";
}

TEST_F(Sounds, AreReadFromFilesOfAnyLoudness)
{
    // Both a short and a longer file are tried, as long ones are not decoded beforehand. Float
    // files can hold values outside -1 to 1, which are limited, and values that are no numbers,
    // which become silence.
    for (const double seconds : {0.5, 6.})
        for (const auto &[value, heard] : {std::pair(0.5, 0.5), {1.2, 1.}, {-1.2, -1.}, {double(NAN), 0.}})
        {
            Mixer mixer;
            const double level = value;
            const auto file = SoundFile::Read(Wave<float>(seconds, 8000, [=](double) { return level; }));
            mixer.Play(file, false, 1, 1);
            std::vector<Sample> samples(1000);
            mixer.Mix(samples);
            EXPECT_NEAR(samples.back().Left, heard, 0.05) << value << " for " << seconds;
        }
}

TEST_F(Sounds, AreRefusedIfNothingInThemCanBeDecoded)
{
    Bytes song;
    {
        SoundMemory<Bytes> memory(song);
        SF_INFO info{0, 8000, 1, SF_FORMAT_OGG | SF_FORMAT_VORBIS, 0, 0};
        const std::vector<float> silence(8000 * 6);
        sf_writef_float(memory.Open(SFM_WRITE, info).get(), silence.data(), std::ssize(silence));
    }
    // The undamaged song is read first, so that the failure at the end can only come from the
    // bytes changed below.
    EXPECT_EQ(SoundFile::Read(song)->Seconds(), 6);

    // How to decode it stands in its second page, which has a checksum from byte 22 on.
    const auto page = std::search(song.begin() + 1, song.end(), song.begin(), song.begin() + 4);
    // Ogg pages begin with the same four bytes, so the second page reaches up to the next place
    // where the song's first four are found.
    const auto end = std::search(page + 1, song.end(), song.begin(), song.begin() + 4);
    std::fill(page + 200, page + 210, 0);
    // The checksum is taken over the page with its own field set to zero. Without a new one the
    // decoder would pass over the page as damaged and never get to the spoilt bytes.
    std::fill_n(page + 22, 4, 0);
    uint32_t sum = 0;
    for (auto byte = page; byte != end; ++byte)
    {
        sum ^= uint32_t(*byte) << 24;
        // Ogg's CRC starts at 0 and works from the highest bit down: the sum moves one bit to the
        // left, and the polynomial is applied if the bit pushed out was 1.
        for (int bit = 0; bit < 8; ++bit) sum = sum << 1 ^ (sum >> 31) * 0x04c11db7;
    }
    // It is stored with its lowest byte first.
    for (int i = 0; i < 4; ++i) page[22 + i] = uint8_t(sum >> 8 * i);
    EXPECT_THROW(SoundFile::Read(song)->Open()->Seek(8000), std::runtime_error);
}

// One thread mixes without a break while this one calls the mixer's other methods. The remainders
// of i vary the file, the pausing and the place independently of each other. Nothing is checked
// inside the loop; at the end each voice has been stopped, so a further second must end in
// silence.
TEST_F(Sounds, CanBeAskedForWhileTheLoudspeakersTakeThem)
{
    Mixer mixer;
    const auto brief = SoundFile::Read(mFiles["10"]), lengthy = SoundFile::Read(mFiles["long"]);
    std::atomic<bool> isOver = false;
    std::thread speakers(
        [&]
        {
            std::vector<Sample> samples(1024);
            while (!isOver) mixer.Mix(samples);
        });
    for (int i = 0; i < 300; ++i)
    {
        const int32_t voice = mixer.Play(i % 2 ? brief : lengthy, i % 3 == 0, 0.1f, 1.5f);
        mixer.Pause(voice, i % 5 == 0);
        mixer.Seek(voice, 0.1 * (i % 7));
        mixer.SetVolume(voice, 0.2f);
        mixer.Played(voice);
        mixer.Stop(voice);
    }
    isOver = true;
    speakers.join();
    std::vector<Sample> rest(Mixer::RATE);
    mixer.Mix(rest);
    EXPECT_EQ(rest.back(), Sample{});
}

TEST_F(Sounds, ComeFromTheLoudspeakersAtTheirOwnPace)
{
    ASSERT_TRUE(Load("Sfx", BANK));
    OpenSpeakers("dummy");
    bool hasEnded = false;
    // The dummy driver takes samples in real time without a device. From 0.45 on 0.05 s are left,
    // which ten seconds of game time in one frame must not use up.
    SoundEngine::Post("One", nullptr, uint32_t(ESoundNews::ENDED), [&](const SoundNews &) { hasEnded = true; });
    SoundEngine::Seek("One", nullptr, 0.45);
    Frame::Run(10);
    EXPECT_FALSE(hasEnded) << "the game's time is not theirs";
    WaitUntil([&] { return hasEnded; }, [] { Frame::Run(0.01); });
    SoundEngine::CloseSpeakers();
}

TEST_F(Sounds, PauseWithoutACrack)
{
    const Folder folder;
    const std::filesystem::path file = folder / "heard";
    setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
    ASSERT_TRUE(Load("Sfx", BANK));
    SoundEngine::Post("Hum", nullptr);
    OpenSpeakers("disk");
    const auto hear = [&]
    {
        // Waits by the amount SDL's disk driver has written, not by the clock, so each stretch
        // holds 100,000 bytes of sound or silence however fast the machine is.
        const uintmax_t more = std::filesystem::file_size(file) + 100'000;
        WaitUntil([&] { return std::filesystem::file_size(file) >= more; });
    };
    hear();
    SoundEngine::Suspend();
    hear();
    SoundEngine::Wake();
    hear();
    const uintmax_t end = std::filesystem::file_size(file); // SDL may cut off the last block as it closes
    SoundEngine::CloseSpeakers();

    Bytes bytes = Files::Read(file);
    bytes.resize(end);
    // The driver writes the samples as they are in memory. The division drops an incomplete one at
    // the end.
    std::vector<Sample> heard(bytes.size() / sizeof(Sample));
    std::memcpy(heard.data(), bytes.data(), heard.size() * sizeof(Sample));
    int pauses = 0;
    float step = 0;
    for (size_t i = 1; i < heard.size(); ++i)
    {
        step = std::max(step, std::abs(heard[i].Left - heard[i - 1].Left));
        // Counts the passages from sound to silence. Suspend should cause the only one, and it
        // must get there gradually: cut off at once, the hum would make a step of 0.1.
        pauses += heard[i].Left == 0 && heard[i - 1].Left > 0;
    }
    EXPECT_EQ(pauses, 1);
    EXPECT_LT(step, 0.001) << "it is 0.1 high";
}

// A sound that was playing before Suspend keeps its place, as AreHeardUntilTheyEnd shows. Those
// posted during it behave differently: "one" is never heard afterwards but still tells its end,
// while the looping wind is there after Wake.
TEST_F(Sounds, StayQuietIfTheyWereAskedForInSilence)
{
    ASSERT_TRUE(Load("Sfx", BANK));
    int ended = 0;
    SoundEngine::Suspend();
    SoundEngine::Post("Wind", nullptr);
    for (int i = 0; i < 3; ++i)
    {
        SoundEngine::Post("One", nullptr, uint32_t(ESoundNews::ENDED), [&](const SoundNews &) { ++ended; });
        Hear(1);
    }
    SoundEngine::Wake();
    EXPECT_EQ(Hear(0.1), 10) << "the wind alone";
    EXPECT_EQ(ended, 3);
}

TEST_F(Sounds, AreLoadedWhileTheFramesGoOn)
{
    for (const char *name : {"Sfx.bank", "Dropped.bank"}) mFiles[name] = Bytes(BANK, BANK + std::strlen(BANK));
    const std::string bad = R"({ "Sounds": { "a": { "Files": ["none"] } } })";
    mFiles["Bad.bank"] = Bytes(bad.begin(), bad.end());
    std::string heard;
    const ExpectedLine noFile("Sounds.a.none: there is no none"), noBank("there is no None.bank");
    // The name is captured by value, because the answer comes in a later frame, when the loop is
    // long over.
    for (const std::string name : {"Sfx", "Sfx", "Bad", "None"})
        SoundEngine::LoadBankAsync(name, [&, name](bool aIsLoaded) { heard += name + (aIsLoaded ? "+ " : "- "); });
    EXPECT_EQ(heard, "") << "not before a later frame";
    // The four answers together have 21 characters. They come in the order of the requests,
    // whether these succeed or fail.
    WaitUntil([&] { return heard.size() >= 21; }, [&] { Hear(0.05); });
    EXPECT_EQ(heard, "Sfx+ Sfx+ Bad- None- ");
    mFiles["none"] = mFiles["20"]; // a script that has heard of it fetches the file anew
    SoundEngine::LoadBankAsync("Bad", [&](bool aIsLoaded) { heard = aIsLoaded ? "mended" : "still bad"; });
    // Either new answer is shorter than the 21 characters still standing in `heard`, so the wait
    // ends on success and on failure.
    WaitUntil([&] { return heard.size() < 21; }, [&] { Hear(0.05); });
    EXPECT_EQ(heard, "mended");
    EXPECT_TRUE(SoundEngine::UnloadBank("Sfx"));
    EXPECT_TRUE(SoundEngine::HasEvent("One")) << "the other one still needs it";
    EXPECT_TRUE(SoundEngine::UnloadBank("Sfx"));
    EXPECT_FALSE(SoundEngine::UnloadBank("Sfx"));

    // Stopping before a frame has run drops the request altogether: the listener isn't called and
    // the bank isn't there to unload.
    SoundEngine::LoadBankAsync("Dropped", [&](bool) { heard = "dropped"; });
    SoundEngine::StopLoading();
    Hear(1);
    EXPECT_NE(heard, "dropped");
    EXPECT_FALSE(SoundEngine::UnloadBank("Dropped"));
}

TEST_F(Sounds, AreHeardBeforeTheirWholeBankIsRead)
{
    std::atomic<bool> isRead = false;
    // The wrapper holds a copy of the fixture's function, taken before it is replaced. Whoever
    // asks for "20" is held until isRead is set, so the rest of the test shows what works while
    // the bank is only partly read.
    SoundEngine::ReadFile = [&, read = SoundEngine::ReadFile](const std::string &aName)
    {
        if (aName == "20") isRead.wait(false);
        return read(aName);
    };
    mFiles["Sfx.bank"] = Bytes(BANK, BANK + std::strlen(BANK));
    mFiles["30"] = Bytes(9, 'x');
    ASSERT_TRUE(SoundEngine::OpenBank("Sfx"));
    SoundEngine::Post("One", nullptr);
    SoundEngine::Post("Step", nullptr);
    EXPECT_EQ(Hear(0.1), 10) << "what can't be read is silent";
    isRead = true;
    isRead.notify_all();
    const ExpectedLine fault("the sound bank Sfx: Sounds.night.30: it can't be read as a sound");
    WaitUntil([&] { return fault.HasCome(); }, [&] { Hear(0.05); });
    SoundEngine::StopAll();
    SoundEngine::SetParameter("Near", 10);
    // Now that the file 20 has been let through, "one" gives 10 and "two" gives 20 × 0.5 = 10.
    SoundEngine::Post("Both", nullptr);
    EXPECT_EQ(Hear(0.1), 20);

    ASSERT_TRUE(SoundEngine::OpenBank("Sfx"));
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(SoundEngine::UnloadBank("Sfx"));
    ASSERT_TRUE(SoundEngine::OpenBank("Sfx"));
    EXPECT_TRUE(SoundEngine::UnloadBank("Sfx")) << "before its files are read";
}

TEST_F(Sounds, AreReadOnceHoweverTheirBankSpellsThem)
{
    std::atomic<int> count = 0;
    SoundEngine::ReadFile = [&, read = SoundEngine::ReadFile](const std::string &aName)
    {
        count += aName == "20";
        return read(aName);
    };
    ASSERT_TRUE(Load("Sfx", R"({ "Events": { "One": { "Play": ["a", "b"] } }, "Sounds": {
        "a": { "Files": ["20", "./20", "x/../20", ".//20"] }, "b": { "Files": ["x/y/../.././20"] } } })"));
    SoundEngine::Post("One", nullptr);
    // "a" plays one of its four files at a time, and whichever it is stands at 20; "b" adds
    // another 20. The spellings must be resolved before ReadFile is called, since the map knows
    // only "20".
    EXPECT_EQ(Hear(0.1), 40);
    EXPECT_EQ(count, 1);
}

TEST_F(Sounds, EndWithTheirBankOrTheirEmitter)
{
    ASSERT_TRUE(Load("Sfx", BANK));
    SoundEngine::Post("Wind", nullptr);
    EXPECT_EQ(Hear(0.1), 10);
    // Opening a bank that is already open must not disturb what it plays.
    EXPECT_TRUE(SoundEngine::OpenBank("Sfx")); // somebody else needs it too
    EXPECT_EQ(Hear(0.1), 10);
    SoundEngine::Post("Calm", nullptr);
    EXPECT_EQ(Hear(0.1), 0);

    SceneObject *lamp = SceneObject::Make("Lamp");
    SoundEngine::SetSwitch("City", "Night", lamp);
    SoundEngine::Post("City", lamp);
    EXPECT_EQ(Hear(0.1), 10);
    DestroyNow(lamp);
    EXPECT_EQ(Hear(0.1), 0);

    lamp = SceneObject::Make("Lamp");
    SoundEngine::Post("Wind", lamp);
    SoundEngine::Post("Step", lamp);
    EXPECT_EQ(Hear(0.1), 40);
    DestroyNow(lamp);
    // The wind loops and goes with the lamp, while the step, 30 high and half a second long, is
    // allowed to finish.
    EXPECT_EQ(Hear(0.1), 30) << "what ends by itself rings out";
}

TEST_F(Sounds, ComeFromTheirPlace)
{
    ASSERT_TRUE(Load("Sfx", R"({
        "Events": { "Gull": { "Play": ["gull"] }, "Wind": { "Play": ["wind"] } },
        "Sounds": { "gull": { "Files": ["20"], "Loops": true, "Near": 2, "Far": 12 }, "wind": { "Files": ["20"] } } })"));
    SceneObject *gull = SceneObject::Make("Gull");
    gull->Transform().SetPosition({50, 0, 0});
    SoundEngine::Post("Gull", gull);
    EXPECT_EQ(Hear(0.1), 20) << "nobody listens from anywhere";

    SceneObject *camera = SceneObject::Make("Camera");
    camera->Transform().SetPosition({50, 0, -2});
    auto *listener = camera->Add<AudioListener>();
    struct Case
    {
        Vector3 Place;
        float Turn;
        int Left, Right; // in hundredths
    };
    // "gull" is at full volume up to 2 away and silent from 12 on, falling with the square: at a
    // distance of 7 half the way is left, and 20 × 0.5 × 0.5 = 5. To one side the levels are 27
    // and 9, whose squares add up to about as much as those of 20 and 20. A place right at the
    // listener has no direction and stays in the middle.
    const Case cases[] = {
        {{50, 0, 0}, 0, 20, 20},   // ahead
        {{48, 0, -2}, 0, 27, 9},   // on the left
        {{52, 0, -2}, 0, 9, 27},   // on the right
        {{52, 0, -2}, 90, 20, 20}, // looking there
        {{50, 0, 5}, 0, 5, 5},     // half as near
        {{50, 0, 10}, 0, 0, 0},    // out of hearing
        {{50.1f, 0, -2}, 0, 20, 20}, {{NAN, 0, 0}, 0, 0, 0}, {{50, 0, -2}, 0, 20, 20},
    };
    for (const auto &[place, turn, left, right] : cases)
    {
        gull->Transform().SetPosition(place);
        camera->Transform().SetAngles({0, turn, 0});
        for (int i = 0; i < 2; ++i) Frame::Run(0.05);
        EXPECT_NEAR(mLast.Left * 100, left, 1) << place.x << ' ' << place.z;
        EXPECT_NEAR(mLast.Right * 100, right, 1) << place.x << ' ' << place.z;
    }

    listener->IsFlat = true;
    // A flat listener leaves depth out of the distance, so only the step of 1 to the side counts.
    gull->Transform().SetPosition({51, 0, 1000});
    Frame::Run(0.05);
    Frame::Run(0.05);
    EXPECT_NEAR(mLast.Right * 100, 24, 1) << "half to the right, however deep";

    gull->Transform().SetPosition({50, 0, 0});
    SoundEngine::Post("Gull", camera);
    EXPECT_EQ(Hear(0.1), 40) << "what the camera itself plays is near";
    // Both gulls go with this one call, the one at the camera too; otherwise more than the wind's
    // 20 would be heard below.
    SoundEngine::Stop("Gull");
    gull->Transform().SetPosition({80, 0, 0});
    SoundEngine::Post("Wind", gull);
    EXPECT_EQ(Hear(0.1), 20) << "is heard everywhere";
    DestroyNow(camera);
}

TEST_F(Sounds, NeedNoBank)
{
    const AssetDraft draft = AssetKind::Read({"Assets/horn.wav", mFiles["20"], {}});
    Object *clip = draft.Make({}).at(0);
    SceneObject *horn = SceneObject::Make("Horn");
    auto *source = horn->Add<AudioSource>();
    source->Play();
    EXPECT_EQ(Hear(0.1), 0) << "it has nothing to play yet";
    source->Clip = dynamic_cast<AudioClip *>(clip);
    source->Play();
    EXPECT_EQ(Hear(0.2), 20);
    // Play doesn't start anew what is already playing. 0.2 s before the pause and 0.4 s after it
    // come to more than the half second there is, hence the silence at the end. Started anew, it
    // would still be heard then.
    source->Play();
    source->Pause();
    EXPECT_EQ(Hear(1), 0);
    EXPECT_FALSE(source->IsPlaying());
    source->Play();
    EXPECT_EQ(Hear(0.2), 20) << "the rest of it";
    EXPECT_TRUE(source->IsPlaying());
    EXPECT_EQ(Hear(0.2), 0);
    EXPECT_FALSE(source->IsPlaying());

    source->Loops = true;
    horn->SetActive(false);
    source->Play();
    EXPECT_EQ(Hear(0.1), 0);
    horn->SetActive(true);
    EXPECT_EQ(Hear(2), 20) << "it plays at the start";
    // A volume is limited to between 0 and 1, and one that is not a number counts as 0.
    for (const auto &[volume, heard] : {std::pair(0.5f, 10), {NAN, 0}, {-1, 0}, {7, 20}})
    {
        source->Volume = volume;
        Hear(0.05);
        EXPECT_EQ(Hear(0.05), heard) << volume;
    }
    AudioClip *next = New<AudioClip>("next", SoundFile::Read(mFiles["30"]));
    source->Clip = next;
    source->Play();
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 30) << "not the old one";
    // The pause belongs to the clip that was playing. With another clip set, Play begins that one
    // and doesn't go on with the old.
    source->Pause();
    source->Clip = dynamic_cast<AudioClip *>(clip);
    source->Play();
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 20);
    DestroyNow(next);
    source->Far = 10;
    SceneObject::Make("Camera")->Add<AudioListener>()->Transform().SetPosition({0, 0, -5});
    Hear(0.05);
    // Halfway to Far the square leaves a quarter of 20.
    EXPECT_EQ(Hear(0.05), 5);
    const auto *own = SceneObject::Copy(*horn)->Get<AudioSource>(); // has its clip from the start, as in a scene
    GameEnd::Run(EGameEnd::LEFT);
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_TRUE(own->IsPlaying());
    DestroyNow(&own->Owner());
    source->Play();
    DestroyNow(horn);
    EXPECT_EQ(Hear(0.1), 0);
    DestroyNow(clip);
}

TEST_F(Sounds, CanBeRecorded)
{
    const Folder folder;
    ASSERT_TRUE(Load("Sfx", BANK));
    {
        const Recording recording(folder / "heard.wav");
        Frame::Run(0); // with nothing to write
        SoundEngine::Post("One", nullptr);
        Hear(0.2);
    }
    // The file is read after the block, when the recording has been destroyed and is complete.
    const auto heard = SoundFile::Read(Files::Read(folder / "heard.wav"));
    EXPECT_NEAR(heard->Seconds(), 0.2, 1e-3);
    Sample first;
    heard->Open()->Read({&first, 1});
    // The very first sample is already at full height, so neither the empty frame nor a fade comes
    // before the sound.
    EXPECT_NEAR(first.Left, 0.1, 1e-3);
    EXPECT_THROW(Recording(folder / "none/heard.wav"), std::runtime_error);
}

TEST_F(Sounds, SayWhatIsWrongWithABank)
{
    const std::pair<const char *, const char *> cases[] = {
        {R"({ "Sounds": { "a": {} } })", "Sounds.a: a sound has either Files or Choices"},
        {R"({ "Events": { "E": { "Play": ["b"] } } })", R"(Events.E: the bank has no sound "b")"},
        {R"({ "Sounds": { "a": { "State": "S", "Choices": { "x": "a" } } } })", "the choices lead in a ring"},
        {R"({ "Sounds": { "a": { "Choices": { "x": "a" } } } })", "Choices are by either"},
        {R"({ "Sounds": { "a": { "Loud": 1 } } })", "Loud"},
        {R"({ "Sounds": )", "line 1"},
    };
    for (const auto &[text, reason] : cases)
    {
        // The texts are parts of the line that is logged. A refused bank leaves nothing behind, so
        // the same name serves for each case.
        const ExpectedLine line(reason);
        EXPECT_FALSE(Load("Bad", text)) << text;
    }
    Bytes cut = Files::Read(Source("content/audio/bell.ogg"));
    // Half of a real file has a proper beginning and must still be refused, as must a sound
    // without samples and rates of 1 and of a million.
    cut.resize(cut.size() / 2);
    for (const Bytes &noSound : {Bytes(100, 'x'), Bytes(), cut, Wave(0, Mixer::RATE, {}), Wave(5, 1, Tone(1, 1)),
                                 Wave(1, 1'000'000, Tone(1, 1))})
        EXPECT_THROW(SoundFile::Read(noSound), std::runtime_error) << noSound.size();
}
