/*
 * Drives particle systems and trails from Lua to check that scripts can read, change, copy, bake
 * and end them while they run. A test runs a script, lets time pass with After, and then mostly
 * runs another script to look at the outcome. What has to outlast one script, such as system, copy
 * or trails, is left global in Lua, since a later Run in the same environment reads it again. Many
 * checks are Lua asserts inside the scripts.
 */
#include "Harbour.h"

#include "engine/lua/LuaEnvironment.h"

using namespace Engine;

namespace
{
using ParticleScripts = Harbour;
}

TEST_F(ParticleScripts, ChangeAndAskWhatRuns)
{
    LuaEnvironment lua;
    // The script below reads these back: the speed of 4 as StartSpeed.From, and the burst of 3 as
    // Count.
    AddOne(R"(, "StartSpeed": 4, "Bursts": [{ "Count": 3 }])");
    After(0.5, 5);
    // Three particles bake to 12 points, four for each. The trail then bakes into the same mesh
    // and leaves 4, two for each of its positions, so a bake replaces what was there and doesn't
    // add to it. The copy starts at Time 0 but keeps the particles and the changed Factor.
    lua.Run(R"lua(
        system = Engine.SceneObject.Find("Effect"):Get(Engine.ParticleSystem)
        assert(system.Count == 3 and system:IsAlive() and system.StartSpeed.From == 4 and #system.Bursts == 1)
        system.StartSpeed = Engine.ParticleRange(1, 2)
        system.StartSpeed.Factor = 10
        system.Velocity.X.From, system.Velocity.X.To = 3, 3
        system.SizeOverLife.Curve = Engine.AnimationCurve.Linear(0, 1, 1, 0)
        system.StartColor = Engine.ParticleColor(Engine.Color(1, 0, 0))
        system.ColorOverLife.Keys = { Engine.GradientKey(0, Engine.Color(1, 1, 1)) }
        system.Shape.Kind = Engine.EParticleShape.EDGE
        system.Trails.Enabled = true
        copy = Engine.SceneObject.Copy(system.Owner):Get(Engine.ParticleSystem) -- while it runs
        assert(copy.Time == 0 and copy.Count == 3 and copy.StartSpeed.Factor == 10)
        local shown = Engine.SceneObject("Shown"):Add(Engine.MeshRenderer)
        system:Bake(shown.OwnMesh, Engine.Camera.Main(), true)
        assert(#shown.Mesh.Points == 12)
        local trail = shown.Owner:Add(Engine.TrailRenderer)
        trail.Positions = { Engine.Vector3(0, 0, 0), Engine.Vector3(5, 0, 0) }
        trail:Bake(shown.Mesh)
        assert(#shown.Mesh.Points == 4 and #trail.Positions == 2)
        shown.Owner:Destroy()
        system:Bake(nil)
        system:Bake()
        system:BakeTrails(nil, nil, true)
    )lua",
            "change");
    After(1, 10);
    // Clearing and stopping the one must leave its copy alive. After DestroyNow the Lua value of
    // copy is still there, but a call on it has to raise an error that pcall can catch.
    lua.Run(R"lua(
        assert(copy.Count == 3 and system.Count == 3)
        system:Clear(false)
        system:Stop()
        assert(system.Count == 0 and not system:IsAlive() and copy:IsAlive())
        system.Time = 3
        system:Play()
        copy.Owner:DestroyNow()
        assert(not pcall(copy.Play, copy))
    )lua",
            "ask");
    After(0.1);
}

TEST_F(ParticleScripts, SurviveAbsurdValues)
{
    LuaEnvironment lua;
    // Makes 7 times 20 systems, with the odd value in another place each time: i from 1 to 8 picks
    // a range, 9 to 11 a plain number, and 12 to 20 become 1 to 9 in at. Trails are switched on by
    // hand at 4, since i is 15 there and 15 % 4 would leave them off.
    lua.Run(R"lua(
        local odd = { 0, -1, 1e30, -1e30, 1 / 0, -1 / 0, 0 / 0 }
        local ranges = { "Rate", "Lifetime", "StartSpeed", "StartSize", "StartAngle", "Gravity", "Spin", "SizeOverLife" }
        local numbers = { "Duration", "Speed", "Stretch" }
        for _, number in ipairs(odd) do
            for i = 1, #ranges + #numbers + 9 do
                local system = Engine.SceneObject("Odd"):Add(Engine.ParticleSystem)
                system.Look = i % 3
                system.Space = i % 2
                system.Trails.Enabled = i % 4 == 0
                if i <= #ranges then system[ranges[i]] = Engine.ParticleRange(number)
                elseif i <= #ranges + #numbers then system[numbers[i - #ranges]] = number
                else
                    local at = i - #ranges - #numbers
                    if at == 1 then system.Transform.LocalScale = Engine.Vector3(number, 1, 1)
                    elseif at == 2 then system.Transform.Position = Engine.Vector3(0, number, 1)
                    elseif at == 3 then system.Limit.Speed, system.Limit.Damping = Engine.ParticleRange(number), number
                    elseif at == 4 then system.Trails.Time, system.Trails.Enabled = number, true
                    elseif at == 5 then system.Sheet.Rounds = number
                    elseif at == 6 then system.SizeBySpeed.Value, system.SizeBySpeed.Speeds.From = Engine.ParticleRange(2), number
                    elseif at == 7 then system.Time = number
                    elseif at == 8 then system.Force.X = Engine.ParticleRange(number, -number)
                    elseif at == 9 then
                        local burst = Engine.ParticleBurst()
                        burst.Time, burst.Every, burst.Count, burst.Rounds = number, number, Engine.ParticleRange(number), 2000000000
                        system.Bursts = { burst }
                    end
                end
            end
        end
        odd[#odd + 1] = 1
        trails = {}
        for _, number in ipairs(odd) do
            for _, field in ipairs({ "Time", "MinDistance", "Width" }) do
                local trail = Engine.SceneObject("Odd"):Add(Engine.TrailRenderer)
                trail[field] = field == "Width" and Engine.ParticleRange(number) or number
                trails[#trails + 1] = trail
            end
        end
        local system = Engine.SceneObject("Odd"):Add(Engine.ParticleSystem)
        system.MaxCount, system.Sheet.Columns, system.Sheet.Rows, system.Sprites = -5, 0, -1, { nil }
    )lua",
            "absurd");
    // No time, a usual frame, half a second, about 116 days, and a usual frame again, to see that
    // things still go on after the huge step.
    for (const double seconds : {0.0, 0.016, 0.5, 1e7, 0.016})
    {
        After(seconds);
        lua.Run("for i, trail in ipairs(trails) do trail.Transform:Move(Engine.Vector3(i, 1 / i, 0)) end", "move");
    }
    // Many objects share the name, so Find is asked again after each end. The loop stops because
    // DestroyNow takes an object away at once.
    for (SceneObject *odd = SceneObject::Find("Odd"); odd; odd = SceneObject::Find("Odd")) DestroyNow(odd);
    EXPECT_EQ(Lit(After(0.1)), 0);
}

TEST_F(ParticleScripts, MayEndSystemsInTheirOwnHooks)
{
    LuaEnvironment lua;
    // Both calls fall within the second that passes next. fourth is touched by neither and shows
    // that the systems beside the ended ones go on.
    lua.Run(R"lua(
        first = Engine.SceneObject("First"):Add(Engine.ParticleSystem)
        second = Engine.SceneObject("Second"):Add(Engine.ParticleSystem)
        second:CallLater(function() first.Owner:DestroyNow() second:Clear() second.Enabled = false end, 0.5)
        third = Engine.SceneObject("Third"):Add(Engine.ParticleSystem)
        third:CallLater(function() third.Owner:DestroyNow() end, 0.7)
        fourth = Engine.SceneObject("Fourth"):Add(Engine.ParticleSystem)
    )lua",
            "end");
    After(1, 20);
    lua.Run(R"lua(
        assert(not second:IsAlive() and second.Count == 0 and fourth.Count > 5)
        second.Enabled = true
    )lua",
            "after");
    After(1, 20);
    // second was emptied before it was switched off, so these particles are new ones.
    lua.Run("assert(second.Count > 5)", "again");
}
