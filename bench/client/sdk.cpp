/*
 * Times the game's Downloader against the curl program, once with a single large file and once
 * with many small ones. Both fetch files made here from the same Server, and both empty their
 * target folder within the timed work, so neither finds anything from the run before. Fetch keeps
 * running frames until the downloader has no requests left. The program succeeds only if both
 * comparisons reach their aim.
 */
#include "client/sdk/Downloader.h"
#include "client/sdk/SDKLoom.h"
#include "engine/core/Console.h"
#include "engine/scene/Frame.h"
#include "support/Compare.h"
#include "support/Server.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <thread>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
void Make(const fs::path &aFile, size_t aSize) { std::ofstream(aFile, std::ios::binary) << std::string(aSize, 'x'); }

void Fetch(const std::string &aHost, const fs::path &aFolder, const std::vector<std::string> &aNames)
{
    fs::remove_all(aFolder);
    Downloader downloader;
    downloader.add_cdn_prefix(aHost, 1, 1);
    downloader.set_max_connections(10);
    downloader.start();
    const auto check = [](const std::string &, int32_t aCode)
    {
        // A failed download ends the benchmark, since it would otherwise pass for a quick one.
        if (aCode != 0) std::fprintf(stderr, "code %d\n", aCode), std::abort();
    };
    for (const std::string &name : aNames)
        downloader.exec_request(name, (aFolder / "cache" / name).native(), (aFolder / name).native(), check, "", 0);
    while (downloader.HasRequests())
    {
        Frame::Run(0.001);
        // The short rest keeps the wait from spinning, at the price of noticing the end about a
        // millisecond late.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}
}

int main()
{
    char pattern[] = "/tmp/vesper-bench-XXXXXX";
    const fs::path folder = mkdtemp(pattern);
    const fs::path site = folder / "site";
    fs::create_directory(site);
    Console::Shown = ELine::WARNING;
    SDKLoom::Initialize();
    bool isGood = true;
    {
        const Server server(site);
        const std::string other = "rm -rf '" + (folder / "other").string() + "' && mkdir '" +
                                  (folder / "other").string() + "' && cd '" + (folder / "other").string() +
                                  "' && curl --parallel --parallel-max 10 ";
        const auto curl = [&](const std::string &aWhat)
        {
            if (std::system((other + aWhat + " 2> /dev/null").c_str()) != 0) std::abort();
        };
        Make(site / "large", 500'000'000);
        isGood &= Compare({.Work = "a file of 500 MB",
                           .Ours = [&] { Fetch(server.Address, folder / "ours", {"large"}); },
                           .BoundName = "curl",
                           .Bound = [&] { curl("-O " + server.Address + "large"); },
                           .Aim = 1.1});
        std::vector<std::string> names;
        std::ofstream order(folder / "order");
        for (int i = 0; i < 1000; ++i)
        {
            names.push_back(std::to_string(i));
            Make(site / names.back(), 20'000);
            // The address is joined straight to the name, so it has to end with a slash. With
            // remote-name, curl saves each file under the name it has in the URL.
            order << "url = " << server.Address << names.back() << "\nremote-name\n";
        }
        // curl reads this list, so what is still buffered must be written out first. It finds it
        // as ../order because the command has changed to the folder "other".
        order.close();
        isGood &= Compare({.Work = "1,000 files of 20 KB",
                           .Ours = [&] { Fetch(server.Address, folder / "ours", names); },
                           .BoundName = "curl in parallel",
                           .Bound = [&] { curl("-K ../order"); },
                           .Aim = 1.1});
    }
    fs::remove_all(folder);
    return !isGood;
}
