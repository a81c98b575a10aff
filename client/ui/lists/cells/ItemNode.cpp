/*
 * Switches an item between looks, each copied from its template when it is first asked for and
 * then kept in `mCache`. `CreateItemByIndex` shows one copy, hides the others and returns the
 * widget table of its `LuaPart`, while `Parts` gives the parts of hidden copies, too. A copy that
 * has ended is made again at the next request.
 */
#include "client/ui/lists/cells/ItemNode.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<ItemNode, Component>("Quillmark.UI.ItemNode")
        .Members<&ItemNode::mItemTemplates, &ItemNode::mCache, &ItemNode::CreateItemByIndex>();

LuaTable ItemNode::CreateItemByIndex(int32_t aIndex)
{
    Ref<SceneObject> chosen;
    if (const auto made = mCache.find(aIndex); made != mCache.end()) chosen = made->second;
    if (!chosen)
    {
        const bool isThere = aIndex >= 0 && size_t(aIndex) < mItemTemplates.size() && mItemTemplates[size_t(aIndex)];
        // A bad number, such as 3 with three templates, leaves what is shown as it is.
        if (!isThere)
        {
            Framework::Log::Warn(CallName("CreateItemByIndex") + ": there is no template " + std::to_string(aIndex));
            return {};
        }
        chosen = SceneObject::Copy(*mItemTemplates[size_t(aIndex)], &Transform());
        mCache[aIndex] = chosen;
    }
    for (const auto &[index, object] : std::map(mCache)) // a copy: scripts on what is switched may ask for another one
    {
        const bool isChosen = index == aIndex;
        // What is already in the right state is left alone, so position, angles and scale are
        // reset only by a switch.
        if (!object || object->Active() == isChosen) continue;
        object->Transform().SetLocalPosition({});
        object->Transform().SetLocalAngles({});
        object->Transform().SetLocalScale({1, 1, 1});
        object->SetActive(isChosen);
    }
    // Those scripts may also have ended the chosen one, hence the new check.
    auto *part = chosen ? chosen->Get<LuaPart>() : nullptr;
    return part ? part->GetLuaTableParts() : LuaTable();
}

std::vector<const LuaPart *> ItemNode::Parts() const
{
    std::vector<const LuaPart *> parts;
    for (const auto &[index, object] : mCache)
        if (auto *part = object ? object->Get<LuaPart>() : nullptr) parts.push_back(part);
    return parts;
}
}
