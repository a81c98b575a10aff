/*
 * Draws a raw image cut to a polygon. Scripts write corners into a source list; the next `Fill`
 * cleans them, puts them in counterclockwise order and has `Ears` cut them into triangles. Corners
 * and triangles are replaced together and only on success, so a bad list leaves the old shape in
 * place. Later fills reuse them until the list is asked for again.
 */
#include "client/ui/widgets/GraphicsMesh.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

using namespace Engine;
using Quillmark::Framework::Log;

static const auto description = Describe<GraphicsMesh, RawImage>("GraphicsMesh")
                                    .Property<&GraphicsMesh::sourceList, &GraphicsMesh::SetSourceList>();

namespace
{
bool IsSame(const Vector3 &aLeft, const Vector3 &aRight) { return aLeft.x == aRight.x && aLeft.y == aRight.y; }

/// Above 0 where the way turns left at its middle point, 0 where it goes straight on.
double Turn(const Vector3 &aFrom, const Vector3 &aBy, const Vector3 &aTo)
{
    // For (0,0), (1,0), (1,1) this is 1 * 1 - 0 * 0 = 1, a left turn. The floats are widened
    // before they are subtracted, so that small turns keep their sign.
    return (double(aBy.x) - aFrom.x) * (double(aTo.y) - aBy.y) - (double(aBy.y) - aFrom.y) * (double(aTo.x) - aBy.x);
}

/// Also on its edges.
bool IsWithin(const Vector3 &aPoint, const Vector3 &aFirst, const Vector3 &aSecond, const Vector3 &aThird)
{
    const double one = Turn(aFirst, aSecond, aPoint), two = Turn(aSecond, aThird, aPoint),
                 three = Turn(aThird, aFirst, aPoint);
    // One sign for all three sides means inside, whichever way round the triangle goes.
    return (one >= 0 && two >= 0 && three >= 0) || (one <= 0 && two <= 0 && three <= 0);
}

/// What is left of a polygon while ears, corners that nothing else reaches into, are cut off it.
class Ears
{
public:
    explicit Ears(const std::vector<Vector3> &aPoints) : mPoints(aPoints), mCorners(aPoints.size())
    {
        const size_t count = aPoints.size();
        // The corners form a ring: of four, corner 0 has 3 before it and 1 after it. `Judge` walks
        // these links, so all must be set first.
        for (size_t i = 0; i < count; ++i) mCorners[i] = {(i + count - 1) % count, (i + 1) % count};
        Judge();
    }

    std::vector<int32_t> Cut()
    {
        std::vector<int32_t> triangles;
        // Each round cuts one corner off, so n corners give n - 2 triangles.
        for (size_t left = mPoints.size(); left > 2; --left)
        {
            const size_t ear = Next();
            const auto [before, after, isEar] = mCorners[ear];
            // The ear comes last, which makes the triangles clockwise although the polygon is
            // counterclockwise.
            triangles.insert(triangles.end(), {int32_t(before), int32_t(after), int32_t(ear)});
            // A cut corner stays in the array, so its flag must go or `Next` would find it again.
            mCorners[ear].IsEar = false;
            mCorners[before].After = after;
            mCorners[after].Before = before;
            // `Judge` starts here, so it must be a corner that is still in the ring.
            mFirst = after;
            // Nothing else can have become one, but for what only touched it.
            mCorners[before].IsEar = IsEar(before);
            mCorners[after].IsEar = IsEar(after);
        }
        return triangles;
    }

private:
    struct Corner
    {
        size_t Before, After;
        bool IsEar = false;
    };

    size_t Next()
    {
        const auto find = [this] { return std::ranges::find(mCorners, true, &Corner::IsEar); };
        auto found = find();
        if (found == mCorners.end())
        {
            // After a cut only the two neighbours are judged again, so other flags may be out of
            // date. All that are left are tried once more before giving up.
            Judge();
            found = find();
        }
        if (found == mCorners.end()) throw std::invalid_argument("点位非逆时针排布或围成图形非简单多边形");
        return size_t(found - mCorners.begin());
    }

    void Judge()
    {
        size_t corner = mFirst;
        do mCorners[corner].IsEar = IsEar(corner);
        while ((corner = mCorners[corner].After) != mFirst);
    }

    bool IsEar(size_t aCorner) const
    {
        const auto [before, after, isEar] = mCorners[aCorner];
        const Vector3 &from = mPoints[before], &by = mPoints[aCorner], &to = mPoints[after];
        // A straight corner passes too, so extra points along a side are cut off as flat
        // triangles.
        if (!(Turn(from, by, to) >= 0)) return false;
        const Vector2 min = glm::min(glm::min(Vector2(from), Vector2(by)), Vector2(to)),
                      max = glm::max(glm::max(Vector2(from), Vector2(by)), Vector2(to));
        for (size_t other = mCorners[after].After; other != before; other = mCorners[other].After)
        {
            const Vector3 &point = mPoints[other];
            // The cheap box test spares most far points the exact one.
            if (point.x < min.x || point.x > max.x || point.y < min.y || point.y > max.y) continue;
            // A point in the same place as a corner doesn't block the ear, so a border may touch
            // itself there.
            const bool isTouch = IsSame(point, from) || IsSame(point, by) || IsSame(point, to);
            if (!isTouch && IsWithin(point, from, by, to)) return false;
        }
        return true;
    }

    const std::vector<Vector3> &mPoints;
    std::vector<Corner> mCorners;
    size_t mFirst = 0; // of those that are left
};
}

GraphicsMesh::Polygon::Polygon(std::vector<Vector3> aPoints) : mPoints(std::move(aPoints))
{
    const auto isSomewhere = [](const Vector3 &aPoint) { return std::isfinite(aPoint.x) && std::isfinite(aPoint.y); };
    if (mPoints.size() < 3 || !std::ranges::all_of(mPoints, isSomewhere)) throw std::invalid_argument("非多边形");
}

std::vector<int32_t> GraphicsMesh::Polygon::Triangulation() const { return Ears(mPoints).Cut(); }

std::vector<int32_t> GraphicsMesh::Polygon::SimpleTriangulation() const
{
    std::vector<int32_t> triangles;
    const auto count = int32_t(mPoints.size());
    for (int32_t i = 0; i < count - 1; ++i)
        if (i != count / 2 - 1) triangles.insert(triangles.end(), {count - 1 - i, i + 1, i});
    // With six corners this gives 5-1-0, 4-2-1, 2-4-3 and 1-5-4. The step at 2 is left out, as it
    // would name corner 3 twice.
    return triangles;
}

GraphicsMesh::Polygon::ClockDirection
GraphicsMesh::Polygon::CalculateClockDirection(const std::vector<Vector3> &aPoints, bool aIsYAxisDown)
{
    double area = 0;
    // A fan from the first point adds up to twice the signed area: a unit square gives 1 + 1 = 2.
    // Parts outside a concave shape cancel out.
    for (size_t i = 2; i < aPoints.size(); ++i) area += Turn(aPoints[0], aPoints[i - 1], aPoints[i]);
    if (aIsYAxisDown) area = -area;
    return area > 0 ? ClockDirection::Counterclockwise : area < 0 ? ClockDirection::Clockwise : ClockDirection::None;
}

GraphicsMesh::Polygon::PolygonType GraphicsMesh::Polygon::CalculatePolygonType(const std::vector<Vector3> &aPoints,
                                                                               bool /*aIsYAxisDown*/)
{
    bool hasLeft = false, hasRight = false;
    const size_t count = aPoints.size();
    for (size_t i = 0; i < count && count > 2; ++i)
    {
        // The indices wrap, so the corners at the list's ends count too. Turning the y axis round
        // only swaps left and right, which doesn't change the type.
        const double turn = Turn(aPoints[i], aPoints[(i + 1) % count], aPoints[(i + 2) % count]);
        hasLeft |= turn > 0;
        hasRight |= turn < 0;
    }
    return hasLeft && hasRight ? PolygonType::Concave : hasLeft || hasRight ? PolygonType::Convex : PolygonType::None;
}

std::vector<Vector3> &GraphicsMesh::sourceList()
{
    // Asking for the list is enough to mark it. After a `Fill`, writes through an older reference
    // are noticed only once this is called again.
    mIsSourceNew = true; // scripts may write to it where it is
    MarkMesh();
    return mSource;
}

void GraphicsMesh::SetSourceList(const std::vector<Vector3> &aPoints) { sourceList() = aPoints; }

void GraphicsMesh::TakePoints()
{
    std::vector<Vector3> points = mSource;
    // Many a border ends where it began.
    points.erase(std::unique(points.begin(), points.end(), IsSame), points.end());
    // `unique` only joins neighbours, so the closing point is dropped here: A, A, B, C, A becomes
    // A, B, C.
    if (points.size() > 1 && IsSame(points.front(), points.back())) points.pop_back();
    // `Ears` looks for left turns, so a clockwise border is reversed first.
    if (Polygon::CalculateClockDirection(points, false) == Polygon::ClockDirection::Clockwise)
        std::ranges::reverse(points);
    // This may throw, so it comes before any member is changed: the source and the last shape are
    // then still whole.
    mTriangles = Polygon(points).Triangulation();
    mPoints = std::move(points);
    mSource.clear();
}

void GraphicsMesh::Fill(UIMesh &aMesh)
{
    // The flag is cleared before the attempt, so a bad list is logged once and not at each `Fill`.
    if (std::exchange(mIsSourceNew, false) && !mSource.empty()) try
        {
            TakePoints();
        }
        catch (const std::invalid_argument &error)
        {
            Log::Warn(CallName("sourceList") + ": " + error.what());
        }

    const Engine::Rect &area = Rect().Rect();
    const Pixel color = ToPixel(Color());
    if (mPoints.empty()) return aMesh.AddRect(area.Position, area.Max(), {0, 0}, {1, 1}, color);
    // Points count from the top left corner. The least size keeps the division below from being by
    // 0.
    const Vector2 corner(area.Position.x, area.Max().y), size = glm::max(area.Size, 0.001f);
    // In a rect of 200 by 100, the point (50, -25) gets the texture place (0.25, 0.75).
    for (const Vector3 &point : mPoints)
        aMesh.Vertices().push_back({.Position = Vector3(corner + Vector2(point), 0),
                                    .Color = color,
                                    .Uv = {point.x / size.x, 1 + point.y / size.y}});
    // The numbers count from the first corner, so the corners must be the mesh's first vertices.
    for (size_t i = 0; i + 2 < mTriangles.size(); i += 3)
        aMesh.AddTriangle(uint32_t(mTriangles[i]), uint32_t(mTriangles[i + 1]), uint32_t(mTriangles[i + 2]));
}
