#pragma once

#include "engine/ui/Graphic.h"

#include <unordered_set>

namespace Quillmark::UI
{
/// Shows all pictures, texts and effects on its object and below without their colours, whatever is done to them
/// meanwhile, and whatever comes there or is loaded later. Only a text that a script adds while it is grey stays as it
/// is until the next change. What leaves has its colours again.
class GrayGroup : public Engine::Component
{
public:
    static constexpr const char *matpath = "Assets/GameResources/ui/Material/grayMat.mat";

    bool Gray() const { return gray; }
    void SetGray(bool aGray);
    /// For texts that widgets make by themselves, and what they give another material: it is grey if all around it is.
    static void Match(Engine::Graphic &aGraphic);

    /// As templates say it: grey from the start.
    bool gray = false;
    /// What it shows all with while it is grey: described, so that it stays loaded.
    Engine::Ref<Engine::Material> mMaterial;

    void OnCreate() override;
    void OnDestroy() override;

private:
    void Begin();
    /// Before canvases are drawn: something may have come there, or left.
    void Follow();
    void TurnGray(bool aWithNewTexts);
    void TurnBack();
    static void TurnGray(Engine::Graphic &aGraphic);
    void TurnBack(Engine::Graphic &aGraphic) const;
    /// A group that keeps it grey, but for that one; or none.
    static GrayGroup *FindAbove(const Engine::Graphic &aGraphic, const GrayGroup *aBut = nullptr);

    uint32_t mTreeVersion = 0;                                  // as it was when all below was grey
    std::unordered_set<Engine::Ref<Engine::Graphic>> mGraphics; // that it has turned grey
};
}
