#include "client/world/fog/FogImage.h"

#include <algorithm>
#include <cmath>

namespace Quillmark::Game::Adventure
{
FogImage::FogImage(int32_t aHeight) : mHeight(aHeight)
{
    const size_t size = size_t(WIDTH) * size_t(aHeight);
    for (Plane *plane : {&mSeen, &mExplored, &mSeenBefore, &mExploredBefore, &mBlurred}) plane->resize(size);
    mPixels.resize(size * 4);
}

void FogImage::Light(const Spot &aSpot)
{
    const auto [x, y, radius] = aSpot;
    const auto round = [](float aValue, int32_t aMost)
    { return aValue >= 0 ? int32_t(std::nearbyint(std::min(aValue, float(aMost)))) : 0; };
    const int32_t left = round(x - 2 * radius, WIDTH), right = round(x + 2 * radius, WIDTH);
    const int32_t bottom = round(y - radius, mHeight), top = round(y + radius, mHeight);
    const int32_t middleX = round(x, WIDTH - 1), middleY = round(y, mHeight - 1);
    for (int32_t i = bottom; i < top; ++i)
        for (int32_t k = left; k < right; ++k)
        {
            const auto dx = float(k - middleX), dy = float(i - middleY);
            if (dy * dy / (radius * radius) + dx * dx / (4 * radius * radius) <= 1) mSeen[size_t(i * WIDTH + k)] = 255;
        }
}

void FogImage::Blur()
{
    for (int32_t y = 0; y < mHeight; ++y)
        for (int32_t x = 0; x < WIDTH; ++x)
        {
            int32_t sum = 0;
            for (int32_t i = y - 1; i <= y + 1; ++i)
                for (int32_t k = x - 1; k <= x + 1; ++k)
                    sum += mSeen[size_t(std::clamp(i, 0, mHeight - 1) * WIDTH + std::clamp(k, 0, WIDTH - 1))];
            mBlurred[size_t(y * WIDTH + x)] = uint8_t(sum / 9);
        }
    mSeen.swap(mBlurred);
}

bool FogImage::Renew(std::span<const Spot> aSpots, float aProgress)
{
    const auto move = [&](uint8_t &aValue, uint8_t aGoal)
    { aValue = uint8_t(float(aValue) + float(aGoal - aValue) * aProgress); };
    for (size_t i = 0; i < mSeen.size(); ++i)
    {
        move(mSeenBefore[i], mSeen[i]);
        move(mExploredBefore[i], mExplored[i]);
    }
    std::ranges::fill(mSeen, 0);
    for (const Spot &spot : aSpots) Light(spot);
    Blur();
    Blur();
    bool changed = false;
    for (size_t i = 0; i < mSeen.size(); ++i)
    {
        mExplored[i] = std::max(mExplored[i], mSeen[i]);
        const uint8_t pixel[] = {mSeenBefore[i], mExploredBefore[i], mSeen[i], mExplored[i]};
        changed |= !std::equal(pixel, pixel + 4, &mPixels[i * 4]);
        std::copy(pixel, pixel + 4, &mPixels[i * 4]);
    }
    return changed;
}
}
