#include "Stage.h"

using namespace Engine;

namespace
{
using Cameras = Stage;
}

TEST_F(Cameras, SeeTheirHeightOfTheWorldFromWhereTheyAre)
{
    Camera *camera = AddCamera({5, 0, -10});
    AddSprite({5, 0, 0}, RED, 4);
    AddSprite({5, 8, -20}, GREEN, 4); // behind it
    Picture picture = Draw();
    EXPECT_EQ(picture.At(18, 10), RED);
    EXPECT_EQ(picture.At(17, 10), BLACK);
    EXPECT_EQ(picture.At(20, 18), BLACK);

    camera->Height = 10;
    EXPECT_EQ(Draw().At(16, 13), RED);

    // The width follows from the surface's shape.
    mSurface->Resize(10, 20);
    picture = Draw();
    EXPECT_EQ(picture.Width(), 10);
    EXPECT_EQ(picture.At(1, 13), RED);
    EXPECT_EQ(picture.At(1, 14), BLACK);

    camera->Transform().SetPosition({5, 0, 10});
    camera->Transform().SetAngles({0, 180, 0});
    EXPECT_EQ(Draw().At(1, 13), RED);
}

TEST_F(Cameras, DrawTheirLayersOneOverTheOther)
{
    AddSprite({}, RED);
    AddSprite({4, 0, 0}, GREEN)->Owner().SetLayer(5);
    Camera *world = AddCamera(), *front = AddCamera();
    world->Layers = 1 << 0;
    world->Background = {0, 0, 1};
    front->Layers = 1 << 5;
    front->Background.a = 0;
    front->Order = 1;
    Picture picture = Draw();
    EXPECT_EQ(picture.At(20, 10), RED);
    EXPECT_EQ(picture.At(24, 10), GREEN);
    EXPECT_EQ(picture.At(0, 0), BLUE);

    world->Order = 2;
    picture = Draw();
    EXPECT_EQ(picture.At(20, 10), RED);
    EXPECT_EQ(picture.At(24, 10), BLUE);

    world->Owner().SetActive(false);
    EXPECT_EQ(Draw().At(0, 0), BLACK);
}
