/*
 * Splits a delegate into delegates of one entry each and joins living parts again, whatever their
 * arguments, by way of `Opened`, which gives both access to the entry.
 */
#include "engine/core/DelegateParts.h"

namespace Engine
{
namespace
{
struct Opened : AnyDelegate
{
    explicit Opened(const AnyDelegate &aDelegate) : AnyDelegate(aDelegate) {}
    explicit Opened(Pointer aEntry) : AnyDelegate(std::move(aEntry)) {}
    // Needs at least one item, as the list takes its `Others` from the first.
    explicit Opened(std::vector<Pointer> aItems) : Opened(Pointer(new ListEntry(aItems, aItems.front()->Others))) {}

    using AnyDelegate::ItemsOf, AnyDelegate::mEntry, AnyDelegate::Pointer;
};
}

std::vector<AnyDelegate> PartsOf(const AnyDelegate &aDelegate)
{
    const Opened whole(aDelegate);
    std::vector<AnyDelegate> parts;
    for (const Opened::Pointer &item : Opened::ItemsOf(whole.mEntry)) parts.push_back(Opened(item));
    return parts;
}

AnyDelegate Join(const std::vector<AnyDelegate> &aParts)
{
    std::vector<Opened::Pointer> items;
    for (const AnyDelegate &part : aParts)
        if (!part.IsGone()) items.push_back(Opened(part).mEntry);
    if (items.empty()) return {};
    // A single survivor keeps its own entry instead of becoming a list of one.
    return items.size() == 1 ? Opened(items.front()) : Opened(items);
}
}
