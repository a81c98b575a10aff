#include "Transfer.h"

#include "engine/web/Answer.h"

#include <cstdio>
#include <exception>
#include <thread>

using Engine::Connections;

namespace
{
EDownload FaultOf(CURLcode aCode)
{
    switch (aCode)
    {
    case CURLE_URL_MALFORMAT:
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_COULDNT_RESOLVE_HOST: return EDownload::ADDRESS_UNKNOWN;
    case CURLE_OPERATION_TIMEDOUT: return EDownload::TIMED_OUT;
    case CURLE_FILE_COULDNT_READ_FILE: return EDownload::NOT_FOUND;
    default: return EDownload::NO_CONNECTION;
    }
}

/// A host's answer, as it comes.
struct Reply
{
    CURL *Request;
    const std::string File; // its address without a query
    Pace &Speed;
    const Watcher &Watch;
    Draft &Content;
    const int64_t From; // the byte from which on it is asked for

    bool HasBegun = false, IsOver = false;
    curl_off_t Size = -1; // of the whole file, if the host tells it
    std::optional<EDownload> Result{};
    std::exception_ptr Error{}; // which can't go through libcurl

    bool MayGoOn() const { return Watch(Size > 0 ? float(double(Content.Size()) / double(Size)) : 0); }

    static size_t TakeBody(const char *aPiece, size_t, size_t aLength, Reply *aReply)
    {
        return aReply->Take({aPiece, aLength}) ? aLength : 0;
    }

    bool Take(std::string_view aBytes)
    {
        constexpr std::chrono::milliseconds MOMENT{10};
        try
        {
            if (!HasBegun) Begin();
            while (!IsOver && !Speed.Takes(aBytes.size()))
            {
                std::this_thread::sleep_for(MOMENT);
                IsOver = !MayGoOn();
            }
            if (IsOver) return false;
            Content.Add(aBytes);
            return true;
        }
        catch (const std::exception &)
        {
            Error = std::current_exception();
            return false;
        }
    }

    /// Does it bring what was asked for?
    void Begin()
    {
        constexpr long LOCAL = 0, WHOLE = 200, PART = 206, NOT_FOUND = 404, NO_SUCH_PART = 416;
        constexpr const char *RANGE = "bytes %" CURL_FORMAT_CURL_OFF_T "-%*d/%" CURL_FORMAT_CURL_OFF_T;
        constexpr curl_off_t SMALL = 100'000; // bytes, which are as soon here again
        const Engine::Answer answer(Request);
        const long status = answer.Status();
        const bool isPacked = !answer.Packing(File).empty();
        std::string version = answer.Header("ETag");
        if (version.empty() || version.starts_with("W/")) version = answer.Header("Last-Modified");
        HasBegun = true;
        if (From > 0 && (status == PART || status == NO_SUCH_PART))
        {
            curl_off_t first = -1;
            std::sscanf(answer.Header("Content-Range").c_str(), RANGE, &first, &Size);
            // Asked for a part of that version alone, a server need not say which one it sends.
            IsOver = first != From || isPacked || (!version.empty() && version != Content.Version());
            if (IsOver) Content.Forget();
        }
        else if (isPacked || (status != WHOLE && status != LOCAL))
        {
            IsOver = true;
            Result = status == NOT_FOUND ? EDownload::NOT_FOUND : EDownload::REFUSED;
        }
        else
        {
            Engine::curl_easy_getinfo(Request, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &Size);
            Content.Begin(0 <= Size && Size <= SMALL ? "" : version);
            Content.CheckRoom(Size); // a full disk shows now, and not after an hour
        }
    }

    void End(CURLcode aCode)
    {
        if (aCode == CURLE_OK && !HasBegun) Take({}); // it has no body
        if (IsOver) return;
        const bool isWhole = Size < 0 || Content.Size() == Size;
        Result = aCode != CURLE_OK ? FaultOf(aCode) : isWhole ? EDownload::DONE : EDownload::NO_CONNECTION;
    }
};
}

std::optional<EDownload> Transfer(const Connections &aConnections, const std::string &aAddress, Limits &aLimits,
                                  const Watcher &aWatcher, Draft &aDraft)
{
    constexpr long PIECE = 512 << 10; // bytes
    constexpr int MOMENT = 100;       // ms until it asks again whether it may go on
    std::unique_ptr<curl_slist, void (*)(curl_slist *)> headers{nullptr, Engine::curl_slist_free_all};
    Connections::Request request = aConnections.Open(aAddress, aLimits.TimeOut);
    const int64_t from = aDraft.Version().empty() ? 0 : aDraft.Size();
    Reply reply{request.get(), aAddress.substr(0, aAddress.find('?')), aLimits.Speed, aWatcher, aDraft, from};

    const auto set = [&](CURLoption aOption, auto aValue) { Engine::curl_easy_setopt(request.get(), aOption, aValue); };
    set(CURLOPT_PROTOCOLS_STR, "http,https,file");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_BUFFERSIZE, PIECE);
    set(CURLOPT_WRITEFUNCTION, &Reply::TakeBody);
    set(CURLOPT_WRITEDATA, &reply);
    if (aLimits.MinSpeed)
    {
        set(CURLOPT_LOW_SPEED_LIMIT, long(aLimits.MinSpeed));
        set(CURLOPT_LOW_SPEED_TIME, long(aLimits.MinSpeedTime));
    }
    if (from > 0)
    {
        // Of a file that has changed meanwhile, the server gives the whole.
        headers.reset(Engine::curl_slist_append(nullptr, ("If-Range: " + aDraft.Version()).c_str()));
        set(CURLOPT_HTTPHEADER, headers.get());
        set(CURLOPT_RANGE, (std::to_string(from) + "-").c_str());
    }

    aConnections.Begin(request.get());
    const auto end = [&](CURL *, CURLcode aCode)
    {
        reply.End(aCode);
        request.reset();
    };
    while (request && reply.MayGoOn())
    {
        if (!aConnections.Advance(end)) return EDownload::NO_CONNECTION;
        aConnections.Wait(request ? MOMENT : 0);
    }
    if (reply.Error) std::rethrow_exception(reply.Error);
    const bool isOther = !reply.Result && from > 0 &&
                         aDraft.Version().empty(); // the server has another file by now, and all of that has to come
    return isOther ? Transfer(aConnections, aAddress, aLimits, aWatcher, aDraft) : reply.Result;
}
