/*
 * Checks the scripts' side of a marker that shows a number, keeps a list of keys and calls a Lua
 * function when it ends; scripts reach it as the global dot.
 */
#include "client/ui/hints/RedDot.h"

#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
class Markers : public ScriptDesk
{
protected:
    SceneObject *mObject = AddFor("dot", R"({ "name": "Dot", "rect": {}, "components": [
        { "type": "Engine.Image" }, { "type": "Engine.Label" }, { "type": "RedDot", "text": "@" }] })",
                                  "RedDot");
};
}

TEST_F(Markers, ShowHowMuchIsNew)
{
    Run(R"lua(
        local image = dot:GetImage().image
        dot:SetTextByNumber(12)
        assert(image.Enabled and dot.text.Enabled and dot.text.Text == "12")
        dot:SetTextByNumber(0)
        assert(not image.Enabled and not dot.text.Enabled)
        dot.text = nil)lua");
    ExpectedLine line("text can not be null, name:Dot");
    Run("dot:SetTextByNumber(1)");
}

TEST_F(Markers, KeepTheKeysOfTheirNews)
{
    // A key that is no number keeps its place as 0, and the named field is dropped. GetKeys hands
    // out the same table again, so what Collect writes, counting from 1, shows in keys as well;
    // place 4 of three fails.
    Run(R"lua(
        dot:SetKeys({ 5, "seven", 7, name = 1 })
        local keys = dot:GetKeys()
        assert(#keys == 3 and keys[1] == 5 and keys[2] == 0 and keys[3] == 7 and dot:GetKeys() == keys)
        dot:Collect(2, 6)
        assert(dot.Keys[2] == 6 and keys[2] == 6 and not pcall(dot.Collect, dot, 4, 1))
        dot:SetKeys({})
        assert(#dot:GetKeys() == 0))lua");
}

TEST_F(Markers, TellOfTheirEndOnce)
{
    Run("ends = 0 function tell() ends = ends + 1 end dot:SetLuaFunction(tell)");
    DestroyNow(mObject);
    Frame::Run(0.1);
    Run("assert(ends == 1)");

    // Never active, it still has to tell of its end: ends goes from 1 to 2.
    SceneObject *unseen =
        AddFor("dot", R"({ "name": "Dot", "active": false, "components": [{ "type": "RedDot" }] })", "RedDot");
    Run("dot:SetLuaFunction(tell) local effect = dot.Owner effect:DestroyNow() assert(ends == 2)");
    EXPECT_NE(unseen, nullptr);
}
