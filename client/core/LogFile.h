#pragma once

#include <string>

namespace Quillmark::Framework
{
/// The file behind `Log`: "game.log" of this run, and backups of earlier ones and of what became too large. It holds
/// the lines that the main thread writes to the console; of warnings and errors that come again and again, it tells how
/// often. They are collected, and written every `Log::WriteInterval`. Main thread only, but for `Start`, which passes
/// over other threads.
class LogFile
{
public:
    /// Sets earlier files aside and begins a new one, the first time it is called on the main thread in a game that has
    /// a folder to write to.
    static void Start();
    /// Removes backups that are older than `Log::CleanInterval`. To be called when that is known.
    static void Clean();

    static void FlushToFile();
    /// From any thread: a line that nobody else will write any more, for its program is about to end.
    static void WriteLast(const std::string &aLine);
    /// Is called at the app's end. Later lines still reach the file, each at once.
    static void StopWrite();

    /// The next file will be set aside as one of a run with grave errors.
    static void MarkFatal();
};
}
