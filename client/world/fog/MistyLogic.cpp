/*
 * Joins the fog to a map and its characters. Init has MistyCore make the picture and places an
 * object that draws it. AddCharactor then gives a character a revealer that is held twice: here,
 * where Update moves it, and in MistyCore, which lights its place. Init has to come first, as it
 * drops the revealers in both.
 */
#include "client/world/fog/MistyLogic.h"

#include "client/assets/instances/AssetManager.h"
#include "client/world/fog/MistyCore.h"
#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"

using namespace Engine;
using Instances = ResourceManager::AssetManager;

namespace Quillmark::Game::Adventure
{
using InitFog = void (MistyLogic::*)(const Framework::LuaIntegration::ActionVoid &, Transform *, const std::string &,
                                     const Vector3 &, float, float, float, float, const std::vector<Vector3> &);
// Singleton has an Init too, so the cast has to pick this one.
static const auto description =
    Describe<MistyLogic>("Quillmark.Game.Adventure.MistyLogic")
        .Property<&MistyLogic::Instance>()
        .Members<static_cast<InitFog>(&MistyLogic::Init), &MistyLogic::AddCharactor, &MistyLogic::Update,
                 &MistyLogic::CreateRender, &MistyLogic::GetMistyRevealer, &MistyLogic::RestoreMistyRevealer,
                 &MistyLogic::GetMistyCharactorRevealer, &MistyLogic::RestoreMistyCharactorRevealer,
                 &MistyLogic::Dispose>()
        .Defaults<static_cast<InitFog>(&MistyLogic::Init)>({Value()});
// The comma gives the static a value; what counts is the call, which signs Dispose up for the end
// of the game.
static const bool registered = (GameEnd::On<&MistyLogic::Dispose>(EGameEnd::PARTS), true);

void MistyLogic::Init(const Framework::LuaIntegration::ActionVoid &aCallback, Transform *aMapParent,
                      const std::string &aPath, const Vector3 &aMistyPos, float aWorldSizeWidth, float aWorldSizeHeight,
                      float aRatio, float aPlayerRadius, const std::vector<Vector3> &aExploredPosArr)
{
    Dispose();
    MistyCore *fog = MistyCore::Instance();
    if (!fog) return; // the app quits
    fog->Init(aMistyPos, aWorldSizeWidth, aWorldSizeHeight, aRatio, aPlayerRadius, aExploredPosArr);
    // There is no texture if the sizes were refused; the callback comes even then.
    if (fog->Texture())
        if (const MistyRender *render = CreateRender(aMapParent, aPath))
        {
            // A world 200 wide gives a scale of 4.
            constexpr float MESH_SIZE = 50;
            Transform &place = render->Transform();
            place.SetPosition(aMistyPos);
            // Half turns around x and z leave y as it is but reverse x, which MistyRender makes up
            // for with a negative texture scale.
            place.SetAngles({180, 0, 180});
            place.SetLocalScale({aWorldSizeWidth / MESH_SIZE, aWorldSizeHeight / MESH_SIZE, 1});
        }
    aCallback();
}

void MistyLogic::AddCharactor(SceneObject *aCharaObj)
{
    if (!aCharaObj || std::ranges::count(mRevealers, aCharaObj, &MistyCharactorRevealer::CharaObj)) return;
    const CharactorRevealer revealer = GetMistyCharactorRevealer();
    revealer->InitInfo(aCharaObj);
    mRevealers.push_back(revealer);
    MistyCore::AddRevealer(revealer);
}

void MistyLogic::Update(float aDelta)
{
    // Moves each revealer first and then asks whether it is valid, so one whose character has
    // ended leaves both lists in the same call.
    std::erase_if(mRevealers,
                  [aDelta](const CharactorRevealer &aRevealer)
                  {
                      aRevealer->Update(aDelta);
                      if (!aRevealer->IsValid()) MistyCore::RemoveRevealer(aRevealer);
                      return !aRevealer->IsValid();
                  });
}

MistyRender *MistyLogic::CreateRender(Transform *aTrans, const std::string &aPath)
{
    if (!aTrans) return nullptr;
    SceneObject *object = Instances::instance()->SyncLoadObj(aPath, nullptr, {});
    if (!object) return nullptr;
    object->Transform().SetParent(aTrans);
    auto *render = object->Add<MistyRender>();
    mRenders.emplace_back(render);
    return render;
}

void MistyLogic::RestoreMistyRevealer(const Revealer &aRevealer)
{
    if (!aRevealer) return;
    aRevealer->SetIsValid(false);
    MistyCore::RemoveRevealer(aRevealer);
}

void MistyLogic::RestoreMistyCharactorRevealer(const CharactorRevealer &aRevealer)
{
    RestoreMistyRevealer(aRevealer);
    // It must leave this list too, or the next Update would make it valid again, and AddCharactor
    // would take its character for one already there.
    std::erase(mRevealers, aRevealer);
}

void MistyLogic::Dispose()
{
    mRevealers.clear();
    // The list is empty before the first object goes. Renders that have already ended are passed
    // over.
    for (const Ref<MistyRender> &render : std::exchange(mRenders, {}))
        if (render) Instances::instance()->DestroyObj(&render->Owner());
    if (MistyCore *fog = MistyCore::Existing()) fog->Dispose();
}
}
