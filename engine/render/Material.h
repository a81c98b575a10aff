#pragma once

#include "engine/render/Shader.h"

namespace Engine
{
/// A shader with values for its properties, by name.
///
///   { "type": "Engine.Material", "Shader": "Assets/Shaders/sea.shader", "Colors": { "Foam": "#ffffff" } }
class Material : public Asset, public ShaderValues
{
public:
    static Material *Of(Engine::Shader *aShader);
    /// With the same name and values.
    static Material *Copy(const Material &aOriginal);

    Ref<Engine::Shader> Shader;
    /// In place of the shader's, unless it is below 0.
    int32_t Queue = -1;

    int32_t DrawnQueue() const;
    void SetKeyword(const std::string &aName, bool aOn) { ShaderValues::SetKeyword(aName, aOn); }
};
}
