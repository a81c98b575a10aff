#pragma once

#include "client/ui/layers/BoundWidgets.h"
#include "client/ui/layers/ILayerBinder.h"

namespace Quillmark::Framework::UI
{
/// On top of a screen: shows data of its binder module in widgets of the screen and of items in its lists. The
/// template's entries are read once, when the screen awakes.
class UIBindSource : public Engine::Component, public ILayerBinder
{
public:
    std::vector<TextDataSourceInfo> TextDataSourceInfoArr;
    std::vector<AssetDataSourceInfo> AssetDataSourceInfoArr;
    std::vector<ReddotDataSourceInfo> ReddotDataSourceInfoArr;
    std::vector<TextEffectSourceInfo> TextEffectSourceInfoArr;
    std::vector<SvTextDataSourceInfo> SvTextDataSourceInfoArr;
    std::vector<SvAssetDataSourceInfo> SvAssetDataSourceInfoArr;
    std::vector<SvReddotDataSourceInfo> SvReddotDataSourceInfoArr;
    std::vector<SvTextEffectSourceInfo> SvTextEffectSourceInfoArr;
    /// The lists, though those that entries name are known without it.
    std::vector<Engine::Ref<LayoutScrollRect>> mBindDataScrollViewArr;

    void OnBinderAwake() override;
    void OnBinderEnter() override;
    void OnBinderRecyle() override;
    void OnBinderReuse() override;
    void OnLateUpdate() override;

    /// Shows new data of a source. Items of lists get theirs when their list fills them.
    void UpdateBindSource(int32_t aSourceId, const std::string &aData, EBindType aBindType);
    void UpdateLanguage();

    void OnPack(const Complaints &aTell) const override;

private:
    using ItemPointer = std::shared_ptr<LayoutScrollRect::Item>;
    struct BoundItem
    {
        std::vector<std::unique_ptr<BoundWidget>> Widgets;
        bool IsFilled = false;
    };
    struct Use
    {
        EBindType BindType;
        int32_t SourceId;
        size_t Widget;
        auto operator<=>(const Use &) const = default;
    };

    /// Calls it for each kind of binding with its entries for the screen itself and for items of lists, and with the
    /// fields that have these.
    template <class Visitor>
    void VisitKinds(const Visitor &aVisitor) const
    {
        aVisitor(TextDataSourceInfoArr, "TextDataSourceInfoArr", SvTextDataSourceInfoArr, "SvTextDataSourceInfoArr");
        aVisitor(AssetDataSourceInfoArr, "AssetDataSourceInfoArr", SvAssetDataSourceInfoArr,
                 "SvAssetDataSourceInfoArr");
        aVisitor(ReddotDataSourceInfoArr, "ReddotDataSourceInfoArr", SvReddotDataSourceInfoArr,
                 "SvReddotDataSourceInfoArr");
        aVisitor(TextEffectSourceInfoArr, "TextEffectSourceInfoArr", SvTextEffectSourceInfoArr,
                 "SvTextEffectSourceInfoArr");
    }

    /// Or no longer.
    void Listen(bool aListens);
    /// Fills the items in sight of all lists, or those that haven't been yet.
    void UpdateItems(bool aFilledToo);
    /// A list has filled an item.
    void UpdateSvBindData(LayoutScrollRect *aList, const ItemPointer &aItem, int32_t aGroupStyle);

    bool mInitialize = false;
    std::vector<std::unique_ptr<BoundWidget>> mWidgets;
    std::vector<Use> mUses; // in order once there was an update
    bool mIsSorted = false;
    std::vector<Engine::Ref<LayoutScrollRect>> mLists;
    std::unordered_map<Engine::Ref<Engine::RectTransform>, BoundItem> mItems;
};
}
