/*
 * Creates the bound widgets of a screen and its list items, and keeps them filled with data from
 * the binder. OnBinderAwake attaches the screen's widgets, indexes them by source and subscribes
 * to the lists; OnBinderEnter then fills what can change. Items get their widgets at their first
 * update and are only refilled later. A change of one source goes through the sorted index in
 * UpdateBindSource, while a change of language asks for the texts anew. In a pool, the screen
 * doesn't listen to its lists.
 */
#include "client/ui/layers/UIBindSource.h"

#include "client/ui/layers/UILayerBinder.h"
#include "engine/core/Describe.h"
#include "engine/ui/InputField.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::UI
{
namespace
{
// Visits a set of member vectors in the order written. Their element types differ, so a visitor
// has to be a generic lambda. A kind added to one of the lists below is thereby described,
// attached and checked.
template <auto... M>
struct Fields
{
    template <class F>
    static void Each(const UIBindSource &aSource, F &&aVisit)
    {
        (aVisit(aSource.*M, NameOf<M>()), ...);
    }
    static void AddTo(const Describe<UIBindSource, Component> &aDescription) { aDescription.Members<M...>(); }
};

// A field for each kind of binding, of the screen itself and of items in lists. All else follows from here.
using ScreenFields = Fields<&UIBindSource::TextDataSourceInfoArr, &UIBindSource::AssetDataSourceInfoArr,
                            &UIBindSource::ReddotDataSourceInfoArr, &UIBindSource::TextEffectSourceInfoArr>;
using ListFields = Fields<&UIBindSource::SvTextDataSourceInfoArr, &UIBindSource::SvAssetDataSourceInfoArr,
                          &UIBindSource::SvReddotDataSourceInfoArr, &UIBindSource::SvTextEffectSourceInfoArr>;

const auto description = []
{
    const Describe<UIBindSource, Component> all("Quillmark.Framework.UI.UIBindSource");
    ScreenFields::AddTo(all);
    ListFields::AddTo(all);
    return all.Members<&UIBindSource::mBindDataScrollViewArr>();
}();

// Asks for data on behalf of the screen itself. It shares the binder, which therefore lives at
// least as long as this.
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
        // An empty table is replaced by a null one, so that both mean a text without sources.
        // Length is asked only of a table that is there.
        return mBinder->GetLocalizeBindData(aTextId, aSourceIds && aSourceIds.Length() > 0 ? aSourceIds : LuaTable());
    }
    bool IsOver() const override { return mBinder->IsOver(); }

protected:
    const std::shared_ptr<UILayerBinder> mBinder;
};

// Asks for data on behalf of one list item. The ids are copied when it is made, so each fill needs
// a new one: the same item may show another entry by then.
class ItemData : public ScreenData
{
public:
    ItemData(const std::shared_ptr<UILayerBinder> &aBinder, const LayoutScrollRect::Item &aItem)
        : ScreenData(aBinder), mGroup(aItem.GrpId), mItem(aItem.Id), mView(aItem.Index)
    {
    }

    std::string Get(int32_t aSourceId, EBindType aBindType) const override
    {
        if (aBindType == EBindType::TEXT_EFFECT && aSourceId == -1) return {}; // the template names no effect
        return mBinder->GetSvBindData(mGroup, mItem, mView, aSourceId, aBindType);
    }
    std::string GetLocalized(int32_t aTextId, const LuaTable &aSourceIds) const override
    {
        // Without sources, nothing in the text depends on the item, so it is asked for like one of
        // the screen.
        return aSourceIds ? mBinder->GetSvLocalizeBindData(mGroup, mItem, mView, aTextId, aSourceIds)
                          : ScreenData::GetLocalized(aTextId, aSourceIds);
    }

private:
    const int32_t mGroup, mItem, mView;
};

/// What players write is the data, and once they have written it, all that show the data do so anew.
void Follow(InputField &aField, const std::shared_ptr<UILayerBinder> &aBinder, int32_t aSourceId, EBindType aBindType)
{
    // Each change is only stored. The other widgets follow when editing ends.
    aField.OnChanged.Keep([=](const std::string &aText) { aBinder->SetBindData(aSourceId, aBindType, aText); });
    // The data is read back from the binder rather than taken from the field, so the others show
    // what is stored there.
    aField.OnEndEdit.Keep(
        [=](const std::string &)
        { aBinder->NotifyUpdateBindSource(aSourceId, aBinder->GetBindData(aSourceId, aBindType), aBindType); });
}

/// A text without sources changes with the language alone.
bool IsLasting(const BoundWidget &aWidget) { return aWidget.IsLocalized() && aWidget.Sources.empty(); }
}

void UIBindSource::OnBinderAwake()
{
    // Widgets, index and subscriptions are made only once, however often the screen awakes.
    if (std::exchange(mInitialize, true)) return;
    mLists = mBindDataScrollViewArr;
    ScreenFields::Each(*this,
                       [this](const auto &aInfos, std::string_view)
                       {
                           for (const auto &info : aInfos)
                           {
                               // The new widget is used at once, so Attach has to give one. Its
                               // index in mWidgets goes into mUses, so the order of mWidgets must
                               // not change afterwards.
                               const auto &widget = mWidgets.emplace_back(info.Attach(info.BindComponent.Get()));
                               for (const BindId id : widget->Sources)
                                   mUses.push_back({widget->Type, id, mWidgets.size() - 1});
                               // A field writes to the widget's first source, so a widget with a
                               // field needs at least one.
                               if (InputField *field = LayerBinder->TakesData() ? widget->Field() : nullptr)
                                   Follow(*field, LayerBinder, widget->Sources.front(), widget->Type);
                           }
                       });
    // UpdateBindSource searches this by halves and needs it sorted. Nothing adds to it after this.
    std::ranges::sort(mUses);
    ListFields::Each(*this,
                     [this](const auto &aInfos, std::string_view)
                     {
                         for (const auto &info : aInfos)
                             if (std::ranges::find(mLists, info.BindScrollView) == mLists.end())
                                 mLists.push_back(info.BindScrollView);
                     });
    Listen(true);
    const ScreenData data(LayerBinder);
    // Texts that depend on the language alone are filled here and left out in OnBinderEnter;
    // UpdateLanguage fills them again.
    for (const auto &widget : mWidgets)
        if (IsLasting(*widget)) widget->Fill(data);
}

void UIBindSource::Listen(bool aListens)
{
    // The delegate is made anew at each call, so removing it depends on two of the same object and
    // method being equal.
    const LayoutScrollRect::ItemEvent update = Bind(this, &UIBindSource::UpdateSvBindData);
    for (const Ref<LayoutScrollRect> &list : mLists)
        if (list && aListens) list->mUpdateItemDelegate += update;
        else if (list) list->mUpdateItemDelegate -= update;
}

void UIBindSource::OnBinderEnter()
{
    const ScreenData data(LayerBinder);
    for (const auto &widget : mWidgets)
        if (!IsLasting(*widget)) widget->Fill(data);
    // Items that are already filled are kept, as their list reports them whenever it fills them
    // again.
    UpdateItems(false);
}

void UIBindSource::UpdateItems(bool aFilledToo)
{
    // The loop runs over a vector of its own, so scripts that are asked for data may change the
    // list's items meanwhile.
    for (const Ref<LayoutScrollRect> &list : mLists)
        for (const ItemPointer &item : list ? list->LiveItems() : std::vector<ItemPointer>())
        {
            // Tested before each item, because filling the one before may have run a script. The
            // break leaves only this list, but once the screen is over, the next lists stop at
            // their first item too.
            if (!list || !item->Trans || LayerBinder->IsOver()) break; // a script has closed it
            const auto bound = mItems.find(item->Trans);
            // An item is filled if that is forced, if it has never been seen, or if OnBinderReuse
            // has marked it as stale.
            if (aFilledToo || bound == mItems.end() || !bound->second.IsFilled)
                UpdateSvBindData(list.Get(), item, item->Style);
        }
}

void UIBindSource::OnBinderRecyle() { Listen(false); }

void UIBindSource::OnBinderReuse()
{
    // The widgets stay attached. Clearing the flag makes the next OnBinderEnter fill the items
    // again, since their data is from before the pool.
    for (auto &[place, item] : mItems) item.IsFilled = false;
    Listen(true);
}

void UIBindSource::OnLateUpdate()
{
    // The local copy keeps the binder alive until ShowChanges returns.
    if (const auto binder = LayerBinder) binder->ShowChanges(); // which may close the screen
}

void UIBindSource::UpdateSvBindData(LayoutScrollRect *aList, const ItemPointer &aItem, int32_t aGroupStyle)
{
    // The transform is the key: widgets are attached only when it is new, and later updates of the
    // same object just refill them.
    const auto [entry, isNew] = mItems.try_emplace(aItem->Trans);
    BoundItem &item = entry->second;
    const auto attach = [&](const auto &aInfos, std::string_view)
    {
        // An entry counts only if both list and group style match. An item without such entries is
        // remembered with no widgets.
        for (const auto &info : aInfos)
            if (info.BindScrollView.Get() == aList && info.GroupStyle == aGroupStyle)
                item.Widgets.push_back(info.Attach(aItem->Trans->Find(info.BindObjectName)));
    };
    if (isNew) ListFields::Each(*this, attach);
    // Set before the widgets ask for data, so that an UpdateItems(false) caused by a script passes
    // over this item.
    item.IsFilled = true;
    const ItemData data(LayerBinder, *aItem);
    for (const auto &widget : item.Widgets) widget->Fill(data);
}

void UIBindSource::UpdateBindSource(int32_t aSourceId, const std::string &aData, EBindType aBindType)
{
    // With 0 as the lowest widget index, the search lands on the first use of this type and
    // source. If the uses of a type are (5, 0), (5, 3) and (7, 1) as source and widget, source 5
    // reaches widgets 0 and 3 and stops at 7.
    for (auto use = std::ranges::lower_bound(mUses, Use{aBindType, aSourceId, 0});
         use != mUses.end() && use->BindType == aBindType && use->SourceId == aSourceId; ++use)
    {
        BoundWidget &widget = *mWidgets[use->Widget];
        // In a localized text, aData is only one of the parts, so the whole text is asked for
        // again.
        if (widget.IsLocalized()) widget.Fill(ScreenData(LayerBinder));
        else widget.Show(aData);
    }
}

void UIBindSource::UpdateLanguage()
{
    const ScreenData data(LayerBinder);
    for (const auto &widget : mWidgets)
        if (widget->IsLocalized()) widget->Fill(data);
    // List items are refilled whole, including widgets that show no localized text.
    UpdateItems(true);
}

namespace
{
template <class Source>
BindFault FindFault(const DataSourceInfo<BoundPlace, Source> &aInfo)
{
    // The source can only judge a component that is there, so this comes first.
    if (!aInfo.BindComponent) return {"BindComponent", "there is none"};
    return aInfo.Source::FindFault(aInfo.BindComponent.Get());
}

template <class Source>
BindFault FindFault(const DataSourceInfo<SvBoundPlace, Source> &aInfo)
{
    // Has to start as null: FindPlace doesn't set it if the list or group is missing, and the last
    // line takes null to mean that the place itself is at fault.
    Transform *place = nullptr;
    const BindFault fault = aInfo.FindPlace(place);
    return place ? aInfo.Source::FindFault(place) : fault;
}
}

void UIBindSource::OnPack(const Complaints &aTell) const
{
    if (Transform().Parent()) aTell("type", "works only on the topmost object of a page or section");
    const auto check = [&](const auto &aInfos, std::string_view aField)
    {
        // At most one fault is told for each entry: that of its place, or else that of its source.
        for (size_t i = 0; i < aInfos.size(); ++i)
            if (const BindFault fault = FindFault(aInfos[i]); fault.Field)
                aTell(std::string(aField) + "[" + std::to_string(i) + "]." + fault.Field, fault.Reason);
    };
    ScreenFields::Each(*this, check);
    ListFields::Each(*this, check);
}
}
