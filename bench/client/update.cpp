/*
 * Times an update of 2,000 files against curl and md5sum at work in parallel, then measures how
 * much memory one file of 1 GB adds. Make writes the files and their lines, ReadList turns the
 * lines into a list, and Fetch runs frames until the Update routine sets its flag. All files lie
 * in a temporary folder that is removed at the end. The exit code depends on the timing alone; the
 * memory is only printed.
 */
#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/update/UpdateRun.h"
#include "engine/coding/Digest.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/Memory.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "support/Compare.h"
#include "support/Server.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>

using namespace Engine;
using namespace Quillmark::Game;
using Quillmark::Framework::AssetManager::AssetMgr;
using List = UpdateFiles::AssetList;
namespace fs = std::filesystem;

namespace
{
constexpr int FILES = 2000;
constexpr size_t SIZE = 250'000;

/// What carries an update through its frames.
struct Screen : Component
{
};
const auto screen = Describe<Screen, Component>("Screen");

// The list and the address are taken by value, since the routine goes on after the call that made
// it has returned. aIsDone is a reference and must outlive it; Fetch sees to that by waiting.
Routine Update(std::shared_ptr<List> aTarget, std::string aAddress, bool &aIsDone)
{
    UpdateRun run;
    // The two empty lists stand for having nothing yet, so the whole target counts as missing.
    co_await run.Begin(UpdateFiles::FindMissing(*aTarget, List(), List()));
    co_await run.StartDownload(aAddress);
    co_await run.StartCheck();
    // An update that left files unchecked would give a meaningless time, so the program stops.
    if (run.VerifyCount() != run.TotalCount()) std::abort();
    aIsDone = true;
}

void Fetch(const std::shared_ptr<List> &aTarget, const std::string &aAddress)
{
    // Each round starts with an empty folder; files from the round before would otherwise already
    // be there.
    fs::remove_all(AssetMgr::ResHotfixRoot);
    fs::create_directories(AssetMgr::ResHotfixRoot);
    bool isDone = false;
    SceneObject::Make("Update")->Add<Screen>()->Start(Update(aTarget, aAddress, isDone));
    while (!isDone)
    {
        Frame::Run(1.0 / 60);
        std::this_thread::sleep_for(std::chrono::milliseconds(16)); // as on a screen
    }
}

/// A file of that many bytes, and its line in the list.
std::string Make(const fs::path &aFolder, int aNumber, size_t aSize)
{
    // A thousandth of the file, written a thousand times: 1 GB needs only 1 MB here. The byte
    // repeats after 256 files, but the number in the name keeps equal contents apart.
    const std::string piece(aSize / 1000, char(aNumber)); // this program's memory is measured
    Digest digest("MD5");
    // The name contains the digest, which is known only after the last piece, so the file is
    // renamed at the end.
    std::ofstream file(aFolder / "draft", std::ios::binary);
    for (int i = 0; i < 1000; ++i)
    {
        digest.Add(piece);
        file << piece;
    }
    file.close();
    const std::string name = std::to_string(aNumber) + "." + digest.ToText() + ".bin";
    fs::rename(aFolder / "draft", aFolder / name);
    // Gives the bytes really written: a size of 1,500 would make pieces of 1 byte and a file of
    // 1,000.
    return name + " " + std::to_string(piece.size() * 1000) + "\n";
}

std::shared_ptr<List> ReadList(const std::string &aFiles)
{
    auto list = std::make_shared<List>();
    // The last newline is cut off, so that the list does not end in an empty line.
    if (!list->Init("1.0.0\n;Bundle\n;misc\n" + aFiles.substr(0, aFiles.size() - 1)) || !list->Load()) std::abort();
    return list;
}

// The highest use so far, which never falls; on Linux it is in kilobytes.
int64_t PeakMemory()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;
}
}

int main()
{
    // An array, since mkdtemp writes the final name into it.
    char pattern[] = "/tmp/vesper-bench-XXXXXX";
    const fs::path folder = mkdtemp(pattern);
    const fs::path site = folder / "site";
    fs::create_directory(site);
    AssetMgr::ResHotfixRoot = folder / "res/";
    Console::Shown = ELine::WARNING;
    bool isGood = true;
    {
        const Server server(site);
        std::string names;
        std::ofstream order(folder / "order");
        for (int i = 0; i < FILES; ++i)
        {
            names += Make(site, i, SIZE);
            // The line added last. The search starts before the final newline; for the first file
            // it finds nothing, and npos + 1 gives 0, the start.
            const std::string name = names.substr(names.rfind('\n', names.size() - 2) + 1);
            order << "url = " << server.Address << name.substr(0, name.find(' ')) << "\nremote-name\n";
        }
        order.close();
        const auto list = ReadList(names);
        // Starts from an empty folder too. The sums go one level up, so that ls does not list them
        // among the files.
        const std::string other = "rm -rf '" + (folder / "other").string() + "' && mkdir '" +
                                  (folder / "other").string() + "' && cd '" + (folder / "other").string() +
                                  "' && curl --parallel --parallel-max 10 -K ../order 2> /dev/null && "
                                  "ls | xargs -P 8 -n 50 md5sum > ../sums";
        isGood = Compare({.Work = "an update of 2,000 files, 500 MB",
                          .Ours = [&] { Fetch(list, server.Address); },
                          .BoundName = "curl in parallel, md5sum in parallel",
                          .Bound =
                              [&]
                          {
                              if (std::system(other.c_str()) != 0) std::abort();
                          },
                          .Aim = 1.3});

        const auto large = ReadList(Make(site, FILES, 1'000'000'000));
        // Taken after the small files, so the difference shows only what goes beyond their peak,
        // and 0 if nothing does.
        const int64_t before = PeakMemory();
        Fetch(large, server.Address);
        std::printf("Memory that a file of 1 GB takes on top: %ld MB\n", long((PeakMemory() - before) >> 10));
    }
    fs::remove_all(folder);
    return !isGood;
}
