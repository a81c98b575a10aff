#pragma once

#include "engine/render/Vertex.h"

#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Engine
{
/// The triangles of something on a screen, in the space of its rect. Most are letters and pictures, upright and of one
/// colour each. While a mesh has nothing else, they take a quarter of the room of their corners.
class UIMesh
{
public:
    void Clear();
    /// The corners in turn around it.
    void AddQuad(const Quad &aQuad) { AddQuads({&aQuad, 1}); }
    void AddQuads(std::span<const Quad> aQuads);
    /// Upright, with its lower left and upper right corner.
    void AddRect(const Vector2 &aMin, const Vector2 &aMax, const Vector2 &aUvMin, const Vector2 &aUvMax, Pixel aColor);
    /// As a layout has them. Those without any extent are left out: a line of a chat may have more characters in tags
    /// than letters.
    void AddLetters(std::span<const Quad> aLetters);
    /// By the numbers of three vertices.
    void AddTriangle(uint32_t aFirst, uint32_t aSecond, uint32_t aThird);

    /// All corners: to change them, or to add those of triangles.
    std::vector<Vertex> &Vertices() { return Unfold().Vertices; }
    /// So many vertices from the first one on are quads by fours; all further triangles have indices.
    size_t QuadVertices() { return Unfold().QuadVertices; }
    const std::vector<uint32_t> &Indices() { return Unfold().Indices; }

    /// All but the copies that shadows have put behind it, which come first.
    std::span<Vertex> Own();
    /// Puts quads in the place of all but those copies.
    void SetOwn(std::span<const Quad> aQuads);
    /// So many vertices from the first one on are such copies.
    void SetCopies(size_t aVertices) { Unfold().Copies = aVertices; }
    size_t Copies() { return Unfold().Copies; }

    /// Takes a look at all of it, once it is whole. Throws if a triangle has a corner that isn't there.
    void Finish();
    // What that has found: a box around it, whether no triangle has corners of different colours, and whether nothing
    // of it can be seen.
    const Vector3 &Min() const { return mMin; }
    const Vector3 &Max() const { return mMax; }
    bool IsFlat() const { return mIsFlat; }
    bool IsClear() const { return mIsClear; }

    /// None if it begins with other triangles.
    std::optional<Quad> FirstQuad() const;
    /// Of quads; triangles count as such, too, with their last corner twice.
    size_t Count() const
    {
        return mPatches.size() + (mShape ? mShape->QuadVertices / 4 + mShape->Indices.size() / 3 : 0);
    }
    template <class F>
    void Each(F &&aDo) const
    {
        for (const Patch &patch : mPatches) aDo(CornersOf(patch));
        if (!mShape) return;
        const Vertex *corners = mShape->Vertices.data();
        for (size_t i = 0; i < mShape->QuadVertices; i += 4)
            aDo(Quad{corners[i], corners[i + 1], corners[i + 2], corners[i + 3]});
        const std::vector<uint32_t> &indices = mShape->Indices;
        for (size_t i = 0; i < indices.size(); i += 3)
        {
            const Vertex &last = corners[indices[i + 2]];
            aDo(Quad{corners[indices[i]], corners[indices[i + 1]], last, last});
        }
    }

private:
    /// An upright quad of one colour.
    struct Patch
    {
        Vector2 Min, Max, UvMin, UvMax;
        Pixel Color;
    };
    /// Triangles of any kind.
    struct Shape
    {
        std::vector<Vertex> Vertices;
        size_t QuadVertices = 0, Copies = 0;
        std::vector<uint32_t> Indices;
    };

    Quad CornersOf(const Patch &aPatch) const
    {
        const auto &[min, max, uvMin, uvMax, color] = aPatch;
        const Vector2 extra(mEdge, 0);
        const Vertex low{{min, 0}, color, uvMin, extra}, left{{min.x, max.y, 0}, color, {uvMin.x, uvMax.y}, extra},
            high{{max, 0}, color, uvMax, extra}, right{{max.x, min.y, 0}, color, {uvMax.x, uvMin.y}, extra};
        return mAreLetters ? Quad{left, high, right, low} : Quad{low, left, high, right};
    }
    /// Whether patches can be added: all have to be of one kind.
    bool TakesPatches(bool aAreLetters, float aEdge);
    /// Turns all patches into triangles like others.
    Shape &Unfold();

    std::vector<Patch> mPatches; // empty if there are other triangles
    std::unique_ptr<Shape> mShape;
    Vector3 mMin{}, mMax{};
    float mEdge = 0; // `Vertex::Extra` of all letters, up to which distance they are drawn
    bool mAreLetters = false, mIsFlat = true, mIsClear = true;
};
}
