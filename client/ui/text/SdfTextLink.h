#pragma once

#include "client/ui/text/HrefClickEvent.h"
#include "engine/scene/IReused.h"
#include "engine/ui/Label.h"
#include "engine/ui/PointerEvent.h"

/// Tells clicks on the links, "<link=shop>the shop</link>", of a label: twice what stands behind "link=".
class SdfTextLink : public Engine::Component, public Engine::IPointerClick, public Engine::IReused
{
public:
    /// If there is none, the one on its object.
    Engine::Ref<Engine::Label> text;
    Engine::Label *SdfLabel();
    void SetSdfLabel(Engine::Label *aLabel) { text = aLabel; }

    const std::shared_ptr<HrefClickEvent> &LinkEvent() const { return mLinkEvent; }
    void SetLinkEvent(std::shared_ptr<HrefClickEvent> aEvent) { mLinkEvent = std::move(aEvent); }
    /// In place of all others; none is none.
    void RegisterHrefEvent(const HrefClickEvent::Action &aAction) { HrefClickEvent::Register(mLinkEvent, aAction); }
    void ForgetListeners() override { HrefClickEvent::Forget(mLinkEvent); }

    /// The same link is told again only after a click beside all links.
    void OnPointerClick(Engine::PointerEvent &aEvent) override;

private:
    int32_t mSelected = -1;
    std::string mSelectedIn; // the text that has the selected link
    std::shared_ptr<HrefClickEvent> mLinkEvent = std::make_shared<HrefClickEvent>();
};
