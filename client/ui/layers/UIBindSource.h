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
    template <class Source>
    using Entries = std::vector<DataSourceInfo<BoundPlace, Source>>;
    template <class Source>
    using ListEntries = std::vector<DataSourceInfo<SvBoundPlace, Source>>;
    // For each kind of source, what the template shows on the screen itself, and in items of its lists.
    Entries<TextSource> TextDataSourceInfoArr;
    Entries<AssetSource> AssetDataSourceInfoArr;
    Entries<ReddotSource> ReddotDataSourceInfoArr;
    Entries<TextEffectSource> TextEffectSourceInfoArr;
    ListEntries<TextSource> SvTextDataSourceInfoArr;
    ListEntries<AssetSource> SvAssetDataSourceInfoArr;
    ListEntries<ReddotSource> SvReddotDataSourceInfoArr;
    ListEntries<TextEffectSource> SvTextEffectSourceInfoArr;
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

    /// Begins to hear what happens to the sources, or no longer does.
    void Listen(bool aListens);
    /// Fills the items in sight of all lists, or those that haven't been yet.
    void UpdateItems(bool aFilledToo);
    /// A list has filled an item.
    void UpdateSvBindData(LayoutScrollRect *aList, const ItemPointer &aItem, int32_t aGroupStyle);

    bool mInitialize = false;
    std::vector<std::unique_ptr<BoundWidget>> mWidgets;
    std::vector<Use> mUses; // in their order
    std::vector<Engine::Ref<LayoutScrollRect>> mLists;
    std::unordered_map<Engine::Ref<Engine::RectTransform>, BoundItem> mItems;
};
}
