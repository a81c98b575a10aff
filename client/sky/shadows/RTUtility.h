#pragma once

#include "client/sky/shadows/RTSettings.h"

/// Textures to draw on, and what fills them.
class RTUtility
{
public:
    using Targets = std::vector<Engine::Ref<Engine::RenderTexture>>;

    /// Throws without settings, or if the card can draw on none of their formats.
    static Engine::RenderTexture *Create(const std::shared_ptr<RTSettings> &settings);
    static RTSettings::EFormat CheckFormat(const RTSettings &settings);
    /// Gives a texture back. None is let pass.
    static void Release(Engine::RenderTexture *texture);

    /// Draws one pass of the material over the whole texture.
    static void Blit(Engine::RenderTexture &target, Engine::Material *material, int32_t pass);
    /// The same on several at once.
    static void MultiTargetBlit(const Targets &targets, Engine::Material *material, int32_t pass);
    static void Clear(Engine::RenderTexture &texture, const Engine::Color &colour, bool clearDepth);
};
