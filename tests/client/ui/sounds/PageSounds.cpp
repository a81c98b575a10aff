/*
 * Checks which sounds the audio components of templates and the events of animation clips start.
 * Sounds are told apart by loudness: the fixture serves made-up files of 0.1, 0.2 and 0.4 of full
 * level, so the level heard, in tenths, names the set that plays. 3 can only be One with Two, and
 * 5 only One with Four. Hear silences the engine after measuring, so each check starts from
 * nothing.
 */
#include "client/audio/AudioMgr.h"
#include "client/ui/sounds/LayerInteractAudioPlayer.h"
#include "engine/animation/Animation.h"
#include "engine/audio/SoundEngine.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Template.h"
#include "tests/client/audio/Hear.h"
#include "tests/client/ui/pages/Screens.h"
#include "tests/support/Console.h"
#include "tests/support/Wave.h"

#include <cmath>

using namespace Engine;
using Quillmark::Game::Audio::LayerInteractAudioPlayer;
using Quillmark::Game::Shared::AudioMgr;

namespace
{
constexpr const char *BANK = R"({
    "Events": { "One": { "Play": ["one"] }, "Two": { "Play": ["two"] }, "Four": { "Play": ["four"] } },
    "Sounds": { "one": { "Files": ["10"] }, "two": { "Files": ["20"] }, "four": { "Files": ["40"] } } })";
constexpr const char *INDEX = R"(<SoundBanks><SoundBank><ShortName>Page</ShortName><IncludedEvents>
    <Event Name="One" DurationType="Infinite"/><Event Name="Two" DurationType="Infinite"/>
    <Event Name="Four" DurationType="Infinite"/></IncludedEvents></SoundBank></SoundBanks>)";

/// Events whose sounds add up to a number of their own: they last half a second, and are a tenth, two and four of the
/// loudest.
class PageSounds : public Screens
{
protected:
    PageSounds()
    {
        Begin({{"settings/soundbanksinfoprofile.asset", R"({ "type": "ScrObjData.SoundBanksInfoProfile" })"},
               {"Scene/steps.anim", R"({ "type": "Engine.AnimationClip", "Events": [
                    { "Time": 0.1, "Method": "PlaySound", "Argument": "One,,Two," },
                    { "Time": 0.5, "Method": "PlayMusic", "Argument": "Four" },
                    { "Time": 1, "Method": "SendLuaEventById", "Argument": 300003 },
                    { "Time": 1, "Method": "SendAnimEvent", "Argument": 200001 },
                    { "Time": 2, "Method": "PlaySound" }] })"},
               {"Scene/Ship.objtpl", R"({ "name": "Ship", "components": [
                    { "type": "Engine.Animation", "Clips": ["Assets/GameResources/Scene/steps.anim"] },
                    { "type": "AnimationEventHelper" }] })"}},
              "eventManager = { SendEvent = function(_, event, about) hear(event, about) end }");
        SoundEngine::FindFile = [](const std::string &aName) { return aName; };
        // Other than the bank, a file's name is its level in hundredths: "40" gives 40 / 100 =
        // 0.4. The hooks must be set before LoadBank reads through them, and a sound file whose
        // name does not begin with a number would make std::stoi throw.
        SoundEngine::ReadFile = [](const std::string &aName)
        { return aName == "Page.bank" ? Text(BANK) : Level(std::stoi(aName) / 100., 0.5); };
        // The AudioMgr instance is shared by the tests, so the index is read only if the bank is
        // not known yet.
        if (!AudioMgr::Instance().IsBankExit("Page")) AudioMgr::Instance().DeserializeBankInfoFile(INDEX);
        AudioMgr::Instance().LoadBank("Page", true, true);
    }
    ~PageSounds() override { AudioMgr::Instance().OnDestory(); }

    static Bytes Text(std::string_view aText) { return Bytes(aText.begin(), aText.end()); }
    /// What has begun, in tenths; then all is silent again.
    static int Hear()
    {
        const float heard = HearAfter([] { Run(1); });
        SoundEngine::StopAll();
        Run(2);
        // Rounding absorbs small errors of mixing: 0.2999 still counts as 3.
        return int(std::lround(heard * 10));
    }
};
}

TEST_F(PageSounds, ArePlayedByWhatTemplatesCall)
{
    const ExpectedLine line("two sounds for the state Open");
    const SceneObject *chest = SceneObject::Copy(*ReadTemplate(R"({ "name": "Chest", "components": [
        { "type": "Quillmark.Game.Audio.LayerEffectNodeAudioPlayer", "AudioEvtArr": ["One", "Four"] },
        { "type": "Quillmark.Public.LayerStatuAudioPlayer", "EnterAudioEvtArr": ["One"], "ExitAudioEvtArr": ["Two"] },
        { "type": "Quillmark.Public.LayerInteractAudioPlayer",
          "PointDownAudioEvtArr": ["Four"], "PointUpAudioEvtArr": ["Two", "Four"],
          "StateAudioInfoList": [{ "StateName": "Open", "AudioEvt": "One" }, { "StateName": "Open", "AudioEvt": "Two" }] }] })",
                                                               "Chest.objtpl"));
    // The sums follow from the arrays above: EffPlayListener plays One and Four, 1 + 4 = 5,
    // PluginEnter plays the enter array, and three methods play the exit array. Those with 0 must
    // still be answered, as Send has to return true for them too.
    const std::pair<const char *, int> cases[] = {
        {"EffPlayListener", 5}, {"PluginAwake", 0},   {"PluginEnter", 1},   {"PluginHide", 2},
        {"PluginDestroy", 2},   {"PlayExitAudio", 2}, {"PluginRecycle", 0}, {"PluginReuse", 0},
    };
    for (const auto &[method, heard] : cases)
    {
        EXPECT_TRUE(chest->Send(method)) << method;
        EXPECT_EQ(Hear(), heard) << method;
    }

    PointerEvent event;
    chest->Tell<&IPointerDown::OnPointerDown>(event);
    EXPECT_EQ(Hear(), 4);
    // The click plays the array named for the pointer going up, Two and Four: 2 + 4 = 6.
    chest->Tell<&IPointerClick::OnPointerClick>(event);
    EXPECT_EQ(Hear(), 6);
    // When a state is listed twice the first sound is kept, and the second only causes the
    // expected line.
    EXPECT_EQ(chest->Get<LayerInteractAudioPlayer>()->State2AudioRuntimeDict.at("Open"), "One");
}

TEST_F(PageSounds, ArePlayedByClips)
{
    Run("ship = ResourceManager.AssetManager.instance:SyncLoadObj('Scene/Ship.objtpl')");
    Run("Quillmark.UI.UIProxy.Instance:AddEvent({}, 200001, function(note) hear(note.id, note.info) end)");
    // This passes the event at 0.1 s, whose argument "One,,Two," has empty parts that are skipped:
    // 1 + 2 = 3. The frames run within Hear carry the clip past 0.5 s, where Four begins, but not
    // as far as 1 s, so the scripts have heard nothing yet.
    Frame::Run(0.15);
    EXPECT_EQ(Hear(), 3);
    EXPECT_EQ(Hear(), 4);
    EXPECT_EQ(Heard(), "");
    Frame::Run(1);
    // Both events at 1 s arrive in the order of the clip. The second argument of each `hear` is
    // nil here and so leaves no word.
    EXPECT_EQ(Heard(), "300003 200001 ");
    const ExpectedLine line("动画事件 参数为空 sceneNode=Ship");
    Frame::Run(1);
}
