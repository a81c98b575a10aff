#pragma once

#include "engine/render/RenderTexture.h"

/// What lies behind it: all that has been drawn by the time when the texture itself is first drawn.
class PictureBehind : public Engine::RenderTexture
{
public:
    /// As large as the screen.
    PictureBehind();
    bool IsTaken() const { return mIsTaken; }

protected:
    void Upload() override;

private:
    bool mIsTaken = false;
};
