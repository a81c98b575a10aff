/*
 * Starts the figure of a loaded template: `OnLoaded` plays `DefaultAnimName` and turns the figure
 * to `SectionIndex`. Both are read only when the copy arrives, so changes made while it loads
 * still count.
 */
#include "client/world/sprites/UISpriteAnim.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::SpriteAsset
{
static const auto description =
    Describe<UISpriteAnim, UISprite>("Quillmark.Framework.SpriteAsset.UISpriteAnim")
        .Members<&UISpriteAnim::AnimAssetPath, &UISpriteAnim::DefaultAnimName, &UISpriteAnim::SectionIndex>()
        .Derived<&UISpriteAnim::AnimObject>()
        .Derived<&UISpriteAnim::SpriteAnimComp>()
        .AlsoNamed("Quillmark.Public.UISpriteAnim");

void UISpriteAnim::OnLoaded(SceneObject &aCopy)
{
    auto *figure = aCopy.Get<SpriteAnim>();
    if (!figure) return;
    figure->Play(DefaultAnimName, nullptr);
    figure->SetSpriteDir(SectionIndex);
}
}
