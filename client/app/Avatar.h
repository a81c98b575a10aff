#pragma once

#include "engine/animation/Animation.h"

namespace Quillmark::Vesper
{
/// Lets scripts play the clips of the `Engine::Animation` on its object, by their names.
class Avatar : public Engine::Component
{
public:
    /// Goes over to it from what is playing.
    void PlayClip(const std::string &clip);

    void OnCreate() override;

private:
    Engine::Ref<Engine::Animation> _animation;
};
}
