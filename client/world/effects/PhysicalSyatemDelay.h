#pragma once

#include "engine/scene/SceneObject.h"

/// An object that appears after so many seconds.
struct DelaySystem
{
    Engine::Ref<Engine::SceneObject> rootNode;
    float delay = 0;
};

namespace Quillmark::ExTools
{
/// Lets objects that are switched off appear one after the other, each time that it is shown itself.
class PhysicalSyatemDelay : public Engine::Component
{
public:
    std::vector<DelaySystem> delaySystem;

    void OnEnable() override;
};
}
