#include "client/sky/uNimbDomeData.h"

#include <array>
#include <cmath>
#include <map>
#include <numbers>

using namespace Engine;

// An icosahedron that stands on a corner, with its edges cut into eight: its triangles are of nearly the same size.
// Half of them lie above the horizon.

namespace
{
constexpr int32_t PARTS = 8;
constexpr float RADIUS = 0.5f, CLOSE = 1e-4f;
using Triangle = std::array<Vector3, 3>;

Vector3 Corner(float aHeight, float aDegrees)
{
    const float angle = glm::radians(aDegrees), width = std::sqrt(1 - aHeight * aHeight);
    return {width * std::cos(angle), aHeight, width * std::sin(angle)};
}

/// The large ones that reach above the horizon.
std::vector<Triangle> Faces()
{
    const float height = 1 / std::sqrt(5.0f);
    std::vector<Triangle> faces;
    for (int i = 0; i < 5; ++i)
    {
        const float angle = 126 + 72 * float(i);
        const Vector3 here = Corner(height, angle), next = Corner(height, angle + 72),
                      below = Corner(-height, angle + 36);
        faces.push_back({here, next, {0, 1, 0}});
        faces.push_back({here, below, next});
        faces.push_back({next, below, Corner(-height, angle + 108)});
    }
    return faces;
}

/// How far round a point is, from 0 to 1: from the back, along -z, and round by the left.
float Turn(const Vector3 &aPoint)
{
    const float turn = 0.75f - std::atan2(aPoint.z, aPoint.x) / (2 * std::numbers::pi_v<float>);
    return turn - std::floor(turn);
}
}

uNimbDomeData::uNimbDomeData()
{
    std::map<std::array<int32_t, 4>, int32_t> known; // numbers of points, by place and turn
    const auto add = [&](const Vector3 &aPoint, float aMiddle)
    {
        const bool isZenith = aPoint.y > 1 - CLOSE;
        // The back is both the beginning and the end; the zenith is everywhere.
        const float turn = isZenith ? aMiddle : aMiddle + std::remainder(Turn(aPoint) - aMiddle, 1.0f);
        const auto whole = [](float aValue) { return int32_t(std::lround(aValue * 1e4f)); };
        const auto [place, isNew] = known.try_emplace({whole(aPoint.x), whole(aPoint.y), whole(aPoint.z), whole(turn)},
                                                      int32_t(vertices.size()));
        triangles.push_back(place->second);
        if (!isNew) return;
        const float angle = (0.75f - turn) * 2 * std::numbers::pi_v<float>;
        const float height = std::asin(std::min(aPoint.y, 1.0f)) * 2 / std::numbers::pi_v<float>;
        const Vector2 way(std::cos(angle), std::sin(angle));
        vertices.push_back(aPoint * RADIUS);
        UV0.push_back({turn, height});
        UV2.push_back(Vector2(0.5f) + way * (0.5f * (1 - height)));
        normals.push_back(-aPoint);
        tangents.push_back({way.y, 0, -way.x, -1});
    };
    const auto addTriangle = [&](const Triangle &aPoints)
    {
        const float middle = Turn(aPoints[0] + aPoints[1] + aPoints[2]);
        for (const Vector3 &point : aPoints) add(point, middle);
    };
    /// Cuts a triangle in two if the back runs through its middle.
    const auto cut = [&](const Triangle &aPoints)
    {
        for (size_t i = 0; i < 3; ++i)
        {
            const Vector3 &one = aPoints[i], &two = aPoints[(i + 1) % 3], &rest = aPoints[(i + 2) % 3];
            if (one.z > 0 || std::abs(one.x + two.x) > CLOSE || std::abs(one.x) < CLOSE || std::abs(rest.x) > CLOSE)
                continue;
            const Vector3 between = glm::normalize(one + two);
            addTriangle({one, between, rest});
            return addTriangle({between, two, rest});
        }
        addTriangle(aPoints);
    };

    for (const Triangle &face : Faces())
    {
        const auto at = [&](int32_t aTwo, int32_t aThree) {
            return glm::normalize(face[0] * float(PARTS - aTwo - aThree) + face[1] * float(aTwo) +
                                  face[2] * float(aThree));
        };
        const auto keep = [&](const Triangle &aPoints)
        {
            if (std::ranges::all_of(aPoints, [](const Vector3 &aPoint) { return aPoint.y > -CLOSE; })) cut(aPoints);
        };
        for (int32_t three = PARTS - 1; three >= 0; --three)
            for (int32_t two = 0; two < PARTS - three; ++two)
            {
                keep({at(two, three), at(two + 1, three), at(two, three + 1)});
                if (two > 0) keep({at(two, three), at(two, three + 1), at(two - 1, three + 1)});
            }
    }
}

Mesh *uNimbDomeData::MakeMesh()
{
    const uNimbDomeData data;
    auto *mesh = New<Mesh>("Generated uNimbDome");
    mesh->SetPoints(data.vertices);
    mesh->SetTriangles(data.triangles, 0);
    mesh->SetUvs(data.UV0);
    mesh->SetMoreUvs(data.UV2);
    mesh->SetNormals(data.normals);
    mesh->SetTangents(data.tangents);
    mesh->SetBounds({.Extents = Vector3(1e9f)});
    return mesh;
}
