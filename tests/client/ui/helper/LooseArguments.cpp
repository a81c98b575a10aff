/*
 * Calls the static methods of two script classes with random arguments, hundreds of times over,
 * and passes as long as a bad call ends in a script error that pcall can catch. The methods are
 * listed from the classes' own members, so one added later is tried without a change here.
 */
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;

/// Scripts leave arguments out, mix them up, and pass things that have ended: that may be an error, but no more.
TEST_F(ScriptDesk, ShortWaysBearWhateverScriptsPass)
{
    const ExpectedLine complaints(""); // of any kind
    std::string names;
    for (const char *owner : {"Quillmark.UI.UIHelper", "UIUtils"})
        for (const Member &member : Class::Named(owner)->Members)
            if (member.Kind == EMember::STATIC_METHOD)
                names += "{ " + std::string(owner) + ", '" + std::string(member.Name) + "' }, ";
    // The script's object() hangs what it makes under this global, so it has to be set before the
    // script runs.
    Lua().Globals().Set("canvas", &mCanvas->Transform());
    // The count check keeps an empty list from passing untested. The fixed seed makes a failing
    // run repeatable. Calls may destroy or change what they get, so the pool is made anew every 20
    // rounds, 20 times in 400. Odd rounds pass the class first, as a colon call would, and even
    // rounds leave it out. Unpacking up to count keeps nils at the end as arguments.
    Run("calls = { " + names + " }" + R"lua(
        assert(#calls > 60)
        local function object(name, kind)
            local made = Engine.SceneObject(name, canvas)
            return made, kind and made:Add(kind)
        end
        local function things()
            local _, image = object("image", Engine.Image)
            local _, label = object("label", Engine.Label)
            local plain, ended = object("plain"), object("ended")
            label.Text = "some text"
            ended:DestroyNow()
            return { image.Owner, image, label, label.Transform, plain, plain.Transform, ended, Engine.Vector2(0 / 0, 1 / 0),
                     Engine.Vector3(1, 2, 3), Engine.Image, Engine.PointerEvent(), {}, { 1, {}, "three" }, "", "text", "ui/a@b",
                     0, -1, 3, 1e30, -1 / 0, 0 / 0, math.mininteger, true, false, print }
        end
        math.randomseed(7)
        local worked, pool = {}, nil
        for round = 1, 400 do
            if round % 20 == 1 then pool = things() end
            for _, call in ipairs(calls) do
                local owner, name = call[1], call[2]
                local arguments, count = {}, math.random(0, 6)
                for i = 1, count do arguments[i] = math.random() < 0.9 and pool[math.random(#pool)] or nil end
                local works
                if round % 2 == 0 then works = pcall(owner[name], table.unpack(arguments, 1, count))
                else works = pcall(owner[name], owner, table.unpack(arguments, 1, count)) end
                worked[name] = worked[name] or works
            end
        end
        local never = 0
        for _, call in ipairs(calls) do if not worked[call[2]] then never = never + 1 end end
        assert(never < 10, "they are to get further than to their arguments")

        for _, name in ipairs({ "SetUILock", "ScreenPointToLocalPointInRectangle" }) do
            local works, message = pcall(Quillmark.UI.UIHelper[name], true)
            assert(not works and message:find(name .. " isn't implemented"))
        end)lua");
    // Lets time pass and draws once, so that whatever the calls left behind has to bear that too.
    Pass(0.5);
    Draw();
}
