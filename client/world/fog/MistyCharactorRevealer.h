#pragma once

#include "client/world/fog/MistyRevealer.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::Game::Adventure
{
/// Goes with a character, and lifts the fog as far as its `CharactorRadius` says.
class MistyCharactorRevealer : public MistyRevealer
{
public:
    void InitInfo(Engine::SceneObject *aCharaObj);
    Engine::SceneObject *CharaObj() const { return mCharaObj.Get(); }

    /// Not valid any more once the character has ended.
    void Update(float aDelta) override;

private:
    Engine::Ref<Engine::SceneObject> mCharaObj;
};
}
