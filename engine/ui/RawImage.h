#pragma once

#include "engine/ui/Graphic.h"

namespace Engine
{
/// Shows a texture as it is, or a part of it.
class RawImage : public Graphic
{
public:
    Engine::Texture *Texture() const { return mTexture.Get(); }
    void SetTexture(Engine::Texture *aTexture) { Remake(mTexture, aTexture); }
    /// In parts of its size; beyond them, the edge goes on.
    const Engine::Rect &UvRect() const { return mUvRect; }
    void SetUvRect(const Engine::Rect &aRect);

    void SetNativeSize();

protected:
    void Fill(UIMesh &aMesh) override;
    Engine::Texture *Picture() const override { return mTexture.Get(); }

private:
    Ref<Engine::Texture> mTexture;
    Engine::Rect mUvRect{{0, 0}, {1, 1}};
};
}
