#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/Maths.h"
#include "engine/render/Texture.h"

#include <algorithm>
#include <map>
#include <optional>

namespace Quillmark::Game
{
/// An atlas of a map's terrains: which part of the picture shows which of them. Its size tells how large each is there,
/// as the builders of tiles take it.
template <class Size>
class TerrainAtlas : public Engine::Asset
{
public:
    Engine::Ref<Engine::Texture> mTexture;
    Size mTextureSize{};
    /// Whether the terrains are to be drawn with a material that one sees through.
    bool mTransparency = false;
    std::vector<uint32_t> mResIdList;
    /// Where the middle of each terrain is in the picture.
    std::vector<Engine::Vector2> mUVList;
    /// The path of an atlas that goes with it.
    std::string mBrotherAtlasPath;

    Engine::Texture *Texture() const { return mTexture.Get(); }
    const Size &TextureSize() const { return mTextureSize; }
    bool Transparency() const { return mTransparency; }
    const std::string &BrotherAtlasPath() const { return mBrotherAtlasPath; }

    /// The middle of a terrain's picture; (0, 0) if it has none.
    Engine::Vector2 GetTextureUvByResId(uint32_t aResId) const
    {
        const auto place = size_t(std::ranges::find(mResIdList, aResId) - mResIdList.begin());
        return place < std::min(mResIdList.size(), mUVList.size()) ? mUVList[place] : Engine::Vector2();
    }

    /// The places of all terrains, by their ids.
    using Places = std::map<uint32_t, Engine::Vector2>;
    const Places &TextureDict()
    {
        if (!mTextureDict)
        {
            mTextureDict.emplace();
            for (const uint32_t id : mResIdList) mTextureDict->emplace(id, GetTextureUvByResId(id));
        }
        return *mTextureDict;
    }
    void SetTextureDict(Places aPlaces)
    {
        mResIdList.clear();
        mUVList.clear();
        for (const auto &[id, place] : aPlaces)
        {
            mResIdList.push_back(id);
            mUVList.push_back(place);
        }
        mTextureDict = std::move(aPlaces);
    }

private:
    std::optional<Places> mTextureDict; // made when somebody first asks for it
};
}
