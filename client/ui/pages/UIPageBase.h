#pragma once

#include "client/ui/pages/UILay.h"
#include "client/ui/pages/UISectionBase.h"

namespace Quillmark::UI
{
class TweenPage;

/// A page of the screen with its sections. `UIItemManager` opens and closes it; what it does meanwhile, derived classes
/// say.
class UIPageBase : public UIScreen
{
public:
    // From the configuration.
    bool HideCover = false;
    int32_t ScheduleType = 0;

    bool Create(int32_t aId, int32_t aKey);
    void Init(const Param &aParam);
    void Hide();
    /// Only scripts call these two.
    void Cover();
    void Reveal();
    void Close();

    /// For scripts alone.
    bool IsInit = false;

    /// The layer that it is in. None once it has closed.
    UILay *BelongLay() const { return mBelongLay.Get(); }
    void SetBelongLay(UILay *aLay);
    int32_t LayId = 0;
    /// Has no effect.
    void OnLayChange(int32_t, int32_t) {}
    /// Its place among the layer's pages, or -1.
    int32_t Order() const;

    // Its sections, by ids from 1.
    const std::vector<int32_t> &Sections() const { return mSectionIds; }
    /// Those that are to be seen.
    std::vector<int32_t> ShowSections;
    Engine::RectTransform &UISectionRoot();
    void InitSection(int32_t aKey, UISectionBase &aSection);
    void CloseSection(UISectionBase &aSection);
    UISectionBase *GetSection(int32_t aSectionId) const;
    bool HaveSection(int32_t aSectionId) const { return GetSection(aSectionId); }
    /// The first of that key, or 0.
    int32_t HaveSectionByKey(int32_t aKey) const;
    /// The scripts' objects of all, by their ids as texts.
    Engine::LuaTable GetAllSection() const;

    /// Finds its canvases, but for those of sections.
    void InitRenderComponets(bool aIsGetAllCanvas);
    bool SectionInterrupt(Engine::Canvas *aCanvas) const;
    /// Puts itself, and its sections over it, at their places. Gives the highest order used.
    int32_t UpdateRenderOrder(int32_t aBaseOrder);
    int32_t MinOrder() const { return CanvasOrder ? CanvasOrder->MinCanvasOrder : 0; }
    int32_t MaxOrder() const { return CanvasOrder ? CanvasOrder->MaxCanvasOrder : 0; }
    /// Puts all of its canvases into its layer's sorting.
    void UpdateSortingLayer();
    FixedCanvases cannotSortCanvas;

    /// How it comes and goes, or none.
    Engine::Ref<TweenPage> uiTween;
    /// It is to close as soon as it has opened.
    bool IsCloseWanted = false;
    /// Its end has begun: nothing else happens to it any more.
    bool IsClosing = false;

    /// The targets of the tutorial on it, by their keys.
    Engine::LuaTable GetGuideComponent() const;

    using UIBase::OnCreate;
    void OnCreate() override;
    void OnDestroy() override;

protected:
    virtual void OnInit(const Param & /*aParam*/) {}
    virtual void OnCover() {}
    virtual void OnReveal() {}

private:
    /// Each in its order; they may open and close others meanwhile.
    template <class F>
    void ForEachSection(F &&aAct) const;

    Engine::Ref<UILay> mBelongLay;
    std::map<int32_t, Engine::Ref<UISectionBase>> mSectionMap;
    std::vector<int32_t> mSectionIds;
    int32_t mSectionCounter = 0;
    Engine::Ref<Engine::SceneObject> mSectionRoot;
};
}
