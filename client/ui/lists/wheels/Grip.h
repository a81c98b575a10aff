#pragma once

#include "client/ui/widgets/UIButtonExtension.h"

namespace Quillmark::UI
{
/// For what is moved by hand: the one finger, or the mouse, that holds it. A pointer takes hold where it is pressed on
/// an area, or comes there pressed, and is followed until it lets go, leaves the area or is taken away. Others count
/// for nothing meanwhile. The mouse's wheel moves it by whole steps.
class Grip : public Engine::IScroll
{
public:
    Grip() = default;
    Grip(const Grip &) = delete;

    void OnScroll(Engine::PointerEvent &aEvent) override;

protected:
    ~Grip() = default;

    bool IsHeld() const { return mPointer != NOBODY; }
    /// Tells below what has happened in this frame, in order, down to whole flicks.
    void Follow(const UIButtonExtension &aArea);
    void LetGo();

    // Points are pixels of the screen.
    virtual void OnHeld(const Engine::Vector2 &aPoint) = 0;
    virtual void OnPulled(const Engine::Vector2 &aPoint) = 0;
    virtual void OnLetGo() = 0;
    /// Nobody holds it. Steps lead to later items above 0.
    virtual void OnTurned(int32_t aSteps) = 0;

private:
    static constexpr int32_t NOBODY = INT32_MIN;

    void Hold(int32_t aPointer, const Engine::Vector2 &aPoint);
    void PullTo(const Engine::Vector2 &aPoint);

    int32_t mPointer = NOBODY;
    Engine::Vector2 mPoint{};
    float mTurns = 0; // of the mouse's wheel, that make no whole step yet
};
}
