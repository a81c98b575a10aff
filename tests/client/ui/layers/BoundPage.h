#pragma once

#include "engine/input/Input.h"
#include "engine/render/Renderer.h"
#include "tests/client/ui/pages/Screens.h"

/// The page "Harbour", with its binder module and the game's own scripts for that. "red.png", "green.png" and
/// "blue.png" are pictures of 100 x 100.
class BoundPage : public Screens
{
protected:
    /// With these components on top and these children. `classes.Harbour` is its script, `open()` opens it, and `page`
    /// is the script's object from then on.
    void Begin(const std::string &aBindings, const std::string &aChildren, const std::string &aScript,
               const std::string &aModule = "return require('Framework.Binder')");

    /// On the screen: on the page, the middle is (0, 0).
    static Engine::Vector2 PlaceOf(Engine::Vector2 aPoint);
    Engine::Pixel Look(Engine::Vector2 aPoint);
    static void Press(Engine::Vector2 aPoint) { Tell(Engine::PointerChange::EKind::PRESSED, aPoint); }
    static void Release(Engine::Vector2 aPoint) { Tell(Engine::PointerChange::EKind::RELEASED, aPoint); }
    static void Click(Engine::Vector2 aPoint);
    /// What the labels of those paths say in the next picture, such as "'Coins', 'News/Count'"; in brackets what nobody
    /// sees.
    static std::string Say(const std::string &aPaths)
    {
        Run();
        Run("say(" + aPaths + ")");
        return Heard();
    }

private:
    static void Tell(Engine::PointerChange::EKind aKind, Engine::Vector2 aPoint);

    const std::unique_ptr<Engine::Surface> mSurface =
        Engine::Surface::Open({.Width = 270, .Height = 180, .Kind = Engine::Surface::EKind::OFF_SCREEN});
    const Engine::Renderer mRenderer{*mSurface};
};
