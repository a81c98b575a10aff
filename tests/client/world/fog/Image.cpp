/*
 * Checks FogImage against a second, slow telling of its rules. PlainImage goes over each pixel
 * with simple loops, and the test gives both the same spots and progress and asks for equal bytes
 * after each step. Both keep pixels from step to step, so they have to be renewed together for the
 * comparison to mean anything.
 */
#include "client/world/fog/FogImage.h"

#include <array>
#include <cmath>
#include <gtest/gtest.h>
#include <random>

using Quillmark::Game::Adventure::FogImage;

namespace
{
constexpr int32_t WIDTH = FogImage::WIDTH;

/// The rules of the fog, pixel by pixel.
class PlainImage
{
public:
    explicit PlainImage(int32_t aHeight) : mHeight(aHeight), mPixels(size_t(WIDTH * aHeight)) {}

    // The shown pair moves towards the goals of the previous call before new goals are set, so a
    // new spot shows one call later. With a progress of 0.5 a value of 0 with the goal 255 becomes
    // 127, as fractions are cut off. The explored goal only grows.
    void Renew(const std::vector<FogImage::Spot> &aSpots, float aProgress)
    {
        std::vector<uint8_t> seen(mPixels.size());
        for (const FogImage::Spot &spot : aSpots) Light(spot, seen);
        seen = Blurred(Blurred(seen));
        for (size_t i = 0; i < seen.size(); ++i)
        {
            auto &[seenBefore, exploredBefore, seenNow, exploredNow] = mPixels[i];
            const auto move = [&](uint8_t &aValue, uint8_t aGoal)
            { aValue = uint8_t(float(aValue) + float(aGoal - aValue) * aProgress); };
            move(seenBefore, seenNow);
            move(exploredBefore, exploredNow);
            seenNow = seen[i];
            exploredNow = std::max(exploredNow, seenNow);
        }
    }
    // A view of the pixels as one run of bytes, four to a pixel. It shows later changes too, so
    // whoever wants to compare must copy it first.
    std::span<const uint8_t> Pixels() const { return {mPixels.front().data(), mPixels.size() * 4}; }

private:
    // Lights an ellipse twice as wide as high, cut by a box that leaves out its right and upper
    // ends. A radius of 3 at (100, 50) gives columns 94 to 105 and rows 47 to 52. The middle is
    // clamped to the image but the box is not. NaN fails the comparisons, and a radius of 0 or
    // less makes the box empty.
    void Light(const FogImage::Spot &aSpot, std::vector<uint8_t> &aSeen) const
    {
        const auto [x, y, radius] = aSpot;
        const float middleX = std::clamp(std::nearbyint(x), 0.0f, float(WIDTH - 1));
        const float middleY = std::clamp(std::nearbyint(y), 0.0f, float(mHeight - 1));
        for (int32_t i = 0; i < mHeight; ++i)
            for (int32_t k = 0; k < WIDTH; ++k)
            {
                const auto row = float(i), column = float(k);
                const bool isInBox = column >= std::nearbyint(x - 2 * radius) &&
                                     column < std::nearbyint(x + 2 * radius) && row >= std::nearbyint(y - radius) &&
                                     row < std::nearbyint(y + radius);
                const float up = row - middleY, right = column - middleX;
                if (isInBox && up * up / (radius * radius) + right * right / (2 * radius * 2 * radius) <= 1)
                    aSeen[size_t(i * WIDTH + k)] = 255;
            }
    }
    // The mean of 3 x 3 pixels, with the edge pixels repeated outwards and fractions cut off. A
    // lone 255 becomes 28 in nine pixels; a second pass leaves 28 in the middle, 18 beside it and
    // 12 at the corners.
    std::vector<uint8_t> Blurred(const std::vector<uint8_t> &aSeen) const
    {
        std::vector<uint8_t> result;
        for (int32_t y = 0; y < mHeight; ++y)
            for (int32_t x = 0; x < WIDTH; ++x)
            {
                uint32_t sum = 0;
                for (int32_t i = y - 1; i <= y + 1; ++i)
                    for (int32_t k = x - 1; k <= x + 1; ++k)
                        sum += aSeen[size_t(std::clamp(i, 0, mHeight - 1) * WIDTH + std::clamp(k, 0, WIDTH - 1))];
                result.push_back(uint8_t(sum / 9));
            }
        return result;
    }

    int32_t mHeight;
    std::vector<std::array<uint8_t, 4>> mPixels;
};
}

TEST(FogImage, ShowsWhatTheRulesSay)
{
    constexpr float ENDLESS = std::numeric_limits<float>::infinity(), NONE = std::numeric_limits<float>::quiet_NaN();
    std::mt19937 random(7);
    const auto between = [&](float aLeast, float aMost)
    { return std::uniform_real_distribution(aLeast, aMost)(random); };
    for (const int32_t height : {512, 64, 4, 1})
    {
        FogImage image(height);
        PlainImage plain(height);
        std::vector<FogImage::Spot> spots;
        const auto renew = [&](float aProgress)
        {
            // A copy, since the image changes its pixels in place; it tells whether Renew's answer
            // about a change is true.
            const std::vector<uint8_t> before(image.Pixels().begin(), image.Pixels().end());
            const bool changed = image.Renew(spots, aProgress);
            plain.Renew(spots, aProgress);
            ASSERT_TRUE(std::ranges::equal(image.Pixels(), plain.Pixels()));
            EXPECT_EQ(changed, !std::ranges::equal(image.Pixels(), before));
        };
        for (int32_t pass = 0; pass < 40; ++pass)
        {
            SCOPED_TRACE(testing::Message() << "pass " << pass << ", " << height << " pixels high");
            // Of each eight passes, the first adds a spot, the fourth replaces it and the sixth
            // removes it. The list is thus not empty when its front is used, and the last three
            // passes run without spots.
            if (pass % 8 == 0) spots.push_back({between(-40, 550), between(-20, float(height) + 20), between(0, 40)});
            if (pass % 8 == 3) spots.front() = {between(0, 512), between(0, float(height)), between(0, 3)};
            if (pass % 8 == 5) spots.erase(spots.begin());
            for (FogImage::Spot &spot : spots) spot.X += between(0, 2);
            // Progress in steps of 1/256 keeps the products exact in floats, so cutting off
            // fractions gives the same byte however the sum is arranged.
            renew(std::round(between(0, 1) * 256) / 256);
        }
        // None of these spots lights a pixel, whether for NaN, a radius not above 0 or a place out
        // of reach.
        spots = {{NONE, 2, 5}, {30, 2, NONE}, {30, 2, -9}, {ENDLESS, 2, 5}, {100, 2, 0}, {1e30f, -1e30f, 1e-30f}};
        renew(0);
        // A radius this large overflows to infinity when squared, the quotients become 0 and the
        // whole image is lit.
        spots = {{100, 2, 1e30f}};
        for (int32_t pass = 0; pass < 3; ++pass) renew(0.5f);
        spots.clear();
        // At full progress the first pass shows the old goals and clears the seen ones, the second
        // shows that, and the third changes nothing more.
        for (int32_t pass = 0; pass < 3; ++pass) renew(1);
        EXPECT_FALSE(image.Renew(spots, 1)) << "the fog has come to rest";
    }
}
