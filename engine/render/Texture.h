#pragma once

#include "engine/render/Picture.h"

namespace Engine
{
/// A picture as the graphics card holds it.
class Texture : public Object
{
public:
    Texture(std::string aName, Picture aPicture);
    ~Texture() override;

    const std::string &Name() const override { return mName; }
    void SetName(std::string aName) override { mName = std::move(aName); }

    int32_t Width() const { return mWidth; }
    int32_t Height() const { return mHeight; }

    /// Draws with it from now on, be it smaller than it is. The first time takes the pixels to the card, so that
    /// textures can be loaded where nothing is drawn.
    void Use(bool aSmaller);

private:
    std::string mName;
    int32_t mWidth, mHeight;
    std::optional<Picture> mPicture; // until it is first used
    uint32_t mNumber = 0;
    bool mHasMipmaps = false;
};
}
