/*
 * Keeps a checked triangle mesh and a Bullet tree over it, to find triangles by ray or by box. The
 * constructor checks first, then measures the bounds and builds the tree, which reads the vertices
 * and indices where they lie. Meet and Visit let the tree pick triangles that may matter and hand
 * them to a callback: one reckons the exact touch and keeps the nearest, the other passes each on
 * as a solid. A mesh without triangles has no tree, and both then find nothing.
 */
#include "engine/physics/TriangleMesh.h"

#include "engine/core/Describe.h"
#include "engine/physics/Bullet.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <glm/common.hpp>
#include <stdexcept>

namespace Engine
{
static const auto description = Describe<TriangleMesh>("Engine.TriangleMesh")
                                    .Constructor<std::vector<Vector3>, std::vector<int32_t>>()
                                    .Constructor<std::vector<Vector3>, std::vector<int32_t>, std::vector<Vector2>>();

namespace
{
/// Meets the triangles that the tree finds near the ray, and keeps the nearest.
class Search : public btTriangleCallback
{
public:
    explicit Search(const Ray &aRay) : mRay(aRay) {}

    void processTriangle(btVector3 *aCorners, int, int aTriangle) override
    {
        const Vector3 first = FromBullet(aCorners[0]);
        const Vector3 toSecond = FromBullet(aCorners[1]) - first, toThird = FromBullet(aCorners[2]) - first;
        const Vector3 normal = glm::cross(toSecond, toThird);
        // Positive only if the ray runs against the normal, so the order of the corners decides
        // which side is solid.
        const float approach = -glm::dot(mRay.Direction, normal);
        if (!(approach > 0)) return; // from behind, or along it

        const Vector3 from = mRay.Origin - first, turned = glm::cross(mRay.Direction, from);
        // For corners (0, 0, 0), (1, 0, 0), (0, 1, 0) and a ray from (0.25, 0.25, 2) along (0, 0,
        // -1), approach is 1, the distance 2, and second and third are 0.25 each, which leaves 0.5
        // for the first corner.
        const float distance = glm::dot(from, normal) / approach;
        const float second = -glm::dot(toThird, turned) / approach, third = glm::dot(toSecond, turned) / approach;
        // The shares must not be negative or exceed 1 together, or the point is outside the
        // triangle. Written so that undefined numbers fail too.
        if (!(distance >= 0 && second >= 0 && third >= 0 && second + third <= 1)) return;
        if (Nearest && Nearest->Distance <= distance) return;
        Nearest = Touch{.Distance = distance, .Normal = normal, .Face = aTriangle};
        Shares = {1 - second - third, second, third};
    }

    std::optional<Touch> Nearest;
    /// How much each corner has of the point where the nearest is met.
    Vector3 Shares{};

private:
    // Only a reference, so the ray must outlive the search.
    const Ray &mRay;
};

class Visitor : public btTriangleCallback
{
public:
    explicit Visitor(const std::function<void(const Solid &)> &aVisit) : mVisit(aVisit) {}

    void processTriangle(btVector3 *aCorners, int, int) override
    {
        // The same solid is filled again for each triangle, so whoever is visited must copy what
        // it wants to keep. Its radius stays 0.
        for (size_t i = 0; i < 3; ++i) mTriangle.Corners[i] = FromBullet(aCorners[i]);
        mVisit(mTriangle);
    }

private:
    const std::function<void(const Solid &)> &mVisit;
    Solid mTriangle{std::vector<Vector3>(3)};
};
}

TriangleMesh::TriangleMesh(std::vector<Vector3> aVertices, std::vector<int32_t> aTriangles,
                           std::vector<Vector2> aTextureCoordinates)
    : mVertices(std::move(aVertices)), mTriangles(std::move(aTriangles)),
      mTextureCoordinates(std::move(aTextureCoordinates))
{
    // Must come before the vertices are looked up by the triangles' numbers below.
    Check();
    if (mTriangles.empty()) return;

    Vector3 least = mVertices[size_t(mTriangles[0])], most = least;
    // Goes by the triangles, so vertices that none of them uses do not widen the bounds.
    for (const int32_t vertex : mTriangles)
    {
        least = glm::min(least, mVertices[size_t(vertex)]);
        most = glm::max(most, mVertices[size_t(vertex)]);
    }
    mExtent = {(least + most) * 0.5f, (most - least) * 0.5f};
    // Bullet keeps pointers into both vectors and copies nothing, so they must not change or grow
    // while the tree lives.
    mParts = std::make_unique<btTriangleIndexVertexArray>(int(mTriangles.size() / 3), mTriangles.data(),
                                                          int(3 * sizeof(int32_t)), int(mVertices.size()),
                                                          &mVertices[0].x, int(sizeof(Vector3)));
    mTree = std::make_unique<btBvhTriangleMeshShape>(mParts.get(), true);
}

// Defined where Bullet's types are complete, as deleting the owned objects requires.
TriangleMesh::~TriangleMesh() = default;

std::optional<Touch> TriangleMesh::Meet(const Ray &aRay) const
{
    const float speed = glm::length(aRay.Direction);
    if (!mTree || !(speed > 0)) return {};
    // Bullet wants an end point, so the ray is cut where it must have passed the mesh. From 10
    // away, with extents of length 2 and a speed of 4, beyond is 3, which ends the ray 12 away.
    const float beyond = (glm::distance(aRay.Origin, mExtent.Center) + glm::length(mExtent.Extents)) / speed;
    Search search(aRay);
    mTree->performRaycast(&search, ToBullet(aRay.Origin), ToBullet(aRay.Origin + aRay.Direction * beyond));

    // Face times 3 is where the triangle's corners begin; their coordinates are mixed by the
    // shares of the touched point.
    if (search.Nearest && !mTextureCoordinates.empty())
        for (int corner = 0; corner < 3; ++corner)
            search.Nearest->TextureCoordinate +=
                mTextureCoordinates[size_t(mTriangles[size_t(search.Nearest->Face * 3 + corner)])] *
                search.Shares[corner];
    return search.Nearest;
}

// The tree goes by bounds, so triangles may be visited that do not reach into the box themselves.
void TriangleMesh::Visit(const Bounds &aNear, const std::function<void(const Solid &)> &aVisit) const
{
    if (!mTree) return;
    Visitor visitor(aVisit);
    mTree->processAllTriangles(&visitor, ToBullet(aNear.Center - aNear.Extents),
                               ToBullet(aNear.Center + aNear.Extents));
}

void TriangleMesh::Check() const
{
    const auto count = std::to_string(mVertices.size());
    if (mTriangles.size() % 3 != 0)
        throw std::invalid_argument("a mesh of " + std::to_string(mTriangles.size()) +
                                    " corners: each triangle has three");
    if (!mTextureCoordinates.empty() && mTextureCoordinates.size() != mVertices.size())
        throw std::invalid_argument("a mesh of " + count + " vertices, but " +
                                    std::to_string(mTextureCoordinates.size()) + " texture coordinates");
    // The sign is tested first, since a negative number would turn into a huge size_t.
    for (const int32_t vertex : mTriangles)
        if (vertex < 0 || size_t(vertex) >= mVertices.size())
            throw std::invalid_argument("a mesh's triangle has vertex " + std::to_string(vertex) + " of " + count);
    for (size_t i = 0; i < mVertices.size(); ++i)
        if (const Vector3 &vertex = mVertices[i]; !std::isfinite(vertex.x + vertex.y + vertex.z))
            throw std::invalid_argument("a mesh's vertex " + std::to_string(i) + " is nowhere");
}
}
