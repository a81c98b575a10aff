#pragma once

#include "client/ui/pages/UIScreen.h"

namespace Quillmark::UI
{
class UIPageBase;

/// A part of a page that opens, shows, hides and closes by itself. One that covers its page lies over all of it, on a
/// canvas of its own.
class UISectionBase : public UIScreen
{
public:
    /// From the configuration.
    bool CoverPage = false;

    /// False without a page.
    bool Create(int32_t aId, int32_t aKey, UIPageBase *aPage, bool aCoverPage);
    void Init();
    void PageCover() { OnPageCover(); }
    void PageReveal() { OnPageReveal(); }
    void Close();

    /// None once it has closed.
    UIPageBase *BelongPage() const;
    int32_t BelongPageId() const;

    /// Finds the canvases of a section that covers its page.
    void InitRenderComponets(bool aIsGetAllCanvas);
    /// Gives the highest order used; the given one, if it lies on the page's canvases.
    int32_t UpdateRenderOrder(int32_t aBaseOrder);
    int32_t MinOrder() const;
    int32_t MaxOrder() const;

    /// The targets of the tutorial on its page, by their keys.
    Engine::LuaTable GetGuideComponent() const;

    void OnDestroy() override;

protected:
    virtual void OnInit() {}
    virtual void OnPageCover() {}
    virtual void OnPageReveal() {}

private:
    const UICanvasOrderRoot *Sorted() const;

    Engine::Ref<UIPageBase> mPage;
};
}
