#include "client/app/Scripts.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;

static const auto description = Describe<Scripts, Component>("Vesper.Scripts");

LuaEnvironment::Loader Scripts::Sources;

void Scripts::OnCreate()
{
    mLua.AddLoader(Sources);
    const auto require = mLua.Globals().Get<Delegate<Value(std::string)>>("require");
    LuaTable app; // stays empty if the module gives none: a script may do all there is to do by itself
    require(MODULE).To(TypeOf<LuaTable>(), &app);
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
