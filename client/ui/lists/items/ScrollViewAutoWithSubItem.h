#pragma once

#include "client/ui/lists/items/ItemScroll.h"
#include "client/ui/lists/items/ShownItems.h"
#include "client/ui/lists/items/ToldLengths.h"

namespace Quillmark::Framework::UI_v2
{
/// A row or column of heads, each followed by as many items below it as a script says. It is asked about all heads when
/// it says that something has changed, and while the player scrolls about those in view.
class ScrollViewAutoWithSubItem : public ItemScroll
{
public:
    /// Their places across the list stay as they are here.
    Engine::Ref<Engine::RectTransform> ItemTemplete;
    Engine::Ref<Engine::RectTransform> SubItemTemplete;
    UI_v2::ArrangeType ArrangeType = UI_v2::ArrangeType::Vertical;
    /// Only the selected head has items below it.
    bool SingleSelectMode = false;

    /// Shows nothing yet.
    void SetUpdateFunction(const ActionVoidIntObject &aItemFunc, const ActionIntInt &aSubItemCount,
                           const ActionVoidIntIntObject &aSubItemFunc);
    void SetItemCount(int32_t aCount);
    /// Selects a head, or none if it is the one already, and moves it to the start of the view as far as the list goes.
    void SetItemSelect(int32_t aIndex);
    /// Asks for all counts, and shows what is in view, filled anew if so told.
    void UpdateItem(bool aUpdate);

    /// -1, with a line in the log, if it isn't shown.
    int32_t FindItemIndex(const Engine::SceneObject *aItem) const;
    /// The head's index times 10000, and the item's among those below it. -1 as above.
    int64_t FindSubItemIndex(const Engine::SceneObject *aItem) const;

    /// Destroys all items. The callbacks and the selection stay.
    void Clear();
    /// Forgets the callbacks, too.
    bool Clean();

private:
    bool SetUp() override;
    bool Show(bool aForce) override;

    void CheckCallbacks() const;
    /// Asks for all counts, unless nobody has told of a change. False if it is over.
    bool UpdateSubCounts();
    /// Asks for one. False if there is nobody to ask.
    bool UpdateSubCount(int32_t aIndex);
    /// Which of the items below that head is there: the first one before them, and their count behind them.
    int32_t SubItemAt(int32_t aIndex, double aPlace) const;

    static int64_t NumberOf(int32_t aIndex, int32_t aSubIndex) { return (int64_t(aIndex) << 32) + aSubIndex; }

    float mItemLength = 0, mSubItemLength = 0;
    int32_t mItemCount = 0;
    int32_t mSelectIndex = -1;
    Quillmark::UI::ToldLengths mRows; // heads with what is below them
    ShownItems<LocationItemPool> mItems, mSubItems;
    ActionVoidIntObject mUpdateItemFunc;
    ActionIntInt mUpdateSubItemCountFunc;
    ActionVoidIntIntObject mUpdateSubItenFunc;
};
}
