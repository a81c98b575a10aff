#include "PackStore.h"
#include "Pings.h"
#include "StandIn.h"

#include <cstring>
#include <set>
#include <spawn.h>

constexpr bool UNANSWERED = true; // of calls for whose answer nobody waits

// The entries by which the client reaches the platform. Most only differ in their names and in what they are given.
#define ENTRY extern "C" __attribute__((visibility("default")))
#define CALL(name, ...)                                                                                                \
    ENTRY void name() { StandIn::Instance().Call(#name, nullptr, 0 __VA_OPT__(, ) __VA_ARGS__); }
#define CALL_WITH(name, ...)                                                                                           \
    ENTRY void name(const char *aText) { StandIn::Instance().Call(#name, aText, 0 __VA_OPT__(, ) __VA_ARGS__); }
#define REPORT(name)                                                                                                   \
    ENTRY void name(const char *aText) { StandIn::Instance().Report(#name, aText); }
#define TEXT(name)                                                                                                     \
    ENTRY const char *name() { return StandIn::Instance().Text(#name); }

ENTRY void initSDK(const char *, StandIn::Listener aListener)
{
    StandIn::Instance().Begin(aListener);
    StandIn::Instance().Call("initSDK");
}
ENTRY void tickLoop() { StandIn::Instance().Tick(); }
ENTRY void destroyPlatform() { StandIn::Instance().End(); }
ENTRY void quit() { std::exit(0); }
ENTRY void freeStr(const char *aText) { StandIn::Instance().Free(aText); }

CALL(login)
CALL(logout)
CALL(accountSwitch)
CALL(onPause, UNANSWERED)
CALL(onPressBack, UNANSWERED)
CALL(enterUserCenter, UNANSWERED)
CALL(getUserInformation)
CALL(showToolBar, UNANSWERED)
CALL(hideToolBar, UNANSWERED)
CALL(showLogoView)
CALL(closeCustomWebView, UNANSWERED)
CALL(cancelAllLocalNotification, UNANSWERED)
CALL(issueDJOrders)
CALL(searchHandleUrl)
CALL(sendAdstat, UNANSWERED)

CALL_WITH(pay)
CALL_WITH(getServerList)
CALL_WITH(getLoginedServerInfo)
CALL_WITH(getHash)
CALL_WITH(getHashWithSimulation)
CALL_WITH(setSimulationInfo, UNANSWERED)
CALL_WITH(sendInformationToPlatform, UNANSWERED)
CALL_WITH(getVersionInfo)
CALL_WITH(getARMode)
CALL_WITH(getForceFix)
CALL_WITH(getNotice)
CALL_WITH(getBrowseActive)
CALL_WITH(getNetworkCapture)
CALL_WITH(question)
CALL_WITH(playVideo)
CALL_WITH(shareWeixin)
CALL_WITH(upLoadCropImage)
CALL_WITH(openCustomWebView)
CALL_WITH(doCustomWebViewAction)
CALL_WITH(addRemoteNotification, UNANSWERED)
CALL_WITH(cancelLocalNotification, UNANSWERED)
CALL_WITH(setTimeZone, UNANSWERED)
CALL_WITH(setNotificationSound, UNANSWERED)
CALL_WITH(setMainScreenBrightness, UNANSWERED)
CALL_WITH(setClientPl, UNANSWERED)

REPORT(retention)
REPORT(sendLog)
REPORT(addCrashInfo)

TEXT(getUUID)
TEXT(getPL)
TEXT(getLocalPL)
TEXT(getOS)
TEXT(getGN)
TEXT(getUrlParam)
TEXT(getIdfa)
TEXT(getLogHost)
TEXT(getSDKVersion)
TEXT(getHost)
TEXT(getStandAlone)
TEXT(getDeviceInfo)
TEXT(getDeviceFeature)
TEXT(getPid)
TEXT(getLocaleInfo)
TEXT(getUserCenterName)

ENTRY const char *getSuperNotice(const char *) { return StandIn::Instance().Text("getSuperNotice"); }
ENTRY const char *compleUrl(const char *) { return StandIn::Instance().Text("compleUrl"); }
ENTRY const char *signUrl(const char *) { return StandIn::Instance().Text("signUrl"); }
/// The caller frees this one by itself.
ENTRY char *getMainScreenBrightness()
{
    const StandIn::Json result = StandIn::Instance().Result("getMainScreenBrightness");
    return strdup(result.is_string() ? result.get<std::string>().c_str() : result.dump().c_str());
}

ENTRY int32_t isLogined() { return StandIn::Instance().IsLoggedIn(); }
ENTRY int32_t isDebug() { return StandIn::Instance().Result("isDebug") == true; }
ENTRY int32_t isAd() { return StandIn::Instance().Result("isAd") == true; }
ENTRY int32_t getPackageType()
{
    const StandIn::Json result = StandIn::Instance().Result("getPackageType");
    return result.is_number() ? result.get<int32_t>() : 0;
}
ENTRY void setDebugEnv(int32_t) { StandIn::Instance().Call("setDebugEnv", nullptr, 0, UNANSWERED); }

ENTRY void callUniversalFunction(const char *aFunction, const char *aJson)
{
    StandIn::Instance().Call(TextOf(aFunction), aJson, 0, UNANSWERED);
}
ENTRY void callUniversalWebFunction(int32_t aType, const char *aFunction, const char *aJson)
{
    StandIn::Instance().Call(TextOf(aFunction), aJson, aType);
}
ENTRY const char *callUniversalFunctionWithBack(const char *aFunction, const char *)
{
    return StandIn::Instance().Text("callUniversalFunctionWithBack", TextOf(aFunction));
}
ENTRY int32_t checkMethod(const char *aFunction)
{
    return !StandIn::Instance().Result("callUniversalFunctionWithBack", TextOf(aFunction)).is_null();
}
ENTRY void sendTracking(const char *aType, const char *aExtend)
{
    StandIn::Instance().Report("sendTracking", (TextOf(aType) + " " + TextOf(aExtend)).c_str());
}
ENTRY void addLocalNotification(const char *, const char *, int32_t, int32_t)
{
    StandIn::Instance().Call("addLocalNotification", nullptr, 0, UNANSWERED);
}

/// In the user's browser. Only web addresses: the system's opener takes commands and files too.
ENTRY void openUrl(const char *aUrl)
{
    std::string opener = "xdg-open", url = TextOf(aUrl);
    if (!url.starts_with("https://") && !url.starts_with("http://")) return;
    char *arguments[] = {opener.data(), url.data(), nullptr};
    pid_t process = 0;
    posix_spawnp(&process, opener.c_str(), nullptr, nullptr, arguments, environ);
}

ENTRY int64_t getPackSize(const char *aPack) { return PackStore::Instance().Size(aPack); }
ENTRY void retrievePack(const char *aPack) { PackStore::Instance().Retrieve(aPack); }
ENTRY int32_t getPackState(const char *aPack) { return int32_t(PackStore::Instance().State(aPack)); }
ENTRY float getPackProgress(const char *aPack) { return PackStore::Instance().Progress(aPack); }
ENTRY const char *getPackFile(const char *aPack) { return StandIn::Instance().Give(PackStore::Instance().File(aPack)); }
ENTRY const char *getPackError(const char *aPack)
{
    return StandIn::Instance().Give(PackStore::Instance().Error(aPack));
}
ENTRY void removePack(const char *aPack) { PackStore::Instance().Remove(aPack); }
ENTRY int32_t askForMobileData() { return PackStore::Instance().AskForMobileData(); }

ENTRY Pings *make_simple_ping() { return Pings::Make(); }
ENTRY int32_t dl_add_target(Pings *aPings, const char *aHost, int32_t aPort) { return aPings->Add(aHost, aPort); }
ENTRY int32_t dl_ping(Pings *aPings, int32_t aCount, int32_t aInterval) { return aPings->Run(aCount, aInterval); }
ENTRY const char *dl_get_report(Pings *aPings, const char *aHost)
{
    return StandIn::Instance().Give(aPings->Report(aHost));
}

/// 0 if the player refuses, 1 if it was granted just now, 2 if it was before.
ENTRY int32_t askForPermission(const char *aPermission)
{
    static std::set<std::string> granted;
    const StandIn::Json settings = StandIn::Instance().Setting("permissions");
    StandIn::Instance().Report("askForPermission", aPermission);
    const std::string answer = settings.is_object() ? settings.value(aPermission, "before") : "before";
    if (answer == "granted") return granted.insert(aPermission).second ? 1 : 2;
    granted.erase(aPermission);
    return answer == "refused" ? 0 : 2;
}
