#pragma once

#include <string>

namespace Assets::Scripts::Vesper::Framework::Util
{
/// The switch of a profiler for the client's own code, which builds of that kind may have: in this one, samples cost
/// and tell nothing. `Shortcuts::LuaProfilerFrame` tells what scripts take.
class SimpleProfiler
{
public:
    /// Counts when the app starts.
    static inline bool ProfileEnabled = false;
    static inline bool profileEnabled = false;

    static void Init() { profileEnabled = ProfileEnabled; }
    static void BeginSample(const std::string & /*aKey*/) {}
    static void EndSample() {}
};
}
