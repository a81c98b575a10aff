/*
 * Raises an event for each step of a press: down, long press, up, click, enter and exit. Pointer
 * handlers keep the state that the raising methods check, so the order inside them matters: the
 * flag goes up before `Down` and falls after `Up`. `mVisits` remembers which pointers are over the
 * button, and those that left keep their entry for a while so that `IsOver` can tell of the
 * current frame. While the button is held, a routine times the long press.
 */
#include "client/ui/widgets/UIButtonExtension.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/Label.h"

#include <algorithm>

using namespace Engine;

static const auto description =
    Describe<UIButtonExtension, Selectable>("UIButtonExtension")
        .Members<&UIButtonExtension::mClickEvt, &UIButtonExtension::mLongDownEvt, &UIButtonExtension::mDownEvt,
                 &UIButtonExtension::mUpEvt, &UIButtonExtension::mEnterEvt, &UIButtonExtension::mExitEvt,
                 &UIButtonExtension::OnLongDownWaitTime, &UIButtonExtension::OnLongDownContinue>()
        .Alias<&UIButtonExtension::mClickEvt>("onClick")
        .Alias<&UIButtonExtension::mLongDownEvt>("onLongDown")
        .Alias<&UIButtonExtension::mDownEvt>("onDown")
        .Alias<&UIButtonExtension::mUpEvt>("onUp")
        .Alias<&UIButtonExtension::mEnterEvt>("onEnter")
        .Alias<&UIButtonExtension::mExitEvt>("onExit")
        .Derived<&UIButtonExtension::isDown>()
        .Derived<&UIButtonExtension::isEnter>()
        .Derived<&UIButtonExtension::PressPosition>()
        .Derived<&UIButtonExtension::text, &UIButtonExtension::SetText>()
        .Members<&UIButtonExtension::Press, &UIButtonExtension::Down, &UIButtonExtension::Up, &UIButtonExtension::Enter,
                 &UIButtonExtension::Exit, &UIButtonExtension::LongDown>();

bool UIButtonExtension::isEnter() const { return std::ranges::count(mVisits, NONE, &Visit::End) > 0; }

bool UIButtonExtension::IsOver(int32_t aPointer, bool aOrWas) const
{
    return std::ranges::any_of(
        mVisits, [&](const Visit &aVisit)
        { return aVisit.Pointer == aPointer && (aVisit.End == NONE || (aOrWas && aVisit.End == Time::Frame())); });
}

Label *UIButtonExtension::FindLabel() const
{
    const std::vector<Engine::Transform *> &children = Transform().Children();
    if (children.empty()) return nullptr;
    const auto named = std::ranges::find_if(children, [](const auto *aChild) { return aChild->Name() == "Text"; });
    return (named == children.end() ? children.front() : *named)->Owner().Get<Label>();
}

Value UIButtonExtension::text() const
{
    const Label *label = FindLabel();
    return label ? Value(label->Text()) : Value();
}

void UIButtonExtension::SetText(const std::string &aText)
{
    if (Label *label = FindLabel()) label->SetText(aText);
}

void UIButtonExtension::Press()
{
    if (CanPress()) mClickEvt.Raise();
}

void UIButtonExtension::Down()
{
    if (!CanPress()) return;
    // The timer of an earlier press may still be running; two would tell a long press twice.
    Stop(mWatch);
    mWatch = Start(Watch());
    mDownEvt.Raise();
}

Routine UIButtonExtension::Watch()
{
    for (double start = Time::UnscaledNow(); mIsDown; co_await NextFrame())
    {
        // `continue` still waits for the next frame, as that is the loop's step. At the default of
        // 1.5 s the event comes in the first frame past it, and with `OnLongDownContinue` again
        // each time more than 1.5 s have gone by since.
        if (Time::UnscaledNow() - start <= double(OnLongDownWaitTime)) continue;
        LongDown();
        if (!OnLongDownContinue) co_return;
        start = Time::UnscaledNow();
    }
}

void UIButtonExtension::Up()
{
    if (CanPress() && mIsDown) mUpEvt.Raise();
}

void UIButtonExtension::Enter()
{
    if (IsActive()) mEnterEvt.Raise();
}

void UIButtonExtension::Exit()
{
    if (IsActive() && isEnter()) mExitEvt.Raise();
}

void UIButtonExtension::LongDown()
{
    if (IsActive() && mIsDown) mLongDownEvt.Raise();
}

void UIButtonExtension::OnPointerDown(PointerEvent &aEvent)
{
    if (!aEvent.IsMain()) return;
    mIsDown = true;
    mPressPosition = aEvent.PressPosition;
    Down();
    Pressable::OnPointerDown(aEvent);
}

void UIButtonExtension::OnPointerUp(PointerEvent &aEvent)
{
    if (!aEvent.IsMain()) return;
    Up();
    mIsDown = false;
    Pressable::OnPointerUp(aEvent);
}

void UIButtonExtension::OnPointerEnter(PointerEvent &aEvent)
{
    Pressable::OnPointerEnter(aEvent);
    // Asked before the new visit is added: a second finger raises no further enter.
    const bool isFirst = !isEnter();
    std::erase_if(mVisits, [](const Visit &aVisit) { return aVisit.End != NONE && aVisit.End != Time::Frame(); });
    mVisits.push_back({aEvent.Pointer, NONE});
    if (isFirst) Enter();
}

void UIButtonExtension::OnPointerExit(PointerEvent &aEvent)
{
    Pressable::OnPointerExit(aEvent);
    // With two fingers on it, the first to leave finds 2 here and raises nothing; the second finds
    // 1 and can raise the exit.
    const bool isLast = std::ranges::count(mVisits, NONE, &Visit::End) == 1;
    // Lifting the last finger isn't leaving.
    if (isLast && IsOver(aEvent.Pointer) && (aEvent.Pointer < 0 || Input::FingerCount() > 0)) Exit();
    // Visits are closed, not erased, and only after `Exit`, which needs one still open.
    for (Visit &visit : mVisits)
        if (visit.Pointer == aEvent.Pointer && visit.End == NONE) visit.End = Time::Frame();
}

void UIButtonExtension::OnDisable()
{
    Pressable::OnDisable();
    // Switching it off raises neither up nor exit here; the press and the visits are just
    // forgotten, and the long press stops with the flag.
    mIsDown = false;
    mVisits.clear();
}
