#include "client/ui/input/LuaInputHelper.h"

#include "client/core/Log.h"
#include "client/ui/input/InputInterface.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"
#include "engine/scene/GameEnd.h"

using namespace Engine;

namespace Quillmark::GD::Lua
{
static const auto description = Describe<LuaInputHelper>("Quillmark.GD.Lua.LuaInputHelper")
                                    .Members<&LuaInputHelper::RegisterInput, &LuaInputHelper::Clear>();
static const bool registered = (GameEnd::On(EGameEnd::PARTS, &LuaInputHelper::Clear), true);

namespace
{
using Facade = InputInterface;
using Point = Facade::Point;

std::vector<std::function<void()>> removals; // one for each function that scripts have given

/// Passes the first of an event's arguments on to a script.
template <class... Args>
struct Passing
{
    Delegate<void(Args...)> Function;

    void operator()(Args... aArgs, const auto &...) const { Function(aArgs...); }
    bool IsGone() const { return Function.IsGone(); }
};

template <class Listener>
using Change = void (Facade::*)(const Listener &);

template <class... Args, class Listener>
void Take(const LuaTable &aTable, const char *aKey, Change<Listener> aAdd, Change<Listener> aRemove)
{
    const Passing<Args...> passing{aTable.Get<Delegate<void(Args...)>>(aKey)};
    if (!passing.Function)
    {
        if (aTable.Has(aKey)) Framework::Log::Warn("RegisterInput: " + std::string(aKey) + " is no function");
        return;
    }
    const Listener listener = passing;
    (Facade::Instance().*aAdd)(listener);
    removals.push_back([=] { (Facade::Instance().*aRemove)(listener); });
}
}

void LuaInputHelper::RegisterInput(const LuaTable &param)
{
    Take<int32_t, Point>(param, "dragBegin", &Facade::RegisterOnDragBegin, &Facade::UnRegisterOnDragBegin);
    Take<int32_t, Point, Point>(param, "dragMove", &Facade::RegisterOnDragMove, &Facade::UnRegisterOnDragMove);
    Take<int32_t, Point>(param, "dragEnd", &Facade::RegisterOnDragEnd, &Facade::UnRegisterOnDragEnd);
    Take<int32_t, Point, float>(param, "zoom", &Facade::RegisterOnZoomDoing, &Facade::UnRegisterOnZoomDoing);
    Take<int32_t, Point>(param, "clickDown", &Facade::RegisterClickDown, &Facade::UnRegisterClickDown);
    Take<int32_t, Point>(param, "clickUp", &Facade::RegisterClickUp, &Facade::UnRegisterClickUp);
    Take<int32_t, Point>(param, "click", &Facade::RegisterOnClick, &Facade::UnRegisterOnClick);
    Take<int32_t, Point, bool>(param, "freeClickUp", &Facade::RegisterFreeClickUp, &Facade::UnRegisterFreeClickUp);
    Take<int32_t, Point, bool>(param, "freeDragBegin", &Facade::RegisterOnFreeDragBegin,
                               &Facade::UnRegisterOnFreeDragBegin);
    Take<int32_t, Point, Point, bool>(param, "freeDragMove", &Facade::RegisterOnFreeDragMove,
                                      &Facade::UnRegisterOnFreeDragMove);
    Take<int32_t, Point, bool>(param, "freeDragEnd", &Facade::RegisterOnFreeDragEnd, &Facade::UnRegisterOnFreeDragEnd);
    Take<int32_t, Point, bool>(param, "freeClickDown", &Facade::RegisterOnFreeClickDown,
                               &Facade::UnRegisterOnFreeClickDown);
}

void LuaInputHelper::Clear()
{
    for (const auto &remove : std::exchange(removals, {})) remove();
}

void LuaInputHelper::SetMultiTouchEnabled(bool enable) { Input::MultiTouch = enable; }
}
