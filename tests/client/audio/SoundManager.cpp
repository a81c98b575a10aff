/*
 * Plays sounds through a small bank kept in memory and judges the result by the loudness of the
 * last sample mixed on the left. The fixture packs a duration profile, replaces the engine's file
 * reader and then loads the bank, so every test starts with its events ready. Each test calls the
 * manager, a widget or the music handler and then asks IsHeard, which itself lets the game run on
 * a little. The manager and the engine's reader are shared by the tests, so what a test leaves
 * behind in them matters to the next.
 */
#include "client/audio/SoundManager.h"

#include "client/audio/MusicHandler.h"
#include "client/audio/UISoundAutoLoader.h"
#include "engine/core/Preferences.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/SceneObject.h"
#include "tests/client/assets/Shop.h"
#include "tests/client/audio/Hear.h"
#include "tests/support/Console.h"
#include "tests/support/Wave.h"

using namespace Engine;

namespace
{
/// A bank whose only file is a second long.
constexpr const char *BANK = R"({
    "Events": { "Click": { "Play": ["click"] }, "Bell": { "Play": ["click"] }, "Music": { "Play": ["music"] },
                "Title": { "Play": ["title"] } },
    "Sounds": { "click": { "Files": ["second.wav"] },
                "music": { "State": "Music_State", "Choices": { "City": "city" }, "Loops": true, "IsMusic": true },
                "title": { "State": "Music_State", "Choices": { "": "night", "None": "music" } },
                "city": { "Switch": "City", "Choices": { "Night": "night" } },
                "night": { "Files": ["second.wav"], "IsMusic": true } } })";

class GameSounds : public Shop
{
protected:
    GameSounds()
    {
        // Bell alone has an entry, so GetSoundDuration answers 2 for it and 0 for Click, although
        // both play the same file of one second.
        Pack({{"settings/soundbanksinfoprofile.asset",
               R"({ "type": "ScrObjData.SoundBanksInfoProfile", "settings": [{ "id": "Bell", "duration": 2 }] })"}});
        Begin();
        // Must be in place before PreLoad, which reads the bank through it. Names other than these
        // two throw, and the text of that exception is what a failed PreLoad writes to the
        // console.
        SoundEngine::ReadFile = [](const std::string &aName)
        {
            if (aName == "second.wav") return Level(0.5);
            if (aName != "SFX_bank.bank") throw std::runtime_error("there is no " + aName);
            return Bytes(BANK, BANK + std::char_traits<char>::length(BANK));
        };
        Manager().PreLoad("SFX_bank");
    }
    ~GameSounds() override
    {
        // The manager outlives the fixture, so the banks must go here or they would still be
        // loaded when the next test begins.
        Manager().UnLoadAll();
        Run(1);
    }

    static SoundManager &Manager() { return SoundManager::Instance(); }
    static bool IsHeard()
    {
        // Only the last sample after Run(2) counts, so a sound that ended in between is not heard.
        // Time moves on with each call, which uses up part of a one-second sound.
        return HearAfter([] { Run(2); }) > 0.1f;
    }
};
}

TEST_F(GameSounds, PlayByTheNamesOfEvents)
{
    EXPECT_EQ(Manager().GetSoundDuration("Bell"), 2);
    EXPECT_EQ(Manager().GetSoundDuration("Click"), 0);
    Manager().MuteAudio(true);
    Manager().PlayAudio("Click");
    EXPECT_FALSE(IsHeard());
    Manager().MuteAudio(false);
    // An empty name must neither throw nor disturb the click that follows.
    Manager().PlayAudio("");
    Manager().PlayAudio("Click");
    EXPECT_TRUE(IsHeard());
    // Loss of focus and pause are remembered apart. Focus returns while the pause still holds, so
    // the click stays silent until the pause ends too.
    Manager().NotifyFocusStateChange(false);
    Manager().NotifyPauseStateChange(true);
    Manager().NotifyFocusStateChange(true);
    EXPECT_FALSE(IsHeard()) << "the app is still paused";
    Manager().NotifyPauseStateChange(false);
    EXPECT_TRUE(IsHeard());
    Manager().StopAudio("Click");
    EXPECT_FALSE(IsHeard());
    // The bank has no event Horn. Pausing it is reported on the console and doesn't throw.
    const ExpectedLine line("Pause Audio Horn Fail");
    Manager().PauseAudio("Horn");
}

TEST_F(GameSounds, JumpToAPlaceAlsoWithoutAnObject)
{
    Manager().PlayAudioDesSceneObj("Click", nullptr);
    EXPECT_TRUE(IsHeard());
    // The click lasts one second, so position 1 is its very end and nothing is left to hear.
    Manager().JumpToPosition("Click", 1);
    EXPECT_FALSE(IsHeard()) << "it is over";
}

TEST_F(GameSounds, TellScriptsWhatHappens)
{
    LuaEnvironment lua;
    lua.Run(R"lua(
        heard = ""
        SoundManager.Instance:PlayAudioWithCallBack("Bell", nil, { SoundCallbackType.EndOfEvent, SoundCallbackType.Duration },
            function(cookie, kind, news) heard = heard .. cookie.name .. kind .. news.Event .. news.Duration .. " " end,
            { name = "x" }))lua",
            "test");
    Run(15);
    // Each entry is the cookie's name, the kind, the event and the duration, so the first reads as
    // x, 3, Bell, 1.0. That 1.0 is the length of the file, not the 2 which the profile gives for
    // Bell.
    EXPECT_EQ(lua.Globals().Get<std::string>("heard"), "x3Bell1.0 x0Bell0.0 ");
    // Left out arguments, nil names and positions that are negative, huge or not a number (0 / 0)
    // must all pass without an error. Without a profile the duration falls back to 0. The profile
    // is put back because the manager is shared with the other tests.
    lua.Run(R"lua(
        local sounds = SoundManager.Instance
        sounds:PlayAudioWithCallBack("Bell", Engine.SceneObject("Tower"), nil, nil, nil)
        sounds:PlayAudioWithCallBack("Bell")
        sounds:PlayAudioDesSceneObj("Bell")
        sounds:PlayAudio(nil)
        sounds:PlayMusic(nil)
        for _, time in ipairs({ 0.5, -1, 1e30, 0 / 0 }) do sounds:JumpToPosition("Bell", time) end
        assert(sounds:GetSoundDuration("Bell") == 2)
        local profile = sounds.soundBanksInfoProfileDao
        sounds.soundBanksInfoProfileDao = nil
        assert(sounds:GetSoundDuration("Bell") == 0)
        sounds.soundBanksInfoProfileDao = profile
        sounds:Update())lua",
            "test");
}

TEST_F(GameSounds, FollowThePlaceWithMusic)
{
    Manager().ResumLastMusic(); // there is none
    // The event Music picks its sound by Music_State, and no choice fits yet, so it starts without
    // being heard.
    Manager().PlayMusic("Music");
    EXPECT_FALSE(IsHeard());
    // City leads to the sound "city" and Night from there to "night", whose file is heard. Day has
    // no choice in "city", so the same path ends in silence.
    Manager().PlayMusic("City|Night");
    EXPECT_TRUE(IsHeard());
    Manager().PlayMusic("City|Day");
    EXPECT_FALSE(IsHeard());
    // Goes back from City|Day to the music before it, City|Night.
    Manager().ResumLastMusic();
    EXPECT_TRUE(IsHeard());
    Manager().StopAllMusic();
    EXPECT_FALSE(IsHeard());
    Manager().PlayMusic("City|Night");
    EXPECT_TRUE(IsHeard());
    // A name with three parts fits no place and must leave the music that is playing as it is.
    Manager().PlayMusic("a|b|c");
    EXPECT_TRUE(IsHeard());
}

TEST_F(GameSounds, AreHeardInTheNextGameWhateverWasSilent)
{
    // Pause, mute and muted music are all left on, so the checks below pass only if Reset drops
    // all three.
    Manager().NotifyPauseStateChange(true);
    Manager().MuteAudio(true);
    Manager().MuteMusic(true);
    Manager().Reset();
    Manager().PreLoad("SFX_bank");
    Manager().PlayAudio("Click");
    EXPECT_TRUE(IsHeard());
    Manager().StopAudio("Click");
    // Title tells a state that was never set from "None": the first leads to "night", which is
    // heard, the second to "music", which finds no choice and stays silent.
    Manager().PlayMusic("Title");
    EXPECT_TRUE(IsHeard()) << "no music has been stopped yet";
    Manager().StopAudio("Title");
    Manager().PlayMusic("Music");
    Manager().PlayMusic("City|Night");
    EXPECT_TRUE(IsHeard());
}

TEST_F(GameSounds, KeepBanksForAllWhoNeedThem)
{
    // With the fixture's own call the bank has now been asked for three times, yet the second
    // UnLoad already removes its events. Don't expect one UnLoad to be needed for every load.
    EXPECT_TRUE(Manager().PreLoad("SFX_bank"));
    EXPECT_TRUE(Manager().PreLoadSingle("SFX_bank"));
    EXPECT_TRUE(Manager().UnLoad("SFX_bank"));
    EXPECT_TRUE(SoundEngine::HasEvent("Click")) << "somebody still needs it";
    EXPECT_TRUE(Manager().UnLoad("SFX_bank"));
    EXPECT_FALSE(SoundEngine::HasEvent("Click"));
    // Unloading a bank that is already gone still counts as success.
    EXPECT_TRUE(Manager().UnLoad("SFX_bank"));
    const ExpectedLine line("there is no Horn_bank.bank");
    EXPECT_FALSE(Manager().PreLoad("Horn_bank"));
}

TEST_F(GameSounds, ComeFromWidgets)
{
    auto *trigger = SceneObject::Make("Button")->Add<AudioEventTrigger>();
    // The entry's flag is false, so PlayAudio(0, true) passes it by, while the call without a
    // second argument plays it. Place 7 is beyond the list and falls back to its only entry.
    trigger->buttonTypeList.push_back({{"Click"}, false});
    trigger->PlayAudio(0, true);
    EXPECT_FALSE(IsHeard());
    trigger->PlayAudio(7); // the nearest
    EXPECT_TRUE(IsHeard());
    trigger->StopAll();
    EXPECT_FALSE(IsHeard());

    auto *effect = SceneObject::Make("Effect")->Add<AudioEventTrigger>();
    effect->componentType = AudioEventTrigger::ComponentType::Effect;
    effect->effectTypeList.push_back({{"Bell"}, 0.5f});
    // The component was added before its list had an entry, so it is switched off and on to make
    // it start with the entry in place.
    effect->SetEnabled(false);
    effect->SetEnabled(true);
    // The entry waits 0.5 before it sounds. The Run(2) inside IsHeard is too short for that; after
    // four more the bell rings.
    EXPECT_FALSE(IsHeard());
    Run(4);
    EXPECT_TRUE(IsHeard());
    Run(20);
    EXPECT_FALSE(IsHeard()) << "once";

    auto *loader = effect->Owner().Add<UISoundAutoLoader>();
    loader->PlayAudio();
    Run(6);
    EXPECT_TRUE(IsHeard());
    loader->SetEnabled(false);
    EXPECT_TRUE(IsHeard()) << "it rings out";
    // Enabled again so that hiding the object below really disables it. This time stopAudio is
    // set, and the bell is cut off instead of ringing out.
    loader->SetEnabled(true);
    loader->stopAudio = true;
    effect->Owner().SetActive(false);
    EXPECT_FALSE(IsHeard());
}

TEST_F(GameSounds, KeepWhetherPlayersWantMusic)
{
    AudioClip *wind = New<AudioClip>("wind", SoundFile::Read(Level(0.5)));
    auto *source = SceneObject::Make("Wind")->Add<AudioSource>();
    source->Clip = wind;
    source->Loops = true;
    auto *handler = source->Owner().Add<MusicHandler>();
    EXPECT_EQ(MusicHandler::Instance(), handler);
    const auto wanted = [] { return Preferences::GetInt("Play_Music"); };
    handler->StartAudio(true);
    EXPECT_EQ(wanted(), 1) << "also while there is nothing to play";
    handler->_source = source;
    // The order covers both changes and both repeats, since asking twice for the same must change
    // nothing. Hiding and showing the object must neither start unwanted music nor lose wanted
    // music.
    for (const bool isOn : {false, true, true, false, false})
    {
        handler->StartAudio(isOn);
        EXPECT_EQ(wanted(), isOn ? 1 : -1);
        EXPECT_EQ(IsHeard(), isOn);
        source->Owner().SetActive(false);
        source->Owner().SetActive(true);
        EXPECT_EQ(IsHeard(), isOn) << "its page was hidden and shown again";
    }
    // A second handler exists before the first is destroyed, so that Instance has one to pass to;
    // after the last it is null.
    auto *next = SceneObject::Make("Next")->Add<MusicHandler>();
    DestroyNow(&source->Owner());
    EXPECT_EQ(MusicHandler::Instance(), next);
    DestroyNow(&next->Owner());
    EXPECT_EQ(MusicHandler::Instance(), nullptr);
    // The clip goes last, after the source that was playing it.
    DestroyNow(wind);
}
