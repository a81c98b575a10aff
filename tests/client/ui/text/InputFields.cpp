/*
 * Drives the plain and the SDF input field with simulated clicks and strokes, and compares their
 * texts with what Lua listeners heard. It covers which characters patterns refuse, how an end of
 * editing can begin the next one, how Lua parts find the fields, and how a chat learns the height
 * of a phone's keyboard. Fields are shared with scripts through Lua globals, and a stroke shows in
 * the text only after a frame has run.
 */
#include "client/ui/text/ChatViewAdaptMobileKeyBoard.h"
#include "client/ui/text/UIInputField.h"

#include "client/ui/binding/LuaPart.h"
#include "engine/ui/CanvasScaler.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
class InputFields : public ScriptDesk
{
protected:
    /// Without a label: no font has all of these letters.
    template <class T>
    T *AddField(float aY)
    {
        auto *field = AddImage({0, aY}, {200, 40}, {0, 0, 0, 1})->Owner().template Add<T>();
        // The global holds only the latest field, so after two calls scripts reach the second one.
        Lua().Globals().Set("field", field);
        return field;
    }
    static void Type(const std::string &aText)
    {
        // The frame after the stroke lets the field take it in before the caller looks at the
        // text.
        Input::Tell(Stroke{.Text = aText});
        Frame::Run(0.02);
    }
};
}

TEST_F(InputFields, RefuseWhatTheirPatternsMatch)
{
    // The fields cover the heights 100 to 140 and 0 to 40, so clicks at 120 and at 20 choose
    // between them.
    auto *plain = AddField<UIInputField>(100);
    auto *sdf = AddField<SdfInputField>(0);
    const std::string typed = "a船✂😀\uE000\uFDD0é";
    Click({50, 120});
    Type(typed);
    // Both fields drop the scissors and the emoji, but only the SDF field drops U+E000 and U+FDD0
    // too.
    EXPECT_EQ(plain->Text(), "a船\uE000\uFDD0é");
    Click({50, 20});
    Type(typed);
    EXPECT_EQ(sdf->Text(), "a船é");

    Run(R"lua(
        assert(field.text == "a船é" and field.Text == field.text)
        field.text = "😀"
        field:ClearPatterns())lua");
    Type(typed);
    EXPECT_EQ(sdf->Text(), "😀" + typed) << "scripts may set any text";

    // The kind's own test comes first, and what scripts add last.
    const ExpectedLine broken(R"(Image (SdfInputField) can't use the pattern "[0-": missing terminating ])");
    // Sixty groups with two empty choices each stand before a lookahead that can't succeed, which
    // makes 2 to the power of 60 ways to try. The match limit ends the search.
    const ExpectedLine endless("can't use the pattern \"(?:|){60}(?!)\": match limit exceeded");
    Run(R"lua(
        field.text = ""
        field.Kind = Engine.InputField.EKind.ALPHANUMERIC
        field:AddPatterns("[0-")
        field:AddPatterns("(?:|){60}(?!)") -- would take years
        field:AddPatterns("[A-Z]")
        field:AddPatterns(""))lua");
    // The kind refuses the space and 船, and [A-Z] refuses B, which leaves "a1c". A pattern that
    // can't be used refuses nothing and doesn't keep later ones from working.
    Type("aB1 船c");
    EXPECT_EQ(sdf->Text(), "a1c");
}

TEST_F(InputFields, GoOnWhereTheirEndBeginsAnother)
{
    auto *field = AddField<UIInputField>(0);
    // The listener empties the field and activates it again while the old edit is still ending.
    // Its test for an empty text is what lets an edit end for good.
    Run(R"lua(
        heard = ""
        field.OnEndEdit:Add(function(text)
            heard = heard .. text .. ";"
            if text ~= "" then
                field.Text = ""
                field:Activate()
            end
        end))lua");
    // Enter keeps what was typed behind "old", while Escape brings back the text from before the
    // typing, so the listener hears "old" alone.
    for (const auto &[key, ended] : {std::pair(EKey::ENTER, "old words;"), {EKey::ESCAPE, "old;"}})
    {
        field->SetText("old");
        field->Activate();
        Type(" words");
        Input::Tell(Stroke{key});
        Type("next");
        EXPECT_EQ(field->Text(), "next");
        EXPECT_TRUE(field->IsWriting());
        EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), ended);
        // Emptied first, or the listener would activate the field again on Deactivate.
        field->SetText("");
        field->Deactivate();
        Run("heard = ''");
    }
}

TEST_F(InputFields, AreFoundByTheirTypes)
{
    auto *object = Add(R"({ "rect": {}, "components": [{ "type": "Quillmark.UI.LuaPart", "luaParts": [
            { "PartName": "name", "ObjPart": "@Name", "PartType": "InputField" },
            { "PartName": "chat", "ObjPart": "@Chat", "PartType": "SdfInputField" },
            { "PartName": "keyboard", "ObjPart": "@Chat", "PartType": "ChatViewAdaptMobileKeyBoard" }] }],
        "children": [{ "name": "Name", "rect": {}, "components": [{ "type": "UIInputField" }] },
                     { "name": "Chat", "rect": {}, "components": [{ "type": "SdfInputField", "m_EnableIMECompositionMode": false,
                                                        "patterns": ["x"] }, { "type": "ChatViewAdaptMobileKeyBoard" }] }] })");
    Lua().Globals().Set("part", object->Get<Quillmark::UI::LuaPart>());
    // The seven patterns are "x" from the data, which stays first, and six more. A copy has seven
    // as well, so copying must not add those six again.
    Run(R"lua(
        local parts, heard = part:GetLuaTableParts(), ""
        parts.name.OnChanged:Add(function(text) heard = heard .. text end)
        parts.name.Text = "heard"
        Quillmark.UI.UIHelper.ClearLuaItemListner(part)
        parts.name.Text = "not"
        assert(heard == "heard")
        local chat = parts.chat
        assert(chat.patterns[1] == "x" and #chat.patterns == 7 and not chat.EnableIMECompositionMode)
        local copy = Engine.SceneObject.Copy(chat.Owner):Get(SdfInputField)
        assert(#copy.patterns == 7 and not copy.EnableIMECompositionMode)
        assert(parts.keyboard:GetKeyboardHeight() == 0)

        -- Loosely and absurdly.
        chat:AddPatterns()
        chat:AddPatterns(7)
        chat.text = nil
        chat:OnDeselect()
        chat:OnDeselect(nil)
        chat:OnDeselect(Engine.PointerEvent())
        chat.EnableIMECompositionMode = true
        parts.keyboard:RegisterKeyBoardEvent()
        parts.keyboard:RegisterKeyBoardEvent(nil, nil))lua");
}

TEST_F(InputFields, TellTheChatOfThePhonesKeyboard)
{
    auto *field = AddField<SdfInputField>(0);
    // Two pixels make one canvas unit here, so a keyboard 300 pixels high is told to scripts as
    // 150.
    mCanvas->Owner().Add<CanvasScaler>()->Mode = CanvasScaler::EMode::PIXELS;
    mCanvas->Owner().Get<CanvasScaler>()->Factor = 2;
    Lua().Globals().Set("chat", field->Owner().Add<ChatViewAdaptMobileKeyBoard>());
    // The second registration takes the place of the first, so "replaced" is never heard. The
    // height callback also changes the text, and the end must then tell "hm" instead of the typed
    // "ab".
    Run(R"lua(
        heard = ""
        chat:RegisterKeyBoardEvent(function() heard = "replaced" end)
        chat:RegisterKeyBoardEvent(
            function(height)
                heard = heard .. string.format("%g ", height)
                field.text = "hm"
            end,
            function(text) heard = heard .. text .. " " end))lua");
    float height = 0;
    // One round of writing: touch the field, type, let the keyboard slide in and touch elsewhere
    // to end. It hands back what was heard and clears it for the next round.
    const auto write = [&]
    {
        Click({40, 40});
        Type("ab");
        height = 300; // it slides in after the touch
        Pass(0.1);
        Click({300, 300});
        height = 0;
        const auto heard = Lua().Globals().Get<std::string>("heard");
        Run("heard = ''");
        return heard;
    };
    EXPECT_EQ(write(), "") << "no phone";
    // The device reads the local height by reference and is itself set by address, so it has to be
    // unset before this test returns.
    const Input::Device phone{.KeyboardHeight = [&] { return height; }};
    Input::SetDevice(&phone);
    // The chat must still hear the end of writing after the field's own listeners are cleared.
    field->OnEndEdit.Clear(); // as a list does with its rows
    EXPECT_EQ(write(), "150 hm ");
    EXPECT_EQ(write(), "150 hm ");
    Input::SetDevice(nullptr);
}
