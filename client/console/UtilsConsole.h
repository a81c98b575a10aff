#pragma once

#include "client/console/FrameRate.h"
#include "client/console/Statistics.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

#include <unordered_map>

namespace Quillmark::Tools
{
/// What a shortcut does. It gets what is written in the panel's field, and the button that was pressed.
using ActionStringButton = Engine::Delegate<void(const std::string &aParams, Engine::Button *aButton)>;

/// The debug panel: an entry that shows the frame rate and can be dragged anywhere, and behind it buttons that scripts
/// and client add, the speed of time, and a field to write in. It lies above all pages, and stays when the game
/// restarts.
class UtilsConsole : public Engine::Component
{
public:
    /// Opens it, if the app has its template "UtilsConsole" and there is no panel yet.
    static void Init(const Engine::Delegate<void()> &aOnError);
    /// The panel, or none. Without it, all static functions do nothing.
    static UtilsConsole *Instance() { return sInstance.Get(); }

    /// Opens what is behind the entry, or closes it.
    void Toggle();
    void Toggle(bool aShown);

    /// Gives the button of that label, which from now on does this and nothing else. Those that check their input want
    /// something written in the field. Without an index, a new one comes last.
    static Engine::Button *AddShortcut(const std::string &aLabel, const ActionStringButton &aAction, bool aCloseConsole,
                                       bool aCheckInput, int32_t aSiblingIndex = -1);
    static Engine::Button *AddShortcut(const std::string &aLabel, const ActionStringButton &aAction,
                                       const Engine::Color &aColor, bool aCloseConsole, bool aCheckInput,
                                       int32_t aSiblingIndex = -1);
    /// Adds a shortcut that is on or off, and coloured so. Its action gets "True" or "False".
    static Engine::Button *AddToggleShortcut(const std::string &aLabel, const ActionStringButton &aAction,
                                             bool aDefaultState, bool aCloseConsole, int32_t aSiblingIndex = -1);
    static void ColorByState(Engine::Button *aButton, bool aState);
    static void ColorByState(Engine::Button *aButton, bool aState, const Engine::Color &aColor,
                             const Engine::Color &aTargetColor);
    /// Ends what only the game's scripts could have ended, once they are gone: a recording, and their shortcuts.
    void LeaveGame();

    /// Brings all that is shown up to date; in every frame, whatever becomes of the game's scripts.
    void frameUpdate();

    /// Shows what the game costs, or hides it. Not while that is being recorded.
    void ToggleMemory();
    /// Begins or ends a recording, as `recordMemory` has been set before. Not while it is shown.
    void ToogleMemoryWithOutDisplay();
    bool showMemory = false, recordMemory = false;
    std::string recordMemoryStr;
    bool recordAverageFPS() const { return mRecordAverageFPS; }
    void SetRecordAverageFPS(bool aOn);

    /// For scripts to keep: the panel doesn't use them.
    bool m_Enable = false, LogEnabled = false;
    std::string mServerIP;
    static void UtilsConsoleTest() {}

    static constexpr float TIME_MAX_VALUE = 10, TIME_MIN_VALUE = 0;
    static const Engine::Color SystemColor, ToggleEnableColor, ToggleDisableColor;

    void OnCreate() override;
    void OnLateUpdate() override { frameUpdate(); }
    void OnDestroy() override;

private:
    struct Shortcut
    {
        Engine::Ref<Engine::Button> Button;
        ActionStringButton Action;
    };

    void FindParts();
    void SetUpSliders();
    /// Shows how fast the game runs, whoever has set that.
    void ShowSpeed();
    void SetAlpha(float aAlpha);
    /// Shows the device while the content is open, unless what the game costs is there.
    void ShowDevice();
    void DescribeDevice();
    void KeepEntryOnScreen();
    void ShowFrameRate();
    void ShowCost();
    /// Times are taken only for those who look.
    void SwitchTimes();

    /// The label's button, with nothing that it does but this.
    Engine::Button &AddShortcutEngine(const std::string &aLabel, const ActionStringButton &aAction,
                                      int32_t aSiblingIndex);
    void Press(const std::string &aLabel, const std::string &aParams, bool aCloses);

    static inline Engine::Ref<UtilsConsole> sInstance;

    Engine::Delegate<void()> OnError;
    Engine::Ref<Engine::SceneObject> mContent;
    Engine::Ref<Engine::CanvasGroup> contentGroup;
    Engine::Ref<Engine::Button> mEntry, mTemplate;
    Engine::Ref<Engine::Slider> mSpeedup, mSpeeddown, contentAlpha;
    Engine::Ref<Engine::InputField> mParams;
    std::unordered_map<std::string, Shortcut> mShortcutObjs; // by their labels
    float mShownSpeed = -1;
    Engine::Ref<Engine::Label> mSpeed, mSysOS, mSysCPU, mSysGPU;

    FrameRate mFrameRate;
    bool mRecordAverageFPS = false;
    Statistics mStatistics;
    Engine::Ref<Engine::Label> mFps, mObjInPool, mObj, mRes, mAss;
    Engine::Ref<Engine::Label> mMemTR, mMemLua, mMemA, mMemRBNA, mMemRender;
    Engine::Vector2 entryInitPos{};
    Engine::Vector2 mEntryWanted{}, mEntryKept{}; // lower than wanted as long as the screen is too low
};
}
