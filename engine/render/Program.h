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
    /// From the corners' space to the surface.
    void SetPlacement(const Matrix &aToView);
    /// For each property the first that has it.
    void SetValues(std::initializer_list<const ShaderValues *> aValues);

private:
    struct Uniform
    {
        std::string Name;
        int32_t Location;
        uint32_t Type;
        int32_t Place; // of a texture: 0 is for what the thing itself shows
    };

    uint32_t mNumber;
    int32_t mPlacement = -1;
    std::vector<Uniform> mUniforms;
};
}
