#include "client/sdk/DNSReportSender.h"
#include "client/sdk/Platform.h"
#include "engine/core/Files.h"
#include "engine/core/MainThread.h"
#include "support/Console.h"
#include "support/Folder.h"
#include "support/HttpServer.h"

#include <condition_variable>
#include <ctime>
#include <gtest/gtest.h>
#include <mutex>
#include <regex>

using namespace Engine;

namespace
{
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
        Platform::SetTraceID("TRACE");
    }
    ~ReportsTest() override
    {
        Platform::OnApplicationQuit();
        Platform::SetTraceID("");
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

    const Folder mFolder;
    std::mutex mMutex;
    std::condition_variable mNews;
    std::vector<std::string> mPosts;
    std::string mStatus = "200 OK";
    HttpServer mServer{[this](const HttpServer::Request &aRequest)
                       {
                           EXPECT_EQ(aRequest.Method + aRequest.Path, "POST/logs/api/timing");
                           EXPECT_EQ(aRequest.Headers.at("content-type"), "application/x-www-form-urlencoded");
                           const std::lock_guard lock(mMutex);
                           mPosts.push_back(aRequest.Body);
                           mNews.notify_all();
                           return HttpServer::Answer("", mStatus);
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
