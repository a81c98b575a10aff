#pragma once

#include "engine/render/Camera.h"
#include "engine/render/RenderPass.h"

namespace Quillmark::UI
{
/// A picture behind all that the camera on its object draws: behind the models that a page shows.
class UI3DCameraBackground : public Engine::Component
{
public:
    /// How it is drawn, with the picture as "_MainTex". What the numbers of its place mean is up to its shader.
    Engine::Ref<Engine::Material> backgroundMat;

    /// Shows it from now on, with its upper left corner at `uv` (0, 0) and the lower right one at (1, 1).
    void SetBackgroundSize(float aLeft, float aTop, float aRight, float aBottom);
    /// None takes the background away, until it gets a size again.
    void SetBackgroundTex(Engine::Texture *aTexture);
    void Clear();
    /// Has no effect.
    void SetPostEffect() {}

    void OnDestroy() override { Clear(); }

private:
    class Pass;

    bool HasMaterial() const;
    void AddPass(Engine::Camera &aCamera, Engine::RenderPasses &aPasses) const;

    std::shared_ptr<Engine::RenderPass> mPass; // none while nothing is shown
};
}
