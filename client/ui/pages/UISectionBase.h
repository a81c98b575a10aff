#pragma once

#include "client/ui/pages/EUIState.h"
#include "client/ui/pages/UIBase.h"
#include "client/ui/pages/UICanvasOrderRoot.h"
#include "client/util/OCDictionary.h"

namespace Quillmark::UI
{
class UIPageBase;

/// A part of a page that opens, shows, hides and closes by itself. One that covers its page lies over all of it, on a
/// canvas of its own.
class UISectionBase : public Pool::UIBase
{
public:
    using Param = std::shared_ptr<OCDictionary>;

    /// From the configuration.
    std::string ScriptPath;
    bool CoverPage = false;

    /// False without a page.
    bool Create(int32_t aId, int32_t aKey, UIPageBase *aPage, bool aCoverPage);
    void Init();
    void Show(const Param &aParam);
    void Hide();
    void PageCover() { OnPageCover(); }
    void PageReveal() { OnPageReveal(); }
    void Close();
    void End();

    int32_t Id() const { return mId; }
    int32_t KeyId() const { return mKeyId; }
    EUIState State() const { return mState; }
    const Param &GetParamBag() const { return mParam; }
    void ChangeParam(const std::string &aKey, const Engine::Value &aValue);
    /// None once it has closed.
    UIPageBase *BelongPage() const;
    int32_t BelongPageId() const;

    /// Finds the canvases of a section that covers its page.
    void InitRenderComponets(bool aIsGetAllCanvas);
    /// Gives the highest order used; the given one, if it lies on the page's canvases.
    int32_t UpdateRenderOrder(int32_t aBaseOrder);
    int32_t MinOrder() const;
    int32_t MaxOrder() const;
    /// None, if it doesn't cover its page.
    Engine::Ref<Engine::Canvas> UICanvas;
    Engine::Ref<UICanvasOrderRoot> CanvasOrder;

    /// The targets of the tutorial on its page, by their keys.
    Engine::LuaTable GetGuideComponent() const;

    void OnDestroy() override;

protected:
    virtual void OnInit() {}
    virtual void OnShow(const Param & /*aParam*/) {}
    virtual void OnHide() {}
    virtual void OnPageCover() {}
    virtual void OnPageReveal() {}
    virtual void DoDestroy() {}

private:
    const UICanvasOrderRoot *Sorted() const;

    int32_t mId = 0, mKeyId = 0;
    EUIState mState = EUIState::NULL_;
    Param mParam;
    Engine::Ref<UIPageBase> mPage;
};
}
