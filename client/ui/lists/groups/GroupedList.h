#pragma once

#include "client/ui/lists/groups/GroupedRect.h"

namespace Quillmark::Framework::UI
{
/// Gives a list of groups its own types of items, groups and callbacks, by which scripts know them.
template <class List>
class GroupedList : public GroupedRect
{
public:
    struct Item : ListItem
    {
    };
    using ItemAction = LuaIntegration::Callback<void(const std::shared_ptr<Item> &aCell)>;
    struct GroupInfo : GroupRecord
    {
        /// Writes what an item shows.
        ItemAction FillItem;
    };
    /// With the item's style.
    using ItemEvent = LuaIntegration::Callback<void(List *aList, const std::shared_ptr<Item> &aItem, int32_t aStyle)>;

    /// An object has been made for an item, which is about to be filled.
    ItemEvent mCreateNewItemDelegate;
    /// An item has been filled.
    ItemEvent mUpdateItemDelegate;

    std::shared_ptr<GroupInfo> CreateGroupInfo(int32_t aStyle, int32_t aCount, bool aFold,
                                               const ItemAction &aFillItem) const
    {
        auto info = std::make_shared<GroupInfo>();
        info->Style = aStyle;
        info->Count = aCount;
        info->Fold = aFold;
        info->FillItem = aFillItem;
        return info;
    }
    /// What there is to show: `Refresh` shows it.
    void Refit(const std::vector<std::shared_ptr<GroupInfo>> &aGroups) { SetGroups({aGroups.begin(), aGroups.end()}); }

    /// Those that are alive: in view, or nearly so.
    std::vector<std::shared_ptr<Item>> LiveItems() const
    {
        std::vector<std::shared_ptr<Item>> items;
        for (const LiveGroups::Group &group : Live().All())
            for (const ItemPointer &item : group.ItemList) items.push_back(ToOwn(item));
        return items;
    }

protected:
    static std::shared_ptr<Item> ToOwn(const ItemPointer &aItem) { return std::static_pointer_cast<Item>(aItem); }

    ItemPointer NewItem() const override { return std::make_shared<Item>(); }
    void TellNew(const ItemPointer &aItem) override { Tell(mCreateNewItemDelegate, aItem); }
    void Fill(const GroupRecord &aGroup, const ItemPointer &aItem) override
    {
        const ItemAction &fill = static_cast<const GroupInfo &>(aGroup).FillItem;
        if (!fill.IsGone()) fill(ToOwn(aItem)); // the list may outlive the game's scripts
    }
    void TellUpdated(const ItemPointer &aItem) override { Tell(mUpdateItemDelegate, aItem); }
    void ForgetFill(GroupRecord &aGroup) const override { static_cast<GroupInfo &>(aGroup).FillItem = nullptr; }

private:
    void Tell(const ItemEvent &aEvent, const ItemPointer &aItem)
    {
        if (aEvent) aEvent(static_cast<List *>(this), ToOwn(aItem), aItem->Style);
    }
};
}
