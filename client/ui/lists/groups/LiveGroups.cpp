/*
 * Holds the stretch of a list that is alive, as groups of items that grow and shrink at the two
 * ends. Add brings a group in with its first item and the private Recycle takes it out with its
 * last one, so a group held here has at least one item, and both ends of its ItemList can be read
 * without a check. The public ways to recycle pick a range and leave the rest to Recycle. Place
 * must run before Fade, which reads the Pos that Place has left on the items.
 */
#include "client/ui/lists/groups/LiveGroups.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::UI
{
const LiveGroups::Group *LiveGroups::Find(int32_t aGroup) const
{
    const auto found = std::ranges::find(mGroups, aGroup, &Group::Id);
    return found == mGroups.end() ? nullptr : &*found;
}

ItemPointer LiveGroups::Find(int32_t aGroup, int32_t aItem) const
{
    const Group *group = Find(aGroup);
    if (!group) return nullptr;
    const auto found = std::ranges::find(group->ItemList, aItem, [](const auto &aLive) { return aLive->Id; });
    return found == group->ItemList.end() ? nullptr : *found;
}

GroupPlaces::Line LiveGroups::Edge(bool aFirst) const
{
    // There must be a live group, as front and back of an empty vector are undefined.
    const Group &group = aFirst ? mGroups.front() : mGroups.back();
    return mPlaces.LineOf(group.Id, (aFirst ? group.ItemList.front() : group.ItemList.back())->Id);
}

bool LiveGroups::IsComplete(const Group &aGroup) const
{
    // Not an equality, so that a group which now has fewer items than are alive counts as complete
    // too.
    return IndexOf(*aGroup.ItemList.back()) + 1 >= mPlaces.Items(aGroup.Id);
}

bool LiveGroups::IsCut(bool aFirst) const
{
    const Group &group = aFirst ? mGroups.front() : mGroups.back();
    const int32_t perLine = mPlaces.Shape(group.Id).ItemPerLine;
    // With 3 to a line, a first item of index 4 means that index 3 of its line is missing, since 4
    // % 3 is 1. A last item of index 4 leaves its line cut as well, unless the group has just 5
    // items and so ends on a short line.
    return aFirst ? IndexOf(*group.ItemList.front()) % perLine != 0
                  : !IsComplete(group) && (IndexOf(*group.ItemList.back()) + 1) % perLine != 0;
}

bool LiveGroups::HasEnd() const
{
    return !mGroups.empty() && IsComplete(mGroups.back()) && !mPlaces.After(Edge(false));
}

bool LiveGroups::HasLost() const
{
    const auto isLost = [](const auto &aThing) { return !aThing.Trans; };
    return std::ranges::any_of(mGroups,
                               [&](const Group &aGroup) {
                                   return isLost(aGroup) || std::ranges::any_of(aGroup.ItemList, [&](const auto &aItem)
                                                                                { return isLost(*aItem); });
                               });
}

void LiveGroups::Add(const ItemPointer &aItem, RectTransform &aGroup, bool aFirst)
{
    // The caller adds items in list order, outward from either end: if the item's group is alive,
    // it must be the one at that end, since the item goes there without another look.
    if (!Find(aItem->GrpId))
        mGroups.insert(aFirst ? mGroups.begin() : mGroups.end(),
                       {.Trans = &aGroup, .Id = aItem->GrpId, .Style = aItem->Style});
    std::vector<ItemPointer> &items = (aFirst ? mGroups.front() : mGroups.back()).ItemList;
    items.insert(aFirst ? items.begin() : items.end(), aItem);
    aItem->Trans->SetSiblingIndex(aFirst ? 0 : INT32_MAX);
}

void LiveGroups::RecycleLine(bool aFirst)
{
    const Line line = Edge(aFirst);
    const int32_t perLine = mPlaces.Shape(line.Group).ItemPerLine;
    std::vector<ItemPointer> &items = (aFirst ? mGroups.front() : mGroups.back()).ItemList;
    const auto isInLine = [&](const ItemPointer &aItem) { return IndexOf(*aItem) / perLine == line.Number; };
    const auto first = std::ranges::find_if(items, isInLine), last = std::find_if_not(first, items.end(), isInLine);
    Recycle(aFirst ? mGroups.begin() : std::prev(mGroups.end()), first, last);
}

void LiveGroups::RecycleFrom(int32_t aGroup, int32_t aItem)
{
    while (!mGroups.empty() && mGroups.back().Id >= aGroup)
    {
        std::vector<ItemPointer> &items = mGroups.back().ItemList;
        const bool isWhole = mGroups.back().Id > aGroup;
        const auto first =
            std::ranges::find_if(items, [&](const ItemPointer &aLive) { return isWhole || aLive->Id >= aItem; });
        // Worked out before Recycle, which erases from the vector and may remove the whole group,
        // so that neither iterator holds afterwards.
        const bool staysPartly = first != items.begin();
        Recycle(std::prev(mGroups.end()), first, items.end());
        // A group that keeps items stays the last one, and the loop would meet it again without
        // end.
        if (staysPartly) break;
    }
}

void LiveGroups::RecycleBefore(int32_t aGroup, int32_t aItem)
{
    const auto group = std::ranges::find(mGroups, aGroup, &Group::Id);
    if (group == mGroups.end()) return;
    std::vector<ItemPointer> &items = group->ItemList;
    const auto isKept = [&](const ItemPointer &aLive) { return aLive->Id >= aItem; };
    Recycle(group, items.begin(), std::ranges::find_if(items, isKept));
}

void LiveGroups::Recycle(std::vector<Group>::iterator aGroup, std::vector<ItemPointer>::iterator aFirst,
                         std::vector<ItemPointer>::iterator aLast)
{
    // The items are still in the list while OnLeave runs. A handler must not add or recycle here,
    // as that would invalidate the iterators.
    for (auto item = aFirst; item != aLast; ++item)
    {
        OnLeave(**item);
        mStock.Return(*item);
    }
    aGroup->ItemList.erase(aFirst, aLast);
    if (!aGroup->ItemList.empty()) return;
    mStock.Return(aGroup->Style, aGroup->Trans.Get());
    mGroups.erase(aGroup);
}

double LiveGroups::Place(double aBegin, const Quillmark::UI::Axis &aAxis) const
{
    double start = Start(aBegin), end = start;
    for (const Group &group : mGroups)
    {
        const float padding = mPlaces.Shape(group.Id).PaddingStart, behind = mPlaces.Shape(group.Id).PaddingEnd;
        // The group's box begins at its first live line, less the padding, even if earlier lines
        // aren't alive. With that line at 510 and a padding of 10, the box begins at 500 and the
        // item lies at 10 within it.
        start = aBegin + mPlaces.Start(mPlaces.LineOf(group.Id, group.ItemList.front()->Id)) - double(padding);
        for (const ItemPointer &item : group.ItemList)
        {
            const double place = aBegin + mPlaces.Start(mPlaces.LineOf(group.Id, item->Id));
            item->Pos = float(place);
            // Subtracted as doubles and narrowed last: far down a long list, floats would round
            // both places before the difference is taken.
            mStock.Place(*item, float(place - start));
            end = place + double(item->Size + behind);
        }
        aAxis.SetLength(*group.Trans, float(end - start));
    }
    return end;
}

double LiveGroups::Start(double aBegin) const
{
    if (mGroups.empty()) return aBegin;
    const Line line = Edge(true);
    return aBegin + mPlaces.Start(line) - double(mPlaces.Shape(line.Group).PaddingStart);
}

void LiveGroups::Fade(double aViewStart, double aViewEnd) const
{
    for (const Group &group : mGroups)
        for (const ItemPointer &item : group.ItemList)
        {
            if (!item->MaskAnim) continue;
            const double size = double(item->Size), gone = aViewStart - double(item->Pos),
                         come = aViewEnd - double(item->Pos);
            double alpha = 1;
            // An item stays opaque until half of it is out, then fades in step with the rest. At a
            // size of 100 with 75 gone past the start, alpha is 2 - 1.5 = 0.5; with 25 showing at
            // the far end it is 0.5 too.
            if (gone >= size / 2 && gone <= size) alpha = 2 - 2 * gone / size;
            else if (come >= 0 && come <= size / 2) alpha = 2 * come / size;
            item->MaskAnim->SetAlpha(float(alpha));
        }
}
}
