#include "engine/audio/SoundEngine.h"

#include "engine/audio/PlayingEvent.h"
#include "engine/audio/Speakers.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

#include <future>
#include <list>

namespace Engine
{
static const auto newsDescription =
    Describe<SoundNews>("Engine.SoundNews")
        .Members<&SoundNews::Kind, &SoundNews::Playing, &SoundNews::Event, &SoundNews::Marker, &SoundNews::Duration>();
static const auto kindDescription =
    Describe<ESoundNews>("Engine.ESoundNews")
        .Members<ESoundNews::ENDED, ESoundNews::DURATION, ESoundNews::MARKER, ESoundNews::STARTED, ESoundNews::BEAT,
                 ESoundNews::BAR, ESoundNews::ENTRY, ESoundNews::EXIT>();

std::function<Bytes(const std::string &)> SoundEngine::ReadFile;
Delegate<void(std::span<const Sample>)> SoundEngine::OnMixed;

namespace
{
Mixer mixer;
std::unique_ptr<Speakers> speakers;
std::future<std::unique_ptr<Speakers>> opening; // which takes the system a while
bool isSuspended = false;

SoundChoices choices;
std::map<std::string, std::shared_ptr<const SoundBank>> banks;
std::list<PlayingEvent> playing; // the oldest first
uint32_t lastNumber = 0;

/// The bank that has the event, or none.
std::shared_ptr<const SoundBank> BankOf(const std::string &aEvent)
{
    for (const auto &[name, bank] : banks)
        if (bank->Events.contains(aEvent)) return bank;
    return nullptr;
}

/// Lets one more begin.
void MakeRoom(const Sound &aSound)
{
    if (aSound.Limit <= 0) return;
    int32_t count = 0;
    for (const PlayingEvent &event : playing) count += event.Count(aSound);
    for (auto event = playing.begin(); count >= aSound.Limit && event != playing.end(); ++event)
    {
        count -= event->Count(aSound);
        event->Stop(mixer, &aSound);
    }
}

template <class F>
bool ForEach(const std::string &aEvent, F &&aAct)
{
    for (PlayingEvent &event : playing)
        if (event.Event == aEvent) aAct(event);
    return BankOf(aEvent) != nullptr;
}

void Mix()
{
    static double due = 0; // parts of samples add up
    static std::vector<Sample> samples;
    due += Time::UnscaledDelta() * double(Mixer::RATE);
    samples.resize(size_t(due));
    due -= double(samples.size());
    mixer.Mix(samples);
    SoundEngine::OnMixed(samples);
}

void TakeSpeakers()
{
    using namespace std::chrono_literals;
    if (!opening.valid() || opening.wait_for(0s) != std::future_status::ready) return;
    try
    {
        speakers = opening.get();
        speakers->Pause(isSuspended);
    }
    catch (const std::exception &error)
    {
        Console::Info(error.what());
    }
}

void Advance()
{
    TakeSpeakers();
    if (!speakers && !isSuspended) Mix();
    struct Told
    {
        SoundEngine::Listener Listener;
        SoundNews News;
    };
    std::vector<Told> told; // who hears them may end and begin others
    for (auto event = playing.begin(); event != playing.end();)
    {
        const bool goesOn = event->Follow(mixer, choices);
        for (SoundNews &one : event->TakeNews()) told.push_back({event->OnNews, std::move(one)});
        event = goesOn ? std::next(event) : playing.erase(event);
    }
    for (const Told &one : told) Guard("a listener of the sound " + one.News.Event, [&] { one.Listener(one.News); });
}

const bool registered = (Frame::On(EPhase::SOUND, &Advance), true);
}

void SoundEngine::OpenSpeakers()
{
    opening = std::async(std::launch::async, [] { return std::make_unique<Speakers>(mixer); });
}

void SoundEngine::CloseSpeakers()
{
    opening = {}; // waits for them
    speakers = nullptr;
}

bool SoundEngine::LoadBank(const std::string &aName)
{
    if (banks.contains(aName)) return true;
    return Guard(
        "the sound bank " + aName,
        [&]
        {
            const Bytes text = ReadFile(aName + ".bank");
            banks[aName] = SoundBank::Read({reinterpret_cast<const char *>(text.data()), text.size()}, ReadFile);
        });
}

bool SoundEngine::UnloadBank(const std::string &aName)
{
    const auto bank = banks.find(aName);
    if (bank == banks.end()) return false;
    for (PlayingEvent &event : playing)
        if (event.Bank == bank->second) event.Stop(mixer);
    banks.erase(bank);
    return true;
}

void SoundEngine::UnloadAll()
{
    while (!banks.empty()) UnloadBank(banks.begin()->first);
}

bool SoundEngine::HasBanks() { return !banks.empty(); }
bool SoundEngine::HasEvent(const std::string &aEvent) { return BankOf(aEvent) != nullptr; }

uint32_t SoundEngine::Post(const std::string &aEvent, SceneObject *aEmitter, uint32_t aWanted,
                           const Listener &aListener)
{
    const auto bank = BankOf(aEvent);
    if (!bank)
    {
        Console::Warn("no loaded sound bank has the event " + aEvent);
        return 0;
    }
    const SoundEvent &event = bank->Events.at(aEvent);
    for (const std::string &name : event.Stop)
        for (PlayingEvent &other : playing) other.Stop(mixer, &bank->Sounds.at(name));

    PlayingEvent begun(aEvent, ++lastNumber, bank, aEmitter, aWanted, aListener);
    for (const std::string &name : event.Play)
    {
        const Sound &sound = bank->Sounds.at(name);
        MakeRoom(sound);
        begun.Play(sound, mixer, choices, isSuspended);
    }
    playing.push_back(std::move(begun));
    return lastNumber;
}

bool SoundEngine::Pause(const std::string &aEvent)
{
    return ForEach(aEvent, [](PlayingEvent &aPlaying) { aPlaying.Pause(mixer, true); });
}

bool SoundEngine::Resume(const std::string &aEvent)
{
    return ForEach(aEvent, [](PlayingEvent &aPlaying) { aPlaying.Pause(mixer, false); });
}

bool SoundEngine::Stop(const std::string &aEvent)
{
    return ForEach(aEvent, [](PlayingEvent &aPlaying) { aPlaying.Stop(mixer); });
}

void SoundEngine::EndLoops()
{
    for (PlayingEvent &event : playing) event.EndLoops(mixer);
}

bool SoundEngine::Seek(const std::string &aEvent, SceneObject *aEmitter, double aSeconds)
{
    return ForEach(aEvent,
                   [&](PlayingEvent &aPlaying)
                   {
                       if (aPlaying.Emitter == Ref(aEmitter)) aPlaying.Seek(mixer, aSeconds);
                   });
}

void SoundEngine::SetState(const std::string &aGroup, const std::string &aState) { choices.SetState(aGroup, aState); }

void SoundEngine::SetSwitch(const std::string &aGroup, const std::string &aSwitch, SceneObject *aEmitter)
{
    choices.SetSwitch(aGroup, aSwitch, aEmitter);
}

void SoundEngine::SetParameter(const std::string &aName, float aValue) { choices.SetParameter(aName, aValue); }

void SoundEngine::MuteMusic(bool aMuted) { choices.MuteMusic(aMuted); }

void SoundEngine::Suspend()
{
    isSuspended = true;
    if (speakers) speakers->Pause(true);
}

void SoundEngine::Wake()
{
    isSuspended = false;
    if (speakers) speakers->Pause(false);
}

Mixer &SoundEngine::Output() { return mixer; }
double SoundEngine::Delay() { return speakers ? Speakers::DELAY : 0; }
}
