/*
 * Plays stories on a black image and a label, and checks their darkness, text and callbacks as
 * time passes. The screen turns black, the lines of a text fade in one after another, stay and
 * fade out together, then the next text follows, and at last the black lifts. The fixture gives
 * each of these phases one second, so the expected values can be worked out from the time. Scripts
 * add texts before they call Play, and may also do so from its callbacks.
 */
#include "client/ui/text/BSAText.h"

#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::UI::BSAText;

namespace
{
/// Scripts know it as "story", and what they hear stands in "heard".
class Narrations : public ScriptDesk
{
protected:
    Narrations()
    {
        const SceneObject *object = AddFor("story", R"({
            "name": "Story", "rect": { "SizeDelta": [400, 400] },
            "components": [{ "type": "Quillmark.Framework.UI.BSAText", "BlackImage": "@Black",
                             "ContentText": "@Text", "mFadeTime": 1, "mStayTime": 1, "mBlackFadeinTime": 1,
                             "mBlackFadeoutTime": 1 }],
            "children": [
                { "name": "Black", "rect": { "SizeDelta": [400, 400] },
                  "components": [{ "type": "Engine.Image", "Color": "#00000000" }] },
                { "name": "Text", "rect": { "SizeDelta": [400, 400] }, "components": [{ "type": "Engine.Label" }] }] })",
                                           "Quillmark.Framework.UI.BSAText");
        mStory = object->Get<BSAText>();
        // Play takes its callbacks in another order than it calls them: "light" comes first in the
        // list but is heard last, once the black is gone.
        Run(R"(
            heard = ''
            function hear(what) return function() heard = heard .. what .. ' ' end end
            function play() story:Play(hear('light'), hear('dark'), hear('lifts'), hear('told')) end)");
    }

    static std::string Heard() { return Lua().Globals().Get<std::string>("heard"); }
    float Darkness() const { return mStory->BlackImage->Color().a; }
    const std::string &Shown() const { return mStory->ContentText->Text(); }

    /// All letters that are seen, each behind its alpha where that differs from the one before.
    std::string Seen() const
    {
        const TextLayout &layout = mStory->ContentText->Layout();
        std::string seen;
        int alpha = -1;
        for (size_t i = 0; i < layout.Quads().size(); ++i)
        {
            const Vertex &corner = layout.Quads()[i][0];
            const char letter = Shown()[layout.Characters()[i].Byte];
            // Characters without width, such as those of tags, are not seen. Spaces are left out
            // to keep the expected strings short.
            if (layout.Characters()[i].Width <= 0 || letter == ' ') continue;
            // The exchange stores the new alpha and yields the old one. Starting from -1, which no
            // colour has, it puts a number before the first letter too.
            if (std::exchange(alpha, corner.Color.a) != corner.Color.a) seen += std::to_string(alpha) + ":";
            seen += letter;
        }
        return seen;
    }

    // The scene object owns it, so it must not be used once a test has destroyed that object.
    BSAText *mStory;
};
}

TEST_F(Narrations, TellTheirTextsLineByLine)
{
    Run("story:AddString('one <color=#FF0000>red</color>\\ntwo') story:AddString('three') play()");
    struct Moment
    {
        double Seconds; // since the one before
        float Darkness;
        std::string Shown, Heard;
    };
    const std::string red = "<color=#ffffffff>one <color=#FF0000ff>red</color></color>\n";
    // Most moments fall in the middle of a phase. The black is full after 1 second, line one comes
    // until 2, line two until 3, both stay until 4 and fade until 5. At 1.5 seconds line one is
    // therefore half there, with alpha 7f. "three" comes until 6, stays until 7 and fades until 8,
    // and the black is gone at 9.
    const Moment moments[] = {
        {0, 0, "", ""},
        {0.5, 0.5f, "", ""},
        {1, 1, "<color=#ffffff7f>one <color=#FF00007f>red</color></color>\n", "dark "},
        {1, 1, red + "<color=#ffffff7f>two</color>", "dark "},
        {1, 1, red + "<color=#ffffffff>two</color>", "dark "},
        {1, 1, "<color=#ffffff7f>one <color=#FF00007f>red</color></color>\n<color=#ffffff7f>two</color>", "dark "},
        {1, 1, "<color=#ffffff7f>three</color>", "dark "},
        {1, 1, "<color=#ffffffff>three</color>", "dark told "},
        {2, 0.5f, "", "dark told lifts "},
        {1, 0, "", "dark told lifts light "},
    };
    for (const Moment &moment : moments)
    {
        Pass(moment.Seconds);
        EXPECT_NEAR(Darkness(), moment.Darkness, 0.03f);
        EXPECT_EQ(Shown(), moment.Shown);
        EXPECT_EQ(Heard(), moment.Heard);
    }
}

TEST_F(Narrations, FadeAllThatIsInALineAndNothingElse)
{
    const ExpectedLine open("a text has <color> without </color>");
    // The numbers are alphas out of 255. A colour's own alpha is scaled and not replaced:
    // #ff000080 has 128 and shows 63 at half, beside 127 for an opaque letter. After an inner
    // colour closes, the outer one holds again, as for "d" and "e" in the fourth case.
    const struct
    {
        const char *Text, *Half, *Whole, *Fading; // the first line while it comes, and then both
    } cases[] = {
        {"<b>The fog\nlifted</b>.", "127:Thefog", "255:Thefoglifted.", "127:Thefoglifted."},
        {"<size=30>a<color=red>b\n<i>c</i></color>d</size>", "127:ab", "255:abcd", "127:abcd"},
        {"<color=#ff000080>a</color><color=#0f0>b</color>\n<link=x>c</link>", "63:a127:b", "128:a255:bc", "63:a127:bc"},
        {"<color=#ff000080><size=20><b>a<b><color=red>b\n<size=x>c</size></color>d</b></b></size>e</color>",
         "63:a127:b", "128:a255:bc128:de", "63:a127:bc63:de"},
        {"<b>a<b>b</b>\nc", "127:ab", "255:abc", "127:abc"}, // one of them counts to the end
        {"a<color=red>b\nc", "127:a<color=red>b", "255:a<color=red>bc", "127:a<color=red>bc"}, // it is never closed
    };
    // Steps of exactly half a second reach the middle or the end of a phase: three of them end at
    // 1.5 seconds, when the first line is half there.
    const auto pass = [](int aHalves)
    {
        while (aHalves-- > 0) Frame::Run(0.5);
    };
    for (const auto &[text, half, whole, fading] : cases)
    {
        Lua().Globals().Set("text", std::string(text));
        Run("story:AddString(text) play()");
        pass(3);
        EXPECT_EQ(Seen(), half) << text;
        Run("story:Jump2FadeOut()");
        // A frame of no length applies the jump without letting time pass, so the alphas must be
        // the same as before.
        Frame::Run(0);
        EXPECT_EQ(Seen(), half) << "what had not come yet doesn't flash up";
        // Three seconds are enough for the rest of the fading, and the story must be ready before
        // it can be played anew.
        pass(6);
        EXPECT_EQ(mStory->Now(), BSAText::State::Ready);
        Run("story:AddString(text) play()");
        // After 3 seconds both lines have come in full, and after 1.5 more they are halfway
        // through fading out.
        pass(6);
        EXPECT_EQ(Seen(), whole) << text;
        pass(3);
        EXPECT_EQ(Seen(), fading) << text;
        pass(6);
    }
}

TEST_F(Narrations, GoOnWhateverScriptsDo)
{
    using State = BSAText::State;
    // Clears what was heard before it runs the script, so each result holds only the callbacks of
    // its own step. The story itself is not reset and goes on from the step before.
    const auto begin = [&](const std::string &aScript, double aSeconds)
    {
        Run("heard = '' " + aScript);
        Pass(aSeconds);
        return Heard();
    };
    EXPECT_EQ(begin("play()", 3.1), "dark lifts light ") << "there is nothing to tell";
    EXPECT_EQ(begin("story:Jump2FadeOut()", 0.5), "");
    EXPECT_EQ(mStory->Now(), State::BlackFadeout);

    // With CustomPlayFadeOut the story tells "lifts" but keeps the screen black, and waits for a
    // script to set Pause to false. Only then does the one second of fading begin.
    EXPECT_EQ(begin("story.CustomPlayFadeOut = true story:AddString('a') play()", 10), "dark told lifts ");
    EXPECT_EQ(Darkness(), 1) << "until a script lets it go";
    EXPECT_EQ(begin("story.Pause = false", 1.1), "light ");
    // Neither a pause nor an inactive owner lets the story's time run. The black needs 1 second,
    // of which 0.9 pass before the owner is switched off and 0.2 after it is back, so "dark" comes
    // only then.
    EXPECT_EQ(begin("story.CustomPlayFadeOut = false play() story.Pause = true", 5), "");
    EXPECT_EQ(begin("story.Pause = false", 0.9), "");
    EXPECT_EQ(begin("story.Owner.Active = false", 5), "");
    EXPECT_EQ(begin("story.Owner.Active = true", 0.2), "dark ");
    EXPECT_EQ(begin("", 2), "lifts light ");

    // From inside its own callbacks
    EXPECT_EQ(begin("story:Play(nil, function() story:AddString('late') end, nil, hear('told'))", 3.2), "told ");
    EXPECT_EQ(Shown(), "<color=#ffffffff>late</color>");
    Pass(5);
    // Zero, negative and NaN times must not hold the story up. Without a fade to wait for, Play
    // calls the second callback before it returns, which the assert relies on. The other three
    // callbacks start the story anew from within itself.
    begin("story:SetTimeParam(0, -1, 0 / 0, 0) times = 0 "
          "function again() times = times + 1 isDark = false story:AddString('a') "
          "story:Play(again, function() isDark = true end, again, again) assert(isDark) end again()",
          1);
    EXPECT_GT(Lua().Globals().Get<int>("times"), 3) << "a story may begin again whenever it tells of something";
    // The owner goes while its own callback runs, and the Lua global must then read as null. This
    // has to stay the last step, since mStory points to nothing usable afterwards.
    begin("story:Play(nil, function() story.Owner:DestroyNow() end)", 1);
    EXPECT_EQ(Lua().Globals().Get<Object *>("story"), nullptr);
}

TEST_F(Narrations, TakeLooseSettings)
{
    auto *font = New<Font>("serif", Font::Standard->File());
    Keep(font);
    // The null entry comes first, so the search by name has to step over it to find "serif".
    mStory->SupportedFonts = {nullptr, font};
    Run("story:SetSize(0) story:SetFont('serif') story:SetParticle('x') story:AddString()");
    // A size of 0 is raised to 1.
    EXPECT_EQ(mStory->ContentText->Size(), 1);
    EXPECT_EQ(mStory->ContentText->Font(), font);
    const ExpectedLine missing("Not have font:gothic");
    Run("story:SetFont('gothic')");
    // An unknown name is reported and leaves the font as it was.
    EXPECT_EQ(mStory->ContentText->Font(), font);

    // What it shows may be gone.
    DestroyNow(mStory->BlackImage);
    DestroyNow(mStory->ContentText);
    // The callbacks must still come in full and in order with nothing left to draw on. Darkness
    // and Shown read through the two destroyed parts, so only Heard can be asked from here on.
    Run("story:SetSize(20) story:AddString('a') play()");
    Pass(9);
    EXPECT_EQ(Heard(), "dark told lifts light ");
}
