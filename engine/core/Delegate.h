#pragma once

#include "engine/core/AnyDelegate.h"
#include "engine/core/TypeOf.h"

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
class Delegate<R(Args...)> : public AnyDelegate
{
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    template <class F>
        requires(std::is_invocable_r_v<R, F &, Args...> && !std::is_base_of_v<Delegate, std::remove_cvref_t<F>>)
    Delegate(F &&aFunction) : AnyDelegate(Pointer(new HostEntry<std::decay_t<F>>(std::forward<F>(aFunction)))) {}

    template <class C>
        requires(std::is_convertible_v<C *, const Callable *>)
    Delegate(std::shared_ptr<C> aFunction)
    {
        Set(std::move(aFunction), &OtherCallers); // no function makes none
    }

    Delegate &operator+=(const Delegate &aOther)
    {
        Add(aOther);
        return *this;
    }

    /// Removes the last run of entries that equals the other's; nothing if there is none.
    Delegate &operator-=(const Delegate &aOther)
    {
        Remove(aOther);
        return *this;
    }

    friend Delegate operator+(Delegate aLeft, const Delegate &aRight) { return std::move(aLeft += aRight); }
    friend Delegate operator-(Delegate aLeft, const Delegate &aRight) { return std::move(aLeft -= aRight); }

    friend bool operator==(const Delegate &aLeft, const Delegate &aRight) { return aLeft.Equals(aRight); }

    /// Gives the result of the last entry whose target lives, or a neutral one if there is none.
    R operator()(Args... aArgs) const
    {
        const Pointer entry = mEntry; // what is called may change this very delegate
        return entry ? Call(*entry, std::forward<Args>(aArgs)...) : R();
    }

    /// Calls each entry by itself through the given function, which can catch what one throws.
    template <class Guard>
    void Each(Guard &&aGuard, Args... aArgs) const
    {
        const Pointer entry = mEntry;
        for (const Pointer &item : ItemsOf(entry))
            if (!item->IsGone()) aGuard([&] { Call(*item, aArgs...); });
    }

private:
    // These take delegates of any arguments.
    using AnyDelegate::Add, AnyDelegate::Equals, AnyDelegate::Remove;

    using TypedCaller = R (*)(const Entry &aEntry, Args... aArgs);

    template <class F>
    class HostEntry final : public Entry
    {
    public:
        explicit HostEntry(F aFunction) : Entry(Erased(&Run), &OtherCallers), mFunction(std::move(aFunction)) {}
        bool Equals(const Entry &aOther) const override
        {
            if constexpr (std::equality_comparable<F>)
                if (auto *other = dynamic_cast<const HostEntry *>(&aOther)) return mFunction == other->mFunction;
            return false;
        }
        bool IsGone() const override
        {
            if constexpr (requires { mFunction.IsGone(); }) return mFunction.IsGone();
            return false;
        }

    private:
        static R Run(const Entry &aEntry, Args... aArgs)
        {
            auto &entry = static_cast<const HostEntry &>(aEntry);
            return entry.IsGone() ? R() : static_cast<R>(entry.mFunction(std::forward<Args>(aArgs)...));
        }

        mutable F mFunction;
    };

    static R Call(const Entry &aEntry, Args... aArgs)
    {
        return reinterpret_cast<TypedCaller>(aEntry.Call)(aEntry, std::forward<Args>(aArgs)...);
    }

    static R CallFunction(const Entry &aEntry, Args... aArgs)
    {
        const Callable &function = *static_cast<const FunctionEntry &>(aEntry).Function;
        void *arguments[] = {const_cast<void *>(static_cast<const void *>(&aArgs))..., nullptr};
        if constexpr (std::is_void_v<R>) function.Call(SignatureOf<R(Args...)>::SIGNATURE, arguments, nullptr);
        else
        {
            R result{};
            function.Call(SignatureOf<R(Args...)>::SIGNATURE, arguments, &result);
            return result;
        }
    }

    static R CallList(const Entry &aEntry, Args... aArgs)
    {
        const std::vector<Pointer> &items = static_cast<const ListEntry &>(aEntry).Items;
        if constexpr (std::is_void_v<R>)
        {
            for (const Pointer &item : items)
                if (!item->IsGone()) Call(*item, aArgs...);
        }
        else
        {
            R result{};
            for (const Pointer &item : items)
                if (!item->IsGone()) result = Call(*item, aArgs...);
            return result;
        }
    }

    static Caller Erased(TypedCaller aCaller) { return reinterpret_cast<Caller>(aCaller); }
    static Callers OtherCallers() { return {Erased(&CallFunction), Erased(&CallList)}; }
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

    static void Set(void *aDelegate, std::shared_ptr<const Callable> aFunction)
    {
        *static_cast<D *>(aDelegate) = D(std::move(aFunction));
    }
    static void Invoke(const void *aDelegate, void *const *aArguments, void *aResult)
    {
        Call(*static_cast<const D *>(aDelegate), aArguments, aResult);
    }

    static constexpr DelegateOperations OPERATIONS{&SignatureOf<F>::SIGNATURE, &Set, &Invoke};

    static constexpr Type Make()
    {
        Type type = Living<D>(EKind::DELEGATE);
        type.Element = &theClass<D>;
        type.Operations = &OPERATIONS;
        return type;
    }
};
}
