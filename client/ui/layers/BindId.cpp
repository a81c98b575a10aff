/*
 * Gives names numbers from 1073741824 upwards, in the order they first appear, and finds the name
 * again from its number. Both directions share one table, which only grows, so numbers and
 * references to names stay good.
 */
#include "client/ui/layers/BindId.h"

#include "engine/core/Describe.h"

#include <stdexcept>
#include <unordered_map>

using Engine::Value;

namespace Quillmark::Framework::UI
{
static const auto description =
    Engine::Describe<BindId>("Quillmark.Framework.UI.BindId").Constructor<const Value &>().Members<&BindId::NameOf>();

namespace
{
constexpr int32_t FIRST = 1 << 30;

struct Names
{
    std::unordered_map<std::string, int32_t> Numbers;
    // An unordered_map doesn't move its keys when it grows, so these pointers hold as long as
    // nothing is erased.
    std::vector<const std::string *> ByNumber; // the map's keys, which stay where they are
};

Names &All()
{
    static Names names;
    return names;
}
}

BindId::BindId(const Value &aNameOrNumber)
{
    if (const auto *number = aNameOrNumber.If<int32_t>())
    {
        Number = *number;
        return;
    }
    const auto *name = aNameOrNumber.If<std::string>();
    if (!name || name->empty()) throw std::invalid_argument("must be a name, or a whole number");
    Names &names = All();
    // The first name gets FIRST, the second FIRST + 1; for a known name the proposed number is
    // ignored.
    const auto [entry, isNew] = names.Numbers.try_emplace(*name, FIRST + int32_t(names.ByNumber.size()));
    if (isNew) names.ByNumber.push_back(&entry->first);
    Number = entry->second;
}

const std::string &BindId::NameOf(int32_t aNumber)
{
    static const std::string none;
    const std::vector<const std::string *> &names = All().ByNumber;
    // Comparing with FIRST beforehand keeps the difference from being negative, which as a size_t
    // would be huge.
    return aNumber >= FIRST && size_t(aNumber - FIRST) < names.size() ? *names[size_t(aNumber - FIRST)] : none;
}
}
