#include "client/gamecode/Pools.h"

#include "client/assets/instances/GoMask.h"
#include "client/gamecode/Extension.h"
#include "client/gamecode/GoCall.h"
#include "engine/lua/LuaEnvironment.h"

#include <gtest/gtest.h>

using namespace Quillmark::Pool;
using Engine::SceneObject;
using Engine::Value;

TEST(Pools, ClearListsAndKeepTheirRoom)
{
    auto list = ListPool<std::string>::Get();
    const auto *address = list.get();
    list->Add("a");
    ListPool<std::string>::Release(std::move(list));
    list = ListPool<std::string>::Get();
    EXPECT_EQ(list.get(), address);
    EXPECT_EQ(list->Count(), 0);
    EXPECT_EQ(list->Item(0), "");
}

TEST(Pools, MarkSceneObjects)
{
    EXPECT_TRUE(Flags::IsPermanent(3) && Flags::DestroyOnRecycle(3) && !Flags::DestroyOnRecycle(1));

    std::string recycled;
    Extension::SceneObjectRecycler = [&](SceneObject *aObject, const Value &aState)
    { recycled += aObject->Name() + aState.ToText(); };
    Engine::LuaEnvironment lua;
    lua.Run(R"lua(
        ship = Engine.SceneObject("Ship")
        local mask = ship:Add(Quillmark.Pool.GoMask)
        mask.IsInPool, mask.Key = true, "ships"
        mask:OnCreate(nil)
        mask:OnRecycle("state")
        call = ship:Add(Quillmark.Pool.GoCall)
        call.HasMask = true
        assert(call.HasMask and mask.Key == "ships")
        call:Recycle(1)
        ship:DestroyNow()
    )lua",
            "marks");
    EXPECT_EQ(recycled, "Ship1");

    SceneObject *boat = SceneObject::Make("Boat");
    auto *call = boat->Add<GoCall>();
    Engine::DestroyNow(boat);
    call->Recycle({});
    EXPECT_EQ(recycled, "Ship1");
    Extension::SceneObjectRecycler = {};
    Engine::Objects::Sweep();
}
