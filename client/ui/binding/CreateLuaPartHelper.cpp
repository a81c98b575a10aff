/*
 * Fills a parent with numbered copies of a template and lets a function fill in each. Copies from
 * earlier calls are used again in their order, new ones are made when these run out, and those
 * left over are put away. The function may destroy objects as it runs, so they are held by
 * references that are checked again before use.
 */
#include "client/ui/binding/CreateLuaPartHelper.h"

#include "client/core/Log.h"

using namespace Engine;

namespace Quillmark::UI
{
SceneObject &CreateLuaPartHelper::Copy(const SceneObject &aTemplate, Transform &aParent)
{
    SceneObject &copy = *SceneObject::Copy(aTemplate, &aParent);
    copy.Transform().SetLocalPosition({});
    copy.Transform().SetLocalAngles({});
    copy.SetActive(true);
    return copy;
}

void CreateLuaPartHelper::CreatePart(SceneObject *aTemplate, Transform *aParent, int32_t aTotalNum,
                                     const Fill &aFunction)
{
    if (!aTemplate || !aParent)
        return Framework::Log::Warn("CreatePart was given no " + std::string(aTemplate ? "parent" : "template") +
                                    ": is the widget's name right?" + Console::ScriptPlace());
    std::vector<Ref<LuaPart>> parts; // the copies that earlier fills have made
    // The template may itself be a child of this parent, and mustn't be filled as one of its
    // copies.
    for (const Transform *child : aParent->Children())
        if (auto *part = child->Owner().Get<LuaPart>(); part && &child->Owner() != aTemplate) parts.push_back(part);
    aTemplate->SetActive(false);
    if (aTotalNum > 0 && !aTemplate->Get<LuaPart>())
        Framework::Log::Warn("CreatePart: \"" + aTemplate->Name() +
                             "\" has no LuaPart, so its copies stay as they are");

    const Ref original = aTemplate;
    const Ref parent = aParent;
    for (int32_t number = 1; number <= aTotalNum && original && parent; ++number) // the script may end either
    {
        // Numbers start at 1, the list at 0. A copy that has been destroyed since the list was
        // made gives none, and a new one takes its number.
        const Ref<LuaPart> earlier = number <= int32_t(parts.size()) ? parts[size_t(number - 1)] : nullptr;
        SceneObject &object = earlier ? earlier->Owner() : Copy(*aTemplate, *aParent);
        object.SetName(std::to_string(number));
        if (!object.Active()) LuaPart::PutAway(object); // a script has hidden it, perhaps with its last entry
        object.SetActive(true);
        auto *part = object.Get<LuaPart>();
        if (!part) continue;
        part->ShowEntry(number);
        // Only a copy that was used before can hold items of its last entry.
        if (earlier) part->ClearItems();
        aFunction(number, part->GetLuaTableParts(), part);
    }
    // With five earlier copies and a total of 3, the fourth and fifth are put away. A negative
    // total counts as 0; converted as it is, it would become a huge number and leave them all
    // showing.
    for (size_t surplus = size_t(std::max(aTotalNum, 0)); surplus < parts.size(); ++surplus)
        if (parts[surplus]) LuaPart::PutAway(parts[surplus]->Owner());
}

// Unlike CreatePart, this makes a new copy at each call. The table is empty if the template or the
// parent is missing, or if the copy has no LuaPart.
LuaTable CreateLuaPartHelper::CreateTempLuaPart(SceneObject *aTemplate, Transform *aParent)
{
    if (!aTemplate || !aParent) return {};
    aTemplate->SetActive(false);
    auto *part = Copy(*aTemplate, *aParent).Get<LuaPart>();
    return part ? part->GetLuaTableParts() : LuaTable();
}
}
