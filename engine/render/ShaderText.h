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
        USUAL, // none for solid things, otherwise alpha
        ALPHA,
        ADD,
        MULTIPLY,
        NONE,
    };
    enum class EDepth : uint8_t
    {
        USUAL, // solid things write, all others test
        WRITE, // covers what is behind it
        TEST,  // is only covered itself
        NONE,
    };
    struct Pass
    {
        EBlend Blend = EBlend::USUAL;
        EDepth Depth = EDepth::USUAL;
        std::string Vertex, Fragment; // empty: the usual one
        bool KnowsLight = false;      // calls `Lit`, `Fogged` or `Sight`
        bool Mirrors = false;         // calls `Mirrored`
    };

    std::vector<Pass> Passes;
    std::vector<std::string> Keywords;
    std::set<std::string> Properties;
    ShaderValues Defaults;
    std::map<std::string, std::string> Tags;
    /// Below 0 it is the usual one of what is drawn.
    int32_t Queue = -1;
    /// Its vertex parts go by where each mesh is, or by the corners in its own space: meshes can't be put together.
    bool KnowsMeshes = false;
    /// It reads "_Transparency".
    bool FadesItself = false;
    /// Its fragment parts choose by themselves how coarse the textures are that they read.
    bool ChoosesMipmaps = false;

    /// From any thread. Throws `JsonError` that names the line of a directive that makes no sense.
    static ShaderText Read(const std::string &aSource);
};
}
