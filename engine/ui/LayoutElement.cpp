/*
 * Describes `LayoutElement` as a `UIPart` under its engine name, pairing each getter with the
 * setter that belongs to it.
 */
#include "engine/ui/LayoutElement.h"

#include "engine/core/Describe.h"

namespace Engine
{
// Widths and heights are separate properties here, although the class keeps both in one array by
// axis. Nothing calls this: it takes effect when statics are initialised.
static const auto element = Describe<LayoutElement, UIPart>("Engine.LayoutElement")
                                .Property<&LayoutElement::MinWidth, &LayoutElement::SetMinWidth>()
                                .Property<&LayoutElement::MinHeight, &LayoutElement::SetMinHeight>()
                                .Property<&LayoutElement::PreferredWidth, &LayoutElement::SetPreferredWidth>()
                                .Property<&LayoutElement::PreferredHeight, &LayoutElement::SetPreferredHeight>()
                                .Property<&LayoutElement::FlexibleWidth, &LayoutElement::SetFlexibleWidth>()
                                .Property<&LayoutElement::FlexibleHeight, &LayoutElement::SetFlexibleHeight>()
                                .Property<&LayoutElement::IgnoresLayout, &LayoutElement::SetIgnoresLayout>();
}
