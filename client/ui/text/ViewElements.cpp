#include "client/ui/text/ViewElements.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto text = Describe<ViewElementText, Label>("Quillmark.Framework.UI.ViewElementText")
                             .Members<&ViewElementText::mClickHandler, &ViewElementText::mParams,
                                      &ViewElementText::SetClickHandler, &ViewElementText::OnPointerDown>();
static const auto image = Describe<ViewElementImage, Image>("Quillmark.Framework.UI.ViewElementImage")
                              .Members<&ViewElementImage::mClickHandler, &ViewElementImage::mParams,
                                       &ViewElementImage::SetClickHandler, &ViewElementImage::OnPointerDown>();

void ViewElementText::OnCreate()
{
    ViewElement::OnCreate();
    Rect().SetPivot({0, 0.5f}); // on a whole pixel, or letters would stand closer here and there
    SetAnchor(ETextAnchor::MIDDLE_CENTER);
    SetWraps(false);
    SetCut(false);
    VeiledUpTo = ALL_VEILS; // reused ones, too, are to be as grey as what is around them
}
}
