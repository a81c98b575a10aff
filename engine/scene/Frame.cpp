#include "engine/scene/Frame.h"

#include "engine/core/Describe.h"
#include "engine/core/MainThread.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/scene/FrameHooks.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <array>
#include <atomic>

namespace Engine
{
static const auto phaseDescription = []<size_t... I>(std::index_sequence<I...>)
{
    return Describe<EPhase>("Engine.EPhase").Members<EPhase(I)...>();
}
(std::make_index_sequence<size_t(EPhase::COUNT)>());
static const auto frameDescription = Describe<Frame>("Engine.Frame").Members<&Frame::On, &Frame::Off>();
static const auto applicationDescription =
    Describe<Application>("Engine.Application")
        .Members<&Application::Quit, &Application::IsQuitting, &Application::OnLowMemory>()
        .Defaults<&Application::Quit>({0});

namespace
{
Delegate<void()> &WorkOf(EPhase aPhase)
{
    // Other rooms may hang in their work before this file's own statics are there.
    static std::array<Delegate<void()>, size_t(EPhase::COUNT)> work;
    return work.at(size_t(aPhase));
}

void Run(EPhase aPhase)
{
    auto name = [aPhase] { return "a frame's " + std::string(ClassOf<EPhase>().Members[size_t(aPhase)].Name); };
    WorkOf(aPhase).Each([&](auto &&aCall) { Guard(name, aCall); });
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

/// A phase, or what the frame does by itself between phases.
struct FrameStep
{
    constexpr FrameStep(EPhase aPhase) : Phase(aPhase) {}
    constexpr FrameStep(void (*aWork)()) : Work(aWork) {}

    EPhase Phase = EPhase::COUNT;
    void (*Work)() = nullptr;
};

constexpr FrameStep STEPS[] = {
    &MainThread::Run,
    &StepPhysics, // runs `PHYSICS`, after each step
    EPhase::INPUT,          &FrameHooks::Start, &FrameHooks::Update,      &Routines::Run,
    EPhase::ANIMATION,      EPhase::FIGURES,    EPhase::SPRITES,          &FrameHooks::LateUpdate,
    EPhase::LISTS,
    &Objects::Sweep, // what is gone is neither arranged nor drawn once more
    EPhase::CAMERAS,        EPhase::SOUND,      EPhase::MOVIES,           EPhase::FOLLOWERS,
    EPhase::LAYOUT,         EPhase::PARTICLES,  EPhase::BEFORE_DRAW,      EPhase::PROBES,
    EPhase::DRAW,           EPhase::DRAWN,      &Routines::RunAtFrameEnd, &Objects::Sweep,
    &Preferences::EndFrame,
};
static_assert(std::ranges::count(STEPS, nullptr, &FrameStep::Work) == int(EPhase::COUNT) - 1,
              "each phase has its place here, but for that of physics");

bool running = false;
std::atomic<bool> quitting = false;
std::atomic<int32_t> exitCode = 0;

/// Both free what has ended, which is safe only where no call is inside it.
void CheckOutsideFrames()
{
    if (running) throw std::logic_error("this can't be done inside a frame");
}
}

void Frame::On(EPhase aPhase, const Delegate<void()> &aWork)
{
    if (!aWork) Console::MissFunction("Frame.On");
    WorkOf(aPhase) += aWork;
}
void Frame::Off(EPhase aPhase, const Delegate<void()> &aWork) { WorkOf(aPhase) -= aWork; }

void Frame::Run(double aSeconds)
{
    CheckOutsideFrames();
    running = true;

    Time::Step(aSeconds);
    for (const FrameStep &step : STEPS)
        if (step.Work) step.Work();
        else Engine::Run(step.Phase);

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
