#include "client/sky/values/CharacterLight.h"

#include "client/sky/values/HashDataCollect.h"
#include "engine/render/ShaderValues.h"

using namespace Engine;
using Names = HashDataCollect;

static Vector4 ToVector(const Color &aColor) { return {aColor.r, aColor.g, aColor.b, aColor.a}; }

void CharacterLight::TellShaders() const
{
    PropertyMap<Vector4> &vectors = ShaderValues::Global.Vectors;
    vectors[Names::CharacterLightColor] = ToVector(CharacterLightColor * CharacterLightIntensity);
    vectors[Names::CharacterAmbientLightColor] = ToVector(CharacterAmbientColor);
    vectors[Names::CharacterShadowColor] = ToVector(CharacterShadowColor);
    ShaderValues::Global.Floats[Names::CharacterShadowIntensity] = CharacterShadowIntensity;
}
