#pragma once

#include "engine/core/TypeOf.h"

#include <lua.hpp>

namespace Engine
{
/// A host value in Lua's hands: what a userdata of ours holds. Scripts have them by the ten thousand, so that each kind
/// has no more than it needs: this is all of an engine object's.
struct Box
{
    enum class EHolds : uint8_t
    {
        OBJECT, // an engine object, by its handle
        SHARED, // a share of a host record
        COPY,   // a value of its own, which follows the box
        FIELD,  // something inside its owner, at that many bytes
        PART,   // something that its owner keeps elsewhere
        ITEM,   // an item of a list, which is the owner
    };

    const void *Mark = &MARK;
    /// The class of an object or record; none for containers and delegates.
    const Engine::Class *Class = nullptr;
    EHolds Holds = EHolds::OBJECT;
    /// A part that scripts may only read.
    bool IsConstant = false;
    Ref<Object> Target{};

    /// The value itself, or none if it has ended.
    void *Find() const;
    /// None for objects.
    const Engine::Type *ValueType() const;
    /// Shares the host's record; none if it isn't a shared one.
    std::shared_ptr<void> Share() const;

    /// None if Lua's value at that place is no box.
    static Box *At(lua_State *aState, int aIndex)
    {
        auto *box = static_cast<Box *>(lua_touserdata(aState, aIndex));
        // A light userdata has no length, and a foreign one of that length has another beginning.
        return box && lua_rawlen(aState, aIndex) >= sizeof(Box) && box->Mark == &MARK ? box : nullptr;
    }

    /// Puts a new userdata with its metatable: ready to be filled in, as those below.
    static Box &Push(lua_State *aState, const Engine::Class &aClass);

    static const char MARK;
};

/// The box of anything but an object.
struct ValueBox : Box
{
    const Engine::Type *Type = nullptr;
    void *Address = nullptr;

    /// Pushes a box with room for a copy.
    static ValueBox &Push(lua_State *aState, const Engine::Class *aClass, const Engine::Type &aType);
    void *Behind() { return this + 1; }
};

/// The box of what others share, or keep.
struct PartBox : ValueBox
{
    /// What the box refers to in Lua itself, which must see that to collect rings.
    static constexpr int OWNER = 1, FUNCTIONS = 2;

    size_t Index = 0;
    const Box *Owner = nullptr;
    std::shared_ptr<void> Shared{};

    /// A part, until it is told what it is.
    static PartBox &Push(lua_State *aState, const Engine::Class *aClass, const Engine::Type *aType, int aOwner = 0);
    /// Makes it stand for a part of its owner, or of the program itself if it has none.
    void ShowPart(void *aPart);
    /// Finds a part of what its owner has.
    void *Find() const;
};

inline void *Box::Find() const
{
    if (Holds == EHolds::OBJECT) return Target.Find();
    return Holds < EHolds::FIELD ? static_cast<const ValueBox *>(this)->Address
                                 : static_cast<const PartBox *>(this)->Find();
}

/// Puts a box for what scripts use where it stands: containers, callbacks, and records that are no plain values. The
/// caller says where that is. None, with nothing put, if values of this type cross as copies.
PartBox *PushLive(lua_State *aState, const Type &aType, const void *aValue, int aOwner);

/// The box's `__gc`, where what it holds has an end.
int CollectBox(lua_State *aState);

/// Puts the metatable that values of the class, or of a container's or callback's type, have in this environment.
void PushClassMeta(lua_State *aState, const Class &aClass);
void PushContainerMeta(lua_State *aState, const Type &aType);

/// Makes all described classes known by their names, as tables along the way.
void OpenClasses(lua_State *aState);
/// The class that a script's value stands for: its table, or its name as text. None if it is no such thing.
const Class *ClassAt(lua_State *aState, int aIndex);

/// Calls the overload that the arguments from aFirst on fit; puts the result and the out values.
int CallBest(lua_State *aState, std::string_view aName, std::span<const Function> aFunctions, void *aSelf, int aFirst);
}
