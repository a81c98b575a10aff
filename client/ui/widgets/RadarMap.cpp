/*
 * Turns a list of values into the mesh of a radar chart. SetData either puts new values in place
 * through Show or starts Move, which leads mValues to mGoal step by step; both mark the mesh, and
 * Fill then builds it from what Corners makes of mValues. mGoal is filled while a movement goes on
 * and empty otherwise, which is how OnDisable knows that there is one to finish.
 */
#include "client/ui/widgets/RadarMap.h"

#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<RadarMap, Graphic>("Quillmark.UI.RadarMap")
        .Members<&RadarMap::m_SideCount, &RadarMap::m_Radius, &RadarMap::m_MinValue, &RadarMap::m_MaxValue,
                 &RadarMap::m_FromColor, &RadarMap::m_toColor, &RadarMap::sideLine_Color, &RadarMap::sideLine_Width,
                 &RadarMap::m_Split, &RadarMap::m_LineColor, &RadarMap::m_Width, &RadarMap::SetData>()
        .Defaults<&RadarMap::SetData>({false})
        .Derived<&RadarMap::SideCount, &RadarMap::SetSideCount>()
        .Derived<&RadarMap::Radius, &RadarMap::SetRadius>()
        .Alias<&RadarMap::m_Split>("Split")
        .Alias<&RadarMap::m_LineColor>("LineColor")
        .Alias<&RadarMap::m_Width>("Width");

namespace
{
constexpr int32_t MOST_SIDES = 1000; // nobody could tell more from a circle

// The two places must differ, as a vector of length 0 can't be normalized. Corners sees to that by
// keeping its corners off the middle.
Vector2 Toward(const Vector2 &aFrom, const Vector2 &aTo) { return glm::normalize(aTo - aFrom); }

/// From a corner of a shape that goes clockwise to where its two sides meet once they lie a unit further inside.
Vector2 Inward(const Vector2 &aBefore, const Vector2 &aCorner, const Vector2 &aAfter)
{
    const Vector2 back = Toward(aCorner, aBefore), on = Toward(aCorner, aAfter);
    const Vector2 sum(on.y - back.y, back.x - on.x); // of both sides' normals
    // Scaling the sum by 2 / square puts the result at distance 1 from both sides. At a right
    // angle with normals (1, 0) and (0, -1), the sum is (1, -1), its square 2, and the result (1,
    // -1).
    const float square = glm::dot(sum, sum);
    constexpr float LEAST = 1e-6f;
    return square > LEAST ? sum * (2 / square) : back * (2 / std::sqrt(LEAST)); // a needle, whose sides coincide
}

Color Over(const Color &aUpper, const Color &aLower)
{
    // The lower colour counts by what the upper one lets through: 0.5 over an opaque one gives 0.5
    // + 1 * 0.5 = 1, and the mean of both colours.
    const float rest = aLower.a * (1 - aUpper.a), alpha = aUpper.a + rest;
    if (alpha <= 0) return {0, 0, 0, 0};
    Color mixed = (aUpper * aUpper.a + aLower * rest) * (1 / alpha);
    mixed.a = alpha;
    return mixed;
}
}

void RadarMap::OnCreate()
{
    Graphic::OnCreate();
    SetSideCount(m_SideCount);
}

void RadarMap::OnDisable()
{
    if (!mGoal.empty()) Show(std::move(mGoal)); // nobody will see the way there
    Graphic::OnDisable();
}

void RadarMap::SetSideCount(int32_t aCount)
{
    m_SideCount = std::clamp(aCount, 0, MOST_SIDES);
    if (std::ssize(mValues) == m_SideCount) return;
    mValues.resize(size_t(m_SideCount));
    MarkMesh();
}

void RadarMap::SetData(const std::vector<float> &aValues, bool aUseAnmi)
{
    if (std::ssize(aValues) != SideCount()) Console::Error("数据应尽量和雷达图边数保持一致");
    // The data decides the number of sides, even after the error above. This comes before the goal
    // is set, so that mValues and the goal have the same size, and sides that are new grow from 0.
    SetSideCount(int32_t(std::min(aValues.size(), size_t(MOST_SIDES))));
    std::vector<float> values = aValues;
    values.resize(mValues.size());
    if (!aUseAnmi || !IsActive()) return Show(std::move(values));
    Stop(mMovement);
    mGoal = std::move(values);
    // Starts from a copy of what is shown now, so that data arriving in the middle of a movement
    // causes no jump.
    mMovement = Start(Move(mValues));
}

void RadarMap::Show(std::vector<float> aValues)
{
    Stop(mMovement);
    mGoal.clear();
    mValues = std::move(aValues);
    MarkMesh();
}

Routine RadarMap::Move(std::vector<float> aFrom)
{
    constexpr int STEPS = 50;
    for (int step = 1; step <= STEPS; ++step)
    {
        co_await Seconds(0.01);
        // SetSideCount may change mValues between two steps, so both sizes are asked for anew.
        // Mixing from aFrom instead of the last step keeps the pace even and ends exactly on the
        // goal.
        for (size_t i = 0; i < std::min(mValues.size(), mGoal.size()); ++i)
            mValues[i] = std::lerp(aFrom[i], mGoal[i], float(step) / STEPS);
        MarkMesh();
    }
    mGoal.clear();
}

std::vector<Vector2> RadarMap::Corners(float aLeast) const
{
    constexpr float FURTHEST = 1e4f;
    std::vector<Vector2> corners;
    for (size_t i = 0; i < mValues.size(); ++i)
    {
        const float angle = 2 * std::numbers::pi_v<float> * float(i) / float(mValues.size());
        // With the default fields, 0 gives 100 * 0.33333 / 1.33333, about 25, and 1 gives 100. A
        // value below the minimum gives a negative length, which lies on the other side of the
        // middle.
        const float length = m_Radius * (mValues[i] - m_MinValue) / (m_MaxValue - m_MinValue);
        // An equal minimum and maximum make this infinite or not a number; such corners, and those
        // too near the middle, go to aLeast.
        const bool isSeen = std::isfinite(length) && std::abs(length) > aLeast;
        const float reach = isSeen ? std::clamp(length, -FURTHEST, FURTHEST) : aLeast;
        corners.push_back(reach * Vector2(std::sin(angle), std::cos(angle)));
    }
    return corners;
}

void RadarMap::Fill(UIMesh &aMesh)
{
    // Around the middle lie four rings: where the line begins and where it ends, each fades over a pixel.
    const float soft = 0.5f / Engine::Canvas::PixelsPerUnitAt(Owner());
    const float width = std::max(2 * soft, sideLine_Width);
    // From the inside out; a negative one lies outside the shape. With soft 0.5 and width 2 they
    // are 2.5, 1.5, 0.5 and -0.5.
    const float offsets[] = {width + soft, width - soft, soft, -soft};
    constexpr uint32_t RINGS = std::size(offsets);
    Engine::Color line = sideLine_Color;
    line.a *= std::clamp(sideLine_Width / width, 0.f, 1.f); // thinner than a pixel

    const std::vector<Vector2> corners = Corners(width); // so that a single high value is a needle, and not nothing
    const size_t count = corners.size();
    if (count < 3) return;
    const auto add = [&](const Vector2 &aPlace, const Engine::Color &aColor)
    { aMesh.Vertices().push_back({.Position = Vector3(aPlace, 0), .Color = ToPixel(aColor * Graphic::Color())}); };
    add({0, 0}, m_FromColor);
    for (size_t i = 0; i < count; ++i)
    {
        const Vector2 &place = corners[i], &before = corners[(i + count - 1) % count],
                      &after = corners[(i + 1) % count];
        const Vector2 inward = Inward(before, place, after);
        const float length = glm::length(inward);
        const float room = std::min(glm::distance(place, before), glm::distance(place, after));
        const auto at = [&](float aOffset)
        {
            constexpr float LONGEST_TIP = 4;
            // At a sharp corner the way inward gets very long. Outside it may reach four times
            // soft, which is two pixels, and inside no further than the shorter neighbouring side.
            const float most = aOffset < 0 ? LONGEST_TIP * soft : room;
            return place + inward * std::copysign(std::min(std::abs(aOffset), most / length), aOffset);
        };
        const bool isInMiddle = glm::length(place) < width * 1.001f;
        const Engine::Color &fill = i < 3 || isInMiddle ? m_FromColor : m_toColor;
        const Engine::Color edge = Over(line, fill);
        add(at(offsets[0]), fill);
        add(at(offsets[1]), edge);
        add(at(offsets[2]), edge);
        // Keeps the colour and drops just the alpha, so that the edge doesn't darken as it fades.
        add(at(offsets[3]), {edge.r, edge.g, edge.b, 0});
    }
    // Vertex 0 is the middle, then come four for each corner. Of six corners, number 5 begins at
    // 21, and number 6 wraps round to 1, which closes the shape.
    const auto numberOf = [&](size_t aCorner) { return uint32_t(1 + aCorner % count * RINGS); };
    for (size_t i = 0; i < count; ++i) aMesh.AddTriangle(0, numberOf(i), numberOf(i + 1));
    for (size_t i = 0; i < count; ++i) // the line lies over the middle, where that is next to a corner
        for (uint32_t here = numberOf(i), next = numberOf(i + 1), end = here + RINGS - 1; here < end; ++here, ++next)
        {
            aMesh.AddTriangle(here, here + 1, next + 1);
            aMesh.AddTriangle(here, next + 1, next);
        }
}
}
