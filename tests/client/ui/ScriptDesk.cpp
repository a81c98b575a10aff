/*
 * Sets up a desk with a fresh Lua state for each test and takes both down again.
 */
#include "ScriptDesk.h"

#include "client/lua/LuaGlobalState.h"
#include "engine/core/Time.h"
#include "engine/scene/Scene.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

ScriptDesk::ScriptDesk()
{
    mSurface->Resize(400, 400);
    // Must be in place before Init, which then gets empty bytes for its script.
    LuaGlobalState::LoadLua = [](const std::string &) { return Bytes(); };
    LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
}

ScriptDesk::~ScriptDesk()
{
    Time::Scale = 1;
    // Objects go before the Lua state, because their end may still call Lua callbacks.
    Scene::EndAll();
    Objects::Sweep();
    LuaGlobalState::Instance().Destroy();
}

LuaEnvironment &ScriptDesk::Lua() { return *LuaGlobalState::Instance().LuaEnv(); }

SceneObject *ScriptDesk::AddFor(const std::string &aName, const std::string &aJson, const std::string &aClass)
{
    SceneObject *object = Add(aJson);
    const Class *type = Class::Named(aClass);
    Lua().Globals().Set(aName, type ? object->Get(*type) : nullptr);
    return object;
}

void ScriptDesk::Pass(double aSeconds)
{
    // Whole frames only: 0.05 seconds take three.
    for (double left = aSeconds; left > 0; left -= 0.02) Frame::Run(0.02);
}
