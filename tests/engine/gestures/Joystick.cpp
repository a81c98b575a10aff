/*
 * Pushes an on-screen stick with simulated touches and checks both its output and the pixel where
 * its handle is drawn, first on a plain canvas, then on a scaled one seen by a camera.
 */
#include "engine/gestures/Joystick.h"

#include "engine/ui/CanvasScaler.h"
#include "tests/engine/ui/Desk.h"

using namespace Engine;

namespace
{
class Stick : public Desk
{
protected:
    Stick()
    {
        Image *base = AddImage({100, 0}, {100, 100}, {1, 0, 0, 1});
        mStick = base->Owner().Add<Joystick>();
        mStick->Background = &base->Rect();
        // Its middle is at 40 + 10 = 50 within the base, thus at (150, 50) on the screen.
        mStick->Handle = &AddImage({40, 40}, {20, 20}, {0, 1, 0, 1}, &base->Transform())->Rect();
        Frame::Run(0.02);
    }
    void ExpectPush(Vector2 aPush, Vector2 aHandle)
    {
        EXPECT_NEAR(mStick->Horizontal(), aPush.x, 0.001f);
        EXPECT_NEAR(mStick->Vertical(), aPush.y, 0.001f);
        EXPECT_EQ(Draw().At(int(aHandle.x), int(aHandle.y)), GREEN);
    }

    Joystick *mStick;
};
}

TEST_F(Stick, GoesFromTheMiddleToItsEdge)
{
    ExpectPush({0, 0}, {150, 50});
    Press({175, 50});
    ExpectPush({0.5f, 0}, {175, 50});
    // Far beyond the edge: the push stops at -1 and the handle's middle at x = 100.
    MoveTo({20, 50});
    ExpectPush({-1, 0}, {101, 50});
    Release({20, 50});
    ExpectPush({0, 0}, {150, 50});

    mStick->DeadZone = 0.6f;
    mStick->Reach = 0.5f;
    Press({175, 50});
    // 25 of 50 pixels are 0.5, inside the dead zone.
    ExpectPush({0, 0}, {150, 50});
    MoveTo({190, 50});
    // The push is 40 / 50 = 0.8, and the handle goes 0.8 * 50 * 0.5 = 20 pixels.
    ExpectPush({0.8f, 0}, {170, 50});
    mStick->Ways = Joystick::EWays::VERTICAL;
    MoveTo({190, 90});
    ExpectPush({0, 0.8f}, {150, 70});
    mStick->Background->SetSizeDelta({0, 0});
    MoveTo({190, 80});
    EXPECT_EQ(mStick->Vertical(), 0) << "there is no way to push it";
}

TEST_F(Stick, WorksOnScaledCanvasesOfCameras)
{
    mCanvas->Mode = Canvas::EMode::CAMERA;
    mCanvas->Camera = AddCamera({7, 3, -10});
    mCanvas->Camera->FieldOfView = 50;
    auto *scaler = mCanvas->Owner().Add<CanvasScaler>();
    scaler->Mode = CanvasScaler::EMode::PIXELS;
    scaler->Factor = 0.5f;
    Frame::Run(0.02);
    ExpectPush({0, 0}, {75, 25});
    Press({75, 25});
    MoveTo({75, 45});
    // Half the scale leaves a radius of 25 pixels, so 20 of them give 0.8.
    ExpectPush({0, 0.8f}, {75, 45});
}
