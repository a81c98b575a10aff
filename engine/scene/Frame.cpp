#include "engine/scene/Frame.h"

#include "engine/core/Describe.h"
#include "engine/core/MainThread.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/scene/FrameHooks.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Scene.h"

#include <array>
#include <atomic>
#include <map>
#include <ranges>

namespace Engine
{
static const auto phaseDescription =
    Describe<EPhase>("Engine.EPhase")
        .Members<EPhase::PHYSICS, EPhase::INPUT, EPhase::ANIMATION, EPhase::SOUND, EPhase::LAYOUT, EPhase::CLIPPING,
                 EPhase::BEFORE_DRAW, EPhase::DRAW>();
static const auto frameDescription =
    Describe<Frame>("Engine.Frame").Members<&Frame::On, &Frame::Off>().Defaults<&Frame::On>({0});
static const auto applicationDescription =
    Describe<Application>("Engine.Application")
        .Members<&Application::Quit, &Application::IsQuitting, &Application::OnLowMemory>()
        .Defaults<&Application::Quit>({0});

namespace
{
/// By its order. None is ever taken out: the phase may be at work.
using Work = std::map<int32_t, Delegate<void()>>;

Work &WorkOf(EPhase aPhase)
{
    // Other rooms may hang in their work before this file's own statics are there.
    static std::array<Work, size_t(EPhase::COUNT)> work;
    return work.at(size_t(aPhase));
}

void Run(EPhase aPhase)
{
    auto name = [aPhase] { return "a frame's " + std::string(ClassOf<EPhase>().Members[size_t(aPhase)].Name); };
    for (const auto &[order, work] : WorkOf(aPhase)) work.Each([&](auto &&aCall) { Guard(name, aCall); });
}

void StepPhysics()
{
    constexpr int MOST = 8; // the rest of a longer pause is let go, or ever more steps would make ever longer frames
    static double due = 0;
    due += Time::Delta();
    for (int step = 0; due + Time::TOLERANCE >= Time::FixedStep; ++step)
    {
        if (step == MOST)
        {
            due = 0;
            return;
        }
        due -= Time::FixedStep;
        FrameHooks::Step();
        Run(EPhase::PHYSICS);
    }
}

bool running = false;
std::atomic<bool> quitting = false;
std::atomic<int32_t> exitCode = 0;

/// Both free what has ended, which is safe only where no call is inside it.
void CheckOutsideFrames()
{
    if (running) throw std::logic_error("this can't be done inside a frame");
}
}

void Frame::On(EPhase aPhase, const Delegate<void()> &aWork, int32_t aOrder) { WorkOf(aPhase)[aOrder] += aWork; }

void Frame::Off(EPhase aPhase, const Delegate<void()> &aWork)
{
    for (auto &[order, work] : std::views::reverse(WorkOf(aPhase)))
    {
        work -= nullptr; // those whose targets have ended leave: that is no sign of having found it
        if (const Delegate<void()> before = work; !((work -= aWork) == before)) return;
    }
}

void Frame::Run(double aSeconds)
{
    CheckOutsideFrames();
    running = true;

    Time::Step(aSeconds);
    MainThread::Run();
    StepPhysics();
    Engine::Run(EPhase::INPUT);
    FrameHooks::Start();
    FrameHooks::Update();
    Routines::Run();
    Engine::Run(EPhase::ANIMATION);
    FrameHooks::LateUpdate();
    Objects::Sweep(); // what is gone is neither arranged nor drawn once more
    for (EPhase phase : {EPhase::SOUND, EPhase::LAYOUT, EPhase::CLIPPING, EPhase::BEFORE_DRAW, EPhase::DRAW})
        Engine::Run(phase);
    Routines::RunAtFrameEnd();
    Objects::Sweep();

    running = false;
}

Delegate<void()> Application::OnLowMemory;

void Application::Quit(int32_t aExitCode)
{
    exitCode = aExitCode;
    quitting = true;
}

bool Application::IsQuitting() { return quitting; }
int32_t Application::ExitCode() { return exitCode; }

void Application::Pause(bool aPaused)
{
    Tell<&Component::OnPause>(FindAll(ClassOf<Component>()), aPaused);
    if (aPaused) Preferences::Save();
}

void Application::Focus(bool aFocused) { Tell<&Component::OnFocus>(FindAll(ClassOf<Component>()), aFocused); }

void Application::LowMemory()
{
    Tell<&Component::OnLowMemory>(FindAll(ClassOf<Component>()));
    OnLowMemory.Each([](auto &&aCall) { Guard("a listener for low memory", aCall); });
}

void Application::End()
{
    CheckOutsideFrames();
    Tell<&Component::OnQuit>(FindAll(ClassOf<Component>()));
    Scene::EndAll();
    Objects::Sweep();
    Preferences::Save();
    quitting = false; // a system may begin the next game in the same process
    exitCode = 0;
}
}
