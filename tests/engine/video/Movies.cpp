/*
 * Plays the films that Film::Write makes and checks pictures, sound, news and threads against what
 * was put into them. Many cases open a film with MoviePlayer and step frames with Next, which
 * returns the number on the canvas, while Hear finds the beeps in the mixed sound, so both clocks
 * can be compared. News is gathered as digits: 0 once a film is open, 1 once it plays, 4 at its
 * end, 5 if it fails. Other cases use Movie or MovieQueue without a player, and Slow holds a file
 * back to see who waits for it.
 */
#include "Film.h"

#include "engine/audio/Mixer.h"
#include "engine/audio/SoundEngine.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/Files.h"
#include "engine/core/Time.h"
#include "engine/core/ZipFile.h"
#include "engine/ui/RawImage.h"
#include "engine/video/MovieImage.h"
#include "engine/video/MovieQueue.h"
#include "tests/engine/ui/Desk.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/Threads.h"
#include "tests/support/WaitUntil.h"

#include <cmath>
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <random>
#include <sys/resource.h>
#include <unistd.h>

using namespace Engine;

namespace
{
/// A film on a canvas that it fills.
class Movies : public Desk
{
protected:
    Movies()
    {
        mSurface->Resize(64, 48);
        mImage = AddPart<MovieImage>({0, 0}, {64, 48});
        mPlayer = mImage->Owner().Add<MoviePlayer>();
        mImage->SetPlayer(mPlayer);
        mPlayer->OnNews.Add([this](const MovieNews &aNews) { mNews += std::to_string(int(aNews.Kind)); });
        SoundEngine::OnMixed = [this](std::span<const Sample> aSamples) { Hear(aSamples); };
    }
    // OnMixed is shared by the whole program and holds this fixture, so it must not outlast it.
    ~Movies() override { SoundEngine::OnMixed = nullptr; }

    std::string Make(const Film &aFilm, const std::string &aName = "film.mp4")
    {
        aFilm.Write(mFolder / aName);
        return mFolder / aName;
    }
    /// The picture's number that a frame shows.
    int32_t Next(double aSeconds = 0.02)
    {
        Frame::Run(aSeconds);
        return Film::NumberAt(mSurface->Read(), {0, 0}, {64, 48});
    }
    std::string TakeNews() { return std::exchange(mNews, {}); }

    // A beep begins with the first loud sample after more than 50 ms without one, as the tone's
    // own zero crossings are far shorter. mLoud starts a second below zero so that a beep at the
    // very first sample counts too.
    void Hear(std::span<const Sample> aSamples)
    {
        for (const Sample &sample : aSamples)
        {
            ++mHeard;
            mPeak = std::max(mPeak, sample.Left);
            if (std::abs(sample.Left) < 0.05f) continue;
            if (mHeard - mLoud > Mixer::RATE / 20) mBeeps.push_back(mHeard);
            mLoud = mHeard;
        }
    }

    const Folder mFolder;
    MovieImage *mImage;
    MoviePlayer *mPlayer;
    std::string mNews;
    float mPeak = 0;
    int64_t mHeard = 0, mLoud = -Mixer::RATE; // samples: all, and up to the last beep
    std::vector<int64_t> mBeeps;              // where they began
};

/// Whoever opens the file waits for it, as from a card that is about to fail.
class Slow
{
public:
    // A write lease makes another open of this file block until the lease is given up, which close
    // does. The system then sends its holder SIGIO, which would end the program by default.
    explicit Slow(const std::string &aFile) : mFile(open(aFile.c_str(), O_RDWR | O_CLOEXEC))
    {
        signal(SIGIO, SIG_IGN); // which tells that somebody does
        EXPECT_EQ(fcntl(mFile, F_SETLEASE, F_WRLCK), 0);
    }
    ~Slow() { close(mFile); }
    /// Until somebody waits.
    void Wait() const
    {
        WaitUntil([this] { return IsAwaited(); });
    }
    // While an open is pending, F_GETLEASE tells what the lease is to become, so it is no longer
    // F_WRLCK.
    bool IsAwaited() const { return fcntl(mFile, F_GETLEASE) != F_WRLCK; }

private:
    const int mFile;
};
}

TEST_F(Movies, KeepTimeWithTheirSound)
{
    mPlayer->Open(Make({.Seconds = 60}), true);
    double worst = 0;
    int32_t frames = 0;
    const auto run = [&](double aSeconds)
    {
        const int32_t number = Next(aSeconds);
        if (mBeeps.empty() || mPlayer->Size().x == 0 || !mPlayer->IsPlaying()) return;
        ++frames;
        // Film time by the sound is the full seconds since the first beep plus the samples since
        // the last. A picture is right for 0.04 seconds: number 30 from 1.20 to 1.24, so 1.25
        // heard is 0.01 off.
        const double heard = double(std::ssize(mBeeps) - 1) + double(mHeard - mBeeps.back()) / Mixer::RATE;
        const double begin = number / 25., end = begin + 1 / 25.;
        worst = std::max({worst, begin - heard, heard - end});
    };
    int pauses = 0;
    for (int i = 0; mNews.find('4') == mNews.npos && i < 3000; ++i)
    {
        const bool isSlow = i % 400 < 40; // as on a machine that has much else to do
        // 400 frames take about 13.4 seconds, 4.4 of them in the 40 slow ones. With the one long
        // frame, the film ends near frame 1680, which is why more than 1600 are asked for below.
        run(i == 500 ? 1 : isSlow ? 0.02 + i % 7 * 0.03 : 1 / 40.);
        const bool isSilent = mHeard - mLoud > Mixer::RATE / 5; // or it would be two beeps
        // The film is held twice, from frame 600 by the player and from frame 1200 by the
        // application, each time in the silence between two beeps.
        if (!isSilent || pauses == 2 || i < 600 * (pauses + 1)) continue;
        const bool isPlayers = pauses++ == 0;
        if (isPlayers) mPlayer->Pause();
        else Application::Pause(true);
        const int64_t heard = mHeard;
        const int32_t before = Next();
        for (int j = 0; j < 100; ++j) Next();
        EXPECT_EQ(Next(), before);
        EXPECT_NEAR(mPlayer->Seconds(), before / 25., 0.05);
        mBeeps.back() += mHeard - heard; // time stood still for the film
        if (isPlayers) mPlayer->Play();
        else Application::Pause(false);
    }
    EXPECT_EQ(mNews, "014");
    EXPECT_GT(frames, 1600);
    EXPECT_EQ(pauses, 2);
    EXPECT_EQ(mBeeps.size(), 60u);
    EXPECT_LT(worst, 0.04);
}

TEST_F(Movies, GoOnWhileAllSoundsStandStill)
{
    mPlayer->PausesWithApp = false;
    mPlayer->Open(Make({.Seconds = 6}), true);
    while (mPlayer->Seconds() < 1) Next();
    // Without mixed samples the film has to go by the frames: 100 of 0.02 seconds bring it from 1
    // to 3.
    SoundEngine::Suspend();
    for (int i = 0; i < 100; ++i) Next();
    EXPECT_NEAR(mPlayer->Seconds(), 3, 0.05);
    SoundEngine::Wake();
    // mLoud keeps its older, larger count, so the rest of the beep at 3 seconds is not taken for a
    // new one, and the first found is that at 4.
    mHeard = 0;
    mBeeps.clear();
    const double before = mPlayer->Seconds();
    while (mBeeps.empty() && mPlayer->IsPlaying()) Next();
    ASSERT_EQ(mBeeps.size(), 1u);
    EXPECT_NEAR(before + double(mBeeps[0]) / Mixer::RATE, 4, 0.05) << "the sound is there, too";
    SoundEngine::Suspend();
    for (int i = 0; i < 110; ++i) Next();
    SoundEngine::Wake();
    EXPECT_EQ(mNews, "014");
}

TEST_F(Movies, DoWhatTheyAreTold)
{
    const std::string film = Make({.Seconds = 1.2, .Rate = 10});
    mPlayer->Open(film, false);
    EXPECT_EQ(Next(), 0) << "its first picture, until it is to play";
    EXPECT_EQ(Next(1), 0);
    EXPECT_EQ(TakeNews(), "0");
    mPlayer->Play();
    // Puts the clock a little past the start, so that the later steps land well inside a picture:
    // 3 at 0.36, 4 at 0.46, 5 at 0.56, 6 at 0.66.
    Next(0.01);
    EXPECT_EQ(Next(0.35), 3);
    EXPECT_EQ(TakeNews(), "1");

    Application::Pause(true);
    EXPECT_EQ(Next(5), 3);
    Application::Pause(false);
    EXPECT_EQ(Next(0.1), 4);
    // The application stays paused from the next line on, so the rest of this case plays just
    // because this is off.
    mPlayer->PausesWithApp = false;
    Application::Pause(true);
    EXPECT_EQ(Next(0.1), 5);
    mImage->Owner().SetActive(false);
    EXPECT_EQ(Next(5), -1);
    mImage->Owner().SetActive(true);
    EXPECT_EQ(Next(0.1), 6);

    EXPECT_EQ(Next(5), 11) << "its last picture stays";
    EXPECT_EQ(TakeNews(), "4");
    EXPECT_FALSE(mPlayer->IsPlaying());
    mPlayer->Play();
    EXPECT_EQ(Next(), 0) << "from the beginning";
    mPlayer->Stop();
    EXPECT_EQ(Next(), -1);
    EXPECT_EQ(mPlayer->Size(), Vector2(0));

    TakeNews();
    mPlayer->Loops = true;
    mPlayer->OpenBytes(Files::Read(film), true);
    mBeeps.clear();
    Next();
    int32_t last = Next(), seen = 0;
    for (int i = 0; i < 60; ++i)
    {
        const int32_t number = Next(0.1);
        // Counts pictures across the end of a round: from 11 to 0 is (0 - 11 + 12) % 12 = 1.
        seen += (number - last + 12) % 12;
        last = number;
    }
    EXPECT_NEAR(seen, 60, 1) << "five rounds";
    EXPECT_EQ(TakeNews(), "01");
    ASSERT_GE(mBeeps.size(), 9u);
    // Beeps come at 0 and 1 in each round, so their distances are 1 and 0.2 seconds by turns, and
    // every second one is a round apart.
    for (size_t i = 0; i + 2 < mBeeps.size(); ++i)
        EXPECT_NEAR(double(mBeeps[i + 2] - mBeeps[i]) / Mixer::RATE, 1.2, 0.01) << "two beeps a round";

    const auto loudest = [&]
    {
        mPeak = 0;
        Next(1.2);
        return mPeak;
    };
    // A tone with a peak of 0.5 in one channel comes as 0.5 * 0.707 = 0.35 from each of two; a
    // volume of 0.4 makes that 0.14.
    EXPECT_NEAR(loudest(), 0.35, 0.05) << "half as loud from each side";
    mPlayer->SetVolume(0.4f);
    Next(0.1);
    EXPECT_NEAR(loudest(), 0.14, 0.03);
    mPlayer->SetMuted(true);
    Next(0.1);
    EXPECT_EQ(loudest(), 0);
}

TEST_F(Movies, KeepTheirShape)
{
    const std::string film = Make({.Width = 100, .Height = 50, .Seconds = 0.1});
    const auto numberIn = [&](glm::ivec2 aFrom, glm::ivec2 aTo)
    { return Film::NumberAt(mSurface->Read(), aFrom, aTo); };
    mPlayer->Open(film, false);
    // The film is 64 by 32 at the lower edge. Over the whole canvas NumberAt looks for red in row
    // 36, above the film; between the corners below it looks in row 24.
    EXPECT_EQ(Next(), -1);
    EXPECT_EQ(numberIn({0, 0}, {64, 32}), 0);
    EXPECT_EQ(mSurface->Read().At(32, 40), BLACK) << "nothing above it";
    EXPECT_GT(mSurface->Read().At(60, 24).r, 250);
    mImage->SetCovers(true);
    Next();
    // Covering makes it 96 by 48, held at the left. Column 60 is then in field 60 * 4 / 96 = 2,
    // the last digit, and digit 0 shows as a grey of about 10.
    EXPECT_NEAR(mSurface->Read().At(60, 40).r, 10, 2) << "its right side is cut, and with that what is red";

    auto *other = AddPart<RawImage>({0, 0}, {32, 16});
    other->SetTexture(mPlayer->Texture());
    Next();
    EXPECT_EQ(numberIn({0, 0}, {32, 16}), 0) << "its texture can be shown by others too";
    DestroyNow(mPlayer);
    DestroyNow(other);
    Next();
    EXPECT_EQ(mSurface->Read().At(32, 24), BLACK);
}

TEST_F(Movies, HaveAnySize)
{
    const auto play = [&](const Film &aFilm)
    {
        mPlayer->Open(Make(aFilm), false);
        return Next();
    };
    EXPECT_EQ(play({.Width = 1280, .Height = 720, .Seconds = 0.1}), -1);
    EXPECT_EQ(Film::NumberAt(mSurface->Read(), {0, 6}, {64, 42}), 0);
    // No multiples of 16, so a decoder's buffers may be wider than the picture, and none of that
    // may show. Digit 0 is a dark grey, so black means a gap.
    for (const int width : {61, 67, 132})
    {
        EXPECT_EQ(play({.Width = width, .Height = width * 3 / 4, .Seconds = 0.1}), 0) << width;
        const Picture seen = mSurface->Read();
        for (const int x : {1, 2, 61, 62}) EXPECT_NE(seen.At(x, 24), BLACK) << x << " of " << width;
    }
    play({.Width = 1, .Height = 1, .Seconds = 0.1});
    EXPECT_EQ(mPlayer->Size(), Vector2(1));

    // Two films in one file, as they are sent one after the other.
    Bytes both = Files::Read(Make({.Seconds = 0.4, .Pictures = "mpeg2video", .Sound = "mp2"}, "a.ts"));
    // A transport stream can go on with another, which an MP4 could not. Times start at 0 again in
    // the second film; the checks fall 0.3 and 0.6 seconds into 0.8.
    const Bytes second = Files::Read(
        Make({.Width = 96, .Height = 48, .Seconds = 0.4, .Pictures = "mpeg2video", .Sound = "mp2"}, "b.ts"));
    both.insert(both.end(), second.begin(), second.end());
    mPlayer->OpenBytes(both, true);
    for (int i = 0; i < 15; ++i) Next();
    EXPECT_EQ(mPlayer->Size(), Vector2(64, 48));
    for (int i = 0; i < 15; ++i) Next();
    EXPECT_EQ(mPlayer->Size(), Vector2(96, 48));
    EXPECT_GE(Film::NumberAt(mSurface->Read(), {0, 0}, {64, 32}), 0);
}

TEST_F(Movies, PlayOutOfArchives)
{
    const Bytes film = Files::Read(Make({.Seconds = 0.4}));
    ZipWriter archive;
    // An entry in front, so that the film does not begin where the archive does.
    archive.AddStored("sea/waves", Bytes(1000, '~'));
    archive.AddStored("stored.mp4", film);
    archive.Add("smaller.mp4", film);
    Files::Write(mFolder / "films.zip", archive.Finish());
    ASSERT_TRUE(ZipFile(mFolder / "films.zip").Find("smaller.mp4")->IsDeflated);

    const std::string place = "jar:file://" + std::string(mFolder / "films.zip") + "!/";
    for (const char *name : {"stored.mp4", "smaller.mp4"})
    {
        mPlayer->Loops = true;
        mPlayer->Open(place + name, true);
        // 0.6 seconds are one round of 0.4 and 0.2 of the next, where picture 0.2 * 25 = 5 is due.
        for (int i = 0; i < 30; ++i) Next();
        EXPECT_NEAR(Next(), 5, 2) << name << ": in its second round";
        mPlayer->Loops = false;
        TakeNews();
        for (int i = 0; i < 60 && mPlayer->IsPlaying(); ++i) Next();
        EXPECT_EQ(TakeNews(), "4") << name;
        EXPECT_EQ(mPlayer->Path(), place + name);
    }
}

TEST_F(Movies, TellWhatIsWrongWithThem)
{
    const Film four{.Width = 320, .Height = 240, .Seconds = 4};
    const Bytes film = Files::Read(Make(four));
    const auto write = [&](const std::string &aName, Bytes aContent)
    {
        Files::Write(mFolder / aName, aContent);
        return mFolder / aName;
    };
    const auto text = [](const std::string &aText) { return Bytes(aText.begin(), aText.end()); };
    Bytes holes = film;
    std::fill(holes.begin() + std::ssize(holes) / 4, holes.begin() + std::ssize(holes) * 3 / 4, uint8_t(0));
    const std::string begun = Make(four, "film.mkv");
    const Bytes mkv = Files::Read(begun);
    const std::string UNKNOWN = "it is no movie of a known kind", archive = mFolder / "films.zip";
    Files::Write(archive, ZipWriter().Finish());
    struct Case
    {
        std::string File, Reason;
    };
    // The two playlists name a film that can be played, so following them would not give this
    // reason. Film::Write leaves an MP4's index at the end, which half a file lacks, while
    // Matroska can be played up to the cut.
    for (const auto &[file, reason] :
         {Case{mFolder / "gone.mp4", "No such file or directory"},
          {mFolder / ".", "it is no file"},
          {"jar:file://" + archive + "!/gone.mp4", "the archive has no such file"},
          {write("empty.mp4", {}), UNKNOWN},
          {write("text.mp4", text("Ahoy!")), UNKNOWN},
          {write("picture.mp4", Picture(20, 20).ToPng()), UNKNOWN},
          {write("list.mp4", text("#EXTM3U\n#EXT-X-TARGETDURATION:4\n#EXTINF:4,\n" + begun + "\n")), UNKNOWN},
          {write("concat.mp4", text("ffconcat version 1.0\nfile " + begun + "\n")), UNKNOWN},
          {write("cut.mp4", Bytes(film.begin(), film.begin() + std::ssize(film) / 2)),
           "it is damaged: moov atom not found"},
          {write("cut.mkv", Bytes(mkv.begin(), mkv.begin() + std::ssize(mkv) * 3 / 8)),
           "it breaks off after 1 of 4 seconds"},
          {write("holes.mp4", holes), "it is damaged: channel element 0.0 is not allocated"},
          {Make({.Pictures = ""}, "sound.mp4"), "there are no pictures in it"},
          {Make({.Seconds = 400, .Rate = 1, .Sound = "flac", .SoundRate = 1}, "slow.mkv"),
           "its sound has 1 samples a second, and that can't be"}})
    {
        SCOPED_TRACE(file);
        const ExpectedLine line("can't play \"" + file + "\": ");
        std::string reasons;
        // The listener of the round before refers to a string that is gone, so it must leave
        // before the next film sends news.
        mPlayer->OnNews.Clear();
        mPlayer->OnNews.Add(
            [&](const MovieNews &aNews)
            {
                if (aNews.Kind == EMovieNews::Failed) reasons += aNews.Reason;
            });
        mPlayer->Open(file, true);
        for (int i = 0; i < 300 && mPlayer->IsPlaying(); ++i) Next();
        EXPECT_EQ(reasons, reason);
    }
}

TEST_F(Movies, SurviveAnyDamage)
{
    std::minstd_rand chance; // every run is the same
    const std::atomic<bool> isToEnd = false;
    for (const Film &film : {Film{.Pictures = "libx264"}, Film{.Pictures = "libvpx", .Sound = "libvorbis"}})
    {
        const Bytes whole = Files::Read(Make(film, film.Pictures + ".mkv"));
        for (int i = 0; i < 60; ++i)
        {
            // A new copy for each round, or the faults would add up. There are 1 to 64 of them, as
            // i % 7 runs from 0 to 6; odd rounds keep them within the first 3000 bytes.
            auto damaged = std::make_shared<Bytes>(whole);
            for (int fault = 0; fault < 1 << i % 7; ++fault) // half of them in the header
                (*damaged)[chance() % (i % 2 ? 3000 : whole.size())] = uint8_t(chance());
            int pieces = 0;
            try
            {
                const std::unique_ptr<Movie> movie = Movie::Open({"", damaged}, isToEnd);
                MoviePicture picture;
                std::vector<Sample> sound;
                // One second has 25 pictures, so 1000 pieces mean that reading does not end.
                // Damage may stop it early or throw, but then with a text.
                while (movie->Read(picture, false) && ++pieces < 1000)
                {
                }
                while (movie->HasSound() && movie->Read(sound) && ++pieces < 1000)
                {
                }
            }
            catch (const std::runtime_error &error)
            {
                EXPECT_STRNE(error.what(), "");
            }
            EXPECT_LT(pieces, 1000);
        }
    }
}

TEST_F(Movies, TakeNoMoreThanTheyShow)
{
    const auto most = []
    {
        rusage used = {};
        getrusage(RUSAGE_SELF, &used);
        // The peak of the whole process, which does not sink again, so the limit holds for the
        // three claims together.
        return used.ru_maxrss >> 10; // MB
    };
    const auto before = most();
    for (const std::string claim : {"size", "tracks", "index"}) // of 2 GB, in a few KB
    {
        const ExpectedLine line("none of its pictures can be read");
        mPlayer->Open(Source("tests/engine/video/claims/" + claim + ".mp4"), true);
        Next();
        EXPECT_EQ(TakeNews(), "5") << claim;
        EXPECT_LT(most() - before, 1000) << claim;
    }
}

TEST_F(Movies, PlayTheirMainTracks)
{
    // Pictures behind 17 silent sounds; and the first of two sounds, though the silent one has more bits.
    for (const auto &[name, isLoud] : {std::pair("late.ts", false), {"first.ogg", true}})
    {
        mPlayer->Open(Source("tests/engine/video/tracks/") + name, true);
        while (mPlayer->IsPlaying()) Next();
        EXPECT_EQ(TakeNews(), "014") << name;
        // mPeak is not set back between the two, so the silent film has to come first.
        EXPECT_EQ(mPeak > 0.1f, isLoud) << name;
    }
}

TEST_F(Movies, AskTheDiskForManyBytesAtOnce)
{
    const auto count = []
    {
        std::ifstream about("/proc/self/io");
        std::string line;
        while (std::getline(about, line))
            if (line.starts_with("syscr: ")) return std::stoll(line.substr(7));
        return -1ll;
    };
    const std::string film =
        Make({.Width = 320, .Height = 240, .Pictures = "mpeg2video", .Sound = "mp2", .IsBusy = true}, "film.ts");
    const std::atomic<bool> isToEnd = false;
    const auto before = count();
    const std::unique_ptr<Movie> movie = Movie::Open({film}, isToEnd);
    MoviePicture picture;
    while (movie->Read(picture, false))
    {
    }
    // Transport stream packets have 188 bytes, so one call for each of them would already be too
    // many.
    EXPECT_LT(count() - before, std::ssize(Files::Read(film)) / 200); // other threads read a little, too
}

TEST_F(Movies, LastAsLongAsTheirLongerTrack)
{
    for (const double rest : {-1.5, 1.5})
    {
        const std::string film = Make({.Seconds = 2, .Rest = rest});
        const double end = 2 + std::max(rest, 0.);
        mPlayer->Loops = true;
        mPlayer->Open(film, true);
        while (mPlayer->Seconds() < end + 0.5) Next();
        // Seconds counts on over rounds, so the loop above ends 0.5 seconds into the second one,
        // where picture 12 or 13 is due.
        EXPECT_NEAR(Next(), 13, 2) << rest << ": in its second round";
        mPlayer->Loops = false;
        TakeNews();
        mPlayer->Open(film, true);
        int frames = 0;
        for (; TakeNews() != "4" && frames < 1000; ++frames) Next();
        EXPECT_NEAR(frames * 0.02, end, 0.1) << rest;
    }

    Bytes film = Files::Read(Make({.Seconds = 2, .Rate = 4}, "film.mkv"));
    const Bytes begin{0, 0, 1, 0xb6}; // of a picture
    // Changing the fourth byte keeps the file's size and its sound, but hides where a picture
    // begins. It also moves the search on, as the pattern no longer matches at the same place.
    for (auto at = film.begin(); (at = std::search(at, film.end(), begin.begin(), begin.end())) != film.end();)
        at[3] = 0;
    const ExpectedLine line("none of its pictures can be read");
    mPlayer->OpenBytes(film, true);
    Next();
    EXPECT_EQ(TakeNews(), "5") << "though there is sound";
}

TEST_F(Movies, LeaveOutWhatComesTooLate)
{
    const std::atomic<bool> isToEnd = false;
    const std::string film = Make({.Seconds = 2});
    // Film::Write allows two B pictures in a row, so about a third of the 50 stay when these are
    // left out.
    for (const auto &[isLate, count] : {std::pair(false, 50), {true, 18}}) // two of three are needed by no others
    {
        const std::unique_ptr<Movie> movie = Movie::Open({film, nullptr}, isToEnd);
        int read = 0;
        for (MoviePicture picture; movie->Read(picture, isLate);) ++read;
        EXPECT_NEAR(read, count, 1);
    }

    // The game stops short, and the sound goes on.
    MovieQueue queue;
    queue.Put(std::vector<Sample>(Mixer::RATE * 2), 0);
    for (const double time : {0., 0.1, 0.2}) queue.Put(MoviePicture{.Time = time});
    std::vector<Sample> heard(Mixer::RATE);
    // Taking one of the two seconds of sound puts the queue at 1, past its pictures. It must then
    // ask for more though it holds some, and at last give the latest that is due: 0.95, since 1.1
    // is still to come.
    queue.Take(heard);
    for (const double time : {0.3, 0.4, 0.5, 0.95, 1.1})
    {
        ASSERT_EQ(queue.WaitForRoom(true, std::nullopt), MovieQueue::ELack::PICTURE);
        queue.Put(MoviePicture{.Time = time});
    }
    MoviePicture shown;
    EXPECT_TRUE(queue.Take(1, shown));
    EXPECT_EQ(shown.Time, 0.95);
}

TEST_F(Movies, EndTheirThreads)
{
    const std::string film = Make({.Seconds = 60});
    const auto haveEnded = [] { return CountThreads("movies") == 0; };
    mPlayer->Open(film, true);
    WaitUntil([&] { return !haveEnded(); });
    mPlayer->Stop();
    WaitUntil(haveEnded); // while it still opens
    mPlayer->Open(film, true);
    for (int i = 0; i < 10; ++i) Next();
    auto *other = SceneObject::Make("Other")->Add<MoviePlayer>();
    // Added after the frames above have taken the old news, so it first hears of the film opened
    // next. It ends its own player from within the call; mPlayer and mImage are gone after that
    // Next.
    mPlayer->OnNews.Add(
        [&](const MovieNews &)
        {
            other->Stop();
            DestroyNow(&mImage->Owner());
        });
    mPlayer->Open(film, true);
    other->Open(film, true);
    Next();
    WaitUntil(haveEnded); // with their player, which ended in the midst of its news
}

TEST_F(Movies, AreNotWaitedFor)
{
    const std::string film = Make({.Seconds = 0.4});
    ZipWriter archive;
    archive.AddStored("film.mp4", Files::Read(film));
    Files::Write(mFolder / "films.zip", archive.Finish());
    {
        const Slow slow(mFolder / "films.zip");
        mPlayer->Open("jar:file://" + std::string(mFolder / "films.zip") + "!/film.mp4", true);
        slow.Wait();
        mPlayer->Stop();
        // Each Open replaces the one before, and those in between must end while the first still
        // hangs in its open.
        for (int i = 0; i < 9; ++i) mPlayer->Open(film, true);
        WaitUntil([] { return CountThreads("movies") == 2; }); // that one, and the latest, which waits for it
    }
    while (mPlayer->IsPlaying()) Next();
    EXPECT_EQ(TakeNews(), "014");
}

TEST_F(Movies, BeginWhenThoseThatEndAreGone)
{
    const std::string first = mFolder / "first.zip", second = mFolder / "second.zip";
    for (const std::string &archive : {first, second}) Files::Write(archive, ZipWriter().Finish());
    // Outlives slow, so that the second archive can be watched both while the first thread hangs
    // and after it is let go.
    const Slow next(second);
    {
        const Slow slow(first);
        mPlayer->Open("jar:file://" + first + "!/film.mp4", true);
        slow.Wait();
        mPlayer->Stop();
        auto *other = SceneObject::Make("Other")->Add<MoviePlayer>();
        other->Open("jar:file://" + second + "!/film.mp4", true);
        other->Owner().SetActive(false); // or frames would wait for it
        for (int i = 0; i < 50; ++i) Next();
        EXPECT_FALSE(next.IsAwaited()) << "or their memory would add up";
    }
    next.Wait();
}

TEST_F(Movies, EndWithTheProgram)
{
    // The child starts the program anew and runs this case up to the exit, so it is not forked
    // with half of its threads missing.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const std::string film = Make({.Seconds = 60});
    const auto leave = [&](bool aIsSlow)
    {
        mPlayer->Open(film, true);
        Next();
        Files::Write(mFolder / "films.zip", ZipWriter().Finish());
        const Slow slow(mFolder / "films.zip");
        if (aIsSlow) mPlayer->Open("jar:file://" + std::string(mFolder / "films.zip") + "!/film.mp4", true);
        if (aIsSlow) slow.Wait();
        alarm(20);    // or it would wait for as long as the file
        // std::exit does not destroy local objects, so the lease still blocks the thread while the
        // program ends. If that hung, the alarm would end it by a signal, and the code would not
        // be 7.
        std::exit(7); // as scripts can
    };
    EXPECT_EXIT(leave(false), testing::ExitedWithCode(7), "");
    EXPECT_EXIT(leave(true), testing::ExitedWithCode(7), "");
}

TEST(WatchedMovies, DontHoldUpTheGame)
{
    const Folder folder;
    Film{.Width = 640, .Height = 480, .Seconds = 2}.Write(folder / "film.mp4");
    Surface::Open({.Kind = Surface::EKind::OFF_SCREEN}); // keeps Mesa's driver loaded, which leaks when it is unloaded
    setenv("SDL_VIDEODRIVER", "offscreen", true);        // a display that nobody sees
    const auto surface = Surface::Open({.Width = 64, .Height = 48, .Kind = Surface::EKind::WINDOW});
    ASSERT_TRUE(surface->IsWindow());
    auto *player = SceneObject::Make("Film")->Add<MoviePlayer>();
    std::string news;
    player->OnNews.Add([&](const MovieNews &aNews) { news += std::to_string(int(aNews.Kind)); });
    player->Open(folder / "film.mp4", true);
    Frame::Run(0.02);
    // On Desk the first frame already shows picture 0; here, with a window, it must return before
    // the film is open.
    EXPECT_EQ(news, "") << "it opens as the game goes on";
    WaitUntil([&] { return news.size() >= 3; }, [] { Frame::Run(0.001); }); // much faster than it can be decoded
    EXPECT_EQ(news, "014");
    Application::End();
}
