/*
 * Describes the component with its radius under a fixed name; it adds no behaviour.
 */
#include "client/world/fog/CharactorRadius.h"

#include "engine/core/Describe.h"

namespace Quillmark::Game::Adventure
{
static const auto description =
    Engine::Describe<CharactorRadius, Engine::Component>("Quillmark.Game.Adventure.CharactorRadius")
        .Members<&CharactorRadius::Radius>();
}
