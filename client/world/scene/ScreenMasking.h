#pragma once

#include "engine/render/MeshRenderer.h"

namespace Quillmark::Framework
{
/// Covers the whole picture of a camera with a colour or a texture: over the world, or behind some of it.
class ScreenMasking : public Engine::Component
{
public:
    /// Its shader puts the corners, from (-1, -1) to (1, 1), on those of the picture, and takes "_Color", "_MainTex"
    /// and the keyword "USE_TEXTURE".
    Engine::Ref<Engine::Material> mMaterialTemplete;
    /// The one on its object, if the template names none.
    Engine::Ref<Engine::MeshRenderer> mMeshRenderer;
    /// The mask's own copy of the template, once there is one.
    Engine::Kept<Engine::Material> mMaterial;

    void SetColor(const Engine::Color &aColor);
    /// Sets the picture; none takes it away.
    void SetTexture(Engine::Texture *aTexture);
    /// The mask's place in the drawing: later than what it shall cover.
    int32_t RenderQueue();
    void SetRenderQueue(int32_t aQueue);

    void OnCreate() override;
    void OnDestroy() override;

private:
    Engine::Material &Material();

    static Engine::Ref<Engine::Mesh> mMeshModel; // one mesh for all masks
};
}

namespace Quillmark::Public
{
/// The name that templates and scripts may use.
class ScreenMasking : public Framework::ScreenMasking
{
};
}
