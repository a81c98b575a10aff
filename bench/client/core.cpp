/*
 * Compares a frame of idle timers, a log line that is dropped and a log line that is written with
 * the least work each could take. Timers, log level and the persistent folder are global, so each
 * comparison leaves them fit for the next. main makes the folder first, because both the log and
 * the bare file need a place to write to.
 */
#include "client/core/Log.h"
#include "client/core/LogFile.h"
#include "client/core/Timer.h"
#include "engine/core/Console.h"
#include "engine/core/Folders.h"
#include "support/Compare.h"

#include <algorithm>
#include <ctime>
#include <fstream>
#include <functional>
#include <thread>

using namespace Engine;
using namespace Quillmark::Framework;

namespace
{
bool CompareTimers()
{
    constexpr int COUNT = 10000;
    std::vector<float> numbers(COUNT, 1);
    // A round advances the time by 0.016 s, so timers of 1e9 s never fall due here, and only going
    // through them is measured.
    for (int i = 0; i < COUNT; ++i) Timer::Execute([] {}, 1e9f);
    const bool reached =
        Compare({"a frame of 10,000 timers, none due", [] { Timer::Loop(0.016f); }, "as many numbers added to",
                 [&]
                 {
                     for (float &number : numbers) number += 0.016f;
                     // Nothing else reads the numbers, so without this the compiler could drop the
                     // additions.
                     Keep(numbers.data());
                 },
                 3.5});
    // The timers are global and would otherwise outlast this comparison.
    Timer::Clear();
    return reached;
}

// Kept out of line so that the loop makes real calls; inlined, there would be no call left to
// measure.
__attribute__((noinline)) void Nothing(std::string_view aText) { Keep(aText); }

bool CompareDroppedLines()
{
    constexpr int COUNT = 1000;
    // With Warn as the lowest level put out, the Info lines below are dropped.
    Log::OutputLevel = Log::LogLevel::Warn;
    const bool reached = Compare({"a logged line that is dropped",
                                  []
                                  {
                                      for (int i = 0; i < COUNT; ++i) Log::Info("the wind has turned");
                                  },
                                  "an empty call",
                                  []
                                  {
                                      for (int i = 0; i < COUNT; ++i) Nothing("the wind has turned");
                                  },
                                  1, COUNT});
    // Back to Debug, since CompareWrittenLines needs its Info lines to get through.
    Log::OutputLevel = Log::LogLevel::Debug;
    return reached;
}

bool CompareWrittenLines()
{
    constexpr int COUNT = 1000;
    std::ofstream file(Folders::Persistent / "bare.log");
    return Compare({"a logged line for the file",
                    []
                    {
                        for (int i = 0; i < COUNT; ++i) Log::Info("the wind has turned");
                        // One flush for 1,000 lines, inside the timed work, as the other side
                        // writes its lines in one go.
                        LogFile::FlushToFile();
                    },
                    "its time asked, and a ready text written",
                    [&]
                    {
                        std::string lines;
                        for (int i = 0; i < COUNT; ++i)
                        {
                            timespec now;
                            clock_gettime(CLOCK_REALTIME, &now);
                            // The time is asked for but does not enter the text, so it has to be
                            // kept or the compiler might leave out its reading.
                            Keep(now);
                            lines += "[2000-01-01 00:00:00.0000][Info]the wind has turned\n";
                        }
                        file << lines << std::flush;
                    },
                    3, COUNT});
}
}

int main()
{
    std::thread([] {}).join(); // with a single thread ever, shared pointers would be faster than in the game
    Folders::Persistent = std::filesystem::temp_directory_path() / "vesper-bench";
    std::filesystem::create_directories(Folders::Persistent);
    Console::Shown = ELine::WARNING;
    // The list is evaluated from left to right and in full, so a missed aim does not skip the
    // comparisons after it.
    const bool reached[] = {CompareTimers(), CompareDroppedLines(), CompareWrittenLines()};
    std::filesystem::remove_all(Folders::Persistent);
    return std::ranges::all_of(reached, std::identity()) ? 0 : 1;
}
