#pragma once

#include "client/ui/lists/groups/LayoutScrollRect.h"
#include "client/ui/pages/UILuaPage.h"
#include "client/ui/widgets/FullscreenGraphics.h"
#include "engine/ui/PointerEvent.h"

/// What lies behind a page that pops up. Who taps it while the page's lists still fade in wants to see them sooner:
/// they go on as much faster as the `FadeInTimeScale` of `UIItemManager` says.
class UIModal : public FullscreenGraphics, public Engine::IPointerClick
{
public:
    enum class EModalState : int32_t
    {
        NORMAL = 1,
        IN_ACCELERATE,
        FADE_IN_END,
    };
    using List = Engine::Ref<Quillmark::Framework::UI::LayoutScrollRect>;

    bool AllowAccFadeIn = false;
    std::vector<List> ListenScrollViewArr;
    /// The page that it belongs to.
    Engine::Ref<Quillmark::UI::UILuaPage> Layer;

    EModalState State() const { return mModalState; }
    /// Until all lists that fade in by then are there; not again once the last of all is.
    void StartAccelerate();
    void EndAccelerate();
    /// Listens to the lists, the last of which ends it all.
    void InitAccFadeIn();
    /// Told of how many lists still fade in.
    void UpdateModalState(int32_t aRemaining);

    void OnPointerClick(Engine::PointerEvent &aEvent) override;

    // What happens to its page.
    void PluginAwake() {}
    void PluginReuse() { mModalState = EModalState::NORMAL; }
    void PluginRecycle() {}
    void PluginEnter();
    void PluginHide() {}
    void PluginDestroy() {}

private:
    void SetPace(float aScale) const;
    /// Finds out how many lists are still to fade in, and whether any does so now.
    void CountEntering();

    EModalState mModalState = EModalState::NORMAL;
};
