#pragma once

#include "engine/core/Maths.h"
#include "engine/render/PropertyMap.h"
#include "engine/render/Texture.h"

namespace Engine
{
/// Values for the properties of shaders, by name. A shader takes no notice of those that it doesn't have.
struct ShaderValues
{
    PropertyMap<Color> Colors;
    PropertyMap<float> Floats;
    PropertyMap<Vector4> Vectors;
    PropertyMap<Matrix> Matrices;
    PropertyMap<Ref<Texture>> Textures;
    /// Parts of shaders that are switched on.
    std::vector<std::string> Keywords;

    void SetKeyword(const std::string &aName, bool aOn);
    bool HasKeyword(const std::string &aName) const;

    /// Another number than before if any value may have changed, keywords aside. Equal ones tell equal values.
    uint64_t Version() const
    {
        return std::max(
            {Colors.Version(), Floats.Version(), Vectors.Version(), Matrices.Version(), Textures.Version()});
    }

    /// For all shaders, where a material has no value of its own. "_Time" is there in every frame: seconds of game time
    /// divided by 20, as they are, twice and three times as many.
    static ShaderValues Global;
    /// Calls it now, and again whenever a game begins anew, as long as its target lives: for what is told only once.
    static void Tell(const Delegate<void()> &aTeller);
    /// Forgets what the last game's scripts have told all shaders. What stays tells them its values again.
    static void BeginAnew();
};
}
