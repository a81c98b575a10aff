#include "engine/render/Program.h"

#include <GLES3/gl3.h>

namespace Engine
{
namespace
{
[[noreturn]] void Refuse(std::string_view aReason)
{
    throw std::runtime_error(std::string(aReason.substr(0, aReason.find('\n'))));
}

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
    if (!compiled) Refuse(reason);
}

template <class T>
const T *Find(const std::unordered_map<std::string, T> &aAll, const std::string &aName)
{
    const auto found = aAll.find(aName);
    return found == aAll.end() ? nullptr : &found->second;
}

/// The value of the first that has it, or a neutral one.
template <class T>
T FindFirst(std::initializer_list<const ShaderValues *> aAll, std::unordered_map<std::string, T> ShaderValues::*aKind,
            const std::string &aName)
{
    for (const ShaderValues *values : aAll)
        if (const T *found = Find(values->*aKind, aName)) return *found;
    return {};
}

/// The same for colours and vectors, which can stand for each other. Colours are multiplied by alpha, as all are in
/// shaders.
Vector4 FindFour(std::initializer_list<const ShaderValues *> aAll, const std::string &aName)
{
    for (const ShaderValues *values : aAll)
    {
        if (const Vector4 *vector = Find(values->Vectors, aName)) return *vector;
        if (const Color *color = Find(values->Colors, aName))
            return {Vector3(color->r, color->g, color->b) * color->a, color->a};
    }
    return {};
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
        if (!linked) Refuse(reason);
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
        if (uniform.Type == GL_FLOAT) glUniform1f(uniform.Location, FindFirst(aValues, &ShaderValues::Floats, name));
        else if (uniform.Type == GL_FLOAT_VEC4)
        {
            const Vector4 value = FindFour(aValues, name);
            glUniform4fv(uniform.Location, 1, &value[0]);
        }
        else if (uniform.Type == GL_SAMPLER_2D)
        {
            const Ref<Texture> texture = FindFirst(aValues, &ShaderValues::Textures, name);
            glActiveTexture(GL_TEXTURE0 + GLenum(uniform.Place));
            if (texture) texture->Use(false, uniform.Place);
            else glBindTexture(GL_TEXTURE_2D, 0);
        }
    }
}
}
