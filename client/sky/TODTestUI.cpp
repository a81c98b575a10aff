/*
 * Asks once, at the start, whether targets of the format HALF are supported, and switches the
 * object off if not.
 */
#include "client/sky/TODTestUI.h"

#include "engine/core/Describe.h"
#include "engine/render/RenderTexture.h"

using namespace Engine;

static const auto description = Describe<TODTestUI, Component>("TODTestUI").Members<&TODTestUI::target>();

void TODTestUI::OnStart()
{
    if (target && !TargetForm::IsSupported(TargetForm::EFormat::HALF)) target->SetActive(false);
}
