#pragma once

#include "client/world/sprites/UISprite.h"

namespace Quillmark::Framework::SpriteAsset
{
/// A figure with a single picture on a page.
class UISpriteStatic : public UISprite
{
public:
    /// The path of a template with a `SpriteStatic`.
    std::string StaticAssetPath;
    /// Whether there is a glow around the figure.
    bool ActiveGlow = false;

    /// The figure's object; none before it is loaded.
    Engine::SceneObject *StaticObject() const { return Copy(); }

    void OnCreate() override { Load(StaticAssetPath); }

private:
    void OnLoaded(Engine::SceneObject &aCopy) override;
};
}
