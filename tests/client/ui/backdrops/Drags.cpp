/*
 * Leads a guild war map and a main city about by pointer events, then checks where they come to
 * rest and which clicks get through. Maps has one map as a single part, so that glide, fingers and
 * limits can be measured in plain units. City builds a whole screen, with the city in the root
 * scene and pages above it, and looks at what the pages let through. Places carry over from one
 * step of a test to the next, so an expected number often includes the drags before it.
 */
#include "client/ui/backdrops/GuildWarMapDrag.h"
#include "client/ui/backdrops/MainCityDrag.h"
#include "engine/core/Time.h"
#include "engine/scene/Template.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/client/ui/pages/Screens.h"

using namespace Engine;
using enum PointerChange::EKind;

namespace
{
class Maps : public ScriptDesk
{
protected:
    Maps()
    {
        Time::Scale = 0; // a halted game's map can be looked at
        mMap = &AddPart<UIPart>({0, 0}, {100, 100})->Rect();
        auto *drag = mMap->Owner().Add<GuildWarMapDrag>();
        drag->layer = mMap;
        drag->XminLimit = drag->YminLimit = -1000;
        // Tighter than the other limits, so that a single drag can run into it.
        drag->XmaxLimit = 300;
        drag->YmaxLimit = 1000;
    }
    Vector2 Place() const { return mMap->AnchoredPosition(); }

    RectTransform *mMap;
};

// Half a unit is allowed, since a gliding map may still be a fraction short of its goal.
void ExpectNear(Vector2 aPlace, Vector2 aWanted)
{
    EXPECT_LT(glm::distance(aPlace, aWanted), 0.5f) << aPlace.x << " " << aPlace.y;
}
}

TEST_F(Maps, GlideTheSameHoweverManyFramesThereAre)
{
    // How far the map got just after each flick, to compare the frame rates at the end.
    std::vector<Vector2> places;
    for (const int frames : {20, 60, 144, 1000})
    {
        mMap->SetAnchoredPosition({0, 0});
        Pass(0.1); // back to where it was led last
        const Vector2 begin = Place();
        // A flick of a tenth of a second, with whatever falls into a frame.
        constexpr int EVENTS = 100;
        int told = 0;
        // Lasts about 0.15 s in whole frames, 3 at 20 a second and 21 at 144. The flick fills the
        // first 0.1 s, and in the rest the map glides on after the release.
        for (int frame = 1; frame <= frames * 3 / 20; ++frame)
        {
            // Event number told is due at told / 1000 s and a frame ends at frame / frames s;
            // multiplied out, both stay whole numbers. At 20 frames a second the first frame takes
            // events 0 to 50 and the second 51 to 100. At 1000 the first takes two and later ones
            // one at most.
            for (; told <= EVENTS && told * frames <= frame * EVENTS * 10; ++told)
                Input::Tell({told == 0 ? PRESSED : told == EVENTS ? RELEASED : MOVED, 0, Vector2(10 + told, 200)});
            Frame::Run(1.0 / frames);
        }
        // The finger went from 10 to 110, but the map trails behind it and is a little short of
        // 100 here.
        places.push_back(Place() - begin);
        Pass(0.5);
        ExpectNear(Place() - begin, {100, 0});
        Input::Tell({PRESSED, 0, {110, 200}});
        Input::Tell({RELEASED, 0, {10, 200}}); // and back within one frame
        Pass(0.5);
        ExpectNear(Place(), begin);
    }
    // A glide reckoned by frames instead of time would spread these places apart.
    for (const Vector2 &place : places) EXPECT_NEAR(place.x, 99, 2);
}

TEST_F(Maps, FollowOneFingerWithinTheirLimits)
{
    Press({100, 100}, 0);
    // The second finger comes while the first one leads, so its way of 50, 50 counts for nothing
    // and the map goes by the first one's 50, -20.
    Press({300, 300}, 1);
    MoveTo({350, 350}, 1);
    MoveTo({150, 80}, 0);
    Pass(0.5);
    ExpectNear(Place(), {50, -20});
    Release({150, 80}, 0);
    // The second finger doesn't take over when the first has gone.
    MoveTo({300, 300}, 1);
    Release({300, 300}, 1);
    Press({0, 0}, -2);
    MoveTo({30, 30}, -1);
    Release({30, 30}, -2);
    Pass(0.5);
    ExpectNear(Place(), {50, -20});
    Press({0, 0});
    // 50 + 390 would be 440, so XmaxLimit holds the map at 300, while y keeps its -20.
    MoveTo({390, 0});
    Release({390, 0});
    Pass(0.5);
    ExpectNear(Place(), {300, -20});
}

namespace
{
// Has nothing to draw, so it doesn't cover the city: with Town open, which uses it, the city can
// still be dragged.
constexpr const char *PAGE = R"({ "rect": {}, "components": [{ "type": "Quillmark.UI.UILuaPage" }] })";
/// A small one in the middle of the screen.
constexpr const char *BOX = R"({ "rect": { "SizeDelta": [100, 100] }, "components": [
    { "type": "Engine.Image" }, { "type": "Quillmark.UI.UILuaPage" }] })";
/// A map with two castles, and a panel over it.
constexpr const char *WAR = R"({ "rect": { "SizeDelta": [1280, 720] }, "components": [
        { "type": "GuildWarMapDrag", "layer": "@Map", "XminLimit": -500, "XmaxLimit": 500 },
        { "type": "Quillmark.UI.UILuaPage", "keyList": ["left", "right"],
          "valueList": ["@Map/Left:Engine.Button", "@Map/Right:Engine.Image"] }],
    "children": [{ "name": "Map", "rect": { "SizeDelta": [2000, 2000] }, "components": [{ "type": "Engine.Image" }],
        "children": [
            { "name": "Left", "rect": { "AnchoredPosition": [-300, 0], "SizeDelta": [100, 100] },
              "components": [{ "type": "Engine.Image" }, { "type": "Engine.Button" }] },
            { "name": "Right", "rect": { "AnchoredPosition": [300, 0], "SizeDelta": [100, 100] },
              "components": [{ "type": "Engine.Image" }] }] },
        { "name": "Panel", "rect": { "AnchoredPosition": [0, 300], "SizeDelta": [300, 100] },
          "components": [{ "type": "Engine.Image" }] }] })";

/// A city in front of a castle, on screens of 1280 x 720 units.
class City : public Screens
{
protected:
    City()
    {
        // Pages are opened by the number of their row, which goes by name: Battle 1,
        // NoviceGuidePage 2, Town 3, Treasury 4, War 5.
        Begin({{"Town", PAGE}, {"Battle", PAGE}, {"NoviceGuidePage", PAGE}, {"Treasury", BOX}, {"War", WAR}}, R"lua(
            classes.Town, classes.Battle, classes.NoviceGuidePage, classes.Treasury = {}, {}, {}, {}
            classes.War = { Init = function(self, page, widgets)
                map = widgets.left.Transform.Parent.Owner:Get(Engine.Image).Rect
                widgets.left.OnClick:Add(function() hear("left") end)
                local listener = Quillmark.Lua.UIEventListener.Get(widgets.right.Owner)
                listener.onClickPosition = function() hear("right") end
            end }
            rows.uiPageConfig[1].schedule_tag = 2)lua");
        // Ground comes after Castle and covers it, so a tap has to be handed on to reach the
        // button. The city goes 2 units for each unit of the pointer, between -100 and 50.
        SceneObject *made = ReadTemplate(R"({ "name": "City", "rect": { "SizeDelta": [720, 720] }, "children": [
            { "name": "Castle", "rect": { "SizeDelta": [720, 720] }, "components": [
                { "type": "Engine.Image" }, { "type": "Engine.Button" }] },
            { "name": "Ground", "rect": { "SizeDelta": [720, 720] }, "components": [
                { "type": "TransparentGraphic" },
                { "type": "MainCityDrag", "layer1": "@", "layer1Speed": 2, "minLimit": -100, "maxLimit": 50 }] }] })",
                                         "test");
        mCity = SceneObject::Copy(*made, Proxy::Instance()->rootScene.Get());
        DestroyNow(made);
        Lua().Globals().Set("castle", mCity->Transform().Find("Castle")->Owner().Get(*Class::Named("Engine.Button")));
        Run("castle.OnClick:Add(function() hear('castle') end)");
        Run();
    }

    static void Point(PointerChange::EKind aKind, Vector2 aPoint)
    {
        Input::Tell({aKind, 0, aPoint});
        Run();
    }
    /// Gives where the city is while it is held.
    float Drag(float aUp)
    {
        Point(PRESSED, {640, 360});
        // Goes 20 to the side as well, which must leave the city's x at 0.
        Point(MOVED, {660, 360 + aUp});
        const float height = Height();
        Point(RELEASED, {660, 360 + aUp});
        return height;
    }
    float Height() const { return mCity->MakeRect().AnchoredPosition().y; }

    SceneObject *mCity;
};
}

TEST_F(City, IsDraggedUpAndDownAndLetsTapsThrough)
{
    Point(PRESSED, {640, 360});
    Point(RELEASED, {640, 360});
    EXPECT_EQ(Heard(), "castle ");
    // 20 up at speed 2 gives 40. The next 20 would lead to 80 and stop at 50, and 200 down would
    // lead to -350 and stop at -100.
    EXPECT_EQ(Drag(20), 40);
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(Drag(20), 50);
    EXPECT_EQ(Drag(-200), -100);
    EXPECT_EQ(mCity->MakeRect().AnchoredPosition().x, 0);

    // A script may put the city beyond its limits, as 500 and -500 show. -1 is not taken as a
    // height but brings the city back to the nearer limit, 50 or -100, and 0 / 0, which is no
    // number, changes nothing.
    for (const auto &[position, height] :
         {std::pair("500", 500.f), {"-1", 50.f}, {"0 / 0", 50.f}, {"-500", -500.f}, {"-1", -100.f}})
    {
        Run("Quillmark.UI.UIHelper.SetDragPosition(" + std::string(position) + ")");
        EXPECT_EQ(Height(), height);
    }
}

TEST_F(City, StaysBehindOpenPages)
{
    const int32_t box = Open(4);
    // The middle of the screen is under the box, so this press doesn't get to the city.
    EXPECT_EQ(Drag(20), 0);
    Point(PRESSED, {640, 200}); // beside it
    Point(MOVED, {640, 220});
    EXPECT_EQ(Height(), 40);
    Point(RELEASED, {640, 220});
    Pages().ClosePage(box);
    Run();
    // 40 from before and 5 x 2 make 50.
    EXPECT_EQ(Drag(5), 50);
}

TEST_F(City, LiesBehindAMapWhoseCastlesAreClickedByTapsAlone)
{
    Open(5);
    const RectTransform &map = *Lua().Globals().Get<RectTransform *>("map");
    // Gives how far the map went, in whole units. With aRests the finger stays at its goal for a
    // while before it lets go; without it the move and the release are told with no frame between
    // them.
    const auto drag = [&](Vector2 aFrom, float aWay, bool aRests = true)
    {
        const float before = map.AnchoredPosition().x;
        Point(PRESSED, aFrom);
        Input::Tell({MOVED, 0, aFrom + Vector2(aWay, 0)});
        if (aRests) Run(20);
        Point(RELEASED, aFrom + Vector2(aWay, 0));
        Run(20);
        return std::lround(map.AnchoredPosition().x - before);
    };
    // 340 and 940 are the middles of the castles, 300 to either side of 640. The three drags of a
    // round add up to 0 and the map is at most 33 off, so the finger still meets the castle, which
    // reaches 50 to either side.
    for (const auto &[x, name] : {std::pair(340.0f, "left "), {940.0f, "right "}})
        for (const bool rests : {true, false})
        {
            EXPECT_EQ(drag({x, 360}, 3, rests), 3); // no finger is quite still
            EXPECT_EQ(Heard(), name);
            EXPECT_EQ(drag({x, 360}, 30, rests), 30);
            EXPECT_EQ(Heard(), "") << name;
            EXPECT_EQ(drag({x, 360}, -33, rests), -33);
            EXPECT_EQ(Heard(), "");
        }
    // The panel is a sibling of the map, not a part of it, and covers heights 610 to 710.
    EXPECT_EQ(drag({640, 660}, 30), 0) << "on the panel";
    Open(4);
    EXPECT_EQ(drag({640, 360}, 30), 0) << "on another page";
    EXPECT_EQ(Height(), 0);
}

TEST_F(City, StaysWhereItIsNeeded)
{
    // The three pages share one template, so it isn't their shape that holds the city still. Of
    // them Town alone lets it go, by 10 x 2.
    for (const int page : {1, 2, 3}) // in the order of their names
    {
        const int32_t id = Open(page);
        EXPECT_EQ(Drag(10), page == 3 ? 20 : 0);
        Pages().ClosePage(id);
        // The drag over an open Town leaves the city at 20, and the next page has to start from 0.
        MainCityDrag::Current()->SetDragPosition(0);
    }
    Proxy::Instance()->canvasScaler->Reference = {1080, 2340};
    EXPECT_EQ(Drag(10), 0) << "all of it is seen";
    mCity->SetActive(false);
    EXPECT_EQ(Drag(10), 0);
    DestroyNow(mCity);
    EXPECT_EQ(MainCityDrag::Current(), nullptr);
}
