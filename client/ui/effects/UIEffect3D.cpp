/*
 * Shows one effect at a time in the world and removes it when it ends. PlayWithPath loads and
 * adopts it but starts no timer; that is left to ActiveEffect. The timer, Stop and a failed load
 * all go through OnEffectEnd.
 */
#include "client/ui/effects/UIEffect3D.h"

#include "client/world/effects/EffectExtended.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<UIEffect3D, Component>("Quillmark.Framework.UI.UIEffect3D")
        .Members<&UIEffect3D::mDefaultAssetPath, &UIEffect3D::mEffObject, &UIEffect3D::Play, &UIEffect3D::PlayWithPath,
                 &UIEffect3D::Stop, &UIEffect3D::OnEffectEnd, &UIEffect3D::ActiveEffect>()
        .Defaults<&UIEffect3D::Play>({nullptr})
        .Defaults<&UIEffect3D::PlayWithPath>({nullptr})
        .Derived<&UIEffect3D::DefaultAssetPath, &UIEffect3D::SetDefaultAssetPath>()
        .Derived<&UIEffect3D::mCurEffAssetPath>();

void UIEffect3D::PlayWithPath(const std::string &aAssetPath, const ActionBool &aEndCallback)
{
    const std::string path = aAssetPath; // which may be a field that the callbacks change
    if (!Await(path, CallName("PlayWithPath") + ": the path is empty", aEndCallback)) return;
    const auto take = [this](SceneObject *aEffect)
    {
        if (aEffect) Adopt(*aEffect);
        else OnEffectEnd(false);
    };
    Load(path, take);
}

void UIEffect3D::ActiveEffect()
{
    const auto *effect = mEffObject ? mEffObject->Get<SceneEx::EffectExtended>() : nullptr;
    // An effect without a length, or without an EffectExtended, gets no timer and stays until it
    // is stopped or replaced.
    if (effect && effect->TimeLength > 0) EndLater([this] { OnEffectEnd(true); }, effect->TimeLength);
}

void UIEffect3D::OnEffectEnd(bool aIsPlayEnd)
{
    // Cleared before the answer, so that a callback that plays anew doesn't lose its new effect.
    Clear();
    Answer(aIsPlayEnd);
}
}
