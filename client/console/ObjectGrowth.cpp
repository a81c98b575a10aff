/*
 * Compares two sets of objects by id and tells where more have appeared than gone. Both sets must
 * be sorted, as MarkOthers runs through them side by side and FindOther searches by halves; then
 * Count adds the new ones and takes off the old.
 */
#include "client/console/ObjectGrowth.h"

#include <algorithm>

namespace Quillmark::Framework
{
void ObjectGrowth::Add(Engine::Object &aObject, const Engine::Object *aAround, int64_t aSize, uint32_t aNumber)
{
    mThings.push_back({&aObject, aObject.InstanceId(), aAround ? aAround->InstanceId() : 0,
                       uint32_t(std::hash<std::string_view>()(aObject.Name())),
                       uint32_t(std::min<int64_t>(aSize, UINT32_MAX)), aNumber});
}

std::vector<ObjectGrowth::Kin> ObjectGrowth::Since(ObjectGrowth &aBefore)
{
    // Sorts even if there is nothing to compare with, since this set may be the earlier one next
    // time and isn't sorted then.
    if (!std::ranges::is_sorted(mThings, {}, &Thing::Id)) std::ranges::sort(mThings, {}, &Thing::Id);
    if (aBefore.mThings.empty()) return {};
    MarkOthers(aBefore);
    aBefore.MarkOthers(*this);
    for (const Thing &thing : mThings)
        if (thing.IsOther && thing.Number) mNew.insert(thing.Number);

    Kinds kinds;
    Count(1, kinds);
    aBefore.Count(-1, kinds);
    std::vector<Kin> grown;
    for (const auto &[_, kin] : kinds)
        if (kin.Growth > 0) grown.push_back(kin);
    return grown;
}

void ObjectGrowth::MarkOthers(const ObjectGrowth &aThan)
{
    auto other = aThan.mThings.begin();
    for (Thing &thing : mThings)
    {
        while (other != aThan.mThings.end() && other->Id < thing.Id) ++other;
        thing.IsOther = other == aThan.mThings.end() || other->Id != thing.Id;
    }
}

void ObjectGrowth::Count(int32_t aSign, Kinds &aKinds) const
{
    for (const Thing &thing : mThings)
    {
        if (!thing.IsOther) continue;
        // Climbs to the topmost object that is also new, or also gone, so that a whole page counts
        // as one.
        const Thing *top = &thing;
        while (const Thing *around = FindOther(top->Around)) top = around;
        // Three new pages and two gone ones of the same name and place leave More at 1.
        Kin &kin = aKinds[{top->Around, top->Name}];
        if (aSign > 0) kin.Last = top->Object;
        if (top == &thing) kin.More += aSign;
        kin.Growth += aSign * int64_t(thing.Size);
    }
}

const ObjectGrowth::Thing *ObjectGrowth::FindOther(int32_t aId) const
{
    const auto found = std::ranges::lower_bound(mThings, aId, {}, &Thing::Id);
    return found != mThings.end() && found->Id == aId && found->IsOther ? &*found : nullptr;
}
}
