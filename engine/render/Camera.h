#pragma once

#include "engine/core/Maths.h"
#include "engine/render/Lens.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/Shader.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine
{
/// Looks along its object's forward axis, and fills the screen or a texture with what it sees.
class Camera : public Component, public Lens
{
public:
    /// Where nothing else is drawn. A fully transparent one leaves what other cameras drew before in this frame; on a
    /// texture, the first one begins with nothing.
    Color Background{0, 0, 0, 1};
    /// Otherwise it goes on with what is there, also from earlier frames on a texture, and things of the camera before
    /// it cover its own.
    bool Clears = true;
    /// The layers that it draws, a bit each: `~(1 << 5)` are all but layer 5, in scripts too.
    int32_t Layers = ~0;
    /// Higher ones draw over lower ones.
    int32_t Order = 0;
    /// The one that scripts mean by the main camera, where several draw on the screen.
    bool IsMain = false;
    /// These draw over it as soon as it is done, in this order.
    std::vector<Ref<Camera>> Stack;
    /// It draws in the stack of another one alone, whatever its order. Give it a transparent background.
    bool IsOverlay = false;
    /// What it draws on in place of the screen.
    Ref<RenderTexture> Target;

    /// In place of the shaders of all that it sees; with a tag, of those alone that say the same there, and nothing
    /// else is drawn.
    Ref<Shader> Replacement;
    std::string ReplacementTag;

    /// Whether passes of the renderer work on its finished picture, such as a glow.
    bool PostProcessing = true;

    /// Of what it draws on, in pixels.
    Vector2 PictureSize() const;
    /// Its width by its height.
    float Shape() const;
    /// To make others that are like what it draws on.
    TargetForm Form() const;
    /// How much it sees at that distance from bottom to top.
    float HeightAt(float aDistance) const;
    /// From the world to its picture: x and y from -1 to 1 from edge to edge of a picture of that shape (width by
    /// height).
    Matrix ToView(float aShape) const { return ProjectionFor(aShape) * ToCamera(); }

    // The two steps of that. Scripts may set others, which then stand in place of the object's placement, and of the
    // fields above, until `ResetMatrices`.
    /// From the world to what it is from the camera: x right, y up, z away from it.
    Matrix ToCamera() const;
    void SetToCamera(const Matrix &aMatrix) { mToCamera = aMatrix; }
    /// From there to its picture, with depths from -1 to 1.
    Matrix Projection() const { return ProjectionFor(Shape()); }
    void SetProjection(const Matrix &aMatrix) { mProjection = aMatrix; }
    void ResetMatrices();
    /// A projection without perspective: what lies between these sides, seen from the camera.
    static Matrix Orthographic(float aLeft, float aRight, float aBottom, float aTop, float aNear, float aFar);
    /// Which way it looks, in the world.
    Vector3 Forward() const;
    Vector3 Place() const { return Vector3(glm::inverse(ToCamera())[3]); }
    /// Far things are smaller.
    bool HasPerspective() const { return HeightAt(0) == 0; }
    /// Left and right are exchanged by such matrices, or up and down: as in a mirror.
    bool IsMirrored() const;

    /// In pixels from the lower left, and how far in front of the camera: below 0 behind it.
    Vector3 WorldToScreen(const Vector3 &aPoint) const;
    Vector3 ScreenToWorld(const Vector3 &aPoint) const;
    /// The same with x and y from 0 to 1.
    Vector3 WorldToViewport(const Vector3 &aPoint) const;
    Vector3 ViewportToWorld(const Vector3 &aPoint) const;

    /// Draws once and now what it would see, also while it is switched off: on that texture, or without one on its own
    /// target. On all sides of a cube it looks around itself, whichever way it is turned.
    void DrawOn(RenderTexture *aTarget);
    /// On one side of a cube, from 0 to 5: right, left, up, down, front and back.
    void DrawOnSide(RenderTexture *aCube, int32_t aSide);

    /// In the order in which they draw.
    static const std::vector<Camera *> &Active();
    /// Of those that draw on the screen, the first that says so; otherwise the first of all, or none.
    static Camera *Main();

    void OnEnable() override;
    void OnDisable() override;

private:
    Matrix ProjectionFor(float aShape) const;

    std::optional<Matrix> mToCamera, mProjection;
};
}
