/*
 * Uploads logs to a small HTTP server inside the test and compares the requests it receives. The
 * fixture writes files to a temporary Log folder and points the static settings of Log and
 * LogUpload at itself. Requests arrive through the server's handler under Mutex, while the test
 * keeps running MainThread until the answer or the expected number of requests is there. Other
 * tests cover the refusals, lines from the native library and lines logged just before an upload.
 */
#include "client/core/LogUpload.h"

#include "client/core/LocalTime.h"
#include "client/core/LogFile.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Json.h"
#include "engine/core/Library.h"
#include "engine/core/MainThread.h"
#include "engine/lua/LuaEnvironment.h"
#include "native/Native.h"

#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/HttpServer.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Engine;
using namespace Quillmark::Framework;

namespace
{
// Names a backup by local time: Backup(2) carries the time two minutes before now, so the files
// stay recent or old whenever the test runs.
std::string Backup(int aMinutesAgo)
{
    return "game_backup_" + LocalTime("%Y.%m.%d-%H.%M.%S", std::time(nullptr) - aMinutesAgo * 60) + ".log.wf";
}
}

class LogUploads : public testing::Test
{
protected:
    void SetUp() override
    {
        Folders::Persistent = Place / "2020.01.01-00.00.00"; // only the names of files count
        Log::LogServerUrl = Server.Address("/logs");
        Log::VersionType = "test";
        LogUpload::PackageVersion = [] { return std::string("1.2 船"); };
        LogUpload::HasConsole = [] { return true; };
        Console::OnLine += Note;
    }
    void TearDown() override
    {
        // The listener captures the fixture, so it must go before the fixture does. The version
        // and console hooks capture nothing and may stay.
        Console::OnLine -= Note;
        Folders::Persistent.clear();
        Log::LogServerUrl.clear();
    }

    void Write(const std::string &aName, const std::string &aText) const
    {
        Files::Write(Folders::Persistent / "Log" / aName, aText);
    }
    // Waits without a limit, so ask only for requests that are sure to come. Run is called outside
    // the lock, because the handler needs the mutex to record a request and answer it.
    void WaitFor(size_t aRequests)
    {
        for (size_t count = 0; count < aRequests;)
        {
            MainThread::Run();
            const std::lock_guard lock(Mutex);
            count = Requests.size();
        }
    }
    /// Whether it failed.
    static bool Upload(bool aOnlyLastFile)
    {
        // Empty until the callback has run, which tells "no answer yet" from "did not fail". The
        // callback writes to this local by reference, so the function must not return earlier.
        std::optional<bool> failed;
        Log::UploadLogFile([&](bool aFailed) { failed = aFailed; }, aOnlyLastFile);
        while (!failed) MainThread::Run();
        return *failed;
    }

    const Folder Place;
    std::string Lines;
    const Delegate<void(const std::string &, const std::string &, ELine)> Note =
        [this](const std::string &aText, const std::string &, ELine) { Lines += aText + "\n"; };

    std::mutex Mutex; // of the requests
    std::vector<HttpServer::Request> Requests;
    std::string Status = "200 OK";
    // Declared last, so it is built after the mutex, the list and the status that its handler
    // uses, and destroyed before them.
    const HttpServer Server{[this](const HttpServer::Request &aRequest)
                            {
                                const std::lock_guard lock(Mutex);
                                Requests.push_back(aRequest);
                                return HttpServer::Answer("", Status);
                            }};
};

TEST_F(LogUploads, SendTheFormThatTheServerKnows)
{
    // The length is given because the text has a zero byte inside. With \xFF and a line break it
    // shows that file contents are sent byte for byte.
    const std::string battle("a\0\xFF\r\n", 5), recent = Backup(2);
    Write("game.log", "this run\n");
    Write(recent, "the last run\n");
    // Expected in neither request, like the empty record and the notes; the backup of two minutes
    // ago is sent only when more than the last file is asked for.
    Write(Backup(60), "long ago\n");
    Write("record_battle_3.txt", battle);
    Write("record_battle_\"船.txt", "b");
    Write("record_battle_empty.txt", "");
    Write("notes.txt", "no log");

    for (const bool onlyLastFile : {true, false})
    {
        EXPECT_FALSE(Upload(onlyLastFile));
        const HttpServer::Request &request = Requests.back();
        EXPECT_EQ(request.Method + " " + request.Path, "POST /logs/logfile");

        const std::string type = "multipart/form-data; boundary=", &header = request.Headers.at("content-type");
        ASSERT_TRUE(header.starts_with(type));
        const std::string boundary = header.substr(type.size()), line = "--" + boundary + "\r\n";
        EXPECT_EQ(boundary.find_first_not_of("0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"),
                  std::string::npos);

        // The first braces of the body belong to the device record, which comes first and has no
        // nested objects.
        const size_t from = request.Body.find('{'), to = request.Body.find('}') + 1;
        const std::string device = request.Body.substr(from, to - from);
        // The 15 is the length of filename="game_, so the stamp starts at the 2 of the year. That
        // 2 also keeps the search from stopping at game_backup_.
        const size_t stampAt = request.Body.find("filename=\"game_2") + 15;
        const std::string stamp = request.Body.substr(stampAt, 19), text = "Content-Type: text/plain\r\n\r\n";
        // Text comparison orders these stamps by time, as their fields have fixed widths and run
        // from year to second.
        EXPECT_LE(stamp, LocalTime("%Y.%m.%d-%H.%M.%S"));
        const auto file = [&](const std::string &aName, const std::string &aContent)
        {
            return "Content-Disposition: form-data; name=file; filename=\"" + aName + "\"\r\n" + text + aContent +
                   "\r\n" + line;
        };
        // Each part ends with the boundary line that opens the next, so the body ends with such a
        // line too. In the file name the quote and 船 each become one question mark, and since a
        // quote sorts before 3, that record comes first.
        EXPECT_EQ(request.Body, line + "Content-Disposition: form-data; name=deviceInfo\r\n" + text + device + "\r\n" +
                                    line + file("game_" + stamp + ".log", "this run\n") +
                                    (onlyLastFile ? "" : file(recent, "the last run\n")) +
                                    file("record_battle_??.txt", "b") + file("record_battle_3.txt", battle));

        const Json record = ParseJson(device);
        std::string members;
        // Spells out the members in order and marks with ? a value that isn't a string, so one
        // comparison checks names, order and types.
        for (const auto &[name, value] : record.items()) members += name + (value.is_string() ? " " : "? ");
        EXPECT_EQ(members, "DeviceName DeviceType DeviceModel DeviceOS Identifier RamSize GRamSize Ip GameVersion ");
        EXPECT_EQ(record["GameVersion"], "test_1.2 ?");
    }
    EXPECT_NE(Lines.find("upload done. files:{"), std::string::npos);
}

TEST_F(LogUploads, TellWhenTheyFail)
{
    Status = "500 Sorry";
    const ExpectedLine line("upload failed:url:" + Server.Address("/logs/logfile") + " code:500 err:");
    EXPECT_TRUE(Upload(true));
}

TEST_F(LogUploads, SendReports)
{
    Write("game.log", "this run\n");
    // The first 15 characters go into the stamp: 船 has three bytes and the 14 digits follow, which
    // makes 17. The rest is the message, where the invalid byte \xFF becomes U+FFFD.
    Log::UploadLog("unused", "船12345678901234船\xFF \"told\"");
    WaitFor(2);
    // The file and the message may arrive in either order; sorted by path, logfile comes before
    // logmsg.
    std::ranges::sort(Requests, {}, &HttpServer::Request::Path);
    EXPECT_EQ(Requests[0].Path, "/logs/logfile");
    EXPECT_EQ(Requests[1].Path, "/logs/logmsg");
    EXPECT_EQ(Requests[1].Headers["content-type"], "application/json");
    const Json report = ParseJson(Requests[1].Body);
    EXPECT_EQ(report["logStr"], "船\uFFFD \"told\"");
    EXPECT_EQ(report["stamp"].get<std::string>().size(), 17u);
    // The device record is JSON text within the JSON, so it is parsed a second time.
    EXPECT_TRUE(ParseJson(report["deviceInfo"].get<std::string>()).contains("Identifier"));
    EXPECT_TRUE(Requests[1].Body.starts_with("{\"stamp\":\""));
}

TEST_F(LogUploads, GoNowhereWithoutAServerOrAConsole)
{
    LogUpload::HasConsole = [] { return false; };
    Log::UploadLog("", "a report");
    EXPECT_EQ(Lines, "UtilsConsole not init.\n");

    Log::LogServerUrl.clear();
    Lines.clear();
    LuaEnvironment().Run("Quillmark.Framework.Log.LuaSendLogFile()", "test");
    Log::UploadLog("", "a report");
    const std::string nothing = "upload nothing, logServerUrl is empty.\n";
    // HasConsole still gives false, but its message is absent: the address is checked first. The
    // script's call adds the heading, and both calls report the empty address.
    EXPECT_EQ(Lines, "UploadLogFile ----------------------\n" + nothing + nothing);
    EXPECT_TRUE(Requests.empty());
}

TEST_F(LogUploads, TakeInTheNativeLibrarysLines)
{
    Folders::Persistent.clear(); // no log file
    Log::InitNativeLog(Log::LogLevel::Warn);
    EXPECT_EQ(Log::NativeLogLevel, Log::LogLevel::Warn);

    Lines.clear();
    const ExpectedLine warning("][Warning]2"), error("][Fatal]3");
    // Levels 1, 2 and 3 become Info, Warning and Fatal, while 0 and 4 give no line. Level 1 is
    // heard although the native level is Warn, so this function doesn't filter by it.
    for (int32_t level = 0; level < 5; ++level) LogUpload::LogFuncForNative(level, std::to_string(level).c_str());
    EXPECT_NE(Lines.find("][Info]1\n"), std::string::npos);
    EXPECT_EQ(Lines.find("]0"), std::string::npos);
    EXPECT_EQ(Lines.find("]4"), std::string::npos);

    const ExpectedLine own("[Warning]data of this length can't be enciphered");
    int32_t length = 0;
    // A length of -1 makes the library itself complain, which shows that its lines really arrive
    // through the function set by InitNativeLog.
    Entry<decltype(Encrypt_Coding)>{"native", "Encrypt_Coding"}(nullptr, -1, &length);
}

TEST_F(LogUploads, HaveTheLatestLinesToo)
{
    LogFile::Start();
    Log::Info("just now");
    // Nothing waits between logging and uploading, so a line still on its way to the log file has
    // to reach it before the file is read.
    EXPECT_FALSE(Upload(true));
    EXPECT_NE(Requests.back().Body.find("just now"), std::string::npos);
}
