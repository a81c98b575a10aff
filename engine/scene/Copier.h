#pragma once

#include "engine/scene/SceneObject.h"

#include <unordered_map>

namespace Engine
{
/// Copies a tree of scene objects by the descriptions of its components. References inside the original become
/// references inside the copy; those that lead out of it stay.
class Copier
{
public:
    /// The copy belongs to no scene yet.
    SceneObject *Copy(const SceneObject &aOriginal);

    /// What the copy refers to in its place: a copy of its own, if it has one.
    Object *CopyOf(Object *aObject);

    /// Makes that copy of an object that is in no tree, but belongs to something in this one; for all others, it is the
    /// same one.
    using Substitute = Object *(*)(Object &aObject, Copier &aCopier);
    static inline constinit Substitute ForCopies = [](Object &aObject, Copier &) { return &aObject; };

private:
    /// What there is to do for the members of one class; worked out once.
    class Plan;

    SceneObject &Build(const SceneObject &aOriginal);

    std::shared_ptr<void> CopyOfRecord(const Type &aType, const std::shared_ptr<void> &aRecord);
    void CopyProperty(const Member &aMember, void *aFrom, void *aTo);
    /// Leads the references in a copied value into the copy.
    void Redirect(const Type &aType, void *aValue);

    std::vector<std::pair<const Object *, Object *>> mCopies; // sorted by the original
    std::unordered_map<const void *, std::shared_ptr<void>> mRecords;
    std::vector<std::pair<Component *, Component *>> mComponents;
};
}
