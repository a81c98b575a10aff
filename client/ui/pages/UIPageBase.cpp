/*
 * Keeps a page's sections and passes the page's changes of state and drawing order on to them.
 * SetBelongLay has to come before Create, which puts the page's canvas into the layer known by
 * then. InitSection and CloseSection keep mSectionMap, mSectionIds and ShowSections in step, and
 * walks over the sections take their order from mSectionIds and look the sections up in the map.
 * Drawing orders run on from the page's own canvases through its sections, one after the other.
 */
#include "client/ui/pages/UIPageBase.h"

#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "client/objects/EngineTools.h"
#include "client/objects/UITools.h"
#include "client/ui/pages/Guides.h"
#include "client/ui/pages/TweenPage.h"
#include "client/ui/pages/UIItemManager.h"
#include "client/ui/pages/UILuaSection.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<UIPageBase, UIScreen>("Quillmark.UI.UIPageBase")
        .Members<&UIPageBase::Create, &UIPageBase::Cover, &UIPageBase::Reveal, &UIPageBase::OnLayChange,
                 &UIPageBase::GetAllSection, &UIPageBase::GetSection, &UIPageBase::HaveSection,
                 &UIPageBase::HaveSectionByKey, &UIPageBase::InitRenderComponets, &UIPageBase::UpdateRenderOrder,
                 &UIPageBase::GetGuideComponent>()
        .Members<&UIPageBase::HideCover, &UIPageBase::ScheduleType, &UIPageBase::IsInit, &UIPageBase::LayId,
                 &UIPageBase::ShowSections, &UIPageBase::uiTween, &UIPageBase::cannotSortCanvas>()
        .Derived<&UIPageBase::GetParamBag, &UIPageBase::SetParamBag>("Param")
        .Derived<&UIPageBase::Sections>()
        .Derived<&UIPageBase::BelongLay>()
        .Derived<&UIPageBase::Order>()
        .Derived<&UIPageBase::MinOrder>()
        .Derived<&UIPageBase::MaxOrder>()
        .Derived<&UIPageBase::UISectionRoot>();

void UIPageBase::OnCreate()
{
    UIBase::OnCreate();
    uiTween = Owner().Get<TweenPage>();
}

void UIPageBase::OnDestroy()
{
    UIItemManager::Instance().ClosePageAfterTweenne(this); // it may have been destroyed without being closed
    UIBase::OnDestroy();
}

bool UIPageBase::Create(int32_t aId, int32_t aKey)
{
    mId = aId;
    mKeyId = aKey;
    TakeCanvas(BelongLay());
    InitRenderComponets(true);
    return true;
}

void UIPageBase::Init(const Param &aParam)
{
    // State and parameters are set before OnInit, so an override can read both.
    mState = EUIState::INIT;
    mParam = aParam;
    OnInit(aParam);
}

template <class F>
void UIPageBase::ForEachSection(F &&aAct) const
{
    // Walks over a copy, because an act may open or close sections. If section 1 of 1, 2, 3 closes
    // 2, the copy still holds 2, but GetSection finds none and mSectionIds no longer lists it, so
    // it is passed over silently and 3 follows. An id that is still listed without a section is an
    // error. Sections opened meanwhile are not visited.
    for (const int32_t id : std::vector(mSectionIds))
        if (UISectionBase *section = GetSection(id)) aAct(*section);
        else if (std::ranges::count(mSectionIds, id))
            Framework::Log::Fatal("section data sync error,section id:" + std::to_string(id));
}

void UIPageBase::Hide()
{
    // The sections hide while the page's object is still active, since UIScreen::Hide switches it
    // off.
    ForEachSection([](UISectionBase &aSection) { aSection.Hide(); });
    UIScreen::Hide();
}

void UIPageBase::Cover()
{
    ForEachSection([](UISectionBase &aSection) { aSection.PageCover(); });
    OnCover();
}

void UIPageBase::Reveal()
{
    ForEachSection([](UISectionBase &aSection) { aSection.PageReveal(); });
    OnReveal();
}

void UIPageBase::Close()
{
    // Sections are forgotten here, not closed. As this comes before UIScreen::Close, OnClose finds
    // no sections any more, but it can still ask for the layer, which goes last.
    mSectionMap.clear();
    mSectionIds.clear();
    ShowSections.clear();
    cannotSortCanvas.clear();
    UIScreen::Close();
    mSectionCounter = 0;
    mBelongLay = nullptr;
}

void UIPageBase::SetBelongLay(UILay *aLay)
{
    // Null is ignored, so a page leaves its layer through Close alone.
    if (aLay) mBelongLay = aLay;
}

int32_t UIPageBase::Order() const { return mBelongLay ? mBelongLay->IndexOf(mId) : -1; }

RectTransform &UIPageBase::UISectionRoot()
{
    constexpr const char *NAME = "obj_SectionRoot";
    // Made at the first call and then kept, so later calls do not reset its position or scale.
    if (!mSectionRoot)
    {
        mSectionRoot = &UITools::GetMissingTransform(Transform(), NAME).Owner();
        mSectionRoot->SetLayer(Owner().Layer());
        EngineTools::SetFullScreenParent(mSectionRoot->Transform(), &Transform());
        mSectionRoot->Transform().SetLocalScale({1, 1, 1});
        mSectionRoot->Transform().AsRect()->SetAnchoredPosition3D({});
    }
    return mSectionRoot->MakeRect();
}

void UIPageBase::InitSection(int32_t aKey, UISectionBase &aSection)
{
    // Counting up first makes 1 the first id, which leaves 0 free for "none" in HaveSectionByKey.
    // Ids are not used again before the page closes: after 1 and 2, with 2 closed, the next is 3.
    const int32_t id = ++mSectionCounter;
    aSection.Create(id, aKey, this, aSection.CoverPage);
    mSectionMap[id] = &aSection;
    mSectionIds.push_back(id);
    ShowSections.push_back(id);
    // Comes last, so that the section can already be found through the page while it starts.
    aSection.Init();
}

void UIPageBase::CloseSection(UISectionBase &aSection)
{
    // The id is read before the section closes, as UIScreen::Close sets it to 0. From here on the
    // page no longer counts the section among its own.
    mSectionMap.erase(aSection.Id());
    std::erase(mSectionIds, aSection.Id());
    std::erase(ShowSections, aSection.Id());
    aSection.Close();
    aSection.End();
}

UISectionBase *UIPageBase::GetSection(int32_t aSectionId) const
{
    const auto section = mSectionMap.find(aSectionId);
    return section == mSectionMap.end() ? nullptr : section->second.Get();
}

int32_t UIPageBase::HaveSectionByKey(int32_t aKey) const
{
    // The map is sorted by id, so of several sections with this key the one opened earliest is
    // found.
    for (const auto &[id, section] : mSectionMap)
        if (section && section->KeyId() == aKey) return id;
    return 0;
}

LuaTable UIPageBase::GetAllSection() const
{
    LuaTable table = Framework::LuaIntegration::LuaGlobalState::NewTable();
    // Sections that are not a UILuaSection have no script object and are left out.
    for (const auto &[id, section] : mSectionMap)
        if (const auto *scripted = dynamic_cast<UILuaSection *>(section.Get()))
            table.Set(std::to_string(id), scripted->GetLuaTable());
    return table;
}

void UIPageBase::InitRenderComponets(bool aIsGetAllCanvas)
{
    if (CanvasOrder) CanvasOrder->InitComponents(aIsGetAllCanvas, Bind(this, &UIPageBase::SectionInterrupt));
}

bool UIPageBase::SectionInterrupt(Canvas *aCanvas) const
{
    return std::ranges::any_of(mSectionMap, [&](const auto &aEntry)
                               { return aEntry.second && aEntry.second->UICanvas == Ref(aCanvas); });
}

int32_t UIPageBase::UpdateRenderOrder(int32_t aBaseOrder)
{
    if (!CanvasOrder) return aBaseOrder;
    // If UpdateOrder gives 103, the first section starts at 103 + UICANVASDELTA, and the next one
    // at what the first gives back. Without CanvasOrder the sections are not reached either, and
    // the base comes back unchanged.
    int32_t order = CanvasOrder->UpdateOrder(aBaseOrder, cannotSortCanvas) + UICANVASDELTA;
    ForEachSection([&](UISectionBase &aSection) { order = aSection.UpdateRenderOrder(order); });
    return order;
}

void UIPageBase::UpdateSortingLayer()
{
    // Hands over the lowest order of the page and of each section as the base. Sections without a
    // canvas of their own are skipped, as they lie on another one's.
    UIProxy::SetCanvasLayer(UICanvas.Get(), BelongLay(), MinOrder());
    ForEachSection(
        [this](UISectionBase &aSection)
        {
            if (aSection.UICanvas) UIProxy::SetCanvasLayer(aSection.UICanvas.Get(), BelongLay(), aSection.MinOrder());
        });
}

LuaTable UIPageBase::GetGuideComponent() const { return GuidesBelow(Owner()); }
}
