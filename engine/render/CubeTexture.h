#pragma once

#include "engine/render/Texture.h"

#include <array>

namespace Engine
{
/// Six pictures around a point, for shaders that read a `cube` by a direction: skies and reflections.
///
///   { "type": "Engine.CubeTexture", "Right": "Assets/Sky/right.png", ... }
class CubeTexture : public Texture
{
public:
    explicit CubeTexture(std::string aName = {}) : Texture(std::move(aName), 0, 0, true) {}

    /// As they are seen by one who turns there from the front, or looks up or down from it. They are taken over when
    /// the cube is first drawn, and when others are put in their place.
    Ref<Texture> Right, Left, Up, Down, Front, Back;

protected:
    void Upload() override;

private:
    std::array<Ref<Texture>, 6> mSides; // those that the card has, in OpenGL's order
};
}
