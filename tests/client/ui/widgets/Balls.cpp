/*
 * Drops a ball through a trigger onto a floor, all of it built in Lua, and checks which callbacks
 * scripts hear and in what order. The handlers append to the Lua global `heard`; `Heard` runs
 * frames, returns that text and empties it, so an expected string holds just what happened since
 * the last call.
 */
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Scene.h"
#include "tests/engine/ui/Desk.h"

using namespace Engine;

namespace
{
class Balls : public Desk
{
protected:
    Balls()
    {
        // `make` adds a mark only if it is given a kind, so the floor has none and reaches the
        // callbacks as nil. The objects are Lua globals, which is how later scripts get at `ball`
        // and `mark`.
        Run(R"lua(
            heard = ""
            function hear(...) heard = heard .. table.concat({...}, " ") .. "; " end
            function make(name, x, y, shape, kind)
                local object = Engine.SceneObject(name)
                object.Transform.Position = Engine.Vector3(x, y, 0)
                object:Add(shape)
                if not kind then return object end
                local mark = object:Add(Quillmark.UI.ReboundBallCompnent)
                mark.targetType, mark.targetId = kind, kind * 10
                return object, mark
            end
            floor = make("floor", 0, 0, Engine.FlatBox)
            floor.Transform.LocalScale = Engine.Vector3(100, 1, 1)
            ball, mark = make("ball", 0, 5, Engine.FlatCircle, 1)
            ball:Add(Engine.FlatBody))lua");
    }
    void Run(const std::string &aScript) { mLua.Run(aScript, "test"); }
    std::string Heard(double aSeconds)
    {
        for (double time = 0; time < aSeconds; time += 0.02) Frame::Run(0.02);
        const auto heard = mLua.Globals().Get<std::string>("heard");
        Run("heard = ''");
        return heard;
    }

    LuaEnvironment mLua;
};
}

TEST_F(Balls, TellScriptsWhatTheyMeet)
{
    // The second enter handler takes the place of the first, so "replaced" is not heard. The ring
    // is of kind 2 and so has the id 2 * 10 = 20, while its own exit handler is told the ball's
    // kind, 1.
    Run(R"lua(
        ring, ringMark = make("ring", 0, 3, Engine.FlatBox, 2)
        ring:Get(Engine.FlatCollider).IsTrigger = true
        mark:SetTriggerEnter2DLuaback(function() hear("replaced") end)
        mark:SetTriggerEnter2DLuaback(function(other, collider) hear("into", other.targetId, collider.Owner.Name) end)
        ringMark:SetTriggerExit2DLuaback(function(other, collider) hear("left by", other.targetType, collider.Owner.Name) end)
        mark:SetColliderEnter2DLuaback(function(other, contact)
            hear("on", tostring(other), contact.Other.Owner.Name, tostring(contact.Normal.y > 0.9 and contact.Velocity.y > 1))
        end)
        mark:SetColliderExit2DLuaback(function(other, contact) hear("off", contact.Other.Owner.Name) end))lua");
    EXPECT_EQ(Heard(3), "into 20 ring; left by 1 ball; on nil floor true; ");
    Run("ball:Get(Engine.FlatBody).Velocity = Engine.Vector2(0, 5)");
    EXPECT_EQ(Heard(0.2), "off floor; ");
}
