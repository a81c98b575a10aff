#pragma once

#include "engine/render/MeshRenderer.h"
#include "engine/ui/Graphic.h"

namespace Quillmark::Framework::UI
{
/// Shows the mesh of its object at its place among the pictures of a canvas.
class UIMeshRender : public Engine::Graphic
{
public:
    /// It has nothing that it could draw.
    bool HasErr = false;

    void OnCreate() override;

protected:
    void Fill(Engine::UIMesh &aMesh) override;
    Engine::Texture *Picture() const override;

private:
    Engine::Ref<Engine::MeshRenderer> mMeshRenderer;
};
}
