#pragma once

#include "engine/particles/ParticleSystem.h"
#include "engine/ui/LiveGraphic.h"

namespace Quillmark::Framework::UI
{
/// Shows the particles of its object, and their trails, at its place among the pictures of a canvas. Their units are
/// those of the canvas.
class UIParticleRender : public Engine::LiveGraphic
{
public:
    /// Of the same object, unless it was set before.
    Engine::Ref<Engine::ParticleSystem> mParticleSystem;
    /// It has nothing that it could draw.
    bool HasErr = false;

    UIParticleRender() { IsTarget = false; }
    Engine::Bounds Bounds() const override;
    void Draw(Engine::Painter &aPainter) override;

    void OnCreate() override;
    void OnEnable() override;
    void OnParentChanged() override;

private:
    void FindSource();
};
}
