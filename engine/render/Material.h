#pragma once

#include "engine/core/Maths.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"

#include <unordered_map>

namespace Engine
{
/// A shader with values for its properties, by name.
///
///   { "type": "Engine.Material", "Shader": "Assets/Shaders/sea.shader", "Colors": { "Foam": "#ffffff" } }
class Material : public Asset
{
public:
    Ref<Engine::Shader> Shader;
    std::unordered_map<std::string, Color> Colors;
    std::unordered_map<std::string, float> Floats;
    std::unordered_map<std::string, Vector4> Vectors;
    std::unordered_map<std::string, Ref<Texture>> Textures;
};
}
