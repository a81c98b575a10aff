#pragma once

#include "engine/render/Material.h"
#include "engine/render/RenderFeature.h"

/// Draws the screens, and all else that isn't solid, on a picture of their own, and then puts that over the world
/// through a material: with other colours than the world's, say.
class GammaUIFix : public Engine::RenderFeature
{
public:
    class DrawUIIntoRTPass;
    class BlitPass;

    /// Gets the picture as "_MainTex". Without one, it comes back as it is.
    Engine::Ref<Engine::Material> material;

    void AddRenderPasses(Engine::Camera &aCamera, Engine::RenderPasses &aPasses) override;
};
