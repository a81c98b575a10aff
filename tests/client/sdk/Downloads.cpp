/*
 * Runs the downloader against small HTTP servers and plain folders on this machine, both directly
 * and through the platform calls and Lua scripts that use it. A typical test puts content under
 * `site`, asks for it with a draft path and a final path, and runs frames until the callback has
 * told a result code. The fixture collects these results in one string, which tests compare and
 * then empty before they wait again. Slowed or faulty servers give the tests time to pause,
 * reorder, kill or dispose a download midway. Afterwards they look at the bytes, the requests
 * counted by the servers, and the files, folders and threads left behind.
 */
#include "client/lua/LuaGlobalState.h"
#include "client/sdk/Downloader.h"
#include "client/sdk/Platform.h"
#include "client/sdk/SDKLoom.h"
#include "engine/coding/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Json.h"
#include "engine/core/MainThread.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"
#include "tests/support/ContentServer.h"
#include "tests/support/Folder.h"
#include "tests/support/Threads.h"
#include "tests/support/WaitUntil.h"

#include <csignal>
#include <cstring>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <random>
#include <sys/resource.h>
#include <unistd.h>

using namespace Engine;
using Quillmark::Framework::OwnPlace;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
namespace fs = std::filesystem;
using namespace std::string_literals;

namespace
{
// The size is also the seed: the same size gives the same bytes again, and another size gives
// other content. Only whole groups of eight bytes are filled, so a size of 12 would leave its last
// four bytes zero.
std::string Noise(size_t aSize)
{
    std::mt19937_64 random(aSize);
    std::string noise(aSize, 0);
    for (size_t i = 0; i + 8 <= aSize; i += 8)
    {
        const uint64_t number = random();
        std::memcpy(noise.data() + i, &number, 8);
    }
    return noise;
}

/// What a server gives who breaks off after so many bytes of what it was asked for.
std::string Begun(const std::string &aContent, const HttpServer::Request &aRequest, size_t aCount)
{
    // The key is lower case here. `substr(6)` drops "bytes=" and `stoul` stops at the dash, so
    // "bytes=400000-" gives 400000.
    const auto range = aRequest.Headers.find("range");
    const bool isPart = range != aRequest.Headers.end();
    const size_t first = isPart ? std::stoul(range->second.substr(6)) : 0;
    const std::string size = std::to_string(aContent.size()), last = std::to_string(aContent.size() - 1);
    // The length promises all the rest though only `aCount` bytes follow, which is how the client
    // can tell that it was cut off. With 1000000 bytes of content asked for from 400000, it claims
    // 400000-999999/1000000 and a length of 600000. The ETag stays the same, so the parts can be
    // recognised as belonging together.
    return (isPart ? "HTTP/1.1 206 Partial Content\r\nContent-Range: bytes " + std::to_string(first) + "-" + last +
                         "/" + size + "\r\n"
                   : "HTTP/1.1 200 OK\r\n") +
           "ETag: \"1\"\r\nContent-Length: " + std::to_string(aContent.size() - first) + "\r\n\r\n" +
           aContent.substr(first, aCount);
}

// Each round of waiting runs a frame of 0.01. `mTold` is written by callbacks and read here
// without a lock, so the tests count on callbacks coming while these frames run.
void RunUntil(const std::function<bool()> &aIsDone)
{
    WaitUntil(aIsDone, [] { Frame::Run(0.01); });
}

class DownloadsTest : public testing::Test
{
protected:
    DownloadsTest()
    {
        fs::create_directories(mFolder / "site");
        Folders::Persistent = mFolder / "data";
        SDKLoom::Initialize();
    }
    // This body runs before `mTold` and `mFolder` are destroyed, so downloads end while the string
    // and the folder they may still use exist. Downloaders local to a test are gone even earlier.
    ~DownloadsTest() override
    {
        Platform::EndDownloads();
        Scene::EndAll();
    }

    /// One that begins, and notes what it is told as "/a.bin 0 ".
    std::unique_ptr<Downloader> Begin(const std::vector<std::string> &aHosts)
    {
        auto downloader = std::make_unique<Downloader>();
        // All get the same weight. A test that wants a preferred host or a last resort adds it
        // itself, with a weight of its own.
        for (const std::string &host : aHosts) downloader->add_cdn_prefix(host, 1, 1);
        downloader->set_timeout(20);
        EXPECT_EQ(downloader->start(), 0);
        return downloader;
    }
    // The URI is appended to "cache" and "data" as it is, so it should begin with a slash:
    // "/a.bin" becomes `cache/a.bin` and `data/a.bin`. Each result adds the name, the code and a
    // space, so a second report for one request would show up in a comparison of the whole string.
    void Ask(Downloader &aDownloader, const std::string &aUri, const std::string &aChecksum = {})
    {
        const auto note = [this](const std::string &aName, int32_t aCode)
        { mTold += aName + " " + std::to_string(aCode) + " "; };
        aDownloader.exec_request(aUri, (mFolder / ("cache" + aUri)).string(), File(aUri), note, aChecksum, 0);
    }
    std::string File(const std::string &aUri) const { return mFolder / ("data" + aUri); }
    static bool HasFiles(const fs::path &aFolder)
    {
        // With an error code, a folder that doesn't exist gives an end iterator instead of an
        // exception, so the answer is false. Folders without files in them count as empty too.
        std::error_code ignored;
        const auto isFile = [](const fs::directory_entry &aOne) { return aOne.is_regular_file(); };
        return std::ranges::any_of(fs::recursive_directory_iterator(aFolder, ignored), isFile);
    }

    const Folder mFolder;
    std::string mTold;
};
}

TEST_F(DownloadsTest, GoesOnWhereItWasCutOff)
{
    const std::string old = Noise(12'000'000), other = Noise(11'000'000);
    // The first pass leaves the file on the server as it was, so the rest can be added to the
    // draft. The second replaces it with content of another size, where the draft must be of no
    // use.
    for (const bool hasChanged : {false, true})
    {
        Files::Write(mFolder / "site/a.bin", old);
        ContentServer server(mFolder / "site");
        server.SetSpeed(2'000'000);
        auto downloader = Begin({server.Address() + "/site"});
        Ask(*downloader, "/a.bin");
        RunUntil([&] { return downloader->get_progress("/a.bin") > 0 && downloader->get_current_speed() > 0; });
        // Pausing isn't instant: bytes may still be arriving. Only once the speed has fallen to
        // zero is the progress steady enough to compare.
        downloader->set_downloading(false);
        RunUntil([&] { return downloader->get_current_speed() == 0; });
        EXPECT_EQ(downloader->get_downloading(), 0);
        const float progress = downloader->get_progress("/a.bin");
        EXPECT_GT(progress, 0);
        // Progress is a fraction of the whole: 0.25 of 12000000 bytes means 3000000 received,
        // which can't be more than the server has given.
        EXPECT_LE(progress * float(old.size()), float(server.Given()));
        // Disposing is final, so a new start throws. The draft stays on disk, and the next
        // downloader goes on from it, while nothing lies at the final path yet.
        downloader->Dispose();
        EXPECT_THROW(downloader->start(), std::logic_error);
        EXPECT_FALSE(fs::exists(File("/a.bin")));

        if (hasChanged) Files::Write(mFolder / "site/a.bin", other);
        server.SetSpeed(0);
        const size_t given = server.Given();
        const std::string &now = hasChanged ? other : old;
        downloader = Begin({server.Address() + "/site"});
        Ask(*downloader, "/a.bin", Digest::Of("MD5", now));
        // `mTold` must be empty before this wait, or it would end at once. That is why results are
        // taken out with `std::exchange`.
        RunUntil([&] { return !mTold.empty(); });
        EXPECT_EQ(std::exchange(mTold, ""), "/a.bin 0 ");
        EXPECT_EQ(downloader->get_progress("/a.bin"), 1);
        EXPECT_TRUE(Files::ReadText(File("/a.bin")) == now);
        // Both sides are truth values. Unchanged, fewer than 12000000 bytes may be given after the
        // break; changed, all 11000000 must come, so the left side has to be false.
        EXPECT_EQ(server.Given() - given < now.size(), !hasChanged) << "only the rest comes again";
        EXPECT_FALSE(HasFiles(mFolder / "cache"));
        // The next pass expects no file here while its own download is paused.
        fs::remove(File("/a.bin"));
    }
}

TEST_F(DownloadsTest, BringsWhatTwoWantAtOnce)
{
    const std::string content = Noise(1'000'000);
    Files::Write(mFolder / "site/a.bin", content);
    ContentServer server(mFolder / "site");
    server.SetSpeed(4'000'000);
    const auto one = Begin({server.Address() + "/site"}), other = Begin({server.Address() + "/site"});
    // Both requests name the same draft and the same final path. Neither may spoil the other's
    // bytes, and both callbacks must still be told 0.
    for (const auto &downloader : {one.get(), other.get()}) Ask(*downloader, "/a.bin");
    RunUntil([&] { return !one->HasRequests() && !other->HasRequests(); });
    EXPECT_EQ(mTold, "/a.bin 0 /a.bin 0 ");
    EXPECT_TRUE(Files::ReadText(File("/a.bin")) == content);
}

TEST_F(DownloadsTest, TakesAnotherHostWhenOneFails)
{
    const std::string content = Noise(3'000'000);
    Files::Write(mFolder / "site/a.bin", content);
    ContentServer server(mFolder / "site");
    std::atomic<int> cuts = 0;
    const HttpServer breaking(
        [&](const HttpServer::Request &)
        {
            ++cuts;
            // This host ignores any range and begins from the first byte each time, then stops
            // after a third of the length it has promised.
            return "HTTP/1.1 200 OK\r\nETag: \"1\"\r\nContent-Length: 3000000\r\n\r\n" + content.substr(0, 1'000'000);
        });
    std::atomic<int> drops = 0;
    const HttpServer dripping(
        [&](const HttpServer::Request &aRequest)
        {
            ++drops;
            // This one does go on where asked, but at ten bytes a time the 3000000 bytes would
            // take 300000 requests. Such tiny steps must count as failures in the end, or the host
            // would be kept for ever.
            return Begun(content, aRequest, 10);
        });
    const HttpServer empty([](const auto &) { return HttpServer::Answer("no", "404 Not Found"); });
    // In turn: a name that can't be resolved, a port that should refuse, a host that breaks off,
    // one that drips, and one without the file.
    const std::vector<std::string> hosts{"http://nowhere.invalid", "http://127.0.0.1:1", breaking.Address(),
                                         dripping.Address(), empty.Address()};
    const auto all = Begin(hosts);
    all->add_cdn_prefix(server.Address() + "/site/", 0, 0); // only if all others fail
    // Without a slash in front, the paths become `cachea.bin` and `dataa.bin` beside those
    // folders. The prefix of the good host brings the slash instead. The checksum proves that
    // pieces from different hosts weren't joined wrongly.
    Ask(*all, "a.bin", Digest::Of("MD5", content));
    RunUntil([&] { return !mTold.empty(); });
    EXPECT_EQ(mTold, "a.bin 0 ");
    EXPECT_GT(cuts, 0);
    EXPECT_GT(drops, 0);
    EXPECT_LT(drops, 30) << "a few bytes each time don't count for ever";
}

TEST_F(DownloadsTest, KeepToTheBestHostAfterATunnel)
{
    std::atomic<bool> isInTunnel = true;
    std::atomic<int> asked = 0;
    const auto answer = [&](const auto &)
    { return isInTunnel ? HttpServer::Answer("", "502 Bad Gateway") : HttpServer::Answer("song"); };
    // Only requests to the host of low weight are counted; the comma operator counts first and
    // then gives the same answer as the other host.
    const HttpServer best(answer), dear([&](const auto &aRequest) { return ++asked, answer(aRequest); });
    const auto downloader = Begin({});
    downloader->add_cdn_prefix(best.Address(""), 1000, 1);
    downloader->add_cdn_prefix(dear.Address(""), 1, 1);
    // In the first pass both hosts fail for all twenty files. In the second both work, and the
    // failures from before must not drive requests away from the host of weight 1000.
    for (const bool isFirst : {true, false})
    {
        for (int i = 0; i < 20; ++i) Ask(*downloader, "/" + std::to_string(i));
        RunUntil([&] { return !downloader->HasRequests(); });
        isInTunnel = false;
        // Only the second pass counts. Of its twenty files, at most three requests may go to the
        // host of weight 1.
        if (isFirst) asked = 0;
    }
    EXPECT_LT(asked, 4);
}

TEST_F(DownloadsTest, ComesByALineThatBreaksOffAgainAndAgain)
{
    const std::string content = Noise(4'000'000);
    Files::Write(mFolder / "site/a.bin", content);
    // At 50000 bytes an answer, 4000000 bytes take at least 80 answers, each of them cut off. As
    // each brings a good piece, they must not use up the attempts, unlike the ten bytes at a time
    // in the test above.
    const HttpServer server([&](const auto &aRequest) { return Begun(content, aRequest, 50'000); });
    const auto downloader = Begin({server.Address("")});
    Ask(*downloader, "/a.bin");
    RunUntil([&] { return !mTold.empty(); });
    ASSERT_EQ(mTold, "/a.bin 0 ");
    EXPECT_TRUE(Files::ReadText(File("/a.bin")) == content);
}

TEST_F(DownloadsTest, BeginsAnewWhereItCantGoOn)
{
    const std::string content = Noise(1'000'000);
    struct Host
    {
        const char *What, *Status, *Headers; // of the answer to who asks for the rest; `#` is where that lies
        int Asked;
    };
    // The last number is how many requests it takes in all. With 2, the answer to the request for
    // the rest could be used, as the remaining bytes or as the whole file. With 3, it was refused
    // and a further request without a range brought the file.
    for (const auto &[what, status, headers, count] : std::initializer_list<Host>{
             {"it has changed, or parts are only claimed", "200 OK", "ETag: \"2\"\r\n", 2},
             {"the rest, without a date", "206 Partial Content", "Content-Range: bytes #999999/1000000\r\n", 2},
             {"nor of how much", "206 Partial Content", "Content-Range: bytes #999999/*\r\n", 2},
             {"of another version", "206 Partial Content", "ETag: \"2\"\r\nContent-Range: bytes #999999/1000000\r\n",
              3},
             {"another part", "206 Partial Content", "ETag: \"1\"\r\nContent-Range: bytes 7-999999/1000000\r\n", 3},
             {"no part", "416 Range Not Satisfiable", "", 3}})
    {
        std::atomic<int> asked = 0;
        const HttpServer server(
            [&](const HttpServer::Request &aRequest)
            {
                const auto range = aRequest.Headers.find("range");
                // The first request is always cut off after 400000 bytes, so that a draft exists
                // to go on from.
                if (++asked == 1) return Begun(content, aRequest, 400'000);
                if (range == aRequest.Headers.end()) return HttpServer::Answer(content);
                const std::string from = range->second.substr(6);
                std::string own = headers;
                // `from` keeps its dash: for "bytes=400000-" it is "400000-", which turns
                // "#999999" into "400000-999999".
                if (const size_t at = own.find('#'); at != own.npos) own.replace(at, 1, from);
                // Only if the headers name the asked start does the body begin there. An answer
                // that claims to begin at 7, or has no range, carries the whole content, so
                // appending it to the draft would be noticed.
                return HttpServer::Answer(own.find(from) == own.npos ? content : content.substr(std::stoul(from)),
                                          status, own);
            });
        const auto downloader = Begin({server.Address("")});
        Ask(*downloader, "/a.bin");
        RunUntil([&] { return !mTold.empty(); });
        EXPECT_EQ(std::exchange(mTold, ""), "/a.bin 0 ") << what;
        EXPECT_TRUE(Files::ReadText(File("/a.bin")) == content) << what;
        EXPECT_EQ(asked, count) << what;
        fs::remove(File("/a.bin"));
    }
}

TEST_F(DownloadsTest, TakesNothingElseForTheFile)
{
    const std::string ten(10, 'x');
    const HttpServer good([](const auto &) { return HttpServer::Answer("good"); });
    // None of these is the plain, complete file, even where ten bytes of body come with it. A part
    // nobody asked for, a packed body or a redirect must not end up on disk as the file.
    for (const std::string &answer :
         {std::string("HTTP/1.1 204 No Content\r\n\r\n"), HttpServer::Answer("moved", "302 Found"),
          HttpServer::Answer(ten, "206 Partial Content", "Content-Range: bytes 0-9/1000\r\n"),
          HttpServer::Answer(ten, "200 OK", "Content-Encoding: gzip\r\n"),
          HttpServer::Answer(ten, "416 Range Not Satisfiable"), HttpServer::Answer(ten, "202 Accepted")})
    {
        std::atomic<int> asked = 0;
        const HttpServer bad([&](const auto &) { return ++asked, answer; });
        const auto one = Begin({bad.Address("")}), both = Begin({bad.Address("")});
        both->add_cdn_prefix(good.Address(""), 0, 1); // only if the other fails
        Ask(*one, "/a");
        Ask(*both, "/b");
        RunUntil([&] { return !one->HasRequests() && !both->HasRequests(); });
        // The two downloaders may finish in either order, so each result is searched for by
        // itself.
        EXPECT_NE(mTold.find("/a 5 "), mTold.npos) << mTold << answer;
        EXPECT_NE(mTold.find("/b 0 "), mTold.npos) << mTold << answer;
        EXPECT_EQ(Files::ReadText(File("/b")), "good") << answer;
        // The count covers both downloaders together, so such answers lead to hardly any retries.
        EXPECT_LE(asked, 3) << answer;
        mTold.clear();
        fs::remove(File("/b"));
    }

    // Some say how a file is packed that lies there so, or what else its content is.
    for (const auto &[uri, packing] : std::initializer_list<std::pair<const char *, const char *>>{
             {"/c.gz", "gzip, gzip"}, {"/c.gz?v=2", "gzip"}, {"/c.br", "br"}, {"/c.json", "utf-8"}, {"/d.json", ""}})
    {
        // Above, "gzip" made the file "/a" unusable. Here the name itself says that the content is
        // packed, even with a query after it, or the header names no packing at all, so the bytes
        // are kept as they come.
        const HttpServer server(
            [&](const auto &) { return HttpServer::Answer(ten, "200 OK", "Content-Encoding: "s + packing + "\r\n"); });
        const auto downloader = Begin({server.Address("")});
        Ask(*downloader, uri);
        RunUntil([&] { return !mTold.empty(); });
        EXPECT_EQ(std::exchange(mTold, ""), uri + " 0 "s);
    }
}

TEST_F(DownloadsTest, TellsOnceWhatWentWrong)
{
    Files::Write(mFolder / "site/a.bin", Noise(2'000'000));
    // A folder that isn't empty stands where `b.bin` should go, so the download itself succeeds
    // but the file can't be put in its place.
    fs::create_directories(mFolder / "data/b.bin/full");
    ContentServer server(mFolder / "site");
    // No value lets the server give the real file. An empty string is an answer without a single
    // byte, which leaves the client waiting until its timeout.
    server.Instead = [](const std::string &aName) -> std::optional<std::string>
    {
        if (aName == "b.bin") return HttpServer::Answer("b");
        if (aName == "silent") return "";
        if (aName == "broken") return HttpServer::Answer("", "500 Internal Server Error");
        return std::nullopt;
    };
    struct Case
    {
        std::string Host, Uri, Checksum;
        int32_t Code;
    };
    const std::string site = server.Address() + "/site";
    // The codes by cause: 1 for a host that can't be found or is empty, 2 for no connection, 3 for
    // a timeout, 4 for a missing file, 5 for another bad answer, 7 for a place that can't be
    // written, 8 for a wrong checksum. 6, for lack of room, comes further down.
    const std::vector<Case> cases{{"http://nowhere.invalid", "/a.bin", "", 1},
                                  {"", "/a.bin", "", 1},
                                  {"http://127.0.0.1:1", "/a.bin", "", 2},
                                  {site, "/silent", "", 3},
                                  {site, "/none", "", 4},
                                  {site, "/broken", "", 5},
                                  {site, "/b.bin", "", 7},
                                  {site, "/a.bin", "00", 8}};
    for (const auto &[host, uri, checksum, code] : cases)
    {
        const auto downloader = Begin({host});
        // Only the silent server needs the timeout, so only there is it cut from 20 to 1.
        if (code == 3) downloader->set_timeout(1);
        Ask(*downloader, uri, checksum);
        // Waiting for the end of the request rather than the first message lets a second message
        // show in the comparison.
        RunUntil([&] { return !downloader->HasRequests(); });
        EXPECT_EQ(std::exchange(mTold, ""), uri + " " + std::to_string(code) + " ") << host;
    }
    EXPECT_FALSE(HasFiles(mFolder / "cache"));

    // A disk that takes no more than that of a file.
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{1'000'000, before.rlim_max};
    // Writing beyond the limit raises SIGXFSZ, which by default ends the process. It has to be
    // ignored before the limit is lowered, so that the write fails with an error instead. Only the
    // soft limit changes; with the hard one untouched it can be raised again.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const auto downloader = Begin({site});
    Ask(*downloader, "/a.bin");
    RunUntil([&] { return !mTold.empty(); });
    // The limit holds for the whole process, so it is restored before the signal's handling, and
    // before anything else in the tests writes.
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(mTold, "/a.bin 6 ");
}

TEST_F(DownloadsTest, LeaveAFileAsItIsUntilANewOneHasCome)
{
    Files::Write(mFolder / "site/a.bin", "new");
    Files::Write(File("/a.bin"), "old");
    const auto downloader = Begin({mFolder / "site"});
    const auto note = [this](const std::string &, int32_t aCode) { mTold = std::to_string(aCode); };
    // The final path holds "old" through a missing file (4) and a wrong checksum (8), and changes
    // only with the success at the end. The order matters, as all three work on the same file.
    for (const auto &[uri, checksum, code, content] :
         {std::tuple("/none", "", "4", "old"), {"/a.bin", "00", "8", "old"}, {"/a.bin", "", "0", "new"}})
    {
        downloader->exec_request(uri, File("/a.bin"), File("/a.bin"), note, checksum, 0); // scripts may name one place
        RunUntil([&] { return !mTold.empty(); });
        EXPECT_EQ(std::exchange(mTold, ""), code);
        EXPECT_EQ(Files::ReadText(File("/a.bin")), content) << code;
    }
}

TEST_F(DownloadsTest, LetOthersByWhateverTheLimits)
{
    constexpr int64_t SIZE = 100'000'000;
    Files::Write(mFolder / "site/large.bin", "");
    // Growing an empty file gives 100000000 zero bytes without having to make them in memory
    // first.
    fs::resize_file(mFolder / "site/large.bin", SIZE);
    Files::Write(mFolder / "site/small.bin", Noise(2000));
    ContentServer server(mFolder / "site");
    server.SetSpeed(10'000'000);
    const int others = CountThreads("downloads"); // that still look up the names of former tests' hosts
    const auto downloader = Begin({server.Address() + "/site"});
    const auto received = [&] { return double(downloader->get_progress("/large.bin")) * SIZE; };
    Ask(*downloader, "/large.bin");
    RunUntil([&] { return received() > 0; });
    EXPECT_LE(CountThreads("downloads"), others + 1) << "each row of a long list may fetch a file by itself";
    downloader->set_max_speed(100'000);
    const auto begin = std::chrono::steady_clock::now();
    double before = received();
    // Three separate steps forward show that the large file still moves under the low limit,
    // rather than having stopped after the first bytes.
    for (int i = 0; i < 3; ++i, before = received()) RunUntil([&] { return received() > before; });
    Ask(*downloader, "/small.bin");
    RunUntil([&] { return !mTold.empty(); });
    // The large file holds the only connection now, so the urgent request can come through only if
    // the large one gives way.
    downloader->set_max_connections(1);
    const auto note = [this](const std::string &, int32_t aCode) { mTold += std::to_string(aCode); };
    downloader->exec_request("/small.bin", File("/small.bin"), File("/small.bin"), note, "", 1); // it is more urgent
    // The first result ends with a space and this callback adds a bare code, so a final '0' can
    // come only from the second request.
    RunUntil([&] { return mTold.ends_with('0'); });
    EXPECT_EQ(mTold, "/small.bin 0 0");
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
    EXPECT_LT(time.count(), 10) << "the large one has stood still, or left nothing to the other";
    // If the limit didn't hold, the large file could have finished first, and the small ones would
    // have come by without proving anything.
    EXPECT_LT(received(), SIZE / 2);

    // Zero lifts the limits on both sides, so that the rest of the large file comes quickly.
    server.SetSpeed(0);
    downloader->set_max_speed(0);
    RunUntil([&] { return !downloader->HasRequests(); });
    EXPECT_EQ(mTold, "/small.bin 0 0/large.bin 0 ");
    EXPECT_EQ(fs::file_size(File("/large.bin")), SIZE);
}

TEST_F(DownloadsTest, ComeInTheirOrder)
{
    for (const char *name : {"a", "b", "c", "d"}) Files::Write(mFolder / "site" / name, Noise(150'000));
    ContentServer server(mFolder / "site");
    server.SetSpeed(200'000);
    const auto downloader = Begin({server.Address() + "/site"});
    downloader->set_max_connections(1);
    Ask(*downloader, "/a");
    RunUntil([&] { return downloader->get_progress("/a") > 0; });
    // 1 says that no waiting request was changed, as this one is already being fetched. Below, 0
    // comes back for one still in the queue.
    EXPECT_EQ(downloader->mod_request_prio("/a", 2), 1) << "it doesn't wait any more";
    const auto note = [this](const std::string &aName, int32_t) { mTold += aName; };
    // Raised to 2, "/d" goes first, then "/c" with 1. "/a" and "/b" both have 0, but "/a" had
    // begun. Only "/a" was asked for through `Ask`, so only it is followed by a code.
    for (const auto &[name, priority] : {std::pair("/b", 0), {"/c", 1}, {"/d", 0}})
        downloader->exec_request(name, File(name), File(name), note, "", priority);
    EXPECT_EQ(downloader->mod_request_prio("/d", 2), 0);
    RunUntil([&] { return !downloader->HasRequests(); });
    EXPECT_EQ(mTold, "/d/c/a 0 /b") << "what gave way comes before what hasn't begun";
    EXPECT_GT(downloader->get_current_speed(), 10'000) << "though nobody has asked for it before";
}

TEST_F(DownloadsTest, TakeNoMoreRoomThanThereIs)
{
    Files::Write(mFolder / "site/a.bin", "");
    // The file claims twice the free room but is only grown, not written, so the disk isn't filled
    // by making it.
    fs::resize_file(mFolder / "site/a.bin", 2 * fs::space(mFolder / "").available);
    ContentServer server(mFolder / "site");
    server.SetSpeed(1'000'000);
    const auto downloader = Begin({server.Address() + "/site"});
    Ask(*downloader, "/a.bin");
    RunUntil([&] { return !mTold.empty(); });
    EXPECT_EQ(mTold, "/a.bin 6 ");
    // The announced length is enough to refuse it. Without that check the disk would fill up first
    // and progress would rise above zero.
    EXPECT_EQ(downloader->get_progress("/a.bin"), 0) << "that is clear from the start";
    EXPECT_FALSE(HasFiles(mFolder / "cache")) << "others may need the room";

    Files::Write(mFolder / "site/c.bin", Noise(1'500'000));
    // This is usually a file system in memory, apart from the one with the test's folder. The
    // process number keeps runs at the same time from sharing the name.
    const std::string elsewhere = "/dev/shm/c.bin." + std::to_string(getpid());
    const auto note = [this](const std::string &, int32_t aCode) { mTold = std::to_string(aCode); };
    downloader->exec_request("/c.bin", elsewhere, File("/c.bin"), note, "", 1);
    // `mTold` still holds "/a.bin 6 ", so waiting until it isn't empty would end at once. The new
    // callback replaces it with a single digit.
    RunUntil([&] { return mTold.size() == 1; });
    EXPECT_EQ(mTold, "0") << "another disk has room of its own";
}

TEST_F(DownloadsTest, LeaveNothingForGoodAfterAKill)
{
    const std::string content = Noise(10'000'000);
    Folders::Persistent = mFolder / "data";
    // While it is being fetched, a draft bears ".download" after the path that was asked for.
    // `left` plays the part of one that a killed run has left under the client's own Cache folder.
    const fs::path draft = mFolder / "cache/a.bin.download", left = File("/Cache/mail.db/a.bin.download");
    fs::create_directories(left.parent_path());
    // A draft with an ETag, one without, and one of unknown length, where the body ends only when
    // the connection closes. All of them must be cleaned up and still finish.
    for (const char *headers : {"ETag: \"1\"\r\nContent-Length: 10000000\r\n", "Content-Length: 10000000\r\n", ""})
    {
        HttpServer server([&](const auto &) { return "HTTP/1.1 200 OK\r\n"s + headers + "\r\n" + content; });
        server.Speed = 2'000'000;
        const auto downloader = Begin({server.Address("")});
        Ask(*downloader, "/a.bin");
        std::error_code ignored;
        RunUntil([&] { return fs::exists(draft) && fs::file_size(draft, ignored) > 300'000; });
        downloader->set_max_speed(1); // so that it stands still
        RunUntil([&] { return downloader->get_current_speed() == 0; });
        // The second name is the note kept beside a draft. It doesn't exist in each case, so only
        // what is there gets copied.
        for (const char *part : {"", ".version"})
            if (fs::exists(draft.string() + part)) fs::copy_file(draft.string() + part, left.string() + part);
        // Eight days is past the limit of seven given below. Only the draft is made older, not the
        // note beside it, yet both have to go.
        fs::last_write_time(left, fs::file_time_type::clock::now() - std::chrono::days(8));
        fs::create_directory(File("/mail.db"));
        Downloader::RemoveOldDrafts(7);
        EXPECT_FALSE(HasFiles(mFolder / "data/Cache")) << headers;
        EXPECT_FALSE(fs::exists(File("/mail.db"))) << "the game couldn't make its database";
        // The draft under `cache` wasn't touched by the cleaning, so the download that stood still
        // can go on to its end.
        server.Speed = 0;
        downloader->set_max_speed(0);
        RunUntil([&] { return !mTold.empty(); });
        EXPECT_EQ(std::exchange(mTold, ""), "/a.bin 0 ") << headers;
        EXPECT_TRUE(Files::ReadText(File("/a.bin")) == content) << headers;
        fs::remove(File("/a.bin"));
        // The cleaning may have removed the folder along with the draft, and the next pass copies
        // into it.
        fs::create_directories(left.parent_path());
    }
}

// Made before the tests run, this declares "settings" as a file of the client's own. The next test
// expects downloads to that name to be refused.
static const OwnPlace ownFile("settings", OwnPlace::EKind::FILE);

TEST_F(DownloadsTest, StayOutOfWhatTheClientBeginsWith)
{
    // The folder's own name ends like that of a database's side file. Only the path below it may
    // decide, or each download here would be refused.
    const fs::path data = Folders::Persistent = mFolder / "my-wal";
    Files::Write(mFolder / "site/a.bin", "local evil");
    const auto downloader = Begin({mFolder / "site"});
    const auto fetch = [&](const std::string &aDraft, const std::string &aFile, const std::string &aChecksum = {})
    {
        const auto note = [this](const std::string &, int32_t aCode) { mTold = std::to_string(aCode); };
        downloader->exec_request("/a.bin", (data / aDraft).string(), (data / aFile).string(), note, aChecksum, 0);
        RunUntil([&] { return !mTold.empty(); });
        return std::exchange(mTold, "");
    };
    // To whom the disk tells no capitals apart, these are other names of the same.
    fs::create_directories(data / "Log/old");
    // The links stand in for a disk that ignores case, and "inner" leads into the Log folder by a
    // name that doesn't show it. The targets are relative to `data`, where the links lie.
    for (const auto &[name, same] : {std::pair("RES", "res"), {"SETTINGS", "settings"}, {"inner", "Log/old"}})
        fs::create_symlink(same, data / name);
    // Each is refused with 7, however it is spelled: through links, dots, doubled slashes, a climb
    // out of the folder, or a side file's name used as a folder. Two hide a character that some
    // file systems ignore or fold, such as the long s in place of "s" in "-shm".
    for (const char *file : {"RES/a", "SETTINGS", "inner/new/a", "res/AssetList.txt", "./res//bundles/lua_game.0.ab",
                             "songs/../res/a", "res", "res/", "settings", "Log/game.log", "Cache/songs/a.ogg",
                             "qmvoice/1.ogg", "songs/../../package/a", "mail.db-journal", "mail.db-WAL",
                             "songs/mail.db-shm/x/y", "mail.db-jour\u200Dnal/x", "mail.db-\u017Fhm", ".LOCK"})
        EXPECT_EQ(fetch("Cache/a", file), "7") << file;
    // The length is given so that the zero byte doesn't end the string. Taken as a whole, the path
    // climbs back out and becomes "a", but the system would stop at the zero and open "res/a".
    EXPECT_EQ(fetch("Cache/a", std::string("res/a\0/../../a", 14)), "7") << "files' names end at a zero byte";
    EXPECT_EQ(fetch("Cache/a", "res/a", std::string("\0a", 2)), "7") << "so does an MD5";
    EXPECT_EQ(fetch("res/a", "a"), "7") << "a draft is there too until it is whole";
    for (const auto &[names, answer] : {std::pair(30, "0"), {1000, "7"}}) // so many folders would halt the game
    {
        std::string deep = "a";
        // Beginning at 1 makes the path exactly `names` parts long, as the first "a" is already
        // there.
        for (int i = 1; i < names; ++i) deep += "/a";
        EXPECT_EQ(fetch("Cache/" + deep + ".download", deep), answer) << names;
    }
    EXPECT_TRUE(fs::is_empty(data / "res"));
    // These only resemble the refused names: "res" further down or as part of a name, "..res"
    // which doesn't climb, an escape that must not be decoded, and letters beyond ASCII. Too
    // strict a check would fail here.
    for (const char *file :
         {"songs/a.ogg", "res.ogg", "songs/res/a", "%72es/a", "..res/a", "fires/a", "a.wal", "my-journals/a",
          "ra-h\u00F4m/a", "Stra\u00DFe/F\u00FCr Elise.ogg", "\u6B4C\u66F2/\u300A\u6D77\u300B.ogg"})
        EXPECT_EQ(fetch("Cache/a", file), "0") << file;
    // The same folder was refused without a checksum above. With the right one the file may go
    // there.
    EXPECT_EQ(fetch("res/a.new", "res/a", Digest::Of("MD5", "local evil")), "0") << "a script has checked what it gets";
}

TEST_F(DownloadsTest, LeaveNoFoldersWhereNothingHasCome)
{
    Files::Write(mFolder / "site/songs/new.ogg", "song");
    Files::Write(mFolder / "site/songs/slow.ogg", Noise(1'000'000));
    fs::create_directories(File("/own"));
    ContentServer server(mFolder / "site");
    server.SetSpeed(1'000'000);
    server.Instead = [](const std::string &aName)
    { return aName.ends_with("silent") ? std::optional("") : std::nullopt; };
    const auto downloader = Begin({server.Address() + "/site"});
    for (const char *file : {"/songs/slow.ogg", "/songs/none.ogg", "/songs/far/none.ogg", "/films/none", "/own/none"})
        Ask(*downloader, file);
    // None of the names contains a 4, so counting that digit counts the missing files. The slow
    // file may still be on its way then, and its folder must outlast the failures beside it.
    RunUntil([&] { return std::ranges::count(mTold, '4') == 4; });
    for (const char *folder : {"/songs/far", "/films"}) EXPECT_FALSE(fs::exists(File(folder))) << folder;
    EXPECT_TRUE(fs::exists(File("/own"))) << "a script has made it";
    RunUntil([&] { return !downloader->HasRequests(); });
    EXPECT_TRUE(fs::exists(File("/songs/slow.ogg"))) << "another file below its folder has failed before: " << mTold;
    EXPECT_FALSE(fs::exists(mFolder / "cache")) << "each player's picture would leave a folder there";

    // The second request needs a folder at `songs/new.ogg`, just where the third has to put its
    // file. The silent ones never finish by themselves, so it is the disposing that gives them up.
    for (const char *file : {"/films/silent", "/songs/new.ogg/silent", "/songs/new.ogg"}) Ask(*downloader, file);
    RunUntil([&] { return mTold.ends_with("new.ogg 0 "); });
    downloader->Dispose();
    EXPECT_FALSE(fs::exists(File("/films"))) << "it was given up";
    EXPECT_FALSE(fs::exists(mFolder / "cache"));
    EXPECT_EQ(Files::ReadText(File("/songs/new.ogg")), "song") << "where a folder was for a while";
}

TEST_F(DownloadsTest, TakesAFileWhereFoldersWere)
{
    Files::Write(mFolder / "site/waltz.ogg", "song");
    // The draft path asked for below is already a folder that holds another draft. The new
    // download must succeed without clearing that away.
    const std::string old = File("/Cache/songs/waltz.ogg/draft");
    Files::Write(old, "cut off");
    const auto downloader = Begin({mFolder / "site"});
    const auto note = [this](const std::string &aName, int32_t aCode) { mTold += aName + std::to_string(aCode) + " "; };
    const auto ask = [&](const std::string &aFile)
    {
        downloader->exec_request("waltz.ogg", File("/Cache" + aFile), File(aFile), note, "", 0);
        RunUntil([&] { return !mTold.empty(); });
        return std::exchange(mTold, "");
    };
    EXPECT_EQ(ask("/songs/waltz.ogg"), "waltz.ogg0 ");
    EXPECT_TRUE(fs::exists(old)) << "it may still be asked for";
}

TEST_F(DownloadsTest, ServesScripts)
{
    for (const char *name : {"a.bin", "sub/b.bin", "c.bin", "large.bin"})
        Files::Write(mFolder / "site" / name, Noise(name[0] == 'l' ? 30'000'000 : 1000));
    ContentServer server(mFolder / "site");
    const std::string host = server.Address() + "/site";
    Files::Write(mFolder / "sdk.json", R"({ "answers": { "getVersionInfo": [{ "type": 5, "tells": { "cdn_info": {
        "reportUrl": "", "samprate": 1, "buffer": 100, "rep_interval": 60,
        "list": [{ "cdnHost": ")" + host + R"(", "weight": "10", "cdnPrice": 1 }] } } }] },
        "results": { "getDeviceInfo": {} } })");
    // This has to be set before `InitSDK`, and is removed at the end so that later tests don't see
    // it.
    setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);
    Folders::Persistent = mFolder / "data";
    // Whatever script is asked for, this one is given. It sets the three globals that the scripts
    // below and `told` rely on.
    LuaGlobalState::LoadLua = [&](const std::string &) -> std::optional<Bytes>
    {
        const std::string script = "folder, host, told = '" + (mFolder / "").string() + "', '" + host + "', ''";
        return Bytes(script.begin(), script.end());
    };
    LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
    const auto run = [](const char *aScript) { LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test"); };
    const auto told = [] { return LuaGlobalState::Globals().Get<std::string>("told"); };
    Platform::InitSDK("", nullptr);

    // The list has seven names that aren't empty: the 400 letters and six more. The first callback
    // asks for two further files from within itself, so nine results come in all, and the empty
    // entries between commas bring none.
    run(R"lua(
        function Platform.callBack(type, json)
            if type ~= 44 then return end
            told = told .. json:match('"errornu":"(%d+)"') .. json:match('"urlPath":"(.-)"') .. " "
            if not again then Platform.downLoadCUrlPath("/a.bin,c.bin", "", "") end
            again = true
        end
        local tooLong = ("long"):rep(100)
        local names = ",a.bin,,sub/b.bin,caf\xE9,../../c.bin,//res/AssetList.txt,mail.db-journal\0/a.png"
        Platform.downLoadCUrlPath(tooLong .. names, "1", "2"))lua");
    RunUntil(
        [&]
        {
            Platform::tickLoop();
            return std::ranges::count(told(), ' ') == 9;
        });
    // The name with a lone \xE9 byte comes back with a replacement character, as the byte isn't
    // valid UTF-8. The zero byte ends the journal's name, and what follows it must not make it
    // pass as a picture.
    for (const char *name : {"1/../../c.bin ", "7//res/AssetList.txt ", "7/mail.db-journal ", "4/caf\uFFFD ",
                             "7/longlong", "0/sub/b.bin ", "0/a.bin ", "0/c.bin "})
        EXPECT_NE(told().find(name), std::string::npos) << told();
    EXPECT_TRUE(fs::exists(File("/sub/b.bin")));
    EXPECT_FALSE(fs::exists(File("/mail.db-journal"))) << "the game couldn't open its database";
    EXPECT_FALSE(Platform::dl) << "it ends with its last file";

    const ExpectedLine noHosts("---paserWebInfo---Exception ="), unknown("DownloadCallBack not found, index 12345");
    // Odd values and missing arguments must neither raise an error nor keep the file from coming.
    // The callback disposes its own downloader while being called by it; after that each further
    // use has to raise an error that `pcall` catches.
    run(R"lua(
        told = ""
        local downloader = Downloader()
        downloader:add_cdn_prefix(host, -1, 0)
        downloader:set_max_speed(-1)
        downloader:set_max_connections(0)
        downloader:exec_request()
        assert(downloader:start() == 0 and downloader:mod_request_prio("none", 1) == 1)
        downloader:exec_request("c.bin", folder .. "c.draft", folder .. "c.bin", function(uri, code)
            downloader:Dispose()
            assert(not pcall(downloader.Dispose, downloader) and not pcall(downloader.start, downloader))
            assert(not pcall(function() return downloader.Dl end))
            told = uri .. code
        end)
        assert(not downloader:setVersionInfo("{}") and not downloader:setVersionInfo())
        Downloader.onDownloadCallBack(12345, "unknown", 0, ""))lua");
    RunUntil([&] { return !told().empty(); });
    EXPECT_EQ(told(), "c.bin0");

    // The script drops its only reference and collects garbage at once. The request must keep
    // alive what it needs until its callback has been called.
    run(R"lua(
        told = ""
        local downloader = Downloader()
        downloader:add_cdn_prefix(host, 1, 1)
        downloader:start()
        downloader:exec_request("a.bin", folder .. "a.draft", folder .. "a.bin", function() told = "a.bin" end)
        downloader = nil
        collectgarbage())lua");
    RunUntil([&] { return !told().empty(); });

    // The game begins anew while files are on their way.
    const int others = CountThreads("downloads");
    server.SetSpeed(1'000'000);
    run(R"lua(
        Platform.downLoadCUrlPath("large.bin", "", "")
        forgotten = Downloader()
        forgotten:start())lua");
    RunUntil([&] { return Platform::dl->get_current_speed() > 0; });
    EXPECT_GT(CountThreads("downloads"), others);
    // This must end both the platform's own download and the one that a script has started and
    // still holds in a global, and wait for their threads.
    Platform::EndDownloads();
    EXPECT_EQ(CountThreads("downloads"), others);
    LuaGlobalState::Instance().Destroy();
    Platform::OnApplicationQuit();
    unsetenv("VESPER_SDK");
}

TEST_F(DownloadsTest, FindTheirFolderWhereverTheClientIsStarted)
{
    Files::Write(mFolder / "site/a.bin", Noise(1000));
    // A relative folder counts from where the program lies, not from the working directory, so the
    // path is worked out from the running executable.
    const fs::path libraries = fs::read_symlink("/proc/self/exe").parent_path();
    const auto downloader = Begin({fs::relative(mFolder / "site", libraries)});
    Ask(*downloader, "/a.bin");
    RunUntil([&] { return !mTold.empty(); });
    EXPECT_EQ(mTold, "/a.bin 0 ");
}

TEST_F(DownloadsTest, EndWithTheProgram)
{
    // In this style the child runs the program anew instead of going on from a plain fork, in
    // which the other threads would be missing.
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // other tests have left threads
    Files::Write(mFolder / "site/a.bin", Noise(20'000'000));
    const auto run = [&]
    {
        const Json host = {{"cdnHost", (mFolder / "site").string()}, {"weight", 1}, {"cdnPrice", 1}};
        Folders::Persistent = mFolder / "data";
        // This has the same shape as the SDK's answer with its list of hosts, so a download can
        // begin without starting the SDK.
        Platform::versionInfoString = Json{{"errornu", "0"}, {"cdn_info", {{"list", Json::array({host})}}}}.dump();
        Platform::downLoadCUrlPath("a.bin", "", "");
        // Leaving this way destroys static objects but not the fixture, so its destructor can't
        // end the download. It has to come to an end by itself, without a crash or a changed exit
        // code.
        std::exit(0); // as a script does it
    };
    // Where the exit catches the download differs from run to run, so one success alone would say
    // little.
    for (int32_t i = 0; i < 5; ++i) EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}
