/*
 * Passes the engine's frame and quit calls on to code that is no component. Each call goes through
 * a copy of the handler list, so a handler may add or remove others meanwhile.
 */
#include "client/core/MainLoop.h"

#include "client/core/Log.h"
#include "client/core/SingletonMono.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;

namespace Quillmark::Framework
{
static const auto description = Describe<MainLoop, Component>("Quillmark.Framework.MainLoop");

Handlers<void(float)> MainLoop::OnUpdateEvent;
Handlers<void()> MainLoop::OnAppExit;
Ref<MainLoop> MainLoop::sInstance;

MainLoop *MainLoop::Instance()
{
    // The result can be dropped because `OnCreate` sets `sInstance`.
    if (!sInstance) MakeOnly(ClassOf<MainLoop>());
    return sInstance.Get();
}

void MainLoop::OnCreate()
{
    sInstance = this;
    Log::Info("MainLoop initialized");
}

void MainLoop::OnUpdate()
{
    OnUpdateEvent.List().Each([](auto &&aCall) { Guard("a handler of the main loop", aCall); }, Time::Delta());
}

void MainLoop::OnQuit()
{
    OnAppExit.List().Each([](auto &&aCall) { Guard("a handler of the app's end", aCall); });
}
}
