/*
 * Starts the platform for the game, takes in what it tells and offers its functions to scripts.
 * OnCallBack may run on a thread of the platform's own, so it puts messages into a queue, and
 * TickLoop takes out one per call, lets Handle act on it and then passes it to the scripts'
 * onBackCall if Handle says so. The start follows three flags: whether it was begun, whether it
 * was answered and whether it went well. Init drops the scripts' table, so Start has to follow it
 * to fetch the current one. What ReadDevice learns after a good start feeds the getters and
 * reports further down, which fall back on defaults until then.
 */
#include "client/sdk/QuillMarkSDKManager.h"

#include "client/core/EnvPath.h"
#include "client/core/IApp.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "client/lua/UIPopupHelper.h"
#include "client/sdk/CallBackQueue.h"
#include "client/sdk/JsonWrapper.h"
#include "client/sdk/NetworkStateSender.h"
#include "client/sdk/Platform.h"
#include "client/sdk/SDKConfigGetter.h"
#include "client/sdk/SDKHelper.h"
#include "client/sdk/SdkEntry.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Device.h"
#include "engine/core/Preferences.h"
#include "engine/render/Screen.h"

#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::Enviornment::Replaced;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::UI::EUILay;
using Quillmark::UI::UIPopupHelper;

namespace SDK
{
using Manager = QuillMarkSDKManager;

static const auto platforms = Describe<Manager::RunningPlatform>("SDK.RunningPlatform")
                                  .Members<Manager::RunningPlatform::Android, Manager::RunningPlatform::iOS,
                                           Manager::RunningPlatform::Windows, Manager::RunningPlatform::Mac>();
// The properties with two functions can be set as well; those with one are given just a getter.
static const auto description =
    Describe<Manager>("SDK.QuillMarkSDKManager")
        .Members<&Manager::InitSDK, &Manager::Start, &Manager::ReleaseLuaAndVoice, &Manager::TotalRelease,
                 &Manager::m_uuid, &Manager::m_pid, &Manager::GetScreenWidth, &Manager::GetScreenHeight,
                 &Manager::GetOS, &Manager::GetGN, &Manager::GetPL, &Manager::GetDeviceInfo, &Manager::GetSystemVersion,
                 &Manager::GetStrDeviceInfo, &Manager::GetSensorInfo, &Manager::IsSimulator, &Manager::CheckNetState,
                 &Manager::GetNetState>()
        .Members<&Manager::Login, &Manager::Logout, &Manager::IsLogined, &Manager::setSimulationInfo,
                 &Manager::getHashSimulation, &Manager::SelectService, &Manager::GetServiceList,
                 &Manager::GetLastServiceList, &Manager::GetGameVersion, &Manager::GetPackageVersion,
                 &Manager::GetScriptVersion, &Manager::Pay, &Manager::GetBrowseActive, &Manager::GetSuperNotice,
                 &Manager::OpenUrl, &Manager::signUrl, &Manager::getHostF>()
        .Members<&Manager::ShowToolBar, &Manager::HideToolBar, &Manager::Question, &Manager::PlayVideo,
                 &Manager::ChangeUserInfo, &Manager::IsShowUserCenter, &Manager::EnterUserCenter, &Manager::Pause,
                 &Manager::PressBack, &Manager::OpenCustomWebView, &Manager::CloseCustomWebView,
                 &Manager::GetNetworkCapture, &Manager::Quit, &Manager::CallWebFunction,
                 &Manager::CallUniversalFunction, &Manager::CallUniversalFunctionWithBack, &Manager::GetPermission>()
        .Members<&Manager::AddLocalNotification, &Manager::CancelLocalNotification,
                 &Manager::CancelAllLocalNotification, &Manager::SetTimeZone, &Manager::SetNotificationSound,
                 &Manager::AddRemoteNotification, &Manager::SetDebug>()
        .Members<&Manager::RetentionForLua, &Manager::SetInitRetention, &Manager::SendLog_lua, &Manager::AppleReview,
                 &Manager::AndroidReview, &Manager::HasReceiveReviewResult, &Manager::CheckReview, &Manager::GetNetWork,
                 &Manager::GetRunningPlatform>()
        .Members<&Manager::StartRecord, &Manager::StopRecord, &Manager::CancelRecord, &Manager::DownloadVoice,
                 &Manager::PlayVoice, &Manager::StopPlay, &Manager::OnVoicePause, &Manager::OnVoiceResume,
                 &Manager::OnApplicationPause, &Manager::CheckVoiceInit, &Manager::QuitVoice,
                 &Manager::OnVoiceCallBack>()
        .Property<&Manager::SDKInitFinish>()
        .Property<&Manager::TopDangerHeight>()
        .Property<&Manager::BottomDangerHeight>()
        .Property<&Manager::LeftDangerWidth>()
        .Property<&Manager::RightDangerWidth>()
        .Property<&Manager::UseHotPatch, &Manager::SetUseHotPatch>()
        .Property<&Manager::IsDevMode, &Manager::SetDevMode>()
        .Property<&Manager::IsNovice, &Manager::SetNovice>()
        .Property<&Manager::isDvelopment>()
        .Property<&Manager::UseSDK>();

Quillmark::Hook<void()> Manager::ResetDanger{"UIProxy.ResetDanger"};
Quillmark::Hook<void(int32_t, const Value &)> Manager::FireLuaEvent{"UIProxy.FireLuaEvent"};

namespace
{
// Filled by OnCallBack, emptied by TickLoop one message at a time, or by TotalRelease all at once.
CallBackQueue waiting;
std::mutex mutex; // of the following
std::string lastMissing;

// Both belong to the scripts that run now: Start fetches them and ReleaseLuaAndVoice drops them.
// While `wrapper` is empty, TickLoop passes nothing on.
LuaTable wrapper;
Delegate<void(const LuaTable &aSelf, int32_t aType, const std::string &aJson)> onBackCall;

constexpr const char *HOT_PATCH = "HOT_PATCH_KEY", *DEV_MODE = "IS_DEV_MODE", *NOVICE = "IS_NOVICE";
// hasBegun stays true after the first Init. hasAnswered turns true when an INIT message is
// handled, or can no longer be expected. isReady turns true with the error number "0" and isn't
// taken back here.
bool hasBegun = false, hasAnswered = false, isReady = false;
Delegate<void()> initFinish;

// Empty until the device information has been read; the methods that use it check for that.
std::optional<GetDeviceInfo> device;
GetDeviceFeatureInfo feature;
// Stands until the platform gives its own, and remains if that can't be read.
GetResolutionInfo resolution{.height = 750, .width = 1334};
std::string deviceText, sensorInfo;
// Sent to the platform by Versions. GetGameVersion sets both and CheckReview the first; before
// that the platform gets "0.0.1".
std::string packageVersion = "0.0.1", scriptVersion = "0.0.1";

std::string Versions()
{
    return JsonWrapper::SerializeObject(Json{{"packageVersion", packageVersion}, {"scriptVersion", scriptVersion}});
}

void ReadDevice()
{
    // Each by itself: the game goes on without what can't be read.
    Guard("the platform's resolution",
          []
          {
              Log::Info("Get Resolution From SDK");
              // Assigned after the answer has been read as a whole, so a failure leaves the
              // default size in place.
              resolution = SDKHelper::ReadAnswer<GetResolutionInfo>(
                  Platform::callUniversalFunctionWithBackF("getResolution", "").ToText());
              Log::Info("SDK Get Resolution Over screenWidth:" + std::to_string(resolution.width) + "  screenHeight" +
                        std::to_string(resolution.height));
          });
    Guard("the platform's names",
          []
          {
              // One Guard covers all five: if one of them throws, those after it keep the values
              // they had.
              Manager::m_pl = Platform::getPLF().ToText();
              Manager::m_os = Platform::getOSF().ToText();
              Manager::m_gn = Platform::getGNF().ToText();
              Manager::m_uuid = Platform::getUUIDF().ToText();
              sensorInfo = Manager::CallUniversalFunctionWithBack("getSensorInfo", "").ToText();
          });
    Guard("the platform's device information",
          []
          {
              // Stored before it is parsed, so GetStrDeviceInfo has the raw text even if `device`
              // stays empty.
              deviceText = Platform::getDeviceInfoF().ToText();
              Console::Info("deviceInfo" + deviceText);
              device = SDKHelper::ReadAnswer<GetDeviceInfo>(deviceText);
          });
    Guard("the platform's device features",
          []
          {
              const std::string text = Platform::getDeviceFeatureF().ToText();
              Log::Info("deviceFeatureInfo" + text);
              feature = SDKHelper::ReadAnswer<GetDeviceFeatureInfo>(text);
              Log::Info("deviceFeatureInfo Danger Width " + std::to_string(feature.topDangerHeight));
          });
}

// Decides by the error number. With "0" the game goes on; with "1" it goes on too, but isReady
// stays false and players see a message; with any other number they see just the message, and a
// later Init starts the platform again.
void OnStarted(const std::string &aValues)
{
    // Set before the answer is read: reading it may throw, and the next Init must not wait for an
    // answer that has already come.
    hasAnswered = true;
    const Json answer = SDKHelper::ReadAnswer(aValues);
    const std::string error = SDKHelper::TextOf(answer, "errornu");
    if (error == "0")
    {
        isReady = true;
        // Comes before initFinish, so that what it runs finds the danger margins and the names of
        // this device.
        ReadDevice();
        return initFinish();
    }
    if (error == "1") initFinish();
    UIPopupHelper::ShowOneButtonBox(
        SDKHelper::WhyNotStarted(answer), [](int32_t) {}, "", EUILay::ATTENTION);
}

void OnLogin(const std::string &aValues)
{
    const Json answer = SDKHelper::ReadAnswer(aValues);
    if (SDKHelper::TextOf(answer, "errornu") != "0") return;
    if (answer.contains("regPlosgn")) Manager::m_regPlosgn = SDKHelper::TextOf(answer, "regPlosgn");
    else Log::Fatal("Pl is null");
}

// Takes the server and player ids from the answer for the game's own use. An empty answer, an
// error number or unreadable text leaves the earlier ids as they were, and Handle passes the
// message to scripts in each of these cases.
void OnHash(const std::string &aValues)
{
    if (aValues.empty()) return Console::Error("服务器返回空字符串");
    try
    {
        const auto hash = SDKHelper::ReadAnswer<GetHashInfo>(aValues);
        if (hash.errornu != 0) return;
        // "game12" becomes "12".
        Manager::m_serverId = Replaced(hash.serverID, "game", "");
        Manager::m_pid = hash.pid;
    }
    catch (const JsonError &error) // scripts get the answer as it is, and may read it
    {
        Console::Info(std::string("the login hash can't be read: ") + error.what());
    }
}

/// Whether the scripts hear of it too.
bool Handle(const SDKCallBackType &aEntry)
{
    switch (aEntry.type)
    {
    case INIT: OnStarted(aEntry.value); return false;
    // Guarded by itself, so that scripts still hear of the login when it can't be read here. An
    // exception that left Handle would keep the message from them.
    case LOGIN: Guard("the platform's login", [&] { OnLogin(aEntry.value); }); return true;
    case HASH: OnHash(aEntry.value); return true;
    case NOTHING: return false;
    case SPLASH: Console::Info("////////////////////////\r\n闪屏显示完成\r\n////////////////////////"); return false;
    case CAPTURE: NetworkStateSender::GetInst().OnGetResult(aEntry.value); return false;
    case ORIENTATION:
    {
        const Json turn = SDKHelper::ReadAnswer(aEntry.value);
        if (SDKHelper::TextOf(turn, "errornu") != "0") return true;
        throw std::runtime_error("OnOrientationChange " + SDKHelper::TextOf(turn, "orientation"));
    }
    case WEB_CONFIG: SDKConfigGetter::SetConfigResult(aEntry.value); return true;
    default: return true;
    }
}
}

// The order matters. Init drops the old scripts' table, Start fetches the new one, and the
// TickLoop at the end handles a message that is already waiting without a further frame. If the
// platform is ready from before, `complete` runs inside Init, which is before Start.
void Manager::InitSDK()
{
    static const Delegate<void()> complete = []
    {
        ResetDanger();
        Quillmark::IApp::Current().SDKInitializationComplete();
        Console::Info("<color=red>ScriptVersion:" + GetScriptVersion() + " PackageVersion:" + GetPackageVersion() +
                      "</color>");
    };
    Init(complete);
    Start();
    TickLoop();
}

// The first call starts the platform. A later one finds it in one of three states: ready, and the
// callback runs at once; still unanswered, and the new callback waits for that answer; or answered
// without success, and the platform is started anew.
void Manager::Init(const Delegate<void()> &aCallBack)
{
    ReleaseLuaAndVoice();
    // Replaced before anything else is decided, so an answer still on its way from an earlier
    // start runs the new callback.
    initFinish = aCallBack;
    if (std::exchange(hasBegun, true))
    {
        const EngineCallBackDelegate own = &OnCallBack;
        if (Platform::callBack() != own) // scripts that have ended, or an update's screen, may have had the answer
        {
            Platform::SetCallBack(own);
            // An answer that went to the other delegate won't reach the queue here. Counting it as
            // given lets the code below start the platform again, unless it is ready already.
            hasAnswered = true;
        }
        if (isReady) return aCallBack();
        if (!hasAnswered) return; // the answer is on its way, and begins the game
    }
    // The names are completed to the form "android.permission.READ_PHONE_STATE". What comes back
    // isn't looked at.
    for (const char *permission : {"READ_PHONE_STATE", "WRITE_EXTERNAL_STORAGE"})
        SdkEntry<"askForPermission", int32_t(SDK::Text)>::CallOr<>(std::string("android.permission.") + permission);
    // A new start forgets the review results of the last one.
    AppleReview = AndroidReview = REVIEW_NO_GOT;
    hasAnswered = false;
    StartPlatform(&OnCallBack);
}

// Gives the caller an INIT message even if the start throws. In Init that message goes into the
// queue like a real one, and OnStarted shows the box for it without running initFinish, as "2000"
// is neither "0" nor "1".
void Manager::StartPlatform(const Delegate<void(int32_t, SDK::Text)> &aOnCallBack)
{
    const bool isOnItsWay = Guard("the platform's start", [&] { Platform::InitSDK("", aOnCallBack); });
    if (!isOnItsWay) aOnCallBack(INIT, R"({"errornu":"2000"})"); // players are told so
}

// Fetches just what is missing, so calling it again keeps the present table and function. To
// change to new scripts, ReleaseLuaAndVoice has to come first.
void Manager::Start()
{
    const LuaTable globals = LuaGlobalState::Globals();
    if (!wrapper) wrapper = globals.Get<LuaTable>("PlatformWrapper");
    // Fetched as a bare function, without its table, which is why TickLoop passes `wrapper` as the
    // first argument.
    if (!onBackCall) onBackCall = globals.Get<decltype(onBackCall)>("PlatformWrapper.onBackCall");
}

void Manager::TickLoop()
{
    // Takes one message, the oldest, so three that wait need three calls. The Guard keeps a
    // failing handler or script from stopping the voice, the network check and the platform's own
    // tick below.
    if (const auto entry = waiting.TakeOldest())
        Guard([&] { return "what the platform told, " + std::to_string(entry->type); },
              [&]
              {
                  // Handle runs first, so scripts find the ids of a login or hash already stored
                  // when they hear of it. If it throws, they don't hear of that message.
                  if (Handle(*entry) && wrapper) onBackCall(wrapper, entry->type, entry->value);
              });
    TickVoice();
    if (SDKConfigGetter::isEnableNetworkCheck) NetworkStateSender::GetInst().Update();
    // Comes last; what the platform tells during this call waits in the queue for the next one.
    Platform::tickLoop();
}

void Manager::OnCallBack(int32_t aBackType, const std::string &aValues)
{
    // Everything but NOT_FOUND waits for TickLoop. That one is logged right here, on the calling
    // thread, and scripts don't hear of it.
    if (aBackType != NOT_FOUND) return waiting.Add(aBackType, aValues);
    // A grave line is reported to the platform. If that is what it doesn't find, it says so again, and again.
    std::unique_lock lock(mutex);
    // Compares with the previous text alone: "a", "a", "b" gives a grave line, a plain one and a
    // grave one.
    const bool isNew = std::exchange(lastMissing, aValues) != aValues;
    // Released before the logging, since a grave line can lead the platform back into this method
    // on the same thread, which would then wait for its own lock.
    lock.unlock();
    isNew ? Log::Fatal("Ignore 404:" + aValues) : Console::Info("Ignore 404:" + aValues);
}

bool Manager::SDKInitFinish() { return isReady; }

// Messages taken between this and the next Start are still handled here, but scripts don't get
// them later.
void Manager::ReleaseLuaAndVoice()
{
    wrapper = {};
    onBackCall = nullptr;
    QuitVoice();
}

void Manager::TotalRelease()
{
    ReleaseLuaAndVoice();
    // The condition is true for each message, so the queue ends up empty. On the way it notes
    // whether an INIT was among them, because a later Init would otherwise wait for an answer that
    // has been thrown away.
    waiting.Remove(
        [](const SDKCallBackType &aEntry)
        {
            hasAnswered |= aEntry.type == INIT; // the next game asks again, or it would wait for this one
            return true;
        });
}

int32_t Manager::GetScreenWidth() { return resolution.width; }
int32_t Manager::GetScreenHeight() { return resolution.height; }
// Gives an empty Value, not an empty text, while the device is unknown.
Value Manager::GetDeviceInfo() { return device ? Value(device->Model) : Value(); }
std::string Manager::GetSystemVersion() { return device ? device->SystemVersion : "0.0.1"; }
std::string Manager::GetStrDeviceInfo() { return deviceText; }
std::string Manager::GetSensorInfo() { return sensorInfo; }
// A device that couldn't be read doesn't count as a simulator.
bool Manager::IsSimulator() { return device && device->DeviceType == "1"; }
int32_t Manager::TopDangerHeight() { return feature.topDangerHeight; }
int32_t Manager::BottomDangerHeight() { return feature.bottomDangerHeight; }
int32_t Manager::LeftDangerWidth() { return feature.leftDangerWidth; }
int32_t Manager::RightDangerWidth() { return feature.rightDangerWidth; }
// Compares with "none" alone. If the state can't be read it is an empty text, and that counts as
// connected.
bool Manager::CheckNetState() { return GetNetState() != "none"; }
// Asks the platform anew on each call, whereas device->Network keeps what was read at the start. A
// failure gives an empty text.
std::string Manager::GetNetState()
{
    std::string state;
    Guard("the platform's device information",
          [&] { state = SDKHelper::TextOf(SDKHelper::ReadAnswer(Platform::getDeviceInfoF().ToText()), "Network"); });
    return state;
}

void Manager::SetInitRetention(Text aQuality)
{
    // Without device information nothing is reported, and the call isn't made up for later.
    if (!device) return;
    RetentionDict details;
    details.Add("device_quality", aQuality);
    details.Add("device_model", device->Model);
    details.Add("graphics_name", Screen::CardName());
    details.Add("cpu_frequency", Device::ProcessorSpeed());
    details.Add("memory_size", Device::Memory());
    details.Add("pl", m_pl);
    details.Add("network", device->Network);
    // The network as it was when the platform started; GetNetState would give the present one.
    details.Add("os", m_os);
    details.Add("package_name", device->PackageName);
    details.Add("app_version", "0.0.1");
    // The details live in this method, so the pointer is good just for the length of the call.
    Retention("device_log", "", &details);
}

void Manager::SelectService(TextOrNone aJsonString)
{
    Log::Info("Prepare Send GetHash Msg");
    Platform::getHash(aJsonString);
    Log::Info("Sended GetHash Msg");
}

// The versions sent are the stored ones, so GetGameVersion has to run first if the platform is to
// see the current ones.
void Manager::GetServiceList() { Platform::getServerList(Versions()); }

void Manager::GetGameVersion()
{
    // With the hot patch off, the platform isn't asked and the stored versions stay as they are.
    if (!UseHotPatch()) return Console::Info("UseHotPatch = false");
    // Both are stored before the request, because Versions builds its JSON from them.
    packageVersion = GetPackageVersion();
    scriptVersion = GetScriptVersion();
    Platform::getVersionInfo(Versions());
}

void Manager::CheckReview()
{
    if (!device) return;
    // Stays stored after this request, so later calls of Versions send the device's app version
    // too.
    packageVersion = device->AppVersion;
    Platform::getARMode("{\"version\" : \"" + packageVersion + "\"}");
}

Value Manager::GetSuperNotice(TextOrNone aJsonString)
{
    Log::Info("开始拉取超级公告");
    const Value notice = Platform::getSuperNoticeF(aJsonString);
    Log::Info("超级公告拉取完成" + notice.ToText());
    return notice;
}

void Manager::Quit()
{
    Log::Info("申请退出游戏!");
    Platform::quit();
}

void Manager::CallUniversalFunction(TextOrNone aFunctionName, TextOrNone aJsonString)
{
    Log::Info("Call CallUniversalFunction: {0} {1}");
    Platform::callUniversalFunction(aFunctionName, aJsonString);
}

Value Manager::CallUniversalFunctionWithBack(TextOrNone aFunctionName, TextOrNone aJsonString)
{
    Log::Info("Call Universal: {0} {1}");
    return Platform::callUniversalFunctionWithBackF(aFunctionName, aJsonString);
}

// The permission's name goes out as given, without the prefix that Init puts before its own two.
void Manager::GetPermission(Text aPermission)
{
    Platform::callUniversalFunction("requestPermission",
                                    JsonWrapper::SerializeObject(Json{{"permission", aPermission}}));
}

void Manager::SetDebug()
{
    Log::Info("SetDebugMode");
    // Sets the debug environment just where the platform already calls itself a debug one;
    // elsewhere the call changes nothing.
    if (Platform::isDebug()) Platform::setDebugEnv(true);
    Log::Info("SetDebugModeSucc");
}

// An error number other than "0" shows a box that blames the network, and its button runs
// CheckReview, which asks again. The text is read twice, first for the error number and then as a
// whole, so a failed answer needn't have the review fields.
void Manager::SetReview(Text aParam)
{
    Log::Info("收到Review内容:" + aParam);
    const Json answer = JsonWrapper::DeserializeObject<Json>(aParam);
    if (SDKHelper::TextOf(answer, "errornu") != "0")
        return Quillmark::UI::UIPopupHelper::ShowOneButtonBox(
            "尊敬的指挥官, 当前网络环境差, 请点击确定重试", [](int32_t) { CheckReview(); }, "",
            Quillmark::UI::EUILay::ATTENTION);
    AndroidReview = JsonWrapper::DeserializeObject<AppleReviewInfo>(aParam).applereview;
    // Set before the game is told to go on, so that what runs there already sees that the result
    // has come.
    HasReceiveReviewResult = true;
    Quillmark::IApp::Current().SDKInitializationComplete();
}

void Manager::GetVersion(Text aValues)
{
    constexpr int32_t GET_VERSION_STATE = 300003;
    // The Guard keeps an exception from the scripts' side from reaching whoever called this.
    Guard("the event of a new version", [&] { FireLuaEvent(GET_VERSION_STATE, aValues); });
}

// Asking for it also writes: without a stored value it stores 1, so the hot patch is on until
// SetUseHotPatch(false) stores 0. Any stored number but 1 means off.
bool Manager::UseHotPatch()
{
    if (!Preferences::Has(HOT_PATCH)) Preferences::SetInt(HOT_PATCH, 1);
    return Preferences::GetInt(HOT_PATCH, 1) == 1;
}

void Manager::SetUseHotPatch(bool aUse) { Preferences::SetInt(HOT_PATCH, aUse); }
// On if the stored number is 1. Unlike UseHotPatch, asking for this or for IsNovice stores
// nothing.
bool Manager::IsDevMode() { return Preferences::GetInt(DEV_MODE) == 1; }
void Manager::SetDevMode(bool aIsOn) { Preferences::SetInt(DEV_MODE, aIsOn); }
bool Manager::IsNovice() { return Preferences::GetInt(NOVICE) == 1; }
void Manager::SetNovice(bool aIs) { Preferences::SetInt(NOVICE, aIs); }
bool Manager::isDvelopment() { return Device::IsDevelopment(); }
}
