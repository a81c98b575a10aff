/*
 * Gives ProFormater its outline and gradient, which are separate components on the label's object.
 * They are reached through mLabel, so Invalid must be false before a call.
 */
#include "client/ui/text/Formater.h"

#include "engine/core/Describe.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/VerticalGradient.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<IFormater>("Quillmark.UI.IFormater")
        .Members<&IFormater::GetTextColor, &IFormater::SetTextColor, &IFormater::GetText, &IFormater::SetText,
                 &IFormater::GetOutlineColor, &IFormater::SetGradientColor, &IFormater::ClearGradientColor,
                 &IFormater::Invalid>();

Color ProFormater::GetOutlineColor() const
{
    const auto *outline = mLabel->Owner().Get<Outline>();
    return outline ? outline->Color() : Color{0, 0, 0, 0};
}

void ProFormater::SetGradientColor(const Color &aTop, const Color &aBottom)
{
    // A gradient from an earlier call is used again, and switched on below in case it was off.
    auto *gradient = mLabel->Owner().GetOrAdd<VerticalGradient>();
    gradient->SetTop(aTop);
    gradient->SetBottom(aBottom);
    gradient->SetEnabled(true);
}

// The component is removed, not just disabled; a later SetGradientColor adds a new one.
void ProFormater::ClearGradientColor() { DestroyNow(mLabel->Owner().Get<VerticalGradient>()); }
}
