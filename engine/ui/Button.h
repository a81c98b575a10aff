#pragma once

#include "engine/scene/Event.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Selectable.h"

namespace Engine
{
/// The base of buttons: they are pressed by a click, or by a key, which shows it for a moment.
class Pressable : public Selectable, public IPointerClick, public ISubmit
{
public:
    /// Does what the button is for, if it can be pressed now.
    virtual void Press() = 0;

    void OnPointerClick(PointerEvent &aEvent) override;
    void OnSubmit() override { Submit(false); }

protected:
    virtual bool CanPress() const { return IsActive() && CanInteract(); }
    /// Goes over to how it looks while it is pressed, or looks so at once.
    void Submit(bool aAtOnce);

private:
    Routine ShowPress(bool aAtOnce);
};

/// Does something when it is clicked.
class Button : public Pressable
{
public:
    Event<> OnClick;

    void Press() override;
};
}
