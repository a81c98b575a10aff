#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/PointerEvent.h"

#include <map>

namespace Quillmark::Game::Audio
{
/// What something on a page sounds like when it is pressed and when it is clicked.
class LayerInteractAudioPlayer : public Engine::Component, public Engine::IPointerDown, public Engine::IPointerClick
{
public:
    struct StateAudioInfo
    {
        std::string StateName, AudioEvt;
    };

    std::vector<std::string> PointDownAudioEvtArr, PointUpAudioEvtArr;
    /// For tools; nobody plays them.
    std::vector<StateAudioInfo> StateAudioInfoList;
    std::map<std::string, std::string> State2AudioRuntimeDict;

    void OnCreate() override;
    void OnPointerDown(Engine::PointerEvent &aEvent) override;
    void OnPointerClick(Engine::PointerEvent &aEvent) override;
};
}
