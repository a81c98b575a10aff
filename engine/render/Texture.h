#pragma once

#include "engine/assets/Asset.h"
#include "engine/render/Picture.h"

namespace Engine
{
/// A picture as the graphics card holds it.
class Texture : public Asset
{
public:
    Texture(std::string aName, Picture aPicture);
    ~Texture() override;

    int32_t Width() const { return mWidth; }
    int32_t Height() const { return mHeight; }

    /// Makes it the one that is drawn with. Below 0.7 of its size it needs mipmaps, which cost time. The pixels go to
    /// the card only now, so that textures can be loaded where nothing is drawn.
    void Use(bool aWithMipmaps);

private:
    int32_t mWidth, mHeight;
    std::optional<Picture> mPicture; // until it is first used
    uint32_t mNumber = 0;
    bool mHasMipmaps = false;
};
}
