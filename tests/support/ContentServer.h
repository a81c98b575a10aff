#pragma once

#include "tests/support/HttpServer.h"

#include <filesystem>
#include <mutex>
#include <optional>

/// A content server on this machine: the files of a folder, for the length of a test or as long as somebody tries an
/// update by hand.
class ContentServer
{
public:
    /// Port 0 is any free one.
    explicit ContentServer(std::filesystem::path aFolder, uint16_t aPort = 0);

    /// Behind it, the folder's own name leads to the files.
    std::string Address() const { return mServer.Address(""); }

    /// Bytes a second, of each file.
    void SetSpeed(size_t aSpeed) { mServer.Speed = aSpeed; }
    /// Gives an answer in place of the file of that name, or none. From any thread; to be set before there are
    /// requests.
    std::function<std::optional<std::string>(const std::string &aName)> Instead;

    /// The names that were asked for, in that order.
    std::vector<std::string> Asked() const;
    /// Bytes of files in all answers. Who asks for a part of a file, gets that.
    size_t Given() const { return mGiven; }

private:
    HttpServer::Reply Answer(const HttpServer::Request &aRequest);
    HttpServer::Reply Content(const std::filesystem::path &aFile, const HttpServer::Request &aRequest);

    const std::filesystem::path mFolder;
    mutable std::mutex mMutex;
    std::vector<std::string> mAsked;
    std::atomic<size_t> mGiven = 0;
    HttpServer mServer;
};
