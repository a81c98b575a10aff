#include "client/world/fog/MistyRevealer.h"

#include "engine/core/Describe.h"

namespace Quillmark::Game::Adventure
{
static const auto description =
    Engine::Describe<MistyRevealer>("Quillmark.Game.Adventure.MistyRevealer")
        .Members<&MistyRevealer::GetPosition, &MistyRevealer::GetRadius, &MistyRevealer::IsValid,
                 &MistyRevealer::SetIsValid, &MistyRevealer::SetPosition, &MistyRevealer::SetRadius>();
}
