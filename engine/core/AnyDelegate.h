#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

namespace Engine
{
class Callable;

/// All of a delegate that is the same whatever its arguments, and so is written only once.
class AnyDelegate
{
public:
    AnyDelegate() = default;

    explicit operator bool() const { return bool(mEntry); }
    /// There is nobody left whom a call would reach.
    bool IsGone() const;
    /// The script function behind a delegate of just that, otherwise none.
    std::shared_ptr<const Callable> Function() const;
    /// Scripts have a part in it, so only the main thread may call it.
    bool HasFunctions() const;

    // What `+=`, `-=` and `==` do, for two of the same arguments.
    void Add(const AnyDelegate &aOther);
    void Remove(const AnyDelegate &aOther);
    bool Equals(const AnyDelegate &aOther) const;

protected:
    /// Calls an entry with the delegate's arguments. Only the delegate's own type knows these, and casts it back.
    using Caller = void (*)();
    struct Callers
    {
        Caller Function, List;
    };

    class Pointer;
    class Entry
    {
    public:
        /// The second tells how delegates of that type call script functions and lists.
        Entry(Caller aCall, Callers (*aOthers)()) : Call(aCall), Others(aOthers) {}
        virtual ~Entry() = default;
        virtual bool Equals(const Entry &) const { return false; }
        virtual bool IsGone() const { return false; }

        const Caller Call;
        Callers (*const Others)();

    private:
        friend class Pointer;
        mutable std::atomic<uint32_t> mShares = 0;
    };

    /// Shares an entry: a `std::shared_ptr` would bring code of its own for each kind of entry.
    class Pointer
    {
    public:
        Pointer() = default;
        explicit Pointer(const Entry *aEntry) : mEntry(aEntry)
        {
            if (mEntry) mEntry->mShares.fetch_add(1, std::memory_order_relaxed);
        }
        Pointer(const Pointer &aOther) : Pointer(aOther.mEntry) {}
        Pointer(Pointer &&aOther) noexcept : mEntry(std::exchange(aOther.mEntry, nullptr)) {}
        Pointer &operator=(Pointer aOther) noexcept
        {
            std::swap(mEntry, aOther.mEntry);
            return *this;
        }
        ~Pointer()
        {
            if (mEntry && mEntry->mShares.fetch_sub(1, std::memory_order_acq_rel) == 1) delete mEntry;
        }

        explicit operator bool() const { return mEntry; }
        const Entry &operator*() const { return *mEntry; }
        const Entry *operator->() const { return mEntry; }
        bool operator==(const Pointer &) const = default;

    private:
        const Entry *mEntry = nullptr;
    };

    struct FunctionEntry final : Entry
    {
        FunctionEntry(std::shared_ptr<const Callable> aFunction, Callers (*aCallers)());
        bool Equals(const Entry &aOther) const override;
        bool IsGone() const override;

        const std::shared_ptr<const Callable> Function;
    };

    struct ListEntry final : Entry
    {
        ListEntry(std::vector<Pointer> aItems, Callers (*aCallers)());

        const std::vector<Pointer> Items;
    };

    explicit AnyDelegate(Pointer aEntry) : mEntry(std::move(aEntry)) {}

    void Set(std::shared_ptr<const Callable> aFunction, Callers (*aCallers)());

    /// None has no entries.
    static std::span<const Pointer> ItemsOf(const Pointer &aEntry);

    Pointer mEntry;

private:
    static const FunctionEntry *FunctionIn(const Pointer &aEntry);
    static bool Same(const Pointer &aLeft, const Pointer &aRight);
    std::vector<Pointer> Living() const;
    void Take(std::vector<Pointer> aItems, Callers (*aCallers)());
};
}
