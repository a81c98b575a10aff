/*
 * Brings two asset packs to the device before the game starts. Check starts InitResAssetPack,
 * which waits for the first pack, mounts it, waits for the second, copies its audio and meta files
 * and ends in Finish, where the game begins and the screen goes. Downloads and copies that fail
 * wait in Retry for the button and are then tried again. The steps run as routines on the main
 * thread, and only the copying itself is done by tasks beside it.
 */
#include "client/update/AndroidAppBundleHandle.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/HotfixFiles.h"
#include "client/assets/ListChoice.h"
#include "client/config/QMConfig.h"
#include "client/core/IApp.h"
#include "client/files/FileUtils.h"
#include "client/ui/pages/UIProxy.h"
#include "client/update/PackArchive.h"
#include "client/update/StartScreen.h"
#include "client/update/UpdateRecord.h"
#include "engine/assets/Resources.h"
#include "engine/coding/Digest.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/Task.h"
#include "engine/core/Time.h"

#include <algorithm>

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::HotfixFiles;
using Quillmark::Framework::AssetManager::LoadPackageList;

namespace Quillmark::Game
{
static const auto description = Describe<AndroidAppBundleHandle, Component>("Quillmark.Game.AndroidAppBundleHandle")
                                    .Members<&AndroidAppBundleHandle::mSlider, &AndroidAppBundleHandle::mText,
                                             &AndroidAppBundleHandle::mText_Percent, &AndroidAppBundleHandle::mButton,
                                             &AndroidAppBundleHandle::OnBtnStartDownLoadHandler>();

namespace
{
// The screen's texts, as the configuration has them.
constexpr const char *KEY_HINT_PERMISSION = "PADHintInfo1", *KEY_HINT_ERROR = "PADHintInfo2",
                     *KEY_HINT_DOWNLOADING = "PADHintInfo3", *KEY_HINT_RELEASE_AUDIO = "PADHintInfo4",
                     *KEY_HINT_RELEASE_META = "PADHintInfo5";

Ref<AndroidAppBundleHandle> instance;

std::string Hint(const char *aKey) { return QMConfig::GetAppConfig(aKey).value_or(""); }

std::string Number(float aNumber)
{
    char text[64];
    std::snprintf(text, sizeof text, "%.2f", double(aNumber));
    return text;
}

// 5242880 bytes give "5.00".
std::string Megabytes(float aBytes) { return Number(aBytes / (1 << 20)); }

/// Tells that the packs' files were copied, and for which version of the package.
std::string MarkFile() { return AssetMgr::ResHotfixRoot + std::string(AssetMgr::AAB_CHECK_FILE); }

/// Whether the device has all that the packs can give.
bool IsCopied()
{
    std::error_code error;
    if (!std::filesystem::is_regular_file(MarkFile(), error)) return false;
    // The mark alone doesn't settle it. One from another package version means copying again, and
    // even with a fitting one each listed file is looked at below, since files can get lost later.
    const std::string version = Files::ReadText(MarkFile());
    if (!version.empty() && version != AssetMgr::Instance->PackageVersion) return false; // older clients left it empty
    std::shared_ptr<const UpdateFiles::AssetList> package; // read only once a file is missing
    for (const auto &type : {std::string(AssetMgr::ResTypeAudio), std::string(AssetMgr::ResTypeMeta)})
    {
        const HotfixFiles files(type);
        for (const auto &[name, info] : AssetMgr::Instance->CurAssetList()->FilesOf(type))
        {
            if (files.HasWhole(name, *info)) continue;
            if (!package) package = LoadPackageList();
            // Only a missing file that the package's own list names calls for copying. The packs
            // can't give the others, so copying again at each start would change nothing.
            if (package->FilesOf(type).contains(name)) return false;
        }
    }
    return true;
}

/// Leaves alone what is there and whole: an update may have brought a newer one than the pack has.
void CopyFile(const PackArchive &aPack, const std::string &aTarget, const SingleAsset &aAsset)
{
    if (FileUtils::CheckFileIntegrity(aTarget, aAsset.size, aAsset.hash).empty()) return;
    const auto copy = [&](const Files::Pieces &aWrite)
    {
        // The digest grows with the pieces as they are written, so the archive's file is read just
        // once. A mismatch throws from inside the writer, before it could end normally.
        Digest digest("MD5");
        const auto take = [&](std::string_view aPiece)
        {
            digest.Add(aPiece);
            aWrite(aPiece);
        };
        // The name within the pack is the target's path without the hotfix root, so each target
        // has to begin with that root.
        aPack.Read(aTarget.substr(AssetMgr::ResHotfixRoot.size()), take);
        if (digest.ToText() != aAsset.hash) throw std::runtime_error("the pack's file for " + aTarget + " is damaged");
    };
    Files::Write(aTarget, copy);
}
}

AndroidAppBundleHandle *AndroidAppBundleHandle::Instance()
{
    if (instance) return instance.Get();
    Console::Info("AndroidAppBundleHandle create Instance");
    const auto make = []
    {
        const auto *original = Resources::Load<SceneObject>("AndroidAppBundleHandle");
        instance = &MakeStartScreen<AndroidAppBundleHandle>(original);
    };
    // If the template can't be loaded or set up, instance stays empty and null is returned;
    // CheckPacks then goes on without this screen.
    Guard("the screen AndroidAppBundleHandle", make);
    Console::Info("AndroidAppBundleHandle create Instance down");
    return instance.Get();
}

bool AndroidAppBundleHandle::Check()
{
    Console::Info("AndroidAppBundleHandle Check start");
    if (!AssetMgr::UseABB)
    {
        Console::Info("AndroidAppBundleHandle Check not abb return");
        // The caller starts the game itself after false, so the screen must not stay in front of
        // it.
        Destroy(&Owner());
        return false;
    }
    Console::Info("AndroidAppBundleHandle UseAAB");
    Start(InitResAssetPack());
    return true;
}

Routine AndroidAppBundleHandle::InitResAssetPack()
{
    // The state is asked anew after each StartDownload, which also returns after a failure or a
    // question to the player. Only a pack that is there ends the loop.
    const AssetPack bundles(AssetMgr::ASSETPACK_BUNDLE), others(AssetMgr::ASSETPACK_RES);
    while (!bundles.IsThere()) co_await StartDownload(bundles);
    // Without a path the second pack is skipped too. No mark is written then, so a later start
    // looks at the files again.
    if (bundles.Mount().empty()) co_return Finish(false); // an update may have brought its files

    Console::Info("InitResAssetPack ASSETPACK_RES");
    while (!others.IsThere()) co_await StartDownload(others);
    Console::Info("HandleResAssetPack");
    // Decided before copying and handed on to Finish: the mark is written only after a copy that
    // ran to its end.
    const bool isNew = !IsCopied();
    if (isNew) co_await StartCopyResFile(others.Path());
    Finish(isNew);
}

Routine AndroidAppBundleHandle::StartDownload(AssetPack aPack)
{
    Console::Info("StartDownload start");
    // The size comes first because ShowDownload multiplies the pack's progress by it.
    co_await GetDownloadSize(aPack);
    aPack.Retrieve();
    mSpeed = {};
    // Looks once a frame. A pack that waits for Wi-Fi doesn't count as coming, so the loop ends
    // and the question below can be asked.
    for (; aPack.IsComing(); co_await NextFrame()) ShowDownload(aPack.Progress());

    if (aPack.IsThere()) ShowProgress(1);
    else if (aPack.State() == AssetPack::EState::WAITING_FOR_WIFI) co_await RequestCellularDataDownload();
    else
    {
        // The reason is read before the pack is removed, while the failed attempt can still be
        // asked about.
        const std::string fault = aPack.Error();
        aPack.Remove();
        co_await Fail("an asset pack can't be fetched: " + fault);
    }
}

Routine AndroidAppBundleHandle::GetDownloadSize(AssetPack aPack)
{
    // The store answers later, so it is asked once a frame until the size is known or can't be
    // had. An unknown size is only logged and doesn't hold up the download.
    int64_t size = 0;
    while ((size = aPack.Size()) == AssetPack::ASKED) co_await NextFrame();
    if (size == AssetPack::UNKNOWN) co_return Console::Info("GetDownloadSize error " + aPack.Error());
    Console::Info("GetDownloadSize sucess");
    downloadSize = float(size);
}

void AndroidAppBundleHandle::ShowDownload(float aPart)
{
    // A part of 0.25 of 104857600 bytes reads "25.00MB/100.00MB".
    const float current = aPart * downloadSize;
    mSpeed.Follow(int64_t(current));
    ShowProgress(aPart);
    mText->SetText(Hint(KEY_HINT_DOWNLOADING) + " (" + mSpeed.Text() + "M/s " + Megabytes(current) + "MB/" +
                   Megabytes(downloadSize) + "MB)");
}

void AndroidAppBundleHandle::ShowProgress(float aPart)
{
    mSlider->SetValue(aPart);
    mText_Percent->SetText(Number(aPart * 100) + "%");
}

Routine AndroidAppBundleHandle::RequestCellularDataDownload()
{
    Console::Info("RequestCellularDataDownload  start");
    mText_Percent->SetText("");
    mText->SetText(Hint(KEY_HINT_PERMISSION));
    const UI::UIProxy *screens = UI::UIProxy::Instance();
    // The UI may not exist yet this early, so there may be no event system to switch off.
    const Ref<EventSystem> events = screens ? screens->system : nullptr;
    if (events) events->SetEnabled(false); // the store's own window is in front
    std::optional<bool> answer;
    while (!(answer = AssetPack::AskForMobileData())) co_await NextFrame();
    if (events) events->SetEnabled(true);
    Console::Info("RequestCellularDataDownload  end ");
    Console::Info(*answer ? "RequestCellularDataDownload 用户接受了使用5G下载 开始下载"
                          : "RequestCellularDataDownload 用户拒绝使用5G下载 开始下载");
    // After a yes this returns at once, after a no only when the button is pressed. Either way the
    // loop in InitResAssetPack then calls StartDownload again.
    if (!*answer) co_await Retry();
}

Routine AndroidAppBundleHandle::Retry()
{
    // Cleared before the wait, or an earlier press would answer at once.
    mIsAskedFor = false;
    mButton->Owner().SetActive(true);
    co_await Until([this] { return mIsAskedFor; });
    mButton->Owner().SetActive(false);
}

Routine AndroidAppBundleHandle::Fail(std::string aFault)
{
    Console::Warn(aFault);
    mText->SetText(Hint(KEY_HINT_ERROR));
    // The percentage is hidden only while the fault is shown; the next attempt writes to it again.
    mText_Percent->Owner().SetActive(false);
    co_await Retry();
    mText_Percent->Owner().SetActive(true);
}

Routine AndroidAppBundleHandle::StartCopyResFile(std::string aArchive)
{
    for (;;)
    {
        // Carries the message out of the handler, because C++ allows no co_await inside a catch
        // block.
        std::string fault;
        try
        {
            // Names from the list become paths below the hotfix folder, so they are checked before
            // the first file is written.
            const std::string stray = UpdateFiles::FindStray(*AssetMgr::Instance->CurAssetList());
            if (!stray.empty()) throw std::runtime_error("the list's file \"" + stray + "\" would leave its folder");
            UpdateRecord::Add(*LoadPackageList());
            mText->SetText(Hint(KEY_HINT_RELEASE_AUDIO));
            co_await CopyToHotfixDir(aArchive, AssetType::Audio);
            mText->SetText(Hint(KEY_HINT_RELEASE_META));
            co_await CopyToHotfixDir(aArchive, AssetType::Meta);
            co_return;
        }
        catch (const std::exception &error)
        {
            fault = error.what();
        }
        // The next round goes through both types from the start, but CopyFile skips what is whole
        // already, so only the rest is written.
        co_await Fail("an asset pack's files can't be copied: " + fault);
    }
}

Routine AndroidAppBundleHandle::CopyToHotfixDir(std::string aArchive, AssetType aType)
{
    ShowProgress(0);
    // The tasks hold a reference to the archive. Declared before copies, it is destroyed after
    // them, also when an exception leaves this routine.
    const PackArchive archive(aArchive);
    const std::string type = UpdateFiles::getFileTypeText(aType);
    const auto package = LoadPackageList();
    std::vector<std::unique_ptr<Task<bool>>> copies; // beside the main thread, a few at a time
    for (const auto &[name, info] : AssetMgr::Instance->CurAssetList()->FilesOf(type))
    {
        if (!package->FilesOf(type).contains(name)) continue; // no pack has it: an update brings such files
        const SingleAsset asset{info->size, info->hash, "", aType, {}};
        // Asset and target are captured by value, since the loop's variables are gone by the time
        // a task runs. The comma only gives the task its result, true.
        const auto copy = [&archive, asset, target = UpdateFiles::InstalledPath(name, asset)]
        { return CopyFile(archive, target, asset), true; };
        copies.push_back(std::make_unique<Task<bool>>(copy));
    }
    for (size_t i = 0; i < copies.size(); ++i)
    {
        // Waits for the tasks in their order, so the bar shows how many of the first ones are
        // done: while the third of four is awaited it stands at 2 / 4, or 50%.
        for (; !copies[i]->IsDone(); co_await NextFrame()) ShowProgress(float(i) / float(copies.size()));
        // The value itself isn't needed. The call lets a copy's exception come out here, on its
        // way to the catch in StartCopyResFile.
        copies[i]->Result();
    }
}

/// The mark comes last: whenever the app ends, the next start copies what is missing.
void AndroidAppBundleHandle::Finish(bool aWriteFile)
{
    const auto mark = [] { Files::Write(MarkFile(), AssetMgr::Instance->PackageVersion); };
    // A mark that can't be written doesn't keep the game from starting. The next start then checks
    // the files again and copies only what isn't whole.
    if (aWriteFile) Guard("the asset pack's mark", mark);
    IApp::Current().Init();
    Destroy(&Owner());
}
}
