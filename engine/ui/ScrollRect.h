#pragma once

#include "engine/ui/Scrollbar.h"

namespace Engine
{
/// Shows a part of something larger, which is moved by dragging it. A touch that halts it clicks nothing. What it can't
/// follow, as it doesn't run that way, goes to the next one around it.
class ScrollRect : public UIPart,
                   public IPotentialDrag,
                   public IBeginDrag,
                   public IDrag,
                   public IEndDrag,
                   public IScroll
{
public:
    enum class EMovement : int32_t
    {
        FREE,
        ELASTIC, // beyond its ends it pulls back
        CLAMPED,
    };

    /// What is moved.
    Ref<SceneObject> Content;
    /// What it is seen through; none is the object itself.
    Ref<SceneObject> Viewport;
    bool IsHorizontal = true;
    bool IsVertical = true;
    EMovement Movement = EMovement::ELASTIC;
    /// Seconds in which it comes back from beyond its ends.
    float Elasticity = 0.1f;
    /// Goes on by itself after a drag, and keeps this part of its speed in each second. Quick flicks add up.
    bool HasInertia = true;
    float Deceleration = 0.135f;
    /// Units for each turn of the wheel.
    float WheelStep = 40;
    Ref<Scrollbar> HorizontalScrollbar;
    Ref<Scrollbar> VerticalScrollbar;
    /// Told late in a frame in which the position or the sizes have changed, or a finger holds it beyond its end, with
    /// the normalized position. All lists have moved by then, and tell in the order in which they did.
    Event<Vector2> OnChanged;

    /// The viewport, or its own rect.
    RectTransform &View() const { return Viewport ? Viewport->MakeRect() : Rect(); }

    /// Units a second.
    Vector2 Velocity{};
    /// Also done by whoever drags it, or sends it elsewhere.
    virtual void StopMovement();
    bool IsDragging() const { return mIsDragging; }

    /// Which part is seen, from 0 at the left and at the bottom to 1. Can be set also along an axis on which the player
    /// can't scroll. That ends all movement, unless it only follows another list: see `Obeys`.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(const Vector2 &aPosition);
    float HorizontalPosition() const { return NormalizedPosition().x; }
    void SetHorizontalPosition(float aPosition) { SetAlong(0, aPosition); }
    float VerticalPosition() const { return NormalizedPosition().y; }
    void SetVerticalPosition(float aPosition) { SetAlong(1, aPosition); }

    // For lists that count their places in units.
    /// Whether the content goes so far on when a script wants that, and then stops. It always does, but for scripts
    /// that move it along with another list: then a way as short as rounding is none, and what a finger holds stays.
    bool Obeys(int aAxis, float aWay) const;
    /// Moves the content. That is told even if it comes back to where it was told of last.
    void PutContent(const Vector2 &aPosition);

    void OnPotentialDrag(PointerEvent &aEvent) override;
    void OnBeginDrag(PointerEvent &aEvent) override;
    void OnDrag(PointerEvent &aEvent) override;
    SceneObject *LeavesTo(const PointerEvent &aEvent) const override;
    void OnEndDrag(PointerEvent &aEvent) override;
    void OnScroll(PointerEvent &aEvent) override;

    void OnDisable() override;
    void OnLateUpdate() override;

protected:
    virtual void SetContentPosition(const Vector2 &aPosition);
    /// Gets the content's rect, as seen from the viewport. For lists that make their rows as they come into view: adds
    /// the room of those that aren't there yet.
    virtual void Extend(Engine::Rect & /*aReach*/) const {}
    /// Whether it is there for the player. Others don't hear from it until then.
    virtual bool CanTell() const { return IsActive(); }
    /// Brings its rows to where it is, in each frame, once all lists have told of that.
    virtual void ShowRows() {}
    /// Shows that part, from 0 to 1, as a script or the scrollbar wants.
    virtual void SetAlong(int aAxis, float aPosition);

private:
    struct Step
    {
        Vector2 Way;
        float Seconds;
    };

    RectTransform *Moved() const { return Content ? &Content->MakeRect() : nullptr; }
    /// The content's rect as seen from the viewport.
    Engine::Rect Reach() const;
    /// How far it would have to move for its ends to be no further inside than the viewport's, if it first moves by
    /// that.
    Vector2 Excess(const Vector2 &aMove) const;
    bool RunsAlong(int aAxis) const { return aAxis == 0 ? IsHorizontal : IsVertical; }
    /// The nearest one around it.
    ScrollRect *Above() const;
    /// The nearest one around it that can move along the way, if this one can't.
    ScrollRect *FindOther(const Vector2 &aWay) const;
    void Halt(PointerEvent &aEvent);
    /// Whoever else has moved the content: the drag in hand goes on from there, and its speed stays what it was.
    void Carry();
    /// Takes the speed from the last moments of a drag, of which this is the latest.
    void FollowDrag(const Step &aStep);
    void Glide(float aSeconds);
    /// How far it goes.
    float GlideAlong(int aAxis, float aExcess, float aSeconds);
    /// Hears of that bar from now on, in place of the one before. False if it is the same.
    template <auto Move>
    bool Follow(Ref<Scrollbar> &aFollowed, const Ref<Scrollbar> &aBar);
    static void TellAll();
    /// Tells of its place if that has changed.
    void Tell();
    /// Even if it comes back to where it was told of last.
    void MustTell();
    void ShowBars();
    void MoveByBar(int aAxis, float aPosition);
    void MoveAcross(float aPosition) { MoveByBar(0, aPosition); }
    void MoveUp(float aPosition) { MoveByBar(1, aPosition); }

    static const bool REGISTERED;
    static inline std::vector<Ref<ScrollRect>> sMoved, sShown; // in this frame: who has moved, and who is there
    static inline ScrollRect *sTeller = nullptr;

    bool mIsDragging = false, mIsShowingBars = false;
    int32_t mPointer = -1; // the last that began to drag: others move nothing
    Ref<Scrollbar> mFollowedAcross, mFollowedUp;
    Vector2 mPointerStart{}, mDragOrigin{}; // where the pointer and the content began
    std::vector<Step> mSteps;               // the last ones of the drag
    Vector2 mCaught{};                      // the speed with which it was halted
    double mHaltTime = 0;
    Vector2 mDragPosition{}, mLastPosition{}; // where the drag has put the content, and where it was a frame before
    Engine::Rect mToldReach{}, mToldView{};
};
}
