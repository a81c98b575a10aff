#pragma once

#include "engine/animation/Animation.h"
#include "engine/scene/Routine.h"
#include "engine/ui/PointerEvent.h"

/// On a ship with a collider: pressed, it plays its clip "Click", and goes on "Sailing" after a while.
class ClickAnimTrigger : public Engine::Component, public Engine::IPointerDown
{
public:
    /// The object's own unless told otherwise.
    Engine::Ref<Engine::Animation> anim;
    /// Seconds until it sails on.
    float animTimeLength = 4;

    void OnPointerDown(Engine::PointerEvent &aEvent) override;
    bool TakesPointer() const override { return false; }

private:
    Engine::Routine Play();
    void GoOverTo(const char *aClip);
};
