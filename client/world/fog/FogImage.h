#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Quillmark::Game::Adventure
{
/// What is seen of a world and what has been, as pixels. Where it is seen, the image is lit by flat ellipses with soft
/// edges; what was lit once stays explored.
class FogImage
{
public:
    static constexpr int32_t WIDTH = 512;

    /// An ellipse twice as wide as high, in pixels from the lower left corner on.
    struct Spot
    {
        float X, Y;
        /// Half its height.
        float Radius;

        bool operator==(const Spot &) const = default;
    };

    explicit FogImage(int32_t aHeight);

    /// Lets the start go towards the target, so far from 0 to 1. Then the target becomes what these spots light. False
    /// if no pixel is another one than before.
    bool Renew(std::span<const Spot> aSpots, float aProgress);

    int32_t Height() const { return mHeight; }
    /// Row after row from the bottom up, with four bytes each: how much it was seen and explored at the start, and how
    /// much it is now. It fades from one to the other until the next change.
    std::span<const uint8_t> Pixels() const { return mPixels; }

private:
    using Plane = std::vector<uint8_t>;

    void Light(const Spot &aSpot);
    void Blur();

    int32_t mHeight;
    Plane mSeen, mExplored, mSeenBefore, mExploredBefore, mBlurred;
    std::vector<uint8_t> mPixels;
};
}
