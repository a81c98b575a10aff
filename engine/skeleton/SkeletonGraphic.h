#pragma once

#include "engine/skeleton/SkeletonFigure.h"
#include "engine/ui/Graphic.h"

namespace Engine
{
/// Shows a skeleton on a canvas, with its origin at the rect's pivot and 100 of the canvas's units to one of its own.
class SkeletonGraphic : public Graphic, public SkeletonFigure
{
public:
    float Unit() const override { return 100; }

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { Restart(); } // nothing more is told

protected:
    Component &Self() override { return *this; }
    void OnChanged() override { MarkMesh(); }

    void Fill(UIMesh &aMesh) override;
    Texture *Picture() const override;
    std::span<Layer> Layers() override { return mLayers; }

private:
    std::vector<Layer> mLayers; // all but the undermost
};
}
