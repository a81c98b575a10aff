/*
 * Writes the light of characters into the global shader values. The light's intensity is
 * multiplied into its colour beforehand, while the shadow's intensity goes to the shaders as a
 * value of its own.
 */
#include "client/sky/values/CharacterLight.h"

#include "client/sky/values/HashDataCollect.h"
#include "engine/render/ShaderValues.h"

using namespace Engine;
using Names = HashDataCollect;

void CharacterLight::TellShaders() const
{
    PropertyMap<Vector4> &vectors = ShaderValues::Global.Vectors;
    vectors[Names::CharacterLightColor] = Vector4(CharacterLightColor * CharacterLightIntensity);
    vectors[Names::CharacterAmbientLightColor] = Vector4(CharacterAmbientColor);
    vectors[Names::CharacterShadowColor] = Vector4(CharacterShadowColor);
    ShaderValues::Global.Floats[Names::CharacterShadowIntensity] = CharacterShadowIntensity;
}
