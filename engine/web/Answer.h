#pragma once

#include "engine/core/LowerCase.h"
#include "engine/core/Trimmed.h"
#include "engine/web/Curl.h"

#include <string>

namespace Engine
{
/// What a server says of its answer: the last one, of those that redirects bring.
class Answer
{
public:
    explicit Answer(CURL *aRequest) : mRequest(aRequest) {}

    long Status() const
    {
        long status = 0;
        curl_easy_getinfo(mRequest, CURLINFO_RESPONSE_CODE, &status);
        return status;
    }
    /// All headers of that name in one, with commas between them.
    std::string Header(const char *aName) const
    {
        constexpr int LAST = -1;
        std::string values;
        curl_header *header = nullptr;
        while (curl_easy_header(mRequest, aName, header ? header->index + 1 : 0, CURLH_HEADER, LAST, &header) ==
               CURLHE_OK)
            values.append(values.empty() ? "" : ",").append(Trimmed(header->value)); // libcurl gives "\r" for none
        return values;
    }
    /// How it was packed for its way, such as "gzip"; empty if it is as it lies there, whatever else the server calls
    /// that: "identity", "utf-8" or nothing.
    std::string Packing(std::string_view aAddress) const
    {
        if (IsPackedFile(aAddress)) return {};
        const std::string all = ToLower(Header("Content-Encoding")); // "identity, x-gzip" is "gzip"
        std::string packing;
        for (const char *way : {"gzip", "deflate", "br", "zstd"})
            for (size_t at = all.find(way); at != all.npos; at = all.find(way, at + 1)) packing += way;
        return packing;
    }
    /// Such a file is wanted as it is, though some servers say that they have packed it.
    static bool IsPackedFile(std::string_view aAddress)
    {
        const auto isEnd = [&](const char *aEnding) { return aAddress.ends_with(aEnding); };
        return isEnd(".gz") || isEnd(".tgz") || isEnd(".br") || isEnd(".zst");
    }

private:
    CURL *mRequest;
};
}
