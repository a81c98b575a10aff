#pragma once

#include "engine/core/Maths.h"

#include <GLES3/gl3.h>
#include <algorithm>
#include <span>
#include <utility>

/// What bounds the drawing of triangles: they stay where the picture has them, and a card's library draws them without
/// any engine.
class Triangles
{
public:
    struct Corner
    {
        Engine::Vector3 Place; // in the picture, from -1 to 1
        Engine::Vector2 Uv;
    };

    Triangles(std::span<const Corner> aCorners, std::span<const uint32_t> aIndices) : mCount(GLsizei(aIndices.size()))
    {
        GLuint buffers[2];
        glGenVertexArrays(1, &mArray);
        glBindVertexArray(mArray);
        glGenBuffers(2, buffers);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[0]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(aIndices.size_bytes()), aIndices.data(), GL_STATIC_DRAW);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(aCorners.size_bytes()), aCorners.data(), GL_STATIC_DRAW);
        glEnableVertexAttribArray(0);
        glEnableVertexAttribArray(1);
        glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(Corner), nullptr);
        glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Corner), reinterpret_cast<void *>(offsetof(Corner, Uv)));
    }

    void Draw() const
    {
        // Where the processor's other cores draw, they begin when told, and a scene that is too large for them takes
        // twice as long.
        constexpr GLsizei PORTION = 21'000;
        glBindVertexArray(mArray);
        for (GLsizei i = 0; i < mCount; i += PORTION)
        {
            glDrawElements(GL_TRIANGLES, std::min(PORTION, mCount - i), GL_UNSIGNED_INT,
                           reinterpret_cast<const void *>(size_t(i) * sizeof(uint32_t)));
            glFlush();
        }
    }

    /// Of two shaders: a corner's place is attribute 0, its `Uv` attribute 1.
    static GLuint MakeProgram(const char *aVertex, const char *aFragment)
    {
        const GLuint program = glCreateProgram();
        for (const auto &[kind, text] : {std::pair(GL_VERTEX_SHADER, aVertex), {GL_FRAGMENT_SHADER, aFragment}})
        {
            const GLuint shader = glCreateShader(GLenum(kind));
            glShaderSource(shader, 1, &text, nullptr);
            glCompileShader(shader);
            glAttachShader(program, shader);
        }
        glLinkProgram(program);
        return program;
    }

private:
    GLuint mArray = 0;
    GLsizei mCount;
};
