/*
 * Serves pages that need what lies behind them. FetchBlurAll captures the screen once through
 * Grab, FetchBlurBg only stores the callback in _onBlurFinish, and material() makes a blur
 * material when first asked and keeps it.
 */
#include "client/ui/backdrops/BlurBackGround.h"

#include "client/assets/AssetMgr.h"
#include "engine/core/Describe.h"
#include "engine/render/Material.h"
#include "engine/render/PixelTexture.h"
#include "engine/render/Screen.h"
#include "engine/scene/Routine.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

static const auto description =
    Describe<BlurBackGround, Component>("BlurBackGround")
        .Members<&BlurBackGround::isRealTimeTendering, &BlurBackGround::_onBlurFinish, &BlurBackGround::iteration,
                 &BlurBackGround::downSample, &BlurBackGround::blurSpread, &BlurBackGround::FetchBlurAll,
                 &BlurBackGround::FetchBlurBg>()
        .Derived<&BlurBackGround::material>()
        .Property<&BlurBackGround::Instance>();

void BlurBackGround::FetchBlurAll(const TextureCallback &aCallback) { Start(Grab(aCallback)); }

// Takes the callback by value, since the routine goes on after the caller's reference may have
// ended.
Routine BlurBackGround::Grab(TextureCallback aCallback)
{
    co_await EndOfFrame();
    // The receiver has to destroy the texture, so none is captured for one that is gone.
    if (!aCallback.IsGone()) aCallback(PixelTexture::Capture({{0, 0}, Screen::Size()}, nullptr));
}

void BlurBackGround::FetchBlurBg(bool /*aWithUI*/, const BlurCallback &aCallback) { _onBlurFinish = aCallback; }

Material *BlurBackGround::material()
{
    if (mMaterial && mMaterial->Shader) return mMaterial.Get();
    Destroy(mMaterial); // its shader has been unloaded
    Shader *shader = AssetMgr::GetAssetShader("Assets/GameResources/Shaders/Scene/DoBlurShader.shader", nullptr);
    // After a failed load this stays empty, and the next call tries again.
    mMaterial = shader ? Material::Of(shader) : nullptr;
    return mMaterial.Get();
}
