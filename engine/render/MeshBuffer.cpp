#include "engine/render/MeshBuffer.h"

#include "engine/render/FrameCost.h"

#include <GLES3/gl3.h>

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
}

MeshBuffer::~MeshBuffer()
{
    if (!mArray) return;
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
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(aVertices.size_bytes()), aVertices.data(), GL_STREAM_DRAW);
    FrameCost::Now.Uploaded += int32_t(aVertices.size());
}

void MeshBuffer::SetIndices(std::span<const uint32_t> aIndices)
{
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(aIndices.size_bytes()), aIndices.data(), GL_STREAM_DRAW);
    mIndexedQuads = 0;
}

void MeshBuffer::Set(std::span<const Vertex> aVertices, std::span<const uint32_t> aIndices)
{
    SetVertices(aVertices);
    SetIndices(aIndices);
}

void MeshBuffer::Set(std::span<const MeshVertex> aVertices, std::span<const uint32_t> aIndices)
{
    SetVertices(aVertices);
    SetIndices(aIndices);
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
    mIndexedQuads = aQuads.size() * 2;
    std::vector<std::array<uint32_t, 6>> indices(mIndexedQuads);
    for (uint32_t i = 0; i < mIndexedQuads; ++i)
        indices[i] = {i * 4, i * 4 + 1, i * 4 + 2, i * 4 + 2, i * 4 + 3, i * 4};
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof indices[0]), indices.data(),
                 GL_STATIC_DRAW);
}

void MeshBuffer::Use() const { glBindVertexArray(mArray); }
}
