#include "client/update/ObbLayer.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/ListChoice.h"
#include "client/config/QMConfig.h"
#include "client/core/EnvPath.h"
#include "client/core/Log.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/update/AppDoor.h"
#include "client/update/ObbHandle.h"
#include "client/update/StartScreen.h"
#include "client/util/FileUtils.h"
#include "client/util/JsonWrapper.h"
#include "engine/assets/Resources.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/MainThread.h"
#include "engine/core/Preferences.h"
#include "engine/core/Task.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/Frame.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::LoadPackageList;
using Quillmark::Framework::Enviornment::Replaced;

namespace Quillmark::Game
{
static const auto description =
    Describe<ObbLayer, Component>("Quillmark.Game.ObbLayer")
        .Members<&ObbLayer::mPanel, &ObbLayer::mDownloadContent, &ObbLayer::mTipContent, &ObbLayer::mObj_character,
                 &ObbLayer::mLogo, &ObbLayer::mProgressBar, &ObbLayer::mProgressText, &ObbLayer::mTipText,
                 &ObbLayer::mTxtConfirm, &ObbLayer::mTxtCancel, &ObbLayer::mTxtHint>()
        .Members<&ObbLayer::OnConfirmClick, &ObbLayer::OnCancelClick>();

namespace
{
/// The platform's answers, as it numbers them.
enum EAnswer : int32_t
{
    STARTED = 1,
    VERSION = 5,
    REVIEW = 19,
};

/// Of the screen, as the configuration numbers them; and their places here.
enum EText : int32_t
{
    NO_VERSION,
    NO_LIST,
    ASK_FOR_NETWORK,
    DOWNLOADING,
    INSTALLING,
    CANCEL = 6,
    HINT,
    OLD_PACKAGE,
    CONFIRM,
    NO_FILES,
};

Ref<ObbLayer> instance;

std::string TargetFile() { return AssetMgr::ResHotfixRoot + ".update_target"; }

/// By the copy the client sees, once the package has changed, what came with this one. An update's list that meets
/// another's copy would claim files that are not on the device, so the old list goes first.
void KeepPackageList()
{
    std::filesystem::remove(AssetMgr::ASSET_LIST_HOTFIX_PATH);
    const auto list = FileUtils::LoadFile(AssetMgr::ResShippedRoot + std::string(AssetMgr::ASSET_LIST_FILE));
    if (!list) throw std::runtime_error("the package's list can't be read");
    Files::Write(AssetMgr::ResHotfixRoot + std::string(AssetMgr::LAST_ASSET_LIST_FILE), *list);
}

/// None, which is logged, if it can't be read.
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

bool ObbLayer::ShowObbLayer()
{
    const std::string name = "ObbLayer ShowObbLayer ",
                      mark = AssetMgr::ResShippedRoot + std::string(AssetMgr::OBB_CHECK_FILE);
    Console::Info(name + "ASSET_LIST_FILE_CHECK_PATH = " + AssetMgr::ASSET_LIST_FILE_CHECK_PATH);
    Console::Info(name + "ASSET_LIST_HOTFIX_PATH = " + AssetMgr::ASSET_LIST_HOTFIX_PATH);
    const bool isWanted = FileUtils::IsFileExist(mark, true);
    if (isWanted && !(IsInstalled() && IsUpToDate())) return Show("ObbLayer");
    Console::Info(name + (isWanted ? "return false 1" : "return false 0"));
    Console::Info(isWanted ? "This client has been updated before: it doesn't look for updates"
                           : "The package has no " + std::string(AssetMgr::OBB_CHECK_FILE));
    return false;
}

bool ObbLayer::IsInstalled()
{
    return FileUtils::IsFileExist(AssetMgr::ASSET_LIST_FILE_CHECK_PATH, false) &&
           FileUtils::IsFileExist(AssetMgr::ASSET_LIST_HOTFIX_PATH, false);
}

bool ObbLayer::IsUpToDate()
{
    const auto &list = AssetMgr::Instance->CurAssetList();
    const bool isUpToDate = list && list->IsUpToDate;
    if (!isUpToDate) Console::Info("This client's update is for another package, or has lost files: it looks again");
    return isUpToDate;
}

bool ObbLayer::Show(const std::string &aName)
{
    const auto show = [&]
    {
        const auto *original = Resources::Load<SceneObject>(aName);
        if (!original) original = Resources::Load<SceneObject>("ObbLayer");
        instance = &MakeStartScreen<ObbLayer>(original);
        instance->mName = aName;
        instance->Start(instance->Update());
    };
    return Guard("the update screen " + aName, show);
}

void ObbLayer::Say(const std::string &aText) const { Console::Info(mName + " " + aText); }

void ObbLayer::OnCreate()
{
    for (const auto &part : {mPanel, mObj_character, mDownloadContent, mTipContent}) part->SetActive(false);
}

void ObbLayer::OnUpdate()
{
    MeasureSpeed();
    if (!mTipContent->Active()) UpdateProgress();
    Platform::tickLoop();
    if (Input::WentKeyDown(EKey::ESCAPE)) Platform::onPressBack();
}

Routine ObbLayer::Update()
{
    Say("Start");
    Say("mDeployPath = " + AssetMgr::ResHotfixRoot);
    Say("mAudioPath = " + AssetMgr::ResHotfixRoot + "audio");
    FileUtils::CreateDirectory(AssetMgr::ResHotfixRoot + "audio");
    co_await StartPlatform();
    InitTexts();
    mPanel->SetActive(true);
    Start(getARMode());
    co_await getVersionInfo();
    co_await versionUpdate();
    co_await startUpdate();
    co_await FinishUpdate();
}

void ObbLayer::onCallBack(int32_t aBackType, const std::string &aJsonStr)
{
    if (!MainThread::IsCurrent())
    {
        MainThread::Post([=] { onCallBack(aBackType, aJsonStr); });
        return;
    }
    if (!instance) return;
    instance->Say("onCallBack handle\ntype:" + std::to_string(aBackType) + "\njson:" + aJsonStr);
    instance->mAnswers[aBackType] = aJsonStr;
}

Wait ObbLayer::Answer(int32_t aBackType)
{
    return Until([this, aBackType] { return mAnswers.contains(aBackType); });
}

std::string ObbLayer::TakeAnswer(int32_t aBackType) { return mAnswers.extract(aBackType).mapped(); }

Routine ObbLayer::StartPlatform()
{
    Say("Show" + mName + " Platform.InitSDK, onCallBack)");
    Platform::InitSDK("", &ObbLayer::onCallBack);
    for (std::optional<SDKInitHandle> answer; !answer || answer->errornu != "0";) // it may still tell of a better start
    {
        co_await Answer(STARTED);
        const std::string json = TakeAnswer(STARTED);
        Say("Show" + mName + " InitSDK call back" + json);
        answer = Read<SDKInitHandle>(json);
    }
    using Manager = SDK::QuillMarkSDKManager;
    Manager::GetPermission("android.permission.READ_PHONE_STATE");
    Manager::GetPermission("android.permission.WRITE_EXTERNAL_STORAGE");
}

void ObbLayer::InitTexts()
{
    const std::string info = Platform::getLocaleInfoF().ToText();
    Say("Show" + mName + " localeInfoJsonStr" + info);
    const auto locale = info.empty() ? std::nullopt : Read<SDKGetLocaleInfoF>(info);
    std::string language = locale ? locale->Language_Script : "en";
    if (language == "zh") language = "zh_Hans";
    for (size_t i = 0; i < mLocalUIText.size(); ++i)
    {
        mLocalUIText[i] = GetLang(int32_t(i) + 1, language);
        Say("Show" + mName + " mLocalUIText " + std::to_string(i) + " = " + mLocalUIText[i]);
    }
    Say("Show" + mName + " 多语言设置完成");

    mTxtConfirm->SetText(mLocalUIText[CONFIRM]);
    mTxtCancel->SetText(mLocalUIText[CANCEL]);
    mTxtHint->SetText(mLocalUIText[HINT]);
    const std::string logo = "image/" + language + "/logo";
    Say("InitLogo path = " + logo);
    if (auto *picture = Resources::Load<Sprite>(logo)) mLogo->SetSprite(picture);
    else Say("InitLogo failed");
}

std::string ObbLayer::GetLang(int32_t aId, const std::string &aLangue)
{
    const std::string key = "obbLayer" + std::to_string(aId) + "_";
    if (const auto text = QMConfig::GetAppConfig(key + aLangue)) return *text;
    return QMConfig::GetAppConfig(key + "en").value_or("no langue " + std::to_string(aId));
}

std::string ObbLayer::GetNetState() { return SDK::QuillMarkSDKManager::GetNetState(); }

Routine ObbLayer::getARMode()
{
    for (;;)
    {
        mAnswers.erase(REVIEW);
        Platform::getARMode("{\"version\" : \"" + AssetMgr::Instance->PackageVersion + "\"}");
        co_await Answer(REVIEW);
        const std::string text = TakeAnswer(REVIEW);
        Say("getARMode Callback " + text);
        const auto answer = Read<SDK::AppleReviewInfo>(text);
        if (!answer) co_return;
        if (answer->errornu == "0")
        {
            const bool isReview = answer->applereview == 1;
            Say(isReview ? "getARMode 是审核状态" : "getARMode 不是审核状态");
            mObj_character->SetActive(!isReview);
        }
        if (answer->errornu != "-1") co_return;
        Say("handleGetAppviewFailed");
        co_await Retry(retryGetAppviewFailedNum, mLocalUIText[NO_VERSION] + "(1)");
    }
}

Routine ObbLayer::getVersionInfo()
{
    for (;;)
    {
        const SDKGetVersionParam question{"0.0.0", AssetMgr::Instance->PackageVersion};
        Say("getVersionInfo start");
        Say("getVersionInfo Platform.GetVersion scriptVersion = " + question.scriptVersion);
        Say("getVersionInfo Platform.GetVersion packageVersion = " + question.packageVersion);
        mAnswers.erase(VERSION);
        Platform::getVersionInfo(JsonWrapper::SerializeObject(question));
        co_await Answer(VERSION);
        const std::string json = TakeAnswer(VERSION);
        Say("getVersionInfo call back" + json);

        const auto version = ReadVersion(json);
        if (version && version->_base && version->_base->is_force != 0)
            co_await LeaveForPackage(version->_base->package.packageUrl);
        const std::string fault = FaultIn(version);
        if (fault.empty()) co_return TakeVersion(*version);
        Say("getVersionInfo " + fault);
        co_await Retry(retryGetVersionFailedNum, mLocalUIText[NO_VERSION]);
    }
}

void ObbLayer::TakeVersion(const SDKGetVersionHandle &aVersion)
{
    const std::string folder = "/" + aVersion.script->path + "/";
    mCDNUrlArr = {aVersion.static_url + folder, aVersion.spare_static_url + folder};
    mListName = aVersion.script->file;
    selectCDN();
}

Routine ObbLayer::LeaveForPackage(std::string aPackageUrl)
{
    Say("getVersionInfo 强更底包");
    mIsLeaving = true;
    co_await ShowTipContent(mLocalUIText[OLD_PACKAGE]);
    Say("getVersionInfo openUrl " + aPackageUrl);
    Platform::openUrl(aPackageUrl);
    Platform::quit();
    co_await Until([] { return false; }); // the platform may take its time to end the app
}

void ObbLayer::selectCDN() { mUpdateUrl = mCDNUrlArr[size_t(mChangeCDNCount++) % mCDNUrlArr.size()]; }

Routine ObbLayer::versionUpdate()
{
    for (;;)
    {
        constexpr int32_t LONGEST_SILENCE = 10; // seconds: a large game's list takes its time on a slow network
        constexpr int64_t MOST_BYTES = 64 << 20;
        const auto request =
            WebRequest::Get(mUpdateUrl + WebRequest::Escape(mListName), {}, 0, LONGEST_SILENCE, MOST_BYTES);
        Say("versionUpdate aFileUrl " + request->Address());
        co_await request;
        const std::string fault = request->Error().empty() ? TakeList(request->Body()) : request->Error();
        if (fault.empty()) co_return;
        Log::Fatal("getAssetlist failed: cdnUrl:" + mUpdateUrl + ", fileName:" + mListName + ", err:" + fault);
        selectCDN();
        co_await Retry(retryVersionNum, mLocalUIText[NO_LIST]);
    }
}

std::string ObbLayer::TakeList(const Bytes &aData)
{
    constexpr size_t SHOWN = 200; // of what isn't the list, whatever it is
    const std::string text(aData.begin(), aData.end());
    mTargetList = std::make_shared<UpdateFiles::AssetList>();
    std::string fault = mTargetList->Init(text) ? KeepList(aData) : "Version Is Nil";
    Say("versionUpdate result " + (fault.empty() ? text : text.substr(0, SHOWN)));
    if (!fault.empty()) return fault;

    if (!mTargetList->Load()) fault = "Version Is Nil";
    else if (const std::string stray = UpdateFiles::FindStray(*mTargetList); !stray.empty())
        fault = "the list's file \"" + stray + "\" would leave its folder";
    if (!fault.empty()) FileUtils::DeleteFile(TargetFile());
    return fault;
}

std::string ObbLayer::KeepList(const Bytes &aData) const
{
    constexpr size_t HASH_LENGTH = 32;
    const std::string file = TargetFile();
    Say("versionUpdate targetPath " + file);
    if (!FileUtils::WriteBytes(file, aData)) return "Write AssetList Failed";
    const std::string hash = mListName.substr(mListName.size() - std::min(mListName.size(), HASH_LENGTH));
    Say("versionUpdate hash " + hash);
    const std::string fault = FileUtils::CheckFileIntegrity(file, 0, hash);
    if (fault.empty()) return {};
    FileUtils::DeleteFile(file);
    Console::Info("showRetryVersionUpdate 4");
    return fault;
}

Routine ObbLayer::startUpdate()
{
    Say("startUpdate");
    const std::string &package = AssetMgr::Instance->PackageVersion;
    const bool isKept = AssetMgr::UseABB || AssetMgr::UseABB800M || AssetMgr::UseOBBSub; // whatever its version
    if (!isKept && AssetMgr::CompareVersion(package, mTargetList->Version) > 0)
    {
        Log::Warn("the update " + mTargetList->Version + " is older than the package " + package + ": left out");
        co_return;
    }
    // Once something is wrong with the client's files, each of them is checked, as are those of asset packs.
    const UpdateFiles::AssetList none, &current = *AssetMgr::Instance->CurAssetList();
    if (!current.IsUpToDate) FileUtils::DeleteFile(AssetMgr::ResHotfixRoot + std::string(AssetMgr::AAB_CHECK_FILE));
    SingleAssets missing =
        UpdateFiles::FindMissing(*mTargetList, *LoadPackageList(), current.IsUpToDate ? current : none);
    SayWhatIsMissing(missing);
    co_await mRun.Begin(std::move(missing));
    const int64_t size = mRun.DownloadSize();
    if (size > 0 && GetNetState() != "wifi")
        co_await ShowTipContent(Replaced(mLocalUIText[ASK_FOR_NETWORK], "{0}", getNumberText(size)));
    while (!mRun.Missing().empty())
    {
        co_await mRun.StartDownload(mUpdateUrl);
        const std::string lost = mRun.MissingNames();
        if (lost.empty()) co_await mRun.StartCheck();
        if (mRun.Missing().empty()) co_return;

        if (lost.empty()) Log::Fatal("check failed:" + mUpdateUrl + "---$" + mRun.MissingNames());
        else
            Log::Fatal("download failed, retryNum:" + std::to_string(retryNum) + ", cdnUrl:" + mUpdateUrl +
                       ", files:" + lost);
        selectCDN();
        co_await Retry(retryNum, mLocalUIText[NO_FILES]);
    }
}

void ObbLayer::SayWhatIsMissing(const SingleAssets &aMissing) const
{
    for (const auto &[type, files] : mTargetList->ResFileMap()) Console::Info("bundlekey = " + type);
    for (const auto &[name, asset] : aMissing)
        if (asset.AssetType == AssetType::Bundle) Say("handleBundleAsset bundle need hotfix:" + name);
    Say("startUpdate handleBundleAsset Bundle");
    const std::pair<AssetType, const char *> others[] = {{AssetType::Misc, "handleMiscAsset Misc"},
                                                         {AssetType::Video, "handleResAsset Video"},
                                                         {AssetType::Audio, "handleResAsset Audio"},
                                                         {AssetType::Sqlite, "handleResAsset Sqlite"}};
    for (const auto &[type, line] : others)
    {
        if (!mTargetList->ResFileMap().contains(UpdateFiles::getFileTypeText(type)))
            Say("handleOtherAsset aAssetDict == null");
        Say("startUpdate " + std::string(line));
    }
}

Routine ObbLayer::FinishUpdate()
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
        co_await ShowTipContent(mLocalUIText[NO_FILES]);
    }
    Platform::callUniversalFunction("universalEvent", R"({"eventType":"3"})");
    QMConfig::Init(); // the new version's settings
    Destroy(&Owner());
    if (!ObbHandle::CheckPacks()) AppDoor::RestartGame();
}

/// The marker comes last: whenever the app ends, either the screen comes again or all is there.
void ObbLayer::InstallList()
{
    if (std::filesystem::exists(TargetFile())) // else an attempt before this one got further
    {
        if (AssetMgr::UseABB800M) KeepPackageList();
        std::filesystem::rename(TargetFile(), AssetMgr::ASSET_LIST_HOTFIX_PATH);
    }
    Preferences::SetText(std::string(AssetMgr::VERSION_AFTER_HOTFIX_KEY), AssetMgr::Instance->PackageVersion);
    if (!Preferences::Save()) throw std::runtime_error("it can't be remembered");
    Files::Write(AssetMgr::ASSET_LIST_FILE_CHECK_PATH, "");
}

Routine ObbLayer::Retry(int32_t &aCount, std::string aTip)
{
    constexpr int32_t MOST_RETRIES = 5;
    if (aCount++ < MOST_RETRIES) co_return;
    downloadSpeed = "0.00";
    UpdateProgress();
    co_await ShowTipContent(aTip);
}

Routine ObbLayer::ShowTipContent(std::string aText)
{
    co_await Until([this] { return mConfirmed == mTips; }); // a tip that is shown already
    const int32_t tip = ++mTips;
    Console::Info("ShowTipContent" + aText);
    mTipText->SetText(aText);
    mTipContent->SetActive(true);
    co_await Until([this, tip] { return mConfirmed >= tip; });
}

void ObbLayer::OnConfirmClick()
{
    Console::Info("点击确认按钮");
    mTipContent->SetActive(false);
    mConfirmed = mTips;
}

void ObbLayer::OnCancelClick()
{
    Console::Info("点击取消按钮");
    mTipContent->SetActive(false);
    if (!mIsLeaving) return Application::Quit();
    Say("getVersionInfo 取消");
    Platform::quit();
}

void ObbLayer::UpdateProgress()
{
    const int64_t size = mRun.DownloadSize(), done = mRun.DownloadedSize();
    mDownloadContent->SetActive(mRun.TotalCount() > 0);
    if (mRun.TotalCount() == 0) return;
    if (done == size)
    {
        mProgressBar->SetValue(float(mRun.VerifyCount()) / float(mRun.TotalCount()));
        return mProgressText->SetText(mLocalUIText[INSTALLING]);
    }
    mProgressBar->SetValue(float(double(done) / double(size)));
    const int32_t percent = int32_t(mProgressBar->Value() * 100);
    mProgressText->SetText(mLocalUIText[DOWNLOADING] + downloadSpeed + "M/s (" + getNumberText(done) + "/" +
                           getNumberText(size) + " " + std::to_string(percent) + "%)");
}

std::string ObbLayer::getNumberText(int64_t aNumber)
{
    constexpr int64_t K = 1 << 10, M = 1 << 20;
    if (aNumber > 10 * M) return std::to_string(aNumber / M) + "M";
    return std::to_string(std::max<int64_t>(aNumber / K, 1)) + "K";
}

void ObbLayer::MeasureSpeed()
{
    constexpr size_t MOST_SAMPLES = 10;
    constexpr double M = 1 << 20;
    const int64_t done = mRun.DownloadedSize();
    if (done == mRun.DownloadSize()) return;
    speedTime += Time::Delta();
    if (speedTime < 1) return;
    speedTime = 0;
    if (queue.size() >= MOST_SAMPLES) queue.pop_front();
    queue.push_back(done);
    char text[32];
    std::snprintf(text, sizeof text, "%.2f", std::max(0.0, double(done - queue.front()) / M / double(queue.size())));
    downloadSpeed = text;
}
}
