#pragma once

#include "engine/render/AlphaTexture.h"

namespace Engine
{
/// Where drawn letters lie side by side, in rows of about their height.
class LetterSheet
{
public:
    /// The place of the lower left pixel. Where there is no more room, the sheet is emptied and grows, up to the
    /// largest size that any card takes. False if it can't hold the letter at all.
    bool Place(int32_t aWidth, int32_t aHeight, int32_t &aX, int32_t &aY);

    AlphaTexture *Texture() const { return mTexture.Get(); }
    int32_t Version() const { return mVersion; }
    /// Ends the texture; the next letter makes a new one.
    void End();

private:
    struct Row
    {
        int32_t Y, Height, Used;
    };

    bool FindPlace(int32_t aWidth, int32_t aHeight, int32_t &aX, int32_t &aY);

    Ref<AlphaTexture> mTexture;
    std::vector<Row> mRows;
    int32_t mVersion = 1;
};
}
