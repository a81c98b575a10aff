/*
 * Describes a component that holds shared shaders and textures, makes the newest one reachable
 * through mInstance, and hands its cube texture to the global shader values.
 */
#include "client/config/records/PScrObjDataManager.h"

#include "engine/core/Describe.h"
#include "engine/render/ShaderValues.h"

using namespace Engine;

namespace PScrObjData
{
static const auto description =
    Describe<PScrObjDataManager, Component>("PScrObjData.PScrObjDataManager")
        .Members<&PScrObjDataManager::replacementDepthShader, &PScrObjDataManager::replacementShadowShader,
                 &PScrObjDataManager::processShadowShader, &PScrObjDataManager::roleLODShader,
                 &PScrObjDataManager::bombLightIntensityCurve, &PScrObjDataManager::CharacterMainSceneReflectioCube,
                 &PScrObjDataManager::mInstance>()
        .Property<&PScrObjDataManager::Instance>()
        .Derived<&PScrObjDataManager::ReplacementDepthShader>()
        .Derived<&PScrObjDataManager::ReplacementShadowShader>()
        .Derived<&PScrObjDataManager::ProcessShadowShader>()
        .Derived<&PScrObjDataManager::RoleLODShader>()
        .Derived<&PScrObjDataManager::BombLightIntensityCurve>();

Ref<PScrObjDataManager> PScrObjDataManager::mInstance;

void PScrObjDataManager::OnCreate()
{
    mInstance = this;
    // Hands over the method and not the texture, so each call of it reads the field as it is at
    // that moment.
    ShaderValues::Tell(Bind(this, &PScrObjDataManager::TellShaders));
}

void PScrObjDataManager::TellShaders() const
{
    constexpr const char *CUBE = "_characterMainSceneReflectioCube";
    // The entry is erased when the field is empty; otherwise a cube that was set earlier would
    // stay in the global values.
    if (CharacterMainSceneReflectioCube) ShaderValues::Global.Textures[CUBE] = CharacterMainSceneReflectioCube;
    else ShaderValues::Global.Textures.Erase(CUBE);
}
}
