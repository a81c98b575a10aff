/*
 * Plays the same short Lua stories under each circumstance, such as halted time, asset packs, an
 * update or an older host, and expects the same endings from all. The fixture builds and packs the
 * content, and a Device gives the game its package, data and platform. Play connects the two
 * sides: scripts ask it through static functions which story is due, act on the game and report an
 * ending, which moves it on to the next. A story that hangs is ended by Play itself, and after the
 * last one the game quits.
 */
#include "client/app/Game.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "tests/client/app/Device.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/client/net/GameServer.h"
#include "tests/engine/video/Film.h"

#include <sqlite3.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// Short stories of a small game, by their scripts in stories/Lua/Story, and how they end: everywhere the same.
constexpr std::pair<const char *, const char *> STORIES[] = {
    {"question", "answered 1"},
    {"shop", "Ada bought tea"},
    {"words", "wrote Ada"},
    {"back", "wrote nothing, and left"},
    {"closed", "no page is left"},
    {"tabs", "the next tab begins at 1.0"},
    {"chest", "10 coins, though its row was filled anew"},
    {"pooled", "opened 2 times"},
    {"login", "Captain"},
    {"payments", "Ada, tea, pears"},
    {"restart", "began anew"},
    {"server", "after a break, the server says ahoy"},
    {"download", "ended with 0"},
    {"song", "heard to its end"},
    {"film", "64 x 48, to its end"},
    {"database", "3 sailed, last the Tern"},
    {"save", "Ada has 25000 coins, 8 pears; Bo has 3 coins, 1 pears; Cy has 3 coins, 1 pears"},
    {"figure", "each has its own look"},
    {"pirate", "sails again"},
    {"hit", "the boat is red again"},
    {"shadows", "the shadow went along"},
    {"locked", "unlocked again"},
};

/// What a game may be in while all that happens.
struct Circumstance
{
    const char *Name; // stories/Lua/Game/LuaApp.lua may know it
    // Handed to pack as one more argument; when empty, none is added.
    const char *Mark = "";
    bool HasPacks = false, IsUpdated = false, HasOlderHost = false;

    // GoogleTest finds this by its name and prints the circumstance's name instead of its bytes.
    friend void PrintTo(const Circumstance &aOne, std::ostream *aOut) { *aOut << aOne.Name; }
};
// The first four differ in nothing but the name, which scripts get from Play::Way. The others also
// change how the game is packed or delivered.
constexpr Circumstance CIRCUMSTANCES[] = {
    {"Usual"},
    {"Halted"}, // time stands still
    {"Restarts"},
    {"Coroutines"},
    {.Name = "PackBesideTheApp", .Mark = "OBBSUBCheck", .HasPacks = true},
    {.Name = "FetchedPacks", .Mark = "AndroidAppBundle", .HasPacks = true},
    {.Name = "Updated", .Mark = "OBBCheck", .IsUpdated = true},
    {.Name = "OlderHost", .HasOlderHost = true},
};

/// The player who goes through these, and what scripts know of him.
class Play
{
public:
    explicit Play(std::string aWay) : mWay(std::move(aWay))
    {
        // The static functions work on this one object, so only one Play may exist at a time, and
        // it has to be there before scripts run.
        sCurrent = this;
        Frame::On(EPhase::ANIMATION, mWatch);
        SoundEngine::OnMixed += mListen;
    }
    ~Play()
    {
        SoundEngine::OnMixed -= mListen;
        Frame::Off(EPhase::ANIMATION, mWatch);
        sCurrent = nullptr;
    }

    static std::string Way() { return sCurrent->mWay; }
    // Empty once all stories have ended.
    static std::string Story() { return sCurrent->IsOver() ? "" : STORIES[sCurrent->mStory].first; }
    static int32_t Port() { return sCurrent->mServer.Port(); }
    static void End(const std::string &aEnd)
    {
        // Compared before mStory moves on, while the index still means the story that ends. A
        // wrong ending is reported, but the remaining stories are still played.
        EXPECT_EQ(aEnd, STORIES[sCurrent->mStory].second) << Story();
        ++sCurrent->mStory;
        sCurrent->mBegin = Time::Real();
        sCurrent->mStep = 1;
        sCurrent->mHasLeft = false;
        if (sCurrent->IsOver()) Application::Quit();
    }
    // The step is only told in the message about a story that hangs.
    static void Reach(int32_t aStep) { sCurrent->mStep = aStep; }
    /// Once in each story.
    static bool LeavesOnce() { return !std::exchange(sCurrent->mHasLeft, true); }

    static bool Finds(const std::string &aPath) { return Player::Find(aPath); }
    // Makes a step for the player and tries it just once. False means that it couldn't be done
    // yet, and the script has to ask again in a later frame.
    static bool Tap(const std::string &aPath) { return Player::Click(aPath)(); }
    static bool TapText(const std::string &aText) { return Player::ClickEntry("Main", aText)(); }
    static bool Write(const std::string &aText) { return Player::Write(aText)(); }
    /// A phone's back key.
    static bool PressBack()
    {
        Input::Tell(Stroke{.Key = EKey::ESCAPE});
        Input::ReleaseKey(EKey::ESCAPE);
        return true;
    }
    /// In the middle of the picture.
    static std::string Colour()
    {
        const Surface &screen = *Surface::Current();
        // A single pixel: at 128 x 72 it is the one at (64, 36).
        const Pixel pixel = screen.Read({screen.Width() / 2, screen.Height() / 2}, {1, 1}).At(0, 0);
        constexpr int DARK = 60, LIGHT = 200;
        // Blue is never looked at. Red and green of 128 each are grey, 255 and 0 red, 255 and 255
        // white, 10 and 10 black. The bounds themselves belong to no named colour: 200 and 200
        // give "another".
        if (pixel.r == pixel.g && pixel.r > DARK && pixel.r < LIGHT) return "grey";
        if (pixel.r > LIGHT) return pixel.g > LIGHT ? "white" : "red";
        return pixel.r < DARK && pixel.g < DARK ? "black" : "another";
    }
    // Tells of the latest mix only, by its left channel.
    static bool Hears() { return sCurrent->mLoudest > 0.01f; }

private:
    bool IsOver() const { return mStory == std::size(STORIES); }
    void Watch()
    {
        constexpr double PATIENCE = 30; // seconds, since sanitizers are slow
        // The text, such as "waits at step 3", matches none of the endings. So the test fails and
        // says where, and the next story begins with its own 30 seconds.
        if (!IsOver() && Time::Real() - mBegin > PATIENCE) End("waits at step " + std::to_string(mStep));
    }

    static inline Play *sCurrent;
    const std::string mWay;
    size_t mStory = 0;
    int32_t mStep = 1;
    double mBegin = Time::Real();
    bool mHasLeft = false;
    float mLoudest = 0;
    // Echoes "ahoy" and hangs up on any other message, so a script can bring about a broken
    // connection whenever it wants one.
    GameServer mServer{[](GameServer::Client &aClient, const GameServer::Message &aMessage)
                       { aMessage.Payload == "ahoy" ? aClient.Send("ahoy") : aClient.HangUp(); }};
    const Delegate<void()> mWatch = Bind(this, &Play::Watch);
    const Delegate<void(std::span<const Sample>)> mListen = [this](std::span<const Sample> aSamples)
    {
        // Begins at 0 for each mix, so that silence shows at once after a loud one.
        mLoudest = 0;
        for (const Sample &sample : aSamples) mLoudest = std::max(mLoudest, std::abs(sample.Left));
    };
};
// Made with the program's other globals, before any test runs. A new static function of Play has
// to be listed here too, or the description lacks it.
const auto description =
    Describe<Play>("Play")
        .Members<&Play::Way, &Play::Story, &Play::Port, &Play::Reach, &Play::End, &Play::LeavesOnce, &Play::Finds,
                 &Play::Tap, &Play::TapText, &Play::Write, &Play::PressBack, &Play::Colour, &Play::Hears>();

class Stories : public testing::TestWithParam<Circumstance>
{
protected:
    Stories()
    {
        // What every game keeps of the sample, and what these need of it.
        for (const char *part :
             {"Lua/Init.lua", "Lua/Framework", "Resources", "misc", "audio/bell.ogg", "Assets/GameResources/Material",
              "Assets/GameResources/Shaders", "Assets/GameResources/Shadows", "Assets/GameResources/others",
              "Assets/GameResources/MediaPlayer", "Assets/GameResources/settings", "Assets/GameResources/UI/Material"})
        {
            fs::create_directories((mContent / part).parent_path());
            fs::copy(Source("content/") + part, mContent / part, fs::copy_options::recursive);
        }
        // Without an option to overwrite, fs::copy throws when a file already exists, so no story
        // file may have the path of one copied above.
        fs::copy(Source("tests/client/app/stories"), mContent, fs::copy_options::recursive);
        fs::create_directory(mContent / "movie");
        Film().Write(mContent / "movie/film.mp4");
        fs::create_directory(mContent / "sqlite");
        sqlite3 *ships = nullptr;
        sqlite3_open((mContent / "sqlite/ships.db").c_str(), &ships);
        // The story "database" ends with these: three ships, the last of them the Tern.
        sqlite3_exec(ships, "CREATE TABLE ship (name TEXT); INSERT INTO ship VALUES ('Ada'), ('Gull'), ('Tern')",
                     nullptr, nullptr, nullptr);
        sqlite3_close(ships);
        // Rewrites Resources/start.scene, so it has to follow the copying.
        if (GetParam().HasOlderHost) TakeOlderHost(mContent);
    }
    ~Stories() override { unsetenv("VESPER_SDK"); }

    std::string Run(const std::string &aProgram, std::vector<std::string> aArguments) const
    {
        if (aProgram == "pack" && *GetParam().Mark) aArguments.push_back(GetParam().Mark);
        const Outcome outcome = RunProgram(aProgram, aArguments);
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
        return outcome.Output;
    }
    void Pack(const std::string &aVersion) const
    {
        // The version is part of the content and has to be written before packing. Both versions
        // go to the same mPackage.
        Files::Write(mContent / "package.json", R"({ "version": ")" + aVersion + R"(" })");
        Run("pack", {mContent, mPackage});
    }
    /// Gives what the platform has to answer.
    std::string Publish() const
    {
        const std::string answer = Run("publish", {mPackage, mUpdates});
        // Further files come from where they always do.
        const std::string settings = Files::ReadText(Source("sdk/settings.json"));
        // Cuts the block of hosts out of the settings. The end is found at " } } }]", and the 2
        // added takes in its first space and brace, which close the block.
        const size_t hosts = settings.find("\"cdn_info\": {"), end = settings.find(" } } }]", hosts);
        // Puts that block before the key "errornu", which $& then repeats. The settings serve as a
        // replacement pattern here, so a dollar sign in them would be read as a command.
        return std::regex_replace(answer.substr(answer.find("\"getVersionInfo\"")), std::regex("\"errornu\""),
                                  settings.substr(hosts, end + 2 - hosts) + ", $&");
    }

    const Folder mFolder;
    const fs::path mContent = mFolder / "content", mPackage = mFolder / "package", mUpdates = mFolder / "updates";
};
}

TEST_P(Stories, EndAsAnywhere)
{
    fs::create_directory(mUpdates);
    std::string answer;
    Pack("1.1.0");
    if (GetParam().IsUpdated)
    {
        // Publishing reads mPackage, so it has to happen before 1.0.0 is packed there.
        answer = Publish();
        // Taken out of the older package, so that the stories, ships, film and database can reach
        // the game only through the update to 1.1.0.
        for (const char *part : {"Lua/Story", "Assets/GameResources/Ships", "movie", "sqlite"})
            fs::remove_all(mContent / part);
        Pack("1.0.0");
    }
    if (GetParam().HasPacks) Run("assetpacks", {mPackage, mFolder / "packs"});
    // With packs, the device gets the package that assetpacks wrote, not the whole one.
    const Device device(GetParam().HasPacks ? mFolder / "packs/package" : mPackage, mUpdates, answer);
    setenv("VESPER_SDK", device.Platform().c_str(), 1);
    Console::Shown = ELine::WARNING;
    // Made before the game and kept until after the check below, which still asks it for the
    // story.
    const Play play(GetParam().Name);
    Game({.Package = device.Package(),
          .Data = device.Data(),
          .Headless = true,
          .Width = 128,
          .Height = 72,
          .Frames = 1'000'000})
        .Run();
    EXPECT_EQ(Play::Story(), "") << "it waited for all these frames";
}
// The names become part of the tests' names, so they have to be unique and made of letters, digits
// or underscores.
INSTANTIATE_TEST_SUITE_P(, Stories, testing::ValuesIn(CIRCUMSTANCES),
                         [](const auto &aInfo) { return aInfo.param.Name; });
