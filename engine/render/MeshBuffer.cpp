/*
 * Keeps vertices and indices in OpenGL buffers, tied together by a vertex array that remembers
 * where each field comes from. All vertices go through `WriteVertices`, which creates the objects
 * on first use, binds the array and fills the memory. Indices are bound after that, because their
 * binding is stored in whichever array is in use. `FrameCost::Now` is told what is uploaded and
 * how much is held.
 */
#include "engine/render/MeshBuffer.h"

#include "engine/render/FrameCost.h"

#include <GLES3/gl3.h>
#include <array>
#include <cstring>
#include <vector>

namespace Engine
{
namespace
{
/// Tells OpenGL where a field of the vertices is. The numbers are those in `Programs`.
template <class V>
void SetField(GLuint aLocation, GLint aCount, GLenum aKind, size_t aOffset)
{
    glEnableVertexAttribArray(aLocation);
    // OpenGL stores the buffer bound to GL_ARRAY_BUFFER now in the array bound now, so both have
    // to be bound before. Bytes are normalised: 255 reaches the shader as 1.
    glVertexAttribPointer(aLocation, aCount, aKind, aKind == GL_UNSIGNED_BYTE, sizeof(V),
                          reinterpret_cast<const void *>(aOffset));
}

void SetFields(const Vertex *)
{
    SetField<Vertex>(0, 3, GL_FLOAT, offsetof(Vertex, Position));
    SetField<Vertex>(1, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, Color));
    SetField<Vertex>(2, 2, GL_FLOAT, offsetof(Vertex, Uv));
    SetField<Vertex>(3, 2, GL_FLOAT, offsetof(Vertex, Extra));
}

/// Those of a mesh's vertices that no bone changes.
void SetLastingFields()
{
    SetField<MeshVertex>(1, 4, GL_FLOAT, offsetof(MeshVertex, Color));
    SetField<MeshVertex>(2, 2, GL_FLOAT, offsetof(MeshVertex, Uv));
    SetField<MeshVertex>(3, 2, GL_FLOAT, offsetof(MeshVertex, Extra));
}

template <class V>
void SetFields(const V *)
{
    SetField<V>(0, 3, GL_FLOAT, offsetof(V, Position));
    SetField<V>(4, 3, GL_FLOAT, offsetof(V, Normal));
    SetField<V>(5, 4, GL_FLOAT, offsetof(V, Tangent));
    if constexpr (std::is_same_v<V, MeshVertex>) SetLastingFields();
}

/// A buffer that had so many bytes has others from now on.
void Resize(size_t &aBytes, size_t aNew)
{
    // From 0 to 600 bytes adds a buffer, from 600 to 400 only takes off 200 bytes, and down to 0
    // removes the buffer from the count.
    FrameCost::Now.Buffers.Count += int32_t(aNew > 0) - int32_t(aBytes > 0);
    FrameCost::Now.Buffers.Bytes += int64_t(aNew) - int64_t(aBytes);
    aBytes = aNew;
}
}

/// Which corners belong together. The card's vertex array in use takes them from here.
class MeshBuffer::Indices
{
public:
    Indices() { glGenBuffers(1, &mBuffer); }
    ~Indices()
    {
        Resize(mBytes, 0);
        glDeleteBuffers(1, &mBuffer);
    }
    Indices(const Indices &) = delete;

    void Use() const { glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mBuffer); }
    void Set(std::span<const uint32_t> aIndices, GLenum aUse = GL_STREAM_DRAW)
    {
        Use();
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(aIndices.size_bytes()), aIndices.data(), aUse);
        FrameCost::Now.IndexUploads.Add(aIndices.size_bytes());
        Resize(mBytes, aIndices.size_bytes());
    }

    /// Those of quads, one behind the other, for so many at least.
    static std::shared_ptr<Indices> OfQuads(size_t aCount)
    {
        // The weak pointer lets the indices go with the last `MeshBuffer` that holds them. Growing
        // refills the same OpenGL buffer, so arrays that already have it needn't bind it again.
        static std::weak_ptr<Indices> all;
        std::shared_ptr<Indices> indices = all.lock();
        if (!indices) all = indices = std::make_shared<Indices>();
        constexpr std::array<uint32_t, 6> QUAD{0, 1, 2, 2, 3, 0};
        if (indices->mBytes >= aCount * sizeof QUAD) return indices;
        // 100 quads make room for 125, which is 750 indices. Number 7 is in quad 1 at place 1, so
        // it becomes 1 * 4 + 1 = 5.
        std::vector<uint32_t> corners((aCount + aCount / 4) * QUAD.size()); // canvases grow a little
        for (size_t i = 0; i < corners.size(); ++i) corners[i] = uint32_t(i / QUAD.size() * 4) + QUAD[i % QUAD.size()];
        indices->Set(corners, GL_STATIC_DRAW);
        return indices;
    }

private:
    uint32_t mBuffer = 0;
    size_t mBytes = 0;
};

MeshBuffer::~MeshBuffer()
{
    if (!mArray) return;
    Resize(mVertexBytes, 0);
    glDeleteVertexArrays(1, &mArray);
    glDeleteBuffers(1, &mVertices);
}

template <class V, class F>
void MeshBuffer::WriteVertices(size_t aCount, F &&aWrite)
{
    const bool isNew = !mArray;
    if (isNew)
    {
        glGenVertexArrays(1, &mArray);
        glGenBuffers(1, &mVertices);
    }
    Use();
    glBindBuffer(GL_ARRAY_BUFFER, mVertices);
    // The null pointer only chooses the overload. The array keeps the fields, so once is enough,
    // even if the buffer gets larger memory later.
    if (isNew) SetFields(static_cast<const V *>(nullptr));
    const size_t size = aCount * sizeof(V);
    FrameCost::Now.Uploaded += int32_t(aCount);
    FrameCost::Now.VertexUploads.Add(size);
    // The memory serves again: a new piece would be cleaned first, and often be fetched from the system.
    GLbitfield way = GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_BUFFER_BIT;
    if (size > mVertexBytes)
    {
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(size), nullptr, GL_STREAM_DRAW);
        Resize(mVertexBytes, size);
        way = GL_MAP_WRITE_BIT | GL_MAP_UNSYNCHRONIZED_BIT; // nothing is drawn from it yet
    }
    // Mapping 0 bytes is an error in OpenGL, so `aWrite` isn't called then. Otherwise it has to
    // fill all the room, as the former content is gone.
    if (void *room = size ? glMapBufferRange(GL_ARRAY_BUFFER, 0, GLsizeiptr(size), way) : nullptr)
    {
        aWrite(static_cast<V *>(room));
        glUnmapBuffer(GL_ARRAY_BUFFER);
    }
}

template <class V>
void MeshBuffer::SetVertices(std::span<const V> aVertices)
{
    WriteVertices<V>(aVertices.size(), [&](V *aRoom) { std::memcpy(aRoom, aVertices.data(), aVertices.size_bytes()); });
}

void MeshBuffer::Set(std::span<const MeshVertex> aVertices, std::span<const uint32_t> aIndices)
{
    SetVertices(aVertices);
    if (!mIndices) mIndices = std::make_shared<Indices>();
    mIndices->Set(aIndices);
}

void MeshBuffer::SetPose(const MeshBuffer &aMesh, std::span<const PosedVertex> aVertices)
{
    // Binds this buffer's own array, so that the lines below change that one and not the mesh's.
    // Positions, normals and tangents come from here, the rest and the indices from `aMesh`, which
    // must have been set before.
    SetVertices(aVertices);
    aMesh.mIndices->Use();
    glBindBuffer(GL_ARRAY_BUFFER, aMesh.mVertices);
    SetLastingFields();
}

void MeshBuffer::SetQuads(std::span<const Quad> aQuads)
{
    SetQuads(aQuads.size(), [&](Quad *aRoom) { std::memcpy(aRoom, aQuads.data(), aQuads.size_bytes()); });
}

void MeshBuffer::SetQuads(size_t aCount, const std::function<void(Quad *)> &aWrite)
{
    // Counts on a `Quad` being four `Vertex` in a row.
    WriteVertices<Vertex>(aCount * 4, [&](Vertex *aRoom) { aWrite(reinterpret_cast<Quad *>(aRoom)); });
    const bool isNew = !mIndices;
    mIndices = Indices::OfQuads(aCount);
    // Later calls find the shared indices still bound in the array.
    if (isNew) mIndices->Use();
}

void MeshBuffer::Use() const { glBindVertexArray(mArray); }
}
