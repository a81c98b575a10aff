/*
 * Plays sounds through the game's audio manager and measures how loud the result is. The fixture
 * has two sources of banks: loose files in an update folder with their own index, and a package
 * with the bank Shore. InitBankInfo chooses between them, by a folder or an empty name. The index
 * says to which bank an event belongs and how long it lasts, and the bank must be loaded before
 * the event is heard. The files have levels of 10 and 20 hundredths, so the sum tells which of
 * them sound.
 */
#include "client/audio/AudioMgr.h"

#include "client/audio/SoundFiles.h"
#include "client/audio/SoundManager.h"
#include "engine/core/Files.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/client/assets/Shop.h"
#include "tests/client/audio/Hear.h"
#include "tests/support/Console.h"
#include "tests/support/Wave.h"

#include <cmath>

using namespace Engine;
using Quillmark::Game::Shared::AudioMgr;

namespace
{
/// Each event plays a second of its own loudness.
constexpr const char *BANK = R"({
    "Events": { "Gull": { "Play": ["gull"] }, "Wave": { "Play": ["wave"] }, "Wind": { "Play": ["wind"] } },
    "Sounds": { "gull": { "Files": ["10"] }, "wave": { "Files": ["20"] },
                "wind": { "State": "Weather", "Choices": { "Storm": "wave" }, "Loops": true } } })";

// Gull and Wave belong to Sea and Wind to Sky, although the files of both banks get the same
// content. So it is the index that decides where an event is looked for. Land has no events and
// must still count as a bank.
constexpr const char *INDEX = R"(<?xml version="1.0" encoding="utf-8"?>
    <SoundBanksInfo><Other/><SoundBanks>
        <SoundBank><ShortName>Sea</ShortName><IncludedEvents>
            <Event Name="Gull" DurationType="OneShot" DurationMin="0.5" DurationMax="1"/>
            <Event Name=" " DurationType="OneShot"/>
            <Event Name="Wave" DurationType="OneShot" DurationMin="1" DurationMax="1"/>
            <Event Name="Nobody" DurationType="Infinite"/>
        </IncludedEvents></SoundBank>
        <SoundBank><ShortName>Land</ShortName></SoundBank>
        <SoundBank><ShortName>Sky</ShortName><IncludedEvents>
            <Event Name="Wind" DurationType="Infinite"/></IncludedEvents></SoundBank>
    </SoundBanks></SoundBanksInfo>)";

/// In the package, whose index the packer writes.
constexpr const char *SHORE = R"({
    "Events": { "Crab": { "Play": ["crab"] }, "Surf": { "Play": ["crab", "surf"] }, "Rain": { "Play": ["rain"] },
                "Calm": { "Stop": ["rain"] } },
    "Sounds": { "crab": { "Files": ["10.wav"], "Pitch": 2 }, "low": { "Files": ["20.wav"], "Pitch": 0.5 },
                "surf": { "State": "Weather", "Choices": { "Calm": "crab", "Storm": "low" } },
                "rain": { "Files": ["20.wav"], "Loops": true } } })";

class NamedSounds : public Shop
{
protected:
    NamedSounds()
    {
        Pack({{"settings/soundbanksinfoprofile.asset",
               R"({ "type": "ScrObjData.SoundBanksInfoProfile", "settings": [{ "id": "Bell", "duration": 2 }] })"},
              {"audio/Shore.bank", SHORE},
              {"audio/10.wav", Second(10)},
              {"audio/20.wav", Second(20)}});
        Begin();
        Files::Write(mFolder / "update/SoundbanksInfo.xml", INDEX);
        Files::Write(mFolder / "update/Sea.bank", BANK);
        Files::Write(mFolder / "update/Sky.bank", BANK);
        for (const int level : {10, 20}) Files::Write(mFolder / "update" / std::to_string(level), Second(level));
        SoundEngine::FindFile = &SoundFiles::Find;
        SoundEngine::ReadFile = &SoundFiles::Read;
        Manager().Init();
        Manager().InitBankInfo(mFolder / "update");
    }
    ~NamedSounds() override
    {
        Manager().OnDestory();
        SoundEngine::FindFile = [](const std::string &aName) { return aName; };
        Run();
    }

    static std::string Second(int aLevel)
    {
        const Bytes file = Level(aLevel / 100.);
        return {file.begin(), file.end()};
    }
    static AudioMgr &Manager() { return AudioMgr::Instance(); }
    /// In hundredths.
    static int Hear()
    {
        // Rounded, since a measured 0.2999 would be cut to 29 by the cast alone.
        return int(std::lround(HearAfter([] { Run(2); }) * 100));
    }
};
}

TEST_F(NamedSounds, AreFoundByTheIndex)
{
    EXPECT_TRUE(Manager().IsBankExit("Land"));
    EXPECT_FALSE(Manager().IsBankExit("land"));
    EXPECT_EQ(Manager().GetAudioTime("Sea", "Gull"), Vector2(0.5f, 1));
    // An endless event has the greatest float as both its durations. An event that the index
    // doesn't list under the bank has zero, as Gull under Sky.
    EXPECT_EQ(Manager().GetAudioTime("Sky", "Wind"), Vector2(1, 1) * 3.4028235e38f);
    EXPECT_EQ(Manager().GetAudioTime("Sky", "Gull"), Vector2());

    const std::string event = "<SoundBanks><SoundBank><ShortName>New</ShortName><IncludedEvents><Event ";
    const std::string end = "/></IncludedEvents></SoundBank></SoundBanks>";
    // Wrong in turn are: tags that aren't closed, a bank without a name, a bank that is already
    // known, an event without a name, one without a type, one without its longest duration, and a
    // duration that isn't a number. Land passed in the form that Sea has here, so Sea is refused
    // for being known.
    for (const std::string &index : {
             std::string("<SoundBanks>"),
             std::string("<SoundBanks><SoundBank/></SoundBanks>"),
             std::string("<SoundBanks><SoundBank><ShortName>Sea</ShortName></SoundBank></SoundBanks>"),
             event + "DurationType='OneShot'" + end,
             event + "Name='a'" + end,
             event + "Name='a' DurationType='OneShot' DurationMin='1'" + end,
             event + "Name='a' DurationType='OneShot' DurationMin='1' DurationMax='1s'" + end,
         })
        EXPECT_THROW(Manager().DeserializeBankInfoFile(index), std::runtime_error) << index;
    EXPECT_TRUE(Manager().IsBankExit("Sea"));
    Manager().DeserializeBankInfoFile("");
}

TEST_F(NamedSounds, AreInTheIndexThatThePackerWrites)
{
    Manager().InitBankInfo("");
    EXPECT_EQ(Manager().GetAudioBankName("Surf"), Value("Shore"));
    // A file lasts a second. Crab at pitch 2 takes 0.5. Surf plays crab together with a choice
    // between crab and low, and low at pitch 0.5 takes 2, so it lasts from 0.5 to 2. Rain loops,
    // which gives the greatest float, and Calm only stops another sound, which gives 0.
    for (const auto &[event, shortest, longest] :
         {std::tuple("Crab", 0.5f, 0.5f), {"Surf", 0.5f, 2.f}, {"Rain", 3.4028235e38f, 3.4028235e38f}, {"Calm", 0, 0}})
        EXPECT_EQ(Manager().GetAudioTime("Shore", event), Vector2(shortest, longest)) << event;

    Manager().LoadBank("Shore", true, true);
    const std::string index = Files::ReadText(SoundFiles::Find("SoundbanksInfo.xml"));
    const auto number = [&](const std::string &aName)
    {
        // Finds the name first and then goes back to the nearest Id before it. The 4 steps over
        // the Id, its equals sign and its quote, so the number runs from there to the quote before
        // Name.
        const size_t name = index.find("\" Name=\"" + aName + "\""), id = index.rfind("Id=\"", name) + 4;
        return uint32_t(std::stoul(index.substr(id, name - id)));
    };
    EXPECT_EQ(Manager().SetState(number("Weather"), number("Storm")), 1);
    EXPECT_NE(Manager().SetState(number("Weather") + 1, number("Storm")), 1);
    Manager().EmitAudio("Surf");
    // Storm chooses low, so 20 sounds beside the 10 of crab. Pitch changes the length and not the
    // level.
    EXPECT_EQ(Hear(), 30);

    Pack({{"quiet.txt", ""}});
    Begin();
    const ExpectedLine line("the game has no audio/SoundbanksInfo.xml");
    Manager().InitBankInfo("");
}

TEST_F(NamedSounds, WaitForTheirBank)
{
    {
        const ExpectedLine unknown("Emit Audio Can't find AudioEvt Horn's Bank");
        // 2 means that no bank is known for the event, and 3 that its bank is known but not
        // loaded.
        EXPECT_EQ(Manager().EmitAudio("Horn"), 2);
        const ExpectedLine early("Emit Audio Gull err. Load Bank Sea first!");
        EXPECT_EQ(Manager().EmitAudio(" Gull\n"), 3);
    }
    std::string told;
    Manager().LoadBankAsync("Sea", [&](bool aIsLoaded) { told += aIsLoaded ? "loaded " : "failed "; });
    EXPECT_EQ(Manager().EmitAudio(" Gull\n"), 0);
    EXPECT_EQ(Manager().EmitAudio("Wave"), 0);
    // The names are kept trimmed and in the order of the calls until the bank is there, and then
    // both are played.
    EXPECT_EQ(Manager().mAudioEvtCacheDict["Sea"], (std::vector<std::string>{"Gull", "Wave"}));
    ASSERT_TRUE(RunUntil([&] { return !told.empty(); }));
    EXPECT_EQ(told, "loaded ");
    EXPECT_EQ(Hear(), 30) << "both";
    Manager().UnloadBank("Sea");
    EXPECT_EQ(Hear(), 0);

    // What can't be loaded isn't there, and what has waited for it is told of.
    std::filesystem::remove(mFolder / "update/20");
    const ExpectedLine fault("the game has no audio/20"), failed("Load bank Sea err! ErrCode 2."),
        dropped("Emit Audio Gull err. Load Bank Sea first!");
    Manager().LoadBankAsync("Sea", [&](bool aIsLoaded) { told += aIsLoaded ? "loaded " : "failed "; });
    EXPECT_EQ(Manager().EmitAudio("Gull"), 0);
    // told still has its first answer, which takes 7 characters with its space, so more than 7
    // means that the second has come.
    ASSERT_TRUE(RunUntil([&] { return told.size() > 7; }));
    EXPECT_EQ(told, "loaded failed ");
    EXPECT_EQ(Hear(), 0);
}

TEST_F(NamedSounds, ShareBanksWithTheOtherManager)
{
    SoundManager &other = SoundManager::Instance();
    other.PreLoad("Sea");
    // Two loads by one manager count as one hold on the bank. Otherwise the single UnloadBank at
    // the end couldn't silence it.
    for (int i = 0; i < 2; ++i) Manager().LoadBank("Sea", true, true);
    Manager().EmitAudio("Gull");
    EXPECT_EQ(Hear(), 10);
    Manager().UnloadBank("Sea");
    EXPECT_EQ(Hear(), 10) << "the other one still needs it";
    Manager().LoadBank("Sea", true, true);
    other.UnLoadAll();
    EXPECT_EQ(Hear(), 10);
    int gone = 0;
    Manager().SetBeforeDoBankUnloadListener(
        [&]
        {
            ++gone;
            // Asks for the same again from inside the listener, which must neither call it a
            // second time nor go round without end.
            Manager().UnloadBank("Sea"); // in the middle of it
        });
    Manager().UnloadBank("Sea");
    EXPECT_EQ(gone, 1);
    EXPECT_EQ(Hear(), 0);
}

TEST_F(NamedSounds, EndWithTheGame)
{
    bool isTold = false;
    Manager().LoadBank("Sky", false, false);
    Manager().SetState("Weather", "Storm");
    Manager().EmitAudio("Wind");
    Manager().LoadBankAsync("Sea", [&](bool) { isTold = true; });
    EXPECT_EQ(Hear(), 20);
    Manager().OnDestory();
    EXPECT_EQ(Hear(), 0);
    EXPECT_FALSE(SoundEngine::HasEvent("Wind"));
    isTold = false; // it may have been loaded in time
    Run(10);
    EXPECT_FALSE(isTold);
    const ExpectedLine line("Emit Audio Wind err. Load Bank Sky first!");
    // The index is still known after the end, so the answer is 3, for a bank that isn't loaded,
    // and not 2.
    EXPECT_EQ(Manager().EmitAudio("Wind"), 3);
}

TEST_F(NamedSounds, ObeyScripts)
{
    const ExpectedLine unknown("no loaded sound bank has the event "), refused("Emit Audio  Err. 0"),
        outside("the game has no audio/../Sea.bank"), nameless("the game has no audio/.bank"),
        noBank("Can't find AudioEvt"), early("first!"), failed("Load bank ../Sea err!"), noLand("Load bank Land err!"),
        noFile("the game has no audio/Land.bank"), thrown("on purpose");
    // Lies beside the update folder, so ../Sea names a bank file that exists and is refused all
    // the same.
    Files::Write(mFolder / "Sea.bank", BANK);
    LuaEnvironment lua;
    lua.Globals().Set("folder", std::string(mFolder / "update"));
    // Scripts may replace the dictionaries or set them to nil. With the state NONE for a loaded
    // bank Wind is still emitted, while UNLOAD gives 3, as does having no dictionaries. AudioLog
    // stays false when a script sets it, whereas ActiveEmitLog takes the value.
    lua.Run(R"lua(
        local AudioMgr, states = Quillmark.Game.Shared.AudioMgr, Quillmark.Game.Shared.EBankState
        local audio, max = AudioMgr.Instance, 3.4028234663852886e38
        assert(audio:GetAudioBankName("Gull") == "Sea" and audio:GetAudioBankName("Horn") == nil)
        assert(audio:GetAudioBankName(nil) == nil and not audio:IsBankExit(nil))
        assert(audio:GetAudioTime("Sky", "Wind").y == max and audio:GetAudioTime(nil, nil).x == 0)
        assert(audio.AudioLog == false)
        audio.AudioLog, audio.ActiveEmitLog = true, true
        assert(audio.AudioLog == false and audio.ActiveEmitLog)

        audio:LoadBank("Sky", true, true)
        assert(audio.mBankStateDict["Sky"] == states.LOADED)
        assert(audio:EmitAudio("Wind", true, "ignored") == 0)
        assert(audio:SetState("Weather", "Storm") == 1 and audio:SetSwitch("Ground", "Sand") == 1)
        assert(audio:SetRTPCValue("Volume", 0 / 0) == 1 and audio:SetRTPCValue(nil, 1) ~= 1)
        assert(audio:SetState(nil, nil) ~= 1 and audio:SetState(1, 2) ~= 1 and audio:SetSwitch(1, 2) ~= 1)

        audio.mBankStateDict = { Sky = states.NONE }
        assert(audio:EmitAudio("Wind", true) == 0)
        audio.mBankStateDict["Sky"] = states.UNLOAD
        assert(audio:EmitAudio("Wind", true) == 3)
        audio.mBankStateDict, audio.mAudioEvtCacheDict = nil, nil
        assert(audio:EmitAudio("Wind", true) == 3 and audio:EmitAudio(nil) == 2)

        audio:LoadBank("../Sea")
        audio:LoadBank(nil)
        audio:UnloadBank(nil)
        audio:EmitAudioImp(nil)
        audio:EmitAudioBy("Wind", nil, 1, true)
        audio:EmitAudioAt("Wind", Engine.Vector3(0, 0, 0), nil, true)
        audio:StopAllAudio(nil)
        )lua",
            "test");
    EXPECT_EQ(Hear(), 20);
    lua.Run(R"lua(
        local audio = Quillmark.Game.Shared.AudioMgr.Instance
        audio:StopAll()
        local gull = Engine.SceneObject("Gull").Transform
        assert(audio:EmitAudioOn(nil, nil, nil, nil) == 0)
        assert(audio:EmitAudioOn("Gull", gull, 0.95, true) > 0 and audio:EmitAudioOn("Wave", gull, -1, true) > 0)
        for _, part in ipairs({ 1e30, 0 / 0 }) do audio:EmitAudioOn("Gull", nil, part, true) end
        )lua",
            "test");
    // The third argument is the part of the sound to start at. Gull from 0.95 has a twentieth of a
    // second left and is over after this, Wave from -1 plays from its beginning, 1e30 is past the
    // end, and 0 / 0 starts at the beginning too. That leaves 20 + 10.
    Run(4);
    EXPECT_EQ(Hear(), 30) << "the first has ended, and one began where there was no number";
    lua.Run(R"lua(
        local audio = Quillmark.Game.Shared.AudioMgr.Instance
        audio:StopAllAudio(Engine.SceneObject.Find("Gull").Transform))lua",
            "test");
    // Wave was on the Gull object and stops. What remains is the Gull that was emitted on nil.
    EXPECT_EQ(Hear(), 10);
    // The callback unloads the very bank it is told of, starts the manager anew and asks for
    // another bank, while the one for Land throws. Neither may keep the other callbacks from being
    // answered.
    lua.Run(R"lua(
        local audio = Quillmark.Game.Shared.AudioMgr.Instance
        audio:SetBeforeDoBankUnloadListener(function() unloaded = true; audio:UnloadBank("Sea") end)
        audio:LoadBankAsync("Sea")
        audio:LoadBankAsync("Sea", function(isLoaded)
            again = not isLoaded
            if isLoaded then audio:UnloadBank("Sea"); audio:Init(); audio:LoadBankAsync("../Sea", function(ok) last = ok end) end
        end)
        audio:LoadBankAsync("Land", function() error("on purpose") end))lua",
            "test");
    // last becomes false, so the wait asks whether it is set and not whether it is true.
    ASSERT_TRUE(RunUntil([&] { return !lua.Globals().Get<Value>("last").IsNone(); }));
    lua.Run(R"lua(
        assert(unloaded and not again and last == false)
        local audio = Quillmark.Game.Shared.AudioMgr.Instance
        audio:InitBankInfo(nil)
        assert(audio:GetAudioBankName("Gull") == "Sea" and not audio:IsBankExit("Sea") and audio:IsBankExit("Shore"))
        audio:LoadBankAsync("Shore", function() ended = true; audio:OnDestory() end)
        audio:LoadBankAsync("Shore", function() error("nobody hears of it") end))lua",
            "test");
    // The first callback ends the manager. The second would raise an error if it were called, and
    // the Run below gives it time for that.
    ASSERT_TRUE(RunUntil([&] { return lua.Globals().Get<bool>("ended"); }));
    Run(3);
    EXPECT_FALSE(SoundEngine::HasEvent("Crab"));
}
