#pragma once

#include "engine/physics/Solid.h"
#include "engine/physics/Touch.h"

#include <functional>
#include <memory>
#include <vector>

class btBvhTriangleMeshShape;
class btTriangleIndexVertexArray;

namespace Engine
{
/// Triangles that rays meet on their front, where the corners go clockwise. It never changes, so colliders can share
/// it.
class TriangleMesh
{
public:
    /// Each three numbers of vertices make a triangle. There is a texture coordinate for each vertex, or none at all.
    /// Throws `std::invalid_argument` that says what is wrong with them.
    TriangleMesh(std::vector<Vector3> aVertices, std::vector<int32_t> aTriangles,
                 std::vector<Vector2> aTextureCoordinates = {});
    ~TriangleMesh();
    TriangleMesh(const TriangleMesh &) = delete;

    std::optional<Touch> Meet(const Ray &aRay) const;
    const Bounds &Extent() const { return mExtent; }
    /// Hands over the triangles near those bounds.
    void Visit(const Bounds &aNear, const std::function<void(const Solid &)> &aVisit) const;

private:
    void Check() const;

    std::vector<Vector3> mVertices;
    std::vector<int32_t> mTriangles;
    std::vector<Vector2> mTextureCoordinates;
    Bounds mExtent;
    std::unique_ptr<btTriangleIndexVertexArray> mParts;
    std::unique_ptr<btBvhTriangleMeshShape> mTree; // none without triangles
};
}
