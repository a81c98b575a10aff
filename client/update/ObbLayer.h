#pragma once

#include "client/update/ResourceUpdate.h"
#include "client/update/SpeedMeter.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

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
    /// "640K", "25M": rounded down, but never to nothing.
    static std::string getNumberText(int64_t aNumber);

    // For the update.

    void Say(const std::string &aText) const;
    /// What the update's log lines begin with.
    const std::string &LogName() const { return mName; }
    /// The platform's answers come here.
    static void onCallBack(int32_t aBackType, const std::string &aJsonStr);
    /// Shows the screen in that language. Before, nothing of it is seen.
    void ShowIn(const std::string &aLanguage);
    /// Its texts, as the configuration numbers them; and their places here.
    enum EText : uint8_t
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
        NO_ROOM,
        TEXT_COUNT,
    };
    const std::string &Text(EText aText) const { return mLocalUIText[aText]; }
    /// Shows a question, after any other, until it is confirmed or settled.
    Engine::Routine ShowTipContent(
        std::string aText, std::function<bool()> aIsSettled = [] { return false; });

private:
    void CloseTip();
    void UpdateProgress();

    std::string mName;
    std::array<std::string, TEXT_COUNT> mLocalUIText;
    int32_t mTips = 0, mConfirmed = 0; // the numbers of the latest tip, and of the latest that was confirmed
    SpeedMeter mSpeed;
    ResourceUpdate mUpdate{*this};
};
}
