/*
 * Holds the app hosts to the same promises: one game at a time, a fresh state after a restart or a
 * scene with a new host, and a plain message about a faulty module. Most tests run once for each
 * host class. They open a scene with it, act through Lua, let frames pass with Run and compare
 * what scripts told through hear. Heard() also empties that record, so a check covers what came
 * since the last one. A restart takes several frames, so a test runs some before it looks. The
 * last test packs content and starts the real program on it.
 */
#include "client/app/AppHost.h"

#include "client/assets/AssetMgr.h"
#include "client/config/QMConfig.h"
#include "client/console/Shortcuts.h"
#include "client/core/Log.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ShaderValues.h"
#include "engine/scene/Scene.h"
#include "tests/client/app/Host.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::Log;
using Quillmark::Framework::Shortcuts;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Vesper::AppHost;
namespace fs = std::filesystem;

namespace
{
/// What all hosts promise.
class AnyHost : public Host, public testing::WithParamInterface<const char *>
{
};
// The names are passed to Open and also put into Lua code as they stand, so each must be a class
// that scripts can reach by that name.
INSTANTIATE_TEST_SUITE_P(, AnyHost, testing::Values("Quillmark.Vesper.VesperApp", "Quillmark.Public.App"));

/// Of what is told in every frame, only the first.
std::string WithoutFrames(const std::string &aHeard)
{
    // "inittrue start u0.5 l0.5 u0.5 l0.5 " becomes "inittrue start u0.5 ": words with l are
    // dropped, and the second u0.5 equals the last word kept.
    std::istringstream words(aHeard);
    std::string kept, last;
    // A dropped word leaves `last` alone, so an update still counts as a repeat after it. A second
    // start would show, since its words differ from the last one kept.
    for (std::string word; words >> word;)
        if (!word.starts_with('l') && word != last) kept += (last = word) + ' ';
    return kept;
}
}

TEST_P(AnyHost, RunsOneGameAfterTheOther)
{
    Open(GetParam());
    Run(3);
    EXPECT_EQ(WithoutFrames(Heard()), "inittrue start u0.5 ");
    Quillmark::IApp::Current().DispatchToLuaString("wind", "west");
    EXPECT_EQ(Heard(), "windwest ") << "other parts of the client reach whichever host there is";

    // From here on the game is halted, locked and hidden in as many ways as scripts have, and the
    // restart must undo them.
    Do("Engine.Time.Scale, Engine.Time.FixedStep, Engine.Time.TargetFrameRate = 0, 0.1, 20");
    Do("TimeUtil.SetTimeScale(0) Engine.Input.LockCursor(true) Engine.Input.MultiTouch = false");
    // This object persists, so it comes through the restart with whatever was switched off on it.
    // A new scene alone wouldn't mend that.
    Do("Engine.SceneObject('Screens'):Persist() Engine.SceneObject.Find('Screens'):Add(Quillmark.UI.UIProxy)");
    Do("Quillmark.UI.UIProxy.Instance.system = Engine.SceneObject.Find('Screens'):Add(Engine.EventSystem)");
    Do("Quillmark.UI.UIProxy.Instance.system.Enabled, Quillmark.UI.UIProxy.Instance.IsUILock = false, true");
    Do("Engine.SceneObject.Find('Screens').Active = false");
    // Both calls come before the next frame and must give a single new game.
    Do("for _ = 1, 2 do Quillmark.Vesper.AppHost.Instance:RestartGame() end");
    Run(8);
    EXPECT_EQ(WithoutFrames(Heard()), "inittrue start u0.5 ") << "once, and at its usual speed";
    EXPECT_EQ(Time::FixedStep, 0.02f);
    EXPECT_EQ(Time::TargetFrameRate, 60);
    // Sets a scale and takes it away again. That leaves 1.0 only if the 0 from before the restart
    // is no longer kept.
    Do("TimeUtil.DeleteTimeScale(TimeUtil.SetTimeScale(0.5)) hear('at ' .. Engine.Time.Scale)");
    Do("hear(tostring(Engine.Input.MultiTouch) .. tostring(Engine.Input.IsCursorLocked()))");
    Do("hear(tostring(Quillmark.UI.UIProxy.Instance.system.IsActive))");
    Do("hear(tostring(Quillmark.UI.UIProxy.Instance.IsUILock))");
    EXPECT_EQ(WithoutFrames(Heard()), "at 1.0 truefalse true false ") << "nothing stays halted, locked or hidden";

    const ExpectedLine expected("has a second app host");
    Do("Engine.SceneObject('Second'):Add(Quillmark.Vesper.VesperApp)");
    Run(3);
    EXPECT_EQ(Heard().find("init"), std::string::npos) << "a second host stays off";
    // The second host remains as a component; it just begins no game.
    EXPECT_EQ(FindAll(ClassOf<AppHost>()).size(), 2u);
}

TEST_P(AnyHost, StaysInEachSceneThatBringsNoHost)
{
    Open(GetParam());
    Run(3);
    for (const char *scene : {"Reef", "Bay"})
    {
        Heard();
        // The function fills the new scene in place of a file. As it adds no host, the running one
        // comes along, and its game goes on without another init.
        Do("Engine.Scene.Load('" + std::string(scene) + "', function() Engine.SceneObject('Rock') end)");
        Run(2);
        EXPECT_EQ(WithoutFrames(Heard()), "u0.5 ") << scene;
    }
    Do("Quillmark.Vesper.AppHost.Instance:RestartGame()");
    Run(8);
    EXPECT_EQ(WithoutFrames(Heard()), "inittrue start u0.5 ");
    // The host that came along through both scenes must not be left beside another one.
    EXPECT_EQ(FindAll(ClassOf<AppHost>()).size(), 1u);

    std::string &scripts = mSources.at("Game/LuaApp.lua");
    constexpr std::string_view QUESTION = "tostring(app == Quillmark.Vesper.AppHost.Instance)";
    // The quotes belong to the new text: Lua sees the string 'true', so the module still tells
    // inittrue but no longer touches AppHost.Instance. Should the module lose this question,
    // replace throws and the test fails.
    scripts.replace(scripts.find(QUESTION), QUESTION.size(), "'true'"); // many games never ask for their host
    // The second round starts with a host that itself came by such a scene, so that one has to
    // give way too.
    for (const std::string scene : {"Other", "Third"})
    {
        Do("Engine.Scene.Load('" + scene + "', function() Engine.SceneObject('" + scene + "'):Add(" + GetParam() +
           ") end)");
        Run(8);
        EXPECT_EQ(WithoutFrames(Heard()), "inittrue start u0.5 ") << "the new scene's host begins the game anew";
        EXPECT_EQ(FindAll(ClassOf<AppHost>()).size(), 1u);
        EXPECT_TRUE(SceneObject::Find(scene));
    }
    EXPECT_FALSE(SceneObject::Find("App"));
}

TEST_P(AnyHost, LeavesAllAsAtTheFirstStart)
{
    Open(GetParam());
    Run(2);
    // Main has no CanvasGroup and Plot has one at 0.5. So a restart must both undo a group that
    // was added and bring back the value of one that was there.
    Do(R"lua(
        local function make(name, parent)
            local object = Engine.SceneObject(name)
            local rect = object:MakeRect()
            if parent then rect:SetParent(parent) end
            return object, rect
        end
        local root, canvas = make("Screens")
        local _, main = make("Main", canvas)
        local _, plot = make("Plot", canvas)
        plot.Owner:Add(Engine.CanvasGroup).Alpha = 0.5
        local screens = root:Add(Quillmark.UI.UIProxy)
        screens.rootMain, screens.rootPlot = main, plot)lua");
    Run(2);
    // Puts everything into one text, so a single comparison covers it. What may be nil or a
    // boolean goes through tostring, as table.concat takes only strings and numbers. The angle is
    // rounded, so that 89.9999 and 90 read the same.
    const auto state = []
    {
        return LuaGlobalState::Instance()
            .LuaEnv()
            ->Run(R"lua(
            local screens = Quillmark.UI.UIProxy.Instance
            local main, plot = screens.rootMain.Owner, screens.rootPlot.Owner
            local Log = Quillmark.Framework.Log
            local all = { tostring(main:Get(Engine.CanvasGroup)), plot:Get(Engine.CanvasGroup).Alpha,
                          main.Transform.LocalScale.x, math.floor(main.Transform.LocalAngles.z + 0.5),
                          main.Transform.AnchoredPosition.y, tostring(plot.Active),
                          Engine.EventSystem.Current().DragThreshold, Log.OutputLevelInt, tostring(Log.OutputToConsole),
                          Quillmark.Framework.SceneEx.EffectExtended.SessionEffectGrade, uNimbPro.QualityLv,
                          ShadowMapRenderer.textureSize, tostring(Engine.Font.Standard),
                          tostring(Quillmark.Game.Adventure.MistyCore.Instance.Enabled),
                          tostring(Quillmark.Game.Shared.AudioMgr.Instance.ActiveEmitLog), RTSettings.instance.width,
                          Quillmark.GD.UI.EffectAdapScale.real2Standard,
                          #main.Transform.Children, tostring(Engine.ShaderValues.Global.Floats._Wetness) }
            return table.concat(all, " "))lua",
                  "state")
            .front()
            .ToText();
    };
    const std::string first = state();
    // Changes each value that `state` reads. Whoever adds one there has to change it here as well,
    // or its return isn't tested.
    const auto change = []
    {
        Do(R"lua(
            local screens = Quillmark.UI.UIProxy.Instance
            local main, plot = screens.rootMain.Owner, screens.rootPlot.Owner
            main:Add(Engine.CanvasGroup).Alpha, plot:Get(Engine.CanvasGroup).Alpha = 0, 0
            Engine.SceneObject("Toast", main.Transform)
            main.Transform.LocalScale, main.Transform.LocalAngles = Engine.Vector3(0, 0, 0), Engine.Vector3(0, 0, 90)
            main.Transform.AnchoredPosition, plot.Active = Engine.Vector2(0, 4000), false
            Engine.EventSystem.Current().DragThreshold, Engine.Font.Standard = 1000, nil
            local Log = Quillmark.Framework.Log
            Log.OutputToConsole = false
            Log.GmSetLogLevel(Log.LogLevel.Fatal)
            Quillmark.Framework.SceneEx.EffectExtended.SessionEffectGrade = 0
            Quillmark.Game.Adventure.MistyCore.Instance.Enabled = false
            Quillmark.Game.Shared.AudioMgr.Instance.ActiveEmitLog = true
            RTSettings.instance.width, Quillmark.GD.UI.EffectAdapScale.real2Standard = 512, 9
            uNimbPro.QualityLv, ShadowMapRenderer.textureSize = UNimbQuality.Low, ShadowMapRenderer.Dimension.x256
            Engine.ShaderValues.Global.Floats._Wetness = 1)lua");
    };
    change();
    // If `change` did nothing, the comparisons below would hold without any restart.
    EXPECT_NE(state(), first);
    Do("Quillmark.Vesper.AppHost.Instance:RestartGame()");
    Run(8);
    EXPECT_EQ(state(), first);

    change();
    // The new scene brings an event system of its own, because `state` reads the drag threshold of
    // the current one.
    Do("Engine.Scene.Load('Other', function() Engine.SceneObject('Other'):Add(" + std::string(GetParam()) +
       ") Engine.SceneObject('Events'):Add(Engine.EventSystem) end)");
    // No frame has run yet, so it is the loading itself that must drop the value, not the start of
    // the next game.
    EXPECT_FALSE(ShaderValues::Global.Floats.Find("_Wetness")) << "players see that scene at once";
    Run(8);
    EXPECT_EQ(state(), first) << "so does a scene that begins the game anew";
}

TEST_P(AnyHost, LetsScriptsBeginTheNextGameThemselves)
{
    Open(GetParam());
    Run(3);
    const std::string app = "local app = Quillmark.Vesper.AppHost.Instance ",
                      other = " Engine.Scene.Load('Other', function() Engine.SceneObject('Other'):Add(" +
                              std::string(GetParam()) + ") end)";
    // The first way uses Init where the host has one and RestartGame otherwise. The second clears
    // the host and the third destroys it, and then both leave it to a new scene to bring the next.
    for (const std::string &way : {app + "app:Clear(); (app.Init or app.RestartGame)(app)", app + "app:Clear()" + other,
                                   app + "Engine.Object.DestroyNow(app.Owner)" + other})
    {
        // Time is halted and the cursor locked before each way, so each has to undo both, even
        // where RestartGame is never called.
        Do("TimeUtil.SetTimeScale(0) Engine.Input.LockCursor(true) " + way);
        Run(8);
        Do("hear(tostring(Engine.Input.IsCursorLocked()))");
        EXPECT_EQ(WithoutFrames(Heard()), "inittrue start u0.5 false ") << way;
    }
}

TEST_P(AnyHost, RestartsWhateverScriptsHaveStopped)
{
    mReset = R"({ "name": "Sea" })"; // without a host: one that has come through other scenes goes on
    Open(GetParam());
    Run(3);
    // The empty text leaves the host where the last round put it; the other first takes it along
    // into a scene that has none.
    for (const char *scene : {"", "Engine.Scene.Load('Reef', function() end) "})
        for (const char *stop : {":StopRoutines()", ".Owner.Active = false", ".Enabled = false"})
        {
            // The stop follows in the same script, while the restart is still to come. So the
            // restart can't rely on the host's own routines, nor on the host being enabled or
            // active.
            Do(scene + std::string("local app = Quillmark.Vesper.AppHost.Instance app:RestartGame() app") + stop);
            Run(8);
            EXPECT_EQ(WithoutFrames(Heard()), "inittrue start u0.5 ") << scene << stop;
        }
}

TEST_P(AnyHost, KeepsTheLogLevelThatADeveloperHasChosen)
{
    Open(GetParam());
    Run(2);
    // A level that a script sets is gone after a restart, as LeavesAllAsAtTheFirstStart wants it.
    // One chosen this way has to last.
    Shortcuts::ChangeLogLevel("Fatal", nullptr);
    Do("Quillmark.Vesper.AppHost.Instance:RestartGame()");
    Run(8);
    EXPECT_EQ(Log::OutputLevel, Log::LogLevel::Fatal);
    // The choice is static and outlives the game, so it would hold for the tests after this one.
    QMConfig::ChosenLogLevel.reset();
}

TEST_P(AnyHost, TellsShadersAnewWhatStays)
{
    std::filesystem::create_directories(mFolder / "content/Resources");
    std::filesystem::copy(Source("content/Resources/image/round.png"), mFolder / "content/Resources/round.png");
    // Stands at the very start of the module, so it runs as the module loads, before onInit.
    mSources["Game/LuaApp.lua"].insert(0, "hear(Engine.ShaderValues.Global.Vectors._Time and 'time' or 'none') ");
    // The text first closes the entry of the host and leaves its own last one open, for Open to
    // close.
    Open(GetParam(), R"( },
        { "type": "RoleLighting", "CharacterLightIntensity": 3 },
        { "type": "CameraForwardInfo", "bgVTile": 2 },
        { "type": "PScrObjData.PScrObjDataManager", "CharacterMainSceneReflectioCube": "Resources/round.png" },
        { "type": "uNimbPro", "precomputeParams": { "PrecomputedInscatter": "Resources/round.png" })");
    // Looks right after Open and again after each of the next two frames, since a value that is
    // told anew in every frame could be missing in just one of them.
    for (int frame = 2; frame <= 4; ++frame, Run(1))
        EXPECT_TRUE(ShaderValues::Global.Floats.Find("_VTile")) << "frame " << frame << " lacks what each one is told";
    // A vector that nobody has told reads as NAN, and a texture counts as 1 only if its entry is
    // there and isn't empty.
    const auto known = []
    {
        const ShaderValues &all = ShaderValues::Global;
        std::ostringstream text;
        for (const char *name : {"_characterLightColor", "_CustomLightDir", "_uNimbRayleigh"})
            text << name << (all.Vectors.Find(name) ? all.Vectors.Find(name)->x : NAN) << ' ';
        for (const char *name : {"_characterMainSceneReflectioCube", "_Inscatter", "_Torn"})
            text << name << (all.Textures.Find(name) && *all.Textures.Find(name)) << ' ';
        text << all.HasKeyword("UNIMB_SUNDISK") << all.HasKeyword("SUNK") << bool(all.Floats.Find("_Wetness"));
        return text.str();
    };
    // The lamp persists, so it has to tell its values again in the next game. Turned by 90 degrees
    // about y it shines along x, the one part that `known` reads, hence the -1 below.
    Do(R"lua(
        local lamp = Engine.SceneObject("Lamp")
        lamp:Persist()
        lamp.Transform.Angles = Engine.Vector3(0, 90, 0)
        lamp:Add("FightDemo.RoleLighting").CharacterLightIntensity = 3)lua");
    Run(1);
    const std::string before = known();
    // The last three digits say that UNIMB_SUNDISK is on, SUNK is off and _Wetness is unknown.
    EXPECT_EQ(before, "_characterLightColor3 _CustomLightDir-1 _uNimbRayleigh0.00579944 "
                      "_characterMainSceneReflectioCube1 _Inscatter1 _Torn0 100");
    // _Wetness, _Torn and SUNK are set by this script alone and have to vanish. The light colour
    // belongs to a component that stays, so its 3 must replace the 9.
    Do(R"lua(
        local all = Engine.ShaderValues.Global
        all.Floats._Wetness, all.Textures._Torn = 1, Engine.PixelTexture(8, 8)
        all.Vectors._characterLightColor = Engine.Vector4(9, 9, 9, 9)
        all:SetKeyword("SUNK", true)
        Quillmark.Vesper.AppHost.Instance:RestartGame())lua");
    Run(8);
    EXPECT_EQ(known(), before);
    EXPECT_TRUE(Heard().starts_with("time inittrue ")) << "its scripts know the time at once";
}

TEST_P(AnyHost, LeavesWhatStaysAsItLooks)
{
    Files::Write(mFolder / "content/Assets/GameResources/way.mat", R"({ "type": "Engine.Material" })");
    Open(GetParam());
    Run(2);
    // These objects go on into the next game, while the Lua functions given to the tween and the
    // ball belong to the one that ends. The frames after the restart must get by without them.
    Do(R"lua(
        local function make(name, class)
            local object = Engine.SceneObject(name)
            object:Persist()
            return object:Add(class), object
        end
        local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
        make("Way", Engine.MeshRenderer).Material = AssetMgr.GetAssetMaterial("way.mat", nil)

        local number = make("Number", TweenValue) -- never ends
        number.style = Quillmark.UI.UITweener.Style.Loop
        number:SetGetter(function() end)
        number:Play(true, "", true)
        local _, floor = make("Floor", Engine.FlatBox)
        floor.Transform.Position = Engine.Vector3(0, -40, 0)
        local ball, object = make("Ball", Quillmark.UI.ReboundBallCompnent)
        ball:SetColliderEnter2DLuaback(function() print("too early") end)
        object:Add(Engine.FlatCircle)
        object:Add(Engine.FlatBody)
        Quillmark.Vesper.AppHost.Instance:RestartGame())lua");
    Run(20);
    // The floor lies at -40, and the ball has to be between -39.2 and -38.8.
    EXPECT_LT(std::abs(SceneObject::Find("Ball")->Transform().Position().y + 39), 0.2f) << "it has hit the floor";
    // None means that the ball didn't land before the restart, and that its landing afterwards no
    // longer calls the function of the ended game.
    EXPECT_EQ(std::ranges::count(mLines, "too early"), 0);

    const Ref<SceneObject> way = SceneObject::Find("Way");
    const Ref<Material> look = way->Get<MeshRenderer>()->Material();
    ASSERT_TRUE(look);
    DestroyNow(way);
    // The material must last through the restart as long as Way shows it, and go with the first
    // collection after that. `look` only watches it and doesn't hold it.
    AssetMgr::Instance->GC();
    EXPECT_FALSE(look) << "now nobody shows it any more";
}

TEST_P(AnyHost, SaysWhatIsWrongWithTheApplicationModule)
{
    // Each case has a module, a line that the log must bring, what is still heard, and for some a
    // second line as a hint. The third module lacks onDestroy, and the onInit of the fifth throws,
    // yet start is heard from both: one fault doesn't keep the rest from running.
    const struct
    {
        const char *Source, *Line, *Heard, *Hint = nullptr;
    } cases[] = {
        {"return 1, 2", "The App Lua Source File[Game/LuaApp.lua] has something error ?", "", "must return one table"},
        {"return 1", "The App Lua Source File[Game/LuaApp.lua] return value has something error ?", ""},
        {"return { start = function() hear 'start' end, update = function() end, onInit = hear }",
         "The App Lua Source File[{0}] function has something error ?", "start ", "onInit, onDestroy and start"},
        {"return { start = function() end, onDestroy = print, onInit = function() hear 'init' end }",
         "LuaApp must have function '{0}' !", "init "},
        {"return { start = function() hear 'start' end, onDestroy = print, update = function() hear 'u' end, "
         "onInit = function() error 'no wind' end }",
         "Game/LuaApp.lua:1: no wind", "start u "},
    };
    Open(GetParam());
    const auto restart = []
    {
        // Called from C++, so it works even if the last module has left nothing that could run
        // Lua.
        AppHost::Instance()->RestartGame();
        Run(8);
    };
    for (const auto &[source, line, heard, hint] : cases)
    {
        mSources["Game/LuaApp.lua"] = source;
        const ExpectedLine expected(line);
        // Declared outside the condition, so that a hint, where there is one, is expected until
        // the end of the round and not just within the if.
        std::optional<ExpectedLine> hinted;
        if (hint) hinted.emplace(hint);
        restart();
        EXPECT_EQ(WithoutFrames(Heard()), heard) << source;
    }

    mSources["Init.lua"] = "Quillmark.Vesper.AppHost.Instance:Clear()"; // so there is nothing to run the module in
    // Without an environment the line is the same as for a module that returns the wrong number of
    // values.
    const ExpectedLine expected(cases[0].Line);
    restart();
}

TEST(EachHost, FindsItsScriptsInAssetPacks)
{
    const Folder folder;
    Files::Write(folder / "content/Lua/Init.lua", "");
    for (const char *part : {"Resources", "misc"})
        fs::copy(Source("content/") + part, folder / "content" / part, fs::copy_options::recursive);
    // Quits while it loads, so one line of output is all that a good run gives.
    Files::Write(folder / "content/Lua/Game/LuaApp.lua", "print('found') Engine.Application.Quit() return {}");
    const nlohmann::json packs{{"store", folder / "packs"}, {"device", folder / "device"}};
    Files::Write(folder / "sdk.json", nlohmann::json{{"packs", packs}}.dump());
    // The programs started below inherit it. It is unset at the end, so that later tests don't run
    // with these packs.
    setenv("VESPER_SDK", (folder / "sdk.json").c_str(), 1);
    // The closing quote is part of the search, so a longer class name that begins alike isn't
    // taken for this one.
    const std::string first = folder / "content/Resources/start.scene", usual = "Quillmark.Vesper.VesperApp\"";
    const std::string scene = Files::ReadText(first);
    for (const std::string host : {"Quillmark.Public.App", "Quillmark.Vesper.ExportJsonApp"})
        for (const char *mark : {"OBBSUBCheck", "AndroidAppBundle"})
        {
            // Each round changes a fresh copy of the scene as it was read. In a scene already
            // changed, the usual name would no longer be found and replace would throw.
            Files::Write(first, std::string(scene).replace(scene.find(usual), usual.size(), host + '"'));
            RunProgram("pack", {folder / "content", folder / "package", mark});
            RunProgram("assetpacks", {folder / "package", folder / "packs"});
            // The 600 frames are only a limit, in case the module isn't found and so never quits.
            const Outcome outcome =
                RunProgram("vesper", {"--package", folder / "packs/package", "--data", folder / "data", "--headless",
                                      "--size", "64x36", "--frames", "600"});
            EXPECT_EQ(outcome.Output, "found\n") << host << " " << mark << outcome.Errors;
        }
    unsetenv("VESPER_SDK");
}
