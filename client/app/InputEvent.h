#pragma once

#include "client/lua/Callbacks.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"

#include <optional>

namespace Quillmark::Game
{
/// Tells what the mouse or the fingers do anywhere on the screen. With every event comes whether that began over a
/// page, so that the world can leave alone what is meant for a button. Places are pixels from the lower left corner.
///
/// A listener that is there twice is told twice, and taken out once at a time.
class InputEvent : public Engine::Component
{
public:
    using ActionFloat2Bool = Framework::LuaIntegration::ActionFloat2Bool;
    using ActionFloatBool = Framework::LuaIntegration::ActionFloatBool;
    using ActionVectorBoolInt = Framework::LuaIntegration::ActionVectorBoolInt;

    /// While this is set, nobody hears of any input.
    bool LockInput = false;

    void AddDownListener(const ActionFloat2Bool &aListener) { mDownEvent += aListener; }
    void RemoveDownListener(const ActionFloat2Bool &aListener) { mDownEvent -= aListener; }
    void AddUpListener(const ActionFloat2Bool &aListener) { mUpEvent += aListener; }
    void RemoveUpListener(const ActionFloat2Bool &aListener) { mUpEvent -= aListener; }
    /// Pressed for a second at most, and hardly moved. It comes before the release.
    void AddClick(const ActionFloat2Bool &aListener) { mClickEvent += aListener; }
    void RemoveClick(const ActionFloat2Bool &aListener) { mClickEvent -= aListener; }
    /// Adds a function that is called in each frame while something is pressed, with the number of fingers.
    void AddMoveListener(const ActionVectorBoolInt &aListener) { mMoveEvent += aListener; }
    void RemoveMoveListener(const ActionVectorBoolInt &aListener) { mMoveEvent -= aListener; }
    /// Turns of the wheel, or hundreds of pixels by which two fingers have parted.
    void AddScrollListener(const ActionFloatBool &aListener) { mScrollEvent += aListener; }
    void RemoveScrollListener(const ActionFloatBool &aListener) { mScrollEvent -= aListener; }
    void Clear();

    /// How many pixels a finger may slide and still click; at first, 16.
    void SetTouchMaxErrorOffest(float aValue) { mTouchMaxErrorOffest = aValue; }

    /// Whether one finger is down, or the left button.
    bool HasInput() const;
    Engine::Vector2 GetInputPosition() const { return Engine::Input::MousePosition(); }
    /// Whether the place is on the screen, its edges included.
    bool CheckValid(const Engine::Vector2 &aPosition) const;

    void OnUpdate() override;

private:
    enum class InputStatus : int32_t
    {
        Up,
        SingleDown,
        MultiTouchUp, // after a pinch, until no finger is left
    };

    void UpdateMouse();
    void UpdateTouches(const std::vector<Engine::Finger> &aFingers);
    void Pinch(const Engine::Finger &aFirst, const Engine::Finger &aSecond);
    void Press(const Engine::Vector2 &aPosition);
    void Release(const Engine::Vector2 &aPosition, bool aMayClick);

    ActionFloat2Bool mClickEvent, mDownEvent, mUpEvent;
    ActionFloatBool mScrollEvent;
    ActionVectorBoolInt mMoveEvent;

    InputStatus mInputStatus = InputStatus::Up;
    bool mByFingers = false;
    bool mClickOnUI = false;
    double mClickValidTime = 0; // until which a release is a click
    Engine::Vector2 mDownPosition{}, mLastDownPosition{};
    float mTouchMaxErrorOffest = 16;
    std::optional<float> mLastTouchDistance;
};
}
