/*
 * Makes both kinds of terrain atlas, and their public names, known by string. The two share one
 * template of members, so a field added to TerrainAtlas has to be listed only once here. It all
 * runs while the program's static objects are set up.
 */
#include "client/world/maps/TerrainAtlases.h"

#include "engine/core/Describe.h"

using Engine::Describe;
using Quillmark::Game::Adventure::AdventureTerrainAtlasInfo;
using Quillmark::Game::NationalWar::NationalWarTerrainResInfo;

template <class T>
static void DescribeAtlas(const char *aName)
{
    // T is a template parameter, so the calls behind this need the word "template" to be parsed.
    Describe<T, Engine::Asset>(aName)
        .template Members<&T::mTexture, &T::mTextureSize, &T::mTransparency, &T::mResIdList, &T::mUVList,
                          &T::mBrotherAtlasPath, &T::GetTextureUvByResId>()
        .template Derived<&T::Texture>()
        .template Derived<&T::TextureSize>()
        .template Derived<&T::Transparency>()
        .template Derived<&T::BrotherAtlasPath>();
}

// The value means nothing: a variable needs an initializer, and that is what runs the calls.
static const bool descriptions = []
{
    DescribeAtlas<AdventureTerrainAtlasInfo>("Quillmark.Game.Adventure.AdventureTerrainAtlasInfo");
    DescribeAtlas<NationalWarTerrainResInfo>("Quillmark.Game.NationalWar.NationalWarTerrainResInfo");
    Describe<Quillmark::Public::AdventureTerrainAtlasInfo, AdventureTerrainAtlasInfo>(
        "Quillmark.Public.AdventureTerrainAtlasInfo");
    Describe<Quillmark::Public::NationalWarTerrainResInfo, NationalWarTerrainResInfo>(
        "Quillmark.Public.NationalWarTerrainResInfo");
    return true;
}();
