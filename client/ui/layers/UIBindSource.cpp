#include "client/ui/layers/UIBindSource.h"

#include "client/lua/LuaGlobalState.h"
#include "client/ui/layers/UILayerBinder.h"
#include "engine/core/Describe.h"
#include "engine/ui/Shadow.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<UIBindSource, Component>("Quillmark.Framework.UI.UIBindSource")
        .Members<&UIBindSource::TextDataSourceInfoArr, &UIBindSource::AssetDataSourceInfoArr,
                 &UIBindSource::ReddotDataSourceInfoArr, &UIBindSource::TextEffectSourceInfoArr,
                 &UIBindSource::SvTextDataSourceInfoArr, &UIBindSource::SvAssetDataSourceInfoArr,
                 &UIBindSource::SvReddotDataSourceInfoArr, &UIBindSource::SvTextEffectSourceInfoArr,
                 &UIBindSource::mBindDataScrollViewArr>();

namespace
{
LuaTable TableOf(const std::vector<BindId> &aSources)
{
    LuaTable table = LuaGlobalState::NewTable();
    for (size_t i = 0; i < aSources.size(); ++i) table.Set(int32_t(i) + 1, aSources[i].Number);
    return table;
}

class ScreenData : public IBindData
{
public:
    explicit ScreenData(const std::shared_ptr<UILayerBinder> &aBinder) : mBinder(aBinder) {}

    std::string Get(int32_t aSourceId, EBindType aBindType) const override
    {
        return mBinder->GetBindData(aSourceId, aBindType);
    }
    std::string GetLocalized(int32_t aTextId, const LuaTable &aSourceIds) const override
    {
        return mBinder->GetLocalizeBindData(aTextId, aSourceIds);
    }
    bool IsOver() const override { return mBinder->IsOver(); }

protected:
    const std::shared_ptr<UILayerBinder> mBinder;
};

class ItemData : public ScreenData
{
public:
    ItemData(const std::shared_ptr<UILayerBinder> &aBinder, const LayoutScrollRect::Item &aItem)
        : ScreenData(aBinder), mGroup(aItem.GrpId), mItem(aItem.Id), mView(aItem.Index)
    {
    }

    std::string Get(int32_t aSourceId, EBindType aBindType) const override
    {
        return mBinder->GetSvBindData(mGroup, mItem, mView, aSourceId, aBindType);
    }
    std::string GetLocalized(int32_t aTextId, const LuaTable &aSourceIds) const override
    {
        return aSourceIds ? mBinder->GetSvLocalizeBindData(mGroup, mItem, mView, aTextId, aSourceIds)
                          : ScreenData::GetLocalized(aTextId, aSourceIds);
    }

private:
    const int32_t mGroup, mItem, mView;
};
}

void UIBindSource::Add(const TextSource &aSource, Component *aWidget, EBindType aBindType)
{
    BoundText text(aWidget, aSource, aBindType);
    if (text.IsLocalized() && !text.HasSource) return mWidgets.LastingTexts.push_back(std::move(text));
    if (text.IsLocalized()) text.SourceIds = TableOf(aSource.SourceIdArr);
    std::vector<BoundText> &texts = aBindType == EBindType::TEXT ? mWidgets.Texts : mWidgets.Reddots;
    for (const BindId id : aSource.SourceIdArr) mUses.push_back({aBindType, id, texts.size()});
    texts.push_back(std::move(text));
}

void UIBindSource::OnBinderAwake()
{
    if (std::exchange(mInitialize, true)) return;
    mWidgets.Texts.reserve(TextDataSourceInfoArr.size());
    for (const auto &info : TextDataSourceInfoArr) Add(info, info.BindComponent.Get(), EBindType::TEXT);
    for (const auto &info : ReddotDataSourceInfoArr) Add(info, info.BindComponent.Get(), EBindType::REDDOT);
    for (const auto &info : AssetDataSourceInfoArr)
    {
        mUses.push_back({EBindType::IMAGE, info.SourceId, mWidgets.Images.size()});
        mWidgets.Images.emplace_back(info.BindComponent.Get(), info);
    }
    for (const auto &info : TextEffectSourceInfoArr)
    {
        mUses.push_back({EBindType::TEXT_EFFECT, info.SourceId, mWidgets.TextEffects.size()});
        mWidgets.TextEffects.emplace_back(info.BindComponent.Get(), info);
    }

    mLists = mBindDataScrollViewArr;
    const auto note = [this](const auto &aInfos)
    {
        for (const auto &info : aInfos)
            if (std::ranges::find(mLists, info.BindScrollView) == mLists.end()) mLists.push_back(info.BindScrollView);
    };
    note(SvTextDataSourceInfoArr);
    note(SvAssetDataSourceInfoArr);
    note(SvReddotDataSourceInfoArr);
    note(SvTextEffectSourceInfoArr);
    Listen(true);
    const ScreenData data(LayerBinder);
    for (const BoundText &text : mWidgets.LastingTexts) BoundWidgets::Fill(text, data);
}

void UIBindSource::Listen(bool aListens)
{
    const LayoutScrollRect::ItemEvent update = Bind(this, &UIBindSource::UpdateSvBindData);
    for (const Ref<LayoutScrollRect> &list : mLists)
        if (list && aListens) list->mUpdateItemDelegate += update;
        else if (list) list->mUpdateItemDelegate -= update;
}

void UIBindSource::OnBinderEnter()
{
    mWidgets.Fill(ScreenData(LayerBinder));
    UpdateItems(false);
}

void UIBindSource::UpdateItems(bool aFilledToo)
{
    for (const Ref<LayoutScrollRect> &list : mLists)
        for (const ItemPointer &item : list ? list->LiveItems() : std::vector<ItemPointer>())
        {
            if (!list || !item->Trans || LayerBinder->IsOver()) break; // a script has closed it
            const auto bound = mItems.find(item->Trans);
            if (aFilledToo || bound == mItems.end() || !bound->second.IsFilled)
                UpdateSvBindData(list.Get(), item, item->Style);
        }
}

void UIBindSource::OnBinderRecyle() { Listen(false); }

void UIBindSource::OnBinderReuse()
{
    for (auto &[place, item] : mItems) item.IsFilled = false;
    Listen(true);
}

void UIBindSource::OnLateUpdate()
{
    if (const auto binder = LayerBinder) binder->ShowChanges(); // which may close the screen
}

void UIBindSource::UpdateSvBindData(LayoutScrollRect *aList, const ItemPointer &aItem, int32_t aGroupStyle)
{
    const auto [entry, isNew] = mItems.try_emplace(aItem->Trans);
    BoundItem &item = entry->second;
    if (isNew) InitializeSvBindData(aList, *aItem, aGroupStyle, item.Widgets);
    item.IsFilled = true;
    item.Widgets.Fill(ItemData(LayerBinder, *aItem));
}

void UIBindSource::InitializeSvBindData(const LayoutScrollRect *aList, const LayoutScrollRect::Item &aItem,
                                        int32_t aGroupStyle, BoundWidgets &aWidgets) const
{
    const auto bind = [&](const auto &aInfos, auto &&aAdd)
    {
        for (const auto &info : aInfos)
            if (info.BindScrollView.Get() == aList && info.GroupStyle == aGroupStyle)
                aAdd(info, aItem.Trans->Find(info.BindObjectName));
    };
    bind(SvTextDataSourceInfoArr,
         [&](const TextSource &aSource, Component *aPlace)
         {
             BoundText &text = aWidgets.Texts.emplace_back(aPlace, aSource, EBindType::TEXT);
             if (text.IsLocalized() && aSource.HasSources) text.SourceIds = TableOf(aSource.SourceIdArr);
         });
    bind(SvAssetDataSourceInfoArr,
         [&](const AssetSource &aSource, Component *aPlace) { aWidgets.Images.emplace_back(aPlace, aSource); });
    bind(SvReddotDataSourceInfoArr, [&](const TextSource &aSource, Component *aPlace)
         { aWidgets.Reddots.emplace_back(aPlace, aSource, EBindType::REDDOT); });
    bind(SvTextEffectSourceInfoArr,
         [&](const TextEffectSource &aSource, Component *aPlace)
         {
             if (aSource.SourceId != -1) aWidgets.TextEffects.emplace_back(aPlace, aSource);
         });
}

void UIBindSource::UpdateBindSource(int32_t aSourceId, const std::string &aData, EBindType aBindType)
{
    if (!std::exchange(mIsSorted, true)) std::ranges::sort(mUses);
    for (auto use = std::ranges::lower_bound(mUses, Use{aBindType, aSourceId, 0});
         use != mUses.end() && use->BindType == aBindType && use->SourceId == aSourceId; ++use)
        switch (aBindType)
        {
        case EBindType::TEXT:
            if (const BoundText &text = mWidgets.Texts[use->Widget]; !text.IsLocalized()) text.Show(aData);
            else BoundWidgets::Fill(text, ScreenData(LayerBinder));
            break;
        case EBindType::IMAGE: mWidgets.Images[use->Widget].Show(aData); break;
        case EBindType::REDDOT: mWidgets.Reddots[use->Widget].Show(aData); break;
        case EBindType::TEXT_EFFECT: mWidgets.TextEffects[use->Widget].Show(aData); break;
        }
}

void UIBindSource::UpdateLanguage()
{
    mWidgets.FillLocalizedTexts(ScreenData(LayerBinder));
    UpdateItems(true);
}

namespace
{
/// What is wrong with an entry of the template, and in which of its fields.
struct Fault
{
    const char *Field = nullptr;
    std::string Reason{};
};

Fault FindFault(const TextSource &aSource, Component *aPlace)
{
    if (!aSource.HasSources && !aSource.IsLocalized()) return {"SourceIdArr", "there is none, and no LocalizationId"};
    if (BoundText::FindWidget(aSource.TextType, aPlace)) return {};
    const char *wanted = aSource.TextType == ETextType::INPUT_FILED ? "input field"
                         : aSource.TextType == ETextType::RICHTEXT  ? "QMRichText"
                                                                    : "label";
    return {"TextType", aPlace->Name() + " has no " + wanted};
}

Fault FindFault(const AssetSource &aSource, Component *aPlace)
{
    if (aSource.AssetType != EAssetType::IMAGE || BoundPlace::FindAt<Image>(aPlace)) return {};
    return {"AssetType", aPlace->Name() + " has no image"};
}

Fault FindFault(const TextEffectSource &, Component *aPlace)
{
    if (aPlace->Owner().Get<Shadow>()) return {};
    return {"SourceId", aPlace->Name() + " has neither a shadow nor an outline"};
}

template <class Source>
Fault FindFault(const DataSourceInfo<BoundPlace, Source> &aInfo)
{
    if (!aInfo.BindComponent) return {"BindComponent", "there is none"};
    return FindFault(static_cast<const Source &>(aInfo), aInfo.BindComponent.Get());
}

template <class Source>
Fault FindFault(const DataSourceInfo<SvBoundPlace, Source> &aInfo)
{
    if (!aInfo.BindScrollView) return {"BindScrollView", "there is none"};
    Transform *item = aInfo.FindItem();
    if (!item) return {"GroupStyle", "the list has no such template of a group with an item"};
    Transform *place = item->Find(aInfo.BindObjectName);
    if (!place) return {"BindObjectName", "the items have no \"" + aInfo.BindObjectName + '"'};
    return FindFault(static_cast<const Source &>(aInfo), place);
}
}

void UIBindSource::OnPack(const Complaints &aTell) const
{
    if (Transform().Parent()) aTell("type", "works only on the topmost object of a page or section");
    const auto tell = [&](const char *aField, size_t aIndex, const Fault &aFault)
    {
        if (aFault.Field)
            aTell(std::string(aField) + "[" + std::to_string(aIndex) + "]." + aFault.Field, aFault.Reason);
    };
    const auto check = [&](const char *aField, const auto &aInfos)
    {
        for (size_t i = 0; i < aInfos.size(); ++i) tell(aField, i, FindFault(aInfos[i]));
    };
    check("TextDataSourceInfoArr", TextDataSourceInfoArr);
    check("AssetDataSourceInfoArr", AssetDataSourceInfoArr);
    check("ReddotDataSourceInfoArr", ReddotDataSourceInfoArr);
    check("TextEffectSourceInfoArr", TextEffectSourceInfoArr);
    check("SvTextDataSourceInfoArr", SvTextDataSourceInfoArr);
    check("SvAssetDataSourceInfoArr", SvAssetDataSourceInfoArr);
    check("SvReddotDataSourceInfoArr", SvReddotDataSourceInfoArr);
    check("SvTextEffectSourceInfoArr", SvTextEffectSourceInfoArr);
}
}
