#pragma once

#include "engine/lua/LuaEnvironment.h"
#include "tests/engine/ui/Desk.h"

/// A desk of 400 x 400 pixels with the game's Lua state.
class ScriptDesk : public Desk
{
protected:
    ScriptDesk();
    ~ScriptDesk() override;

    static Engine::LuaEnvironment &Lua();
    static void Run(const std::string &aScript) { Lua().Run(aScript, "test"); }
    /// Copies an object template to the canvas, where scripts know its component of that class by that name.
    Engine::SceneObject *AddFor(const std::string &aName, const std::string &aJson, const std::string &aClass);
    /// Lets the game run, frame by frame.
    static void Pass(double aSeconds);
};
