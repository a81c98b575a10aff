#pragma once

#include "client/ui/lists/items/ItemScroll.h"
#include "client/ui/lists/items/ShownItems.h"

namespace Quillmark::Framework::UI_v2
{
/// A list of equal items, so many a line, whose length nobody tells it: it asks a script to fill item after item, and
/// ends where the script says that there is none.
class ScrollViewAuto : public ItemScroll
{
public:
    using ActionVoid = LuaIntegration::ActionVoid;

    ArrangeType mArrangeType = ArrangeType::Vertical;
    /// In the middle of the view, if all of them make one line.
    bool mLessOneLineToCentre = false;
    int32_t mGroupItemCount = 2;
    float mSpacingHorizontal = 10;
    float mSpacingVertical = 10;
    /// Items stay hidden until `PlayFadeInAnim` shows them.
    bool mItemFadein = false;
    /// For scripts: the list itself doesn't use it.
    float mItemFadeinIntervalTime = 0;

    void SetUpdateFunction(const ActionBoolIntObject &aFunc, bool aUpdate);
    /// Called when the player has pulled the list's end half an item into the view, and it has come back.
    void SetPullMoreFunction(const ActionVoid &aFunc);
    /// Called before and after each time that the list has gone over its items.
    void SetUpdateProgressCallback(const ActionVoid &aPreFunc, const ActionVoid &aPostFunc);
    void UpdateItem(bool aForce);

    /// To the start of its line, or of the next one if the item isn't the first there. It may lie beyond the list's
    /// end, from where the list comes back.
    void JumpTo(int32_t aIndex);
    /// To the end of what the list knows of.
    void JumpToEnd();
    /// Moves an item that is cut off by the view's start or end into it. False if it isn't there. For lists with one
    /// item a line.
    bool ShowEdgeItem(int32_t aIndex);

    /// -1 if it isn't shown.
    int32_t FindIndex(const Engine::SceneObject *aItem) const { return int32_t(mItems.NumberOf(aItem)); }
    void PlayFadeInAnim(int32_t aItemIndex);
    /// Forgets all callbacks and items.
    bool Clean();

private:
    bool SetUp() override;
    bool Show(bool aForce) override;
    const Engine::RectTransform &Window() const override { return Rect(); }

    /// What the script says; an error counts as no.
    bool Fill(int32_t aIndex, Engine::SceneObject &aItem) const;
    void Tell(const ActionVoid &aCallback, const char *aSetter) const;

    int32_t LinesOf(int32_t aCount) const { return aCount / mColumns + (aCount % mColumns > 0); }
    float LineLength() const { return mAxis.Along(mItemSpaceSize); }
    float LengthOf(double aLines) const { return float(mAxis.Along(mSpacing) + aLines * LineLength()); }
    Engine::Vector2 PositionOf(int32_t aIndex) const;

    /// Whether the view has moved far enough for another pass.
    bool IsDue() const;
    /// Shows the items of these lines, and sets the end back to the list's own. False if it is over.
    bool ShowLines(int32_t aFirst, int32_t &aEnd);
    /// Gives the content its length for these lines, and lets the player scroll if they are longer than the view.
    void GiveRoom(int32_t aFirst, int32_t aEnd, int32_t aInView);
    /// How many items there are, if there is none of that index any more. Uses the object to ask for others.
    int32_t FindEnd(int32_t aIndex, Engine::SceneObject &aItem) const;
    void MakeCentre();
    bool CanScroll() const { return IsVertical || IsHorizontal; }
    /// Whether the list's end has been pulled so far into the view that it is to ask for more once it is back.
    bool IsPulled() const;

    int32_t mColumns = 1;
    Engine::Vector2 mItemSpaceSize{}, mSpacing{};
    int32_t mCurrentMaxItemIndex = 999;
    bool mLastUpdateMakeCentre = false;
    bool mIsEndKnown = false;
    bool mPullMoreContent = false; // the end was pulled into the view, and is to come back
    ShownItems<ItemPool> mItems;
    ActionBoolIntObject mUpdateItemFunction;
    ActionVoid mPullMoreFunction, mPreUpdateCallback, mPostUpdateCallback;
};
}
