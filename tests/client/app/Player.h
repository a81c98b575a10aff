#pragma once

#include "client/ui/pages/UIProxy.h"
#include "engine/input/Input.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScreenPoint.h"

/// Plays the game in its frames: each step waits until it can be done.
class Player
{
public:
    using Step = std::function<bool()>; // true once it is done
    explicit Player(std::vector<Step> aSteps) : mSteps(std::move(aSteps))
    {
        Engine::Frame::On(Engine::EPhase::ANIMATION, mPlay);
    }
    ~Player() { Engine::Frame::Off(Engine::EPhase::ANIMATION, mPlay); }

    bool IsDone() const { return mNext == mSteps.size(); }

    /// A thing on a page that can be clicked, as nothing moves.
    static Step Click(const std::string &aPath)
    {
        return [=]
        {
            Engine::SceneObject *object = Find(aPath);
            const auto *proxy = Quillmark::UI::UIProxy::Instance();
            if (!object || !proxy->system->Enabled()) return false;
            Tap(MiddleOf(*object));
            return true;
        };
    }
    static void Tap(const Engine::Vector2 &aPoint)
    {
        Engine::Input::Tell({Engine::PointerChange::EKind::PRESSED, 0, aPoint});
        Engine::Input::Tell({Engine::PointerChange::EKind::RELEASED, 0, aPoint});
    }
    static Step Write(const std::string &aText)
    {
        return [=]
        {
            Engine::Input::Tell(Engine::Stroke{.Text = aText});
            return true;
        };
    }
    static Step Wait(int32_t aFrames)
    {
        return [left = aFrames]() mutable { return --left < 0; };
    }
    /// Until a label reads so.
    static Step Read(const std::string &aPath, const std::string &aText)
    {
        return [=] { return Find(aPath) && Find(aPath)->Get<Engine::Label>()->Text() == aText; };
    }
    /// On the screen.
    static Engine::Vector2 MiddleOf(Engine::SceneObject &aObject)
    {
        const std::vector<Engine::Vector3> corners = aObject.MakeRect().Corners();
        return Engine::ScreenPoint::FromWorld((corners[0] + corners[2]) * 0.5f,
                                              Quillmark::UI::UIProxy::Instance()->GetUICamera());
    }
    /// On the game's pages, or else anywhere.
    static Engine::SceneObject *Find(const std::string &aPath)
    {
        Engine::SceneObject *object = Engine::SceneObject::Find("UIBaseRoot/Canvas/" + aPath);
        return object ? object : Engine::SceneObject::Find(aPath);
    }

private:
    void Play()
    {
        if (!IsDone() && mSteps[mNext]()) ++mNext;
    }

    std::vector<Step> mSteps;
    size_t mNext = 0;
    const Engine::Delegate<void()> mPlay = Engine::Bind(this, &Player::Play);
};
