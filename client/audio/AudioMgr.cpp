/*
 * Keeps the state of the sound banks and plays events from them through SoundEngine. An XML index
 * fills two maps, from an event to its bank and from a bank to its events with their durations.
 * Loading and unloading write each bank's state. Emitting an event joins the two: it finds the
 * bank and, by its state, plays the event, holds it back or refuses it. What was held back is
 * emitted again when loading ends. Init makes the object that these events are posted on, so it
 * belongs before the first of them.
 */
#include "client/audio/AudioMgr.h"

#include "client/audio/SoundFiles.h"
#include "client/core/Log.h"
#include "client/files/FileUtils.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/SoundEngine.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Trimmed.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>
#include <limits>
#include <pugixml.hpp>

using namespace Engine;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::Log;

namespace Quillmark::Game::Shared
{
static const auto states =
    Describe<EBankState>("Quillmark.Game.Shared.EBankState")
        .Members<EBankState::NONE, EBankState::LOADING, EBankState::LOADED, EBankState::UNLOAD>();
using ByName = int32_t (AudioMgr::*)(const std::string &, const std::string &);
using ByNumber = int32_t (AudioMgr::*)(uint32_t, uint32_t);
static const auto description =
    Describe<AudioMgr>("Quillmark.Game.Shared.AudioMgr")
        .Members<static_cast<void (AudioMgr::*)()>(&AudioMgr::Init), &AudioMgr::OnDestory, &AudioMgr::InitBankInfo,
                 &AudioMgr::IsBankExit, &AudioMgr::GetAudioBankName, &AudioMgr::GetAudioTime, &AudioMgr::LoadBank,
                 &AudioMgr::LoadBankAsync, &AudioMgr::UnloadBank, &AudioMgr::SetBeforeDoBankUnloadListener,
                 &AudioMgr::EmitAudio, &AudioMgr::EmitAudioImp, &AudioMgr::EmitAudioOn, &AudioMgr::EmitAudioBy,
                 &AudioMgr::EmitAudioAt, &AudioMgr::StopAllAudio, &AudioMgr::StopAll, &AudioMgr::SetRTPCValue,
                 &AudioMgr::ActiveEmitLog, &AudioMgr::mBankStateDict, &AudioMgr::mAudioEvtCacheDict>()
        .Members<static_cast<ByName>(&AudioMgr::SetState), static_cast<ByNumber>(&AudioMgr::SetState),
                 static_cast<ByName>(&AudioMgr::SetSwitch), static_cast<ByNumber>(&AudioMgr::SetSwitch)>()
        .Property<&AudioMgr::Instance>()
        .Property<&AudioMgr::AudioLog, &AudioMgr::SetAudioLog>();
// The comma expression is there for its side effect: the handler is registered while statics are
// initialised.
static const bool registered = (GameEnd::On<&AudioMgr::OnDestory>(EGameEnd::PARTS), true);

namespace
{
// Two scales of results: the setters answer 1 or 2, while EmitAudio answers 0, 2 or 3. So a 2 is a
// plain failure from the one and an event without a bank from the other.
constexpr int32_t SUCCESS = 1, FAILURE = 2;
constexpr int32_t DONE = 0, NO_BANK = 2, NOT_LOADED = 3;

std::string TextOf(const pugi::xml_node &aNode, const char *aAttribute)
{
    const pugi::xml_attribute attribute = aNode.attribute(aAttribute);
    // Only a missing attribute throws; one that is there but empty gives an empty text.
    if (!attribute) throw std::runtime_error(std::string("an event in the index of banks has no ") + aAttribute);
    return attribute.value();
}

float SecondsOf(const pugi::xml_node &aNode, const char *aAttribute)
{
    const std::string text = TextOf(aNode, aAttribute);
    const auto seconds = ParseNumber<float>(Trimmed(text));
    if (!seconds) throw std::runtime_error("\"" + text + "\" is no time in the index of banks");
    return *seconds;
}
}

void AudioMgr::Init()
{
    // A repeated call keeps the object that is there.
    if (mRootObj) return;
    mRootObj = SceneObject::Make("AudioManager");
    mRootObj->Persist();
    mRootObj->Add<AudioListener>()->SetEnabled(false); // scenes have their own: this one keeps its sounds near
}

void AudioMgr::OnDestory()
{
    // Dropped first, so that the unloading below no longer reaches the script's callback.
    SetBeforeDoBankUnloadListener({});
    SoundEngine::StopLoading();
    SoundEngine::StopAll();
    // The exchange empties the member before the first bank goes, and the loop walks the old set.
    for (const std::string &bank : std::exchange(mLoaded, {})) SoundEngine::UnloadBank(bank);
    mBankStateDict.clear();
    mAudioEvtCacheDict.clear();
    SoundFiles::Folder.clear();
    ActiveEmitLog = false;
    if (mRootObj) DestroyNow(mRootObj.Get());
}

void AudioMgr::InitBankInfo(const std::string &aHotfixDir)
{
    SoundFiles::Folder = aHotfixDir;
    if (!aHotfixDir.empty()) Console::Info("Sound banks are looked for in " + aHotfixDir + " first");
    // Reading the index again would otherwise throw, since a bank's name that is already in the
    // map counts as a second bank.
    mBank2EvtDict.clear();
    if (!SoundFiles::Has(BANK_INFO_FILE)) return Log::Fatal(std::string("the game has no audio/") + BANK_INFO_FILE);
    // A file that can't be read becomes an empty text, which adds no banks.
    DeserializeBankInfoFile(FileUtils::LoadFile(SoundFiles::Find(BANK_INFO_FILE)).value_or(""));
}

void AudioMgr::DeserializeBankInfoFile(const std::string &mStr)
{
    if (mStr.empty()) return;
    pugi::xml_document index;
    if (const auto result = index.load_buffer(mStr.data(), mStr.size()); !result)
        throw std::runtime_error(std::string("the index of banks is no XML: ") + result.description());
    for (const auto &banks : index.select_nodes("//SoundBanks"))
        for (const pugi::xml_node &bank : banks.node().children("SoundBank"))
        {
            const pugi::xml_node name = bank.child("ShortName");
            if (!name) throw std::runtime_error("a bank in the index has no ShortName");
            std::vector<AudioEventInfo> events;
            for (const pugi::xml_node &list : bank.children("IncludedEvents"))
                for (const pugi::xml_node &event : list.children("Event"))
                {
                    AudioEventInfo info{.Name = TextOf(event, "Name")};
                    if (Trimmed(info.Name).empty()) continue;
                    // An event that isn't OneShot keeps the largest float as both times, and its
                    // duration attributes are never asked for.
                    info.MinTime = info.MaxTime = std::numeric_limits<float>::max();
                    if (TextOf(event, "DurationType") == "OneShot")
                    {
                        info.MinTime = SecondsOf(event, "DurationMin");
                        info.MaxTime = SecondsOf(event, "DurationMax");
                    }
                    // If several banks include the same event, the last one in the index is taken.
                    mEvent2BankDict[info.Name] = name.child_value();
                    events.push_back(std::move(info));
                }
            if (!mBank2EvtDict.emplace(name.child_value(), std::move(events)).second)
                throw std::runtime_error(std::string("the index has two banks ") + name.child_value());
        }
}

Value AudioMgr::GetAudioBankName(const std::string &aName) const
{
    // An event that isn't in the index gives an empty value rather than an error.
    const auto bank = mEvent2BankDict.find(aName);
    return bank == mEvent2BankDict.end() ? Value() : bank->second;
}

Vector2 AudioMgr::GetAudioTime(const std::string &aBankName, const std::string &aName) const
{
    // A OneShot event from 0.5 to 1.5 seconds gives the vector (0.5, 1.5); an unknown bank or
    // event gives a default one.
    const auto bank = mBank2EvtDict.find(aBankName);
    if (bank == mBank2EvtDict.end()) return {};
    const auto event = std::ranges::find(bank->second, aName, &AudioEventInfo::Name);
    return event == bank->second.end() ? Vector2() : Vector2(event->MinTime, event->MaxTime);
}

// Opens the bank within the call, so the state is settled on return. Both flags are ignored.
void AudioMgr::LoadBank(const std::string &aName, bool, bool) { OnLoaded(aName, SoundEngine::OpenBank(aName)); }

void AudioMgr::LoadBankAsync(const std::string &aName, const ActionBool &aCallback)
{
    // Set before the engine is asked: events emitted from now on are held back, and a finish that
    // came at once wouldn't have its result overwritten.
    mBankStateDict[aName] = EBankState::LOADING;
    // Copies the name and the callback, since it may run after this call has returned.
    const auto finish = [=, this](bool aIsLoaded)
    {
        const bool isWanted = mBankStateDict[aName] != EBankState::UNLOAD; // a script may have unloaded it meanwhile
        // UnloadBank releases only what is in mLoaded, and this load hasn't got there yet, so it
        // is given back here.
        if (aIsLoaded && !isWanted) SoundEngine::UnloadBank(aName);
        if (!aIsLoaded) Log::Warn("Load bank " + aName + " err! ErrCode " + std::to_string(FAILURE) + ".");
        OnLoaded(aName, aIsLoaded && isWanted);
        // Comes last, so the callback finds the final state and the held events already emitted.
        aCallback(aIsLoaded && isWanted);
    };
    SoundEngine::LoadBankAsync(aName, finish);
}

void AudioMgr::OnLoaded(const std::string &aName, bool aIsLoaded)
{
    // Must be set before the held events are emitted: under LOADING they would only be queued
    // again. A failed load counts as UNLOAD.
    mBankStateDict[aName] = aIsLoaded ? EBankState::LOADED : EBankState::UNLOAD;
    // The set holds a name once, so the surplus load is returned now and a single unload is enough
    // later.
    if (aIsLoaded && !mLoaded.insert(aName).second) SoundEngine::UnloadBank(aName); // it was loaded twice
    // Taken out of the map first, so emitting can't change the list that is being walked. After a
    // failed load each event ends in a warning and is dropped.
    const auto waiting = mAudioEvtCacheDict.extract(aName);
    if (!waiting.empty())
        for (const std::string &event : waiting.mapped()) EmitAudio(event);
}

void AudioMgr::UnloadBank(const std::string &aName)
{
    // Set even if the bank isn't loaded: this is how a load still under way learns that it is no
    // longer wanted.
    mBankStateDict[aName] = EBankState::UNLOAD;
    // The engine is asked only for banks in the set, so a second unload does nothing there.
    if (mLoaded.erase(aName)) SoundEngine::UnloadBank(aName);
}

void AudioMgr::SetBeforeDoBankUnloadListener(const ActionVoid &aBeforeDoBankUnloadFunc)
{
    SoundEngine::OnUnload = aBeforeDoBankUnloadFunc;
}

int32_t AudioMgr::EmitAudio(const std::string &aName, bool)
{
    const std::string name(Trimmed(aName));
    const auto bank = mEvent2BankDict.find(name);
    // A bank whose name is blank counts as no bank.
    if (bank == mEvent2BankDict.end() || Trimmed(bank->second).empty())
    {
        Log::Warn("Emit Audio Can't find AudioEvt " + name + "'s Bank");
        return NO_BANK;
    }
    const auto state = mBankStateDict.find(bank->second);
    // A bank that was never asked for is treated like one that was unloaded.
    if (state == mBankStateDict.end() || state->second == EBankState::UNLOAD)
    {
        Log::Warn("Emit Audio " + name + " err. Load Bank " + bank->second + " first!");
        return NOT_LOADED;
    }
    // The answer is DONE here too, so it means that the event was accepted, not that it is heard
    // already.
    if (state->second == EBankState::LOADING) mAudioEvtCacheDict[bank->second].push_back(name);
    if (state->second == EBankState::LOADED) EmitAudioImp(name);
    return DONE;
}

void AudioMgr::EmitAudioImp(const std::string &aAudioName)
{
    // A result of 0 from the engine means that nothing plays.
    if (!SoundEngine::Post(aAudioName, mRootObj.Get())) Log::Warn("Emit Audio " + aAudioName + " Err. 0");
}

uint32_t AudioMgr::EmitAudioOn(const std::string &aName, Transform *aParent, float aPercent, bool)
{
    // Goes straight to the engine, without looking at the bank's state or holding anything back.
    // Without a parent it is posted on no object.
    const uint32_t playing = SoundEngine::Post(aName, aParent ? &aParent->Owner() : nullptr);
    // At 0 or below, the sound simply runs from its beginning.
    if (aPercent > 0) SoundEngine::Seek(playing, aPercent);
    return playing;
}

void AudioMgr::StopAllAudio(Transform *aTrans)
{
    // A null transform stops nothing; it isn't taken as a call to stop everything.
    if (aTrans) SoundEngine::StopAll(&aTrans->Owner());
}

void AudioMgr::StopAll() { SoundEngine::StopAll(); }

int32_t AudioMgr::SetState(const std::string &aGroupName, const std::string &aStateName)
{
    // Only the group is checked; an empty state name is passed on.
    if (aGroupName.empty()) return FAILURE;
    SoundEngine::SetState(aGroupName, aStateName);
    return SUCCESS;
}

int32_t AudioMgr::SetState(uint32_t aGroup, uint32_t aState)
{
    // Numbers are turned into names, so a group whose name comes back empty ends in FAILURE.
    return SetState(SoundEngine::NameOf(aGroup), SoundEngine::NameOf(aState));
}

int32_t AudioMgr::SetSwitch(const std::string &aGroupName, const std::string &aSwitchName)
{
    if (aGroupName.empty()) return FAILURE;
    // Set on the object that EmitAudio posts on, so it concerns those sounds and not ones posted
    // on another parent.
    SoundEngine::SetSwitch(aGroupName, aSwitchName, mRootObj.Get());
    return SUCCESS;
}

int32_t AudioMgr::SetSwitch(uint32_t aGroup, uint32_t aSwitch)
{
    return SetSwitch(SoundEngine::NameOf(aGroup), SoundEngine::NameOf(aSwitch));
}

int32_t AudioMgr::SetRTPCValue(const std::string &aRtpcName, float aValue)
{
    // Only the name is checked; the value goes to the engine as it is.
    if (aRtpcName.empty()) return FAILURE;
    SoundEngine::SetParameter(aRtpcName, aValue);
    return SUCCESS;
}
}
