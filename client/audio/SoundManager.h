#pragma once

#include "client/config/SoundBanksInfoProfileDao.h"
#include "client/core/Singleton.h"
#include "engine/audio/SoundEngine.h"

/// What can be told of a playing event. Of those that the engine doesn't know, nothing ever comes.
enum class SoundCallbackType : int32_t
{
    EndOfEvent,
    EndOfDynamicSequenceItem,
    Marker,
    Duration,
    SpeakerVolumeMatrix,
    Starvation,
    MusicPlaylistSelect,
    MusicPlayStarted,
    MusicSyncBeat,
    MusicSyncBar,
    MusicSyncEntry,
    MusicSyncExit,
    MusicSyncGrid,
    MusicSyncUserCue,
    MusicSyncPoint,
    MusicSyncAll,
    MIDIEvent,
    CallbackBits,
    EnableGetSourcePlayPosition,
    EnableGetMusicPlayPosition,
    EnableGetSourceStreamBuffering,
    Monitoring,
    AudioSourceChange,
    Bank,
    AudioInterruption,
};

using Void_Obj_SoundCallBackType = Engine::Delegate<void(const Engine::Value &aCookie, SoundCallbackType aType,
                                                         const std::shared_ptr<Engine::SoundNews> &aInfo)>;

/// Plays the game's sounds and music: by the names of events in the loaded banks, each of which several users can
/// share.
class SoundManager : public Quillmark::Framework::Singleton<SoundManager>
{
public:
    void Init(bool aForced) override;

    // Sounds. While they are muted, none begins.
    void PlayAudio(const std::string &aAudioStr);
    void PlayAudioDesSceneObj(const std::string &aAudioStr, Engine::SceneObject *aObject);
    void PlayAudioWithCallBack(const std::string &aAudioStr, Engine::SceneObject *aObject,
                               const std::vector<SoundCallbackType> &aCallbackType,
                               const Void_Obj_SoundCallBackType &aAsyncCallBack, const Engine::Value &aCookie);
    void PostEvent(const std::string &aEventStr, Engine::SceneObject *aObject,
                   const std::vector<SoundCallbackType> &aCallbackType = {},
                   const Void_Obj_SoundCallBackType &aAsyncCallBack = {}, const Engine::Value &aCookie = {});
    void PauseAudio(const std::string &aAudioStr);
    void ResumeAudio(const std::string &aAudioStr);
    void StopAudio(const std::string &aAudioStr);
    void MuteAudio(bool aIsMute) { mIsAudioMute = aIsMute; }
    void JumpToPosition(const std::string &aEventId, float aTime);
    /// How long an event's sound lasts in seconds, as the profile tells it; 0 if it doesn't.
    float GetSoundDuration(const std::string &aEventId) const;

    // Music: an event, or "place|piece", which chooses among those that play.
    void PlayMusic(const std::string &aMusicId);
    void ResumLastMusic();
    void StopAllMusic();
    void MuteMusic(bool aIsMute);
    void ChangeState(const std::string &aStateName, const std::string &aSwitchName, Engine::SceneObject *aObject);
    void SetMusicRTPCValue(const std::string &aEventId, float aValue);
    void SetRtpcValue(const std::string &aEventId, float aValue);

    // Banks. One stays loaded until everybody who has loaded it has let go.
    bool PreLoad(const std::string &aResId);
    /// Doesn't count if it is loaded.
    bool PreLoadSingle(const std::string &aResId);
    bool UnLoad(const std::string &aResId);
    bool UnLoadAll();

    // All is silent while the app is paused or out of focus.
    void NotifyPauseStateChange(bool aIsPause);
    void NotifyFocusStateChange(bool aIsFocus);
    /// Makes all as at the start, for the next game: without banks, and with nothing paused, muted or chosen.
    void Reset();
    /// Does nothing.
    void Update() {}

    std::shared_ptr<ScrObjData::Dao::SoundBanksInfoProfileDao> soundBanksInfoProfileDao =
        std::make_shared<ScrObjData::Dao::SoundBanksInfoProfileDao>();

private:
    static constexpr const char *DefaultStateGroup = "Music_State", *NO_MUSIC = "None";

    /// What plays where no object is given.
    Engine::SceneObject *DefaultObject();
    void Suspend();

    Engine::Ref<Engine::SceneObject> mDefaultActiveObj;
    bool mIsApplicationPause = false, mIsApplicationFocus = true, mIsAudioMute = false;
    std::string mLastMusicStr, mCurMusicStr, mCurState;
    std::map<std::string, int32_t> mActiveBank;
};
