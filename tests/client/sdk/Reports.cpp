#include "client/sdk/DNSReportSender.h"
#include "client/sdk/Diagnostics.h"
#include "client/sdk/Platform.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/core/MainThread.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/HttpServer.h"

#include <arpa/inet.h>
#include <condition_variable>
#include <gtest/gtest.h>
#include <mutex>
#include <regex>
#include <set>
#include <thread>
#include <unistd.h>

using namespace Engine;

namespace
{
/// Sends back each datagram that it gets, by IPv4 and IPv6.
class Echo
{
public:
    Echo()
    {
        sockaddr_in6 address{};
        address.sin6_family = AF_INET6;
        socklen_t size = sizeof address;
        const int no = 0;
        setsockopt(mSocket, IPPROTO_IPV6, IPV6_V6ONLY, &no, sizeof no);
        EXPECT_EQ(bind(mSocket, reinterpret_cast<sockaddr *>(&address), size), 0);
        getsockname(mSocket, reinterpret_cast<sockaddr *>(&address), &size);
        mPort = ntohs(address.sin6_port);
        mThread = std::thread(&Echo::Run, this);
    }
    ~Echo()
    {
        shutdown(mSocket, SHUT_RDWR);
        mThread.join();
        close(mSocket);
    }

    std::string Port() const { return std::to_string(mPort); }
    void WaitForOne() const { mHeard.wait(0); }

private:
    void Run()
    {
        char datagram[100];
        sockaddr_in6 from{};
        for (socklen_t size = sizeof from;; size = sizeof from)
        {
            const ssize_t length =
                recvfrom(mSocket, datagram, sizeof datagram, 0, reinterpret_cast<sockaddr *>(&from), &size);
            if (length <= 0) return;
            ++mHeard;
            mHeard.notify_all();
            sendto(mSocket, datagram, size_t(length), 0, reinterpret_cast<sockaddr *>(&from), size);
        }
    }

    const int mSocket = socket(AF_INET6, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    int mPort = 0;
    std::atomic<int32_t> mHeard = 0;
    std::thread mThread;
};

/// The publisher's server, which keeps what it is sent, on a platform with a device that has no carrier.
class ReportsTest : public testing::Test
{
protected:
    ReportsTest()
    {
        setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);
        Files::Write(mFolder / "sdk.json", R"({ "results": { "getUUID": "u-1", "getOS": "linux", "getGN": "ship & sea",
            "getSDKVersion": "1.2", "getDeviceInfo": { "Network": "wifi", "SystemVersion": "12", "AppVersion": "2.0",
            "PackageName": "vesper", "Model": "Boat", "DeviceType": 0, "LibraryArch": "x64" } } })");
        Platform::InitSDK("", [](int32_t, const std::string &) {});
        DNSReportSender::SetTraceID("TRACE");
    }
    ~ReportsTest() override
    {
        Platform::OnApplicationQuit();
        DNSReportSender::SetTraceID("");
        unsetenv("VESPER_SDK");
    }

    /// The lines of the next post, with 0 as their time.
    std::vector<std::string> NextPost(const std::string &aAction)
    {
        std::unique_lock lock(mMutex);
        mNews.wait(lock, [this] { return !mPosts.empty(); });
        std::string post = std::move(mPosts.front());
        mPosts.erase(mPosts.begin());
        lock.unlock();
        const std::string begin = "action=" + aAction + "&gn=ship+%26+sea&data=";
        EXPECT_TRUE(post.starts_with(begin)) << post;
        return Split(std::regex_replace(post.substr(begin.size()), std::regex("ctime%3D[0-9]{10}"), "ctime%3D0"));
    }
    static std::vector<std::string> Split(const std::string &aData)
    {
        const std::string border = "%2C%2C%2C%2C";
        std::vector<std::string> lines;
        for (size_t begin = 0; begin < aData.size();)
        {
            const size_t end = std::min(aData.find(border, begin), aData.size());
            lines.push_back(aData.substr(begin, end - begin));
            begin = end + border.size();
        }
        return lines;
    }
    /// A line as it is posted, of which the given part is already in that form.
    static std::string Line(const std::string &aPart)
    {
        return aPart + "%7C_%7Cnetwork%3Dwifi%7C_%7CcarrierName%3D%7C_%7CsdkVersion%3D1.2%7C_%7Cuuid%3Du-1"
                       "%7C_%7Cos%3Dlinux%7C_%7Cos_version%3D12%7C_%7Cctime%3D0%7C_%7Ctraceid%3DTRACE"
                       "%7C_%7CAppVersion%3D2.0%7C_%7CPackageName%3Dvesper%7C_%7CModel%3DBoat%7C_%7CDeviceType%3D0"
                       "%7C_%7CLibraryArch%3Dx64";
    }

    /// Begins to measure the way to hosts of which some are not there.
    void Ping(const Echo &aEcho, const std::string &aCount, const std::string &aInterval = "1") const
    {
        Platform::sdkCallBack(27, R"({ "doh_sw": { "enable": 0 }, "stay_sw": { "enable": 0 }, "ping_sw": { "enable": 1,
            "hosts": ["127.0.0.1", "no.such.host.invalid", "::1", ""], "port": )" +
                                      aEcho.Port() + R"(, "count": )" + aCount + R"(, "interval": )" + aInterval +
                                      R"(, "buffer": 2, "rep_interval": 0, "period": 0, "samprate": 1, )" + mAddress +
                                      "} }");
    }

    const Folder mFolder;
    std::mutex mMutex;
    std::condition_variable mNews;
    std::vector<std::string> mPosts;
    std::atomic<const char *> mStatus = "200 OK";
    HttpServer mServer{[this](const HttpServer::Request &aRequest)
                       {
                           EXPECT_EQ(aRequest.Method + aRequest.Path, "POST/logs/api/timing");
                           EXPECT_EQ(aRequest.Headers.at("content-type"), "application/x-www-form-urlencoded");
                           const std::lock_guard lock(mMutex);
                           mPosts.push_back(aRequest.Body);
                           mNews.notify_all();
                           return HttpServer::Answer("", mStatus.load());
                       }};
    const std::string mAddress = "\"reportUrl\": \"" + mServer.Address("/logs") + "\"";
};
}

TEST_F(ReportsTest, GoOutByTheBatch)
{
    DNSReportSender sender(DNSReportSender::ActionTiming);
    sender.paserWebInfo(R"({ "cdn_info": {)" + mAddress + R"(, "samprate": "2", "buffer": 3, "rep_interval": 9 } })");
    for (const char *line : {"a b", "", "ü/1", "c"}) sender.addLine(line);
    EXPECT_EQ(NextPost("timing"), (std::vector{Line("a+b"), Line("%C3%BC%2F1"), Line("c")}));

    mStatus = "500 Broken";
    for (const char *line : {"1", "2", "3"}) sender.addLine(line);
    EXPECT_EQ(NextPost("timing").size(), 3u);
    mStatus = "200 OK";
    for (const char *line : {"4", "5", "6"}) sender.addLine(line);
    EXPECT_EQ(NextPost("timing").front(), Line("4")) << "what the server didn't want is not sent again";

    // What can't be read changes nothing but what stands before it.
    for (const char *wrong : {"{}", "no JSON", R"({ "cdn_info": { "reportUrl": "http://[", "samprate": "2.5" } })"})
    {
        const ExpectedLine line("---paserWebInfo---Exception =");
        DNSReportSender(DNSReportSender::ActionTiming).paserWebInfo(wrong);
    }
    {
        const ExpectedLine line("no support type");
        DNSReportSender("other").paserWebInfo("{}");
    }
}

TEST_F(ReportsTest, TakeAShareOfTheLines)
{
    for (const int32_t rate : {-1, 0, 1, 2}) EXPECT_EQ(DNSReportSender::Draw(rate), 1) << rate;
    std::array<int32_t, 12> drawn{};
    for (int i = 0; i < 9000; ++i) ++drawn[size_t(DNSReportSender::Draw(10))];
    EXPECT_EQ(drawn[0] + drawn[10] + drawn[11], 0);
    for (size_t i = 1; i < 10; ++i) EXPECT_NEAR(drawn[i], 1000, 250) << i;
}

TEST_F(ReportsTest, ComeFromManyThreads)
{
    DNSReportSender sender(DNSReportSender::ActionDoh);
    const std::string settings = "{" + mAddress + R"(, "samprate": 1, "buffer": 10 })";
    sender.paserWebInfo(settings);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back(
            [&, i]
            {
                for (int j = 0; j < 100; ++j) sender.addLine(std::to_string(i * 100 + j));
                sender.paserWebInfo(settings);
            });
    for (std::thread &thread : threads) thread.join();
    std::set<std::string> lines;
    for (int i = 0; i < 40; ++i)
    {
        const std::vector<std::string> post = NextPost("doh");
        EXPECT_EQ(post.size(), 10u);
        lines.insert(post.begin(), post.end());
    }
    EXPECT_EQ(lines.size(), 400u);
}

TEST_F(ReportsTest, AreLostWhereNobodyAnswers)
{
    const HttpServer silent([](const HttpServer::Request &) { return ""; });
    DNSReportSender sender(DNSReportSender::ActionDoh);
    sender.paserWebInfo(R"({ "samprate": 1, "buffer": 1, "reportUrl": ")" + silent.Address() + "\" }");
    int32_t lost = 0;
    const Delegate<void(const std::string &, const std::string &, ELine)> count =
        [&](const std::string &aText, const std::string &, ELine)
    { lost += aText.find("doesn't answer") != aText.npos; };
    Console::OnLine += count;
    for (int i = 0; i < 60; ++i) sender.addLine("1");
    Console::OnLine -= count;
    EXPECT_EQ(lost, 10) << "or ever more connections would wait for it";
}

TEST_F(ReportsTest, WaitUntilTheyAreSwitchedOn)
{
    static bool isOn = false;
    if (std::exchange(isOn, true)) GTEST_SKIP() << "they stay on as long as the program";
    Platform::sdkCallBack(41, R"({ "report": "1" })");
    Platform::sdkCallBack(41, R"({ "nothing": 0 })");
    Platform::sdkCallBack(41, R"({ "report": "2" })");
    Diagnostics::addSceneReport(R"({ "scene": "main", "time": 30, "odd": [1] })");
    {
        const ExpectedLine missing("stay_sw: is missing"), odd("a report that has waited: report: is missing");
        Platform::sdkCallBack(27, R"({ "ping_sw": { "enable": 0 }, "doh_sw": { "enable": "1", "samprate": 1, )" +
                                      mAddress + R"(, "buffer": 3 } })");
    }
    Platform::sdkCallBack(41, R"({ "report": "3" })");
    EXPECT_EQ(NextPost("doh"), (std::vector{Line("1"), Line("2"), Line("3")}));

    Platform::sdkCallBack(27, R"({ "ping_sw": { "enable": 0 }, "doh_sw": { "enable": 1 }, "stay_sw": { "enable": 1,
        "samprate": 2, "buffer": 1, "rep_interval": 0, )" +
                                  mAddress + "} }");
    EXPECT_EQ(NextPost("staytime"), std::vector{Line("%7C_%7Cscene%3Dmain%7C_%7Ctime%3D30%7C_%7Codd%3D%5B1%5D")});
    const ExpectedLine none("report is null!"), broken("a report of how long players stay: ");
    Diagnostics::addSceneReport("");
    Diagnostics::addSceneReport("{");
}

TEST_F(ReportsTest, TellHowFarAwayHostsAre)
{
    Echo echo;
    const auto check = [&](const std::string &aTimes, const std::string &aAll)
    {
        std::vector<std::string> lines = NextPost("udping");
        for (std::string &line : lines) line = std::regex_replace(line, std::regex("%3D[0-9]+\\.[0-9]{3}%"), "%3Dms%");
        const std::string rest = "%7C_%7Csent%3D" + aTimes + "%7C_%7Creceived%3D" + aTimes +
                                 "%7C_%7Cmin%3Dms%7C_%7Cavg%3Dms%7C_%7Cmax%3Dms%7C_%7Ccount%3D" + aTimes +
                                 "%7C_%7Cret%3D" + aAll;
        EXPECT_EQ(lines, (std::vector{Line("host%3D127.0.0.1" + rest), Line("host%3D%3A%3A1" + rest)}));
    };
    Ping(echo, "3");
    check("3", "6");
    Ping(echo, "\"2\""); // no host is there twice
    check("2", "4");
}

TEST_F(ReportsTest, HoldUpNoEnd)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto leave = [&]
    {
        Echo echo;
        Ping(echo, "1000", "1000000");
        echo.WaitForOne();

        const int server = socket(AF_INET, SOCK_STREAM, 0); // never answers
        sockaddr_in address{};
        socklen_t size = sizeof address;
        listen(server, 1);
        getsockname(server, reinterpret_cast<sockaddr *>(&address), &size);
        DNSReportSender sender(DNSReportSender::ActionDoh);
        sender.paserWebInfo(R"({ "samprate": 1, "buffer": 1, "reportUrl": "http://127.0.0.1:)" +
                            std::to_string(ntohs(address.sin_port)) + "\" }");
        sender.addLine("1");
        char letter;
        read(accept(server, nullptr, nullptr), &letter, 1);
        Platform::OnApplicationQuit();
        std::exit(letter);
    };
    EXPECT_EXIT(leave(), testing::ExitedWithCode('P'), "");
}
