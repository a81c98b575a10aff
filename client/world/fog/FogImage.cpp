/*
 * Turns a list of lights into the pixels of a fog image, working only on cells where something
 * changes. `Renew` first moves both channels on towards their old targets, then redraws the
 * touched lights, blurs them twice into new targets and weaves the changed cells into the pixels.
 * Lights and cell states are kept between calls, since each call compares with the one before.
 */
#include "client/world/fog/FogImage.h"

#include <cmath>

namespace Quillmark::Game::Adventure
{
// All cells start at rest, so `Fade` skips them until a new target sets their entry to 0.
FogImage::Channel::Channel(int32_t aHeight)
    : Start(aHeight), Target(aHeight), Rests(size_t(FogCells::RowsOf(aHeight) * FogCells::ACROSS), FogPlane::WHOLE)
{
}

// The pixels are rounded up to whole rows of cells: a height of 100 needs 13 rows, which are 104
// pixels.
FogImage::FogImage(int32_t aHeight)
    : mHeight(aHeight), mSeen(aHeight), mExplored(aHeight), mLit(aHeight), mSoft(aHeight),
      mPixels(size_t(FogCells::RowsOf(aHeight) * FogCells::HEIGHT * WIDTH * 4)), mTouched(aHeight), mChanged(aHeight)
{
}

bool FogImage::Renew(std::span<const Spot> aSpots, float aProgress)
{
    const auto progress = uint32_t(std::lround(std::clamp(aProgress, 0.0f, 1.0f) * FogPlane::WHOLE));
    mChanged.Clear();
    Fade(mSeen, progress);
    Fade(mExplored, progress);

    Relight(aSpots);
    // Has to be done for all cells before the second blur, which also reads across the borders of
    // a cell.
    mTouched.Each([this](Cell aCell) { mSoft.Blur(mLit, aCell); });
    mTouched.Each(
        [this](Cell aCell)
        {
            if (!mSeen.Target.Blur(mSoft, aCell)) return;
            mSeen.Rests[aCell.Number] = 0;
            if (mExplored.Target.RaiseTo(mSeen.Target, aCell)) mExplored.Rests[aCell.Number] = 0;
            mChanged.Add(aCell);
        });

    const std::array<const FogPlane *, 4> planes{&mSeen.Start, &mExplored.Start, &mSeen.Target, &mExplored.Target};
    mChanged.Each([&](Cell aCell) { FogPlane::Weave(planes, aCell, mPixels.data()); });
    return !mChanged.IsEmpty();
}

void FogImage::Fade(Channel &aChannel, uint32_t aProgress)
{
    for (Cell cell{0}; cell.Number < aChannel.Rests.size(); ++cell.Number)
    {
        uint32_t &rests = aChannel.Rests[cell.Number];
        // Nothing moved at this progress or a later one, so there is no work until progress
        // exceeds it.
        if (rests >= aProgress) continue;
        const bool moves = aChannel.Start.MoveTo(aChannel.Target, aProgress, cell);
        if (moves) mChanged.Add(cell);
        if (!moves || aProgress == FogPlane::WHOLE) rests = aProgress;
    }
}

void FogImage::Relight(std::span<const Spot> aSpots)
{
    constexpr int32_t SOFTNESS = 2; // pixels around a light that its blurred edge takes
    mTouched.Clear();
    mNewLights.clear();
    for (const Spot &spot : aSpots)
        if (const Light light = ToLight(spot); !light.Box.IsEmpty()) mNewLights.push_back(light);
    const size_t common = std::min(mLights.size(), mNewLights.size());
    // Lights are compared by their place in the list, so removing one also redraws those after it.
    // Both the old and the new box are touched, to erase the one and draw the other.
    for (const std::vector<Light> *lights : {&mLights, &mNewLights})
        for (size_t i = 0; i < lights->size(); ++i)
            if (i >= common || mLights[i] != mNewLights[i]) mTouched.Add((*lights)[i].Box.Grown(SOFTNESS));
    mLights.swap(mNewLights);

    mTouched.Each([this](Cell aCell) { mLit.Clear(aCell); });
    // Unchanged lights must be drawn again too where they overlap a cleared cell.
    for (const Light &light : mLights)
        if (mTouched.Meets(light.Box)) Draw(light);
}

FogImage::Light FogImage::ToLight(const Spot &aSpot) const
{
    const auto [x, y, radius] = aSpot;
    // Limits the value while it is still a float, as converting one that is too large to an
    // integer is undefined.
    const auto round = [](float aValue, int32_t aMost) // 0 also for what is no number
    { return aValue > 0 ? int32_t(std::nearbyint(std::min(aValue, float(aMost)))) : 0; };
    return {{.Left = round(x - 2 * radius, WIDTH),
             .Right = round(x + 2 * radius, WIDTH),
             .Bottom = round(y - radius, mHeight),
             .Top = round(y + radius, mHeight)},
            round(x, WIDTH - 1),
            round(y, mHeight - 1),
            radius};
}

void FogImage::Draw(const Light &aLight)
{
    Measure(aLight.Radius);
    for (int32_t y = aLight.Box.Bottom; y < aLight.Box.Top; ++y)
    {
        const auto row = size_t(std::abs(y - aLight.Y));
        if (row >= mReach.size()) continue;
        const int32_t reach = mReach[row];
        // The end isn't lit itself, hence the 1 on the right.
        mLit.Light(std::max(aLight.Box.Left, aLight.X - reach), std::min(aLight.Box.Right, aLight.X + reach + 1), y);
    }
}

// Fills `mReach` with how far the light goes sideways in each row from its centre, and keeps it
// for further lights of the same radius. Radius 10 gives 20 in row 0 and 0 in row 10, the last
// one.
void FogImage::Measure(float aRadius)
{
    if (aRadius == mRadius) return;
    mRadius = aRadius;
    mReach.clear();
    const auto isInside = [height = aRadius, width = 2 * aRadius](float aX, float aY)
    { return aY * aY / (height * height) + aX * aX / (width * width) <= 1; };
    // Isn't reset for each row: the ellipse only narrows, so the search goes on from the row
    // before.
    int32_t reach = WIDTH - 1;
    for (int32_t y = 0; y < mHeight; ++y)
    {
        while (reach >= 0 && !isInside(float(reach), float(y))) --reach;
        if (reach < 0) return;
        mReach.push_back(reach);
    }
}
}
