#pragma once

#include <cstddef>
#include <functional>
#include <memory>

namespace Engine
{
/// Calls that are spread over all cores. The threads start with the first ones and end with the program.
///
///   Jobs jobs = Jobs::Run(rows.size(), [&](size_t aRow) { rows[aRow] = Blur(picture, aRow); });
///   ...
///   jobs.Wait();
///
/// What the calls share is theirs to guard. Scenes, Lua and references belong to the main thread. To wake the threads
/// takes some 20 microseconds: for less work than a few times that, a plain loop is faster.
class Jobs
{
public:
    /// Begins to call the function with each number below aCount: in any order, on many threads at once.
    template <class F>
    [[nodiscard]] static Jobs Run(size_t aCount, F aFunction)
    {
        return Jobs(aCount,
                    [function = std::move(aFunction)](size_t aBegin, size_t aEnd)
                    {
                        for (size_t i = aBegin; i < aEnd; ++i) function(i);
                    });
    }

    Jobs(Jobs &&) = default;
    /// Waits, since the function may refer to what ends now. What it threw is logged.
    ~Jobs();

    /// Takes its share of the calls, and returns when all are done. Throws what the first failing one threw; of the
    /// others, those that had not begun by then are left out.
    void Wait();

private:
    class Pool;
    struct Work;

    Jobs(size_t aCount, std::function<void(size_t aBegin, size_t aEnd)> aFunction);

    std::shared_ptr<Work> mWork; // none once they are done
};
}
