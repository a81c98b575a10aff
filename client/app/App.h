#pragma once

#include "client/app/AppHost.h"
#include "client/app/InputEvent.h"
#include "engine/ui/EventSystem.h"

namespace Quillmark::Game
{
/// The older host, for the games that use it. It starts the game at once and leaves the platform to the scripts, tells
/// them what players do with the screen, and restarts by another scene. Templates and scripts also know it as
/// `Quillmark.Public.App`.
class App : public Vesper::AppHost
{
public:
    using ActionVoid = Framework::LuaIntegration::ActionVoid;

    static App *Instance() { return dynamic_cast<App *>(AppHost::Instance()); }

    Engine::Ref<InputEvent> Input;
    /// Locks the game for the player: no page reacts, nor does anybody hear of `Input`.
    void LockInput(bool aLock);
    bool IsLockedInput() const { return mEvents && mEvents->IsLocked(); }

    /// Ends the game, and starts it anew in the scene "Reset", or in place if the package has none.
    void ResetToLaunch();
    /// Restarts the game in the next frame, and once, however often this was called until then.
    void ResetToLaunchDelayed();
    /// Ends the game in the next frame, whatever is still being loaded, and opens that scene. No script runs until a
    /// scene brings a host.
    void ResetToEmpty();
    void RestartGame() override { ResetToLaunch(); }

    // The steps of these.
    /// Forgets what was loaded, and then calls back.
    void ResetEnv(const ActionVoid &aCallback);
    void ReleaseEnvRes();
    /// The scripts' `onDestroy`, once.
    void ClearLuaDelegate();

    void ReleaseMemory(bool aIncludeHideUI) override;

    /// What is logged of an exception that nobody has caught and that ends the program. For any thread.
    static std::string GetExceptionMsg(const std::exception *ex);
    static void DefaultExceptionHandler(const std::string &aSender, const std::exception &aError);

    void OnCreate() override;
    /// Starts the game, a moment later.
    void Init() override;
    void OnLateUpdate() override;
    void OnPause(bool aPaused) override;
    void OnQuit() override;

private:
    void EndGame() override;
    void Initialize();
    void FindEvents();
    void Leave();

    Engine::Ref<Engine::EventSystem> mEvents;
    bool mIsLeaving = false, mStartsAnew = true;
};
}
