/*
 * Draws small glTF files, turns them into the packed form with `MakeModel`, reads that back as the
 * client would and compares pixels of the rendered scene. A test fills `mDrawing`, then passes its
 * text through `Make` and `Show`, and looks at the picture with `At`. Clips are first frozen with
 * `Hold`, so that a picture depends on the chosen time and not on the clock. The last tests feed
 * in broken descriptions and damaged packed files, which must end in an exception or in a usable
 * model.
 */
#include "Drawing.h"
#include "engine/animation/Animation.h"
#include "engine/assets/AssetKind.h"
#include "engine/coding/Base64.h"
#include "engine/core/AsText.h"
#include "engine/core/Files.h"
#include "engine/render/SkinnedRenderer.h"
#include "tests/engine/render/Stage.h"
#include "tests/support/Folder.h"
#include "tests/support/Memory.h"
#include "tools/models/ModelMaker.h"

#include <random>

using namespace Engine;

namespace
{
// One unit of a drawing is as wide as one pixel, so the places given to `AddSquare` can be used
// for `At` too. A square at 6 with a half of 3 covers the pixels 3 to 8.
class Models : public Stage
{
protected:
    using Json = Drawing::Json;

    Models() { AddCamera(); }

    /// What the packer makes of it.
    Bytes Make(const std::string &aText)
    {
        Files::Write(mFolder / "ship.gltf", aText);
        return MakeModel(mFolder / "ship.gltf", "Assets/Ship").File;
    }
    /// All that the client gets of that, and a copy of the template which is seen as in Blender's view from the front.
    SceneObject *Show(const Bytes &aFile, const std::string &aSettings = "")
    {
        const AssetDraft draft =
            AssetKind::Read({"Assets/Ship/ship.gltf", aFile, Bytes(aSettings.begin(), aSettings.end())});
        std::vector<Object *> objects = draft.Make([](std::string_view, const Class &) { return nullptr; });
        // The first object is the template, the others are the assets that it uses. Those are
        // handed to `Keep`, since the copy still needs them when the template has been destroyed.
        for (size_t i = 1; i < objects.size(); ++i) Keep(dynamic_cast<Asset *>(objects[i]));
        SceneObject *copy = SceneObject::Copy(*static_cast<SceneObject *>(objects.front()));
        DestroyNow(objects.front());
        copy->Transform().SetLocalAngles({0, 180, 0});
        return copy;
    }
    /// Stands still at that time of a clip.
    static void Hold(SceneObject *aModel, const char *aClip, float aTime)
    {
        auto *animation = aModel->Get<Animation>();
        animation->PlaysAtStart = false;
        // A failed assertion leaves this function but not the test that called it.
        ASSERT_TRUE(animation->Play(aClip)) << aClip;
        // Without speed the clip stays at the time set next, however many frames `At` draws.
        animation->Find(aClip)->SetSpeed(0);
        animation->Find(aClip)->SetTime(aTime);
    }
    /// From the middle of the picture to the right and up.
    Pixel At(int32_t aX, int32_t aY) { return Draw().At(20 + aX, 10 + aY); }

    const Folder mFolder;
    Drawing mDrawing;
};
}

TEST_F(Models, StandAsInBlender)
{
    // To the left of whoever it looks at, as its own left hand would be to the right.
    const int red = mDrawing.AddMaterial(1, 0, 0), blue = mDrawing.AddMaterial(0, 0, 1),
              green = mDrawing.AddMaterial(0, 1, 0, R"({ "doubleSided": true })");
    mDrawing.AddSquare(6, 2, 0, 3, {{"material", red}});
    mDrawing.AddSquare(7, 3, 1, 1, {{"material", blue}}); // nearer
    // The rotation is a quaternion for a quarter turn about z. It carries the hand from (4, 0) to
    // (0, 4), and the arm's own place then brings it to (-5, 4).
    const int arm =
        mDrawing.AddNode({{"translation", {-5, 0, 0}}, {"rotation", {0, 0, std::sqrt(0.5), std::sqrt(0.5)}}});
    const int hand = mDrawing.AddSquare(4, 0, 0, 1, {{"material", green}}); // turned up by a quarter
    mDrawing.All["nodes"][arm]["children"] = {hand};
    // `AddSquare` has put the hand at the top of the scene as the fourth entry. It is a child of
    // the arm now, and an object in two places would be refused.
    mDrawing.All["scenes"][0]["nodes"].erase(3);
    SceneObject *model = Show(Make(mDrawing.ToText()));
    EXPECT_EQ(At(4, 0), RED);
    EXPECT_EQ(At(7, 3), BLUE);
    EXPECT_EQ(At(-5, 4), GREEN);
    EXPECT_EQ(At(-7, 3), BLACK);
    EXPECT_EQ(At(4, -3), BLACK);
    // Now the squares show their backs and left and right change places. Red would be at (-4, 0)
    // but has one side only, while the green one with two sides appears at (5, 4).
    model->Transform().SetLocalAngles({0, 0, 0}); // from behind
    EXPECT_EQ(At(-4, 0), BLACK);
    EXPECT_EQ(At(5, 4), GREEN);
}

TEST_F(Models, LookAsTheirMaterialsSay)
{
    Picture picture(8, 8, BLUE);
    for (int32_t i = 0; i < 64; ++i)
        if (i / 8 >= 4) picture.At(i % 8, i / 8) = i % 8 < 4 ? RED : GREEN; // the upper half
    Picture holes(2, 1, RED);
    // 150 of 255 is about 0.59, which is below the cutoff of 0.7 that the net's material sets
    // further down.
    holes.At(1, 0).a = 150;
    for (const Picture &one : {picture, holes})
    {
        const Bytes file = one.ToPng();
        const std::string text = ToBase64(AsText(file));
        mDrawing.All["images"].push_back({{"uri", "data:image/png;base64," + text}});
    }
    mDrawing.All["textures"] = {{{"source", 0}}, {{"source", 1}, {"sampler", 0}}};
    mDrawing.All["samplers"] = {{{"magFilter", 9728}}}; // each pixel is a rect
    const int flag =
        mDrawing.AddMaterial(1, 1, 1, R"({ "pbrMetallicRoughness": { "baseColorTexture": { "index": 0 } } })");
    // A half of it each way, which begins at its upper right.
    const int banner = mDrawing.AddMaterial(1, 1, 1, R"({ "pbrMetallicRoughness": { "baseColorTexture": { "index": 0,
        "extensions": { "KHR_texture_transform": { "scale": [0.5, 0.5], "offset": [0.75, 0.25] } } } } })");
    // Colours in a material are linear. 0.215 becomes about 0.5 in sRGB, hence the 128 in the
    // pixels expected below.
    const int half = mDrawing.AddMaterial(0.2150f, 0.2150f, 0.2150f); // half as bright, for the eye
    const int glass = mDrawing.AddMaterial(
        1, 0, 0, R"({ "alphaMode": "BLEND", "pbrMetallicRoughness": { "baseColorFactor": [1, 0, 0, 0.5] } })");
    mDrawing.AddSquare(-10, 5, 0, 4, {{"material", flag}});
    mDrawing.AddSquare(-10, -5, 0, 4, {{"material", banner}});
    // Its holes are where it is less than opaque.
    const int net = mDrawing.AddMaterial(1, 1, 1, R"({ "alphaMode": "MASK", "alphaCutoff": 0.7,
        "emissiveFactor": [0, 0, 1], "pbrMetallicRoughness": { "baseColorTexture": { "index": 1 } } })");
    mDrawing.AddSquare(0, 0, 1, 2, {{"material", net}});
    // Each corner lets through red alone, so the grey material behind the net looks dark red. The
    // attribute joins those that `AddSquare` makes, as the two are merged.
    const int shades = mDrawing.AddNumbers({1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0}, "VEC3");
    mDrawing.AddSquare(0, 0, 0, 4, {{"material", half}, {"attributes", {{"COLOR_0", shades}}}});
    mDrawing.AddSquare(10, 0, 0, 4, {{"material", half}});
    mDrawing.AddSquare(10, 0, 1, 2, {{"material", glass}});
    Show(Make(mDrawing.ToText()));
    // Drawn once and looked at many times, whereas the class's own `At` draws a new picture for
    // each pixel.
    const Picture drawn = Draw();
    const auto at = [&](int32_t aX, int32_t aY) { return drawn.At(20 + aX, 10 + aY); };
    EXPECT_EQ(at(-13, 8), RED);
    EXPECT_EQ(at(-8, 8), GREEN);
    EXPECT_EQ(at(-8, 2), BLUE);
    // The banner's part runs from 0.75 to 1.25 across, so its left half shows the green right edge
    // of the picture and its right half starts over with red. Downwards it runs from 0.25 to 0.75,
    // which leaves blue for the lower half.
    EXPECT_EQ(at(-13, -2), GREEN);
    EXPECT_EQ(at(-8, -2), RED);
    EXPECT_EQ(at(-8, -8), BLUE);
    EXPECT_EQ(at(3, 0), Pixel(128, 0, 0, 255));
    // Red from the picture and blue from the material's own glow add up. At (1, 0) is the net's
    // hole, through which the square behind it is seen.
    EXPECT_EQ(at(-2, 0), Pixel(255, 0, 255, 255));
    EXPECT_EQ(at(1, 0), Pixel(128, 0, 0, 255));
    EXPECT_EQ(at(13, 0), Pixel(128, 128, 128, 255));
    // Half of the glass's red over half of the grey: 255 / 2 + 128 / 2 gives 192, and 128 / 2
    // gives 64 for the others.
    EXPECT_EQ(at(10, 0), Pixel(192, 64, 64, 255));
}

TEST_F(Models, GoWhereTheirBonesCarryThem)
{
    // The foot of a mast stands at (5, -5), its yard is at (5, 3), and a flag above that.
    const int foot = mDrawing.AddNode({{"name", "Foot"}, {"translation", {5, -5, 0}}}),
              yard = mDrawing.AddNode({{"name", "Yard"}, {"translation", {0, 8, 0}}});
    mDrawing.All["nodes"][foot]["children"] = {yard};
    // Each matrix undoes the place of its bone at rest, column by column with the shift last: (-5,
    // 5) for the foot at (5, -5) and (-5, -3) for the yard at (5, 3).
    const int toBones = mDrawing.AddNumbers({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -5, 5,  0, 1, //
                                             1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -5, -3, 0, 1},
                                            "MAT4");
    // Each corner hangs on five, of which the weakest counts for nothing.
    std::vector<uint8_t> bones, more;
    std::vector<float> weights, moreWeights;
    // Six corners, because `AddSquare` draws two triangles that share none. The five weights add
    // up to 1: four of 0.21 hang on the yard, and the 0.16 on the foot is the one to be dropped.
    // If it still counted, the flag would lag behind the yard when that turns.
    for (int corner = 0; corner < 6; ++corner)
    {
        bones.insert(bones.end(), {1, 0, 1, 1});
        weights.insert(weights.end(), {0.21f, 0.16f, 0.21f, 0.21f});
        more.insert(more.end(), {1, 0, 0, 0});
        moreWeights.insert(moreWeights.end(), {0.21f, 0, 0, 0});
    }
    const Json part = {{"material", mDrawing.AddMaterial(1, 0, 0)},
                       {"attributes",
                        {{"JOINTS_0", mDrawing.AddNumbers(bones, "VEC4")},
                         {"WEIGHTS_0", mDrawing.AddNumbers(weights, "VEC4")},
                         {"JOINTS_1", mDrawing.AddNumbers(more, "VEC4")},
                         {"WEIGHTS_1", mDrawing.AddNumbers(moreWeights, "VEC4")}}}};
    const int flag = mDrawing.AddSquare(5, 6, 0, 1, part);
    mDrawing.All["skins"] = {{{"joints", {foot, yard}}, {"inverseBindMatrices", toBones}}};
    mDrawing.All["nodes"][flag]["skin"] = 0;
    mDrawing.All["nodes"][flag]["translation"] = {-9, 0, 0}; // counts for nothing
    // Replaces the list that `AddNode` and `AddSquare` have filled, since the yard already hangs
    // below the foot.
    mDrawing.All["scenes"][0]["nodes"] = {foot, flag};
    const float quarter = std::sqrt(0.5f);
    // The keys lie at 1 and 2 seconds, yet the test looks at 0 and 1: a clip begins with its first
    // key.
    mDrawing.AddClip("Turn", yard, "rotation", {1, 2}, {0, 0, 0, 1, 0, 0, quarter, quarter});
    SceneObject *model = Show(Make(mDrawing.ToText()));
    Hold(model, "Turn", 0);
    EXPECT_EQ(At(5, 6), RED);
    Hold(model, "Turn", 1);
    EXPECT_EQ(At(5, 6), BLACK);
    // The flag's middle is 3 above the yard, so a quarter turn puts it 3 to the left, at (2, 3).
    // It then covers 1 to 3 across and 2 to 4 upwards, of which two opposite pixels are looked at.
    for (const int32_t corner : {0, -1}) EXPECT_EQ(At(2 + corner, 3 + corner), RED);
    EXPECT_EQ(At(3, 3), BLACK);
    model->Transform().SetLocalPosition({0, -5, 0});
    EXPECT_EQ(At(1, -2), RED);
}

TEST_F(Models, MoveAsTheirClipsSay)
{
    // For a cubic spline each key has three vectors: the slope before it, the value and the slope
    // after it. Here the slopes are zero.
    const std::vector<float> there{-12, 0, 0, 12, 0, 0},
        smooth{0, 0, 0, -12, 0, 0, 0, 0, 0, 0, 0, 0, 12, 0, 0, 0, 0, 0};
    const int red = mDrawing.AddMaterial(1, 0, 0), square = mDrawing.AddSquare(0, 0, 0, 1, {{"material", red}});
    mDrawing.AddClip("Even", square, "translation", {0, 1}, there);
    mDrawing.AddClip("Late", square, "translation", {0, 1}, there, "STEP");
    mDrawing.AddClip("Soft", square, "translation", {0, 1}, smooth, "CUBICSPLINE");
    mDrawing.AddClip("Wide", square, "scale", {0, 1}, {1, 1, 1, 9, 1, 1});
    const Json ways = {
        {{"POSITION", mDrawing.AddNumbers({0, 8, 0, 0, 8, 0, 0, 8, 0, 0, 8, 0, 0, 8, 0, 0, 8, 0}, "VEC3")}},
        {{"POSITION", mDrawing.AddNumbers({8, 0, 0, 8, 0, 0, 8, 0, 0, 8, 0, 0, 8, 0, 0, 8, 0, 0}, "VEC3")}}};
    const int flag = mDrawing.AddSquare(0, -8, 0, 1, {{"material", red}, {"targets", ways}});
    mDrawing.All["meshes"][1]["extras"]["targetNames"] = {"Up", "Aside"};
    mDrawing.AddClip("Rise", flag, "weights", {0, 1}, {0, 0, 1, 0});
    SceneObject *model = Show(Make(mDrawing.ToText()), R"({ "Loops": ["Rise"] })");
    // "Soft" at a quarter has gone 0.156 of the 24 units, from -12 to -8.25, where an even pace
    // would give -6. "Rise" lifts the flag from -8 by 4 at half its time. As it loops, 1.75 is the
    // same as 0.75, which lifts it by 6 to -2.
    const std::tuple<const char *, float, Vector2> places[] = {
        {"Even", 0.25f, {-6, 0}}, {"Late", 0.9f, {-12, 0}}, {"Late", 1, {12, 0}},    {"Soft", 0.25f, {-8, 0}},
        {"Wide", 1, {-8, 0}},     {"Rise", 0.5f, {0, -4}},  {"Rise", 1.75f, {0, -2}}};
    for (const auto &[clip, time, place] : places)
    {
        Hold(model, clip, time);
        EXPECT_EQ(At(int32_t(place.x), int32_t(place.y)), RED) << clip << " " << time;
    }
    auto *shown = model->GetBelow<SkinnedRenderer>();
    EXPECT_EQ(shown->Mesh->Shapes.front().Name, "Up");
    // Weights count to 100 here and to 1 in glTF. "Rise" is still held at 1.75, so the flag stays
    // at a height of -2 while this moves it aside by 8.
    shown->ShapeWeights["Aside"] = 100; // no clip moves that
    EXPECT_EQ(At(8, -2), RED);
    model->Get<Animation>()->Stop("");
}

TEST_F(Models, SayWhatIsWrong)
{
    // The square is made before the clip's numbers. That gives the accessors their places, on
    // which the table relies: 0 to 2 are positions, normals and texture coordinates, 3 and 4 are
    // the clip's times and values, and 5 the indices.
    mDrawing.AddClip("Turn", mDrawing.AddSquare(0, 0, 0, 1), "translation", {0, 1}, {0, 0, 0, 1, 0, 0});
    mDrawing.AddMaterial(1, 1, 1);
    const int indices = mDrawing.AddNumbers<int8_t>({0, 1, -1}, "SCALAR");
    const std::tuple<const char *, Json, const char *> faults[] = {
        {"/accessors/0/count", 1'000'000'000, "cut off"},
        {"/accessors/1/count", 3, "3 values for 6 points"},
        {"/accessors/0/type", "VEC2", "another kind"},
        {"/bufferViews/0/byteLength", 1'000'000'000'000, "cut off"},
        {"/bufferViews/0/buffer", 7, "a part of its data that it doesn't have"},
        {"/buffers/0/byteLength", 1'000'000'000'000, "can't be read as glTF"},
        {"/buffers/0/uri", "ship.bin", "ship.bin"},
        {"/buffers/0/uri", "../ship.bin", "ship.bin"},
        {"/nodes/0/children", {0}, "in several places"},
        {"/nodes/0/mesh", 5, "a mesh that it doesn't have"},
        {"/nodes/0/skin", 5, "a skin that it doesn't have"},
        {"/scenes/0/nodes", {9}, "an object that it doesn't have"},
        {"/meshes/0/primitives/0/indices", 0, "another kind"},
        {"/meshes/0/primitives/0/indices", 3, "triangle without a point"},
        {"/meshes/0/primitives/0/indices", indices, "triangle without a point"},
        {"/meshes/0/primitives/0/mode", 5, "strips"},
        {"/meshes/0/primitives/0/material", 5, "a material that it doesn't have"},
        {"/materials/0/pbrMetallicRoughness/baseColorTexture", {{"index", 4}}, "a texture that it doesn't have"},
        {"/animations/0/samplers/0/input", 0, "another kind"},
        {"/animations/0/samplers/0/output", 1, "\"Turn\" make no sense"},
        {"/extensionsRequired", {"KHR_draco_mesh_compression"}, "the extension KHR_draco_mesh_compression"},
    };
    const std::string sound = mDrawing.ToText();
    EXPECT_NO_THROW(Make(sound));
    for (const auto &[place, value, message] : faults)
    {
        Json all = Json::parse(sound);
        // Each fault is set into a fresh copy of the sound file. The pointer also creates what
        // isn't there yet, such as "extensionsRequired" or a part's "indices".
        all[Json::json_pointer(place)] = value;
        try
        {
            Make(all.dump());
            ADD_FAILURE() << place;
        }
        catch (const std::runtime_error &error)
        {
            EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << place << ": " << error.what();
        }
    }
    // Nothing at all, the mere first word of a binary model, JSON without an asset, and a file cut
    // in half.
    for (const std::string &text :
         {std::string(), std::string("glTF"), std::string("{}"), sound.substr(0, sound.size() / 2)})
        EXPECT_THROW(Make(text), std::runtime_error) << text;
}

TEST_F(Models, MayHaveManyObjectsWithoutAName)
{
    Json nodes = Json::array();
    // Empty objects, which a glTF file may have. There is no list of scenes either, and the nodes
    // must be taken nevertheless.
    for (int i = 0; i < 100'000; ++i) nodes.push_back(Json::object());
    EXPECT_NO_THROW(Make(Json{{"asset", {{"version", "2.0"}}}, {"nodes", nodes}}.dump()));
}

TEST_F(Models, SurviveWhateverHasBecomeOfTheirFile)
{
    const Bytes sound = MakeModel(Source("content/Assets/GameResources/Models/captain.glb"), "Assets").File;
    // Tries each of the first lengths and then ever fewer, as the step grows by a seventh of the
    // length. However little is cut off, it must be noticed.
    for (size_t length = 0; length < sound.size(); length += 1 + length / 7)
        EXPECT_THROW(AssetKind::Read({"Assets/ship.glb", Bytes(sound.begin(), sound.begin() + long(length)), {}}),
                     std::runtime_error)
            << length;
    // A fixed seed, so a failure comes again with the same damage.
    std::minstd_rand random(1);
    for (int round = 0; round < 200; ++round)
    {
        Bytes damaged = sound;
        // One to five bytes are overwritten. Odd rounds hit the whole file, even ones its first
        // 20,000 bytes.
        for (int i = 0; i < 1 + round % 5; ++i)
            damaged[random() % (round % 2 ? sound.size() : 20'000)] = uint8_t(random());
        try
        {
            // Damage may also go unnoticed, say in a colour. What counts is that reading, copying
            // and destroying it either works or throws.
            DestroyNow(Show(damaged));
        }
        catch (const std::exception &)
        {
            // It was noticed.
        }
    }

    // Keeps the first four bytes of the sound file and then claims 0x707070 entries, more than
    // seven million, with nothing but zeros behind them.
    Bytes counts(10'000'000);
    std::copy_n(sound.begin(), 4, counts.begin());
    std::fill_n(counts.begin() + 4, 3, uint8_t(0x70)); // of pictures, each of which has all its fields
    const int64_t before = MostMemory();
    EXPECT_THROW(AssetKind::Read({"Assets/ship.glb", counts, {}}), std::runtime_error);
    // The peak never falls, so the difference is what reading has added to it. Room for the
    // claimed number of entries must not be taken before they have been read.
    EXPECT_LT(MostMemory() - before, 200);
}
