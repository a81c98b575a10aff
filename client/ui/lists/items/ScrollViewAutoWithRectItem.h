#pragma once

#include "client/ui/lists/items/ItemScroll.h"
#include "client/ui/lists/items/ShownItems.h"
#include "client/ui/lists/items/ToldLengths.h"

namespace Quillmark::Framework::UI_v2
{
/// A size that items can have: that of a rect in the template.
struct ItemTempleteRect
{
    Engine::Ref<Engine::RectTransform> Target;
    /// With the spacing.
    Engine::Vector2 Size{};
};

/// A row or column of items of different lengths, of which a script tells one by one which of the template's rects is
/// as long as they are. It is asked about all of them when it says that something has changed, and while the player
/// scrolls about those in view.
class ScrollViewAutoWithRectItem : public ItemScroll
{
public:
    using UpdateItemFunction = ActionVoidIntObject;
    using FuncIntInt = LuaIntegration::FuncIntInt;

    ArrangeType mArrangeType = ArrangeType::Vertical;
    float mSpacingHorizontal = 10;
    float mSpacingVertical = 10;
    /// The item's own rect, if there are none.
    std::vector<std::shared_ptr<ItemTempleteRect>> mItemTempleteRects;

    void SetUpdateFunction(const UpdateItemFunction &aFunc, const FuncIntInt &aRectFunc);
    /// Shows nothing yet: an update or a jump follows.
    void SetItemCount(int32_t aCount);
    void UpdateItem();
    /// Passes the item itself, too, as far as the list goes.
    void JumpTo(int32_t aIndex);
    void JumpToEnd();
    /// -1 if it isn't shown.
    int32_t FindIndex(const Engine::SceneObject *aItem) const { return int32_t(mItems.NumberOf(aItem)); }
    /// Takes all items away. The callbacks stay.
    void Clear();
    /// Forgets the items and what fills them.
    bool Clean();

private:
    bool SetUp() override;
    bool Show(bool aForce) override;

    /// The start of the view, as far as the list goes.
    void MoveToRow(int32_t aIndex);
    /// Asks about all items, unless nobody has told of a change. False if it is over.
    bool UpdateRectSize();
    /// Asks about one. False if there is nobody to ask.
    bool UpdateItemRect(int32_t aIndex);
    Engine::Vector2 Spacing() const { return {mSpacingHorizontal, mSpacingVertical}; }

    int32_t mCurrentItemCount = 0;
    Engine::Ref<Engine::RectTransform> mItemTempleteTransform;
    std::vector<float> mLengths; // of the template's rects
    Quillmark::UI::ToldLengths mRows;
    ShownItems<ItemPool> mItems;
    UpdateItemFunction mUpdateItemFunction;
    FuncIntInt mUpdateItemRectFunction;
};
}
