#include "engine/render/Programs.h"

#include "engine/core/Console.h"

#include <algorithm>

namespace Engine
{
namespace
{
constexpr uint32_t FIRST_KEYWORD = 4; // the bit after those of EForm

constexpr const char *VERTEX_BEGIN = R"(#version 300 es
precision highp float;
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 color;
layout(location = 2) in vec2 corner;
layout(location = 3) in vec2 cornerExtra;
uniform mat4 ToView;
uniform vec4 _Time;
out vec2 uv;
out vec2 extra;
SHADE out vec4 tint;
void Place()
{
    gl_Position = ToView * vec4(position, 1);
    uv = corner;
    extra = cornerExtra;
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
SHADE in vec4 tint;
out vec4 result;
)";
// Half a mipmap sharper than usual: pictures drawn a little smaller stay crisp.
constexpr const char *USUAL_FRAGMENT = "void main() { result = texture(_MainTex, uv, -0.5) * tint; }\n";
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
        if (std::ranges::any_of(aValues, [&](const ShaderValues *aOne)
                                { return std::ranges::count(aOne->Keywords, mText.Keywords[i]) > 0; }))
            aForm |= FIRST_KEYWORD << i;
    std::unique_ptr<Program> &program = mPrograms[{aPass, aForm}];
    if (!program) program = Make(mText.Passes[aPass], aForm);
    return *program;
}

std::unique_ptr<Program> Programs::Make(const ShaderText::Pass &aPass, uint32_t aForm) const
{
    const std::string shade = aForm & FLAT ? "#define SHADE flat\n" : "#define SHADE\n";
    std::string definitions = shade;
    for (size_t i = 0; i < mText.Keywords.size(); ++i)
        if (aForm & FIRST_KEYWORD << i) definitions += "#define " + mText.Keywords[i] + " 1\n";

    std::string fragment = aPass.Fragment.empty() ? USUAL_FRAGMENT : aPass.Fragment;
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
