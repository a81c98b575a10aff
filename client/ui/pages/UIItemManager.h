#pragma once

#include "client/core/Singleton.h"
#include "client/ui/pages/UILoader.h"

namespace Quillmark::UI
{
/// Opens, shows, hides and closes all pages and their sections, and keeps them at their places over each other. Pages
/// may call it from whatever happens to them.
class UIItemManager : public Framework::Singleton<UIItemManager>
{
public:
    using Param = UIPageBase::Param;

    /// The page's id, from 1; 0 if it can't be opened, which is logged. A key can be open more than once.
    int32_t OpenPage(int32_t aKey, const Param &aParam, int32_t aLay);
    int32_t RestorePage(int32_t aKey, const Param &aParam, int32_t aLay) { return OpenPage(aKey, aParam, aLay); }
    /// Shows a page that is shown already with other parameters, or in another layer.
    void RefreshPage(int32_t aPageId, const Param &aParam, int32_t aLay);
    // False if there is no such page.
    bool ShowPage(int32_t aPageId, const Param &aParam);
    /// Players can press things at once, whatever still moves.
    bool HidePage(int32_t aPageId);
    /// At the end of its movement, if it has one.
    bool ClosePage(int32_t aPageId);
    /// The topmost of that name.
    bool ClosePageByName(const std::string &aName, int32_t aLay);
    /// At once.
    void ClosePageAfterTweenne(UIPageBase *aPage);
    void ForceCloseByLay(int32_t aLay);

    UIPageBase *GetPage(int32_t aPageId) const;
    bool HavePage(int32_t aPageId) const { return GetPage(aPageId); }
    /// Those that are shown.
    int32_t GetMainLayerPageCount() const { return int32_t(m_mainLayPageId.size()); }
    /// The one below, maybe in a lower layer; or none.
    UIPageBase *GetLastPage(const UIPageBase *aPage) const;

    // Sections, by their ids on the page.
    int32_t OpenSection(int32_t aKey, int32_t aPageId, const Param &aParam);
    void ShowSection(int32_t aSectionId, int32_t aPageId, const Param &aParam);
    void HideSection(int32_t aSectionId, int32_t aPageId);
    bool CloseSection(int32_t aSectionId, int32_t aPageId);
    UISectionBase *GetUISection(int32_t aSectionId, int32_t aPageId) const;
    /// The script's object.
    Engine::LuaTable GetUISectionTable(int32_t aSectionId, int32_t aPageId) const;
    bool HaveSection(int32_t aSectionId, int32_t aPageId) const { return GetUISection(aSectionId, aPageId); }
    int32_t HaveSectionByKey(int32_t aKey, int32_t aPageId) const;

    /// Closes all pages at once; ids begin anew.
    void Shutdown();
    /// The scripts have ended: so do their pages.
    void Reset();

    // The layers, which `UIProxy` registers, in the order of `EUILay`.
    UILay *RegisterUILay(Engine::Transform *aOwner, const std::string &aName);
    bool HaveLay(int32_t aIndex) const { return GetUILay(aIndex); }
    UILay *GetUILay(int32_t aIndex) const;
    static bool VaildLay(int32_t aLay) { return IsLay(aLay); }
    void UpdateLayCanvasOrder(const UILay *aLay);

    /// Scripts that have switched it off leave this to the next page that comes, goes or is hidden.
    static void SwitchInputOn();

    /// How much faster lists appear; for scripts and lists.
    float FadeInTimeScale = 1;
    std::map<int32_t, Engine::Ref<UIPageBase>> m_pageMap;
    std::vector<int32_t> m_mainLayPageId;
    /// For scripts alone.
    std::vector<int32_t> m_meteIds;
    bool Inited = false;
    /// Has no effect.
    bool SetOffSet(int32_t, int32_t, const Engine::Value &) { return false; }

private:
    /// None if it is closing, either.
    UIPageBase *Find(int32_t aPageId) const;
    UIPageBase *CreatePage(int32_t aKey, const Param &aParam, int32_t aLay);
    void Show(UIPageBase &aPage, const Param &aParam);
    void InterClosePage(UIPageBase *aPage);
    void CloseAll();
    void ChangeLay(UIPageBase &aPage, UILay &aLay);
    void NoteShown(const UIPageBase &aPage);

    UILoader mLoader;
    std::vector<Engine::Ref<UILay>> mLayList;
    int32_t mIdCounter = 0, mLayCounter = 0;
    bool mIsShut = false;
};
}
