#pragma once

#include "engine/render/LitRenderer.h"
#include "engine/render/Mesh.h"
#include "engine/render/PropertyMap.h"

namespace Engine
{
/// Shows a mesh that bones carry, such as a character. Where the object itself is counts for nothing.
///
/// An animation moves the mesh's shapes, such as a smile, by their names:
///
///   { "Path": "Body", "Type": "Engine.SkinnedRenderer", "Member": "ShapeWeights.smile",
///     "Curve": { "Keys": [[0, 0], [0.3, 100]] } }
class SkinnedRenderer : public LitRenderer
{
public:
    Kept<Engine::Mesh> Mesh;
    /// In the order in which the mesh's `Holds` count them.
    std::vector<Ref<Engine::Transform>> Bones;

    /// How much of each of the mesh's shapes there is in it, by name: from 0 to 100.
    PropertyMap<float> ShapeWeights;
    /// The same by its place in the mesh, from 0.
    float ShapeWeight(int32_t aShape) const;
    void SetShapeWeight(int32_t aShape, float aWeight);

    Engine::Bounds Bounds() const override;
    bool IsFor(const Camera *aCamera) const override;
    Vector3 Place() const override;
    void Draw(Painter &aPainter) override;

private:
    /// From the mesh to the world, by way of a bone; one that isn't there stays with the object.
    Matrix Way(size_t aBone) const;
    void Shape();
    void Pose();

    // Worked out anew only when something has changed, for all cameras.
    std::vector<Matrix> mWays;       // by bone; the last is for points that none carries
    std::vector<MeshVertex> mShaped; // the mesh's points moved by its shapes; empty if none does anything
    uint64_t mMeshVersion = 0, mShapesVersion = 0;
    MeshBuffer mPose;
};
}
