// The small components that artists give to what stands in the world.

#include "Field.h"
#include "client/world/effects/AutoRotation.h"
#include "engine/core/Time.h"
#include "engine/physics/ColliderRaycaster.h"
#include "engine/render/MeshRenderer.h"
#include "engine/ui/Button.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
// Puts objects with the components under test into the world, lets time pass and looks where they
// are. Most places are on the x axis, so that `Seen` can tell them from one row of pixels.
class Parts : public Field
{
protected:
    // `aComponents` is the inside of a JSON list and may hold several; `aMore` must start with a
    // comma, as it continues the object. Scripts know the object's transform as `object`.
    SceneObject *Put(const std::string &aComponents, const std::string &aMore = "")
    {
        return Field::Put("object", R"({ "name": "Ship", "components": [)" + aComponents + "]" + aMore + "}",
                          "Engine.Transform");
    }
    static void ExpectNear(const Vector3 &aFound, const Vector3 &aWanted, const std::string &aCase = "")
    {
        // The margin covers rounding and the fact that time passes in whole frames.
        EXPECT_LT(glm::distance(aFound, aWanted), 0.02f) << aCase << aFound.x << ", " << aFound.y << ", " << aFound.z;
    }
    /// Children with white squares at these places of the x axis, in this order.
    static std::string Squares(const std::vector<int> &aPlaces, bool aActive = true)
    {
        std::string all;
        // The place is also in the name, so the square at -2 is `S-2`, which a template can refer
        // to as `@S-2`.
        for (const int place : aPlaces)
            all += std::string(all.empty() ? "" : ", ") + R"({ "name": "S)" + std::to_string(place) +
                   R"(", "position": [)" + std::to_string(place) + R"(, 0, 0], "active": )" +
                   (aActive ? "true" : "false") +
                   R"(, "components": [{ "type": "Engine.SpriteRenderer", "Sprite": "white" }] })";
        return R"(, "children": [)" + all + "]";
    }
    /// Of the places from -9 to 9 on the x axis, those where something is.
    std::vector<int> Seen() const
    {
        std::vector<int> seen;
        const Picture picture = Look();
        // Row 200 is y = 0, and x from -9 to 9 gives the columns 20 to 380. Things above or below
        // that row are not found.
        for (int x = -9; x <= 9; ++x)
            if (picture.At(200 + x * 20, 200) != BLACK) seen.push_back(x);
        return seen;
    }
    using Places = std::vector<int>;
};
}

// While the delay runs, children, sparks and animation must all hold still; then they start
// together. Both orders of the components are tried, because the delay must also hold back what
// comes before it in the list.
TEST_F(Parts, OfAnEffectWaitAndBeginTogether)
{
    const std::string delay = R"({ "type": "Quillmark.Art.Delay", "delayTime": 1 })";
    const std::string spark =
        R"({ "type": "Engine.ParticleSystem", "Rate": 0, "Bursts": [{ "Count": 1 }], "Duration": 0.5,
        "StartSpeed": 0, "StartSize": 1, "Lifetime": 0.4, "ColorOverLife": [], "Shape": { "Kind": "BOX", "Size": [0, 0, 0] },
        "Sprites": ["white"] })";
    const std::string animation = R"({ "type": "Engine.Animation", "Clips": ["rise"] })";
    AddClip("rise", {{0, {}}, {10, {0, 0, 10}}});
    for (const std::string &components :
         {delay + ", " + spark + ", " + animation, animation + ", " + spark + ", " + delay})
    {
        SceneObject *effect = Put(components, Squares({-3, 3, 6}));
        EXPECT_EQ(Seen(), Places());
        Pass(0.7);
        EXPECT_EQ(Seen(), Places());
        effect->SetActive(false); // shown anew, it waits anew
        effect->SetActive(true);
        // Together 1.4 seconds have passed, but only 0.7 since it was shown anew, so nothing may
        // be seen yet. After another 0.4 the delay of 1 second is over, and the spark appears at
        // 0, where the effect itself is.
        Pass(0.7);
        EXPECT_EQ(Seen(), Places());
        EXPECT_EQ(effect->Transform().Position().z, 0);
        Pass(0.4);
        EXPECT_EQ(Seen(), (Places{-3, 0, 3, 6}));
        Pass(1);
        EXPECT_EQ(Seen(), (Places{-3, 3, 6})) << "sparks come once";
        // The clip rises by 1 unit a second and began after the delay: 0.7 + 0.4 + 1 - 1 = 1.1.
        EXPECT_NEAR(effect->Transform().Position().z, 1.1f, 0.05f);

        auto *again = static_cast<Component *>(effect->Get(*Class::Named("Quillmark.Art.Delay")));
        Lua().Globals().Set("delay", again);
        Run("delay.delayTime = 0.2; delay:InvokePlay(true, false)"); // and again and again
        EXPECT_EQ(Seen(), Places());
        Pass(0.3);
        EXPECT_EQ(Seen(), (Places{-3, 0, 3, 6}));
        // Now the sparks repeat. Some 2.1 seconds after the start, a round of 0.5 seconds is 0.1
        // old, and its spark, which lives for 0.4, is still there.
        Pass(2);
        EXPECT_EQ(Seen(), (Places{-3, 0, 3, 6}));
        DestroyNow(effect);
    }
}

// The squares start inactive and are switched on by their own delays, whatever their order in the
// list. An entry without a delay comes at once, and an empty one is passed over.
TEST_F(Parts, AppearOneAfterTheOther)
{
    SceneObject *object = Put(R"({ "type": "Quillmark.ExTools.PhysicalSyatemDelay", "delaySystem": [
        { "rootNode": "@S2", "delay": 0.5 }, { "rootNode": "@S-2" }, { "rootNode": "@S5", "delay": 1.5 }, {}] })",
                              Squares({-2, 2, 5}, false));
    Pass(0.1);
    EXPECT_EQ(Seen(), Places{-2});
    Pass(0.5);
    EXPECT_EQ(Seen(), (Places{-2, 2}));
    // Time spent inactive doesn't count, nor does the time before it. If the count went on from
    // 0.6, one more second would make 1.6 and the square at 5, due after 1.5, would be there
    // already.
    object->SetActive(false);
    Pass(1.5);
    object->SetActive(true);
    Pass(1);
    EXPECT_EQ(Seen(), (Places{-2, 2})) << "it waits anew";
    Pass(0.6);
    EXPECT_EQ(Seen(), (Places{-2, 2, 5}));
}

// A press on the ship plays `Click`, which holds it at a height of 5, for a second before
// `Sailing` brings it back to 0. The button is on the parent, so `clicks` shows that a press on
// the ship also reaches what it belongs to.
TEST_F(Parts, AnswerAPress)
{
    AddClip("Sailing", {{0, {}}, {9, {}}});
    AddClip("Click", {{0, {0, 5, 0}}, {9, {0, 5, 0}}});
    mCamera->Owner().Add<ColliderRaycaster>();
    SceneObject *ship =
        Put(R"({ "type": "Engine.Animation", "Clips": ["Sailing", "Click"] }, { "type": "ClickAnimTrigger",
        "animTimeLength": 1 }, { "type": "Engine.BoxCollider", "Size": [2, 2, 2] })");
    const auto height = [&] { return ship->Transform().Position().y; };
    int clicks = 0;
    SceneObject *fleet = SceneObject::Make("Fleet");
    fleet->Add<Button>()->OnClick.Add([&] { ++clicks; });
    ship->Transform().SetParent(&fleet->Transform());
    Pass(0.1);
    // The box reaches 1 unit, or 20 pixels, from the middle at 200. A press at 250 misses it, one
    // at 215 hits. Once the ship is at 5 its middle is at 300, so 315 hits.
    Click({200, 250});
    Pass(0.5);
    EXPECT_NEAR(height(), 0, 0.01f) << "beside it";
    Click({200, 215});
    Pass(0.5);
    EXPECT_NEAR(height(), 5, 0.01f);
    Click({200, 315}); // there it is now: from this on, another second
    Pass(0.4);
    EXPECT_NEAR(height(), 5, 0.01f);
    Pass(0.4);
    // That is 1.3 seconds of passing time after the first hit, and 0.8 after the second.
    EXPECT_NEAR(height(), 0, 0.01f);
    EXPECT_EQ(clicks, 2) << "of what it belongs to";
}

// A clip moves an object relative to where it was made. From (3, 4), a way of 2 along x in a
// second leads to (4, 4) at half time and (5, 4) at the end. The object's own rotation of 30
// degrees doesn't bend that way.
TEST_F(Parts, PlayAClipWhereTheyWereMade)
{
    AddClip("round", {{0, {}}, {1, {2, 0, 0}}});
    AddClip("still", {});
    AnimationClip::Motion motion;
    // Has rotations but no positions, so the object must stay in its place while it turns from 30
    // to 30 + 90 = 120 degrees.
    motion.Rotations = {{0, {1, 0, 0, 0}}, {1, FromEuler({0, 0, 90})}};
    auto *turn = AddClip("turn", {});
    turn->SetMotions({motion});
    const auto play = [&](const std::string &aClip)
    {
        return Put(R"({ "type": "OffsetAnimationPlayer", "animationClip": ")" + aClip + "\" }",
                   R"(, "position": [3, 4, 0], "rotation": [0, 0, 30])");
    };
    SceneObject *round = play("round"), *still = play("still"), *turned = play("turn");
    Pass(0.5);
    ExpectNear(round->Transform().Position(), {4, 4, 0});
    Pass(2);
    ExpectNear(round->Transform().Position(), {5, 4, 0});
    ExpectNear(round->Transform().Angles(), {0, 0, 30});
    for (const SceneObject *object : {still, turned}) ExpectNear(object->Transform().Position(), {3, 4, 0});
    ExpectNear(turned->Transform().Angles(), {0, 0, 120});
    Lua().Globals().Set("turned", turned->Get(*Class::Named("OffsetAnimationPlayer")));
    Lua().Globals().Set("clip", mNamed["round"]);
    // The time that has passed stays: after 2.5 seconds the new clip, 1 second long, is at its end
    // at once.
    Run("turned.animationClip = clip");
    Pass(0.1);
    ExpectNear(turned->Transform().Position(), {5, 4, 0}, "another clip in place of one that is over");
    // Showing it again restarts the clip from the place where it was made. Starting from where it
    // had ended would give (6, 4).
    round->SetActive(false);
    round->SetActive(true);
    Pass(0.5);
    ExpectNear(round->Transform().Position(), {4, 4, 0}, "from the beginning");
}

// The length of `rotVec` counts: 45 times -2 is -90 degrees a second, from 30 to -60 after the
// first. The child has 30 + 60 = 90 degrees in the world and must keep them while its carrier
// turns.
TEST_F(Parts, TurnOnAndOn)
{
    SceneObject *carrier = Put(R"({ "type": "AutoRotation", "speed": 45, "rotVec": [0, 0, -2] })",
                               R"(, "rotation": [0, 0, 30], "children": [{ "rotation": [0, 0, 60],
                                   "components": [{ "type": "AutoRotation" }] }])");
    const Transform *resting = carrier->Transform().Child(0);
    Pass(1);
    ExpectNear(carrier->Transform().Right(), FromEuler({0, 0, -60}) * Vector3(1, 0, 0));
    ExpectNear(resting->Right(), {0, 1, 0}, "whatever carries it");
    // 719.1 degrees, 0.9 short of two rounds. That moves the tip by about 0.016, within the
    // margin.
    Pass(7.99);
    ExpectNear(carrier->Transform().Right(), FromEuler({0, 0, -60}) * Vector3(1, 0, 0), "two rounds later");

    auto *hand = Put(R"({ "type": "AutoRotation", "speed": 0.0083333, "rotVec": [0, 0, 1] })",
                     R"(, "rotation": [0, 0, 270])") // of a clock, at nine
                     ->Get<AutoRotation>();
    // Each of the 72,000 steps turns it by about 0.00014 degrees. Near 270 a float has steps of
    // about 0.00003, so adding to a float angle each time would round too coarsely and miss 280 by
    // far more than 0.01.
    for (int i = 0; i < 20 * 60 * 60; ++i)
    {
        Time::Step(1.0 / 60);
        hand->OnUpdate();
    }
    EXPECT_NEAR(hand->Transform().Angles().z, 280, 0.01f) << "twenty minutes later";
}

// The bed is 4 units wide and the texture 4 pixels, so each stripe covers 1 unit. At 0.25 a second
// the picture moves by one stripe. All three beds share one material and must flow alike, also the
// one without the component and the one whose component has no speed set.
TEST_F(Parts, LetTexturesFlow)
{
    Picture stripes(4, 1, BLUE);
    stripes.At(0, 0) = RED;
    auto *texture = New<Texture>("stripes", stripes);
    texture->Wrap = Texture::EWrap::REPEAT;
    texture->IsSmooth = false;
    Material *river = Material::Of(nullptr);
    river->Textures["_MainTex"] = texture;
    // Whole rounds, so the picture starts as if at 0. But near 200,000 a float has steps of 1/64,
    // and the 0.004 of a frame at 60 a second would be lost if simply added.
    river->Vectors["_MainTex_ST"] = {1, 1, 200'000, 0}; // as after ten days
    auto *bed = New<Mesh>("bed");
    bed->SetPoints({{-2, -1, 0}, {-2, 1, 0}, {2, 1, 0}, {2, -1, 0}});
    bed->SetUvs({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    bed->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
    for (Asset *asset : std::initializer_list<Asset *>{texture, river, bed}) Keep(asset);
    mNamed.insert({{"river", river}, {"bed", bed}});
    const std::string mesh = R"({ "type": "Engine.MeshRenderer", "Mesh": "bed", "Material": "river" })";
    Lua().Globals().Set("river", Put(mesh + R"(, { "type": "Quillmark.Art.QuillMarkUV", "USpeed": 0.25 })"));
    Put(mesh, R"(, "position": [0, 5, 0])");
    Put(mesh + R"(, { "type": "Quillmark.Art.QuillMarkUV" })", R"(, "position": [0, -5, 0])");
    Put(R"({ "type": "Quillmark.Art.QuillMarkUV", "USpeed": 1 })"); // has no mesh
    for (const float second : {0, 1, 2, 3, 4})
    {
        // Red starts on the left at -1.5, comes in again on the right at 1.5 and moves left by 1 a
        // second.
        const float red = second == 0 ? -1.5f : 2.5f - second;
        for (const float y : {0, 5, -5})
        {
            EXPECT_EQ(At({red, y}), RED) << second << y;
            EXPECT_EQ(At({red > 0 ? red - 1 : red + 1, y}), BLUE) << second << y;
        }
        Pass(1);
    }
    // Changing the transparency gives this bed its own material. After 5 seconds red is at 1.5
    // again, and the copy must carry on from there.
    Run("effect = river:Add(Quillmark.Public.EffectExtendedPublic); effect.Transparency = 0.5; effect.Transparency = "
        "0");
    EXPECT_EQ(At({1.5f, 0}), RED);
    Pass(1);
    EXPECT_EQ(At({0.5f, 0}), RED) << "it flows on with a material of its own";
    texture->Wrap = Texture::EWrap::CLAMP;
    // 251 seconds move it on by 62.75 widths. With clamping, whatever lies past the right edge
    // shows the last column, which is blue.
    Frame::Run(251); // 64 times its size
    EXPECT_EQ(At({-1.5f, 0}), BLUE) << "what doesn't repeat is gone for good";
}

// Each frame adds about 0.0000008, less than half of the 0.000004 between neighbouring floats at
// 40, so adding it to the material directly would change nothing. After 1200 frames, or 10
// seconds, the sum of 0.001 must still have arrived.
TEST_F(Parts, LetTexturesFlowHoweverSlowlyAndLate)
{
    Material *clouds = Material::Of(nullptr);
    Keep(clouds);
    mNamed.insert({"clouds", clouds});
    Put(R"({ "type": "Engine.MeshRenderer", "Material": "clouds" },
           { "type": "Quillmark.Art.QuillMarkUV", "USpeed": 0.0001 })");
    clouds->Vectors["_MainTex_ST"] = {1, 1, 40, 0}; // as after some days
    for (int i = 0; i < 1200; ++i) Frame::Run(1.0 / 120);
    EXPECT_NEAR(clouds->Vectors["_MainTex_ST"].z, 40.001f, 1e-5f);
}

// `ProjectileScale` goes from 1 at a distance of 5.37 to its end scale at 17.97. Halfway, at
// 11.67, x is 1 + 2.52 / 2 = 2.26 and y is 0.75. `EditorProjectileScale` does nothing until it is
// given a camera.
TEST_F(Parts, GrowWithTheirDistance)
{
    SceneObject *shot = Put(R"({ "type": "ProjectileScale", "EndToFirstScaleX": 3.52, "EndToFirstScaleY": 0.5 })");
    SceneObject *tried = Put(R"({ "type": "EditorProjectileScale", "EndToFirstScaleX": 3 })");
    Lua().Globals().Set("shot", tried->Get(*Class::Named("EditorProjectileScale")));
    Pass(0.1);
    ExpectNear(tried->Transform().LocalScale(), Vector3(1), "without a camera");
    Lua().Globals().Set("camera", mCamera);
    Run("shot.targetCamera = camera");
    // The last number follows another line, 1 + 2 * (distance - 10) / 12, which isn't held at 1:
    // 5.37 gives 0.228.
    for (const auto &[distance, own, editors] : std::initializer_list<std::tuple<float, Vector3, float>>{
             {5.37f, {1, 1, 1}, 0.228f}, {17.97f, {3.52f, 0.5f, 1}, 2.328f}, {11.67f, {2.26f, 0.75f, 1}, 1.278f}})
    {
        // The camera is at z = -10, so this puts both at the wanted distance from it.
        for (SceneObject *object : {shot, tried}) object->Transform().SetPosition({0, 0, distance - 10});
        Pass(0.1);
        ExpectNear(shot->Transform().LocalScale(), own);
        ExpectNear(tried->Transform().LocalScale(), {editors, 1, 1});
    }
    // A frame without an active camera must pass too.
    mCamera->Owner().SetActive(false);
    Pass(0.1);
}
