#pragma once

#include "engine/ui/RawImage.h"

/// A raw image that is cut out along a polygon: the border of a realm, say. Without one it is its whole rect.
class GraphicsMesh : public Engine::RawImage
{
public:
    class Polygon;

    /// New corners in their order, either way round: x goes from 0 at the rect's left edge, y from 0 at its top edge
    /// down below 0. They are taken, and the list is empty again, when they are first drawn. Those that are no simple
    /// polygon stay, are told of in the log, and leave the last shape as it was.
    std::vector<Engine::Vector3> &sourceList();
    void SetSourceList(const std::vector<Engine::Vector3> &aPoints);

protected:
    void Fill(Engine::UIMesh &aMesh) override;

private:
    void TakePoints();

    std::vector<Engine::Vector3> mSource, mPoints;
    bool mIsSourceNew = false;
    std::vector<int32_t> mTriangles;
};

/// Corners of a polygon on a plane, of which only x and y count.
class GraphicsMesh::Polygon
{
public:
    enum class ClockDirection : int32_t
    {
        None, // without any area
        Clockwise,
        Counterclockwise,
    };
    enum class PolygonType : int32_t
    {
        None, // all on one line
        Convex,
        Concave,
    };

    /// Throws `std::invalid_argument` if there are less than three, or one is nowhere.
    explicit Polygon(std::vector<Engine::Vector3> aPoints);

    /// The numbers of each triangle's corners, for a polygon that goes counterclockwise. Throws `std::invalid_argument`
    /// if it doesn't, or if its sides cross.
    std::vector<int32_t> Triangulation() const;
    /// The same by joining corners from both ends of the list: for strips.
    std::vector<int32_t> SimpleTriangulation() const;

    static ClockDirection CalculateClockDirection(const std::vector<Engine::Vector3> &aPoints, bool aIsYAxisDown);
    static PolygonType CalculatePolygonType(const std::vector<Engine::Vector3> &aPoints, bool aIsYAxisDown);

private:
    std::vector<Engine::Vector3> mPoints;
};
