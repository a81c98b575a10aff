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
    void OnDisable() override { LetGo(); } // switched off, it isn't told when the finger lets go

private:
    void LetGo();

    std::optional<int32_t> mPointer;         // the one that moves it: others don't count
    Engine::Ref<Engine::Component> mControl; // what can't be clicked until the drag ends
};
}
