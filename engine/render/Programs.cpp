#include "engine/render/Programs.h"

#include "engine/core/Console.h"
#include "engine/render/Lighting.h"
#include "engine/render/Screen.h"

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
layout(location = 0) out vec4 result;
)";
// Half a mipmap sharper than usual: pictures drawn a little smaller stay crisp.
constexpr const char *USUAL_FRAGMENT = "void main() { result = texture(_MainTex, uv, -0.5) * tint; }\n";
constexpr const char *SOLID_FRAGMENT = R"(
uniform vec4 _Color, _Emission;
uniform float _Cutoff;
void main()
{
    vec4 own = texture(_MainTex, uv) * tint * _Color;
#ifdef CUTOUT
    if (own.a < _Cutoff) discard;
#endif
    result = Lit(own);
    result.rgb += _Emission.rgb;
    result = Fogged(result);
}
)";
// What lies before the map casts its shadow too.
constexpr const char *CASTING_VERTEX = R"(
#undef main
void main()
{
    WholeMain();
    gl_Position.z = max(gl_Position.z, -gl_Position.w);
}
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

bool Programs::KnowsLight(const ShaderText::Pass &aPass, uint32_t aForm)
{
    return aPass.KnowsLight || aPass.Mirrors || (aPass.Fragment.empty() && aForm & SOLID);
}

std::unique_ptr<Program> Programs::Make(const ShaderText::Pass &aPass, uint32_t aForm) const
{
    std::string shade = aForm & FLAT ? "#define SHADE flat\n" : "#define SHADE\n";
    // Without a card, numbers of 16 bits save nothing: they are made of others, which takes longer than all else.
    if (Screen::IsDrawnByProcessor()) shade += "#define mediump highp\n";
    std::string definitions = shade;
    constexpr std::pair<EForm, const char *> FORMS[] = {{SOLID, "SOLID"},
                                                        {UNLIT, "LIGHT_IS_WHITE"},
                                                        {SHADOWED, "LIGHT_HAS_SHADOWS"},
                                                        {LIGHTMAPPED, "LIGHT_HAS_MAP"},
                                                        {LAMPLIT, "LIGHT_HAS_LAMPS"},
                                                        {FOGGED, "LIGHT_HAS_FOG"}};
    for (const auto &[form, name] : FORMS)
        if (aForm & form) definitions += "#define " + std::string(name) + "\n";
    for (size_t i = 0; i < mText.Keywords.size(); ++i)
        if (aForm & FIRST_KEYWORD << i) definitions += "#define " + mText.Keywords[i] + " 1\n";

    std::string fragment = !aPass.Fragment.empty() ? aPass.Fragment : aForm & SOLID ? SOLID_FRAGMENT : USUAL_FRAGMENT;
    if (aForm & (CUT | FADED | GRAY))
    {
        fragment = "#define main WholeMain\n" + fragment + "#undef main\n";
        if (aForm & FADED) fragment += "uniform float _Transparency;\n";
        fragment += "void main()\n{\n    WholeMain();\n";
        if (aForm & FADED) fragment += "    result *= clamp(1.0 - _Transparency, 0.0, 1.0);\n";
        if (aForm & GRAY) fragment += "    result.rgb = vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114)));\n";
        if (aForm & CUT) fragment += "    if (result.a < 0.004) discard;\n";
        fragment += "}\n";
    }
    if (aPass.Mirrors) fragment = Lighting::MIRROR_TEXT + fragment;
    if (KnowsLight(aPass, aForm)) fragment = Lighting::TEXT + fragment;
    std::string vertex = aPass.Vertex.empty() ? USUAL_VERTEX : aPass.Vertex;
    if (aForm & CASTING)
    {
        vertex = "#define main WholeMain\n" + vertex + CASTING_VERTEX;
        if (fragment.find("discard") == std::string::npos) fragment = "void main() {}\n";
    }
    try
    {
        return std::make_unique<Program>(Complete(VERTEX_BEGIN, vertex, definitions),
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
