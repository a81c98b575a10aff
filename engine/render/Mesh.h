#pragma once

#include "engine/assets/Asset.h"
#include "engine/render/MeshBuffer.h"

namespace Engine
{
class MeshRenderer;

/// Triangles with all that shaders may want to know of their corners. Made by a script or loaded with a model. The
/// front of a triangle is where its corners go clockwise.
class Mesh : public Asset
{
public:
    using Asset::Asset;
    using Indices = std::vector<uint32_t>;

    /// All at once. Each part has a material of its own. Throws `std::invalid_argument` for a triangle without a
    /// vertex.
    void Set(std::vector<MeshVertex> aVertices, std::vector<Indices> aParts);
    const std::vector<MeshVertex> &Vertices() const { return mVertices; }
    const std::vector<Indices> &Parts() const { return mParts; }
    /// Becomes as the other one is.
    void Take(const Mesh &aOther);

    // One by one, as scripts do it: the points first, since there are as many of all others. Fewer points than before
    // take away the triangles that lack one.
    std::vector<Vector3> Points() const;
    void SetPoints(const std::vector<Vector3> &aPoints);
    std::vector<Vector3> Normals() const;
    void SetNormals(const std::vector<Vector3> &aNormals);
    std::vector<Vector4> Tangents() const;
    void SetTangents(const std::vector<Vector4> &aTangents);
    /// Any numbers, also negative ones.
    std::vector<Color> Colors() const;
    void SetColors(const std::vector<Color> &aColors);
    std::vector<Vector2> Uvs() const;
    void SetUvs(const std::vector<Vector2> &aUvs);
    std::vector<Vector2> MoreUvs() const;
    void SetMoreUvs(const std::vector<Vector2> &aUvs);
    /// Three points each, counted from 0. Parts before it that don't exist become empty ones.
    std::vector<int32_t> Triangles(int32_t aPart) const;
    void SetTriangles(const std::vector<int32_t> &aTriangles, int32_t aPart);
    int32_t PartCount() const { return int32_t(mParts.size()); }
    void Clear();
    /// Smooth ones, from the triangles.
    void FindNormals();

    /// What it is seen by: around all points, unless it was set, as for shaders that move the points.
    const Engine::Bounds &Bounds() const { return mBounds; }
    void SetBounds(const Engine::Bounds &aBounds);

    // Set what follows before the mesh is shown.

    /// How bones carry the points, as many as there are, or none.
    struct Hold
    {
        std::array<uint16_t, 4> Bones{};
        Vector4 Weights{1, 0, 0, 0};
    };
    std::vector<Hold> Holds;
    /// From the mesh to each bone, as it was when the mesh was bound to them.
    std::vector<Matrix> FromMeshToBones;

    /// Other forms of the same points, such as a smile: how far each goes there.
    struct Shape
    {
        std::string Name;
        std::vector<Vector3> Points, Normals;
    };
    std::vector<Shape> Shapes;

    /// In the mesh's space, around the points that each bone carries, whatever the shapes; the last one is around those
    /// that none does. Where there are no points, the extents are below 0.
    const std::vector<Engine::Bounds> &BoneBounds();

    /// The triangles of a part, ready to be drawn: from that index on, so many.
    std::pair<size_t, size_t> Use(size_t aPart);
    /// As the graphics card has it.
    const MeshBuffer &Buffer();
    /// Another number than before, and than any other mesh's, if points or triangles may have changed.
    uint64_t Version() const { return mVersion; }

protected:
    void OnEnd() override;

private:
    friend class MeshRenderer;

    template <auto Field, class T>
    std::vector<T> Read() const;
    template <auto Field, class T>
    void Write(const std::vector<T> &aValues, const char *aWhat);
    void Change() { mVersion = ++sLastVersion; }
    /// The points are others.
    void Reshape();

    std::vector<MeshVertex> mVertices;
    std::vector<Indices> mParts;
    Engine::Bounds mBounds;
    bool mHasOwnBounds = false;
    static inline uint64_t sLastVersion = 0;
    uint64_t mVersion = ++sLastVersion;
    uint64_t mBufferVersion = 0, mBoneVersion = 0; // the versions of which the card and `mBoneBounds` are
    std::vector<Engine::Bounds> mBoneBounds;
    MeshBuffer mBuffer;
    std::vector<MeshRenderer *> mShownBy; // those that are active
};
}
