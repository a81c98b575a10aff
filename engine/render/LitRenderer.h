#pragma once

#include "engine/render/Drawable.h"

namespace Engine
{
/// The base of all that shows the surfaces of bodies: what light does to them.
class LitRenderer : public Drawable
{
public:
    bool CastsShadows = true;
    bool TakesShadows = true;

    /// Its place in the list of `SceneLight`; below 0 it has none.
    int32_t Lightmap = -1;
    /// Where it lies on that: the mesh's further UVs times x and y, shifted by z and w.
    Vector4 LightmapPlace{1, 1, 0, 0};

    int32_t UsualQueue() const override { return 2000; }
    Engine::Reception Reception() const override;
    bool CastsShadow() const override { return CastsShadows; }
};
}
