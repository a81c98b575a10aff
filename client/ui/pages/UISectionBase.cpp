/*
 * Ties a section to its page and keeps the drawing order of its canvases. Create stores the ids
 * and the page, and a section that covers its page also takes a canvas there and collects its own
 * canvases. The order limits come from the section's own canvases if it covers the page, and from
 * the page's if it doesn't. After Close there is no page, so the page's id is given as 0.
 */
#include "client/ui/pages/UISectionBase.h"

#include "client/ui/pages/Guides.h"
#include "client/ui/pages/UIItemManager.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<UISectionBase, UIScreen>("Quillmark.UI.UISectionBase")
        .Members<&UISectionBase::Create, &UISectionBase::InitRenderComponets, &UISectionBase::UpdateRenderOrder,
                 &UISectionBase::GetGuideComponent, &UISectionBase::CoverPage>()
        .Derived<&UISectionBase::BelongPage>()
        .Derived<&UISectionBase::BelongPageId>()
        .Derived<&UISectionBase::MinOrder>()
        .Derived<&UISectionBase::MaxOrder>();

bool UISectionBase::Create(int32_t aId, int32_t aKey, UIPageBase *aPage, bool aCoverPage)
{
    // Leaves the fields as they were when it fails.
    if (!aPage) return false;
    mId = aId;
    mKeyId = aKey;
    mPage = aPage;
    CoverPage = aCoverPage;
    if (!CoverPage) return true;
    TakeCanvas(aPage->BelongLay());
    InitRenderComponets(true);
    return true;
}

void UISectionBase::Init()
{
    mState = EUIState::INIT;
    OnInit();
}

void UISectionBase::Close()
{
    // The page is let go last, so it is still there while the base closes.
    UIScreen::Close();
    mPage = nullptr;
}

void UISectionBase::OnDestroy()
{
    // After Close the page's id is already 0 here.
    UIItemManager::Instance().CloseSection(mId, BelongPageId()); // it may have been destroyed without being closed
    UIBase::OnDestroy();
}

UIPageBase *UISectionBase::BelongPage() const { return mPage.Get(); }
int32_t UISectionBase::BelongPageId() const { return mPage ? mPage->Id() : 0; }

void UISectionBase::InitRenderComponets(bool aIsGetAllCanvas)
{
    if (CanvasOrder) CanvasOrder->InitComponents(aIsGetAllCanvas, {});
}

int32_t UISectionBase::UpdateRenderOrder(int32_t aBaseOrder)
{
    // Gives back what came in, so a caller can go on counting: 40 stays 40.
    if (!CoverPage || !CanvasOrder || !mPage) return aBaseOrder;
    return CanvasOrder->UpdateOrder(aBaseOrder, mPage->cannotSortCanvas);
}

const UICanvasOrderRoot *UISectionBase::Sorted() const
{
    if (CoverPage) return CanvasOrder.Get();
    return mPage ? mPage->CanvasOrder.Get() : nullptr;
}

int32_t UISectionBase::MinOrder() const { return Sorted() ? Sorted()->MinCanvasOrder : 0; }
int32_t UISectionBase::MaxOrder() const { return Sorted() ? Sorted()->MaxCanvasOrder : 0; }

LuaTable UISectionBase::GetGuideComponent() const { return GuidesBelow(mPage ? mPage->Owner() : Owner()); }
}
