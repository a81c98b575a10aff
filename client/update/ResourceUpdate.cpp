#include "client/update/ResourceUpdate.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/ListChoice.h"
#include "client/config/QMConfig.h"
#include "client/core/EnvPath.h"
#include "client/core/IApp.h"
#include "client/core/Log.h"
#include "client/files/FileUtils.h"
#include "client/sdk/Downloader.h"
#include "client/sdk/JsonWrapper.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKHelper.h"
#include "client/update/ObbHandle.h"
#include "client/update/ObbLayer.h"
#include "client/update/UpdateRecord.h"
#include "engine/coding/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/core/Task.h"
#include "engine/web/WebRequest.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::LoadPackageList;
using Quillmark::Framework::Enviornment::Replaced;

namespace Quillmark::Game
{
namespace
{
constexpr int64_t SPARE = 4 << 20; // bytes on the disk for lists, the log and what players achieve

std::string TargetFile() { return AssetMgr::ResHotfixRoot + ".update_target"; }

void CopyPackageList(const std::string &aFile)
{
    auto list = FileUtils::LoadFile(AssetMgr::ResShippedRoot + std::string(AssetMgr::ASSET_LIST_FILE));
    if (!list) throw std::runtime_error("the package's list can't be read");
    if (!list->ends_with('\n')) *list += '\n'; // without it, the next start takes the list for cut off
    Files::Write(aFile, *list);
}

/// Copies the package's list. Once the package has changed, the copy tells what came with this one. An update's list
/// that meets another's copy would claim files that are not on the device, so the old list goes first.
void KeepPackageList()
{
    std::filesystem::remove(AssetMgr::ASSET_LIST_HOTFIX_PATH);
    CopyPackageList(AssetMgr::ResHotfixRoot + std::string(AssetMgr::LAST_ASSET_LIST_FILE));
}

/// Does the work beside the main thread, for a game may have tens of thousands of files. What fails is logged.
Routine Aside(std::function<void()> aWork)
{
    Task<bool> task([&] { return aWork(), true; });
    co_await Until([&] { return task.IsDone(); });
    Guard("the update's files", [&] { task.Result(); });
}

/// Bytes that the disk should have beside what is free; 0 or less if there is room for so many.
int64_t Lacking(int64_t aBytes)
{
    std::error_code error;
    const auto space = std::filesystem::space(AssetMgr::ResHotfixRoot, error);
    return error ? 0 : aBytes + SPARE - int64_t(space.available);
}

/// Reads an answer of the platform. None, which is logged, if it can't be read.
template <class T>
std::optional<T> Read(const std::string &aJson)
{
    std::optional<T> record;
    Guard("the platform's answer", [&] { record = JsonWrapper::DeserializeObject<T>(aJson); });
    return record;
}

std::optional<SDKGetVersionHandle> ReadVersion(const std::string &aJson)
{
    if (aJson.empty()) return std::nullopt;
    std::optional<SDKGetVersionHandle> version;
    Guard("the platform's answer",
          [&]
          {
              Json json = ParseJson(aJson);
              if (json.is_object() && json.contains("base")) json["_base"] = json["base"];
              SDKGetVersionHandle read;
              JsonReader::Lenient().Read(json, TypeOf<SDKGetVersionHandle>(), &read);
              version = std::move(read);
          });
    return version;
}

/// What is wrong with it, or an empty text.
std::string FaultIn(const std::optional<SDKGetVersionHandle> &aVersion)
{
    constexpr int32_t NO_SUCH_VERSION = 200;
    if (!aVersion) return "failed 1";
    if (aVersion->errornu != "0") return "failed 2";
    if (aVersion->error_id == NO_SUCH_VERSION) return "error_id == 200";
    if (aVersion->error_id != 0) return "failed 3";
    return aVersion->script ? "" : "failed 4";
}
}

Routine ResourceUpdate::Run()
{
    mScreen.Say("Start");
    mScreen.Say("mDeployPath = " + AssetMgr::ResHotfixRoot);
    mScreen.Say("mAudioPath = " + AssetMgr::ResHotfixRoot + "audio");
    FileUtils::CreateDirectory(AssetMgr::ResHotfixRoot + "audio");
    co_await StartPlatform();
    mScreen.ShowIn(Language());
    mScreen.Start(getARMode());
    co_await getVersionInfo();
    co_await versionUpdate();
    co_await startUpdate();
    co_await FinishUpdate();
}

Wait ResourceUpdate::Answer(int32_t aBackType)
{
    return Until([this, aBackType] { return mAnswers.contains(aBackType); });
}

std::string ResourceUpdate::TakeAnswer(int32_t aBackType) { return mAnswers.extract(aBackType).mapped(); }

Routine ResourceUpdate::StartPlatform()
{
    using Manager = SDK::QuillMarkSDKManager;
    const auto hasAnswered = [this] { return mAnswers.contains(SDK::INIT); };
    for (;;)
    {
        if (!hasAnswered())
        {
            mScreen.Say("Show" + mScreen.LogName() + " Platform.InitSDK, onCallBack)");
            Manager::StartPlatform(&ObbLayer::onCallBack);
        }
        co_await Answer(SDK::INIT);
        const std::string json = TakeAnswer(SDK::INIT);
        mScreen.Say("Show" + mScreen.LogName() + " InitSDK call back" + json);
        const auto answer = Read<SDKInitHandle>(json);
        if (answer && answer->errornu == "0") break;
        const std::string fault = SDKHelper::WhyNotStarted(answer ? Json{{"errornu", answer->errornu}} : Json());
        mScreen.ShowIn(Language());
        co_await mScreen.ShowTipContent(fault, hasAnswered); // until the platform tells of another start
    }
    Manager::GetPermission("android.permission.READ_PHONE_STATE");
    Manager::GetPermission("android.permission.WRITE_EXTERNAL_STORAGE");
}

std::string ResourceUpdate::Language() const
{
    const std::string info = Platform::getLocaleInfoF().ToText();
    mScreen.Say("Show" + mScreen.LogName() + " localeInfoJsonStr" + info);
    const auto locale = info.empty() ? std::nullopt : Read<SDKGetLocaleInfoF>(info);
    const std::string language = locale ? locale->Language_Script : "en";
    return language == "zh" ? "zh_Hans" : language;
}

Routine ResourceUpdate::getARMode()
{
    for (;;)
    {
        mAnswers.erase(SDK::REVIEW);
        Platform::getARMode("{\"version\" : \"" + AssetMgr::Instance->PackageVersion + "\"}");
        co_await Answer(SDK::REVIEW);
        const std::string text = TakeAnswer(SDK::REVIEW);
        mScreen.Say("getARMode Callback " + text);
        const auto answer = Read<SDK::AppleReviewInfo>(text);
        if (!answer) co_return;
        if (answer->errornu == "0")
        {
            const bool isReview = answer->applereview == 1;
            mScreen.Say(isReview ? "getARMode 是审核状态" : "getARMode 不是审核状态");
            mScreen.mObj_character->SetActive(!isReview);
        }
        if (answer->errornu != "-1") co_return;
        mScreen.Say("handleGetAppviewFailed");
        co_await Retry(retryGetAppviewFailedNum, mScreen.Text(ObbLayer::NO_VERSION) + "(1)");
    }
}

Routine ResourceUpdate::getVersionInfo()
{
    for (;;)
    {
        const SDKGetVersionParam question{"0.0.0", AssetMgr::Instance->PackageVersion};
        mScreen.Say("getVersionInfo start");
        mScreen.Say("getVersionInfo Platform.GetVersion scriptVersion = " + question.scriptVersion);
        mScreen.Say("getVersionInfo Platform.GetVersion packageVersion = " + question.packageVersion);
        mAnswers.erase(SDK::VERSION);
        Platform::getVersionInfo(JsonWrapper::SerializeObject(question));
        co_await Answer(SDK::VERSION);
        const std::string json = TakeAnswer(SDK::VERSION);
        mScreen.Say("getVersionInfo call back" + json);

        const auto version = ReadVersion(json);
        if (version && version->_base && version->_base->is_force != 0)
            co_await LeaveForPackage(version->_base->package.packageUrl);
        const std::string fault = FaultIn(version);
        if (fault.empty()) co_return TakeVersion(*version);
        mScreen.Say("getVersionInfo " + fault);
        co_await Retry(retryGetVersionFailedNum, mScreen.Text(ObbLayer::NO_VERSION));
    }
}

void ResourceUpdate::TakeVersion(const SDKGetVersionHandle &aVersion)
{
    const std::string folder = "/" + aVersion.script->path + "/";
    mCDNUrlArr = {aVersion.static_url + folder, aVersion.spare_static_url + folder};
    mListName = aVersion.script->file;
    selectCDN();
}

Routine ResourceUpdate::LeaveForPackage(std::string aPackageUrl)
{
    mScreen.Say("getVersionInfo 强更底包");
    mIsLeaving = true;
    co_await mScreen.ShowTipContent(mScreen.Text(ObbLayer::OLD_PACKAGE));
    mScreen.Say("getVersionInfo openUrl " + aPackageUrl);
    Platform::openUrl(aPackageUrl);
    Platform::quit();
    co_await Until([] { return false; }); // the platform may take its time to end the app
}

void ResourceUpdate::selectCDN() { mUpdateUrl = mCDNUrlArr[size_t(mChangeCDNCount++) % mCDNUrlArr.size()]; }

Routine ResourceUpdate::versionUpdate()
{
    for (;;)
    {
        constexpr int32_t LONGEST_SILENCE = 10; // seconds: a large game's list takes its time on a slow network
        constexpr int64_t MOST_BYTES = 64 << 20;
        const auto request =
            WebRequest::Get(mUpdateUrl + WebRequest::Escape(mListName), {}, 0, LONGEST_SILENCE, MOST_BYTES);
        mScreen.Say("versionUpdate aFileUrl " + request->Address());
        co_await request;
        std::string fault = request->Error().empty() ? TakeList(request->Body()) : request->Error();
        if (fault.empty())
        {
            co_await MakeRoom(int64_t(request->Body().size()));
            if (KeepList(request->TakeBody())) co_return;
            fault = "Write AssetList Failed";
        }
        Log::Fatal("getAssetlist failed: cdnUrl:" + mUpdateUrl + ", fileName:" + mListName + ", err:" + fault);
        selectCDN();
        co_await Retry(retryVersionNum, mScreen.Text(ObbLayer::NO_LIST));
    }
}

std::string ResourceUpdate::TakeList(const Bytes &aData)
{
    constexpr size_t SHOWN = 200; // characters of an answer that is no list: it may be any page
    const std::string text(aData.begin(), aData.end());
    const auto list = std::make_shared<UpdateFiles::AssetList>();
    std::string fault = list->Init(text) ? FaultInHash(text) : "Version Is Nil";
    mScreen.Say("versionUpdate result " + (fault.empty() ? text : text.substr(0, SHOWN)));
    if (!fault.empty()) return fault;

    if (!list->Load()) return "Version Is Nil";
    if (const std::string stray = UpdateFiles::FindStray(*list); !stray.empty())
        return "the list's file \"" + stray + "\" would leave its folder";
    mTargetList = list;
    return {};
}

std::string ResourceUpdate::FaultInHash(const std::string &aList) const
{
    constexpr size_t HASH_LENGTH = 32;
    const std::string wanted = mListName.substr(mListName.size() - std::min(mListName.size(), HASH_LENGTH));
    mScreen.Say("versionUpdate hash " + wanted);
    const std::string hash = Digest::Of("MD5", aList);
    if (hash == wanted) return {};
    Console::Info("showRetryVersionUpdate 4");
    return "hash mismatch " + wanted + " " + hash;
}

bool ResourceUpdate::KeepList(Bytes aData) const
{
    mScreen.Say("versionUpdate targetPath " + TargetFile());
    if (aData.back() != '\n') aData.push_back('\n'); // without it, the next start takes the list for cut off
    return FileUtils::WriteBytes(TargetFile(), aData);
}

SingleAssets ResourceUpdate::FindMissing()
{
    mIsLeftOut = AssetMgr::CompareVersion(AssetMgr::Instance->PackageVersion, mTargetList->Version) > 0;
    const auto package = LoadPackageList();
    const UpdateFiles::AssetList none, &current = *AssetMgr::Instance->CurAssetList(),
                                       &next = mIsLeftOut ? *package : *mTargetList;
    // Sounds of asset packs are looked through once the version changes, for the old one's may lie in their places. And
    // once something is wrong with the client's files, each of them is checked.
    if (!current.IsUpToDate || current.AssetListContent() != next.AssetListContent())
        FileUtils::DeleteFile(AssetMgr::ResHotfixRoot + std::string(AssetMgr::AAB_CHECK_FILE));
    return UpdateFiles::FindMissing(next, *package, current.IsUpToDate ? current : none);
}

Routine ResourceUpdate::startUpdate()
{
    mScreen.Say("startUpdate");
    // From now on, new sounds may lie in the places of old ones: if it is cut off, the next start has to go on with it.
    FileUtils::DeleteFile(AssetMgr::ASSET_LIST_FILE_CHECK_PATH);
    SingleAssets missing = FindMissing();
    if (mIsLeftOut)
    {
        co_await Aside([&] { UpdateFiles::Uncover(missing); }); // the package's own files show again
        co_return Log::Warn("the update " + mTargetList->Version + " is older than the package " +
                            AssetMgr::Instance->PackageVersion + ": left out");
    }
    SayWhatIsMissing(missing);
    co_await mRun.Begin(std::move(missing));
    int64_t most = mRun.DownloadedSize();
    const int64_t size = mRun.DownloadSize() - most;
    if (size > 0 && SDK::QuillMarkSDKManager::GetNetState() != "wifi")
        co_await mScreen.ShowTipContent(
            Replaced(mScreen.Text(ObbLayer::ASK_FOR_NETWORK), "{0}", ObbLayer::getNumberText(size)));
    while (!mRun.Missing().empty())
    {
        int64_t room = 0;
        co_await Aside([&] { room = UpdateFiles::RoomFor(mRun.Missing()); });
        co_await MakeRoom(room);
        co_await Aside([this] { UpdateRecord::Add(*mTargetList); });
        co_await mRun.StartDownload(mUpdateUrl);
        const std::string lost = mRun.MissingNames();
        if (lost.empty()) co_await mRun.StartCheck();
        if (mRun.Missing().empty()) co_return;

        if (lost.empty()) Log::Fatal("check failed:" + mUpdateUrl + "---$" + mRun.MissingNames());
        else
            Log::Fatal("download failed, retryNum:" + std::to_string(retryNum) + ", cdnUrl:" + mUpdateUrl +
                       ", files:" + lost);
        selectCDN();
        const int64_t before = std::exchange(most, std::max(most, mRun.DownloadedSize()));
        if (most == before) co_await Retry(retryNum, mScreen.Text(ObbLayer::NO_FILES)); // else more is coming
    }
}

void ResourceUpdate::SayWhatIsMissing(const SingleAssets &aMissing) const
{
    for (const auto &[type, files] : mTargetList->ResFileMap()) Console::Info("bundlekey = " + type);
    for (const auto &[name, asset] : aMissing)
        if (asset.AssetType == AssetType::Bundle) mScreen.Say("handleBundleAsset bundle need hotfix:" + name);
    mScreen.Say("startUpdate handleBundleAsset Bundle");
    const std::pair<AssetType, const char *> others[] = {{AssetType::Misc, "handleMiscAsset Misc"},
                                                         {AssetType::Video, "handleResAsset Video"},
                                                         {AssetType::Audio, "handleResAsset Audio"},
                                                         {AssetType::Sqlite, "handleResAsset Sqlite"}};
    for (const auto &[type, line] : others)
    {
        if (!mTargetList->ResFileMap().contains(UpdateFiles::getFileTypeText(type)))
            mScreen.Say("handleOtherAsset aAssetDict == null");
        mScreen.Say("startUpdate " + std::string(line));
    }
}

Routine ResourceUpdate::FinishUpdate()
{
    Console::Info("FinishUpdate PackageVersion = " + AssetMgr::Instance->PackageVersion);
    for (;;)
    {
        // Or the device could lose power now, and files with it that would never be looked for again.
        Task<bool> keeping([] { return Files::Keep(AssetMgr::ResHotfixRoot), true; });
        co_await Until([&] { return keeping.IsDone(); });
        const auto install = [&]
        {
            keeping.Result();
            InstallList();
        };
        if (Guard("the update's end", install)) break;
        co_await mScreen.ShowTipContent(mScreen.Text(ObbLayer::NO_FILES));
    }
    Platform::callUniversalFunction("universalEvent", R"({"eventType":"3"})");
    QMConfig::InitApp(); // the new version's settings
    const auto current = AssetMgr::Instance->CurAssetList();
    co_await Aside([&] { UpdateRecord::RemoveOld({current}); });
    Destroy(&mScreen.Owner());
    if (!ObbHandle::CheckPacks()) IApp::Current().RestartGame();
}

/// The marker comes last: whenever the app ends, either the screen comes again or all is there.
void ResourceUpdate::InstallList() const
{
    if (mIsLeftOut) CopyPackageList(TargetFile()); // or it would look for updates at each start
    if (std::filesystem::exists(TargetFile()))     // else an earlier attempt failed only after the renaming
    {
        if (AssetMgr::UseABB800M) KeepPackageList();
        std::filesystem::rename(TargetFile(), AssetMgr::ASSET_LIST_HOTFIX_PATH);
    }
    Preferences::SetText(std::string(AssetMgr::VERSION_AFTER_HOTFIX_KEY), AssetMgr::Instance->PackageVersion);
    if (!Preferences::Save()) throw std::runtime_error("it can't be remembered");
    Files::Write(AssetMgr::ASSET_LIST_FILE_CHECK_PATH, "");
}

Routine ResourceUpdate::MakeRoom(int64_t aBytes)
{
    if (Lacking(aBytes) <= 0) co_return;
    const auto current = AssetMgr::Instance->CurAssetList();
    co_await Aside([&] { UpdateRecord::RemoveOld({current, mTargetList}); });
    if (Lacking(aBytes) > 0) Downloader::RemoveOldDrafts(0); // what scripts have begun to fetch gives way to the update
    if (const int64_t bytes = Lacking(aBytes); bytes > SPARE) // some systems free more when a file needs it
        co_await mScreen.ShowTipContent(
            Replaced(mScreen.Text(ObbLayer::NO_ROOM), "{0}", ObbLayer::getNumberText(bytes)));
}

Routine ResourceUpdate::Retry(int32_t &aCount, std::string aTip)
{
    constexpr int32_t MOST_RETRIES = 5;
    if (aCount++ < MOST_RETRIES) co_return;
    co_await mScreen.ShowTipContent(aTip);
}
}
