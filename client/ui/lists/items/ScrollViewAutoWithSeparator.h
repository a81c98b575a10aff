#pragma once

#include "client/ui/lists/items/ItemScroll.h"
#include "client/ui/lists/items/ShownItems.h"
#include "client/ui/lists/rows/RowLengths.h"

namespace Quillmark::Framework::UI_v2
{
/// A list in sections, each with a separator above its items, which lie so many a line. Scripts know a section by its
/// separator.
class ScrollViewAutoWithSeparator : public ItemScroll
{
public:
    using UpdateItemFunction =
        LuaIntegration::Callback<void(Engine::SceneObject *aSeparator, int32_t aItemIndex, Engine::SceneObject *aItem)>;

    ArrangeType mArrangeType = ArrangeType::Vertical;
    int32_t mGroupItemCount = 2;
    float mSpacingHorizontal = 10;
    float mSpacingVertical = 10;

    void SetUpdateFunction(const UpdateItemFunction &aFunc, bool aUpdate);
    /// A new section at the end, which is put in its place with the next update. None if the list's template can't
    /// work.
    Engine::SceneObject *CreateSeparator(int32_t aItemCount);
    void SetSeparatorItemCount(const Engine::SceneObject *aSeparator, int32_t aCount);
    void DestroySeparator(const Engine::SceneObject *aSeparator);
    void UpdateItem();
    /// Fills all items in view anew.
    void SetContentPosition(float aPosition) override;
    /// Takes all sections away. The callback stays.
    void Clear();
    /// Forgets the callback, too.
    bool Clean();

    /// Hides the templates. Settings count until there is a section.
    void OnCreate() override;

protected:
    using ItemScroll::SetContentPosition;

private:
    struct SeparatorInfo
    {
        Engine::Ref<Engine::SceneObject> Separator;
        int32_t ItemCount;
        int64_t Number; // grows along the list
    };

    /// Items of a section, from the start of a line on.
    struct Stretch
    {
        size_t Section;
        int32_t First, End;
        double Start;
    };

    bool SetUp() override;
    bool Show(bool aForce) override;

    int32_t LinesOf(const SeparatorInfo &aInfo) const { return (aInfo.ItemCount + mColumns - 1) / mColumns; }
    std::vector<SeparatorInfo>::iterator Find(const Engine::SceneObject *aSeparator);
    /// Works out where sections begin, and puts the separators there.
    void PlaceSeparators();
    /// Finds out which items are in view, and how long the content has to be for them.
    void Look();
    /// The item's number among those of all sections.
    static int64_t NumberOf(const SeparatorInfo &aInfo, int32_t aIndex) { return (aInfo.Number << 32) + aIndex; }

    int32_t mColumns = 1;
    Engine::Vector2 mSeparatorSize{}, mItemSpaceSize{}, mSpacing{}; // both sizes include the spacing
    Engine::Ref<Engine::SceneObject> mSeparatorTemplete;
    std::vector<SeparatorInfo> mSeparatorInfos;
    Quillmark::UI::RowLengths mSections;
    int64_t mLastNumber = 0;
    std::vector<Stretch> mInView;
    ShownItems<ItemPool> mItems;
    UpdateItemFunction mUpdateItemFunction;
};
}
