#pragma once

#include "engine/render/MeshRenderer.h"
#include "engine/ui/LiveGraphic.h"

namespace Quillmark::Framework::UI
{
/// Shows the mesh of its object at its place among the pictures of a canvas: without light, and under all that comes
/// later there.
class UIMeshRender : public Engine::LiveGraphic
{
public:
    /// It has nothing that it could draw.
    bool HasErr = false;

    UIMeshRender() { IsTarget = false; }
    Engine::Bounds Bounds() const override;
    void Draw(Engine::Painter &aPainter) override;

    void OnCreate() override;

private:
    Engine::Ref<Engine::MeshRenderer> mMeshRenderer;
};
}
