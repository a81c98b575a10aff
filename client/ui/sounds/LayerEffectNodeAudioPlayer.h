#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Game::Audio
{
/// Sounds of an effect on a page, for events of templates to play.
class LayerEffectNodeAudioPlayer : public Engine::Component
{
public:
    std::vector<std::string> AudioEvtArr;

    void EffPlayListener();
};
}
