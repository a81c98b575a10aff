#pragma once

#include "client/lua/Callbacks.h"
#include "engine/web/WebRequest.h"

namespace Quillmark::Framework::Net
{
/// Single requests to web servers. The callback gets what the server sent, or an error text. Time-outs are cut to whole
/// seconds, but not to less than one; 0 is none.
class NetworkUtil
{
public:
    using Callback = LuaIntegration::ActionDownloadDataWithError;
    using Request = std::shared_ptr<Engine::WebRequest>;

    static Request HttpGet(const std::string &aUrl, const Callback &aCallback, int32_t aTimeOutMs);
    /// As the above. A name that can't be looked up is tried once more.
    static Request HttpGetTask(const std::string &aUrl, const Callback &aCallback, int32_t aTimeOutMs);
    /// An empty content type is not sent.
    static void HttpPost(const std::string &aUrl, const std::string &aContentType, const Engine::Bytes &aData,
                         const Callback &aCallback, int32_t aTimeOutMs);
    static Engine::Routine HttpPostTask(std::string aUrl, std::string aContentType, Engine::Bytes aData,
                                        Callback aCallback, int32_t aTimeOutMs);
};
}
