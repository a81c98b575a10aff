#pragma once

#include "engine/render/Texture.h"

namespace Engine
{
/// A texture that is drawn on, by cameras or by passes of their own.
class RenderTexture : public Texture
{
public:
    RenderTexture(std::string aName, int32_t aWidth, int32_t aHeight);
    ~RenderTexture() override;

    /// What is drawn from now on goes there.
    void Target();
    Picture Read();

protected:
    void Upload() override;

private:
    bool mIsNew = true;
    uint32_t mFrame = 0, mMasks = 0;
};
}
