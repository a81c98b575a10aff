/*
 * Collects quads and triangles in one of two forms: small patches while all are upright, of one
 * colour and of one kind, or else a shape with all its vertices. `Unfold` turns the first into the
 * second, and even reading through `Vertices` or `Copies` does so. In a shape, quads by fours come
 * first and need no indices; what follows has them. `Finish` comes last, checks the indices and
 * measures the whole.
 */
#include "engine/ui/UIMesh.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <string>

namespace Engine
{
void UIMesh::Clear()
{
    // Clearing vectors keeps their memory, so a mesh that is filled again can do without new
    // allocations.
    mPatches.clear();
    if (!mShape) return;
    mShape->Vertices.clear();
    mShape->Indices.clear();
    mShape->QuadVertices = mShape->Copies = 0;
}

UIMesh::Shape &UIMesh::Unfold()
{
    if (!mShape) mShape = std::make_unique<Shape>();
    if (mPatches.empty()) return *mShape;
    // Patches are taken only while there are no vertices, so these corners start at 0 and all of
    // them belong to quads.
    mShape->Vertices.reserve(mPatches.size() * 4);
    for (const Patch &patch : mPatches)
        for (const Vertex &corner : CornersOf(patch)) mShape->Vertices.push_back(corner);
    mShape->QuadVertices = mShape->Vertices.size();
    mPatches.clear();
    return *mShape;
}

void UIMesh::AddQuads(std::span<const Quad> aQuads)
{
    if (aQuads.empty()) return;
    Shape &shape = Unfold();
    const size_t first = shape.Vertices.size();
    const Vertex *corners = aQuads.front().data();
    shape.Vertices.insert(shape.Vertices.end(), corners, corners + aQuads.size() * 4);
    // Quads can do without indices only if no loose vertices lie before them. Otherwise, one that
    // starts at 10 gets 10, 11, 12 and 12, 13, 10.
    if (first == shape.QuadVertices) shape.QuadVertices = shape.Vertices.size();
    else
        for (auto i = uint32_t(first); i < shape.Vertices.size(); i += 4)
            shape.Indices.insert(shape.Indices.end(), {i, i + 1, i + 2, i + 2, i + 3, i});
}

bool UIMesh::TakesPatches(bool aAreLetters, float aEdge)
{
    if (mShape && !mShape->Vertices.empty()) return false;
    // `CornersOf` reads one kind and one edge for all patches, so the first patch settles both.
    if (!mPatches.empty()) return mAreLetters == aAreLetters && mEdge == aEdge;
    mAreLetters = aAreLetters;
    mEdge = aEdge;
    return true;
}

void UIMesh::AddRect(const Vector2 &aMin, const Vector2 &aMax, const Vector2 &aUvMin, const Vector2 &aUvMax,
                     Pixel aColor)
{
    if (TakesPatches(false, 0)) mPatches.push_back({aMin, aMax, aUvMin, aUvMax, aColor});
    else
        AddQuad({Vertex{{aMin, 0}, aColor, aUvMin}, Vertex{{aMin.x, aMax.y, 0}, aColor, {aUvMin.x, aUvMax.y}},
                 Vertex{{aMax, 0}, aColor, aUvMax}, Vertex{{aMax.x, aMin.y, 0}, aColor, {aUvMax.x, aUvMin.y}}});
}

void UIMesh::AddLetters(std::span<const Quad> aLetters)
{
    // Compares opposite corners, upper left and lower right.
    const auto isSeen = [](const Quad &aLetter) { return aLetter[0].Position != aLetter[2].Position; };
    mPatches.reserve(size_t(std::ranges::count_if(aLetters, isSeen)));
    for (const Quad &letter : aLetters)
    {
        const Vertex &high = letter[1], &low = letter[3];
        if (!isSeen(letter)) continue;
        // A letter with another edge unfolds all patches so far, and the rest of the letters then
        // follow as quads, too.
        if (!TakesPatches(true, low.Extra.x)) AddQuad(letter);
        else mPatches.push_back({Vector2(low.Position), Vector2(high.Position), low.Uv, high.Uv, low.Color});
    }
}

void UIMesh::AddTriangle(uint32_t aFirst, uint32_t aSecond, uint32_t aThird)
{
    std::vector<uint32_t> &indices = Unfold().Indices;
    indices.insert(indices.end(), {aFirst, aSecond, aThird});
}

std::span<Vertex> UIMesh::Own()
{
    Shape &shape = Unfold();
    // A start beyond the end would be undefined, should the vertices have become fewer than the
    // copies.
    return std::span(shape.Vertices).subspan(std::min(shape.Copies, shape.Vertices.size()));
}

void UIMesh::SetOwn(std::span<const Quad> aQuads)
{
    Shape &shape = Unfold();
    // Cuts back to the copies, so that `AddQuads` goes on with quads by fours: of 4 copies and 8
    // others, 4 stay. The new quads must not lie in this mesh, as they are read only after the
    // cut.
    shape.Vertices.resize(shape.Copies);
    shape.QuadVertices = shape.Copies;
    AddQuads(aQuads);
}

std::optional<Quad> UIMesh::FirstQuad() const
{
    if (!mPatches.empty()) return CornersOf(mPatches.front());
    if (!mShape || mShape->QuadVertices == 0) return {};
    const Vertex *corners = mShape->Vertices.data();
    return Quad{corners[0], corners[1], corners[2], corners[3]};
}

void UIMesh::Finish()
{
    // Any first place replaces these. An empty mesh keeps a box turned inside out, and counts as
    // flat and clear.
    mMin = Vector3(std::numeric_limits<float>::infinity());
    mMax = -mMin;
    mIsFlat = mIsClear = true;
    const auto add = [&](const Vector3 &aPlace, Pixel aColor)
    {
        mMin = glm::min(mMin, aPlace);
        mMax = glm::max(mMax, aPlace);
        mIsClear &= aColor.a == 0;
    };
    for (const Patch &patch : mPatches)
    {
        // Two opposite corners are enough for an upright patch, and its one colour can't make the
        // mesh less flat.
        add({patch.Min, 0}, patch.Color);
        add({patch.Max, 0}, patch.Color);
    }
    if (!mShape) return;
    const std::vector<Vertex> &vertices = mShape->Vertices;
    const std::vector<uint32_t> &indices = mShape->Indices;
    const auto isMissing = [&](uint32_t aIndex) { return aIndex >= vertices.size(); };
    // Has to come before `Each`, which takes indices by threes and reads their vertices unchecked.
    if (mShape->QuadVertices > vertices.size() || indices.size() % 3 != 0 || std::ranges::any_of(indices, isMissing))
        throw std::out_of_range("its triangles have corners that are not among its " + std::to_string(vertices.size()) +
                                " vertices");
    for (const Vertex &vertex : vertices) add(vertex.Position, vertex.Color);
    const auto isFlat = [](const Quad &aQuad)
    { return std::ranges::count(aQuad, aQuad[0].Color, &Vertex::Color) == std::ssize(aQuad); };
    if (!vertices.empty()) Each([&](const Quad &aQuad) { mIsFlat &= isFlat(aQuad); });
}
}
