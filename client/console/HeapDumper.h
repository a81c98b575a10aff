#pragma once

#include "client/console/LuaHeap.h"
#include "client/console/ObjectGrowth.h"

namespace Quillmark::Framework
{
/// Reports what is in memory and by what it is held, for those who look for leaks: first all that there is, then what
/// has come since the previous report.
class HeapDumper
{
public:
    /// Writes a file "hostenv_heap_" with the time to the log's folder, while the frame waits. With details, things
    /// also tell where they are or come from. What fails is thrown, and leaves no file.
    static void Create(bool aWithDetail);
    /// The same to wherever the text is to go. Gives the lines of what has grown most.
    static std::vector<std::string> Write(bool aWithDetail, const Engine::Files::Pieces &aWrite);

private:
    static constexpr double M = 1048576; // bytes

    /// What a report has seen. Nothing of it is kept alive.
    struct Seen
    {
        std::vector<HeapWalk::Seen> All;
        std::vector<HostHeap::Record> Records;
        LuaHeap::Things Scripts;
        ObjectGrowth Objects;

        /// What has ended since loses its key, for its address may be another thing's by now.
        void ForgetEnded();
    };
    static Seen LastObjects;

    static int64_t WalkClasses(HeapWalk &aWalk, HostHeap &aHost);
    static std::vector<std::string> WriteGrowth(HeapWalk &aWalk, ObjectGrowth &aObjects);
};
}
