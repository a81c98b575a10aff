#pragma once

#include "engine/render/AlphaTexture.h"

namespace Engine
{
/// Where drawn letters lie side by side, in rows of about their height.
class LetterSheet
{
public:
    /// The place of the lower left pixel. Where there is no more room, the sheet is emptied and grows, up to the
    /// largest size that any card takes. False if it can't hold the letter.
    bool Place(int32_t aWidth, int32_t aHeight, int32_t &aX, int32_t &aY);

    /// Letters are drawn no larger, in pixels, and scaled beyond. It becomes less when what is shown at a time doesn't
    /// fit into the sheet.
    int32_t LargestLetter() const { return mLargestLetter; }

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
    /// False if it has been full too often of late: texts that want more than there is must not keep all others busy.
    bool MakeRoom();

    Ref<AlphaTexture> mTexture;
    std::vector<Row> mRows;
    int32_t mVersion = 1;
    static constexpr int32_t MOST_PIXELS = 200, LEAST_PIXELS = 25;
    int32_t mLargestLetter = MOST_PIXELS;
    static constexpr double LONG_AGO = -1e9; // seconds
    double mFullAt = LONG_AGO;
};
}
