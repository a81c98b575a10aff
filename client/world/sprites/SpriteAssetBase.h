#pragma once

#include "client/world/sprites/ESpriteDirType.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Image.h"

namespace Quillmark::Framework::SpriteAsset
{
/// Shows flat figures on its object, in the world by an `Engine.SpriteRenderer`, or on a canvas by an `Engine.Image`.
/// The circle of ways that a figure can face has 16 sections, counted clockwise from straight down.
class SpriteAssetBase : public Engine::Component
{
public:
    enum class ERenderType : int32_t
    {
        IMAGE_RENDER = 1,
        SPRITE_RENDER = 2,
    };
    ERenderType mRenderType = ERenderType::SPRITE_RENDER;
    /// How many degrees a figure has to turn beyond the border of the next section before it faces that way: so one
    /// that walks along a border doesn't flicker.
    float DirAngleOffset = 11.25f;
    int32_t mSectionIndex = 0;

    /// The object's image, or none.
    Engine::Image *ImageRender();
    Engine::SpriteRenderer *SpriteRender();
    virtual void SetRenderType(ERenderType aRenderType) { mRenderType = aRenderType; }

    /// The place in the world, where the figure then stands at a depth of 0.
    Engine::Vector2 Position() const { return Transform().Position(); }
    void SetPosition(const Engine::Vector2 &aPosition) { Transform().SetPosition({aPosition, 0}); }
    Engine::Vector2 Scale() const { return Transform().LocalScale(); }
    void SetScale(const Engine::Vector2 &aScale) { Transform().SetLocalScale({aScale, 1}); }
    bool Visible() const { return Owner().Active(); }
    void SetVisible(bool aVisible) { Owner().SetActive(aVisible); }
    /// White without a renderer.
    Engine::Color Color();
    void SetColor(const Engine::Color &aColor);
    float Transparency() { return 1 - Color().a; }
    void SetTransparency(float aTransparency);
    /// Sets the sorting layer, which counts only in the world.
    void SetSortingLayer(const std::string &aName);
    void SetSortingOrder(int32_t aSortingOrder);

    /// The way that it faces, as it was when it last turned.
    const Engine::Vector2 &Direction() const { return mDirection; }
    void SetDirection(const Engine::Vector2 &aDirection);
    virtual void SetSpriteDir(int32_t aSectionIndex) { mSectionIndex = aSectionIndex; }

    /// Switches its renderer on or off.
    virtual void SetRenderVisible(bool aVisible);
    /// Images are never mirrored. They take the size and the pivot of each sprite.
    virtual void UpdateRender(Engine::Sprite *aSprite, bool aMirror);

protected:
    /// The one that shows it, if it is of that kind and there.
    Engine::Image *ShownImage() { return mRenderType == ERenderType::IMAGE_RENDER ? ImageRender() : nullptr; }
    Engine::SpriteRenderer *ShownRenderer()
    {
        return mRenderType == ERenderType::SPRITE_RENDER ? SpriteRender() : nullptr;
    }

private:
    Engine::Ref<Engine::Image> mImageRender;
    Engine::Ref<Engine::SpriteRenderer> mSpriteRender;
    Engine::Vector2 mDirection{};
};
}
