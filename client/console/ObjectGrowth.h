#pragma once

#include "engine/core/Object.h"

#include <map>
#include <unordered_set>
#include <vector>

namespace Quillmark::Framework
{
/// All objects of a moment, to tell of which there are more at a later one: a page's, when pages aren't given back.
/// What was only replaced doesn't count.
class ObjectGrowth
{
public:
    /// A component lies below its object, and that below the one around it. The number is that of its own line in the
    /// report, or 0.
    void Add(Engine::Object &aObject, const Engine::Object *aAround, int64_t aSize, uint32_t aNumber);

    /// New objects with the same name at the same place, each with all that is below it.
    struct Kin
    {
        Engine::Ref<Engine::Object> Last{};
        int64_t More = 0, Growth = 0;
    };
    /// What there is more of than before, once all objects are added.
    std::vector<Kin> Since(ObjectGrowth &aBefore);
    /// What that line tells of wasn't there before.
    bool IsNew(uint32_t aNumber) const { return mNew.contains(aNumber); }

private:
    struct Thing
    {
        Engine::Ref<Engine::Object> Object;
        int32_t Id, Around;
        uint32_t Name; // the hash of its name
        uint32_t Size, Number;
        bool IsOther = false; // it isn't there at the other moment
    };
    using Kinds = std::map<std::pair<int32_t, uint32_t>, Kin>;

    void MarkOthers(const ObjectGrowth &aThan);
    void Count(int32_t aSign, Kinds &aKinds) const;
    const Thing *FindOther(int32_t aId) const;

    std::vector<Thing> mThings; // by their ids
    std::unordered_set<uint32_t> mNew;
};
}
