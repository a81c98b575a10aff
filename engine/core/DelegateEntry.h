#pragma once

#include <memory>
#include <span>
#include <vector>

namespace Engine
{
class Callable;

/// What a delegate calls: that of it which is the same whatever the arguments, and written once for all.
class DelegateEntry
{
public:
    using Pointer = std::shared_ptr<const DelegateEntry>;
    using Items = std::vector<Pointer>;

    virtual ~DelegateEntry() = default;
    virtual bool Equals(const DelegateEntry &) const { return false; }
    virtual bool IsGone() const { return false; }
    virtual std::shared_ptr<const Callable> Function() const;
    /// Of an entry that stands for several.
    virtual const Items *List() const { return nullptr; }

    // None has no entries.
    static std::span<const Pointer> ItemsOf(const Pointer &aEntry)
    {
        if (!aEntry) return {};
        const Items *list = aEntry->List();
        return list ? std::span<const Pointer>(*list) : std::span<const Pointer>(&aEntry, 1);
    }
    static bool AreEqual(const Pointer &aLeft, const Pointer &aRight);
    static bool AreGone(const Pointer &aEntry);
    static bool HaveFunctions(const Pointer &aEntry);
    // Without those that are gone.
    static Items Sum(const Pointer &aLeft, const Pointer &aRight);
    /// The left one's, but for the last run that equals the right one's.
    static Items Difference(const Pointer &aLeft, const Pointer &aRight);
};
}
