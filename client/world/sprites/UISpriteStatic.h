#pragma once

#include "client/world/sprites/UISprite.h"

namespace Quillmark::Framework::SpriteAsset
{
/// A figure with a single picture on a page.
class UISpriteStatic : public UISprite
{
public:
    /// Of a template with a `SpriteStatic`.
    std::string StaticAssetPath;
    /// With a glow around it.
    bool ActiveGlow = false;

    /// None before it is loaded.
    Engine::SceneObject *StaticObject() const { return Copy(); }

    void OnCreate() override { Load(StaticAssetPath); }

private:
    void OnLoaded(Engine::SceneObject &aCopy) override;
};
}
