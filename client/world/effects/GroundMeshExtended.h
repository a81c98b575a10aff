#pragma once

#include "engine/render/Material.h"
#include "engine/scene/Transform.h"

namespace Quillmark::Framework::SceneEx
{
/// A mark on the ground that scripts move, such as where a shot will fall. Its first child lies over its second; both
/// have meshes, whose shaders take "_TintColor" and "_Rotation", and that of the first "_Dissolve".
class GroundMeshExtended : public Engine::Component
{
public:
    using Vector3 = Engine::Vector3;
    using Quaternion = Engine::Quaternion;

    /// Shows it, for so many seconds: below 0 for good. It always lies at the same height. Types of colour are from 0
    /// to 3: blue, violet, red and orange. Turned by 0 degrees, it stays as it was.
    void InitGroundMesh(const Vector3 &aPos, const Quaternion &aRot, const Vector3 &aScale, float aDegree,
                        int32_t aColorType, float aDuration);
    /// Moves the mark when so much time has gone by: it dissolves, and hides at its end.
    void SyncPosition(const Vector3 &aPos, const Quaternion &aRot, float aDeltaTime);

    /// Does nothing.
    void Stop() {}
    /// Hides it until it is shown anew.
    void OnDestory();

    void OnCreate() override;

private:
    /// The material of the overlay or, at 1, of what is under it; none without a mesh.
    Engine::Material *MaterialOf(int32_t aChild) const;
    void Dissolve(float aPart);
    void Place(const Vector3 &aPos, const Quaternion &aRot);

    float mLeft = -1, mTotal = 0; // seconds
    bool mIsShown = false;
};
}
