/*
 * Runs the debug panel, from copying its template to refreshing its labels in each late update.
 * Init creates the one instance, and OnCreate publishes it in sInstance only after every required
 * part has been found, so the static functions never meet a half-built panel. Shortcuts are kept
 * by label, and a click passes through Press to the stored action. showMemory and recordMemory
 * decide together whether costs are gathered and FrameCost is timed. Time::Scale can be changed
 * from elsewhere too, so the panel compares it in each update with what it showed last.
 */
#include "client/console/UtilsConsole.h"

#include "client/assets/AssetMgr.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/widgets/Draggable.h"
#include "engine/assets/Resources.h"
#include "engine/core/Describe.h"
#include "engine/core/Device.h"
#include "engine/core/Time.h"
#include "engine/render/Screen.h"
#include "engine/scene/GameEnd.h"
#include "engine/ui/ScrollRect.h"

#include <thread>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::Tools
{
using Panel = UtilsConsole;

const Color Panel::SystemColor(0.95f, 1, 0.6f), Panel::ToggleEnableColor(0.7f, 1, 0.7f),
    Panel::ToggleDisableColor(1, 0.7f, 0.7f);

namespace
{
// AddShortcut is overloaded, so its address alone is ambiguous. The cast picks the overload by the
// parameters that follow the label and the action.
template <class... Args>
constexpr auto
    ADD = static_cast<Button *(*)(const std::string &, const ActionStringButton &, Args...)>(&Panel::AddShortcut);
constexpr auto ADD_PLAIN = ADD<bool, bool, int32_t>;
constexpr auto ADD_COLOURED = ADD<const Color &, bool, bool, int32_t>;
constexpr auto COLOR = static_cast<void (*)(Button *, bool)>(&Panel::ColorByState);
constexpr auto COLOR_OF = static_cast<void (*)(Button *, bool, const Color &, const Color &)>(&Panel::ColorByState);

/// Scripts that give nothing want the other state.
void Toggle(Panel &aPanel, const Value &aShown)
{
    if (aShown.IsNone()) aPanel.Toggle();
    else aPanel.Toggle(aShown != Value(false));
}

const auto description =
    Describe<Panel, Component>("Quillmark.Tools.UtilsConsole")
        .Members<&Panel::Init, ADD_PLAIN, ADD_COLOURED, &Panel::AddToggleShortcut, COLOR, COLOR_OF>()
        .Members<&Panel::frameUpdate, &Panel::ToggleMemory, &Panel::ToogleMemoryWithOutDisplay, &Panel::showMemory,
                 &Panel::recordMemory, &Panel::recordMemoryStr>()
        .Members<&Panel::m_Enable, &Panel::LogEnabled, &Panel::mServerIP, &Panel::UtilsConsoleTest, &Panel::SystemColor,
                 &Panel::ToggleEnableColor, &Panel::ToggleDisableColor>()
        .Property<&Panel::Instance>()
        .Property<&Panel::recordAverageFPS, &Panel::SetRecordAverageFPS>()
        .Method<&Toggle>("Toggle")
        .Defaults<&Toggle>({Value()})
        .Defaults<&Panel::Init>({nullptr})
        .Defaults<ADD_PLAIN>({false, false, -1})
        .Defaults<ADD_COLOURED>({false, false, -1})
        .Defaults<&Panel::AddToggleShortcut>({false, false, -1})
        .Defaults<COLOR>({false});
// The comma operator makes this a bool, so that the handler is registered while statics are
// initialised. It asks for the instance only when the game is left, as there may be no panel then.
const bool registered = (GameEnd::On(EGameEnd::LEFT,
                                     []
                                     {
                                         if (UtilsConsole *panel = UtilsConsole::Instance()) panel->LeaveGame();
                                     }),
                         true);

template <class T>
T *At(const SceneObject &aAbove, const char *aPath)
{
    const Transform *place = aAbove.Transform().Find(aPath);
    return place ? place->Owner().Get<T>() : nullptr;
}

/// Finds a part of the template without which there is no panel.
template <class T>
void Find(const SceneObject &aAbove, const char *aPath, Ref<T> &aPart)
{
    // The first missing part ends the search. Guard in OnCreate then gives false, and the panel is
    // switched off without becoming the instance.
    aPart = At<T>(aAbove, aPath);
    if (!aPart) throw std::runtime_error("it needs a " + std::string(ClassOf<T>().ShortName()) + " at " + aPath);
}

/// Moves a slider without its event, and shows the text beside it.
void ShowValue(const Ref<Slider> &aSlider, float aValue, const std::string &aText)
{
    // With its event, the slider would run its OnChanged handler, which sets Time::Scale and calls
    // ShowSpeed, which leads back here.
    aSlider->ShowValue(aValue);
    if (auto *label = At<Label>(aSlider->Owner(), "value")) label->SetText(aText);
}

void Paint(const Button *aButton, const Color &aColor)
{
    if (!aButton) return;
    // The graphic that the button names as its target goes first, and one on the button's own
    // object is the fallback.
    Graphic *graphic = aButton->Target ? aButton->Target.Get() : aButton->Owner().Get<Graphic>();
    if (graphic) graphic->SetColor(aColor);
}
}

void UtilsConsole::Init(const Delegate<void()> &aOnError)
{
    const auto *original = Resources::Load<SceneObject>("UtilsConsole");
    // A second call changes nothing, and its error handler is dropped.
    if (!original || Instance()) return;
    SceneObject *object = SceneObject::Copy(*original);
    object->Persist();
    object->Add<UtilsConsole>()->OnError = aOnError;
    // OnCreate has run by now. If it found all the parts there is an instance, otherwise the
    // useless copy is removed.
    if (!Instance()) Destroy(object); // the log says what it lacks
}

void UtilsConsole::OnCreate()
{
    if (!Guard("the debug panel", [this] { FindParts(); })) return SetEnabled(false);
    sInstance = this;
    mContent->SetActive(false);
    mTemplate->Owner().SetActive(false);
    mEntry->OnClick.Add([this] { Toggle(); });
    mEntry->Owner().Add<Draggable>();
    // This must be read before ToggleMemory below, because SwitchTimes moves the entry to this
    // position whenever nothing is timed.
    entryInitPos = mEntry->Owner().MakeRect().AnchoredPosition();
    SetUpSliders();
    DescribeDevice();
    // Set to true only so that ToggleMemory turns it to false and, in the same go, hides the cost
    // labels, settles the device texts and stops the timing.
    showMemory = true;
    ToggleMemory();
    Console::Info("UtilsConsole initialized");
}

void UtilsConsole::FindParts()
{
    const SceneObject &panel = Owner();
    Find(panel, "content", contentGroup);
    mContent = &contentGroup->Owner();
    Find(panel, "content/speedup", mSpeedup);
    Find(panel, "content/speeddown", mSpeeddown);
    Find(panel, "content/content_alpha", contentAlpha);
    Find(panel, "content/params", mParams);
    Ref<ScrollRect> shortcuts;
    Find(panel, "content/shortcuts", shortcuts);
    Find(*shortcuts->Content, "shortcut", mTemplate);

    Find(panel, "entry", mEntry);
    // The one part that may be missing, which is why it isn't fetched with Find. ShowSpeed checks
    // for it.
    mSpeed = At<Label>(panel, "entry/speed");
    Find(panel, "entry/fps", mFps);
    Find(panel, "entry/obj_in_pool", mObjInPool);
    Find(panel, "entry/obj", mObj);
    Find(panel, "entry/resource", mRes);
    Find(panel, "entry/ass", mAss);
    Find(panel, "TotalReservedMemory/memTR", mMemTR);
    Find(panel, "TotalReservedMemory/menLua", mMemLua);
    Find(panel, "AllocatedMemory/memA", mMemA);
    Find(panel, "AllocatedMemory/memRBNA", mMemRBNA);
    Find(panel, "RendererInfo/Renderer", mMemRender);
    Find(panel, "SysOS/OS", mSysOS);
    Find(panel, "SysCPU/CPU", mSysCPU);
    Find(panel, "SysGPU/GPU", mSysGPU);
}

void UtilsConsole::SetUpSliders()
{
    // Two sliders share Time::Scale: this one covers 1 to 10, the other 0 to 1. The limits are set
    // before the handlers are added, so setting them can't change the speed of the game.
    mSpeedup->SetMost(TIME_MAX_VALUE);
    mSpeedup->SetLeast(1);
    mSpeeddown->SetMost(1);
    mSpeeddown->SetLeast(TIME_MIN_VALUE);
    contentAlpha->SetMost(1);
    contentAlpha->SetLeast(0.05f);
    for (const auto &slider : {mSpeedup, mSpeeddown})
        slider->OnChanged.Add(
            [this](float aSpeed)
            {
                Time::Scale = aSpeed;
                ShowSpeed();
            });
    contentAlpha->OnChanged.Add([this](float aAlpha) { SetAlpha(aAlpha); });
}

void UtilsConsole::DescribeDevice()
{
    // Adding 512 rounds to the nearest gigabyte instead of down: 7680 MB gives 8192 / 1024 = 8GB,
    // where plain division would give 7.
    const auto gigabytes = [](int32_t aMegabytes) { return std::to_string((aMegabytes + 512) / 1024) + "GB"; };
    const std::string model = Device::Model();
    mSysOS->SetText("OS: " + Device::Kind() + (model.empty() ? "" : " - " + model) + " - " + Device::System());
    mSysCPU->SetText("CPU: " + std::to_string(std::thread::hardware_concurrency()) + " threads - Ram:" +
                     gigabytes(Device::Memory()) + " - " + std::to_string(Device::ProcessorSpeed()) + "MHZ");
    const int32_t memory = Device::GraphicsMemory(); // 0 where the driver doesn't tell
    mSysGPU->SetText("GPU: " + Screen::CardName() + (memory > 0 ? " - GRam:" + gigabytes(memory) : ""));
}

void UtilsConsole::OnDestroy()
{
    // This flag is static and would outlive the panel, leaving the timing on with nobody to read
    // it.
    FrameCost::IsTimed = false;
    // The click handlers hold a plain pointer to the panel, so they must not stay on buttons that
    // might be pressed after its end.
    for (const auto &[label, shortcut] : mShortcutObjs)
        if (shortcut.Button) shortcut.Button->OnClick.Clear();
}

void UtilsConsole::Toggle() { Toggle(mContent && !mContent->Active()); }

void UtilsConsole::Toggle(bool aShown)
{
    if (!mContent) return; // what a shortcut did has ended the panel
    mContent->SetActive(aShown);
    ShowDevice();
    ShowSpeed();
    // An alpha of 0.05 is raised to 0.5 here, while 0.8 stays as it is.
    SetAlpha(std::max(0.5f, contentGroup->Alpha)); // a panel that can't be seen would not be found again
}

void UtilsConsole::ShowDevice()
{
    const bool isShown = mContent->Active() && !showMemory; // both are shown in the same place
    for (const auto &text : {mSysOS, mSysCPU, mSysGPU}) text->Transform().Parent()->Owner().SetActive(isShown);
}

void UtilsConsole::SetAlpha(float aAlpha)
{
    contentGroup->Alpha = aAlpha;
    ShowValue(contentAlpha, aAlpha, std::to_string(std::lround(aAlpha * 100)) + "%");
}

void UtilsConsole::ShowSpeed()
{
    char text[16];
    // Three significant digits: 2.5 gives "x2.5", and 0.3333 gives "x0.333". Only the slider whose
    // range holds the speed gets the text, and a speed of exactly 1 belongs to the upper one.
    std::snprintf(text, sizeof text, "x%.3g", double(Time::Scale));
    ShowValue(mSpeedup, Time::Scale, Time::Scale >= 1 ? text : "");
    ShowValue(mSpeeddown, Time::Scale, Time::Scale < 1 ? text : "");
    // frameUpdate compares with this, so a speed set by anything but the sliders is noticed in the
    // next update.
    mShownSpeed = Time::Scale;
    if (!mSpeed) return;
    mSpeed->SetText(std::string("time ") + text); // or nobody would know why the game stands still
    mSpeed->Owner().SetActive(Time::Scale != 1);
}

Button *UtilsConsole::AddShortcut(const std::string &aLabel, const ActionStringButton &aAction, bool aCloseConsole,
                                  bool aCheckInput, int32_t aSiblingIndex)
{
    UtilsConsole *panel = Instance();
    if (!panel) return nullptr;
    Button &button = panel->AddShortcutEngine(aLabel, aAction, aSiblingIndex);
    button.OnClick.Add(
        [=]
        {
            // The text is copied before the field is emptied, and both happen before the action
            // runs, so each press starts with a fresh field. If input is required and missing, the
            // action is skipped, but the panel still closes when it was asked to.
            const std::string params = panel->mParams->Text();
            panel->mParams->SetText("");
            if (!aCheckInput || !params.empty()) return panel->Press(aLabel, params, aCloseConsole);
            Console::Warn("debug shortcut " + aLabel + " need parameters");
            if (aCloseConsole) panel->Toggle(false);
        });
    return &button;
}

Button *UtilsConsole::AddShortcut(const std::string &aLabel, const ActionStringButton &aAction, const Color &aColor,
                                  bool aCloseConsole, bool aCheckInput, int32_t aSiblingIndex)
{
    Button *button = AddShortcut(aLabel, aAction, aCloseConsole, aCheckInput, aSiblingIndex);
    // Without a panel the button is null, which Paint accepts.
    Paint(button, aColor);
    return button;
}

Button *UtilsConsole::AddToggleShortcut(const std::string &aLabel, const ActionStringButton &aAction,
                                        bool aDefaultState, bool aCloseConsole, int32_t aSiblingIndex)
{
    UtilsConsole *panel = Instance();
    if (!panel) return nullptr;
    Button &button = panel->AddShortcutEngine(aLabel, aAction, aSiblingIndex);
    ColorByState(&button, aDefaultState);
    button.OnClick.Add(
        [=, button = Ref(&button), isOn = aDefaultState]() mutable
        {
            isOn = !isOn;
            ColorByState(button.Get(), isOn);
            panel->Press(aLabel, isOn ? "True" : "False", aCloseConsole);
        });
    return &button;
}

void UtilsConsole::ColorByState(Button *aButton, bool aState)
{
    ColorByState(aButton, aState, ToggleEnableColor, ToggleDisableColor);
}

void UtilsConsole::ColorByState(Button *aButton, bool aState, const Color &aColor, const Color &aTargetColor)
{
    Paint(aButton, aState ? aColor : aTargetColor);
}

Button &UtilsConsole::AddShortcutEngine(const std::string &aLabel, const ActionStringButton &aAction,
                                        int32_t aSiblingIndex)
{
    // A new label gets an empty entry here. The button is copied from the template only if the
    // entry has none, so adding a label again reuses its button and replaces the action.
    Shortcut &shortcut = mShortcutObjs[aLabel];
    if (!shortcut.Button)
    {
        const Engine::Transform &original = mTemplate->Transform();
        shortcut.Button = SceneObject::Copy(original.Owner(), original.Parent())->Get<Button>();
        if (auto *text = At<Label>(shortcut.Button->Owner(), "text")) text->SetText(aLabel);
    }
    shortcut.Action = aAction;
    // Without this, a label that is added twice would run both handlers on one click.
    shortcut.Button->OnClick.Clear();
    SceneObject &object = shortcut.Button->Owner();
    object.SetActive(true);
    const int32_t others = mTemplate->Transform().Parent()->ChildCount();
    // Index 0 becomes sibling 1. A negative index leaves the button where it stands, also when its
    // label was there before.
    if (aSiblingIndex >= 0)
        object.Transform().SetSiblingIndex(std::min(aSiblingIndex, others) + 1); // after the template
    return *shortcut.Button;
}

void UtilsConsole::Press(const std::string &aLabel, const std::string &aParams, bool aCloses)
{
    const Shortcut shortcut = mShortcutObjs[aLabel]; // a copy, for the action may change the list
    if (!shortcut.Action) Console::Warn("empty shortcut:" + aLabel + "!");
    // The result of Guard isn't used, so a panel that is to close does so after a failed action
    // too.
    Guard("the shortcut \"" + aLabel + "\"", [&] { shortcut.Action(aParams, shortcut.Button.Get()); });
    if (aCloses) Toggle(false);
}

void UtilsConsole::LeaveGame()
{
    // The flag has to be cleared first, because ToogleMemoryWithOutDisplay reads it as the new
    // state: it then stops the timing and puts the rows into recordMemoryStr.
    if (std::exchange(recordMemory, false)) ToogleMemoryWithOutDisplay();
    std::erase_if(mShortcutObjs,
                  [](const auto &aEntry)
                  {
                      // The button is destroyed before its entry goes, since the entry is how the
                      // panel finds it. Shortcuts whose action still exists are kept with their
                      // buttons.
                      const auto &[button, action] = aEntry.second;
                      if (action.IsGone() && button) Destroy(&button->Owner());
                      return action.IsGone();
                  });
}

void UtilsConsole::frameUpdate()
{
    // The speed and the entry's place come before the early return, so they are looked after even
    // when there is no new frame rate to show.
    if (mShownSpeed != Time::Scale) ShowSpeed();
    KeepEntryOnScreen();
    if (!mFrameRate.Take(Time::Real())) return;
    ShowFrameRate();
    if (showMemory || recordMemory) ShowCost();
}

void UtilsConsole::ShowFrameRate()
{
    const std::string rate = "FPS:" + mFrameRate.Text();
    // While recording, nothing is added to the average. Otherwise the sign before the average
    // tells its state: "-" while it is being gathered, "|" when it is not.
    if (recordMemory) return mFps->SetText(rate + " REC.");
    if (mRecordAverageFPS) mFrameRate.AddToAverage();
    mFps->SetText(rate + (mRecordAverageFPS ? "-" : "|") + std::to_string(mFrameRate.Average()));
}

void UtilsConsole::SetRecordAverageFPS(bool aOn)
{
    mRecordAverageFPS = aOn;
    // Switching off leaves mFrameRate alone, so the average stays on show.
    if (aOn) mFrameRate.BeginAverage();
}

void UtilsConsole::ShowCost()
{
    // One set of figures serves the counting, the recorded row and the texts, so that they agree
    // with each other.
    const Figures now = Figures::Now();
    mStatistics.Count(now, Time::UnscaledDelta());
    if (recordMemory)
        mStatistics.Record(now, LuaGlobalState::Globals().Get<std::string>("PLMarkTag"), mFrameRate.Text());
    if (!showMemory) return;
    const Statistics::Texts texts = mStatistics.Describe(now);
    mObjInPool->SetText(texts.Pools);
    mObj->SetText(texts.HeldByLua);
    mRes->SetText(texts.PageAssets);
    mAss->SetText(texts.Assets);
    mMemTR->SetText(texts.Heap);
    mMemA->SetText(texts.Program);
    mMemRBNA->SetText(texts.Drawing);
    // The names of the labels don't match what they show: mMemLua gets the text about the card,
    // and mMemRBNA the one about drawing.
    mMemLua->SetText(texts.Card);
    mMemRender->SetText(texts.Frame);
    if (AssetMgr *assets = AssetMgr::Instance.Get()) assets->syncLoadOnFrameList.clear();
}

void UtilsConsole::KeepEntryOnScreen()
{
    RectTransform &entry = mEntry->Owner().MakeRect();
    // Both rectangles are needed to find the range of places at which the entry lies wholly on the
    // screen.
    const Rect screen = Owner().MakeRect().Rect(), &own = entry.Rect();
    const Vector2 place = Vector2(entry.LocalPosition());
    // The tolerance keeps rounding from passing for a move. The lambda reads mEntryKept afresh, so
    // the first use compares with the last place and the second with the new one.
    const auto isThere = [&] { return glm::distance(place, mEntryKept) < 0.1f; };
    if (!isThere()) mEntryWanted = place; // somebody has moved it
    // If the screen spans -400 to 400 and the entry -50 to 50 around its place, the limits are
    // -350 and 350. An entry dragged to 380 is kept at 350, but 380 stays wanted, so it moves out
    // again when the screen grows. On a screen smaller than the entry the lower limit wins.
    mEntryKept = glm::max(screen.Position - own.Position, glm::min(mEntryWanted, screen.Max() - own.Max()));
    if (!isThere()) entry.SetLocalPosition({mEntryKept, 0});
}

void UtilsConsole::ToggleMemory()
{
    if (recordMemory) return;
    showMemory = !showMemory;
    // The parents are switched here, which covers mMemLua and mMemRBNA too, as they share theirs
    // with mMemTR and mMemA.
    for (const auto &text : {mMemTR, mMemA, mMemRender}) text->Transform().Parent()->Owner().SetActive(showMemory);
    for (const auto &text : {mObjInPool, mObj, mRes, mAss}) text->Owner().SetActive(showMemory);
    // Must follow the change of showMemory, which decides whether the device texts have their
    // place.
    ShowDevice();
    SwitchTimes();
}

void UtilsConsole::ToogleMemoryWithOutDisplay()
{
    if (showMemory) return;
    SwitchTimes();
    // Done at the beginning as well as at the end: at the beginning it clears out leftover rows,
    // at the end it hands over the recording.
    recordMemoryStr = mStatistics.TakeRecording();
}

void UtilsConsole::SwitchTimes()
{
    FrameCost::IsTimed = showMemory || recordMemory;
    // Once nothing is shown or recorded, the entry returns to where it was at the start, wherever
    // it had been dragged.
    if (!FrameCost::IsTimed) mEntry->Owner().MakeRect().SetAnchoredPosition(entryInitPos);
}
}
