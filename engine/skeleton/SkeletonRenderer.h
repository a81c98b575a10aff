#pragma once

#include "engine/render/Drawable.h"
#include "engine/skeleton/SkeletonFigure.h"

namespace Engine
{
/// Shows a skeleton in the world, with its origin where the object is.
class SkeletonRenderer : public Drawable, public SkeletonFigure
{
public:
    /// All colours and alpha are multiplied by it.
    Engine::Color Color;

    Engine::Bounds Bounds() const override;
    bool IsFor(const Camera *aCamera) const override { return aCamera && Pose() && !Pose()->Runs().empty(); }
    int32_t Kind() const override;
    void Draw(Painter &aPainter) override;

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { Restart(); } // nothing more is told

protected:
    Component &Self() override { return *this; }
};
}
