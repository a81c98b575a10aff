/*
 * Takes pages and their sections through their whole life: loading, entering in a layer, showing,
 * hiding, closing and unloading. Three records have to agree: the map of pages by id, the list of
 * ids in each layer, and the ids that count as shown in MAIN. A page's own script can call back
 * into the manager in the middle of a step, so methods look at the state again after such calls
 * and loop over copies. `IsCloseWanted` marks a page whose closing has been asked for, `IsClosing`
 * one that is being taken apart. Layers must be registered before a page can open in them.
 */
#include "client/ui/pages/UIItemManager.h"

#include "client/core/Log.h"
#include "client/objects/EngineTools.h"
#include "client/ui/pages/TweenPage.h"
#include "client/ui/pages/UILuaSection.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::Log;

namespace Quillmark::UI
{
using Manager = UIItemManager;

static const Value MAIN = int32_t(EUILay::MAIN);
// Scripts reach `ClosePageByName` as `ClosePage` too, so they can pass an id or a name. The
// defaults fill the last parameters: a script that gives just a key to `OpenPage` gets no
// parameters and the MAIN layer.
static const auto description =
    Describe<Manager>("Quillmark.UI.UIItemManager")
        .Members<&Manager::OpenPage, &Manager::RestorePage, &Manager::RefreshPage, &Manager::ShowPage,
                 &Manager::HidePage, &Manager::ClosePage, &Manager::ClosePageAfterTweenne, &Manager::ForceCloseByLay,
                 &Manager::GetPage, &Manager::HavePage, &Manager::GetMainLayerPageCount, &Manager::GetLastPage,
                 &Manager::SetOffSet>()
        .Method<&Manager::ClosePageByName>("ClosePage")
        .Members<&Manager::OpenSection, &Manager::ShowSection, &Manager::HideSection, &Manager::CloseSection,
                 &Manager::GetUISection, &Manager::GetUISectionTable, &Manager::HaveSection, &Manager::HaveSectionByKey,
                 &Manager::Shutdown, &Manager::Reset, &Manager::HaveLay, &Manager::GetUILay>()
        .Members<&Manager::FadeInTimeScale, &Manager::m_pageMap, &Manager::m_mainLayPageId, &Manager::m_meteIds,
                 &Manager::Inited>()
        .Defaults<&Manager::OpenPage>({nullptr, MAIN})
        .Defaults<&Manager::RestorePage>({nullptr, MAIN})
        .Defaults<&Manager::RefreshPage>({nullptr, MAIN})
        .Defaults<&Manager::ShowPage>({nullptr})
        .Defaults<&Manager::ClosePageByName>({MAIN})
        .Defaults<&Manager::OpenSection>({nullptr})
        .Defaults<&Manager::ShowSection>({nullptr})
        .Property<&Manager::Instance>("Ins")
        .Property<&Manager::Instance>("Instance");

/// A page comes or goes.
static bool HoldsInput()
{
    // The entry's reference may have ended and a page may have no tween, so both are checked
    // before the tween is asked.
    const auto holds = [](const auto &aEntry)
    { return aEntry.second && aEntry.second->uiTween && aEntry.second->uiTween->HoldsInput(); };
    const Manager *pages = Manager::Existing();
    return pages && std::ranges::any_of(pages->m_pageMap, holds);
}
// The comma expression sets the event system's hook while this constant is initialised, so no
// other code has to install it.
static const bool registered = (EventSystem::IsHeld = &HoldsInput, true);

void Manager::SwitchInputOn()
{
    const UIProxy *proxy = UIProxy::Instance();
    if (proxy && proxy->system) proxy->system->SetEnabled(true);
}

int32_t Manager::OpenPage(int32_t aKey, const Param &aParam, int32_t aLay)
{
    UIPageBase *page = CreatePage(aKey, aParam, aLay);
    if (!page) return 0;
    // Read before `Show`, whose script may close the page. The caller then gets the id of a page
    // that is gone already, not 0.
    const int32_t id = page->Id();
    Show(*page, aParam);
    return id;
}

UIPageBase *Manager::CreatePage(int32_t aKey, const Param &aParam, int32_t aLay)
{
    // While all pages are being closed there is no layer, and without one the loader gives no page
    // and doesn't ask for its configuration.
    UILay *lay = mIsShut ? nullptr : GetUILay(aLay);
    UIPageBase *page = mLoader.LoadPage(aKey, lay);
    if (!page) return nullptr;
    // Counted up before use, so the first page gets 1 and 0 stays free to mean failure.
    const int32_t id = ++mIdCounter;
    page->Create(id, aKey);
    page->LayId = aLay;
    // The page enters its layer and the map before `Init`, so that its script can already use the
    // id with this manager, even to close the page.
    lay->AddLast(id);
    m_pageMap[id] = page;
    NoteShown(*page);
    page->Init(aParam);
    // The object lasts until the end of the frame, so the flag can still be read if `Init` has
    // closed the page.
    return page->IsClosing ? nullptr : page;
}

void Manager::NoteShown(const UIPageBase &aPage)
{
    // Creation, showing and a change of layer all come through here, so an id that is listed
    // already is skipped and the count of main pages stays right.
    if (aPage.LayId != int32_t(EUILay::MAIN) || std::ranges::count(m_mainLayPageId, aPage.Id())) return;
    m_mainLayPageId.push_back(aPage.Id());
}

void Manager::Show(UIPageBase &aPage, const Param &aParam)
{
    // Held as a reference of its own, because the page's script runs before the tween is used
    // again below.
    const Ref<TweenPage> tween = aPage.uiTween;
    if (tween && tween->Enabled() && !tween->openTween.empty())
        EventSystem::Select(nullptr); // ends what is being written; `Show` comes later, whose script may begin to write
    aPage.Show(aParam);
    if (aPage.State() != EUIState::SHOW) return; // its own script has hidden or closed it again
    NoteShown(aPage);
    UpdateLayCanvasOrder(aPage.BelongLay());
    if (tween && tween->IsActive() && !tween->openTween.empty()) tween->Move(true);
}

bool Manager::ShowPage(int32_t aPageId, const Param &aParam)
{
    UIPageBase *page = Find(aPageId);
    if (page) Show(*page, aParam);
    return page;
}

bool Manager::HidePage(int32_t aPageId)
{
    UIPageBase *page = Find(aPageId);
    if (!page) return false;
    SwitchInputOn();
    for (const auto &[id, other] : m_pageMap) // whichever page still moves
        if (other && other->uiTween) other->uiTween->FreeInput();
    if (page->IsCloseWanted) // it was on its way out
    {
        // Hiding cuts the closing movement short: the page is closed at once and not kept as a
        // hidden one.
        ClosePageAfterTweenne(page);
        return true;
    }
    page->Hide();
    if (page->State() != EUIState::HIDE) return true; // its own script has shown or closed it
    // A hidden page leaves just the list of shown main pages. It stays in the map and keeps its
    // place in its layer, so `ShowPage` brings it back at the same depth.
    std::erase(m_mainLayPageId, aPageId);
    UpdateLayCanvasOrder(page->BelongLay());
    return true;
}

void Manager::RefreshPage(int32_t aPageId, const Param &aParam, int32_t aLay)
{
    UIPageBase *page = Find(aPageId);
    if (!page || page->State() != EUIState::SHOW) return;
    UILay *old = page->BelongLay(), *lay = GetUILay(aLay);
    // A layer that isn't registered leaves the page where it is, and it is just shown again with
    // the new parameters.
    const bool isMoved = lay && lay != old;
    if (isMoved) ChangeLay(*page, *lay);
    page->Show(aParam);
    if (!isMoved) return;
    // Both layers need new orders: the page is now the last in one, and those that were above it
    // in the other move down.
    UpdateLayCanvasOrder(lay);
    UpdateLayCanvasOrder(old);
}

void Manager::ChangeLay(UIPageBase &aPage, UILay &aLay)
{
    EngineTools::SetFullScreenParent(aPage.Transform(), &aLay.LayRoot());
    // `BelongLay` still gives the old layer here, so this has to come before `SetBelongLay`;
    // otherwise the old layer would keep the id.
    aPage.BelongLay()->Remove(aPage.Id());
    aLay.AddLast(aPage.Id());
    aPage.SetBelongLay(&aLay);
    aPage.LayId = aLay.Order();
    aPage.UpdateSortingLayer();
    // Taken out and noted anew, which covers both directions: a page that leaves MAIN drops out of
    // the list, one that enters it is added.
    std::erase(m_mainLayPageId, aPage.Id());
    NoteShown(aPage);
}

bool Manager::ClosePage(int32_t aPageId)
{
    UIPageBase *page = Find(aPageId);
    if (!page) return false;
    const Ref<TweenPage> tween = page->uiTween;
    // With no closing movement that could run, there is nothing to wait for.
    if (!tween || !tween->IsActive() || tween->closeTween.empty())
    {
        ClosePageAfterTweenne(page);
        return true;
    }
    // The page stays in the map and can still be found until `ClosePageAfterTweenne` is called for
    // it, though this method already returns true.
    page->IsCloseWanted = true; // if it is still opening, it closes after that
    tween->Move(false);
    // What its script has closed it with stays so, whatever is typed meanwhile.
    const SceneObject *selected = EventSystem::Selected();
    if (selected && selected->GetAbove<UIPageBase>() == page) EventSystem::Select(nullptr);
    return true;
}

bool Manager::ClosePageByName(const std::string &aName, int32_t aLay)
{
    const UILay *lay = GetUILay(aLay);
    if (!lay || aName.empty()) return false;
    const std::vector<int32_t> &pages = lay->Pages();
    const auto isNamed = [&](int32_t aId) { return HavePage(aId) && GetPage(aId)->Name() == aName; };
    // Searched from the end, which is the top. If the layer holds 3, 5 and 8, and both 3 and 8
    // have the name, 8 is closed.
    const auto found = std::find_if(pages.rbegin(), pages.rend(), isNamed);
    return found != pages.rend() && ClosePage(*found);
}

void Manager::ClosePageAfterTweenne(UIPageBase *aPage)
{
    if (!aPage) return;
    // Read before the page is closed and unloaded; the pages that remain in the layer then get
    // their orders anew.
    const UILay *lay = aPage->BelongLay();
    InterClosePage(aPage);
    UpdateLayCanvasOrder(lay);
}

void Manager::InterClosePage(UIPageBase *aPage)
{
    const int32_t id = aPage ? aPage->Id() : 0;
    // `Find` gives nothing for a page that is closing, so a script that closes its page again from
    // within this method has no effect. A page that the map no longer has is ignored as well.
    if (!aPage || Find(id) != aPage) return;
    aPage->IsClosing = true;
    if (UILay *lay = aPage->BelongLay()) lay->Remove(id);
    std::erase(m_mainLayPageId, id);
    // A copy, because each `CloseSection` changes the page's own list. The sections close in
    // reverse order, the last first.
    const std::vector<int32_t> sections = aPage->Sections();
    for (auto section = sections.rbegin(); section != sections.rend(); ++section) CloseSection(*section, id);
    // Has to follow the sections, since `CloseSection` finds the page through the map. From here
    // on, the page's closing script can't reach it by its id.
    m_pageMap.erase(id);
    aPage->Close();
    aPage->End();
    UILoader::UnLoad(*aPage);
}

void Manager::ForceCloseByLay(int32_t aLay)
{
    const UILay *lay = GetUILay(aLay);
    if (!lay) return;
    // Closing removes ids from the layer's list, so the loop needs a copy. An id in the copy may
    // have been closed meanwhile by another page's script, which is normal; the warning is for ids
    // that the layer still lists but the map has no page for.
    for (const int32_t id : std::vector(lay->Pages()))
        if (UIPageBase *page = GetPage(id)) InterClosePage(page);
        else if (lay->IndexOf(id) >= 0) Log::Warn("page data sync error,id:" + std::to_string(id));
}

UIPageBase *Manager::GetPage(int32_t aPageId) const
{
    const auto page = m_pageMap.find(aPageId);
    return page == m_pageMap.end() ? nullptr : page->second.Get();
}

UIPageBase *Manager::Find(int32_t aPageId) const
{
    UIPageBase *page = GetPage(aPageId);
    return page && !page->IsClosing ? page : nullptr;
}

UIPageBase *Manager::GetLastPage(const UIPageBase *aPage) const
{
    if (!aPage || !aPage->BelongLay()) return nullptr;
    // With pages 4 and 7 in the layer, page 7 has order 1, and place 0 gives page 4. Hidden pages
    // count too, since they keep their places.
    if (aPage->Order() > 0) return GetPage(aPage->BelongLay()->At(aPage->Order() - 1));
    // The first page of a layer has none below it there, so lower layers are tried downwards: from
    // layer 2, first 1, then 0. An empty layer is passed over, but one that isn't registered ends
    // the search.
    for (int32_t order = aPage->BelongLay()->Order() - 1; order >= 0; --order)
    {
        const UILay *lay = GetUILay(order);
        if (!lay) return nullptr;
        if (lay->HavePage()) return GetPage(lay->GetLast());
    }
    return nullptr;
}

int32_t Manager::OpenSection(int32_t aKey, int32_t aPageId, const Param &aParam)
{
    UIPageBase *page = Find(aPageId);
    // Without a page the loader gives no section, so `page` is valid once this check is passed.
    UISectionBase *section = mLoader.LoadSection(aKey, page);
    if (!section) return 0;
    page->InitSection(aKey, *section);
    const int32_t id = section->Id();
    if (!HaveSection(id, aPageId)) return id; // its own script has closed it again
    section->Show(aParam);
    // Looked up again, because the script may have closed the section in `Show`. Sections that
    // don't cover the page leave the orders of the layer as they are.
    if (HaveSection(id, aPageId) && section->CoverPage) UpdateLayCanvasOrder(page->BelongLay());
    return id;
}

void Manager::ShowSection(int32_t aSectionId, int32_t aPageId, const Param &aParam)
{
    UIPageBase *page = GetPage(aPageId);
    UISectionBase *section = GetUISection(aSectionId, aPageId);
    if (!section) return;
    if (section->Transform().Parent() != &page->UISectionRoot()) // a script has put it elsewhere
    {
        // Opens another section of the same key below the page's section root, with an id of its
        // own.
        OpenSection(section->KeyId(), aPageId, aParam);
        return;
    }
    if (!std::ranges::count(page->ShowSections, aSectionId)) page->ShowSections.push_back(aSectionId);
    section->Show(aParam);
}

void Manager::HideSection(int32_t aSectionId, int32_t aPageId)
{
    UISectionBase *section = GetUISection(aSectionId, aPageId);
    if (!section || section->State() == EUIState::HIDE) return;
    std::erase(GetPage(aPageId)->ShowSections, aSectionId);
    section->Hide();
}

bool Manager::CloseSection(int32_t aSectionId, int32_t aPageId)
{
    // Uses `GetPage` underneath and not `Find`, so that it also works for a page that is closing;
    // `InterClosePage` relies on this.
    UISectionBase *section = GetUISection(aSectionId, aPageId);
    if (!section) return false;
    GetPage(aPageId)->CloseSection(*section);
    UILoader::UnLoad(*section);
    return true;
}

UISectionBase *Manager::GetUISection(int32_t aSectionId, int32_t aPageId) const
{
    const UIPageBase *page = GetPage(aPageId);
    return page ? page->GetSection(aSectionId) : nullptr;
}

LuaTable Manager::GetUISectionTable(int32_t aSectionId, int32_t aPageId) const
{
    // The cast gives null both for a missing section and for one that isn't run by a script;
    // either way the caller gets an empty table.
    const auto *section = dynamic_cast<UILuaSection *>(GetUISection(aSectionId, aPageId));
    return section ? section->GetLuaTable() : LuaTable();
}

int32_t Manager::HaveSectionByKey(int32_t aKey, int32_t aPageId) const
{
    const UIPageBase *page = GetPage(aPageId);
    return page ? page->HaveSectionByKey(aKey) : 0;
}

void Manager::CloseAll()
{
    const bool wasShut = std::exchange(mIsShut, true); // or a script could open a page for each that closes
    // Goes over a copy in the order of the ids, because each closing erases its entry from the
    // map.
    for (const auto &[id, page] : std::map(m_pageMap)) InterClosePage(page.Get());
    // Puts back the earlier value, not false, so that a call from within another `CloseAll`
    // doesn't let pages open before the outer one is done.
    mIsShut = wasShut;
}

void Manager::Shutdown()
{
    CloseAll();
    if (m_pageMap.empty()) mIdCounter = 0; // else one is closing, whose script has called this
}

void Manager::Reset()
{
    CloseAll();
    // Comes after the pages have closed. The next page to load fetches the configuration function
    // from the scripts that run then.
    mLoader.Cleanup();
    FadeInTimeScale = 1;
}

UILay *Manager::RegisterUILay(Transform *aOwner, const std::string &aName)
{
    if (!aOwner || aName.empty()) return nullptr;
    auto *lay = aOwner->Owner().GetOrAdd<UILay>();
    if (std::ranges::none_of(mLayList, [](const Ref<UILay> &aLay) { return bool(aLay); })) // their root has ended
    {
        mLayList.clear();
        mLayCounter = 0;
    }
    // The number is used up even if the registration fails below, so later layers keep their
    // places in `EUILay`. If the one with order 2 is refused, the next still gets 3.
    const int32_t order = mLayCounter++;
    const bool isTaken = std::ranges::any_of(mLayList, [&](const Ref<UILay> &aOther)
                                             { return aOther && aOther->Owner().Name() == aOwner->Name(); });
    if (isTaken || !lay->Create(order, aName)) return nullptr;
    mLayList.push_back(lay);
    return lay;
}

UILay *Manager::GetUILay(int32_t aIndex) const
{
    // Searched by order and not by position, because a refused layer leaves a gap: with orders 0,
    // 1 and 3, layer 3 is at position 2.
    const auto lay =
        std::ranges::find_if(mLayList, [&](const Ref<UILay> &aLay) { return aLay && aLay->Order() == aIndex; });
    return lay == mLayList.end() ? nullptr : lay->Get();
}

void Manager::UpdateLayCanvasOrder(const UILay *aLay)
{
    if (!aLay) return;
    int32_t base = 0;
    for (const int32_t id : std::vector(aLay->Pages()))
        if (UIPageBase *page = GetPage(id)) base = page->UpdateRenderOrder(base) + UICANVASDELTA;
        else Log::Fatal("page data sync error,id:" + std::to_string(id));
}
}
