#pragma once

#include "client/core/SingletonMono.h"
#include "engine/render/RenderTexture.h"

/// Tells pages that blur what lies behind them where they get that from. The root of all screens has one, as `blur`.
class BlurBackGround : public Quillmark::Framework::SingletonMono<BlurBackGround>
{
public:
    using TextureCallback = Engine::Delegate<void(Engine::Texture *aTexture)>;
    using BlurCallback = Engine::Delegate<void(Engine::RenderTexture *aBlurred)>;

    /// Pages take it from the screen. Otherwise they stay clear until somebody hands `_onBlurFinish` a blurred picture.
    bool isRealTimeTendering = true;
    /// Of the page that has asked last.
    BlurCallback _onBlurFinish;
    void FetchBlurBg(bool aWithUI, const BlurCallback &aCallback);

    /// The whole screen, as it is at the end of this frame. The texture is the caller's to destroy.
    void FetchBlurAll(const TextureCallback &aCallback);
    /// Blurs what is drawn with it. None as long as its shader can't be loaded.
    Engine::Material *material();

    /// Nothing goes by these.
    int32_t iteration = 1, downSample = 2;
    float blurSpread = 2;

    void OnDestroy() override { Engine::Destroy(mMaterial); }

private:
    static Engine::Routine Grab(TextureCallback aCallback);

    Engine::Ref<Engine::Material> mMaterial;
};
