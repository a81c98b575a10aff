#pragma once

#include "engine/core/TypeOf.h"

namespace Engine
{
/// Base of records with a great many fields, all of them described: scripts and files copy them by their descriptions,
/// for the code that copies all at once would be large.
struct ManyFields
{
    /// Gives one record what the other has.
    static void Assign(const Class &aClass, void *aTo, const void *aFrom);
};

template <class T>
    requires std::is_base_of_v<ManyFields, T>
struct Life<T>
{
    static void Construct(void *aTo) { new (aTo) T(); }
    static void Copy(void *aTo, const void *aFrom)
    {
        std::unique_ptr<T, void (*)(T *)> made(new (aTo) T(), [](T *aMade) { aMade->~T(); });
        Assign(aTo, aFrom);
        made.release();
    }
    static void Assign(void *aTo, const void *aFrom) { ManyFields::Assign(theClass<T>, aTo, aFrom); }
    static void Destruct(void *aValue) { static_cast<T *>(aValue)->~T(); }
};
}
