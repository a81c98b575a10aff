/*
 * Plays a small scene with simulated keys, sticks and mouse moves, and checks where the figure and
 * the cameras end up. Input goes through the engine's Input, the components take it up while Pass
 * or Frame::Run lets frames go by, and the tests then read positions and directions. The figure is
 * steered relative to the camera, so several tests turn or remove the camera to see which way it
 * walks.
 */
#include "client/fight/FreeCameras.h"
#include "client/fight/InputManager.h"
#include "client/fight/QMEventCore.h"
#include "client/lua/LuaGlobalState.h"
#include "tests/client/ui/ScriptDesk.h"

#include <cmath>

using namespace Engine;
using namespace FightDemo;

namespace
{
/// A figure on a ground with a wall to the right of it, and a camera that goes round it.
class Fight : public ScriptDesk
{
protected:
    Fight()
    {
        // The ground's top lies at y = -0.5 + 0.5 = 0. The wall's near side is at x = 3 - 0.5 =
        // 2.5, which stops the middle of the figure near x = 2.
        Add(R"({
            "name": "Fight",
            "children": [
                { "name": "Ground", "components": [
                    { "type": "Engine.BoxCollider", "Center": [0, -0.5, 0], "Size": [50, 1, 50] },
                    { "type": "Engine.BoxCollider", "Center": [3, 1, 0], "Size": [1, 2, 50] } ] },
                { "name": "Figure", "components": [
                    { "type": "Engine.CharacterController" },
                    { "type": "FightDemo.ThirdPersonSolution",
                      "camController": "@Camera", "fire": "@Figure/Sparks", "moveInertia": 10 } ],
                  "children": [
                    { "name": "Sparks", "components": [{ "type": "Engine.ParticleSystem", "Emits": false }] } ] },
                { "name": "Camera", "components": [
                    { "type": "Engine.Camera", "FieldOfView": 40 },
                    { "type": "FightDemo.CameraController", "target": "@Figure" } ] },
                { "name": "Hand", "components": [
                    { "type": "FightDemo.InputBufferProcess", "character": "@Figure" },
                    { "type": "FightDemo.InputManager" } ] }
            ]
        })")
            ->Transform()
            .SetParent(nullptr, false);
        mFigure = Part<ThirdPersonSolution>("Figure");
        mCamera = Part<CameraController>("Camera");
        Frame::Run(0.02);
    }
    ~Fight() override
    {
        // Held keys belong to Input and not to the scene, so they would go on into the next test.
        Input::LetGo();
        Frame::Run(0.02);
    }

    template <class T>
    T *Part(const std::string &aName) const
    {
        return SceneObject::Find("Fight/" + aName)->Get<T>();
    }
    // Replaces what was held before; an empty text just lets go. A letter is used as the key's
    // code, so it has to be a capital.
    static void Hold(const std::string &aKeys)
    {
        Input::LetGo();
        for (const char key : aKeys) Input::Tell(Stroke{.Key = EKey(key)});
    }
    Vector3 Place() const { return mFigure->Transform().Position(); }

    ThirdPersonSolution *mFigure = nullptr;
    CameraController *mCamera = nullptr;
};

void MoveMouse(Vector2 aTo) { Input::Tell({PointerChange::EKind::MOVED, -1, aTo}); }
}

TEST_F(Fight, HasAFigureThatWalksAsTheCameraSeesIt)
{
    Hold("WS"); // back wins
    Pass(1);
    EXPECT_LT(Place().z, -2);
    EXPECT_NEAR(Place().x, 0, 1e-3f);
    EXPECT_GT(glm::dot(mFigure->Transform().Forward(), {0, 0, -1}), 0.9f);

    Hold("D"); // as far as the wall
    Pass(2);
    EXPECT_NEAR(Place().x, 2, 0.1f);
    const Vector3 facing = mFigure->Transform().Forward();
    EXPECT_GT(facing.x, 0.9f);
    Hold("");
    Pass(3);
    EXPECT_GT(glm::dot(mFigure->Transform().Forward(), facing), 0.9f) << "who stands still doesn't turn away";

    // Turned half round, the camera has its right at -x, so the same key leads the figure from the
    // wall at 2 to below 0.
    mCamera->angleY = 180;
    Hold("D");
    Pass(1);
    EXPECT_LT(Place().x, 0) << "the camera's right is on the other side now";
    Hold("U");
    Pass(1);
    EXPECT_TRUE(Part<ParticleSystem>("Figure/Sparks")->Emits);
    EXPECT_LT(mFigure->Transform().Forward().z, -0.9f) << "it attacks what the camera sees";
}

TEST_F(Fight, FollowsAGamePad)
{
    Part<InputManager>("Hand")->UseKeyboard = InputManager::InputDeviceType::JoyStick;
    Input::MoveStick("JoyStick LS_v", 1);
    Input::MoveStick("JoyStick RT", 1);
    Pass(1);
    EXPECT_GT(Place().z, 2);
    EXPECT_TRUE(mFigure->mAttacking);
    Input::MoveStick("JoyStick RS_h", 0.3f);
    Pass(1);
    // The stick, held at 0.3 for a second, takes the camera a quarter round, so that it looks
    // along +x.
    EXPECT_NEAR(mCamera->angleY, 90, 3);
    EXPECT_GT(mCamera->Transform().Forward().x, 0.8f);
}

TEST_F(Fight, NeverLosesItsCameraOrItsFigure)
{
    // The view has no part along the ground here; scaling such a zero vector to length 1 would
    // give NaN, which would then stay in the figure's position.
    mCamera->angleX = 90; // straight down: no way is forward
    Hold("W");
    Pass(1);
    EXPECT_TRUE(std::isfinite(glm::length(Place())));
    DestroyNow(&mCamera->Owner());
    // W is still held from before, so the figure keeps walking with nothing to ask for a
    // direction.
    Pass(1);
    EXPECT_GT(Place().z, 1) << "without a camera, it goes by the world";
}

TEST_F(Fight, HasCamerasThatFly)
{
    for (const float pitch : {20.0f, -20.0f, 90.0f})
    {
        auto *eye = SceneObject::Make("Eye")->Add<TODCameraController>();
        Transform &place = eye->Transform();
        place.SetAngles({pitch, 45, 0});
        const Vector3 view = place.Forward();
        Frame::Run(0.02);
        EXPECT_NEAR(eye->mPitchAng, std::abs(pitch), 0.1f);
        EXPECT_NEAR(eye->mYawAng, 45, 0.01f);

        MoveMouse({100, 100});
        Press({100, 100}, -2);
        EXPECT_TRUE(Input::IsCursorLocked());
        EXPECT_GT(glm::dot(place.Forward(), view), 0.999f) << "it goes on from where it looked";
        // Far more than a quarter turn, so the pitch has to stop at its limit.
        Input::MoveMouse({20, -4000});
        Frame::Run(0.02);
        EXPECT_NEAR(eye->mPitchAng, 90, 1e-3f) << "it doesn't turn over";
        Input::MoveMouse({0, 4000});
        Frame::Run(0.02);
        EXPECT_NEAR(place.Forward().y, 1, 1e-3f);
        // Moves down from the limit by exactly 90 degrees, as 314.159 times 0.005 radians is half
        // of pi. Had the 4000 before it not been cut off, the view would not end level.
        Input::MoveMouse({0, -314.159f});
        Frame::Run(0.02);
        EXPECT_NEAR(place.Forward().y, 0, 1e-3f);

        const Vector3 before = place.Position();
        Hold("WS");
        Pass(0.2);
        // Opposite keys cancel each other here, unlike with the figure, where back wins.
        EXPECT_EQ(place.Position(), before);
        Hold("W");
        Pass(0.2);
        EXPECT_GT(glm::dot(place.Position() - before, place.Forward()), 1);

        Hold("");
        // The eye has to be destroyed while it holds the cursor, for that is the case in which
        // nobody else would free it.
        Press({100, 100}, -2);
        DestroyNow(&eye->Owner());
        EXPECT_FALSE(Input::IsCursorLocked()) << "or the player would never have it back";
        // The next round must begin without this button held.
        Release({100, 100}, -2);
    }
}

TEST_F(Fight, TellsNobodyWhoseScriptsHaveEnded)
{
    Run("FightDemo.QMEventCore.Init() FightDemo.QMEventCore.AddListener('hit', function() end)");
    // Ends Lua while the event map still has a listener that is a Lua function; firing must then
    // pass it over instead of calling into a closed state.
    Quillmark::Framework::LuaIntegration::LuaGlobalState::Instance().Destroy();
    QMEventCore::Fire("hit", nullptr);
    QMEventCore::eventMap = nullptr;
}
