/*
 * Carries messages from the platform's library into the game and fetches lists of files for
 * scripts. initSDK gives the library a plain function that ends in sdkCallBack, and Route hands
 * each message to the delegate of the moment, to Diagnostics or to the downloads. That delegate is
 * shared between threads and kept under a mutex, while the download state has no lock and belongs
 * to the main thread. A list of files needs the version text first: without it downLoadCUrlPath
 * keeps the list and asks, and doGetVersion takes it up again when the answer comes. Each file
 * then ends in a JSON sent to the same delegate.
 */
#include "client/sdk/Platform.h"

#include "client/sdk/DNSReportSender.h"
#include "client/sdk/Diagnostics.h"
#include "client/sdk/Downloader.h"
#include "client/sdk/SDKRecords.h"
#include "client/sdk/UDPing.h"
#include "engine/coding/Digest.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Folders.h"
#include "engine/core/Json.h"
#include "engine/core/MainThread.h"
#include "engine/render/Screen.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <mutex>
#include <nlohmann/json.hpp>
#include <ranges>

using namespace Engine;
namespace fs = std::filesystem;

// Some entries belong to Diagnostics and DNSReportSender but are listed here under Platform's
// name. The callback and the trace id are given as pairs of functions, so that a change goes
// through the setter.
static const auto description =
    Describe<Platform>("Platform")
        .Members<&Platform::InitSDK, &Platform::initSDK, &Platform::sdkCallBack, &Platform::OnApplicationQuit,
                 &Platform::doGetHash, &Diagnostics::doSwitch, &Diagnostics::doDohReport, &Diagnostics::addSceneReport,
                 &Platform::getMainScreenBrightness, &Platform::freeStr, &Platform::ConvertIntPtrToString>()
        .Property<&Platform::callBack, &Platform::SetCallBack>()
        .Property<&DNSReportSender::traceID, &DNSReportSender::SetTraceID>()
        .Members<&Platform::tickLoop, &Platform::destroyPlatform, &Platform::quit, &Platform::onPause,
                 &Platform::onPressBack, &Platform::login, &Platform::logout, &Platform::isLogined,
                 &Platform::accountSwitch>()
        .Members<&Platform::getUserInformation, &Platform::enterUserCenter, &Platform::sendInformationToPlatform,
                 &Platform::upLoadCropImage, &Platform::shareWeixin, &Platform::pay, &Platform::issueDJOrders,
                 &Platform::getServerList, &Platform::getLoginedServerInfo>()
        .Members<&Platform::getHash, &Platform::getHashWithSimulation, &Platform::setSimulationInfo,
                 &Platform::getVersionInfo, &Platform::getARMode, &Platform::getForceFix, &Platform::getNetworkCapture,
                 &Platform::getNotice, &Platform::getBrowseActive>()
        .Members<&Platform::question, &Platform::playVideo, &Platform::openUrl, &Platform::searchHandleUrl,
                 &Platform::openCustomWebView, &Platform::doCustomWebViewAction, &Platform::closeCustomWebView,
                 &Platform::showToolBar, &Platform::hideToolBar>()
        .Members<&Platform::showLogoView, &Platform::addLocalNotification, &Platform::cancelLocalNotification,
                 &Platform::cancelAllLocalNotification, &Platform::addRemoteNotification,
                 &Platform::setNotificationSound, &Platform::setTimeZone, &Platform::retention, &Platform::sendLog>()
        .Members<&Platform::addCrashInfo, &Platform::sendTracking, &Platform::sendAdstat, &Platform::getUUID,
                 &Platform::getPL, &Platform::getLocalPL, &Platform::setClientPl, &Platform::getOS, &Platform::getGN>()
        .Members<&Platform::getUrlParam, &Platform::getIdfa, &Platform::getLogHost, &Platform::getSDKVersion,
                 &Platform::getHost, &Platform::getStandAlone, &Platform::getDeviceInfo, &Platform::getDeviceFeature,
                 &Platform::getPid>()
        .Members<&Platform::getLocaleInfo, &Platform::getUserCenterName, &Platform::getSuperNotice,
                 &Platform::compleUrl, &Platform::signUrl, &Platform::getPackageType, &Platform::isDebug,
                 &Platform::setDebugEnv, &Platform::isAd>()
        .Members<&Platform::setMainScreenBrightness, &Platform::checkMethod, &Platform::callUniversalFunction,
                 &Platform::callUniversalFunctionWithBack, &Platform::callUniversalWebFunction, &Platform::getUUIDF,
                 &Platform::getPLF, &Platform::getLocalPLF, &Platform::getOSF>()
        .Members<&Platform::getGNF, &Platform::getUrlParamF, &Platform::getIdfaF, &Platform::getLogHostF,
                 &Platform::getSDKVersionF, &Platform::getHostF, &Platform::getStandAloneF, &Platform::getDeviceInfoF,
                 &Platform::getDeviceFeatureF>()
        .Members<&Platform::getPidF, &Platform::getLocaleInfoF, &Platform::getUserCenterNameF,
                 &Platform::getSuperNoticeF, &Platform::compleUrlF, &Platform::signUrlF,
                 &Platform::callUniversalFunctionWithBackF, &Platform::checkMethodF>()
        .Members<&Platform::downLoadCUrlPath, &Platform::dl, &Platform::count, &Platform::versionInfoString,
                 &Platform::urlPathJsonString, &Platform::scriptVersionString, &Platform::packageVersionString>()
        .Members<&Platform::doGetVersion, &Platform::onDownloadCallBack, &Platform::getJsonWithDownResult,
                 &Platform::NameShuffle>();

namespace
{
std::mutex mutex; // of the following, for the platform has threads of its own
EngineCallBackDelegate current;

/// Half of the digest of a text: 16 digits.
std::string Short(const std::string &aText)
{
    // An MD5 has 32 hex digits, and this keeps the middle ones, 8 to 23. For "abc",
    // 900150983cd24fb0d6963f7d28e17f72 becomes 3CD24FB0D6963F7D.
    std::string digits = Digest::Of("MD5", aText).substr(8, 16);
    for (char &digit : digits) digit = char(std::toupper(digit));
    return digits;
}

// A PROBE ends at Diagnostics and needs no listener. Everything else needs one: without it the
// throw skips the version and switch steps below too, and sdkCallBack logs it. VERSION and SWITCH
// go to the listener and are then used here as well.
void Route(int32_t aBackType, const std::string &aValues)
{
    if (aBackType == SDK::PROBE) return Diagnostics::doDohReport(aValues);
    const EngineCallBackDelegate callBack = Platform::callBack();
    if (!callBack) throw std::runtime_error("nobody listens to the platform");
    // The lambda holds copies of the delegate and the text, so a later SetCallBack doesn't
    // redirect a message that is already posted, and the text outlives this call. Without script
    // functions the listener runs right here, on the thread the platform called from.
    if (callBack.HasFunctions()) MainThread::Post([=] { callBack(aBackType, aValues); }); // the only one for scripts
    else callBack(aBackType, aValues);
    // Posted because doGetVersion changes the download state, which has no lock. If the listener's
    // call was posted too, it was posted before this one.
    if (aBackType == SDK::VERSION) MainThread::Post([=] { Platform::doGetVersion(aValues); });
    if (aBackType != SDK::SWITCH) return;
    Console::Info("getswitch" + aValues);
    Diagnostics::doSwitch(aValues);
}
}

// The text is released with free once it has been copied into the Value. A null from the library
// gives an empty Value, and then there is nothing to free.
Value Platform::getMainScreenBrightness()
{
    static constinit const SDK::PublishersEntry<char *()> get{libname, "getMainScreenBrightness"};
    const std::unique_ptr<char, void (*)(void *)> text(get(), &std::free);
    return text ? Value(text.get()) : Value();
}

// Gives a copy, so that callers run the delegate after the lock is gone. A listener that calls
// SetCallBack while it runs would otherwise wait for a mutex that its own thread holds.
EngineCallBackDelegate Platform::callBack()
{
    const std::lock_guard lock(mutex);
    return current;
}

void Platform::SetCallBack(const EngineCallBackDelegate &aCallBack)
{
    const std::lock_guard lock(mutex);
    current = aCallBack;
}

void Platform::InitSDK(SDK::TextOrNone aJsonString, const EngineCallBackDelegate &aDlg)
{
    initSDK(aJsonString, aDlg);
    addCrashInfo(Json{{"GraphicsDeviceName", Screen::CardName()}}.dump());
    // A trace id that is already there is kept, so starting again doesn't change it. A new one is
    // made after initSDK, because the UUID in it comes from the platform: a UUID "ab" at second
    // 100 gives the short digest of "ab100".
    if (!DNSReportSender::traceID().empty()) return;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    DNSReportSender::SetTraceID(
        Short(getUUIDF().ToText() + std::to_string(duration_cast<std::chrono::seconds>(now).count())));
}

void Platform::initSDK(SDK::TextOrNone aJsonString, const EngineCallBackDelegate &aDlg)
{
    static constinit const Engine::Entry<void(const char *, void (*)(int32_t, const char *))> init{libname, "initSDK"};
    // Set before the library starts, since its first message may come from another thread before
    // init has returned, and Route throws when there is no delegate.
    SetCallBack(aDlg);
    // The library takes a bare function pointer, so the lambda captures nothing and the delegate
    // has to be found through the shared state. A null text is passed on as an empty one, because
    // a std::string can't be made from null.
    init(SDK::SentText(aJsonString),
         [](int32_t aType, const char *aValues) { sdkCallBack(aType, aValues ? aValues : ""); });
}

void Platform::sdkCallBack(int32_t aBackType, const std::string &aValues)
{
    // What Listen gives is held until the message has been routed. If it gives nothing, the
    // message is dropped without a log line.
    const auto listening = SDK::Listen();
    if (!listening) return;
    // The caller is the library, through a plain function pointer, so an exception must not travel
    // back into it. It ends as a warning in the console.
    try
    {
        Route(aBackType, aValues);
    }
    catch (const std::exception &error)
    {
        Console::Warn("---sdkCallBack---Exception =" + std::string(error.what()));
    }
}

void Platform::OnApplicationQuit()
{
    Console::Info("destoryPlatform");
    destroyPlatform();
    UDPing::Instance().stopPing();
}

// Files that scripts ask the content network for, by a list of their paths.

int32_t Platform::count = 0;
// An empty versionInfoString means that the version isn't known, and the next list will ask for
// it.
std::string Platform::versionInfoString, Platform::urlPathJsonString;
std::string Platform::scriptVersionString, Platform::packageVersionString;
std::shared_ptr<Downloader> Platform::dl;

namespace
{
// The comma expression registers EndDownloads while the program's statics are set up, and the bool
// is there just to give that call a place.
const bool registered = (GameEnd::On(EGameEnd::PARTS, &Platform::EndDownloads), true);
// True from the request for the version until its answer. It tells doGetVersion whether a list
// waits to be taken up.
bool isWaitingForVersion = false;

// Calls the listener directly, unlike Route. The listener may begin another list before this
// returns, so code after a Tell must not count on `dl` being the same as before.
void Tell(const std::string &aError, const std::string &aDescription, const std::string &aPath = {},
          const std::string &aFile = {})
{
    Platform::callBack()(SDK::DOWNLOAD, Platform::getJsonWithDownResult(aError, aDescription, aPath, aFile));
}

// Joins the two texts as they are, so the path has to bring its own slash: "/data/app" and
// "/ui/a.png" give "/data/app/ui/a.png". FetchAll sees to that.
std::string LocalFile(const std::string &aPath) { return Folders::Persistent.native() + aPath; }

/// The latest one, once it has told of all files: it ends with the last who hold it.
void LetGo()
{
    if (Platform::dl && !Platform::dl->HasRequests()) Platform::dl = nullptr;
}

// Each path has one of three outcomes: refused at once, reported at once because the file is
// already there, or handed to the downloader, which reports later through onDownloadCallBack.
void Fetch(const std::shared_ptr<Downloader> &aDownloader, const std::string &aPath)
{
    const std::string file = LocalFile(aPath);
    Console::Info("---filePath =" + aPath);
    // Compares whole parts of the path, so "/a/../b" is refused and "/a..b" is not. The path is
    // appended to two folders below, and a ".." could lead out of them.
    const bool mayLeadAnywhere = std::ranges::count(fs::path(aPath), "..") > 0;
    if (mayLeadAnywhere) return Tell("1", "download failed", aPath);
    // The form with an error code doesn't throw; a file that can't be looked up counts as absent
    // and is requested.
    if (std::error_code ignored; fs::is_regular_file(file, ignored))
    {
        Console::Info("---filePath exists");
        return Tell("0", "download success", aPath, file);
    }
    Console::Info("---filePath not exists");
    const std::string draft = Downloader::Drafts.Path().native() + aPath;
    const auto onEnd = &Platform::onDownloadCallBack;
    Console::Info("back = " + std::to_string(aDownloader->exec_request(aPath, draft, file, onEnd, "", 0)));
}

void FetchAll(const std::shared_ptr<Downloader> &aDownloader, const std::string &aPaths)
{
    // 10 << 20 is 10,485,760.
    constexpr int32_t MAX_SPEED = 10 << 20, CONNECTIONS = 5, TIME_OUT = 30;
    aDownloader->set_max_speed(MAX_SPEED);
    // A version text that the downloader doesn't accept ends the whole list with one message,
    // whose path is empty.
    if (!aDownloader->setVersionInfo(Platform::versionInfoString))
    {
        Platform::versionInfoString.clear(); // so that the next list asks for another
        return Tell("1", "getCDNFaild");
    }
    aDownloader->set_max_connections(CONNECTIONS);
    aDownloader->set_timeout(TIME_OUT);
    if (aDownloader->start() == 1) return Tell("1", "downloader start failed");
    // For "a.png,/b.png," the names come as an empty one, "/b.png" and "a.png". The empty one is
    // skipped and the paths fetched are "/b.png" and "/a.png", in that order.
    for (const std::string &path : Platform::NameShuffle(aPaths))
        if (!path.empty()) Fetch(aDownloader, path.starts_with('/') ? path : "/" + path);
}
}

void Platform::downLoadCUrlPath(const std::string &aPaths, const std::string &aScriptVersion,
                                const std::string &aPackageVersion)
{
    // Kept for doGetVersion, which calls this method again with the same three texts once the
    // version is known.
    urlPathJsonString = aPaths;
    scriptVersionString = aScriptVersion;
    packageVersionString = aPackageVersion;
    if (!versionInfoString.empty())
    {
        const auto downloader = std::make_shared<Downloader>(); // `dl` changes if a listener begins another list
        dl = downloader;
        FetchAll(downloader, aPaths);
        // If every file was there already, or nothing could be started, no request is left and
        // `dl` is emptied here. Otherwise the last onDownloadCallBack does it.
        return LetGo();
    }
    // The flag is flipped and its old value decides. The first list finds false, sets it and asks
    // for the version. A second list before the answer finds true, clears the flag and is told of
    // a failure; the answer is then just stored, and the next list starts with it at once.
    if (std::exchange(isWaitingForVersion, !isWaitingForVersion)) return Tell("1", "getCDNFaild");
    const std::string request = Json{{"scriptVersion", aScriptVersion}, {"packageVersion", aPackageVersion}}.dump();
    Console::Info("---login onCallBack getVersionInfo = " + request);
    getVersionInfo(request);
}

void Platform::doGetVersion(const std::string &aJsonString)
{
    Console::Info("---doGetVersion" + aJsonString);
    versionInfoString = aJsonString;
    // The flag is cleared before the list goes on, so that the call below doesn't take itself for
    // a second one. An answer that no list waits for is kept for later.
    if (!std::exchange(isWaitingForVersion, false)) return;
    // Copies, because downLoadCUrlPath takes references and assigns to these very members.
    downLoadCUrlPath(std::string(urlPathJsonString), std::string(scriptVersionString),
                     std::string(packageVersionString));
}

// With the flag cleared, a version that arrives late is stored but starts nothing. The version
// text itself stays, so a list in the next game needn't ask again.
void Platform::EndDownloads()
{
    isWaitingForVersion = false;
    dl = nullptr;
    Downloader::DisposeAll();
}

// Called once the downloader is done with a file, well or not. Paths that Fetch reported by itself
// don't pass here and aren't counted. LetGo comes after Tell, because it looks at whatever `dl` is
// once the listener has run.
void Platform::onDownloadCallBack(const std::string &aUri, int32_t aCode)
{
    ++count;
    if (aCode == 0)
    {
        Tell("0", "download success", aUri, LocalFile(aUri));
        Console::Info("---download success");
    }
    else
    {
        Console::Info("---download failed, need again");
        Tell(std::to_string(aCode), "download failed", aUri);
    }
    LetGo();
}

std::string Platform::getJsonWithDownResult(const std::string &aErrornu, const std::string &aErrordesc,
                                            const std::string &aUrlPath, const std::string &aLocalUrlPath)
{
    // The ordered type writes the keys in the order given here, where the usual one would sort
    // them.
    const nlohmann::ordered_json result{
        {"errornu", aErrornu}, {"errordesc", aErrordesc}, {"urlPath", aUrlPath}, {"localUrlPath", aLocalUrlPath}};
    // Paths come from outside and may hold broken UTF-8. With `replace` such bytes become a
    // replacement character, where dump would otherwise throw and the listener would hear nothing.
    const std::string text = result.dump(-1, ' ', false, Json::error_handler_t::replace);
    Console::Info("---getJsonWithDownResult" + text);
    return text;
}

// Empty names stay in the list: "a,,b" gives "b", an empty name and "a". FetchAll skips them.
std::vector<std::string> Platform::NameShuffle(const std::string &aStr)
{
    std::vector<std::string> names;
    for (const auto &name : std::views::split(aStr, ',')) names.emplace_back(name.begin(), name.end());
    std::ranges::reverse(names);
    return names;
}
