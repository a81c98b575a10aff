#pragma once

#include "client/ui/lists/groups/GroupPlaces.h"
#include "client/ui/lists/rows/Axis.h"
#include "client/ui/widgets/UIAlphaBatchCtrl.h"
#include "engine/animation/Animation.h"
#include "engine/ui/LayoutGroup.h"

namespace Quillmark::Framework::UI
{
/// An item of a group that is alive, or waits to be one. Each family of lists has its own class of them, as scripts
/// know them.
struct ListItem
{
    Engine::Ref<Engine::RectTransform> Trans;
    /// Within its group.
    int32_t Id = 0;
    int32_t GrpId = 0;
    /// On the item; none where it hasn't got one, like the next two.
    Engine::Ref<Engine::Animation> Anim;
    Engine::Ref<Engine::LayoutGroup> Layout;
    Engine::Ref<UIAlphaBatchCtrl> MaskAnim;
    /// Along the list.
    float Pos = 0, Size = 0;
    /// Of the object, from 1: others never get it, whatever the item is used for.
    int32_t Index = 0;

    int32_t Style = 0;
    /// An animation has left it in another look than the final one.
    bool IsPosed = false;

    virtual ~ListItem() = default;
};
using ItemPointer = std::shared_ptr<ListItem>;

/// The templates of groups and items, a pair for each style, and the objects made from them that wait for their next
/// use.
class GroupStock
{
public:
    /// Makes the templates of what is below the content; items' ones go below the store, where nobody sees them. Where
    /// all items have sizes of their own, only grids decide on them.
    void Open(Engine::RectTransform &aContent, Engine::Transform &aStore, Quillmark::UI::Axis aAxis, float aAcross,
              bool aHasOwnSizes);
    bool IsOpen() const { return !mStyles.empty(); }

    int32_t Styles() const { return int32_t(mStyles.size()); }
    const GroupShape &Shape(int32_t aStyle) const { return mStyles[size_t(aStyle)].Shape; }

    // What is taken is off, but for groups that haven't been parked.
    Engine::RectTransform &TakeGroup(int32_t aStyle);
    void Return(int32_t aStyle, Engine::RectTransform *aGroup);
    /// The one that has shown this entry, if it is still there: unless it has been parked, it stays on. None if there
    /// is nothing in stock.
    ItemPointer TakeItem(int32_t aStyle, Engine::RectTransform &aGroup, int32_t aGroupId, int32_t aId);
    void MakeItem(ListItem &aItem, int32_t aStyle, Engine::RectTransform &aGroup);
    void Return(ItemPointer aItem);
    /// Switches off what has been returned, and not taken again.
    void Park();

    /// Its length after it was filled. One without any gets the least that a line can have.
    float Measure(ListItem &aItem) const;
    /// Where a group doesn't place its items by itself: so far from its start.
    void Place(const ListItem &aItem, float aFrom) const;

private:
    struct Style
    {
        GroupShape Shape;
        Engine::Ref<Engine::RectTransform> Group, Item;
        /// The item lies where the template has it, so far from its group's start, and as long.
        bool IsFree = false;
        float Inset = 0, Length = 0;
        std::vector<Engine::Ref<Engine::RectTransform>> Groups{};
        std::vector<ItemPointer> Items{};
    };

    void Measure(Style &aStyle, float aAcross, bool aHasOwnSizes) const;
    /// Nothing but the list decides on its length.
    void FreeLength(Engine::RectTransform &aRect) const;

    Quillmark::UI::Axis mAxis{true};
    Engine::Ref<Engine::RectTransform> mContent;
    std::vector<Style> mStyles;
    int32_t mItems = 0;
};
}
