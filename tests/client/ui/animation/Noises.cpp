#include "Noises.h"

#include "client/assets/AssetMgr.h"
#include "client/audio/AudioMgr.h"
#include "engine/audio/SoundEngine.h"
#include "engine/scene/Frame.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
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

/// A second of the same.
Bytes Level(char aLevel)
{
    std::string file("RIFF\x64\x1f\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x40\x1f\0\0\1\0\x08\0data\x40\x1f\0\0",
                     44);
    file.resize(44 + 8000, aLevel);
    return {file.begin(), file.end()};
}
}

Noises::Noises(Content aContent)
{
    aContent["settings/soundbanksinfoprofile.asset"] = R"({ "type": "ScrObjData.SoundBanksInfoProfile" })";
    Pack(aContent);
    Begin();
    SoundEngine::ReadFile = [](const std::string &aName)
    {
        if (aName == "half.wav") return Level(char(192));
        if (aName == "quarter.wav") return Level(char(160));
        return Bytes(BANK.begin(), BANK.end());
    };
    if (!AudioMgr::Instance().IsBankExit("Noises")) AudioMgr::Instance().DeserializeBankInfoFile(INDEX);
    AudioMgr::Instance().LoadBank("Noises", true, true);
}

Noises::~Noises()
{
    AudioMgr::Instance().OnDestory();
    AssetMgr::Instance->RuntimeResStore()->Clear();
}

const char *Noises::Heard()
{
    float heard = 0;
    const Delegate<void(std::span<const Sample>)> listener = [&](std::span<const Sample> aSamples)
    { heard = aSamples.back().Left; };
    SoundEngine::OnMixed += listener;
    Frame::Run(0.02);
    SoundEngine::OnMixed -= listener;
    return heard > 0.6f ? "both" : heard > 0.4f ? "Splash" : heard > 0.1f ? "Creak" : "";
}
