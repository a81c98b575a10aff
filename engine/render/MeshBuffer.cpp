#include "engine/render/MeshBuffer.h"

#include "engine/render/FrameCost.h"

#include <GLES3/gl3.h>

namespace Engine
{
/// Tells OpenGL where a field of the vertices is.
static void SetField(GLuint aLocation, GLint aCount, GLenum aKind, bool aNormalized, size_t aOffset)
{
    glEnableVertexAttribArray(aLocation);
    glVertexAttribPointer(aLocation, aCount, aKind, aNormalized, sizeof(Vertex),
                          reinterpret_cast<const void *>(aOffset));
}

MeshBuffer::~MeshBuffer()
{
    if (!mArray) return;
    glDeleteVertexArrays(1, &mArray);
    glDeleteBuffers(1, &mVertices);
    glDeleteBuffers(1, &mIndices);
}

void MeshBuffer::Create()
{
    if (mArray) return;
    glGenVertexArrays(1, &mArray);
    glGenBuffers(1, &mVertices);
    glGenBuffers(1, &mIndices);
    glBindVertexArray(mArray);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mIndices);
    glBindBuffer(GL_ARRAY_BUFFER, mVertices);
    SetField(0, 3, GL_FLOAT, false, offsetof(Vertex, Position));
    SetField(1, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, Color));
    SetField(2, 2, GL_FLOAT, false, offsetof(Vertex, Uv));
    SetField(3, 2, GL_FLOAT, false, offsetof(Vertex, Extra));
}

void MeshBuffer::SetVertices(std::span<const Vertex> aVertices)
{
    Create();
    Use();
    glBindBuffer(GL_ARRAY_BUFFER, mVertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(aVertices.size_bytes()), aVertices.data(), GL_STREAM_DRAW);
    FrameCost::Now.Uploaded += int32_t(aVertices.size());
}

void MeshBuffer::Set(std::span<const Vertex> aVertices, std::span<const uint32_t> aIndices)
{
    SetVertices(aVertices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(aIndices.size_bytes()), aIndices.data(), GL_STREAM_DRAW);
    mIndexedQuads = 0;
}

void MeshBuffer::SetQuads(std::span<const Quad> aQuads)
{
    SetVertices({aQuads.front().data(), aQuads.size() * 4});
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
