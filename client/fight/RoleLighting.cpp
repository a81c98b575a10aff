/*
 * Writes the direction of the fighters' light into the global shader values and then calls
 * TellShaders. OnStart hands this update to ShaderValues as a callback.
 */
#include "client/fight/RoleLighting.h"

#include "engine/core/Describe.h"
#include "engine/render/ShaderValues.h"

using namespace Engine;

namespace FightDemo
{
static const auto description =
    Describe<RoleLighting, Component>("FightDemo.RoleLighting")
        .Members<&RoleLighting::Ins, &RoleLighting::CharacterLightIntensity, &RoleLighting::CharacterShadowIntensity,
                 &RoleLighting::CharacterLightColor, &RoleLighting::CharacterAmbientColor,
                 &RoleLighting::CharacterShadowColor, &RoleLighting::roleShadowPos,
                 &RoleLighting::UpdateMaterialUniforms>();

void RoleLighting::UpdateMaterialUniforms() const
{
    // Turned round, so that it points back towards the light; the 0 marks a direction, not a
    // place.
    ShaderValues::Global.Vectors["_CustomLightDir"] = Vector4(-Transform().Forward(), 0);
    TellShaders();
}

void RoleLighting::OnStart() { ShaderValues::Tell(Bind(this, &RoleLighting::UpdateMaterialUniforms)); }
}
