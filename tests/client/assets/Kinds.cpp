/*
 * Checks how files of the different asset kinds are read, and how animation curves are evaluated.
 * The first test goes the whole way: it packs small files that refer to one another, starts the
 * game and loads them through AssetMgr's typed getters, comparing pointers to see that shared
 * assets are loaded once. The tests of damaged or wrong files skip the package and hand bytes
 * straight to AssetKind::Read through ErrorOf, which turns an exception into text. The curve test
 * needs neither.
 */
#include "Shop.h"

#include "client/assets/AnimationCurveData.h"
#include "client/assets/AssetMgr.h"
#include "engine/animation/AnimatorController.h"
#include "engine/assets/AssetKind.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Console.h"
#include "engine/render/Material.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/skeleton/SkeletonData.h"
#include "engine/text/Font.h"

#include <random>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace
{
// A white picture as a PNG file, in a string because Pack takes its files' contents as strings.
std::string Png(int32_t aWidth, int32_t aHeight)
{
    const Bytes png = Picture(aWidth, aHeight, Pixel(255)).ToPng();
    return {png.begin(), png.end()};
}

/// The least that is a font: a mark, and no tables.
const std::string FONT("\0\1\0\0\0\0\0\0\0\0\0\0\0", 13);

// Reads one file without a package and returns the error's message, or "no error". Only
// std::runtime_error is caught: another exception leaves this function and fails the test.
std::string ErrorOf(const std::string &aName, const std::string &aContent, const std::string &aSettings = {})
{
    try
    {
        const AssetDraft draft = AssetKind::Read(
            {"Assets/" + aName, {aContent.begin(), aContent.end()}, {aSettings.begin(), aSettings.end()}});
        // Reading can leave a second step in Rest. It is run too, so that errors which show up
        // only there are also reported.
        if (draft.Rest) draft.Rest(true);
    }
    catch (const std::runtime_error &error)
    {
        return error.what();
    }
    return "no error";
}
}

class Kinds : public Shop
{
};

TEST_F(Kinds, AreAllLoadedByTheirGetters)
{
    // Inside the files, references to other assets are written with their full path, while the
    // names given to Pack leave this part out.
    const std::string at = "Assets/GameResources/";
    Pack({{"Ship/flag.png", Png(4, 2)},
          {"Ship/walk.png", Png(4, 2)},
          {"Ship/walk.png.settings", R"({ "Columns": 2, "Rows": 2, "PixelsPerUnit": 10, "Wrap": "REPEAT" })"},
          {"Ship/sky.asset", R"({ "type": "Engine.CubeTexture", "Up": ")" + at + R"(Ship/flag.png" })"},
          {"Ship/sea.shader", "#pragma property color Foam = #ffffff\n#pragma property texture Waves\n"
                              "#pragma property cube Sky\nvoid main() {}"},
          {"Ship/sea.mat", R"({ "type": "Engine.Material", "Shader": ")" + at + R"(Ship/sea.shader",
               "Colors": { "Foam": "#ff0000" }, "Textures": { "Waves": ")" +
                               at + R"(Ship/flag.png", "Sky": ")" + at + R"(Ship/sky.asset" } })"},
          {"Ship/all.spriteatlas", R"({ "type": "Engine.SpriteAtlas", "Sprites": [")" + at + R"(Ship/flag.png", ")" +
                                       at + R"(Ship/walk.png[walk_3]"] })"},
          {"Ship/sans.ttf", FONT},
          {"AnimationCurve/rise.asset", R"({ "type": "Quillmark.UIAnimationCurve.AnimationCurveData", "desc": "up",
               "animationCurve": { "Keys": [{ "Time": 0 }, { "Time": 2, "Value": 8 }] } })"},
          {"Ship/sail.txt", "\xEF\xBB\xBF"
                            "bones"},
          {"Ship/sail.asset", R"({ "type": "Engine.SkeletonData", "Bones": [{ "Name": "Mast" }],
               "Slots": [{ "Name": "Mast" }], "Skins": [{ "Pictures": [{ "Slot": "Mast", "Sprite": ")" +
                                  at + R"(Ship/flag.png" }] }] })"},
          {"Ship/sail.controller", R"({ "type": "Engine.AnimatorController", "Parameters": { "Wind": 3 },
               "States": [{ "Name": "Calm", "Speed": 0.5 }] })"}});
    Begin();
    // The file starts with the three bytes of a UTF-8 byte order mark, which the text must not
    // contain. Its literal is split after them because the 'b' of "bones" would otherwise be read
    // as part of the hexadecimal escape.
    EXPECT_EQ(AssetMgr::GetAssetTextAsset("Ship/sail.txt", nullptr)->text(), "bones");
    // Without an owner the references stay with AssetMgr, so the plain pointers here remain valid
    // through the test.
    Texture *flag = AssetMgr::GetAssetTexture("Ship/flag.png", nullptr);
    EXPECT_EQ(flag->Width(), 4);
    EXPECT_EQ(AssetMgr::GetAssetSprite("Ship/flag.png[flag]", nullptr)->Texture.Get(), flag);
    // The 4 x 2 picture is cut into 2 x 2 frames of 2 x 1 pixels, numbered from the top left.
    // walk_3 is therefore at the bottom right, at (2, 0) counted from the bottom. At 10 pixels per
    // unit its size is 0.2 x 0.1.
    const Sprite *last = AssetMgr::GetAssetSprite("Ship/walk.png[walk_3]", nullptr);
    EXPECT_EQ(last->Rect.Position, Vector2(2, 0)) << "the frames go from the top to the bottom";
    EXPECT_EQ(last->Size(), Vector2(0.2f, 0.1f));
    EXPECT_EQ(last->Texture->Wrap, Texture::EWrap::REPEAT);

    const Material *sea = AssetMgr::GetAssetMaterial("Ship/sea.mat", nullptr);
    EXPECT_EQ(sea->Shader.Get(), AssetMgr::GetAssetShader("Ship/sea.shader", nullptr));
    EXPECT_EQ(sea->Colors.Find("Foam")->r, 1);
    EXPECT_EQ(sea->Textures.Find("Waves")->Get(), flag);
    EXPECT_TRUE(sea->Textures.Find("Sky")->Get()->IsCube());
    // An entry without a part, Ship/flag.png, stands for the sprite "flag". walk_0 is in the same
    // picture as walk_3 but not on the atlas's list, so it must not be found.
    const SpriteAtlas *atlas = AssetMgr::GetAssetSpriteAltas("Ship/all.spriteatlas", nullptr);
    EXPECT_EQ(atlas->GetSprite("walk_3"), last);
    EXPECT_EQ(atlas->GetSprite("flag")->Texture.Get(), flag);
    EXPECT_EQ(atlas->GetSprite("walk_0"), nullptr);
    EXPECT_EQ(AssetMgr::GetAssetFont("Ship/sans.ttf", nullptr)->File().size(), FONT.size());

    using Quillmark::UIAnimationCurve::AnimationCurveData;
    const AnimationCurveData *rise =
        AssetMgr::GetAssetAnimationCurveData(AnimationCurveData::GetAssetPath("rise"), nullptr);
    EXPECT_EQ(rise->desc, "up");
    // Time 1 is halfway between the keys (0, 0) and (2, 8), hence 4.
    EXPECT_EQ(rise->animationCurve->Evaluate(1), 4);
    const SkeletonData *mast = AssetMgr::GetAssetSkeletonDataAsset("Ship/sail.asset", nullptr);
    EXPECT_EQ(mast->Skins.at(0).Pictures.at(0).Sprite->Texture.Get(), flag);
    const AnimatorController *sail = AssetMgr::GetAssetRuntimeAnimatorController("Ship/sail.controller", nullptr);
    EXPECT_EQ(sail->States.at(0).Speed, 0.5f);
    EXPECT_EQ(sail->Parameters.at("Wind").ToInt32(), 3);
}

TEST(KindsOfFiles, SayWhatIsWrongWithThem)
{
    const std::string png = Png(4, 2);
    // File name, content, settings and the start of the expected message. The picture has 4 x 2
    // pixels, so 3 columns don't divide its width and a sprite 5 wide sticks out of it. A sprite
    // without a name is called after its file and index, as in "a_0". The name a.PNG shows that
    // the extension's case doesn't matter. The explicit length of the font keeps its zero bytes,
    // at which a plain C string would end.
    const std::tuple<const char *, std::string, const char *, const char *> cases[] = {
        {"a.png", png, "{ \"Columns\": 3 }", "in its settings: the picture can't be cut into 3 x 1 equal parts"},
        {"a.png", png, R"({ "Sprites": [{ "Rect": [[0, 0], [5, 2]] }] })",
         "in its settings: the sprite \"a_0\" is not inside"},
        {"a.png", png,
         R"({ "Sprites": [{ "Name": "b", "Rect": [[0, 0], [1, 1]] }, { "Name": "b", "Rect": [[0, 0], [1, 1]] }] })",
         "in its settings: two sprites are called \"b\""},
        {"a.png", png, "{ \"Pixels\": 3 }", "in its settings: Pixels: "},
        {"a.png", png, "{ \"PixelsPerUnit\": 0 }", "in its settings: PixelsPerUnit: must be above 0"},
        {"a.PNG", png.substr(0, 30), "", "can't read the picture Assets/a.PNG: "},
        {"a.ttf", "no font at all", "", "this is no TrueType or OpenType font"},
        {"a.ttf", std::string("\0\1\0\0\0\7\0\0\0\0\0\0\0", 13), "", "the font is cut off"},
        {"a.mat", "{", "", "line 1, column 2: "},
    };
    for (const auto &[name, content, settings, message] : cases)
        EXPECT_EQ(ErrorOf(name, content, settings).find(message), 0u) << message << "\n"
                                                                      << ErrorOf(name, content, settings);
}

TEST(KindsOfFiles, SurviveDamagedPictures)
{
    const std::string whole = Png(9, 7);
    // The fixed seed gives the same damaged files in each run, so a failure can be repeated.
    std::mt19937 random(1);
    int refused = 0;
    for (int i = 0; i < 5'000; ++i)
    {
        std::string file = whole;
        // Flips one bit of one byte, up to four times per file. Two flips can hit the same bit and
        // cancel out, so a file may also remain whole.
        for (uint32_t changes = 1 + random() % 4; changes; --changes)
            file[random() % file.size()] ^= char(1 << random() % 8);
        // Every third file is also cut, possibly down to nothing.
        if (i % 3 == 0) file.resize(random() % file.size());
        refused += ErrorOf("a.png", file) != "no error";
    }
    // A damaged file may still be readable, so only a lower bound is asked for. It lies well below
    // the 1667 files that were cut.
    EXPECT_GT(refused, 1000);
}

TEST(AnimationCurve, IsSmoothBetweenItsKeysAndRepeats)
{
    // The keys are given out of order and must be sorted by time. The infinite slope after the key
    // at 4 makes the curve hold 10 until the next key: it is still 10 at 4.9 and jumps to 20 at 5.
    AnimationCurve curve({{2, 10, 0, 0}, {0, 0, 0, 0}, {4, 10, 0, INFINITY}, {5, 20, 0, 0}});
    // With flat slopes the way from 0 to 10 follows 3t² - 2t³. Time 0.5 is a quarter of the way,
    // which gives 0.15625 and so 1.5625. Outside the keys the first or last value holds.
    const std::pair<float, float> points[] = {{-1, 0}, {0, 0},     {1, 5},  {0.5f, 1.5625f}, {2, 10},
                                              {3, 10}, {4.9f, 10}, {5, 20}, {9, 20}};
    for (const auto &[time, value] : points) EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << time;
    curve.Before = AnimationCurve::EWrap::LOOP;
    curve.After = AnimationCurve::EWrap::PING_PONG;
    // The keys span 0 to 5, so looping moves -4 by 5 to time 1, where the value is 5.
    EXPECT_FLOAT_EQ(curve.Evaluate(-4), 5);
    // Going back and forth, 9 is 4 past the end and so runs back to time 1. At 10 the curve is at
    // its start again, so 11 is time 1 as well.
    EXPECT_FLOAT_EQ(curve.Evaluate(9), 5);
    EXPECT_FLOAT_EQ(curve.Evaluate(11), 5);
    // 2.5 is three quarters of the way from 1 to 3, and 10 + 0.75 * 10 is 17.5.
    EXPECT_FLOAT_EQ(AnimationCurve::Linear(1, 10, 3, 20).Evaluate(2.5f), 17.5f);
    EXPECT_EQ(AnimationCurve().Evaluate(1), 0);
}
