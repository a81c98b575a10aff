#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"

namespace PScrObjData
{
/// Shaders and other resources of the whole app, as its first scene has them. All shaders can read the cube, as
/// "_characterMainSceneReflectioCube".
class PScrObjDataManager : public Engine::Component
{
public:
    /// The one that was made last, or none.
    static Engine::Ref<PScrObjDataManager> mInstance;
    static PScrObjDataManager *Instance() { return mInstance.Get(); }

    Engine::Ref<Engine::Shader> replacementDepthShader, replacementShadowShader, processShadowShader, roleLODShader;
    /// How bright a bomb's light is, over seconds.
    Engine::AnimationCurve bombLightIntensityCurve;
    /// What characters mirror in the main scene.
    Engine::Ref<Engine::Texture> CharacterMainSceneReflectioCube;

    Engine::Shader *ReplacementDepthShader() const { return replacementDepthShader.Get(); }
    Engine::Shader *ReplacementShadowShader() const { return replacementShadowShader.Get(); }
    Engine::Shader *ProcessShadowShader() const { return processShadowShader.Get(); }
    Engine::Shader *RoleLODShader() const { return roleLODShader.Get(); }
    const Engine::AnimationCurve &BombLightIntensityCurve() const { return bombLightIntensityCurve; }

    void OnCreate() override;

private:
    void TellShaders() const;
};
}
