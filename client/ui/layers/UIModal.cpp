/*
 * Speeds up the fade-in of a page's lists after a tap on what lies behind the page. When the page
 * enters, ModalPlugin passes it on, which resets the state and attaches CountEntering to the
 * lists. From then on both taps and finished lists lead to CountEntering, which asks the lists
 * whether the hurry goes on, pauses or is over. The state thus goes from NORMAL to IN_ACCELERATE
 * and then to FADE_IN_END, or back to NORMAL if a list is still to come.
 */
#include "client/ui/layers/UIModal.h"

#include "client/ui/pages/UIItemManager.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::UI::ILayer;
using Quillmark::Framework::UI::ILayerPlugin;
using Quillmark::Framework::UI::LayerPlugins;

using State = UIModal::EModalState;
static const auto states =
    Describe<State>("UIModal.EModalState").Members<State::NORMAL, State::IN_ACCELERATE, State::FADE_IN_END>();
static const auto description =
    Describe<UIModal, FullscreenGraphics>("UIModal")
        .Members<&UIModal::AllowAccFadeIn, &UIModal::ListenScrollViewArr, &UIModal::Layer, &UIModal::StartAccelerate,
                 &UIModal::EndAccelerate, &UIModal::InitAccFadeIn, &UIModal::UpdateModalState, &UIModal::PluginAwake,
                 &UIModal::PluginReuse, &UIModal::PluginRecycle, &UIModal::PluginEnter, &UIModal::PluginHide,
                 &UIModal::PluginDestroy>()
        .Derived<&UIModal::State>();

namespace
{
/// Tells the modal what happens to its page.
class ModalPlugin : public ILayerPlugin
{
public:
    explicit ModalPlugin(UIModal &aModal) : mModal(&aModal) {}

    void SetLayer(ILayer *aLayer) override
    {
        ILayerPlugin::SetLayer(aLayer);
        mModal->Layer = aLayer->Root()->Owner().GetAbove<Quillmark::UI::UILuaPage>();
    }
    // Only reuse and entering are passed on, as the modal's other Plugin methods do nothing.
    void PluginReuse() override
    {
        if (mModal) mModal->PluginReuse();
    }
    void PluginEnter() override
    {
        if (mModal) mModal->PluginEnter();
    }

private:
    Ref<UIModal> mModal;
};

const LayerPlugins::Kind kind(
    [](ILayer &aLayer) -> LayerPlugins::Plugin
    {
        auto *modal = aLayer.Root()->Owner().GetBelow<UIModal>(true);
        return modal ? std::make_shared<ModalPlugin>(*modal) : nullptr;
    });
}

void UIModal::OnPointerClick(PointerEvent & /*aEvent*/)
{
    if (!AllowAccFadeIn) return;
    StartAccelerate();
    CountEntering(); // a list that turned out to be empty doesn't tell
}

void UIModal::SetPace(float aScale) const
{
    for (const List &list : ListenScrollViewArr)
        if (list) list->SetFadeInTimeScale(aScale);
}

// A tap counts in NORMAL alone: a second one during the hurry changes nothing, and after
// FADE_IN_END taps have no effect until the page is entered or reused.
void UIModal::StartAccelerate()
{
    if (mModalState != EModalState::NORMAL) return;
    mModalState = EModalState::IN_ACCELERATE;
    SetPace(Quillmark::UI::UIItemManager::Instance().FadeInTimeScale);
}

void UIModal::EndAccelerate()
{
    SetPace(1);
    mModalState = EModalState::FADE_IN_END;
}

void UIModal::InitAccFadeIn()
{
    for (const List &list : ListenScrollViewArr)
    {
        if (!list || !list->mItemFadein) continue;
        const auto listener = Bind(this, &UIModal::CountEntering);
        list->RemoveFadeInFinishCallback(listener); // it may be there since the page was last shown
        list->AddFadeInFinishCallback(listener);
    }
}

void UIModal::CountEntering()
{
    // Counts lists that haven't begun as well. With one list done and another still unfilled, one
    // is left but none is fading, so the pace returns to 1 and the state to NORMAL. With none
    // left, UpdateModalState sets FADE_IN_END, and the check below returns.
    const auto isLeft = [](const List &aList) { return aList && aList->mItemFadein && !aList->HasFadedIn(); };
    UpdateModalState(int32_t(std::ranges::count_if(ListenScrollViewArr, isLeft)));
    // One that is filled later, or never, keeps nobody in a hurry. Once it comes, the player may tap again.
    const auto isFadingIn = [](const List &aList) { return aList && aList->IsFadingIn(); };
    if (mModalState != EModalState::IN_ACCELERATE || std::ranges::any_of(ListenScrollViewArr, isFadingIn)) return;
    SetPace(1);
    mModalState = EModalState::NORMAL;
}

// Reaching 0 without a tap also leads to FADE_IN_END; the pace was not changed then and needs no
// reset.
void UIModal::UpdateModalState(int32_t aRemaining)
{
    if (aRemaining != 0) return;
    if (mModalState == EModalState::IN_ACCELERATE) EndAccelerate();
    mModalState = EModalState::FADE_IN_END;
}

void UIModal::PluginEnter()
{
    if (mModalState == EModalState::IN_ACCELERATE) EndAccelerate(); // the page was hidden while its lists hurried
    mModalState = EModalState::NORMAL;
    if (AllowAccFadeIn) InitAccFadeIn();
}
