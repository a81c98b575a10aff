/*
 * Describes the revealer interface and its plain implementation to the engine by name, with the
 * members that can be used.
 */
#include "client/world/fog/MistyRevealer.h"

#include "engine/core/Describe.h"

namespace Quillmark::Game::Adventure
{
static const auto interface = Engine::Describe<IMistyRevealer>("Quillmark.Game.Adventure.IMistyRevealer")
                                  .Members<&IMistyRevealer::IsValid, &IMistyRevealer::GetPosition,
                                           &IMistyRevealer::GetRadius, &IMistyRevealer::Update>();
// Adds only the setters: the getters and Update are listed with the interface, its base.
static const auto description =
    Engine::Describe<MistyRevealer, IMistyRevealer>("Quillmark.Game.Adventure.MistyRevealer")
        .Members<&MistyRevealer::SetIsValid, &MistyRevealer::SetPosition, &MistyRevealer::SetRadius>();
}
