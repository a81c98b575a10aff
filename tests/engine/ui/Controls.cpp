/*
 * Plays pointer, keyboard and wheel input against the controls and checks what they show, what
 * they tell their listeners and how they cope with being switched off, resized or destroyed
 * meanwhile. The tests build objects on a canvas, often from JSON in which "@Name" points at
 * another object, then give input and run frames until the effect is due. Raw events handed to
 * Input wait for the next frame, so the order of input, frame and check matters throughout.
 * Pointer and rects share one scale with y running upwards. The lists hang from their top edge:
 * scrolling down raises AnchoredPosition().y while VerticalPosition() falls from 1 to 0.
 */
#include "Desk.h"

#include "engine/animation/Animator.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LineGroup.h"
#include "engine/ui/Masks.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

#include <cmath>

using namespace Engine;

namespace
{
// Adds time and keys to what Desk offers for the pointer and for drawing. Its helpers run frames
// of 0.02 s, and the tests reckon their fades, holds and speeds with that length.
class Controls : public Desk
{
protected:
    void Pass(double aSeconds)
    {
        // Counts from zero up to, but without, aSeconds: 0.04 gives two frames, and 0 gives none
        // at all.
        for (double time = 0; time < aSeconds; time += 0.02) Frame::Run(0.02);
    }
    void Type(const std::string &aText)
    {
        // The stroke carries text but no key, so it writes without moving a caret or ending a
        // field. The frame after it lets the field take the text before the caller checks it.
        Input::Tell(Stroke{.Text = aText});
        Frame::Run(0.02);
    }
    void Hit(EKey aKey, bool aShift = false, bool aControl = false)
    {
        // The key goes down and up before the frame runs, so the stroke is still heard in that
        // frame, yet the key isn't held when the next Hit comes. Letters are given as their
        // capital, as in EKey('X').
        Input::Tell(Stroke{aKey, aShift, aControl});
        Input::ReleaseKey(aKey);
        Frame::Run(0.02);
    }
};
}

TEST_F(Controls, ShowTheirStatesByAnAnimator)
{
    const Ref<AnimatorController> looks = New<AnimatorController>();
    for (const char *state : {"Normal", "Pressed", "Selected", "Disabled", "Shine"})
    {
        // A state and its trigger share one name, because the button calls its looks by these
        // names. "Shine" is one that the button itself doesn't know, for the check that it leaves
        // foreign states alone.
        looks->States.push_back({.Name = state});
        looks->Transitions.push_back({.To = state, .Trigger = state});
    }
    looks->Transitions.push_back({.From = "Shine", .To = "Normal", .Trigger = "Normal"});
    Image *image = AddImage({0, 0}, {20, 20}, {1, 1, 1});
    // Both components are added while the object is off, so that they wake together in
    // SetActive(true), the button first. Its "Disabled" is due before the animator is ready and
    // mustn't get lost.
    image->Owner().SetActive(false);
    auto *button = image->Owner().Add<Button>();
    button->Transition = Selectable::ETransition::ANIMATION;
    button->SetInteractable(false);
    auto *animator = image->Owner().Add<Animator>(); // is switched on after the button
    animator->Controller = looks;
    image->Owner().SetActive(true);
    // Reads the state only after some frames, since a trigger that has just been set takes effect
    // as the animator runs.
    const auto state = [&]
    {
        Pass(0.1);
        return animator->State();
    };
    EXPECT_EQ(state(), "Disabled");
    button->SetInteractable(true);
    EXPECT_EQ(state(), "Normal");
    // Three changes without a frame between them leave more than one trigger waiting. The animator
    // has to end in the last one, not in whichever transition it finds first.
    button->SetInteractable(false);
    button->SetInteractable(true);
    button->SetInteractable(false);
    EXPECT_EQ(state(), "Disabled") << "that was the last";
    // The button changes while its animator is off, so the look has to be caught up with as the
    // animator comes back.
    animator->SetEnabled(false);
    button->SetInteractable(true);
    animator->SetEnabled(true);
    EXPECT_EQ(state(), "Normal");
    // The look is shown once more before the foreign trigger. That "Shine" then lasts proves that
    // the button sets its trigger upon a change and not in each frame.
    button->ShowState();
    animator->SetTrigger("Shine");
    EXPECT_EQ(state(), "Shine") << "until something happens to the button";
    Press({10, 10});
    EXPECT_EQ(state(), "Pressed");
    Release({10, 10});
    EXPECT_EQ(state(), "Selected");
    // The controller was made with New and belongs to no object of the scene, so the test takes it
    // away itself.
    DestroyNow(looks);
}

// The button sits on one image and tints another, so that the tinted one can be switched off in
// the middle of a fade while the button stays on.
TEST_F(Controls, FinishTheirTintsWhereNobodySeesThem)
{
    Image *image = AddImage({0, 0}, {20, 20}, {1, 1, 1}), *switcher = AddImage({20, 0}, {20, 20}, {1, 1, 1});
    auto *button = switcher->Owner().Add<Button>();
    button->Target = image;
    button->Tints.Disabled = {0, 0, 0};
    button->SetInteractable(false);
    // Two frames only, to be still on the way from white to black. A fade that simply broke off
    // with its image would leave a grey there for good.
    Pass(0.04);
    image->Owner().SetActive(false);
    image->Owner().SetActive(true);
    EXPECT_EQ(Draw().At(10, 10), BLACK);
}

TEST_F(Controls, ShowTheirStates)
{
    Image *image = AddImage({0, 0}, {20, 20}, {1, 1, 1});
    Sprite *own = ToSprite(Picture(1, 1, WHITE)), *down = ToSprite(Picture(1, 1, GREEN));
    image->SetSprite(own);
    auto *button = image->Owner().Add<Button>();
    button->Tints.Highlighted = {0, 0, 1};
    button->Tints.Pressed = {1, 0, 0};
    button->Tints.Disabled = {0, 0, 0};
    button->Tints.FadeTime = 0.1f;
    MoveTo({10, 10});
    // Twice the fade time, so the colour has arrived whichever frame the fade began in.
    Pass(0.2);
    EXPECT_EQ(Draw().At(10, 10), BLUE);
    Press({10, 10});
    Pass(0.04);
    const Pixel between = Draw().At(10, 10);
    // After 0.04 s of 0.1 s the red is at about 0.4 * 255 = 102. The bounds are wide because
    // frames run by the helpers count too; they only rule out a jump to either end.
    EXPECT_TRUE(between.r > 40 && between.r < 220) << int(between.r);
    Pass(0.2);
    EXPECT_EQ(Draw().At(10, 10), RED);
    Release({10, 10});

    int clicks = 0;
    button->OnClick.Add([&] { ++clicks; });
    // The group switches the button off from outside, without a call to the button. It has to
    // notice by itself, fade to its disabled tint and refuse the click, then take clicks again
    // once the group allows it.
    image->Owner().Add<CanvasGroup>()->SetInteractable(false);
    Pass(0.2);
    EXPECT_EQ(Draw().At(10, 10), BLACK);
    Click({10, 10});
    EXPECT_EQ(clicks, 0);
    image->Owner().Get<CanvasGroup>()->SetInteractable(true);
    Click({10, 10});
    EXPECT_EQ(clicks, 1);

    button->Transition = Selectable::ETransition::SPRITE;
    button->Sprites.Pressed = down;
    // Puts the tint back, so that from here on the colours seen are those of the sprites alone.
    image->SetTint({});
    Press({10, 10});
    // No time passes before this check: unlike a tint, a sprite is exchanged at once.
    EXPECT_EQ(Draw().At(10, 10), GREEN);
    // The pressed sprite only lies over the image's own. Sprite() goes on giving the own one, so a
    // script that reads or sets it during a press doesn't mix up the two.
    EXPECT_EQ(image->Sprite(), own);
    // What a script sets meanwhile is seen afterwards.
    image->SetSprite(ToSprite(Picture(1, 1, BLUE)));
    EXPECT_EQ(Draw().At(10, 10), GREEN);
    Release({10, 10});
    EXPECT_EQ(Draw().At(10, 10), BLUE);

    // One that is switched off while it is selected comes back as any other.
    EXPECT_EQ(button->State(), Selectable::EState::SELECTED);
    button->SetEnabled(false);
    button->SetEnabled(true);
    // The pointer still lay on the button from the release. Without this move it would count as
    // highlighted, which would hide whether the selection is really gone.
    MoveTo({150, 50});
    EXPECT_EQ(button->State(), Selectable::EState::NORMAL);
}

TEST_F(Controls, AreFilledInSilence)
{
    // Listeners of a template hear of what happens, not of the values that the template itself has.
    const std::string listener =
        R"("OnChanged": { "Listeners": [{ "Target": "@Heard:Engine.InputField", "Method": "ShowText" }] })";
    SceneObject *object =
        Add(R"({ "children": [{ "name": "Heard", "components": [{ "type": "Engine.InputField", "Text": "nothing" }] },
        { "name": "Field", "components": [{ "type": "Engine.InputField", )" +
            listener + R"(, "Text": "abc" }] }] })");
    const std::vector<InputField *> fields = object->GetAllBelow<InputField>();
    // The second field was loaded with "abc" and a listener on it. Had loading counted as a
    // change, the first field would read "abc" by now.
    EXPECT_EQ(fields[0]->Text(), "nothing");
    fields[1]->SetText("heard");
    EXPECT_EQ(fields[0]->Text(), "heard");
}

// The slider runs from 0 to 100 over a width of 100, so a place along x is also the value there. A
// second part puts a scrollbar on the same object and handle.
TEST_F(Controls, SlideAlongTheirWay)
{
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 10] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.Slider", "Value": 30, "Most": 100, "Handle": "@Handle", "Fill": "@Fill" }],
        "children": [{ "name": "Fill", "rect": { "SizeDelta": [0, 0] } },
                     { "name": "Handle", "rect": { "SizeDelta": [10, 10] }, "components": [{ "type": "Engine.Image" }] }] })");
    auto *slider = object->Get<Slider>();
    std::vector<float> values;
    slider->OnChanged.Add([&](float aValue) { values.push_back(aValue); });
    int clicks = 0;
    // A button on the parent counts clicks that pass through. The slider has to keep its own
    // presses to itself, so the count stays 0 to the end.
    object->Transform().Parent()->Owner().Add<Button>()->OnClick.Add([&] { ++clicks; });
    EXPECT_EQ(slider->Value(), 30);
    EXPECT_FLOAT_EQ(slider->Fill->MakeRect().Size().x, 30);
    // The handle is 10 wide and centred on 30, so it reaches from 25 to 35 and is caught 3 right
    // of its middle. That distance is kept: at 53 the value is 53 - 3 = 50.
    Press({33, 5}); // on the handle, which stays under the finger
    MoveTo({53, 5});
    Release({53, 5});
    EXPECT_NEAR(slider->Value(), 50, 1e-4f);
    // The handle now covers 45 to 55, so this press misses it and the value jumps straight to the
    // place pressed.
    Press({80, 5});
    EXPECT_NEAR(slider->Value(), 80, 1e-4f);
    MoveTo({500, 5});
    Release({500, 5});
    EXPECT_EQ(slider->Value(), 100);
    // One each for 50, 80 and 100. The press on the handle and the releases changed nothing and so
    // told nothing.
    EXPECT_EQ(values.size(), 3u);
    slider->SetWhole(true);
    slider->SetValue(41.4f);
    EXPECT_EQ(slider->Value(), 41);
    slider->ShowValue(7);
    slider->SetDirection(EDirection::RIGHT_TO_LEFT);
    // Counted from the right end now, 80 lies at 100 - 80 = 20.
    Press({80, 5});
    Release({80, 5});
    EXPECT_EQ(slider->Value(), 20);
    EXPECT_EQ(values.back(), 20);

    object->Add<Scrollbar>();
    DestroyNow(slider);
    auto *bar = object->Get<Scrollbar>();
    bar->Handle = &object->Transform().Child(1)->Owner();
    bar->SetSize(0.5f);
    bar->SetValue(1);
    // With no width of its own, the handle has just what the bar gives it by its anchors: half of
    // 100 for a size of 0.5.
    bar->Handle->MakeRect().SetSizeDelta({0, 10});
    EXPECT_EQ(bar->Handle->MakeRect().Size().x, 50);
    // At 1 the handle covers 50 to 100 and is caught in its middle. It has 100 - 50 = 50 units of
    // play, so 25 to the left take the value down by 25 / 50 = 0.5.
    Press({75, 5});
    MoveTo({50, 5});
    Release({50, 5});
    EXPECT_NEAR(bar->Value(), 0.5f, 1e-4f);
    EXPECT_EQ(clicks, 0) << "of what they stand on";
}

// A slider that can't be used covers a whole row, which is a button inside a list. Presses have to
// fall through the slider to the row, and drags further on to the list.
TEST_F(Controls, LieInNobodysWayWhileTheyOnlyShowSomething)
{
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 100] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Row", "IsHorizontal": false }],
        "children": [{ "name": "Row", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 300] },
          "components": [{ "type": "Engine.Image" }, { "type": "Engine.Button" }],
          "children": [{ "name": "Bar", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
            "components": [{ "type": "Engine.Image" }, { "type": "Engine.Slider", "IsInteractable": false }] }] }] })");
    auto *row = object->GetBelow<Button>();
    auto *bar = object->GetBelow<Slider>();
    int clicks = 0;
    row->OnClick.Add([&] { ++clicks; });
    Press({50, 50});
    EXPECT_EQ(row->State(), Selectable::EState::PRESSED);
    MoveTo({50, 54}); // no finger is quite still
    // Four units are too few for a drag, so the press remains a click.
    Release({50, 54});
    EXPECT_EQ(clicks, 1);
    Press({50, 10});
    // Twenty units make it a drag, which takes the press away from the button; letting go over the
    // row is then no click.
    MoveTo({50, 30});
    MoveTo({50, 60});
    Release({50, 60});
    EXPECT_EQ(clicks, 1);
    EXPECT_GT(row->Rect().AnchoredPosition().y, 0) << "the list is dragged by it";
    EXPECT_EQ(bar->Value(), 0);

    bar->SetInteractable(true);
    // The pointer still rests on the bar from the last release. The bar shows that as soon as it
    // can be used, but the earlier press, which went to the row, mustn't show on it.
    EXPECT_EQ(bar->State(), Selectable::EState::HIGHLIGHTED) << "nobody presses it any more";
    // Now the slider takes the press itself: half of its width gives 0.5, and the row hears
    // nothing.
    Click({50, 50});
    EXPECT_EQ(clicks, 1);
    EXPECT_NEAR(bar->Value(), 0.5f, 0.01f);

    bar->Owner().Add<CanvasGroup>()->SetInteractable(false);
    object->Get<ScrollRect>()->StopMovement(); // a press would only halt it
    Click({50, 20});
    EXPECT_EQ(clicks, 2) << "nobody can use its group";
    EXPECT_NEAR(bar->Value(), 0.5f, 0.01f);
}

TEST_F(Controls, ScrollByDragsThatPullGlideAndComeToRest)
{
    // 300 units high, seen through 100.
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 100] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false, "VerticalScrollbar": "@Bar" }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 300] } },
                     { "name": "Bar", "components": [{ "type": "Engine.Scrollbar", "Direction": "BOTTOM_TO_TOP" }] }] })");
    auto *scroll = object->Get<ScrollRect>();
    RectTransform &content = scroll->Content->MakeRect();
    const auto place = [&] { return content.AnchoredPosition().y; };
    std::vector<float> told;
    scroll->OnChanged.Add([&](Vector2 aPosition) { told.push_back(aPosition.y); });
    Draw();
    EXPECT_EQ(scroll->VerticalPosition(), 1);

    Press({50, 10});
    // The first move only turns the press into a drag and moves nothing. The content follows from
    // 30 onwards, so 60 gives 30 units and not 50.
    MoveTo({50, 30});
    MoveTo({50, 60});
    EXPECT_EQ(place(), 30); // from where the drag began
    EXPECT_GT(scroll->Velocity.y, 0);
    Release({50, 60});
    const float released = place();
    // Long enough for the glide to die away fully. The velocity then has to be exactly zero, not
    // merely small, or the list would go on changing without end.
    Pass(3);
    EXPECT_GT(place(), released + 20); // it went on
    EXPECT_EQ(scroll->Velocity, Vector2(0));
    EXPECT_NEAR(scroll->VerticalScrollbar->Value(), scroll->VerticalPosition(), 1e-5f);
    EXPECT_NEAR(told.back(), scroll->VerticalPosition(), 1e-5f);

    // Beyond the top it gives in less and less, and comes back exactly.
    scroll->SetVerticalPosition(1);
    EXPECT_EQ(place(), 0);
    Press({50, 90});
    MoveTo({50, 75});
    // The finger goes 175 units beyond where the drag began, yet the content has to follow by less
    // than 100: the pull grows ever stiffer.
    MoveTo({50, -100});
    EXPECT_LT(place(), -40);
    EXPECT_GT(place(), -100);
    Release({50, -100});
    Pass(2);
    EXPECT_NEAR(place(), 0, 1e-4f);

    // Clamped content doesn't give in at all, so the same kind of pull leaves it at 0.
    scroll->Movement = ScrollRect::EMovement::CLAMPED;
    Press({50, 90});
    MoveTo({50, 60});
    MoveTo({50, 10});
    EXPECT_NEAR(place(), 0, 1e-4f);
    Release({50, 10});
    Input::TurnWheel({0, -1});
    Input::Tell({PointerChange::EKind::MOVED, -1, {50, 50}});
    Draw();
    // One notch of the wheel is 40 units, and downwards raises the place.
    EXPECT_NEAR(place(), 40, 1e-4f);
    scroll->VerticalScrollbar->SetValue(0);
    // The lower end is at 300 - 100 = 200: the length of the content less what is seen of it.
    EXPECT_NEAR(place(), 200, 1e-3f);
    // Taken after the bar was set. The one call still to come shows that listeners are told in a
    // frame and not inside the setter.
    const size_t count = told.size();
    Pass(0.5);
    EXPECT_EQ(told.size(), count + 1); // once, and not again while it rests
}

// Under a camera the pointer has to be brought into the plane of the canvas first. The drag goes
// on by that even where the pointer no longer hits anything.
TEST_F(Controls, FollowAFingerThatLeavesTheirCanvas)
{
    mCanvas->Mode = Canvas::EMode::CAMERA;
    mCanvas->Camera = AddCamera();
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 100] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 900] } }] })");
    const RectTransform &content = object->Get<ScrollRect>()->Content->MakeRect();
    Draw();
    Press({50, 10});
    MoveTo({50, 30});
    MoveTo({50, 50});
    EXPECT_NEAR(content.AnchoredPosition().y, 20, 0.01f);
    // The drag began at 30, so a height of 60 gives 30 units; the way to the side counts for
    // nothing.
    MoveTo({150, 60}); // where nothing is
    EXPECT_NEAR(content.AnchoredPosition().y, 30, 0.01f);
    Release({150, 60});
}

// The whole content is a button. A touch that catches a gliding list is meant for the list, and
// only the next one, on a list at rest, may click.
TEST_F(Controls, ScrollRectsClickNothingWithATouchThatHaltsThem)
{
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 100] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 9000] },
                       "components": [{ "type": "Engine.Image" }, { "type": "Engine.Button" }] }] })");
    auto *scroll = object->Get<ScrollRect>();
    int clicks = 0;
    scroll->Content->Get<Button>()->OnClick.Add([&] { ++clicks; });
    Press({50, 10});
    MoveTo({50, 50});
    MoveTo({50, 90});
    Release({50, 90});
    Pass(0.1);
    // Makes sure that the list is really gliding, or the click after it would prove nothing.
    EXPECT_GT(scroll->Velocity.y, 100);
    Click({50, 50});
    EXPECT_EQ(scroll->Velocity, Vector2(0));
    EXPECT_EQ(clicks, 0);
    Click({50, 50});
    EXPECT_EQ(clicks, 1);
}

TEST_F(Controls, ScrollAsEveryHandExpects)
{
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 100] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content", "VerticalScrollbar": "@Bar" }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1], "SizeDelta": [400, 400] } },
                     { "name": "Bar", "rect": { "SizeDelta": [0, 0] }, "components": [{ "type": "Engine.Scrollbar", "Direction": "BOTTOM_TO_TOP" }] }] })");
    auto *scroll = object->Get<ScrollRect>();
    RectTransform &content = scroll->Content->MakeRect();
    const auto place = [&] { return content.AnchoredPosition(); };
    Draw();
    EXPECT_EQ(scroll->VerticalScrollbar->Value(), 1); // shown before anything has moved
    // The share that is seen: 100 of 400.
    EXPECT_EQ(scroll->VerticalScrollbar->Size(), 0.25f);

    // A second finger takes over, and the first one no longer counts: nothing jumps.
    Press({50, 20}, 0);
    MoveTo({50, 40}, 0);
    MoveTo({50, 50}, 0);
    EXPECT_EQ(place().y, 10);
    // The drag of the second finger begins at its move to 60, so it adds nothing to the 10 already
    // there. From then on 65 makes 15 and 70 makes 20, while the first finger moves in vain.
    Press({20, 80}, 1);
    MoveTo({20, 60}, 1);
    EXPECT_EQ(place().y, 10);
    MoveTo({50, 60}, 0);
    EXPECT_EQ(place().y, 10);
    MoveTo({20, 65}, 1);
    EXPECT_EQ(place().y, 15);
    Release({50, 60}, 0);
    MoveTo({20, 70}, 1);
    EXPECT_EQ(place().y, 20);
    Release({20, 70}, 1);
    scroll->StopMovement();

    // Caught while it is beyond its end, it stays under the finger.
    scroll->SetNormalizedPosition({0, 1});
    Press({50, 90});
    MoveTo({50, 70});
    MoveTo({50, 10});
    const float pulled = place().y;
    EXPECT_LT(pulled, -20);
    Release({50, 10});
    // Pressed again before it could spring back. The move to 9 makes a drag of it, and the pull so
    // far has to be taken over: dragging as if from the end would make the content jump.
    Press({50, 20});
    const float caught = place().y;
    MoveTo({50, 9});
    EXPECT_NEAR(place().y, caught, 10);
    MoveTo({50, 10});
    EXPECT_NEAR(place().y, caught, 10);
    Release({50, 10});
    Pass(2);
    EXPECT_TRUE(Same(place(), Vector2(0))) << place().x << ' ' << place().y;

    // The wheel goes on downwards, or to the right.
    Input::TurnWheel({1, 0});
    Draw();
    EXPECT_TRUE(Same(place(), Vector2(-40, 0))) << place().x << ' ' << place().y;
    // With only one way left to go, the list takes the vertical wheel for the horizontal way:
    // another 40 to the right.
    scroll->IsVertical = false;
    Input::TurnWheel({0, -1});
    Draw();
    EXPECT_TRUE(Same(place(), Vector2(-80, 0))) << place().x << ' ' << place().y;
    scroll->SetVerticalPosition(0); // by a script, also where the player can't
    EXPECT_EQ(place().y, 300);
    // A place that is no number has to be ignored. Once taken over, it would spread into each sum
    // made with it afterwards.
    scroll->SetVerticalPosition(std::nanf(""));
    EXPECT_EQ(place().y, 300);

    // Short content rests where its pivot is.
    scroll->IsVertical = true;
    content.SetSizeDelta({50, 50});
    Pass(2);
    EXPECT_TRUE(Same(place(), Vector2(0))) << place().x << ' ' << place().y;
    content.SetPivot({1, 0});
    Pass(2);
    // With its pivot at the lower right corner, the short content rests in that corner of the
    // view. Counted from the anchor at the upper left, this is 100 to the right and 100 down.
    EXPECT_TRUE(Same(place(), Vector2(100, -100))) << place().x << ' ' << place().y;
    EXPECT_EQ(scroll->NormalizedPosition(), Vector2(0, 1));

    // A bar that comes later moves it too.
    content.SetSizeDelta({400, 400});
    // The object already carries the vertical bar and gets a second one beside it. The list has to
    // begin listening to this one though it was absent when the list was switched on.
    scroll->HorizontalScrollbar = object->Transform().Child(1)->Owner().Add<Scrollbar>();
    Pass(2);
    scroll->HorizontalScrollbar->SetValue(0.5f);
    EXPECT_NEAR(scroll->HorizontalPosition(), 0.5f, 1e-4f);
}

// Covers the speed of a throw: how it is measured from the finger, how it fades, and what puts an
// end to it. The content is so long that the throws downwards don't reach its end.
TEST_F(Controls, ScrollRectsFlyAsTheyWereThrown)
{
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 100] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 90000] } }] })");
    auto *scroll = object->Get<ScrollRect>();
    RectTransform &content = scroll->Content->MakeRect();
    const auto place = [&] { return content.AnchoredPosition().y; };

    // The same way in the same time at any rate of frames, also where it turns at its end.
    for (const float speed : {2000.0f, -2000.0f})
        for (const double seconds : {0.1, 0.5, 1.0})
        {
            float places[2];
            for (int i : {0, 1})
            {
                // From 300 a speed of 2000 upwards would reach the top after 300 / 2000 = 0.15 s
                // if nothing slowed it, so the longer runs also cover the turn at the end.
                content.SetAnchoredPosition({0, 300});
                scroll->Velocity = {0, speed};
                // Half a second is 15 frames in the one run and 70 in the other. Dividing the time
                // by the count of frames gives both the same total.
                const int frames = int(std::round(seconds * (i == 0 ? 30 : 140)));
                for (int j = 0; j < frames; ++j) Frame::Run(seconds / frames);
                places[i] = place();
            }
            EXPECT_NEAR(places[0], places[1], 5) << speed << " after " << seconds;
        }

    const auto flick = [&]
    {
        Press({50, 10});
        MoveTo({50, 30});
        MoveTo({50, 50});
        MoveTo({50, 70});
        Release({50, 70});
        return scroll->Velocity.y;
    };
    content.SetAnchoredPosition({0, 300});
    const float once = flick();
    // Each move is 20 units; at 0.02 s a frame that makes 20 / 0.02 = 1000 a second. The margin
    // leaves room for how the speed is averaged.
    EXPECT_NEAR(once, 1000, 400); // as fast as the finger
    // A flick in the same direction while the list still flies builds upon the speed that is left.
    EXPECT_GT(flick(), once * 1.5f);
    Press({50, 10}); // held for a while, it has forgotten
    Pass(0.5);
    Release({50, 10});
    EXPECT_LT(flick(), once * 1.1f);
    // The wheel ends the flight left over from the last flick; after its own step the list stands
    // still.
    Input::TurnWheel({0, 1});
    Draw();
    const float turned = place();
    Pass(0.1);
    EXPECT_EQ(place(), turned);

    // Whoever stops before letting go wants to stay there.
    Press({50, 10});
    MoveTo({50, 40});
    MoveTo({50, 70});
    Pass(0.12);
    const float left = place();
    Release({50, 70});
    Pass(1);
    EXPECT_EQ(place(), left);

    // A finger that has moved and left within one long frame has thrown it all the same.
    Press({50, 10});
    MoveTo({50, 30});
    Input::Tell({PointerChange::EKind::MOVED, -1, {50, 90}});
    Input::Tell({PointerChange::EKind::RELEASED, -1, {50, 90}});
    // Both events are worked off in this one frame, so the release can't wait for a later frame to
    // measure the speed. From 30 to 90 in 0.1 s is still 600 a second.
    Frame::Run(0.1);
    EXPECT_GT(scroll->Velocity.y, 200);
    scroll->StopMovement();
    using enum PointerChange::EKind; // and if it has come in that frame, too
    for (const auto &[kind, height] : {std::pair(PRESSED, 10.0f), {MOVED, 60}, {MOVED, 88}, {RELEASED, 90}})
        Input::Tell({kind, -1, {50, height}});
    Frame::Run(0.1);
    // From 10 to 90 are 80 units within the 0.1 s of the frame, which makes 800.
    EXPECT_NEAR(scroll->Velocity.y, 800, 200);

    scroll->StopMovement();
    Press({50, 10}); // slowly, until that is just a drag
    Pass(0.5);
    for (const auto kind : {MOVED, RELEASED}) Input::Tell({kind, -1, {50, 22}});
    Frame::Run(0.02);
    // The time of holding counts too: 12 units over about 0.52 s are some 23 a second. Measured
    // over the last frame alone they would be 12 / 0.02 = 600, and the list would shoot off.
    EXPECT_LT(scroll->Velocity.y, 50);

    // Nor does it from where a script has sent it.
    flick();
    scroll->SetVerticalPosition(0.5f);
    const float sent = place();
    Pass(0.2);
    EXPECT_EQ(place(), sent);
    // Either way the place hardly changes or can't change at all, so a setter that returned early
    // upon an equal place would let the list fly on.
    for (const float length : {90000.0f, 60.0f}) // also where it is already, or once all of it is in view
    {
        scroll->Velocity = {0, 500};
        content.SetSizeDelta({0, length});
        scroll->SetVerticalPosition(scroll->VerticalPosition());
        EXPECT_EQ(scroll->Velocity.y, 0) << length;
    }
    content.SetSizeDelta({0, 90000});
    // Sent there under a finger, it stays there, and goes on with the finger.
    Press({50, 10});
    MoveTo({50, 30});
    scroll->SetVerticalPosition(1);
    Draw();
    EXPECT_EQ(place(), 0);
    MoveTo({50, 40});
    // The finger goes from 30 to 40, and these 10 units count from the new place, not from where
    // the drag began.
    EXPECT_NEAR(place(), 10, 0.01f);
    Release({50, 40});
    // The leap made by the script isn't the finger's speed and mustn't turn into a throw.
    EXPECT_LT(std::abs(scroll->Velocity.y), 1500);

    // A second finger that taps amid a drag doesn't make that faster.
    std::vector<float> speeds;
    for (const bool isTapped : {false, true})
    {
        scroll->StopMovement();
        Press({50, 10}, 0);
        for (const float height : {20.0f, 30.0f, 40.0f, 50.0f}) MoveTo({50, height}, 0);
        // The tap takes a press and a release. The other run makes two moves on the spot instead,
        // so that both spend their time alike and only the tap can make a difference.
        if (isTapped) Press({20, 50}, 1), Release({20, 50}, 1);
        else MoveTo({50, 50}, 0), MoveTo({50, 50}, 0);
        MoveTo({50, 60}, 0);
        MoveTo({50, 70}, 0);
        Release({50, 70}, 0);
        speeds.push_back(scroll->Velocity.y);
    }
    EXPECT_NEAR(speeds[0], speeds[1], 10);
}

// Two lists and a slider send each other to the same relative place whenever one changes, which
// makes a circle. The news has to die down in it without slowing, shaking or turning back
// whichever one is led by the finger.
TEST_F(Controls, ScrollRectsThatFollowEachOtherMoveAsOneDoesAlone)
{
    const auto add = [this](float aLeft, float aLength)
    {
        SceneObject *object = Add(
            R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [50, 100] },
            "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }],
            "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1] } }] })");
        object->MakeRect().SetAnchoredPosition({aLeft, 0});
        auto *scroll = object->Get<ScrollRect>();
        scroll->Content->MakeRect().SetSizeDelta({0, aLength});
        return scroll;
    };
    ScrollRect *const first = add(0, 100'000), *const second = add(50, 3000);
    second->Transform().SetLocalScale(Vector3(0.7371f)); // so that places in the world are rounded
    auto *slider = SceneObject::Make("Slider", &mCanvas->Transform())->Add<Slider>();
    // Notes the place after each move and once more after the glide: five values that can be
    // compared one by one with another throw. Three seconds let the glide end before the last one.
    const auto throwFromTop = [&](ScrollRect *aScroll)
    {
        std::vector<float> places;
        const auto note = [&] { places.push_back(aScroll->Content->MakeRect().AnchoredPosition().y); };
        aScroll->SetVerticalPosition(1);
        Pass(0.1);
        // 20 units in from the left edge, which lies on the list even when it is scaled down to
        // some 37 units of width.
        const float x = aScroll->Rect().AnchoredPosition().x + 20;
        Press({x, 10});
        for (const float y : {30.0f, 50.0f, 70.0f, 90.0f}) MoveTo({x, y}), note();
        Release({x, 90});
        Pass(3);
        note();
        return places;
    };
    // Taken before the listeners are added, as the measure for the coupled throws below.
    const std::vector<float> alone[] = {throwFromTop(first), throwFromTop(second)};
    for (const auto &places : alone) EXPECT_GT(places.back(), 400);

    first->OnChanged.Add(
        [=](Vector2 aPlace)
        {
            // What is passed on is the share between 0 and 1 and not the distance, so lists of
            // different length agree on both ends but move by different amounts.
            second->SetVerticalPosition(aPlace.y);
            slider->SetValue(aPlace.y);
        });
    second->OnChanged.Add([=](Vector2 aPlace) { first->SetVerticalPosition(aPlace.y); });
    slider->OnChanged.Add([=](float aPlace) { first->SetVerticalPosition(aPlace); });
    // Near 1 a float goes in steps of about 6e-8. Over a million units that is some 0.06 units, so
    // a place that is sent round the circle comes back slightly changed and mustn't be mistaken
    // for an order to go elsewhere.
    for (const float length : {150.0f, 3000.0f, 1'000'000.0f})
    {
        second->Content->MakeRect().SetSizeDelta({0, length});
        for (ScrollRect *scroll : {first, second})
        {
            // With 150 units seen through 100 it can go only 50, far less than the throw covers
            // when alone.
            if (scroll == second && length < 600) continue; // it has no room for that
            // The comparison serves as the index: 0 for the first list, 1 for the second. The
            // distance of a throw doesn't depend on the length, so the measure taken at 3000 also
            // holds for the longer content.
            const std::vector<float> places = throwFromTop(scroll), &wanted = alone[scroll == second];
            for (size_t i = 0; i < wanted.size(); ++i)
                EXPECT_NEAR(places[i], wanted[i], 0.2f) << i << ", " << length << ", " << (scroll == first);
            EXPECT_NEAR(first->VerticalPosition(), second->VerticalPosition(), 1e-3f);
            EXPECT_NEAR(first->VerticalPosition(), slider->Value(), 1e-4f);

            for (ScrollRect *sent : {first, second}) // also the one that only follows
            {
                scroll->Velocity = {0, 300};
                Pass(0.1);
                // An order from a script beats the glide, whichever of the two gets it. The half
                // second after it shows that the old speed doesn't carry either of them away
                // again.
                sent->SetVerticalPosition(0.5f);
                Pass(0.5);
                for (const ScrollRect *other : {first, second}) EXPECT_NEAR(other->VerticalPosition(), 0.5f, 1e-4f);
            }
        }
    }

    // Whoever sends one elsewhere leads both, though the other is in full flight.
    for (ScrollRect *scroll : {first, second})
        for (const bool isByWheel : {true, false})
        {
            first->SetVerticalPosition(0.9f);
            Pass(0.1);
            (scroll == first ? second : first)->Velocity = {0, 2000};
            // Puts the pointer on the list that is to lead, for the wheel goes to what lies under
            // it.
            MoveTo({scroll->Rect().AnchoredPosition().x + 20, 10});
            Pass(0.1);
            if (isByWheel) Input::TurnWheel({0, 1});
            else scroll->SetVerticalPosition(0.5f);
            Pass(0.02);
            // Read one frame after the order. Both lists have to stand at this very place later
            // on, so neither the flight nor an echo of it may win.
            const float place = scroll->VerticalPosition();
            Pass(0.5);
            for (const ScrollRect *other : {first, second}) EXPECT_NEAR(other->VerticalPosition(), place, 1e-4f);
        }

    // One that was sent elsewhere while it is hidden goes on to follow, and leads nobody back as it appears.
    second->Owner().SetActive(false);
    // This 1 hasn't been told yet when the list is hidden. If it were told on appearing, the
    // listener would send the first list to the top as well.
    second->SetVerticalPosition(1);
    first->SetVerticalPosition(0.4f);
    Pass(0.1);
    second->Owner().SetActive(true);
    Pass(0.1);
    for (const ScrollRect *other : {first, second}) EXPECT_NEAR(other->VerticalPosition(), 0.4f, 1e-4f);

    // Whoever drags one halts and leads both.
    for (ScrollRect *scroll : {first, second})
    {
        ScrollRect *const moving = scroll == first ? second : first;
        moving->Velocity = {0, 2000};
        Pass(0.1);
        const float x = scroll->Rect().AnchoredPosition().x + 20;
        Press({x, 10});
        Pass(0.2);
        MoveTo({x, 40});
        MoveTo({x, 70});
        // The finger stays down while the next half second passes, so the flight of the other list
        // mustn't creep back in beneath it.
        const float held = scroll->VerticalPosition();
        Pass(0.5);
        for (const ScrollRect *other : {first, second}) EXPECT_NEAR(other->VerticalPosition(), held, 1e-4f);
        Release({x, 70});
    }

    // Pulled beyond their end, both stay under the finger, and come back together.
    second->Content->MakeRect().SetSizeDelta({0, 100'000});
    // Both lists get the same length and scale here, so that a pull beyond the end is equally many
    // units in each and can be compared directly.
    second->Transform().SetLocalScale(Vector3(1));
    for (ScrollRect *scroll : {first, second})
    {
        scroll->SetVerticalPosition(1);
        Pass(0.1);
        const float x = scroll->Rect().AnchoredPosition().x + 20;
        const auto expectBoth = [&](float aLeast, float aMost)
        {
            // Turned round, so that it is positive for content pulled down beyond its top.
            const float place = -scroll->Content->MakeRect().AnchoredPosition().y;
            EXPECT_GT(place, aLeast);
            EXPECT_LT(place, aMost);
            for (const ScrollRect *other : {first, second})
                EXPECT_NEAR(-other->Content->MakeRect().AnchoredPosition().y, place, 0.5f) << (scroll == first);
        };
        Press({x, 90});
        MoveTo({x, 50});
        MoveTo({x, 20});
        Pass(0.5);
        // The drag begins at 50, so the finger pulls by 30. The content gives in to part of that
        // and has to stay there while the finger rests.
        expectBoth(10, 30);
        Release({x, 20});
        Pass(0.04);
        expectBoth(2, 14);
        Pass(1);
        expectBoth(-1, 1);
    }
}

// The listener doesn't pass on places below 0.5, so the follower often stands elsewhere than its
// leader. Since nothing leads back, the leader has to go its way undisturbed. Each list takes each
// part once.
TEST_F(Controls, ScrollRectsThatFollowOneWayLeaveTheirLeaderAlone)
{
    const auto add = [this](float aLeft)
    {
        SceneObject *object = Add(
            R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [50, 100] },
            "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }],
            "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 50000] } }] })");
        object->MakeRect().SetAnchoredPosition({aLeft, 0});
        return object->Get<ScrollRect>();
    };
    ScrollRect *const lists[] = {add(0), add(50)};
    for (ScrollRect *leader : lists)
    {
        // The comparison gives 1 for the first list as leader and 0 for the second, which picks
        // the other one.
        ScrollRect *const follower = lists[leader == lists[0]];
        const auto lead = [=](Vector2 aPlace) { follower->SetVerticalPosition(std::max(aPlace.y, 0.5f)); };
        // The second round swaps the parts. With the listeners of the first one left in place, the
        // lists would lead each other.
        leader->OnChanged.Clear();
        follower->OnChanged.Clear();
        leader->OnChanged.Add(lead);
        // A window that opens sends all its lists somewhere.
        follower->SetVerticalPosition(0.9f);
        leader->SetVerticalPosition(0.7f);
        Pass(0.04);
        EXPECT_NEAR(follower->VerticalPosition(), 0.7f, 1e-4f);
        EXPECT_NEAR(leader->VerticalPosition(), 0.7f, 1e-4f);

        // A touch on it is a click, though the other one is in full flight.
        leader->SetVerticalPosition(0.9f);
        leader->Velocity = {0, 2000};
        Pass(0.3);
        int clicks = 0;
        auto *button = follower->Owner().Add<Button>();
        button->OnClick.Add([&] { ++clicks; });
        // The follower does move, but not by a flight of its own. The touch therefore has nothing
        // to halt and counts as a click, and the leader flies on.
        Click({follower->Rect().AnchoredPosition().x + 20, 50});
        EXPECT_EQ(clicks, 1);
        EXPECT_GT(leader->Velocity.y, 500);
        DestroyNow(button);
        leader->StopMovement();

        // It goes where it is sent as it is shown, though it was put elsewhere before.
        follower->Owner().SetActive(false);
        follower->SetVerticalPosition(0.6f);
        leader->OnChanged.Clear();
        // This listener is added before the one that leads, so the follower is switched on and
        // then sent to 0.8 within the same news. The 0.6 from before mustn't come through
        // afterwards.
        leader->OnChanged.Add([=](Vector2) { follower->Owner().SetActive(true); });
        leader->OnChanged.Add(lead);
        leader->SetVerticalPosition(0.8f);
        Pass(0.1);
        EXPECT_NEAR(follower->VerticalPosition(), 0.8f, 1e-4f);
        // Held beyond the end, it stays there with the finger's, and comes back with it.
        for (ScrollRect *scroll : lists) scroll->SetVerticalPosition(1);
        const float x = leader->Rect().AnchoredPosition().x + 20;
        const auto apart = [&]
        {
            return std::abs(leader->Content->MakeRect().AnchoredPosition().y -
                            follower->Content->MakeRect().AnchoredPosition().y);
        };
        Press({x, 90});
        for (const float y : {50.0f, 20.0f}) MoveTo({x, y});
        for (const double seconds : {0.1, 0.3, 0.0})
        {
            Pass(seconds);
            EXPECT_LT(leader->Content->MakeRect().AnchoredPosition().y, -10);
            EXPECT_LT(apart(), 0.1f);
        }
        Release({x, 20});
        // Looks after each single frame for 0.6 s, as the two could part on the way back and still
        // meet at the end.
        for (int i = 0; i < 30; ++i)
        {
            Pass(0.02);
            EXPECT_LT(apart(), 0.1f);
        }
    }
}

TEST_F(Controls, ScrollRectsKeepTheirPlaceWhileTheirWindowIsScaledToNothing)
{
    SceneObject *object = Add(
        R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "SizeDelta": [50, 100] },
        "components": [{ "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 5000] } }] })");
    auto *scroll = object->Get<ScrollRect>();
    scroll->SetVerticalPosition(0.3f);
    // Lets the news of the 0.3 go out before anybody listens, so that the count starts with the
    // scaling.
    Pass(0.1);
    int told = 0;
    scroll->OnChanged.Add([&](Vector2) { ++told; });
    // At a scale of zero the view has no size in the world. Measured there, the whole content
    // would seem out of place, or a division by zero would come of it; the place has to be kept
    // and nothing told.
    object->Transform().SetLocalScale(Vector3(0));
    Pass(0.5);
    EXPECT_NEAR(scroll->VerticalPosition(), 0.3f, 1e-4f);
    EXPECT_EQ(told, 0);
    scroll->SetVerticalPosition(0.6f); // as scripts do before a window pops up
    object->Transform().SetLocalScale(Vector3(1));
    // Read without a frame in between: the order was carried out while the scale was still zero.
    EXPECT_NEAR(scroll->VerticalPosition(), 0.6f, 1e-4f);
}

// A row that goes sideways fills a page that goes up and down. Each gets the drags of its own
// direction, though the row lies on top and is hit first.
TEST_F(Controls, ScrollRectsInsideOthersLeaveThemWhatRunsTheirWay)
{
    SceneObject *page =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 100] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 9000] }, "children": [
            { "name": "Row", "rect": { "SizeDelta": [100, 9000] },
              "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content/Row/Items", "IsVertical": false }],
              "children": [{ "name": "Items", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1], "SizeDelta": [900, 50] } }] }] }] })");
    auto *outer = page->Get<ScrollRect>();
    auto *inner = outer->Content->GetBelow<ScrollRect>();
    const auto places = [&] {
        return Vector2(inner->Content->MakeRect().AnchoredPosition().x,
                       outer->Content->MakeRect().AnchoredPosition().y);
    };
    const auto drag = [&](const Vector2 &aWay)
    {
        Press({50, 50});
        // Goes half of the way first. This is the move that makes a drag of the press, so its
        // direction decides which of the two lists gets it.
        MoveTo(Vector2(50, 50) + aWay * 0.5f);
        MoveTo(Vector2(50, 50) + aWay);
        Release(Vector2(50, 50) + aWay);
    };
    drag({-40, 10});
    EXPECT_LT(places().x, -15);
    EXPECT_EQ(places().y, 0);
    inner->StopMovement();
    const float across = places().x;
    drag({10, 40});
    EXPECT_EQ(places().x, across);
    EXPECT_GT(places().y, 15);
    // The press hits the row, but the page behind it is the one that still glides, and it has to
    // halt as well.
    Press({50, 50}); // halts the page too
    const float up = places().y;
    Pass(0.1);
    EXPECT_EQ(places().y, up);
    Release({50, 50});
    // The row can't go up and down and leaves this notch to the page, which moves by 40. A list
    // without another one around it would take it for its own way instead.
    Input::TurnWheel({0, -1});
    Draw();
    EXPECT_EQ(places(), Vector2(across, up + 40));
}

TEST_F(Controls, OpenAListToChooseFrom)
{
    SceneObject *object = Add(
        R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [60, 20], "AnchoredPosition": [0, 60] },
        "components": [{ "type": "Engine.Image" },
                       { "type": "Engine.Dropdown", "Value": 1, "Options": [{ "Text": "calm" }, { "Text": "windy" }, { "Text": "storm" }],
                         "Template": "@List", "Caption": "@Caption", "ItemText": "@List/Item/Text" }],
        "children": [
          { "name": "Caption", "components": [{ "type": "Engine.Label" }] },
          { "name": "List", "active": false, "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 1], "SizeDelta": [60, 60] },
            "components": [{ "type": "Engine.VerticalGroup" }],
            "children": [{ "name": "Item", "rect": { "SizeDelta": [60, 15] },
                           "components": [{ "type": "Engine.Image" }, { "type": "Engine.Toggle" }],
                           "children": [{ "name": "Text", "components": [{ "type": "Engine.Label", "IsTarget": false }] }] }] }] })");
    auto *dropdown = object->Get<Dropdown>();
    std::vector<int32_t> chosen;
    SceneObject *next = SceneObject::Make("Next");
    dropdown->OnChanged.Add(
        [&](int32_t aValue)
        {
            chosen.push_back(aValue);
            // Selects something else from within the news of the choice. Closing the list comes
            // with it, and mustn't give the selection back to the dropdown afterwards.
            EventSystem::Current()->Select(next);
        });
    EXPECT_EQ(dropdown->Caption->Text(), "windy");
    Click({10, 70});
    EXPECT_TRUE(dropdown->IsOpen());
    // The list hangs from the lower edge of the box, at 60. Its items are 15 high, so the third
    // one reaches from 30 to 45 below that, with 37 about in its middle.
    Click({10, 60 - 37}); // the third
    EXPECT_EQ(chosen, (std::vector{2}));
    EXPECT_EQ(EventSystem::Current()->Selected(), next) << "as a field where the player goes on";
    EXPECT_EQ(dropdown->Caption->Text(), "storm");
    EXPECT_FALSE(dropdown->IsOpen());
    Click({10, 70});
    Click({150, 20}); // beside it
    EXPECT_FALSE(dropdown->IsOpen());
    EXPECT_EQ(chosen.size(), 1u);
    Draw();
    // While the list is open, an object of this name catches the clicks beside it. It has to be
    // gone once the list is closed, or nothing behind it could be pressed any more.
    EXPECT_EQ(SceneObject::Find("Blocker"), nullptr);

    // Near the lower edge it opens upwards; the page's own layers are the list's too.
    object->SetLayer(5);
    object->Add<Canvas>()->SetSortedAlone(true);
    object->Add<GraphicRaycaster>();
    object->Get<Canvas>()->SetSortingLayer("Default");
    dropdown->Template->MakeRect().SetAnchoredPosition({0, 0});
    object->MakeRect().SetAnchoredPosition({0, 10});
    Click({10, 15});
    ASSERT_TRUE(dropdown->IsOpen());
    // The box now reaches from 10 to 30. Three items need 45 units and below it there are only 10,
    // so the list stands on the upper edge, with its lowest corner at 30.
    EXPECT_NEAR(object->GetBelow<VerticalGroup>()->Rect().Corners()[0].y, 30, 0.01f);
    EXPECT_EQ(object->GetBelow<VerticalGroup>()->Owner().Layer(), 5);
    dropdown->SetEnabled(false); // with the list open
    Draw();
    EXPECT_EQ(SceneObject::Find("Blocker"), nullptr);
}

TEST_F(Controls, TakeDownWhatIsWritten)
{
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 20] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.RectMask" },
                       { "type": "Engine.InputField", "Label": "@Text", "Placeholder": "@Hint" }],
        "children": [{ "name": "Hint", "components": [{ "type": "Engine.Label", "Text": "name?" }] },
                     { "name": "Text", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                       "components": [{ "type": "Engine.Label", "Size": 14, "Wraps": false, "IsTarget": false }] }] })");
    auto *field = object->Get<InputField>();
    std::vector<std::string> ended;
    field->OnEndEdit.Add([&](const std::string &aText) { ended.push_back(aText); });
    // Nobody has clicked the field yet, so text that is typed doesn't reach it.
    Type("unheard");
    EXPECT_EQ(field->Text(), "");
    EXPECT_TRUE(field->Placeholder->Enabled());
    Click({10, 10});
    Type("Ann 船长");
    EXPECT_EQ(field->Text(), "Ann 船长");
    EXPECT_FALSE(field->Placeholder->Enabled());
    Hit(EKey::LEFT);
    // Takes away the whole letter before the caret, though it has several bytes in UTF-8. Stepping
    // by bytes would leave broken text here.
    Hit(EKey::BACKSPACE);
    EXPECT_EQ(field->Text(), "Ann 长");
    Hit(EKey::HOME);
    // With shift held the caret draws a selection after it. Two steps from the start take "An",
    // which is then cut and pasted again at the end.
    Hit(EKey::RIGHT, true);
    Hit(EKey::RIGHT, true);
    Hit(EKey('X'), false, true);
    EXPECT_EQ(field->Text(), "n 长");
    Hit(EKey::END);
    Hit(EKey('V'), false, true);
    EXPECT_EQ(field->Text(), "n 长An");
    Hit(EKey('A'), false, true);
    // Replaces the selected text. What a player writes has to be shown letter by letter, so the
    // label must not read it as markup.
    Type("<b>");
    EXPECT_EQ(field->Label->Text(), "<b>");
    EXPECT_FALSE(field->Label->HasMarkup());

    // A long text moves along with the caret, which stays in the field.
    Type(" and a text that is far too long for it");
    Draw();
    // The caret stands before the character of this index. After the last letter this is the entry
    // for the end of the text, so the layout has one more than there are letters.
    const TextLayout::Character caret = field->Label->Layout().Characters()[size_t(field->CaretPlace())];
    const float x = field->Label->Transform().PointToWorld({caret.Position, 0}).x;
    EXPECT_NEAR(x, 100, 1);
    // Goes back to the text from before the writing began, which was empty, and ends the writing.
    Hit(EKey::ESCAPE);
    EXPECT_EQ(field->Text(), "");
    EXPECT_FALSE(field->IsWriting());

    // Each row has what is typed and what is left of it: a minus counts only in front, a point or
    // an @ only once, and a letter that doesn't fit is dropped without losing those after it.
    const std::tuple<InputField::EKind, const char *, const char *> kinds[] = {
        {InputField::EKind::INTEGER, "a-1-2.5", "-125"},     {InputField::EKind::DECIMAL, "-1.2.5x", "-1.25"},
        {InputField::EKind::ALPHANUMERIC, "a b_1船", "ab1"}, {InputField::EKind::EMAIL, "a@b c@d.org", "a@bcd.org"},
        {InputField::EKind::PIN, "1a2\n3", "123"},
    };
    for (const auto &[kind, typed, text] : kinds)
    {
        field->Kind = kind;
        field->SetText("");
        field->Activate();
        Type(typed);
        EXPECT_EQ(field->Text(), text);
        Hit(EKey::ENTER);
        EXPECT_EQ(ended.back(), text);
    }
    // The last kind was PIN, so the label hides the three digits while Text() still gives them.
    EXPECT_EQ(field->Label->Text(), "***");
    field->Kind = InputField::EKind::STANDARD;
    // The limit counts characters and not bytes: the first one alone has three bytes in UTF-8, yet
    // two more fit in after it. The fourth is dropped.
    field->CharacterLimit = 3;
    field->SetText("");
    field->OnValidate = [](const std::string &, int32_t, int32_t aCharacter)
    { return aCharacter == 'a' ? 'b' : aCharacter; };
    field->Activate();
    Type("海aab");
    EXPECT_EQ(field->Text(), "海bb");
    // A click elsewhere ends the writing just as Enter does, and the listeners are told.
    Click({150, 50});
    EXPECT_EQ(ended.back(), "海bb");

    // It may begin while nobody can press anything, as a page is on its way.
    EventSystem *events = EventSystem::Current();
    events->SetEnabled(false);
    field->SetText("");
    field->Activate();
    Pass(0.1);
    events->SetEnabled(true);
    Pass(0.1);
    Type("c");
    Hit(EKey::ENTER);
    EXPECT_EQ(ended.back(), "c");
}

TEST_F(Controls, KeepTheCaretInSight)
{
    const auto add = [&](float aY, const char *aAnchor)
    {
        return Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 40], "AnchoredPosition": [0, )" +
                   std::to_string(aY) + R"(] },
            "components": [{ "type": "Engine.Image" }, { "type": "Engine.RectMask" }, { "type": "Engine.InputField", "Label": "@Text" }],
            "children": [{ "name": "Text", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                           "components": [{ "type": "Engine.Label", "Size": 14, "Anchor": ")" +
                   std::string(aAnchor) + R"(", "IsTarget": false }] }] })")
            ->Get<InputField>();
    };
    InputField *field = add(0, "MIDDLE_LEFT");
    // Gives the lower end of the caret in the world. The graphic is there only while the field is
    // written in, so this may be called only then.
    const auto caret = [](const InputField *aField)
    {
        const auto *graphic = aField->Owner().GetBelow<InputCaret>();
        return graphic->Transform().PointToWorld({graphic->Caret->Position, 0});
    };
    Click({50, 20});
    EXPECT_NEAR(caret(field).x, 0, 1.5f); // of an empty text: where the first letter will be
    // A line is about 17 high and centred on 20, so it begins near 20 - 17 / 2 = 11.5.
    EXPECT_NEAR(caret(field).y, 12, 3);

    // Of a text that has become shorter, as much is seen as there is room for.
    Type("as long a text as nobody needs");
    EXPECT_LT(field->Label->Shift().x, -50);
    // Sizes that change by a unit or less: the first drawing has to find the final shift. If the
    // second one moved the text again, it would tremble while a window is resized.
    for (const float width : {100.5f, 101.0f, 100.0f})
    {
        field->Owner().MakeRect().SetSizeDelta({width, 40});
        Draw();
        const Vector2 shift = field->Label->Shift();
        Draw();
        EXPECT_EQ(field->Label->Shift(), shift) << width;
    }
    for (int i = 0; i < 3; ++i) Hit(EKey::BACKSPACE);
    // The text moves to the right as it gets shorter, so the caret stays at the edge instead of
    // leaving a gap there.
    EXPECT_NEAR(caret(field).x, 99, 1.5f);
    field->SetText("ab");
    Draw();
    EXPECT_EQ(field->Label->Shift(), Vector2(0));

    // Several lines move up.
    field->IsMultiline = true;
    field->SetText("");
    field->Label->SetWraps(true);
    for (int i = 0; i < 6; ++i)
    {
        Type("line");
        Hit(EKey::ENTER);
    }
    // Six times four letters and a line break. The caret now stands on the empty seventh line.
    EXPECT_EQ(field->CaretPlace(), 30);
    EXPECT_NEAR(caret(field).y, 0, 1);
    Hit(EKey::UP);
    Hit(EKey::END);
    // One line up is the sixth, which begins after 5 * 5 = 25 characters and ends at 29. Selecting
    // it back to its start gives one rectangle, as it lies within one line.
    EXPECT_EQ(field->CaretPlace(), 29);
    Hit(EKey::HOME, true);
    EXPECT_EQ(field->CaretPlace(), 25);
    EXPECT_EQ(field->Owner().GetBelow<InputCaret>()->Selection.size(), 1u);
    // One more than the way from the sixth line to the first, so the last one has nowhere to go.
    // The text has to come down again until the first line is in view.
    for (int i = 0; i < 6; ++i) Hit(EKey::UP);
    EXPECT_NEAR(caret(field).y, 40 - 17, 2);

    // What may not be written leaves the selection alone.
    field->Kind = InputField::EKind::INTEGER;
    field->SetText("-12");
    field->SelectAll();
    Type("x");
    EXPECT_EQ(field->Text(), "-12");
    // Drops the selection and puts the caret at its start, before the minus, where no digit may
    // stand.
    Hit(EKey::LEFT);
    Type("5");
    EXPECT_EQ(field->Text(), "-12");

    // From one field to the next, also by whoever hears of the first one's end.
    InputField *second = add(50, "UPPER_LEFT");
    // Kept under a name, because Remove needs the same delegate to take the listener away again.
    const Delegate<void(std::string)> next = [&](const std::string &) { second->Activate(); };
    field->OnEndEdit.Add(next);
    field->IsMultiline = false;
    // The first field is still ending when its listener starts the second. Ending mustn't then
    // switch off the writing that has just begun elsewhere.
    Hit(EKey::ENTER);
    EXPECT_TRUE(second->IsWriting());
    Type("second");
    EXPECT_EQ(second->Text(), "second");
    EXPECT_EQ(field->Owner().GetBelow<InputCaret>(), nullptr);
    field->OnEndEdit.Remove(next);
    Click({10, 10});
    EXPECT_TRUE(field->IsWriting() && !second->IsWriting());

    // A button that is selected by the same Enter waits for another one.
    int pressed = 0;
    auto *send = AddImage({150, 50}, {20, 20}, {1, 1, 1})->Owner().Add<Button>();
    send->OnClick.Add([&] { ++pressed; });
    const Delegate<void(std::string)> choose = [&](const std::string &)
    { EventSystem::Current()->Select(&send->Owner()); };
    field->OnEndEdit.Add(choose);
    // The listener selects the button within the frame of this Enter. The button mustn't take the
    // same stroke for a press, so it counts only the next one.
    Hit(EKey::ENTER);
    EXPECT_EQ(pressed, 0);
    Hit(EKey::ENTER);
    EXPECT_EQ(pressed, 1);
    field->OnEndEdit.Remove(choose);
    field->Activate();

    // A pasted book doesn't stop the game.
    field->Kind = InputField::EKind::STANDARD;
    Input::SetClipboard(std::string(100'000, 'x'));
    Hit(EKey('V'), false, true);
    // The old text stays in front of what is pasted, so the caret ends beyond the 100,000.
    EXPECT_GT(field->CaretPlace(), 100'000);
    DestroyNow(&field->Owner()); // while it is written in
    Draw();
}

// Listeners destroy the control that is just telling them. Each control has to leave its event
// without touching itself again, and the input that comes after finds nothing there.
TEST_F(Controls, MayEndInsideTheirOwnEvents)
{
    const std::string rect =
        R"("rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 20] })";
    const auto add = [&](const std::string &aControl)
    {
        // The argument continues the JSON from within the name of the type: it closes that string
        // itself and may add further fields, such as the link to the part.
        return Add("{" + rect + R"(, "components": [{ "type": "Engine.Image" }, { "type": "Engine.)" + aControl +
                   R"( }], "children": [{ "name": "Part", )" + rect +
                   R"(, "components": [{ "type": "Engine.Label", "IsTarget": false }] }] })");
    };
    // Takes arguments of any kind and number, so the same function suits a click, a value and a
    // text. The object is held by value, since the listener outlives this call.
    const auto end = [](SceneObject *aObject) { return [aObject](auto &&...) { DestroyNow(aObject); }; };

    SceneObject *object = add(R"(Button")");
    object->Get<Button>()->OnClick.Add(end(object));
    Click({10, 10});

    object = add(R"(Toggle", "Mark": "@Part")");
    object->Get<Toggle>()->OnChanged.Add(end(object));
    Click({10, 10});

    object = add(R"(Slider", "Handle": "@Part")");
    object->Get<Slider>()->OnChanged.Add(end(object));
    Press({50, 10});
    MoveTo({60, 10});
    // Whichever of these steps changes the value first takes the slider away; the ones after it go
    // on without it, as a finger would.
    Release({60, 10});

    for (const bool isAtEnd : {false, true})
    {
        object = add(R"(InputField", "Label": "@Part")");
        auto *field = object->Get<InputField>();
        (isAtEnd ? field->OnEndEdit : field->OnChanged).Add(end(object));
        // In the one round the field goes at the first change and Enter meets nothing; in the
        // other it lives until Enter ends the writing.
        Click({10, 10});
        Type("ab");
        Hit(EKey::ENTER);
    }

    object = add(R"(ScrollRect", "Content": "@Part")");
    // Only the content is destroyed here. The list lives on without it and has to bear the rest of
    // the drag, some frames and an order to go elsewhere.
    object->Get<ScrollRect>()->OnChanged.Add(end(&object->Transform().Child(0)->Owner()));
    object->Transform().Child(0)->AsRect()->SetSizeDelta({400, 400});
    Press({50, 10});
    MoveTo({80, 15});
    MoveTo({20, 15});
    Release({20, 15});
    Pass(0.1);
    object->Get<ScrollRect>()->SetNormalizedPosition({0, 0});
    EXPECT_EQ(object->Transform().ChildCount(), 0);
    DestroyNow(object);
    Draw();
    // Everything that stood at this place has been destroyed, so nothing may still be registered
    // there as a target.
    EXPECT_TRUE(EventSystem::Hits({10, 10}).empty());
}

TEST_F(Controls, HoldTheirTextsOnAnyScreen)
{
    // A label that is as wide as its text shows all of it, also once its letters have another size in pixels.
    auto *scaler = mCanvas->Owner().Add<CanvasScaler>();
    scaler->Reference = {200, 100};
    SceneObject *object = Add(R"({ "components": [{ "type": "Engine.Label", "Text": "all hands on deck", "Size": 11 },
        { "type": "Engine.ContentFitter", "Width": "PREFERRED", "Height": "PREFERRED" }] })");
    for (const int32_t width : {200, 290, 350, 410, 260, 230})
    {
        // The height keeps the ratio of the reference, so the scale is width / 200: 290 gives 1.45
        // and 230 gives 1.15. Such scales round the widths of letters, by which a text could just
        // miss fitting into its own width.
        mSurface->Resize(width, width / 2);
        // Drawn twice, so that the fitter and the label have settled on the new scale before the
        // check.
        for (int i = 0; i < 2; ++i) Draw();
        // Fourteen letters and three spaces. A word that no longer fitted would be missing from
        // the count.
        EXPECT_EQ(object->Get<Label>()->Layout().Quads().size(), 17u) << width;
    }
}
