#pragma once

#include "engine/web/Connections.h"
#include "engine/web/Unpacker.h"
#include "engine/web/WebRequest.h"

#include <cstdio>

namespace Engine
{
/// A request to a server as libcurl carries it out.
class Transfer
{
public:
    Transfer(const Connections &aConnections, std::shared_ptr<WebRequest> aRequest);

    CURL *Handle() const { return mHandle.get(); }
    const WebRequest &Request() const { return *mRequest; }
    /// libcurl is done with it.
    void End(CURLcode aCode);

private:
    static size_t TakeHeader(const char *aLine, size_t, size_t aLength, Transfer *aTransfer);
    static size_t TakeBody(const char *aPiece, size_t, size_t aLength, Transfer *aTransfer);
    std::string Header(const char *aName) const;
    void OpenFile();
    // These two throw what is wrong with the answer.
    void Begin();
    void Keep(std::string_view aPiece);
    /// False if it is more than there should be.
    bool IsWithin(int64_t aLength);
    void WriteFile(std::string_view aPiece);
    /// Keeps it if it is what was wanted.
    void EndFile(bool aIsAnswered);
    static int Watch(Transfer *aTransfer, curl_off_t aWhole, curl_off_t aReceived, curl_off_t, curl_off_t);

    std::shared_ptr<WebRequest> mRequest;
    char mReason[CURL_ERROR_SIZE] = "";
    std::string mStatus; // "HTTP/1.1 404 Not Found"
    size_t mHeadersSize = 0;
    std::optional<Unpacker> mUnpacker;
    bool mHasBegun = false;
    std::unique_ptr<std::FILE, int (*)(std::FILE *)> mFile{nullptr, std::fclose};
    std::string mFault; // in place of libcurl's reason
    std::unique_ptr<curl_slist, void (*)(curl_slist *)> mHeaders{nullptr, curl_slist_free_all};
    Connections::Request mHandle; // goes before what it uses
};
}
