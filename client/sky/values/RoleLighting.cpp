/*
 * Makes the newest component available through Ins, then hands ShaderValues a bound
 * UpdateMaterialUniforms, by which the values of the light reach the shaders.
 */
#include "client/sky/values/RoleLighting.h"

#include "engine/core/Describe.h"
#include "engine/render/ShaderValues.h"

using namespace Engine;

static const auto description =
    Describe<RoleLighting, Component>("RoleLighting")
        .Members<&RoleLighting::Ins, &RoleLighting::CharacterLightIntensity, &RoleLighting::CharacterShadowIntensity,
                 &RoleLighting::CharacterLightColor, &RoleLighting::CharacterAmbientColor,
                 &RoleLighting::CharacterShadowColor, &RoleLighting::roleShadowPos, &RoleLighting::lightTrans,
                 &RoleLighting::UpdateMaterialUniforms>()
        .Derived<&RoleLighting::LightTrans>();

void RoleLighting::OnCreate()
{
    Ins = this;
    // Overwrites what a template may have set, so LightTrans gives this object's own transform.
    lightTrans = &Transform();
}

void RoleLighting::OnStart() { ShaderValues::Tell(Bind(this, &RoleLighting::UpdateMaterialUniforms)); }
