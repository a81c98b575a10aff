#pragma once

#include "engine/render/Drawable.h"

namespace Engine
{
class Mesh;
class MeshBuffer;

/// The base of all that shows the surfaces of bodies: their materials, and what light does to them.
class LitRenderer : public Drawable
{
public:
    /// Of the mesh's further parts, after `Material`. Parts without one are drawn with the last.
    std::vector<Kept<Engine::Material>> MoreMaterials;

    bool CastsShadows = true;
    bool TakesShadows = true;

    /// Its place in the list of `SceneLight`; below 0 it has none.
    int32_t Lightmap = -1;
    /// Where it lies on that: the mesh's further UVs times x and y, shifted by z and w.
    Vector4 LightmapPlace{1, 1, 0, 0};

    int32_t Kind() const override { return Material() ? Material()->Kind() : 0; }
    int32_t UsualQueue() const override { return Engine::Material::SOLID_QUEUE; }
    Engine::Reception Reception() const override;
    bool CastsShadow() const override { return CastsShadows; }

protected:
    /// Each part with its material; in a pose, if there is one.
    void DrawParts(Painter &aPainter, Mesh &aMesh, const Matrix &aToWorld, const MeshBuffer *aPose = nullptr) const;
};
}
