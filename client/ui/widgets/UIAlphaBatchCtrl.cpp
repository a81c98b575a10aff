/*
 * Writes one alpha into the images and labels on its object and below. Enabling it, or changing
 * its alpha while it is active, gathers them anew and then colours them; a plain `UpdateAlpha`
 * works on the list from the last gathering.
 */
#include "client/ui/widgets/UIAlphaBatchCtrl.h"

#include "engine/core/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description = Describe<UIAlphaBatchCtrl, UIPart>("Quillmark.Framework.UI.UIAlphaBatchCtrl")
                                    .Property<&UIAlphaBatchCtrl::Alpha, &UIAlphaBatchCtrl::SetAlpha>()
                                    .Members<&UIAlphaBatchCtrl::ContainsInactive, &UIAlphaBatchCtrl::CollectAlphaComp,
                                             &UIAlphaBatchCtrl::UpdateAlpha>();

void UIAlphaBatchCtrl::SetAlpha(float aAlpha)
{
    // An alpha set while it is off is only kept, and `OnEnable` shows it later.
    if (Store(mAlpha, aAlpha) && IsActive()) Apply();
}

void UIAlphaBatchCtrl::CollectAlphaComp()
{
    mGraphics.clear();
    for (Graphic *graphic : Owner().GetAllBelow<Graphic>(ContainsInactive))
        if (graphic->Is(ClassOf<Image>()) || graphic->Is(ClassOf<Label>())) mGraphics.push_back(graphic);
}

void UIAlphaBatchCtrl::UpdateAlpha(float aAlpha)
{
    mShownAlpha = aAlpha;
    // Graphics may be destroyed after they were gathered, which leaves empty references in the
    // list.
    for (const Ref<Graphic> &graphic : mGraphics)
        if (graphic)
        {
            const Color &color = graphic->Color();
            graphic->SetColor({color.r, color.g, color.b, aAlpha});
        }
}

void UIAlphaBatchCtrl::Apply()
{
    CollectAlphaComp();
    UpdateAlpha(mAlpha);
}

void UIAlphaBatchCtrl::OnEnable()
{
    UIPart::OnEnable();
    Apply();
}

void UIAlphaBatchCtrl::OnDisable()
{
    UIPart::OnDisable();
    // They go to 1, not to the alphas they had before; `mAlpha` stays for the next enabling.
    UpdateAlpha(1);
}
}
