#pragma once

#include "client/world/fog/FogPlane.h"

#include <span>

namespace Quillmark::Game::Adventure
{
/// What is seen of a world and what has been, as pixels. Where it is seen, the image is lit by flat ellipses with soft
/// edges; what was lit once stays explored. Time goes only into those parts where something changes.
class FogImage
{
public:
    static constexpr int32_t WIDTH = FogPlane::WIDTH;

    /// An ellipse twice as wide as high, in pixels from the lower left corner on.
    struct Spot
    {
        float X, Y;
        /// Half its height.
        float Radius;
    };

    explicit FogImage(int32_t aHeight);

    /// The start goes towards the target, so far from 0 to 1; then the target becomes what these spots light. False if
    /// all pixels are as before.
    bool Renew(std::span<const Spot> aSpots, float aProgress);

    int32_t Height() const { return mHeight; }
    /// Row after row from the bottom up, with four bytes each: how much was seen and explored at the start, and how
    /// much is in the end. The picture fades from one to the other until the next change.
    std::span<const uint8_t> Pixels() const { return {mPixels.data(), size_t(WIDTH * mHeight * 4)}; }

private:
    using Cell = FogCells::Cell;

    struct Channel
    {
        explicit Channel(int32_t aHeight);

        FogPlane Start, Target;
        /// A progress for each cell: up to this one, its start stays as it is.
        std::vector<uint32_t> Rests;
    };

    /// What a spot lights: of the box, all that lies in the ellipse around the middle.
    struct Light
    {
        FogCells::Box Box;
        int32_t X, Y;
        float Radius;

        bool operator==(const Light &) const = default;
    };

    void Fade(Channel &aChannel, uint32_t aProgress);
    /// Finds where lights are new, gone or elsewhere, and draws all lights there anew.
    void Relight(std::span<const Spot> aSpots);
    Light ToLight(const Spot &aSpot) const;
    void Draw(const Light &aLight);
    /// Finds out how far ellipses of that size reach.
    void Measure(float aRadius);

    int32_t mHeight;
    Channel mSeen, mExplored;
    FogPlane mLit, mSoft; // where the lights are, and the same blurred once
    std::vector<uint8_t> mPixels;
    FogCells mTouched, mChanged;

    std::vector<Light> mLights, mNewLights;
    float mRadius = 0;           // of the ellipse that is measured
    std::vector<int32_t> mReach; // by row from its middle on: so many columns to each side
};
}
