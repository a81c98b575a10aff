#pragma once

#include "engine/scene/SceneObject.h"

/// Tries out what a sound is like that comes from a place: those of its button follow the object.
class PlayerVectorSound : public Engine::Component
{
public:
    Engine::Ref<Engine::SceneObject> testObj;

    void ClickButton();

    void OnCreate() override;
};
