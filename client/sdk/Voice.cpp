/*
 * Passes the scripts' requests to the voice library and its answers back. The first request starts
 * the library and waits in `requests` until the library is ready. Answers may come on other
 * threads, so they only enter `answers`; `TickVoice` takes them out, tells the scripts and moves
 * the state on. The other variables have no lock and belong to the thread that ticks.
 */
#include "client/ciphers/Secrets.h"
#include "client/core/Log.h"
#include "client/core/OwnPlace.h"
#include "client/lua/LuaGlobalState.h"
#include "client/sdk/CallBackQueue.h"
#include "client/sdk/QMVoice.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKHelper.h"
#include "client/sdk/SdkEntry.h"
#include "engine/core/Console.h"
#include "engine/scene/GameEnd.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using Quillmark::Secrets;
using Quillmark::Framework::Log;
using Quillmark::Framework::OwnPlace;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Voice::CallBackType;
using Voice::QMVoice;

// Spoken messages, between the scripts and the voice library.
namespace SDK
{
using Manager = QuillMarkSDKManager;

/// The library plays what it finds there for messages that it has fetched.
static const OwnPlace messages("qmvoice");
// The comma makes a bool of the registration, so that it runs with the program's statics.
static const bool registered = (GameEnd::On(EGameEnd::PARTS, &Manager::QuitVoice), true);

namespace
{
enum class VoiceImpType
{
    OnStartRecord,
    OnDownloadFile,
    OnPlayRecord,
};
/// A request that waits for the library.
struct VoiceImpCache
{
    VoiceImpType type;
    std::string str;
};

// `InitVoice` leads from OFF to INITIALIZING, the library's answer from there to READY or back to
// OFF, and `QuitVoice` from READY to OFF.
enum class EState
{
    OFF,
    INITIALIZING,
    READY,
};
EState state = EState::OFF;
/// Those who had it started have ended before it was ready.
bool isUnwanted = false;
/// What it tells before it has quit is for scripts that have ended.
bool isQuitting = false;
// Kept when a start fails: the next request starts the library again, and the older ones are then
// made as well. `QuitVoice` drops them.
std::vector<VoiceImpCache> requests;
CallBackQueue answers;

LuaTable wrapper;
Delegate<void(const LuaTable &aSelf, int32_t aType, const std::string &aJson)> onVoiceCallBack;

// Looks up only what is empty. `QuitVoice` empties both, so the next request finds the scripts
// that run by then.
void FindScripts()
{
    const LuaTable globals = LuaGlobalState::Globals();
    if (!wrapper) wrapper = globals.Get<LuaTable>("PlatformWrapper");
    if (!onVoiceCallBack) onVoiceCallBack = globals.Get<decltype(onVoiceCallBack)>("PlatformWrapper.OnVoiceCallBack");
}

void InitVoice()
{
    // Before the check of the state: whoever asks while the library is still starting takes back
    // an earlier wish to quit.
    isUnwanted = false;
    if (state != EState::OFF) return;
    state = EState::INITIALIZING;
    try
    {
        QMVoice::setAndroidContext();
        QMVoice::init(Secrets::VoiceAppKey.c_str(), Secrets::VoiceAppSecret.c_str(), Manager::m_pid.c_str(),
                      [](int32_t aType, const char *aJson) { Manager::OnVoiceCallBack(aType, aJson ? aJson : ""); });
    }
    catch (const MissingEntry &error)
    {
        // A missing library answers like a real one that failed: through the queue, so that
        // scripts hear of code 2000 and `Handle` sets the state back to OFF.
        constexpr int32_t MISSING = 2000;
        const Json answer = {{"code", MISSING}, {"reason", error.what()}};
        Manager::OnVoiceCallBack(int32_t(CallBackType::OnInit), answer.dump());
    }
}

/// Whether the library can take a request now. Otherwise it is started, and the request waits.
bool CanTake(VoiceImpType aType, const std::string &aText = {})
{
    FindScripts();
    if (state == EState::READY) return true;
    requests.push_back({aType, aText});
    InitVoice();
    return false;
}

// Unlike the requests above, these don't wait or start the library: when it isn't ready, they are
// dropped.
void CallIfReady(const PublishersEntry<void()> &aEntry)
{
    if (state == EState::READY) aEntry();
}

void OnInit(bool aIsReady)
{
    // Set before `QuitVoice` is called, which quits the library only when it is READY.
    state = aIsReady ? EState::READY : EState::OFF;
    if (!aIsReady) return;
    if (isUnwanted) return Manager::QuitVoice();
    const auto ask = [](const VoiceImpCache &aRequest)
    {
        if (aRequest.type == VoiceImpType::OnStartRecord) Manager::StartRecord();
        if (aRequest.type == VoiceImpType::OnDownloadFile) Manager::DownloadVoice(aRequest.str);
        if (aRequest.type == VoiceImpType::OnPlayRecord) Manager::PlayVoice(aRequest.str);
    };
    // The list is emptied before the requests are made, so that nothing they do to `requests`
    // disturbs this loop.
    for (const VoiceImpCache &request : std::exchange(requests, {}))
        Guard("a request to the voice library", [&] { ask(request); });
}

/// Whether it tells of the library itself, not of what scripts asked for.
bool IsOfState(const SDKCallBackType &aAnswer)
{
    return aAnswer.type == int32_t(CallBackType::OnInit) || aAnswer.type == int32_t(CallBackType::OnQuit);
}

void Forward(const SDKCallBackType &aAnswer)
{
    if (wrapper) onVoiceCallBack(wrapper, aAnswer.type, aAnswer.value);
}

void Handle(const SDKCallBackType &aAnswer)
{
    // Either answer ends the time in which those of the earlier run are kept from the scripts.
    if (IsOfState(aAnswer)) isQuitting = false;
    const bool isQuit = aAnswer.type == int32_t(CallBackType::OnQuit);
    // Scripts hear of the start before the waiting requests are made below. They aren't told of
    // the quitting.
    if (!isQuit && !isQuitting) Guard("PlatformWrapper.OnVoiceCallBack", [&] { Forward(aAnswer); });
    if (!IsOfState(aAnswer)) return;

    // Parses without exceptions. A text without a readable code gives an empty one, which isn't
    // "0" and so counts as a failure.
    const std::string code = SDKHelper::TextOf(Json::parse(aAnswer.value, nullptr, false), "code");
    if (code != "0") Log::Fatal("语音SDK类型" + std::to_string(aAnswer.type) + "回调数据错误,错误号:" + code);
    // OnQuit leaves the state alone: `QuitVoice` has set it already, and a new start may be under
    // way. A late OnInit after that is ignored while the state is OFF.
    if (!isQuit && state != EState::OFF) OnInit(code == "0");
}
}

void Manager::StartRecord()
{
    if (!CanTake(VoiceImpType::OnStartRecord)) return;
    enum
    {
        REFUSED = 0,
        GRANTED_BEFORE = 2, // without a question; after one, the player presses once more
    };
    // Where the library lacks this entry, the answer is `GRANTED_BEFORE` and recording starts at
    // once.
    const int32_t answer =
        SdkEntry<"askForPermission", int32_t(SDK::Text)>::CallOr<GRANTED_BEFORE>("android.permission.RECORD_AUDIO");
    // The refusal takes the same way as the library's answers, so scripts get it at a later tick,
    // not within this call.
    if (answer == GRANTED_BEFORE) QMVoice::startRecord();
    else if (answer == REFUSED) OnVoiceCallBack(int32_t(CallBackType::OnStartRecord), R"({"code":2019})");
}

void Manager::DownloadVoice(Text aUrl)
{
    // Checked in this order, so that an empty address neither starts the library nor waits as a
    // request.
    if (!aUrl.empty() && CanTake(VoiceImpType::OnDownloadFile, aUrl)) QMVoice::downloadVoice(aUrl.c_str());
}

void Manager::PlayVoice(Text aFilePath)
{
    if (!aFilePath.empty() && CanTake(VoiceImpType::OnPlayRecord, aFilePath)) QMVoice::playVoice(aFilePath.c_str());
}

void Manager::StopRecord() { CallIfReady(QMVoice::stopRecord); }
void Manager::CancelRecord() { CallIfReady(QMVoice::cancelRecord); }
void Manager::StopPlay() { CallIfReady(QMVoice::stopPlay); }
void Manager::OnVoicePause() { CallIfReady(QMVoice::onVoicePause); }
void Manager::OnVoiceResume() { CallIfReady(QMVoice::onVoiceResume); }
bool Manager::CheckVoiceInit() { return state == EState::READY; }

void Manager::QuitVoice()
{
    // A library that is still starting isn't quit here: `OnInit` does it once the library is
    // ready, unless someone has asked for it again.
    if (state == EState::INITIALIZING) isUnwanted = true;
    if (state == EState::READY)
    {
        state = EState::OFF;
        isQuitting = true;
        QMVoice::quit();
    }
    requests.clear();
    wrapper = {};
    onVoiceCallBack = nullptr;
    // Of a waiting OnInit and OnStartRecord, only OnInit stays: `Handle` still needs it for the
    // state.
    answers.Remove([](const SDKCallBackType &aAnswer) { return !IsOfState(aAnswer); });
}

void Manager::OnVoiceCallBack(int32_t aBackType, Text aJson)
{
    // Once the program ends, `Listen` gives no lock and the answer is dropped.
    if (const auto listening = Listen()) answers.Add(aBackType, aJson);
}

void Manager::TickVoice()
{
    // One answer a call: three that wait take three ticks.
    if (const auto answer = answers.TakeOldest())
        Guard([&] { return "what the voice library told, " + std::to_string(answer->type); }, [&] { Handle(*answer); });
}
}
