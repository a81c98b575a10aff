/*
 * Copies the place and radius of a character into its revealer, at once in InitInfo and then
 * whenever Update is called.
 */
#include "client/world/fog/MistyCharactorRevealer.h"

#include "client/world/fog/CharactorRadius.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Game::Adventure
{
static const auto description =
    Describe<MistyCharactorRevealer, MistyRevealer>("Quillmark.Game.Adventure.MistyCharactorRevealer")
        .Members<&MistyCharactorRevealer::InitInfo>()
        .Property<&MistyCharactorRevealer::CharaObj>();

void MistyCharactorRevealer::InitInfo(SceneObject *aCharaObj)
{
    mCharaObj = aCharaObj;
    Update(0);
}

void MistyCharactorRevealer::Update(float)
{
    const SceneObject *character = CharaObj();
    // Without a CharactorRadius the radius is 0, yet the revealer stays valid; without a character
    // it is not valid, and lies at 0.
    const auto *radius = character ? character->Get<CharactorRadius>() : nullptr;
    SetPosition(character ? character->Transform().Position() : Vector3(0));
    SetRadius(radius ? radius->Radius : 0);
    SetIsValid(character);
}
}
