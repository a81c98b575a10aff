/*
 * Shows the first sprite of a loaded template's figure, and puts the glow material on it if
 * `ActiveGlow` is set by the time the copy arrives.
 */
#include "client/world/sprites/UISpriteStatic.h"

#include "client/assets/AssetMgr.h"
#include "client/core/EnvPath.h"
#include "client/world/sprites/SpriteStatic.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Framework::SpriteAsset
{
static const auto description = Describe<UISpriteStatic, UISprite>("Quillmark.Framework.SpriteAsset.UISpriteStatic")
                                    .Members<&UISpriteStatic::StaticAssetPath, &UISpriteStatic::ActiveGlow>()
                                    .Derived<&UISpriteStatic::StaticObject>()
                                    .AlsoNamed("Quillmark.Public.UISpriteStatic");

void UISpriteStatic::OnLoaded(SceneObject &aCopy)
{
    auto *figure = aCopy.Get<SpriteStatic>();
    if (!figure) return;
    figure->SetSpriteDir(0);
    if (!ActiveGlow) return;
    Material *glow = AssetMgr::GetAssetMaterial(Enviornment::EnvPath::SandMapGlowMatPath, nullptr);
    // The figure gets a material made for it from the asset. It does not go into `mLook`, so a
    // first outline or grey on this figure replaces the glow.
    if (glow) figure->SetMaterial(Material::MakeOwn(glow, *figure).Get());
}
}
