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
    info->Use(aSource);
    return info;
}

template <class Info, class Source>
std::shared_ptr<Info> BindInList(const Ref<LayoutScrollRect> &aList, const std::string &aPath, const Source &aSource)
{
    auto info = std::make_shared<Info>();
    info->BindScrollView = aList;
    info->BindObjectName = aPath;
    info->Use(aSource);
    return info;
}

template <class Info>
Describe<Info> DescribeInfo(std::string_view aName)
{
    const Describe<Info> description(aName);
    if constexpr (std::is_base_of_v<BoundPlace, Info>)
        description.template Members<&Info::BindComponent>().template MadeBy<&Bind<Info, BindId>>();
    else
        description.template Members<&Info::BindScrollView, &Info::GroupStyle, &Info::BindObjectName>()
            .template MadeBy<&BindInList<Info, BindId>>();
    using Localized = std::vector<BindId>;
    if constexpr (std::is_same_v<Info, TextDataSourceInfo>) description.template MadeBy<&Bind<Info, Localized>>();
    if constexpr (std::is_same_v<Info, SvTextDataSourceInfo>)
        description.template MadeBy<&BindInList<Info, Localized>>();
    if constexpr (std::is_base_of_v<TextSource, Info>)
        description.template Members<&Info::LocalizationId, &Info::TextType>()
            .template Property<&Info::Sources, &Info::SetSources>("SourceIdArr");
    else description.template Members<&Info::SourceId>();
    if constexpr (std::is_base_of_v<AssetSource, Info>)
        description.template Members<&Info::AssetType, &Info::SettingTag>();
    return description;
}
}

BindFault SvBoundPlace::FindPlace(Transform *&aPlace) const
{
    if (!BindScrollView) return {"BindScrollView", "there is none"};
    const Transform *group = BindScrollView->Content ? BindScrollView->Content->Transform().Child(GroupStyle) : nullptr;
    Transform *item = group ? group->Child(0) : nullptr;
    if (!item) return {"GroupStyle", "the list has no such template of a group with an item"};
    aPlace = item->Find(BindObjectName);
    if (!aPlace) return {"BindObjectName", "the items have no \"" + BindObjectName + '"'};
    return {};
}

static const auto text = DescribeInfo<TextDataSourceInfo>("Quillmark.Framework.UI.TextDataSourceInfo");
static const auto reddot = DescribeInfo<ReddotDataSourceInfo>("Quillmark.Framework.UI.ReddotDataSourceInfo");
static const auto asset = DescribeInfo<AssetDataSourceInfo>("Quillmark.Framework.UI.AssetDataSourceInfo");
static const auto effect = DescribeInfo<TextEffectSourceInfo>("Quillmark.Framework.UI.TextEffectSourceInfo");
static const auto svText = DescribeInfo<SvTextDataSourceInfo>("Quillmark.Framework.UI.SvTextDataSourceInfo");
static const auto svReddot = DescribeInfo<SvReddotDataSourceInfo>("Quillmark.Framework.UI.SvReddotDataSourceInfo");
static const auto svAsset = DescribeInfo<SvAssetDataSourceInfo>("Quillmark.Framework.UI.SvAssetDataSourceInfo");
static const auto svEffect = DescribeInfo<SvTextEffectSourceInfo>("Quillmark.Framework.UI.SvTextEffectSourceInfo");
}
