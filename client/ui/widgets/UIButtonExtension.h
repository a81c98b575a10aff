#pragma once

#include "engine/ui/Button.h"

namespace Engine
{
class Label;
}

/// A button that tells each step of a press, and of a long one, and where it began.
class UIButtonExtension : public Engine::Pressable
{
public:
    using ButtonClickedEvent = Engine::Event<>;
    /// Scripts know them as `onClick`, `onLongDown` and so on, too.
    ButtonClickedEvent mClickEvt, mLongDownEvt, mDownEvt, mUpEvt, mEnterEvt, mExitEvt;
    /// Seconds of game time.
    float OnLongDownWaitTime = 1.5f;
    /// Tells a long press again and again while it goes on.
    bool OnLongDownContinue = false;

    bool isDown() const { return mIsDown; }
    bool isEnter() const;
    /// Whether that pointer is over it, or has been at some time in this frame, if so asked.
    bool IsOver(int32_t aPointer, bool aOrWas = false) const;
    /// On the screen; (0, 0) while nobody presses it.
    Engine::Vector2 PressPosition() const { return mIsDown ? mPressPosition : Engine::Vector2(0); }

    /// Of the label on its child "Text", or else on its first child; none without one.
    Engine::Value text() const;
    void SetText(const std::string &aText);

    // Each raises its event, if the button is in a state for it.
    void Press() override;
    void Down();
    virtual void Up();
    void Enter();
    void Exit();
    void LongDown();

    void OnPointerDown(Engine::PointerEvent &aEvent) override;
    void OnPointerUp(Engine::PointerEvent &aEvent) override;
    void OnPointerEnter(Engine::PointerEvent &aEvent) override;
    void OnPointerExit(Engine::PointerEvent &aEvent) override;
    void OnDisable() override;

private:
    struct Visit
    {
        int32_t Pointer;
        int64_t End; // the frame in which it left; `NONE` while it is there
    };
    static constexpr int64_t NONE = -1;

    Engine::Label *FindLabel() const;
    Engine::Routine Watch();

    bool mIsDown = false;
    Engine::Vector2 mPressPosition{};
    std::vector<Visit> mVisits;
    int64_t mWatch = 0;
};
