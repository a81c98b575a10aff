#include "client/core/IApp.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "client/sdk/DNSReportSender.h"
#include "client/sdk/NetworkStateSender.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKConfigGetter.h"
#include "client/sdk/SDKHelper.h"
#include "client/sdk/SDKLoom.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/MainThread.h"
#include "engine/core/Preferences.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/WaitUntil.h"

#include <atomic>
#include <cstdlib>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <thread>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using SDK::QuillMarkSDKManager;
using SDK::RetentionDict;

namespace
{
/// A platform that answers what the test has written down, and scripts that write down what they hear.
class PlatformTest : public testing::Test, Quillmark::IApp
{
protected:
    PlatformTest()
    {
        Preferences::Open(mFolder / "preferences");
        setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);
        LuaGlobalState::LoadLua = [](const std::string &) -> std::optional<Bytes>
        {
            constexpr std::string_view SCRIPT = R"lua(
                heard = ""
                PlatformWrapper = { onBackCall = function(self, type, json)
                    assert(self == PlatformWrapper)
                    heard = heard .. type .. json .. "\n"
                end }
                HostcodeToLuaFunction = { UI_ShowPopup = function(text, kind, action, buttons, layer)
                    heard = heard .. "popup " .. layer .. "\n"
                end })lua";
            return Bytes(SCRIPT.begin(), SCRIPT.end());
        };
        NewScripts();
        QuillMarkSDKManager::ResetDanger = [] {};
        Enter(*this);
    }
    ~PlatformTest() override
    {
        Leave(*this);
        QuillMarkSDKManager::TotalRelease();
        Platform::OnApplicationQuit();
        LuaGlobalState::Instance().Destroy();
        Scene::EndAll();
        Preferences::Open({}); // nothing is written to the folder any more
        unsetenv("VESPER_SDK");
    }

    void SDKInitializationComplete() override { ++mStarts; }

    static void Run(const char *aScript) { LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test"); }
    static void NewScripts() { LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"}); }
    /// Settings with these answers, and the reports in a file. The platform's start has none unless they name one.
    void Answer(const std::string &aAnswers = R"("initSDK": [])", bool aHasThread = false)
    {
        const std::string file = R"({ "thread": )" + std::string(aHasThread ? "true" : "false") + R"(, "reports": ")" +
                                 (mFolder / "reports").string() + R"(", "answers": {)" + aAnswers + R"(}, "results": {
            "getUUID": "u-1", "getPL": "pl", "getOS": "linux", "getDeviceInfo": { "Model": "Boat", "AppVersion": "2.0" },
            "getDeviceFeature": { "topDangerHeight": 44 },
            "callUniversalFunctionWithBack": { "getResolution": { "width": 800, "height": 600 } } } })";
        Files::Write(mFolder / "sdk.json", file);
    }
    static std::string Heard()
    {
        LuaTable globals = LuaGlobalState::Globals();
        const auto heard = globals.Get<std::string>("heard");
        globals.Set("heard", "");
        return heard;
    }
    std::string Reports() const { return Files::ReadText(mFolder / "reports"); }

    const Folder mFolder;
    int32_t mStarts = 0;
};
}

TEST_F(PlatformTest, StartsTheGameOnceAndHandsOnWhatItTells)
{
    Answer(R"("initSDK": [{ "type": 1, "tells": { "errornu": 0 } }],
              "login": [{ "type": 2, "tells": { "errornu": 0, "regPlosgn": "sign" } }, { "type": 14 }],
              "getHash": [{ "type": 4, "takes": ["serverID"], "tells": { "errornu": "0", "pid": "7" } }])");
    EXPECT_EQ(QuillMarkSDKManager::GetSystemVersion(), "0.0.1");
    QuillMarkSDKManager::InitSDK();
    EXPECT_EQ(mStarts, 0) << "not before it has answered";
    QuillMarkSDKManager::TickLoop();
    EXPECT_EQ(mStarts, 1);
    EXPECT_TRUE(Reports().starts_with("askForPermission android.permission.READ_PHONE_STATE\n"
                                      "askForPermission android.permission.WRITE_EXTERNAL_STORAGE\n"))
        << Reports();
    EXPECT_TRUE(QuillMarkSDKManager::SDKInitFinish());
    EXPECT_EQ(QuillMarkSDKManager::GetScreenWidth(), 800);
    EXPECT_EQ(QuillMarkSDKManager::TopDangerHeight(), 44);
    EXPECT_EQ(QuillMarkSDKManager::GetDeviceInfo(), Value("Boat"));
    EXPECT_EQ(DNSReportSender::traceID().size(), 16u);
    EXPECT_EQ(Heard(), "");

    QuillMarkSDKManager::Login();
    QuillMarkSDKManager::SelectService(R"({"serverID": "game1001"})");
    for (int i = 0; i < 2; ++i) QuillMarkSDKManager::TickLoop(); // one a frame, after those that deliver it
    EXPECT_EQ(Heard(), "2{\"errornu\":0,\"regPlosgn\":\"sign\"}\n");
    for (int i = 0; i < 2; ++i) QuillMarkSDKManager::TickLoop();
    EXPECT_EQ(Heard(), "4{\"errornu\":\"0\",\"pid\":\"7\",\"serverID\":\"game1001\"}\n");
    EXPECT_EQ(QuillMarkSDKManager::m_serverId, "1001");
    EXPECT_EQ(QuillMarkSDKManager::m_pid, "7");
    EXPECT_TRUE(QuillMarkSDKManager::IsLogined());

    // The same with new scripts, as after a restart; the old ones, or an update's screen, had taken all answers.
    const std::function<void()> others[] = {[] { Run("Platform.callBack = function() end"); },
                                            [] { Platform::SetCallBack([](int32_t, const std::string &) {}); }};
    for (const auto &take : others)
    {
        take();
        NewScripts();
        QuillMarkSDKManager::InitSDK();
        QuillMarkSDKManager::Login();
        for (int i = 0; i < 2; ++i) QuillMarkSDKManager::TickLoop();
        EXPECT_NE(Heard(), "");
    }
    EXPECT_EQ(mStarts, 3) << "the platform is there already";

    {
        const ExpectedLine line("网络初始化失败");
        QuillMarkSDKManager::OnCallBack(1, R"({"errornu": "1"})");
        QuillMarkSDKManager::OnCallBack(99, "{}");
        for (int i = 0; i < 3; ++i) QuillMarkSDKManager::TickLoop();
    }
    EXPECT_EQ(mStarts, 4) << "the game may go on without";
    EXPECT_EQ(Heard(), "popup 5\n99{}\n");

    RetentionDict details;
    details.Add("ship", "the \"Ada\"");
    EXPECT_THROW(details.Add("ship", 1), std::invalid_argument);
    QuillMarkSDKManager::Retention("sail", "u", &details);
    EXPECT_FALSE(details.ContainsKey("random_num")) << "the caller may use it again";
    const std::string line = ParseJson(Reports().substr(Reports().rfind("retention ") + 10))["content"];
    EXPECT_TRUE(line.starts_with("[\"OnEventSDK|1001|7|pl|linux|u|")) << line;
    EXPECT_NE(line.find(R"(|u-1|sail|{\"ship\":\"the \\\"Ada\\\"\",\"random_num\":)"), std::string::npos) << line;
    EXPECT_TRUE(line.ends_with("}|sign\"]")) << line;

    details.Add("captain", "Ren\xc3"); // cut off amid a letter
    QuillMarkSDKManager::Retention("sail", "u", &details);
    EXPECT_NE(Reports().find("Ren\xef\xbf\xbd"), std::string::npos) << Reports();
    QuillMarkSDKManager::RetentionForLua("chat", "u", "Zo\xc3");
    EXPECT_NE(Reports().find("Zo\xef\xbf\xbd"), std::string::npos) << Reports();
}

TEST_F(PlatformTest, TellsPlayersWhyItDoesNotStart)
{
    Answer();
    Platform::InitSDK("", &QuillMarkSDKManager::OnCallBack);
    QuillMarkSDKManager::OnCallBack(1, R"({"errornu": "-1"})");
    const ExpectedLine line("网络检测失败");
    QuillMarkSDKManager::TickLoop();
    EXPECT_EQ(Heard(), "popup 5\n");
    EXPECT_EQ(mStarts, 0);
    {
        const ExpectedLine broken("what the platform told, 1: ");
        QuillMarkSDKManager::OnCallBack(1, "no JSON");
        QuillMarkSDKManager::OnCallBack(99, "{}");
        QuillMarkSDKManager::Start();
        QuillMarkSDKManager::TickLoop();
    }
    QuillMarkSDKManager::TickLoop();
    EXPECT_EQ(Heard(), "99{}\n") << "the next one is heard all the same";

    Log::SendLog_CS = &QuillMarkSDKManager::SendLog_CS;
    EXPECT_EQ(SDKHelper::GetErrorMsg(ParseJson("{}"), 1), "SDK:不含errornu 1");
    EXPECT_EQ(SDKHelper::GetErrorMsg(ParseJson(R"({"errornu": "9"})"), 5),
              "尊敬的指挥官，平台发生未知错误，请联系客服 错误码：5-9");
    NetworkStateSender::GetInst().OnGetResult("{}");
    Log::SendLog_CS = nullptr;
    EXPECT_NE(Reports().find(R"("name":"用户网络环境异常","detail":"用户网络环境异常\n5接口遇到问题9\n{}\n")"),
              std::string::npos)
        << Reports();
    const size_t size = Reports().size();
    QuillMarkSDKManager::SendLog_lua("bag", "lost");
    EXPECT_GT(Reports().size(), size);
    const size_t once = Reports().size();
    QuillMarkSDKManager::SendLog_lua("bag", "lost");
    EXPECT_EQ(Reports().size(), once) << "each report goes out once";
    for (const char *text : {"[Bag] the list is missing", "[Shop] the list is missing"})
    {
        QuillMarkSDKManager::SendLog_lua("list", text);
        EXPECT_NE(Reports().find(text), std::string::npos);
    }
}

TEST_F(PlatformTest, LetsScriptsReachAll)
{
    Answer();
    Platform::InitSDK("", &QuillMarkSDKManager::OnCallBack);
    Run(R"lua(
        local function check(class, names)
            for name in names:gmatch("[%w_]+") do assert(type(class[name]) == "function", name) end
        end
        check(Platform, [[login logout tickLoop onPause onPressBack quit destroyPlatform enterUserCenter showToolBar
            hideToolBar closeCustomWebView showLogoView cancelAllLocalNotification getUserInformation sendAdstat
            accountSwitch issueDJOrders searchHandleUrl pay getServerList getHash getHashWithSimulation
            setSimulationInfo getLoginedServerInfo sendInformationToPlatform getVersionInfo getARMode getForceFix
            getNotice getBrowseActive question retention sendLog addCrashInfo addRemoteNotification shareWeixin
            playVideo openCustomWebView doCustomWebViewAction upLoadCropImage openUrl getNetworkCapture setTimeZone
            setNotificationSound cancelLocalNotification setMainScreenBrightness setClientPl callUniversalFunction
            sendTracking callUniversalWebFunction addLocalNotification setDebugEnv initSDK getUUID getPL getLocalPL
            getOS getGN getUrlParam getIdfa getLogHost getSDKVersion getHost getStandAlone getDeviceInfo
            getDeviceFeature getPid getLocaleInfo getUserCenterName getSuperNotice compleUrl signUrl
            callUniversalFunctionWithBack getMainScreenBrightness isDebug isAd isLogined checkMethod getPackageType
            freeStr getUUIDF getPLF getLocalPLF getOSF getGNF getUrlParamF getIdfaF getLogHostF getSDKVersionF getHostF
            getStandAloneF getDeviceInfoF getDeviceFeatureF getPidF getLocaleInfoF getUserCenterNameF getSuperNoticeF
            compleUrlF signUrlF callUniversalFunctionWithBackF checkMethodF ConvertIntPtrToString InitSDK sdkCallBack
            OnApplicationQuit doGetHash doSwitch doDohReport
            addSceneReport]])
        check(SDK.QuillMarkSDKManager, [[InitSDK Start GetScreenWidth GetScreenHeight GetOS GetGN GetPL GetDeviceInfo
            GetSystemVersion GetStrDeviceInfo GetSensorInfo IsSimulator CheckNetState GetNetState Login Logout IsLogined
            setSimulationInfo getHashSimulation SelectService GetServiceList GetLastServiceList GetGameVersion
            GetPackageVersion GetScriptVersion Pay GetBrowseActive GetSuperNotice OpenUrl signUrl getHostF ShowToolBar
            HideToolBar Question PlayVideo ChangeUserInfo IsShowUserCenter EnterUserCenter Pause PressBack
            OpenCustomWebView CloseCustomWebView GetNetworkCapture Quit CallWebFunction CallUniversalFunction
            CallUniversalFunctionWithBack GetPermission AddLocalNotification CancelLocalNotification
            CancelAllLocalNotification SetTimeZone SetNotificationSound AddRemoteNotification SetDebug
            ReleaseLuaAndVoice TotalRelease RetentionForLua SetInitRetention SendLog_lua]])
        assert(Platform.getUUIDF() == "u-1" and Platform.getPidF() == nil)
        local text = Platform.getUUID()
        assert(Platform.ConvertIntPtrToString(text) == "u-1")
        assert(not pcall(Platform.ConvertIntPtrToString, text) and not pcall(Platform.freeStr, 1))
        Platform.sdkCallBack(99, "{}")
        Platform.callUniversalFunction(nil)
        Platform.enterUserCenter()
        Platform.getNotice("{}")
        Platform.sendTracking()
        Platform.checkMethod()
        assert(not pcall(Platform.pay, {}))

        local manager = SDK.QuillMarkSDKManager
        assert(manager.CheckNetState() and manager.AppleReview <= 0)
        manager.m_pid, manager.HasReceiveReviewResult = "8", false
        assert(manager.m_pid == "8" and manager.UseHotPatch and not manager.IsDevMode)
        manager.IsDevMode, manager.UseHotPatch = true, false)lua");
    const ExpectedLine notice("404:getNotice has no answer"); // all else here wants none
    QuillMarkSDKManager::TickLoop();
    EXPECT_TRUE(QuillMarkSDKManager::IsDevMode());
    EXPECT_FALSE(QuillMarkSDKManager::UseHotPatch());
    Preferences::SetText("HOT_PATCH_KEY", "odd");
    EXPECT_TRUE(QuillMarkSDKManager::UseHotPatch()) << "what can't be read is as good as missing";
}

TEST_F(PlatformTest, ManagesWithoutWhatALibraryLacks)
{
    SDK::SdkEntry<"noSuchEntry", void(SDK::Text)>::CallOr<>("");
    EXPECT_EQ((SDK::SdkEntry<"noSuchEntry", int32_t(SDK::Text)>::CallOr<2>("")), 2);
    {
        const ExpectedLine number("noSuchEntry"), text("noSuchText"); // others are missed
        EXPECT_EQ((SDK::SdkEntry<"noSuchEntry", int32_t()>::Call()), 0);
        EXPECT_TRUE((SDK::SdkEntry<"noSuchText", const char *(SDK::Text)>::Copy("")).IsNone());
    }
    EXPECT_EQ(static_cast<const char *>(SDK::SentText(Value())), nullptr) << "none isn't an empty text";
    EXPECT_STREQ(SDK::SentText(""), "");
    EXPECT_STREQ(SDK::SentText(12), "12");
}

TEST_F(PlatformTest, KeepsItsReportsInBounds)
{
    Answer(R"("initSDK": [], "sendLog": [{ "type": 404, "tells": "sendLog" }])");
    Platform::InitSDK("", &QuillMarkSDKManager::OnCallBack);
    Log::SendLog_CS = &QuillMarkSDKManager::SendLog_CS;
    const ExpectedLine missing("Ignore 404:");
    QuillMarkSDKManager::OnCallBack(404, "\"sendLog\"");
    for (int i = 0; i < 20; ++i) QuillMarkSDKManager::TickLoop();
    Log::SendLog_CS = nullptr;
    const std::string reports = Reports();
    EXPECT_EQ(reports.find("Ignore 404"), reports.rfind("Ignore 404")) << "the answer to a report is none itself";

    std::string lines;
    const Delegate<void(const std::string &, const std::string &, ELine)> listener =
        [&](const std::string &aText, const std::string &, ELine) { lines += aText; };
    Console::OnLine += listener;
    for (int i = 0; i < 3; ++i) QuillMarkSDKManager::SendLog_CS("[12:00:0" + std::to_string(i) + "][Fatal]a leak", 0);
    EXPECT_EQ(lines.find("a leak"), lines.rfind("a leak")) << "it may come in each frame";
    const ExpectedLine broken("the platform's login: ");
    for (const int32_t type : {2, 4}) QuillMarkSDKManager::OnCallBack(type, R"({"errornu": "0", "token": "hush)");
    for (int i = 0; i < 2; ++i) QuillMarkSDKManager::TickLoop();
    Console::OnLine -= listener;
    EXPECT_EQ(lines.find("hush"), lines.npos) << lines;
}

TEST_F(PlatformTest, AnswersFromAThreadOfItsOwn)
{
    Answer(R"("initSDK": [], "pay": [{ "type": 8, "delay": 0.001 }])", true);
    std::atomic<int32_t> host = 0, thread = 0;
    Platform::InitSDK("", [&](int32_t aType, const std::string &)
                      { thread = MainThread::IsCurrent() ? -1 : 1, host = aType; });
    Platform::pay("{}");
    WaitUntil([&] { return host != 0; });
    EXPECT_EQ(thread, 1);

    for (const char *listen : {"local all = Platform.callBack all:Add(hear) Platform.callBack = all", // with the host
                               "Platform.callBack = hear"})
    {
        Run("function hear(type, json) heard = heard .. type end");
        Run(listen);
        Run("Platform.pay('{}')");
        while (Heard().empty()) MainThread::Run(); // scripts only hear it on theirs
    }
    EXPECT_EQ(thread, -1);
    Platform::OnApplicationQuit();

    const ExpectedLine line("---sdkCallBack---Exception =");
    Platform::SetCallBack(nullptr);
    Platform::sdkCallBack(3, "{}");
}

TEST_F(PlatformTest, ReadsTheWebConfiguration)
{
    Answer(R"("initSDK": [], "getPlData/getPlData": [{ "tells": { "errornu": 0, "networkCheck": 1 } }])");
    Platform::InitSDK("", &QuillMarkSDKManager::OnCallBack);
    for (const char *failed : {R"({"errornu": -1})", R"({"errornu": "-1"})"}) SDKConfigGetter::SetConfigResult(failed);
    EXPECT_FALSE(SDKConfigGetter::isEnableNetworkCheck);
    Time::Scale = 0;
    for (int i = 0; i < 60; ++i) Frame::Run(0.1); // it asks again after five seconds, also while the game stands still
    Time::Scale = 1;
    for (int i = 0; i < 2; ++i) QuillMarkSDKManager::TickLoop();
    EXPECT_TRUE(SDKConfigGetter::isEnableNetworkCheck);
    const std::string taken = std::exchange(SDKConfigGetter::configStr, "");
    EXPECT_NE(taken, "");
    for (int i = 0; i < 2; ++i) QuillMarkSDKManager::TickLoop();
    EXPECT_EQ(std::exchange(SDKConfigGetter::configStr, taken), "") << "it has asked once for several failures";
    const ExpectedLine broken("SetErrorMsg遇到问题");
    for (const char *other : {"", "null", "[]", "5", R"("on")", R"({"networkCheck": "perhaps"})"})
    {
        SDKConfigGetter::SetConfigResult(other);
        EXPECT_EQ(SDKConfigGetter::configStr, taken) << other;
        EXPECT_TRUE(SDKConfigGetter::isEnableNetworkCheck) << other;
    }
    SDKConfigGetter::SetConfigResult(R"({"errornu": "0", "networkCheck": null})");
    EXPECT_FALSE(SDKConfigGetter::isEnableNetworkCheck);
}

TEST_F(PlatformTest, BringsWorkToTheMainThread)
{
    std::string done;
    const auto note = [&](const Value &aWhat) { done += aWhat.ToText(); };
    {
        const ExpectedLine line("SDKLoom not init");
        SDKLoom::QueueOnMainThread(note, "lost");
    }
    SDKLoom::Initialize();
    SDKLoom::Initialize();
    EXPECT_EQ(FindAll(ClassOf<SDKLoom>()).size(), 1u);
    Frame::Run(0.1);
    const ExpectedLine line("a slip");
    std::thread(
        [&]
        {
            SDKLoom::QueueOnMainThread(note, "d", 2);
            SDKLoom::QueueOnMainThread([](const Value &) { throw std::runtime_error("a slip"); }, {});
            SDKLoom::QueueOnMainThread(note, "a");
            SDKLoom::QueueOnMainThread([&](const Value &) { SDKLoom::QueueOnMainThread(note, "c"); }, {});
            SDKLoom::QueueOnMainThread(note, "b", -1);
        })
        .join();
    Frame::Run(0.1);
    EXPECT_EQ(done, "ab");
    for (int i = 0; i < 18; ++i) Frame::Run(0.1);
    EXPECT_EQ(done, "abc");
    Frame::Run(0.2);
    EXPECT_EQ(done, "abcd");

    SDKLoom::QueueOnMainThread(note, "e");
    Scene::EndAll();
    SDKLoom::Initialize();
    Frame::Run(0.1);
    EXPECT_EQ(done, "abcd") << "what was queued has ended with the old one";
}

TEST_F(PlatformTest, MayTellSomethingWhileTheProgramEnds)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // other tests have left threads
    const auto run = []
    {
        static std::atomic<int32_t> told = 0;
        Platform::SetCallBack(&QuillMarkSDKManager::OnCallBack);
        const auto tell = []
        {
            for (;; ++told) Platform::sdkCallBack(99, "{}");
        };
        std::thread(tell).detach(); // as a publisher's library does
        WaitUntil([&] { return told >= 10; });
        std::exit(0);
    };
    for (int32_t i = 0; i < 5; ++i) EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

TEST_F(PlatformTest, TellsASecondGameWhatTheFirstDidNotLearn)
{
    Answer();
    QuillMarkSDKManager::InitSDK(); // that game ends before there is an answer
    QuillMarkSDKManager::TickLoop();
    QuillMarkSDKManager::TotalRelease();
    Platform::OnApplicationQuit();

    Answer(R"("initSDK": [{ "type": 1, "tells": { "errornu": 0 } }])");
    static bool isTold = false;
    QuillMarkSDKManager::StartPlatform([](int32_t, const std::string &) { isTold = true; }); // an update's screen
    Platform::tickLoop();
    EXPECT_TRUE(isTold);
    QuillMarkSDKManager::InitSDK();
    for (int i = 0; i < 3; ++i) QuillMarkSDKManager::TickLoop();
    EXPECT_EQ(mStarts, 1);
    EXPECT_TRUE(QuillMarkSDKManager::SDKInitFinish()) << "who plays, and on what";
}

TEST_F(PlatformTest, IsAskedAgainWhereAGameHasThrownItsAnswerAway)
{
    Answer(R"("initSDK": [{ "type": 1, "tells": { "errornu": 0 } }])");
    QuillMarkSDKManager::InitSDK();
    QuillMarkSDKManager::TotalRelease(); // scripts do so when they end
    QuillMarkSDKManager::InitSDK();
    for (int i = 0; i < 3; ++i) QuillMarkSDKManager::TickLoop();
    EXPECT_EQ(mStarts, 1);
}
