#pragma once

#include "engine/core/Maths.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/Shader.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine
{
/// Looks along its object's forward axis, and fills the screen or a texture with what it sees.
class Camera : public Component
{
public:
    /// How much it sees of the world from bottom to top, in units, where it has no perspective. The width follows from
    /// the shape of what it draws on.
    float Height = 10;
    /// With perspective, the angle that it sees from bottom to top; 0 is none.
    float FieldOfView = 0;
    /// It sees things between these distances; without perspective, all from its own place on.
    float Near = 0.1f;
    float Far = 1000;
    /// Where nothing else is drawn. A fully transparent one leaves what other cameras drew before in this frame; on a
    /// texture, the first one begins with nothing.
    Color Background{0, 0, 0, 1};
    /// The layers that it draws, a bit each: `~(1 << 5)` are all but layer 5, in scripts too.
    int32_t Layers = ~0;
    /// Higher ones draw over lower ones.
    int32_t Order = 0;
    /// What it draws on in place of the screen.
    Ref<RenderTexture> Target;

    /// In place of the shaders of all that it sees; with a tag, of those alone that say the same there, and nothing
    /// else is drawn.
    Ref<Shader> Replacement;
    std::string ReplacementTag;

    /// Of what it draws on, in pixels.
    Vector2 PictureSize() const;
    /// How much it sees at that distance from bottom to top.
    float HeightAt(float aDistance) const;
    /// From the world to its picture: x and y from -1 to 1 from edge to edge of a picture of that shape (width by
    /// height).
    Matrix ToView(float aShape) const;

    /// In pixels from the lower left, and how far in front of the camera: below 0 behind it.
    Vector3 WorldToScreen(const Vector3 &aPoint) const;
    Vector3 ScreenToWorld(const Vector3 &aPoint) const;

    /// In the order in which they draw.
    static const std::vector<Camera *> &Active();
    /// The first that draws on the screen, or none.
    static Camera *Main();

    void OnEnable() override;
    void OnDisable() override;
};
}
