/*
 * Turns a click on a label into the link under it and raises the event with that link's id,
 * remembering the last link and its text so that a repeated click stays silent.
 */
#include "client/ui/text/SdfTextLink.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<SdfTextLink, Component>("SdfTextLink")
                                    .Members<&SdfTextLink::text>()
                                    .Derived<&SdfTextLink::SdfLabel, &SdfTextLink::SetSdfLabel>()
                                    .Derived<&SdfTextLink::LinkEvent, &SdfTextLink::SetLinkEvent>("hrefClickEvent")
                                    .Members<&SdfTextLink::RegisterHrefEvent, &SdfTextLink::OnPointerClick>();

Label *SdfTextLink::SdfLabel()
{
    if (!text) text = Owner().Get<Label>();
    return text.Get();
}

void SdfTextLink::OnPointerClick(PointerEvent &aEvent)
{
    Label *label = SdfLabel();
    const int32_t link = label ? label->LinkNumberAt(aEvent.Position, aEvent.Camera.Get()) : -1;
    const std::string shown = link >= 0 ? label->Text() : "";
    // Both are stored before the return below, so that a click beside all links, -1, clears the
    // memory. The same number in another text counts as a new link.
    const bool isNew = std::exchange(mSelected, link) != link;
    const bool isIn = std::exchange(mSelectedIn, shown) == shown;
    if (link < 0 || (!isNew && isIn) || !mLinkEvent) return;
    const std::string id = label->Layout().Links()[size_t(link)];
    const std::shared_ptr<HrefClickEvent> event = mLinkEvent; // listeners may put another in its place
    event->Raise(id, id);
}
