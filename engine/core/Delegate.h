#pragma once

#include "engine/core/DelegateEntry.h"
#include "engine/core/TypeOf.h"

#include <memory>
#include <vector>

namespace Engine
{
/// A list of functions, called one after the other; a value like a number: copies keep their own list.
///
///   Delegate<void(int)> changed;
///   changed += Bind(&button, &Button::OnChanged);  // passed over once the button has ended
///   changed += [](int aNumber) { ... };
///   changed -= Bind(&button, &Button::OnChanged);  // the last equal entry goes
///   changed(3);
///
/// Methods are equal by target and method, Lua functions by the function, free functions by address; of two lambdas
/// only copies of one delegate are. A call goes through the list as it was when the call began. Entries whose target
/// has ended, or whose scripts have, are passed over, and leave when the list changes.
template <class R, class... Args>
class Delegate<R(Args...)>
{
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    template <class F>
        requires(std::is_invocable_r_v<R, F &, Args...> && !std::is_base_of_v<Delegate, std::remove_cvref_t<F>>)
    Delegate(F &&aFunction) : mEntry(std::make_shared<FunctionEntry<std::decay_t<F>>>(std::forward<F>(aFunction))) {}

    template <class C>
        requires(std::is_convertible_v<C *, const Callable *>)
    Delegate(std::shared_ptr<C> aFunction)
    {
        if (aFunction) mEntry = std::make_shared<CallableEntry>(std::move(aFunction));
    }

    explicit operator bool() const { return mEntry != nullptr; }

    Delegate &operator+=(const Delegate &aOther)
    {
        if (aOther.mEntry) mEntry = Joined(DelegateEntry::Sum(mEntry, aOther.mEntry));
        return *this;
    }

    /// Removes the last run of entries that equals the other's; nothing if there is none.
    Delegate &operator-=(const Delegate &aOther)
    {
        DelegateEntry::Items items = DelegateEntry::Difference(mEntry, aOther.mEntry);
        if (items.size() < DelegateEntry::ItemsOf(mEntry).size()) mEntry = Joined(std::move(items));
        return *this;
    }

    friend Delegate operator+(Delegate aLeft, const Delegate &aRight) { return std::move(aLeft += aRight); }
    friend Delegate operator-(Delegate aLeft, const Delegate &aRight) { return std::move(aLeft -= aRight); }

    friend bool operator==(const Delegate &aLeft, const Delegate &aRight)
    {
        return DelegateEntry::AreEqual(aLeft.mEntry, aRight.mEntry);
    }

    /// Gives the result of the last entry whose target lives, or a neutral one if there is none.
    R operator()(Args... aArgs) const
    {
        const Pointer entry = mEntry; // what is called may change this very delegate
        return entry ? static_cast<const Entry &>(*entry).Call(std::forward<Args>(aArgs)...) : R();
    }

    /// Calls each entry by itself through the given function, which can catch what one throws.
    template <class Guard>
    void Each(Guard &&aGuard, Args... aArgs) const
    {
        const Pointer entry = mEntry;
        for (const Pointer &item : DelegateEntry::ItemsOf(entry))
            if (!item->IsGone()) aGuard([&] { static_cast<const Entry &>(*item).Call(aArgs...); });
    }

    /// There is nobody left whom a call would reach.
    bool IsGone() const { return DelegateEntry::AreGone(mEntry); }

    /// The script function behind a delegate of just that, otherwise none.
    std::shared_ptr<const Callable> Function() const { return mEntry ? mEntry->Function() : nullptr; }
    /// Scripts have a part in it, so only the main thread may call it.
    bool HasFunctions() const { return DelegateEntry::HaveFunctions(mEntry); }

private:
    using Pointer = DelegateEntry::Pointer;

    class Entry : public DelegateEntry
    {
    public:
        virtual R Call(Args... aArgs) const = 0;
    };

    template <class F>
    class FunctionEntry final : public Entry
    {
    public:
        explicit FunctionEntry(F aFunction) : mFunction(std::move(aFunction)) {}
        R Call(Args... aArgs) const override
        {
            return IsGone() ? R() : static_cast<R>(mFunction(std::forward<Args>(aArgs)...));
        }
        bool Equals(const DelegateEntry &aOther) const override
        {
            if constexpr (std::equality_comparable<F>)
                if (auto *other = dynamic_cast<const FunctionEntry *>(&aOther)) return mFunction == other->mFunction;
            return false;
        }
        bool IsGone() const override
        {
            if constexpr (requires { mFunction.IsGone(); }) return mFunction.IsGone();
            return false;
        }

    private:
        mutable F mFunction;
    };

    class CallableEntry final : public Entry
    {
    public:
        explicit CallableEntry(std::shared_ptr<const Callable> aFunction) : mFunction(std::move(aFunction)) {}
        R Call(Args... aArgs) const override
        {
            void *arguments[] = {const_cast<void *>(static_cast<const void *>(&aArgs))..., nullptr};
            if constexpr (std::is_void_v<R>) mFunction->Call(SignatureOf<R(Args...)>::SIGNATURE, arguments, nullptr);
            else
            {
                R result{};
                mFunction->Call(SignatureOf<R(Args...)>::SIGNATURE, arguments, &result);
                return result;
            }
        }
        bool Equals(const DelegateEntry &aOther) const override
        {
            auto *other = dynamic_cast<const CallableEntry *>(&aOther);
            return other && mFunction->Equals(*other->mFunction);
        }
        bool IsGone() const override { return mFunction->IsGone(); }
        std::shared_ptr<const Callable> Function() const override { return mFunction; }

    private:
        std::shared_ptr<const Callable> mFunction;
    };

    class ListEntry final : public Entry
    {
    public:
        explicit ListEntry(DelegateEntry::Items aItems) : mItems(std::move(aItems)) {}
        R Call(Args... aArgs) const override
        {
            if constexpr (std::is_void_v<R>)
            {
                for (const Pointer &item : mItems)
                    if (!item->IsGone()) static_cast<const Entry &>(*item).Call(aArgs...);
            }
            else
            {
                R result{};
                for (const Pointer &item : mItems)
                    if (!item->IsGone()) result = static_cast<const Entry &>(*item).Call(aArgs...);
                return result;
            }
        }
        const DelegateEntry::Items *List() const override { return &mItems; }

    private:
        DelegateEntry::Items mItems;
    };

    static Pointer Joined(DelegateEntry::Items aItems)
    {
        if (aItems.size() > 1) return std::make_shared<ListEntry>(std::move(aItems));
        return aItems.empty() ? nullptr : aItems.front();
    }

    Pointer mEntry;
};

/// A method with its target: equal to another of the same target and method.
template <class T, class M>
struct Bound
{
    using Target = std::conditional_t<std::is_base_of_v<Object, T>, Ref<T>, T *>;

    Target On;
    M Method;

    template <class... Args>
    decltype(auto) operator()(Args &&...aArgs) const requires std::is_invocable_v<M, T &, Args...>
    {
        return ((*On).*Method)(std::forward<Args>(aArgs)...);
    }
    bool IsGone() const { return !On; }
    bool operator==(const Bound &) const = default;
};

/// Where the target is an engine object, the method is called only as long as that lives.
template <class T, class C, class F>
auto Bind(T *aTarget, F C::*aMethod)
{
    // By the class that the method comes from, so that a base's binding equals that of a derived class.
    constexpr bool isOwners = std::is_base_of_v<Object, C> || !std::is_base_of_v<Object, T>;
    using Owner = std::conditional_t<std::is_const_v<T>, const C, C>;
    return Bound<std::conditional_t<isOwners, Owner, T>, F C::*>{aTarget, aMethod};
}

template <class F>
struct TypeMaker<Delegate<F>>
{
    using D = Delegate<F>;

    template <class R, class... Args, size_t... I>
    static void Call(const Delegate<R(Args...)> &aDelegate, void *const *aArguments, void *aResult,
                     std::index_sequence<I...> aOrder)
    {
        InvokeAt<R, Args...>(aDelegate, aArguments, aResult, aOrder);
    }
    template <class R, class... Args>
    static void Call(const Delegate<R(Args...)> &aDelegate, void *const *aArguments, void *aResult)
    {
        Call(aDelegate, aArguments, aResult, std::index_sequence_for<Args...>());
    }

    static const D &At(const void *aDelegate) { return *static_cast<const D *>(aDelegate); }
    static D &At(void *aDelegate) { return *static_cast<D *>(aDelegate); }

    static bool IsNone(const void *aDelegate) { return !At(aDelegate); }
    static std::shared_ptr<const Callable> Function(const void *aDelegate) { return At(aDelegate).Function(); }
    static void Set(void *aDelegate, std::shared_ptr<const Callable> aFunction)
    {
        At(aDelegate) = D(std::move(aFunction));
    }
    static void Add(void *aDelegate, const void *aOther) { At(aDelegate) += At(aOther); }
    static void Remove(void *aDelegate, const void *aOther) { At(aDelegate) -= At(aOther); }
    static bool Equal(const void *aDelegate, const void *aOther) { return At(aDelegate) == At(aOther); }
    static void Invoke(const void *aDelegate, void *const *aArguments, void *aResult)
    {
        Call(At(aDelegate), aArguments, aResult);
    }

    static constexpr DelegateOperations OPERATIONS{
        &SignatureOf<F>::SIGNATURE, &IsNone, &Function, &Set, &Add, &Remove, &Equal, &Invoke};

    static constexpr Type Make()
    {
        Type type = Living<D>(EKind::DELEGATE);
        type.Element = &theClass<D>;
        type.Operations = &OPERATIONS;
        return type;
    }
};
}
