/*
 * Turns each group below a content, with its first child, into a pair of templates, and keeps the
 * copies made from them for reuse. `Open` comes first, as the other methods work on the styles it
 * sets up. A caller asks `TakeItem` for a waiting item and, on null, hands one of its own to
 * `MakeItem`; `Return` puts it back. What was returned stays switched on until `Park`, so a list
 * can give back and take again within one pass without switching objects off and on.
 */
#include "client/ui/lists/groups/GroupStock.h"

#include "client/ui/binding/LuaPart.h"
#include "engine/ui/ContentFitter.h"
#include "engine/ui/GridGroup.h"
#include "engine/ui/LineGroup.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Quillmark::UI::LuaPart;

namespace Quillmark::Framework::UI
{
// Styles are numbered by the order of the content's children, the store left out. Each group needs
// a first child, which becomes the item's template; `GroupedRect::Open` checks that beforehand.
void GroupStock::Open(RectTransform &aContent, Transform &aStore, Quillmark::UI::Axis aAxis, float aAcross,
                      bool aHasOwnSizes)
{
    mAxis = aAxis;
    mContent = &aContent;
    std::vector<Style> styles;
    for (Transform *child : aContent.Children())
    {
        if (child == &aStore) continue;
        styles.push_back({.Shape = {.Style = int32_t(styles.size())},
                          .Group = &child->Owner().MakeRect(),
                          .Item = &child->Child(0)->Owner().MakeRect()});
    }
    FreeLength(aContent);
    for (Style &style : styles)
    {
        // Measured while the item still lies in its group: a free item's inset is read from its
        // place there.
        Measure(style, aAcross, aHasOwnSizes);
        style.Item->Owner().SetActive(false);
        style.Group->Owner().SetActive(false);
        style.Item->SetParent(&aStore, false);
    }
    // Set last, so that `IsOpen` turns true only with complete shapes.
    mStyles = std::move(styles);
}

// Works along the list alone; across it, the fitter and the line group keep their settings. Left
// on, they would overwrite the lengths that the list sets.
void GroupStock::FreeLength(RectTransform &aRect) const
{
    if (auto *fitter = aRect.Owner().Get<ContentFitter>())
        mAxis.IsVertical() ? fitter->SetHeight(ContentFitter::EFit::NONE) : fitter->SetWidth(ContentFitter::EFit::NONE);
    auto *line = aRect.Owner().Get<LineGroup>();
    if (!line) return;
    mAxis.IsVertical() ? line->SetControlsHeight(false) : line->SetControlsWidth(false);
    mAxis.IsVertical() ? line->SetExpandsHeight(false) : line->SetExpandsWidth(false);
}

// Reads the shape from the group's layout. Without one, both casts below give null, so the group
// counts as free, just as with a layout of another kind.
void GroupStock::Measure(Style &aStyle, float aAcross, bool aHasOwnSizes) const
{
    GroupShape &shape = aStyle.Shape;
    const RectTransform &item = *aStyle.Item;
    auto *layout = aStyle.Group->Owner().Get<LayoutGroup>();
    FreeLength(*aStyle.Group);
    if (layout)
    {
        const Padding &padding = layout->Padding();
        shape.PaddingStart = float(mAxis.IsVertical() ? padding.Top : padding.Left);
        shape.PaddingEnd = float(mAxis.IsVertical() ? padding.Bottom : padding.Right);
    }
    if (auto *grid = dynamic_cast<GridGroup *>(layout))
    {
        shape.Spacing = Quillmark::UI::Finite(mAxis.Along(grid->Spacing()));
        shape.ItemSize = mAxis.Along(grid->CellSize());
        const float cell = mAxis.Across(grid->CellSize()), between = mAxis.Across(grid->Spacing());
        if (grid->Constraint() != GridGroup::EConstraint::FLEXIBLE) shape.ItemPerLine = grid->Count();
        else
        {
            // With 350 across, cells of 100 and 10 between them, 360 / 110 gives 3 per line, as
            // the last cell needs no gap behind it. That leaves 30, of which half, 15, becomes the
            // padding that centres the lines.
            const float fitting = cell + between > 0 ? (aAcross + between) / (cell + between) : 1;
            shape.ItemPerLine = int32_t(std::clamp(fitting, 1.0f, 1000.0f));
            const float left = aAcross - cell * float(shape.ItemPerLine) - between * float(shape.ItemPerLine - 1);
            Padding padding = layout->Padding();
            (mAxis.IsVertical() ? padding.Left : padding.Top) = std::max(int32_t(std::floor(left / 2)), 0);
            layout->SetPadding(padding);
        }
        // Whatever is alive of it, each line is full, and lines follow each other along the list.
        grid->SetConstraint(mAxis.IsVertical() ? GridGroup::EConstraint::COLUMNS : GridGroup::EConstraint::ROWS);
        grid->SetCount(shape.ItemPerLine);
        // The grid must use the size that places are reckoned with, or its lines would drift away
        // from them. With a spacing of -30 the least is 31, so that each line still goes on by 1.
        const float size = std::exchange(shape.ItemSize, shape.Proper(shape.ItemSize));
        if (size != shape.ItemSize) grid->SetCellSize(mAxis.Size(shape.ItemSize, cell));
        // HasOwnSizes stays false whatever was asked for, so measuring an item later gives the
        // cell's size at once.
        return;
    }
    if (const auto *line = dynamic_cast<const LineGroup *>(layout))
    {
        shape.Spacing = Quillmark::UI::Finite(line->Spacing());
        shape.ItemSize = mAxis.Along(item.SizeDelta());
    }
    else
    {
        aStyle.IsFree = true;
        const Rect &room = aStyle.Group->Rect();
        const Vector3 corner = item.LocalPosition() + Vector3(item.Rect().Position, 0);
        aStyle.Length = mAxis.Along(item.Size());
        // y grows upwards and the corner is the lower left one: with the room's top at 0, a corner
        // at -90 and a length of 80, the inset is 10.
        aStyle.Inset = mAxis.IsVertical() ? room.Max().y - corner.y - aStyle.Length : corner.x - room.Position.x;
        // The line takes the length of the whole group, with the room that the template leaves
        // around its item.
        shape.ItemSize = mAxis.Along(aStyle.Group->SizeDelta());
    }
    shape.ItemSize = shape.Proper(shape.ItemSize);
    shape.HasOwnSizes = aHasOwnSizes || item.Owner().Get<LayoutGroup>();
}

// Gives the group returned last, or a new copy below the content if none is waiting.
RectTransform &GroupStock::TakeGroup(int32_t aStyle)
{
    Style &style = mStyles[size_t(aStyle)];
    while (!style.Groups.empty() && !style.Groups.back()) style.Groups.pop_back(); // scripts may have ended it
    if (style.Groups.empty()) return SceneObject::Copy(style.Group->Owner(), mContent.Get())->MakeRect();
    RectTransform &group = *style.Groups.back();
    style.Groups.pop_back();
    return group;
}

void GroupStock::Return(int32_t aStyle, RectTransform *aGroup)
{
    // Null is allowed, as a script may have ended the group while its item was filled.
    if (aGroup) mStyles[size_t(aStyle)].Groups.push_back(aGroup);
}

// Prefers the item that showed this entry, else takes the one returned last. That one is put away
// before it gets other numbers; as scripts may end it then, its object is checked again, and null
// makes the caller create a new one.
ItemPointer GroupStock::TakeItem(int32_t aStyle, RectTransform &aGroup, int32_t aGroupId, int32_t aId)
{
    std::vector<ItemPointer> &items = mStyles[size_t(aStyle)].Items;
    std::erase_if(items, [](const ItemPointer &aItem) { return !aItem->Trans; }); // scripts may have ended it
    if (items.empty()) return nullptr;
    const auto same = std::ranges::find_if(items, [&](const ItemPointer &aItem)
                                           { return aItem->Id == aId && aItem->GrpId == aGroupId; });
    const bool isSame = same != items.end();
    const auto taken = isSame ? same : std::prev(items.end());
    ItemPointer item = *taken;
    // It has to leave the stock before `PutAway` lets scripts run; the copied pointer keeps it
    // alive.
    items.erase(taken);
    if (!isSame) LuaPart::PutAway(item->Trans->Owner()); // scripts hear what was typed, for its old numbers
    if (!item->Trans) return nullptr;
    if (item->Trans->Parent() != &aGroup) item->Trans->SetParent(&aGroup, false);
    return item;
}

void GroupStock::MakeItem(ListItem &aItem, int32_t aStyle, RectTransform &aGroup)
{
    SceneObject *object = SceneObject::Copy(mStyles[size_t(aStyle)].Item->Owner(), &aGroup);
    aItem.Trans = &object->MakeRect();
    aItem.Anim = object->Get<Animation>();
    aItem.Layout = object->Get<LayoutGroup>();
    aItem.MaskAnim = object->Get<UIAlphaBatchCtrl>();
    aItem.Style = aStyle;
    aItem.Index = ++mItems;
    // Gives a free item its inset at once, as no layout does; for others this does nothing.
    Place(aItem, 0);
}

void GroupStock::Return(ItemPointer aItem)
{
    // An item whose object has been ended is dropped here instead of stocked.
    if (aItem->Trans) mStyles[size_t(aItem->Style)].Items.push_back(std::move(aItem));
}

void GroupStock::Park()
{
    const auto park = [](const auto &aStock, const auto &aRectOf)
    {
        for (const auto &waiting : aStock)
            if (RectTransform *rect = aRectOf(waiting).Get()) LuaPart::PutAway(rect->Owner());
    };
    for (const Style &style : mStyles)
    {
        park(style.Items, [](const ItemPointer &aItem) { return aItem->Trans; });
        park(style.Groups, [](const Ref<RectTransform> &aGroup) { return aGroup; });
    }
}

// Arranging brings SizeDelta up to date before it is read. A length below the least is written
// back to the object; otherwise `GroupedRect::HaveResized` would find it different from Size at
// each check.
float GroupStock::Measure(ListItem &aItem) const
{
    const GroupShape &shape = Shape(aItem.Style);
    if (!shape.HasOwnSizes) return shape.ItemSize;
    if (aItem.Layout) Layout::Arrange(*aItem.Trans);
    const float own = mAxis.Along(aItem.Trans->SizeDelta()), size = shape.Proper(own);
    if (size != own) mAxis.SetLength(*aItem.Trans, size);
    return size;
}

void GroupStock::Place(const ListItem &aItem, float aFrom) const
{
    const Style &style = mStyles[size_t(aItem.Style)];
    if (!style.IsFree) return;
    // With anchors that differ, SizeDelta is relative to the parent's length, so the template's
    // length is used then.
    const bool isPinned = mAxis.Along(aItem.Trans->AnchorMin()) == mAxis.Along(aItem.Trans->AnchorMax());
    const float length = style.Shape.HasOwnSizes && isPinned ? mAxis.Along(aItem.Trans->SizeDelta()) : style.Length;
    aItem.Trans->Inset(mAxis.IsVertical() ? EEdge::TOP : EEdge::LEFT, aFrom + style.Inset, length);
}
}
