#pragma once

#include "client/update/SDKVersion.h"
#include "client/update/UpdateRun.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

#include <deque>

namespace Quillmark::Game
{
/// The screen on which the client brings its resources up to date before the game begins. It asks the platform which
/// ones to have, fetches their list from a content server, then every file that is missing, and restarts the game with
/// them. A package with the file "OBBCheck" shows it at its first start.
///
/// Until all files are there, the resources before stay in force. A client that ends meanwhile shows the screen again
/// at its next start, and goes on with what it has.
class ObbLayer : public Engine::Component
{
public:
    /// Shows it, unless the package doesn't want it or has been updated. True if it has taken over the start.
    static bool ShowObbLayer();

    /// Whether an update has come to its end.
    static bool IsInstalled();
    /// Whether it is for this package, and all its files are there. Otherwise the log says so.
    static bool IsUpToDate();
    /// Makes the screen from the app's own template of that name, or from "ObbLayer". The name is for log lines too.
    /// False, which is logged, if that can't be.
    static bool Show(const std::string &aName);

    // Parts of the template. The character is hidden while the stores look at this version.
    Engine::Ref<Engine::SceneObject> mPanel, mObj_character, mDownloadContent, mTipContent;
    Engine::Ref<Engine::Image> mLogo;
    Engine::Ref<Engine::Slider> mProgressBar;
    Engine::Ref<Engine::Label> mProgressText, mTipText, mTxtConfirm, mTxtCancel, mTxtHint;

    void OnConfirmClick();
    /// Leaves the app.
    void OnCancelClick();

    void OnCreate() override;
    void OnUpdate() override;

    /// A text of the screen, from 1, in that language, or else in English.
    static std::string GetLang(int32_t aId, const std::string &aLangue);
    /// "wifi", or another kind of network.
    static std::string GetNetState();
    /// "640K", "25M": rounded down, but never to nothing.
    static std::string getNumberText(int64_t aNumber);

private:
    void Say(const std::string &aText) const;
    void InitTexts();

    static void onCallBack(int32_t aBackType, const std::string &aJsonStr);
    /// Until the platform has sent an answer of that number.
    Engine::Wait Answer(int32_t aBackType);
    std::string TakeAnswer(int32_t aBackType);

    /// All that follows, in its order.
    Engine::Routine Update();
    Engine::Routine StartPlatform();
    Engine::Routine getARMode();
    Engine::Routine getVersionInfo();
    void TakeVersion(const SDKGetVersionHandle &aVersion);
    Engine::Routine LeaveForPackage(std::string aPackageUrl);
    Engine::Routine versionUpdate();
    /// Gives what is wrong with it, or an empty text.
    std::string TakeList(const Engine::Bytes &aData);
    /// Until it is put in force. The same, if it isn't what its name says.
    std::string KeepList(const Engine::Bytes &aData) const;
    Engine::Routine startUpdate();
    void SayWhatIsMissing(const SingleAssets &aMissing) const;
    Engine::Routine FinishUpdate();
    static void InstallList();

    /// The other content server's turn.
    void selectCDN();
    /// Before the same is tried again: a few times at once, then when the player has read the tip.
    Engine::Routine Retry(int32_t &aCount, std::string aTip);
    /// Shows a question, after any other, until it is confirmed.
    Engine::Routine ShowTipContent(std::string aText);
    void UpdateProgress();
    void MeasureSpeed();

    std::string mName;
    std::array<std::string, 11> mLocalUIText;
    std::map<int32_t, std::string> mAnswers; // of the platform, by number
    int32_t mTips = 0, mConfirmed = 0;       // numbers of the latest ones
    bool mIsLeaving = false;                 // the platform ends the app, whatever the player answers

    std::array<std::string, 2> mCDNUrlArr; // the main content server's address, and the spare one's
    std::string mUpdateUrl, mListName;
    std::shared_ptr<UpdateFiles::AssetList> mTargetList;
    int32_t mChangeCDNCount = 0;
    int32_t retryGetAppviewFailedNum = 0, retryGetVersionFailedNum = 0, retryVersionNum = 0, retryNum = 0;

    UpdateRun mRun;
    float speedTime = 0;             // seconds since the last sample
    std::deque<int64_t> queue;       // of samples: bytes that have come
    std::string downloadSpeed = "0"; // MB a second
};
}
