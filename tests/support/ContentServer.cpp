#include "support/ContentServer.h"

#include <chrono>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace
{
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

std::string ContentServer::Answer(const HttpServer::Request &aRequest)
{
    const std::string path = Unescaped(aRequest.Path), folder = "/" + mFolder.filename().string() + "/";
    const std::string name = path.substr(std::min(folder.size(), path.size()));
    {
        const std::lock_guard lock(mMutex);
        mAsked.push_back(name);
    }
    if (Instead)
        if (const auto answer = Instead(name)) return *answer;

    std::ifstream file(mFolder / name, std::ios::binary);
    if (!path.starts_with(folder) || path.find("..") != path.npos || !fs::is_regular_file(mFolder / name) || !file)
        return HttpServer::Answer("there is no " + path, "404 Not Found");
    const auto size = fs::file_size(mFolder / name);
    std::string answer =
        "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(size) + "\r\nConnection: keep-alive\r\n\r\n";
    const size_t head = answer.size();
    answer.resize(head + size);
    file.read(answer.data() + head, std::streamsize(size));
    return answer;
}
