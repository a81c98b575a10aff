#pragma once

#include "engine/core/TypeOf.h"

#include <algorithm>
#include <memory>
#include <typeinfo>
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
/// only copies of one delegate are. A call goes through the list as it was when the call began.
template <class R, class... Args>
class Delegate<R(Args...)>
{
public:
    class Entry
    {
    public:
        virtual ~Entry() = default;
        virtual R Call(Args... aArgs) const = 0;
        virtual bool Equals(const Entry &) const { return false; }
        virtual bool IsGone() const { return false; }
        virtual std::shared_ptr<const Callable> Function() const { return nullptr; }
    };

    Delegate() = default;
    Delegate(std::nullptr_t) {}

    template <class F>
        requires(std::is_invocable_r_v<R, F &, Args...> && !std::is_base_of_v<Delegate, std::remove_cvref_t<F>>)
    Delegate(F &&aFunction) : Delegate(std::make_shared<FunctionEntry<std::decay_t<F>>>(std::forward<F>(aFunction))) {}

    Delegate(std::shared_ptr<const Callable> aFunction)
    {
        if (aFunction) *this = Delegate(std::make_shared<CallableEntry>(std::move(aFunction)));
    }

    explicit Delegate(std::shared_ptr<const Entry> aEntry)
        : mEntries(std::make_shared<const Entries>(Entries{std::move(aEntry)}))
    {
    }

    explicit operator bool() const { return mEntries != nullptr; }

    Delegate &operator+=(const Delegate &aOther)
    {
        if (!aOther.mEntries) return *this;
        if (!mEntries) return *this = aOther;
        Entries entries = *mEntries;
        entries.insert(entries.end(), aOther.mEntries->begin(), aOther.mEntries->end());
        mEntries = std::make_shared<const Entries>(std::move(entries));
        return *this;
    }

    /// Removes the last run of entries that equals the other's; nothing if there is none.
    Delegate &operator-=(const Delegate &aOther)
    {
        if (!mEntries || !aOther.mEntries) return *this;
        auto run =
            std::find_end(mEntries->begin(), mEntries->end(), aOther.mEntries->begin(), aOther.mEntries->end(), Same);
        if (run == mEntries->end()) return *this;
        Entries entries(mEntries->begin(), run);
        entries.insert(entries.end(), run + aOther.mEntries->size(), mEntries->end());
        mEntries = entries.empty() ? nullptr : std::make_shared<const Entries>(std::move(entries));
        return *this;
    }

    friend Delegate operator+(Delegate aLeft, const Delegate &aRight) { return std::move(aLeft += aRight); }
    friend Delegate operator-(Delegate aLeft, const Delegate &aRight) { return std::move(aLeft -= aRight); }

    friend bool operator==(const Delegate &aLeft, const Delegate &aRight)
    {
        if (aLeft.mEntries == aRight.mEntries) return true;
        return aLeft.mEntries && aRight.mEntries &&
               std::equal(aLeft.mEntries->begin(), aLeft.mEntries->end(), aRight.mEntries->begin(),
                          aRight.mEntries->end(), Same);
    }

    /// Gives the last entry's result, or a neutral one if there is no entry.
    R operator()(Args... aArgs) const
    {
        const auto entries = mEntries;
        if (entries)
        {
            for (size_t i = 0; i + 1 < entries->size(); ++i)
                if (!(*entries)[i]->IsGone()) (*entries)[i]->Call(aArgs...);
            if (!entries->back()->IsGone()) return entries->back()->Call(std::forward<Args>(aArgs)...);
        }
        return R();
    }

    /// Calls each entry by itself through the given function, which can catch what one throws.
    template <class Guard>
    void Each(Guard &&aGuard, Args... aArgs) const
    {
        const auto entries = mEntries;
        if (!entries) return;
        for (const auto &entry : *entries)
            if (!entry->IsGone()) aGuard([&] { entry->Call(aArgs...); });
    }

    /// The script function behind a delegate of just that, otherwise none.
    std::shared_ptr<const Callable> Function() const
    {
        return mEntries && mEntries->size() == 1 ? mEntries->front()->Function() : nullptr;
    }

private:
    using Entries = std::vector<std::shared_ptr<const Entry>>;

    static bool Same(const std::shared_ptr<const Entry> &aLeft, const std::shared_ptr<const Entry> &aRight)
    {
        return aLeft == aRight || aLeft->Equals(*aRight);
    }

    template <class F>
    class FunctionEntry : public Entry
    {
    public:
        explicit FunctionEntry(F aFunction) : mFunction(std::move(aFunction)) {}
        R Call(Args... aArgs) const override { return static_cast<R>(mFunction(std::forward<Args>(aArgs)...)); }
        bool Equals(const Entry &aOther) const override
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

    class CallableEntry : public Entry
    {
    public:
        explicit CallableEntry(std::shared_ptr<const Callable> aFunction) : mFunction(std::move(aFunction)) {}
        R Call(Args... aArgs) const override
        {
            void *arguments[] = {const_cast<void *>(static_cast<const void *>(&aArgs))..., nullptr};
            if constexpr (std::is_void_v<R>)
                mFunction->Call(SignatureOf<R(Args...)>::SIGNATURE, arguments, nullptr);
            else
            {
                R result{};
                mFunction->Call(SignatureOf<R(Args...)>::SIGNATURE, arguments, &result);
                return result;
            }
        }
        bool Equals(const Entry &aOther) const override
        {
            auto *other = dynamic_cast<const CallableEntry *>(&aOther);
            return other && mFunction->Equals(*other->mFunction);
        }
        std::shared_ptr<const Callable> Function() const override { return mFunction; }

    private:
        std::shared_ptr<const Callable> mFunction;
    };

    std::shared_ptr<const Entries> mEntries;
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
template <class T, class M>
auto Bind(T *aTarget, M aMethod)
{
    return Bound<T, M>{aTarget, aMethod};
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

    static constexpr DelegateOperations OPERATIONS{
        &SignatureOf<F>::SIGNATURE,
        [](const void *aDelegate) { return !At(aDelegate); },
        [](const void *aDelegate) { return At(aDelegate).Function(); },
        [](void *aDelegate, std::shared_ptr<const Callable> aFunction) { At(aDelegate) = D(std::move(aFunction)); },
        [](void *aDelegate, const void *aOther) { At(aDelegate) += At(aOther); },
        [](void *aDelegate, const void *aOther) { At(aDelegate) -= At(aOther); },
        [](const void *aDelegate, const void *aOther) { return At(aDelegate) == At(aOther); },
        [](const void *aDelegate, void *const *aArguments, void *aResult)
        { Call(At(aDelegate), aArguments, aResult); }};

    static constexpr Type Make()
    {
        Type type = Living<D>(EKind::DELEGATE);
        type.Element = &theClass<D>;
        type.Operations = &OPERATIONS;
        return type;
    }
};
}
