#include "tests/support/Threads.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

int CountThreads(std::string_view aName)
{
    constexpr unsigned EXITING = 4; // the kernel's PF_EXITING, which comes before the thread can be joined
    int count = 0;
    for (const auto &task : std::filesystem::directory_iterator("/proc/self/task"))
    {
        std::string line; // "7 (name) S 1 1 1 0 -1 FLAGS ...", or nothing if it ends meanwhile
        std::ifstream file(task.path() / "stat");
        std::getline(file, line);
        const size_t begin = line.find('(') + 1, end = line.rfind(')');
        unsigned flags = EXITING;
        if (end != line.npos) std::sscanf(line.c_str() + end, ") %*c %*d %*d %*d %*d %*d %u", &flags);
        count += !(flags & EXITING) && (aName.empty() || line.substr(begin, end - begin) == aName);
    }
    return count;
}
