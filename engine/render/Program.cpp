#include "engine/render/Program.h"

#include <GLES3/gl3.h>

namespace Engine
{
namespace
{
void Attach(GLuint aProgram, GLenum aKind, const std::string &aText)
{
    const GLuint shader = glCreateShader(aKind);
    const char *text = aText.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    glAttachShader(aProgram, shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    char reason[1024] = "";
    if (!compiled) glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
    glDeleteShader(shader); // it stays as long as the program
    if (!compiled) throw std::runtime_error(std::string(reason).substr(0, std::string_view(reason).find('\n')));
}

/// Calls the function with the value of the first that has it.
template <class F>
void WithFirst(std::initializer_list<const ShaderValues *> aAll, auto ShaderValues::*aKind, const std::string &aName,
               F &&aUse)
{
    for (const ShaderValues *values : aAll)
        if (const auto found = (values->*aKind).find(aName); found != (values->*aKind).end())
            return aUse(found->second);
}
}

Program::Program(const std::string &aVertex, const std::string &aFragment) : mNumber(glCreateProgram())
{
    try
    {
        Attach(mNumber, GL_VERTEX_SHADER, aVertex);
        Attach(mNumber, GL_FRAGMENT_SHADER, aFragment);
        glLinkProgram(mNumber);
        GLint linked = 0;
        glGetProgramiv(mNumber, GL_LINK_STATUS, &linked);
        char reason[1024] = "";
        if (!linked) glGetProgramInfoLog(mNumber, sizeof reason, nullptr, reason);
        if (!linked) throw std::runtime_error(reason);
    }
    catch (...)
    {
        glDeleteProgram(mNumber);
        throw;
    }

    glUseProgram(mNumber);
    mPlacement = glGetUniformLocation(mNumber, "ToView");
    GLint count = 0;
    glGetProgramiv(mNumber, GL_ACTIVE_UNIFORMS, &count);
    int32_t places = 0;
    for (GLint i = 0; i < count; ++i)
    {
        char name[256];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(mNumber, GLuint(i), sizeof name, nullptr, &size, &type, name);
        const GLint location = glGetUniformLocation(mNumber, name);
        const bool isTexture = type == GL_SAMPLER_2D, isOwn = std::string_view(name) == "_MainTex";
        if (isTexture) glUniform1i(location, isOwn ? 0 : ++places);
        if (!isOwn && location != mPlacement) mUniforms.push_back({name, location, type, places});
    }
}

Program::~Program() { glDeleteProgram(mNumber); }

void Program::Use() { glUseProgram(mNumber); }

void Program::SetPlacement(const Matrix &aToView) { glUniformMatrix4fv(mPlacement, 1, false, &aToView[0][0]); }

void Program::SetValues(std::initializer_list<const ShaderValues *> aValues)
{
    for (const Uniform &uniform : mUniforms)
    {
        const std::string &name = uniform.Name;
        const auto setFour = [&](const auto &aValue) { glUniform4fv(uniform.Location, 1, &aValue[0]); };
        switch (uniform.Type)
        {
        case GL_FLOAT:
            WithFirst(aValues, &ShaderValues::Floats, name,
                      [&](float aValue) { glUniform1f(uniform.Location, aValue); });
            break;
        case GL_FLOAT_VEC4:
            WithFirst(aValues, &ShaderValues::Vectors, name, setFour);
            // Multiplied by alpha, as all colours in shaders.
            WithFirst(aValues, &ShaderValues::Colors, name,
                      [&](const Color &aValue)
                      { setFour(Vector4(Vector3(aValue.r, aValue.g, aValue.b) * aValue.a, aValue.a)); });
            break;
        case GL_SAMPLER_2D:
            WithFirst(aValues, &ShaderValues::Textures, name,
                      [&](const Ref<Texture> &aTexture)
                      {
                          if (Texture *texture = aTexture.Get()) texture->Use(false, uniform.Place);
                      });
            break;
        default: break;
        }
    }
}
}
