#pragma once

#include "engine/render/MeshRenderer.h"

namespace Quillmark::UI
{
/// Shows the mesh of its object over a page, in the order of the page's effects. As on the page itself, there is
/// neither light nor fog.
class PageMesh : public Engine::Drawable
{
public:
    Engine::Bounds Bounds() const override;
    bool IsFor(const Engine::Camera *aCamera) const override;
    void Draw(Engine::Painter &aPainter) override;

    void OnCreate() override;

private:
    Engine::Ref<Engine::MeshRenderer> mMesh;
};
}
