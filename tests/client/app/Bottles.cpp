/*
 * Lets a player speak, listen and change his mind at the quay, where messages hang as bottles. The
 * fixture writes settings in which the microphone and the loudspeakers are files and the
 * permission is a given answer. Touch presses, moves or lifts the finger at the button, Speak
 * waits while a recording grows, and Check puts expectations between the steps. Tap and Touch look
 * for their objects when they run, so the quay must be open by then.
 */
#include "client/app/VesperApp.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/widgets/QuillToggle.h"
#include "engine/core/Files.h"
#include "engine/core/Time.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
void Do(std::string_view aScript) { LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test"); }

// CARD can be made from SECTION because the names in one declaration are initialised from left to
// right.
const std::string SECTION = "Main/MainPage/obj_SectionRoot/QuaySection/", CARD = SECTION + "Card/";

bool Hangs(const std::string &aPlace) { return Player::Find("Quay/Line/" + aPlace + "/Bottle") != nullptr; }

Player::Step Tap(const std::string &aPlace)
{
    // Looked up when the step runs, as there is no quay yet when the list is made. The tap lands
    // 0.25 below the hook.
    return [=]
    {
        const auto *camera = Player::Find("Quay/Camera")->Get<Camera>();
        const Vector3 hook = Player::Find("Quay/Line/" + aPlace)->Transform().Position();
        Player::Tap(Vector2(camera->WorldToScreen(hook - Vector3(0, 0.25f, 0))));
        return true;
    };
}

/// With a finger at the button that one holds to speak, or so far from it.
Player::Step Touch(PointerChange::EKind aKind, Vector2 aAway = {0, 0})
{
    return [=]
    {
        Input::Tell({aKind, 0, Player::MiddleOf(*Player::Find(SECTION + "Microphone")) + aAway});
        return true;
    };
}

Player::Step Check(const std::function<void()> &aCheck)
{
    // Done after one call, whether or not the expectation held, so a failure doesn't hold up the
    // player.
    return [=] { return aCheck(), true; };
}

/// Of what is said or heard; empty if there is nothing.
std::string ReadTime()
{
    const SceneObject *time = Player::Find(CARD + "Time");
    return time ? time->Get<Label>()->Text() : "";
}

/// The microphone keeps its own time.
Player::Step Speak()
{
    return [until = 0.0]() mutable
    {
        // Texts are compared by character: both "" and "0:00" keep it waiting, while "0:01" starts
        // the 0.8 seconds of real time. The finger stays down, and a later step has to lift it.
        if (until == 0 && ReadTime() > "0:00") until = Time::Real() + 0.8;
        return until > 0 && Time::Real() > until;
    };
}

Player::Step ReadHint(const std::string &aText) { return Player::Read(SECTION + "Hint", aText); }

Player::Step IsQuiet()
{
    return [] { return !Player::Find(CARD + "Name"); };
}
}

/// The game with messages of others, a microphone and loudspeakers that are files, and a player who may be asked.
class Bottles : public SampleGame
{
protected:
    Bottles()
    {
        std::filesystem::copy(Source("voice/messages"), mVoices);
        Set((mVoices / "5ea5ca9e").string(), "before");
    }

    void Set(const std::string &aMicrophone, const std::string &aPermission) const
    {
        SetVoice({{"microphone", aMicrophone}, {"loudspeakers", mHeard.string()}});
        // With "refused" the second text reads RECORD_AUDIO": "refused"; just the answer differs
        // from the first.
        SetPlatform(R"(RECORD_AUDIO": "before")", R"(RECORD_AUDIO": ")" + aPermission + "\"");
    }
    size_t Messages() const { return size_t(std::ranges::distance(std::filesystem::directory_iterator(mVoices))); }

    const std::filesystem::path mHeard = mFolder / "heard.wav";
};

TEST_F(Bottles, SpeakForTheirCaptains)
{
    using enum PointerChange::EKind;
    // Counted after the fixture has copied the messages of others, so before + 1 means one new
    // file.
    const size_t before = Messages();
    // Far enough from the button for letting go to mean forgetting, while {5, 3} still counts as
    // holding it.
    const Vector2 away(0, 30);
    // The camera's rotation before the finger goes down. The dot product is the cosine of half the
    // angle between two rotations, so above 0.99999 the view has turned by about half a degree at
    // most.
    Quaternion view;
    std::string time;
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::Click("Main/MainPage/Bottom/Quay"),
        Player::Wait(60),
        [] { return Hangs("Second") && !Hangs("Own"); },

        // One leaves a message, and the world stands still under the finger.
        Check([&] { view = Player::Find("Quay/Camera")->Transform().Rotation(); }),
        Touch(PRESSED),
        Touch(MOVED, {5, 3}),
        Speak(),
        Check([&] { EXPECT_GT(glm::dot(Player::Find("Quay/Camera")->Transform().Rotation(), view), 0.99999f); }),
        Touch(RELEASED, {5, 3}),
        ReadHint("Your bottle hangs on the line. Tap it to listen."),
        Check([&] { EXPECT_EQ(Messages(), before + 1); }),
        [] { return Hangs("Own"); },

        // It is heard to its end, others for a moment.
        Tap("Own"),
        Player::Read(CARD + "Name", "Ada"),
        IsQuiet(),
        Check([&] { EXPECT_GT(std::filesystem::file_size(mHeard), 50'000); }),
        Tap("Third"),
        Player::Read(CARD + "Name", "Mei of Stonewatch"),
        Tap("Third"),
        IsQuiet(),

        // While the app is away, nobody speaks, and nothing is said.
        Tap("Third"),
        [&] { return ReadTime() > "0:00"; },
        Check([] { Application::Pause(true); }),
        Player::Wait(5),
        Check([&] { time = ReadTime(); }),
        Player::Wait(200),
        Check(
            [&]
            {
                // The time was noted five frames after the pause, and 200 further ones must not
                // have moved it.
                EXPECT_EQ(ReadTime(), time);
                Application::Pause(false);
            }),
        [&] { return ReadTime() > time; },
        Tap("Third"),
        IsQuiet(),
        Touch(PRESSED),
        Speak(),
        Check([] { Application::Pause(true); }),
        Touch(RELEASED),
        Player::Wait(5),
        Check([] { Application::Pause(false); }),

        // What one forgets or takes back is gone.
        Tap("Own"),
        Player::Read(CARD + "Name", "Ada"),
        Player::Click(CARD + "Take back"),
        [] { return !Hangs("Own"); },
        IsQuiet(),
        Touch(PRESSED),
        Speak(),
        Touch(MOVED, away),
        Player::Read(CARD + "Name", "Let go to forget it."),
        Touch(RELEASED, away),
        IsQuiet(),
        Touch(PRESSED),
        Player::Wait(2),
        Touch(RELEASED),
        ReadHint("That was short, even for a captain. Hold the button while you speak."),

        // Who goes while he speaks, leaves nothing; nor does a game that begins anew, in which one can speak as before.
        Touch(PRESSED),
        Speak(),
        Check([] { Player::Find("Main/MainPage/Bottom/Fleet")->Get<QuillToggle>()->SetIsOn(true); }),
        [] { return !Player::Find("Quay/Captain"); },
        Check(
            [] {
                // Told directly, because Touch would look for the microphone, which is gone with
                // the quay.
                Input::Tell({RELEASED, 0, Vector2(64, 60)});
            }),
        Player::Click("Main/MainPage/Bottom/Quay"),
        Player::Wait(60),
        Touch(PRESSED),
        Speak(),
        Check([] { Quillmark::Vesper::VesperApp::Instance()->RestartGame(); }),
        Player::Wait(2),
        Check(
            [] {
                // Again without Touch, as the restart has taken the page away. The finger has to
                // come up all the same before it can press anew.
                Input::Tell({RELEASED, 0, Vector2(64, 60)});
            }),
        Player::SetSailAs("Bo"),
        Player::Click("Main/MainPage/Bottom/Quay"),
        Player::Wait(60),
        Check(
            [&]
            {
                EXPECT_FALSE(Hangs("Own"));
                // The count is as it was after the first message, though five recordings have been
                // begun and given up since.
                EXPECT_EQ(Messages(), before + 1);
            }),
        Touch(PRESSED),
        Speak(),
        Touch(RELEASED),
        [] { return Hangs("Own"); },
        Check([] { Do("voice = require('Game.Voice') voice.listen() voice.record()"); }),
        Player::Wait(3),
        Check([] { Do("speaks = voice.isRecording()"); }),
        Check([] { EXPECT_TRUE(LuaGlobalState::Globals().Get<bool>("speaks")) << "nobody has ended it"; }),
        [] { return Application::Quit(), true; },
    });
    // A high limit, because Speak waits for real time, however many frames pass meanwhile.
    Play(200'000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(Bottles, TellWhyNobodyHears)
{
    const auto hold = [](const std::string &aTold)
    {
        // Each hold has its own steps and its own place among them, and one call runs one step at
        // most. The hint is read twice: under the finger, and again after letting go, when it must
        // still be there.
        return [=, step = 0,
                steps = std::vector{Touch(PointerChange::EKind::PRESSED), ReadHint(aTold),
                                    Touch(PointerChange::EKind::RELEASED), Player::Wait(5), ReadHint(aTold)}]() mutable
        {
            if (steps[size_t(step)]()) ++step;
            return size_t(step) == steps.size();
        };
    };
    // Permission and microphone are both wrong at first, and the refusal is what must be told.
    // Once the permission is back at "before", the same missing file leads to the other hint.
    Set("missing.wav", "refused");
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::Click("Main/MainPage/Bottom/Quay"),
        Player::Wait(60),
        hold("The game may not listen. Your device's settings can change that."),
        Check([&] { Set("missing.wav", "before"); }),
        hold("There is no microphone, captain, so nobody can hear you."),
        Check([&] { std::filesystem::remove(mVoices / "da2ce5"); }),
        Tap("Third"),
        ReadHint("This bottle is empty."),
        Check([] { Do("require('Game.Voice').listen('', function(problem) heard = problem end)"); }),
        [] { return LuaGlobalState::Globals().Get<std::string>("heard") == "emptyBottle"; },
        Check([] { Do("require('Game.Voice').listen('')"); }),
        [] { return Application::Quit(), true; },
    });
    Play(100'000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}
