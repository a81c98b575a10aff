/*
 * Compares the target's material with the one that the switch selects on each update, so a changed
 * flag or material takes effect at the next one.
 */
#include "client/ui/effects/UIReplaceMaterial.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<UIReplaceMaterial, Component>("Quillmark.Framework.UI.UIReplaceMaterial")
        .Members<&UIReplaceMaterial::DefaultMaterial, &UIReplaceMaterial::ReplaceMaterial,
                 &UIReplaceMaterial::TargetGraphic, &UIReplaceMaterial::ActiveReplaceMaterial>();

void UIReplaceMaterial::OnStart()
{
    if (!TargetGraphic) Log::Fatal("Target graphics is null!");
}

void UIReplaceMaterial::OnUpdate()
{
    if (!TargetGraphic) return;
    Material *wanted = (ActiveReplaceMaterial ? ReplaceMaterial : DefaultMaterial).Get();
    // SetMaterial runs only on a difference, which includes a material that other code has set
    // meanwhile.
    if (TargetGraphic->Material() != wanted) TargetGraphic->SetMaterial(wanted);
}
}
