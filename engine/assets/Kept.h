#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/TypeOf.h"

namespace Engine
{
/// What every `Kept` is made of, whatever it keeps.
class Keeper
{
public:
    Keeper() = default;
    explicit Keeper(const Handle &aAsset) : mAsset(aAsset) { Count(1); }
    Keeper(const Keeper &aOther) : Keeper(aOther.mAsset) {}
    Keeper(Keeper &&aOther) noexcept : mAsset(std::exchange(aOther.mAsset, {})) {}
    Keeper &operator=(Keeper aOther) // counts the new one before it lets the old one go
    {
        std::swap(mAsset, aOther.mAsset);
        return *this;
    }
    ~Keeper() { Count(-1); }

    friend bool operator==(const Keeper &, const Keeper &) = default;

protected:
    Handle mAsset;

private:
    void Count(int32_t aStep)
    {
        if (Object *asset = mAsset.Find()) static_cast<Asset *>(asset)->CountKeepers(aStep);
    }
};

/// A reference to an asset that somebody may have made for those alone who refer to it, by `Keep`: it ends with the
/// last of these. So a copy of a figure still has the mesh of the other one when that has ended. All other assets
/// neither notice nor mind, and whoever owns them can end them: then it tests as none, as a `Ref` does.
template <class T>
class Kept : public Keeper
{
public:
    Kept() = default;
    Kept(std::nullptr_t) {}
    Kept(T *aAsset) : Keeper(Handle(aAsset)) {}
    Kept(const Ref<T> &aAsset) : Keeper(aAsset) {}

    T *Get() const { return static_cast<T *>(mAsset.Find()); }
    explicit operator bool() const { return Get() != nullptr; }
    T &operator*() const { return *Ref<T>(*this); }
    T *operator->() const { return &**this; }
    template <class U>
        requires(std::is_convertible_v<T *, U *>)
    operator Ref<U>() const { return Get(); }
};

/// A new asset that nobody else will end.
template <class T>
Kept<T> Keep(T *aNew)
{
    aNew->EndWithKeepers();
    return aNew;
}

template <class T>
struct Likeness<Kept<T>>
{
    using Type = Keeper;
};
/// A `Kept` takes what any reference refers to.
template <>
inline void Life<Keeper>::Assign(void *aTo, const void *aFrom)
{
    *static_cast<Keeper *>(aTo) = Keeper(*static_cast<const Handle *>(aFrom));
}
template <class T>
struct TypeMaker<Kept<T>>
{
    static constexpr Type Make()
    {
        Type type = Living<Kept<T>>(EKind::REF);
        type.Element = &theClass<T>;
        return type;
    }
};
template <class T>
inline constexpr bool IS_VALUE<Kept<T>> = true;
}
