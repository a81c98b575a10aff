#include "client/core/LogFile.h"

#include "client/core/LocalTime.h"
#include "client/core/Log.h"
#include "client/core/MainLoop.h"
#include "client/core/StoredFlag.h"
#include "engine/core/Console.h"
#include "engine/core/Folders.h"
#include "engine/core/MainThread.h"
#include "engine/core/Preferences.h"
#include "engine/core/Repeats.h"

#include <cerrno>
#include <chrono>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <map>
#include <sys/stat.h>
#include <unistd.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace Quillmark::Framework
{
namespace
{
constexpr const char *HAS_FATAL = "LOG_HAS_FATAL";
constexpr std::string_view BACKUP = "game_backup_";
// Bytes. Of what waits, more are written at once, or the oldest go if that fails.
constexpr size_t MOST_WAITING = 1 << 20, LARGEST_FILE = 4 << 20, MOST_IN_BACKUPS = 20 << 20;

fs::path file;
int descriptor = -1;
int64_t nextWrite = 0;
bool stopped = false;
bool failed = false; // and the log says so
std::string waiting;
Repeats repeats; // since this file began

/// Remembers whether this run has had grave errors, for the next one, which sets the file aside.
void Remember(bool aHasFatal)
{
    if (ReadFlag(HAS_FATAL) == aHasFatal) return;
    StoreFlag(HAS_FATAL, aHasFatal);
    Preferences::Save(); // a crash right after the error would lose it
}

/// Makes the present file a backup, if there is one. If it can't be moved, the log goes on in it.
void SetAside()
{
    using namespace std::chrono;
    std::error_code error;
    const auto last = fs::last_write_time(file, error);
    if (error) return;
    const time_t time = system_clock::to_time_t(file_clock::to_sys(last));
    const std::string name = file.parent_path() / (std::string(BACKUP) + LocalTime("%Y.%m.%d-%H.%M.%S", time));
    const std::string ending = ReadFlag(HAS_FATAL) ? ".log.wf" : ".log";
    fs::path backup = name + ending;
    for (int i = 2; fs::exists(backup, error); ++i) backup = name + "-" + std::to_string(i) + ending;
    fs::rename(file, backup, error);
    if (!error) Remember(false);
}

/// What the disk has left for logs, for saving comes first: a whole new file beside the old one.
uintmax_t Room()
{
    constexpr uintmax_t FOR_SAVING = 4 << 20; // bytes
    std::error_code error;
    const uintmax_t free = fs::space(Folders::Persistent, error).available;
    return free - std::min(free, FOR_SAVING);
}

/// Removes those from before that day, those from days to come, as of a clock that was ahead, and the oldest ones that
/// are too much for the device: they take no more than it has left.
void CleanBackups(std::string_view aFirstDay)
{
    const std::string today = LocalTime("%Y.%m.%d");
    std::error_code error;
    std::multimap<fs::file_time_type, fs::path, std::greater<>> backups;
    for (const fs::directory_entry &entry : fs::directory_iterator(fs::path(Log::LogPath()), error))
        if (entry.path().filename().string().starts_with(BACKUP))
            backups.emplace(entry.last_write_time(error), entry.path());
    uintmax_t room = std::min(uintmax_t(MOST_IN_BACKUPS), Room());
    for (const auto &[time, backup] : backups)
    {
        const uintmax_t size = fs::file_size(backup, error);
        const std::string day = backup.filename().string().substr(BACKUP.size(), today.size());
        if (aFirstDay <= day && day <= today && size <= room) room -= size;
        else fs::remove(backup, error);
    }
}

void Report(const std::string &aReason)
{
    if (std::exchange(failed, true)) return; // set before the line is logged: it comes to the file too
    Console::Error("the log file can't be written, and goes on once it can: " + aReason);
}

void Close()
{
    if (descriptor >= 0) close(descriptor);
    descriptor = -1;
}

/// Anew too if the file was deleted meanwhile, as when a player clears the disk, or is as large as it may be.
void Open()
{
    struct stat state = {};
    const bool isThere = descriptor >= 0 && fstat(descriptor, &state) == 0 && state.st_nlink;
    if (isThere && size_t(state.st_size) < LARGEST_FILE && Room()) return;
    Close();
    if (isThere) SetAside();
    CleanBackups({}); // old logs may be what fills the disk
    if (!Room())
    {
        errno = ENOSPC;
        return;
    }
    std::error_code error; // opening the file tells what is wrong with its folder
    fs::create_directories(file.parent_path(), error);
    descriptor = open(file.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
    if (descriptor < 0 || fstat(descriptor, &state) != 0 || state.st_size) return;
    waiting.insert(0, "Log file create, " + LocalTime("%Y/%m/%d %H:%M:%S") + "\n");
    repeats = {};
}

void Drain()
{
    Open();
    if (descriptor < 0) return Report(file.string() + ": " + std::strerror(errno));

    size_t written = 0;
    while (written < waiting.size())
    {
        const ssize_t count = write(descriptor, waiting.data() + written, waiting.size() - written);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) break;
        written += size_t(count);
    }
    const int error = written < waiting.size() ? errno : 0;
    waiting.erase(0, written);
    if (error) Report(file.string() + ": " + std::strerror(error));
    else failed = false;
}

void Append(std::string_view aText)
{
    const auto isFull = [&] { return waiting.size() + aText.size() > MOST_WAITING; };
    if (isFull()) Drain();
    if (isFull()) waiting.erase(0, waiting.find('\n', waiting.size() / 2) + 1); // the oldest half, whole lines of it
    waiting.append(aText).push_back('\n');
}

void KeepWriting()
{
    Drain();
    nextWrite = MainThread::Post(KeepWriting, std::max(Log::WriteInterval, 1) / 1000.0);
}

void Take(const std::string &aText, const std::string &aTrace, ELine aKind)
{
    if (aKind == ELine::PLAIN) Append(aText);
    else if (const auto entry = repeats.Take(aText + "\n" + aTrace.substr(0, aTrace.find_last_not_of('\n') + 1)))
        Append(*entry);
    if (!stopped) return;
    Drain();
    Close();
}
}

void LogFile::Start()
{
    static std::string game; // the folder of the game that the file is about
    const std::string &now = Folders::Persistent.native();
    if (!MainThread::IsCurrent() || now.empty() || now == game) return;
    game = now;                     // set first, for what follows logs too
    if (!file.empty()) StopWrite(); // a process may have several games, one after the other
    stopped = false;

    file = fs::path(Log::LogPath()) / "game.log";
    SetAside();
    [[maybe_unused]] static const bool listens = (Console::OnLine += Take, MainLoop::OnAppExit += &StopWrite, true);
    MainLoop::Instance();
    KeepWriting();
}

void LogFile::Clean()
{
    const time_t oldest = std::time(nullptr) - time_t(Log::CleanInterval) * 24 * 60 * 60;
    CleanBackups(LocalTime("%Y.%m.%d", oldest));
}

void LogFile::FlushToFile()
{
    if (!file.empty()) Drain();
}

void LogFile::WriteLast(const std::string &aLine) { std::ofstream(file, std::ios::app) << aLine << '\n'; }

void LogFile::StopWrite()
{
    MainThread::Cancel(nextWrite);
    stopped = true;
    FlushToFile();
    Close();
}

void LogFile::MarkFatal() { Remember(true); }
}
