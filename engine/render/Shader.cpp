/*
 * Turns the bytes of a ".shader" file into a `Shader`. The text is parsed while the file is read,
 * and the draft's callback makes the object from the result.
 */
#include "engine/render/Shader.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"

#include <filesystem>

namespace Engine
{
static const auto description =
    Describe<Shader, Asset>("Engine.Shader").Property<&Shader::Source>().Members<&Shader::HasProperty, &Shader::Tag>();

Shader::Shader(const std::string &aPath, const std::string &aSource, ShaderText aText)
    : Asset(std::filesystem::path(aPath).stem()), mPrograms(Engine::Programs::Of(aPath, aSource, std::move(aText)))
{
}

std::string Shader::Tag(const std::string &aName) const
{
    const auto tag = Text().Tags.find(aName);
    return tag == Text().Tags.end() ? std::string() : tag->second;
}

static AssetDraft ReadShader(AssetFile aFile)
{
    std::string source(aFile.Content.begin(), aFile.Content.end());
    // Parsed before the draft is returned, so a directive that makes no sense throws here and not
    // in the callback.
    const auto text = std::make_shared<const ShaderText>(ShaderText::Read(source));
    return {{}, [path = aFile.Path, source, text](const AssetFinder &) {
                return std::vector<Object *>{New<Shader>(path, source, *text)};
            }};
}

static const AssetKind shaders({".shader"}, &ReadShader);
}
