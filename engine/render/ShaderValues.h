#pragma once

#include "engine/core/Maths.h"
#include "engine/render/Texture.h"

#include <unordered_map>

namespace Engine
{
/// Values for the properties of shaders, by name. A shader takes no notice of those that it doesn't have.
struct ShaderValues
{
    std::unordered_map<std::string, Color> Colors;
    std::unordered_map<std::string, float> Floats;
    std::unordered_map<std::string, Vector4> Vectors;
    std::unordered_map<std::string, Ref<Texture>> Textures;
    /// Parts of shaders that are switched on.
    std::vector<std::string> Keywords;

    void SetKeyword(const std::string &aName, bool aOn);

    /// For all shaders, where a material has no value of its own. "_Time" is there in every frame: seconds of game time
    /// divided by 20, as they are, twice and three times as many.
    static ShaderValues Global;
};
}
