#pragma once

#include "engine/particles/ParticleSystem.h"
#include "engine/ui/Graphic.h"

namespace Quillmark::Framework::UI
{
/// Shows the particles of its object, and their trails, at its place among the pictures of a canvas.
class UIParticleRender : public Engine::Graphic
{
public:
    /// Of the same object, unless it was set before.
    Engine::Ref<Engine::ParticleSystem> mParticleSystem;
    /// It has nothing that it could draw.
    bool HasErr = false;

    void OnCreate() override;
    void OnLateUpdate() override { MarkMesh(); }

protected:
    void Fill(Engine::UIMesh &aMesh) override;
    Engine::Texture *Picture() const override;

private:
    Engine::Ref<Engine::Mesh> mMesh;
};
}
