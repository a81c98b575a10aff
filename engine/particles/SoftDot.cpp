/*
 * Paints one white dot when first asked, and keeps it for all holders until the last is gone. Also
 * finds a material's picture, and tells when the dot should stand in for it.
 */
#include "engine/particles/SoftDot.h"

#include "engine/core/TypeOf.h"

#include <cmath>

namespace Engine
{
int SoftDot::sHolders = 0;
Ref<Texture> SoftDot::sTexture;

SoftDot::~SoftDot()
{
    if (--sHolders == 0) DestroyNow(sTexture);
}

Texture &SoftDot::Get() const
{
    if (sTexture) return *sTexture;
    constexpr int32_t SIZE = 64;
    Picture picture(SIZE, SIZE);
    for (int32_t y = 0; y < SIZE; ++y)
        for (int32_t x = 0; x < SIZE; ++x)
        {
            const float middle = (SIZE - 1) / 2.0f, distance = std::hypot(float(x) - middle, float(y) - middle);
            // Reaches 0 at 31 pixels from the middle, so the border is fully clear. At 15.5, part
            // is 0.5, height 0.75 and alpha 108.
            const float part = std::min(distance / (SIZE / 2 - 1), 1.0f), height = 1 - part * part;
            picture.At(x, y) = Pixel(255, 255, 255, uint8_t(std::lround(255 * height * height * height)));
        }
    sTexture = New<Texture>("Soft dot", std::move(picture));
    return *sTexture;
}

Texture *PictureOf(const Material *aMaterial)
{
    static const PropertyName PICTURE("_MainTex");
    const Ref<Texture> *picture = aMaterial ? aMaterial->Textures.Find(PICTURE) : nullptr;
    return picture ? picture->Get() : nullptr;
}

bool IsSoft(const Material *aMaterial) { return !aMaterial || (!aMaterial->Shader && !PictureOf(aMaterial)); }
}
