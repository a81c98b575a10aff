#pragma once

#include "engine/ui/Veil.h"

namespace Quillmark::UI
{
/// Shows all pictures, texts and effects on its object and below without their colours, also those that come later.
/// Only a text that a script adds while it is grey keeps its own until the next change.
class GrayGroup : public Engine::Veil
{
public:
    static constexpr const char *matpath = "Assets/GameResources/ui/Material/grayMat.mat";

    bool Gray() const { return gray; }
    void SetGray(bool aGray);

    /// As templates say it: grey from the start.
    bool gray = false;

    void OnCreate() override;
};
}
