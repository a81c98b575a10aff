#pragma once

#include "engine/render/ShaderValues.h"

#include <map>
#include <set>

namespace Engine
{
/// What a shader's text says, as `Shader` describes it.
struct ShaderText
{
    enum class EBlend : uint8_t
    {
        ALPHA,
        ADD,
        MULTIPLY,
        NONE,
    };
    struct Pass
    {
        EBlend Blend = EBlend::ALPHA;
        std::string Vertex, Fragment; // empty: the usual one
    };

    std::vector<Pass> Passes;
    std::vector<std::string> Keywords;
    std::set<std::string> Properties;
    ShaderValues Defaults;
    std::map<std::string, std::string> Tags;
    int32_t Queue = 3000;

    /// From any thread. Throws `JsonError` that names the line of a directive that makes no sense.
    static ShaderText Read(const std::string &aSource);
};
}
