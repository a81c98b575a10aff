/*
 * Plays a page's opening or closing movements and, when they end, frees the input and finishes a
 * close that was asked for. The first start sorts the tweens into two lists; mIsOpenOrClose then
 * decides which of them Others returns to the base class. OnUpdate and OnDisable deal with
 * movements that stop before their end.
 */
#include "client/ui/pages/TweenPage.h"

#include "client/ui/pages/UIItemManager.h"
#include "client/ui/pages/UIPageBase.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
static const auto description = Describe<TweenPage, CompositeTween>("Quillmark.UI.TweenPage")
                                    .Members<&TweenPage::tweenObjs, &TweenPage::openTween, &TweenPage::closeTween>();

void TweenPage::Move(bool aIsOpening)
{
    Play(true, "", aIsOpening);
    // Begin clears this mark, so it has to be set after Play.
    mHoldsInput = true;
}

void TweenPage::GatherTweens()
{
    // Lists that the template fills, or that an earlier start has filled, are kept as they are.
    if (!openTween.empty() || !closeTween.empty()) return;
    std::vector<UITweener *> tweens;
    for (const Ref<SceneObject> &object : tweenObjs)
        if (object)
            for (Component *component : object->Components())
                if (auto *tween = dynamic_cast<UITweener *>(component)) tweens.push_back(tween);
    // Not this one, nor others that play it: a page may have one to come and one to go.
    const auto playsThis = [this](UITweener *aTween)
    {
        const auto *whole = dynamic_cast<TweenPage *>(aTween);
        return whole && std::ranges::count(whole->tweenObjs, Ref(&Owner()));
    };
    std::erase_if(tweens, playsThis);
    const auto plays = [](UITweener *aWhole, UITweener *aTween)
    {
        const auto *whole = dynamic_cast<CompositeTween *>(aWhole);
        return whole && std::ranges::count(whole->Others(), Ref(aTween));
    };
    // A tween that another composite in the list already plays is left out, or it would be driven
    // twice. Of the rest, only the type Close goes to closeTween; all other types count as
    // opening.
    for (UITweener *tween : tweens)
        if (std::ranges::none_of(tweens, [&](UITweener *aWhole) { return plays(aWhole, tween); }))
            (tween->tweenType == TweenTypeOfPage::Close ? closeTween : openTween).push_back(tween);
}

void TweenPage::Begin(bool aIsOpening)
{
    // Others depends on this value, so it is set before the base class starts playing.
    mIsOpenOrClose = aIsOpening;
    mHoldsInput = false;
    ignoreTimeScale = true;
    CompositeTween::OnPlayStart();
}

void TweenPage::OnPlayStart()
{
    GatherTweens();
    Begin(true);
}

void TweenPage::OnPlayClose() { Begin(false); }

void TweenPage::OnEnded()
{
    mHoldsInput = false;
    CompositeTween::OnEnded();
    if (isPlaying()) return; // what the end of a movement calls has sent it on
    UIItemManager::SwitchInputOn();
    const Ref<UIPageBase> page = Owner().Get<UIPageBase>();
    if (mIsOpenOrClose)
    {
        // The close was asked for while the page was still opening, and was put off until now.
        if (page && page->IsCloseWanted) UIItemManager::Instance().ClosePage(page->Id());
    }
    else if (!closeTween.empty())
    {
        // The tweens go back to their start values before the page is handed over for closing.
        // With an empty closeTween, nothing is closed from here.
        for (const Ref<UITweener> &tween : closeTween)
            if (tween) tween->SetCurrentValueToStart();
        UIItemManager::Instance().ClosePageAfterTweenne(page.Get());
    }
}

void TweenPage::OnUpdate()
{
    CompositeTween::OnUpdate();
    if (isPlaying() || !IsActive()) return;
    // A script has stopped it.
    if (std::exchange(mHoldsInput, false)) UIItemManager::SwitchInputOn();
    const auto *page = Owner().Get<UIPageBase>();
    // A stopped movement doesn't reach its end by itself, so a page waiting to close is brought to
    // its end here.
    if (page && page->IsCloseWanted) OnEnded();
}

void TweenPage::OnDisable()
{
    if (isPlaying()) UIItemManager::SwitchInputOn(); // its page is hidden before the movement ends
    CompositeTween::OnDisable();
}
}
