#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Game::Adventure
{
/// How far a character sees.
class CharactorRadius : public Engine::Component
{
public:
    /// In units of the world.
    float Radius = 0;
};
}
