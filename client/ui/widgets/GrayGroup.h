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
/// meanwhile. What scripts add there while it is grey stays as it is until the next change.
class GrayGroup : public Engine::Component
{
public:
    static constexpr const char *matpath = "Assets/GameResources/ui/Material/grayMat.mat";

    bool Gray() const { return gray; }
    void SetGray(bool aGray);
    /// For what widgets make for themselves, or give another material: it is grey if all around it is.
    static void Match(Engine::Graphic &aGraphic);

    /// As templates say it: grey from the start.
    bool gray = false;
    /// Those that it will give their materials back to; copies of it know theirs.
    std::vector<GrayedGraphic> graphics;

    void OnCreate() override;
    void OnDestroy() override;

private:
    void TurnGray();
    void TurnBack();
    void TurnGray(Engine::Graphic &aGraphic);
    /// A group that keeps it grey, but for that one; or none.
    static GrayGroup *FindAbove(const Engine::Graphic &aGraphic, const GrayGroup *aBut = nullptr);
};
}
