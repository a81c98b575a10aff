/*
 * Checks helpers that reparent transforms, spread a layer over a hierarchy, spell out paths and
 * carry positions from one camera's view to another's. The tests build small scenes through Make,
 * and the destructor ends the application so that no scene reaches the next test.
 */
#include "client/objects/EngineTools.h"

#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
class EngineToolsTest : public testing::Test
{
protected:
    ~EngineToolsTest() override { Application::End(); }

    static Transform &Make(const std::string &aName, Transform *aParent = nullptr)
    {
        return SceneObject::Make(aName, aParent)->Transform();
    }
};
}

TEST_F(EngineToolsTest, PutObjectsBelowOthers)
{
    RectTransform &panel = Make("Panel").Owner().MakeRect();
    panel.SetSizeDelta({400, 300});
    panel.SetPosition({1000, 0, 0});
    const auto make = [&](const char *aName)
    {
        Transform &effect = Make(aName);
        // Off its place and scaled on purpose: the children match the panel's world matrix below
        // just when reparenting has reset both.
        effect.SetPosition({7, 8, 9});
        effect.SetLocalScale({3, 3, 3});
        return Ref(&effect);
    };
    EngineTools::SetParent(*make("Free"), &panel);
    EngineTools::SetFullScreenParent(*make("Over all"), &panel);
    const Ref<Transform> middle = make("Middle");
    // The negative width comes back as 60 once the object has been centred.
    middle->Owner().MakeRect().SetSizeDelta({-60, 20});
    EngineTools::SetCenterParent(*middle, &panel);

    for (Transform *child : panel.Children()) EXPECT_EQ(child->ToWorld(), panel.ToWorld()) << child->Name();
    EXPECT_EQ(panel.Find("Over all")->AsRect()->Size(), Vector2(400, 300));
    EXPECT_EQ(panel.Find("Middle")->AsRect()->Size(), Vector2(60, 20));
}

TEST_F(EngineToolsTest, KnowAllBelow)
{
    Transform &ship = Make("Ship"), &mast = Make("Mast", &ship), &sail = Make("Sail", &mast);
    mast.Owner().SetActive(false);
    // The layer passes through the inactive mast to the sail.
    EngineTools::SetLayer(5, ship);
    EXPECT_EQ(sail.Owner().Layer(), 5);
    EXPECT_EQ(EngineTools::GetTransformPath(&ship, &sail), "Mast/Sail");
    // A root that is not above the transform, here the sail itself, yields the path from the top;
    // a null root yields an empty one.
    EXPECT_EQ(EngineTools::GetTransformPath(&sail, &sail), "Ship/Mast/Sail");
    EXPECT_EQ(EngineTools::GetTransformPath(nullptr, &sail), "");
}

TEST_F(EngineToolsTest, LeadFromOneCameraToAnother)
{
    const auto surface = Surface::Open({.Width = 200, .Height = 100, .Kind = Surface::EKind::OFF_SCREEN});
    const Renderer renderer(*surface);
    auto *world = Make("World").Owner().Add<Camera>(), *flat = Make("Flat").Owner().Add<Camera>();
    world->FieldOfView = 90;
    flat->Height = 100; // as many units as pixels
    flat->Transform().SetPosition({500, 0, -10});

    RectTransform &panel = Make("Panel").Owner().MakeRect();
    panel.SetPosition({510, 0, 0});
    // At depth 4 and 90 degrees the view is 8 high and, at 200 x 100 pixels, 16 wide. The point
    // (1, 2) thus lies 12.5 pixels right of the centre and 25 above it. The flat camera, centred
    // on x = 500, makes that 512.5, which is 2.5 from the panel at 510.
    EXPECT_NEAR(glm::distance(EngineTools::WorldToUIPosition(panel, {1, 2, 4}, *world, flat), {2.5f, 25, 0}), 0, 0.01);
    EXPECT_NEAR(glm::distance(EngineTools::ScreenToScreenPosition({1, 2, 4}, *world, *flat), {512.5f, 25, -999999}), 0,
                0.1);
    // At depth 20 the view is 40 high, so the same x and y shrink to 2.5 and 5 pixels; z is now 0,
    // not -999999.
    EXPECT_NEAR(glm::distance(EngineTools::ScreenToScreenPosition({1, 2, 20}, *world, *flat), {502.5f, 5, 0}), 0, 0.1);
}
