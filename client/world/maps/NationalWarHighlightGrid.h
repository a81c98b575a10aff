#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

namespace Quillmark::Game::NationalWar
{
/// Shows on its object that a field is chosen: a diamond with a border.
class NationalWarHighlightGrid : public Engine::Component
{
public:
    Engine::Color fillColor{1, 1, 1, 0.5f}, strokeColor;
    /// The border's width, and how hard its edge is.
    float size = 0.05f, strength = 1;

    void OnStart() override;
};
}
