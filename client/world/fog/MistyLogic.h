#pragma once

#include "client/core/Singleton.h"
#include "client/lua/Callbacks.h"
#include "client/world/fog/MistyCharactorRevealer.h"
#include "client/world/fog/MistyRender.h"

namespace Quillmark::Game::Adventure
{
/// For scripts: lays fog over a map, and lifts it around characters.
class MistyLogic : public Framework::Singleton<MistyLogic>
{
public:
    using Revealer = std::shared_ptr<MistyRevealer>;
    using CharactorRevealer = std::shared_ptr<MistyCharactorRevealer>;
    using Transform = Engine::Transform;
    using Vector3 = Engine::Vector3;

    /// As `MistyCore::Init`, with the object template that draws the fog, under that parent. Calls back at once.
    void Init(const Framework::LuaIntegration::ActionVoid &aCallback, Transform *aMapParent, const std::string &aPath,
              const Vector3 &aMistyPos, float aWorldSizeWidth, float aWorldSizeHeight, float aRatio,
              float aPlayerRadius, const std::vector<Vector3> &aExploredPosArr);
    using Singleton::Init;

    /// Lifts the fog around a character from now on, until that ends. One that is there already stays as it is.
    void AddCharactor(Engine::SceneObject *aCharaObj);
    /// Is called in every frame: the fog follows the characters.
    void Update(float aDelta);

    /// Another object that draws the same fog. None without a parent, or if there is no such template.
    MistyRender *CreateRender(Transform *aTrans, const std::string &aPath);

    // For places that a script decides on: `MistyCore::AddRevealer` has the fog lift there. What is given back lifts
    // nothing any more.
    Revealer GetMistyRevealer() const { return std::make_shared<MistyRevealer>(); }
    void RestoreMistyRevealer(const Revealer &aRevealer);
    CharactorRevealer GetMistyCharactorRevealer() const { return std::make_shared<MistyCharactorRevealer>(); }
    void RestoreMistyCharactorRevealer(const CharactorRevealer &aRevealer);

    /// Takes the fog away with all that draws it.
    void Dispose();

private:
    std::vector<CharactorRevealer> mRevealers;
    std::vector<Engine::Ref<MistyRender>> mRenders;
};
}
