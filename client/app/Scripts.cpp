#include "client/app/Scripts.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;

static const auto description = Describe<Scripts, Component>("Vesper.Scripts");

LuaEnvironment::Loader Scripts::Sources;

void Scripts::OnCreate()
{
    mLua.AddLoader(Sources);
    const auto require = mLua.Globals().Get<Delegate<LuaTable(std::string)>>("require");
    const LuaTable app = require(MODULE);
    mUpdate = app.Get<Delegate<void(float)>>("update");
    mLateUpdate = app.Get<Delegate<void(float)>>("lateUpdate");
    mStart = app.Get<Delegate<void()>>("start");
    app.Get<Delegate<void()>>("onInit")();
}

void Scripts::OnStart() { mStart(); }

void Scripts::OnUpdate() { mUpdate(Time::Delta()); }

void Scripts::OnLateUpdate()
{
    mLateUpdate(Time::Delta());
    mLua.Tick();
}
