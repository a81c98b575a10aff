/*
 * Checks where two script-driven cameras end up: one that trails a target at an offset and one on
 * the orbits of a free-look camera. ExpectAt runs a script and one frame and compares the place of
 * the main camera. Camera, ship and Lua globals carry over, so each expected place follows from
 * the one before.
 */
#include "engine/cameras/CameraDirector.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
struct Followers : ScriptDesk
{
    void ExpectAt(Vector3 aPlace, const std::string &aScript) const
    {
        Run(aScript);
        Frame::Run(0.01);
        const Vector3 place = mEye->Transform().Position();
        EXPECT_LT(glm::distance(place, aPlace), 1e-4f)
            << aScript << ": " << place.x << ", " << place.y << ", " << place.z;
    }

    Camera *const mEye = AddCamera({0, 0, -10});
};
}

TEST_F(Followers, GoAPartOfTheWayInEachFrame)
{
    ExpectAt({0, 0, -10}, R"lua(
        ship = Engine.SceneObject("Ship").Transform
        follow = Engine.Camera.Main().Owner:Add(Quillmark.CameraTool.CameraFollow)
        follow.target = ship)lua");
    // A tenth of the way in a frame: 1 of the 10 units, then 0.1 of the remaining 9, which makes
    // 1.9.
    ExpectAt({1, 0, -10}, "ship.Position = Engine.Vector3(10, 0, 0)");
    ExpectAt({1.9f, 0, -10}, "");
    EXPECT_GT(mEye->Transform().Forward().x, 0.5f) << "it looks there";
    ExpectAt({10, 0, -10}, "follow.laziness = 1");
    // Laziness 1 gets there in one frame. So does 0.1, without shooting past the goal.
    ExpectAt({20, 0, -10}, "follow.laziness = 0.1 ship.Position = Engine.Vector3(20, 0, 0)");
    // A target at NaN is not followed; the camera keeps its last good place.
    ExpectAt({20, 0, -10}, "ship.Position = Engine.Vector3(0/0, 0, 0)");
    ExpectAt({20, 5, -10}, "follow.generalOffset = Engine.Vector3(0, 5, -10) ship.Position = Engine.Vector3(20, 0, 0)");
    // It is 5 above the ship and 10 behind, so the slope is -5 / sqrt(125), about -0.45.
    EXPECT_LT(mEye->Transform().Forward().y, -0.4f);
    // Clear lets go of the target, so the ship's move has no effect until the target is set again.
    ExpectAt({20, 5, -10}, "follow:Clear() ship.Position = Engine.Vector3()");
    ExpectAt({0, 5, -10}, "follow.target, follow.lookAtTarget = ship, false");
    ExpectAt({0, 5, -10}, "ship.Owner:DestroyNow()");
}

TEST_F(Followers, GoRoundOnTheOrbitsThatScriptsSet)
{
    // No blend, or the first frame would show a place in between. The orbits have heights 8, 4 and
    // 0 and radius 3. The value 0.5 means the middle one, at 4, and 90 degrees turn (0, 0, -3) to
    // (-3, 0, 0).
    ExpectAt({-3, 4, 0}, R"lua(
        local eye = Engine.Camera.Main().Owner
        eye:Add(Engine.CameraDirector).Blend = 0
        look = Engine.SceneObject("Look"):Add(Engine.FreeLookCamera)
        look.Follow = Engine.SceneObject("Ship").Transform
        ctrl = look.Owner:Add(Quillmark.ExTools.AideFreeLookCameraCtrl)
        ctrl:SetOrbits(8, 4, 0, 3)
        ctrl:SetFreeLookAxitValue(90, 0.5)
        ctrl:SetFreeLookCameraFOV(50))lua");
    EXPECT_EQ(mEye->FieldOfView, 50);
    // The value 1 is the top orbit, at height 8.
    ExpectAt({0, 8, -3}, "ctrl:SetFreeLookAxitValue(0, 1)");
    ExpectAt({3, 0, 0}, "ctrl:ForceCameraPosition(3)");
    // The number becomes x, with y and z at 0, whether or not there is something to follow.
    ExpectAt({7, 0, 0}, "look.Follow = nil ctrl:ForceCameraPosition(7)");
    EXPECT_GT(mEye->Transform().Forward().z, 0.99f);

    const ExpectedLine missing("has no Engine.FreeLookCamera beside it");
    // Without a camera beside it the controller leaves its calls undone, so the eye stays at 7.
    ExpectAt({7, 0, 0}, R"lua(
        local lone = Engine.SceneObject("Lone"):Add(Quillmark.ExTools.AideFreeLookCameraCtrl)
        lone:SetOrbits(1, 2, 3, 4) lone:SetFreeLookAxitValue(1, 2) lone:ForceCameraPosition(1) lone:SetFreeLookCameraFOV(2)
        assert(lone.MCam == nil))lua");
}
