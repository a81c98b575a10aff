/*
 * Runs Lua scripts in a LuaEnvironment against the scene, then checks from C++ what they left
 * behind. Within a script, assert stops it at the first wrong answer; what must outlast the script
 * goes into Lua globals or into the scene's components. The C++ half runs a frame, raises the
 * sailors' events and compares counters and globals. That order matters, as delayed calls need the
 * frame before their effects can be read.
 */
#include "Recorder.h"
#include "Sailor.h"

#include "engine/lua/LuaEnvironment.h"

using namespace Engine;

namespace
{
using Scripts = SceneTest;
}

TEST_F(Scripts, BuildAndMoveSceneObjects)
{
    // Holds the globals late, copy and heard, which the script sets without "local" so that the
    // later Run and Globals calls can still read them.
    LuaEnvironment lua;
    lua.Run(R"lua(
        local ship = Engine.SceneObject("Ship")
        ship.Transform.Position = Engine.Vector3(1, 2, 3)
        local deck = Engine.SceneObject("Deck", ship.Transform)
        assert(deck.Transform.Parent == ship.Transform and deck.Transform.Position == Engine.Vector3(1, 2, 3))

        local sailor = deck:Add(Test.Sailor)
        sailor.Speed = 4
        assert(sailor.Owner == deck and sailor.Name == "Deck")
        assert(deck:Get(Test.Sailor) == sailor and deck:Get("Test.Recorder") == nil)
        assert(ship:GetBelow(Engine.Component) == ship.Transform and #ship:GetAllBelow(Test.Sailor) == 1)
        assert(deck:GetAbove(Engine.Transform) == deck.Transform)
        assert(Engine.SceneObject.Find("Ship/Deck") == deck and #Engine.Scene.FindAll(Test.Sailor) == 1)
        assert(deck:Send("Rest", 3) and deck:Send("Wave") and not deck:Send("Fly"))

        local function hear(port) heard = (heard or 0) + port end
        sailor.Arrived:Add(hear)
        sailor.Arrived:Add(hear)
        sailor.Arrived:Remove(hear)

        copy = Engine.SceneObject.Copy(ship)
        copy.Name, copy.Active, copy.Layer = "Boat", false, 5
        assert(not copy.IsActiveInScene)
        copy.Transform:SetParent(ship.Transform, false)
        assert(copy.Transform.LocalPosition == Engine.Vector3(1, 2, 3) and ship.Transform.ChildCount == 2)

        for i, child in ipairs(ship.Transform.Children) do assert(child == (i == 1 and deck or copy).Transform) end
        assert(#deck.Components == 2 and Engine.Scene.Active().Roots[1] == ship.Transform)

        local place = copy.Transform
        local rect = copy:MakeRect()
        rect.AnchorMin, place.OffsetMax = Engine.Vector2(0, 0), Engine.Vector2(5, 5)
        assert(copy.Transform == rect and place == rect and #rect:Corners() == 4)

        copy:Destroy()
        Engine.SceneObject("Buoy"):DestroyNow()
        assert(copy.Name == "Boat" and Engine.SceneObject.Find("Buoy") == nil)

        sailor:CallLater(function() late = true end, 0.1)
        sailor:CallLater("Wave", 0.1)
        local ok, message = pcall(ship.Add, ship, Engine.Vector3)
        assert(not ok and message:find("Engine.Vector3 can't be added"), message)
    )lua",
            "build");
    // Lets the two calls of 0.1 s come due and completes the Destroy of copy, whose name the
    // script could still read right after asking for it.
    Frame::Run(0.1);
    lua.Run("assert(late and not pcall(function() return copy.Name end))", "check");
    const auto *sailor = SceneObject::Find("Deck")->Get<Sailor>();
    // The script added hear twice and removed it once, so one listener is left: raising 3 gives 0
    // + 3, not 6.
    sailor->Arrived.Raise(3);
    EXPECT_EQ(lua.Globals().Get<int>("heard"), 3);
    EXPECT_EQ(sailor->Speed, 4);
    EXPECT_EQ(sailor->Rested, 3);
    // One wave came from Send, the other from CallLater.
    EXPECT_EQ(sailor->Waves, 2);
    lua.Run("Engine.Scene.Load('Sea', function() Engine.SceneObject('Island') end)", "load");
    EXPECT_EQ(SceneObject::Find("Ship"), nullptr);
    EXPECT_TRUE(SceneObject::Find("Island"));
}

TEST_F(Scripts, SetEventsToOthers)
{
    LuaEnvironment lua;
    lua.Run(R"lua(
        heard = ""
        local function sailor(name)
            local new = Engine.SceneObject(name):Add(Test.Sailor)
            new.Arrived:Add(function() heard = heard .. name end)
            return new
        end
        local ada, bo = sailor("Ada"), sailor("Bo")
        ada.Arrived = bo.Arrived
        ada.Arrived:Add(function(port) heard = heard .. port end)
        bo.Arrived = bo.Arrived
        bo.Anything = bo.Arrived    -- wherever a script keeps it, it is that event
        bo.Anything:Add(function() heard = heard .. "!" end)
        local done, why = pcall(function() bo.Left = bo.Arrived end)
        assert(not done and why:find("Left must be an Engine.Event of the same arguments"), why)
        Engine.SceneObject.Copy(bo.Owner).Name = "Twin"
    )lua",
            "events");
    // Ada's own listener went when Bo's were assigned, and the one added afterwards is Ada's
    // alone, so Ada gives "Bo7". Bo keeps its listener through the assignment to itself and gives
    // "Bo!". Twin adds nothing, as the script's listeners don't go along with a copy.
    for (const char *name : {"Ada", "Bo", "Twin"}) SceneObject::Find(name)->Get<Sailor>()->Arrived.Raise(7);
    EXPECT_EQ(lua.Globals().Get<std::string>("heard"), "Bo7Bo!");
}
