#include "engine/render/Material.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Describe.h"

namespace Engine
{
static const auto shader = Describe<Shader, Asset>("Engine.Shader").Property<&Shader::Source>();
static const auto description =
    Describe<Material, Asset>("Engine.Material")
        .Members<&Material::Shader, &Material::Colors, &Material::Floats, &Material::Vectors, &Material::Textures>();

static const AssetKind shaders({".shader"},
                               [](AssetFile aFile) -> AssetDraft
                               {
                                   return {{},
                                           [name = std::string(aFile.Stem()),
                                            source = std::string(aFile.Content.begin(), aFile.Content.end())](
                                               const AssetFinder &)
                                           { return std::vector<Object *>{New<Shader>(name, source)}; }};
                               });
}
