#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Game::Audio
{
/// What a page sounds like when it comes and goes. Whoever drives the page tells it, or an event of a template.
class LayerStatuAudioPlayer : public Engine::Component
{
public:
    std::vector<std::string> EnterAudioEvtArr, ExitAudioEvtArr;

    void PluginEnter();
    void PluginHide() { PlayExitAudio(); }
    void PluginDestroy() { PlayExitAudio(); }
    void PlayExitAudio();

    // These are silent.
    void PluginAwake() {}
    void PluginReuse() {}
    void PluginRecycle() {}
};
}
