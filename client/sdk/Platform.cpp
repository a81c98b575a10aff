#include "client/sdk/Platform.h"

#include "client/sdk/Downloader.h"
#include "client/sdk/UDPing.h"
#include "engine/coding/Digest.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/MainThread.h"
#include "engine/render/Screen.h"

#include <chrono>
#include <cstdlib>
#include <mutex>
#include <nlohmann/json.hpp>
#include <set>

using namespace Engine;
using SDK::RawText;

static const auto description =
    Describe<Platform>("Platform")
        .Members<&Platform::InitSDK, &Platform::initSDK, &Platform::sdkCallBack, &Platform::OnApplicationQuit,
                 &Platform::doGetHash, &Platform::doSwitch, &Platform::doDohReport, &Platform::addSceneReport,
                 &Platform::getMainScreenBrightness, &Platform::freeStr, &Platform::ConvertIntPtrToString>()
        .Property<&Platform::callBack, &Platform::SetCallBack>()
        .Property<&Platform::traceID, &Platform::SetTraceID>()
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
std::mutex mutex; // the platform has threads of its own
EngineCallBackDelegate current;
std::string trace;

/// Half of the digest of a text: 16 digits.
std::string Short(const std::string &aText)
{
    std::string digits = Digest::Of("MD5", aText).substr(8, 16);
    for (char &digit : digits) digit = char(std::toupper(digit));
    return digits;
}

void Route(int32_t aBackType, const std::string &aValues)
{
    constexpr int32_t VERSION = 5, SWITCH = 27, PROBE = 41;
    if (aBackType == PROBE) return Platform::doDohReport(aValues);
    const EngineCallBackDelegate callBack = Platform::callBack();
    if (!callBack) throw std::runtime_error("nobody listens to the platform");
    if (callBack.HasFunctions()) MainThread::Post([=] { callBack(aBackType, aValues); }); // scripts belong there
    else callBack(aBackType, aValues);
    if (aBackType == VERSION) MainThread::Post([=] { Platform::doGetVersion(aValues); });
    if (aBackType != SWITCH) return;
    Console::Info("getswitch" + aValues);
    Platform::doSwitch(aValues);
}
}

namespace
{
std::mutex lentTexts;
std::multiset<SDK::RawText> lent;

/// Of scripts' numbers, only those that are addresses of such texts.
void TakeBack(SDK::RawText aText)
{
    const std::lock_guard lock(lentTexts);
    const auto found = lent.find(aText);
    if (found != lent.end()) lent.erase(found);
    else if (aText) throw std::invalid_argument("the platform gave no such text, or has it back already");
}

void Release(SDK::RawText aText)
{
    static constinit const SDK::PublishersEntry<void(const char *)> release{Platform::libname, "freeStr"};
    release(reinterpret_cast<const char *>(aText));
}
}

bool SDK::HasEntry(const char *aLibrary, const char *aEntry)
{
    try
    {
        return FindEntry(aLibrary, aEntry);
    }
    catch (const MissingEntry &)
    {
        return false;
    }
}

void *SDK::AnyPublishersEntry::Find() const
{
    void *address = mAddress.load(std::memory_order_acquire);
    if (address || mIsMissing) return address;
    try
    {
        mAddress.store(address = FindEntry(mLibrary, mName), std::memory_order_release);
    }
    catch (const MissingEntry &error)
    {
        if (!mIsMissing.exchange(true)) Console::Error(error.what());
    }
    return address;
}

std::shared_lock<std::shared_timed_mutex> SDK::Listen()
{
    static auto &ending = *new std::shared_timed_mutex;
    // Not for ever: who still tells something may wait for the thread that ends the program, or be it. By this clock,
    // as the thread sanitizer overlooks locks by the steady one.
    [[maybe_unused]] static const int atExit =
        std::atexit([] { (void)ending.try_lock_until(std::chrono::system_clock::now() + std::chrono::seconds(1)); });
    return {ending, std::try_to_lock};
}

SDK::SentText::SentText(TextOrNone aText)
{
    if (!aText.To(TypeOf<std::string>(), &mText)) throw std::invalid_argument("the platform takes texts");
    mPointer = aText.IsNone() ? nullptr : mText.c_str();
}

SDK::SentText::~SentText() = default; // here, since there are eighty entries

SDK::RawText SDK::Lend(const char *aText)
{
    const auto text = reinterpret_cast<RawText>(aText);
    const std::lock_guard lock(lentTexts);
    if (text) lent.insert(text);
    return text;
}

Value SDK::TakeText(RawText aText)
{
    TakeBack(aText);
    const auto *text = reinterpret_cast<const char *>(aText);
    const Value value = text ? Value(text) : Value();
    Release(aText);
    return value;
}

void Platform::freeStr(RawText aPtr)
{
    TakeBack(aPtr);
    Release(aPtr);
}

Value Platform::getMainScreenBrightness()
{
    static constinit const SDK::PublishersEntry<char *()> get{libname, "getMainScreenBrightness"};
    const std::unique_ptr<char, void (*)(void *)> text(get(), &std::free);
    return text ? Value(text.get()) : Value();
}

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

std::string Platform::traceID()
{
    const std::lock_guard lock(mutex);
    return trace;
}

void Platform::SetTraceID(const std::string &aID)
{
    const std::lock_guard lock(mutex);
    trace = aID;
}

void Platform::InitSDK(SDK::TextOrNone aJsonString, const EngineCallBackDelegate &aDlg)
{
    initSDK(aJsonString, aDlg);
    addCrashInfo(Json{{"GraphicsDeviceName", Screen::CardName()}}.dump());
    if (!traceID().empty()) return;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    SetTraceID(Short(getUUIDF().ToText() + std::to_string(duration_cast<std::chrono::seconds>(now).count())));
}

void Platform::initSDK(SDK::TextOrNone aJsonString, const EngineCallBackDelegate &aDlg)
{
    static constinit const Engine::Entry<void(const char *, void (*)(int32_t, const char *))> init{libname, "initSDK"};
    SetCallBack(aDlg);
    init(SDK::SentText(aJsonString),
         [](int32_t aType, const char *aValues) { sdkCallBack(aType, aValues ? aValues : ""); });
}

void Platform::sdkCallBack(int32_t aBackType, const std::string &aValues)
{
    const auto listening = SDK::Listen();
    if (!listening) return;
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
