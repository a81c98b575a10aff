/*
 * Plays steps of a tutorial in which one button is raised above a black page, so that it alone can
 * be seen and pressed. Scripts open a page with two coloured buttons, the fixture lays the black
 * page over it, and guide() lifts a target and gives it a callback. Clicks go in as pointer
 * changes with a frame each, and come back as words the scripts have heard and as colours read
 * from an off-screen surface. The page's own function runs before the callback, so onPress can
 * upset the target in between.
 */
#include "client/lua/LuaGlobalState.h"
#include "engine/input/Input.h"
#include "engine/render/Renderer.h"
#include "engine/render/Surface.h"
#include "engine/scene/Frame.h"
#include "engine/text/Font.h"
#include "tests/client/ui/pages/Screens.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
/// Two buttons in a list that is cut to its view. The first is as large as the view.
constexpr const char *CITY = R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
    "components": [{ "type": "Quillmark.UI.UILuaPage", "keyList": ["build", "sail"], "valueList": ["@List/Build", "@Sail"] }],
    "children": [
        { "name": "List", "rect": { "AnchoredPosition": [-270, 0], "SizeDelta": [270, 270] },
          "components": [{ "type": "Engine.RectMask" }], "children": [
            { "name": "Build", "rect": { "SizeDelta": [270, 270] }, "components": [
                { "type": "Engine.Image", "Color": "#ff0000" }, { "type": "QuillButton", "Transition": "NONE" },
                { "type": "Guide", "guideGroupID": 3, "guideID": 2 }, { "type": "RedDot", "redDotId": 7 }] }] },
        { "name": "Letter", "active": false, "components": [{ "type": "RedDot", "redDotId": 8 }] },
        { "name": "Sail", "rect": { "AnchoredPosition": [270, 0], "SizeDelta": [270, 270] }, "components": [
            { "type": "Engine.Image", "Color": "#00ff00" }, { "type": "QuillButton", "Transition": "NONE" },
            { "type": "Engine.Canvas", "IsSortedAlone": true, "Order": 1 }, { "type": "Engine.GraphicRaycaster" },
            { "type": "Guide" }] }] })";
constexpr const char *DARK = R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
    "components": [{ "type": "Quillmark.UI.UILuaPage" }, { "type": "Engine.Image", "Color": "#000000" }] })";

// Init hooks up the page's buttons and looks onPress up at each press, so a test can swap it
// later. open() leaves city, build and sail as globals, which have to be fetched anew once that
// page is closed. guide() raises its target twice, as a second call must change nothing.
constexpr const char *SCRIPTS = R"lua(
    classes.CityPage = { Init = function(self, page, widgets)
        for name, widget in pairs(widgets) do
            if name == "build" or name == "sail" then
                widget:Get(QuillButton).onClick:Add(function() hear(name) onPress() end)
            end
        end
    end }
    classes.Dark = {}
    onPress = function() end
    function open()
        city = pages:GetPage(pages:OpenPage(1))
        local guides = city:GetGuideComponent()
        build, sail = guides["CityPage/List/Build"], guides["CityPage/Sail"]
        build.pageId = city.Id
    end
    function guide(target, onClick)
        target:SetCallBack(onClick or function() hear("guided") end)
        target:SetGuidePointLayer()
        target:SetGuidePointLayer()
    end)lua";

// Pixels within the buttons: Build is centred 270 units left of the middle, so at 135 - 270 / 4 =
// 67.5, and Sail at 202.5.
const Vector2 BUILD(70, 90), SAIL(200, 90);

/// The game's screens at a quarter of their size, seen by a camera that sees nothing else.
class Guides : public Screens
{
protected:
    Guides()
    {
        Font::Standard = nullptr;
        Screens::Begin({{"CityPage", CITY}, {"Dark", DARK}}, SCRIPTS);
        SceneObject *object = SceneObject::Make("Camera");
        auto *camera = object->Add<Camera>();
        camera->Layers = 1 << 5;
        auto *canvas = Proxy::Instance()->rootUI->Owner().Get<Canvas>();
        canvas->Camera = camera;
        canvas->Mode = Canvas::EMode::CAMERA;
        // The dark page goes to the GUIDER layer, above the city, and hides it until a button is
        // raised.
        Run("open() dark = pages:OpenPage(2, nil, Quillmark.UI.EUILay.GUIDER)");
        Run();
    }

    static void Click(Vector2 aPoint, int32_t aPointer = 0)
    {
        for (const auto kind : {PointerChange::EKind::PRESSED, PointerChange::EKind::RELEASED})
        {
            Input::Tell({kind, aPointer, aPoint});
            Run();
        }
    }
    /// The colours of both buttons, as they are seen.
    std::string Seen()
    {
        Run();
        const Picture picture = mSurface->Read();
        const auto name = [&](Vector2 aPoint)
        {
            const Pixel pixel = picture.At(int(aPoint.x), int(aPoint.y));
            return pixel.r > 200 ? "red " : pixel.g > 200 ? "green " : "dark ";
        };
        return std::string(name(BUILD)) + name(SAIL);
    }

    // Declared before the renderer, which is built on it and so is destroyed first.
    std::unique_ptr<Surface> mSurface =
        Surface::Open({.Width = 270, .Height = 180, .Kind = Surface::EKind::OFF_SCREEN});
    Renderer mRenderer{*mSurface};
};
}

TEST_F(Guides, LeaveOneButtonToPress)
{
    EXPECT_EQ(Seen(), "dark dark ");
    Run("guide(build) assert(build:GetGuideLayId() == 1 and build:ValueChange() == 30200 and not "
        "build:ObjectIsPart())");
    EXPECT_EQ(Seen(), "red dark ");
    Click(SAIL);
    EXPECT_EQ(Heard(), "");
    Click(BUILD);
    EXPECT_EQ(Heard(), "build guided ");
    EXPECT_EQ(Seen(), "dark dark ");
    Click(BUILD);
    EXPECT_EQ(Heard(), "");

    // The next step is the same button, and then another, which has a canvas of its own.
    Run("guide(build, function() guide(build, function() guide(sail) end) end)");
    // The callback already starts the next step, so ending this one must not undo what the
    // callback has just raised.
    Click(BUILD, -1);
    EXPECT_EQ(Seen(), "red dark ");
    Click(BUILD, -1);
    EXPECT_EQ(Seen(), "dark green ");
    Run("pages:OpenPage(1) pages:OpenPage(2)"); // all are sorted anew
    EXPECT_EQ(Seen(), "dark green ");
    Click(SAIL);
    EXPECT_EQ(Heard(), "build build sail guided ");
    // The parts that raise a button are gone once its step is over; for Sail this includes the
    // canvas and raycaster it came with. JumpGuide drops a step without its callback, and
    // ClickGuideButton stays silent after that.
    Run(R"lua(
        for _, target in ipairs({ build, sail }) do
            assert(not target.Owner:Get(Engine.Canvas) and not target.Owner:Get(Engine.GraphicRaycaster))
            assert(not target.Owner:Get(EventTriggerListener))
        end
        guide(sail)
        sail:JumpGuide()
        sail:ClickGuideButton())lua");
    EXPECT_EQ(Seen(), "dark dark ");
    EXPECT_EQ(Heard(), "");
}

TEST_F(Guides, GoOnWhateverHappensToTheTarget)
{
    // Each deed is done by the page's own function, thus before the guide's turn, and the callback
    // has to come all the same.
    for (const char *deed : {"pages:HidePage(city.Id)", "pages:ClosePage(city.Id)", "build.Owner.Active = false"})
    {
        Run(std::string("guide(build) onPress = function() ") + deed + " end");
        Click(BUILD);
        EXPECT_EQ(Heard(), "build guided ") << deed;
        Run("pages:ClosePage('CityPage') open()");
    }
    Run("onPress = function() end guide(build) pages:ClosePage(city.Id)"); // in the middle of it
    Click(BUILD);
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(Seen(), "dark dark ");

    Run("open() guide(build, function() error('a slip') end)");
    {
        const ExpectedLine line("a slip");
        Click(BUILD);
    }
    EXPECT_EQ(Seen(), "dark dark ");

    // One that stands when the game begins anew.
    Run("build.Owner.Transform:SetParent(Quillmark.UI.UIProxy.Instance.rootMain) guide(build)");
    // The button was put under rootMain, so it still stands after Reset, though its scripts are
    // gone. Nothing is expected of the last click but that it passes.
    LuaGlobalState::Instance().Destroy();
    Pages().Reset();
    EXPECT_EQ(Seen(), "red dark ");
    Click(BUILD);
    Run();
}

TEST_F(Guides, TellWhereTheTutorialPointsTo)
{
    // A camera that sees ten units of the world.
    for (const auto &[height, units] : {std::pair(585, 234.f), {480, 192.f}})
    {
        // The point counts from the middle of a screen 1080 units wide: 585 / 270 * 1080 makes it
        // 2340 high, a tenth of that is 234, and the place 1, 2 gives 234, 468.
        mSurface->Resize(270, height);
        Run();
        Run("build.Owner.Transform.Position = Engine.Vector3(1, 2, 100) point = build:GetGuideScreenPoint()");
        const auto point = Lua().Globals().Get<Vector3>("point");
        EXPECT_NEAR(point.x, units, 0.1f);
        EXPECT_NEAR(point.y, units * 2, 0.1f);
    }
    // The tutorial's pages keep out of a notch.
    Proxy::Instance()->rootGuider->SetSizeDelta({0, -100});
    // Half of the 100 taken from the height is added to 192 * 2.
    Run("point = build:GetGuideScreenPoint()");
    EXPECT_NEAR(Lua().Globals().Get<Vector3>("point").y, 384 + 50, 0.1f);
}

TEST_F(Guides, AndNewsAreKnownToScripts)
{
    // The list counts from 0 and holds the inactive Letter's marker too; a page without markers
    // gives nil, not an empty list. The new GuideGroupInfo at the end also takes away what was put
    // under 3.
    Run(R"lua(
        local news = city:GetRedDotList()
        assert(news[0].redDotId == 7 and news[1].redDotId == 8 and news[2] == nil)
        assert(pages:GetPage(dark):GetRedDotList() == nil)

        local data = GuideInfoData()
        assert(data.partIndex == -1)
        data.path = "CityPage/Sail"
        GuideManager.Instance.groupInfo.guideDic[3] = { data }
        assert(GuideManager.Instance.groupInfo.guideDic[3][1].path == "CityPage/Sail")
        GuideManager.Instance.groupInfo = GuideGroupInfo()
        assert(#GuideManager.Instance.groupInfo.guideDic == 0))lua");
}
