#include "engine/render/Programs.h"

#include "engine/core/Console.h"

#include <algorithm>

namespace Engine
{
namespace
{
constexpr const char *VERTEX_BEGIN = R"(#version 300 es
precision highp float;
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 color;
layout(location = 2) in vec2 corner;
layout(location = 3) in vec2 cornerExtra;
layout(location = 4) in vec3 cornerNormal;
layout(location = 5) in vec4 cornerTangent;
uniform mat4 ToView;
uniform mat4 ToWorld;
uniform vec4 _Time;
#ifdef SOLID
uniform vec4 _MainTex_ST;
#endif
out vec2 uv;
out vec2 extra;
out vec3 place;
out vec3 normal;
SHADE out vec4 tint;
void Place()
{
    gl_Position = ToView * vec4(position, 1);
    uv = corner;
#ifdef SOLID
    uv = uv * _MainTex_ST.xy + _MainTex_ST.zw;
#endif
    extra = cornerExtra;
    place = vec3(ToWorld * vec4(position, 1));
    vec3 x = vec3(ToWorld[0]), y = vec3(ToWorld[1]), z = vec3(ToWorld[2]);
    vec3 upright = cross(y, z);
    normal = mat3(upright, cross(z, x), cross(x, y)) * cornerNormal * sign(dot(upright, x));
    tint = vec4(color.rgb * color.a, color.a);
}
)";
constexpr const char *USUAL_VERTEX = "void main() { Place(); }\n";

constexpr const char *FRAGMENT_BEGIN = R"(#version 300 es
precision mediump float;
uniform sampler2D _MainTex;
uniform highp vec4 _Time;
in highp vec2 uv;
in highp vec2 extra;
in highp vec3 place;
in highp vec3 normal;
SHADE in vec4 tint;
out vec4 result;
)";
// Half a mipmap sharper than usual: pictures drawn a little smaller stay crisp.
constexpr const char *USUAL_FRAGMENT = "void main() { result = texture(_MainTex, uv, -0.5) * tint; }\n";
constexpr const char *SOLID_FRAGMENT = R"(
uniform vec4 _Color;
void main() { result = texture(_MainTex, uv) * tint * _Color; }
)";
constexpr const char *BROKEN = "void main() { result = vec4(1, 0, 1, 1); }\n";

std::string Complete(const char *aBegin, const std::string &aRest, const std::string &aDefinitions)
{
    std::string text = aBegin;
    const size_t version = text.find('\n') + 1;
    return text.insert(version, aDefinitions) + aRest;
}
}

Program &Programs::Get(size_t aPass, uint32_t aForm, std::initializer_list<const ShaderValues *> aValues)
{
    for (size_t i = 0; i < mText.Keywords.size(); ++i)
        if (std::ranges::any_of(aValues, [&](const ShaderValues *aOne) { return aOne->HasKeyword(mText.Keywords[i]); }))
            aForm |= FIRST_KEYWORD << i;
    std::unique_ptr<Program> &program = mPrograms[{aPass, aForm}];
    if (!program) program = Make(mText.Passes[aPass], aForm);
    return *program;
}

std::unique_ptr<Program> Programs::Make(const ShaderText::Pass &aPass, uint32_t aForm) const
{
    const std::string shade = aForm & FLAT ? "#define SHADE flat\n" : "#define SHADE\n";
    std::string definitions = shade;
    if (aForm & SOLID) definitions += "#define SOLID\n";
    for (size_t i = 0; i < mText.Keywords.size(); ++i)
        if (aForm & FIRST_KEYWORD << i) definitions += "#define " + mText.Keywords[i] + " 1\n";

    std::string fragment = !aPass.Fragment.empty() ? aPass.Fragment : aForm & SOLID ? SOLID_FRAGMENT : USUAL_FRAGMENT;
    if (aForm & CUT)
        fragment = "#define main WholeMain\n" + fragment +
                   "#undef main\nvoid main() { WholeMain(); if (result.a < 0.004) discard; }\n";
    try
    {
        return std::make_unique<Program>(
            Complete(VERTEX_BEGIN, aPass.Vertex.empty() ? USUAL_VERTEX : aPass.Vertex, definitions),
            Complete(FRAGMENT_BEGIN, fragment, definitions));
    }
    catch (const std::runtime_error &error)
    {
        Console::Error("the graphics card can't use " + mName + ": " + error.what());
        return std::make_unique<Program>(Complete(VERTEX_BEGIN, USUAL_VERTEX, shade),
                                         Complete(FRAGMENT_BEGIN, BROKEN, shade));
    }
}
}
