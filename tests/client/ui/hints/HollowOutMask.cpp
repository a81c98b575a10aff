/*
 * Checks a dark cover whose hole lets sight and touch through to a target. A white button lies
 * under the cover, so the free area can be measured in the drawn picture and also by whether a
 * click reaches the button. Targets are moved, resized, put on another canvas and destroyed, and
 * the hole is then compared with corners in pixels. Click() empties what was heard as it hands it
 * over, so one click can't be taken for another.
 */
#include "client/ui/hints/HollowOutMask.h"

#include "engine/core/Describe.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/MeshEffect.h"
#include "tests/client/ui/ScriptDesk.h"

using namespace Engine;

namespace
{
/// Counts how often the graphic on its object is made anew.
class Counter : public MeshEffect
{
public:
    void Change(UIMesh &, bool) override { ++Count; }
    int Count = 0;
};
const auto description = Describe<Counter, MeshEffect>("Test.Counter");

/// A mask over all of a white desk.
class Masks : public ScriptDesk
{
protected:
    Masks()
    {
        AddImage({0, 0}, {400, 400}, {1, 1, 1})->Owner().Add<Button>()->OnClick.Add([this] { mHeard += "desk "; });
        mBack = SceneObject::Make("Back")->Add<Canvas>();
        mBack->Owner().Add<GraphicRaycaster>();
        mCanvas->Order = 1;
        SceneObject *object = AddFor("mask", R"({ "name": "Mask", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1],
            "SizeDelta": [0, 0] }, "components": [{ "type": "HollowOutMask", "Color": "#000000" }] })",
                                     "HollowOutMask");
        mMask = object->Get<HollowOutMask>();
        mCounter = object->Add<Counter>();
    }

    /// What is free of it: "100 100 200 150" are two corners.
    std::string Hole()
    {
        const Picture picture = Draw();
        // They start crossed over, so a picture without a bright pixel leaves them as they are and
        // gives NONE. The upper corner is exclusive: a last free column 199 gives 200.
        glm::ivec2 min(400), max(0);
        for (int x = 0; x < 400; ++x)
            for (int y = 0; y < 400; ++y)
                if (picture.At(x, y).g > 128)
                {
                    min = glm::min(min, {x, y});
                    max = glm::max(max, {x + 1, y + 1});
                }
        std::string text;
        for (const int edge : {min.x, min.y, max.x, max.y}) text += std::to_string(edge) + " ";
        return text;
    }
    std::string Click(Vector2 aPoint)
    {
        Press(aPoint);
        Release(aPoint);
        return std::exchange(mHeard, "");
    }

    static constexpr const char *NONE = "400 400 0 0 ", *ALL = "0 0 400 400 ";
    HollowOutMask *mMask;
    Counter *mCounter;
    Canvas *mBack;
    std::string mHeard;
};
}

TEST_F(Masks, LeaveAHoleThatFollowsTheTarget)
{
    EXPECT_EQ(Hole(), NONE);
    EXPECT_EQ(Click({150, 150}), "");

    auto *list = AddPart<UIPart>({50, 50}, {200, 200});
    // Its corner is at 50 + 50 = 100 on the desk, for it lies inside the list.
    auto *target = AddPart<UIPart>({50, 50}, {100, 50}, &list->Transform());
    Lua().Globals().Set("target", &target->Rect());
    Run("mask:SetTarget(target)");
    EXPECT_EQ(Hole(), "100 100 200 150 ");
    EXPECT_EQ(Click({150, 125}), "desk ");
    EXPECT_EQ(Click({150, 155}), "");
    // Watching the target must not rebuild the mesh in frames where the hole stays where it was.
    const int count = mCounter->Count;
    for (int i = 0; i < 10; ++i) Draw();
    EXPECT_EQ(mCounter->Count, count) << "nothing has moved";

    // Just the parent moves. The target's own values stay the same, and yet the hole has to go up
    // by 30.
    list->Rect().SetAnchoredPosition({50, 80});
    EXPECT_EQ(Hole(), "100 130 200 180 ");
    target->Rect().SetSizeDelta({60, 60});
    EXPECT_EQ(Hole(), "100 130 160 190 ");
    // The scale works from the corner: 60 * 2 and 60 * 0.5 make 120 by 30.
    target->Transform().SetLocalScale({2, 0.5f, 1});
    EXPECT_EQ(Hole(), "100 130 220 160 ");
    EXPECT_EQ(Click({210, 155}), "desk ");
    list->Rect().SetAnchoredPosition({250, -100}); // beyond the edge
    EXPECT_EQ(Hole(), NONE);

    list->Rect().SetAnchoredPosition({50, 50});
    // A move made while the mask is inactive is caught up with: 60 + 50 = 110.
    mMask->Owner().SetActive(false);
    list->Rect().SetAnchoredPosition({60, 50});
    mMask->Owner().SetActive(true);
    EXPECT_EQ(Hole(), "110 100 230 130 ");
    Run("mask._target = nil");
    EXPECT_EQ(Hole(), NONE);
    EXPECT_EQ(Click({150, 125}), "");
}

TEST_F(Masks, FollowTargetsOnOtherCanvases)
{
    Camera *camera = AddCamera({5, 5, -10});
    auto *scaler = mBack->Owner().Add<CanvasScaler>();
    scaler->Mode = CanvasScaler::EMode::PIXELS;
    // Doubling place and size gives the corners 100, 100 and 300, 200 in both modes.
    scaler->Factor = 2;
    mBack->Camera = camera;
    auto *target = AddPart<UIPart>({50, 50}, {100, 50}, &mBack->Transform());
    mMask->SetTarget(&target->Rect());
    for (const auto mode : {Canvas::EMode::SCREEN, Canvas::EMode::CAMERA})
    {
        mBack->Mode = mode;
        Draw();
        EXPECT_EQ(Hole(), "100 100 300 200 ");
        EXPECT_EQ(Click({290, 190}), "desk ");
        EXPECT_EQ(Click({310, 190}), "");
    }
    mBack->Mode = Canvas::EMode::WORLD; // where only the camera moves
    // The target is 5 by 2.5 units now. At 20 pixels a unit, a camera at 5, 5 puts the world's
    // origin at 100, 100, and moving it 5 units to the left shifts the hole 100 pixels to the
    // right.
    mBack->Transform().SetLocalScale(Vector3(0.05f));
    target->Transform().SetPosition({0, 0, 0});
    EXPECT_EQ(Hole(), "100 100 200 150 ");
    camera->Transform().SetPosition({0, 5, -10});
    EXPECT_EQ(Hole(), "200 100 300 150 ");
}

TEST_F(Masks, LetPointersThroughWhileTheCityIsDragged)
{
    AddPart<UIPart>({0, 0}, {1, 1})->Owner().Add<MainCityDrag>();
    const auto tap = [this]
    {
        Press({300, 300}, 1);
        Release({300, 300}, 1);
        return std::exchange(mHeard, "");
    };
    // Pressing alone opens nothing. Pointer 1 gets through once pointer 0 has moved, and is
    // stopped again after pointer 0 is released.
    Press({10, 10}, 0);
    EXPECT_EQ(tap(), "");
    MoveTo({10, 40}, 0);
    EXPECT_EQ(tap(), "desk ");
    Release({10, 40}, 0);
    mHeard.clear();
    EXPECT_EQ(tap(), "");
}

TEST_F(Masks, LockNobodyInWhenTheTargetEnds)
{
    auto *target = AddPart<UIPart>({100, 100}, {100, 50});
    mMask->SetTarget(&target->Rect());
    EXPECT_EQ(Hole(), "100 100 200 150 ");
    // A destroyed target opens the whole mask, whereas setting none closes it. The open state also
    // has to outlast switching the mask off and on.
    Destroy(&target->Owner());
    Draw();
    EXPECT_EQ(Hole(), ALL);
    EXPECT_EQ(Click({10, 10}), "desk ");
    mMask->SetEnabled(false);
    mMask->SetEnabled(true);
    EXPECT_EQ(Hole(), ALL);
    Run("mask:SetTarget(nil)");
    EXPECT_EQ(Hole(), NONE);
    EXPECT_EQ(Click({10, 10}), "");
}
