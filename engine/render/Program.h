#pragma once

#include "engine/render/ShaderValues.h"

namespace Engine
{
/// What the graphics card has made of a shader.
class Program
{
public:
    /// Throws `std::runtime_error` with the card's own words if it doesn't take the texts.
    Program(const std::string &aVertex, const std::string &aFragment);
    ~Program();
    Program(const Program &) = delete;

    void Use();
    /// From the corners' space to the surface, and to the world.
    void SetPlacement(const Matrix &aToView, const Matrix &aToWorld);
    /// For each property the first that has it.
    void SetValues(const std::array<const ShaderValues *, 3> &aValues, bool aWithMipmaps);

private:
    struct Uniform
    {
        PropertyName Name;
        int32_t Location;
        uint32_t Type;
        int32_t Place;    // of a texture: 0 is for what the thing itself shows
        Vector4 Value{0}; // what the card has; a single number is in x
    };

    uint32_t mNumber;
    int32_t mToView = -1, mToWorld = -1;
    std::array<uint64_t, 3> mVersions{UINT64_MAX}; // of the values that the card has
    std::vector<Uniform> mUniforms;
};
}
