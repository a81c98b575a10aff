/*
 * Shows the update screen and keeps it in step with the update that mUpdate runs. ShowObbLayer
 * decides whether it is needed, and Show makes it and starts the update's routine. From then on
 * OnUpdate draws the progress in each frame, while the platform's callbacks are brought to the
 * main thread and handed to mUpdate. Tips halt the progress display until the player confirms them
 * or their cause is settled.
 */
#include "client/update/ObbLayer.h"

#include "client/assets/AssetMgr.h"
#include "client/config/QMConfig.h"
#include "client/files/FileUtils.h"
#include "client/sdk/Platform.h"
#include "client/update/StartScreen.h"
#include "engine/assets/Resources.h"
#include "engine/core/Describe.h"
#include "engine/core/MainThread.h"
#include "engine/input/Input.h"
#include "engine/scene/Frame.h"

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
static const auto description =
    Describe<ObbLayer, Component>("Quillmark.Game.ObbLayer")
        .Members<&ObbLayer::mPanel, &ObbLayer::mDownloadContent, &ObbLayer::mTipContent, &ObbLayer::mObj_character,
                 &ObbLayer::mLogo, &ObbLayer::mProgressBar, &ObbLayer::mProgressText, &ObbLayer::mTipText,
                 &ObbLayer::mTxtConfirm, &ObbLayer::mTxtCancel, &ObbLayer::mTxtHint>()
        .Members<&ObbLayer::OnConfirmClick, &ObbLayer::OnCancelClick>();

static Ref<ObbLayer> instance;

bool ObbLayer::ShowObbLayer()
{
    const std::string name = "ObbLayer ShowObbLayer ",
                      mark = AssetMgr::ResShippedRoot + std::string(AssetMgr::OBB_CHECK_FILE);
    Console::Info(name + "ASSET_LIST_FILE_CHECK_PATH = " + AssetMgr::ASSET_LIST_FILE_CHECK_PATH);
    Console::Info(name + "ASSET_LIST_HOTFIX_PATH = " + AssetMgr::ASSET_LIST_HOTFIX_PATH);
    const bool isWanted = FileUtils::IsFileExist(mark, true);
    // The asset list is judged only if both files exist. Show gives false if the screen can't be
    // made, and the start then goes on without an update.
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
        // A name without a template of its own gets the common one; mName still keeps the name
        // asked for, which the log uses.
        if (!original) original = Resources::Load<SceneObject>("ObbLayer");
        instance = &MakeStartScreen<ObbLayer>(original);
        instance->mName = aName;
        instance->Start(instance->mUpdate.Run());
    };
    return Guard("the update screen " + aName, show);
}

void ObbLayer::Say(const std::string &aText) const { Console::Info(mName + " " + aText); }

void ObbLayer::OnCreate()
{
    // Everything starts hidden. ShowIn brings up the panel once texts and logo are set.
    for (const auto &part : {mPanel, mObj_character, mDownloadContent, mTipContent}) part->SetActive(false);
}

void ObbLayer::OnUpdate()
{
    // No progress is followed while a tip is open, so the time it stands there doesn't enter the
    // speed.
    if (!mTipContent->Active()) UpdateProgress();
    Platform::tickLoop();
    if (Input::WentKeyDown(EKey::ESCAPE)) Platform::onPressBack();
}

void ObbLayer::onCallBack(int32_t aBackType, const std::string &aJsonStr)
{
    if (!MainThread::IsCurrent())
    {
        // The lambda copies the text, since the caller's reference may be gone when the main
        // thread gets to it.
        MainThread::Post([=] { onCallBack(aBackType, aJsonStr); });
        return;
    }
    // Looked at only on the main thread, because the screen may have gone between the call and its
    // turn.
    if (!instance) return;
    instance->Say("onCallBack handle\ntype:" + std::to_string(aBackType) + "\njson:" + aJsonStr);
    instance->mUpdate.Take(aBackType, aJsonStr);
}

void ObbLayer::ShowIn(const std::string &aLanguage)
{
    for (size_t i = 0; i < NO_ROOM; ++i)
    {
        // The settings count from 1: index 0 in English is read from "obbLayer1_en".
        mLocalUIText[i] = GetLang(int32_t(i) + 1, aLanguage);
        Say("Show" + mName + " mLocalUIText " + std::to_string(i) + " = " + mLocalUIText[i]);
    }
    // Older games' settings don't have it.
    mLocalUIText[NO_ROOM] = QMConfig::GetAppConfig("obbLayer12_" + aLanguage,
                                                   QMConfig::GetAppConfig("obbLayer12_en", mLocalUIText[NO_FILES]));
    Say("Show" + mName + " 多语言设置完成");

    mTxtConfirm->SetText(mLocalUIText[CONFIRM]);
    mTxtCancel->SetText(mLocalUIText[CANCEL]);
    mTxtHint->SetText(mLocalUIText[HINT]);
    const std::string logo = "image/" + aLanguage + "/logo";
    Say("InitLogo path = " + logo);
    if (auto *picture = Resources::Load<Sprite>(logo)) mLogo->SetSprite(picture);
    else Say("InitLogo failed");
    mPanel->SetActive(true);
}

std::string ObbLayer::GetLang(int32_t aId, const std::string &aLangue)
{
    const std::string key = "obbLayer" + std::to_string(aId) + "_";
    // An empty text counts as missing and falls back to English. If that is missing too, text 3
    // reads "no langue 3", which makes the gap visible on the screen.
    const std::string text = QMConfig::GetAppConfig(key + aLangue, "");
    if (!text.empty()) return text;
    return QMConfig::GetAppConfig(key + "en").value_or("no langue " + std::to_string(aId));
}

Routine ObbLayer::ShowTipContent(std::string aText, std::function<bool()> aIsSettled)
{
    // mTips numbers the tips opened and mConfirmed is the last one closed, so equal numbers mean
    // that none is open. With tip 1 open they are 1 and 0, and a second caller waits here until
    // CloseTip makes them equal.
    co_await Until([this] { return mConfirmed == mTips; }); // one tip at a time
    const int32_t tip = ++mTips;
    Console::Info("ShowTipContent" + aText);
    mSpeed = {}; // the time for which the player reads would count as a slow download
    UpdateProgress();
    mTipText->SetText(aText);
    mTipContent->SetActive(true);
    // Compares with this tip's own number: if tip 2 opens before this routine runs again,
    // mConfirmed is still at least 1 and tip 1 ends as it should.
    co_await Until([&] { return mConfirmed >= tip || aIsSettled(); });
    // Only a tip that settled by itself is still open here. Closing one that the button has closed
    // could take away the next tip.
    if (mConfirmed < tip) CloseTip();
}

void ObbLayer::CloseTip()
{
    mTipContent->SetActive(false);
    mConfirmed = mTips;
}

void ObbLayer::OnConfirmClick()
{
    Console::Info("点击确认按钮");
    CloseTip();
}

void ObbLayer::OnCancelClick()
{
    Console::Info("点击取消按钮");
    // Hides the tip without confirming it, so the routine behind it doesn't go on as if the player
    // had agreed.
    mTipContent->SetActive(false);
    if (!mUpdate.IsLeaving()) return Application::Quit();
    Say("getVersionInfo 取消");
    Platform::quit();
}

void ObbLayer::UpdateProgress()
{
    const UpdateRun &files = mUpdate.Files();
    const int64_t size = files.DownloadSize(), done = files.DownloadedSize();
    // Until the files are counted there is nothing to show, and the divisions below would have no
    // total.
    mDownloadContent->SetActive(files.TotalCount() > 0);
    if (files.TotalCount() == 0) return;
    // All bytes are there, so the bar now shows the files verified: 30 of 120 give 0.25. With
    // nothing to download both numbers are 0, and this branch keeps the division by size from
    // being reached.
    if (done == size)
    {
        mProgressBar->SetValue(float(files.VerifyCount()) / float(files.TotalCount()));
        return mProgressText->SetText(mLocalUIText[INSTALLING]);
    }
    mSpeed.Follow(done);
    mProgressBar->SetValue(float(double(done) / double(size)));
    // Cut, not rounded: 0.999 shows as 99%, so 100 doesn't appear early.
    const int32_t percent = int32_t(mProgressBar->Value() * 100);
    mProgressText->SetText(mLocalUIText[DOWNLOADING] + mSpeed.Text() + "M/s (" + getNumberText(done) + "/" +
                           getNumberText(size) + " " + std::to_string(percent) + "%)");
}

std::string ObbLayer::getNumberText(int64_t aNumber)
{
    constexpr int64_t K = 1 << 10, M = 1 << 20;
    // Exactly 10485760 bytes still read "10240K", and one byte more reads "10M". Anything below
    // 1024 bytes, even 0, reads "1K".
    if (aNumber > 10 * M) return std::to_string(aNumber / M) + "M";
    return std::to_string(std::max<int64_t>(aNumber / K, 1)) + "K";
}
}
