#include "engine/ui/ScrollRect.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto movements =
    Describe<ScrollRect::EMovement>("Engine.ScrollRect.EMovement")
        .Members<ScrollRect::EMovement::FREE, ScrollRect::EMovement::ELASTIC, ScrollRect::EMovement::CLAMPED>();
static const auto description =
    Describe<ScrollRect, UIPart>("Engine.ScrollRect")
        .Members<&ScrollRect::Content, &ScrollRect::Viewport, &ScrollRect::IsHorizontal, &ScrollRect::IsVertical,
                 &ScrollRect::Movement, &ScrollRect::Elasticity, &ScrollRect::HasInertia, &ScrollRect::Deceleration,
                 &ScrollRect::WheelStep, &ScrollRect::HorizontalScrollbar, &ScrollRect::VerticalScrollbar,
                 &ScrollRect::OnChanged, &ScrollRect::Velocity, &ScrollRect::StopMovement>()
        .Derived<&ScrollRect::NormalizedPosition, &ScrollRect::SetNormalizedPosition>()
        .Derived<&ScrollRect::HorizontalPosition, &ScrollRect::SetHorizontalPosition>()
        .Derived<&ScrollRect::VerticalPosition, &ScrollRect::SetVerticalPosition>();

const bool ScrollRect::REGISTERED = (Frame::On(EPhase::LISTS, &ScrollRect::TellAll), true);

namespace
{
constexpr float SOFTNESS = 0.55f;

/// How much of a pull beyond the end is given in to: ever less, and never more than the view's size.
float Yield(float aPull, float aSize)
{
    const float give = 1 - 1 / (std::abs(aPull) * SOFTNESS / std::max(aSize, 1.0f) + 1);
    return std::copysign(give * aSize, aPull);
}

/// The pull that has given that much.
float PullFor(float aYield, float aSize)
{
    const float give = std::min(std::abs(aYield) / std::max(aSize, 1.0f), 0.95f);
    return std::copysign(give / (1 - give) / SOFTNESS * aSize, aYield);
}

/// From one to another, mostly above it. Through the world there is no way back from a scale of 0, which windows have
/// before they pop up.
Matrix Between(const Transform &aFrom, const Transform &aTo)
{
    Matrix way(1);
    for (const Transform *at = &aFrom; at; at = at->Parent())
    {
        if (at == &aTo) return way;
        way = Placement(at->LocalPosition(), at->LocalRotation(), at->LocalScale()) * way;
    }
    return aTo.FromWorld() * aFrom.ToWorld();
}

/// The same where that can be reckoned with: nothing would ever lead back from elsewhere.
Vector2 FiniteOr(const Vector2 &aPlace, const Vector2 &aOther)
{
    constexpr float MOST = 1e18f; // its square is a finite float, too
    return {std::abs(aPlace.x) < MOST ? aPlace.x : aOther.x, std::abs(aPlace.y) < MOST ? aPlace.y : aOther.y};
}
}

Rect ScrollRect::Reach() const
{
    const RectTransform *content = Moved();
    if (!content) return {};
    const Engine::Rect &rect = content->Rect();
    const Bounds box = Bounds{{rect.Center(), 0}, {rect.Size * 0.5f, 0}}.Through(Between(*content, View()));
    Engine::Rect reach{Vector2(box.Center - box.Extents), Vector2(box.Extents) * 2.0f};
    Extend(reach);
    return reach;
}

Vector2 ScrollRect::Excess(const Vector2 &aMove) const
{
    const Engine::Rect reach = Reach(), &view = View().Rect();
    Vector2 excess{};
    for (int axis : {0, 1})
    {
        if (!RunsAlong(axis)) continue;
        const float low = reach.Position[axis] + aMove[axis] - view.Position[axis],
                    high = reach.Max()[axis] + aMove[axis] - view.Max()[axis];
        // What is shorter than the view rests on the side of its pivot: lists that grow upwards begin at the bottom.
        const float free = view.Size[axis] - reach.Size[axis];
        if (free >= 0) excess[axis] = free * Moved()->Pivot()[axis] - low;
        else if (low > 0) excess[axis] = -low;
        else if (high < 0) excess[axis] = -high;
        constexpr float ROUNDING = 1e-3f; // what rounding leaves must not set it gliding, or it would never rest
        if (std::abs(excess[axis]) < ROUNDING) excess[axis] = 0;
    }
    return excess;
}

void ScrollRect::StopMovement()
{
    Velocity = {};
    sMoved.emplace_back(this); // lists that a script moves along with it go by this move
}

Vector2 ScrollRect::NormalizedPosition() const
{
    const Engine::Rect reach = Reach(), &view = View().Rect();
    Vector2 position;
    for (int axis : {0, 1})
    {
        const float hidden = reach.Size[axis] - view.Size[axis];
        position[axis] = hidden > 0.01f ? (view.Position[axis] - reach.Position[axis]) / hidden : float(axis);
    }
    return position;
}

void ScrollRect::SetNormalizedPosition(const Vector2 &aPosition)
{
    SetAlong(0, aPosition.x);
    SetAlong(1, aPosition.y);
}

void ScrollRect::SetAlong(int aAxis, float aPosition)
{
    RectTransform *content = Moved();
    if (!content || !std::isfinite(aPosition)) return; // a script may divide by 0 items
    Layout::ArrangeMarked();                           // items that are new in this frame count too
    const Engine::Rect reach = Reach(), &view = View().Rect();
    const float hidden = reach.Size[aAxis] - view.Size[aAxis];
    const float way = hidden > 0 ? view.Position[aAxis] - aPosition * hidden - reach.Position[aAxis] : 0;
    if (!Obeys(aAxis, way)) return;
    StopMovement();
    Vector2 position = content->AnchoredPosition();
    position[aAxis] += way;
    PutContent(position);
}

bool ScrollRect::Obeys(int aAxis, float aWay) const
{
    if (!sTeller) return true;
    const float rounding = 0.01f + Reach().Size[aAxis] * 2e-7f; // far down a long list, floats know only whole units
    return std::abs(aWay) > rounding && (!mIsDragging || sTeller == this);
}

void ScrollRect::PutContent(const Vector2 &aPosition)
{
    RectTransform *content = Moved();
    if (!content || aPosition == content->AnchoredPosition()) return;
    content->SetAnchoredPosition(aPosition);
    MustTell();
}

void ScrollRect::SetContentPosition(const Vector2 &aPosition)
{
    const RectTransform *content = Moved();
    if (!content) return;
    Vector2 position = content->AnchoredPosition();
    const Vector2 finite = FiniteOr(aPosition, position);
    if (IsHorizontal) position.x = finite.x;
    if (IsVertical) position.y = finite.y;
    PutContent(position);
}

void ScrollRect::OnPotentialDrag(PointerEvent &aEvent)
{
    if (!aEvent.IsMain()) return;
    Halt(aEvent);
    for (ScrollRect *above = Above(); above; above = above->Above()) above->Halt(aEvent);
}

void ScrollRect::Halt(PointerEvent &aEvent)
{
    constexpr float SEEN = 50; // units a second: whoever touches something slower means what is under the finger
    if (glm::length(Velocity) > SEEN) aEvent.Clicked = nullptr;
    if (mIsDragging) return; // another finger drags it on
    mCaught = Velocity;
    mHaltTime = Time::UnscaledNow();
    Velocity = {};
}

ScrollRect *ScrollRect::Above() const
{
    for (const Engine::Transform *above = Transform().Parent(); above; above = above->Parent())
        if (auto *scroll = above->Owner().Get<ScrollRect>(); scroll && scroll->IsActive()) return scroll;
    return nullptr;
}

ScrollRect *ScrollRect::FindOther(const Vector2 &aWay) const
{
    const int axis = std::abs(aWay.x) > std::abs(aWay.y) ? 0 : 1;
    if (RunsAlong(axis)) return nullptr;
    ScrollRect *other = Above();
    while (other && !other->RunsAlong(axis)) other = other->Above();
    return other;
}

SceneObject *ScrollRect::LeavesTo(const PointerEvent &aEvent) const
{
    if (!aEvent.IsMain() || !IsActive() || EventSystem::IsTaken(aEvent.Pointer)) return nullptr;
    const ScrollRect *other = FindOther(aEvent.Position - aEvent.PressPosition);
    return other ? &other->Owner() : nullptr;
}

void ScrollRect::OnBeginDrag(PointerEvent &aEvent)
{
    const RectTransform *content = Moved();
    if (!aEvent.IsMain() || !IsActive() || EventSystem::IsTaken(aEvent.Pointer) || !content) return;
    StopMovement();
    mSteps.clear();
    mIsDragging = ScreenPoint::ToRect(View(), aEvent.Position, aEvent.Camera.Get(), mPointerStart);
    mPointer = aEvent.Pointer;
    mDragOrigin = mDragPosition = mLastPosition = content->AnchoredPosition();
    if (Movement != EMovement::ELASTIC) return;
    // What is caught beyond its end stays under the finger.
    const Vector2 excess = Excess({});
    for (int axis : {0, 1})
        if (excess[axis] != 0) mDragOrigin[axis] += excess[axis] - PullFor(excess[axis], View().Size()[axis]);
}

void ScrollRect::OnDrag(PointerEvent &aEvent)
{
    const RectTransform *content = Moved();
    Vector2 pointer;
    if (!mIsDragging || aEvent.Pointer != mPointer || EventSystem::IsTaken(mPointer) || !content ||
        !ScreenPoint::ToRect(View(), aEvent.Position, aEvent.Camera.Get(), pointer))
        return;
    Carry();
    Vector2 position = mDragOrigin + pointer - mPointerStart;
    if (Movement != EMovement::FREE)
    {
        const Vector2 excess = Excess(position - content->AnchoredPosition());
        position += excess;
        if (Movement == EMovement::ELASTIC)
            for (int axis : {0, 1}) position[axis] -= Yield(excess[axis], View().Size()[axis]);
    }
    SetContentPosition(position);
    mDragPosition = content->AnchoredPosition();
}

void ScrollRect::Carry()
{
    const Vector2 move = Moved()->AnchoredPosition() - mDragPosition;
    mDragOrigin += move;
    mDragPosition += move;
    mLastPosition += move;
}

void ScrollRect::OnEndDrag(PointerEvent &aEvent)
{
    if (aEvent.Pointer != mPointer || !std::exchange(mIsDragging, false)) return;
    const RectTransform *content = Moved();
    if (!content) return;
    Carry();
    const double touched = Time::UnscaledNow() - mHaltTime; // seconds ago
    // At few frames a second, the finger may have moved and left in the same one, or even begun the drag.
    Step last{content->AnchoredPosition() - mLastPosition, Time::UnscaledDelta()};
    Vector2 from, to;
    if (mSteps.empty() && ScreenPoint::ToRect(View(), aEvent.PressPosition, aEvent.Camera.Get(), from) &&
        ScreenPoint::ToRect(View(), aEvent.Position, aEvent.Camera.Get(), to))
        last = {(to - from) * Vector2(IsHorizontal, IsVertical), last.Seconds + float(touched)};
    if (last.Way != Vector2(0)) FollowDrag(last);
    constexpr double QUICK = 0.3;
    if (touched > QUICK) return;
    for (int axis : {0, 1})
        if (Velocity[axis] * mCaught[axis] > 0 && std::abs(Velocity[axis]) > std::abs(mCaught[axis]) / 4)
            Velocity[axis] += mCaught[axis];
}

void ScrollRect::FollowDrag(const Step &aStep)
{
    if (aStep.Seconds <= 0) return;
    mSteps.push_back(aStep);
    // Long enough that no single jump of the finger decides, and that one that has come to rest throws nothing.
    constexpr float LONG_ENOUGH = 0.1f;
    Vector2 way{};
    float time = 0;
    auto step = mSteps.end();
    while (step != mSteps.begin() && time < LONG_ENOUGH)
    {
        --step;
        way += step->Way;
        time += step->Seconds;
    }
    mSteps.erase(mSteps.begin(), step);
    Velocity = way / time;
}

void ScrollRect::OnScroll(PointerEvent &aEvent)
{
    if (ScrollRect *other = FindOther(aEvent.Scroll)) return other->OnScroll(aEvent);
    const RectTransform *content = Moved();
    if (!content) return;
    StopMovement(); // a flick doesn't go on against the wheel
    Vector2 step = -aEvent.Scroll * WheelStep;
    if (!IsVertical && step.x == 0) step.x = -step.y; // across, down is onwards
    Vector2 position = content->AnchoredPosition() + step;
    if (Movement != EMovement::FREE) position += Excess(step);
    SetContentPosition(position);
}

void ScrollRect::OnDisable()
{
    UIPart::OnDisable();
    mIsDragging = false;
    Velocity = {};
    Follow<&ScrollRect::MoveAcross>(mFollowedAcross, nullptr);
    Follow<&ScrollRect::MoveUp>(mFollowedUp, nullptr);
}

template <auto Move>
bool ScrollRect::Follow(Ref<Scrollbar> &aFollowed, const Ref<Scrollbar> &aBar)
{
    if (aFollowed == aBar) return false;
    if (aFollowed) aFollowed->OnChanged.Remove(Bind(this, Move));
    if (aBar) aBar->OnChanged.Keep(Bind(this, Move));
    aFollowed = aBar;
    return true;
}

void ScrollRect::OnLateUpdate()
{
    RectTransform *content = Moved();
    if (!content) return;
    const Vector2 place = content->AnchoredPosition(), finite = FiniteOr(place, {});
    if (place != finite) content->SetAnchoredPosition(finite);
    Velocity = FiniteOr(Velocity, {});
    if (mIsDragging)
    {
        Carry();
        FollowDrag({mDragPosition - mLastPosition, Time::UnscaledDelta()});
        mLastPosition = mDragPosition;
        if (Excess({}) != Vector2(0)) MustTell(); // lists that a script moves along with it glide back otherwise
    }
    else Glide(Time::UnscaledDelta());

    const bool isAcrossNew = Follow<&ScrollRect::MoveAcross>(mFollowedAcross, HorizontalScrollbar),
               isUpNew = Follow<&ScrollRect::MoveUp>(mFollowedUp, VerticalScrollbar);
    if (isAcrossNew || isUpNew) ShowBars();
    sShown.emplace_back(this);
}

void ScrollRect::TellAll()
{
    // What has only got another length leads none that moves.
    sMoved.insert(sMoved.end(), sShown.begin(), sShown.end());
    const size_t most = sMoved.size() * 10; // what hears of one may move others, which tell in turn: some never agree
    for (size_t i = 0; i < std::min(sMoved.size(), most); ++i)
        if (const Ref<ScrollRect> list = sMoved[i]) list->Tell();
    // New rows may make a list longer. If that came amid the telling, others would no longer be at the same part of it.
    for (const Ref<ScrollRect> &list : sShown)
        if (list && list->CanTell()) Guard([&] { return list->CallName("ShowRows"); }, [&] { list->ShowRows(); });
    sShown.clear();
    sMoved.clear(); // lists that lie in rows, and that these have moved, lead no others
}

void ScrollRect::Tell()
{
    if (!CanTell() || !Content) return;
    const Engine::Rect reach = Reach(), &view = View().Rect();
    const auto same = [](const Engine::Rect &aLeft, const Engine::Rect &aRight)
    { return Same(aLeft.Position, aRight.Position) && Same(aLeft.Size, aRight.Size); };
    if (same(reach, mToldReach) && same(view, mToldView)) return;
    mToldReach = reach;
    mToldView = view;
    sTeller = this;
    ShowBars();
    OnChanged.Raise(NormalizedPosition());
    sTeller = nullptr;
}

void ScrollRect::MustTell()
{
    mToldView = {};
    sMoved.emplace_back(this);
}

void ScrollRect::Glide(float aSeconds)
{
    const auto findExcess = [&](const Vector2 &aMove)
    { return Movement == EMovement::FREE ? Vector2(0) : Excess(aMove); };
    Vector2 excess = findExcess({});
    const bool isAtRest = Velocity == Vector2(0);
    if (excess == Vector2(0) && isAtRest) return;
    const Vector2 start = Moved()->AnchoredPosition();
    Vector2 position = start;
    // In short steps, so that it turns at its ends in the same way at any rate of frames.
    constexpr float LONGEST = 0.01f;
    for (float left = aSeconds; left > 0; left -= LONGEST)
    {
        for (int axis : {0, 1}) position[axis] += GlideAlong(axis, excess[axis], std::min(left, LONGEST));
        excess = findExcess(position - start);
    }
    if (isAtRest && Velocity != Vector2(0)) return; // it glides from the next frame on, if it isn't moved before
    if (Movement == EMovement::CLAMPED)
    {
        const Vector2 beyond = Excess(position - start);
        position += beyond;
        for (int axis : {0, 1})
            if (beyond[axis] != 0) Velocity[axis] = 0;
    }
    SetContentPosition(position);
}

float ScrollRect::GlideAlong(int aAxis, float aExcess, float aSeconds)
{
    float &speed = Velocity[aAxis];
    if (Movement == EMovement::ELASTIC && aExcess != 0)
    {
        // A spring that comes to rest without swinging.
        const float stiffness = 2 / std::max(0.001f, Elasticity), decay = std::exp(-stiffness * aSeconds);
        const float way = -aExcess, pull = (speed + stiffness * way) * aSeconds;
        const float rest = (way + pull) * decay;
        speed = (speed - stiffness * pull) * decay;
        const bool isThere = std::abs(rest) < 0.1f && std::abs(speed) < 10;
        if (isThere) speed = 0;
        return aExcess + (isThere ? 0 : rest);
    }
    const float before = speed, loss = -std::log(std::max(0.0f, Deceleration)); // a second
    speed = HasInertia ? speed * std::exp(-loss * aSeconds) : 0;
    const float way = std::abs(loss) > 1e-3f ? (before - speed) / loss : before * aSeconds;
    if (std::abs(speed) < 1) speed = 0;
    return HasInertia ? way : 0;
}

void ScrollRect::ShowBars()
{
    mIsShowingBars = true;
    const Engine::Rect reach = Reach(), &view = View().Rect();
    const Vector2 position = NormalizedPosition();
    for (int axis : {0, 1})
        if (Scrollbar *bar = (axis == 0 ? HorizontalScrollbar : VerticalScrollbar).Get())
        {
            // Beyond the ends, the handle gets shorter.
            const float seen =
                std::min(reach.Max()[axis], view.Max()[axis]) - std::max(reach.Position[axis], view.Position[axis]);
            bar->SetSize(reach.Size[axis] > 0 ? seen / reach.Size[axis] : 1);
            bar->SetValue(position[axis]);
        }
    mIsShowingBars = false;
}

void ScrollRect::MoveByBar(int aAxis, float aPosition)
{
    if (!mIsShowingBars) SetAlong(aAxis, aPosition);
}
}
