/*
 * Puts a red tip at screen points by script, then checks the place both by asking the scripts and
 * by finding its pixels in a drawn picture. Most of it is repeated over screens of several shapes,
 * with the canvas drawn straight to the screen or through a camera. The fixture holds one page and
 * one tip, which keep the place and pivot of the last step, so Use() has to come before anything
 * is placed for a setting. Other tests cover rect arithmetic, objects without a canvas, and what
 * lies under the pointer.
 */
#include "client/ui/helper/PopupPlace.h"
#include "client/ui/helper/Rects.h"
#include "client/ui/helper/UnderPointer.h"
#include "engine/ui/CanvasScaler.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;
using namespace Quillmark::UI;

namespace
{
/// A page with a canvas of its own, on screens of several shapes, over all cameras or seen by one.
class Places : public ScriptDesk
{
protected:
    struct Setting
    {
        std::string Name;
        Vector2 Screen;
        Vector2 Reference;
        Canvas::EMode Mode = Canvas::EMode::SCREEN;
        float Pixels = 1; // of a unit
        bool HasPerspective = false;
    };
    // Pixels has to be the smaller ratio of screen to reference, as the expected sizes are worked
    // out from it. For the high one that is 100 / 50 = 2 by the width, not 240 / 50 = 4.8; for the
    // wide one it is 100 / 100 = 1 by the height.
    static std::vector<Setting> Settings()
    {
        using enum Canvas::EMode;
        return {{"square", {200, 200}, {100, 100}, SCREEN, 2},
                {"wide", {300, 100}, {100, 100}, SCREEN, 1},
                {"high, by the width", {100, 240}, {50, 50}, SCREEN, 2},
                {"by a camera", {200, 100}, {100, 50}, CAMERA, 2},
                {"by one that sees depth", {200, 100}, {200, 100}, CAMERA, 1, true}};
    }

    void Use(const Setting &aSetting)
    {
        mSurface->Resize(int32_t(aSetting.Screen.x), int32_t(aSetting.Screen.y));
        // All settings share one canvas, so its scaler is added once and then used again.
        auto *scaler = mCanvas->Owner().GetOrAdd<CanvasScaler>();
        scaler->Reference = aSetting.Reference;
        mCanvas->Mode = aSetting.Mode;
        // A field of view of 0 stands for a camera without perspective.
        mCamera->FieldOfView = aSetting.HasPerspective ? 60 : 0;
        mCanvas->Camera = mCamera;
        // Drawing brings the scale and the rects up to date before a test converts any point.
        Draw();
    }

    /// Where its pixels are; nothing else may be in between.
    Rect Seen(const std::string &aName)
    {
        const Picture picture = Draw();
        // These start the wrong way round so that the first red pixel sets both. If there is none,
        // both sides come out negative and their product is the whole picture's area, which
        // differs from a count of 0, so that fails as well.
        glm::ivec2 min(picture.Width(), picture.Height()), max(0);
        int count = 0;
        for (int y = 0; y < picture.Height(); ++y)
            for (int x = 0; x < picture.Width(); ++x)
                if (picture.At(x, y) == RED)
                {
                    ++count;
                    min = glm::min(min, glm::ivec2(x, y));
                    // The upper end is exclusive: a single pixel gives a size of 1, not 0.
                    max = glm::max(max, glm::ivec2(x + 1, y + 1));
                }
        // Equal numbers mean that the box is filled, with no gap and no stray red pixel elsewhere.
        EXPECT_EQ(count, (max.x - min.x) * (max.y - min.y)) << aName;
        return {Vector2(min), Vector2(max - min)};
    }

    // Away from the origin on each axis, so that a conversion that forgets where the camera is
    // ends up visibly elsewhere.
    Camera *mCamera = AddCamera({7, -5, -10});
    SceneObject *mPage =
        Add(R"({ "name": "Page", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
        "components": [{ "type": "Engine.Canvas" }], "children": [
            { "name": "Tip", "rect": { "SizeDelta": [20, 10] }, "components": [{ "type": "Engine.Image", "Color": "#ff0000" }] }] })");
    // Members are initialised in the order they are declared, so this has to stay below mPage.
    SceneObject *mTip = &mPage->Transform().Find("Tip")->Owner();
};

void ExpectNear(Vector2 aPlace, Vector2 aWanted, const std::string &aName)
{
    // Leaves room for rounding to whole pixels: one pixel off on both axes is about 1.41 and still
    // passes.
    EXPECT_LT(glm::distance(aPlace, aWanted), 1.5f)
        << aName << ": " << aPlace.x << "," << aPlace.y << " for " << aWanted.x << "," << aWanted.y;
}
}

TEST_F(Places, AreTheSameOnTheScreenAndInScripts)
{
    Lua().Globals().Set("tip", mTip);
    // The offsets suit both scales. The tip reaches 5 pixels up and down at scale 1 and 10 at
    // scale 2, so 4 away is inside and 12 away is outside in each setting. For Convert2WorldPos, z
    // is the distance from the camera, not a place in the world.
    Run(R"lua(
        V2, V3 = Engine.Vector2, Engine.Vector3
        function put(x, y)
            UIUtils.SetToScreenPos(tip, V2(x, y))
            local place = UIUtils.GetScreenPos(tip)
            assert(place:Distance(V2(x, y)) < 0.5, tostring(place))
            assert(UIUtils.ContainsScreenPos(tip, V2(x + 4, y - 4)) and not UIUtils.ContainsScreenPos(tip, V2(x, y + 12)))
            local world, depth = tip.Transform.Position, tip.Transform.Position.z - Engine.Camera.Main().Transform.Position.z
            assert(UIUtils.Convert2WorldPos(tip, V3(x, y, depth)):Distance(world) < 0.5)
        end)lua");
    for (const Setting &setting : Settings())
    {
        Use(setting);
        for (const Vector2 point : {Vector2(30, 40), Vector2(70, 60)})
        {
            Lua().Globals().Get<Delegate<void(float, float)>>("put")(point.x, point.y);
            // The tip still has its pivot in the middle, so the centre of its pixels is the point
            // itself.
            ExpectNear(Seen(setting.Name).Center(), point, setting.Name);
        }
    }
}

TEST_F(Places, KeepTipsOnTheScreenBesideWhatWasTouched)
{
    Lua().Globals().Set("tip", mTip);
    const auto attach = [](Vector2 aPoint, int32_t aType)
    {
        Lua().Globals().Set("point", aPoint);
        Run("UIUtils.AttachToTargetPosition(point, tip, true, " + std::to_string(aType) + ")");
    };
    for (const Setting &setting : Settings())
    {
        Use(setting);
        // The tip is 20 x 10 units, which makes 40 x 20 pixels at scale 2.
        const Vector2 size = Vector2(20, 10) * setting.Pixels, screen = setting.Screen;
        // The middle, three corners and a point near an edge, so that tips both have room and have
        // to be pushed back. The types 4 and -7 are none of the four corners and leave the choice
        // of side to the helper.
        for (const Vector2 part : {Vector2(0), Vector2(0.5f), Vector2(1), Vector2(0, 1), Vector2(0.9f, 0.15f)})
            for (const int32_t type : {0, 1, 2, 3, 4, -7})
            {
                const Vector2 point = glm::floor(part * screen);
                const std::string name = setting.Name + ", type " + std::to_string(type) + " at " +
                                         std::to_string(point.x) + "," + std::to_string(point.y);
                attach(point, type);
                const Rect seen = Seen(name);
                ExpectNear(seen.Size, size, name);
                // Types 0 and 2 put the tip left of the point, 1 and 3 right of it. Any other goes
                // left if the tip fits there: 40 wide at x = 100 it does, at x = 0 it doesn't.
                const bool isLeft = type == 0 || type == 2 || (type != 1 && type != 3 && point.x > size.x);
                // The same for the height: 0 and 1 are below, 2 and 3 above, and others go below
                // if there is room.
                const bool isBelow = type == 0 || type == 1 || (type != 2 && type != 3 && point.y > size.y);
                const Vector2 corner = point - Vector2(isLeft ? size.x : 0, isBelow ? size.y : 0);
                // Whatever the side, the tip ends up wholly on the screen. Type 3 at (200, 200) on
                // the square screen would start there, and is moved back to (160, 180).
                ExpectNear(seen.Position, glm::clamp(corner, Vector2(0), screen - size), name);
            }
    }
    // Without the last two arguments the tip keeps its own pivot. That is now its lower left
    // corner, which therefore lands on the point.
    Run("tip.Transform.Pivot = Engine.Vector2(0, 0) UIUtils.AttachToTargetPosition(Engine.Vector2(50, 30), tip)");
    ExpectNear(Seen("as it is").Position, {50, 30}, "as it is");

    // One that has just got its text, and is to become as large as that.
    Run(R"lua(
        local words = Engine.SceneObject("Words", tip.Transform.Parent)
        words:Add(Engine.Label).Text = "Some more words"
        local fitter = words:Add(Engine.ContentFitter)
        fitter.Width, fitter.Height = Engine.ContentFitter.EFit.PREFERRED, Engine.ContentFitter.EFit.PREFERRED
        UIUtils.AttachToTargetPosition(Engine.Vector2(200, 100), words, true, UIUtils.EPivotType.TOP_RIGHT)
        local corner = Engine.ScreenPoint.FromWorld(words.Transform:Corners()[3], Engine.Camera.Main())
        assert(corner:Distance(Engine.Vector2(200, 100)) < 0.5, tostring(corner)))lua");
}

TEST_F(Places, OfTipsThatFitNowhere)
{
    // A screen of 100 x 60 around (0, 0).
    const auto place = [](Vector2 aPoint, Vector2 aSize)
    {
        PopupPlace::EPivotType pivot{};
        // The function takes half the size, while the cases below give the whole.
        const Vector2 position =
            PopupPlace::GetAnchoredPosition(aPoint, aSize / 2.0f, {{-50, -30}, {100, 60}}, 9, pivot);
        return std::tuple(pivot, position.x, position.y);
    };
    using enum PopupPlace::EPivotType;
    // 60 are free to the left and 40 to the right, too few for 70, so the tip goes to the middle
    // of the screen.
    EXPECT_EQ(place({10, 5}, {70, 10}), std::tuple(CENTER, 0.f, 0.f));
    // 50 fit neither below the point, where 35 are free, nor above, where 25 are. The tip then
    // stands on the lower edge at -30, on the side that has room: left of 40 here, right of -40 in
    // the next case.
    EXPECT_EQ(place({40, 5}, {20, 50}), std::tuple(TOP_LEFT, 40.f, -30.f));
    EXPECT_EQ(place({-40, 5}, {20, 50}), std::tuple(TOP_RIGHT, -40.f, -30.f));
}

TEST_F(Places, OfRectsFollowTheirParents)
{
    Lua().Globals().Set("tip", mTip);
    mSurface->Resize(200, 100);
    // Sizes have to come out right although the anchors are stretched, and the anchors must not
    // change for it. Axis 0 is the width, and 7 is taken as the height. The anchored position
    // depends on the pivot, so the same local place is tried with three of them.
    Run(R"lua(
        helper, V2, V3 = Quillmark.UI.UIHelper, Engine.Vector2, Engine.Vector3
        rect, page = tip.Transform, tip.Transform.Parent
        rect.AnchorMin, rect.AnchorMax = V2(0, 0), V2(1, 0.5)
        helper.SetSizeWithCurrentAnchors(rect, 0, 50)
        helper.SetSizeWithCurrentAnchors(rect, 7, 30)
        assert(rect.Size == V2(50, 30) and rect.AnchorMax == V2(1, 0.5))
        for _, pivot in ipairs({ V2(0.5, 0.5), V2(0, 0), V2(1, 0.25) }) do
            rect.Pivot = pivot
            rect.AnchoredPosition = helper.GetAnchoredPositionByLocalPosition(rect, page, V2(12, -7))
            assert(rect.LocalPosition == V3(12, -7, 0), tostring(rect.LocalPosition))
        end
        helper.SetInsetAndSizeFromParentEdge(rect, 2, 10, 20)
        helper.SetInsetAndSizeFromParentEdge(rect, 1, 5, 40)
        corners = helper.GetWorldCorners(rect))lua");
    // Edge 1 is the right one: 200 - 5 - 40 = 155. Edge 2 is the top: 100 - 10 - 20 = 70.
    EXPECT_EQ(Seen("inset").Position, Vector2(155, 70));
    // The canvas size is the screen divided by the smaller ratio: 200 x 100 with a reference of
    // 400 x 100 gives 0.5 and so 400 x 200. A reference with a zero gives no size at all. The
    // group has to move the tip within the call, without a frame in between; until then it was
    // right of the middle.
    Run(R"lua(
        assert(corners[1] == V3(155, 70, 0) and corners[3] == V3(195, 90, 0) and #corners == 4)
        assert(#helper.GetWorldCorners(nil) == 4 and helper.GetWorldCorners()[4] == V3(0, 0, 0))
        assert(helper.GetAnchoredPositionByLocalPosition(rect, nil, V2(1, 1)) == V2(0, 0))
        local scaler = page.Parent.Owner:Add(Engine.CanvasScaler)
        for reference, size in pairs({ [V2(100, 100)] = V2(200, 100), [V2(400, 100)] = V2(400, 200),
                                       [V2(400, 200)] = V2(400, 200), [V2(0, 100)] = V2(0, 0) }) do
            scaler.Reference = reference
            assert(UIUtils.GetCanvasSize(UIUtils.GetBelongCanvas(page.Parent)) == size)
        end
        assert(UIUtils.GetCanvasSize(UIUtils.GetBelongCanvas(rect)) == V2(0, 0), "it has no scaler")

        group = page.Owner:Add(Engine.HorizontalGroup)
        helper.LayoutForceReBuild(page)
        assert(rect.LocalPosition.x < 0))lua");
    const RectTransform &tip = mTip->MakeRect();
    // Corner 0 is the lower left and corner 2 the upper right, so one step up and right leads into
    // the rect from the first and out of it from the other.
    EXPECT_TRUE(Rects::RectangleContainsScreenPoint(&tip, Vector2(tip.Corners()[0]) + 1.0f, nullptr));
    EXPECT_FALSE(Rects::RectangleContainsScreenPoint(&tip, Vector2(tip.Corners()[2]) + 1.0f, nullptr));
}

TEST_F(Places, WithoutACanvasAreNowhere)
{
    SceneObject *stray = SceneObject::Make("Stray");
    Lua().Globals().Set("stray", stray);
    // The stray has neither a canvas above it nor a rect, and each lack has its own message. These
    // have to exist before the calls that log them.
    const ExpectedLine canvas("Can't find Canvas! Stray"),
        rect("UIUtility.AttachToTargetPosition: Can't find RectTransform! Stray"),
        reset("UIUtility.ResetElementUI: Can't find RectTransform! Stray");
    // Questions are answered with zeros, false or nil, and whatever would move the stray leaves it
    // at the origin.
    Run(R"lua(
        V2, V3 = Engine.Vector2, Engine.Vector3
        assert(UIUtils.GetScreenPos(stray) == V2(0, 0) and UIUtils.Convert2WorldPos(stray, V3(1, 2, 3)) == V3(0, 0, 0))
        UIUtils.SetToScreenPos(stray, V2(9, 9))
        UIUtils.AttachToTargetPosition(V2(9, 9), stray, true, 1)
        assert(not UIUtils.ContainsScreenPos(stray, V2(0, 0)) and not UIUtils.GetBelongCanvas(stray.Transform))
        UIUtils.ResetElementUI(stray)
        UIUtils.UpdateElementPositionUI(stray, V2(9, 9))
        assert(UIUtils.GetElementAnchoredPosition(stray) == V2(0, 0) and stray.Transform.Position == V3(0, 0, 0)))lua");
    // With a rect the same calls get one step further and then miss the canvas, which gives other
    // messages.
    stray->MakeRect();
    const ExpectedLine none("Can't find canvas! Stray"), lost("Can't find Canvas Object! Stray");
    Run("UIUtils.ContainsScreenPos(stray, V2(0, 0)) UIUtils.AttachToTargetPosition(V2(9, 9), stray, true, 1)");
}

TEST_F(Places, TellWhatIsUnderThePointer)
{
    Lua().Globals().Set("tip", mTip);
    // The page has a canvas of its own, so it needs its own raycaster for its images to be hit.
    mPage->Add<GraphicRaycaster>();
    mSurface->Resize(200, 100);
    // All ways of asking have to agree at the same pointer position, and the shared result array
    // has to hold just the hits of the last question.
    Run(R"lua(
        helper = Quillmark.UI.UIHelper
        function over(wanted)
            local event = Engine.PointerEvent()
            event.Position = Engine.Input.MousePosition()
            assert(UIUtils.IsOverUI() == wanted and helper.IsPointerOnUI() == wanted)
            assert(#UIUtils.RaycastResultArr == (wanted and 1 or 0))
            assert(helper.GetPointerUISceneNode(event) == (wanted and tip or nil))
        end)lua");
    // The tip covers 90 to 110 by 45 to 55 here, so this point is on it and (10, 10) isn't.
    MoveTo({100, 50});
    Run("over(true) assert(UIUtils.RaycastResultArr[1].Owner == tip)");
    MoveTo({10, 10});
    // The old hit is put in by hand to see that a question without hits clears the array.
    Run("UIUtils.RaycastResultArr = { tip:Get(Engine.Image) } over(false)");
    EXPECT_TRUE(UnderPointer::IsMouseInScreen());
    MoveTo({200, 101});
    EXPECT_FALSE(UnderPointer::IsMouseInScreen());
    // Without an event system the two answers part: IsOverUI says yes and IsPointerOnUI no, so one
    // can't stand in for the other.
    DestroyNow(&EventSystem::Current()->Owner());
    Run("assert(UIUtils.IsOverUI() and not helper.IsPointerOnUI() and not "
        "helper.GetPointerUISceneNode(Engine.PointerEvent()))");
}
