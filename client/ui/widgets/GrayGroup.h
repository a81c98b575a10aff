#pragma once

#include "engine/ui/Graphic.h"

namespace Quillmark::UI
{
struct GrayedGraphic
{
    Engine::Ref<Engine::Graphic> What;
    /// Its own.
    Engine::Ref<Engine::Material> Material;
};

/// Shows all pictures, texts and effects on its object and below without their colours, whatever is done to them
/// meanwhile. What comes there while it is grey stays as it is until the next change.
class GrayGroup : public Engine::Component
{
public:
    static constexpr const char *matpath = "Assets/GameResources/ui/Material/grayMat.mat";

    bool Gray() const { return gray; }
    void SetGray(bool aGray);

    /// As templates say it: grey from the start.
    bool gray = false;
    /// Those that it will give their materials back to; copies of it know theirs.
    std::vector<GrayedGraphic> graphics;

    void OnCreate() override;
    void OnDestroy() override;

private:
    void TurnGray();
    void TurnBack();
    /// Another group that keeps it grey, or none.
    GrayGroup *OtherAbove(const Engine::Graphic &aGraphic) const;
};
}
