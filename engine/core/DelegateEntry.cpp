/*
 * Compares, adds and subtracts what delegates call; none, one entry and a list all come through
 * `ItemsOf` as one range. Sums and differences are new vectors without the entries that are gone,
 * so the entries given stay as they were.
 */
#include "engine/core/DelegateEntry.h"

#include <algorithm>

namespace Engine
{
using Pointer = DelegateEntry::Pointer;
using Items = DelegateEntry::Items;

static Items LivingOf(const Pointer &aEntry)
{
    Items living;
    for (const Pointer &item : DelegateEntry::ItemsOf(aEntry))
        if (!item->IsGone()) living.push_back(item);
    return living;
}

// The pointers come first: entries whose `Equals` says false to everything still match themselves.
static bool Same(const Pointer &aLeft, const Pointer &aRight) { return aLeft == aRight || aLeft->Equals(*aRight); }

std::shared_ptr<const Callable> DelegateEntry::Function() const { return nullptr; }

bool DelegateEntry::AreEqual(const Pointer &aLeft, const Pointer &aRight)
{
    return aLeft == aRight || std::ranges::equal(ItemsOf(aLeft), ItemsOf(aRight), Same);
}

bool DelegateEntry::AreGone(const Pointer &aEntry)
{
    // True for none as well, since `all_of` holds for an empty range.
    return std::ranges::all_of(ItemsOf(aEntry), [](const Pointer &aItem) { return aItem->IsGone(); });
}

bool DelegateEntry::HaveFunctions(const Pointer &aEntry)
{
    return std::ranges::any_of(ItemsOf(aEntry), [](const Pointer &aItem) { return bool(aItem->Function()); });
}

Items DelegateEntry::Sum(const Pointer &aLeft, const Pointer &aRight)
{
    Items items = LivingOf(aLeft);
    const Items others = LivingOf(aRight);
    items.insert(items.end(), others.begin(), others.end());
    return items;
}

Items DelegateEntry::Difference(const Pointer &aLeft, const Pointer &aRight)
{
    Items items = LivingOf(aLeft);
    const Items others = LivingOf(aRight);
    // A B A B less A B leaves the first A B. An empty right side finds the end, so nothing goes.
    const auto run = std::find_end(items.begin(), items.end(), others.begin(), others.end(), Same);
    if (run != items.end()) items.erase(run, run + std::ssize(others));
    return items;
}
}
