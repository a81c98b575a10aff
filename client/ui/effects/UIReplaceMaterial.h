#pragma once

#include "engine/ui/Graphic.h"

namespace Quillmark::Framework::UI
{
/// Gives a graphic one of two materials, by a switch.
class UIReplaceMaterial : public Engine::Component
{
public:
    Engine::Ref<Engine::Material> DefaultMaterial, ReplaceMaterial;
    Engine::Ref<Engine::Graphic> TargetGraphic;
    bool ActiveReplaceMaterial = false;

    void OnStart() override;
    void OnUpdate() override;
};
}
