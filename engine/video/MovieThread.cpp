#include "engine/video/MovieThread.h"

#include "engine/audio/Mixer.h"
#include "engine/coding/PackedFile.h"
#include "engine/core/Library.h"
#include "engine/core/ZipFile.h"

#include <cmath>
#include <cstdlib>
#include <set>

extern "C" Engine::Movie *OpenMovie(const Engine::Movie::Source &, const std::atomic<bool> &);

namespace Engine
{
static std::set<MovieThread *> &Running()
{
    static auto *const all = new std::set<MovieThread *>; // never ends, for others end at the very last
    return *all;
}

/// A movie in an archive is read where it lies, unless it is packed smaller there.
static Movie::Source Unpacked(Movie::Source aSource)
{
    const auto packed = PackedFile::At(aSource.Path);
    if (!packed) return aSource;
    const ZipFile archive(packed->Archive);
    const ZipReader::Entry *entry = archive.Find(packed->Name);
    if (!entry) throw std::runtime_error("the archive has no such file");
    if (entry->IsDeflated) return {"", std::make_shared<Bytes>(archive.Read(*entry))};
    return {packed->Archive, nullptr, archive.BeginOf(*entry), entry->Size};
}

std::unique_ptr<Movie> Movie::Open(const Source &aSource, const std::atomic<bool> &aIsToEnd)
{
    static const Entry<decltype(OpenMovie)> open{"movies", "OpenMovie"};
    return std::unique_ptr<Movie>(open(aSource, aIsToEnd));
}

MovieThread::MovieThread(Movie::Source aSource, std::shared_ptr<MovieQueue> aQueue)
    : mSource(std::move(aSource)), mQueue(std::move(aQueue)), mThread([this] { Run(); })
{
    Running().insert(this);
}

void MovieThread::End()
{
    Running().erase(this);
    mQueue->End();
    if (mThread.joinable()) mThread.join();
}

void MovieThread::EndAll()
{
    while (!Running().empty()) (*Running().begin())->End();
}

void MovieThread::Run()
{
    try
    {
        mSource = Unpacked(std::move(mSource));
        double end = 0;
        do
        {
            const std::optional<double> next = Run(end);
            if (!next) return;
            end = *next;
        } while (Loops);
        mQueue->Finish(end);
    }
    catch (const std::exception &error)
    {
        mQueue->Fail(error.what());
    }
}

std::optional<double> MovieThread::Run(double aBegin)
{
    const std::unique_ptr<Movie> movie = Movie::Open(mSource, mQueue->IsToEnd);
    // A script may leave the program at any time. What was loaded only now would end before anything else.
    static const int atExit = std::atexit(&EndAll);
    (void)atExit;

    bool hasPictures = true, hasSound = movie->HasSound();
    auto place = int64_t(std::llround(aBegin * Mixer::RATE));
    std::vector<Sample> sound;
    while (hasPictures || hasSound) switch (mQueue->WaitForRoom(hasPictures, hasSound))
        {
        case MovieQueue::ELack::NOTHING: return std::nullopt;
        case MovieQueue::ELack::SOUND:
            sound.clear();
            hasSound = movie->Read(sound);
            if (hasSound) mQueue->Put(sound, place);
            else mQueue->Hush();
            place += std::ssize(sound);
            break;
        case MovieQueue::ELack::PICTURE:
            MoviePicture picture = mQueue->Reuse();
            hasPictures = movie->Read(picture, mQueue->IsLate());
            picture.Time += aBegin;
            if (hasPictures) mQueue->Put(std::move(picture));
            break;
        }
    return aBegin + movie->End();
}
}
