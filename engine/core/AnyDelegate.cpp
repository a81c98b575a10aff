/*
 * Keeps what a delegate calls as one shared entry: none, a single callee or a list of several.
 * Adding and removing leave entries unchanged: they gather the living callees and let Take set a
 * fitting entry, so other delegates that share the old one keep theirs. An entry's kind shows in
 * its Call, compared with the callers that its Others gives.
 */
#include "engine/core/AnyDelegate.h"

#include "engine/core/Type.h"

#include <algorithm>

namespace Engine
{
AnyDelegate::FunctionEntry::FunctionEntry(std::shared_ptr<const Callable> aFunction, Callers (*aCallers)())
    : Entry(aCallers().Function, aCallers), Function(std::move(aFunction))
{
}

bool AnyDelegate::FunctionEntry::Equals(const Entry &aOther) const
{
    // The same Call means the same kind of entry, so this must be tested before the cast.
    return aOther.Call == Call && Function->Equals(*static_cast<const FunctionEntry &>(aOther).Function);
}

bool AnyDelegate::FunctionEntry::IsGone() const { return Function->IsGone(); }

AnyDelegate::ListEntry::ListEntry(std::vector<Pointer> aItems, Callers (*aCallers)())
    : Entry(aCallers().List, aCallers), Items(std::move(aItems))
{
}

std::span<const AnyDelegate::Pointer> AnyDelegate::ItemsOf(const Pointer &aEntry)
{
    if (!aEntry) return {};
    if (aEntry->Call == aEntry->Others().List) return static_cast<const ListEntry &>(*aEntry).Items;
    // A single entry passes as a list of one, viewed where the given pointer lies: the span is
    // good only while that pointer stays.
    return {&aEntry, 1};
}

const AnyDelegate::FunctionEntry *AnyDelegate::FunctionIn(const Pointer &aEntry)
{
    const bool isFunction = aEntry && aEntry->Call == aEntry->Others().Function;
    return isFunction ? static_cast<const FunctionEntry *>(&*aEntry) : nullptr;
}

bool AnyDelegate::IsGone() const
{
    return std::ranges::all_of(ItemsOf(mEntry), [](const Pointer &aItem) { return aItem->IsGone(); });
}

std::shared_ptr<const Callable> AnyDelegate::Function() const
{
    const FunctionEntry *entry = FunctionIn(mEntry);
    return entry ? entry->Function : nullptr;
}

bool AnyDelegate::HasFunctions() const { return std::ranges::any_of(ItemsOf(mEntry), FunctionIn); }

bool AnyDelegate::Same(const Pointer &aLeft, const Pointer &aRight)
{
    return aLeft == aRight || aLeft->Equals(*aRight);
}

bool AnyDelegate::Equals(const AnyDelegate &aOther) const
{
    return mEntry == aOther.mEntry || std::ranges::equal(ItemsOf(mEntry), ItemsOf(aOther.mEntry), Same);
}

std::vector<AnyDelegate::Pointer> AnyDelegate::Living() const
{
    std::vector<Pointer> living;
    for (const Pointer &item : ItemsOf(mEntry))
        if (!item->IsGone()) living.push_back(item);
    return living;
}

void AnyDelegate::Set(std::shared_ptr<const Callable> aFunction, Callers (*aCallers)())
{
    mEntry = aFunction ? Pointer(new FunctionEntry(std::move(aFunction), aCallers)) : Pointer();
}

void AnyDelegate::Add(const AnyDelegate &aOther)
{
    if (!aOther) return;
    std::vector<Pointer> items = Living();
    const std::vector<Pointer> others = aOther.Living();
    items.insert(items.end(), others.begin(), others.end());
    // The callers come from the other one, as this delegate may be empty.
    Take(std::move(items), aOther.mEntry->Others);
}

void AnyDelegate::Remove(const AnyDelegate &aOther)
{
    if (!mEntry) return;
    std::vector<Pointer> items = Living();
    const std::vector<Pointer> others = aOther.Living();
    // The last unbroken run goes: A B A B without A B keeps the first A B, while A B C without A C
    // stays whole.
    const auto run = std::find_end(items.begin(), items.end(), others.begin(), others.end(), Same);
    if (run != items.end()) items.erase(run, run + std::ssize(others));
    // Also true if only gone entries dropped out; otherwise the entry stays, with no new list
    // made.
    if (items.size() < ItemsOf(mEntry).size()) Take(std::move(items), mEntry->Others);
}

void AnyDelegate::Take(std::vector<Pointer> aItems, Callers (*aCallers)())
{
    // A lone item becomes the entry itself, so Function can find a script function again once the
    // others are removed.
    if (aItems.size() > 1) mEntry = Pointer(new ListEntry(std::move(aItems), aCallers));
    else mEntry = aItems.empty() ? Pointer() : aItems.front();
}
}
