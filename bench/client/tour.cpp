#include "client/app/Game.h"
#include "client/app/VesperApp.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "support/Frames.h"
#include "tests/client/app/Player.h"
#include "tools/pack/Pack.h"
#include "tools/pack/Publish.h"

#include <fstream>
#include <map>
#include <regex>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Vesper::VesperApp;

namespace
{
constexpr int TRIES = 3;

const std::filesystem::path folder =
    std::filesystem::temp_directory_path() / ("bench-tour-" + std::to_string(getpid()));

/// The longest frame from each stop of a player's way to the next, with all that belongs to it.
class Tour
{
public:
    Tour() { Frame::On(EPhase::ANIMATION, mNote); }
    ~Tour() { Frame::Off(EPhase::ANIMATION, mNote); }

    Player::Step Reach(const std::string &aStop)
    {
        return [=, this] { return mStops.emplace_back(aStop, 0), true; };
    }
    void Write() const
    {
        std::ofstream file(folder / "times", std::ios::app);
        for (const auto &[name, longest] : mStops) file << name << ' ' << longest * 1000 << '\n';
    }

private:
    /// What the last frame took, before the player does something in this one.
    void Note()
    {
        const double taken = FrameCost::Last.Work + FrameCost::Last.Presentation - mPause;
        if (!mStops.empty()) mStops.back().second = std::max(mStops.back().second, taken);
        FrameCost::IsTimed = true; // a restart ends it

        const double start = Time::Real();
        std::this_thread::sleep_for(std::chrono::duration<double>(1.0 / 60 - taken)); // as on a screen
        mPause = Time::Real() - start;
    }

    std::vector<std::pair<std::string, double>> mStops;
    double mPause = 0;
    const Delegate<void()> mNote = Bind(this, &Tour::Note);
};

Player::Step See(const std::string &aPath)
{
    return [=] { return Player::Find(aPath) != nullptr; };
}
bool Quit()
{
    Application::Quit();
    return true;
}

/// A captain's first evening, who needs no guide.
std::vector<Player::Step> Evening(Tour &aTour)
{
    const std::string sections = "Main/MainPage/obj_SectionRoot/";
    const Player::Step wait = Player::Wait(60);
    const auto run = [](const std::string &aScript) -> Player::Step
    { return [=] { return LuaGlobalState::Instance().LuaEnv()->Run(aScript, "tour"), true; }; };
    return {
        aTour.Reach("login"),
        [] { return Preferences::SetText("progress 10001", "{account={known={guide=true}}}"), true; },
        See("Main/LoginPage"),
        wait,
        aTour.Reach("story"),
        Player::SetSailAs("Ada"),
        See("Main/StoryPage"),
        Player::Wait(120), // it comes up slowly
        aTour.Reach("main"),
        Player::Click("Main/StoryPage/Skip"),
        See("Main/MainPage"),
        wait,
        aTour.Reach("captain"),
        Player::Click("Main/MainPage/Top/Portrait"),
        See("Plot/CaptainPage"),
        wait,
        Player::Click("Plot/CaptainPage/Panel/Close"),
        wait,
        aTour.Reach("town"),
        Player::Click("Main/MainPage/Bottom/Town"),
        wait,
        aTour.Reach("talk"),
        Player::Click(sections + "TownSection/Panel/Tabs/Talk"),
        See(sections + "TalkSection"),
        wait,
        aTour.Reach("quay"),
        Player::Click("Main/MainPage/Bottom/Quay"),
        See("Quay"),
        wait,
        aTour.Reach("postcard"),
        Player::Click(sections + "QuaySection/Camera"),
        See("Plot/PostcardPage"),
        wait,
        Player::Click("Plot/PostcardPage"),
        wait,
        aTour.Reach("chart"),
        Player::Click("Main/MainPage/Bottom/Chart"),
        See("Chart"),
        wait,
        aTour.Reach("battle"),
        run("require('Framework.Pages').open('BattlePage', require('Game.Sea').find(2), Quillmark.UI.EUILay.PLOT)"),
        See("Battle"),
        wait,
        Player::Click("Plot/BattlePage/All/Leave"),
        See("Plot/ChestPage"),
        aTour.Reach("chest"),
        wait,
        Player::Click("Plot/ChestPage/Panel/Take"),
        See("Plot/RankPage"),
        wait,
        Player::Click("Plot/RankPage/Panel/Leave"),
        wait,
        aTour.Reach("fleet"),
        Player::Click("Main/MainPage/Bottom/Fleet"),
        Player::Wait(300), // so long that what the chart alone needs may go
        aTour.Reach("chart_again"),
        Player::Click("Main/MainPage/Bottom/Chart"),
        See("Chart"),
        wait,
        aTour.Reach("restart"),
        [] { return VesperApp::Instance()->RestartGame(), true; },
        [] { return !Player::Find("Main/MainPage"); },
        See("Main/LoginPage"),
        wait,
        Quit,
    };
}

/// From the screen that looks for updates to the game.
std::vector<Player::Step> Update(Tour &aTour)
{
    return {See("ObbLayer"), aTour.Reach("update"), See("Main/LoginPage"), Player::Wait(120), Quit};
}

bool Play(std::vector<Player::Step> (&aSteps)(Tour &))
{
    const std::filesystem::path data = folder / "data";
    std::filesystem::remove_all(data);
    std::filesystem::create_directory(data);
    Game game({.Package = folder / "package", .Data = data, .Headless = true, .Frames = 10'000});
    Tour tour;
    const Player player(aSteps(tour));
    game.Run();
    if (player.IsDone()) tour.Write();
    return player.IsDone();
}

/// Has the package look for updates. The newest is what it holds.
void PublishPackage()
{
    const std::filesystem::path package = folder / "package", updates = folder / "updates";
    Files::Write(package / "OBBCheck", "");
    const std::string list = Publish(package, updates / "").List;
    std::filesystem::rename(updates, package / "updates"); // the client reads files from its own folders only
    const std::string answer = R"("getVersionInfo": [{ "type": 5, "tells": { "errornu": "0", "static_url": "file://)" +
                               package.string() + R"(", "script": { "path": "updates", "file": ")" + list +
                               R"(" } } }],)";
    const std::string settings = Files::ReadText(std::filesystem::path(SAMPLE_CONTENT) / "../sdk/settings.json");
    Files::Write(folder / "sdk.json",
                 std::regex_replace(settings, std::regex("\"getVersionInfo\": \\[.*\\],"), answer));
}

/// In a process of its own, since the first time is what counts.
bool RunAlone(const std::function<bool()> &aWork)
{
    const pid_t process = fork();
    if (process == 0) std::exit(aWork() ? EXIT_SUCCESS : EXIT_FAILURE);
    int status = 0;
    waitpid(process, &status, 0);
    return status == 0;
}
}

/// The longest frame of each stop on a tour of the sample game. It is our own code's alone, as on a first start;
/// GALLIUM_NOOP=false has the card take part, and MESA_SHADER_CACHE_DISABLE=false is a later start.
int main()
{
    Console::Shown = ELine::WARNING;
    setenv("GALLIUM_NOOP", "true", 0);
    setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
    std::filesystem::create_directory(folder);
    bool isDone = RunAlone([] { return Pack(SAMPLE_CONTENT, folder / "package").IsNew; });
    for (int i = 0; i < TRIES; ++i) isDone &= RunAlone([] { return Play(Evening); });
    isDone &= RunAlone([] { return PublishPackage(), true; });
    setenv("VESPER_SDK", (folder / "sdk.json").c_str(), 1);
    for (int i = 0; i < TRIES; ++i) isDone &= RunAlone([] { return Play(Update); });

    std::vector<std::string> names;
    std::map<std::string, std::vector<double>> times;
    std::ifstream file(folder / "times");
    double longest = 0;
    for (std::string name; file >> name >> longest;)
    {
        if (times[name].empty()) names.push_back(name);
        times[name].push_back(longest);
    }
    for (const std::string &name : names) std::printf("tour_%s client %.1f ms\n", name.c_str(), Median(times[name]));
    std::filesystem::remove_all(folder);
    return isDone ? EXIT_SUCCESS : EXIT_FAILURE;
}
