#include "engine/video/MovieThread.h"

#include "engine/audio/Mixer.h"
#include "engine/coding/PackedFile.h"
#include "engine/core/Library.h"
#include "engine/core/ZipFile.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <set>
#include <thread>

extern "C" Engine::Movie *OpenMovie(const Engine::Movie::Source &, const std::atomic<bool> &);

namespace Engine
{
namespace
{
/// The queues of all that is played, or will be.
struct Playing
{
    std::mutex Mutex;
    std::condition_variable Changed;
    std::set<MovieQueue *> Queues;
};

Playing &All()
{
    static auto &all = *new Playing; // never ends, for others end at the very last
    return all;
}

void EndAll()
{
    Playing &all = All();
    std::unique_lock lock(all.Mutex);
    for (MovieQueue *queue : all.Queues) queue->End();
    // So that they end before what they use. Not for longer, as a disk or a decoder can take any time. By this clock,
    // as the thread sanitizer overlooks waiting by the steady one.
    all.Changed.wait_until(lock, std::chrono::system_clock::now() + std::chrono::milliseconds(100),
                           [&] { return all.Queues.empty(); });
}

/// For all others that are to end: each has its pictures and decoders up to then. False if the next one is to end, too.
bool WaitForEnding(const MovieQueue &aNext)
{
    Playing &all = All();
    std::unique_lock lock(all.Mutex);
    const auto ends = [](const MovieQueue *aOne) { return aOne->IsToEnd.load(); };
    all.Changed.wait(lock, [&] { return aNext.IsToEnd || std::ranges::none_of(all.Queues, ends); });
    return !aNext.IsToEnd;
}

/// A movie in an archive is read where it lies, unless it is packed smaller there.
Movie::Source Unpacked(Movie::Source aSource)
{
    const auto packed = PackedFile::At(aSource.Path);
    if (!packed) return aSource;
    const ZipFile archive(packed->Archive);
    const ZipReader::Entry *entry = archive.Find(packed->Name);
    if (!entry) throw std::runtime_error("the archive has no such file");
    if (entry->IsDeflated) return {"", std::make_shared<Bytes>(archive.Read(*entry))};
    return {packed->Archive, nullptr, archive.BeginOf(*entry), entry->Size};
}

/// Gives where the round ends that begins there. None if it was to end before.
std::optional<double> Decode(const Movie::Source &aSource, MovieQueue &aTo, double aBegin)
{
    const std::unique_ptr<Movie> movie = Movie::Open(aSource, aTo.IsToEnd);
    bool hasPictures = true;
    std::optional<int64_t> place; // of its next sound
    if (movie->HasSound()) place = std::llround(aBegin * Mixer::RATE);
    std::vector<Sample> sound;
    while (hasPictures || place)
    {
        switch (aTo.WaitForRoom(hasPictures, place))
        {
        case MovieQueue::ELack::NOTHING: return std::nullopt;
        case MovieQueue::ELack::SOUND:
            sound.clear();
            if (movie->Read(sound))
            {
                aTo.Put(sound, *place);
                *place += std::ssize(sound);
            }
            else place.reset();
            break;
        case MovieQueue::ELack::PICTURE:
            MoviePicture picture = aTo.Reuse();
            hasPictures = movie->Read(picture, aTo.IsLate());
            picture.Time += aBegin;
            if (hasPictures) aTo.Put(std::move(picture));
            break;
        }
    }
    return aBegin + movie->End();
}

void Decode(Movie::Source aSource, MovieQueue &aTo)
{
    try
    {
        aSource = Unpacked(std::move(aSource));
        double end = 0;
        do
        {
            const std::optional<double> next = Decode(aSource, aTo, end);
            if (!next) return;
            end = *next;
        } while (aTo.Loops);
        aTo.Finish(end);
    }
    catch (const std::exception &error)
    {
        aTo.Fail(error.what());
    }
}
}

std::unique_ptr<Movie> Movie::Open(const Source &aSource, const std::atomic<bool> &aIsToEnd)
{
    static const Entry<decltype(OpenMovie)> entry{"movies", "OpenMovie"};
    const auto open = entry.Get();
    // A script may leave the program at any time. What was loaded only now would end before anything else.
    [[maybe_unused]] static const int atExit = std::atexit(&EndAll);
    return std::unique_ptr<Movie>(open(aSource, aIsToEnd));
}

void MovieThread::Play(Movie::Source aSource, std::shared_ptr<MovieQueue> aQueue)
{
    Playing &all = All();
    std::lock_guard lock(all.Mutex);
    std::thread(
        [&all, source = std::move(aSource), queue = aQueue]() mutable
        {
            pthread_setname_np(pthread_self(), "movies");
            if (WaitForEnding(*queue)) Decode(std::move(source), *queue);
            const std::lock_guard end(all.Mutex);
            all.Queues.erase(queue.get());
            all.Changed.notify_all();
        })
        .detach();
    all.Queues.insert(aQueue.get());
}

void MovieThread::End(MovieQueue &aQueue)
{
    const std::lock_guard lock(All().Mutex);
    aQueue.End();
    All().Changed.notify_all();
}
}
