/*
 * Checks which objects hear of a pointer, in which order, and what happens when a listener changes
 * the page in the middle of an event. Hearer and Dragger write the name of their object and a word
 * into one shared list, while the tests press, move and release through Desk. Heard hands that
 * list over and empties it, so an expectation covers only what came since the last call. The order
 * of calls in a test therefore matters, as does where the mouse was left.
 */
#include "Desk.h"

#include "engine/core/Describe.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollRect.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
std::vector<std::string> heard;

/// Writes down what its object hears, with the object's name.
class Hearer : public Component,
               public IPointerDown,
               public IPointerUp,
               public IPointerClick,
               public IPointerEnter,
               public IPointerExit
{
public:
    void OnPointerDown(PointerEvent &) override { Write("down"); }
    // When false, the press goes on to the objects above, after this one has heard it.
    bool TakesPointer() const override { return TakesPress; }
    void OnPointerUp(PointerEvent &) override { Write("up"); }
    void OnPointerClick(PointerEvent &) override { Write("click"); }
    void OnPointerEnter(PointerEvent &) override { Write("enter"); }
    void OnPointerExit(PointerEvent &) override { Write("exit"); }

    bool TakesPress = true;
    /// Done once, when it hears that.
    std::string When;
    // Has to be set whenever When is, since calling an empty function throws.
    std::function<void()> Do;

private:
    void Write(const char *aWhat)
    {
        heard.push_back(Name() + " " + aWhat);
        // Swaps in a function that does nothing before the call, so a nested event can't run the
        // deed twice. The deed runs from the value swapped out, which lives on even if it destroys
        // this component.
        if (When == aWhat) std::exchange(Do, [] {})();
    }
};
class Dragger : public Component, public IBeginDrag, public IDrag, public IEndDrag, public IDrop
{
public:
    /// Takes its drags.
    Ref<SceneObject> To;

    // With To set, passes the drag on: the event names the new object as the dragged one, and that
    // object is told of the beginning too, as it would otherwise hear only the rest.
    void OnBeginDrag(PointerEvent &aEvent) override
    {
        heard.push_back(Name() + " begin");
        if (!To) return;
        aEvent.Dragged = To;
        To->Tell<&IBeginDrag::OnBeginDrag>(aEvent);
    }
    void OnDrag(PointerEvent &aEvent) override
    {
        // Writes only the horizontal way since the last move, cut to a whole number.
        heard.push_back(Name() + " drag " + std::to_string(int(aEvent.Delta.x)));
    }
    void OnEndDrag(PointerEvent &) override { heard.push_back(Name() + " end"); }
    void OnDrop(PointerEvent &) override { heard.push_back(Name() + " drop"); }
};
const auto listener = Describe<Hearer, Component>("Test.Hearer");
const auto dragger = Describe<Dragger, Component>("Test.Dragger");

using Lines = std::vector<std::string>;

class Pointers : public Desk
{
protected:
    Pointers() { heard.clear(); }
    ~Pointers() override { MoveTo({-1, -1}); } // the mouse is the same for all tests

    // Hides the Add of Desk that takes a description. The names matter, as they stand in the
    // expected lines.
    Image *Add(const char *aName, Vector2 aPosition, Vector2 aSize, Transform *aParent = nullptr)
    {
        Image *image = AddImage(aPosition, aSize, {1, 1, 1}, aParent);
        image->Owner().SetName(aName);
        return image;
    }
    static Lines Heard() { return std::exchange(heard, {}); }
};
}

TEST_F(Pointers, GoToTheNearestObjectThatHandlesThem)
{
    Image *outer = Add("outer", {0, 0}, {50, 50}), *inner = Add("inner", {10, 10}, {20, 20}, &outer->Transform());
    outer->Owner().Add<Hearer>();
    // The inner image is hit but has no listener yet, so the outer one gets the events.
    Press({15, 15});
    EXPECT_EQ(Heard(), (Lines{"outer enter", "outer down"}));
    Release({15, 15});
    EXPECT_EQ(Heard(), (Lines{"outer up", "outer click"}));

    inner->Owner().Add<Hearer>();
    MoveTo({60, 60});
    MoveTo({15, 15});
    // The inner object had been entered before its listener was added, so the listener hears the
    // exit without an enter.
    EXPECT_EQ(Heard(), (Lines{"inner exit", "outer exit", "inner enter", "outer enter"}));
    MoveTo({40, 40}); // out of the inner one, which is still in the outer one
    EXPECT_EQ(Heard(), (Lines{"inner exit"}));

    // Released elsewhere, it is no click. What comes in one frame counts in its order.
    Input::Tell({PointerChange::EKind::PRESSED, -1, {15, 15}});
    Release({40, 40});
    EXPECT_EQ(Heard(), (Lines{"inner enter", "inner down", "inner exit", "inner up"}));
    // A finger enters and leaves on its own account: the outer object hears both, though the mouse
    // is still over it.
    Input::Tell({PointerChange::EKind::PRESSED, 3, {15, 15}});
    Release({15, 15}, 3);
    EXPECT_EQ(Heard(), (Lines{"inner enter", "outer enter", "inner down", "inner up", "inner click", "inner exit",
                              "outer exit"}));
}

TEST_F(Pointers, TellAllWhoLeaveAPressToOthers)
{
    Transform *above = nullptr;
    for (const char *name : {"page", "fleet", "ship", "plate"})
    {
        Image *image = Add(name, {0, 0}, {50, 50}, above);
        above = &image->Transform();
        // The page takes presses, as its parent has no Hearer, and so does the fleet by its
        // letter. Ship and plate leave them to others.
        image->Owner().Add<Hearer>()->TakesPress = name[0] == 'f' || !above->Parent()->Owner().Get<Hearer>();
    }
    MoveTo({15, 15});
    Heard();
    Press({15, 15});
    // The press climbs until the fleet takes it, so the page hears nothing.
    EXPECT_EQ(Heard(), (Lines{"plate down", "ship down", "fleet down"}));
    Release({15, 15});
    // Only the one who took the press hears its end, but the click goes to the nearest object.
    EXPECT_EQ(Heard(), (Lines{"fleet up", "plate click"}));
}

TEST_F(Pointers, DragWhatIsAboveAndLetGoOfTheButton)
{
    Image *list = Add("list", {0, 0}, {100, 50}), *button = Add("button", {10, 10}, {20, 20}, &list->Transform());
    list->Owner().Add<Dragger>();
    button->Owner().Add<Hearer>();
    Add("basket", {150, 0}, {50, 50})->Owner().Add<Dragger>();
    Press({15, 15});
    // Five units are too few to begin a drag; the next move, 25 from the press, is enough.
    MoveTo({20, 15});
    EXPECT_EQ(Heard(), (Lines{"button enter", "button down"}));
    MoveTo({40, 15});
    // The drag of 20 counts from the last move at 20, not from the press at 15. The button is let
    // go as soon as the list begins, so no click follows.
    EXPECT_EQ(Heard(), (Lines{"button exit", "list begin", "button up", "list drag 20"}));
    MoveTo({160, 20});
    Release({160, 20});
    // The object under the pointer hears the drop before the dragged one hears the end.
    EXPECT_EQ(Heard(), (Lines{"list drag 120", "basket drop", "list end"}));
}

TEST_F(Pointers, ClickNothingAsTheySwipeOverAListThatIsSwitchedOff)
{
    Image *list = Add("list", {0, 0}, {100, 50}), *button = Add("button", {0, 0}, {80, 50}, &list->Transform());
    list->Owner().Add<ScrollRect>()->SetEnabled(false);
    button->Owner().Add<Hearer>();
    Press({15, 15});
    MoveTo({20, 15});
    Release({20, 15});
    EXPECT_EQ(Heard(), (Lines{"button enter", "button down", "button up", "button click"}));
    // Goes 45 away and comes back before the release. That costs the click, even though no drag
    // was taken and the pointer ends on the button.
    Press({15, 15});
    MoveTo({60, 15});
    MoveTo({20, 15});
    Release({20, 15});
    EXPECT_EQ(Heard(), (Lines{"button down", "button up"}));
    // When the pressed object is also the dragged one, it keeps its click, and the drop falls on
    // itself.
    button->Owner().Add<Dragger>(); // takes drags itself
    Press({15, 15});
    MoveTo({60, 15});
    Release({60, 15});
    EXPECT_EQ(Heard(), (Lines{"button down", "button begin", "button drag 45", "button up", "button click",
                              "button drop", "button end"}));
}

TEST_F(Pointers, AreLetGoWhenTheirSystemIsSwitchedOff)
{
    Image *button = Add("button", {0, 0}, {50, 50});
    button->Owner().Add<Hearer>();
    button->Owner().Add<Dragger>();
    EventSystem *system = EventSystem::Current();
    Press({15, 15});
    MoveTo({45, 15});
    EXPECT_TRUE(system->IsOverUI(-1));
    Heard();
    system->SetEnabled(false);
    // Switching off ends the press, the drag and the hovering at once, without a click or a drop.
    EXPECT_EQ(Heard(), (Lines{"button up", "button end", "button exit"}));
    Click({15, 15});
    EXPECT_EQ(Heard(), Lines{});
    system->SetEnabled(true);
    Click({15, 15});
    EXPECT_EQ(Heard(), (Lines{"button enter", "button down", "button up", "button click"}));

    // Also from inside an event.
    auto *own = button->Owner().Add<Button>();
    own->OnClick.Add([system] { system->SetEnabled(false); });
    Click({15, 15});
    EXPECT_FALSE(system->Enabled());
}

TEST_F(Pointers, SelectWhatTheyPressAndKeysFollow)
{
    auto *first = Add("first", {0, 0}, {20, 20})->Owner().Add<Button>(),
         *second = Add("second", {50, 0}, {20, 20})->Owner().Add<Button>();
    int clicks = 0;
    first->OnClick.Add([&] { ++clicks; });
    EventSystem *system = EventSystem::Current();
    Click({5, 5});
    EXPECT_EQ(system->Selected(), &first->Owner());
    EXPECT_EQ(first->State(), Selectable::EState::SELECTED);
    // Enter clicks the selected button, which makes the second click; Draw lets the stroke be
    // handled.
    Input::Tell(Stroke{.Key = EKey::ENTER});
    Draw();
    EXPECT_EQ(clicks, 2);
    Click({55, 5});
    EXPECT_EQ(system->Selected(), &second->Owner());
    // Nothing to select lies here, so the selection is cleared.
    Click({100, 50});
    EXPECT_EQ(system->Selected(), nullptr);
    system->Select(&first->Owner());
    second->Owner().Add<EventSystem>()->SetEnabled(false); // as one of a scene that ends
    EXPECT_EQ(system->Selected(), &first->Owner());
    // A control that is switched off can't stay selected.
    first->SetEnabled(false);
    EXPECT_EQ(system->Selected(), nullptr);
}

TEST_F(Pointers, GoOnAfterAListenerThatFails)
{
    auto *button = Add("button", {0, 0}, {20, 20})->Owner().Add<Button>();
    int clicks = 0;
    button->OnClick.Add([] { throw std::runtime_error("not today"); });
    button->OnClick.Add([&] { ++clicks; });
    // Stands before the click, so it is there when the failure is reported.
    const ExpectedLine line("not today");
    Click({5, 5});
    EXPECT_EQ(clicks, 1);
}

TEST_F(Pointers, ClickAllThatWereThereThoughTheFirstHidesThem)
{
    SceneObject &object = Add("button", {0, 0}, {20, 20})->Owner();
    auto *button = object.Add<Button>();
    Hearer *hearers[] = {object.Add<Hearer>(), object.Add<Hearer>()};
    // Counts the hearers that got the click. What the press caused is thrown away first, and the
    // object is switched on again for the next round.
    const auto click = [&]
    {
        Press({5, 5});
        Heard();
        Release({5, 5});
        Lines clicks = Heard();
        std::erase_if(clicks, [](const std::string &aLine) { return !aLine.ends_with("click"); });
        object.SetActive(true);
        return clicks.size();
    };
    // The listeners add up over the three rounds. Hiding the object keeps neither hearer from its
    // click, but switching off or destroying a hearer does.
    button->OnClick.Add([&] { object.SetActive(false); });
    EXPECT_EQ(click(), 2u);
    button->OnClick.Add([&] { hearers[0]->SetEnabled(false); });
    EXPECT_EQ(click(), 1u) << "one is switched off itself";
    button->OnClick.Add([&] { DestroyNow(hearers[1]); });
    EXPECT_EQ(click(), 0u);
}

TEST_F(Pointers, HearEveryEndOnce)
{
    EventSystem *system = EventSystem::Current();
    Image *button = Add("button", {0, 0}, {50, 50});
    auto *hearer = button->Owner().Add<Hearer>();
    for (const char *when : {"enter", "down", "up", "click"})
    {
        hearer->When = when;
        hearer->Do = [system] { system->SetEnabled(false); };
        Press({15, 15});
        Release({15, 15});
        const Lines lines = Heard();
        Lines all{"button enter", "button down", "button up", "button click"};
        // Keeps the lines up to the event in which the system is switched off: for "up" it is
        // found at 2, so three remain.
        all.resize(size_t(std::ranges::find(all, std::string("button ") + when) - all.begin()) + 1);
        // Only here is a press still open, and it has to be ended. The exit follows in all four
        // cases.
        if (std::string(when) == "down") all.push_back("button up");
        all.push_back("button exit");
        EXPECT_EQ(lines, all) << when;
        system->SetEnabled(true);
        Heard();
        // Leaves the button, so that the next round begins with an enter again.
        MoveTo({100, 90});
        Heard();
    }
}

TEST_F(Pointers, EnterAndLeaveWithTheMouseAlone)
{
    Add("button", {0, 0}, {50, 50})->Owner().Add<Hearer>();
    MoveTo({15, 15});
    // Pointer -2 shares the hovering of the mouse, so unlike a finger it brings no second enter
    // and no exit on release.
    Press({15, 15}, -2);
    Release({15, 15}, -2);
    EXPECT_EQ(Heard(), (Lines{"button enter", "button down", "button up", "button click"}));
    MoveTo({100, 90});
    EXPECT_EQ(Heard(), (Lines{"button exit"}));
    Draw();
    EXPECT_EQ(Heard(), Lines{});

    // A press whose end was lost ends with the next one.
    Press({15, 15});
    Press({15, 15});
    EXPECT_EQ(Heard(), (Lines{"button enter", "button down", "button up", "button down"}));
    // Ends the open press, as the mouse is shared with the tests that follow.
    Release({15, 15});
}

TEST_F(Pointers, GoOnWhateverTheirEventsDo)
{
    Image *other = Add("other", {100, 0}, {50, 50});
    other->Owner().Add<Hearer>();
    // Each deed is done during each kind of event, 25 pairs in all. What is heard on the way isn't
    // checked, only that a click works normally afterwards.
    const std::pair<const char *, std::function<void(SceneObject &)>> deeds[] = {
        {"end", [](SceneObject &aObject) { DestroyNow(&aObject); }},
        {"end what is above", [](SceneObject &aObject) { DestroyNow(&aObject.Transform().Parent()->Owner()); }},
        {"switch off", [](SceneObject &aObject) { aObject.SetActive(false); }},
        {"move", [&](SceneObject &aObject) { aObject.Transform().SetParent(&other->Transform()); }},
        {"disable", [](SceneObject &aObject) { aObject.Get<Hearer>()->SetEnabled(false); }},
    };
    for (const char *when : {"enter", "down", "up", "click", "exit"})
        for (const auto &[name, deed] : deeds)
        {
            Image *page = Add("page", {0, 0}, {60, 60}), *button = Add("button", {0, 0}, {50, 50}, &page->Transform());
            page->Owner().Add<Dragger>();
            // Held by Ref, because a deed may have destroyed either of them before the end of the
            // round.
            const Ref<SceneObject> object = &button->Owner(), above = &page->Owner();
            auto *hearer = object->Add<Hearer>();
            hearer->When = when;
            hearer->Do = [object, &deed] { deed(*object); };
            for (int32_t finger : {0, 1}) Press({15, 15}, finger); // the second meets what the first has left
            for (int32_t finger : {0, 1}) Release({15, 15}, finger);
            Press({15, 15});
            MoveTo({45, 15});
            Release({120, 15});
            Heard();
            // Destroyed on its own, since "move" puts it under the other object, where it would
            // outlive the page.
            DestroyNow(object);
            DestroyNow(above);
            Click({120, 15});
            // No enter is expected, as the mouse came here with its last release.
            EXPECT_EQ(Heard(), (Lines{"other down", "other up", "other click"})) << when << ", " << name;
        }
}

TEST_F(Pointers, HandADragFromOneToAnother)
{
    Image *list = Add("list", {0, 0}, {100, 50}), *item = Add("item", {10, 10}, {20, 20}, &list->Transform());
    list->Owner().Add<Dragger>();
    // The item gives its drag to the list, which then gets the moves and the end. The item hears
    // nothing after its own begin.
    item->Owner().Add<Dragger>()->To = &list->Owner();
    Press({15, 15});
    MoveTo({40, 15});
    MoveTo({50, 15});
    Release({50, 15});
    EXPECT_EQ(Heard(), (Lines{"item begin", "list begin", "list drag 25", "list drag 10", "list drop", "list end"}));
}
