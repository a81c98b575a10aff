/*
 * Fills a RawImage with a blurred picture of what lies behind the page. OnCreate finds the image
 * and spreads it over the screen. OnEnable either starts Blur, which waits for a picture and draws
 * a coarser, blurred one from it, or asks BlurBackGround for one. Show puts pictures up, and mOwn
 * holds the one that has to be destroyed here, when it is replaced or in OnDisable.
 */
#include "client/ui/backdrops/BlurToRawImage.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/ui/backdrops/BlurBackGround.h"
#include "client/ui/backdrops/PictureBehind.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/core/Describe.h"
#include "engine/render/Screen.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::UI::UIProxy;

namespace Framework::UI::Component::V2
{
static const auto description = Describe<BlurToRawImage, Engine::Component>("Framework.UI.Component.V2.BlurToRawImage")
                                    .Members<&BlurToRawImage::_blurSize, &BlurToRawImage::_withUI>();

static constexpr Color CLEAR{1, 1, 1, 0};

void BlurToRawImage::OnCreate()
{
    mImage = Owner().Get<RawImage>();
    if (!mImage) return Quillmark::Framework::Log::Warn(ToText() + " shows nothing: there is no RawImage beside it");
    FillScreen();
}

void BlurToRawImage::FillScreen()
{
    const UIProxy *root = UIProxy::Instance();
    const RectTransform *layer = root ? root->rootMain.Get() : nullptr;
    if (!mImage || !layer) return;
    RectTransform &rect = mImage->Rect();
    // With the layer inset by 40 on the left and 20 on the right, its SizeDelta is -60 across: a
    // stretched image gets 60 more and, with a pivot of 0.5, stands at -40 + 30 = -10.
    mSize = -layer->SizeDelta();
    rect.SetSizeDelta(mSize);
    mPlace = -layer->OffsetMin() - layer->SizeDelta() * rect.Pivot();
    rect.SetAnchoredPosition(mPlace);
}

void BlurToRawImage::OnEnable()
{
    BlurBackGround *provider = BlurBackGround::Instance();
    if (!mImage || !provider) return;
    if (provider->isRealTimeTendering) Start(Blur());
    else
    {
        mImage->SetColor(CLEAR);
        provider->FetchBlurBg(_withUI, Bind(this, &BlurToRawImage::ShowBlurred));
    }
}

void BlurToRawImage::OnDisable()
{
    Destroy(mOwn);
    if (mImage) mImage->SetColor(CLEAR);
}

void BlurToRawImage::OnResized()
{
    if (!mImage) return;
    // What the system covers may have changed with it. Where scripts have given it another place, it stays there.
    if (mImage->Rect().SizeDelta() == mSize && mImage->Rect().AnchoredPosition() == mPlace) FillScreen();
    const Texture *picture = mOwn.Get();
    const Vector2 screen = Screen::Size();
    if (!picture || screen.x <= 0 || screen.y <= 0) return;
    // A picture of 1000 by 1000 on a screen of 2000 by 1000 gives 2, so part is (1, 0.5): the
    // middle half of its height shows, undistorted.
    const float wider = screen.x / screen.y * float(picture->Height()) / float(picture->Width());
    const Vector2 part(std::min(wider, 1.0f), std::min(1 / wider, 1.0f));
    mImage->SetUvRect({(1.0f - part) / 2.0f, part});
}

Routine BlurToRawImage::Blur()
{
    const Ref<PictureBehind> behind = New<PictureBehind>();
    Show(behind.Get(), true);
    do co_await EndOfFrame(); // the page may come up by and by
    while (behind && !behind->IsTaken());
    // OnDisable destroys mOwn, which is this picture while the routine waits.
    if (!behind) co_return;
    const Material *glass = AssetMgr::GetAssetMaterial("Assets/GameResources/others/GlassBlur.mat", nullptr);
    if (!glass) co_return;

    // A copy, so that _Size does not change in the loaded asset.
    Material *own = Material::Copy(*glass);
    own->Floats["_Size"] = _blurSize;
    // A _blurSize of 8 is held to 4, so 1920 pixels become 480; at 1 or below the full size stays.
    const float coarse = std::min(std::max(1.f, _blurSize), 4.f); // what is blurred needs fewer pixels
    const auto part = [&](int32_t aSide) { return int32_t(std::ceil(float(aSide) / coarse)); };
    auto *blurred = New<RenderTexture>(
        "backdrop", TargetForm{.Width = part(behind->Width()), .Height = part(behind->Height()), .HasDepth = false});
    blurred->Fill(behind.Get(), own, -1);
    Destroy(own);
    // Only after Fill has read the first picture, as Show destroys it.
    Show(blurred, true);
}

void BlurToRawImage::Show(Texture *aPicture, bool aIsOwn)
{
    if (!mImage) return;
    Destroy(mOwn);
    mOwn = aIsOwn ? aPicture : nullptr;
    mImage->SetMaterial(nullptr);
    mImage->SetTexture(aPicture);
    mImage->SetUvRect({{0, 0}, {1, 1}});
    OnResized(); // the window may have changed its shape since
    mImage->SetColor({});
}
}
