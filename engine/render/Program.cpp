/*
 * Compiles and links two texts into an OpenGL program, notes its uniforms once, and later sends
 * them the values found for them. The constructor gives each texture uniform a fixed unit and
 * lists what SetValues has to fill. Use has to come before SetPlacement and SetValues, because
 * OpenGL writes uniforms to the program in use. Values that the card already has are mostly not
 * sent again, which relies on nobody else writing to these uniforms.
 */
#include "engine/render/Program.h"

#include "engine/render/Lighting.h"

#include <GLES3/gl3.h>

namespace Engine
{
namespace
{
// Keeps the first line. Without a line break, find gives npos and substr takes the whole text.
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
    // Attached before it is known to have compiled: if Refuse throws, the constructor deletes the
    // program, and the shader goes with it.
    glAttachShader(aProgram, shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    char reason[1024] = "";
    if (!compiled) glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
    glDeleteShader(shader); // OpenGL keeps it as long as the program
    if (!compiled) Refuse(reason);
}

/// The value of the first that has it, or a neutral one.
template <class T>
T Find(const std::array<const ShaderValues *, 3> &aAll, PropertyMap<T> ShaderValues::*aKind, PropertyName aName,
       T aNeutral = {})
{
    // The order of the array is the order of precedence, and none of the pointers may be null.
    for (const ShaderValues *values : aAll)
        if (const T *found = (values->*aKind).Find(aName)) return *found;
    return aNeutral;
}

/// The same for colours and vectors, which can stand for each other. Colours are multiplied by alpha, as all are in
/// shaders.
Vector4 FindFour(const std::array<const ShaderValues *, 3> &aAll, PropertyName aName)
{
    for (const ShaderValues *values : aAll)
    {
        // Within one set a vector goes before a colour, but a colour in an earlier set goes before
        // a vector in a later one. The colour (1, 0.5, 0) with an alpha of 0.5 becomes (0.5, 0.25,
        // 0, 0.5).
        if (const Vector4 *vector = values->Vectors.Find(aName)) return *vector;
        if (const Color *color = values->Colors.Find(aName))
            return {Vector3(color->r, color->g, color->b) * color->a, color->a};
    }
    return {};
}

bool IsTexture(GLenum aType) { return aType == GL_SAMPLER_2D || aType == GL_SAMPLER_CUBE; }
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
        // The destructor doesn't run for an object whose constructor throws.
        glDeleteProgram(mNumber);
        throw;
    }

    // The units set below go to the program in use.
    glUseProgram(mNumber);
    mToView = glGetUniformLocation(mNumber, "ToView");
    mToWorld = glGetUniformLocation(mNumber, "ToWorld");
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
        // What belongs to the lighting gets its fixed unit here and stays out of mUniforms, so
        // SetValues leaves it alone.
        if (const std::optional<int32_t> place = Lighting::PlaceOf(name))
        {
            glUniform1i(location, *place);
            continue;
        }
        const bool isOwn = std::string_view(name) == "_MainTex";
        // _MainTex has unit 0, the others count from 1 in the order in which OpenGL lists them. As
        // _MainTex isn't put on the list either, whoever draws has to bind it.
        if (IsTexture(type)) glUniform1i(location, isOwn ? 0 : ++places);
        if (isOwn || location < 0 || location == mToView || location == mToWorld) continue;
        constexpr GLenum KINDS[] = {GL_FLOAT,      GL_INT,        GL_BOOL,      GL_FLOAT_VEC2,
                                    GL_FLOAT_VEC3, GL_FLOAT_VEC4, GL_FLOAT_MAT4};
        // Arrays and other types are refused here, since SetValues has no way to fill them.
        if (size > 1 || (!IsTexture(type) && std::ranges::find(KINDS, type) == std::end(KINDS)))
        {
            // This lies behind the try block, so the program has to be deleted by hand before the
            // exception.
            glDeleteProgram(mNumber);
            Refuse("nobody can set its uniform " + std::string(name) + ": properties are of other kinds");
        }
        mUniforms.push_back({name, location, type, places});
    }
}

Program::~Program() { glDeleteProgram(mNumber); }

void Program::Use() { glUseProgram(mNumber); }

void Program::SetPlacement(const Matrix &aToView, const Matrix &aToWorld)
{
    glUniformMatrix4fv(mToView, 1, false, &aToView[0][0]);
    // The location is -1 if the shader doesn't use the matrix.
    if (mToWorld >= 0) glUniformMatrix4fv(mToWorld, 1, false, &aToWorld[0][0]);
}

void Program::SetValues(const std::array<const ShaderValues *, 3> &aValues, bool aWithMipmaps)
{
    std::array<uint64_t, 3> versions;
    std::ranges::transform(aValues, versions.begin(), &ShaderValues::Version);
    // Equal versions mean that the numbers are on the card already. Before the first call
    // mVersions begins with UINT64_MAX, which is meant to match no real version.
    const bool hasThem = std::exchange(mVersions, versions) == versions;
    for (Uniform &uniform : mUniforms)
    {
        const PropertyName name = uniform.Name;
        // Textures are bound even if the versions are the same, for the units are shared with
        // other programs, which may have bound their own since.
        if (IsTexture(uniform.Type))
        {
            const Ref<Texture> texture = Find(aValues, &ShaderValues::Textures, name);
            glActiveTexture(GL_TEXTURE0 + GLenum(uniform.Place));
            const bool isCube = uniform.Type == GL_SAMPLER_CUBE;
            // If the texture is missing or of the other kind, the unit is emptied; otherwise the
            // shader would see what was bound there last. A cube uses its mipmaps whatever
            // aWithMipmaps says.
            if (texture && texture->IsCube() == isCube)
                texture->Use(texture->HasMipmaps && (aWithMipmaps || isCube), uniform.Place);
            else glBindTexture(isCube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D, 0);
            continue;
        }
        if (hasThem) continue;
        const GLint location = uniform.Location;
        if (uniform.Type == GL_FLOAT_MAT4)
        {
            const Matrix value = Find(aValues, &ShaderValues::Matrices, name, Matrix(1));
            glUniformMatrix4fv(location, 1, false, &value[0][0]);
            continue;
        }
        const bool isNumber = uniform.Type == GL_FLOAT || uniform.Type == GL_INT || uniform.Type == GL_BOOL;
        const Vector4 value = isNumber ? Vector4(Find(aValues, &ShaderValues::Floats, name)) : FindFour(aValues, name);
        // This holds from the first call on: linking sets uniforms to zero, and Value starts as
        // zero too.
        if (std::exchange(uniform.Value, value) == value) continue; // as most are, from one material to the next
        switch (uniform.Type)
        {
        case GL_FLOAT: glUniform1f(location, value.x); break;
        case GL_FLOAT_VEC2: glUniform2fv(location, 1, &value[0]); break;
        case GL_FLOAT_VEC3: glUniform3fv(location, 1, &value[0]); break;
        case GL_FLOAT_VEC4: glUniform4fv(location, 1, &value[0]); break;
        // Whole numbers and truth values. The fraction is cut off, so 2.7 arrives as 2, and 0.5 as
        // 0, which is false.
        default: glUniform1i(location, GLint(value.x));
        }
    }
}
}
