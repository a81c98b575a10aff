#include "engine/render/Shader.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"

namespace Engine
{
static const auto description =
    Describe<Shader, Asset>("Engine.Shader").Property<&Shader::Source>().Members<&Shader::HasProperty, &Shader::Tag>();

std::string Shader::Tag(const std::string &aName) const
{
    const auto tag = Text().Tags.find(aName);
    return tag == Text().Tags.end() ? std::string() : tag->second;
}

static AssetDraft ReadShader(AssetFile aFile)
{
    std::string source(aFile.Content.begin(), aFile.Content.end());
    const auto text = std::make_shared<const ShaderText>(ShaderText::Read(source));
    return {{}, [name = std::string(aFile.Stem()), source, text](const AssetFinder &) {
                return std::vector<Object *>{New<Shader>(name, source, *text)};
            }};
}

static const AssetKind shaders({".shader"}, &ReadShader);
}
