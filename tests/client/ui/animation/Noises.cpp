/*
 * Gives tests two sounds that can be told apart by loudness alone. The constructor packs and
 * begins the game, answers the sound engine's file reads from memory and only then loads the bank,
 * as loading needs those answers. The destructor closes the audio manager again.
 */
#include "Noises.h"

#include "client/audio/AudioMgr.h"
#include "engine/audio/SoundEngine.h"
#include "engine/scene/Frame.h"
#include "tests/client/audio/Hear.h"
#include "tests/support/Wave.h"

using namespace Engine;
using Quillmark::Game::Shared::AudioMgr;

namespace
{
constexpr std::string_view BANK = R"({
    "Events": { "Splash": { "Play": ["splash"] }, "Creak": { "Play": ["creak"] } },
    "Sounds": { "splash": { "Files": ["half.wav"] }, "creak": { "Files": ["quarter.wav"] } } })";

constexpr const char *INDEX = R"(<SoundBanks><SoundBank><ShortName>Noises</ShortName><IncludedEvents>
    <Event Name="Splash" DurationType="OneShot" DurationMin="1" DurationMax="1"/>
    <Event Name="Creak" DurationType="OneShot" DurationMin="1" DurationMax="1"/>
    </IncludedEvents></SoundBank></SoundBanks>)";
}

Noises::Noises(Content aContent)
{
    aContent["settings/soundbanksinfoprofile.asset"] = R"({ "type": "ScrObjData.SoundBanksInfoProfile" })";
    Pack(aContent);
    Begin();
    SoundEngine::ReadFile = [](const std::string &aName)
    {
        if (aName == "half.wav") return Level(0.5);
        if (aName == "quarter.wav") return Level(0.25);
        // Whatever else is asked for gets the bank's own text, so a misspelt wave name would
        // arrive here too.
        return Bytes(BANK.begin(), BANK.end());
    };
    if (!AudioMgr::Instance().IsBankExit("Noises")) AudioMgr::Instance().DeserializeBankInfoFile(INDEX);
    AudioMgr::Instance().LoadBank("Noises", true, true);
}

Noises::~Noises() { AudioMgr::Instance().OnDestory(); }

const char *Noises::Heard()
{
    const float heard = HearAfter([] { Frame::Run(0.02); });
    // Splash alone is 0.5, Creak alone 0.25 and both together 0.75, so each limit lies between two
    // sums.
    return heard > 0.6f ? "both" : heard > 0.4f ? "Splash" : heard > 0.1f ? "Creak" : "";
}
