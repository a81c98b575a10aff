#pragma once

#include "engine/scene/SceneObject.h"

/// Hides what belongs to skies brighter than white where the graphics card can't draw on such pictures.
class TODTestUI : public Engine::Component
{
public:
    Engine::Ref<Engine::SceneObject> target;

    void OnStart() override;
};
