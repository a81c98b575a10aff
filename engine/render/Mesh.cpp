/*
 * Holds vertices and triangles in ordinary memory and derives from them the boxes for finding a
 * mesh in a view and the buffer for drawing it. Whatever alters vertices or triangles ends with
 * `Change`, or with `Reshape` where points are replaced; both give the mesh a new version.
 * `Buffer` and `BoneBounds` compare that with the version they last worked for and start again
 * only if it differs. Indices are checked on their way in, so later code reads vertices by them
 * directly.
 */
#include "engine/render/Mesh.h"

#include "engine/assets/ScriptAssets.h"
#include "engine/core/Describe.h"
#include "engine/render/MeshRenderer.h"

#define GLM_ENABLE_EXPERIMENTAL
#include <glm/gtx/component_wise.hpp>

namespace Engine
{
static Mesh *Make(const std::string &aName) { return ScriptAssets::Make<Mesh>(aName); }

static const auto description = Describe<Mesh, Asset>("Engine.Mesh")
                                    .KeptByScripts()
                                    .MadeBy<&Make>()
                                    .Defaults<&Make>({"mesh"})
                                    .Property<&Mesh::Points, &Mesh::SetPoints>()
                                    .Property<&Mesh::Normals, &Mesh::SetNormals>()
                                    .Property<&Mesh::Tangents, &Mesh::SetTangents>()
                                    .Property<&Mesh::Colors, &Mesh::SetColors>()
                                    .Property<&Mesh::Uvs, &Mesh::SetUvs>()
                                    .Property<&Mesh::MoreUvs, &Mesh::SetMoreUvs>()
                                    .Property<&Mesh::PartCount>()
                                    .Property<&Mesh::Bounds, &Mesh::SetBounds>()
                                    .Members<&Mesh::Triangles, &Mesh::SetTriangles, &Mesh::Clear, &Mesh::FindNormals>()
                                    .Defaults<&Mesh::Triangles>({0})
                                    .Defaults<&Mesh::SetTriangles>({0});

namespace
{
// Takes 64 bits with a sign, so that both a script's -1 and a `uint32_t` above 2147483647 arrive
// as they are, without wrapping into a valid index.
void CheckIndex(int64_t aIndex, size_t aCount)
{
    if (aIndex < 0 || aIndex >= int64_t(aCount))
        throw std::invalid_argument("a triangle has point " + std::to_string(aIndex) + ", but there are only " +
                                    std::to_string(aCount) + ", from 0");
}

// `Write` passes each value through here to get the type of the vertex's field: colours match the
// overload below, the others stay as they are.
template <class T>
const T &Stored(const T &aValue)
{
    return aValue;
}
Vector4 Stored(const Color &aColor) { return {aColor.r, aColor.g, aColor.b, aColor.a}; }
}

void Mesh::Set(std::vector<MeshVertex> aVertices, std::vector<Indices> aParts)
{
    // All indices are checked before anything is moved in, so a throw leaves the mesh as it was.
    for (const Indices &part : aParts)
        for (const uint32_t index : part) CheckIndex(index, aVertices.size());
    mVertices = std::move(aVertices);
    mParts = std::move(aParts);
    Reshape();
}

void Mesh::Take(const Mesh &aOther)
{
    mVertices = aOther.mVertices;
    mParts = aOther.mParts;
    Holds = aOther.Holds;
    FromMeshToBones = aOther.FromMeshToBones;
    Shapes = aOther.Shapes;
    mHasOwnBounds = aOther.mHasOwnBounds;
    mBounds = aOther.mBounds;
    Reshape();
}

template <auto Field, class T>
std::vector<T> Mesh::Read() const
{
    std::vector<T> values;
    values.reserve(mVertices.size());
    for (const MeshVertex &vertex : mVertices) values.push_back(vertex.*Field);
    return values;
}

template <auto Field, class T>
void Mesh::Write(const std::vector<T> &aValues, const char *aWhat)
{
    // None at all is what a vertex has by itself.
    if (!aValues.empty() && aValues.size() != mVertices.size())
        throw std::invalid_argument("there are " + std::to_string(aValues.size()) + " " + aWhat + " for " +
                                    std::to_string(mVertices.size()) + " points");
    // An empty list puts the field back to what `MeshVertex` starts with, such as (0, 0, -1) for
    // normals.
    for (size_t i = 0; i < mVertices.size(); ++i)
        mVertices[i].*Field = aValues.empty() ? MeshVertex().*Field : Stored(aValues[i]);
    // `Reshape` isn't needed, since none of the fields written this way is a position and the box
    // stays right.
    Change();
}

std::vector<Vector3> Mesh::Points() const { return Read<&MeshVertex::Position, Vector3>(); }
std::vector<Vector3> Mesh::Normals() const { return Read<&MeshVertex::Normal, Vector3>(); }
std::vector<Vector4> Mesh::Tangents() const { return Read<&MeshVertex::Tangent, Vector4>(); }
std::vector<Vector2> Mesh::Uvs() const { return Read<&MeshVertex::Uv, Vector2>(); }
std::vector<Vector2> Mesh::MoreUvs() const { return Read<&MeshVertex::Extra, Vector2>(); }

void Mesh::SetNormals(const std::vector<Vector3> &aNormals) { Write<&MeshVertex::Normal>(aNormals, "normals"); }
void Mesh::SetTangents(const std::vector<Vector4> &aTangents) { Write<&MeshVertex::Tangent>(aTangents, "tangents"); }
void Mesh::SetUvs(const std::vector<Vector2> &aUvs) { Write<&MeshVertex::Uv>(aUvs, "places in the texture"); }
void Mesh::SetMoreUvs(const std::vector<Vector2> &aUvs) { Write<&MeshVertex::Extra>(aUvs, "places in the texture"); }

std::vector<Color> Mesh::Colors() const
{
    std::vector<Color> colors;
    for (const MeshVertex &vertex : mVertices)
        colors.push_back({vertex.Color.r, vertex.Color.g, vertex.Color.b, vertex.Color.a});
    return colors;
}

void Mesh::SetColors(const std::vector<Color> &aColors) { Write<&MeshVertex::Color>(aColors, "colours"); }

void Mesh::SetPoints(const std::vector<Vector3> &aPoints)
{
    mVertices.resize(aPoints.size());
    for (size_t i = 0; i < aPoints.size(); ++i) mVertices[i].Position = aPoints[i];
    for (Indices &part : mParts)
    {
        // Moves the triangles that keep all corners to the front. `count` never passes `i`, so
        // nothing is overwritten before it is read. With 4 points left, {0, 1, 2, 2, 3, 4} loses
        // its second triangle, as 4 is not below 4, and shrinks to 3 indices.
        size_t count = 0;
        for (size_t i = 0; i + 2 < part.size(); i += 3)
            if (std::max({part[i], part[i + 1], part[i + 2]}) < aPoints.size())
                for (size_t corner = 0; corner < 3; ++corner) part[count++] = part[i + corner];
        part.resize(count);
    }
    Reshape();
}

std::vector<int32_t> Mesh::Triangles(int32_t aPart) const
{
    if (aPart < 0 || aPart >= PartCount()) return {};
    return {mParts[size_t(aPart)].begin(), mParts[size_t(aPart)].end()};
}

void Mesh::SetTriangles(const std::vector<int32_t> &aTriangles, int32_t aPart)
{
    // Without a limit, one huge part number would make the `resize` below create as many empty
    // parts.
    constexpr int32_t MOST_PARTS = 64;
    if (aPart < 0 || aPart >= MOST_PARTS)
        throw std::invalid_argument("a mesh has no part " + std::to_string(aPart) + ": they go from 0 to " +
                                    std::to_string(MOST_PARTS - 1));
    if (aTriangles.size() % 3)
        throw std::invalid_argument(std::to_string(aTriangles.size()) + " numbers make no triangles of three points");
    for (const int32_t index : aTriangles) CheckIndex(index, mVertices.size());
    if (aPart >= PartCount()) mParts.resize(size_t(aPart) + 1);
    mParts[size_t(aPart)].assign(aTriangles.begin(), aTriangles.end());
    Change();
}

void Mesh::Clear()
{
    mVertices.clear();
    mParts.clear();
    Holds.clear();
    Shapes.clear();
    Reshape();
}

void Mesh::FindNormals()
{
    for (MeshVertex &vertex : mVertices) vertex.Normal = Vector3(0);
    for (const Indices &part : mParts)
        for (size_t i = 0; i + 2 < part.size(); i += 3)
        {
            // The cross product is as long as twice the triangle's area, hence the weighting.
            // Corners at (0, 0, 0), (0, 1, 0) and (1, 0, 0) give (0, 0, -1).
            MeshVertex &a = mVertices[part[i]], &b = mVertices[part[i + 1]], &c = mVertices[part[i + 2]];
            const Vector3 normal =
                glm::cross(b.Position - a.Position, c.Position - a.Position); // larger ones count more
            for (MeshVertex *vertex : {&a, &b, &c}) vertex->Normal += normal;
        }
    for (MeshVertex &vertex : mVertices)
    {
        const float length = glm::length(vertex.Normal);
        // Where a vertex has no triangle, or its normals cancel out, the sum is 0 and dividing by
        // it would give NaN.
        vertex.Normal = length > 0 ? vertex.Normal / length : MeshVertex().Normal;
    }
    Change();
}

void Mesh::SetBounds(const Engine::Bounds &aBounds)
{
    mHasOwnBounds = true;
    mBounds = aBounds;
    // The version stays, since the card's data is still right, but the boxes of the bones are not.
    // Versions start at 1, so 0 matches none and makes `BoneBounds` work again.
    mBoneVersion = 0;
    for (MeshRenderer *renderer : mShownBy) renderer->Reshape();
}

void Mesh::Reshape()
{
    Change();
    if (!mHasOwnBounds)
    {
        Vector3 min = mVertices.empty() ? Vector3(0) : mVertices.front().Position, max = min;
        for (const MeshVertex &vertex : mVertices)
        {
            min = glm::min(min, vertex.Position);
            max = glm::max(max, vertex.Position);
        }
        mBounds = {(min + max) * 0.5f, (max - min) * 0.5f};
    }
    for (MeshRenderer *renderer : mShownBy) renderer->Reshape();
}

const std::vector<Bounds> &Mesh::BoneBounds()
{
    // Notes the current version and compares the former one in one go. Holds, shapes and bone
    // matrices don't raise the version, so changing them alone leaves the old boxes.
    if (std::exchange(mBoneVersion, mVersion) == mVersion) return mBoneBounds;
    constexpr float INFINITE = std::numeric_limits<float>::infinity();
    const size_t bones = FromMeshToBones.size();
    // Boxes start inside out, so that the first point sets both ends and a box without points
    // still has its min above its max. The extra one is for points without a bone.
    std::vector<std::pair<Vector3, Vector3>> corners(bones + 1, {Vector3(INFINITE), Vector3(-INFINITE)});
    for (size_t i = 0; i < mVertices.size(); ++i)
    {
        Vector3 min = mVertices[i].Position, max = min;
        for (const Shape &shape : Shapes)
            if (i < shape.Points.size())
            {
                // Offsets below 0 move only the low end, those above 0 only the high one. A point
                // at x 2 with shapes of -1 and 3 gets 1 to 5, which covers every mix of weights
                // from 0 to 1.
                min += glm::min(shape.Points[i], Vector3(0));
                max += glm::max(shape.Points[i], Vector3(0));
            }
        const auto add = [&](size_t aBone)
        {
            auto &[lowest, highest] = corners[std::min(aBone, bones)];
            lowest = glm::min(lowest, min);
            highest = glm::max(highest, max);
        };
        // A default `Hold` gives its whole weight to bone 0, so a point without one needs weights
        // of 0 to count as carried by none.
        const Hold hold = i < Holds.size() ? Holds[i] : Hold{{}, Vector4(0)};
        for (int j = 0; j < 4; ++j)
            if (hold.Weights[j] > 0) add(hold.Bones[size_t(j)]);
        if (glm::compAdd(hold.Weights) <= 0) add(bones);
    }
    mBoneBounds.clear();
    for (const auto &[min, max] : corners)
        mBoneBounds.push_back(min.x > max.x   ? Engine::Bounds{{}, Vector3(-1)}
                              : mHasOwnBounds ? mBounds
                                              : Engine::Bounds{(min + max) * 0.5f, (max - min) * 0.5f});
    return mBoneBounds;
}

const MeshBuffer &Mesh::Buffer()
{
    if (std::exchange(mBufferVersion, mVersion) != mVersion)
    {
        // A single part goes up without a copy. Several are joined in their order, on which the
        // sums in `Use` rely.
        if (mParts.size() == 1) mBuffer.Set(mVertices, mParts.front());
        else
        {
            Indices all;
            for (const Indices &part : mParts) all.insert(all.end(), part.begin(), part.end());
            mBuffer.Set(mVertices, all);
        }
    }
    return mBuffer;
}

std::pair<size_t, size_t> Mesh::Use(size_t aPart)
{
    Buffer().Use();
    // Counts indices, not bytes: with parts of 6, 3 and 9, part 2 starts at 9 and has 9. `aPart`
    // has to be below `PartCount()`.
    size_t first = 0;
    for (size_t i = 0; i < aPart; ++i) first += mParts[i].size();
    return {first, mParts[aPart].size()};
}

void Mesh::OnEnd() { mShownBy.clear(); }
}
