#pragma once

#include "client/core/IApp.h"
#include "engine/render/Renderer.h"
#include "tests/client/ui/pages/Screens.h"

/// An open page, which scripts know as `page`, and effects for it in the folder "Effect/UI": "glow" is a white dot for
/// two seconds, "haze" the same without an end, "coin" a white picture, and "flag" has no `EffectExtended`.
class EffectPage : public Screens, Quillmark::IApp
{
protected:
    explicit EffectPage(const Content &aMore = {});
    ~EffectPage() override;

    /// Lets the game run until that is true in Lua: effects take some frames to load.
    static void Until(const std::string &aCondition);
    static void Pass(double aSeconds);
    /// In the middle of the page.
    Engine::Pixel Look();
    /// Whether there is an effect.
    bool Shines() { return Look().r > 200; }
    static size_t Effects();

    void DispatchToLuaString(const std::string &aEvent, const std::string &aText) override;

    const std::unique_ptr<Engine::Surface> mSurface =
        Engine::Surface::Open({.Width = 108, .Height = 72, .Kind = Engine::Surface::EKind::OFF_SCREEN});
    const Engine::Renderer mRenderer{*mSurface};

    size_t mEffectsBefore = 0;
    int mHeldBefore = 0;
};
