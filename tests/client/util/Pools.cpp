/*
 * Checks that pooled objects and lists come back reset and are never out twice at once, also with
 * several threads, and that pool marks work on scene objects from C++ and Lua. The pools are
 * reached through static calls, so what one test returns can turn up in a later one. The last test
 * also sets a global recycler, which it has to take away again.
 */
#include "client/util/Extension.h"
#include "client/util/Flags.h"
#include "client/util/GoCall.h"
#include "client/util/GoMask.h"
#include "client/util/ListPool.h"
#include "client/util/TypedPool.h"

#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include "support/Console.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Quillmark::Pool;
using Engine::SceneObject;
using Engine::Value;

namespace
{
// Recycle gives the object itself back through shared_from_this, so a Buoy must already be owned
// by a shared_ptr.
struct Buoy : IPoolObject, std::enable_shared_from_this<Buoy>
{
    void OnCreate(const Value &aState) override { State = aState; }
    void OnRecycle(const Value &aState) override
    {
        // Throws before State is cleared, so a failed return changes nothing in the object.
        if (aState == Value("stuck")) throw std::runtime_error("stuck");
        State = {};
    }
    void Recycle(const Value &aState) override { TypedPool<Buoy>::Recycle(shared_from_this(), aState); }

    Value State;
};
}

TEST(Pools, HandOutEachObjectOnce)
{
    const auto first = TypedPool<Buoy>::Create(1), second = TypedPool<Buoy>::Create();
    EXPECT_EQ(first->State, Value(1));
    EXPECT_THROW(first->Recycle("stuck"), std::runtime_error); // it stays out
    first->Recycle({});
    second->Recycle({});
    {
        const ExpectedLine line("given back to its pool twice");
        first->Recycle({});
    }
    // The last one returned comes out first: second, then first. The third Create must make
    // another, which shows that the repeated return didn't put first in twice.
    EXPECT_EQ(TypedPool<Buoy>::Create(2), second);
    EXPECT_EQ(TypedPool<Buoy>::Create(), first);
    EXPECT_NE(TypedPool<Buoy>::Create(), first);
}

TEST(Pools, ServeAllThreads)
{
    // A jthread joins when it is destroyed, so the test waits for all four at its end.
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back(
            [thread]
            {
                for (int i = 0; i < 2000; ++i)
                {
                    const auto buoy = TypedPool<Buoy>::Create(thread);
                    auto list = ListPool<int>::Get();
                    EXPECT_EQ(list->Count(), 0);
                    list->Add(thread);
                    // Would fail if another thread had been given the same buoy in the meantime.
                    EXPECT_EQ(buoy->State, Value(thread));
                    buoy->Recycle({});
                    ListPool<int>::Release(std::move(list));
                }
            });
}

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

        -- A nil key would end the loop too early.
        local ports = Quillmark.Generic.CDictionary()
        ports:Add(ship, 1)
        ports:Add("Goa", 2)
        local fleet = Quillmark.Generic.CHashSet()
        fleet:Add(ship)
        ship:DestroyNow()
        for key, value in pairs(ports) do seen = key .. value end
        assert(ports:Remove(ship) and fleet:Remove(ship) and fleet.Count == 0 and not fleet:Contains(nil))
    )lua",
            "marks");
    // Only call:Recycle(1) gets to the recycler, which joins the name "Ship" and the state 1. The
    // mask's own OnCreate and OnRecycle leave no trace there.
    EXPECT_EQ(recycled, "Ship1");
    EXPECT_EQ(lua.Globals().Get<std::string>("seen"), "Goa2");

    SceneObject *boat = SceneObject::Make("Boat");
    auto *call = boat->Add<GoCall>();
    Engine::DestroyNow(boat);
    // The boat is destroyed by now, so this must not reach the recycler, and the text stays as it
    // was.
    call->Recycle({});
    EXPECT_EQ(recycled, "Ship1");
    // The recycler refers to the local text, so it must be gone before the test returns.
    Extension::SceneObjectRecycler = {};
    Engine::Objects::Sweep();
}
