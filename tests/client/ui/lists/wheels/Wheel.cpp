/*
 * Tests a wheel of amounts that turns with a pointer, the mouse wheel or a script and comes to
 * rest on a whole element. The fixture builds five slots, the clips that move them and a Lua
 * function that writes an element's index into its slot. Place() works out from labels and heights
 * where the wheel stands, in fractions of a step. The tests compare it while the pointer holds the
 * wheel, during the glide and at rest.
 */
#include "Ramp.h"
#include "tests/client/ui/lists/ListDesk.h"

#include "client/ui/lists/wheels/SliderList.h"
#include "client/ui/tween/ValueTweens.h"
#include "client/ui/widgets/QuillButton.h"
#include "engine/core/Time.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Label.h"
#include "tests/support/Console.h"

#include <cmath>

using namespace Engine;
using Quillmark::Framework::UI::SliderList;
using Quillmark::UI::TweenAlpha;

namespace
{
/// Ten amounts, of which the player may take up to 7: five slots of 60 units, whose steps take 0.2 seconds.
class Wheel : public ListDesk
{
protected:
    Wheel()
    {
        std::string slots;
        for (int i = 0; i < 5; ++i)
            slots +=
                std::string(i ? ", " : "") + R"({ "name": "Slot)" + std::to_string(i) +
                R"(", "rect": { "SizeDelta": [100, 60], "AnchoredPosition": [0, )" + std::to_string(120 - i * 60) +
                R"(] }, "components": [{ "type": "Engine.Image" }, { "type": "QuillButton" }], "children": [{ "name": "Text", "rect": {},
                     "components": [{ "type": "Engine.Label" }] }] })";
        // Each turning clip shifts the Slots object by 60, the height of one slot, so a clip
        // played to its end is one step.
        AnimationClip *clips[] = {Ramp("Default", "Slots", "LocalPosition.y", 0, 0, 0),
                                  Ramp("Anim_Up", "Slots", "LocalPosition.y", 0, 60, 0.2f),
                                  Ramp("Anim_Down", "Slots", "LocalPosition.y", 0, -60, 0.2f)};
        auto *controller = New<AnimatorController>();
        Keep(controller);
        for (AnimationClip *clip : clips)
        {
            Keep(clip);
            controller->States.push_back({clip->Name(), clip});
        }
        SceneObject *object = AddList(R"({ "name": "Amount", "active": false, "rect": { "SizeDelta": [100, 300] },
            "components": [{ "type": "TransparentGraphic" }, { "type": "UIButtonExtension" },
                { "type": "Engine.Animator" },
                { "type": "Quillmark.Framework.UI.SliderList", "NormalRectTrans": "@Slots/Slot0",
                  "SelectRectTrans": "@Slots/Slot2", "FrontItemArr": ["@Slots/Slot0", "@Slots/Slot1"],
                  "BackItemArr": ["@Slots/Slot3", "@Slots/Slot4"] }],
            "children": [{ "name": "Slots", "rect": {}, "children": [)" +
                                          slots + "] }] }",
                                      "Quillmark.Framework.UI.SliderList");
        // The list was created inactive, so its Animator has the controller with the three states
        // before it is first switched on.
        object->Get<Animator>()->Controller = controller;
        mList = object->Get<SliderList>();
        object->SetActive(true);
        Run(R"lua(
            fills = 0
            function fill(index, selected, slot)
                slot:GetBelow(Engine.Label).Text = tostring(index)
                fills = fills + 1
            end
            list:SetElementInfo(10, 7)
            list:SetUpdateFunction(fill)
            list:SetDefaultSelectIndex(4))lua");
        Frame::Run(0.02);
    }

    /// Where the wheel stands, by what is seen: 4.5 is half-way from 4 to 5. All slots must agree.
    double Place() const
    {
        double place = NAN;
        for (const auto *label : mList->Owner().GetAllBelow<Label>())
        {
            const int element = std::stoi(label->Text());
            // An element's index plus its distance above the middle, in steps, is the same for all
            // slots. With 4 in the middle, element 3 is at 260, which gives 3 + 1 = 4. Half a step
            // up, element 4 is at 230, which gives 4.5.
            const double here = element + double(label->Transform().Position().y - 200) / 60;
            if (std::isnan(place)) place = here;
            EXPECT_NEAR(here, place, 0.001) << "at element " << element;
            EXPECT_EQ(mList->FindIndex(&label->Transform().Parent()->Owner()), element);
        }
        return place;
    }

    SliderList *mList;
};
}

TEST_F(Wheel, TurnsWithThePointerAndComesToRest)
{
    const struct
    {
        const char *What;
        std::vector<float> Way; // the pointer's heights, frame by frame
        // Held is the place with the pointer still down, Rests the one after settling. 60 pixels
        // make a step from element 4, so 135 pixels up give 4 + 2.25 = 6.25. Held may go beyond 7,
        // the most that may be taken, but Rests may not.
        double Held, Rests;
    } cases[] = {
        {"half a step up", {200, 230}, 4.5, 5},
        {"less", {200, 229}, 4 + 29 / 60.0, 4},
        {"less than a unit", {200, 200.5f}, 4, 4},
        {"less than a unit from a whole step", {200, 259.5f}, 5, 5},
        {"down", {200, 155}, 3.25, 3},
        {"up and back", {200, 250, 206}, 4.1, 4},
        {"up, and back beyond", {200, 290, 140}, 3, 3},
        {"a flick of several steps", {80, 215}, 6.25, 6},
        {"too far", {70, 340}, 8.5, 7},
        {"beyond the end", {340, 60}, 0, 0},
        {"out of it", {200, 355}, 4 + 155 / 60.0, 7},
    };
    int clicks = 0;
    for (auto *slot : mList->Owner().GetAllBelow<QuillButton>()) slot->onClick.Add([&] { ++clicks; });
    for (const auto &[pointer, speed] : {std::pair(-1, 0.1f), {0, 10.f}})
        for (const auto &[what, way, held, rests] : cases)
        {
            SCOPED_TRACE(std::string(what) + " by pointer " + std::to_string(pointer));
            Time::Scale = speed;
            Run("list:SetDefaultSelectIndex(4)");
            Press({200, way.front()}, pointer);
            for (const float height : way) MoveTo({200, height}, pointer);
            EXPECT_NEAR(Place(), held, 0.001);
            Release({200, way.back()}, pointer);
            double last = Place();
            for (int i = 0; i < 30; ++i)
            {
                Frame::Run(0.02);
                const double now = Place();
                // A clip of 0.2 seconds makes a tenth of a step in a frame of 0.02, at either game
                // speed. A jump would show here.
                EXPECT_LT(std::abs(now - last), 0.101); // as fast as the clips
                last = now;
            }
            EXPECT_EQ(last, rests);
            Press({300, 390}, pointer); // elsewhere
            MoveTo({300, 300}, pointer);
            Release({300, 300}, pointer);
            EXPECT_EQ(Place(), rests);
        }
    EXPECT_EQ(clicks, 2); // by those that moved less than a unit

    Press({200, 200});
    MoveTo({200, 160});
    EXPECT_NEAR(Place(), 7 - 40 / 60.0, 0.001);
    mList->Owner().SetActive(false);
    Frame::Run(0.02);
    mList->Owner().SetActive(true);
    // Switching the list off in mid-turn ends the drag: from 6.33 the wheel is on the nearest
    // element at once, without a glide.
    EXPECT_EQ(Place(), 6);

    Release({200, 160});
    for (const float turns : {2.f, -4.f}) // up, and down to the last that may be taken
    {
        Input::TurnWheel({0, turns});
        Frame::Run(0.02);
        // One frame after the first turn the wheel is a tenth of a step back, at 5.9. The opposite
        // turn catches it there, and the next frame takes it to 6 again.
        EXPECT_NEAR(Place(), turns > 0 ? 5.9 : 6, 0.001);
    }
    Pass(1);
    EXPECT_EQ(Place(), 7);
}

TEST_F(Wheel, KeepsItsSlotsOnWhileItTurns)
{
    auto *tween = mList->SelectRectTrans->Owner().Add<TweenAlpha>(); // which plays anew with each beginning
    tween->autoPlay = tween->ignoreTimeScale = true;
    Run("list:SetDefaultSelectIndex(3)");
    Pass(2);
    EXPECT_FALSE(tween->isPlaying());
    Input::Tell(PointerChange{PointerChange::EKind::MOVED, -1, {200, 200}});
    Input::TurnWheel({0, -1});
    Pass(0.3);
    EXPECT_EQ(Place(), 4);
    // Had the slot been switched off and on during the turn, the tween would be playing again.
    // Setting the index does begin it anew, as the last check shows.
    EXPECT_FALSE(tween->isPlaying());
    Run("list:SetDefaultSelectIndex(1)");
    EXPECT_TRUE(tween->isPlaying());
}

TEST_F(Wheel, FollowsTheFingerOnAnyScreen)
{
    auto *scaler = mCanvas->Owner().Add<CanvasScaler>();
    scaler->Reference = {200, 200}; // two pixels for each unit
    Frame::Run(0.02);
    Transform &seen = mList->SelectRectTrans->Owner().Transform();
    Press({200, 200});
    MoveTo({200, 245});
    // 45 pixels are 22.5 units here. The slot must move by as many pixels as the finger, not by
    // twice as many.
    EXPECT_NEAR(seen.Position().y, 245, 0.01);
}

TEST_F(Wheel, TakesWhateverScriptsDo)
{
    {
        const ExpectedLine line("there is no element 12 among 10"), none("-1 elements");
        // A script may select beyond the 7 that limits turning: 12 is cut down to 9, the last of
        // ten, and a slot behind it is switched off.
        Run(R"lua(
            list:SetDefaultSelectIndex(12)
            assert(list:FindIndex(list.SelectRectTrans.Owner) == 9 and not list.BackItemArr[1].Active)
            assert(list:FindIndex(nil) == -1 and list:FindIndex(list.Owner) == -1)
            list:SetElementInfo(-1, 0)
            fills = 0
            list:SetDefaultSelectIndex(0)
            assert(fills == 0)
            list:SetElementInfo(10, 7)
            list:SetDefaultSelectIndex(4))lua");
    }
    // Caught while it turns by itself, it goes on from where it is.
    Press({200, 200});
    MoveTo({200, 245});
    Release({200, 245});
    Frame::Run(0.02);
    const double place = Place();
    Press({200, 100});
    MoveTo({200, 106});
    // The press at another height must not move the wheel by itself. Only the 6 pixels after it
    // count, a tenth of a step.
    EXPECT_NEAR(Place(), place + 0.1, 0.001);

    // From inside its own callback, what comes last holds: for the finger, too, which still has it.
    Run(R"lua(
        list:SetUpdateFunction(function(index, selected, slot)
            if selected == 6 then list:SetDefaultSelectIndex(2) end
            fill(index, selected, slot)
        end))lua");
    // These 90 pixels take the wheel to 6, where the callback jumps to 2. The hold then counts
    // from there: 24 pixels more give 2.4.
    MoveTo({200, 196});
    EXPECT_EQ(Place(), 2);
    MoveTo({200, 220});
    EXPECT_NEAR(Place(), 2.4, 0.001);
    {
        const ExpectedLine line("filling element 2: ");
        // With 4 in the middle the slots show 2 to 6. The error at 2 comes before fill can count,
        // which leaves 4.
        Run(R"lua(
            fills = 0
            list:SetUpdateFunction(function(index, ...) if index == 2 then error("no number") end fill(index, ...) end)
            list:SetDefaultSelectIndex(4)
            assert(fills == 4))lua");
    }
    Run("list:SetUpdateFunction(nil) list:SetDefaultSelectIndex(3)");

    // Without clips and speed it is at rest at once.
    Run("list:SetUpdateFunction(fill) list.Anim_Up = 'none' list.AutoPlaySpeed = -1 list:SetDefaultSelectIndex(3)");
    // The finger still holds on from the press at height 100. From 220 to 260 are two thirds of a
    // step, so the wheel goes from 3 to 4.
    MoveTo({200, 260});
    Release({200, 260});
    Frame::Run(0.02);
    EXPECT_EQ(Place(), 4);

    // The list is destroyed by its own callback, so mList may not be read after this.
    Run("list:SetUpdateFunction(function() Engine.Object.DestroyNow(list.Owner) end) list:SetDefaultSelectIndex(5)");
    Frame::Run(0.02);
    const ExpectedLine missing("Animator is null!");
    Run("Engine.SceneObject('Bare'):Add(Quillmark.Framework.UI.SliderList):SetDefaultSelectIndex(1)");
}
