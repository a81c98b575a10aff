/*
 * Sends requests to small HTTP servers inside the test process and to files in temporary folders,
 * then compares bodies, codes and errors with what was put there. The servers' handlers run on
 * other threads than the test, so what they hand back is atomic or is read after Wait. Where a
 * test has a table, the path often carries the index of the case. Errors are usually compared by a
 * part of their text. Folders::Persistent is shared by the whole process and decides which files
 * count as the app's own, so tests that depend on it set it first.
 */
#include "engine/web/WebRequest.h"
#include "engine/web/Connections.h"

#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/MainThread.h"

#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/HttpServer.h"
#include "tests/support/WaitUntil.h"
#include "tests/support/Zip.h"

#include <gtest/gtest.h>
#include <latch>
#include <sys/stat.h>
#include <zlib.h>

using namespace Engine;
using EResult = WebRequest::EResult;

namespace
{
Bytes ToBytes(std::string_view aText) { return {aText.begin(), aText.end()}; }

// MAX_WBITS is 15. Adding 16 makes zlib write a gzip header and trailer, the plain value a zlib
// wrapper, and the negative one no wrapper at all.
constexpr int GZIP = MAX_WBITS + 16, DEFLATE = MAX_WBITS, BARE_DEFLATE = -MAX_WBITS; // as zlib wants them told

std::string Packed(std::string aText, int aWay = GZIP)
{
    // Zeroed members make zlib use its own functions to allocate memory.
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, aWay, 8, Z_DEFAULT_STRATEGY);
    // deflateBound depends on the settings, so it is asked after deflateInit2. With that much
    // room, a single call with Z_FINISH packs everything and needs no loop.
    std::string packed(deflateBound(&stream, aText.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef *>(aText.data());
    stream.avail_in = uInt(aText.size());
    stream.next_out = reinterpret_cast<Bytef *>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}
}

TEST(WebRequest, GetsAndPosts)
{
    // Three million bytes don't arrive in one piece, so the body has to be put together from many.
    const std::string large(3'000'000, 'x');
    HttpServer::Request posted;
    const HttpServer server(
        [&](const HttpServer::Request &aRequest)
        {
            // The request must follow this by itself: the test expects code 200 and the large
            // body, not the 302.
            if (aRequest.Path == "/old") return HttpServer::Answer("", "302 Found", "Location: /large\r\n");
            if (aRequest.Path == "/large") return HttpServer::Answer(large);
            // Copied before the answer leaves and read after Wait, with one post under way at a
            // time, so it needs no lock.
            posted = aRequest;
            return HttpServer::Answer("thanks");
        });

    const auto got = WebRequest::Get(server.Address("/old"));
    got->Wait();
    EXPECT_EQ(got->Result(), EResult::SUCCESS) << got->Error();
    EXPECT_EQ(got->Code(), 200);
    EXPECT_EQ(got->Progress(), 1);
    // EXPECT_TRUE rather than EXPECT_EQ, which would print both texts of three million bytes on a
    // failure.
    EXPECT_TRUE(got->Text() == large);

    // The length is given because the text has a zero byte in it, at which a string made from the
    // bare literal would end.
    const std::string content("a\0\xFF\r\n", 5);
    for (const std::string &body : {content, large, std::string()})
        for (const WebRequest::Headers &headers :
             {WebRequest::Headers{}, {{"Content-Type", "application/json"}, {"X-Ship", "Sea Gull"}}})
        {
            const auto post = WebRequest::Post(server.Address("/mail"), ToBytes(body), headers);
            post->Wait();
            EXPECT_EQ(post->Text(), "thanks") << post->Error();
            EXPECT_EQ(posted.Method, "POST");
            EXPECT_TRUE(posted.Body == body);
            // For a body as large as this, libcurl by itself sends "Expect: 100-continue" and
            // holds the body back for a while. The header has to be suppressed.
            EXPECT_EQ(posted.Headers.count("expect"), 0u);
            // Either no headers are given, and 0 / 2 = 0 content types may arrive, not even the
            // one libcurl adds to a post by itself, or two are given, and 2 / 2 = 1 arrives.
            EXPECT_EQ(posted.Headers.count("content-type"), headers.size() / 2);
            if (headers.empty()) continue;
            EXPECT_EQ(posted.Headers["content-type"], "application/json");
            EXPECT_EQ(posted.Headers["x-ship"], "Sea Gull");
        }
}

TEST(WebRequest, UnpacksOnce)
{
    const std::string text(100'000, 'x'), gzip = Packed(text), other = "packed in another way";
    // Body and Header are what the server sends, Text and Error what the request makes of them.
    // One packing is undone, however its name is written. Two are refused, whether named in one
    // header or in two, and so is zstd, while a word such as "utf-8" that names no packing leaves
    // the body as it came. A path that ends in ".gz" keeps its body packed, but not if a query
    // follows.
    const struct
    {
        std::string Path, Body, Header, Text, Error;
    } cases[] = {
        {"/0", gzip, "Content-Encoding: gzip\r\n", text, ""},
        {"/1", Packed(text, DEFLATE), "content-encoding: Deflate\r\n", text, ""},
        {"/2", Packed(text, BARE_DEFLATE), "Content-Encoding: deflate\r\n", text, ""},
        {"/3.gz", gzip, "Content-Encoding: gzip\r\n", gzip, ""}, // as some servers call their packed files
        {"/4", text, "Content-Encoding: None\r\n", text, ""},    // as some call what is "identity"
        {"/5", "packed", "Content-Encoding: gzip\r\n", "", "can't be unpacked"},
        {"/6", Packed(gzip), "Content-Encoding: gzip, gzip\r\n", "", other},
        {"/7", Packed(gzip), "Content-Encoding: gzip\r\nContent-Encoding: gzip\r\n", "", other},
        {"/8", Packed(gzip), "Transfer-Encoding: gzip, gzip\r\n", Packed(gzip), ""}, // which nobody has asked for
        {"/9", "\x28\xB5\x2F\xFD", "Content-Encoding: zstd\r\n", "", other},
        {"/10", gzip + Packed("y"), "Content-Encoding: gzip\r\n", text + "y", ""}, // one file behind the other
        {"/11", gzip + "damaged", "Content-Encoding: gzip\r\n", "", "can't be unpacked"},
        {"/12", text, "Content-Encoding:\r\n", text, ""},
        {"/13", gzip, "Content-Encoding: identity, X-GZIP\r\n", text, ""},
        {"/14", gzip, "Content-Encoding: \r\nContent-Encoding: gzip\r\n", text, ""},
        {"/15", text, "Content-Encoding: utf-8\r\n", text, ""},
        {"/16.gz?v=2", gzip, "Content-Encoding: gzip\r\n", text, ""}, // a text that is to come from no cache
    };
    const HttpServer server(
        [&](const HttpServer::Request &aRequest)
        {
            // stoul stops at the first character that is no digit, so "/16.gz?v=2" gives 16 and
            // "/3.gz" gives 3.
            const auto &wanted = cases[std::stoul(aRequest.Path.substr(1))];
            return HttpServer::Answer(wanted.Body, "200 OK", wanted.Header);
        });
    for (const auto &wanted : cases)
    {
        const auto request = WebRequest::Get(server.Address(wanted.Path));
        request->Wait();
        EXPECT_TRUE(request->Text() == wanted.Text) << wanted.Path << request->Error();
        // An empty text is found in every error, so the next check alone would let an unexpected
        // error through.
        EXPECT_EQ(request->Error().empty(), wanted.Error.empty()) << wanted.Path << request->Error();
        EXPECT_NE(request->Error().find(wanted.Error), std::string::npos) << wanted.Path << request->Error();
    }
}

TEST(WebRequest, SaysWhatWentWrong)
{
    const Folder folder;
    Files::Write(folder / "secret", "secret");
    const HttpServer server(
        [&](const HttpServer::Request &aRequest) -> std::string
        {
            if (aRequest.Path == "/none") return HttpServer::Answer("no such page", "404 Not Found");
            // Promises ten bytes and ends after four, which libcurl reports with the number of
            // bytes remaining.
            if (aRequest.Path == "/cut") return "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf";
            if (aRequest.Path == "/file")
                return HttpServer::Answer("", "302 Found", "Location: file://" + (folder / "secret").string() + "\r\n");
            // An empty answer makes the server say nothing, so the request has to end by its own
            // time limit.
            return {};
        });
    const auto secure = HttpServer::Untrusted([](const auto &) { return HttpServer::Answer("trust me"); });

    const struct
    {
        std::string Address;
        // PROTOCOL_ERROR means that a complete answer came with a code of failure. With
        // CONNECTION_ERROR the code is still that of the last answer whose head arrived: 200 for
        // the one cut short, 302 for the refused redirect, 0 where none came.
        EResult Result;
        int Code;
        std::string Error;
    } cases[] = {
        {server.Address("/none"), EResult::PROTOCOL_ERROR, 404, "HTTP/1.1 404 Not Found"},
        {server.Address("/cut"), EResult::CONNECTION_ERROR, 200, "remaining"},
        {server.Address("/file"), EResult::CONNECTION_ERROR, 302, "file"},
        {server.Address("/silent"), EResult::CONNECTION_ERROR, 0, "timed out"},
        {secure->Address(), EResult::CONNECTION_ERROR, 0, "certificate"},
        {"http://no..host/", EResult::CONNECTION_ERROR, 0, "Cannot resolve destination host"},
        {"http://127.0.0.1:1/", EResult::CONNECTION_ERROR, 0, "connect"},
        {"ftp://127.0.0.1/", EResult::CONNECTION_ERROR, 0, "ftp"},
        {folder / "none", EResult::CONNECTION_ERROR, 0, "No such file"},
    };
    for (const auto &wanted : cases)
    {
        // This limits the whole request, in seconds. A limit on slowness is the argument after it
        // and gives another error, "too slow".
        const int32_t patience = wanted.Error == "timed out" ? 1 : 60; // the others may be slow on a busy machine
        const auto request = WebRequest::Get(wanted.Address, {}, patience);
        request->Wait();
        EXPECT_EQ(request->Result(), wanted.Result) << wanted.Address;
        EXPECT_EQ(request->Code(), wanted.Code) << wanted.Address;
        EXPECT_NE(request->Error().find(wanted.Error), std::string::npos) << wanted.Address << ": " << request->Error();
        // The file that "/file" redirects to exists and can be read, so only a refusal to go from
        // http to a file keeps its text out.
        EXPECT_NE(request->Text(), "secret");
    }
}

TEST(WebRequest, KeepsSecretsOnTheirWay)
{
    std::atomic<int> overheard = 0;
    // The comma counts the call first and then returns the answer.
    const auto answer = [&](const auto &) { return ++overheard, HttpServer::Answer("news"); };
    const HttpServer open(answer);
    const auto secure = HttpServer::Untrusted(answer);
    // The first server redirects to one of these. Going on from https to plain http has to fail,
    // going on to https has to work.
    const std::pair<std::string, CURLcode> cases[] = {{open.Address(), CURLE_UNSUPPORTED_PROTOCOL},
                                                      {secure->Address(), CURLE_OK}};
    for (const auto &[next, result] : cases)
    {
        // Code 307 makes the client send the same POST with its body again, where a 302 would have
        // libcurl turn it into a GET. So the password would travel along.
        const auto first = HttpServer::Untrusted(
            [&](const auto &) { return HttpServer::Answer("", "307 Moved", "Location: " + next + "\r\n"); });
        // Declared before the request, so that the request is released first.
        const Connections connections;
        // Replaces the five letters "https" by capitals. The scheme has to be recognised whatever
        // its case.
        const auto request = connections.Open("HTTPS" + first->Address().substr(5), 10);
        const auto set = [&](CURLoption aOption, auto aValue)
        { Engine::curl_easy_setopt(request.get(), aOption, aValue); };
        // The certificates of these servers are untrusted, so without this the transfer would end
        // before the redirect. The options are set after Open, to stand over what it chose, and
        // before Begin, which starts the transfer with them.
        for (const CURLoption check : {CURLOPT_SSL_VERIFYPEER, CURLOPT_SSL_VERIFYHOST}) set(check, 0L);
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_POSTFIELDS, "password");
        set(
            CURLOPT_WRITEFUNCTION, +[](char *, size_t, size_t aLength, void *) { return aLength; });
        connections.Begin(request.get());
        // Stays empty until Advance reports the end. If Advance returns false without a report,
        // the loop ends too, and the comparison below fails because an empty optional equals no
        // code.
        std::optional<CURLcode> ended;
        while (!ended && connections.Advance([&](CURL *, CURLcode aCode) { ended = aCode; })) connections.Wait(1000);
        EXPECT_EQ(ended, result) << next;
    }
    // Just the secure server was reached. Had the password gone to the open one as well, this
    // would be 2.
    EXPECT_EQ(overheard, 1);
}

TEST(WebRequest, WaitsAsLongAsSomethingComes)
{
    const std::string text(15'000, 'x');
    const auto answer = [&](const HttpServer::Request &aRequest)
    {
        // Promises 99999 bytes, sends 15000 and asks to keep the connection, so the request is
        // left waiting for a rest that doesn't come.
        if (aRequest.Path == "/half")
            return "HTTP/1.1 200 OK\r\nConnection: keep-alive\r\nContent-Length: 99999\r\n\r\n" + text;
        return aRequest.Path == "/silent" ? std::string() : HttpServer::Answer(text);
    };
    HttpServer slow(answer), dripping(answer);
    // Bytes per second: 15000 bytes take three seconds, longer than the two seconds of slowness
    // that the request allows. It must succeed nevertheless, as bytes keep coming.
    slow.Speed = 5'000;
    // Here something comes all the time too, but too little of it: the limit is one of speed and
    // not just of silence.
    dripping.Speed = 200;
    const auto got = WebRequest::Get(slow.Address("/slow"), {}, 0, 2);
    const auto silent = WebRequest::Get(slow.Address("/silent"), {}, 60, 1);
    const auto drip = WebRequest::Get(dripping.Address("/drip"), {}, 60, 1);
    const HttpServer quick(answer);
    // Started last, with one second of patience, so it must have given up by the time the three
    // seconds of the first request are over.
    const auto half = WebRequest::Get(quick.Address("/half"), {}, 60, 1);
    got->Wait();
    EXPECT_EQ(got->Text(), text) << got->Error();
    EXPECT_TRUE(half->IsDone()) << "that takes three seconds";
    for (const auto &request : {silent, drip})
    {
        request->Wait();
        EXPECT_NE(request->Error().find("too slow"), std::string::npos) << request->Error();
    }
}

TEST(WebRequest, TakesNoMoreThanItCanHold)
{
    // 1 << 20 is 1048576, the number that the error below spells out.
    constexpr int64_t MOST = 1 << 20;
    // Sent as gzip, these 2 MiB come in while nothing comes out, so the limit has to count bytes
    // before unpacking as well as after. The length 10 keeps the zero bytes of the literal.
    const std::string large(2 * MOST, '~'), named = std::string("\x1F\x8B\x08\x08\0\0\0\0\0\x03", 10) + large;
    // Without a Content-Length the size can't be known beforehand, so the limit has to be noticed
    // while the bytes arrive.
    const auto answer = [](const std::string &aHeader, const std::string &aBody)
    { return "HTTP/1.1 200 OK\r\n" + aHeader + "\r\n" + aBody; }; // without its length
    std::string headers;                                          // of a few bytes, for each costs more
    // Ten thousand headers of four bytes are 40000 bytes, far below MOST, so a limit on bytes of
    // the body wouldn't stop them.
    for (int i = 0; i < 10'000; ++i) headers += "X:\r\n";
    const std::string tooMuch = "the answer has more than 1048576 bytes";
    const struct
    {
        // Exactly MOST bytes are still allowed. The third answer is refused for the length it
        // announces, though no body follows, and the fourth is small as sent and too large only
        // when unpacked.
        std::string Answer, Error;
    } cases[] = {
        {HttpServer::Answer(std::string(MOST, '~')), ""},
        {answer("", large), tooMuch},
        {"HTTP/1.1 200 OK\r\nContent-Length: 99999999999\r\n\r\n", tooMuch},
        {answer("Content-Encoding: gzip\r\n", Packed(large)), tooMuch},
        {answer("Content-Encoding: gzip\r\n", named), tooMuch}, // unpacks to nothing
        {answer(headers, ""), "headers"},
    };
    const HttpServer server([&](const HttpServer::Request &aRequest)
                            { return cases[std::stoul(aRequest.Path.substr(1))].Answer; });
    for (size_t i = 0; i < std::size(cases); ++i)
    {
        const auto request = WebRequest::Get(server.Address("/" + std::to_string(i)), {}, 10, 0, MOST);
        request->Wait();
        // A refused answer leaves nothing behind, not even the part that would have fitted.
        EXPECT_EQ(request->Body().size(), i == 0 ? MOST : 0) << i;
        EXPECT_EQ(request->Error().empty(), i == 0) << i;
        EXPECT_NE(request->Error().find(cases[i].Error), std::string::npos) << i << request->Error();
    }
}

TEST(WebRequest, SharesTheMemoryForAnswers)
{
    // 30 MiB unpacked but little on the wire. The twenty pictures below would take 600 MiB.
    constexpr int64_t ONE = 30 << 20;
    const std::string packed = Packed(std::string(ONE, '~'));
    const HttpServer server(
        [&](const HttpServer::Request &aRequest)
        {
            return aRequest.Path == "/news" ? HttpServer::Answer("news")
                                            : HttpServer::Answer(packed, "200 OK", "Content-Encoding: gzip\r\n");
        });
    std::vector<std::shared_ptr<WebRequest>> pictures;
    for (int i = 0; i < 20; ++i) pictures.push_back(WebRequest::Get(server.Address("/picture")));
    int64_t held = 0;
    for (const auto &picture : pictures)
    {
        picture->Wait();
        held += std::ssize(picture->Body());
        // Each picture is either complete or empty with this error, never a part without one.
        EXPECT_EQ(picture->Error(), picture->Body().empty() ? "all answers together have too many bytes" : "");
    }
    // The answers together may go over the limit by as much as one picture. The check after this
    // one makes sure that not too many are refused either.
    EXPECT_LE(held, WebRequest::MOST_TOGETHER + ONE);
    EXPECT_GE(held, WebRequest::MOST_TOGETHER / 2);
    // The pictures are still held here, so the shared memory is as full as it was.
    const auto news = WebRequest::Get(server.Address("/news"));
    news->Wait();
    EXPECT_EQ(news->Text(), "news") << "what is small comes through";
    const Folder folder;
    Folders::Persistent = folder / "";
    Files::Write(folder / "chart", packed + std::string(1 << 20, '~'));
    // The weak pointer doesn't keep the request. It is gone at the end of the statement unless
    // something else holds on to it.
    const std::weak_ptr<WebRequest> file = WebRequest::Load(folder / "chart");
    EXPECT_EQ(WebRequest::Load(folder / "chart")->Error(), "") << "and so do the app's own files";
    EXPECT_TRUE(file.expired()) << "which stay no longer than they are wanted";

    // The requests themselves stay alive. Taking their bodies has to be enough to make room for
    // another picture.
    for (const auto &picture : pictures) picture->TakeBody();
    const auto next = WebRequest::Get(server.Address("/picture"));
    next->Wait();
    EXPECT_EQ(std::ssize(next->Body()), ONE) << next->Error();
}

TEST(WebRequest, DownloadsIntoFilesTenAtATime)
{
    const Folder folder;
    std::filesystem::create_directory(folder / "files");
    // How many handlers are at work now, and the highest number of them so far.
    std::atomic<int> open = 0, most = 0;
    const HttpServer server(
        [&](const HttpServer::Request &aRequest) -> std::string
        {
            // No handler goes on before ten have been here together, so with fewer at a time the
            // test would hang. Once ten have met, the later ones just sleep their two
            // milliseconds.
            most = std::max<int>(most, ++open);
            do std::this_thread::sleep_for(std::chrono::milliseconds(2)); // for one too many to come
            while (most < 10);
            // Counted off before the answer leaves. Otherwise the next download could start on the
            // freed place and be counted as an eleventh.
            --open;
            if (aRequest.Path == "/none") return "HTTP/1.1 404 Not Found\r\nContent-Length: 10000\r\n\r\nhalf";
            if (aRequest.Path == "/cut") return "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf";
            return HttpServer::Answer(aRequest.Path);
        });
    const struct
    {
        // The server answers with the path itself, so "/long" brings 5 bytes where 4 are wanted
        // and "/short" 6 where 7 are wanted. "/lost" has the right size, but its folder doesn't
        // exist.
        std::string Path, File;
        int64_t Size;
        std::string Error;
    } faulty[] = {
        {"/none", "files/none", 5, "HTTP/1.1 404 Not Found"},
        {"/cut", "files/cut", 10, "remaining"},
        {"/long", "files/long", 4, "5 bytes in place of 4"},
        {"/short", "files/short", 7, "6 bytes in place of 7"},
        {"/lost", "no folder/lost", 5, "no folder/lost: No such file or directory"},
    };
    std::vector<std::shared_ptr<WebRequest>> requests;
    for (const auto &wanted : faulty)
        requests.push_back(WebRequest::Download(server.Address(wanted.Path), {folder / wanted.File, wanted.Size}));
    // A space, "#", "%" and a letter outside of ASCII would each be misread or break the address
    // if they weren't escaped.
    const std::string path = "files/#1 100% 港";
    for (int i = 0; i < 50; ++i)
    {
        const std::string name = path + std::to_string(i);
        // The slashes have to stay as they are. The server echoes the path still escaped, so the
        // size to expect is that of the escaped text, not of the name.
        const std::string sent = WebRequest::Escape("/" + name);
        requests.push_back(WebRequest::Download(server.Address(sent), {folder / name, int64_t(sent.size())}));
    }

    for (size_t i = 0; i < requests.size(); ++i)
    {
        requests[i]->Wait();
        // The faulty ones were pushed first, so their indices match the table. The fifty after
        // them must have no error.
        const std::string error = i < std::size(faulty) ? faulty[i].Error : "";
        EXPECT_NE(requests[i]->Error().find(error), std::string::npos) << requests[i]->Error();
        EXPECT_EQ(requests[i]->Error().empty(), error.empty()) << requests[i]->Error();
    }
    EXPECT_EQ(Files::ReadText(folder / (path + "7")), "/files/%231%20100%25%20%E6%B8%AF7");
    const std::filesystem::directory_iterator left(folder / "files");
    // Fifty complete files and "files/cut". What came with a 404 or in the wrong size is deleted,
    // while a download cut short can be continued later.
    EXPECT_EQ(std::distance(begin(left), end(left)), 51) << "of the others, only what was cut is kept";
    EXPECT_EQ(Files::ReadText(folder / "files/cut"), "half");
    EXPECT_EQ(most, 10);
}

TEST(WebRequest, GoesOnWithADownloadWhereItWas)
{
    const std::string text = "0123456789", type = "200 OK", part = "206 Partial Content";
    const auto range = [](const char *aRange) { return "Content-Range: bytes " + std::string(aRange) + "\r\n"; };
    const std::string packing = "Content-Encoding: gzip\r\n", whole = HttpServer::Answer(text);
    // The file begins with "0123" and is to have 10 bytes, so the rest is asked for as bytes 4 to
    // 9, both included. Asked counts the requests that reach the server: 2 means that the answer
    // didn't fit, by its start, its total, its packing or a code such as 416, and the whole was
    // fetched anew. After a 503 or a text of the wrong length there is no second try, and the four
    // bytes stay.
    const struct
    {
        std::string Answer; // to the question for the rest; the whole comes to any other
        size_t Asked;
        std::string Kept, Error;
    } cases[] = {
        {HttpServer::Answer("456789", part, range("4-9/10")), 1, text, ""},
        {HttpServer::Answer("456789", part, range("4-9/*")), 1, text, ""},
        {whole, 1, text, ""},
        {HttpServer::Answer(Packed(text), "200 OK", packing), 1, text, ""},
        {HttpServer::Answer("", "416 Not There"), 2, text, ""},
        {HttpServer::Answer("", "403 No Parts Here"), 2, text, ""},
        {HttpServer::Answer("", "503 Busy"), 1, "0123", "503 Busy"},
        {HttpServer::Answer("3456789", part, range("3-9/10")), 2, text, ""},
        {HttpServer::Answer("456789", part, range("4-9/11")), 2, text, ""},
        {HttpServer::Answer("456789", part, range("4-9/10") + packing), 2, text, ""},
        {HttpServer::Answer("Please log in"), 1, "0123", "13 bytes in place of 10"},
        {"HTTP/1.1 206 Part\r\nContent-Length: 6\r\n" + range("4-9/10") + "\r\n45", 1, "012345", "remaining"},
        {"HTTP/1.1 200 OK\r\n\r\nlog in", 1, "0123", "6 bytes in place of 10"},
        {"HTTP/1.1 200 OK\r\n\r\nPlease log in", 1, "0123", "more than 10 bytes"},
        {"HTTP/1.1 200 OK\r\n\r\n" + text, 1, text, ""},
    };
    const Folder folder;
    for (const auto &wanted : cases)
    {
        std::atomic<size_t> asked = 0;
        // Holds the server back until the test has read Received, which must count the 4 bytes
        // from the file before anything arrives.
        std::latch isSeen(1);
        const HttpServer server(
            [&](const HttpServer::Request &aRequest)
            {
                isSeen.wait();
                ++asked;
                const auto header = aRequest.Headers.find("range");
                // Any other range, or none, gets the whole text.
                return header != aRequest.Headers.end() && header->second == "bytes=4-9" ? wanted.Answer : whole;
            });
        Files::Write(folder / "file", "0123");
        const auto request = WebRequest::Download(server.Address(), {folder / "file", 10});
        EXPECT_EQ(request->Received(), 4);
        isSeen.count_down();
        request->Wait();
        // The file may have been deleted, which counts as empty here.
        const std::string kept = std::filesystem::exists(folder / "file") ? Files::ReadText(folder / "file") : "";
        EXPECT_EQ(kept, wanted.Kept) << wanted.Answer;
        // What the file holds, not what came over the line: after a second request for the whole
        // it is 10 again.
        EXPECT_EQ(request->Received(), std::ssize(kept)) << wanted.Answer;
        EXPECT_EQ(asked, wanted.Asked) << wanted.Answer;
        EXPECT_EQ(request->Error().empty(), wanted.Error.empty()) << request->Error();
        EXPECT_NE(request->Error().find(wanted.Error), std::string::npos) << request->Error();
    }
}

TEST(WebRequest, LeavesTimeToOthersThatWait)
{
    // Of these, all but the last few are silent.
    constexpr size_t SILENT = WebRequest::MOST_REQUESTS + 20, ALL = SILENT + 10;
    // Requests that have reached the first server. The silent ones are never answered and keep
    // their places.
    std::atomic<size_t> open = 0;
    const HttpServer server(
        [&](const HttpServer::Request &aRequest)
        {
            ++open;
            return aRequest.Path == "/silent" ? std::string() : HttpServer::Answer("news");
        });
    std::vector<std::shared_ptr<WebRequest>> requests;
    // The silent requests take all places of this server and leave 20 more of their kind in the
    // queue, with the ten for news behind them.
    for (size_t i = 0; i < ALL; ++i)
        requests.push_back(i < SILENT ? WebRequest::Post(server.Address("/silent"), {}, {}, {}, 60)
                                      : WebRequest::Get(server.Address("/news"), {}, 60));
    WaitUntil([&] { return open >= WebRequest::MOST_REQUESTS; });
    requests[SILENT - 1]->Cancel(); // while it waits
    requests[SILENT - 1]->Wait();
    // The places are all taken, and neither the cancelled request nor one after it has come to the
    // server.
    EXPECT_EQ(open, WebRequest::MOST_REQUESTS);
    const HttpServer other([](const HttpServer::Request &) { return HttpServer::Answer("more"); });
    const auto elsewhere = WebRequest::Get(other.Address("/"), {}, 60);
    elsewhere->Wait();
    EXPECT_EQ(elsewhere->Text(), "more") << "a silent server holds up its own alone";
    // Frees the places, so that the ten for news get their turn. One of these was cancelled
    // before, which must do no harm.
    for (size_t i = 0; i < SILENT; ++i) requests[i]->Cancel();
    for (const auto &request : requests) request->Wait();
    for (size_t i = SILENT; i < ALL; ++i) EXPECT_EQ(requests[i]->Text(), "news") << requests[i]->Error();
}

TEST(WebRequest, ReadsNoFilesButTheAppsOwn)
{
    const Folder folder;
    // Without a slash at its end, this is also the beginning of "database", a file beside the
    // folder. Comparing the start of the text wouldn't tell them apart.
    Folders::Persistent = folder / "data";
    for (const char *file : {"data/own", "database", "secret"}) Files::Write(folder / file, "secret");
    // Lies inside the folder but leads out of it, so the place has to be judged after links are
    // followed.
    std::filesystem::create_symlink(folder / "secret", folder / "data/link");
    std::filesystem::create_symlink("/dev/zero", folder / "data/endless");
    WriteZip(folder / "secret.zip", {{"a", ToBytes("secret")}});
    WriteZip(folder / "data/own.zip", {{"a", ToBytes("secret")}});
    // Opening a pipe for reading waits for a writer, and none ever comes here, so it must be
    // refused before that.
    ASSERT_EQ(mkfifo((folder / "data/fifo").c_str(), 0600), 0);
    const std::string place = folder / "data/", none = " is no file of the app";
    // The files hold 6 bytes and the request allows 5. So the app's own files fail by their size,
    // which shows that their address was accepted, and the others fail by their place or kind.
    // "%2e%2e" is an escaped "..", so the address has to be decoded before it is judged.
    const std::pair<std::string, std::string> cases[] = {
        {place + "own", "the file has more than 5 bytes"},
        {"jar:file://" + place + "own.zip!/a", "the file has more than 5 bytes"},
        {place + "../secret", none},
        {"file://" + place + "%2e%2e/secret", none},
        {"file:///etc/passwd", none},
        {"jar:file://" + place + "../secret.zip!/a", none},
        {folder / "database", none},
        {place + "link", none},
        {place + "endless", none},
        {place + "fifo", none},
        {place, none},
    };
    for (const auto &[address, error] : cases)
    {
        const auto request = WebRequest::Get(address, {}, 0, 0, 5);
        request->Wait();
        // The error begins with text that differs from case to case, so only its end is compared.
        EXPECT_TRUE(request->Error().ends_with(error)) << address << ": " << request->Error();
        EXPECT_EQ(request->Text(), "");
    }
}

TEST(WebRequest, ReadsFiles)
{
    const Folder folder;
    Folders::Persistent = folder / "";
    Files::Write(folder / "a #1%.txt", "found");
    // The same file, once as a plain path whose "#" and "%" stand for themselves, and once as an
    // address in which they are escaped.
    const std::string path = folder / "a #1%.txt", address = "file://" + (folder / "a%20%231%25.txt").string();
    for (const std::string &file : {path, address})
    {
        const auto request = WebRequest::Get(file);
        request->Wait();
        EXPECT_EQ(request->Text(), "found") << request->Error();
    }
}

TEST(WebRequest, ReadsFilesInArchives)
{
    const Folder folder;
    Folders::Persistent = folder / "";
    // Here the name of the archive is not escaped, though a scheme stands before it, and has to be
    // taken literally.
    const std::string waves(100'000, '~'), archive = "jar:file://" + (folder / "a #1%.zip").string();
    WriteZip(folder / "a #1%.zip", {{"sea/100%.txt", ToBytes("stored")}, {"sea/waves.txt", ToBytes(waves)}});
    Files::Write(folder / "none.zip", "no archive");
    struct Case
    {
        std::string Address, Text, Error;
    };
    // The first element names its type, from which the compiler deduces that of the other braces.
    for (const auto &[address, text, error] : {Case{archive + "!/sea/100%.txt", "stored", ""},
                                               {archive + "!/sea/waves.txt", waves, ""},
                                               {archive + "!/sea", "", "the archive has no such file"},
                                               {archive, "", "the address names no file of the archive"},
                                               {"jar:file://" + (folder / "none.zip").string() + "!/a", "", "no zip"},
                                               {"jar:file:///none.zip!/a", "", "No such file"}})
    {
        const auto request = WebRequest::Get(address);
        request->Wait();
        EXPECT_EQ(request->Text(), text) << address;
        EXPECT_NE(request->Error().find(error), std::string::npos) << address << ": " << request->Error();
        EXPECT_EQ(request->Error().empty(), error.empty()) << address;
    }

    // Writes another archive to the same path. The same address must give the new text, so nothing
    // from the earlier reading may be used again.
    WriteZip(folder / "a #1%.zip", {{"sea/100%.txt", ToBytes("another")}});
    const auto request = WebRequest::Get(archive + "!/sea/100%.txt");
    request->Wait();
    EXPECT_EQ(request->Text(), "another");
}

TEST(WebRequest, RunsManyAtOnceAndTellsTheMainThread)
{
    constexpr int COUNT = 10;
    // The handlers wait for one another, so the test would hang if fewer than ten requests ran at
    // once.
    std::latch all(COUNT); // no request is answered before all have come
    const HttpServer server(
        [&](const HttpServer::Request &aRequest)
        {
            all.arrive_and_wait();
            return HttpServer::Answer(aRequest.Path);
        });

    // Touched by the main thread alone, so it needs no lock. The listener appends, so being told
    // twice would double the text and fail the comparison at the end.
    std::map<std::string, std::string> told;
    const auto listener = [&](const WebRequest &aRequest)
    {
        EXPECT_TRUE(MainThread::IsCurrent());
        told[aRequest.Address()] += aRequest.Text();
        // Thrown on the last call. It must not leave MainThread::Run but end up as a line in the
        // log, which is expected below.
        if (told.size() == COUNT) throw std::runtime_error("enough");
    };
    // The returned pointer is dropped at once. The request has to keep itself alive until its
    // listener is told.
    for (int i = 0; i < COUNT; ++i) WebRequest::Get(server.Address("/" + std::to_string(i)), listener);
    const ExpectedLine line("what follows the request for " + server.Address("/"));
    while (told.size() < COUNT) MainThread::Run();
    for (int i = 0; i < COUNT; ++i) EXPECT_EQ(told[server.Address("/" + std::to_string(i))], "/" + std::to_string(i));
}

TEST(WebRequest, ResumesRoutines)
{
    const HttpServer server([](const auto &) { return HttpServer::Answer("news"); });
    std::string read;
    // Captures nothing and takes the address by value, so the routine has its own copy after the
    // first pause. The string for the result is a reference and has to outlive the routine.
    const auto wait = [](std::string aAddress, std::string &aRead) -> Routine
    {
        const auto request = WebRequest::Get(aAddress);
        co_await request;
        aRead = request->Text();
    };
    Routine routine = wait(server.Address(), read);
    // Step runs the routine up to its next pause and tells whether it goes on. The condition of
    // that pause has to hold before the next step.
    for (bool goesOn = routine.Step(); goesOn; goesOn = routine.Step()) WaitUntil(routine.Current().Condition);
    EXPECT_EQ(read, "news");
}

TEST(WebRequest, CanBeCancelled)
{
    std::latch arrived(1);
    const HttpServer server(
        [&](const auto &)
        {
            arrived.count_down();
            // The server never answers, so the request can't be done before it is cancelled.
            return std::string();
        });
    const auto fail = [](const WebRequest &) { ADD_FAILURE() << "a listener of a cancelled request is told"; };
    const auto request = WebRequest::Get(server.Address(), fail);
    arrived.wait();
    EXPECT_FALSE(request->IsDone());
    request->Cancel();
    request->Wait();
    EXPECT_EQ(request->Result(), EResult::CONNECTION_ERROR);
    // Cancelling what has already ended must do no harm.
    request->Cancel();

    const Folder folder;
    Files::Write(folder / "file", "");
    // Whether the file may be read doesn't matter: the request is done either way, and its
    // listener would be told by the next MainThread::Run.
    const auto done = WebRequest::Get(folder / "file", fail);
    done->Wait();
    done->Cancel(); // before its listener is told
    // Gives both listeners the chance to be called, which would fail the test.
    MainThread::Run();
}

TEST(WebRequest, MayOutliveTheProgram)
{
    // Static, because the test returns while the request is still open and the handler may use the
    // flag after that.
    static std::atomic<bool> arrived = false;
    static const HttpServer server(
        [](const auto &)
        {
            arrived = true;
            arrived.notify_all();
            return std::string();
        });
    WebRequest::Get(server.Address());
    // Blocks while the flag is false. From here on the program may end at any time with a request
    // under way.
    arrived.wait(false);
}
