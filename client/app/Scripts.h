#pragma once

#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Component.h"

/// Runs the game's application module: `onInit` and `start` once, `update` and `lateUpdate` every frame.
class Scripts : public Engine::Component
{
public:
    static constexpr const char *MODULE = "Game.LuaApp";

    /// `require` finds the game's sources by it.
    static Engine::LuaEnvironment::Loader Sources;

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    Engine::LuaEnvironment mLua;
    Engine::Delegate<void()> mStart;
    Engine::Delegate<void(float)> mUpdate, mLateUpdate;
};
