/*
 * Hosts the client's game: it starts it, passes pauses and the end on to the scripts, and takes it
 * down for a new start. Init puts off Initialize, which sets the frame rate, finds the event
 * system and begins the game. ResetToLaunch clears the managers through ResetEnv before Leave,
 * while ResetToEmpty posts Leave directly. Leave ends the game, loads the reset scene and settles
 * which host goes on, by the flag that the last reset has set. Exceptions that leave their thread
 * are logged here too.
 */
#include "client/app/App.h"

#include "client/assets/AssetMgr.h"
#include "client/audio/AudioMgr.h"
#include "client/config/AppConfig.h"
#include "client/config/QMConfig.h"
#include "client/core/LocalTime.h"
#include "client/core/LogFile.h"
#include "client/core/Memory.h"
#include "client/core/Timer.h"
#include "client/objects/EngineExtension.h"
#include "client/objects/ParallelTransPlace.h"
#include "client/ui/pages/UIProxy.h"
#include "client/world/fog/MistyLogic.h"
#include "engine/assets/AssetBundle.h"
#include "engine/core/Describe.h"
#include "engine/core/Device.h"
#include "engine/core/FunctionNames.h"
#include "engine/core/MainThread.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

#include <exception>

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::Config::AppConfig;
using Quillmark::UI::UIProxy;

namespace Quillmark::Game
{
static const auto description =
    Describe<App, Vesper::AppHost>("Quillmark.Game.App")
        .Members<&App::Input, &App::LockInput, &App::IsLockedInput, &App::ResetToLaunch, &App::ResetToLaunchDelayed,
                 &App::ResetToEmpty, &App::ResetEnv, &App::ReleaseEnvRes, &App::ClearLuaDelegate>()
        .Property<&App::Instance>()
        .AlsoNamed("Quillmark.Public.App");

namespace
{
constexpr const char *RESET_SCENE = "Resources/Reset.scene";

// The handler that was set before ours. OnTerminate hands over to it in the end.
std::terminate_handler endProgram = nullptr;

// An exception_ptr doesn't show what it holds, so it is thrown again here to be caught by its
// class.
void Tell(const std::exception_ptr &aError)
{
    try
    {
        std::rethrow_exception(aError);
    }
    catch (const std::exception &error)
    {
        App::DefaultExceptionHandler(MainThread::IsCurrent() ? "the main thread" : "another thread", error);
    }
    catch (...) // an exception of no known class tells nothing
    {
    }
}

/// An exception has left its thread. What comes after this is the system's affair, a core dump among it.
void OnTerminate()
{
    static std::atomic_flag isTold; // another thread may fail meanwhile, or this very function
    // Null if the program ends without an exception at work, and then there is nothing to tell.
    const std::exception_ptr error = std::current_exception();
    if (error && !Application::IsQuitting() && !isTold.test_and_set()) Tell(error);
    endProgram();
}
}

void App::OnCreate()
{
    AppHost::OnCreate();
    if (!Enabled()) return;
    Log::Info("App Start. Type:" + Log::VersionType +
              " debugHostcode:False, debugBuild:" + (Device::IsDevelopment() ? "True" : "False"));
    // Set once, though hosts come and go. A second call would return OnTerminate itself, which
    // would then call itself without end.
    if (!endProgram) endProgram = std::set_terminate(&OnTerminate);
    Input = Owner().Add<InputEvent>();
}

void App::Init()
{
    // If Init is called again before the delay is over, the earlier start is dropped and
    // Initialize runs once.
    Stop(mStarting);
    mStarting = CallLater(Bind(this, &App::Initialize), Time::FixedStep);
}

void App::Initialize()
{
    Log::Info("App Initialize");
    const int32_t wanted = AppConfig::Get<&AppConfig::StartConf>().TargetFramerate; // an earlier game may have set it
    // The first positive rate wins: 0 in AppConfig and 30 in QMConfig give 30. If neither is
    // positive, the present rate stays.
    const int32_t rate = wanted > 0 ? wanted : QMConfig::StartConf->TargetFramerate;
    if (rate > 0) Time::TargetFrameRate = rate;
    FindEvents();
    BeginParts();
    mInited = true;
    BeginGame();
}

// Takes the event system of the child object, or the current one if there is no such child. A
// child that lacks the component leads to a new one as well.
void App::FindEvents()
{
    const Engine::Transform *child = EngineExtension::FindChecked(Owner(), "EventSystem");
    mEvents = child ? child->Owner().Get<EventSystem>() : EventSystem::Current();
    if (!mEvents) mEvents = Owner().Add<EventSystem>(); // without one, no page reacts
    UIProxy *screens = UIProxy::Instance();
    if (screens && !screens->system) screens->system = mEvents; // the pages' own ended with the last scene
}

void App::OnLateUpdate() { ParallelTransPlace::LateUpdate(); } // scripts aren't called a second time here

void App::OnPause(bool aPaused)
{
    Log::Info(aPaused ? "Application will parse" : "Application resumed");
    if (aPaused) LogFile::FlushToFile(); // the system may end what is paused, without a word
    DispatchToLuaInt(aPaused ? "GameEvent.Event.Application.Onparse" : "GameEvent.Event.Application.Resumed", 0);
}

// Locks both the pages' events and the game's own input. Either may still be null, as Input is
// made in OnCreate and mEvents is found in Initialize.
void App::LockInput(bool aLock)
{
    if (mEvents) mEvents->SetLocked(aLock);
    if (Input) Input->LockInput = aLock;
}

void App::ReleaseMemory(bool)
{
    Log::Info("ReleaseMemory");
    ++releaseMemoryTime;
    RealReleaseMemory(false);
    Start(CollectMemory(false));
}

void App::ResetToLaunchDelayed() { CallLater(Bind(this, &App::ResetToLaunch), 0); }

void App::ResetToLaunch()
{
    Log::Info("ResetToLaunch");
    mStartsAnew = true;
    // A second call during a reset sets the flag above and no more, so the managers aren't reset
    // twice. Leave opens the way again.
    if (!std::exchange(mIsLeaving, true)) ResetEnv(Bind(this, &App::Leave));
}

void App::ResetToEmpty()
{
    Log::Info("ResetToEmpty");
    mStartsAnew = false;
    MainThread::Post(Delegate<void()>(Bind(this, &App::Leave))); // the pages close once no script is at work
}

// The callback is captured by value, so it doesn't depend on the caller's object if the reset ends
// after this method has returned. It runs last, so timers that it sets aren't cleared with the old
// ones.
void App::ResetEnv(const ActionVoid &aCallback)
{
    AssetMgr::Instance->Reset(
        [aCallback]
        {
            Shared::AudioMgr::Instance().OnDestory();
            Adventure::MistyLogic::Instance().Dispose();
            AppConfig::Refresh();
            Timer::Clear();
            aCallback();
        });
}

void App::Leave()
{
    mIsLeaving = false;
    ReleaseEnvRes();
    Guard("the game ends where it is", [] { AssetBundle::LoadScene(RESET_SCENE); });
    // A host of that scene starts by itself. This one has ended with its own scene, unless that is still there.
    const AppHost *host = AppHost::Instance();
    // With the host still in place, it either goes or begins again. If the scene has brought
    // another host, none of the three cases applies and that one carries on. With no host left, a
    // new one is made only for a new start.
    if (host == this && !mStartsAnew) Destroy(this);
    else if (host == this) BeginAgain();
    else if (!host && mStartsAnew) SceneObject::Make("App")->Add<App>();
}

void App::ReleaseEnvRes()
{
    // A lock that the ending game has left would otherwise hold in the next one, if this host
    // begins again.
    LockInput(false);
    if (Input) Input->Clear();
    EndGame();
}

void App::EndGame()
{
    // The scripts hear of the end before the base class ends the game.
    ClearLuaDelegate();
    AppHost::EndGame();
}

void App::ClearLuaDelegate()
{
    // The member is emptied before the call, so onDestroy can't be reached through it a second
    // time, neither by a script that resets again nor by EndGame after OnQuit. The local copy
    // holds the table during the call.
    const LuaTable app = std::exchange(mLuaAppTable, {});
    Guard("LuaApp.onDestroy", app.Get<ActionVoid>("onDestroy"));
}

void App::OnQuit()
{
    Log::Info("OnQuit");
    // "quit" comes first, because ClearLuaDelegate takes the table away.
    Guard("LuaApp.quit", mLuaAppTable.Get<ActionVoid>("quit"));
    ClearLuaDelegate();
    AppHost::OnQuit();
}

std::string App::GetExceptionMsg(const std::exception *ex)
{
    if (!ex) return "null exception.";
    const std::string type = ReadableName(typeid(*ex).name());
    // Keeps the class name without its namespaces: "Engine::Error" becomes "Error". Without a
    // colon rfind gives npos, and npos + 1 is 0, so the whole name stays.
    return "Exception Begin\n[Time]:" + LocalTime("%x %X") + "\n[Type]:" + type.substr(type.rfind(':') + 1) +
           "\n[Message]:" + ex->what() + "\n[StackTrace]:" + Console::StackTrace() + "\nException End\n";
}

void App::DefaultExceptionHandler(const std::string &aSender, const std::exception &aError)
{
    const std::string text = "Unhandled exception from: " + aSender + ":\n" + GetExceptionMsg(&aError);
    Log::Fatal(text);
    if (MainThread::IsCurrent()) LogFile::FlushToFile();
    else LogFile::WriteLast(Log::Line(Log::LogLevel::Fatal, text)); // the file takes the main thread's lines alone
}
}
