/*
 * Drives a skeleton figure through its script interface and judges it by what is drawn, heard,
 * touched or still loaded. The fixture packs a figure of an arm and a hand, puts it on the desk
 * and gives its controller to scripts as `arm`; tests then run Lua, let time pass and ask Way for
 * the hand's place or Heard for what callbacks noted. Several tests repeat their steps for a
 * figure on the canvas and one in the world, which must behave alike. Heard empties what it reads,
 * so the order of its calls matters.
 */
#include "Noises.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/IAssetHolder.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/animation/SkeletonController.h"
#include "engine/core/Describe.h"
#include "engine/physics/FlatBody.h"
#include "engine/physics/FlatCircle.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
/// An arm of one unit, red, with a hand at its end: green, or blue as a fist.
const std::string ARM = R"({ "type": "Engine.SkeletonData",
    "Bones": [{ "Name": "Arm", "Length": 1 }, { "Name": "Hand", "Parent": "Arm" }],
    "Slots": [{ "Name": "Arm" }, { "Name": "Hand" }],
    "Skins": [{ "Boxes": [{ "Name": "Palm", "Bone": "Hand", "Points": [[-0.2, -0.2], [0.2, -0.2], [0.2, 0.2], [-0.2, 0.2]] }],
        "Pictures": [
            { "Slot": "Arm", "Sprite": "Assets/GameResources/Pictures/red.png", "Position": [0.5, 0], "Scale": [5, 1] },
            { "Slot": "Hand", "Sprite": "Assets/GameResources/Pictures/COLOR.png", "Scale": [2, 2] }] }],
    "Animations": [
        { "Name": "Rest", "Length": 1, "Angles": { "Arm": [{}] } },
        { "Name": "Raise", "Length": 1, "Angles": { "Arm": [{ "Value": 90 }] } },
        { "Name": "Point", "Length": 0.5, "Angles": { "Arm": [{ "Value": 180 }] } }],
    "DefaultMix": 0 })";

// The figure is taken by value, so ARM keeps its placeholder for the next colour. The text must
// contain COLOR, since replace throws where find has found nothing.
std::string Colored(std::string aFigure, const std::string &aColor)
{
    return aFigure.replace(aFigure.find("COLOR"), 5, aColor);
}

std::string Square(Pixel aColor)
{
    const Bytes png = Picture(20, 20, aColor).ToPng();
    return {png.begin(), png.end()};
}

// The fist has no gray material, unlike the arm. Its hand is blue, so that a look at the hand
// tells which of the two figures is loaded.
std::map<std::string, std::string> Figures()
{
    const Bytes gray = Files::Read(Source("content/Assets/GameResources/UI/Material/gray.shader"));
    return {{"Pictures/red.png", Square(RED)},
            {"Pictures/green.png", Square(GREEN)},
            {"Pictures/blue.png", Square(BLUE)},
            {"UI/Material/gray.shader", {gray.begin(), gray.end()}},
            {"SkelformSkeleton/arm_SkeletonData.asset", Colored(ARM, "green")},
            {"SkelformSkeleton/arm_Material.mat", R"({ "type": "Engine.Material" })"},
            {"SkelformSkeleton/arm_gray_Material.mat",
             R"({ "type": "Engine.Material", "Shader": "Assets/GameResources/UI/Material/gray.shader" })"},
            {"SkelformSkeleton/fist_SkeletonData.asset", Colored(ARM, "blue")},
            {"SkelformSkeleton/fist_Material.mat", R"({ "type": "Engine.Material" })"}};
}

/// A page, as far as assets are concerned.
class Page : public Component, public Quillmark::Framework::AssetManager::IAssetHolder
{
public:
    // A reference kept here holds its asset until the list is cleared, which lets a test decide
    // when the page lets go.
    void baseAddAssetRef(const Quillmark::AssetManager::AssetReferencePtr &aReference) override
    {
        References.push_back(aReference);
    }
    std::vector<Quillmark::AssetManager::AssetReferencePtr> References;
};
const auto page = Describe<Page, Component>("Test.Page");

constexpr const char *CONTROLLER = "Quillmark.UI.SkeletonController";

/// The figure stands in the middle of the desk, where a hundred pixels are one of its units. Scripts know its
/// controller as `arm`.
class Skeletons : public ScriptDesk
{
protected:
    // Four units over the height of the desk make a hundred pixels a unit in the world as well, so
    // Way can look at the same pixels for both kinds of figure.
    Skeletons() { AddCamera()->Height = 4; }

    // aFields is JSON text for the controller, without a comma in front, as one is put there when
    // it isn't empty. The old mFigure is not destroyed here, so a test that adds another must do
    // that itself.
    SceneObject *Add(const std::string &aFields = {}, const std::string &aFigure = "Engine.SkeletonGraphic")
    {
        mFigure = AddFor("arm",
                         R"({ "name": "Figure", "rect": {}, "components": [{ "type": ")" + aFigure +
                             R"(", "FirstAnimation": "" }, { "type": ")" + CONTROLLER + '"' +
                             (aFields.empty() ? "" : ", " + aFields) + " }] }",
                         CONTROLLER);
        // A figure in the world leaves its parent, so that it is placed by its own transform
        // alone.
        if (aFigure == "Engine.SkeletonRenderer") mFigure->Transform().SetParent(nullptr, false);
        // From here on the arm has its data and lies at its angle of 0, pointing right, with
        // nothing playing yet.
        Run("arm:SetSkeletonAnimationData('arm')");
        return mFigure.Get();
    }
    /// Which way the arm points, if the hand has that colour: "right", "up", "left" or "".
    std::string Way(Pixel aHand = GREEN)
    {
        const Picture drawn = Draw();
        return drawn.At(310, 200) == aHand   ? "right"
               : drawn.At(200, 310) == aHand ? "up"
               : drawn.At(90, 200) == aHand  ? "left"
                                             : "";
    }
    // Reading also empties the script's `heard`, so each call tells only what came since the last.
    // A script must have set it before the first call.
    std::string Heard()
    {
        const auto heard = Lua().Globals().Get<std::string>("heard");
        Run("heard = ''");
        return heard;
    }

    // As a member it has packed and begun the game before the constructor's body adds the camera,
    // and it is gone before the desk is.
    Noises mNoises{Figures()};
    // It becomes empty when a script destroys the figure, which a test below relies on.
    Ref<SceneObject> mFigure;
};
}

TEST_F(Skeletons, PlayWhatScriptsAskFor)
{
    for (const std::string figure : {"Engine.SkeletonGraphic", "Engine.SkeletonRenderer"})
    {
        SCOPED_TRACE(figure);
        Add("", figure);
        EXPECT_EQ(Way(), "right");
        // The second listener takes the place of the first, so "replaced" must never be heard.
        Run(R"lua(
            heard = ""
            function note(text) return function() heard = heard .. text .. " " end end
            arm:SetLuaCompleteListener(note("replaced"))
            arm:SetLuaCompleteListener(note("any"))
            arm:SetAnimation(0, "Raise", true, note("raised"))
            arm:SetAnimation(1, "Point", true, note("pointed")))lua");
        EXPECT_EQ(Way(), "left") << "higher tracks come last";
        // Point takes 0.5 seconds and Raise 1. At 0.5 comes "pointed any", at 1 "raised any" for
        // Raise and another "any" for the second round of Point. The functions given to
        // SetAnimation are heard at the first end only, the listener at every end.
        Pass(1.1);
        EXPECT_EQ(Heard(), "pointed any raised any any ") << "each once, though both go on";
        // With track 1 stopped, Raise shows again, as it went on below it on track 0.
        Run("arm:AniStop(1, 0)");
        EXPECT_EQ(Way(), "up");

        // Both functions are set before the use ends and would be due at 1 second. Ending the use
        // must drop them, although the object lives on.
        Run("arm:SetLuaCompleteListener(note('too late')) arm:SetAnimation(0, 'Raise', true, note('too late'))");
        EndUse(*mFigure);
        Pass(1.1);
        EXPECT_EQ(Heard(), "");

        // A chest opens in a row that a countdown has filled anew, and then by the coins.
        auto *controller = mFigure->Get<Quillmark::UI::SkeletonController>();
        // The script can so make the controller forget its listeners from inside a listener, while
        // the controller is still calling it.
        Lua().Globals().Set("fill", Delegate<void()>([=] { controller->ForgetListeners(); }));
        Run(R"lua(
            arm:SetAnimation(0, "Raise", false)
            arm:AddAnimation(0, "Point", false, 0)
            arm:AddAnimation(0, "Rest", true, 0)
            arm:SetLuaCompleteListener(function() note("coins")() fill() end))lua");
        Pass(0.2);
        // Forgetting at 0.2 must not silence the animation under way: Raise still ends at 1 and
        // "coins" is heard. That call forgets again, so the ends of Point at 1.5 and Rest at 2.5
        // stay silent within the 3.2 seconds.
        controller->ForgetListeners();
        Pass(3);
        EXPECT_EQ(Heard(), "coins ") << "not for what it plays from then on";

        // A function is added once for all uses from a pool, and may put the figure back itself.
        Lua().Globals().Set("putBack", Delegate<void()>([this] { EndUse(*mFigure, &IReused::OnPooled); }));
        Run("arm:SetLuaCompleteListener(function() note('end')() putBack() end)");
        // The listener is set once before the loop. It must outlast being put back, so it is heard
        // in two rounds, but in the third it is forgotten before Point ends.
        for (const char *heard : {"end ", "end ", ""})
        {
            Run("arm:SetAnimation(0, 'Point', false)");
            if (!*heard) controller->ForgetListeners(); // somebody fills it as a row
            Pass(1.1);
            EXPECT_EQ(Heard(), heard);
        }

        // Without a delay the added animation begins where the one before it ends, which is 0.5
        // seconds for Point.
        Run("arm:SetLuaCompleteListener(nil); arm:PlayAnimation('Point'); arm:AddAnimation(0, 'Raise')");
        EXPECT_EQ(Way(), "left");
        Pass(0.5);
        EXPECT_EQ(Way(), "up");
        // The speed of 9 is held to 2. The delay of 1 second therefore takes 0.5: at 0.4 the arm
        // still points left, at 0.6 it is up.
        Run("arm:SetAnimation(0, 'Point'); arm:AddAnimation(0, 'Raise', false, 1); arm:SetSpeed(9)");
        Pass(0.4);
        EXPECT_EQ(Way(), "left");
        Pass(0.2);
        EXPECT_EQ(Way(), "up") << "it goes twice as fast";
        EXPECT_EQ(Heard(), "");
        // The next kind of figure stands in the same place, so this one has to be gone before Way
        // looks there.
        DestroyNow(mFigure);
    }
}

TEST_F(Skeletons, AppearByThemselves)
{
    // SOUND is a placeholder for the animation that Splash belongs to, filled in for each kind of
    // figure below.
    const std::string fields = R"("autoPlay": true, "delayTime": 0.5, "animationName": "Raise",
        "isDeactivateAfterAnimation": true, "audio_AnimationList": [
            { "audioEventName": "Creak", "animationEventName": "Point" },
            { "audioEventName": "Splash", "animationEventName": "SOUND" }])";
    // In the world it is known what plays, on a canvas only what it begins with.
    for (const auto &[figure, sound] : {std::pair("Engine.SkeletonGraphic", ""), {"Engine.SkeletonRenderer", "Raise"}})
    {
        SCOPED_TRACE(figure);
        Add(std::string(fields).replace(fields.find("SOUND"), 5, sound), figure);
        // The delay is 0.5 seconds, so nothing is to be seen at 0.4. After switching off and on,
        // another 0.4 is still too little, though both together would be enough.
        Pass(0.4);
        EXPECT_EQ(Way(), "");
        mFigure->SetActive(false);
        mFigure->SetActive(true);
        Pass(0.4);
        EXPECT_EQ(Way(), "") << "the time begins anew";
        EXPECT_STREQ(Noises::Heard(), "");
        // Listening ran a frame of 0.02 seconds, so 0.4, 0.02 and 0.1 make 0.52 since the object
        // came back, just past the delay.
        Pass(0.1);
        EXPECT_EQ(Way(), "up");
        EXPECT_STREQ(Noises::Heard(), "Splash");
        mFigure->SetActive(false);
        mFigure->SetActive(true);
        // Counted from the switch, Raise begins at 0.5 and ends at 1.5. The object must still be
        // active at 0.9 and be switched off by 1.6.
        Pass(0.9);
        EXPECT_TRUE(mFigure->Active()) << "the end of the last time doesn't count any more";
        Pass(0.7);
        EXPECT_FALSE(mFigure->Active());
        // Without autoPlay, coming back starts nothing, so the sound that follows can only belong
        // to the Point asked for here.
        Run("arm.autoPlay = false; arm.Owner.Active = true; arm:SetAnimation(0, 'Point')");
        EXPECT_EQ(Way(), "left");
        EXPECT_STREQ(Noises::Heard(), "Creak");
        DestroyNow(mFigure);
        // Creak lasts a second. It has to fade before the next figure is expected to be silent.
        Pass(1);
    }
}

TEST_F(Skeletons, AreHandedToPagesByTheirType)
{
    AddFor("part",
           R"({ "components": [{ "type": "Engine.SkeletonGraphic" }, { "type": "Quillmark.UI.SkeletonController" },
        { "type": "Quillmark.UI.LuaPart", "luaParts": [{ "PartName": "gull", "ObjPart": "@",
          "PartType": "SkeletonController" }] }] })",
           "Quillmark.UI.LuaPart");
    // The controller's methods are called straight on the part, which works only if PartType has
    // picked the controller and not the graphic beside it.
    Run("part.TableParts.gull:SetSkeletonData('arm'); part.TableParts.gull:PlayAnimation('Raise')");
    EXPECT_EQ(Way(), "up");
}

TEST_F(Skeletons, BeginAnewWithTheirObject)
{
    Add();
    mFigure->Add(*Class::Named("Quillmark.UI.SkeletonAutoPlayer"));
    Run(R"lua(
        heard = ""
        arm:SetAnimation(0, "Raise", false, function() heard = heard .. "raised " end)
        arm:SetAnimation(2, "Point", false, function() heard = heard .. "pointed " end))lua");
    // Point would end at 0.5. Had it gone on after the switch, it would be heard within the second
    // 0.4; as it begins anew, "pointed" comes by 0.6 and "raised" by 1.1 after the switch. Both
    // functions must outlast the switch.
    Pass(0.4);
    mFigure->SetActive(false);
    mFigure->SetActive(true);
    Pass(0.4);
    EXPECT_EQ(Heard(), "");
    Pass(0.2);
    EXPECT_EQ(Heard(), "pointed ");
    Pass(0.3);
    EXPECT_EQ(Heard(), "");
    Pass(0.2);
    EXPECT_EQ(Heard(), "raised ");
}

TEST_F(Skeletons, CanBeTouchedWhereTheyAreSeen)
{
    // Puts a ball at a pixel for a moment and returns the names of what it touched. aUnit is the
    // size of a pixel in the figure's space: 1 on the canvas, 0.01 in the world, where the middle
    // is the origin. Pixel 300 thus becomes (300 - 200) * 0.01 = 1 there.
    const auto touches = [&](Vector2 aPixel, float aUnit)
    {
        SceneObject *ball = SceneObject::Make("Ball");
        ball->Transform().SetPosition({aUnit == 1 ? aPixel : (aPixel - Vector2(200)) * aUnit, 0});
        ball->Transform().SetLocalScale(Vector3(10 * aUnit));
        ball->Add<FlatCircle>();
        // Without gravity the ball stays where it was put while the physics run.
        ball->Add<FlatBody>()->SetGravity({0, 0});
        std::string touched;
        ball->Get<FlatCircle>()->OnTouch.Add([&](const FlatContact &aContact)
                                             { touched += aContact.Other->Owner().Name(); });
        Pass(0.1);
        // The callback holds a reference to `touched`, so the ball must go before this returns.
        DestroyNow(ball);
        return touched;
    };
    for (const auto &[figure, unit] : {std::pair("Engine.SkeletonGraphic", 1.0f), {"Engine.SkeletonRenderer", 0.01f}})
    {
        SCOPED_TRACE(figure);
        Add("", figure);
        // Asking twice must not make two sets of boxes: a second Palm would make the text
        // "PalmPalm".
        Run("arm:AddSkeletonUtility(); arm:AddSkeletonUtility()");
        const auto expect = [&](const std::string &aWay)
        {
            EXPECT_EQ(Way(), aWay);
            for (const auto &[way, at] : {std::pair("right", Vector2(300, 200)), {"up", {200, 300}}})
                for (const float aside : {0.0f, 18.0f, 32.0f})
                    EXPECT_EQ(touches(at + Vector2(aside), unit), way == aWay && aside < 20 ? "Palm" : "")
                        << way << aside;
        };
        expect("right");
        Run("arm:SetAnimation(0, 'Raise', true)");
        expect("up");
        Run("arm:RemoveSkeletonUtility(); arm:RemoveSkeletonUtility()");
        EXPECT_EQ(touches({200, 300}, unit), "");
        DestroyNow(mFigure);
    }
}

TEST_F(Skeletons, GiveBackWhatWasLoadedForThem)
{
    // Lets some frames go by before it asks, so that it doesn't judge by the very moment of the
    // script's call. The names come in the order of the list, whatever was loaded first.
    const auto loaded = []
    {
        Pass(0.1);
        std::string names;
        for (const std::string name : {"arm_SkeletonData.asset", "arm_Material.mat", "arm_gray_Material.mat",
                                       "fist_SkeletonData.asset", "fist_Material.mat"})
            if (AssetMgr::Instance->IsAssetLoaded("SkelformSkeleton/" + name))
                names += name.substr(0, name.find('.')) + " ";
        return names;
    };
    Add();
    Run("arm:SetSkeletonData('arm')");
    EXPECT_EQ(loaded(), "arm_SkeletonData arm_Material ");
    Run("arm:SetGray('arm')");
    // The gray material takes the place of the plain one, which has to be given back, while the
    // data stay.
    EXPECT_EQ(loaded(), "arm_SkeletonData arm_gray_Material ");
    const Pixel gray = Draw().At(310, 200);
    // The hand is pure green without the shader, so three equal channels show that it works, and
    // being above 0 that the hand is drawn at all.
    EXPECT_TRUE(gray.r == gray.g && gray.g == gray.b && gray.g > 0);
    Run("arm:SetSkeletonData('fist')");
    EXPECT_EQ(loaded(), "fist_SkeletonData fist_Material ");
    EXPECT_EQ(Way(BLUE), "right");

    auto *holder = SceneObject::Make("Page")->Add<Page>();
    Lua().Globals().Set("page", holder);
    // With a holder given, the references to data and material go to the page, two in all, and the
    // fist's are given back.
    Run("arm:SetSkeletonData('arm', page)");
    EXPECT_EQ(loaded(), "arm_SkeletonData arm_Material ");
    EXPECT_EQ(holder->References.size(), 2u);
    {
        const ExpectedLine line("nobody_");
        Run("arm:SetSkeletonData('nobody')");
        EXPECT_EQ(Way(), "") << "nobody is shown rather than somebody else";
    }
    Run("arm:SetSkeletonData('fist')");
    // Only the controller goes, not the object. The fist must then vanish and be unloaded, while
    // the arm stays loaded through the page's references.
    DestroyNow(mFigure->Get(*Class::Named(CONTROLLER)));
    EXPECT_EQ(Way(BLUE), "");
    EXPECT_EQ(loaded(), "arm_SkeletonData arm_Material ") << "the page is still there";
    holder->References.clear();
    EXPECT_EQ(loaded(), "");
}

TEST_F(Skeletons, LetScriptsDoAnythingAtAnyTime)
{
    Add();
    // Each number goes through colour, delay, stop and queue, including what is neither finite nor
    // a number. The pcall allows GetCurrentAnimationName to refuse one as a track. The Raise set
    // afterwards must still show, whatever the loop has queued.
    Run(R"lua(
        heard = ""
        for _, number in pairs{ 0, -1, 1e30, -1e30, 0 / 0, 1 / 0 } do
            arm:SetColor(number, number, number, number)
            arm.delayTime = number
            arm:AniStop(0, number)
            arm:AddAnimation(0, "Raise", false, number)
            pcall(arm.GetCurrentAnimationName, arm, number)
        end
        arm:SetColor(1, 1, 1)
        arm:AniStop(0); arm:AniStop(7); arm:AniStop(-7, 1)
        arm.audio_AnimationList = { nil }
        arm:SetAnimation(0, "Raise", false, nil)
        assert(arm:GetCurrentAnimationName() == "Raise" and arm:GetCurrentAnimationName(5) == "")
        assert(arm.Skeleton_Graphic == arm._skeletonGraphic and arm.Skeleton_Animation == nil)
        arm:SetSortingOrder(3)
        arm:SetSortingLayerName("Default"))lua");
    EXPECT_EQ(Way(), "up");

    // The function runs while the controller reports the end of Point, and it swaps the figure
    // beneath that very call. At 0.6 the fist has been up for about 0.1; a second later its Raise
    // has ended and the inner function destroys the object.
    Run(R"lua(
        arm:SetAnimation(0, "Point", true, function()
            arm.Owner.Active = false
            arm:SetSkeletonData("fist")
            arm.Owner.Active = true
            arm:SetAnimation(0, "Raise", true, function() arm.Owner:Destroy() end)
        end))lua");
    Pass(0.6);
    EXPECT_EQ(Way(BLUE), "up");
    Pass(1);
    EXPECT_FALSE(mFigure);
    // The script still holds `arm` after its object is gone. Using it must raise a Lua error that
    // pcall can catch.
    Run("assert(not pcall(arm.SetColor, arm, 1, 1, 1))");

    Add();
    Run(R"lua(
        arm:SetLuaCompleteListener(function() error("too late") end)
        arm:SetAnimation(0, "Raise", true, function() error("too late") end))lua");
    // Lua starts anew while Raise still plays. Its end at 1 second must not call the functions of
    // the state before, both of which would raise an error.
    LuaGlobalState::Instance().Init(std::vector<std::string>{});
    Pass(1.1);
}

TEST_F(Skeletons, SayWhatCannotBe)
{
    // The order matters: the third script leaves a second renderer on the figure, and the last one
    // puts another controller into `arm`.
    const std::pair<const char *, const char *> cases[] = {
        {"arm:SetAnimation(0, 'Fly', true, function() error('it is over') end)", "has no animation \"Fly\""},
        {"arm:SetSpeed(0 / 0)", "SetSpeed on \"Figure\": this is no speed"},
        {"arm.Owner:Add(Engine.SkeletonRenderer); arm.Owner.Active = false; arm.Owner.Active = true",
         "You put two mutually exclusive components at skelformObj Figure"},
        {"arm = Engine.SceneObject('Bare'):Add(Quillmark.UI.SkeletonController); arm:PlayAnimation('Fly')",
         "Bare (Quillmark.UI.SkeletonController) stands on an object without a figure"},
    };
    Add();
    for (const auto &[script, message] : cases)
    {
        // It lasts for one turn of the loop, so each message has to come from its own script.
        const ExpectedLine line(message);
        Run(script);
    }
    // Gives the function passed with "Fly" time to be called by mistake, which would raise its
    // error.
    Pass(1);
}
