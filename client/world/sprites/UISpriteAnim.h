#pragma once

#include "client/world/sprites/SpriteAnim.h"
#include "client/world/sprites/UISprite.h"

namespace Quillmark::Framework::SpriteAsset
{
/// A moving figure on a page.
class UISpriteAnim : public UISprite
{
public:
    /// The path of a template with a `SpriteAnim`.
    std::string AnimAssetPath;
    std::string DefaultAnimName;
    /// Which way it faces.
    int32_t SectionIndex = 0;

    // None before it is loaded.
    Engine::SceneObject *AnimObject() const { return Copy(); }
    SpriteAnim *SpriteAnimComp() const { return Copy() ? Copy()->Get<SpriteAnim>() : nullptr; }

    void OnCreate() override { Load(AnimAssetPath); }

private:
    void OnLoaded(Engine::SceneObject &aCopy) override;
};
}
