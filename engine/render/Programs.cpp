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

Program &Programs::Get(size_t aPass, uint32_t aForm, const std::vector<std::string> &aKeywords)
{
    std::string definitions = aForm & FLAT ? "#define SHADE flat\n" : "#define SHADE\n";
    for (size_t i = 0; i < mText.Keywords.size(); ++i)
        if (std::ranges::find(aKeywords, mText.Keywords[i]) != aKeywords.end())
        {
            aForm |= 4u << i;
            definitions += "#define " + mText.Keywords[i] + " 1\n";
        }
    std::unique_ptr<Program> &program = mPrograms[{aPass, aForm}];
    if (program) return *program;

    const ShaderText::Pass &pass = mText.Passes[aPass];
    const auto make = [&](std::string aFragment)
    {
        if (aForm & CUT)
            aFragment = "#define main Color\n" + aFragment +
                        "#undef main\nvoid main() { Color(); if (result.a < 0.004) discard; }\n";
        program = std::make_unique<Program>(
            Complete(VERTEX_BEGIN, pass.Vertex.empty() ? USUAL_VERTEX : pass.Vertex, definitions),
            Complete(FRAGMENT_BEGIN, aFragment, definitions));
    };
    try
    {
        make(pass.Fragment.empty() ? USUAL_FRAGMENT : pass.Fragment);
    }
    catch (const std::runtime_error &error)
    {
        Console::Error("the graphics card can't use " + mName + ": " + error.what());
        program = std::make_unique<Program>(Complete(VERTEX_BEGIN, USUAL_VERTEX, definitions),
                                            Complete(FRAGMENT_BEGIN, BROKEN, definitions));
    }
    return *program;
}
}
