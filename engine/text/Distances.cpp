#include "engine/text/Distances.h"

#include "engine/text/Letters.h"

#include <algorithm>

namespace Engine
{
namespace
{
constexpr int32_t REACH = Letters::DISTANCE_REACH;

float Square(float aLength) { return aLength * aLength; }

/// Whether the letter covers this pixel, but not all around it.
bool IsAtEdge(const uint8_t *aPixel, int32_t aWidth)
{
    if (*aPixel < 255) return *aPixel > 0;
    for (const uint8_t *row : {aPixel - aWidth, aPixel, aPixel + aWidth})
        if (!row[-1] || !row[0] || !row[1]) return true;
    return false;
}

/// The way from the pixel's middle to the edge, taken for straight: it runs across the way on which more gets covered,
/// and leaves as much of the pixel covered as there is.
Vector2 ToEdge(const uint8_t *aPixel, int32_t aWidth)
{
    const uint8_t *above = aPixel - aWidth, *below = aPixel + aWidth;
    constexpr float NEARER = 1.41421356f; // so much more than the corners count the four next pixels
    const Vector2 rise(NEARER * float(aPixel[1] - aPixel[-1]) + float(above[1] - above[-1] + below[1] - below[-1]),
                       NEARER * float(*below - *above) + float(below[-1] - above[-1] + below[1] - above[1]));
    if (rise == Vector2(0)) return rise; // a line thinner than the pixel
    const Vector2 inwards = glm::normalize(rise), steep = glm::abs(inwards);

    constexpr float ALL = 256; // of a covered pixel, though the library says 255
    const float covered = float(*aPixel) / ALL, lesser = std::min(covered, 1 - covered);
    const float most = std::max(steep.x, steep.y), least = std::min(steep.x, steep.y);
    const bool isCorner = lesser < least / most / 2; // the edge cuts one off; else it runs from side to side
    const float distance =
        isCorner ? (most + least) / 2 - std::sqrt(2 * most * least * lesser) : (0.5f - lesser) * most;
    return inwards * (covered < 0.5f ? distance : -distance);
}
}

std::vector<uint8_t> ToDistances(const uint8_t *aRows, int32_t aWidth, int32_t aHeight, int32_t aRowLength)
{
    const int32_t width = aWidth + 2 * REACH, height = aHeight + 2 * REACH;
    std::vector<uint8_t> pixels(size_t(width * height));
    for (int32_t y = 0; y < aHeight; ++y)
        std::copy_n(aRows + y * aRowLength, aWidth, &pixels[size_t((y + REACH) * width + REACH)]);

    // Each piece of the edge tells all within reach how far away it is, and the nearest counts.
    std::vector<float> squares(pixels.size(), Square(REACH));
    for (int32_t y = 0; y < aHeight; ++y)
        for (int32_t x = 0; x < aWidth; ++x)
        {
            const uint8_t *pixel = &pixels[size_t((y + REACH) * width + x + REACH)];
            if (!IsAtEdge(pixel, width)) continue;
            const Vector2 edge = ToEdge(pixel, width) + float(REACH);
            std::array<float, 2 * REACH + 1> across;
            for (size_t i = 0; i < across.size(); ++i) across[i] = Square(edge.x - float(i));
            for (int32_t j = 0; j <= 2 * REACH; ++j)
            {
                float *row = &squares[size_t((y + j) * width + x)];
                const float down = Square(edge.y - float(j));
                for (size_t i = 0; i < across.size(); ++i) row[i] = std::min(row[i], across[i] + down);
            }
        }

    for (size_t i = 0; i < pixels.size(); ++i)
    {
        const float distance = std::sqrt(squares[i]) * 128 / REACH;
        pixels[i] = uint8_t(std::clamp(128 + int32_t(pixels[i] < 128 ? -distance : distance), 0, 255));
    }
    return pixels;
}
}
