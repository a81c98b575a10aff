#pragma once

#include "engine/scene/Event.h"
#include "engine/ui/Selectable.h"

namespace Engine
{
/// Does something when it is clicked.
class Button : public Selectable, public IPointerClick, public ISubmit
{
public:
    Event<> OnClick;

    void OnPointerClick(PointerEvent &aEvent) override;
    void OnSubmit() override;

private:
    void Press();
};
}
