/*
 * Checks the helpers that find, add and describe scene objects and components, that settings can
 * be read from bare JSON, and that scripts reach the visibility listener and the ray cast. The
 * fixture builds the chain a, b, c afresh for each test and ends the application afterwards. Calls
 * that ought to report something run in a block of their own with an ExpectedLine, and the last
 * test drives frames and compares what Lua listeners wrote into a global string.
 */
#include "client/objects/EngineExtension.h"
#include "client/objects/Holders.h"
#include "client/objects/VisibleCheckBehaviour.h"
#include "engine/assets/DataAsset.h"
#include "engine/core/Json.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Frame.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Engine;
using namespace Quillmark;
using Framework::VisibleCheckBehaviour;
using Public::UIElementHUD;

namespace
{
/// "a" with "b" below it and "c" below that.
class SceneObjects : public testing::Test
{
protected:
    ~SceneObjects() override { Application::End(); }

    // The order of these members matters: each is initialized with the one before it as parent.
    Transform &mA = SceneObject::Make("a")->Transform();
    Transform &mB = SceneObject::Make("b", &mA)->Transform();
    Transform &mC = SceneObject::Make("c", &mB)->Transform();
};

// Builds the start of a console line as file, line number and function. The number passed in is
// that of the call under test, so that call must stay directly below its Here; even a comment put
// between them shifts it.
std::string Here(const char *aMember, int aLine, const char *aText)
{
    return "tests/client/objects/Objects.cpp(" + std::to_string(aLine) + ")" + aMember + ": " + aText;
}
}

TEST_F(SceneObjects, AreFoundWithTheirComponents)
{
    EXPECT_EQ(EngineExtension::FindChecked(mA, "b/c"), &mC);
    // Paths start at direct children: c is below b, so a does not find it by its bare name.
    EXPECT_EQ(EngineExtension::FindChecked(mA.Owner(), "c"), nullptr);
    EXPECT_EQ(EngineExtension::FindSceneObjectChecked(mA, "b"), &mB.Owner());
    EXPECT_EQ(EngineExtension::FindSceneObjectChecked(mA, "x"), nullptr);
    EXPECT_EQ(EngineExtension::SceneObjectFindChecked<UIElementHUD>("a/b/c"), nullptr);

    UIElementHUD *element = nullptr;
    {
        // GetChecked reports the missing component and adds it, so the calls that follow find the
        // same element.
        const ExpectedLine line(
            Here("TestBody", __LINE__ + 1, "Expected component of type Quillmark.Public.UIElementHUD not found on c"));
        element = EngineExtension::GetChecked<UIElementHUD>(mC);
    }
    EXPECT_TRUE(element);
    EXPECT_EQ(EngineExtension::GetChecked<UIElementHUD>(mC), element);
    EXPECT_EQ(EngineExtension::FindChecked<UIElementHUD>(mA.Owner(), "b/c"), element);
    EXPECT_EQ(EngineExtension::SceneObjectFindChecked<UIElementHUD>("a/b/c"), element);
    // With false the existing component is returned and no report is expected; without it, as
    // further down, the duplicate is reported and still returned.
    EXPECT_EQ(EngineExtension::AddChecked<UIElementHUD>(mC, false), element);
    EXPECT_EQ(EngineExtension::AddChecked<UIElementHUD>(mA, "x"), nullptr);
    {
        const ExpectedLine line(
            Here("TestBody", __LINE__ + 1, "Trying to add duplicate component of type Quillmark.Public.UIElementHUD"));
        EXPECT_EQ(EngineExtension::AddChecked<UIElementHUD>(mA, "b/c"), element);
    }
    EXPECT_TRUE(EngineExtension::AddChecked(mB, ClassOf<UIElementHUD>()));
    {
        const ExpectedLine line(Here("TestBody", __LINE__ + 1, "Expected child \"b/x\" not found on a"));
        EXPECT_EQ(EngineExtension::FindChecked<UIElementHUD>(mA.Owner(), "b/x"), nullptr);
    }
    {
        // No Here this time: the report names FindChecked itself as the place. The missing
        // behaviour is added to b, as with GetChecked above.
        const ExpectedLine line(")FindChecked: Expected component of type");
        EXPECT_TRUE(EngineExtension::FindChecked<VisibleCheckBehaviour>(mA, "b"));
    }

    const Ref<Component> reference(element);
    EXPECT_EQ(EngineExtension::GetComponentOrNull<UIElementHUD>(reference), element);
    // The reference outlives the component and then yields null instead of a stale pointer.
    DestroyNow(reference);
    EXPECT_EQ(EngineExtension::GetComponentOrNull<UIElementHUD>(reference), nullptr);
}

TEST_F(SceneObjects, TellTheirPaths)
{
    const SceneObject *other = SceneObject::Make("x");
    // The root's own name is left out; without a root the path starts at the top of the scene.
    EXPECT_EQ(EngineExtension::FullPath(mC, &mA), "b/c");
    EXPECT_EQ(EngineExtension::FullPath(mC, nullptr), "a/b/c");
    {
        // A root that is not among the ancestors is reported and then treated as if there were
        // none.
        const ExpectedLine line("root not found, full path is returned");
        EXPECT_EQ(EngineExtension::FullPath(mC, &other->Transform()), "a/b/c");
    }
    mC.Owner().Add<UIElementHUD>(); // does not count
    // The typed form starts the path at the highest object reached that has the component. It
    // therefore grows upwards, from "c" to "b/c" to "a/b/c", as the parents get theirs, and the
    // object x beside them plays no part.
    EXPECT_EQ(EngineExtension::FullPath<UIElementHUD>(mC), "c");
    mB.Owner().Add<UIElementHUD>();
    EXPECT_EQ(EngineExtension::FullPath<UIElementHUD>(mC), "b/c");
    mA.Owner().Add<UIElementHUD>();
    EXPECT_EQ(EngineExtension::FullPath<UIElementHUD>(mC), "a/b/c");

    EngineExtension::SetLayerRecursively(mB.Owner(), 7);
    EXPECT_EQ(mA.Owner().Layer(), 0);
    EXPECT_EQ(mB.Owner().Layer(), 7);
    EXPECT_EQ(mC.Owner().Layer(), 7);
    // 7 was accepted above, 32 is out of range and throws.
    EXPECT_THROW(EngineExtension::SetLayerRecursively(mA.Owner(), 32), std::out_of_range);
}

TEST_F(SceneObjects, ReadSettingsThatNothingAsksFor)
{
    for (const std::string name :
         {"InitializationSettings", "AndroidSettings", "iOSSettings", "MacSettings", "WindowsSettings"})
    {
        // The type name is all the JSON holds, so the other fields have to do without a value.
        const Ref<Object> settings = ReadObject(Json{{"type", "Quillmark.Public.Sound" + name}}, {});
        EXPECT_TRUE(settings->Is(ClassOf<Asset>())) << name;
        DestroyNow(settings.Get());
    }
}

TEST_F(SceneObjects, ServeScripts)
{
    const auto surface = Surface::Open({.Width = 20, .Height = 20, .Kind = Surface::EKind::OFF_SCREEN});
    const Renderer renderer(*surface);
    const Ref<Texture> texture = New<Texture>("texture", Picture(2, 2, Pixel(255)));
    const Ref<Sprite> sprite = Sprite::Of(texture.Get(), 100);
    // The sprite at depth 5 is in this camera's view and leaves it when the script moves it to x =
    // 100.
    SceneObject::Make("Camera")->Add<Camera>();
    mC.Owner().Add<SpriteRenderer>()->Sprite = sprite;
    mC.SetPosition({0, 0, 5});
    mC.Owner().Add<SphereCollider>();

    LuaEnvironment lua;
    // The sphere's centre is 5 away and its radius is 0.5, hence the hit at 4.5; a ray direction
    // of length 2 does not halve that distance. The mask ~1 leaves out layer 0, where c is, so
    // that cast finds nothing. A miss still returns a hit, with no collider and distance 0. Of the
    // two listeners registered here the second raises an error, which must not keep others from
    // being told.
    lua.Run(R"lua(
        local find = Engine.SceneObject.Find
        local Extension, Check = Quillmark.EngineExtension, Quillmark.Public.VisibleCheckBehaviour
        check = Extension.GetCheck(find("a/b/c"), Check)
        assert(check == Extension.GetCheck(find("a/b/c"), "Quillmark.Framework.VisibleCheckBehaviour"))
        assert(check.ObjectId == -1)
        check.ObjectId = 12

        heard = ""
        function first(visible) heard = heard .. (visible and "A" or "a") end
        function second(visible) heard = heard .. (visible and "B" or "b") end
        check:RegisterVisibleListener(first)
        check:RegisterVisibleListener(function() error("deaf") end)

        local hit = Extension.RacastExt(Engine.Ray(Engine.Vector3(0, 0, 0), Engine.Vector3(0, 0, 2)))
        assert(hit.Collider.Owner == find("a/b/c") and hit.Distance == 4.5 and hit.Point == Engine.Vector3(0, 0, 4.5))
        assert(Engine.Physics.Cast(Engine.Ray(Engine.Vector3(0, 0, 0), Engine.Vector3(0, 0, 2)), ~1).Collider == nil)
        hit = Extension.RacastExt(Engine.Ray(Engine.Vector3(0, 0, 0), Engine.Vector3(0, 1, 0)))
        assert(hit.Collider == nil and hit.Distance == 0)

        assert(Quillmark.Game.Version.GetVersion() == "0.0.0")
        for _, name in ipairs({ "UIElementHUD", "SoundInitializerPublic" }) do
            assert(Extension.GetCheck(find("a"), "Quillmark.Public." .. name))
        end
    )lua",
            "begin");
    // Runs a script and one frame, compares what was heard and empties the log, so each step sees
    // just its own calls.
    const auto next = [&](const char *aScript, const char *aHeard)
    {
        lua.Run(aScript, "next");
        Frame::Run(0.01);
        EXPECT_EQ(lua.Globals().Get<std::string>("heard"), aHeard) << aScript;
        lua.Globals().Set("heard", "");
    };
    const ExpectedLine line("deaf");
    next("", "A");
    // Registering while visible tells the newcomer at once and does not repeat the news to the
    // first listener. Two steps on, the object is out of sight and registering stays silent.
    next("check:RegisterVisibleListener(second)", "B");
    next("check.Transform.Position = Engine.Vector3(100, 0, 0)", "ab");
    next("check:RegisterVisibleListener(second) check:UnRegisterVisibleListener(first)", "");
    // The second listener is registered twice by now and hears it twice; the next step removes one
    // of the two registrations, which leaves a single "b".
    next("check:OnVisible()", "BB");
    next("check:UnRegisterVisibleListener(second) check:OnInvisible()", "b");
    // OnDestroy drops the listeners, so even a direct OnVisible reaches nobody.
    next("check:OnDestroy() check:OnVisible()", "");
    // The sprite goes before the texture it was made from.
    DestroyNow(sprite);
    DestroyNow(texture);
}
