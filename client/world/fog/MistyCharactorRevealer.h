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

    /// Follows the character, and is no longer valid once that has ended.
    void Update(float aDelta) override;

private:
    Engine::Ref<Engine::SceneObject> mCharaObj;
};
}
