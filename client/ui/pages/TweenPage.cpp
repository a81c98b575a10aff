#include "client/ui/pages/TweenPage.h"

#include "client/ui/pages/UIItemManager.h"
#include "client/ui/pages/UIPageBase.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description = Describe<TweenPage, CompositeTween>("Quillmark.UI.TweenPage")
                                    .Members<&TweenPage::tweenObjs, &TweenPage::openTween, &TweenPage::closeTween>();

void TweenPage::Move(bool aIsOpening)
{
    UIItemManager::AllowInput(false);
    mIsMoving = true;
    Play(true, "", aIsOpening);
}

void TweenPage::GatherTweens()
{
    if (!openTween.empty() || !closeTween.empty()) return;
    for (const Ref<SceneObject> &object : tweenObjs)
    {
        if (!object) continue;
        for (Component *component : object->Components())
            if (auto *tween = dynamic_cast<UITweener *>(component))
                (tween->tweenType == TweenTypeOfPage::Close ? closeTween : openTween).push_back(tween);
    }
}

void TweenPage::OnPlayStart()
{
    GatherTweens();
    mTempTweens = openTween;
    mIsOpenOrClose = true;
    Begin(mTempTweens, Longest(mTempTweens));
}

void TweenPage::OnPlayClose()
{
    mTempTweens = closeTween;
    mIsOpenOrClose = false;
    Begin(mTempTweens, Longest(mTempTweens));
}

void TweenPage::OnFactor(float, bool)
{
    if (isPlaying()) PlayAll(mTempTweens);
}

void TweenPage::OnEnded()
{
    mIsMoving = false;
    const Ref<UIPageBase> page = Owner().Get<UIPageBase>();
    if (mIsOpenOrClose)
    {
        if (!openTween.empty()) UIItemManager::AllowInput(true);
        if (page && page->IsCloseWanted) UIItemManager::Instance().ClosePage(page->Id());
    }
    else if (!closeTween.empty())
    {
        for (const Ref<UITweener> &tween : closeTween)
            if (tween) tween->SetCurrentValueToStart();
        UIItemManager::AllowInput(true);
        UIItemManager::Instance().ClosePageAfterTweenne(page.Get());
    }
}

void TweenPage::OnUpdate()
{
    CompositeTween::OnUpdate();
    if (mIsMoving && !isPlaying()) OnEnded(); // a script has stopped it
}

void TweenPage::OnDisable()
{
    if (std::exchange(mIsMoving, false) || isPlaying()) UIItemManager::AllowInput(true);
    CompositeTween::OnDisable();
}
}
