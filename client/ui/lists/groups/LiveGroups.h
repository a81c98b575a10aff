#pragma once

#include "client/ui/lists/groups/GroupStock.h"

namespace Quillmark::Framework::UI
{
/// The groups of a list that have items in view, and those items: one after the other, without a gap. What leaves goes
/// back into the stock.
class LiveGroups
{
public:
    using Line = GroupPlaces::Line;
    struct Group
    {
        Engine::Ref<Engine::RectTransform> Trans;
        int32_t Id = 0, Style = 0;
        std::vector<ItemPointer> ItemList{};
    };

    LiveGroups(GroupStock &aStock, const GroupPlaces &aPlaces) : mStock(aStock), mPlaces(aPlaces) {}
    /// Told of each item that leaves, before it does.
    Engine::Delegate<void(ListItem &aItem)> OnLeave;

    bool IsEmpty() const { return mGroups.empty(); }
    const std::vector<Group> &All() const { return mGroups; }
    const Group *Find(int32_t aGroup) const;
    ItemPointer Find(int32_t aGroup, int32_t aItem) const;

    /// The first line, or the last; and whether some of its items are missing.
    Line Edge(bool aFirst) const;
    bool IsCut(bool aFirst) const;
    /// The list's last item is there.
    bool HasEnd() const;
    /// A script has ended the object of an item or a group.
    bool HasLost() const;

    void Add(const ItemPointer &aItem, Engine::RectTransform &aGroup, bool aFirst);
    void RecycleLine(bool aFirst);
    /// All from that item on.
    void RecycleFrom(int32_t aGroup, int32_t aItem);
    /// Those of the group that come before that item.
    void RecycleBefore(int32_t aGroup, int32_t aItem);

    /// Gives groups the room of their items, and tells these their places, for a list that begins there. The result is
    /// where all ends.
    double Place(double aBegin, const Quillmark::UI::Axis &aAxis) const;
    /// Where the first group begins.
    double Start(double aBegin) const;
    /// Items that leave a view fade.
    void Fade(double aViewStart, double aViewEnd) const;

private:
    int32_t IndexOf(const ListItem &aItem) const { return aItem.Id - mPlaces.FirstId(aItem.GrpId); }
    bool IsComplete(const Group &aGroup) const;
    void Recycle(std::vector<Group>::iterator aGroup, std::vector<ItemPointer>::iterator aFirst,
                 std::vector<ItemPointer>::iterator aLast);

    GroupStock &mStock;
    const GroupPlaces &mPlaces;
    std::vector<Group> mGroups;
};
}
