/*
 * Collects quads in memory and sends them to the card in one go. Add appends a quad and either
 * lengthens the last run or, where the texture changes, begins a new one. Draw uploads all corners
 * at once, makes one call for each run and empties both lists. An OpenGL context has to be current
 * from the constructor to the destructor.
 */
#include "engine/render/QuadBatch.h"

#include <GLES3/gl3.h>

namespace Engine
{
namespace
{
// Being flat, the tint of a triangle is that of its last corner: the top left one for the first
// triangle of a quad, the top right one for the second.
constexpr const char *VERTEX_SHADER = R"(#version 300 es
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 point;
layout(location = 2) in vec4 color;
out vec2 texturePoint;
flat out vec4 tint;
void main()
{
    gl_Position = vec4(position, 0, 1);
    texturePoint = point;
    tint = vec4(color.rgb * color.a, color.a);
})";

constexpr const char *FRAGMENT_SHADER = R"(#version 300 es
precision mediump float;
uniform sampler2D picture;
in highp vec2 texturePoint;
flat in vec4 tint;
out vec4 color;
void main()
{
    // Half a mipmap sharper than usual: pictures drawn a little smaller stay crisp.
    color = texture(picture, texturePoint, -0.5) * tint;
})";

void Attach(GLuint aProgram, GLenum aKind, const char *aText)
{
    const GLuint shader = glCreateShader(aKind);
    glShaderSource(shader, 1, &aText, nullptr);
    glCompileShader(shader);
    glAttachShader(aProgram, shader);
    glDeleteShader(shader); // it stays as long as the program
}

/// Tells OpenGL where a field of the corners is.
void SetField(GLuint aLocation, GLint aCount, GLenum aKind, bool aNormalized, size_t aOffset)
{
    glEnableVertexAttribArray(aLocation);
    glVertexAttribPointer(aLocation, aCount, aKind, aNormalized, sizeof(QuadBatch::Corner),
                          reinterpret_cast<const void *>(aOffset));
}
}

QuadBatch::QuadBatch() : mProgram(glCreateProgram())
{
    Attach(mProgram, GL_VERTEX_SHADER, VERTEX_SHADER);
    Attach(mProgram, GL_FRAGMENT_SHADER, FRAGMENT_SHADER);
    glLinkProgram(mProgram);
    GLint linked = 0;
    glGetProgramiv(mProgram, GL_LINK_STATUS, &linked);
    if (!linked)
    {
        char reason[1024] = "";
        glGetProgramInfoLog(mProgram, sizeof reason, nullptr, reason);
        throw std::runtime_error(std::string("the shader for quads does not compile here: ") + reason);
    }

    glGenVertexArrays(1, &mVertexArray);
    glGenBuffers(1, &mCorners);
    glGenBuffers(1, &mIndices);
    glBindVertexArray(mVertexArray);
    // The vertex array remembers this binding, so Draw gets the indices with it. It doesn't
    // remember GL_ARRAY_BUFFER: SetField notes the buffer bound at that moment, and Draw binds
    // mCorners again to fill it.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mIndices);
    glBindBuffer(GL_ARRAY_BUFFER, mCorners);
    SetField(0, 2, GL_FLOAT, false, offsetof(Corner, Position));
    SetField(1, 2, GL_FLOAT, false, offsetof(Corner, Point));
    SetField(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Corner, Color));
}

QuadBatch::~QuadBatch()
{
    glDeleteProgram(mProgram);
    glDeleteVertexArrays(1, &mVertexArray);
    glDeleteBuffers(1, &mCorners);
    glDeleteBuffers(1, &mIndices);
}

void QuadBatch::Add(Texture &aTexture, const Quad &aQuad, bool aWithMipmaps)
{
    // Only the last run can grow, which keeps the order: textures A, A, B, A give three runs that
    // end at 2, 3 and 4. The pointer is kept until Draw, so the texture has to live that long.
    if (mRuns.empty() || mRuns.back().Picture != &aTexture) mRuns.push_back({&aTexture, 0, false});
    mQuads.push_back(aQuad);
    mRuns.back().End = mQuads.size();
    mRuns.back().WithMipmaps |= aWithMipmaps;
}

int32_t QuadBatch::Draw()
{
    if (mQuads.empty()) return 0;
    glBindVertexArray(mVertexArray);
    if (mIndexedQuads < mQuads.size())
    {
        // Indices don't depend on the corners, so they are made for the whole capacity, and again
        // only when the list outgrows it; clear() below keeps that capacity. Quad 1 gets 4, 5, 6
        // and 6, 5, 7.
        mIndexedQuads = mQuads.capacity();
        std::vector<std::array<uint32_t, 6>> indices(mIndexedQuads);
        for (uint32_t i = 0; i < mIndexedQuads; ++i)
            indices[i] = {i * 4, i * 4 + 1, i * 4 + 2, i * 4 + 2, i * 4 + 1, i * 4 + 3};
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof indices[0]), indices.data(),
                     GL_STATIC_DRAW);
    }
    glBindBuffer(GL_ARRAY_BUFFER, mCorners);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mQuads.size() * sizeof(Quad)), mQuads.data(), GL_STREAM_DRAW);

    glUseProgram(mProgram);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); // for colours multiplied by alpha
    size_t begin = 0;
    for (const Run &run : mRuns)
    {
        run.Picture->Use(run.WithMipmaps);
        // The offset is in bytes: a run from quad 2 to 3 draws 6 indices from byte 48.
        glDrawElements(GL_TRIANGLES, GLsizei((run.End - begin) * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void *>(begin * 6 * sizeof(uint32_t)));
        begin = run.End;
    }
    const auto calls = int32_t(mRuns.size());
    mQuads.clear();
    mRuns.clear();
    return calls;
}
}
