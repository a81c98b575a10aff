/*
 * Lends out up to 25 numbered marks, each a pair of objects whose shapes are worked out anew by
 * each draw call. `InitGroundMesh` picks a free number and makes both objects; the draw functions
 * build a base in full size and an overlay sized by the rate, then place them; `restoreGroundMesh`
 * destroys the pair and frees the number. They all work on one static array, which only refers to
 * the objects, so a pair can be gone while its mark still counts as taken.
 */
#include "client/world/effects/GroundMesh.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace Engine;

namespace Quillmark::Framework
{
static const auto description = Describe<GroundMesh>("Quillmark.Framework.GroundMesh")
                                    .Members<&GroundMesh::InitGroundMesh, &GroundMesh::restoreGroundMesh,
                                             &GroundMesh::DrawQuad, &GroundMesh::DrawCircle, &GroundMesh::DrawFan,
                                             &GroundMesh::GetOrInit, &GroundMesh::GetOrInitOverlay>();
// Set up once with the program's static data, so that no caller has to clear the marks when the
// game ends.
static const bool registered = (GameEnd::On(EGameEnd::PARTS, &GroundMesh::Clear), true);

namespace
{
constexpr int32_t COUNT = GroundMesh::total / 2;
constexpr int32_t STEPS = 100; // corners of a circle, or of a fan's bow
// Both are above the place that is passed in. The overlay is higher, so that the two shapes don't
// lie in one plane.
constexpr float HEIGHT = 0.1f, OVERLAY_HEIGHT = 0.2f;

struct Mark
{
    Ref<SceneObject> Base, Overlay;
    bool IsTaken = false;
};
std::array<Mark, COUNT> marks;

Mark *Find(int32_t aNumber) { return aNumber >= 0 && aNumber < COUNT ? &marks[size_t(aNumber)] : nullptr; }

// Switches on the object that the reference holds, or makes one and stores it there. Colour and
// queue are set only in the making: the type 0 that the draw functions pass doesn't recolour a
// mark that `InitGroundMesh` has made.
SceneObject *Make(Ref<SceneObject> &aObject, const char *aName, int32_t aNumber, const Color &aColor, int32_t aQueue)
{
    if (aObject)
    {
        aObject->SetActive(true);
        return aObject.Get();
    }
    SceneObject *object = SceneObject::Make(aName + std::to_string(aNumber));
    Material &material = *object->Add<MeshRenderer>()->OwnMaterial();
    material.Colors["_Color"] = aColor;
    material.Queue = aQueue; // drawn with what is clear, and under all of that
    aObject = object;
    return object;
}

/// A shape of triangles that look up.
class Shape
{
public:
    void Add(float aX, float aHeight, float aZ, const Vector2 &aUv = {})
    {
        mVertices.push_back({.Position = {aX, aHeight, aZ}, .Normal = {0, 1, 0}, .Uv = aUv});
    }
    void AddTriangle(uint32_t aOne, uint32_t aTwo, uint32_t aThree)
    {
        mIndices.insert(mIndices.end(), {aOne, aTwo, aThree});
    }

    // Gives its vertices away to the mesh, so a shape is good for one call.
    void ShowOn(SceneObject *aObject, const Vector3 &aPlace)
    {
        // One sum tests both: it is not finite if either part isn't, even for infinity plus its
        // opposite, which is NaN.
        const auto isNumber = [](const MeshVertex &aVertex)
        { return std::isfinite(aVertex.Position.x + aVertex.Position.z); };
        // Comes before any change, so after bad sizes the object keeps its former place and shape.
        if (!std::ranges::all_of(mVertices, isNumber)) return Log::Warn("a mark on the ground has no size");
        aObject->Transform().SetPosition(aPlace);
        Mesh &mesh = *aObject->GetOrAdd<MeshRenderer>()->OwnMesh();
        // Sets the mesh only when a corner has moved. Positions are enough to tell shapes apart: a
        // quad has 4 vertices, a circle 101 and a fan 202.
        if (!std::ranges::equal(mesh.Vertices(), mVertices, {}, &MeshVertex::Position, &MeshVertex::Position))
            mesh.Set(std::move(mVertices), {std::move(mIndices)});
    }

private:
    std::vector<MeshVertex> mVertices;
    Mesh::Indices mIndices;
};

Shape Quad(float aHalfX, float aLength, float aHeight)
{
    Shape quad;
    quad.Add(-aHalfX, aHeight, 0);
    quad.Add(aHalfX, aHeight, 0);
    quad.Add(aHalfX, aHeight, aLength);
    quad.Add(-aHalfX, aHeight, aLength);
    // Both triangles wind the same way, so that the cross product of their edges points up;
    // swapping two indices would turn one over.
    quad.AddTriangle(0, 2, 1);
    quad.AddTriangle(0, 3, 2);
    return quad;
}

Shape Circle(float aRadius, float aHeight)
{
    Shape circle;
    circle.Add(0, 0, 0);
    for (uint32_t i = 0; i < STEPS; ++i)
    {
        // Runs backwards, since the triangles, each from the centre to a corner and the next one,
        // then face up.
        const float angle = -glm::two_pi<float>() * float(i) / STEPS;
        circle.Add(std::cos(angle) * aRadius, aHeight, std::sin(angle) * aRadius);
        // Vertex 0 is the centre, so corner i has index i + 1. The remainder closes the ring: for
        // i = 99 the triangle is 0, 100, 1.
        circle.AddTriangle(0, i + 1, (i + 1) % STEPS + 1);
    }
    return circle;
}

Shape Fan(float aRadius, float aInnerRadius, float aDegrees, float aHeight)
{
    Shape fan;
    const float opening = glm::radians(aDegrees);
    for (uint32_t i = 0; i <= STEPS; ++i)
    {
        // Is centred on the z axis, at 90 degrees: an opening of 60 runs from 120 down to 60.
        const float angle = glm::half_pi<float>() + opening * (0.5f - float(i) / STEPS);
        for (const float radius : {aRadius, aInnerRadius})
        {
            const Vector2 place = Vector2(std::cos(angle), std::sin(angle)) * radius;
            // Outer corners get even indices and inner ones odd. The texture's middle is at the
            // fan's tip, and its edge at the outer radius; a radius of 0 would divide by zero.
            fan.Add(place.x, aHeight, place.y, aRadius != 0 ? 0.5f + place / aRadius * 0.5f : Vector2(0.5f));
        }
        // The last pair of corners only closes the strip, as there is no pair after it to join.
        if (i == STEPS) break;
        const uint32_t corner = 2 * i;
        fan.AddTriangle(corner, corner + 3, corner + 1);
        fan.AddTriangle(corner + 2, corner + 3, corner);
    }
    return fan;
}
}

int32_t GroundMesh::InitGroundMesh(int32_t aType)
{
    // Those that ended with their scene are free too.
    const auto free = std::ranges::find_if(marks, [](const Mark &aMark) { return !aMark.IsTaken || !aMark.Base; });
    // `Find` refuses -1, so a caller that draws with it regardless changes nothing.
    if (free == marks.end()) return -1;
    free->IsTaken = true;
    const auto number = int32_t(free - marks.begin());
    GetOrInit(number, aType);
    GetOrInitOverlay(number, aType);
    return number;
}

// Destroys the objects instead of hiding them: the next user of the number needs new ones to get
// the colour of its own type.
void GroundMesh::restoreGroundMesh(int32_t idx)
{
    Mark *mark = Find(idx);
    if (!mark) return;
    DestroyNow(mark->Base);
    DestroyNow(mark->Overlay);
    *mark = {};
}

void GroundMesh::Clear()
{
    for (int32_t i = 0; i < COUNT; ++i) restoreGroundMesh(i);
}

SceneObject *GroundMesh::GetOrInit(int32_t idx, int32_t)
{
    Mark *mark = Find(idx);
    return mark ? Make(mark->Base, "groundMesh_", idx, {1, 0, 0}, Material::CLEAR_QUEUE - 2) : nullptr;
}

SceneObject *GroundMesh::GetOrInitOverlay(int32_t idx, int32_t aType)
{
    constexpr Color COLORS[] = {{1, 0, 1}, {0, 0, 1}, {0, 1, 0}, {1, 0.92156863f, 0.015686275f}};
    Mark *mark = Find(idx);
    // Types outside 0 to 3 get the default colour instead of reading past the table.
    const Color color = aType >= 0 && aType < int32_t(std::size(COLORS)) ? COLORS[aType] : Color();
    return mark ? Make(mark->Overlay, "groundMeshOverlay_", idx + COUNT, color, Material::CLEAR_QUEUE - 1) : nullptr;
}

void GroundMesh::DrawQuad(int32_t idx, float halfX, float halfZ, float rate, const Vector3 &centre,
                          const Quaternion &rotation)
{
    SceneObject *base = GetOrInit(idx, 0), *overlay = GetOrInitOverlay(idx, 0);
    // One test does for both, since they come from the same number and are null together.
    if (!base) return;
    for (SceneObject *object : {base, overlay}) object->Transform().SetRotation(rotation);
    Quad(halfX, 2 * halfZ, HEIGHT).ShowOn(base, centre);
    // Only the length follows the rate: with halfZ 3 and rate 0.5 the base reaches from 0 to 6,
    // and this to 3.
    Quad(halfX, 2 * halfZ * rate, OVERLAY_HEIGHT).ShowOn(overlay, centre);
}

void GroundMesh::DrawCircle(int32_t idx, float aRadius, float rate, const Vector3 &centre)
{
    SceneObject *base = GetOrInit(idx, 0), *overlay = GetOrInitOverlay(idx, 0);
    if (!base) return;
    Circle(aRadius, HEIGHT).ShowOn(base, centre);
    Circle(aRadius * rate, OVERLAY_HEIGHT).ShowOn(overlay, centre);
}

void GroundMesh::DrawFan(int32_t idx, float aRadius, float aInnerRadius, float aAngleDegree, float aRate,
                         const Vector3 &centre, const Quaternion &rotation)
{
    SceneObject *base = GetOrInit(idx, 0), *overlay = GetOrInitOverlay(idx, 0);
    if (!base) return;
    for (SceneObject *object : {base, overlay}) object->Transform().SetRotation(rotation);
    // Fills from the inner radius outwards: from 2 to 10 at rate 0.5 it reaches 6, and at 0 it has
    // no area.
    const float filled = aInnerRadius + (aRadius - aInnerRadius) * aRate;
    Fan(aRadius, aInnerRadius, aAngleDegree, HEIGHT).ShowOn(base, centre);
    Fan(filled, aInnerRadius, aAngleDegree, OVERLAY_HEIGHT).ShowOn(overlay, centre);
}
}
