#pragma once

#include "engine/scene/Event.h"
#include "engine/ui/Selectable.h"

namespace Engine
{
/// Is on or off, and changes with each click.
class Toggle : public Selectable, public IPointerClick, public ISubmit
{
public:
    /// Is there only while it is on.
    Ref<SceneObject> Mark;
    Event<bool> OnChanged;

    bool IsOn() const { return mIsOn; }
    void SetOn(bool aOn);
    /// Without telling.
    void ShowOn(bool aOn);

    void OnPointerClick(PointerEvent &aEvent) override;
    void OnSubmit() override;
    void OnEnable() override;

private:
    bool mIsOn = false;
};
}
