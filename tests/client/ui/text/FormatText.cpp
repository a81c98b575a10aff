/*
 * Checks that texts and colours looked up by id through Lua reach a label, and that a refresh goes
 * on when scripts fail. The fixture defines the two host functions and then builds one object with
 * a label, an outline and the formatting component. The tests change that component's fields, call
 * Refresh and look at what the label, gradient and outline became.
 */
#include "client/ui/text/FormatText.h"

#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
class Formats : public ScriptDesk
{
protected:
    Formats()
    {
        // The functions have to exist before the object is added, because the first test finds the
        // label filled without calling Refresh. A colour carries its success flag in fifth place,
        // a text in first.
        Run(R"lua(
            local colors = { [1] = { 1, 0, 0, 1, true }, [2] = { 0, 0, 1, 1, true } }
            HostcodeToLuaFunction = {
                UI_GetColor = function(id) return colors[id] or { 0, 0, 0, 0, false } end,
                UI_FormatText = function(id, args)
                    if id ~= "12" then return { false, "no text " .. id } end
                    return { true, ("%s ships of %s"):format(args[1], args[2]) }
                end })lua");
        AddFor("format", R"({ "name": "Text", "rect": {}, "components": [
            { "type": "Engine.Label", "IsDistance": true }, { "type": "Engine.Outline", "Color": "#00ff00" },
            { "type": "Quillmark.UI.FormatText", "lid": "12", "args": ["3", "4"], "cid": 1 }] })",
               "Quillmark.UI.FormatText");
        Run("label = format.Owner:Get(Engine.Label)");
    }
};
}

TEST_F(Formats, FillTheLabelByIds)
{
    // The id 12 goes in as a number, but the host function compares it with the string "12", so it
    // must arrive as a string. A cid of 0 leaves the red from cid 1 in place.
    Run(R"lua(
        local RED = Engine.Color(1, 0, 0)
        assert(label.Text == "3 ships of 4" and label.Color == RED)
        format.args, format.cid, format.lid = { 5, "x" }, 0, 12
        format:Refresh()
        assert(label.Text == "5 ships of x" and label.Color == RED)
        format.lid, format.topCid, format.bottomCid = nil, 1, 2
        format:Refresh() -- plain letters have no gradient
        assert(label.Text == "5 ships of x" and not format.Owner:Get(Engine.VerticalGradient))
        assert(format._formater:GetOutlineColor().a == 0)

        format.textType = Quillmark.UI.TextType.SdfText
        format:Refresh()
        local gradient = format.Owner:Get(Engine.VerticalGradient)
        assert(gradient.Top == RED and gradient.Bottom == Engine.Color(0, 0, 1))
        assert(format._formater:GetOutlineColor() == Engine.Color(0, 1, 0))
        format._formater:ClearGradientColor()
        assert(not format.Owner:Get(Engine.VerticalGradient))

        local color, message = format:GetColor(0)
        assert(color == Engine.Color(1, 1, 1) and message ~= "")
        local isThere, text = format:Format("13", {})
        assert(not isThere and text == "no text 13"))lua");
}

TEST_F(Formats, GoOnWhereScriptsFail)
{
    ExpectedLine missing("FormatText.Refresh on \"Text\": no text 13"), failed("set color failure, name Text  "),
        gone("文本组件未找到");
    // A colour function that raises an error turns the red label white. Later the label is
    // destroyed while its own text is being fetched, so neither that refresh nor the next has a
    // place for "late".
    Run(R"lua(
        format.lid = "13"
        format:Refresh()
        HostcodeToLuaFunction.UI_GetColor = function() error("no colours today") end
        format.lid, format.cid = "", 1
        format:Refresh()
        assert(label.Color == Engine.Color(1, 1, 1))

        -- The label ends in the midst of it.
        HostcodeToLuaFunction.UI_FormatText = function() label:DestroyNow() return { true, "late" } end
        format.lid, format.cid = "12", 0
        format:Refresh()
        format:Refresh())lua");
}
