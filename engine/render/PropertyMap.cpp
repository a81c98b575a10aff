/*
 * Gives each different text one number, counting up from 0 and never giving one back, in a single
 * table that a lock guards for all threads.
 */
#include "engine/render/PropertyMap.h"

#include <deque>
#include <mutex>

namespace Engine
{
namespace
{
struct Table
{
    std::mutex Lock;
    std::deque<std::string> Texts; // by number; they stay where they are
    std::unordered_map<std::string_view, int32_t> Numbers;
};

Table &All()
{
    static Table table;
    return table;
}
}

PropertyName::PropertyName(std::string_view aText)
{
    Table &all = All();
    const std::lock_guard guard(all.Lock);
    const auto found = all.Numbers.find(aText);
    if (found != all.Numbers.end())
    {
        mNumber = found->second;
        return;
    }
    mNumber = int32_t(all.Texts.size());
    // The key has to view the text in the deque, as the caller's may vanish.
    all.Numbers.emplace(all.Texts.emplace_back(aText), mNumber);
}

const std::string &PropertyName::Text() const
{
    Table &all = All();
    const std::lock_guard guard(all.Lock);
    return all.Texts[size_t(mNumber)];
}
}
