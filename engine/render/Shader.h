#pragma once

#include "engine/render/Programs.h"

namespace Engine
{
/// How things are drawn: GLSL ES 3.00, with lines that tell the engine what to do with it.
///
///   #pragma property color Foam = #ffffff
///   #pragma property texture Waves
///   #pragma property float Speed = 0.5
///   #pragma keyword STORMY
///   #pragma fragment
///   void main()
///   {
///       vec4 wave = texture(Waves, uv + vec2(Speed * _Time.y, 0));
///       result = texture(_MainTex, uv) * tint + wave * Foam;
///   }
///
/// Properties are uniforms of the kinds "float", "color", "vector", "matrix", "texture" and "cube", and materials set
/// them. Always there are `_MainTex`, what the thing itself shows, and `_Time`. All colours are multiplied by their
/// alpha: `tint`, those of textures and properties, and the `result`. `place` and `normal` tell where in the world the
/// pixel is, and which way the surface looks. What stands before the first stage belongs to all.
///
/// Without "#pragma vertex" the corners go where they belong; in one of your own, `Place()` does that. It can read what
/// the mesh says of each corner: `position` in the mesh's space, `ToWorld` from there to the world, `color` as it was
/// given, `corner` and `cornerExtra` in textures, `cornerNormal` and `cornerTangent`.
///
/// "#pragma pass" begins another round, drawn over the last; "#pragma blend" tells how it mixes with what is there:
/// "alpha", "add", "multiply" or "none". Of the same order, "#pragma queue 3100" is drawn after lower ones, 3000 being
/// the usual, and 2000 that of meshes. Up to 2500 things are solid: they come first, mix with nothing, and cover what
/// is behind them. "#pragma depth" says otherwise: "write" covers, "test" is only covered, "none" ignores what is
/// nearer.
/// "#pragma tag NAME VALUE" is for whoever asks for it. With `textureLod`, textures are there at half their size, a
/// quarter of it, and so on.
///
/// `Lit(color)` is the colour in the light that falls there, `Fogged(color)` what the air leaves of it, and
/// `Mirrored(0.5)` what a surface shows of its surroundings: sharp with 0, all blurred with 1. `Sight()` is the way in
/// which the camera looks there. Who calls none of them doesn't pay for light.
class Shader : public Asset
{
public:
    Shader(const std::string &aPath, const std::string &aSource, ShaderText aText);

    const std::string &Source() const { return mPrograms->Source(); }
    const ShaderText &Text() const { return mPrograms->Text(); }
    const std::shared_ptr<Engine::Programs> &Programs() const { return mPrograms; }

    bool HasProperty(const std::string &aName) const { return Text().Properties.contains(aName); }
    /// Empty if it has none of that name.
    std::string Tag(const std::string &aName) const;

private:
    std::shared_ptr<Engine::Programs> mPrograms;
};
}
