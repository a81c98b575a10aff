#include "client/ui/pages/UISectionBase.h"

#include "client/ui/pages/Guides.h"
#include "client/ui/pages/UIItemManager.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static EUIState Null() { return EUIState::NULL_; } // a name that C++ has taken

static const auto states =
    Describe<EUIState>("Quillmark.UI.EUIState")
        .Members<EUIState::INIT, EUIState::SHOW, EUIState::SHOWEND, EUIState::HIDE, EUIState::CLOSE>()
        .Property<&Null>("NULL");
static const auto description =
    Describe<UISectionBase, Pool::UIBase>("Quillmark.UI.UISectionBase")
        .Members<&UISectionBase::Create, &UISectionBase::InitRenderComponets, &UISectionBase::UpdateRenderOrder,
                 &UISectionBase::GetGuideComponent, &UISectionBase::UICanvas, &UISectionBase::CanvasOrder,
                 &UISectionBase::ScriptPath, &UISectionBase::CoverPage>()
        .Derived<&UISectionBase::Id>()
        .Derived<&UISectionBase::KeyId>()
        .Derived<&UISectionBase::State>()
        .Derived<&UISectionBase::GetParamBag>("Param")
        .Derived<&UISectionBase::BelongPage>()
        .Derived<&UISectionBase::BelongPageId>()
        .Derived<&UISectionBase::MinOrder>()
        .Derived<&UISectionBase::MaxOrder>();

bool UISectionBase::Create(int32_t aId, int32_t aKey, UIPageBase *aPage, bool aCoverPage)
{
    if (!aPage) return false;
    mId = aId;
    mKeyId = aKey;
    mPage = aPage;
    CoverPage = aCoverPage;
    if (!CoverPage) return true;
    UICanvas = Owner().GetOrAdd<Canvas>();
    Owner().GetOrAdd<GraphicRaycaster>();
    UIProxy::SetCanvasLayer(UICanvas.Get(), aPage->BelongLay(), 0);
    CanvasOrder = Owner().GetOrAdd<UICanvasOrderRoot>();
    InitRenderComponets(true);
    return true;
}

void UISectionBase::Init()
{
    mState = EUIState::INIT;
    OnInit();
}

void UISectionBase::Show(const Param &aParam)
{
    mState = EUIState::SHOW;
    Owner().SetActive(true);
    mParam = aParam;
    OnShow(aParam);
}

void UISectionBase::Hide()
{
    mState = EUIState::HIDE;
    Owner().SetActive(false);
    OnHide();
}

void UISectionBase::Close()
{
    mState = EUIState::CLOSE;
    OnClose();
    if (CanvasOrder) CanvasOrder->ClearComponents();
    mId = 0;
    mParam = nullptr;
    mPage = nullptr;
}

void UISectionBase::End()
{
    mState = EUIState::NULL_;
    DoDestroy();
}

void UISectionBase::OnDestroy()
{
    UIItemManager::Instance().CloseSection(mId, BelongPageId()); // whoever destroyed it hasn't
    UIBase::OnDestroy();
}

void UISectionBase::ChangeParam(const std::string &aKey, const Value &aValue)
{
    if (!mParam) mParam = std::make_shared<OCDictionary>();
    mParam->Change(aKey, aValue);
}

UIPageBase *UISectionBase::BelongPage() const { return mPage.Get(); }
int32_t UISectionBase::BelongPageId() const { return mPage ? mPage->Id() : 0; }

void UISectionBase::InitRenderComponets(bool aIsGetAllCanvas)
{
    if (CanvasOrder) CanvasOrder->InitComponents(aIsGetAllCanvas, {});
}

int32_t UISectionBase::UpdateRenderOrder(int32_t aBaseOrder)
{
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
