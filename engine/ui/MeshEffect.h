#pragma once

#include "engine/ui/Graphic.h"

namespace Engine
{
/// Changes the triangles of the graphic on its object: shadows, gradients. Several work in the order of the components.
class MeshEffect : public UIPart
{
public:
    /// Of letters as distances, `Vertex::Extra` tells up to which distance they are drawn.
    virtual void Change(UIMesh &aMesh, bool aHasDistances) = 0;

    void MarkMesh() const;
    void OnEnable() override { MarkMesh(); }
    void OnDisable() override { MarkMesh(); }
    void OnAnimated() override { MarkMesh(); }
};
}
