#pragma once

#include "client/core/Singleton.h"
#include "client/lua/Callbacks.h"
#include "engine/scene/SceneObject.h"

#include <map>
#include <set>

namespace Quillmark::Game::Shared
{
enum class EBankState : int32_t
{
    NONE,
    LOADING,
    LOADED,
    UNLOAD,
};

/// Plays events by their names alone: an index tells which bank has which, and events whose bank is still being loaded
/// wait for it. `SoundManager` works beside it, with banks of its own.
class AudioMgr : public Framework::Singleton<AudioMgr>
{
public:
    using ActionBool = Framework::LuaIntegration::ActionBool;
    using ActionVoid = Framework::LuaIntegration::ActionVoid;

    using Singleton::Init;
    void Init();
    /// Ends all sounds, and lets go of its banks.
    void OnDestory();

    /// Reads the index. What that folder has, this file and banks too, goes before the game's own.
    void InitBankInfo(const std::string &aHotfixDir);
    /// Throws what is wrong with the index; what stands before that counts.
    void DeserializeBankInfoFile(const std::string &mStr);
    bool IsBankExit(const std::string &aName) const { return mBank2EvtDict.contains(aName); }
    /// The bank that has an event; none if the index doesn't have the event.
    Engine::Value GetAudioBankName(const std::string &aName) const;
    /// The shortest and the longest that it may last, in seconds.
    Engine::Vector2 GetAudioTime(const std::string &aBankName, const std::string &aName) const;

    /// Banks are always decoded, as far as that pays, and kept so.
    void LoadBank(const std::string &aName, bool aDecode, bool aSave);
    /// Loads a bank while the frames go on; the callback hears whether it is loaded.
    void LoadBankAsync(const std::string &aName, const ActionBool &aCallback);
    void UnloadBank(const std::string &aName);
    /// Called before any bank goes, in place of the last one.
    void SetBeforeDoBankUnloadListener(const ActionVoid &aBeforeDoBankUnloadFunc);

    /// 0, or why it can't be heard: 2 if no bank has it, 3 if that isn't loaded.
    int32_t EmitAudio(const std::string &aName, bool aAutoRecycle = true);
    void EmitAudioImp(const std::string &aAudioName);
    /// Plays an event on that object, whatever the index says, and from a fraction of its length on. Gives a number for
    /// what plays, or 0.
    uint32_t EmitAudioOn(const std::string &aName, Engine::Transform *aParent, float aPercent, bool aAutoRecycle);
    // These have nothing to do.
    void EmitAudioBy(const std::string &, const Engine::Value &, float, bool) {}
    void EmitAudioAt(const std::string &, const Engine::Value &, const Engine::Value &, bool) {}

    void StopAllAudio(Engine::Transform *aTrans);
    void StopAll();

    // What sounds choose by, by names or by their numbers. These give 1 for success.
    int32_t SetState(const std::string &aGroupName, const std::string &aStateName);
    int32_t SetState(uint32_t aGroup, uint32_t aState);
    int32_t SetSwitch(const std::string &aGroupName, const std::string &aSwitchName);
    int32_t SetSwitch(uint32_t aGroup, uint32_t aSwitch);
    int32_t SetRTPCValue(const std::string &aRtpcName, float aValue);

    /// For scripts. Nothing comes of them.
    bool ActiveEmitLog = false;
    bool AudioLog() const { return false; }
    void SetAudioLog(bool) {}

    std::map<std::string, EBankState> mBankStateDict;
    /// Events that wait for their bank.
    std::map<std::string, std::vector<std::string>> mAudioEvtCacheDict;

private:
    static constexpr const char *BANK_INFO_FILE = "SoundbanksInfo.xml";

    struct AudioEventInfo
    {
        std::string Name;
        float MaxTime = 0, MinTime = 0;
    };

    void OnLoaded(const std::string &aName, bool aIsLoaded);

    Engine::Ref<Engine::SceneObject> mRootObj;
    std::map<std::string, std::vector<AudioEventInfo>> mBank2EvtDict;
    std::map<std::string, std::string> mEvent2BankDict;
    std::set<std::string> mLoaded;
};
}
