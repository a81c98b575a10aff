#pragma once

#include "client/ui/pages/UIProxy.h"
#include "engine/core/Preferences.h"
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
    /// The step that it waits for, from 0.
    size_t Next() const { return mNext; }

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
    /// The entry of a list that shows such a text.
    static Step ClickEntry(const std::string &aList, const std::string &aText)
    {
        return [=]
        {
            Engine::SceneObject *entry = FindEntry(aList, aText);
            if (!entry || !Quillmark::UI::UIProxy::Instance()->system->Enabled()) return false;
            Tap(MiddleOf(*entry));
            return true;
        };
    }
    /// With a finger, from the middle of a thing.
    static Step Drag(const std::string &aPath, const Engine::Vector2 &aBy)
    {
        return [=, from = Engine::Vector2(), frame = 0]() mutable
        {
            using enum Engine::PointerChange::EKind;
            constexpr int LAST = 5;
            if (frame == 0) from = MiddleOf(*Find(aPath));
            const Engine::Vector2 point = from + aBy * (float(std::min(frame, LAST)) / LAST);
            Engine::Input::Tell({frame == 0 ? PRESSED : frame <= LAST ? MOVED : RELEASED, 0, point});
            return frame++ > LAST;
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
    /// As a captain who has heard the story, needs no guide, and has reached all goals.
    static Step KnowTheGame()
    {
        return []
        {
            std::string goals;
            for (int32_t i = 0; i < 50; ++i) goals += "true,";
            Engine::Preferences::SetText("progress 10001",
                                         "{account={known={story=true,guide=true}},goals={reached={" + goals + "}}}");
            return true;
        };
    }
    /// On the login page.
    static Step SetSailAs(const std::string &aCaptain)
    {
        const std::string panel = "Main/LoginPage/Panel/";
        return InTurn({Click(panel + "Captain"), Wait(2), Write(aCaptain), Wait(2), Click(panel + "Sail")});
    }
    /// From the desk. It loads beside the frames, however many that takes.
    static Step OpenChart()
    {
        return InTurn({Click("Main/MainPage/Bottom/Chart"), [] { return Find("Chart/Land/Fleet") != nullptr; }});
    }
    /// All as one step.
    static Step InTurn(std::vector<Step> aSteps)
    {
        return [steps = std::move(aSteps), next = size_t(0)]() mutable
        {
            if (steps[next]()) ++next;
            return next == steps.size();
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
    /// Until an entry of a list that is in view reads so.
    static Step ReadEntry(const std::string &aList, const std::string &aText)
    {
        return [=] { return FindEntry(aList, aText) != nullptr; };
    }
    /// On the screen.
    static Engine::Vector2 MiddleOf(Engine::SceneObject &aObject)
    {
        const std::vector<Engine::Vector3> corners = aObject.MakeRect().Corners();
        return Engine::ScreenPoint::FromWorld((corners[0] + corners[2]) * 0.5f, Engine::Canvas::CameraAt(aObject));
    }
    /// On the game's pages, or else anywhere.
    static Engine::SceneObject *Find(const std::string &aPath)
    {
        Engine::SceneObject *object = Engine::SceneObject::Find("UIBaseRoot/Canvas/" + aPath);
        return object ? object : Engine::SceneObject::Find(aPath);
    }

private:
    static Engine::SceneObject *FindEntry(const std::string &aList, const std::string &aText)
    {
        Engine::SceneObject *list = Find(aList);
        if (!list) return nullptr;
        const auto *camera = Quillmark::UI::UIProxy::Instance()->GetUICamera();
        for (const auto *label : list->GetAllBelow<Engine::Label>())
            if (label->Text() == aText && Engine::ScreenPoint::IsIn(list->MakeRect(), MiddleOf(label->Owner()), camera))
                return &label->Owner();
        return nullptr;
    }
    void Play()
    {
        if (!IsDone() && mSteps[mNext]()) ++mNext;
    }

    std::vector<Step> mSteps;
    size_t mNext = 0;
    const Engine::Delegate<void()> mPlay = Engine::Bind(this, &Player::Play);
};
