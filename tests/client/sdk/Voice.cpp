/*
 * Records, sends, fetches and plays voice messages through QuillMarkSDKManager, and measures the
 * sound that comes out. Requests go in from C++ or Lua; answers come back while TickVoice runs, as
 * calls of a Lua function that appends them to the global string heard. Next() takes them off it
 * one by one, so the tests check their order too. Settings and permissions are JSON files named by
 * two environment variables, and settings change only while the library isn't running.
 */
#include "client/ciphers/Secrets.h"
#include "client/lua/LuaGlobalState.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Json.h"
#include "engine/core/Preferences.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/HttpServer.h"
#include "tests/support/Threads.h"
#include "tests/support/WaitUntil.h"
#include "tests/support/Wave.h"

#include <cmath>
#include <complex>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <numbers>
#include <sys/resource.h>
#include <thread>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using SDK::QuillMarkSDKManager;

namespace
{
constexpr int32_t RATE = 48'000;
constexpr double SECONDS = 0.8;

/// First low, and then high.
double Song(double aTime) { return 0.4 * std::sin(2 * std::numbers::pi * (aTime < SECONDS / 2 ? 300 : 900) * aTime); }

// Skips 8 bytes from where "data" begins, the tag itself and the four bytes of its length, and
// takes the rest as 16-bit samples of one channel. An odd byte at the end is left out.
std::vector<float> ReadWave(const std::filesystem::path &aFile)
{
    const std::string file = Files::ReadText(aFile);
    std::vector<float> samples;
    for (size_t i = file.find("data") + 8; i + 1 < file.size(); i += 2)
    {
        int16_t sample = 0;
        std::memcpy(&sample, &file[i], sizeof sample);
        samples.push_back(float(sample) / 32'767);
    }
    return samples;
}

/// How much of a pitch there is between two moments, against the song.
double Loudness(const std::vector<float> &aSamples, double aPitch, double aBegin, double aEnd)
{
    const auto begin = size_t(aBegin * RATE), end = size_t(aEnd * RATE);
    // Too short a recording gives -1, which fails the lower bounds in ExpectSong(); its upper
    // bound alone would let it pass.
    if (end > aSamples.size()) return -1;
    std::complex<double> sum = 0;
    for (size_t i = begin; i < end; ++i)
        sum += std::polar(double(aSamples[i]), 2 * std::numbers::pi * aPitch * double(i) / RATE);
    // The sum is one term of a Fourier transform. A sine of amplitude 0.4 at this pitch adds up to
    // about 0.4 * n / 2 over n samples, so * 2 / n / 0.4 makes it 1, whatever its phase.
    return std::abs(sum) * 2 / double(end - begin) / 0.4;
}

void ExpectSong(const std::vector<float> &aHeard)
{
    // The windows stay 0.05 s away from the ends and from the change at 0.4 s. In 0.3 s there are
    // 90 waves of 300 Hz or 270 of 900 Hz, whole numbers, so neither pitch leaks into the other's
    // measure.
    EXPECT_GT(Loudness(aHeard, 300, 0.05, 0.35), 0.8);
    EXPECT_LT(Loudness(aHeard, 900, 0.05, 0.35), 0.1);
    EXPECT_GT(Loudness(aHeard, 900, 0.45, 0.75), 0.8);
}

/// The voice library between scripts that write down what they hear, a file for a microphone and one for loudspeakers.
class VoiceTest : public testing::Test
{
protected:
    using Manager = QuillMarkSDKManager;

    // LoadLua must be replaced before NewScripts(), which loads the script below through it. The
    // library isn't started here; a test's first request does that, and finds the files and
    // variables in place.
    VoiceTest()
    {
        Preferences::Open(mFolder / "preferences");
        Files::Write(mFolder / "song.wav", Wave(SECONDS, RATE, Song));
        setenv("VESPER_VOICE", (mFolder / "voice.json").c_str(), 1);
        setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);
        Permit("before");
        Set(Json::object());
        Folders::Persistent = mFolder / "data";
        // The name is ignored, so Init.lua stands for this script. It writes an answer as its
        // number, its JSON and a line break, the form that Next() takes apart.
        LuaGlobalState::LoadLua = [](const std::string &) -> std::optional<Bytes>
        {
            constexpr std::string_view SCRIPT = R"lua(
                heard = ""
                Voice = SDK.QuillMarkSDKManager
                PlatformWrapper = { OnVoiceCallBack = function(self, type, json)
                    assert(self == PlatformWrapper)
                    heard = heard .. type .. json .. "\n"
                end })lua";
            return Bytes(SCRIPT.begin(), SCRIPT.end());
        };
        NewScripts();
    }
    // Ends the library while the scripts are still there, as its answers are calls into Lua.
    // mFolder is a member, so it goes only after this body.
    ~VoiceTest() override
    {
        Manager::QuitVoice();
        Manager::TickVoice();
        EXPECT_FALSE(Manager::CheckVoiceInit());
        LuaGlobalState::Instance().Destroy();
        Preferences::Open({}); // nothing is written to the folder any more
        unsetenv("VESPER_SDK");
        unsetenv("VESPER_VOICE");
    }

    // Begins with the defaults at each call, so what an earlier call changed is undone unless it
    // is given again.
    void Set(const Json &aSettings) const
    {
        Json settings = {{"server", mFolder / "server"},
                         {"microphone", mFolder / "song.wav"},
                         {"loudspeakers", mFolder / "heard.wav"}};
        settings.update(aSettings);
        Files::Write(mFolder / "voice.json", settings.dump());
    }
    void Permit(const char *aAnswer) const
    {
        Files::Write(mFolder / "sdk.json",
                     Json{{"permissions", {{"android.permission.RECORD_AUDIO", aAnswer}}}}.dump());
    }
    static void Run(const std::string &aScript) { LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test"); }
    static void NewScripts() { LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"}); }

    /// The next answer that scripts hear: its number, and its JSON.
    static std::pair<int32_t, Json> Next()
    {
        LuaTable globals = LuaGlobalState::Globals();
        std::string heard;
        // TickVoice runs while this waits, for answers arrive by it. Several may have come by
        // then, so only the first line is cut off: of 0{...} and 5{...}, the second stays for the
        // next call. The number is a single digit.
        WaitUntil([&] { return !(heard = globals.Get<std::string>("heard")).empty(); }, &Manager::TickVoice);
        const size_t end = heard.find('\n');
        globals.Set("heard", heard.substr(end + 1));
        return {heard[0] - '0', ParseJson(heard.substr(1, end - 1))};
    }
    /// The same, which must be of that number and code.
    static Json Expect(int32_t aType, int32_t aCode = 0)
    {
        const auto [type, json] = Next();
        EXPECT_EQ(type, aType) << json;
        EXPECT_EQ(json["code"], aCode) << json;
        return json;
    }
    /// Records for that long at least.
    static Json Record(double aSeconds = SECONDS)
    {
        Manager::StartRecord();
        auto [type, json] = Next();
        // If this request has started the library, answer 0 comes before answer 1.
        if (type == 0) std::tie(type, json) = Next();
        EXPECT_EQ(type, 1) << json;
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(aSeconds);
        while (std::chrono::steady_clock::now() < end) std::this_thread::yield();
        Manager::StopRecord();
        std::tie(type, json) = Next();
        EXPECT_EQ(type, 2) << json;
        return json;
    }

    const Folder mFolder;
};
}

TEST_F(VoiceTest, BringsAMessageFromTheMicrophoneToOtherLoudspeakers)
{
    std::string sent, account;
    // A POST keeps the message and returns an address for it; other requests return what was kept.
    // The handler refers to the server under construction, but runs only when a request comes,
    // later in the loop.
    const HttpServer server(
        [&](const HttpServer::Request &aRequest)
        {
            if (aRequest.Method != "POST") return HttpServer::Answer(sent);
            sent = aRequest.Body;
            account = aRequest.Headers.at("authorization") + aRequest.Headers.at("player");
            return HttpServer::Answer(R"({"url": ")" + server.Address("/clips/1") + "\"}");
        });
    Manager::m_pid = "10001";
    for (const std::string &place : {std::string(mFolder / "server"), server.Address("/voices")})
    {
        Set({{"server", place}});
        const Json recorded = Record();
        ASSERT_EQ(recorded["code"], 0) << recorded;
        EXPECT_GE(recorded["seconds"], SECONDS);
        const std::string url = recorded["url"], path = recorded["path"];
        EXPECT_TRUE(path.starts_with(std::string(mFolder / "data/qmvoice/"))) << path;
        // As 16-bit samples, 0.8 s would take 76,800 bytes, so the file must be compressed.
        EXPECT_LT(std::filesystem::file_size(path), 8000u);
        // Without the local file, the sound has to come back from the server, be it a folder or an
        // address.
        std::filesystem::remove(path);

        Manager::DownloadVoice(url);
        const Json fetched = Expect(4);
        EXPECT_EQ(fetched["url"], url);
        Manager::PlayVoice(fetched["path"]);
        EXPECT_EQ(Expect(5)["path"], fetched["path"]);

        ExpectSong(ReadWave(mFolder / "heard.wav"));
        Manager::QuitVoice();
    }
    EXPECT_TRUE(sent.starts_with("OggS"));
    EXPECT_TRUE(account.starts_with("Basic ") && account.ends_with("10001")) << account;
}

TEST_F(VoiceTest, WorksWithTheSystemsSound)
{
    // The system's sound comes from a file and goes to one, without a header and at its own pace.
    constexpr size_t HEADER = 44;
    const Bytes song = Wave<float>(SECONDS, RATE, Song);
    Files::Write(mFolder / "in.raw", Bytes(song.begin() + HEADER, song.end()));
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILEIN", (mFolder / "in.raw").c_str(), 1);
    setenv("SDL_DISKAUDIOFILE", (mFolder / "out.raw").c_str(), 1);
    Set({{"microphone", ""}, {"loudspeakers", ""}});
    const Json recorded = Record(SECONDS * 2);
    ASSERT_EQ(recorded["code"], 0) << recorded;
    Manager::PlayVoice(recorded["path"]);
    Expect(5);
    Manager::QuitVoice();
    unsetenv("SDL_AUDIODRIVER");

    const std::string out = Files::ReadText(mFolder / "out.raw");
    std::vector<float> heard(out.size() / sizeof(float));
    std::memcpy(heard.data(), out.data(), heard.size() * sizeof(float));
    // ExpectSong() measures at fixed moments, so the silence before the song has to go. The song
    // passes 0.05 four samples after its start, so hardly anything is lost. If there is only
    // silence, nothing remains and Loudness() gives -1.
    heard.erase(heard.begin(), std::ranges::find_if(heard, [](float aSample) { return std::abs(aSample) > 0.05; }));
    ExpectSong(heard);
}

TEST_F(VoiceTest, KeepsRequestsUntilItIsReady)
{
    Run("Voice.StopRecord() Voice.OnApplicationPause() Voice.PlayVoice() Voice:DownloadVoice(nil)"); // none is kept
    EXPECT_FALSE(Manager::CheckVoiceInit());
    // The requests wait in their order while the library starts, which takes ticks: hence not
    // ready here, and then 0 followed by 5, 4 and 1.
    Run("Voice.PlayVoice('no file') Voice:DownloadVoice('voice:1') Voice.StartRecord()");
    EXPECT_FALSE(Manager::CheckVoiceInit());
    Expect(0);
    EXPECT_TRUE(Manager::CheckVoiceInit());
    Expect(5, 2006);
    Expect(4, 2006);
    Expect(1);
    Run("Voice.StartRecord() Voice.CancelRecord() Voice.CancelRecord() Voice.StopRecord() Voice.StopPlay()");
    Expect(3);
    // The 9 is a mark. Had one of the calls with nothing to stop been answered, Next() would
    // return that answer instead.
    Run("Voice.OnVoiceCallBack(9, '{}')");
    EXPECT_EQ(Next().first, 9) << "nothing was told of what there was nothing to stop for";

    // StartRecord still waits when answer 0 comes, and the quit inside that answer drops it, while
    // PlayVoice(12) comes after the quit and is answered. The error at the end of an answer must
    // not keep the next from coming.
    Run(R"lua(
        local hear = PlatformWrapper.OnVoiceCallBack
        function PlatformWrapper:OnVoiceCallBack(type, json)
            hear(self, type, json)
            Voice.QuitVoice() -- in the middle of an answer
            if type == 0 then Voice.PlayVoice(12) end
            error("a slip")
        end
        Voice.QuitVoice()
        assert(not pcall(Voice.PlayVoice, {}))
        Voice.StartRecord())lua");
    const ExpectedLine line("a slip");
    Expect(0);
    Expect(5, 2006); // only what it wanted after that
    EXPECT_FALSE(Manager::CheckVoiceInit());
}

TEST_F(VoiceTest, TellsEachRefusalOnce)
{
    std::string status = "200 OK", answer = "no JSON";
    const HttpServer server([&](const HttpServer::Request &) { return HttpServer::Answer(answer, status); });
    const std::string clip = server.Address("/clip"), song = mFolder / "song.wav";
    Files::Write(mFolder / "noise", "no sound at all");
    Manager::PlayVoice(song);
    Expect(0);
    Expect(5);
    // After the refusal it asks for a file that isn't there. If that answer comes next, with its
    // own path, the refusal was told once and not twice.
    const auto expectOnly = [&](int32_t aType, int32_t aCode)
    {
        EXPECT_NE(Expect(aType, aCode)["reason"], "");
        Manager::PlayVoice("no file");
        EXPECT_EQ(Expect(5, 2006)["path"], "no file");
    };
    const auto restart = [&](const Json &aSettings)
    {
        Manager::QuitVoice();
        Set(aSettings);
        Manager::PlayVoice("no file");
        Expect(0);
        Expect(5, 2006);
    };

    Manager::PlayVoice(mFolder / "noise");
    expectOnly(5, 2007);
    Files::Write(mFolder / "slow.wav", Wave(4, 1, Song)); // each of its samples would become 48,000
    Manager::PlayVoice(mFolder / "slow.wav");
    expectOnly(5, 2007);
    Manager::PlayVoice(std::string(5000, 'x'));
    expectOnly(5, 2006);
    EXPECT_EQ(Record(0)["code"], 2003);

    Manager::StartRecord();
    Expect(1);
    Manager::PlayVoice(song);
    Expect(5, 2008);
    Manager::CancelRecord();
    Expect(3);

    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    // Only the soft limit changes, for a lowered hard one could not simply be raised again.
    // Writing past 100 bytes sends SIGXFSZ, which would end the program; ignored, it lets the
    // write fail with an error instead.
    const rlimit full{100, limit.rlim_max}; // as on a device with no more room than that
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const Json unkept = Record();
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_EQ(unkept["code"], 2004) << unkept;
    EXPECT_TRUE(std::filesystem::is_empty(mFolder / "data/qmvoice")) << "nothing half written stays";

    restart({{"microphone", mFolder / "none.wav"}});
    Manager::StartRecord();
    expectOnly(1, 2002);

    restart({{"server", server.Address()}});
    struct Case
    {
        const char *Status, *Answer;
        int32_t Sending, Fetching;
    };
    // One answer serves both ways: as the reply to a recording it must be JSON with an address on
    // this server, as a clip it must be sound. So the address elsewhere gives 2005 and 2007, while
    // a status such as 403 gives one code for both.
    for (const auto &[line, text, sending, fetching] : {
             Case{"200 OK", "no JSON", 2005, 2007},
             Case{"200 OK", R"({"url": "http://elsewhere.example/"})", 2005, 2007},
             Case{"403 Forbidden", "", 2001, 2001},
             Case{"404 Not Found", "", 2006, 2006},
             Case{"500 Internal Server Error", "", 2005, 2005},
         })
    {
        status = line;
        answer = text;
        const Json unsent = Record(0.6);
        EXPECT_EQ(unsent["code"], sending) << line;
        EXPECT_TRUE(std::filesystem::exists(unsent.value("path", ""))) << "it can still be heard here";
        Manager::DownloadVoice(clip);
        expectOnly(4, fetching);
    }
    const std::string whole = Files::ReadText(Source("voice/messages/5ea5ca9e"));
    status = "200 OK";
    answer = whole.substr(0, whole.size() / 2);
    Manager::DownloadVoice(clip);
    expectOnly(4, 2007);
    // Not an address of the set server, so it is 2006. The one below belongs to the set server,
    // which can't be reached, and that is 2005.
    Manager::DownloadVoice("http://elsewhere.example/clip");
    expectOnly(4, 2006);
    restart({{"server", "http://127.0.0.1:1/"}});
    Manager::DownloadVoice("http://127.0.0.1:1/clip");
    expectOnly(4, 2005);

    Permit("refused");
    Manager::StartRecord();
    EXPECT_EQ(Next(), std::pair(1, ParseJson(R"({"code":2019})")));
    Permit("granted");
    Manager::StartRecord(); // it asks, and the player presses once more
    // Its answer comes next, which shows that the first press got none.
    Manager::PlayVoice("no file");
    Expect(5, 2006);
    Manager::StartRecord();
    Expect(1);

    Manager::QuitVoice();
    // With this key the start fails, but the song's request outlives that. Once the key is back,
    // the next request starts the library again, the song begins, and that request ends it with 6
    // before its own 5.
    const std::string key = std::exchange(Quillmark::Secrets::VoiceAppKey, "short");
    const ExpectedLine line("语音SDK类型0回调数据错误,错误号:2001");
    Manager::PlayVoice(song);
    Expect(0, 2001);
    Quillmark::Secrets::VoiceAppKey = key;
    Manager::PlayVoice("no file");
    Expect(0);
    Expect(6); // the song has waited, and makes room at once
    Expect(5, 2006);
}

TEST_F(VoiceTest, EndsRecordingsThatAreTooLong)
{
    Set({{"longest", 0.6}});
    Manager::StartRecord();
    Expect(0);
    Expect(1);
    EXPECT_EQ(Expect(2)["seconds"], 0.6);
}

TEST_F(VoiceTest, HoldsWhileTheAppIsAway)
{
    Run("Voice.PlayVoice('" + std::string(mFolder / "song.wav") + "')");
    Expect(0);
    Run("Voice.OnApplicationPause(true)");
    // 1.2 s are longer than the song's 0.8, so had it played on, answer 5 would have come.
    // Afterwards a long gap in the song would show in the fixed windows of ExpectSong().
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(SECONDS * 1.5);
    while (std::chrono::steady_clock::now() < end) Manager::TickVoice();
    Run("assert(heard == '') Voice.OnApplicationPause(false)");
    Expect(5);
    ExpectSong(ReadWave(mFolder / "heard.wav"));
}

TEST_F(VoiceTest, LeavesNothingToTheNextGame)
{
    std::thread([] {}).join(); // with the first one, a sanitizer begins its own
    const int before = CountThreads();
    for (int32_t i = 0; i < 200; ++i)
    {
        // The game ends while it begins, records, plays, sends or fetches, or has done so.
        Run("Voice.StartRecord() Voice.StopRecord()");
        // i % 4 tells how far it gets: 0 only asks, 1 waits for the start, 2 for the recording
        // too, and 3 goes on to stop and play.
        if (i % 4 > 0) Expect(0);
        if (i % 4 > 1) Expect(1);
        if (i % 4 > 2) Run("Voice.StopRecord() Voice.PlayVoice('no file')");
        NewScripts();
        Manager::QuitVoice();
        // In case 0 the quit falls into the start, whose thread may still be ending; otherwise the
        // threads must be gone when QuitVoice returns.
        EXPECT_TRUE(i % 4 == 0 || CountThreads() == before) << i;
        Manager::DownloadVoice("voice:");
        Expect(0);
        Expect(4, 2006);
        Manager::QuitVoice();
        Manager::TickVoice();
    }
    {
        const HttpServer silent([](const HttpServer::Request &) { return std::string(); });
        Set({{"server", silent.Address()}});
        Manager::DownloadVoice(silent.Address());
        Expect(0);
        const auto begin = std::chrono::steady_clock::now();
        Manager::QuitVoice();
        EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5)) << "it doesn't wait for servers";
    }
    Manager::StartRecord();
    Manager::QuitVoice(); // nobody waits for it any more
    while (CountThreads() > before) Manager::TickVoice();
    EXPECT_FALSE(Manager::CheckVoiceInit());
    Run("assert(heard == '')");
}

TEST_F(VoiceTest, EndsWithTheProgram)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // other tests have left threads
    const std::string address = "http://127.0.0.1:1/";
    Set({{"server", address}});
    const auto run = [&]
    {
        Manager::StartRecord();
        Expect(0);
        Expect(1);
        Manager::DownloadVoice(address);
        // This doesn't unwind the stack, so ~VoiceTest() and its QuitVoice don't run. The
        // program's own end has to cope with a recording and a download under way.
        std::exit(0); // as the platform does it
    };
    for (int32_t i = 0; i < 20; ++i) EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}
