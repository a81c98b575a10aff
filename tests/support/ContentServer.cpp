/*
 * Serves the files of one folder through an HttpServer. Answer decodes the path, notes the name,
 * lets Instead reply first, and otherwise gives a 404 or leaves the file to Content, which handles
 * ranges. Requests come on several threads, so the list of names has a mutex and the byte count is
 * atomic.
 */
#include "tests/support/ContentServer.h"

#include <cstdio>

namespace fs = std::filesystem;

namespace
{
// "a%20b" becomes "a b": the two digits behind the sign are read as hexadecimal.
std::string Unescaped(const std::string &aPath)
{
    std::string path;
    for (size_t i = 0; i < aPath.size(); ++i)
        if (aPath[i] != '%') path += aPath[i];
        else
        {
            path += char(std::strtol(aPath.substr(i + 1, 2).c_str(), nullptr, 16));
            i += 2;
        }
    return path;
}
}

ContentServer::ContentServer(fs::path aFolder, uint16_t aPort)
    : mFolder(fs::canonical(aFolder)), mServer([this](const auto &aRequest) { return Answer(aRequest); }, aPort)
{
}

std::vector<std::string> ContentServer::Asked() const
{
    const std::lock_guard lock(mMutex);
    return mAsked;
}

HttpServer::Reply ContentServer::Answer(const HttpServer::Request &aRequest)
{
    // For a folder misc, "/misc/a.txt" gives the name "a.txt". The minimum matters for a path
    // shorter than the folder, where substr would throw.
    const std::string path = Unescaped(aRequest.Path), folder = "/" + mFolder.filename().string() + "/";
    const std::string name = path.substr(std::min(folder.size(), path.size()));
    {
        // The lock ends before Instead is called, so that function may itself call Asked.
        const std::lock_guard lock(mMutex);
        mAsked.push_back(name);
    }
    if (Instead)
        if (const auto answer = Instead(name)) return *answer;

    if (!path.starts_with(folder) || path.find("..") != path.npos || !fs::is_regular_file(mFolder / name))
        return HttpServer::Answer("there is no " + path, "404 Not Found");
    return Content(mFolder / name, aRequest);
}

HttpServer::Reply ContentServer::Content(const fs::path &aFile, const HttpServer::Request &aRequest)
{
    const auto header = [&](const char *aName)
    {
        const auto found = aRequest.Headers.find(aName);
        return found == aRequest.Headers.end() ? "" : found->second;
    };
    const size_t size = fs::file_size(aFile);
    const std::string tag = '"' + std::to_string(fs::last_write_time(aFile).time_since_epoch().count()) + '"';
    size_t first = 0, last = size - 1;
    // "bytes=100-" leaves last at the file's end; a range beyond the end or an outdated tag gets
    // the whole file. For an empty file size - 1 wraps around, but last < size then refuses each
    // range.
    const bool isPart = std::sscanf(header("range").c_str(), "bytes=%zu-%zu", &first, &last) > 0 && first <= last &&
                        last < size && (header("if-range").empty() || header("if-range") == tag);

    HttpServer::Reply reply = "HTTP/1.1 200 OK\r\n";
    reply.File = aFile;
    reply.Count = size;
    if (isPart)
    {
        reply.Text = "HTTP/1.1 206 Partial Content\r\nContent-Range: bytes " + std::to_string(first) + "-" +
                     std::to_string(last) + "/" + std::to_string(size) + "\r\n";
        reply.From = first;
        reply.Count = last + 1 - first;
    }
    reply.Text += "ETag: " + tag + "\r\nAccept-Ranges: bytes\r\nContent-Length: " + std::to_string(reply.Count) +
                  "\r\nConnection: keep-alive\r\n\r\n";
    // Counted before sending, so an answer that breaks off counts in full.
    mGiven += reply.Count;
    return reply;
}
