/*
 * Describes a list class together with its nested Item and GroupInfo types, so that lists of the
 * same build share one set of members under type names of their own. The two nested types are
 * described first, as statements of their own; the description of the list is returned to the
 * caller. A list that lacks one of the members named here doesn't compile.
 */
#pragma once

#include "client/ui/lists/groups/GroupedList.h"
#include "engine/core/Describe.h"

namespace Quillmark::Framework::UI
{
/// What all lists of groups have in common, under the names of one of them. For sources.
template <class List, class Base>
Engine::Describe<List, Base> DescribeGrouped(std::string_view aName, std::string_view aItem,
                                             std::string_view aGroupInfo)
{
    using Item = typename List::Item;
    using GroupInfo = typename List::GroupInfo;
    Engine::Describe<Item>(aItem)
        .template Members<&Item::Trans, &Item::Id, &Item::GrpId, &Item::Anim, &Item::Layout, &Item::MaskAnim,
                          &Item::Pos, &Item::Size, &Item::Index>();
    Engine::Describe<GroupInfo>(aGroupInfo)
        .template Members<&GroupInfo::Style, &GroupInfo::Count, &GroupInfo::Fold, &GroupInfo::FillItem>();
    // The base is passed on as the second type, so each list can name its own.
    return Engine::Describe<List, Base>(aName)
        .template Members<&List::mCreateNewItemDelegate, &List::mUpdateItemDelegate, &List::mItemFadein,
                          &List::mItemFadeinIntervalTime, &List::mLineFadeinIntervalTime, &List::mItemMask,
                          &List::mLessOneLineToCenter, &List::Templates, &List::CreateGroupInfo, &List::Refit,
                          &List::Refresh, &List::RefreshGroupCount, &List::Clear, &List::AddFadeInFinishCallback,
                          &List::PlayFadeInAnim>();
}
}
