#pragma once

#include "client/ui/widgets/UIButtonExtension.h"
#include "engine/scene/IReused.h"

/// A strip that tells how far a finger slides along it, in pixels of the screen: for what is turned or leafed through.
class TouchMove : public UIButtonExtension, public Engine::IReused
{
public:
    using MoveListener = Engine::Delegate<void(float aWay, float aBack)>;
    using EndListener = Engine::Delegate<void(float aWay)>;

    /// Slides count for nothing meanwhile, but for their end.
    bool LockMove = false;
    /// The farthest that is told, either way.
    float mMaxDistance = 100;
    /// Otherwise it goes up and down.
    bool mHorizontal = true;
    /// How far a finger moves before that is a slide. Templates give half of it.
    float mOffset = 5;
    /// It has been, as it is in copies.
    bool mIsDoubled = false;

    /// Told in each frame how far the finger has come since the slide began, and how far back since the last time.
    void SetMovingListener(const MoveListener &aListener) { mOnMoving = aListener; }
    /// Told once for each slide how far it was.
    void SetMoveEndListener(const EndListener &aListener) { mOnMoveEnd = aListener; }
    void ForgetListeners() override
    {
        mOnMoving = nullptr;
        mOnMoveEnd = nullptr;
    }

    /// Of the finger or the mouse that presses it, or else of the first one on the screen; (0, 0) without any.
    Engine::Vector2 CurrentDownPosition() const;
    bool IsMoveActionEnd() const { return !Place(); }

    // Of presses that became no slide.
    void Up() override;
    void OnPointerClick(Engine::PointerEvent &aEvent) override;

    void OnCreate() override;
    void OnPointerDown(Engine::PointerEvent &aEvent) override;
    void OnPointerUp(Engine::PointerEvent &aEvent) override;
    void OnPointerExit(Engine::PointerEvent &aEvent) override;
    void OnDisable() override;

private:
    std::optional<Engine::Vector2> Place() const;
    Engine::Routine Follow();
    void Slide(const Engine::Vector2 &aPlace);
    void End();

    MoveListener mOnMoving;
    EndListener mOnMoveEnd;
    bool mButtonDown = false, mTriggerMove = false;
    int32_t mPointer = -1; // the one that presses it
    int64_t mRoutine = 0;
    Engine::Vector2 mDownPos{}; // where it was pressed, and then where the slide began
    float mMoveLen = 0;
};
