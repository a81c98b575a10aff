#pragma once

#include "client/core/Hook.h"
#include "client/sdk/Platform.h"
#include "client/sdk/RetentionDict.h"
#include "client/sdk/SDKRecords.h"
#include "client/sdk/SdkEntry.h"

namespace SDK
{
/// The game's dealings with the platform: starts it, hears what it tells, one thing a frame, and passes that on to the
/// scripts' `PlatformWrapper`. Main thread only, unless it says otherwise.
class QuillMarkSDKManager
{
public:
    /// Starts the platform, and when that is done the game; after a restart, the game alone.
    static void InitSDK();
    static void Init(const Engine::Delegate<void()> &aCallBack);
    /// The platform alone. Its answer comes also where its library can't start.
    static void StartPlatform(const Engine::Delegate<void(int32_t aBackType, Text aValues)> &aOnCallBack);
    /// Finds the scripts' part.
    static void Start();
    /// A frame's step.
    static void TickLoop();
    /// What the platform tells. From any thread.
    static void OnCallBack(int32_t aBackType, Text aValues);
    /// The platform has started well.
    static bool SDKInitFinish();
    static void ReleaseLuaAndVoice();
    static void TotalRelease();

    // Who plays, and on what.
    static inline std::string m_uuid, m_pid, m_pl, m_os, m_gn, m_serverId, m_regPlosgn;
    static int32_t GetScreenWidth();
    static int32_t GetScreenHeight();
    static std::string GetOS() { return m_os; }
    static std::string GetGN() { return m_gn; }
    static std::string GetPL() { return m_pl; }
    /// The device's model; none before the platform has started.
    static Engine::Value GetDeviceInfo();
    static std::string GetSystemVersion();
    static std::string GetStrDeviceInfo();
    static std::string GetSensorInfo();
    static bool IsSimulator();
    /// Pixels of the screen that its shape or the system covers.
    static int32_t TopDangerHeight();
    static int32_t BottomDangerHeight();
    static int32_t LeftDangerWidth();
    static int32_t RightDangerWidth();
    static bool CheckNetState();
    static std::string GetNetState();

    // Requests. What is answered later comes to `PlatformWrapper.onBackCall`.
    static void Login() { Platform::login(); }
    static void Logout() { Platform::logout(); }
    static bool IsLogined() { return Platform::isLogined(); }
    static void setSimulationInfo(TextOrNone aJsonString) { Platform::setSimulationInfo(aJsonString); }
    static void getHashSimulation(TextOrNone aJsonString) { Platform::getHashWithSimulation(aJsonString); }
    static void SelectService(TextOrNone aJsonString);
    static void GetServiceList();
    static void GetLastServiceList(TextOrNone aJsonString) { Platform::getLoginedServerInfo(aJsonString); }
    static void GetGameVersion();
    static std::string GetPackageVersion();
    static std::string GetScriptVersion();
    static void Pay(TextOrNone aJsonString) { Platform::pay(aJsonString); }
    static void GetBrowseActive(TextOrNone aJsonString) { Platform::getBrowseActive(aJsonString); }
    static Engine::Value GetSuperNotice(TextOrNone aJsonString);
    static void OpenUrl(TextOrNone aUrl) { Platform::openUrl(aUrl); }
    static Engine::Value signUrl(TextOrNone aUrl) { return Platform::signUrlF(aUrl); }
    static Engine::Value getHostF() { return Platform::getHostF(); }
    static void ShowToolBar() { Platform::showToolBar(); }
    static void HideToolBar() { Platform::hideToolBar(); }
    static void Question(TextOrNone aJsonString) { Platform::question(aJsonString); }
    static void PlayVideo(TextOrNone aJsonString) { Platform::playVideo(aJsonString); }
    static void ChangeUserInfo(TextOrNone aJsonString) { Platform::sendInformationToPlatform(aJsonString); }
    static bool IsShowUserCenter() { return Platform::getUserCenterNameF() != Engine::Value("null"); }
    static void EnterUserCenter() { Platform::enterUserCenter(); }
    static void Pause() { Platform::onPause(); }
    static void PressBack() { Platform::onPressBack(); }
    static void OpenCustomWebView(TextOrNone aJsonString) { Platform::openCustomWebView(aJsonString); }
    static void CloseCustomWebView() { Platform::closeCustomWebView(); }
    static void GetNetworkCapture() { Platform::getNetworkCapture(""); }
    static void Quit();
    static void CallWebFunction(int32_t aKType, TextOrNone aFunctionName, TextOrNone aJsonString)
    {
        Platform::callUniversalWebFunction(aKType, aFunctionName, aJsonString);
    }
    static void CallUniversalFunction(TextOrNone aFunctionName, TextOrNone aJsonString);
    static Engine::Value CallUniversalFunctionWithBack(TextOrNone aFunctionName, TextOrNone aJsonString);
    static void GetPermission(Text aPermission);
    static void AddLocalNotification(TextOrNone aKey, TextOrNone aBody, int32_t aTime, int32_t aRepeatInterval)
    {
        Platform::addLocalNotification(aKey, aBody, aTime, aRepeatInterval);
    }
    static void CancelLocalNotification(TextOrNone aKey) { Platform::cancelLocalNotification(aKey); }
    static void CancelAllLocalNotification() { Platform::cancelAllLocalNotification(); }
    static void SetTimeZone(TextOrNone aTimeZone) { Platform::setTimeZone(aTimeZone); }
    static void SetNotificationSound(TextOrNone aSoundName) { Platform::setNotificationSound(aSoundName); }
    static void AddRemoteNotification(TextOrNone aJsonStr) { Platform::addRemoteNotification(aJsonStr); }
    static void SetDebug();

    // Spoken messages. The voice library starts with the first request, which waits for it; what stops or pauses
    // something is let pass until then. All answers come to `PlatformWrapper.OnVoiceCallBack`.
    static void StartRecord();
    static void StopRecord();
    static void CancelRecord();
    static void DownloadVoice(Text aUrl);
    static void PlayVoice(Text aFilePath);
    static void StopPlay();
    static void OnVoicePause();
    static void OnVoiceResume();
    static void OnApplicationPause(bool aPause) { aPause ? OnVoicePause() : OnVoiceResume(); }
    /// It takes requests.
    static bool CheckVoiceInit();
    /// Ends it, with all that is under way.
    static void QuitVoice();
    /// What it tells. From any thread.
    static void OnVoiceCallBack(int32_t aBackType, Text aJson);
    /// A frame's step.
    static void TickVoice();

    // What players do, told to the platform.
    static void Retention(Text aEventID, Text aUId, const RetentionDict *aDefineKV = nullptr);
    /// With the details as a text that the script has made.
    static void RetentionForLua(Text aEventID, Text aUId, Text aKvstring);
    /// Reports what the device is like, once that is known.
    static void SetInitRetention(Text aQuality);

    /// Reports of errors; each text goes out once. The first so many lines name it.
    static void SendLog_CS(Text aLog, int32_t aNameLines);
    static void SendLog_lua(Text aLogName, Text aLog);

    // Whether the stores are looking at this version, and so it must behave.
    static constexpr int32_t REVIEW_NO_GOT = -1, NOT_REVIEW = 0, IS_REVIEW = 1;
    static inline int32_t AppleReview = NOT_REVIEW, AndroidReview = NOT_REVIEW;
    static inline bool HasReceiveReviewResult = false;
    static void CheckReview();
    static void SetReview(Text aParam);

    static void GetVersion(Text aValues);

    // Switches that are kept between runs.
    static bool UseHotPatch();
    static void SetUseHotPatch(bool aUse);
    static bool IsDevMode();
    static void SetDevMode(bool aIsOn);
    static bool IsNovice();
    static void SetNovice(bool aIs);

    static bool isDvelopment();
    static bool UseSDK() { return true; }
    static bool GetNetWork(int32_t) { return true; }
    enum class RunningPlatform : int32_t
    {
        Android = 1,
        iOS,
        Windows,
        Mac,
    };
    /// Whatever it really is: the game treats all as this one.
    static RunningPlatform GetRunningPlatform() { return RunningPlatform::Android; }

    // Higher rooms serve these.
    static Quillmark::Hook<void()> ResetDanger;
    static Quillmark::Hook<void(int32_t aEvent, const Engine::Value &aParam)> FireLuaEvent;
};
}
