#include "client/net/NetworkUtil.h"

#include "client/core/Log.h"
#include "client/core/MainLoop.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::Net
{
static const auto description = Describe<NetworkUtil>("Quillmark.Framework.Net.NetworkUtil")
                                    .Members<&NetworkUtil::HttpGet, &NetworkUtil::HttpPost>();

namespace
{
constexpr const char *UNKNOWN_HOST = "Cannot resolve destination host";
constexpr int32_t SECOND_TIME_OUT = 100; // seconds

int32_t ToSeconds(int32_t aTimeOutMs) { return aTimeOutMs > 0 ? std::max(aTimeOutMs / 1000, 1) : 0; }

void Answer(WebRequest &aRequest, const NetworkUtil::Callback &aCallback)
{
    if (!aCallback) return;
    Bytes answer = aRequest.TakeBody(); // scripts may keep the request for long, and need not keep the answer with it
    if (aCallback.IsGone()) return;     // the game has begun anew meanwhile
    if (aRequest.Error().empty()) aCallback(std::move(answer), {});
    else aCallback({}, aRequest.Error());
}

void AnswerAtLast(WebRequest &aRequest, const NetworkUtil::Callback &aCallback)
{
    if (aRequest.Result() == WebRequest::EResult::CONNECTION_ERROR)
        Log::Warn("get url:" + aRequest.Address() + " exception:" + aRequest.Error());
    Answer(aRequest, aCallback);
}
}

NetworkUtil::Request NetworkUtil::HttpGet(const std::string &aUrl, const Callback &aCallback, int32_t aTimeOutMs)
{
    return HttpGetTask(aUrl, aCallback, aTimeOutMs);
}

NetworkUtil::Request NetworkUtil::HttpGetTask(const std::string &aUrl, const Callback &aCallback, int32_t aTimeOutMs)
{
    return WebRequest::Get(
        aUrl,
        [aCallback](WebRequest &aRequest)
        {
            if (aRequest.Error() != UNKNOWN_HOST) return Answer(aRequest, aCallback);
            WebRequest::Get(
                aRequest.Address(), [aCallback](WebRequest &aSecond) { AnswerAtLast(aSecond, aCallback); },
                SECOND_TIME_OUT);
        },
        ToSeconds(aTimeOutMs));
}

void NetworkUtil::HttpPost(const std::string &aUrl, const std::string &aContentType, const Bytes &aData,
                           const Callback &aCallback, int32_t aTimeOutMs)
{
    if (MainLoop *loop = MainLoop::Instance())
        loop->Start(HttpPostTask(aUrl, aContentType, aData, aCallback, aTimeOutMs));
}

Routine NetworkUtil::HttpPostTask(std::string aUrl, std::string aContentType, Bytes aData, Callback aCallback,
                                  int32_t aTimeOutMs)
{
    WebRequest::Headers headers;
    if (!aContentType.empty()) headers["Content-Type"] = std::move(aContentType);
    const auto request =
        WebRequest::Post(std::move(aUrl), std::move(aData), std::move(headers), {}, ToSeconds(aTimeOutMs));
    co_await request;
    Answer(*request, aCallback);
}
}
