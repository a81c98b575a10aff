#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::RuntimeConsoleLite
{
/// Opens the console when three fingers rest on the screen.
class ConsoleRecognizer : public Engine::Component
{
public:
    /// Seconds that they have to stay for, and have stayed so far.
    static constexpr float RECO_TIME = 1;
    float pressTime = 0;

    void OnUpdate() override;
};
}
