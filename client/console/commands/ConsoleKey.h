#pragma once

#include "engine/scene/Event.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerEvent.h"

namespace Quillmark::RuntimeConsoleLite
{
/// A button on or below an input field that doesn't end the input: a phone's keyboard stays.
class ConsoleKey : public Engine::Component,
                   public Engine::IPointerDown,
                   public Engine::IPointerUp,
                   public Engine::IPointerClick
{
public:
    Engine::Event<> OnClick;

    void OnPointerDown(Engine::PointerEvent &) override { Show(true); }
    void OnPointerUp(Engine::PointerEvent &) override { Show(false); }
    void OnPointerClick(Engine::PointerEvent &) override { OnClick.Raise(); }

private:
    void Show(bool aIsPressed) const;
};
}
