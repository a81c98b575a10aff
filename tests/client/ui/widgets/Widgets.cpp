/*
 * Drives buttons, toggles, tab groups, a loading bar and a table of settings through clicks,
 * frames and Lua, and checks their state, look and events. The fixture's helpers place widgets at
 * known pixels, so that a click picks one by its position. Many tests call back into a widget from
 * its own event, by switching it, moving on to another tab or destroying it, and the widget has to
 * end in the state that was asked for last.
 */
#include "client/ui/tween/ValueTweens.h"
#include "client/ui/widgets/FlyAnimationCurveCfg.h"
#include "client/ui/widgets/QuillButton.h"
#include "client/ui/widgets/QuillToggleGroup.h"
#include "client/ui/widgets/TransparentGraphic.h"
#include "client/ui/widgets/UIButtonExtension.h"
#include "client/ui/widgets/VesperAppBgTrans.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/ui/Label.h"
#include "tests/engine/ui/Desk.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Vesper::VesperAppBgTrans;

namespace
{
class Widgets : public Desk
{
protected:
    // The scale is shared by the whole program, so a test that halts time would halt the tests
    // after it too.
    ~Widgets() override { Time::Scale = 1; }

    /// Tabs side by side, 50 pixels each.
    std::vector<QuillToggle *> AddTabs(size_t aCount)
    {
        mGroup = SceneObject::Make("Tabs")->Add<QuillToggleGroup>();
        std::vector<QuillToggle *> tabs;
        for (size_t i = 0; i < aCount; ++i)
        {
            // The tabs are 40 wide and begin at 0, 50 and 100, so a click at x = 20 meets the
            // first, and one at 70 the second.
            tabs.push_back(AddImage({float(i) * 50, 0}, {40, 40}, {})->Owner().Add<QuillToggle>());
            mGroup->RegisterToggle(tabs.back());
        }
        Frame::Run(0.1);
        return tabs;
    }
    void Run(const std::string &aScript) { mLua.Run(aScript, "test"); }

    QuillToggleGroup *mGroup = nullptr;
    LuaEnvironment mLua;
};
}

TEST_F(Widgets, LetGoWhereTheyArePressedForLessThanAFrame)
{
    const Ref<AnimatorController> looks = New<AnimatorController>();
    looks->States = {{.Name = "Idle"}, {.Name = "Pressed"}};
    // The triggers have the names that the button sets on the animator beside it when it is
    // pressed and let go.
    looks->Transitions = {{.To = "Pressed", .Trigger = "OnPointerDown"}, {.To = "Idle", .Trigger = "OnPointerUp"}};
    SceneObject &button = AddImage({0, 0}, {40, 40}, {})->Owner();
    button.Add<QuillButton>();
    auto *animator = button.Add<Animator>();
    animator->Controller = looks;
    Press({20, 20});
    EXPECT_EQ(animator->State(), "Pressed");
    Release({20, 20});
    EXPECT_EQ(animator->State(), "Idle");
    // The press is told without a frame of its own, so press and release arrive together. The
    // release has to be handled last, or the button would stay in "Pressed".
    Input::Tell({PointerChange::EKind::PRESSED, -1, {20, 20}});
    Release({20, 20});
    Frame::Run(0.02);
    EXPECT_EQ(animator->State(), "Idle");
    DestroyNow(looks);
}

TEST_F(Widgets, ShowWhetherAToggleIsOn)
{
    auto *toggle = AddImage({0, 0}, {40, 40}, {})->Owner().Add<QuillToggle>();
    Image *mark = AddImage({0, 0}, {10, 10}, {}), *label = AddImage({50, 0}, {10, 10}, {});
    SceneObject *on = SceneObject::Make("On"), *off = SceneObject::Make("Off");
    toggle->graphic = mark;
    toggle->changeColorGraphic = {label};
    toggle->hideSceneObjects = {off};
    toggle->AttachSceneObject(on);
    Frame::Run(0.1);
    // One state shows in five places, and they have to agree after each change, also after one
    // that was refused.
    const auto expect = [&](bool aIsOn)
    {
        EXPECT_EQ(toggle->isOn(), aIsOn);
        EXPECT_EQ(mark->Tint().a, aIsOn ? 1 : 0);
        EXPECT_EQ(on->Active(), aIsOn);
        EXPECT_EQ(off->Active(), !aIsOn);
        EXPECT_EQ(label->Color(), aIsOn ? toggle->activeColor : toggle->unActiveColor);
    };
    expect(false);
    Click({20, 20});
    expect(true);
    toggle->SetInteractable(false);
    Click({20, 20});
    expect(true);
    toggle->SetInteractable(true);

    mLua.Globals().Set("toggle", toggle);
    // The listener switches the toggle on again while its going off is still being told. The marks
    // have to follow the later state.
    Run(R"lua(
        toggle.onValueChanged:Add(function(isOn) if not isOn then toggle:Set(true, false) end end)
        toggle:OnSubmit())lua");
    expect(true);
}

TEST_F(Widgets, KeepOneTabOn)
{
    const auto tabs = AddTabs(3);
    mGroup->SetActiveToggleIndex(0);
    const auto expectOn = [&](int32_t aIndex)
    {
        EXPECT_EQ(mGroup->GetCurrentActiveIndex(), aIndex);
        // Exactly one tab may be on, so a change made from within another must not leave both on,
        // or none.
        EXPECT_EQ(std::ranges::count_if(tabs, [](auto *aTab) { return aTab->isOn(); }), 1);
    };
    expectOn(0);
    Click({70, 20});
    expectOn(1);

    // The first tab leads on to the last: as it comes on itself, or as the group tells of it.
    tabs[0]->onValueChanged.Add(
        [&](bool aIsOn)
        {
            if (aIsOn) mGroup->SetActiveToggleIndex(2);
        });
    Click({20, 20});
    expectOn(2);
    // The first detour is taken out, so that only the group's own listener can lead from the first
    // tab to the second.
    tabs[0]->onValueChanged.Clear();
    mGroup->RegisterActiveToggleChange(
        [&](int32_t aIndex)
        {
            if (aIndex == 0) mGroup->SetActiveToggleIndex(1);
        });
    Click({20, 20});
    expectOn(1);

    const ExpectedLine line("no such page");
    // An error in a listener is logged and does not undo the change. The listener added before it
    // stays, but only acts on index 0.
    mGroup->RegisterActiveToggleChange([](int32_t) { throw std::runtime_error("no such page"); });
    mGroup->SetActiveToggleIndex(2);
    expectOn(2);
}

TEST_F(Widgets, KeepOneTabOnBeforeTheyAreShown)
{
    SceneObject *page = SceneObject::Make("Page");
    page->SetActive(false);
    mGroup = page->Add<QuillToggleGroup>();
    // The toggles go straight into the list without being registered, as they would come from a
    // template, and the group has to sort them out when the page is shown.
    for (int i = 0; i < 3; ++i)
        mGroup->m_toggles.push_back(SceneObject::Make("Tab", &page->Transform())->Add<QuillToggle>());
    mGroup->m_toggles[0]->Set(true, false); // as their template says
    // Two toggles are on now, while the group is still inactive. The one chosen through SetIsOn
    // has to win over the one that was merely set.
    mGroup->m_toggles[1]->SetIsOn(true);
    page->SetActive(true);
    Frame::Run(0.1);
    for (size_t i = 0; i < 3; ++i) EXPECT_EQ(mGroup->m_toggles[i]->isOn(), i == 1) << i;
}

TEST_F(Widgets, PressButtons)
{
    SceneObject &object = AddImage({0, 0}, {40, 40}, {})->Owner();
    auto *button = object.Add<QuillButton>();
    auto *swelling = object.Add<Quillmark::UI::TweenScale>();
    swelling->to = {2, 2, 2};
    button->isPlayTweenScale = true;
    int pressed = 0;
    button->onClick.Add([&] { ++pressed; });
    Frame::Run(0.1);
    Press({20, 20});
    Frame::Run(0.5);
    // Half a second takes the scale most of the way from 1 to 2, and the release puts it back at
    // once, without a glide.
    EXPECT_GT(object.Transform().LocalScale().x, 1.4f);
    Release({20, 20});
    EXPECT_EQ(object.Transform().LocalScale().x, 1);
    EXPECT_EQ(pressed, 1);
    button->OnSubmit();
    EXPECT_EQ(pressed, 2);
    // With playSound off the click does not reach onClick, so the count stays at 2.
    button->playSound = false;
    Click({20, 20});
    EXPECT_EQ(pressed, 2);
    button->playSound = true;
    // This listener destroys the button while its onClick is being told, and neither the rest of
    // the call nor the next frame may touch it again.
    button->onClick.Add([&] { DestroyNow(&object); });
    button->OnSubmit();
    Frame::Run(0.1);
}

TEST_F(Widgets, EndTheirPressScaleWhenTheyAreHidden)
{
    // Takes either widget, as buttons and toggles have the same press scale but are separate
    // types.
    const auto swells = [this]<class T>(T *aWidget)
    {
        SceneObject &object = aWidget->Owner();
        object.Add<Quillmark::UI::TweenScale>()->to = {2, 2, 2};
        aWidget->isPlayTweenScale = true;
        Frame::Run(0.1);
        Press({20, 20});
        Frame::Run(0.5);
        EXPECT_GT(object.Transform().LocalScale().x, 1.4f);
        EventSystem::PutAway(object); // as lists do with a row
        EXPECT_EQ(object.Transform().LocalScale().x, 1);
        Release({20, 20});
        object.Transform().SetLocalScale({3, 3, 3}); // is nobody's press
        // Showing and hiding without a press must not reset the scale, or it would overwrite one
        // that was set elsewhere.
        object.SetActive(true);
        object.SetActive(false);
        EXPECT_EQ(object.Transform().LocalScale().x, 3);
    };
    swells(AddImage({0, 0}, {40, 40}, {})->Owner().Add<QuillButton>());
    swells(AddImage({0, 0}, {40, 40}, {})->Owner().Add<QuillToggle>());
}

TEST_F(Widgets, TellEachStepOfAPress)
{
    Time::Scale = 0;                                                              // halted games have buttons too
    SceneObject &object = AddPart<TransparentGraphic>({0, 0}, {40, 40})->Owner(); // unseen, but met
    auto *button = object.Add<UIButtonExtension>();
    // The button's text property reads and writes this label, its child.
    AddPart<Label>({0, 0}, {10, 10}, &object.Transform())->Owner().SetName("Text");
    mLua.Globals().Set("button", button);
    Run(R"lua(
        heard = ""
        for _, name in ipairs { "Click", "LongDown", "Down", "Up", "Enter", "Exit" } do
            button["on" .. name]:Add(function() heard = heard .. name .. " " end)
        end
        button.text = "Sail"
        assert(button.text == "Sail" and button.PressPosition == Engine.Vector2(0, 0)))lua");
    const auto heard = [this]
    {
        const auto text = mLua.Globals().Get<std::string>("heard");
        Run("heard = ''");
        return text;
    };
    const auto hold = [](double aSeconds)
    {
        // Time passes in frames of 0.1 seconds. Rounding may add one more, so the times below keep
        // away from the limits they test.
        for (; aSeconds > 0; aSeconds -= 0.1) Frame::Run(0.1);
    };

    Press({20, 20});
    Run("assert(button.isDown and button.isEnter and button.PressPosition == Engine.Vector2(20, 20))");
    // 1.3 seconds are too short for a long press. After 4.3 it has been told once, since it does
    // not repeat by default.
    hold(1.3);
    EXPECT_EQ(heard(), "Enter Down ");
    hold(3);
    Release({20, 20});
    EXPECT_EQ(heard(), "LongDown Up Click ");
    MoveTo({90, 90});
    EXPECT_EQ(heard(), "Exit ");
    Press({20, 20}, -2); // the mouse's other button
    Release({20, 20}, -2);
    EXPECT_EQ(heard(), "");

    // Now the long press repeats for as long as the button is held, and 3.5 seconds have room for
    // two.
    button->OnLongDownContinue = true;
    Press({20, 20}, 0);
    hold(3.5);
    Release({20, 20}, 0); // lifting the last one isn't leaving
    EXPECT_EQ(heard(), "Enter Down LongDown LongDown Up Click ");
    EXPECT_FALSE(button->isEnter());

    // Being switched off and on in the middle of a press drops the long press and the Up, but the
    // Click still comes. When the button is not interactable, only Enter and Exit are left.
    Press({20, 20}, 0);
    button->SetEnabled(false);
    button->SetEnabled(true);
    hold(2);
    Release({20, 20}, 0);
    button->SetInteractable(false);
    Press({20, 20}, 0);
    MoveTo({90, 90}, 0);
    Release({90, 90}, 0);
    EXPECT_EQ(heard(), "Enter Down Click Enter Exit ");

    // A key shows the press for a moment, on all buttons.
    for (Pressable *pressed :
         {static_cast<Pressable *>(AddImage({50, 0}, {9, 9}, {})->Owner().Add<Button>()),
          static_cast<Pressable *>(AddImage({60, 0}, {9, 9}, {})->Owner().Add<QuillButton>()),
          static_cast<Pressable *>(AddImage({70, 0}, {9, 9}, {})->Owner().Add<UIButtonExtension>())})
    {
        const auto *image = pressed->Owner().Get<Image>();
        pressed->OnSubmit();
        Frame::Run(0.09);
        // The scale is still 0 here, so the fade to the pressed color and back has to run on
        // unscaled time.
        EXPECT_LT(image->Tint().r, 0.9f);
        hold(0.5);
        EXPECT_EQ(image->Tint().r, 1);
    }
}

TEST_F(Widgets, FillTheLoadingBarByThemselves)
{
    SceneObject *loading = Add(R"({ "name": "Loading", "rect": {},
        "components": [{ "type": "Quillmark.Vesper.VesperAppBgTrans", "sliderBar": "@Bar", "percentTxt": "@Text",
                         "healthTipsRoot": "@Tips", "costFrame": 10 }],
        "children": [{ "name": "Bar", "rect": {}, "components": [{ "type": "Engine.Slider" }] },
                     { "name": "Text", "rect": {}, "components": [{ "type": "Engine.Label" }] }, { "name": "Tips" }] })");
    auto *bar = loading->Get<VesperAppBgTrans>();
    EXPECT_FALSE(bar->healthTipsRoot->Active());
    // The target is drawn from around 0.98 and may come to 1.01, which is why the filled bar is
    // compared with 1 at most.
    EXPECT_LE(std::abs(bar->toPercent - 0.98f), 0.03f);
    Frame::Run(0.1);
    EXPECT_GT(bar->getPercent(), 0);
    // With a costFrame of 10, one frame fills about a tenth of the way, 0.98 / 10 = 0.098.
    EXPECT_LE(bar->getPercent(), 0.13f);
    for (int i = 0; i < 200; ++i) Frame::Run(0.1);
    EXPECT_FLOAT_EQ(bar->getPercent(), std::min(bar->toPercent, 1.f));

    // The bar must stop filling by itself first, or the next frame would move it away from the
    // percentage set.
    Run("loading = Quillmark.Vesper.VesperAppBgTrans.Instance loading:setIsAutoSetPer(false)");
    // Values are held between 0 and 1 and shown with two decimals, except for a full bar, which is
    // just "100%".
    for (const auto &[percent, text] :
         {std::pair("1.5", "100%"), {"0.999", "99.90%"}, {"0.5", "50.00%"}, {"-0.2", "0.00%"}})
    {
        Run(std::string("loading:setPercent(") + percent + ")");
        Frame::Run(0.1);
        EXPECT_EQ(bar->percentTxt->Text(), text);
    }
    // Without its slider the bar gives 0, even right after it was set to 1.
    Run("loading.isShowSlider = false loading:setPercent(1) assert(loading:getPercent() == 0)");
}

TEST_F(Widgets, TellHowRewardsFly)
{
    // Only one field of bagCfg is given, and the others have to keep their defaults. A new
    // BagAnimationCfg from Lua brings the default of this one back as well.
    SceneObject *config = Add(R"({ "name": "Config", "components": [
        { "type": "FlyAnimationCurveCfg", "bagCfg": { "itemIntervalTime": 3 } }] })");
    mLua.Globals().Set("config", config->Get<FlyAnimationCurveCfg>());
    Run(R"lua(
        assert(config.currencyCfg.baseDuration == 0.5 and config.bagCfg.itemDurationTime > 0.19)
        assert(config.bagCfg.itemIntervalTime == 3)
        config.bagCfg = FlyAnimationCurveCfg.BagAnimationCfg()
        assert(config.bagCfg.itemIntervalTime < 1))lua");
}
