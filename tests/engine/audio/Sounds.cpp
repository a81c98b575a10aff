#include "engine/audio/Mixer.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Json.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "support/Console.h"

#include <cmath>
#include <cstring>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{
/// A WAV file that holds one value, as long as asked for, at the mixer's rate.
Bytes Level(float aLevel, double aSeconds, int32_t aRate = Mixer::RATE)
{
    const auto count = uint32_t(aSeconds * aRate);
    std::string file;
    const auto put = [&](auto aValue) { file.append(reinterpret_cast<const char *>(&aValue), sizeof aValue); };
    const auto name = [&](const char *aName) { file += aName; };
    name("RIFF"), put(uint32_t(36 + count * 2)), name("WAVE"), name("fmt "), put(uint32_t(16)), put(uint16_t(1));
    put(uint16_t(1)), put(uint32_t(aRate)), put(uint32_t(aRate * 2)), put(uint16_t(2)), put(uint16_t(16));
    name("data"), put(uint32_t(count * 2));
    for (uint32_t i = 0; i < count; ++i) put(int16_t(std::lround(aLevel * 32768)));
    return Bytes(file.begin(), file.end());
}

class Sounds : public testing::Test
{
protected:
    Sounds()
    {
        for (const int percent : {10, 20, 30}) mFiles[std::to_string(percent)] = Level(float(percent) / 100, 0.5);
        mFiles["long"] = Level(0.25f, 7); // too long to be decoded beforehand
        SoundEngine::ReadFile = [this](const std::string &aName)
        {
            const auto file = mFiles.find(aName);
            if (file == mFiles.end()) throw std::runtime_error("there is no " + aName);
            return file->second;
        };
        SoundEngine::OnMixed = [this](std::span<const Sample> aSamples)
        { mLast = aSamples.empty() ? Sample{} : aSamples.back(); };
    }
    ~Sounds() override
    {
        SoundEngine::UnloadAll();
        Hear(1);
        Scene::EndAll();
    }

    bool Load(const std::string &aName, const std::string &aText)
    {
        mFiles[aName + ".bank"] = Bytes(aText.begin(), aText.end());
        return SoundEngine::LoadBank(aName);
    }
    /// What is heard after so much time, in hundredths.
    int Hear(double aSeconds)
    {
        for (double left = aSeconds; left > 1e-9; left -= 0.05) Frame::Run(0.05);
        EXPECT_EQ(mLast.Left, mLast.Right);
        return int(std::lround(mLast.Left * 100));
    }

    std::map<std::string, Bytes> mFiles;
    Sample mLast;
};

constexpr const char *BANK = R"({
    "Events": {
        "One": { "Play": ["one"] }, "Both": { "Play": ["one", "two"] },
        "Wind": { "Play": ["wind"] }, "Calm": { "Stop": ["wind"] },
        "Music": { "Play": ["music"] }, "Step": { "Play": ["step"] }
    },
    "Sounds": {
        "one": { "Files": ["10"] },
        "two": { "Files": ["20"], "Volume": 0.5, "Parameters": [{ "Name": "Near", "Volume": [[0, 0], [10, 1]] }] },
        "wind": { "Files": ["10"], "Loops": true, "Limit": 1 },
        "music": { "State": "Place", "Choices": { "Sea": "sea", "City": "city" }, "Loops": true, "IsMusic": true },
        "sea": { "Files": ["long"], "IsMusic": true },
        "city": { "Switch": "City", "Choices": { "Night": "wind", "": "night" } },
        "night": { "Files": ["30"], "Loops": true, "FadeIn": 1 },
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
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 23) << "a quarter of that half";
    EXPECT_EQ(Hear(0.3), 13) << "the first has ended";
    EXPECT_EQ(Hear(0.2), 0);

    SoundEngine::Post("One", nullptr);
    EXPECT_TRUE(SoundEngine::Pause("One"));
    EXPECT_EQ(Hear(1), 0);
    EXPECT_TRUE(SoundEngine::Resume("One"));
    EXPECT_EQ(Hear(0.3), 10);
    SoundEngine::Suspend();
    Hear(5);
    SoundEngine::Wake();
    EXPECT_EQ(Hear(0.1), 10) << "time stood still";
    EXPECT_TRUE(SoundEngine::Stop("One"));
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 0);
    EXPECT_FALSE(SoundEngine::Stop("Two"));

    const ExpectedLine line("no loaded sound bank has the event Two");
    EXPECT_EQ(SoundEngine::Post("Two", nullptr), 0u);
}

TEST_F(Sounds, FollowWhatIsChosen)
{
    ASSERT_TRUE(Load("Music", BANK));
    SceneObject *player = SceneObject::Make("Player");
    SoundEngine::Post("Music", player);
    EXPECT_EQ(Hear(0.2), 0) << "no place is chosen yet";
    SoundEngine::SetState("Place", "Sea");
    Hear(0.05);
    EXPECT_EQ(Hear(0.1), 25);
    EXPECT_EQ(Hear(10), 25) << "it begins again";
    SoundEngine::MuteMusic(true);
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 0);
    SoundEngine::MuteMusic(false);

    SoundEngine::SetState("Place", "City");
    Hear(0.05);
    EXPECT_NEAR(Hear(0.5), 15, 1) << "it comes in slowly";
    EXPECT_EQ(Hear(2), 30);
    SoundEngine::SetSwitch("City", "Night", player);
    Hear(0.1);
    EXPECT_EQ(Hear(0.05), 10);
    SoundEngine::SetState("Place", "None");
    Hear(0.1);
    EXPECT_EQ(Hear(0.05), 0);
    SoundEngine::SetState("Place", "Sea");
    Hear(0.1);
    DestroyNow(player);
    Hear(0.1);
    EXPECT_EQ(Hear(0.05), 0) << "nobody is there to play it";
}

TEST_F(Sounds, MakeRoomForTheirLikes)
{
    ASSERT_TRUE(Load("Sfx", BANK));
    for (int i = 0; i < 3; ++i) SoundEngine::Post("Wind", nullptr);
    Hear(0.05);
    EXPECT_EQ(Hear(3), 10);
    SoundEngine::Post("Calm", nullptr);
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 0);
    SoundEngine::Post("Wind", nullptr);
    EXPECT_TRUE(SoundEngine::UnloadBank("Sfx"));
    EXPECT_FALSE(SoundEngine::UnloadBank("Sfx"));
    Hear(0.05);
    EXPECT_EQ(Hear(0.05), 0);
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
        if (aNews.Kind == ENDED && heard.size() < 100) SoundEngine::Post("One", nullptr); // in the middle of it
    };
    SoundEngine::Post("Step", nullptr, ~0u, listen);
    Hear(1);
    EXPECT_EQ(heard, "for 500 beat bar heel beat beat end");
    heard.clear();
    SoundEngine::Post("Step", nullptr, uint32_t(ESoundNews::ENDED), listen);
    SoundEngine::Seek("Step", nullptr, 0.4);
    Hear(0.15);
    EXPECT_EQ(heard, " end");
}

TEST_F(Sounds, KeepTheirPitchAtAnyRate)
{
    Mixer mixer;
    Bytes file = Level(0, 1, 44100);
    constexpr double TONE = 441;
    for (int i = 0; i < 44100; ++i)
    {
        const auto value = int16_t(16000 * std::sin(i * 2 * M_PI * TONE / 44100));
        std::memcpy(&file[44 + size_t(i) * 2], &value, 2);
    }
    mixer.Play(SoundFile::Read(file), false, 1, 1);
    std::vector<Sample> samples(Mixer::RATE * 2);
    mixer.Mix(samples);
    double worst = 0;
    for (int i = 0; i < Mixer::RATE - 2; ++i)
        worst = std::max(
            worst, std::abs(samples[size_t(i)].Left - 16000 / 32768. * std::sin(i * 2 * M_PI * TONE / Mixer::RATE)));
    EXPECT_LT(worst, 1e-3);
    EXPECT_EQ(samples.back(), Sample{});
    EXPECT_EQ(mixer.Played(1), std::nullopt);
}

TEST_F(Sounds, SayWhatIsWrongWithABank)
{
    const std::pair<const char *, const char *> cases[] = {
        {R"({ "Sounds": { "a": { "Files": ["none"] } } })", "Sounds.a.none: there is no none"},
        {R"({ "Sounds": { "a": {} } })", "Sounds.a: a sound has either Files or Choices"},
        {R"({ "Events": { "E": { "Play": ["b"] } } })", R"(Events.E: the bank has no sound "b")"},
        {R"({ "Sounds": { "a": { "State": "S", "Choices": { "x": "a" } } } })", "the choices lead in a ring"},
        {R"({ "Sounds": { "a": { "Choices": { "x": "a" } } } })", "Choices are by either"},
        {R"({ "Sounds": { "a": { "Loud": 1 } } })", "Loud"},
        {R"({ "Sounds": )", "line 1"},
    };
    for (const auto &[text, reason] : cases)
    {
        const ExpectedLine line(reason);
        EXPECT_FALSE(Load("Bad", text)) << text;
    }
    const Bytes noSound(100, 'x');
    EXPECT_THROW(SoundFile::Read(noSound), std::runtime_error);
}
