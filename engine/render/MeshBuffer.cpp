#include "engine/render/MeshBuffer.h"

#include "engine/render/FrameCost.h"

#include <GLES3/gl3.h>
#include <cstring>

namespace Engine
{
namespace
{
/// Tells OpenGL where a field of the vertices is. The numbers are those in `Programs`.
template <class V>
void SetField(GLuint aLocation, GLint aCount, GLenum aKind, size_t aOffset)
{
    glEnableVertexAttribArray(aLocation);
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
    FrameCost::Now.Buffers.Count += int32_t(aNew > 0) - int32_t(aBytes > 0);
    FrameCost::Now.Buffers.Bytes += int64_t(aNew) - int64_t(aBytes);
    aBytes = aNew;
}
}

MeshBuffer::~MeshBuffer()
{
    if (!mArray) return;
    Resize(mVertexBytes, 0);
    Resize(mIndexBytes, 0);
    glDeleteVertexArrays(1, &mArray);
    glDeleteBuffers(1, &mVertices);
    glDeleteBuffers(1, &mIndices);
}

template <class V>
void MeshBuffer::SetVertices(std::span<const V> aVertices)
{
    const bool isNew = !mArray;
    if (isNew)
    {
        glGenVertexArrays(1, &mArray);
        glGenBuffers(1, &mVertices);
        glGenBuffers(1, &mIndices);
    }
    Use();
    if (isNew) glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mIndices);
    glBindBuffer(GL_ARRAY_BUFFER, mVertices);
    if (isNew) SetFields(static_cast<const V *>(nullptr));
    const size_t size = aVertices.size_bytes();
    FrameCost::Now.Uploaded += int32_t(aVertices.size());
    FrameCost::Now.VertexUploads.Add(size);
    if (size > mVertexBytes)
    {
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(size), aVertices.data(), GL_STREAM_DRAW);
        return Resize(mVertexBytes, size);
    }
    // The memory serves again: a new piece would be cleaned first, and often be fetched from the system.
    constexpr GLbitfield ANEW = GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_BUFFER_BIT;
    if (void *room = size ? glMapBufferRange(GL_ARRAY_BUFFER, 0, GLsizeiptr(size), ANEW) : nullptr)
    {
        std::memcpy(room, aVertices.data(), size);
        glUnmapBuffer(GL_ARRAY_BUFFER);
    }
}

void MeshBuffer::SetIndices(const void *aIndices, size_t aBytes, uint32_t aUse)
{
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(aBytes), aIndices, aUse);
    mIndexedQuads = 0;
    FrameCost::Now.IndexUploads.Add(aBytes);
    Resize(mIndexBytes, aBytes);
}

void MeshBuffer::Set(std::span<const Vertex> aVertices, std::span<const uint32_t> aIndices)
{
    SetVertices(aVertices);
    SetIndices(aIndices.data(), aIndices.size_bytes(), GL_STREAM_DRAW);
}

void MeshBuffer::Set(std::span<const MeshVertex> aVertices, std::span<const uint32_t> aIndices)
{
    SetVertices(aVertices);
    SetIndices(aIndices.data(), aIndices.size_bytes(), GL_STREAM_DRAW);
}

void MeshBuffer::SetPose(const MeshBuffer &aMesh, std::span<const PosedVertex> aVertices)
{
    SetVertices(aVertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, aMesh.mIndices);
    glBindBuffer(GL_ARRAY_BUFFER, aMesh.mVertices);
    SetLastingFields();
}

void MeshBuffer::SetQuads(std::span<const Quad> aQuads)
{
    SetVertices(std::span<const Vertex>(aQuads.front().data(), aQuads.size() * 4));
    if (mIndexedQuads >= aQuads.size()) return;
    std::vector<std::array<uint32_t, 6>> indices(aQuads.size() * 2);
    for (uint32_t i = 0; i < indices.size(); ++i)
        indices[i] = {i * 4, i * 4 + 1, i * 4 + 2, i * 4 + 2, i * 4 + 3, i * 4};
    SetIndices(indices.data(), indices.size() * sizeof indices[0], GL_STATIC_DRAW);
    mIndexedQuads = indices.size();
}

void MeshBuffer::Use() const { glBindVertexArray(mArray); }
}
