/*
 * Sets pictures on images through the script helper and tells by the width of the sprite which
 * file was taken. The fixture writes flags 1 to 4 pixels wide, puts three of them into atlases and
 * opens a page whose script keeps its image and raw image as globals. Tests then run a line of
 * script, have width() report, and compare what was heard. The picture keeps its state from one
 * line to the next, so the order of the steps within a test matters.
 */
#include "client/assets/AssetMgr.h"
#include "engine/render/Picture.h"
#include "tests/client/ui/pages/Screens.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
// The two lists are matched by position: "picture" is the Image of the child Flag, and "raw" is
// the RawImage of the child Raw. Init finds them under these keys in its widgets.
constexpr const char *PAGE = R"({ "rect": {}, "components": [{ "type": "Quillmark.UI.UILuaPage",
    "keyList": ["picture", "raw"], "valueList": ["@Flag:Engine.Image", "@Raw:Engine.RawImage"] }], "children": [
    { "name": "Flag", "rect": {}, "components": [{ "type": "Engine.Image" }] },
    { "name": "Raw", "rect": {}, "components": [{ "type": "Engine.RawImage" }] }] })";

/// Flags as wide as their number says, a page with images, and scripts that tell how wide those are.
class PicturesByName : public Screens
{
protected:
    // The content has to be complete before Begin, and the page has to be open before a test
    // starts, as picture, raw and city are set only in its Init.
    PicturesByName()
    {
        Content content{{"City", PAGE}};
        for (int width = 1; width <= 4; ++width)
        {
            const Bytes png = Picture(width, 1).ToPng();
            content["ui/" + std::to_string(width) + "/Flag.png"] = {png.begin(), png.end()};
        }
        // The number is the width of the flag inside: sea holds 1, the Japanese atlas 2, the
        // English one 3. Flag 4 is in no atlas, so a width of 4 proves that the file itself was
        // loaded.
        for (const auto &[atlas, flag] :
             {std::pair("sea", "1"), std::pair("title_i18nJP", "2"), std::pair("title_i18nEN", "3")})
            content[std::string("ui/") + atlas + ".spriteatlas"] =
                std::string(R"({ "type": "Engine.SpriteAtlas", "Sprites": ["Assets/GameResources/ui/)") + flag +
                R"(/Flag.png"] })";
        Begin(content, R"lua(
            helper = Quillmark.UI.UIHelper
            classes.City = { Init = function(self, page, widgets) city, picture, raw = page, widgets.picture, widgets.raw end }
            function width() hear(picture.Sprite and math.floor(picture.Sprite.Rect.Size.x) or "none") end)lua");
        Open(1);
        Run();
    }
    // The language belongs to the helper class and not to the page, so a test that switched to
    // English would otherwise leave it so for the next.
    ~PicturesByName() override { Run("helper.currentLocal = 'JP'"); }

    /// How wide the image's sprite is after that.
    static std::string After(const std::string &aScript)
    {
        // Both run as one script, so the width is read right after the change. What is heard ends
        // in a space, hence "2 " in the expectations.
        Run(aScript + " width()");
        return Heard();
    }
};
}

TEST_F(PicturesByName, ComeFromAtlasesAndFiles)
{
    // These build on each other. The nil path leaves the 2 of the case before, and the next one
    // takes its texture from that very sprite. Paths may differ in case, anything after a second @
    // is ignored, and GetSprite gives nil for an image.
    const std::pair<const char *, const char *> cases[] = {
        {"helper.SetImage(picture, 'Flag', 'ui/sea', true, city) assert(picture.Transform.Size == Engine.Vector2(1, "
         "1))",
         "1 "},
        {"helper:SetSprite(picture, 'UI/4/flag.PNG', true) assert(picture.Transform.Size == Engine.Vector2(4, 1))",
         "4 "},
        {"helper.SetImageByPath(picture, 'ui/sea.spriteatlas@Flag@more')", "1 "},
        {"helper.SetSprite(picture, 'Assets/GameResources/ui/2/Flag.png')", "2 "},
        {"helper.SetImageByPath(picture, nil) helper.SetImageByPath(nil, 'ui/sea@Flag')", "2 "},
        {"picture.Sprite = helper.GetSprite(picture.Sprite.Texture, Engine.Vector2(0.5, 1)) "
         "assert(picture.Sprite.Pivot.y == 1)",
         "2 "},
        {"assert(helper.GetSprite(picture.Sprite, Engine.Vector2(0, 0)) == picture.Sprite)", "2 "},
        {"picture.Sprite = helper.GetSprite(picture, Engine.Vector2(0, 0))", "none "},
    };
    for (const auto &[script, width] : cases) EXPECT_EQ(After(script), width) << script;
    // The size follows the texture only if that is asked for and there is a texture: it stays 100
    // at first and with nil, and becomes 3 at the end.
    Run(R"lua(
        helper.SetRawImage(raw, "ui/3/Flag.png", false, city)
        assert(raw.Texture.Width == 3 and raw.Transform.Size.x == 100)
        helper.SetRawImage(raw, nil, true)
        assert(raw.Transform.Size.x == 100)
        helper.SetRawImage(raw, "ui/3/Flag.png", true)
        assert(raw.Transform.Size.x == 3))lua");
}

TEST_F(PicturesByName, FollowThePlayersLanguageUntilTheyShowSomethingElse)
{
    EXPECT_EQ(After("helper.SetImage(picture, 'Flag', 'ui/title_i18nJP', true)"), "2 ");
    EXPECT_EQ(After("helper.currentLocal = 'EN' helper.LocalChange() hear(picture.Owner.Name)"), "Flag<EN> 3 ");
    // An inactive image has to follow as well, from 3 back to 2.
    EXPECT_EQ(After("picture.Owner.Active = false helper.currentLocal = 'JP' helper.LocalChange()"), "2 ");
    // The sea atlas has no language in its name, so the switch to English must leave its flag
    // alone.
    EXPECT_EQ(After("helper.SetImage(picture, 'Flag', 'ui/sea') helper.currentLocal = 'EN' helper.LocalChange()"),
              "1 ");
    // The language counts when a picture is set, too: the Japanese atlas is asked for, but English
    // is current, so the flag is 3 wide.
    EXPECT_EQ(After("helper.SetImageByPath(picture, 'ui/title_i18nEN@Flag')"), "3 ");
    // Three components after several localised pictures show that setting another does not add one
    // more each time. The plain file then has to end the following, or LocalChange would bring
    // back 3.
    EXPECT_EQ(
        After("assert(#picture.Owner.Components == 3) helper.SetSprite(picture, 'ui/4/Flag.png') helper.LocalChange()"),
        "4 ");

    // One that was never active by the time when the language changes.
    Run(R"lua(
        hidden = Engine.SceneObject.MakeTemplate("Hidden")
        hidden.Active = false
        hidden = Engine.SceneObject.Copy(hidden, city.Transform)
        picture = hidden:Add(Engine.Image)
        helper.SetImage(picture, "Flag", "ui/title_i18nJP", true)
        helper.currentLocal = "JP"
        helper.LocalChange()
        hidden.Active = true)lua");
    Run();
    // The script pointed picture at the hidden image, so width() now reads that one. It missed
    // LocalChange while inactive and has to catch up once it is active.
    EXPECT_EQ(After("hear(hidden.Name)"), "Hidden<JP> 2 ");
}

TEST_F(PicturesByName, StayAsTheyAreWhereThereIsNone)
{
    // Each has the call, the line it logs and the width left. Without an image or a usable path
    // the old 4 stays, while a name that isn't found empties the image.
    const std::tuple<const char *, const char *, const char *> cases[] = {
        {"SetImage(nil, 'Flag', 'ui/sea')", "SetImage Image= ERROR!!!", "4 "},
        {"SetSprite(nil, 'ui/4/Flag.png')", "SetSprite Image= ERROR!!!", "4 "},
        {"SetSprite(picture)", "SetSprite sprite= IsNullOrEmpty", "4 "},
        {"SetImageByPath(picture, 'ui/sea')", "SetImageByPath的path，不是atlas@name格式的", "4 "},
        {"SetImage(picture, 'Ship', 'ui/sea', true)", "没有这个图片atlas=ui/sea name=Ship", "none "},
        {"SetImage(picture, '', 'ui/sea')", "IsNullOrEmpty", "none "},
    };
    for (const auto &[call, line, width] : cases)
    {
        const ExpectedLine expected(line);
        EXPECT_EQ(After("helper.SetSprite(picture, 'ui/4/Flag.png') helper." + std::string(call)), width) << call;
    }
    // A missing file logs twice, once for the file and once for the sprite wanted from it, and
    // leaves the image empty.
    const ExpectedLine missing("none.png not found"), named("Assets/GameResources/none.png[none] failed");
    EXPECT_EQ(After("helper.SetSprite(picture, 'none.png', true)"), "none ");
}

TEST_F(PicturesByName, EndWithTheirPage)
{
    const int before = Held();
    Run("helper.SetSprite(picture, 'ui/4/Flag.png', false, city) helper.SetImage(picture, 'Flag', 'ui/sea', false, "
        "city)");
    // Without this the last check would prove nothing, as it also holds if the pictures were never
    // counted.
    EXPECT_GT(Held(), before);
    Pages().Shutdown();
    Run();
    // Less is fine, since the page was already open when the first count was taken.
    EXPECT_LE(Held(), before);
}
