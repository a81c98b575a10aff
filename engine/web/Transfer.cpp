/*
 * Carries one request through libcurl. The constructor sets up the handle, and libcurl then calls
 * TakeHeader, TakeBody and Watch with the Transfer as their data. The first piece of a body leads
 * to Begin, which tells from the answer's headers whether to unpack and what becomes of the file;
 * what comes out goes on to Keep, into memory or the file. A callback that finds something wrong
 * leaves it in mFault and stops the transfer. End makes the request's result of that, the status
 * and libcurl's code, or hands the request back to be sent anew.
 */
#include "engine/web/Transfer.h"
#include "engine/web/Answer.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <unistd.h>

namespace Engine
{
namespace
{
constexpr long DOWNLOAD_PIECE = 512 << 10; // bytes; curl heeds no limit of speed with so large a buffer
constexpr long LEAST_SPEED = 2 << 10;      // bytes a second; what comes slower is as good as nothing

/// In seconds, for curl: 0 for none. Nobody waits for ever for a server that is silent.
long LongestSilence(int32_t aWanted, int32_t aTimeOut)
{
    constexpr int32_t OF_ITSELF = 100;
    // With a time-out alone, silence has no limit of its own, for the time-out ends the request
    // anyway: (0, 30) gives 0, (20, 0) gives 20, (0, 0) gives 100.
    return aWanted || aTimeOut ? aWanted : OF_ITSELF;
}

curl_slist *ListOf(const WebRequest::Headers &aHeaders, bool aMayBePacked)
{
    curl_slist *list = curl_slist_append(nullptr, "Expect:"); // or long bodies would wait for servers that never ask
    list = curl_slist_append(list, "Content-Type:"); // or it would call them a form unless the caller says better
    // Set as a plain header, this doesn't make libcurl unpack anything: the body comes as sent,
    // and mUnpacker has to do it.
    if (aMayBePacked) list = curl_slist_append(list, "Accept-Encoding: gzip, deflate");
    for (const auto &[name, value] : aHeaders) list = curl_slist_append(list, (name + ": " + value).c_str());
    return list;
}

std::runtime_error Unwritable(const std::filesystem::path &aFile)
{
    return std::runtime_error("can't write " + aFile.string() + ": " + std::strerror(errno));
}

std::string OtherSize(int64_t aSize, int64_t aWanted)
{
    return "the answer has " + std::to_string(aSize) + " bytes in place of " + std::to_string(aWanted);
}
}

// mGoesOn is settled here, since mReceived changes as soon as bytes come. A request that goes on
// doesn't ask for packing: the file holds unpacked bytes, and a range of packed ones wouldn't fit
// onto them.
Transfer::Transfer(const Connections &aConnections, std::shared_ptr<WebRequest> aRequest)
    : mRequest(std::move(aRequest)), mGoesOn(mRequest->mReceived > 0),
      mHeaders(ListOf(mRequest->mHeaders, !mGoesOn && !Answer::IsPackedFile(mRequest->mAddress)), curl_slist_free_all),
      mHandle(aConnections.Open(mRequest->mAddress, LongestSilence(mRequest->mLongestSilence, mRequest->mTimeOut)))
{
    CURL *handle = Handle();
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, long(mRequest->mTimeOut));
    curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, mReason);
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, mHeaders.get());
    curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, &Transfer::TakeHeader);
    curl_easy_setopt(handle, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &Transfer::TakeBody);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, this);
    // Without this libcurl wouldn't call Watch, and a cancelled request would run on.
    curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, &Transfer::Watch);
    curl_easy_setopt(handle, CURLOPT_XFERINFODATA, this);
    if (mRequest->mTarget) OpenFile();
    else curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, LEAST_SPEED);
    if (!mRequest->mSent) return;

    const Bytes &body = *mRequest->mSent;
    curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
    // libcurl doesn't copy the body, so mSent has to stay as it is until the handle is gone. The
    // data of an empty body may be null, and libcurl would then look for the body elsewhere.
    curl_easy_setopt(handle, CURLOPT_POSTFIELDS, body.empty() ? "" : reinterpret_cast<const char *>(body.data()));
}

void Transfer::OpenFile()
{
    const auto &[file, size] = *mRequest->mTarget;
    // Appending puts each write at the end of the file, both after what came earlier and after
    // EmptyFile, so nothing has to seek. Without a buffer, a full disk shows at the write itself,
    // and the file's size is what has been written.
    mFile.reset(std::fopen(file.c_str(), "abe"));
    if (mFile) std::setvbuf(mFile.get(), nullptr, _IONBF, 0);
    else mFault = Unwritable(file).what();
    curl_easy_setopt(Handle(), CURLOPT_FAILONERROR, 1L); // an error's page is not read
    curl_easy_setopt(Handle(), CURLOPT_BUFFERSIZE, DOWNLOAD_PIECE);
    // The end of a range is part of it: with 300 of 1000 bytes there, this is "300-999".
    const std::string rest = std::to_string(mRequest->mReceived) + "-" + std::to_string(size - 1);
    if (mGoesOn) curl_easy_setopt(Handle(), CURLOPT_RANGE, rest.c_str());
}

std::shared_ptr<WebRequest> Transfer::End(CURLcode aCode)
{
    using EResult = WebRequest::EResult;
    // Has to be read before the handle goes.
    const long status = Answer(Handle()).Status();
    mRequest->mCode = int32_t(status);
    mHandle.reset();                                      // first, for it still uses the request
    const bool isRefused = status >= 400 && status < 500; // above, the server is only busy or broken for now
    if (mGoesOn && (mIsOtherPart || isRefused))
    {
        // With nothing received, the next Transfer asks for the whole and has mGoesOn false, so a
        // request comes back this way once at most. The file keeps its bytes until BeginFile
        // accepts the new answer.
        mRequest->mReceived = 0;
        return std::move(mRequest);
    }
    // Before the result is chosen, since closing the file or a wrong size may still set mFault.
    if (mRequest->mTarget) EndFile(aCode == CURLE_OK);
    // Half a body is of no use, and its bytes would go on counting against all other requests. The
    // page of a server's error stays if nothing else went wrong.
    if (!mFault.empty()) mRequest->TakeBody();

    EResult result = EResult::CONNECTION_ERROR;
    std::string error = mFault;
    // The server's error goes before a fault found here: a 500 with too long a page is still a
    // PROTOCOL_ERROR. If the connection broke amid that page, libcurl's code makes it a
    // CONNECTION_ERROR.
    if (status >= 400 && (aCode == CURLE_OK || aCode == CURLE_HTTP_RETURNED_ERROR || !mFault.empty()))
    {
        result = EResult::PROTOCOL_ERROR;
        error = mStatus;
    }
    else if (mFault.empty() && aCode == CURLE_OK) result = EResult::SUCCESS;
    else if (aCode == CURLE_COULDNT_RESOLVE_HOST) error = "Cannot resolve destination host"; // callers go by this text
    else if (mFault.empty()) error = *mReason ? mReason : curl_easy_strerror(aCode);
    WebRequest::End(std::move(mRequest), result, std::move(error));
    return nullptr;
}

void Transfer::EndFile(bool aIsWhole)
{
    if (!mFile) return;
    const auto &[file, size] = *mRequest->mTarget;
    // Released first, or mFile would close it a second time. Closing can fail too, and then the
    // file doesn't count as whole.
    if (std::fclose(mFile.release()) != 0 && mFault.empty()) mFault = Unwritable(file).what();
    const int64_t received = mRequest->mReceived;
    if (aIsWhole && received == size && mFault.empty()) return;
    if (aIsWhole && mFault.empty()) mFault = OtherSize(received, size);
    // A whole answer of another size was another file.
    const bool isOther = !mHeldBack && ((aIsWhole && mHasBegun) || received > size);
    // Say 1000 bytes are wanted. An answer that breaks off at 900 leaves them for the next
    // request, while a whole answer of 900 is removed. As long as mHeldBack is there, the file
    // hasn't been touched, so its older bytes stay. Begun() is 0 also for a file of 1000 bytes or
    // more, which nothing could go on from.
    if (isOther || mRequest->mTarget->Begun() == 0) std::remove(file.c_str());
    mRequest->mReceived = mRequest->mTarget->Begun();
}

size_t Transfer::TakeHeader(const char *aLine, size_t, size_t aLength, Transfer *aTransfer)
{
    constexpr size_t LONGEST_STATUS = 200;            // bytes of a line that the log gets
    constexpr size_t MOST = 256 << 10, OF_EACH = 100; // bytes that libcurl keeps until the end
    const std::string_view line(aLine, aLength);
    // After a redirect, the status line of the next answer replaces this one, so the last stays.
    if (line.starts_with("HTTP/"))
        aTransfer->mStatus = line.substr(0, std::min(line.find_last_not_of(" \r\n") + 1, LONGEST_STATUS));
    // Lines of 28 bytes count as 128 each: 2048 of them come to just 256 KiB and pass, and one
    // more ends the transfer. Redirects don't start the count again.
    aTransfer->mHeadersSize += aLength + OF_EACH;
    if (aTransfer->mHeadersSize <= MOST) return aLength;
    aTransfer->mFault = "the answer has too many headers";
    return 0;
}

size_t Transfer::TakeBody(const char *aPiece, size_t, size_t aLength, Transfer *aTransfer)
{
    // No exception may pass through libcurl, which is C. Taking 0 bytes of a piece makes it stop
    // instead.
    try
    {
        if (!aTransfer->mHasBegun) aTransfer->Begin();
        const std::string_view piece(aPiece, aLength);
        if (!aTransfer->mUnpacker) aTransfer->Keep(piece);
        else aTransfer->mUnpacker->Add(piece, [&](std::string_view aUnpacked) { aTransfer->Keep(aUnpacked); });
        return aLength;
    }
    catch (const std::exception &error) // also if there is no memory for it
    {
        aTransfer->mFault = error.what();
        return 0;
    }
}

// Runs at the first piece of the body, when the headers that it asks for are there. An answer
// without a body never gets here, and so leaves the file as it was.
void Transfer::Begin()
{
    if (!mFault.empty()) throw std::runtime_error(mFault); // there is no file to write
    const std::string packing = Answer(Handle()).Packing(mRequest->mAddress);
    const bool isPacked = !packing.empty();
    if (isPacked && packing != "gzip" && packing != "deflate")
        throw std::runtime_error("the answer is packed in another way than gzip");
    if (mFile) BeginFile(isPacked);
    if (isPacked) mUnpacker.emplace();
    // Last, so that an answer refused above doesn't count as begun, and EndFile won't remove the
    // file because of it.
    mHasBegun = true;
}

void Transfer::BeginFile(bool aIsPacked)
{
    constexpr long PARTIAL = 206;
    const auto &[file, size] = *mRequest->mTarget;
    if (const Answer answer(Handle()); answer.Status() == PARTIAL)
    {
        const std::string range = answer.Header("Content-Range"),
                          begin = "bytes " + std::to_string(mRequest->mReceived) + "-";
        const bool isOfAll = range.ends_with("/*") || range.ends_with("/" + std::to_string(size));
        mIsOtherPart = aIsPacked || !isOfAll || !range.starts_with(begin);
        if (mIsOtherPart) throw std::runtime_error("the answer is another part of the file");
        return;
    }
    curl_off_t length = -1;
    curl_easy_getinfo(Handle(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    const bool isLengthKnown = !aIsPacked && length >= 0;
    if (isLengthKnown && length != size) throw std::runtime_error(OtherSize(length, size));
    // This answer starts from the first byte. If its length is the wanted one, the old bytes can
    // go at once. A packed length says nothing of the file's size, so then, as with none, they
    // stay until Keep has seen more.
    if (!isLengthKnown && mRequest->mTarget->Begun() > 0) mHeldBack.emplace();
    else EmptyFile();
    mRequest->mReceived = 0;
}

void Transfer::EmptyFile()
{
    if (ftruncate(fileno(mFile.get()), 0) != 0) throw Unwritable(mRequest->mTarget->File);
}

void Transfer::Keep(std::string_view aPiece)
{
    // Counted before the check, though a piece that is too much isn't stored: EndFile sees by this
    // number that the answer was too long.
    mRequest->mReceived += int64_t(aPiece.size());
    if (!IsWithin(mRequest->mReceived)) throw std::runtime_error(mFault);
    if (!mRequest->mTarget)
    {
        // First, so that a refusal comes before the memory grows.
        mRequest->Claim(aPiece.size());
        mRequest->mBody.insert(mRequest->mBody.end(), aPiece.begin(), aPiece.end());
        return;
    }
    // Outside the block below, since aPiece may point into it until the write.
    std::string held;
    if (mHeldBack)
    {
        constexpr size_t LONGEST_PAGE = 256 << 10; // bytes
        mHeldBack->append(aPiece);
        // A page of 5 KB in place of a large file reaches neither limit, and the file keeps its
        // bytes. At 256 KiB, or at the full size of a smaller file, the answer is accepted: the
        // file is emptied and gets all that was held.
        if (mHeldBack->size() < LONGEST_PAGE && mRequest->mReceived < mRequest->mTarget->Size) return;
        held = std::move(*mHeldBack);
        aPiece = held;
        mHeldBack.reset();
        EmptyFile();
    }
    if (std::fwrite(aPiece.data(), 1, aPiece.size(), mFile.get()) != aPiece.size())
    {
        // Made first, for resizing may change errno. EndFile then finds the file empty and removes
        // it.
        const auto fault = Unwritable(mRequest->mTarget->File);
        std::error_code ignored;
        std::filesystem::resize_file(mRequest->mTarget->File, 0, ignored); // leaves a full disk some room
        throw fault;
    }
}

bool Transfer::IsWithin(int64_t aLength)
{
    const int64_t most = mRequest->mMostBytes;
    if (aLength > most) mFault = "the answer has more than " + std::to_string(most) + " bytes";
    return aLength <= most;
}

int Transfer::Watch(Transfer *aTransfer, curl_off_t aWhole, curl_off_t aReceived, curl_off_t, curl_off_t)
{
    WebRequest &request = *aTransfer->mRequest;
    if (aWhole > 0) request.mProgress = float(double(aReceived) / double(aWhole));
    // As sent: some of it may unpack to nothing. What can't be packed smaller gets a little larger.
    const int64_t packed = std::max(aWhole, aReceived);
    if (request.mCancelled) aTransfer->mFault = "given up";
    // Anything but 0 makes libcurl stop. With a limit of 1,000,000 bytes, 1,002,000 count as
    // 999,998 and pass, while 1,003,000 count as 1,000,997 and don't. As aWhole is the length
    // announced, too large an answer can end before its body has come.
    return !aTransfer->mFault.empty() || !aTransfer->IsWithin(packed - packed / 1000 - 1000);
}
}
