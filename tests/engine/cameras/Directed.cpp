/*
 * Checks how a CameraDirector moves the real camera according to the virtual cameras in the scene.
 * The tests place views, run frames and compare the camera's place, direction or picture with what
 * geometry predicts. In each frame the scene moves first, up to the late hooks; then the chosen
 * view works out its place and its aim, extensions may change either, and the director passes the
 * result to the camera, blended if it has just changed views. Time is the game's, so blends and
 * lags depend on the seconds passed and on Time::Scale.
 */
#include "engine/cameras/CameraDirector.h"
#include "engine/cameras/FreeLookCamera.h"
#include "engine/cameras/ICameraExtension.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/engine/render/Stage.h"

#include <functional>
#include <limits>

using namespace Engine;

namespace
{
/// Does in its late hook, and after each stage of the virtual camera on its object, what the test asks for.
class Helper : public Component, public ICameraExtension
{
public:
    // Either function may be left empty, and then its hook does nothing.
    std::function<void()> Late;
    std::function<void(VirtualCamera &, ECameraStage, Vector3 &, Quaternion &)> Stage;

    void OnLateUpdate() override
    {
        if (Late) Late();
    }
    void OnCameraStage(VirtualCamera &aCamera, ECameraStage aStage, Vector3 &aPosition, Quaternion &aRotation) override
    {
        if (Stage) Stage(aCamera, aStage, aPosition, aRotation);
    }
};
const auto helper = Describe<Helper, Component>("Test.CameraHelper");

/// A camera with a director, and what virtual cameras may follow.
class DirectedCamera : public Stage
{
protected:
    // The scale is shared by all tests, so one that stops time must not leave it stopped for the
    // next.
    ~DirectedCamera() override { Time::Scale = 1; }

    // Each component gets an object of its own, so that it can be moved, switched off or destroyed
    // without touching the others.
    template <class T>
    static T *Add(Vector3 aPosition = {}, const std::string &aName = "View")
    {
        SceneObject *object = SceneObject::Make(aName);
        object->Transform().SetPosition(aPosition);
        return object->Add<T>();
    }

    static void Run(double aSeconds, double aFrame = 0.01)
    {
        // The number of frames is rounded, as a quotient just below 160 would otherwise lose a
        // frame.
        for (int frames = int(std::lround(aSeconds / aFrame)); frames > 0; --frames) Frame::Run(aFrame);
    }

    void ExpectAt(Vector3 aPosition, const std::string &aWhat = "", float aTolerance = 1e-3f) const
    {
        const Vector3 position = mCamera->Transform().Position();
        // A position that is not a number fails here too, since no comparison with it holds.
        EXPECT_LT(glm::distance(position, aPosition), aTolerance)
            << aWhat << ": " << position.x << ", " << position.y << ", " << position.z;
    }
    // Both directions are needed, because the forward one alone wouldn't show a camera that is
    // rolled. They are normalised here, so callers may pass vectors of any length but zero.
    void ExpectFacing(Vector3 aForward, Vector3 aUp, const std::string &aWhat = "") const
    {
        const Engine::Transform &own = mCamera->Transform();
        EXPECT_LT(glm::distance(own.Forward(), glm::normalize(aForward)), 1e-3f) << aWhat;
        EXPECT_LT(glm::distance(own.Up(), glm::normalize(aUp)), 1e-3f) << aWhat;
    }

    Camera *const mCamera = AddCamera({0, 0, -10});
    // Needs mCamera, which therefore has to be declared before it.
    CameraDirector *const mDirector = mCamera->Owner().Add<CameraDirector>();
    Engine::Transform *const mShip = &SceneObject::Make("Ship")->Transform();
};
}

TEST_F(DirectedCamera, ShowsWhatTheHighestVirtualCameraSees)
{
    AddSprite({0, 0, 0}, RED);
    AddSprite({100, 0, 0}, GREEN);
    AddSprite({200, 0, 0}, BLUE);
    EXPECT_EQ(Draw().At(20, 10), RED) << "it is left alone";

    const auto look = [&](float aX, int32_t aPriority)
    {
        auto *view = Add<VirtualCamera>({aX, 0, -10});
        view->Height = 20;
        view->Priority = aPriority;
        return view;
    };
    mDirector->Blend = ECameraBlend::CUT;
    VirtualCamera *green = look(100, 1), *blue = look(200, 1);
    look(0, 0);
    EXPECT_EQ(Draw().At(20, 10), BLUE) << "the newest of equals";
    // Switching a view off and on makes it the newest among those of equal priority.
    green->SetEnabled(false);
    green->SetEnabled(true);
    EXPECT_EQ(Draw().At(20, 10), GREEN);
    blue->Priority = 2;
    EXPECT_EQ(Draw().At(20, 10), BLUE);

    EXPECT_EQ(Draw().At(22, 10), BLACK);
    // At a quarter of the height the sprite looks four times as large and covers the second pixel.
    // A field of view then takes precedence over Height: 90 degrees at a distance of 10 show 2 ×
    // 10 × tan 45° = 20, as much as at first.
    blue->Height = 5;
    EXPECT_EQ(Draw().At(22, 10), BLUE);
    blue->FieldOfView = 90;
    EXPECT_EQ(Draw().At(22, 10), BLACK);
    // The sprite is 10 away and so lies before the near plane.
    blue->Near = 11;
    EXPECT_EQ(Draw().At(20, 10), BLACK);
    blue->Owner().SetActive(false);
    EXPECT_EQ(Draw().At(20, 10), GREEN);
}

TEST_F(DirectedCamera, SeesThingsWhereTheyAreInThisFrame)
{
    SpriteRenderer *sprite = AddSprite({}, RED);
    auto *mover = Add<Helper>();
    // The sprite moves in the late hook, after which the director still has to act, or the picture
    // would lag a frame behind. As the camera is destroyed here, mCamera and mDirector can't be
    // used in this test any more.
    mover->Late = [&]
    {
        sprite->Transform().Move({7, 3, 0});
        if (sprite->Transform().Position().x > 21) return;
        // All of it anew, late in the very frame that shows it.
        DestroyNow(SceneObject::Find("Camera"));
        DestroyNow(SceneObject::Find("View"));
        AddCamera()->Owner().Add<CameraDirector>();
        auto *view = Add<VirtualCamera>();
        view->Follow = &sprite->Transform();
        view->Height = 20;
        // A lag would show as a sprite off the centre, but a new view begins in its place without
        // one.
        view->Lag = 0.5f;
    };
    for (int frame = 0; frame < 3; ++frame)
    {
        const Picture picture = Draw();
        EXPECT_EQ(picture.At(20, 10), RED);
        EXPECT_EQ(picture.At(22, 10), BLACK);
    }
}

TEST_F(DirectedCamera, PassesFromViewToView)
{
    struct Case
    {
        ECameraBlend Style;
        float AtQuarter;
    };
    // A quarter of the way through, at t = 0.25, easing in gives t² = 0.0625 and easing out 1 -
    // 0.75² = 0.4375. Both together give 3t² - 2t³ = 0.15625, which is also used for a style that
    // doesn't exist.
    for (const auto &[style, place] :
         {Case{ECameraBlend::CUT, 100}, Case{ECameraBlend::LINEAR, 25}, Case{ECameraBlend::EASE_IN_OUT, 15.625f},
          Case{ECameraBlend::EASE_IN, 6.25f}, Case{ECameraBlend::EASE_OUT, 43.75f}, Case{ECameraBlend(77), 15.625f}})
    {
        auto *from = Add<VirtualCamera>();
        mDirector->Blend = ECameraBlend::CUT;
        Run(0.02);
        auto *to = Add<VirtualCamera>({100, 0, 0});
        to->Height = 110;
        mDirector->Blend = style;
        mDirector->BlendTime = 2;
        Frame::Run(30); // a long frame in which the choice is made doesn't use up the time
        ExpectAt({style == ECameraBlend::CUT ? 100 : 0, 0, 0});
        Run(0.5);
        ExpectAt({place, 0, 0}, "style " + std::to_string(int(style)));
        // The height passes from 10 to 110 along the same curve as the place, so it is 10 more
        // than x.
        EXPECT_NEAR(mCamera->HeightAt(1), 10 + place, 1e-2f);
        Run(1.6);
        ExpectAt({100, 0, 0});
        DestroyNow(&from->Owner());
        DestroyNow(&to->Owner());
    }
}

TEST_F(DirectedCamera, NeverJumpsWhileItPassesOver)
{
    mDirector->Blend = ECameraBlend::LINEAR;
    auto *first = Add<VirtualCamera>();
    first->Follow = mShip;
    Frame::Run(0.01);
    ExpectAt({0, 0, -10}, "the first view is there at once");

    auto *second = Add<VirtualCamera>({100, 0, -10});
    second->Transform().SetAngles({0, 180, 0});
    auto *sailing = Add<Helper>();
    sailing->Late = [&]
    {
        mShip->Move({0, 0.1f, 0});
        // To and fro about the opposite direction, for which either way round is the shorter one.
        second->Transform().SetAngles({0, Time::Frame() % 2 ? 179 : 181, 0});
    };
    Vector3 place = mCamera->Transform().Position(), forward = mCamera->Transform().Forward();
    const auto run = [&](double aSeconds)
    {
        for (int i = 0; i < int(aSeconds * 100); ++i)
        {
            Frame::Run(0.01);
            const Vector3 now = mCamera->Transform().Position(), ahead = mCamera->Transform().Forward();
            // The blend covers 100 units in a second, 1 in each frame, and turns by about 0.03 in
            // each. The limits leave some room above that but would catch a jump.
            EXPECT_LT(glm::distance(now, place), 1.5f);
            EXPECT_LT(glm::distance(ahead, forward), 0.1f);
            place = now, forward = ahead;
        }
    };
    run(0.5);
    EXPECT_NEAR(place.x, 50, 2) << "what it leaves goes on to follow the ship";
    // Halfway through, the camera has half the height of the first view, which keeps rising with
    // the ship, and half of the second's, which is 0.
    EXPECT_NEAR(place.y, mShip->Position().y / 2, 0.2);
    // The choice changes twice while a blend is under way, and then the view being left is
    // destroyed. Each time the camera has to go on from where it is.
    first->Priority = 1;
    run(0.3);
    second->Priority = 2;
    run(0.3);
    DestroyNow(&first->Owner());
    run(0.2);
    Time::Scale = 0;
    const Vector3 paused = place;
    run(0.5);
    EXPECT_EQ(place, paused);
    Time::Scale = 1;
    run(1);
    ExpectAt({100, 0, -10});

    // Without a view, scripts may move the camera; the next view takes over from there.
    second->SetEnabled(false);
    Frame::Run(0.01);
    mCamera->Transform().SetPosition({100, 5, -10});
    Frame::Run(0.01);
    ExpectAt({100, 5, -10});
    // The script's move was a jump of 5, so the check starts again from the new place.
    place = {100, 5, -10};
    second->SetEnabled(true);
    run(1.1);
    ExpectAt({100, 0, -10});
}

TEST_F(DirectedCamera, TrailsBySecondsWhateverTheFramesAre)
{
    mDirector->Blend = ECameraBlend::CUT;
    auto *view = Add<VirtualCamera>();
    view->Follow = mShip;
    view->Lag = 0.5f;
    auto *sailing = Add<Helper>();
    // The ship sails at 10 units per second, so with a lag of 0.5 s the view falls behind by 10 ×
    // 0.5 = 5 in the end.
    sailing->Late = [&] { mShip->SetPosition({float(10 * Time::Now()), 0, 0}); };
    for (const std::vector<double> &frames :
         {std::vector<double>{0.01}, {0.1}, {0.013, 0.137}, {1e-6, 0.1}, {1.0}, {5000.0}})
    {
        view->SetEnabled(false);
        Frame::Run(0.01);
        view->SetEnabled(true);
        Frame::Run(0.01);
        ExpectAt(mShip->Position() + Vector3(0, 0, -10), "a view that comes is in its place");
        const double begin = Time::Now();
        for (size_t i = 0; Time::Now() < begin + 1; ++i) Frame::Run(frames[i % frames.size()]);
        // The gap grows towards 5 by an exponential: after one second it is 5 × (1 - e^-2), about
        // 4.32. The time really passed is used, since the last frame may go beyond the second. One
        // frame of 5000 s must agree with it as well as many short ones.
        const float behind = 5 * (1 - std::exp(-float(Time::Now() - begin) / 0.5f));
        ExpectAt(mShip->Position() + Vector3(-behind, 0, -10), "frames of " + std::to_string(frames[0]), 0.02f);
    }
}

TEST_F(DirectedCamera, GoesRoundWhatItFollows)
{
    mShip->SetPosition({5, 0, 0});
    mDirector->Blend = ECameraBlend::CUT;
    struct Case
    {
        Vector3 Offset;
        float HeadingBias, X;
        Vector3 From, Up; // the picture's
    };
    const float half = std::sqrt(0.5f);
    auto *orbit = Add<OrbitCamera>();
    orbit->Follow = mShip;
    // HeadingBias and X add up: 60 + 30 turns the offset by 90 degrees, from -z to -x, and 180 +
    // 360 is the same as 180. Looking straight down or up, the view direction gives no heading, so
    // the upper edge of the picture has to follow from the angle.
    for (const Case &each :
         {Case{{0, 0, -10}, 0, 0, {0, 0, -10}, {0, 1, 0}}, Case{{0, 0, -10}, 60, 30, {-10, 0, 0}, {0, 1, 0}},
          Case{{0, 10, -10}, 90, -90, {0, 10, -10}, {0, half, half}},
          Case{{0, 10, -10}, 180, 360, {0, 10, 10}, {0, half, -half}},
          Case{{0, 10, 0}, 0, 0, {0, 10, 0}, {0, 0, 1}}, // straight down
          Case{{0, 10, 0}, 0, 90, {0, 10, 0}, {1, 0, 0}}, Case{{0, -10, 0}, 0, 90, {0, -10, 0}, {-1, 0, 0}}})
    {
        orbit->Offset = each.Offset;
        orbit->HeadingBias = each.HeadingBias;
        orbit->X = each.X;
        Frame::Run(0.01);
        ExpectAt(mShip->Position() + each.From);
        ExpectFacing(-each.From, each.Up, std::to_string(each.HeadingBias));
    }
    // Where it is itself the ship, it still looks ahead.
    orbit->Offset = {};
    Frame::Run(0.01);
    ExpectFacing({1, 0, 0}, {0, 1, 0});

    auto *freeLook = Add<FreeLookCamera>();
    freeLook->Follow = mShip;
    // An orbit is a height and a radius. Y leads from Bottom at 0 through Middle at 0.5 to Top at
    // 1.
    freeLook->Top = {10, 0};
    freeLook->Middle = {5, 5};
    freeLook->Bottom = {0, 6};
    freeLook->X = 90;
    for (const auto &[y, from] : {std::pair(0.0f, Vector3(-6, 0, 0)), {0.5f, {-5, 5, 0}}, {1.0f, {0, 10, 0}}})
    {
        freeLook->Y = y;
        Frame::Run(0.01);
        ExpectAt(mShip->Position() + from);
    }
    ExpectFacing({0, -1, 0}, {1, 0, 0});
    for (float y = -0.5f; y < 1.5f; y += 0.01f) // on a smooth way, and never beyond the orbits
    {
        const Vector3 before = mCamera->Transform().Position();
        freeLook->Y = y;
        Frame::Run(0.01);
        const Vector3 reach = mCamera->Transform().Position() - mShip->Position();
        EXPECT_TRUE(reach.y >= 0 && reach.y <= 10 && reach.x <= 1e-3f && reach.x >= -6) << y;
        // The first step is left out, as the camera comes from the top orbit down to the bottom
        // one.
        EXPECT_TRUE(y < -0.49f || glm::distance(mCamera->Transform().Position(), before) < 0.3f) << y;
    }

    // To the nearest place of its orbits, at once.
    freeLook->Lag = 1;
    // With a lag of 1 the view would take seconds to get there, but a jump skips it. The place is
    // 5 above the ship and 5 beside it, exactly on the middle orbit. The next one is above all
    // orbits and ends at the top, whose radius is 0.
    freeLook->JumpTo({5, 5, 5}, Quaternion(0, 0, 0, 0));
    Frame::Run(0.01);
    ExpectAt({5, 5, 5});
    freeLook->JumpTo({5, 30, 1}, Quaternion(0, 0, 0, 0));
    Frame::Run(0.01);
    ExpectAt({5, 10, 0});
    freeLook->Follow = nullptr;
    freeLook->JumpTo({1, 2, 3}, FromEuler({0, 90, 0}));
    Frame::Run(0.01);
    ExpectAt({1, 2, 3});
    ExpectFacing({1, 0, 0}, {0, 1, 0});
}

TEST_F(DirectedCamera, LetsExtensionsChangeEachStage)
{
    auto *view = Add<VirtualCamera>();
    view->Follow = view->LookAt = mShip;
    std::vector<ECameraStage> stages;
    auto *extension = view->Owner().Add<Helper>();
    extension->Stage = [&](VirtualCamera &aCamera, ECameraStage aStage, Vector3 &aPosition, Quaternion &aRotation)
    {
        stages.push_back(aStage);
        aCamera.FieldOfView = 42;
        if (aStage == ECameraStage::PLACE) aPosition = {10, 0, 0};
        else aRotation = aRotation * FromEuler({0, 0, 90});
    };
    for (int i = 0; i < 3; ++i) Frame::Run(0.01); // changes don't add up
    // Two stages in each of three frames, first the place and then the aim.
    EXPECT_EQ(stages.size(), 6u);
    EXPECT_EQ(stages[0], ECameraStage::PLACE);
    EXPECT_EQ(stages[1], ECameraStage::AIM);
    ExpectAt({10, 0, 0});
    ExpectFacing({-1, 0, 0}, {0, 0, -1}, "it aims from the changed place");
    EXPECT_EQ(mCamera->FieldOfView, 42);

    extension->SetEnabled(false);
    Frame::Run(0.01);
    ExpectAt({0, 0, -10});
    ExpectFacing({0, 0, 1}, {0, 1, 0});

    extension->SetEnabled(true);
    extension->Stage = [&](VirtualCamera &aCamera, ECameraStage, Vector3 &, Quaternion &)
    {
        // Destroys the view, this helper on the same object and the director while all of them are
        // at work. The camera has to stay where it was, and the next frame must run without them.
        DestroyNow(&aCamera.Owner());
        DestroyNow(mDirector);
    };
    Frame::Run(0.01);
    Frame::Run(0.01);
    ExpectAt({0, 0, -10});
}

TEST_F(DirectedCamera, StaysSteadyWhateverItFollows)
{
    const float none = std::numeric_limits<float>::quiet_NaN();
    auto *view = Add<VirtualCamera>();
    view->Follow = view->LookAt = mShip;
    view->Offset = {0, 0, -5};
    view->Lag = 0.1f;
    Frame::Run(0.01);
    mShip->SetPosition({none, 0, 0});
    // For a ship whose place is not a number the view keeps its last one. Its lag must not take
    // the value in either, or it could never get to the ship's next place.
    Run(0.1);
    ExpectAt({0, 0, -5});
    mShip->SetPosition({3, 0, 0});
    // A second is ten times the lag, which leaves 3 × e^-10, about 0.0001, within the tolerance.
    Run(1);
    ExpectAt({3, 0, -5});

    mShip->Owner().SetActive(false);
    mShip->SetPosition({4, 0, 0});
    Run(1);
    ExpectAt({4, 0, -5});
    view->Offset = {}; // it follows and looks at the very same point
    Frame::Run(0.01);
    ExpectAt({4, 0, 0});
    // From the very point it looks at there is no direction, so it keeps the one it had.
    ExpectFacing({0, 0, 1}, {0, 1, 0});
    DestroyNow(&mShip->Owner());
    Run(0.1);
    ExpectAt({4, 0, 0});
    ExpectFacing({0, 0, 1}, {0, 1, 0});
}

TEST_F(DirectedCamera, ObeysScripts)
{
    LuaEnvironment lua;
    // `director` and `look` are globals so that the later scripts can use them. X = 90 on the
    // middle orbit, 4 high with a radius of 3, leads to (-3, 4, 0).
    lua.Run(R"lua(
        local camera = Engine.Camera.Main().Owner
        director = camera:Get(Engine.CameraDirector)
        director.Blend = 0
        assert(director.Blend == Engine.ECameraBlend.CUT)
        look = Engine.SceneObject("Look"):Add(Engine.FreeLookCamera)
        look.Follow = Engine.SceneObject.Find("Ship").Transform
        assert(look.LookAt == nil)
        look.Top, look.Middle, look.Bottom = Engine.CameraOrbit(8, 3), Engine.CameraOrbit(4, 3), Engine.CameraOrbit(0, 3)
        look.X, look.Y, look.FieldOfView = 90, 0.5, 60
    )lua",
            "look");
    Frame::Run(0.01);
    ExpectAt({-3, 4, 0});
    EXPECT_EQ(mCamera->FieldOfView, 60);
    // A place at height 0 towards -z belongs to the bottom orbit, and its radius of 3 gives (0, 0,
    // -3).
    lua.Run("look:JumpTo(Engine.Vector3(0, 0, -1), Engine.Quaternion())", "jump");
    Frame::Run(0.01);
    ExpectAt({0, 0, -3});
    lua.Run("look.Follow = nil; look.Owner.Transform.Position = Engine.Vector3(1, 2, 3)", "leave");
    Frame::Run(0.01);
    ExpectAt({1, 2, 3});
}
