/*
 * Turns calls for sounds, music and banks into calls of SoundEngine, and keeps the state these
 * need in between: a use count for each bank, the current and the previous music, and whether
 * sounds are muted or the app is away. Sounds go through the PlayAudio methods, which heed muting,
 * to PostEvent. Music goes to PostEvent directly or through ChangeState, so muting the sounds
 * leaves it alone. Init loads the profile that durations come from, and Reset clears the state
 * between games in an order that matters.
 */
#include "client/audio/SoundManager.h"

#include "engine/audio/AudioListener.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

static const auto types =
    Describe<SoundCallbackType>("SoundCallbackType")
        .Members<SoundCallbackType::EndOfEvent, SoundCallbackType::EndOfDynamicSequenceItem, SoundCallbackType::Marker,
                 SoundCallbackType::Duration, SoundCallbackType::SpeakerVolumeMatrix, SoundCallbackType::Starvation,
                 SoundCallbackType::MusicPlaylistSelect, SoundCallbackType::MusicPlayStarted,
                 SoundCallbackType::MusicSyncBeat, SoundCallbackType::MusicSyncBar, SoundCallbackType::MusicSyncEntry,
                 SoundCallbackType::MusicSyncExit, SoundCallbackType::MusicSyncGrid,
                 SoundCallbackType::MusicSyncUserCue, SoundCallbackType::MusicSyncPoint,
                 SoundCallbackType::MusicSyncAll, SoundCallbackType::MIDIEvent, SoundCallbackType::CallbackBits,
                 SoundCallbackType::EnableGetSourcePlayPosition, SoundCallbackType::EnableGetMusicPlayPosition,
                 SoundCallbackType::EnableGetSourceStreamBuffering, SoundCallbackType::Monitoring,
                 SoundCallbackType::AudioSourceChange, SoundCallbackType::Bank, SoundCallbackType::AudioInterruption>();

// The defaults stand here because the methods declare none. An omitted name is empty, which
// PlayAudio logs and PlayMusic ignores.
static const auto description =
    Describe<SoundManager>("SoundManager")
        .Members<&SoundManager::PlayAudio, &SoundManager::PlayAudioDesSceneObj, &SoundManager::PlayAudioWithCallBack,
                 &SoundManager::PauseAudio, &SoundManager::ResumeAudio, &SoundManager::StopAudio,
                 &SoundManager::MuteAudio, &SoundManager::JumpToPosition, &SoundManager::GetSoundDuration>()
        .Members<&SoundManager::PlayMusic, &SoundManager::ResumLastMusic, &SoundManager::StopAllMusic,
                 &SoundManager::MuteMusic, &SoundManager::SetMusicRTPCValue, &SoundManager::PreLoad,
                 &SoundManager::PreLoadSingle, &SoundManager::UnLoad, &SoundManager::UnLoadAll,
                 &SoundManager::NotifyPauseStateChange, &SoundManager::NotifyFocusStateChange, &SoundManager::Update,
                 &SoundManager::soundBanksInfoProfileDao>()
        .Defaults<&SoundManager::PlayAudio>({""})
        .Defaults<&SoundManager::PlayMusic>({""})
        .Defaults<&SoundManager::PlayAudioWithCallBack>({nullptr, nullptr, nullptr})
        .Property<&SoundManager::Instance>();
// The next game may have other banks.
static const bool registered = (GameEnd::On<&SoundManager::Reset>(EGameEnd::PARTS), true);

namespace
{
// Pairs a type that callers ask for with the news that the engine sends. Wanted goes from type to
// news, the callback in PostEvent goes back.
struct Kind
{
    SoundCallbackType Type;
    ESoundNews News;
};
constexpr Kind KINDS[] = {
    {SoundCallbackType::EndOfEvent, ESoundNews::ENDED},     {SoundCallbackType::Marker, ESoundNews::MARKER},
    {SoundCallbackType::Duration, ESoundNews::DURATION},    {SoundCallbackType::MusicPlayStarted, ESoundNews::STARTED},
    {SoundCallbackType::MusicSyncBeat, ESoundNews::BEAT},   {SoundCallbackType::MusicSyncBar, ESoundNews::BAR},
    {SoundCallbackType::MusicSyncEntry, ESoundNews::ENTRY}, {SoundCallbackType::MusicSyncExit, ESoundNews::EXIT},
};

// Gathers the asked-for types into one set of bits. CallbackBits stands for all rows of the table,
// MusicSyncAll for beat, bar, entry and exit, and a type without a row adds nothing. So EndOfEvent
// with MusicSyncBeat gives ENDED | BEAT, and Starvation alone gives 0.
uint32_t Wanted(const std::vector<SoundCallbackType> &aTypes)
{
    uint32_t wanted = 0;
    for (const Kind &kind : KINDS)
    {
        // Goes by the order of the enumeration: a row added to the table with a type after
        // MusicSyncBeat would count as sync too.
        const bool isSync = kind.Type >= SoundCallbackType::MusicSyncBeat;
        for (const SoundCallbackType type : aTypes)
            if (type == kind.Type || type == SoundCallbackType::CallbackBits ||
                (type == SoundCallbackType::MusicSyncAll && isSync))
                wanted |= uint32_t(kind.News);
    }
    return wanted;
}
}

// The argument has no effect. The default object would also be made at its first use; here it is
// made early.
void SoundManager::Init(bool)
{
    soundBanksInfoProfileDao->LoadData();
    DefaultObject();
}

SceneObject *SoundManager::DefaultObject()
{
    if (!mDefaultActiveObj)
    {
        mDefaultActiveObj = SceneObject::Make("DefaultActive");
        mDefaultActiveObj->Persist();
        mDefaultActiveObj->Add<AudioListener>()->SetEnabled(false); // off, for scenes have their own
    }
    return mDefaultActiveObj.Get();
}

float SoundManager::GetSoundDuration(const std::string &aEventId) const
{
    const auto setting = soundBanksInfoProfileDao ? soundBanksInfoProfileDao->GetSetting(aEventId) : nullptr;
    return setting ? setting->duration : 0;
}

// Unlike the two methods below, this one logs why nothing is heard.
void SoundManager::PlayAudio(const std::string &aAudioStr)
{
    if (aAudioStr.empty())
        return Console::Info("<color=red>[Audio Log] PlayAudio eventName:" + aAudioStr + " 为空</color>");
    if (mIsAudioMute)
        return Console::Info("<color=yellow>[Audio Log] PlayAudio eventName:" + aAudioStr + " 当前是静音状态</color>");
    PostEvent(aAudioStr, DefaultObject());
}

void SoundManager::PlayAudioDesSceneObj(const std::string &aAudioStr, SceneObject *aObject)
{
    if (!mIsAudioMute) PostEvent(aAudioStr, aObject);
}

void SoundManager::PlayAudioWithCallBack(const std::string &aAudioStr, SceneObject *aObject,
                                         const std::vector<SoundCallbackType> &aCallbackType,
                                         const Void_Obj_SoundCallBackType &aAsyncCallBack, const Value &aCookie)
{
    if (!mIsAudioMute) PostEvent(aAudioStr, aObject, aCallbackType, aAsyncCallBack, aCookie);
}

void SoundManager::PostEvent(const std::string &aEventStr, SceneObject *aObject,
                             const std::vector<SoundCallbackType> &aCallbackType,
                             const Void_Obj_SoundCallBackType &aAsyncCallBack, const Value &aCookie)
{
    // Captures copies, since news can come after this call has returned and its arguments are
    // gone.
    const auto tell = [=](const SoundNews &aNews)
    {
        if (aAsyncCallBack.IsGone()) return; // the game has begun anew meanwhile
        // Translates the engine's news back to the type that the caller knows, by the same table
        // that Wanted used.
        const auto kind = std::ranges::find(KINDS, aNews.Kind, &Kind::News);
        aAsyncCallBack(aCookie, kind->Type, std::make_shared<SoundNews>(aNews));
    };
    // Without a callback the mask is 0, so no news is asked for. Muting is not checked here but in
    // the PlayAudio methods, so a direct call plays in any case.
    SoundEngine::Post(aEventStr, aObject ? aObject : DefaultObject(), aAsyncCallBack ? Wanted(aCallbackType) : 0, tell);
}

void SoundManager::PauseAudio(const std::string &aAudioStr)
{
    if (!SoundEngine::Pause(aAudioStr)) Console::Error("Pause Audio " + aAudioStr + " Fail");
}

void SoundManager::ResumeAudio(const std::string &aAudioStr) { SoundEngine::Resume(aAudioStr); }
void SoundManager::StopAudio(const std::string &aAudioStr) { SoundEngine::Stop(aAudioStr); }

// Cuts the time to whole milliseconds: 1.2345 seconds become 1234 and then 1.234. The seek names
// the default object, where PlayAudio and PlayMusic post their events.
void SoundManager::JumpToPosition(const std::string &aEventId, float aTime)
{
    const float milliseconds = std::trunc(aTime * 1000);
    SoundEngine::Seek(aEventId, DefaultObject(), milliseconds / 1000.);
}

void SoundManager::MuteMusic(bool aIsMute) { SoundEngine::MuteMusic(aIsMute); }

// A name without a bar is posted as an event, one with a single bar is split: "town|night" gives
// the state "town" and the switch "night". With two bars or more nothing is started. The name
// replaced here is what ResumLastMusic goes back to.
void SoundManager::PlayMusic(const std::string &aMusicId)
{
    if (aMusicId.empty()) return;
    mLastMusicStr = std::exchange(mCurMusicStr, aMusicId);
    const size_t bar = aMusicId.find('|');
    if (bar == aMusicId.npos) PostEvent(aMusicId, DefaultObject());
    else if (aMusicId.find('|', bar + 1) == aMusicId.npos)
        ChangeState(aMusicId.substr(0, bar), aMusicId.substr(bar + 1), DefaultObject());
}

void SoundManager::ResumLastMusic()
{
    if (mLastMusicStr.empty()) return;
    // The copy is needed: PlayMusic takes a reference and overwrites mLastMusicStr before it reads
    // the name for the last time. After A and then B, this plays A; PlayMusic then notes B as the
    // last one, and the next line clears that, so a second call does nothing until other music has
    // been played.
    PlayMusic(std::string(mLastMusicStr));
    mLastMusicStr.clear();
}

// The state's name serves as the name of the switch group too. The switch is set even if the state
// stays, so "town|day" followed by "town|night" changes only the switch. A state that no bank
// knows is warned of, but set all the same.
void SoundManager::ChangeState(const std::string &aStateName, const std::string &aSwitchName, SceneObject *aObject)
{
    if (aStateName.empty() || aSwitchName.empty()) return;
    if (aStateName != NO_MUSIC && !SoundEngine::HasChoice(DefaultStateGroup, aStateName))
        Console::Warn("no loaded sound bank has the music " + aStateName + Console::ScriptPlace());
    SoundEngine::SetSwitch(aStateName, aSwitchName, aObject);
    if (aStateName == mCurState) return;
    SoundEngine::SetState(DefaultStateGroup, aStateName);
    mCurState = aStateName;
}

void SoundManager::StopAllMusic()
{
    // Must be noted here as well, or ChangeState would take the former place for the current one
    // and not set its state again.
    mCurState = NO_MUSIC;
    SoundEngine::SetState(DefaultStateGroup, mCurState);
}

void SoundManager::SetMusicRTPCValue(const std::string &aEventId, float aValue)
{
    if (!aEventId.empty()) SetRtpcValue(aEventId, aValue);
}

void SoundManager::SetRtpcValue(const std::string &aEventId, float aValue)
{
    SoundEngine::SetParameter(aEventId, aValue);
}

bool SoundManager::PreLoad(const std::string &aResId)
{
    // Asked before PreLoadSingle, which enters a new bank with a count of 1; asked afterwards, the
    // first load would count as 2. Two calls for one bank give 1 and then 2, and UnLoad has to be
    // called twice before it goes.
    const bool isThere = mActiveBank.contains(aResId);
    if (!PreLoadSingle(aResId)) return false;
    if (isThere) ++mActiveBank[aResId];
    return true;
}

bool SoundManager::PreLoadSingle(const std::string &aResId)
{
    if (mActiveBank.contains(aResId)) return true;
    if (!SoundEngine::OpenBank(aResId)) return false;
    mActiveBank[aResId] = 1;
    return true;
}

// A bank that isn't loaded counts as success. If the engine refuses to unload the last use, the
// entry stays with its count of 1, so the call can be repeated.
bool SoundManager::UnLoad(const std::string &aResId)
{
    const auto bank = mActiveBank.find(aResId);
    if (bank == mActiveBank.end()) return true;
    if (bank->second > 1)
    {
        --bank->second;
        return true;
    }
    if (!SoundEngine::UnloadBank(aResId)) return false;
    mActiveBank.erase(bank);
    return true;
}

bool SoundManager::UnLoadAll()
{
    StopAllMusic();
    // Takes no heed of the counts: a bank with three users goes at once. The map is emptied before
    // the first bank is unloaded, and what the engine answers is not looked at.
    for (const auto &bank : std::exchange(mActiveBank, {})) SoundEngine::UnloadBank(bank.first);
    return true;
}

void SoundManager::NotifyPauseStateChange(bool aIsPause)
{
    mIsApplicationPause = aIsPause;
    Suspend();
}

void SoundManager::NotifyFocusStateChange(bool aIsFocus)
{
    mIsApplicationFocus = aIsFocus;
    Suspend();
}

// Banks go first, while the choice of no music can still be sent; the choices are forgotten after
// that. The names are cleared last, because UnLoadAll sets mCurState to "None". With it empty, the
// next ChangeState reaches the engine whatever its state.
void SoundManager::Reset()
{
    UnLoadAll();
    SoundEngine::ForgetChoices(); // also that no music is wanted, which the line above has chosen
    NotifyPauseStateChange(false);
    NotifyFocusStateChange(true);
    MuteAudio(false);
    mLastMusicStr = mCurMusicStr = mCurState = "";
}

// Sound needs both: the app not paused, and in focus. If both were lost and only the focus comes
// back, the engine stays suspended until the pause ends too.
void SoundManager::Suspend()
{
    if (mIsApplicationPause || !mIsApplicationFocus) SoundEngine::Suspend();
    else SoundEngine::Wake();
}
