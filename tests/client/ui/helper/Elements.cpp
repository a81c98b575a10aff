/*
 * Runs the helpers that scripts use on the elements of a screen: making, moving and finding
 * objects, binding widgets to names, shaking, materials and animations. The fixture builds one row
 * with children and hands it to Lua as `row`, with `rect` and `helper` beside it. Most checks are
 * assertions in Lua, while C++ steps time and reads positions where frames matter.
 */
#include "client/ui/helper/Elements.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
/// A row with what screens usually have on it.
class OnScreens : public ScriptDesk
{
protected:
    OnScreens()
    {
        // The row is built by its member initializer, which runs before this body, so it is
        // already there.
        Lua().Globals().Set("row", mRow);
        Run(R"lua(
            helper, V2, V3 = Quillmark.UI.UIHelper, Engine.Vector2, Engine.Vector3
            rect, parent = row.Transform, row.Transform.Parent)lua");
    }

    // Two children are called Title: a label below Top, and a sleeping image right below the row.
    // Searches by name, by path and by type can thus be told apart. Top has no rect, which matters
    // for shakes and materials.
    SceneObject *mRow = Add(R"({ "name": "Row", "rect": { "SizeDelta": [40, 20], "AnchoredPosition": [30, 5] },
        "components": [{ "type": "Engine.Image" },
            { "type": "Quillmark.UI.TweenAlpha" }, { "type": "Quillmark.UI.TweenPosition", "tweenName": "in" },
            { "type": "Quillmark.UI.TweenPosition", "tweenName": "out" }],
        "children": [{ "name": "Top", "children": [{ "name": "Title", "rect": {}, "components": [{ "type": "Engine.Label" }] }] },
            { "name": "Title", "active": false, "components": [{ "type": "Engine.Image" }] }] })");
};
}

TEST_F(OnScreens, ObjectsAreMadeMovedAndFound)
{
    // The kinds run from -1 to 7, and the letters show that just 1 and 2 have a tweener here; a
    // name picks among several of one kind. A scale of zero leaves the scale as it was, so the row
    // stays at 2. ResetTransform has put the row below its copy, so destroying the copy's children
    // destroys the row as well: nothing after this may use it.
    Run(R"lua(
        local copy = helper.CreateObj(row, rect, true)
        assert(copy.Transform.LocalPosition == V3(0, 0, 0) and copy.Transform.Size == V2(40, 20))
        assert(not copy:Get(Engine.CanvasGroup).BlocksPointers and copy.Transform.Parent == rect)
        assert(not helper.CreateObj(row, rect):Get(Engine.CanvasGroup))

        rect.LocalAngles, rect.LocalScale = V3(0, 0, 30), V3(3, 3, 3)
        helper.SetParent(copy.Transform, rect.Parent)
        assert(copy.Transform.LocalPosition == V3(0, 0, 0) and copy.Transform.LocalScale == V3(1, 1, 1))

        assert(helper.GetObjComponent(row, Engine.Shadow) == helper.GetObjComponent(row, "Engine.Shadow"))
        local tweens = {}
        for kind = -1, 7 do table.insert(tweens, tostring(helper.GetTweener(row, kind) ~= nil):sub(1, 1)) end
        assert(table.concat(tweens) == "fftt" .. "fffff", table.concat(tweens))
        assert(helper.GetTweener(row, 2, "out").tweenName == "out" and not helper.GetTweener(row, 1, "none"))

        UIUtils.ResetTransform(rect, copy.Transform, 0, 1, 2, 3, 0, 0, 90)
        assert(rect.LocalPosition == V3(1, 2, 3) and rect.LocalScale == V3(1, 1, 1) and rect.Parent == copy.Transform)
        assert((rect.LocalAngles - V3(0, 0, 90)):Length() < 0.01)
        UIUtils.UpdateElementPositionUI(row, V2(7, 8), V3(0, 0, 0), V3(2, 2, 2))
        UIUtils.UpdateElementPositionUI(row, V2(8, 9), V3(0, 0, 0), V3(0, 0, 0))
        assert(UIUtils.GetElementAnchoredPosition(row) == V2(8, 9) and rect.LocalScale == V3(2, 2, 2))
        rect.Pivot = V2(0, 0)
        UIUtils.ResetElementUI(row)
        assert(UIUtils.GetElementAnchoredPosition(row) == V2(0, 0) and rect.Pivot == V2(0.5, 0.5))

        UIUtils.DestoryAllChild(copy)
        assert(copy.Transform.ChildCount == 0 and UIUtils.CheckDestroyed(row) and UIUtils.CheckDestroyed(nil))
        assert(not UIUtils.CheckDestroyed(copy)))lua");
    // A part of its own, as the row is gone by now. It starts at one unit square, so its size can
    // match the canvas only through the call.
    auto *all = AddPart<Image>({5, 5}, {1, 1});
    Quillmark::UI::Elements::SetToFullscreenAnchor(all->Rect());
    EXPECT_EQ(all->Rect().Size(), mCanvas->Owner().MakeRect().Size());
}

TEST_F(OnScreens, WidgetsComeUnderTheirNames)
{
    // These are the messages of the scripts below. They tell apart a name that isn't there, an
    // object that lacks the wanted type, and a path that leads nowhere.
    const ExpectedLine old("use legacy register widgets routine, please check and change! Row"),
        odd("Each property should have three fields!"), name("Can't find Object:lost by Name:Nowhere"),
        type("Can't find Object:slider Type:Slider by Name:Top"), path("Can't find Object lost at path Top/Nowhere"),
        widget("Can't find Object slider at path Top");
    // Widgets come in threes: key, class, and where to look. An empty or absent place means the
    // row itself, and a dot in the key makes a table within the table. RegisterProperties searches
    // at all depths, so "Title" with Label is the one below Top; by full path "Title" is the child
    // right below the row. There "Self" is a key like others. What can't be found leaves its key
    // empty, and a rest of fewer than three is dropped, but a missing class raises an error.
    Run(R"lua(
        local found = {}
        UIUtils.RegisterProperties(row, found, {
            "row", Engine.SceneObject, "", "place", Engine.Transform, "Top", "self", Engine.Slider, "Self",
            "lost", Engine.Label, "Nowhere", "slider", Engine.Slider, "Top", "top.title", Engine.Label, "Title",
            "image", Engine.Image })
        assert(found.row == row and found.self == row and found.place == rect:Find("Top") and found.image.Owner == row)
        assert(found.top.title.Transform == rect:Find("Top/Title") and not found.lost and not found.slider)

        found = {}
        UIUtils.RegisterPropertiesByFullPath(row, found, {
            "Self", Engine.Slider, "Top", "title", Engine.Image, "Title", "row", Engine.SceneObject, "",
            "lost", Engine.Label, "Top/Nowhere", "slider", Engine.Slider, "Top", "left over" })
        assert(found.Self == row and found.title.Transform == rect:Find("Title") and found.row == row)
        assert(not found.lost and not found.slider and not found["left over"])

        local works, message = pcall(UIUtils.RegisterProperties, row, found, { "what", nil, "Top" })
        assert(not works and message:find('"what" names no class'))
        UIUtils.RegisterProperties(row, found, { "alone" })
        UIUtils.RegisterProperties(row, found))lua");

    // With a LuaPart on the row, its table is what fills `found`: also the entry added by hand
    // after Init, and the row as sceneNode. What was in `found` before stays.
    Run(R"lua(
        local part = row:Add(Quillmark.UI.LuaPart)
        local item = Quillmark.UI.LuaPartItem()
        item.PartName, item.ObjPart, item.PartType = "label", rect:Find("Top/Title").Owner, "Text"
        part.luaParts = { item }
        part:Init()
        part.TableParts.extra = 5
        local found = { old = 1 }
        UIUtils.RegisterProperties(row, found, { "lost", Engine.Label, "Nowhere" })
        assert(found.label.Owner.Name == "Title" and found.sceneNode == row and found.extra == 5 and found.old == 1)
        UIUtils.RegisterPropertiesByFullPath(row, found))lua");
}

TEST_F(OnScreens, ThingsShakeAndStandStillAgain)
{
    // Up to 20 units aside and 10 up for one second, with a new place every 50 milliseconds.
    Run("UIUtils.PlayShake(rect, 20, 10, 1, 50)");
    Frame::Run(0.05); // in which its timer begins
    std::set<float> places;
    for (int i = 0; i < 20; ++i)
    {
        Frame::Run(0.05);
        const Vector2 place = mRow->MakeRect().AnchoredPosition();
        // Divided by its reach, each place must lie within the unit circle, so in an ellipse and
        // not just in a box. The small excess allows for rounding.
        EXPECT_LE(glm::length(place / Vector2(20, 10)), 1.001f);
        places.insert(place.x);
    }
    EXPECT_EQ(places.size(), 20u) << "a new one each time";
    Frame::Run(0.05);
    // The shake leaves the row at zero, not at the (30, 5) where it began.
    EXPECT_EQ(mRow->MakeRect().AnchoredPosition(), Vector2(0));

    // Puts the row back to (30, 5) first, so that the result tells a shake that ended, at zero,
    // from one that never began.
    const auto still = [&](const std::string &aNumbers, double aSeconds)
    {
        mRow->MakeRect().SetAnchoredPosition({30, 5});
        Run("UIUtils.PlayShake(rect, 20, 10, " + aNumbers + ")");
        Pass(aSeconds);
        return mRow->MakeRect().AnchoredPosition();
    };
    // The interval of 200 milliseconds is longer than the whole shake of 100, which still has to
    // end.
    EXPECT_EQ(still("0.1, 200", 0.25), Vector2(0)) << "shorter than an interval";
    // An interval of zero must not keep it from ending either.
    EXPECT_EQ(still("0.3, 0", 0.5), Vector2(0));
    // In Lua 0/0 is not a number, for which comparisons are false. Such times and negative ones
    // must not move the row at all.
    for (const std::string none : {"-1, 50", "0/0, 50", "-1e30, 0", "0/0, 0/0"})
        EXPECT_EQ(still(none, 0.2), Vector2(30, 5)) << none;
    // Neither an object without a rect nor nil can be shaken, and both are passed over.
    Run("UIUtils.PlayShake(row.Transform:Find('Top'), 20, 10, 1, 50) UIUtils.PlayShake(nil, 1, 1, 1, 1)");
    Pass(0.2);
    Run("assert(row.Transform:Find('Top').LocalPosition == V3(0, 0, 0))");

    // The first shake would never end by itself, and the second joins it on the same row. Once the
    // row is destroyed, two more seconds must pass without their timers touching it.
    Run("UIUtils.PlayShake(rect, 20, 10, 1/0, 20) UIUtils.PlayShake(rect, 20, 10, 1, 50)");
    Pass(0.1);
    DestroyNow(mRow);
    Pass(2);
}

TEST_F(OnScreens, MaterialsAreGivenToThemAndToAllBelow)
{
    const ExpectedLine transform("Set Material Err! Transform is null!"),
        material("Set Material Err, Material is null! Object Row");
    Lua().Globals().Set("sea", MaterialOf("void main() { }"));
    // Without the third argument the row alone gets the material; with it the label below Top does
    // too, but not the sleeping image. A missing material is reported and leaves the old one in
    // place. Top draws nothing, so it has none to give.
    Run(R"lua(
        local title, hidden = rect:Find("Top/Title"), rect:Find("Title")
        UIUtils.SetMaterial(rect, sea)
        assert(UIUtils.GetMaterial(rect) == sea and not UIUtils.GetMaterial(title))
        UIUtils.SetMaterial(rect, sea, true)
        assert(UIUtils.GetMaterial(title) == sea and not UIUtils.GetMaterial(hidden))
        UIUtils.SetMaterial(nil, sea)
        UIUtils.SetMaterial(rect, nil, true)
        assert(UIUtils.GetMaterial(rect) == sea and not UIUtils.GetMaterial(rect:Find("Top"))))lua");
}

TEST_F(OnScreens, AnimationsPlayByTheNamesOfTheirStates)
{
    auto *clip = New<AnimationClip>();
    auto *controller = New<AnimatorController>();
    clip->SetName("open");
    clip->SetLength(2);
    // "open" comes second, so that the animator has to change its state to get there.
    controller->States = {{.Name = "shut"}, {.Name = "open", .Clip = clip}};
    Keep(clip);
    Keep(controller);
    mRow->Add<Animation>()->Clips = {clip};
    mRow->Add<Animator>()->Controller = controller;
    // The answer is the clip's length, 2, even at half speed, and 0 where there is no such clip or
    // no animation. Playing without a speed sets it back to 1, also after SetAnimSpeed made it 4.
    Run(R"lua(
        clips, states = row:Get(Engine.Animation), row:Get(Engine.Animator)
        assert(UIUtils.TryPlayAnim(clips, "open", 0.5) == 2 and clips:Find("open").Speed == 0.5)
        assert(clips:IsPlaying("open"))
        assert(UIUtils.TryPlayAnim(clips, "none", 3) == 0 and UIUtils.TryPlayAnim(nil, "open", 1) == 0)
        UIUtils.SetAnimSpeed(clips, "open", 4)
        UIUtils.SetAnimSpeed(clips, "none", 9)
        UIUtils.SetAnimSpeed(nil, "open", 9)
        assert(clips:Find("open").Speed == 4)
        UIUtils.TryPlayAnim(clips, "open")
        assert(clips:Find("open").Speed == 1)
        assert(UIUtils.TryPlayAnim(states, "open") == 2 and states.State == "open"))lua");
}
