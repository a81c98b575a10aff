#pragma once

#include "engine/core/Maths.h"
#include "engine/render/Texture.h"
#include "engine/video/MovieQueue.h"

namespace Engine
{
/// What a movie shows just now. Without one, it is a transparent pixel.
class MovieTexture : public Texture
{
public:
    MovieTexture();

    /// Shows what the queue has for that time.
    void Take(MovieQueue &aQueue, double aTime);
    void Clear();
    /// As it is to be seen, in pixels; 0 without a movie.
    Vector2 Size() const;

    uint8_t AlphaAt(int32_t aX, int32_t aY) override;

protected:
    void Upload() override;

private:
    void Show();

    MoviePicture mPicture;
    glm::ivec2 mOnCard{}; // the size that the picture has on the card
    bool mIsOld = true;
};
}
