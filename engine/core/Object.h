#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace Engine
{
class Class;
template <class T>
Class &ClassOf();

/// Whatever the engine owns: scene objects, components, assets. Made by `New`, ended by `Destroy` or `DestroyNow`, and
/// held through `Ref`. Main thread only.
class Object
{
public:
    Object(const Object &) = delete;
    Object &operator=(const Object &) = delete;
    virtual ~Object();

    /// All but large ones begin at a line of the processor's cache: see `Blocks`.
    static void *operator new(size_t aSize);
    static void operator delete(void *aObject, size_t aSize);

    virtual const std::string &Name() const = 0;
    virtual void SetName(std::string aName) = 0;

    /// Never 0, and never given twice.
    int32_t InstanceId() const { return mInstanceId; }

    /// The class the object was made as; `Object` itself while it is being made.
    const Class &Type() const { return *mType; }
    bool Is(const Class &aType) const;

    /// Its last words have begun, or are long said.
    bool IsEnding() const { return mEnding; }

    /// Many may rely on it, as on an asset of a bundle: only its owner can end it, who says first that it is no longer
    /// shared.
    void SetShared(bool aShared) { mShared = aShared; }
    bool IsShared() const { return mShared; }

    /// "Name (Full.Type)", for log lines.
    std::string ToText() const;

protected:
    Object();

    /// The object's last words: references to it still hold during this call, and no longer after it. What they throw
    /// is logged.
    virtual void OnEnd() {}

private:
    friend class Objects;

    const Class *mType;
    uint32_t mSlot;
    int32_t mInstanceId;
    bool mEnding = false;
    bool mShared = false;
};

/// The table behind all references: a slot for each living object. A slot is used again, but with a new generation.
class Objects
{
public:
    struct Slot
    {
        Object *Target = nullptr;
        uint32_t Generation = 0;
    };

    static Object *Find(uint32_t aSlot, uint32_t aGeneration)
    {
        const Slot &slot = sSlots[aSlot];
        return slot.Generation == aGeneration ? slot.Target : nullptr;
    }

    static uint32_t SlotOf(const Object &aObject) { return aObject.mSlot; }
    static uint32_t GenerationOf(const Object &aObject) { return sSlots[aObject.mSlot].Generation; }

    template <class T>
    static T *Adopt(T *aObject)
    {
        static_cast<Object *>(aObject)->mType = &ClassOf<T>();
        return aObject;
    }

    static void EndAtFrameEnd(Object &aObject);
    static void End(Object &aObject);

    /// Puts the newcomer in the old object's place: references to the old one and its number now mean the new one.
    static void Replace(Object &aOld, Object &aNew);

    /// Ends what was to end with the frame, and frees the memory of all that has ended. To be called where no call can
    /// be inside such an object any more: by the frame loop, between its steps.
    static void Sweep();

    static size_t Count();
    /// All that live, for the call in hand.
    static std::vector<Object *> All();

private:
    friend class Object;

    /// Whether the object is left as it is, which is logged.
    static bool IsKept(const Object &aObject);
    static uint32_t Enter(Object &aObject);
    static void Leave(Object &aObject);

    static Slot *sSlots;
};

/// Makes an object of the engine.
template <class T, class... Args>
T *New(Args &&...aArgs)
{
    return Objects::Adopt(new T(std::forward<Args>(aArgs)...));
}

class MissingReference : public std::runtime_error
{
public:
    explicit MissingReference(const Class &aType);
};

/// What every reference is made of, whatever it refers to.
class Handle
{
public:
    Handle() = default;
    explicit Handle(const Object *aObject)
    {
        if (!aObject) return;
        mSlot = Objects::SlotOf(*aObject);
        mGeneration = Objects::GenerationOf(*aObject);
    }

    Object *Find() const { return Objects::Find(mSlot, mGeneration); }

    /// Never the same for two objects, also when one of them has ended.
    uint64_t Key() const { return uint64_t(mGeneration) << 32 | mSlot; }

    friend auto operator<=>(const Handle &, const Handle &) = default;

private:
    uint32_t mSlot = 0;
    uint32_t mGeneration = 0;
};

/// A weak handle of an object. Once the object has ended, it tests as none; as a key of a map it goes on to work.
template <class T>
class Ref : public Handle
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T *aObject) : Handle(aObject) {}
    template <class U>
        requires(std::is_convertible_v<U *, T *>)
    Ref(const Ref<U> &aOther) : Handle(aOther) {}

    /// The object, or none.
    T *Get() const { return static_cast<T *>(Find()); }

    explicit operator bool() const { return Find() != nullptr; }

    /// Throws `MissingReference` where there is no object.
    T &operator*() const
    {
        if (T *object = Get()) return *object;
        throw MissingReference(ClassOf<T>());
    }
    T *operator->() const { return &**this; }

    /// Ended objects stay different from each other, and from none.
    friend bool operator==(const Ref &, const Ref &) = default;
    /// To be compared with `nullptr` is to be tested.
    friend bool operator==(const Ref &aRef, std::nullptr_t) { return !aRef; }
};

/// Ends the object when the frame ends. None and ended objects are let pass, here and below.
template <class T>
void Destroy(const Ref<T> &aObject)
{
    if (Object *object = aObject.Get()) Objects::EndAtFrameEnd(*object);
}
inline void Destroy(Object *aObject) { Destroy(Ref<Object>(aObject)); }

/// Ends the object at once. Its memory stays until no call can be inside it.
template <class T>
void DestroyNow(const Ref<T> &aObject)
{
    if (Object *object = aObject.Get()) Objects::End(*object);
}
inline void DestroyNow(Object *aObject) { DestroyNow(Ref<Object>(aObject)); }
}

template <class T>
struct std::hash<Engine::Ref<T>>
{
    size_t operator()(const Engine::Ref<T> &aRef) const { return std::hash<uint64_t>()(aRef.Key()); }
};
