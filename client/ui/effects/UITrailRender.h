#pragma once

#include "engine/particles/TrailRenderer.h"
#include "engine/ui/LiveGraphic.h"

namespace Quillmark::Framework::UI
{
/// Shows the trail of its object at its place among the pictures of a canvas, whose units are those of its width.
class UITrailRender : public Engine::LiveGraphic
{
public:
    /// Templates may let pointers meet it.
    UITrailRender() { IsTarget = false; }
    Engine::Bounds Bounds() const override;
    void Draw(Engine::Painter &aPainter) override;

    void OnEnable() override;
    void OnParentChanged() override;

private:
    void FindSource();

    Engine::Ref<Engine::TrailRenderer> mTrailRenderer;
};
}
