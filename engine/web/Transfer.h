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
    /// libcurl is done with it. Gives the request back if it is to be sent again, since the server didn't go on amid
    /// the file: then for the whole.
    std::shared_ptr<WebRequest> End(CURLcode aCode);

private:
    static size_t TakeHeader(const char *aLine, size_t, size_t aLength, Transfer *aTransfer);
    static size_t TakeBody(const char *aPiece, size_t, size_t aLength, Transfer *aTransfer);
    static int Watch(Transfer *aTransfer, curl_off_t aWhole, curl_off_t aReceived, curl_off_t, curl_off_t);

    // These throw what is wrong with the answer.
    void Begin();
    void BeginFile(bool aIsPacked);
    void EmptyFile();
    void Keep(std::string_view aPiece);

    /// False if it is more than there should be.
    bool IsWithin(int64_t aLength);
    void OpenFile();
    /// Closes the file. Of an answer that broke off, what has come stays.
    void EndFile(bool aIsWhole);

    std::shared_ptr<WebRequest> mRequest;
    const bool mGoesOn;        // it asks for the rest of a file
    bool mIsOtherPart = false; // the server gives another part of the file than it was asked for
    char mReason[CURL_ERROR_SIZE] = "";
    std::string mStatus; // "HTTP/1.1 404 Not Found"
    size_t mHeadersSize = 0;
    std::optional<Unpacker> mUnpacker;
    bool mHasBegun = false; // with an answer that may be what was wanted
    std::unique_ptr<std::FILE, int (*)(std::FILE *)> mFile{nullptr, std::fclose};
    /// An answer that may be a network's page to log in, which must not cost what has come of the file.
    std::optional<std::string> mHeldBack;
    std::string mFault; // in place of libcurl's reason
    std::unique_ptr<curl_slist, void (*)(curl_slist *)> mHeaders{nullptr, curl_slist_free_all};
    Connections::Request mHandle; // the last, so that it ends before what it uses
};
}
