/*
 * Describes the template records of bound widgets to the engine, and finds where a record for list
 * items belongs. During static initialization, the four kinds of sources are described twice each,
 * with a place on the screen and with a place in list items. A short form in a template goes
 * through a maker, which sets the place and lets the source's own Use take the ids.
 */
#include "client/ui/layers/DataSourceInfo.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
namespace
{
template <class Info, class Source>
std::shared_ptr<Info> Bind(const Ref<Component> &aWidget, const Source &aSource)
{
    auto info = std::make_shared<Info>();
    info->BindComponent = aWidget;
    // For texts, Use is overloaded: a single id becomes the only source, while the list {12, 5, 6}
    // makes 12 the text and 5 and 6 its sources. An empty list throws.
    info->Use(aSource);
    return info;
}

template <class Info, class Source>
std::shared_ptr<Info> BindInList(const Ref<LayoutScrollRect> &aList, const std::string &aPath, const Source &aSource)
{
    auto info = std::make_shared<Info>();
    info->BindScrollView = aList;
    info->BindObjectName = aPath;
    // GroupStyle stays at its default 0 here, so items of another style need the whole record.
    info->Use(aSource);
    return info;
}

template <class Info>
void DescribeSource(const Describe<Info> &aDescription)
{
    // Reddots derive from texts and take this branch too. The list goes through SetSources, since
    // a plain member would leave HasSources false.
    if constexpr (std::is_base_of_v<TextSource, Info>)
        aDescription.template Members<&Info::LocalizationId, &Info::TextType>()
            .template Property<&Info::Sources, &Info::SetSources>("SourceIdArr");
    else aDescription.template Members<&Info::SourceId>();
    if constexpr (std::is_base_of_v<AssetSource, Info>)
        aDescription.template Members<&Info::AssetType, &Info::SettingTag>();
}

/// The entries of a kind, for the screen itself and for the items of lists.
template <class Source>
bool DescribeKind(std::string_view aName, std::string_view aListName)
{
    using Info = DataSourceInfo<BoundPlace, Source>;
    using ListInfo = DataSourceInfo<SvBoundPlace, Source>;
    using Localized = std::vector<BindId>;
    const Describe<Info> entry(aName);
    const Describe<ListInfo> listEntry(aListName);
    entry.template Members<&Info::BindComponent>().template MadeBy<&Bind<Info, BindId>>();
    listEntry.template Members<&ListInfo::BindScrollView, &ListInfo::GroupStyle, &ListInfo::BindObjectName>()
        .template MadeBy<&BindInList<ListInfo, BindId>>();
    // An exact match, so reddots don't get the form with a list although they derive from
    // TextSource.
    if constexpr (std::is_same_v<Source, TextSource>)
    {
        entry.template MadeBy<&Bind<Info, Localized>>();
        listEntry.template MadeBy<&BindInList<ListInfo, Localized>>();
    }
    DescribeSource(entry);
    DescribeSource(listEntry);
    return true;
}

const bool kinds[] = {DescribeKind<TextSource>("Quillmark.Framework.UI.TextDataSourceInfo",
                                               "Quillmark.Framework.UI.SvTextDataSourceInfo"),
                      DescribeKind<ReddotSource>("Quillmark.Framework.UI.ReddotDataSourceInfo",
                                                 "Quillmark.Framework.UI.SvReddotDataSourceInfo"),
                      DescribeKind<AssetSource>("Quillmark.Framework.UI.AssetDataSourceInfo",
                                                "Quillmark.Framework.UI.SvAssetDataSourceInfo"),
                      DescribeKind<TextEffectSource>("Quillmark.Framework.UI.TextEffectSourceInfo",
                                                     "Quillmark.Framework.UI.SvTextEffectSourceInfo")};
}

// Goes from the list inwards and tells the first step that fails. Without a list or group, aPlace
// stays as it was, so callers set it to null first.
BindFault SvBoundPlace::FindPlace(Transform *&aPlace) const
{
    if (!BindScrollView) return {"BindScrollView", "there is none"};
    // GroupStyle serves as the index of a child of the content, and the first child of that group
    // stands for its items.
    const Transform *group = BindScrollView->Content ? BindScrollView->Content->Transform().Child(GroupStyle) : nullptr;
    Transform *item = group ? group->Child(0) : nullptr;
    if (!item) return {"GroupStyle", "the list has no such template of a group with an item"};
    aPlace = item->Find(BindObjectName);
    if (!aPlace) return {"BindObjectName", "the items have no \"" + BindObjectName + '"'};
    return {};
}
}
