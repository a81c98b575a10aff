#pragma once

#include "client/sdk/SdkEntry.h"
#include "engine/core/Delegate.h"

#include <memory>
#include <vector>

class Downloader;

/// What the platform tells, as a number and a JSON.
using EngineCallBackDelegate = Engine::Delegate<void(int32_t aBackType, const std::string &aJsonStr)>;

/// The door to the platform's own library "new_sdk": its entries, under their names. Those that end with an F give a
/// text of the caller's own.
class Platform
{
    template <SDK::EntryName Name, class F>
    using Entry = SDK::SdkEntry<Name, F>;
    using Text = SDK::Text;
    using RawText = SDK::RawText;

public:
    static constexpr const char *libname = "new_sdk";

    /// Starts the platform. What it tells goes to the latest caller's delegate: on a thread of its own, unless scripts
    /// have a part in that.
    static void InitSDK(SDK::TextOrNone aJsonString, const EngineCallBackDelegate &aDlg);
    /// The same without telling the platform about the device, and without a trace id.
    static void initSDK(SDK::TextOrNone aJsonString, const EngineCallBackDelegate &aDlg);
    static EngineCallBackDelegate callBack();
    static void SetCallBack(const EngineCallBackDelegate &aCallBack);
    /// Hands on what the platform tells, and lets no failure out.
    static void sdkCallBack(int32_t aBackType, Text aValues);
    static void OnApplicationQuit();

    /// Has no effect.
    static void doGetHash(Text) {}

    // Files of the content network. Main thread only.
    /// Fetches them into the app's own folder, by their paths with commas between them. What becomes of each is told as
    /// 44.
    static void downLoadCUrlPath(Text aPaths, Text aScriptVersion, Text aPackageVersion);
    /// The latest one, as long as it is at work.
    static std::shared_ptr<Downloader> dl;
    /// Files that it has fetched, or failed to.
    static int32_t count;
    /// What the platform tells of the version, and what the latest list was asked with.
    static std::string versionInfoString, urlPathJsonString, scriptVersionString, packageVersionString;
    /// The list that waits for the version goes on.
    static void doGetVersion(Text aJsonString);
    /// When the game ends or begins anew: what is under way goes on when it is asked for again.
    static void EndDownloads();
    static void onDownloadCallBack(Text aUri, int32_t aCode);
    static std::string getJsonWithDownResult(Text aErrornu, Text aErrordesc, Text aUrlPath, Text aLocalUrlPath);
    /// The names between the commas, the last one first.
    static std::vector<std::string> NameShuffle(Text aStr);

    static constexpr auto tickLoop = &Entry<"tickLoop", void()>::Call;
    static constexpr auto destroyPlatform = &Entry<"destroyPlatform", void()>::Call;
    static constexpr auto quit = &Entry<"quit", void()>::Call;
    static constexpr auto onPause = &Entry<"onPause", void()>::Call;
    static constexpr auto onPressBack = &Entry<"onPressBack", void()>::Call;

    // players
    static constexpr auto login = &Entry<"login", void()>::Call;
    static constexpr auto logout = &Entry<"logout", void()>::Call;
    static constexpr auto isLogined = &Entry<"isLogined", bool()>::Call;
    static constexpr auto accountSwitch = &Entry<"accountSwitch", void()>::Call;
    static constexpr auto getUserInformation = &Entry<"getUserInformation", void()>::Call;
    static constexpr auto enterUserCenter = &Entry<"enterUserCenter", void()>::Call;
    static constexpr auto sendInformationToPlatform = &Entry<"sendInformationToPlatform", void(Text)>::Call;
    static constexpr auto upLoadCropImage = &Entry<"upLoadCropImage", void(Text)>::Call;
    static constexpr auto shareWeixin = &Entry<"shareWeixin", void(Text)>::Call;
    static constexpr auto pay = &Entry<"pay", void(Text)>::Call;
    static constexpr auto issueDJOrders = &Entry<"issueDJOrders", void()>::Call;

    // servers and versions
    static constexpr auto getServerList = &Entry<"getServerList", void(Text)>::Call;
    static constexpr auto getLoginedServerInfo = &Entry<"getLoginedServerInfo", void(Text)>::Call;
    static constexpr auto getHash = &Entry<"getHash", void(Text)>::Call;
    static constexpr auto getHashWithSimulation = &Entry<"getHashWithSimulation", void(Text)>::Call;
    static constexpr auto setSimulationInfo = &Entry<"setSimulationInfo", void(Text)>::Call;
    static constexpr auto getVersionInfo = &Entry<"getVersionInfo", void(Text)>::Call;
    static constexpr auto getARMode = &Entry<"getARMode", void(Text)>::Call;
    static constexpr auto getForceFix = &Entry<"getForceFix", void(Text)>::Call;
    static constexpr auto getNetworkCapture = &Entry<"getNetworkCapture", void(Text)>::Call;

    // notices, web pages and videos
    static constexpr auto getNotice = &Entry<"getNotice", void(Text)>::Call;
    static constexpr auto getBrowseActive = &Entry<"getBrowseActive", void(Text)>::Call;
    static constexpr auto question = &Entry<"question", void(Text)>::Call;
    static constexpr auto playVideo = &Entry<"playVideo", void(Text)>::Call;
    static constexpr auto openUrl = &Entry<"openUrl", void(Text)>::Call;
    static constexpr auto searchHandleUrl = &Entry<"searchHandleUrl", void()>::Call;
    static constexpr auto openCustomWebView = &Entry<"openCustomWebView", void(Text)>::Call;
    static constexpr auto doCustomWebViewAction = &Entry<"doCustomWebViewAction", void(Text)>::Call;
    static constexpr auto closeCustomWebView = &Entry<"closeCustomWebView", void()>::Call;
    static constexpr auto showToolBar = &Entry<"showToolBar", void()>::Call;
    static constexpr auto hideToolBar = &Entry<"hideToolBar", void()>::Call;
    static constexpr auto showLogoView = &Entry<"showLogoView", void()>::Call;

    // notifications
    static constexpr auto addLocalNotification =
        &Entry<"addLocalNotification", void(Text, Text, int32_t, int32_t)>::Call;
    static constexpr auto cancelLocalNotification = &Entry<"cancelLocalNotification", void(Text)>::Call;
    static constexpr auto cancelAllLocalNotification = &Entry<"cancelAllLocalNotification", void()>::Call;
    static constexpr auto addRemoteNotification = &Entry<"addRemoteNotification", void(Text)>::Call;
    static constexpr auto setNotificationSound = &Entry<"setNotificationSound", void(Text)>::Call;
    static constexpr auto setTimeZone = &Entry<"setTimeZone", void(Text)>::Call;

    // reports
    static constexpr auto retention = &Entry<"retention", void(Text)>::Call;
    static constexpr auto sendLog = &Entry<"sendLog", void(Text)>::Call;
    static constexpr auto addCrashInfo = &Entry<"addCrashInfo", void(Text)>::Call;
    static constexpr auto sendTracking = &Entry<"sendTracking", void(Text, Text)>::Call;
    static constexpr auto sendAdstat = &Entry<"sendAdstat", void()>::Call;

    // what it knows
    static constexpr auto getUUID = &Entry<"getUUID", const char *()>::Call;
    static constexpr auto getPL = &Entry<"getPL", const char *()>::Call;
    static constexpr auto getLocalPL = &Entry<"getLocalPL", const char *()>::Call;
    static constexpr auto setClientPl = &Entry<"setClientPl", void(Text)>::Call;
    static constexpr auto getOS = &Entry<"getOS", const char *()>::Call;
    static constexpr auto getGN = &Entry<"getGN", const char *()>::Call;
    static constexpr auto getUrlParam = &Entry<"getUrlParam", const char *()>::Call;
    static constexpr auto getIdfa = &Entry<"getIdfa", const char *()>::Call;
    static constexpr auto getLogHost = &Entry<"getLogHost", const char *()>::Call;
    static constexpr auto getSDKVersion = &Entry<"getSDKVersion", const char *()>::Call;
    static constexpr auto getHost = &Entry<"getHost", const char *()>::Call;
    static constexpr auto getStandAlone = &Entry<"getStandAlone", const char *()>::Call;
    static constexpr auto getDeviceInfo = &Entry<"getDeviceInfo", const char *()>::Call;
    static constexpr auto getDeviceFeature = &Entry<"getDeviceFeature", const char *()>::Call;
    static constexpr auto getPid = &Entry<"getPid", const char *()>::Call;
    static constexpr auto getLocaleInfo = &Entry<"getLocaleInfo", const char *()>::Call;
    static constexpr auto getUserCenterName = &Entry<"getUserCenterName", const char *()>::Call;
    static constexpr auto getSuperNotice = &Entry<"getSuperNotice", const char *(Text)>::Call;
    static constexpr auto compleUrl = &Entry<"compleUrl", const char *(Text)>::Call;
    static constexpr auto signUrl = &Entry<"signUrl", const char *(Text)>::Call;
    static constexpr auto getPackageType = &Entry<"getPackageType", int32_t()>::Call;
    static constexpr auto isDebug = &Entry<"isDebug", bool()>::Call;
    static constexpr auto setDebugEnv = &Entry<"setDebugEnv", void(bool)>::Call;
    static constexpr auto isAd = &Entry<"isAd", bool()>::Call;
    static constexpr auto setMainScreenBrightness = &Entry<"setMainScreenBrightness", void(Text)>::Call;
    static Engine::Value getMainScreenBrightness();

    // further functions by their names
    static constexpr auto checkMethod = &Entry<"checkMethod", bool(Text)>::Call;
    static constexpr auto callUniversalFunction = &Entry<"callUniversalFunction", void(Text, Text)>::Call;
    static constexpr auto callUniversalFunctionWithBack =
        &Entry<"callUniversalFunctionWithBack", const char *(Text, Text)>::Call;
    static constexpr auto callUniversalWebFunction =
        &Entry<"callUniversalWebFunction", void(int32_t, Text, Text)>::Call;

    static void freeStr(RawText aPtr) { SDK::TakeText(aPtr); }
    static Engine::Value ConvertIntPtrToString(RawText aPtr) { return SDK::TakeText(aPtr); }

    static constexpr auto getUUIDF = &Entry<"getUUID", const char *()>::Copy;
    static constexpr auto getPLF = &Entry<"getPL", const char *()>::Copy;
    static constexpr auto getLocalPLF = &Entry<"getLocalPL", const char *()>::Copy;
    static constexpr auto getOSF = &Entry<"getOS", const char *()>::Copy;
    static constexpr auto getGNF = &Entry<"getGN", const char *()>::Copy;
    static constexpr auto getUrlParamF = &Entry<"getUrlParam", const char *()>::Copy;
    static constexpr auto getIdfaF = &Entry<"getIdfa", const char *()>::Copy;
    static constexpr auto getLogHostF = &Entry<"getLogHost", const char *()>::Copy;
    static constexpr auto getSDKVersionF = &Entry<"getSDKVersion", const char *()>::Copy;
    static constexpr auto getHostF = &Entry<"getHost", const char *()>::Copy;
    static constexpr auto getStandAloneF = &Entry<"getStandAlone", const char *()>::Copy;
    static constexpr auto getDeviceInfoF = &Entry<"getDeviceInfo", const char *()>::Copy;
    static constexpr auto getDeviceFeatureF = &Entry<"getDeviceFeature", const char *()>::Copy;
    static constexpr auto getPidF = &Entry<"getPid", const char *()>::Copy;
    static constexpr auto getLocaleInfoF = &Entry<"getLocaleInfo", const char *()>::Copy;
    static constexpr auto getUserCenterNameF = &Entry<"getUserCenterName", const char *()>::Copy;
    static constexpr auto getSuperNoticeF = &Entry<"getSuperNotice", const char *(Text)>::Copy;
    static constexpr auto compleUrlF = &Entry<"compleUrl", const char *(Text)>::Copy;
    static constexpr auto signUrlF = &Entry<"signUrl", const char *(Text)>::Copy;
    static constexpr auto callUniversalFunctionWithBackF =
        &Entry<"callUniversalFunctionWithBack", const char *(Text, Text)>::Copy;
    static constexpr auto checkMethodF = checkMethod;
};
