#pragma once

#include "engine/assets/Asset.h"

namespace Engine
{
/// How a material is drawn: a text for the graphics card.
class Shader : public Asset
{
public:
    Shader(std::string aName, std::string aSource) : Asset(std::move(aName)), mSource(std::move(aSource)) {}

    const std::string &Source() const { return mSource; }

private:
    std::string mSource;
};
}
