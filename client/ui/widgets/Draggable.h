#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/PointerEvent.h"

namespace Quillmark::Tools
{
/// Lets players move its object about the screen. The control on it can't be clicked by that.
class Draggable : public Engine::Component, public Engine::IBeginDrag, public Engine::IDrag, public Engine::IEndDrag
{
public:
    void OnBeginDrag(Engine::PointerEvent &aEvent) override;
    void OnDrag(Engine::PointerEvent &aEvent) override;
    void OnEndDrag(Engine::PointerEvent &aEvent) override;
    void OnDisable() override { LetGo(); } // it won't hear of the end

private:
    void LetGo();

    std::optional<int32_t> mPointer;         // that moves it: others don't count
    Engine::Ref<Engine::Component> mControl; // while it is switched off
};
}
