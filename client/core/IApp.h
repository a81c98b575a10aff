#pragma once

#include <cstdint>
#include <string>

namespace Quillmark
{
/// What the client's parts ask of the app that runs the game. Where there is none, nothing comes of it.
class IApp
{
public:
    virtual ~IApp() = default;

    static IApp &Current();
    /// Runs the game from now on, or no longer.
    static void Enter(IApp &aApp) { sCurrent = &aApp; }
    static void Leave(const IApp &aApp);

    /// Starts the game: its resources are there.
    virtual void Init() {}
    /// Ends the game and starts it anew, without leaving the app.
    virtual void RestartGame() {}
    /// The platform is ready.
    virtual void SDKInitializationComplete() {}
    virtual void MemoryWarningReceived() {}
    virtual void ReleaseMemory(bool /*aCompacting*/) {}
    /// Calls the script's function for events; nothing while there is none.
    virtual void DispatchToLuaString(const std::string & /*aEventName*/, const std::string & /*aValue*/) {}

    /// Milliseconds that the scripts' last update took.
    virtual int32_t LuaUpdateTime() const { return 0; }
    /// How often memory was given back since the game started.
    virtual int32_t MemoryReleases() const { return 0; }

private:
    static IApp *sCurrent;
};
}
