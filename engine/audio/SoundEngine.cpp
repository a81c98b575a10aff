/*
 * Keeps the loaded banks, the playing events, the choices and the mixer, and moves them on once a
 * frame. Advance, hooked into the SOUND phase, takes over opened speakers, goes on with loading,
 * mixes if there are no speakers, follows each event and last of all tells the listeners. The
 * public calls change the same state between those steps. Stopping an event leaves it in the list,
 * and Advance removes it once Follow returns false. Listeners may call back into the engine, so
 * what concerns them is taken out of the shared lists first.
 */
#include "engine/audio/SoundEngine.h"

#include "engine/audio/PlayingEvent.h"
#include "engine/audio/Speakers.h"
#include "engine/core/AsText.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

#include <filesystem>
#include <future>
#include <list>
#include <ranges>

namespace Engine
{
static const auto newsDescription =
    Describe<SoundNews>("Engine.SoundNews")
        .Members<&SoundNews::Kind, &SoundNews::Playing, &SoundNews::Event, &SoundNews::Marker, &SoundNews::Duration>();
static const auto kindDescription =
    Describe<ESoundNews>("Engine.ESoundNews")
        .Members<ESoundNews::ENDED, ESoundNews::DURATION, ESoundNews::MARKER, ESoundNews::STARTED, ESoundNews::BEAT,
                 ESoundNews::BAR, ESoundNews::ENTRY, ESoundNews::EXIT>();

std::function<std::string(const std::string &)> SoundEngine::FindFile = [](const std::string &aName) { return aName; };
SoundBank::Reader SoundEngine::ReadFile;
Delegate<void()> SoundEngine::OnUnload;
Delegate<void(std::span<const Sample>)> SoundEngine::OnMixed;

namespace
{
// The speakers hold a reference to it and mix from it on SDL's thread, so it must outlive them.
Mixer mixer;
std::unique_ptr<Speakers> speakers;
std::future<std::unique_ptr<Speakers>> opening; // which takes the system a while
bool isSuspended = false;

SoundChoices choices;
// Users counts the successful OpenBank calls that UnloadBank has not yet matched. IsWhole is unset
// while files are being read, then tells whether CheckFiles went through.
struct LoadedBank
{
    std::shared_ptr<const SoundBank> Bank;
    int32_t Users = 0;
    std::optional<bool> IsWhole{}; // once its files are read
};
std::map<std::string, LoadedBank> banks;
std::list<PlayingEvent> playing; // the oldest first
uint32_t lastNumber = 0;

/// The bank that has the event, or none.
std::shared_ptr<const SoundBank> BankOf(const std::string &aEvent)
{
    // If several banks have the event, the one whose name sorts first gives it.
    for (const auto &[name, loaded] : banks)
        if (loaded.Bank->Events.contains(aEvent)) return loaded.Bank;
    return nullptr;
}

// One call of LoadBankAsync. If IsOpen is true, it counts as a user of the bank, which has to be
// given back if loading fails or is stopped.
struct Loading
{
    std::string Name;
    Delegate<void(bool)> OnLoaded;
    bool IsOpen = false;
};
std::list<Loading> loading;

/// Finds a bank and its files.
std::shared_ptr<const SoundBank> FindBank(const std::string &aName)
{
    const Bytes text = SoundEngine::ReadFile(SoundEngine::FindFile(aName + ".bank"));
    auto bank = SoundBank::ReadText(AsText(text));
    std::map<std::string, std::string> places;
    // Files are named relative to the bank's folder: for the bank "music/Main", the file
    // "../a.ogg" becomes "a.ogg".
    const auto folder = std::filesystem::path(aName).parent_path();
    for (const auto &file : bank->Files)
        places[file.first] = SoundEngine::FindFile((folder / file.first).lexically_normal());
    // All places are found beforehand and moved into the reader. It may run on any thread, so it
    // uses its own map instead of calling FindFile there.
    bank->ReadFile = [places = std::move(places)](const std::string &aFile)
    { return SoundEngine::ReadFile(places.at(aFile)); };
    return bank;
}

// The result tells whether the step went through; OpenBank and ReadBanks depend on that.
template <class F>
bool GuardBank(const std::string &aName, F &&aStep)
{
    return Guard([&] { return "the sound bank " + aName; }, aStep);
}

/// Reads those that were opened, and tells what is wrong with their files.
void ReadBanks()
{
    // Once IsWhole is set, a bank is skipped, so its files are checked and complained about just
    // once.
    for (auto &[name, loaded] : banks)
        if (!loaded.IsWhole && loaded.Bank->ReadOn())
            loaded.IsWhole = GuardBank(name, [&one = loaded] { one.Bank->CheckFiles(); });
}

/// In the order in which they were asked for. Whoever hears of one may load others, or stop all.
void FinishLoading()
{
    // A request whose bank couldn't be opened has nothing to wait for. For the others, the
    // request's own share in Users keeps the bank listed, provided nobody unloads more often than
    // they opened.
    const auto isRead = [](const Loading &aOne) { return !aOne.IsOpen || banks.at(aOne.Name).IsWhole.has_value(); };
    // Counts the requests there were at the start, so those that a listener adds wait for a later
    // frame. The list is checked for being empty each time, since a listener may call StopLoading.
    // One unread bank at the front holds back all behind it, which keeps the order.
    for (size_t left = loading.size(); left > 0 && !loading.empty() && isRead(loading.front()); --left)
    {
        // Taken off the list before anyone is told: StopLoading, called by the listener, would
        // otherwise unload this bank as well.
        const Loading one = std::move(loading.front());
        loading.pop_front();
        const bool isLoaded = one.IsOpen && *banks.at(one.Name).IsWhole;
        if (one.IsOpen && !isLoaded) SoundEngine::UnloadBank(one.Name); // whoever mends the files can load it anew
        GuardBank(one.Name, [&] { one.OnLoaded(isLoaded); });
    }
}

/// Ends the oldest ones if as many play as may: one more is to begin.
void MakeRoom(const Sound &aSound)
{
    // A limit of 0 or less means the general one, which no sound can exceed.
    const int32_t limit = aSound.Limit > 0 ? std::min(aSound.Limit, Sound::MOST) : Sound::MOST;
    int32_t count = 0;
    for (const PlayingEvent &event : playing) count += event.Count(aSound);
    // Goes from the oldest on. With a limit of 3 and three events that count 1 each, the first is
    // stopped, the count falls to 2 and the loop ends, which leaves room for one.
    for (auto event = playing.begin(); count >= limit && event != playing.end(); ++event)
    {
        count -= event->Count(aSound);
        event->Stop(mixer, &aSound);
    }
}

// True means that a loaded bank has the event, even if nothing of it was playing.
template <class F>
bool ForEach(const std::string &aEvent, F &&aAct)
{
    for (PlayingEvent &event : playing)
        if (event.Event == aEvent) aAct(event);
    return BankOf(aEvent) != nullptr;
}

void Mix()
{
    // If each frame is worth 800.4 samples, the first two mix 800 and keep 0.4, then 0.8; the
    // third reaches 801.2 and mixes 801. Without the remainder the sound would fall behind the
    // clock.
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
    // Waiting for no time only asks whether they are ready, so the frame isn't held up.
    if (!opening.valid() || opening.wait_for(0s) != std::future_status::ready) return;
    try
    {
        // Throws here what the constructor threw on the other thread. Either way the future is no
        // longer valid, so this is done once; after a failure, speakers stays null and Advance
        // goes on mixing.
        speakers = opening.get();
        // Suspend may have been called while there was nothing to pause yet.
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
    ReadBanks();
    FinishLoading();
    // Open speakers call the mixer themselves, and mixing here too would take samples away from
    // them.
    if (!speakers && !isSuspended) Mix();
    struct Told
    {
        SoundEngine::Listener Listener;
        SoundNews News;
    };
    std::vector<Told> told; // who hears them may end and begin others
    for (auto event = playing.begin(); event != playing.end();)
    {
        // News is taken after Follow and before the event may be erased, so the last news of an
        // ended event is still told. The listener is put beside it because the event may be gone
        // by then.
        const bool goesOn = event->Follow(mixer, choices);
        for (SoundNews &one : event->TakeNews()) told.push_back({event->OnNews, std::move(one)});
        event = goesOn ? std::next(event) : playing.erase(event);
    }
    // Each call is guarded on its own, so a listener that fails doesn't keep the next from
    // hearing.
    for (const Told &one : told) Guard("a listener of the sound " + one.News.Event, [&] { one.Listener(one.News); });
}

// Hooks Advance in while statics are initialised; the comma only gives the constant a value.
const bool registered = (Frame::On(EPhase::SOUND, &Advance), true);
}

void SoundEngine::OpenSpeakers()
{
    // Calling this again while an earlier opening is still under way would wait for that one in
    // the assignment.
    opening = std::async(std::launch::async, [] { return std::make_unique<Speakers>(mixer); });
}

void SoundEngine::CloseSpeakers()
{
    // Speakers that TakeSpeakers hasn't fetched go with the future; those it has are closed next.
    // From then on Advance mixes again.
    opening = {}; // waits for them
    speakers = nullptr;
}

bool SoundEngine::OpenBank(const std::string &aName)
{
    // The right side of the assignment is evaluated first, so a bank that can't be read leaves no
    // entry behind.
    if (!banks.contains(aName) && !GuardBank(aName, [&] { banks[aName] = {FindBank(aName)}; })) return false;
    ++banks[aName].Users;
    return true;
}

void SoundEngine::LoadBankAsync(const std::string &aName, const Delegate<void(bool)> &aOnLoaded)
{
    // A failed opening is queued too, so its listener hears false in its turn and not from within
    // this call.
    loading.push_back({aName, aOnLoaded, OpenBank(aName)});
    if (loading.back().IsOpen) banks.at(aName).Bank->BeginAll();
}

void SoundEngine::StopLoading()
{
    // The list is emptied before the unloading, as whoever hears OnUnload may start or stop
    // loading.
    for (const Loading &one : std::exchange(loading, {}))
        if (one.IsOpen) UnloadBank(one.Name);
}

bool SoundEngine::UnloadBank(const std::string &aName)
{
    const auto found = banks.find(aName);
    if (found == banks.end()) return false;
    if (--found->second.Users > 0) return true;
    // This pointer also keeps the bank alive until the events that play from it have been told to
    // stop.
    const auto bank = banks.extract(found).mapped().Bank; // who hears of it may unload others
    GuardBank(aName, [] { OnUnload(); });
    for (PlayingEvent &event : playing)
        if (event.Bank == bank) event.Stop(mixer);
    return true;
}

bool SoundEngine::HasEvent(const std::string &aEvent) { return BankOf(aEvent) != nullptr; }

uint32_t SoundEngine::Post(const std::string &aEvent, SceneObject *aEmitter, uint32_t aWanted,
                           const Listener &aListener)
{
    const auto bank = BankOf(aEvent);
    if (!bank)
    {
        Console::Warn("no loaded sound bank has the event " + aEvent + Console::ScriptPlace());
        return 0;
    }
    const SoundEvent &event = bank->Events.at(aEvent);
    // Comes before the new event joins the list, so an event that stops and plays the same sound
    // doesn't stop itself.
    for (const std::string &name : event.Stop)
        for (PlayingEvent &other : playing) other.Stop(mixer, &bank->Sounds.at(name));

    // It joins the list before its sounds begin, so MakeRoom also counts those it has already
    // started. The reference stays valid, since a list doesn't move its elements. Numbers start at
    // 1, which leaves 0 for failure.
    PlayingEvent &begun = playing.emplace_back(aEvent, ++lastNumber, bank, aEmitter, aWanted, aListener);
    for (const std::string &name : event.Play | std::views::take(Sound::MOST))
    {
        const Sound &sound = bank->Sounds.at(name);
        MakeRoom(sound);
        begun.Play(sound, mixer, choices, isSuspended);
    }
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

void SoundEngine::StopAll()
{
    for (PlayingEvent &event : playing) event.Stop(mixer);
}

void SoundEngine::StopAll(SceneObject *aEmitter)
{
    for (PlayingEvent &event : playing)
        if (event.Emitter == Ref(aEmitter)) event.Stop(mixer);
}

bool SoundEngine::Seek(const std::string &aEvent, SceneObject *aEmitter, double aSeconds)
{
    return ForEach(aEvent,
                   [&](PlayingEvent &aPlaying)
                   {
                       if (aPlaying.Emitter == Ref(aEmitter)) aPlaying.Seek(mixer, aSeconds);
                   });
}

void SoundEngine::Seek(uint32_t aPlaying, double aFraction)
{
    // A number whose event has left the list matches nothing, and the call does nothing.
    for (PlayingEvent &event : playing)
        if (event.Number == aPlaying) event.SeekPart(mixer, aFraction);
}

void SoundEngine::SetState(const std::string &aGroup, const std::string &aState) { choices.SetState(aGroup, aState); }

void SoundEngine::SetSwitch(const std::string &aGroup, const std::string &aSwitch, SceneObject *aEmitter)
{
    choices.SetSwitch(aGroup, aSwitch, aEmitter);
}

bool SoundEngine::HasChoice(const std::string &aGroup, const std::string &aState)
{
    // A sound with an empty choice goes by any state of its group, just as SoundChoices::Next
    // falls back to it.
    for (const auto &[name, loaded] : banks)
        for (const auto &[soundName, sound] : loaded.Bank->Sounds)
            if (sound.Switch == aState ||
                (sound.State == aGroup && (sound.Choices.contains(aState) || sound.Choices.contains(""))))
                return true;
    return false;
}

void SoundEngine::SetParameter(const std::string &aName, float aValue) { choices.SetParameter(aName, aValue); }

uint32_t SoundEngine::NumberOf(std::string_view aName)
{
    // The 32-bit FNV-1a hash, in which overflow wraps round. Upper and lower case give different
    // numbers, and the cast keeps letters beyond ASCII from being taken as negative.
    uint32_t number = 2166136261;
    for (const char letter : aName) number = (number ^ uint8_t(letter)) * 16777619;
    return number;
}

std::string SoundEngine::NameOf(uint32_t aNumber)
{
    // A hash can't be turned back, so the names in the loaded banks are hashed until one fits. If
    // two share a number, the first one found is given.
    for (const auto &[name, loaded] : banks)
        for (const auto &[soundName, sound] : loaded.Bank->Sounds)
        {
            for (const std::string *group : {&sound.State, &sound.Switch})
                if (NumberOf(*group) == aNumber) return *group;
            for (const auto &choice : sound.Choices)
                if (NumberOf(choice.first) == aNumber) return choice.first;
        }
    return "";
}

void SoundEngine::MuteMusic(bool aMuted) { choices.MuteMusic(aMuted); }
// Muting is kept there too, so music is heard again after this.
void SoundEngine::ForgetChoices() { choices = {}; }

void SoundEngine::Suspend()
{
    // Kept apart from the speakers, as there may be none: it also stops Advance from mixing, and
    // Post passes it on to what begins meanwhile.
    isSuspended = true;
    if (speakers) speakers->Pause(true);
}

void SoundEngine::Wake()
{
    isSuspended = false;
    if (speakers) speakers->Pause(false);
}

bool SoundEngine::IsSuspended() { return isSuspended; }
Mixer &SoundEngine::Output() { return mixer; }
double SoundEngine::Delay() { return speakers ? Speakers::DELAY : 0; }
}
