#pragma once

#include "engine/render/Drawable.h"
#include "engine/render/Mesh.h"

namespace Engine
{
/// Shows a mesh that bones carry, such as a character. Where the object itself is counts for nothing.
class SkinnedRenderer : public Drawable
{
public:
    Ref<Engine::Mesh> Mesh;
    /// In the order in which the mesh's `Holds` count them.
    std::vector<Ref<Engine::Transform>> Bones;
    /// Of the mesh's further parts, after `Material`. Parts without one are drawn with the last.
    std::vector<Ref<Engine::Material>> MoreMaterials;

    /// How much of one of the mesh's shapes there is in it, by its place in the mesh: from 0 to 100.
    float ShapeWeight(int32_t aShape) const;
    void SetShapeWeight(int32_t aShape, float aWeight);

    Engine::Bounds Bounds() const override;
    bool IsFor(const Camera *aCamera) const override;
    int32_t Kind() const override { return Material() ? Material()->InstanceId() : 0; }
    int32_t UsualQueue() const override { return 2000; }
    void Draw(Painter &aPainter) override;

protected:
    void OnEnd() override;

private:
    /// From the mesh to the world, by way of each bone.
    std::vector<Matrix> Ways() const;

    std::vector<float> mShapeWeights;
    Ref<Engine::Mesh> mPosed; // as the bones have it now
};
}
