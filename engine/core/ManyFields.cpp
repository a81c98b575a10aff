/*
 * Copies one record's fields to another by description: each type's Assign works at the same
 * offset in both.
 */
#include "engine/core/ManyFields.h"

namespace Engine
{
void ManyFields::Assign(const Class &aClass, void *aTo, const void *aFrom)
{
    for (const Member &member : aClass.Members)
        if (member.Kind == EMember::FIELD)
            member.Type->Assign(static_cast<std::byte *>(aTo) + member.Offset,
                                static_cast<const std::byte *>(aFrom) + member.Offset);
}
}
