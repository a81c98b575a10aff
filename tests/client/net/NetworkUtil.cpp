/*
 * Sends HTTP requests to a small local server that echoes method, body and content type, so an
 * expected string such as "GET  -" shows what reached it: no body and no content type. One
 * callback writes answers and errors into a shared list, and a request's outcome is taken from
 * there before the next request starts, or the two would mix.
 */
#include "client/net/NetworkUtil.h"

#include "GameServer.h"
#include "tests/support/Console.h"
#include "tests/support/HttpServer.h"

#include <gtest/gtest.h>

using namespace Engine;
using Quillmark::Framework::Net::NetworkUtil;

TEST(NetworkUtil, GivesTheAnswerOrTheError)
{
    const HttpServer server(
        [](const HttpServer::Request &aRequest)
        {
            if (aRequest.Path == "/none") return HttpServer::Answer("", "404 Not Found");
            if (aRequest.Path == "/silent") return std::string();
            const auto kind = aRequest.Headers.find("content-type");
            return HttpServer::Answer(aRequest.Method + " " + aRequest.Body + " " +
                                      (kind == aRequest.Headers.end() ? "-" : kind->second));
        });
    std::vector<std::string> heard;
    const NetworkUtil::Callback note = [&](const Value &aData, const Value &aError)
    {
        // Bytes mean an answer, their absence an error; the expectation below holds that the two
        // come neither together nor both missing.
        const Bytes *data = aData.If<Bytes>();
        heard.push_back(data ? std::string(data->begin(), data->end()) : "error: " + aError.ToText());
        EXPECT_EQ(data == nullptr, !aError.IsNone());
    };
    const auto hears = [&](const std::string &aExpected)
    {
        EXPECT_TRUE(RunUntil([&] { return !heard.empty(); })) << aExpected;
        // Comparing the whole list catches a callback that came twice; the exchange leaves it
        // empty for the next request.
        EXPECT_EQ(std::exchange(heard, {}), std::vector<std::string>{aExpected});
    };

    const auto got = NetworkUtil::HttpGet(server.Address(), note, 10'000);
    hears("GET  -");
    EXPECT_EQ(got->Text(), "") << "one copy is enough";
    NetworkUtil::HttpGet(server.Address("/none"), note, 999);
    hears("error: HTTP/1.1 404 Not Found");
    NetworkUtil::HttpGet(server.Address("/silent"), note, 300);
    // The error is searched for a part of its text, so hears, which compares whole texts, does not
    // fit here.
    EXPECT_TRUE(RunUntil([&] { return !heard.empty(); }));
    EXPECT_NE(std::exchange(heard, {}).at(0).find("timed out"), std::string::npos);
    NetworkUtil::HttpPost(server.Address(), "application/octet-stream", {'a', 'b'}, note, 0);
    hears("POST ab application/octet-stream");
    NetworkUtil::HttpPost(server.Address(), "", {}, note, 0);
    hears("POST  -");
    // Without a callback the text stays with the request, so the test polls the request itself.
    const auto asked = NetworkUtil::HttpGet(server.Address(), {}, 0);
    EXPECT_TRUE(RunUntil([&] { return asked->IsDone(); }));
    EXPECT_EQ(asked->Text(), "GET  -");

    const ExpectedLine unknown("get url:http://nowhere.invalid/ exception:Cannot resolve destination host");
    NetworkUtil::HttpGet("http://nowhere.invalid/", note, 0);
    hears("error: Cannot resolve destination host");
}
