#pragma once

#include "engine/particles/TrailRenderer.h"
#include "engine/ui/Graphic.h"

namespace Quillmark::Framework::UI
{
/// Shows the trail of its object at its place among the pictures of a canvas.
class UITrailRender : public Engine::Graphic
{
public:
    void OnCreate() override;
    void OnLateUpdate() override { MarkMesh(); }

protected:
    void Fill(Engine::UIMesh &aMesh) override;
    Engine::Texture *Picture() const override;

private:
    Engine::Ref<Engine::TrailRenderer> mTrailRenderer;
    Engine::Ref<Engine::Mesh> mMesh;
};
}
